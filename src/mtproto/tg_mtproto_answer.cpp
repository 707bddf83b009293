/*
 * Reads the service's replies from raw bytes into small structs. An rpc_result is parsed first,
 * and its body then goes to the error reader if its constructor says so; notices about refused
 * messages are read on their own. A reader gives nothing when the constructor is wrong or a field
 * is cut short.
 */
#include "tg_mtproto_answer.hpp"

#include <algorithm>
#include <array>

#include "tg_mtproto_tl.hpp"

namespace {

// Whole objects only: a value may be cut short as well as be another one.
template <class... values>
bool reads(tg_mtproto_tl_reader& in, values&&... value)
{
    return tg_mtproto_tl_read(in, value...) == tg_mtproto_tl_status::ok;
}

// The control characters of ASCII and of the 8-bit charsets.
constexpr bool is_control(char letter)
{
    // Where char is signed, a letter such as 0xE4 would be negative and pass for a control
    // character without this cast.
    const auto byte = static_cast<std::uint8_t>(letter);
    return byte < 0x20 || (byte >= 0x7F && byte < 0xA0);
}

}  // namespace

std::optional<tg_mtproto_rpc_result> tg_mtproto_parse_rpc_result(tg_bytes_in object)
{
    tg_mtproto_tl_reader in{object};
    tg_mtproto_rpc_result result;
    if (!reads(in, tg_tl_is{tg_id::rpc_result}, result.req_msg_id, result.result_constructor))
        return std::nullopt;
    // The result's constructor has been read already, so the body starts at its first field.
    result.body = in.rest();
    return result;
}

std::optional<tg_mtproto_rpc_error> tg_mtproto_parse_rpc_error(const tg_mtproto_rpc_result& answer)
{
    tg_mtproto_tl_reader in{answer.body};
    tg_mtproto_rpc_error error;
    std::string_view text;
    // The constructor is checked before reading, as the body of another result could also happen
    // to read as a number and a text.
    if (!answer.is_error() || !reads(in, error.code, text))
        return std::nullopt;
    for (const char& letter : text)
        error.text.append(is_control(letter) ? std::string_view("?") : std::string_view(&letter, 1));
    return error;
}

bool tg_mtproto_rpc_error_ends_session(std::string_view text)
{
    static constexpr std::array<std::string_view, 7> last_words{
        "AUTH_KEY_DUPLICATED", "AUTH_KEY_UNREGISTERED", "AUTH_KEY_INVALID",    "SESSION_REVOKED",
        "SESSION_EXPIRED",     "USER_DEACTIVATED",      "USER_DEACTIVATED_BAN"};
    // The account lives at another data centre now.
    return text.starts_with("USER_MIGRATE_") ||
           std::find(last_words.begin(), last_words.end(), text) != last_words.end();
}

std::optional<tg_mtproto_bad_msg> tg_mtproto_parse_bad_msg_notification(tg_bytes_in object)
{
    tg_mtproto_tl_reader in{object};
    std::uint32_t constructor = 0;
    tg_mtproto_bad_msg notice;
    if (!reads(in, constructor, notice.bad_msg_id, notice.bad_msg_seqno, notice.error_code))
        return std::nullopt;
    // Both notices share the fields read above, and only bad_server_salt has a salt behind them.
    // If that is cut short, the last line gives nothing, since the constructor isn't the other one
    // either.
    if (constructor == tg_id::bad_server_salt && reads(in, notice.new_server_salt.emplace()))
        return notice;
    return constructor == tg_id::bad_msg_notification ? std::optional(notice) : std::nullopt;
}
