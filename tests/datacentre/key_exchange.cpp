/*
 * Plays the server's half of a Diffie-Hellman exchange in three steps: begin() draws a nonce and
 * two primes, offer() opens the RSA block and sends g_a, finish() takes g_b and leaves the key for
 * take_key(). answer() picks the step by the request's name, and nonce_, server_nonce_ and
 * new_nonce_ carry the state from one step to the next. A failed check throws a violation. The
 * free functions at the end derive cipher, hash and salt from values that the client holds too.
 */
#include "key_exchange.hpp"

#include <algorithm>
#include <utility>

#include "message.hpp"
#include "tl_codec.hpp"

namespace {

void must(bool so, const char* otherwise)
{
    if (!so)
        throw violation(otherwise);
}

// Takes apart what the client encrypted for the server key: RSA_PAD backwards.
tl::value open_rsa_padded(const crypto::rsa_key& key, const std::string& encrypted)
{
    // With 256 bytes, and a number that the RSA power can give, the fixed cuts below hold.
    must(encrypted.size() == 256 && crypto::number(encrypted) < key.modulus, "encrypted_data isn't below the modulus");
    // Written with all 256 bytes even when it begins with zeros: 32 of masked AES key, then 224 of
    // ciphertext.
    const std::string block = crypto::number(encrypted).power(key.secret, key.modulus).bytes(256);
    const std::string aes_encrypted = block.substr(32);
    // The mask is the hash of the ciphertext, so a second exclusive or takes it off.
    const std::string temp_key = crypto::exclusive_or(block.substr(0, 32), crypto::sha256(aes_encrypted));
    const std::string data_with_hash = crypto::ige_decrypt(aes_encrypted, temp_key, std::string(32, '\0'));
    // Of the 224 bytes the first 192 are the data in reverse, the last 32 their hash. This range
    // runs from byte 191 down to byte 0, which puts the data in order again.
    const std::string data_with_padding(data_with_hash.rend() - 192, data_with_hash.rend());
    must(crypto::sha256(temp_key + data_with_padding) == data_with_hash.substr(192), "the hash in RSA_PAD is wrong");
    // Behind the object stands random padding.
    std::string_view data = data_with_padding;
    return tl::decode_next(data);
}

// When `other` holds an object, `answer` must hold one too. Without one the answer stays as it is.
tl::value with_fields_of(tl::value answer, const tl::value& other)
{
    if (const auto* wish = other.get<tl::object>()) {
        answer.get<tl::object>()->name = wish->name;
        for (const tl::field& f : wish->fields)
            answer.get<tl::object>()->set(f.name, f.content);
    }
    return answer;
}

// Such an `other` is meant for the encrypted object and not for the envelope around it.
bool is_inner(const tl::value& other)
{
    return other.name() == "server_DH_inner_data";
}

}  // namespace

const crypto::number& dh_prime()
{
    static const crypto::number prime(
        tl::from_hex("c71caeb9c6b1c9048e6c522f70f13f73980d40238e3e21c14934d037563d930f"
                     "48198a0aa7c14058229493d22530f4dbfa336f6e0ac925139543aed44cce7c37"
                     "20fd51f69458705ac68cd4fe6b6b13abdc9746512969328454f18faf8c595f64"
                     "2477fe96bb2a941d5bcd1d4ac8cc49880708fa9b378e3c4f3a9060bee67cf9a4"
                     "a4a695811051907e162753b56b0f6b410dba74d8a84b2a14b3144e0ef1284754"
                     "fd17ed950d5965b4b9dd46582db1178d169c6bc465b0d6ff9ca3928fef5b9ae4"
                     "e418fc15e83ebea0f87fa9ff5eed70050ded2849f47bf959d956850ce929851f"
                     "0d8115f635b105ee2e4e15d04b2454bf6f4fadf034b10403119cd8e3b92fcc5b"));
    return prime;
}

tl::value key_exchange::answer(const tl::value& request, std::uint32_t now, const tl::value& other)
{
    // Starts over at whatever step the exchange is, so it comes before the checks against the
    // stored nonces.
    if (request.name() == "req_pq_multi")
        return with_fields_of(begin(request), other);
    // nonce_ is empty until begin() has run, and a request with an empty nonce must not pass then.
    must(request["nonce"].text() == nonce_ && !nonce_.empty(), "a nonce of another key exchange");
    must(request["server_nonce"].text() == server_nonce_, "another server_nonce than the server's");
    // offer() has already put a server_DH_inner_data into the sealed part. Applied here as well,
    // it would rename the envelope.
    if (request.name() == "req_DH_params")
        return with_fields_of(offer(request, now, other), is_inner(other) ? tl::value() : other);
    // offer() fills new_nonce_ and begin() clears it, so it shows that the second step has been
    // taken.
    must(request.name() == "set_client_DH_params" && !new_nonce_.empty(), "a key exchange out of order");
    return finish(request, other);
}

tl::value key_exchange::begin(const tl::value& request)
{
    nonce_ = request["nonce"].text();
    server_nonce_ = crypto::random_bytes(16);
    new_nonce_.clear();
    const auto a = crypto::number::random_prime(31);
    crypto::number b = crypto::number::random_prime(31);
    // Equal primes would leave no smaller and larger factor to tell apart.
    while (a == b)
        b = crypto::number::random_prime(31);
    // Sorted, because offer() compares p and q one by one: from 17 and 11 come p = 11, q = 17 and
    // pq = 187.
    p_ = std::min(a, b).bytes();
    q_ = std::max(a, b).bytes();
    return tl::object("resPQ", {{"nonce", nonce_},
                                {"server_nonce", server_nonce_},
                                {"pq", (a * b).bytes()},
                                {"server_public_key_fingerprints", tl::list{server_key_.fingerprint()}}});
}

// Ties the encrypted part to this exchange. p and q must match byte for byte, pq only as a number.
// For a dc_id_ of 2 both 2 and 10002 pass, as 10002 % 10000 is 2.
void key_exchange::check_inner_data(const tl::value& inner) const
{
    must(inner.name() == "p_q_inner_data_dc", "encrypted_data isn't a p_q_inner_data_dc");
    must(inner["nonce"].text() == nonce_ && inner["server_nonce"].text() == server_nonce_, "nonces differ inside");
    must(inner["p"].text() == p_ && inner["q"].text() == q_, "p and q differ inside");
    must(crypto::number(inner["pq"].text()) == crypto::number(p_) * crypto::number(q_), "pq differs inside");
    // A test data centre counts from 10,000 on.
    must(inner["dc"].number() % 10000 == dc_id_, "a key for another data centre");
}

tl::value key_exchange::offer(const tl::value& request, std::uint32_t now, const tl::value& other)
{
    must(request["p"].text() == p_ && request["q"].text() == q_, "pq was split wrongly");
    must(static_cast<std::uint64_t>(request["public_key_fingerprint"].number()) == server_key_.fingerprint(),
         "another server key than the one offered");
    const tl::value inner = open_rsa_padded(server_key_, request["encrypted_data"].text());
    check_inner_data(inner);
    // Kept only after the checks: a refused request leaves it as it was, which after begin() is
    // empty and bars finish().
    new_nonce_ = inner["new_nonce"].text();

    // Drawn anew for each offer. finish() raises g_b to the same number.
    secret_ = crypto::number(crypto::random_bytes(256));
    tl::value answer =
        tl::object("server_DH_inner_data", {{"nonce", nonce_},
                                            {"server_nonce", server_nonce_},
                                            {"g", dh_generator},
                                            {"dh_prime", dh_prime().bytes()},
                                            {"g_a", crypto::number(dh_generator).power(secret_, dh_prime()).bytes()},
                                            {"server_time", now}});
    // Comes before sealing, so that replaced fields still arrive under a matching hash. secret_
    // stays the same even if g_a is replaced.
    if (is_inner(other))
        answer = with_fields_of(answer, other);
    const std::string sealed = seal_hashed(exchange_cipher_of(new_nonce_, server_nonce_), tl::encode(answer));
    return tl::object("server_DH_params_ok",
                      {{"nonce", nonce_}, {"server_nonce", server_nonce_}, {"encrypted_answer", sealed}});
}

tl::value key_exchange::finish(const tl::value& request, const tl::value& other)
{
    const tl::value inner =
        open_hashed(exchange_cipher_of(new_nonce_, server_nonce_), request["encrypted_data"].text());
    must(inner.name() == "client_DH_inner_data", "encrypted_data isn't a client_DH_inner_data");
    must(inner["nonce"].text() == nonce_ && inner["server_nonce"].text() == server_nonce_, "nonces differ inside");
    must(inner["retry_id"].number() == 0, "a retry_id without a retry");
    must(!inner["g_b"].text().starts_with('\0'), "g_b begins with a zero");
    const crypto::number g_b(inner["g_b"].text());
    // Leaves 2 to prime - 2. From 0, 1 or prime - 1 the power would be one of these again,
    // whatever secret_ is.
    must(g_b > crypto::number(1) && g_b < dh_prime() - 1, "g_b is out of range");

    // Filled up to 256 bytes, since the slices taken from the key count from its first byte.
    const std::string auth_key = g_b.power(secret_, dh_prime()).bytes(256);
    const std::string name = other.name().empty() ? "dh_gen_ok" : other.name();
    // The digit goes into the field's name and, as a byte of that value, into the hash:
    // dh_gen_retry has new_nonce_hash2 and byte 2. Names other than the first two count as 3.
    const char number = name == "dh_gen_ok" ? '1' : name == "dh_gen_retry" ? '2' : '3';
    if (number == '1')
        made_ = {auth_key, first_salt(new_nonce_, server_nonce_)};
    return with_fields_of(tl::object(name, {{"nonce", nonce_},
                                            {"server_nonce", server_nonce_},
                                            {std::string("new_nonce_hash") + number,
                                             new_nonce_hash(new_nonce_, static_cast<char>(number - '0'), auth_key)}}),
                          other);
}

// Empties made_ as it hands the key out, so a second call gives nothing until another dh_gen_ok.
std::optional<key_exchange::made_key> key_exchange::take_key()
{
    return std::exchange(made_, std::nullopt);
}

// Both parts have 32 bytes: the key 20 + 12, the iv 8 + 20 + 4.
exchange_cipher exchange_cipher_of(const std::string& new_nonce, const std::string& server_nonce)
{
    const std::string a = crypto::sha1(new_nonce + server_nonce);
    const std::string b = crypto::sha1(server_nonce + new_nonce);
    return {a + b.substr(0, 12), b.substr(12) + crypto::sha1(new_nonce + new_nonce) + new_nonce.substr(0, 4)};
}

std::string seal_hashed(const exchange_cipher& cipher, const std::string& object)
{
    std::string data = crypto::sha1(object) + object;
    // 20 bytes of hash and 100 of object need 8 more to make 128. When the blocks are already
    // full, the outer % 16 turns 16 into 0.
    data += crypto::random_bytes((16 - data.size() % 16) % 16);
    return crypto::ige_encrypt(data, cipher.key, cipher.iv);
}

tl::value open_hashed(const exchange_cipher& cipher, const std::string& sealed)
{
    must(sealed.size() > 20 && sealed.size() % 16 == 0, "encrypted data that isn't whole blocks");
    const std::string data = crypto::ige_decrypt(sealed, cipher.key, cipher.iv);
    std::string_view rest = std::string_view(data).substr(20);
    tl::value object = tl::decode_next(rest);
    // What decode_next() left in `rest` is padding, which the hash doesn't cover. With 128 bytes
    // and 8 left over, the object has 128 - 20 - 8 = 100.
    must(crypto::sha1(std::string_view(data).substr(20, data.size() - 20 - rest.size())) == data.substr(0, 20),
         "the hash of encrypted data is wrong");
    // Sixteen or more would be a whole block that nobody needed.
    must(rest.size() < 16, "too much padding behind encrypted data");
    return object;
}

// `number` is a byte such as 1, not the digit. Of the 20 bytes of hash the last 16 remain.
std::string new_nonce_hash(const std::string& new_nonce, char number, const std::string& auth_key)
{
    return crypto::sha1(new_nonce + number + crypto::sha1(auth_key).substr(0, 8)).substr(4);
}

std::uint64_t first_salt(const std::string& new_nonce, const std::string& server_nonce)
{
    return tl::decode_long(crypto::exclusive_or(new_nonce.substr(0, 8), server_nonce.substr(0, 8)));
}
