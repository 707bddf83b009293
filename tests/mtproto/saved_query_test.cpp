/*
 * Sends saved queries to a scripted data centre and checks the outcome, the log, the authorization
 * file and what is left in the connection context. A script must be set before the call it is for;
 * without one the service gives an ordinary answer. The sends of a test share one context, so the
 * connection, salt and flags left by one are where the next begins.
 */
#include "tg_ask.hpp"

#include <poll.h>

#include "test_connection.hpp"
#include "tg_release.hpp"

namespace fs = std::filesystem;

namespace {

class saved_query : public connected_test {
protected:
    // Sends one query over the shared context. The target is copied each time, so a test can
    // switch only_files between two sends without changing the fixture's own target.
    tg_outcome send(std::string_view steps = "")
    {
        if (!steps.empty())
            datacentre.script("help.getConfig", steps);
        tg_mtproto_request_target where = target;
        where.only_files = only_files;
        return tg_mtproto_send_saved_query_on_context(where, get_config, answer, {log, "test"}, 4);
    }
    // The tests rely on the count starting anew with each reading: after two calls were read, a
    // send that reaches nobody must give 0.
    std::size_t calls() { return datacentre.calls().size(); }

    bool only_files = false;
};

// Counts messages without looking at them. Setting it in the context also changes how requests are
// wrapped, because somebody now wants the updates.
struct count_messages final : tg_mtproto_listener {
    void hear(tg_bytes_in) override { ++heard; }
    int heard = 0;
};

}  // namespace

TEST_F(saved_query, opens_its_connection_and_says_who_calls)
{
    EXPECT_EQ(tg_outcome::answered, send());
    EXPECT_TRUE(context.connected);
    count_messages listener;
    context.listener = &listener;
    EXPECT_EQ(tg_outcome::answered, send());
    const std::string call =
        "invokeWithLayer(layer: 214, query: initConnection(api_id: 12345, device_model: \"AmigaOS 4\", "
        "system_version: \"PowerPC\", app_version: \"" TG_VERSION
        "\", system_lang_code: \"en-US\", lang_code: \"en\", "
        "query: help.getConfig()))";
    // The first call went out without a listener and is wrapped in invokeWithoutUpdates. The
    // second had one and goes without that wrapper.
    EXPECT_EQ((std::vector<std::string>{"invokeWithoutUpdates(query: " + call + ")", call}),
              datacentre.wrapped_calls());

    // The script ends the connection instead of answering. The context must notice and drop it, so
    // that the next send opens another.
    EXPECT_EQ(tg_outcome::no_answer, send("close"));
    EXPECT_FALSE(context.connected);
    EXPECT_EQ("test: transport-failed (closed)\n", log.take());
    EXPECT_EQ(tg_outcome::answered, send());
    // Updates are no answer, however many arrive. The patience is shortened first, so that the
    // send soon gives up.
    const tg_net_patience soon(1);
    EXPECT_EQ(tg_outcome::no_answer, send("updatesTooLong(); updatesTooLong(); updatesTooLong(); updatesTooLong()"));
    EXPECT_FALSE(context.connected);
}

TEST_F(saved_query, opens_a_connection_anew_that_the_service_closed_meanwhile)
{
    count_messages listener;
    context.listener = &listener;
    // The update and the close follow the answer, so this send has what it needs and doesn't see
    // that the connection ended.
    EXPECT_EQ(tg_outcome::answered, send("answer; updatesTooLong(); close"));
    // POLLRDHUP waits for the other side's close itself. Waiting for readable data would not do,
    // as the update alone would satisfy it. Without the wait the next send could start before the
    // close has arrived.
    pollfd connection{context.connection.socket, POLLRDHUP, 0};
    EXPECT_EQ(1, poll(&connection, 1, 60000)) << "it isn't closed";
    EXPECT_EQ(tg_outcome::answered, send());
    EXPECT_EQ(3, listener.heard);
    // A connection found closed is replaced without a word in the log, and the caller only sees
    // the answer.
    EXPECT_EQ("", log.take());
}

TEST_F(saved_query, saves_the_authorization_when_the_salt_changed)
{
    // The extra newline is a marker. Loading accepts it, but saving would not write it, so an
    // unchanged file proves that an ordinary answer saved nothing.
    const std::string before = read_file("auth.bin") + "\n";
    write_file("auth.bin", before);
    EXPECT_EQ(tg_outcome::answered, send());
    EXPECT_EQ(before, read_file("auth.bin"));

    // The service rejects the salt and names another. The query is still answered, and the file
    // must then hold the new salt with the same key as the context.
    EXPECT_EQ(tg_outcome::answered, send("bad_salt"));
    tg_mtproto_session saved;
    tg_mtproto_auth_key key;
    ASSERT_EQ(tg_mtproto_session_status::ok, tg_mtproto_session_load_authorization("auth.bin", saved, key));
    EXPECT_EQ(context.session.server_salt, saved.server_salt);
    EXPECT_EQ(context.auth_key, key);
    EXPECT_EQ("", log.take());

    // Somebody else logged in again, or out.
    const std::string other = datacentre.authorize(2).file_text;
    // The context still has the old key. Writing the new salt with it would replace the other
    // login, and after the removal below it would bring back a login that is gone.
    write_file("auth.bin", other);
    EXPECT_EQ(tg_outcome::answered, send("bad_salt"));
    EXPECT_EQ(other, read_file("auth.bin"));
    fs::remove("auth.bin");
    EXPECT_EQ(tg_outcome::answered, send("bad_salt"));
    EXPECT_FALSE(fs::exists("auth.bin"));

    // Where the new content would be written there is a drawer. The answer is there all the same.
    fs::create_directory("auth.bin.tg-new");
    EXPECT_EQ(tg_outcome::answered, send("bad_salt"));
    EXPECT_EQ("test: auth-file-save-failed (file-error)\n", log.take());
}

TEST_F(saved_query, stops_after_the_service_closed_the_session)
{
    // Names the authorization whose end is being watched. The reason is only noted when the target
    // uses this same file.
    tg_gui_closed_auth_file = "auth.bin";
    // An error from the service counts as answered here, since a reply did arrive; is_error tells
    // the two apart. A flood wait doesn't end the session, but the 401 below does.
    EXPECT_EQ(tg_outcome::answered, send("error 420 FLOOD_WAIT_3"));
    EXPECT_EQ("", tg_gui_closed_reason);
    EXPECT_EQ(tg_outcome::answered, send("error 401 SESSION_REVOKED"));
    EXPECT_TRUE(answer.is_error());
    EXPECT_EQ("SESSION_REVOKED", tg_gui_closed_reason);
    EXPECT_EQ(2U, calls());

    // Once a reason is noted, a send fails before anything goes out, and the earlier reason is
    // handed on as its error.
    EXPECT_EQ(tg_outcome::failed, send());
    EXPECT_EQ("SESSION_REVOKED", tg_mtproto_query_fail);
    EXPECT_EQ(0U, calls());

    // Another data centre's authorization is another matter.
    tg_gui_closed_auth_file = "other.bin";
    EXPECT_EQ(tg_outcome::answered, send());
}

// Anybody on the line can say so. Who can't ask the service once more can't believe it.
TEST_F(saved_query, asks_twice_whether_its_key_is_unknown)
{
    const char* const unknown = "transport -404; close";
    tg_gui_closed_auth_file = "auth.bin";
    // A script serves one call. The first is told that the key is unknown, the repeated one finds
    // no script and is answered, so there are two calls and no harm is done.
    EXPECT_EQ(tg_outcome::answered, send(unknown));
    EXPECT_FALSE(answer.is_error());
    EXPECT_EQ(2U, calls());
    EXPECT_EQ("", tg_gui_closed_reason);

    // Now both the first call and its repetition get the same reply, and only then is the key held
    // to be unknown. The connection is dropped, but the authorization file stays.
    datacentre.script("help.getConfig", unknown);
    datacentre.script("help.getConfig", unknown);
    EXPECT_EQ(tg_outcome::refused, tg_ask(target, get_config, {log, "test"}));
    EXPECT_EQ(2U, calls());
    EXPECT_EQ(tg_mtproto_unknown_key_error, tg_mtproto_query_fail);
    EXPECT_EQ(tg_mtproto_unknown_key_error, tg_gui_closed_reason);
    EXPECT_EQ("test: auth-key-unknown\n", log.take());
    EXPECT_FALSE(context.connected);
    EXPECT_TRUE(fs::exists("auth.bin"));
}

TEST_F(saved_query, believes_an_address_for_files_only_what_it_says_of_itself)
{
    tg_gui_closed_auth_file = "auth.bin";
    only_files = true;
    EXPECT_EQ(tg_outcome::answered, send());
    // A flood wait or a lost connection says nothing about the address itself, so it must not
    // become unwanted.
    EXPECT_EQ(tg_outcome::answered, send("error 420 FLOOD_WAIT_3"));
    EXPECT_EQ(tg_outcome::no_answer, send("close"));
    EXPECT_FALSE(context.is_unwanted);
    // Each of these makes the address unwanted and gives no answer. None may set the closed
    // reason, even though the watched file is in use, because that would stop the main
    // connection's queries too.
    for (const char* const steps : {"error 401 AUTH_KEY_UNREGISTERED", "transport -429; close", "transport -444"}) {
        EXPECT_EQ(tg_outcome::no_answer, send(steps)) << steps;
        // The flag is cleared while it is read, so the next case has to set it again by itself.
        EXPECT_TRUE(std::exchange(context.is_unwanted, false)) << steps;
        EXPECT_FALSE(context.connected) << steps;
        EXPECT_EQ("", tg_gui_closed_reason) << steps;
    }
}

TEST_F(saved_query, tells_the_log_about_errors)
{
    // Some errors have a log line of their own, but only when the whole text matches: PEER_FLOOD
    // has one, PEER_FLOOD_2 gets the general form. The last two are not logged at all, and the
    // caller learns of them from tg_mtproto_query_fail alone.
    struct {
        std::string text;
        std::string said;
    } const cases[] = {
        {"FLOOD_WAIT_3", "test: rpc-error 400 FLOOD_WAIT_3\n"},
        {"PEER_FLOOD", "test: telegram-refused-send (PEER_FLOOD)\n"},
        {"PEER_FLOOD_2", "test: rpc-error 400 PEER_FLOOD_2\n"},
        {"PASSWORD_HASH_INVALID", "test: password-invalid\n"},
        {"SRP_ID_INVALID", "test: srp-id-invalid\n"},
        {"PASSWORD_MISSING", "test: password-missing\n"},
        {"AUTH_KEY_UNREGISTERED", "test: auth-key-unregistered\n"},
        {"SESSION_PASSWORD_NEEDED", ""},
        {"PHONE_PASSWORD_PROTECTED", ""},
    };
    for (const auto& c : cases) {
        datacentre.script("help.getConfig", "error 400 " + c.text);
        EXPECT_EQ(tg_outcome::refused, tg_ask(target, get_config, answer, {log, "test"}));
        EXPECT_EQ(c.text, tg_mtproto_query_fail);
        EXPECT_EQ(c.said, log.take());
    }
    // None of the refusals above may keep the next query from being answered.
    EXPECT_EQ(tg_outcome::answered, tg_ask(target, get_config, answer, {log, "test"}));
}

TEST_F(saved_query, may_only_want_to_know_that_it_is_done)
{
    // Uses the form of tg_ask that takes no place for an answer. The reply must be unpacked and
    // looked at all the same, or an error inside packed data would pass for success.
    const auto do_it = [&](std::string_view steps) {
        datacentre.script("help.getConfig", steps);
        return tg_ask(target, get_config, {log, "test"});
    };
    EXPECT_EQ(tg_outcome::answered, do_it("packed answer"));
    EXPECT_EQ(tg_outcome::refused, do_it("error 400 CHAT_ID_INVALID"));
    EXPECT_EQ("test: rpc-error 400 CHAT_ID_INVALID\n", log.take());
    // Data that can't be unpacked could hide anything, so it is neither an answer nor a refusal.
    EXPECT_EQ(tg_outcome::no_answer, do_it("answer gzip_packed(packed_data: \"no gzip\")"));
    EXPECT_EQ("test: gzip-unpack-failed\n", log.take());
    EXPECT_EQ(tg_outcome::refused, do_it("packed answer rpc_error(error_code: 400, error_message: \"PACKED\")"));
    EXPECT_EQ("test: rpc-error 400 PACKED\n", log.take());
}

TEST_F(saved_query, refuses_what_cannot_be_sent)
{
    // The request alone is as long as the limit, which leaves nothing for the wrappers around it.
    const std::vector<std::uint8_t> too_long(tg_mtproto_largest_request);
    struct {
        tg_mtproto_request_target target;
        tg_bytes_in request;
        std::string said;
    } const cases[] = {
        {{host, datacentre.port(), "12x", "auth.bin", "2", &context}, get_config, "invalid-arguments"},
        {{host, datacentre.port(), "12", "auth.bin", "2", &context}, {}, "invalid-arguments"},
        {{host, datacentre.port(), "12", "", "2", &context}, get_config, "invalid-arguments"},
        {{host, datacentre.port(), "12", "auth.bin", "x", &context}, get_config, "invalid-arguments"},
        {{host, datacentre.port(), "12", "auth.bin", "3", &context},
         get_config,
         "auth-dc-mismatch auth-file-dc 2 requested-dc 3"},
        {{host, datacentre.port(), "12", "auth.bin", "2", &context}, too_long, "init-connection-build-failed"},
    };
    for (const auto& c : cases) {
        // Old text is put here on purpose. A refusal before sending must clear it, or the caller
        // would show the error of another request.
        tg_mtproto_query_fail = "of an earlier request";
        EXPECT_EQ(tg_outcome::failed,
                  tg_mtproto_send_saved_query_on_context(c.target, c.request, answer, {log, "test"}, 4));
        EXPECT_EQ("test: " + c.said + "\n", log.take());
        EXPECT_EQ("", tg_mtproto_query_fail);
        // The second way of sending has to refuse the same input with the same words.
        EXPECT_EQ(tg_outcome::failed,
                  tg_mtproto_send_saved_query_limited(c.target, c.request, answer, {log, "test"}, 4));
        EXPECT_EQ("test: " + c.said + "\n", log.take());
    }
    EXPECT_EQ(0U, calls());
}

TEST_F(saved_query, of_a_single_command_has_its_own_connection)
{
    const std::string before = read_file("auth.bin");
    EXPECT_EQ(tg_outcome::answered, tg_mtproto_send_saved_query_limited(target, get_config, answer, {log, "test"}, 4));
    // The target names a context, but this way of sending leaves it unconnected.
    EXPECT_FALSE(context.connected);
    EXPECT_FALSE(answer.body.empty());
    // The file differs after an ordinary answer. With a context it would have stayed as it was
    // until the salt changed.
    EXPECT_NE(before, read_file("auth.bin"));

    datacentre.script("help.getConfig", "close");
    EXPECT_EQ(tg_outcome::no_answer, tg_mtproto_send_saved_query_limited(target, get_config, answer, {log, "test"}, 4));
}
