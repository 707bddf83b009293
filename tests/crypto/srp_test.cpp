/*
 * Checks the proof of a password by SRP, both in one call and in two stages: prepare does the work
 * that depends on the password, and finish adds the service's challenge. The fixture holds one set
 * of parameters that is accepted, and the tests derive others from it by changing single members.
 * One test compares complete proofs with recorded values; the others go through refused
 * parameters, and through what a prepared state may still be finished with.
 */
#include <gtest/gtest.h>

#include <string>
#include <type_traits>
#include <vector>

#include "test_hex.hpp"
#include "tg_mtproto_service.hpp"
#include "tg_mtproto_srp.hpp"

using bytes = std::vector<std::uint8_t>;
using parameters = tg_mtproto_srp_parameters;

namespace {

bytes row(std::size_t count, unsigned first, unsigned step)
{
    return row_of_bytes(bytes(count), first, step);
}

class srp : public testing::Test {
protected:
    // The order of declaration matters: good is built from the salts and the challenge, which
    // therefore have to be initialised before it.
    const bytes salt1 = row(40, 1, 1);
    const bytes salt2 = row(16, 7, 13);
    const bytes challenge = row(256, 5, 11);
    const tg_bigint secret = tg_mtproto_bigint_from_bytes(row(32, 0x80, 3));
    const parameters good{tg_mtproto_srp_algorithm, 3, tg_known_dh_prime, salt1, salt2, challenge};

    // The same parameters but for one of them.
    template <class value>
    parameters with(value parameters::*changed, const std::type_identity_t<value>& to) const
    {
        // The type is deduced from the member pointer alone, because std::type_identity_t keeps
        // the second argument out of it. So a vector or a plain 0 is converted to whatever type
        // the member has.
        parameters asked = good;
        asked.*changed = to;
        return asked;
    }
};

}  // namespace

// The answers come from the published formulas in another implementation, which also checked
// that a service reaches the same S with what it knows.
TEST_F(srp, proves_the_password_as_published)
{
    const bytes short_modulus = row(64, 255, 2);
    // The first three cases share the hash of the public value, since that is g to the power of
    // the secret modulo p and depends on neither password nor challenge. They cover an empty
    // password, one of 256 bytes, and a challenge of a single byte. The last case has a modulus of
    // 64 bytes with a shorter challenge.
    struct {
        tg_bytes_in p;
        std::string password;
        bytes challenge;
        std::string_view public_value;  // the beginning of its hash
        std::string_view m1;
    } const cases[] = {
        {tg_known_dh_prime, "correct horse battery staple", challenge, "53c5cbd0cb382174",
         "eb5bd810c985754f7e66434d6df3864d34fe21ad4e83b83eca41916215d17ee8"},
        {tg_known_dh_prime, "", row(256, 0xC0, 11), "53c5cbd0cb382174",
         "8d7077976671bd15cd6cea973cb6a73704183e7f78c082031e84c0c05925b701"},
        {tg_known_dh_prime, std::string(256, 'p'), row(1, 9, 0), "53c5cbd0cb382174",
         "168ab2677198b4b1ca73c2b6e0c3c1c92197598e93d0f2da9abccfe5ba732a53"},
        {short_modulus, "pw", row(60, 5, 11), "0a571d531ac59711",
         "d3f130da2c7c1f220df4db7fa631f44062548a596740ae028c097f290c2f6cea"},
    };
    for (const auto& c : cases) {
        parameters asked = with(&parameters::p, c.p);
        asked.challenge = c.challenge;
        tg_mtproto_srp_proof proof;
        // ASSERT, as without a proof the comparisons below would look at values that nobody has
        // filled in.
        ASSERT_TRUE(tg_mtproto_srp_make_proof(asked, tg_bytes_of(c.password), secret, proof)) << c.password;
        EXPECT_EQ(c.public_value, hex_of(tg_mtproto_sha256(proof.public_value)).substr(0, 16)) << c.password;
        EXPECT_EQ(c.m1, hex_of(proof.m1)) << c.password;
    }
}

TEST_F(srp, refuses_parameters_that_cannot_be_right)
{
    // One byte more than the 2048 bits of the large numbers.
    const bytes too_long(257, 1);
    const bytes zero(256);
    const bytes one{1};
    const bytes three{3};  // not above g
    // Each entry differs from the good parameters in one member, so the refusal must come from
    // that one. The empty password used with them is no reason: the test above gets a proof with
    // one.
    const parameters bad[] = {
        with(&parameters::algorithm, 0),
        with(&parameters::algorithm, 0xd45ab096),
        with(&parameters::g, 0),
        with(&parameters::p, tg_bytes_in()),
        with(&parameters::p, too_long),
        with(&parameters::p, zero),
        with(&parameters::p, one),
        with(&parameters::p, three),
        with(&parameters::salt1, too_long),
        with(&parameters::salt2, too_long),
    };
    tg_mtproto_srp_state state;
    for (const auto& asked : bad)
        EXPECT_FALSE(tg_mtproto_srp_prepare(asked, {}, secret, state)) << &asked - bad;
    EXPECT_FALSE(tg_mtproto_srp_prepare(good, too_long, secret, state));
    EXPECT_FALSE(tg_mtproto_srp_prepare(good, {}, tg_bigint(), state));
}

TEST_F(srp, finishes_only_for_the_same_password_and_a_good_challenge)
{
    tg_mtproto_srp_state state;
    tg_mtproto_srp_proof proof;
    // A state that hasn't been prepared matches no parameters.
    EXPECT_FALSE(tg_mtproto_srp_same_password(state, good));
    ASSERT_TRUE(tg_mtproto_srp_prepare(good, tg_bytes_of("pw"), secret, state));
    // The challenge is not part of what was prepared: a new one from the service can be answered
    // without going through the password again.
    EXPECT_TRUE(tg_mtproto_srp_finish(state, with(&parameters::challenge, bytes{2}), proof));

    // As long as salt2 and with the same first byte, so comparing lengths or beginnings wouldn't
    // tell them apart.
    const bytes other = row(16, 7, 14);
    for (const auto& changed : {with(&parameters::salt1, other), with(&parameters::salt2, other),
                                with(&parameters::p, other), with(&parameters::g, 2)}) {
        EXPECT_FALSE(tg_mtproto_srp_same_password(state, changed));
        EXPECT_FALSE(tg_mtproto_srp_finish(state, changed, proof));
    }
    // Empty, zero, too long, and p itself, which is zero modulo p. SRP has to refuse a challenge
    // that is zero modulo p, because the shared secret would then no longer depend on the password
    // in the proper way.
    for (const bytes& b :
         {bytes(), bytes(256), bytes(257, 1), bytes(tg_known_dh_prime.begin(), tg_known_dh_prime.end())})
        EXPECT_FALSE(tg_mtproto_srp_finish(state, with(&parameters::challenge, b), proof)) << b.size();
}
