/*
 * Seals and opens the encrypted packets that travel under an auth_key, and packs the containers
 * and gzip objects that their bodies can hold. seal() puts header, body and padding together,
 * hashes them to a msg_key and derives the AES key and iv from that; unseal() decrypts with the
 * msg_key it finds and then checks it. Both need the same `from`, which shifts the slices of
 * auth_key. Input of a wrong form throws a violation.
 */
#include "message.hpp"

#include <zlib.h>

#include <memory>

#include "crypto.hpp"
#include "tl_codec.hpp"

namespace {

// Salt, session and message id take 8 bytes each, seqno and length 4 each.
constexpr std::size_t header_length = 32;

struct key_and_iv {
    std::string key;
    std::string iv;
};

// Key and iv each mix both hashes, 8 + 16 + 8 bytes. As msg_key goes into them, another plaintext
// gets another cipher.
key_and_iv message_cipher(const std::string& auth_key, std::string_view msg_key, sender from)
{
    const auto x = static_cast<std::size_t>(from);
    const std::string a = crypto::sha256(std::string(msg_key) + auth_key.substr(x, 36));
    const std::string b = crypto::sha256(auth_key.substr(40 + x, 36) + std::string(msg_key));
    return {a.substr(0, 8) + b.substr(8, 16) + a.substr(24, 8), b.substr(0, 8) + a.substr(8, 16) + b.substr(24, 8)};
}

// The padding is hashed too. Of the 32 bytes only the middle ones, 8 to 23, are used.
std::string message_key(const std::string& auth_key, std::string_view plaintext, sender from)
{
    const auto x = static_cast<std::size_t>(from);
    return crypto::sha256(auth_key.substr(88 + x, 32).append(plaintext)).substr(8, 16);
}

// At least 12 bytes, and more at random, as the service does it. Messages near the largest
// size get no more than they need.
std::string padding_for(std::size_t length)
{
    // Up to the next whole block: 100 bytes get 12 and make 112, while 101 get 12 + 15 = 27 and
    // make 128.
    const std::size_t least = 12 + (16 - (length + 12) % 16) % 16;
    // Up to 15 blocks on top, so at most 27 + 240 = 267 bytes, well within the 1024 that unseal()
    // allows.
    const std::size_t more = length < 4096 ? crypto::random_long() % 16 : 0;
    return crypto::random_bytes(least + 16 * more);
}

// zlib's window bits for a gzip header around the data.
constexpr int gzip_window = 15 + 16;

}  // namespace

std::uint64_t key_id_of(const std::string& auth_key)
{
    return tl::decode_long(crypto::sha1(auth_key).substr(12));
}

std::string seal(const std::string& auth_key, sender from, const message& content)
{
    std::string plaintext = tl::encode_long(content.salt) + tl::encode_long(content.session_id) +
                            tl::encode_long(content.id) + tl::encode_int(content.seqno) +
                            tl::encode_int(static_cast<std::uint32_t>(content.body.size())) + content.body;
    // Has to come before message_key(), which covers the padding.
    plaintext += padding_for(plaintext.size());
    const std::string msg_key = message_key(auth_key, plaintext, from);
    const auto [key, iv] = message_cipher(auth_key, msg_key, from);
    // The first 24 bytes stay readable, since the receiver needs them to choose the key and derive
    // the cipher.
    return tl::encode_long(key_id_of(auth_key)) + msg_key + crypto::ige_encrypt(plaintext, key, iv);
}

// The caller picks auth_key; the key id in the first 8 bytes isn't compared here.
message unseal(const std::string& auth_key, sender from, std::string_view packet)
{
    // 24 readable bytes and whole blocks of 16 leave a remainder of 8. The shortest packet has 24
    // + 32 + 12 = 68 bytes before it is rounded up.
    if (packet.size() < 24 + header_length + 12 || packet.size() % 16 != 8)
        throw violation("an encrypted message of " + std::to_string(packet.size()) + " bytes");
    const std::string_view msg_key = packet.substr(8, 16);
    const auto [key, iv] = message_cipher(auth_key, msg_key, from);
    const std::string plaintext = crypto::ige_decrypt(packet.substr(24), key, iv);
    // With a wrong key the plaintext is noise, so no field is read before this.
    if (message_key(auth_key, plaintext, from) != msg_key)
        throw violation("a msg_key that doesn't match the message");

    const std::string_view fields = plaintext;
    const std::size_t length = tl::decode_int(fields.substr(28, 4));
    const std::size_t rest = fields.size() - header_length;
    // The first test must stay in front: these numbers are unsigned, and rest - length would wrap
    // round for a length that is too large.
    if (length > rest || rest - length < 12 || rest - length > 1024)
        throw violation("a body of " + std::to_string(length) + " bytes with " + std::to_string(rest) +
                        " for it and its padding of 12 to 1024");
    return {tl::decode_long(fields.substr(0, 8)), tl::decode_long(fields.substr(8, 8)),
            tl::decode_long(fields.substr(16, 8)), tl::decode_int(fields.substr(24, 4)),
            std::string(fields.substr(header_length, length))};
}

// A body too short for a constructor gives 0 and no violation.
std::uint32_t constructor_of(std::string_view body)
{
    return body.size() < 4 ? 0 : tl::decode_int(body);
}

std::string pack_container(const std::vector<message>& messages)
{
    std::string body = tl::encode_int(container_id) + tl::encode_int(static_cast<std::uint32_t>(messages.size()));
    for (const message& inner : messages)
        body += tl::encode_long(inner.id) + tl::encode_int(inner.seqno) +
                tl::encode_int(static_cast<std::uint32_t>(inner.body.size())) + inner.body;
    return body;
}

std::vector<message> unpack_container(std::string_view body)
{
    // A message in it takes 16 bytes, so a larger count can't be true.
    if (body.size() < 8 || tl::decode_int(body.substr(4)) > body.size() / 16)
        throw violation("a container whose count is wrong");
    // Bounded by the test above: 100 bytes allow a count of 6 at most. Salt and session id keep
    // their defaults, as a container holds neither.
    std::vector<message> messages(tl::decode_int(body.substr(4)));
    body.remove_prefix(8);
    for (message& inner : messages) {
        // The size is tested first, so that the subtraction can't wrap. With 40 bytes left, a body
        // may have up to 24.
        if (body.size() < 16 || tl::decode_int(body.substr(12)) > body.size() - 16)
            throw violation("a container that ends too early");
        inner.id = tl::decode_long(body);
        inner.seqno = tl::decode_int(body.substr(8));
        inner.body = body.substr(16, tl::decode_int(body.substr(12)));
        body.remove_prefix(16 + inner.body.size());
    }
    if (!body.empty())
        throw violation("a container with bytes left over");
    return messages;
}

std::string pack_gzip(std::string_view object)
{
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzip_window, 8, Z_DEFAULT_STRATEGY);
    // Room for the largest possible result, so that one call of deflate() finishes and no loop is
    // needed.
    std::string packed(deflateBound(&stream, object.size()), '\0');
    // zlib takes a pointer to changeable bytes, but only reads from it.
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(object.data()));
    stream.avail_in = static_cast<uInt>(object.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return tl::encode(tl::object("gzip_packed", {{"packed_data", packed}}));
}

std::string unpack_gzip(std::string_view body)
{
    const tl::value packed = tl::decode(body);
    const std::string& data = packed["packed_data"].text();
    z_stream stream{};
    // Calls inflateEnd() when a violation is thrown as well.
    const std::unique_ptr<z_stream, int (*)(z_stream*)> owner(&stream, inflateEnd);
    inflateInit2(&stream, gzip_window);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    stream.avail_in = static_cast<uInt>(data.size());
    std::string object;
    // Goes on in pieces of 64 KB until the stream's own end. Data cut short brings no progress at
    // last, which zlib reports as an error, and so ends in a violation.
    for (int status = Z_OK; status == Z_OK;) {
        std::string piece(65536, '\0');
        stream.next_out = reinterpret_cast<Bytef*>(piece.data());
        stream.avail_out = static_cast<uInt>(piece.size());
        status = inflate(&stream, Z_NO_FLUSH);
        if (status != Z_OK && status != Z_STREAM_END)
            throw violation("gzip_packed doesn't unpack");
        // avail_out is what the piece had left over, so only the filled part is kept.
        object.append(piece, 0, piece.size() - stream.avail_out);
    }
    return object;
}
