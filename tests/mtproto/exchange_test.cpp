// Key exchanges and the probes, with the test data centre as the other side.
#include <gtest/gtest.h>

#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_pattern.hpp"
#include "tg_mtproto_context.hpp"
#include "tg_mtproto_probe.hpp"

namespace {

// Each test starts with its own data centre, an empty log and a context that no exchange has
// touched. open() leaves what it negotiates in the context, while probe() is given no context and
// tells its result through the log and the number it returns.
class exchange : public testing::Test {
protected:
    test_datacentre centre;
    captured_stream log;
    tg_mtproto_auth_context context;

    tg_mtproto_open_status open(std::string_view dc_id)
    {
        return tg_mtproto_open_auth_context({centre.host(2), centre.port(), "", "", dc_id, &context}, {log, "login"});
    }
    int probe(std::string_view dc_id) { return tg_mtproto_req_dh_probe(centre.host(2), centre.port(), dc_id, log); }
};

}  // namespace

TEST_F(exchange, ends_with_a_key_and_a_session)
{
    centre.set_clock(100);
    ASSERT_EQ(tg_mtproto_open_status::open, open("test:2"));
    // Progress is shown as dots without a line end, so an error line that follows stands right
    // behind them.
    EXPECT_EQ(".........", log.take());
    EXPECT_TRUE(context.connected);
    // The data centre's clock is 100 seconds ahead, and the exchange has to find this out. The
    // tolerance of 50 leaves room for a slow run.
    EXPECT_NEAR(100, context.time_offset, 50);
    // The prefix "test:" adds 10000 to the number, so "test:2" is kept as 10002.
    EXPECT_EQ(10002U, context.session.dc_id);
    EXPECT_EQ(1U, context.session.seq_no);
    EXPECT_EQ(context.msg_id_floor, context.session.last_msg_id);
    EXPECT_NE(0U, context.session.last_msg_id);
    EXPECT_NE(0U, context.session.auth_key_id);
}

TEST_F(exchange, needs_somebody_to_talk_to)
{
    EXPECT_EQ(tg_mtproto_open_status::failed,
              tg_mtproto_open_auth_context({centre.host(2), "", "", "", "2", &context}, {log, "login"}));
    // The one dot shows that the empty port is noticed after progress has begun, unlike a bad data
    // centre id, which is refused without a dot.
    EXPECT_EQ(".login: invalid-arguments\n", log.take());
}

TEST_F(exchange, probe_uses_the_new_key)
{
    EXPECT_EQ(0, probe("test:2"));
    const std::string label = "mtproto req_DH_params probe: ";
    // The sizes follow from the layout. An unencrypted message has 20 bytes in front, and the last
    // answer adds a constructor of 4 and three numbers of 16: 20 + 4 + 48 = 72. The first has two
    // such numbers and an encrypted string of 592 bytes with a length of 4: 20 + 4 + 32 + 596 =
    // 652. What changes from run to run is matched by a pattern.
    EXPECT_PRED2(fits, log.take(),
                 "mtproto req_DH_params probe: received 652 bytes, constructor 0xd0e8075c\n"
                 "mtproto req_DH_params probe: g 3, dh_prime 256 bytes, g_a 25[0-9] bytes, server_time [0-9]+\n"
                 "mtproto req_DH_params probe: final received 72 bytes, constructor 0x3bcbf734\n"
                 "mtproto req_DH_params probe: dh_gen_ok, auth_key derived in memory only\n"
                 "mtproto req_DH_params probe: encrypted response [0-9]+ bytes, constructor 0x73f1f8dc\n"
                 "mtproto req_DH_params probe: encrypted ping pong ok\n");

    // A script serves one call of its method, so it is set anew before each probe. The exchange
    // before the ping runs normally each time, which is why just the end of the log is compared.
    centre.script("ping", "bad_salt");
    EXPECT_EQ(2, probe("2"));
    EXPECT_TRUE(log.take().ends_with(label + "bad_server_salt received\n"));
    centre.script("ping", "garbled answer");
    EXPECT_EQ(2, probe("2"));
    EXPECT_TRUE(log.take().ends_with(label + "encrypted-response-decrypt-failed\n"));
    centre.script("ping", "answer pong(ping_id: 1)");
    EXPECT_EQ(2, probe("2"));
    EXPECT_TRUE(log.take().ends_with(label + "encrypted-ping-unexpected-response\n"));
    centre.script("ping", "close");
    EXPECT_EQ(2, probe("2"));
    EXPECT_TRUE(log.take().ends_with(label + "encrypted-ping-failed (closed)\n"));
}

TEST_F(exchange, fails_at_any_step_with_a_line)
{
    // Login and probe word some errors differently, hence a column for each. The number to split
    // in the second case is 2 to the 57th, which isn't a product of two different primes. The
    // fixed nonce can't match the one the client sent. A g of 8 is refused while the answer is
    // read, a g_a of 1 by the later check of the parameters.
    struct {
        const char* method;
        const char* steps;
        std::string login;
        std::string probe;
    } const cases[] = {
        {"req_pq_multi", "close", "req-pq-failed (closed)", "req_pq-failed (closed)"},
        {"req_pq_multi", "answer resPQ(pq: x\"0200000000000000\")", "res-pq-parse-failed", "resPQ-parse-failed"},
        {"req_pq_multi", "answer resPQ(nonce: x\"000102030405060708090a0b0c0d0e0f\")", "res-pq-parse-failed",
         "resPQ-parse-failed"},
        {"req_pq_multi", "answer resPQ(server_public_key_fingerprints: [7])", "rsa-key-not-found", "rsa-key-not-found"},
        {"req_DH_params", "announce 5000", "req-dh-failed (recv-failed)", "req-dh-failed (recv-failed)"},
        {"req_DH_params", "answer server_DH_inner_data(g: 8)",
         "server-dh-parse-failed response-bytes 652 first-word 0x00000000 constructor 0xd0e8075c",
         "server-dh-parse-failed"},
        {"req_DH_params", "answer server_DH_inner_data(g_a: x\"01\")", "dh-params-check-failed",
         "dh-params-check-failed"},
        {"set_client_DH_params", "close", "set-client-dh-failed (closed)", "set-client-dh-failed (closed)"},
        {"set_client_DH_params", "answer dh_gen_retry()", "dh-gen-not-ok", "dh-gen-not-ok constructor 0x46dc1fb9"},
    };
    for (const auto& c : cases) {
        centre.script(c.method, c.steps);
        EXPECT_EQ(tg_mtproto_open_status::failed, open("2"));
        const std::string login = log.take();
        // How many dots come first depends on the step that failed, so only the last one is
        // compared.
        EXPECT_TRUE(login.ends_with(".login: " + c.login + '\n')) << login;
        EXPECT_FALSE(context.connected);
        // No part of a key may stay behind, even when the exchange fails at its last request.
        EXPECT_EQ(tg_mtproto_auth_key(), context.auth_key);

        // The login has used up the script, so the probe needs its own.
        centre.script(c.method, c.steps);
        EXPECT_EQ(2, probe("2"));
        const std::string probed = log.take();
        EXPECT_TRUE(probed.ends_with("mtproto req_DH_params probe: " + c.probe + '\n')) << probed;
    }
    // Bad ids are refused before the first dot, and no script is needed for them.
    EXPECT_EQ(tg_mtproto_open_status::failed, open("test:0"));
    EXPECT_EQ("login: invalid-arguments\n", log.take());
    EXPECT_EQ(2, probe(""));
    EXPECT_EQ("mtproto req_DH_params probe: invalid-arguments\n", log.take());
}

TEST_F(exchange, begins_with_a_number_to_split)
{
    const auto ask = [&] { return tg_mtproto_req_pq_probe(centre.host(1), centre.port(), log); };
    EXPECT_EQ(0, ask());
    // The 84 bytes are 20 in front, the constructor of 4, two numbers of 16, 12 for pq with its
    // length and filling, and 16 for a list of one fingerprint.
    EXPECT_PRED2(fits, log.take(),
                 "mtproto req_pq probe: received 84 bytes, constructor 0x05162463\n"
                 "mtproto req_pq probe: pq-bytes 8, fingerprints 1\n"
                 "mtproto req_pq probe: fingerprint\\[0\\] 0x[0-9a-f]{16}\n"
                 "mtproto req_pq probe: p [0-9]+ q [0-9]+\n");

    // This probe tells a number it can't split from an answer it can't read. The full exchange
    // reports both as a parse failure.
    centre.script("req_pq_multi", "answer resPQ(pq: x\"0200000000000000\")");
    EXPECT_EQ(2, ask());
    EXPECT_TRUE(log.take().ends_with("mtproto req_pq probe: pq-factor-failed\n"));
    centre.script("req_pq_multi", "close");
    EXPECT_EQ(2, ask());
    EXPECT_EQ("mtproto req_pq probe: transport-failed (closed)\n", log.take());
    // The port is right but the host is another, so the connection itself fails. The words in
    // front name the step, those in brackets the cause.
    EXPECT_EQ(2, tg_mtproto_req_pq_probe("127.0.0.9", centre.port(), log));
    EXPECT_EQ("mtproto req_pq probe: connect-failed (connect-failed)\n", log.take());
}
