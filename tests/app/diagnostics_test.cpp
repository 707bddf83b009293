#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <thread>

#include "start.hpp"
#include "test_drawer.hpp"
#include "test_peer.hpp"
#include "test_terminal.hpp"
#include "tg_diagnostics.hpp"
#include "tg_terminal.hpp"
#include "tg_tls.hpp"

namespace {

// What a mode printed, with its exit status in front.
std::string run(const std::function<int()>& mode)
{
    testing::internal::CaptureStdout();
    const int status = mode();
    return std::to_string(status) + "|" + testing::internal::GetCapturedStdout();
}

}  // namespace

TEST(diagnostics, test_a_connection)
{
    std::string number;
    {
        const test_port port;
        number = port.number();
        EXPECT_EQ("0|net test: 127.0.0.1:" + number + " ok\n",
                  run([&] { return tg_diagnostics_net_test("127.0.0.1", number); }));
    }
    EXPECT_EQ("2|net test: 127.0.0.1:" + number + " failed: connect-failed (socket connect failed)\n",
              run([&] { return tg_diagnostics_net_test("127.0.0.1", number); }));
    EXPECT_EQ("2|net test: 127.0.0.1:0 failed: invalid-argument\n",
              run([&] { return tg_diagnostics_net_test("127.0.0.1", "0"); }));
    EXPECT_EQ("2|http test: failed: net-error / connect-failed (socket connect failed)\n",
              run([&] { return tg_diagnostics_http_test("127.0.0.1", number, "/"); }));
    EXPECT_EQ("2|https test: failed: tls-error / unsupported\n",
              run([&] { return tg_diagnostics_https_test("127.0.0.1", number, "/"); }));
}

TEST(diagnostics, show_a_round_trip)
{
    const auto answered = [](std::string_view answer) {
        const test_port port;
        std::thread server([&] {
            test_peer peer = port.accept();
            peer.receive_to("\r\n\r\n");
            peer.send(answer);
        });
        const std::string start = "0|http test: 127.0.0.1:" + port.number() + "/a ok, received ";
        std::string printed = run([&] { return tg_diagnostics_http_test("127.0.0.1", port.number(), "/a"); });
        server.join();
        EXPECT_TRUE(printed.starts_with(start)) << printed;
        return printed.substr(std::min(start.size(), printed.size()));
    };
    EXPECT_EQ("30 bytes\nhttp status: 404 Not Found\nhttp body: 4 bytes\n100%\n",
              answered("HTTP/1.0 404 Not Found\r\n\r\n100%"));
    EXPECT_EQ("5 bytes\nhttp parse: failed: incomplete\nhello\n", answered("hello"));
}

// Printed on a terminal, where the display charset would make other letters of the typed words.
TEST(diagnostics, show_typed_and_foreign_text_on_a_terminal)
{
    const test_port port;
    on_terminal program([&port] {
        host::start();
        tg_terminal_set_charset(tg_console_charset::latin1);
        tg_diagnostics_json_test(R"({"Grüße":"Bücher"})", "Grüße");
        tg_diagnostics_net_test("127.0.0.1", "Süd");
        return tg_diagnostics_http_test("127.0.0.1", port.number(), "/Tür");
    });
    program.read_until("json field: Grüße\r\n");
    program.read_until("json value: Bücher\r\n");
    program.read_until("127.0.0.1:Süd failed");
    test_peer peer = port.accept();
    peer.receive_to("\r\n\r\n");
    peer.send(
        "HTTP/1.0 200 O\33[6nK\r\n\r\n"
        "a\33[2Jb\33[3;4Hc\33[6nd\re\bf\xC2\x9B"
        "2Jg ü");
    peer.close();
    program.read_until("/Tür ok");
    program.read_until("200 O[6nK\r\n");
    program.read_until("\r\na[2Jb[3;4Hc[6ndef2Jg ü\r\n");
    EXPECT_EQ(0, program.wait());
}

TEST(diagnostics, tell_what_is_there)
{
    const test_drawer drawer;
    EXPECT_EQ("0|secure rng: available\n", run(tg_diagnostics_rng_test));
    EXPECT_EQ(
        "0|telegram tls status:\n"
        "platform: AmigaOS 4.x\n"
        "transport encryption: platform TLS backend when available\n"
        "server name indication: enabled by supported TLS backends\n"
        "certificate validation requested: no\n"
        "certificate validation plan: use --tls-verify with a CA file or CA path\n"
        "security note: use only test bots and disposable tokens without validation\n",
        run(tg_diagnostics_tls_status));
    tg_tls_set_certificate_validation(true, "a.pem", nullptr);
    EXPECT_EQ(
        "0|telegram tls status:\n"
        "platform: AmigaOS 4.x\n"
        "transport encryption: platform TLS backend when available\n"
        "server name indication: enabled by supported TLS backends\n"
        "certificate validation requested: yes\n"
        "certificate ca file: a.pem\n"
        "hostname verification: requested\n"
        "security note: validation support depends on the platform TLS backend\n",
        run(tg_diagnostics_tls_status));
}

TEST(diagnostics, look_into_json)
{
    const auto field = [](std::string_view json) { return run([&] { return tg_diagnostics_json_test(json, "a"); }); };
    EXPECT_EQ("0|json field: a\njson type: bool\njson value: false\n", field(R"({"a":false})"));
    EXPECT_EQ("0|json field: a\njson type: null\njson value: null\n", field(R"({"a":null})"));
    EXPECT_EQ("0|json field: a\njson type: string\njson value: \\u0041%s\n", field(R"({"a":"\u0041%s"})"));
    EXPECT_EQ("2|json test: failed: not-found\n", field("{}"));

    const auto answer = [](std::string_view json) {
        return run([&] { return tg_diagnostics_telegram_json_test(json); });
    };
    EXPECT_EQ("0|telegram ok: true\ntelegram result type: array\ntelegram result: [1]\n",
              answer(R"({"ok":true,"result":[1]})"));
    EXPECT_EQ("0|telegram ok: false\ntelegram description: Unauthorized\ntelegram result type: null\n",
              answer(R"({"ok":false,"error_code":401,"description":"Unauthorized","result":null})"));
    EXPECT_EQ("2|telegram json test: failed: missing-ok / not-found\n", answer("{}"));
    EXPECT_EQ("2|telegram json test: failed: json-error / invalid-json\n", answer(R"({"ok":true,"result":})"));
    EXPECT_EQ("2|telegram json test: failed: type-mismatch\n", answer(R"({"ok":1})"));
    EXPECT_EQ("2|telegram json test: failed: type-mismatch\n", answer(R"({"ok":true,"description":1})"));
}

TEST(diagnostics, keep_the_token_to_themselves)
{
    const auto path = [](std::string_view token) {
        return run([&] { return tg_diagnostics_telegram_path_test(token, "getMe"); });
    };
    EXPECT_TRUE(path("123456:abcd").ends_with("\ntelegram path: <redacted>\ntelegram path length: 21\n"));
    EXPECT_EQ("2|telegram path test: failed: invalid-argument\n", path(""));
    EXPECT_TRUE(path(std::string(244, 'x')).starts_with("0|"));
    EXPECT_EQ("2|telegram path test: failed: buffer-too-small\n", path(std::string(245, 'x')));
}

// The preflight's request itself would leave this machine.
TEST(diagnostics, judge_a_preflight)
{
    const test_drawer drawer;
    const auto token = [](std::string_view content) {
        write_file("token.txt", content);
        return run([] { return tg_diagnostics_preflight_token("token.txt"); });
    };
    const std::string line = "telegram preflight token file: ";
    EXPECT_EQ("0|" + line + "none.txt\n" + line + "missing\n",
              run([] { return tg_diagnostics_preflight_token("none.txt"); }));
    EXPECT_EQ("0|" + line + "token.txt\n" + line + "present, 11 bytes\n", token("  123456:abcd\r\n"));
    EXPECT_EQ("2|" + line + "token.txt\n" + line + "failed: invalid-argument\n", token(" \n"));
    EXPECT_EQ("2|" + line + "token.txt\n" + line + "failed: file-error / too-large\n", token(std::string(128, 'x')));

    const auto answer = [](std::string_view text) {
        return run([&] { return tg_diagnostics_preflight_answer(text); });
    };
    EXPECT_EQ(
        "0|telegram preflight https: received 18 bytes\ntelegram preflight http status: 399 X\ntelegram preflight: "
        "ok\n",
        answer("HTTP/1.0 399 X\r\n\r\n"));
    EXPECT_EQ(
        "2|telegram preflight https: received 14 bytes\ntelegram preflight http status: 400\ntelegram preflight: "
        "failed\n",
        answer("HTTP/1.0 400\n\n"));
    EXPECT_EQ("2|telegram preflight https: received 0 bytes\ntelegram preflight http parse: failed: incomplete\n",
              answer(""));
}
