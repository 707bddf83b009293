/*
 * Sends several queries over one connection before reading, then takes their answers one at a time
 * in whatever order they come. The test keeps the ids of its queries in a window, and each receive
 * tells which of them was answered by its place there. Sending and receiving share the context,
 * and the decrypted message stays in a global until the next receive. Unlike a single query, the
 * pipe reports a refusal and leaves the resending to its caller.
 */
#include "tg_mtproto_pipe.hpp"

#include "test_connection.hpp"
#include "tg_mtproto_container.hpp"

using status = tg_mtproto_pipe_status;

namespace {

class pipe : public connected_test {
protected:
    pipe() { connect(); }

    // The script has to be in place before the query goes out, or the data centre could answer
    // without it.
    void send(std::string_view steps = "")
    {
        if (!steps.empty())
            datacentre.script("help.getConfig", steps);
        std::uint64_t msg_id = 0;
        ASSERT_EQ(status::done, tg_mtproto_pipe_send_query(target, get_config, msg_id, {log, "test"}));
        window.push_back(msg_id);
    }
    status receive(std::uint32_t seconds = 10)
    {
        return tg_mtproto_recv_rpc_result_any(context, window, found, {log, "test"}, seconds);
    }

    // Ids in the order of sending. Receiving takes none out, so a test drops those it no longer
    // waits for.
    std::vector<std::uint64_t> window;
    tg_mtproto_window_answer found;
};

}  // namespace

TEST_F(pipe, takes_answers_in_any_order)
{
    send("wait 300; ack; pong(); updatesTooLong(); foreign answer; answer");
    send("updatesTooLong() + error 400 SECOND");
    // The first answer is held back by 300 ms, so the error for the second query arrives first and
    // gives index 1. The update in the same container isn't an answer and leaves found.more false.
    ASSERT_EQ(status::done, receive());
    EXPECT_EQ(1U, found.index);
    EXPECT_EQ(window[1], found.result.req_msg_id);
    EXPECT_TRUE(found.result.is_error());
    EXPECT_FALSE(found.more);
    ASSERT_EQ(status::done, receive());
    EXPECT_EQ(0U, found.index);
    EXPECT_EQ(std::vector<std::string>(), datacentre.unacknowledged());

    // Nobody waits any more for the first of these.
    send();
    window.clear();
    send();
    ASSERT_EQ(status::done, receive());
    EXPECT_EQ(window[0], found.result.req_msg_id);
}

TEST_F(pipe, tells_that_a_message_has_more_answers)
{
    send("hold");
    send("wait 5000; answer");
    send();
    ASSERT_EQ(status::done, receive());
    EXPECT_EQ(0U, found.index);
    EXPECT_TRUE(found.more);
    // The first answer came together with the third. The caller has to fetch the third from this
    // message before it receives again.
    EXPECT_TRUE(tg_mtproto_find_rpc_result(tg_mtproto_q_decrypted.body(), window[2]));
    EXPECT_FALSE(tg_mtproto_find_rpc_result(tg_mtproto_q_decrypted.body(), window[1]));
}

TEST_F(pipe, leaves_it_to_its_caller_to_send_again)
{
    const std::uint64_t salt = context.session.server_salt;
    send();
    send("bad_salt");
    // The first query is no longer waited for, so its normal answer is passed over and the refusal
    // of the second is what ends the receive.
    window.erase(window.begin());
    EXPECT_EQ(status::refused, receive());
    EXPECT_EQ("pipe bad-msg 48", tg_mtproto_query_fail);
    // The new salt has been taken over already, so the caller only has to send again.
    EXPECT_NE(salt, context.session.server_salt);
    send("updatesTooLong() + bad_msg 32");
    EXPECT_EQ(status::refused, receive());
    EXPECT_EQ("pipe bad-msg 32", tg_mtproto_query_fail);
    EXPECT_EQ("", log.take());
}

TEST_F(pipe, fails_with_its_connection)
{
    // A body of 2 bytes is too short for a constructor, which is then reported as 0. An answer
    // packed as a whole message is unexpected here, though a single query accepts it.
    struct {
        const char* steps;
        const char* reason;
        const char* said;
    } const cases[] = {
        {"close", "transport closed", "test: pipe-transport-failed (closed)\n"},
        {"whole answer", "unexpected 0x3072cfa1", "test: pipe-unexpected constructor 0x3072cfa1\n"},
        {"body x\"0102\"", "unexpected 0x00000000", "test: pipe-unexpected constructor 0x00000000\n"},
        {"silence", "stopped while waiting", "test: user-break\n"},
    };
    for (const auto& c : cases) {
        // The check from the round before would say stop, so it is taken off before connecting.
        tg_net_set_break_check(nullptr);
        connect();
        tg_net_set_break_check([] { return 1; });
        window.clear();
        send(c.steps);
        EXPECT_EQ(status::failed, receive(1)) << c.steps;
        EXPECT_EQ(c.reason, tg_mtproto_query_fail);
        EXPECT_EQ(c.said, log.take());
    }
    tg_mtproto_close_auth_context(context);
    std::uint64_t msg_id = 0;
    EXPECT_EQ(status::unusable, tg_mtproto_pipe_send_query(target, get_config, msg_id, {log, "test"}));
    EXPECT_EQ(status::failed, receive());
}

TEST_F(pipe, waits_only_for_an_answer_to_begin)
{
    tg_net_set_connect_timeout_seconds(10);
    // Somebody talks, but says nothing: the wait ends all the same, and the answer isn't lost.
    send("wait 600; pong(); wait 600; pong(); wait 600; pong(); wait 600; pong(); wait 1200; answer");
    // The pongs come every 600 ms, but they don't start the second anew.
    EXPECT_EQ(status::silence, receive(1));
    EXPECT_TRUE(context.connected);
    status last = status::silence;
    // The waits add up to 4 * 600 + 1200 = 3600 ms, so a few rounds are enough. The limit of 60
    // keeps a lost answer from hanging the test.
    for (int i = 0; i < 60 && last == status::silence; ++i)
        last = receive(1);
    EXPECT_EQ(status::done, last);

    // One that has begun may take its time. It never ends here.
    tg_net_set_connect_timeout_seconds(2);
    window.clear();
    send("announce 200");
    // Of the 200 announced bytes none follow. Within a message it is the connection's timeout of 2
    // seconds that counts, and the result is a failure and not silence, since the stream can't be
    // picked up in its middle.
    EXPECT_EQ(status::failed, receive());
    EXPECT_EQ("transport recv-failed", tg_mtproto_query_fail);
}
