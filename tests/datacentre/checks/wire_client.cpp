/*
 * Speaks the client's side of the protocol over one blocking TCP socket. make_key runs the key
 * exchange in unencrypted messages and hands the result to use_key; one of the two has to come
 * before send, call or receive, which work with auth_key_. ask sends a call and reads on until its
 * answer arrives, and check_password is built from two such calls. Between calls, received_ keeps
 * bytes not yet used, last_id_ keeps message ids rising, and next holds the salt, session and
 * seqno.
 */
#include "wire_client.hpp"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <numeric>
#include <stdexcept>

#include "crypto.hpp"
#include "key_exchange.hpp"
#include "password.hpp"
#include "tl_codec.hpp"
#include "transport.hpp"

using crypto::number;

namespace {

// With a 32-byte hash this makes 224 bytes, and with the 32-byte temp_key 256, the size of the RSA
// block. The object itself must not be longer than this.
constexpr std::size_t padded_length = 192;

__extension__ using wide = unsigned __int128;

// Pollard's rho. A product of two primes is all that comes here.
std::uint64_t factor_of(std::uint64_t product)
{
    for (std::uint64_t c = 1;; ++c) {
        // The square of a 64-bit number needs up to 128 bits before the remainder is taken.
        const auto step = [&](std::uint64_t x) { return static_cast<std::uint64_t>((wide(x) * x + c) % product); };
        std::uint64_t slow = 2;
        std::uint64_t fast = 2;
        std::uint64_t found = 1;
        while (found == 1) {
            slow = step(slow);
            fast = step(step(fast));
            found = std::gcd(slow > fast ? slow - fast : fast - slow, product);
        }
        // When the two walks meet, the gcd is the product itself and the next c is tried. For 15
        // with c = 1, slow is 5 and fast is 11; gcd(6, 15) is 3, and the smaller factor, 3, is
        // returned.
        if (found != product)
            return std::min(found, product / found);
    }
}

// RSA_PAD: fails with a number above the modulus, and then wants another temp_key.
std::string rsa_pad(const std::string& object, const crypto::rsa_key& key)
{
    const std::string data = object + crypto::random_bytes(padded_length - object.size());
    for (;;) {
        const std::string temp_key = crypto::random_bytes(32);
        const std::string with_hash = std::string(data.rbegin(), data.rend()) + crypto::sha256(temp_key + data);
        const std::string encrypted = crypto::ige_encrypt(with_hash, temp_key, std::string(32, '\0'));
        // The XOR hides temp_key, yet whoever undoes the RSA step can hash the ciphertext again
        // and get it back.
        const number block(crypto::exclusive_or(temp_key, crypto::sha256(encrypted)) + encrypted);
        if (block < key.modulus)
            return block.power(key.exponent, key.modulus).bytes(256);
    }
}

}  // namespace

wire_client::wire_client(const std::string& host, const std::string& port)
    : socket_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(static_cast<std::uint16_t>(std::stoi(port)));
    // inet_pton looks up no names, so the host has to be an IPv4 address in digits.
    inet_pton(AF_INET, host.c_str(), &place.sin_addr);
    // A busy machine, under sanitizers, needs long for a password.
    const timeval patience{60, 0};
    setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    if (connect(socket_, reinterpret_cast<sockaddr*>(&place), sizeof place) != 0)
        throw std::runtime_error("no connection to " + host);
    send_bytes(std::string(1, transport_marker));
    next.seqno = 1;
    next.session_id = crypto::random_long();
}

void wire_client::send_bytes(const std::string& bytes)
{
    // MSG_NOSIGNAL makes a closed connection an error here instead of a SIGPIPE that ends the
    // process.
    if (::send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL) != static_cast<ssize_t>(bytes.size()))
        throw std::runtime_error("nothing can be sent");
}

std::string wire_client::receive_packet()
{
    // One read may bring half a packet or several, so the buffer is tried before the socket.
    for (;;) {
        if (const auto packet = next_packet(received_))
            return *packet;
        char piece[65536];
        const ssize_t count = read(socket_, piece, sizeof piece);
        // The server has closed, the read has failed or the 60 seconds are over; callers see an
        // empty packet.
        if (count <= 0)
            return {};
        received_.append(piece, static_cast<std::size_t>(count));
    }
}

// --- the key exchange ---

tl::value wire_client::exchange(const tl::value& request)
{
    // The seconds fill the upper half, so two ids made in the same second t are t * 2^32 and t *
    // 2^32 + 4: rising, and multiples of four.
    last_id_ = std::max(last_id_ + 4, static_cast<std::uint64_t>(std::time(nullptr)) << 32);
    const std::string body = tl::encode(request);
    // A key id of zero, the message id and the length take 8 + 8 + 4 = 20 bytes. The reply has a
    // head of the same size, which is cut off below.
    send_bytes(frame(tl::encode_long(0) + tl::encode_long(last_id_) +
                     tl::encode_int(static_cast<std::uint32_t>(body.size())) + body));
    const std::string packet = receive_packet();
    return packet.size() < 20 ? tl::value() : tl::decode(std::string_view(packet).substr(20));
}

void wire_client::make_key(int dc_id)
{
    const crypto::rsa_key server_key = crypto::read_rsa_key(SERVER_KEY_FILE);
    const std::string nonce = crypto::random_bytes(16);
    const tl::value pq = exchange(tl::object("req_pq_multi", {{"nonce", nonce}}));
    const std::string server_nonce = pq["server_nonce"].text();
    const std::uint64_t product = std::stoull(tl::to_hex(pq["pq"].text()), nullptr, 16);
    const std::string p = number(factor_of(product)).bytes();
    const std::string q = number(product / factor_of(product)).bytes();
    const std::string new_nonce = crypto::random_bytes(32);
    const tl::object inner("p_q_inner_data_dc", {{"pq", pq["pq"].text()},
                                                 {"p", p},
                                                 {"q", q},
                                                 {"nonce", nonce},
                                                 {"server_nonce", server_nonce},
                                                 {"new_nonce", new_nonce},
                                                 {"dc", dc_id}});
    const tl::value offer =
        exchange(tl::object("req_DH_params", {{"nonce", nonce},
                                              {"server_nonce", server_nonce},
                                              {"p", p},
                                              {"q", q},
                                              {"public_key_fingerprint", server_key.fingerprint()},
                                              {"encrypted_data", rsa_pad(tl::encode(inner), server_key)}}));
    // new_nonce has travelled only inside the RSA block, so the cipher can't be derived from what
    // was sent in the open.
    const exchange_cipher cipher = exchange_cipher_of(new_nonce, server_nonce);
    const tl::value group = open_hashed(cipher, offer["encrypted_answer"].text());
    const number prime(group["dh_prime"].text());
    const number secret(crypto::random_bytes(256));
    const tl::object mine("client_DH_inner_data", {{"nonce", nonce},
                                                   {"server_nonce", server_nonce},
                                                   {"g_b", number(group["g"].number()).power(secret, prime).bytes()}});
    // The server reaches the same number from g_b and its own secret. The width is fixed, since a
    // key that lost a leading zero byte would hash differently.
    const std::string key = number(group["g_a"].text()).power(secret, prime).bytes(256);
    const tl::value end = exchange(tl::object(
        "set_client_DH_params",
        {{"nonce", nonce}, {"server_nonce", server_nonce}, {"encrypted_data", seal_hashed(cipher, tl::encode(mine))}}));
    // A matching hash shows that the server holds the same key.
    if (end["new_nonce_hash1"].text() != new_nonce_hash(new_nonce, 1, key))
        throw std::runtime_error("no key: " + tl::print(end));
    use_key(key, first_salt(new_nonce, server_nonce));
}

// --- with a key ---

void wire_client::use_key(std::string auth_key, std::uint64_t salt)
{
    auth_key_ = std::move(auth_key);
    next.salt = salt;
}

std::uint64_t wire_client::send(message what)
{
    // An id that the caller has set goes out as it is and leaves last_id_ alone.
    if (what.id == 0)
        what.id = last_id_ = std::max(last_id_ + 4, static_cast<std::uint64_t>(std::time(nullptr)) << 32);
    send_bytes(frame(seal(auth_key_, sender::client, what)));
    return what.id;
}

std::uint64_t wire_client::call(std::string_view text)
{
    message what = next;
    what.body = tl::encode(tl::parse(text));
    // A dot ahead of the first bracket marks an API method. help.getConfig() is wrapped;
    // ping(ping_id: 1) isn't, nor is an invokeWithLayer(...) whose only dot is in its query.
    if (text.find('.') < text.find('('))
        what.body =
            tl::encode(tl::parse("invokeWithLayer(layer: 214, query: initConnection(api_id: 1, device_model: "
                                 "\"test\", query: " +
                                 std::string(text) + "))"));
    // Starting from 1, the numbers stay odd, as MTProto wants for messages that need an
    // acknowledgement.
    next.seqno += 2;
    return send(what);
}

message wire_client::receive()
{
    const std::string packet = receive_packet();
    // Four bytes or fewer can't be a sealed message. They become the body as they are, which
    // answer_to takes as a failure.
    return packet.size() <= 4 ? message{0, 0, 0, 0, packet} : unseal(auth_key_, sender::server, packet);
}

std::vector<message> wire_client::receive_all()
{
    const message one = receive();
    return constructor_of(one.body) == container_id ? unpack_container(one.body) : std::vector<message>{one};
}

tl::value wire_client::answer_to(std::uint64_t id, std::string_view method)
{
    // Whatever isn't the awaited result is dropped, answers to other calls included, so several
    // calls have to be awaited in the order in which their answers come.
    for (;;) {
        for (const message& one : receive_all()) {
            if (one.body.size() <= 4)
                throw std::runtime_error("no answer to " + std::string(method));
            if (constructor_of(one.body) != rpc_result_id ||
                tl::decode_long(std::string_view(one.body).substr(4)) != id)
                continue;
            // The constructor takes 4 bytes and the request's id 8, so the result begins at byte
            // 12.
            std::string result = one.body.substr(12);
            if (constructor_of(result) == gzip_id)
                result = unpack_gzip(result);
            // A bare vector doesn't name the type of its elements, so that comes from the method's
            // declaration. Other results, rpc_error among them, are told by their constructor and
            // returned as values.
            const bool is_vector = constructor_of(result) == tl::vector_id;
            return is_vector ? tl::decode(result, tl::telegram().find(method)->result) : tl::decode(result);
        }
    }
}

tl::value wire_client::ask(std::string_view text)
{
    return answer_to(call(text), text.substr(0, text.find('(')));
}

tl::value wire_client::check_password(std::string_view password)
{
    const tl::value challenge = ask("account.getPassword()");
    const tl::value& algorithm = challenge["current_algo"];
    const password_record account{algorithm["salt1"].text(), algorithm["salt2"].text(), number(0)};
    const number prime(algorithm["p"].text());
    const number generator(algorithm["g"].number());
    const number x = password_hash(password, account.salt1, account.salt2);
    const number secret(crypto::random_bytes(256));
    const number a = generator.power(secret, prime);
    const number b(challenge["srp_B"].text());
    const number u(crypto::sha256(a.bytes(256) + b.bytes(256)));
    // srp_B is k * g^x + g^b modulo p. Taking off the first part leaves g^b, and the power a + u *
    // x then gives what the server gets from A and its stored g^x.
    const number shared = ((b - srp_multiplier() * generator.power(x, prime)) % prime).power(secret + u * x, prime);
    const tl::object proof(
        "inputCheckPasswordSRP",
        {{"srp_id", challenge["srp_id"].number()}, {"A", a.bytes(256)}, {"M1", srp_evidence(account, a, b, shared)}});
    // The proof passes through text and is parsed again in call, so print has to keep the bytes of
    // A and M1 exactly.
    return ask("auth.checkPassword(password: " + tl::print(proof) + ")");
}
