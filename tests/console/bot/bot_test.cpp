/*
 * Runs the bot's calls against a local server that gives prepared answers, and checks the requests
 * sent, the report of a failure and the summary of an update. A call reads the token, builds path
 * and body, talks to the server and parses the answer. Its result names the layer that failed. The
 * server has to exist before the call, because its constructor sets the port and writes the token
 * file.
 */
#include "tg_bot.hpp"

#include <gtest/gtest.h>

#include "bot_server.hpp"
#include "tg_bot_report.hpp"

namespace {

class bot : public testing::Test {
    test_drawer drawer_;
};

// Numbers, names and kind of the first update, or why there is none.
std::string first_update(const std::string& json)
{
    // The server waits for one request per answer and its destructor waits for the server's
    // thread, so exactly one call has to follow here.
    bot_server server({updates(json)});
    const tg_bot_call_result call = tg_bot_get_updates_from_token_file("token", "");
    std::optional<tg_bot_update_summary> update;
    // A good status without an update means that the list was empty, which is no error.
    const tg_bot_status status = tg_bot_get_updates_at(call, 0, update);
    if (status != tg_bot_status::ok)
        return tg_bot_status_name(status);
    if (!update)
        return "none";
    std::string found = update->update_id.c_str();
    // Empty fields stay visible between the bars. A "-" means no text at all, which is different
    // from an empty one.
    for (const std::string_view piece :
         {update->chat_id.view(), update->date.view(), update->sender.view(),
          std::string_view(tg_bot_message_kind_name(update->kind)), update->text.value_or("-")})
        found.append("|").append(piece);
    return found;
}

}  // namespace

TEST_F(bot, asks_with_its_token)
{
    const std::string head = " HTTP/1.0\r\nHost: api.telegram.org\r\n";
    const std::string fine = "HTTP/1.1 200 OK\r\n\r\n{\"ok\":true,\"result\":{}}";
    bot_server server({fine, fine, fine});
    EXPECT_TRUE(tg_bot_get_me_from_token_file("token").is_done());
    EXPECT_TRUE(tg_bot_get_updates_from_token_file("token", "42").is_done());
    // Quote, backslash and control characters have to be escaped in the JSON body, while ü goes
    // out as it is. The chat's id is sent as a string.
    EXPECT_TRUE(tg_bot_send_message_from_token_file("token", "-7", "a\t\"\\\x01 ü\n").is_done());

    // This waits for the server's thread, so the three calls have to be made before it. It can be
    // called once, as a thread can't be joined twice.
    const auto& requests = server.requests();
    EXPECT_TRUE(requests[0].starts_with("GET /bot1004:secret/getMe" + head)) << requests[0];
    EXPECT_TRUE(requests[1].starts_with("GET /bot1004:secret/getUpdates?offset=42" + head)) << requests[1];
    EXPECT_TRUE(requests[2].starts_with("POST /bot1004:secret/sendMessage" + head)) << requests[2];
    EXPECT_TRUE(requests[2].ends_with("\r\n\r\n{\"chat_id\":\"-7\",\"text\":\"a\\t\\\"\\\\\\u0001 ü\\n\"}"))
        << requests[2];
}

TEST_F(bot, tells_which_layer_failed)
{
    const auto tell = [](const tg_bot_call_result& call) { return printed([&] { return tg_bot_tell("x", call); }); };
    // The server lives for this one call and writes the token file anew, whatever a check before
    // it left there.
    const auto answered = [&](const std::string& answer) {
        bot_server server({answer});
        return tell(tg_bot_get_me_from_token_file("token"));
    };
    // The layers are named from the outside in. The 0 in front is what tg_bot_tell returns, even
    // for a failure.
    EXPECT_EQ("0|x getMe: failed: token-error / file-error / open-failed\n",
              tell(tg_bot_get_me_from_token_file("missing")));
    // The offset is checked before the token file is opened, or the missing file would be reported
    // here.
    EXPECT_EQ("0|x getUpdates: failed: invalid-argument\n", tell(tg_bot_get_updates_from_token_file("missing", "12a")));
    write_file("token", "t");
    // Even with a token of one letter, the path has 24 characters before the offset. With 46
    // digits it comes to 70, which is too long.
    EXPECT_EQ("0|x getUpdates: failed: path-error / buffer-too-small\n",
              tell(tg_bot_get_updates_from_token_file("token", std::string(46, '1'))));
    // The body is built before the token is read, so its error comes first although the file is
    // missing.
    EXPECT_EQ("0|x sendMessage: failed: body-error\n",
              tell(tg_bot_send_message_from_token_file("missing", "1", std::string(2100, 'x'))));
    EXPECT_EQ("0|x getMe: failed: telegram-error / http-parse-error\n", answered(""));
    // The body decides, not the 502: what is reported is that it has no "ok".
    EXPECT_EQ("0|x getMe: failed: telegram-error / missing-ok\n", answered("HTTP/1.1 502 Bad\r\n\r\n{}"));
    EXPECT_EQ("0|x getMe: failed: telegram-error / json-error\n",
              answered("HTTP/1.1 200 OK\r\n\r\n{\"ok\":true,\"result\":[{\"a\":"));
    // A refusal that can be parsed counts as received, here with 29 bytes of head and 47 of body.
    // Only the description is shown, not the unknown member "x".
    EXPECT_EQ(
        "0|x getMe: received 76 bytes\ntelegram http status: 401\ntelegram ok: false\n"
        "telegram description: Unauthorized\n",
        answered("HTTP/1.1 401 Unauthorized\r\n\r\n{\"ok\":false,\"description\":\"Unauthorized\",\"x\":1}"));
    // Nobody listens any more.
    const std::string refused = tell(tg_bot_get_me_from_token_file("token"));
    // The port is still set to that of the last server, which is closed by now.
    EXPECT_EQ("0|x getMe: failed: https-error / tls-error / net-error / connect-failed (socket connect failed)\n",
              refused);
}

TEST_F(bot, keeps_its_token_to_itself)
{
    bot_server server({"HTTP/1.1 404 Not Found\r\n\r\n{\"ok\":false,\"description\":\"GET /bot1004:secret/getMe\"}"});
    const tg_bot_call_result call = tg_bot_get_me_from_token_file("token");
    // The description repeats the path with the token in it. Each of its eleven characters becomes
    // a star, so it can be shown.
    EXPECT_EQ("GET /bot***********/getMe", call.response.description);
    // Nobody gets the rest of the file as a line of its own.
    write_file("token", "1004:secret\r\nX-Note: mine\r\n");
    // One line end behind the token is fine, as the server's own file has it. With more behind it
    // the path is refused, and nothing is sent.
    EXPECT_EQ(tg_bot_status::path_error, tg_bot_get_me_from_token_file("token").status);
}

TEST_F(bot, reads_what_it_needs_of_an_update)
{
    const std::string chat = R"("chat":{"id":-100123},)";
    const auto message = [&](const std::string& members) {
        return first_update("{\"update_id\":7,\"message\":{" + chat + members + "}}");
    };
    EXPECT_EQ("none", first_update(""));
    // Another kind of update still gives its number, which is needed to move the offset past it.
    EXPECT_EQ("7|||", first_update(R"({"update_id":7,"edited_message":{}})").substr(0, 4));
    // The username goes before the first name. The text keeps its JSON escapes, while the sender's
    // name in the next check is decoded.
    EXPECT_EQ("7|-100123|5|ana|text|h\\u0069",
              message(R"("date":5,"from":{"first_name":"Ana","username":"ana"},"text":"h\u0069")"));
    EXPECT_EQ("7|-100123||Ană|command|/start", message(R"("from":{"first_name":"An\u0103"},"text":"/start")"));
    EXPECT_EQ("7|-100123|||text|", message(R"("text":"")"));
    // A caption is not taken for the text.
    EXPECT_EQ("7|-100123|||photo|-", message(R"("photo":[],"caption":"x")"));
    EXPECT_EQ("7|-100123|||sticker|-", message(R"("sticker":{})"));
    EXPECT_EQ("7|-100123|||document|-", message(R"("document":{})"));
    EXPECT_EQ("7|-100123|||unsupported|-", message(R"("poll":{})"));
    // A member of the wrong type or a missing number makes the whole update an error, instead of a
    // summary with gaps.
    for (const char* const wrong :
         {"1", "{}", R"({"update_id":"7"})", R"({"update_id":7,"message":1})", R"({"update_id":7,"message":{}})",
          R"({"update_id":7,"message":{"chat":{}}})", R"({"update_id":7,"message":{"chat":{"id":1},"text":1}})"})
        EXPECT_EQ("update-error", first_update(wrong)) << wrong;
}

TEST(bot_offset, counts_without_a_limit_of_its_own)
{
    const auto next = [](std::string_view id) {
        tg_bot_update_summary update;
        update.update_id = id;
        tg_bot_number offset;
        const tg_bot_status status = tg_bot_update_next_offset(update, offset);
        return std::string(status == tg_bot_status::ok ? offset.c_str() : tg_bot_status_name(status));
    };
    EXPECT_EQ("1", next("0"));
    EXPECT_EQ("1000", next("999"));
    EXPECT_EQ("1300", next("1299"));
    // The sum is 2 to the power of 64, which no 64-bit number holds, so the digits have to be
    // added as text.
    EXPECT_EQ("18446744073709551616", next("18446744073709551615"));
    // 31 nines carry into a 32nd digit, for which there is no room.
    EXPECT_EQ("body-error", next(std::string(31, '9')));
    EXPECT_EQ("invalid-argument", next("-5"));
    EXPECT_EQ("invalid-argument", next(""));
}
