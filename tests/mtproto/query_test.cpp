/*
 * Sends one query at a time and follows it until it has an answer or is given up. The data centre
 * plays a script for the query, and ask() gathers the outcome, the reason kept in a global and the
 * logged line into one value to compare. On the way the query acknowledges messages, hands updates
 * to a listener, corrects salt, sequence number or clock and sends again. Two limits hold it back,
 * one for messages and one for idle seconds. What it leaves unread stays in the connection and
 * meets the next query.
 */
#include "tg_mtproto_query.hpp"

#include <algorithm>
#include <csignal>
#include <ostream>

#include "signals.hpp"
#include "test_clock.hpp"
#include "test_connection.hpp"
#include "tg_mtproto_gzip.hpp"

namespace {

constexpr std::uint32_t config = 0xcc1a241e;

struct end {
    tg_outcome result;
    std::string reason;
    std::string said;
    bool operator==(const end&) const = default;
};

// GoogleTest finds this by the namespace of its argument, so it has to stay beside the type.
// Without it a failed comparison would print raw bytes.
void PrintTo(const end& what, std::ostream* out)
{
    *out << static_cast<int>(what.result) << " [" << what.reason << "] " << what.said;
}

const end answered{tg_outcome::answered, "", ""};
// The tries in the reason are requests sent, not messages read.
const end waited_in_vain{tg_outcome::no_answer, "no rpc result in 1 tries", "test: rpc-response-not-received\n"};

class query : public connected_test {
protected:
    query() { connect(); }

    end ask(std::string_view steps = "", std::uint32_t packet_limit = 4, std::uint32_t idle_limit = 20)
    {
        if (!steps.empty())
            datacentre.script("help.getConfig", steps);
        // Cleared so that a query without an answer can't seem to have the one before.
        answer = {};
        const tg_outcome result = tg_mtproto_send_encrypted_query_limited(
            context, tg_mtproto_wrap_request(12345, get_config, tg_mtproto_updates::unwanted), answer, {log, "test"},
            packet_limit, idle_limit);
        return {result, std::string(tg_mtproto_query_fail.view()), log.take()};
    }
};

}  // namespace

TEST_F(query, finds_its_answer_wherever_it_comes)
{
    // The limit is 4 messages, yet the second script sends five before the answer:
    // acknowledgements and pongs aren't counted.
    for (const char* const steps : {
             "answer",
             "ack; ack; ack; ack; pong(); answer",
             "updatesTooLong(); updatesTooLong(); updatesTooLong(); answer",
             "updatesTooLong() + answer",
             "answer + updatesTooLong()",
             "updatesTooLong() + packed answer",
             "whole answer",
             "whole updatesTooLong() + answer",
             "whole updatesTooLong(); answer",
             "foreign answer; answer",
         }) {
        EXPECT_EQ(answered, ask(steps)) << steps;
        // Some of the scripts give a packed answer and some a plain one. Unpacking leaves the
        // plain one alone, so both end with the same constructor.
        EXPECT_TRUE(tg_mtproto_unpack_gzip_result(answer, {log, "test"})) << steps;
        EXPECT_EQ(config, answer.result_constructor) << steps;
    }
    // An error from the server is an answer, too. The outcome only says that one came.
    EXPECT_EQ(answered, ask("error 420 FLOOD_WAIT_3"));
    EXPECT_TRUE(answer.is_error());
    EXPECT_EQ(std::vector<std::string>(), datacentre.unacknowledged());
}

TEST_F(query, goes_on_while_the_server_asks_and_others_write)
{
    // The ping is written as raw bytes: its constructor, then the id 7 in 8 bytes, lowest first.
    // The pong has to carry the same 7.
    const std::string ping = "body x\"ec77be7a0700000000000000\"";
    const std::string questions =
        "msgs_state_req(msg_ids: [1]); msg_resend_req(msg_ids: [1]); msgs_all_info(msg_ids: [1], info: x\"01\")";
    // Four messages come before the answer and the limit is 1, so neither the ping nor the
    // questions may use it up.
    EXPECT_EQ(answered, ask(ping + "; " + questions + "; answer", 1));
    const std::vector<std::string> calls = datacentre.calls();
    EXPECT_TRUE(std::ranges::any_of(
        calls, [](const std::string& call) { return call.starts_with("pong(") && call.ends_with("ping_id: 7)"); }));

    std::string news;
    for (int i = 0; i < 700; ++i)
        news += "updatesTooLong(); ";
    // With 700 updates against a limit of 600, an answer is still found behind them.
    EXPECT_EQ(answered, ask(news + "answer", 600));
}

TEST_F(query, ends_when_others_write_and_the_answer_was_lost)
{
    // Clock and listener in one: each message heard moves the time on by 25 seconds. Four updates
    // make 100 seconds pass without real waiting, so it is the time that ends the query although
    // messages keep coming.
    struct : test_clock, tg_mtproto_listener {
        std::chrono::seconds ahead{0};
        host::moment now() override { return clock::now() + ahead; }
        void hear(tg_bytes_in) override { ahead += std::chrono::seconds(25); }
    } clock;
    context.listener = &clock;
    EXPECT_EQ(waited_in_vain, ask("updatesTooLong(); updatesTooLong(); updatesTooLong(); updatesTooLong()"));
}

TEST_F(query, outlasts_some_silence)
{
    tg_net_set_connect_timeout_seconds(1);
    // The gap of 1500 ms is longer than the timeout of one second, so a single silent wait must
    // not end the query.
    EXPECT_EQ(answered, ask("ack; wait 1500; answer", 60, 60));
    // Silent waits use up the message limit. In the second query that limit is far away, and the 2
    // idle seconds end it with another reason.
    EXPECT_EQ(waited_in_vain, ask("silence", 2));
    connect();
    EXPECT_EQ((end{tg_outcome::no_answer, "no data for 2s", "test: rpc-response-not-received\n"}),
              ask("silence", 600, 2));
}

TEST_F(query, hands_on_the_updates_that_come_meanwhile)
{
    struct counter final : tg_mtproto_listener {
        void hear(tg_bytes_in body) override
        {
            constexpr std::array<std::uint8_t, 4> updates_too_long{0x7e, 0xaf, 0x17, 0xe3};
            // Looks for the update's constructor anywhere in the body, as it may stand inside a
            // container. A body adds 1 at most, however many updates it holds.
            heard +=
                std::search(body.begin(), body.end(), updates_too_long.begin(), updates_too_long.end()) != body.end();
        }
        int heard = 0;
    } listener;
    context.listener = &listener;
    EXPECT_EQ(answered, ask("updatesTooLong(); whole updatesTooLong(); updatesTooLong() + answer"));
    // One update came alone, one packed and one beside the answer. The foreign one below must not
    // be added.
    EXPECT_EQ(3, listener.heard);
    EXPECT_EQ(answered, ask("foreign updatesTooLong(); answer"));
    EXPECT_EQ(3, listener.heard);
}

TEST_F(query, ends_at_its_limits_and_with_the_connection)
{
    // Four foreign answers use up the limit of 4, so the right one behind them isn't reached. A
    // body of 3 bytes has no whole constructor, which is reported as 0.
    struct {
        const char* steps;
        end expected;
    } const cases[] = {
        {"foreign answer; foreign answer; foreign answer; foreign answer; answer", waited_in_vain},
        {"close", {tg_outcome::no_answer, "transport closed", "test: transport-failed (closed)\n"}},
        {"announce 2000000", {tg_outcome::no_answer, "reply 2000000 bytes", "test: transport-failed (recv-failed)\n"}},
        {"body x\"010203\"",
         {tg_outcome::no_answer, "", "test: encrypted-response-unexpected constructor 0x00000000\n"}},
        {"boolTrue()", {tg_outcome::no_answer, "", "test: encrypted-response-unexpected constructor 0x997275b5\n"}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.expected, ask(c.steps)) << c.steps;
        // Each case leaves the connection closed or with something unread, which would spoil the
        // next one.
        connect();
    }
    const end unreadable = ask("garbled answer");
    EXPECT_EQ("test: encrypted-response-decrypt-failed\n", unreadable.said);
    EXPECT_TRUE(unreadable.reason.starts_with("decrypt ")) << unreadable.reason;
}

TEST_F(query, takes_no_answer_to_an_older_one)
{
    // The limit of 1 is spent on the foreign answer, so the real one stays in the connection. The
    // next query meets it first, sees the id of an older request and gives up with a reason that
    // says so. Taking it would pass off an old answer as the new one.
    EXPECT_EQ(waited_in_vain, ask("foreign answer; answer", 1));
    EXPECT_EQ((end{tg_outcome::no_answer, "stale rpc result", "test: rpc-response-not-received\n"}), ask());
    connect();
    EXPECT_EQ(waited_in_vain, ask("foreign answer; whole answer", 1));
    EXPECT_EQ((end{tg_outcome::no_answer, "gzipped rpc result", "test: rpc-response-not-received\n"}), ask());
}

TEST_F(query, ignores_what_came_before)
{
    // Their first answer is the repeated one.
    EXPECT_EQ(answered, ask("answer; repeat; repeat"));
    // The two repeats are still unread and come before this query's own answer. They count, but 2
    // + 1 is within the limit of 4.
    EXPECT_EQ(answered, ask());
    EXPECT_EQ(answered, ask("updatesTooLong() + answer; repeat"));
    EXPECT_EQ(answered, ask());
    // Who only repeats himself doesn't hold it for ever.
    EXPECT_EQ(waited_in_vain, ask("updatesTooLong(); repeat; repeat; repeat; repeat; answer"));
    // The answer behind the repeats was never read, so it has to be the one message without an
    // acknowledgement.
    EXPECT_EQ(std::vector<std::string>({"rpc_result"}), datacentre.unacknowledged());
}

TEST_F(query, gives_no_message_id_twice)
{
    // The data centre complains when an id isn't higher than the one before.
    EXPECT_EQ(answered, ask());
    // Whatever is received in between, the last id may only grow. An id that fell back would get
    // the next query refused.
    const std::uint64_t before = context.session.last_msg_id;
    EXPECT_EQ(answered, ask("late updatesTooLong(); answer"));
    EXPECT_LT(before, context.session.last_msg_id);
    EXPECT_EQ(answered, ask());
}

TEST_F(query, goes_out_again_when_it_was_refused)
{
    const std::uint64_t salt = context.session.server_salt;
    EXPECT_EQ(answered, ask("bad_salt"));
    EXPECT_NE(salt, context.session.server_salt);
    EXPECT_EQ(answered, ask("updatesTooLong() + bad_salt"));
    // A request takes 2, and what was refused for its number goes out again with a higher or a lower one.
    for (const auto& [steps, growth] : {std::pair{"bad_msg 16", 4U}, std::pair{"bad_msg 17", 4U},
                                        std::pair{"bad_msg 32", 6U}, std::pair{"bad_msg 33", 2U}}) {
        // With 10 before, a request makes it 12 and its repetition 14, so 16 and 17 add 4. For 32
        // the number was too low and is raised by 2 before the repetition: 12, 14, 16. For 33 it
        // was too high and is lowered: 12, 10, 12.
        const std::uint32_t before = context.session.seq_no;
        EXPECT_EQ(answered, ask(steps)) << steps;
        EXPECT_EQ(before + growth, context.session.seq_no) << steps;
    }
    // Sending again doesn't help against every code. This one ends the query at once.
    EXPECT_EQ((end{tg_outcome::no_answer, "", "test: bad-msg error-code 64\n"}), ask("bad_msg 64"));
}

TEST_F(query, goes_out_six_times_at_most)
{
    for (const int refusals : {5, 6}) {
        // Scripts are used in the order they were set, and ask() adds the last. For 5 refusals the
        // loop sets 4, and the sixth request is answered. For 6 it sets 5, and the sixth request
        // is refused as well.
        for (int i = 1; i < refusals; ++i)
            datacentre.script("help.getConfig", "bad_msg 32");
        EXPECT_EQ(refusals == 5 ? answered : end({tg_outcome::no_answer, "", "test: bad-msg-retry-failed\n"}),
                  ask("bad_salt"));
        // Both rounds send 6 requests. Reading the calls also empties the list, or the second
        // round would count 12.
        EXPECT_EQ(6U, datacentre.calls().size());
    }
}

TEST_F(query, follows_the_server_s_clock)
{
    for (const int seconds_ahead : {3600, -3600}) {
        connect();
        // The clock is moved after the connection was made, so the offset from the key exchange is
        // wrong and has to be corrected while the query runs.
        datacentre.set_clock(seconds_ahead);
        EXPECT_EQ(answered, ask()) << seconds_ahead;
        EXPECT_NEAR(seconds_ahead, context.time_offset, 60);
    }
}

// Each refusal is acknowledged, too.
TEST_F(query, has_no_endless_quarrel_about_acknowledgements)
{
    using kind = tg_mtproto_arrival::kind;
    tg_net_set_connect_timeout_seconds(1);
    // Message ids carry the seconds in their upper 32 bits, so an hour is 3600 shifted by 32.
    constexpr std::uint64_t an_hour = std::uint64_t{3600} << 32;
    // As after a clock that was ahead. The data centre's own isn't taken for true any more.
    datacentre.set_clock(0);
    for (const bool was_ahead : {false, true}) {
        connect();
        // As where a second begins between two looks at the clock.
        ++context.time_offset;
        ask();
        // Either change makes the data centre refuse what the client sends next: ids an hour ahead
        // in one round, a wrong salt in the other.
        if (was_ahead)
            context.msg_id_floor += an_hour;
        else
            ++context.session.server_salt;
        // An update has to be acknowledged, which starts the quarrel. If each refusal led to
        // another refused acknowledgement, this would go on for ever.
        datacentre.push("updatesTooLong()");
        int messages = 0;
        // Silence for a second ends the loop. The bound of 10 stops a quarrel that doesn't end,
        // and more than 3 messages count as one.
        while (messages < 10 && tg_mtproto_receive_message(context).what == kind::message) {
            ++messages;
            EXPECT_TRUE(tg_mtproto_accept_message(context, {log, "test"}));
        }
        EXPECT_GE(3, messages) << was_ahead;
    }
}

TEST_F(query, has_its_answer_also_when_the_clock_jumped_past_all_limits)
{
    // An idle limit of 0 is reached before anything is read. The query must still look for an
    // answer that is there.
    EXPECT_EQ(answered, ask("", 4, 0));
}

TEST_F(query, stops_when_the_user_wants_it)
{
    tg_net_set_break_check([] { return 1; });
    EXPECT_EQ((end{tg_outcome::no_answer, "stopped while waiting", "test: user-break\n"}), ask("silence"));

    // Ctrl-C stops even what the server answers.
    host::watch_signals();
    // The handler has to be installed before, or the signal would end the test program. The query
    // notices it later, so the answer of a willing server doesn't count.
    std::raise(SIGINT);
    EXPECT_EQ((end{tg_outcome::no_answer, "", "test: user-break\n"}), ask());
}

TEST_F(query, has_room_for_the_largest_messages)
{
    // A request with a part of a file in it is as long as they get.
    const std::string text(65536, 'x');
    const std::vector<std::uint8_t> request = tl_bytes(0xfe05dc9a, 0, 0x7da07ec9, text, std::uint64_t{1});
    // The data centre files the script under the method it reads from the request, so an answer
    // also shows that the long text arrived in order.
    datacentre.script("messages.sendMessage", "answer updatesTooLong()");
    EXPECT_EQ(tg_outcome::answered, tg_mtproto_send_encrypted_query_limited(
                                        context, tg_mtproto_wrap_request(12345, request, tg_mtproto_updates::unwanted),
                                        answer, {log, "test"}, 4, 20));
    const std::vector<std::uint8_t> too_much(tg_mtproto_largest_request);
    // The outcome is failed and not no_answer, because the request couldn't even be built.
    EXPECT_EQ(tg_outcome::failed,
              tg_mtproto_send_encrypted_query_limited(context, too_much, answer, {log, "test"}, 4, 20));
    EXPECT_EQ("test: encrypted-query-build-failed\n", log.take());

    // Two digits make a byte. With the 4 bytes of the constructor the body has the largest
    // plaintext less 48, and the header of 32 and a padding of 16 fill it exactly.
    const std::string filler(2 * (tg_mtproto_largest_plaintext - 48 - 4), '0');
    EXPECT_EQ(answered, ask("body x\"7eaf17e3" + filler + "\"; answer"));
}
