// The data centre as a client meets it. The program's own tests meet it with other code.
#include <gtest/gtest.h>

#include <memory>

#include "codec.hpp"
#include "crypto.hpp"
#include "key_exchange.hpp"
#include "password.hpp"
#include "test_datacentre.hpp"
#include "tg_mtproto_service.hpp"
#include "wire_client.hpp"

namespace {

using texts = std::vector<std::string>;

class datacentre : public testing::Test {
protected:
    // With a key of somebody's, without a key exchange.
    wire_client connected(std::string_view person = "nora")
    {
        const test_authorization key = centre.authorize(2, person);
        wire_client client(test_datacentre::host(2), centre.port());
        client.use_key({key.auth_key.begin(), key.auth_key.end()}, key.server_salt);
        return client;
    }

    // What came, by the names of the objects.
    static texts names(const std::vector<message>& messages)
    {
        texts result;
        for (const message& one : messages)
            result.push_back(tl::telegram().find(constructor_of(one.body))->name);
        return result;
    }

    test_datacentre centre;
};

}  // namespace

TEST_F(datacentre, makes_a_key_and_answers_a_ping)
{
    wire_client client(test_datacentre::host(2), centre.port());
    client.make_key(2);
    const std::uint64_t id = client.call("ping(ping_id: 77)");
    // One packet holds both.
    const std::vector<message> messages = client.receive_all();
    ASSERT_EQ((texts{"new_session_created", "pong"}), names(messages));
    EXPECT_EQ("pong(msg_id: " + std::to_string(id) + ", ping_id: 77)", tl::print(tl::decode(messages[1].body)));
    EXPECT_EQ(4U, centre.calls().size());
}

TEST_F(datacentre, rehearsal_program_trusts_its_key)
{
    const crypto::rsa_key key = crypto::read_rsa_key(SERVER_KEY_FILE);
    const auto keys = tg_mtproto_builtin_public_keys();
    ASSERT_EQ(1U, keys.size());
    const auto text = [](const auto& bytes) { return std::string(bytes.begin(), bytes.end()); };
    EXPECT_EQ(key.fingerprint(), keys[0].fingerprint);
    EXPECT_EQ(key.modulus, crypto::number(text(keys[0].modulus)));
    EXPECT_EQ(key.exponent, crypto::number(text(keys[0].exponent)));
    EXPECT_EQ(dh_prime(), crypto::number(text(tg_known_dh_prime)));
}

TEST_F(datacentre, refuses_wrong_numbers_as_the_service_does)
{
    struct {
        const char* what;
        std::int64_t id_off;
        std::uint32_t seqno;
        std::uint64_t salt_off;
        int code;
        const char* violation;
    } const cases[] = {
        {"salt", 0, 1, 1, 48, nullptr},
        {"low bits", 2, 1, 0, 18, "message id"},
        {"early", -400LL << 32, 1, 0, 16, "message id"},
        {"late", 40LL << 32, 1, 0, 17, "message id"},
        {"even seqno", 0, 2, 0, 35, "seqno 2 of a message that needs an acknowledgement"},
        {"jumping seqno", 0, 3, 0, 0, "seqno 3 in place of 1"},
    };
    for (const auto& c : cases) {
        wire_client client = connected();
        message wrong = client.next;
        wrong.id = (static_cast<std::uint64_t>(std::time(nullptr)) << 32) + static_cast<std::uint64_t>(c.id_off);
        wrong.seqno = c.seqno;
        wrong.salt += c.salt_off;
        wrong.body = tl::encode(tl::parse("ping(ping_id: 1)"));
        client.send(wrong);
        const tl::value answer = tl::decode(client.receive_all().back().body);
        EXPECT_EQ(c.code, answer["error_code"].number()) << c.what;

        const texts violations = centre.take_violations();
        ASSERT_EQ(c.violation != nullptr ? 1U : 0U, violations.size()) << c.what;
        EXPECT_TRUE(violations.empty() || violations[0].starts_with(c.violation)) << violations[0];
    }
}
