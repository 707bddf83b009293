/*
 * Turns a cloud password and the service's parameters into the proof that SRP asks for.
 * tg_mtproto_srp_prepare does the slow work, the key derivation and two modular powers, and puts
 * what does not depend on the challenge into a state. tg_mtproto_srp_finish checks that this state
 * still fits the parameters, then mixes in the challenge and hashes the result to m1. Prepare must
 * have succeeded before finish is called; tg_mtproto_srp_make_proof runs both in that order.
 */
#include "tg_mtproto_srp.hpp"

#include <algorithm>

namespace {

constexpr std::uint32_t iterations = 100000;
constexpr std::size_t longest_value = 256;  // of passwords, salts and numbers

// A hash that is as secret as what it was made of.
template <class... pieces>
tg_secret_bytes<32> secret_hash(const pieces&... data)
{
    tg_sha256_digest digest = tg_mtproto_sha256(data...);
    tg_secret_bytes<32> secret;
    std::copy(digest.begin(), digest.end(), secret.begin());
    // The plain digest is a second copy of the secret, so it is overwritten as soon as its bytes
    // are copied.
    tg_wipe(digest.data(), digest.size());
    return secret;
}

bool is_number(tg_bytes_in number)
{
    return number.size() <= longest_value && !tg_mtproto_bigint_is_zero(number);
}

bool are_usable(const tg_mtproto_srp_parameters& parameters)
{
    return parameters.algorithm == tg_mtproto_srp_algorithm && parameters.salt1.size() <= longest_value &&
           parameters.salt2.size() <= longest_value && parameters.g != 0 && is_number(parameters.p);
}

// x of the published formulas: the password behind all its hashes.
bool make_password_key(const tg_mtproto_srp_parameters& parameters, tg_bytes_in password, tg_secret_bytes<32>& x)
{
    const tg_bytes_in salt1 = parameters.salt1;
    const tg_bytes_in salt2 = parameters.salt2;
    const tg_secret_bytes<32> hash = secret_hash(salt2, secret_hash(salt1, password, salt1), salt2);
    tg_secret_bytes<64> derived;
    if (!tg_mtproto_pbkdf2_hmac_sha512(hash, salt1, iterations, derived))
        return false;
    x = secret_hash(salt2, derived, salt2);
    return true;
}

}  // namespace

bool tg_mtproto_srp_prepare(const tg_mtproto_srp_parameters& parameters, tg_bytes_in password, const tg_bigint& secret,
                            tg_mtproto_srp_state& state)
{
    if (password.size() > longest_value || !are_usable(parameters) || tg_mtproto_bigint_is_zero(secret))
        return false;
    const tg_bigint p = tg_mtproto_bigint_from_bytes(parameters.p);
    const tg_bigint g = tg_mtproto_bigint_from_u32(parameters.g);
    tg_secret_bytes<32> x;
    // What can fail comes before the first write to state, which keeps the old state whole on
    // false. Comparing g with p first spares the 100,000 rounds when g is too large.
    if (tg_mtproto_bigint_cmp(g, p) >= 0 || !make_password_key(parameters, password, x))
        return false;

    state.p = p;
    state.g = g;
    state.x = x;
    state.k = tg_mtproto_bigint_from_bytes(tg_mtproto_sha256(p, g));
    state.secret = secret;
    tg_mtproto_progress_tick();
    state.public_value = tg_mtproto_bigint_mod_exp(g, secret, p);
    tg_mtproto_progress_tick();
    state.v = tg_mtproto_bigint_mod_exp(g, state.x, p);
    state.salt1_hash = tg_mtproto_sha256(parameters.salt1);
    state.salt2_hash = tg_mtproto_sha256(parameters.salt2);
    return true;
}

bool tg_mtproto_srp_same_password(const tg_mtproto_srp_state& state, const tg_mtproto_srp_parameters& parameters)
{
    // The challenge takes no part, as nothing in the state was made from it.
    return are_usable(parameters) && tg_mtproto_bigint_from_u32(parameters.g) == state.g &&
           tg_mtproto_bigint_from_bytes(parameters.p) == state.p &&
           tg_mtproto_sha256(parameters.salt1) == state.salt1_hash &&
           tg_mtproto_sha256(parameters.salt2) == state.salt2_hash;
}

bool tg_mtproto_srp_finish(const tg_mtproto_srp_state& state, const tg_mtproto_srp_parameters& parameters,
                           tg_mtproto_srp_proof& proof)
{
    if (!tg_mtproto_srp_same_password(state, parameters) || !is_number(parameters.challenge))
        return false;
    const tg_bigint challenge = tg_mtproto_bigint_from_bytes(parameters.challenge);
    // With the test for zero above, this holds B to 1 to p - 1.
    if (tg_mtproto_bigint_cmp(challenge, state.p) >= 0)
        return false;

    // The service knows v, and b behind its challenge B = k * v + g^b. Both sides reach
    // S = (B - k * v)^(a + u * x) without telling each other a, b or x.
    const tg_sha256_digest u = tg_mtproto_sha256(state.public_value, challenge);
    const tg_bigint kv = tg_mtproto_bigint_mod_mul(state.k, state.v, state.p);
    // a + u * x stays a whole integer. Reducing it by p would change the power, as exponents
    // repeat with the order of g and not with p.
    tg_secret_bytes<512> exponent;
    tg_mtproto_bigint_mul_bytes(u, state.x, exponent);
    tg_mtproto_bigint_add_bytes(exponent, state.secret);
    tg_mtproto_progress_tick();
    // The difference is taken modulo p because k * v may exceed B: with p = 23, B = 5 and k * v =
    // 9 it is 19, not -4.
    const tg_bigint s = tg_mtproto_bigint_mod_exp(tg_mtproto_bigint_sub_mod(challenge, kv, state.p), exponent, state.p);

    tg_sha256_digest hashes = tg_mtproto_sha256(state.p);
    const tg_sha256_digest g_hash = tg_mtproto_sha256(state.g);
    for (std::size_t i = 0; i < hashes.size(); ++i)
        hashes[i] ^= g_hash[i];
    proof.public_value = state.public_value;
    // The service hashes the same pieces, so their order is fixed: H(p) xor H(g), both salt
    // hashes, A, B and the hash of S.
    proof.m1 = secret_hash(hashes, state.salt1_hash, state.salt2_hash, state.public_value, challenge, secret_hash(s));
    return true;
}

bool tg_mtproto_srp_make_proof(const tg_mtproto_srp_parameters& parameters, tg_bytes_in password,
                               const tg_bigint& secret, tg_mtproto_srp_proof& proof)
{
    tg_mtproto_srp_state state;
    return tg_mtproto_srp_prepare(parameters, password, secret, state) &&
           tg_mtproto_srp_finish(state, parameters, proof);
}
