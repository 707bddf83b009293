/*
 * Seals and opens messages under an authorization key, and makes the ids that go with them.
 * Writing lays out the plaintext, hashes it into the message key, derives the AES key and iv from
 * that and encrypts in place. Reading decrypts first and then makes the same hash again, and gives
 * out no field before the two agree. Both ways share key_of_message and tg_mtproto_aes_key_iv, in
 * which the sender decides what bytes of the authorization key are used.
 */
#include "tg_mtproto_message.hpp"

#include <algorithm>

#include "tg_guard.hpp"
#include "tg_mtproto_aes.hpp"
#include "tg_mtproto_crypto.hpp"

namespace {

using message_key = std::array<std::uint8_t, 16>;

constexpr std::size_t message_key_begin = 8;
static_assert(message_key_begin + sizeof(message_key) == tg_mtproto_message_head);

constexpr std::size_t least_padding = 12;
constexpr std::size_t most_padding = 1024;

constexpr bool padding_is_right(std::size_t length)
{
    return length >= least_padding && length <= most_padding;
}

tg_bytes_in part_of_key(const tg_mtproto_auth_key& key, std::size_t begin, std::size_t length, tg_mtproto_sender sender)
{
    // The sender's value is itself an offset: the 32 bytes from 88 are 88 to 119 for the client
    // and 96 to 127 for the server.
    return tg_bytes_in(key).subspan(begin + static_cast<std::size_t>(sender), length);
}

message_key key_of_message(const tg_mtproto_auth_key& key, tg_bytes_in plaintext, tg_mtproto_sender sender)
{
    // The message key is bytes 8 to 23 of this hash. The plaintext includes the padding, so a
    // change there changes the key too.
    const tg_sha256_digest large = tg_mtproto_sha256(part_of_key(key, 88, 32, sender), plaintext);
    message_key middle;
    std::copy_n(large.begin() + 8, middle.size(), middle.begin());
    return middle;
}

}  // namespace

bool tg_mtproto_decrypted_message::replace_body(tg_bytes_in object)
{
    // The difference can't wrap, as the plaintext is far longer than the 32 bytes before the body.
    // The largest object is 1,048,544 bytes.
    if (object.size() > plaintext.size() - body_begin)
        return false;
    std::copy(object.begin(), object.end(), plaintext.begin() + body_begin);
    body_length = static_cast<std::uint32_t>(object.size());
    return true;
}

tg_mtproto_aes_key_and_iv tg_mtproto_aes_key_iv(const tg_mtproto_auth_key& key,
                                                const std::array<std::uint8_t, 16>& msg_key, tg_mtproto_sender sender)
{
    tg_sha256_digest a = tg_mtproto_sha256(msg_key, part_of_key(key, 0, 36, sender));
    tg_sha256_digest b = tg_mtproto_sha256(part_of_key(key, 40, 36, sender), msg_key);
    // The hashes hold all that the key and the iv are made of, so they are wiped as soon as the
    // result is built.
    const tg_at_scope_end wipe([&] {
        tg_wipe(a.data(), a.size());
        tg_wipe(b.data(), b.size());
    });
    tg_mtproto_aes_key_and_iv result;
    // Copies all 32 bytes of one hash and then puts bytes 8 to 23 of the other over its middle.
    // The iv is made the same way with the hashes exchanged.
    const auto interleave = [](const tg_sha256_digest& ends, const tg_sha256_digest& middle, auto& out) {
        std::copy_n(ends.begin(), out.size(), out.begin());
        std::copy_n(middle.begin() + 8, 16, out.begin() + 8);
    };
    interleave(a, b, result.key);
    interleave(b, a, result.iv);
    return result;
}

tg_mtproto_tl_status tg_mtproto_write_encrypted_message(tg_mtproto_tl_writer& out, const tg_mtproto_auth_key& key,
                                                        std::uint64_t key_id, const tg_mtproto_message_header& header,
                                                        tg_bytes_in body, tg_bytes_in padding)
{
    if (!padding_is_right(padding.size()))
        return tg_mtproto_tl_status::invalid_argument;
    // The 32 bytes before the body are the salt, the session id, the message id, the sequence
    // number and the body's length. A body of 100 bytes with 12 of padding gives 144, which is 9
    // blocks.
    const std::size_t length = tg_mtproto_decrypted_message::body_begin + body.size() + padding.size();
    if (length > tg_mtproto_largest_plaintext || length % 16 != 0)
        return tg_mtproto_tl_status::invalid_data;

    // The writer may hold something already, so the message is found again from where it began.
    const std::uint32_t before = out.length;
    // The message key depends on the finished plaintext, so zeros keep its place until then.
    constexpr message_key not_yet_known{};
    const tg_mtproto_tl_status status = tg_mtproto_tl_write(
        out, key_id, not_yet_known, header.server_salt, header.session_id, header.msg_id, header.seq_no,
        static_cast<std::uint32_t>(body.size()), tg_tl_raw{body}, tg_tl_raw{padding});
    if (status != tg_mtproto_tl_status::ok)
        return status;

    const tg_bytes_out message = out.buffer.subspan(before, tg_mtproto_message_head + length);
    const tg_bytes_out plaintext = message.subspan(tg_mtproto_message_head);
    // Has to come before the encryption, which overwrites the plaintext that is hashed here.
    const message_key msg_key = key_of_message(key, plaintext, tg_mtproto_sender::client);
    std::copy(msg_key.begin(), msg_key.end(), message.begin() + message_key_begin);
    const tg_mtproto_aes_key_and_iv aes = tg_mtproto_aes_key_iv(key, msg_key, tg_mtproto_sender::client);
    tg_mtproto_aes256_ige_encrypt(plaintext, aes.key, aes.iv);
    return tg_mtproto_tl_status::ok;
}

tg_mtproto_tl_status tg_mtproto_decrypt_encrypted_message(tg_bytes_in received, const tg_mtproto_auth_key& key,
                                                          std::uint64_t key_id, tg_mtproto_decrypted_message& message)
{
    // Emptied first and filled in only at the end, so after a failure body() is empty and not that
    // of the message before.
    message.header = {};
    message.body_length = 0;
    // The head and at least one block; this also keeps the subtraction below from wrapping.
    if (received.size() < tg_mtproto_message_head + 16)
        return tg_mtproto_tl_status::invalid_argument;
    const std::size_t length = received.size() - tg_mtproto_message_head;
    if (length > tg_mtproto_largest_plaintext || length % 16 != 0)
        return tg_mtproto_tl_status::invalid_argument;

    tg_mtproto_tl_reader in{received};
    std::uint64_t received_key_id = 0;
    message_key msg_key;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read(in, received_key_id, msg_key);
    if (status != tg_mtproto_tl_status::ok)
        return status;
    if (received_key_id != key_id)
        return tg_mtproto_tl_status::invalid_data;

    const tg_bytes_out plaintext = tg_bytes_out(message.plaintext).first(length);
    std::copy(received.begin() + tg_mtproto_message_head, received.end(), plaintext.begin());
    // The server's parts of the key are used, so a message that we sealed ourselves doesn't pass
    // the check below if it comes back.
    const tg_mtproto_aes_key_and_iv aes = tg_mtproto_aes_key_iv(key, msg_key, tg_mtproto_sender::server);
    tg_mtproto_aes256_ige_decrypt(plaintext, aes.key, aes.iv);
    // The length and the ids are read only after this, since until then the decrypted bytes could
    // be anything.
    if (msg_key != key_of_message(key, plaintext, tg_mtproto_sender::server))
        return tg_mtproto_tl_status::invalid_data;

    tg_mtproto_message_header header;
    std::uint32_t body_length = 0;
    in = {plaintext};
    if (tg_mtproto_tl_read(in, header.server_salt, header.session_id, header.msg_id, header.seq_no, body_length) !=
        tg_mtproto_tl_status::ok)
        return tg_mtproto_tl_status::invalid_data;
    // The first comparison keeps the subtraction from wrapping. Of 144 bytes 112 follow the
    // header: a body of 100 leaves 12 of padding and passes, one of 101 leaves 11 and doesn't.
    if (body_length > in.rest().size() || !padding_is_right(in.rest().size() - body_length))
        return tg_mtproto_tl_status::invalid_data;
    message.header = header;
    message.body_length = body_length;
    return tg_mtproto_tl_status::ok;
}

std::uint64_t tg_mtproto_auth_key_id(const tg_mtproto_auth_key& key)
{
    // The last 8 of the 20 bytes of the SHA-1.
    return tg_load_little<std::uint64_t>(tg_mtproto_sha1(key).data() + 12);
}

std::uint64_t tg_mtproto_initial_server_salt(const tg_secret_bytes<32>& new_nonce,
                                             const std::array<std::uint8_t, 16>& server_nonce)
{
    // Only the first 8 bytes of each nonce go into the salt.
    return tg_load_little<std::uint64_t>(new_nonce.data()) ^ tg_load_little<std::uint64_t>(server_nonce.data());
}

std::uint64_t tg_mtproto_client_message_id(std::uint32_t seconds, std::uint32_t low_word,
                                           std::optional<std::uint64_t> floor)
{
    // Ids of ours are multiples of 4, and their low word is never 0.
    const auto made_ours = [](std::uint64_t id) {
        // Rounding down can make the low word 0, as with 3, and then 4 is added.
        id &= ~std::uint64_t{3};
        return (id & 0xFFFFFFFF) == 0 ? id + 4 : id;
    };
    const std::uint64_t id = made_ours(std::uint64_t{seconds} << 32 | low_word);
    // When the clock stands still or goes back, ids count on from the floor. Rounding takes off at
    // most 3 of the 4 added, so the result is still above it. A floor of 0x1FFFFFFFC gives
    // 0x200000000, whose low word is 0, and so 0x200000004.
    return floor && *floor >= id ? made_ours(*floor + 4) : id;
}
