/*
 * Turns three unencrypted answers of the server in a key exchange into structs, or into nothing at
 * the first mismatch. Each parser lets open() take off the envelope and then reads the object in
 * one call, whose arguments stand in the order of the wire. The nonces are copied out but compared
 * with nothing here, so that is the caller's to do before it uses an answer.
 */
#include "tg_mtproto_exchange_messages.hpp"

#include "tg_mtproto_tl.hpp"

namespace {

constexpr auto ok = tg_mtproto_tl_status::ok;

// A reader of the object in a message that needs no key.
std::optional<tg_mtproto_tl_reader> open(tg_bytes_in message)
{
    tg_mtproto_tl_reader in{message};
    std::uint64_t key_id = 0;
    std::uint64_t message_id = 0;
    std::uint32_t length = 0;
    tg_bytes_in object;
    // The envelope is 8 + 8 + 4 = 20 bytes, which is why answer_constructor() looks at offset 20.
    // The first read has to come first, as it fills in the length for the second.
    if (tg_mtproto_tl_read(in, key_id, message_id, length) != ok || key_id != 0 ||
        tg_mtproto_tl_read_raw(in, length, object) != ok)
        return std::nullopt;
    return tg_mtproto_tl_reader{object};
}

}  // namespace

std::optional<tg_mtproto_res_pq> tg_mtproto_parse_res_pq(tg_bytes_in message)
{
    constexpr std::size_t longest_pq = 16;
    tg_mtproto_res_pq answer;
    auto in = open(message);
    if (!in || tg_mtproto_tl_read(*in, tg_tl_is{tg_id::resPQ}, answer.nonce, answer.server_nonce, answer.pq,
                                  tg_tl_is{tg_tl_vector}, answer.fingerprint_count) != ok)
        return std::nullopt;
    // The count has to be checked before the loop, which writes into an array of 8: a count of 9
    // ends here. A count of 0 passes.
    if (answer.pq.empty() || answer.pq.size() > longest_pq || answer.fingerprint_count > answer.fingerprint_list.size())
        return std::nullopt;
    for (std::uint32_t i = 0; i < answer.fingerprint_count; ++i)
        if (tg_mtproto_tl_read(*in, answer.fingerprint_list[i]) != ok)
            return std::nullopt;
    return in->rest().empty() ? std::optional(answer) : std::nullopt;
}

std::optional<tg_mtproto_server_dh_params> tg_mtproto_parse_server_dh_params_ok(tg_bytes_in message)
{
    constexpr std::size_t longest_answer = 1024;
    tg_mtproto_server_dh_params answer;
    auto in = open(message);
    if (!in || tg_mtproto_tl_read(*in, tg_tl_is{tg_id::server_DH_params_ok}, answer.nonce, answer.server_nonce,
                                  answer.encrypted_answer) != ok)
        return std::nullopt;
    const std::size_t length = answer.encrypted_answer.size();
    // The answer is encrypted in blocks of 16 bytes. An empty one would pass the test for a
    // multiple of 16, hence the test for more than 0.
    const bool is_good = length > 0 && length <= longest_answer && length % 16 == 0 && in->rest().empty();
    return is_good ? std::optional(answer) : std::nullopt;
}

std::optional<tg_mtproto_dh_gen_answer> tg_mtproto_parse_set_client_dh_answer(tg_bytes_in message)
{
    tg_mtproto_dh_gen_answer answer;
    auto in = open(message);
    if (!in ||
        tg_mtproto_tl_read(*in, answer.constructor, answer.nonce, answer.server_nonce, answer.new_nonce_hash) != ok)
        return std::nullopt;
    // The three endings have the same fields, so the constructor is read as a value and kept: the
    // caller learns from it which one came.
    const bool is_known = answer.constructor == tg_id::dh_gen_ok || answer.constructor == tg_id::dh_gen_retry ||
                          answer.constructor == tg_id::dh_gen_fail;
    return is_known && in->rest().empty() ? std::optional(answer) : std::nullopt;
}
