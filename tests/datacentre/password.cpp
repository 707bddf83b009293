/*
 * Checks passwords by the server's half of SRP, so that a record holds two salts and a verifier
 * but no password. record_of makes such a record, challenge draws a secret and sends b_ made from
 * it, and verify compares the client's evidence with its own. Both calls must get the same record,
 * and challenge has to come first.
 */
#include "password.hpp"

#include "key_exchange.hpp"
#include "tl_codec.hpp"

using crypto::number;
using crypto::sha256;

namespace {

constexpr int rounds = 100000;

std::string salted(const std::string& salt, std::string_view text)
{
    return sha256(salt + std::string(text) + salt);
}

// Every number enters a hash with 256 bytes.
std::string full(const number& value)
{
    return value.bytes(256);
}

const number& generator()
{
    static const number g(dh_generator);
    return g;
}

}  // namespace

number password_hash(std::string_view password, const std::string& salt1, const std::string& salt2)
{
    const std::string once = salted(salt2, salted(salt1, password));
    return number(salted(salt2, crypto::pbkdf2_sha512(once, salt1, rounds)));
}

number srp_multiplier()
{
    return number(sha256(full(dh_prime()) + full(generator())));
}

std::string srp_evidence(const password_record& account, const number& a, const number& b, const number& shared)
{
    return sha256(crypto::exclusive_or(sha256(full(dh_prime())), sha256(full(generator()))) + sha256(account.salt1) +
                  sha256(account.salt2) + full(a) + full(b) + sha256(full(shared)));
}

password_record record_of(std::string_view password)
{
    password_record account{crypto::random_bytes(40), crypto::random_bytes(16), number(0)};
    account.verifier = generator().power(password_hash(password, account.salt1, account.salt2), dh_prime());
    return account;
}

std::vector<tl::field> password_check::challenge(const password_record& account)
{
    srp_id_ = crypto::random_long();
    secret_ = number(crypto::random_bytes(256));
    // Only someone who can work out the verifier can take the first term off again.
    b_ = (srp_multiplier() * account.verifier + generator().power(secret_, dh_prime())) % dh_prime();
    const tl::object algorithm(
        "passwordKdfAlgoSHA256SHA256PBKDF2HMACSHA512iter100000SHA256ModPow",
        {{"salt1", account.salt1}, {"salt2", account.salt2}, {"g", dh_generator}, {"p", dh_prime().bytes()}});
    return {{"has_password", true}, {"current_algo", algorithm}, {"srp_B", b_.bytes()}, {"srp_id", srp_id_}};
}

password_check::result password_check::verify(const password_record& account, const tl::value& proof)
{
    if (srp_id_ == 0 || static_cast<std::uint64_t>(proof["srp_id"].number()) != srp_id_)
        return result::outdated;
    // 0 means that no challenge is open. It's spent before the proof is judged, so a wrong answer
    // needs a new challenge, too.
    srp_id_ = 0;
    const number a(proof["A"].text());
    // A multiple of the prime would make the shared number 0, whatever the password.
    if (a % dh_prime() == number(0))
        return result::wrong;
    const number u(sha256(full(a) + full(b_)));
    // With the right password this equals the client's (B - kv)^(a + ux) modulo the prime.
    const number shared = (a * account.verifier.power(u, dh_prime())).power(secret_, dh_prime());
    return srp_evidence(account, a, b_, shared) == proof["M1"].text() ? result::right : result::wrong;
}
