/*
 * Turns the answers of a login or logout into plain records. Each parser empties its record first,
 * so that nothing of an earlier answer outlives a failure, and then reads the fields in the order
 * of the answer, which isn't that of their flag bits. Where later fields depend on what an earlier
 * one turns out to be, the answer is read a second time from its start. The last function goes the
 * other way and makes the link for a login token.
 */
#include "tg_login_answers.hpp"

#include <algorithm>

namespace {

using status = tg_mtproto_tl_status;

// Where a way of sending codes has the code's length.
enum class length_place { none, first, behind_text, behind_flags_and_text, last };

struct code_type {
    std::uint32_t constructor;
    length_place length;
};
// A way of sending that isn't in this table makes read_length fail, and the whole sent code with
// it. A new one needs its entry here, even when it has no length.
constexpr std::array code_types{
    code_type{tg_id::auth_sentCodeTypeApp, length_place::first},
    code_type{tg_id::auth_sentCodeTypeSms, length_place::first},
    code_type{tg_id::auth_sentCodeTypeCall, length_place::first},
    code_type{tg_id::auth_sentCodeTypeFlashCall, length_place::none},
    code_type{tg_id::auth_sentCodeTypeMissedCall, length_place::behind_text},
    code_type{tg_id::auth_sentCodeTypeFragmentSms, length_place::behind_text},
    code_type{tg_id::auth_sentCodeTypeEmailCode, length_place::behind_flags_and_text},
    code_type{tg_id::auth_sentCodeTypeSetUpEmailRequired, length_place::none},
    code_type{tg_id::auth_sentCodeTypeFirebaseSms, length_place::last},
    code_type{tg_id::auth_sentCodeTypeSmsWord, length_place::none},
    code_type{tg_id::auth_sentCodeTypeSmsPhrase, length_place::none},
};

// Reads the type's body with a reader of its own, so the caller's place in the answer doesn't
// move. A known type without a length gives ok and leaves the length without a value.
status read_length(const tg_api_object& type, std::optional<std::uint32_t>& length)
{
    const auto* const known = std::ranges::find(code_types, type.constructor, &code_type::constructor);
    if (known == code_types.end())
        return status::invalid_data;
    tg_mtproto_tl_reader in{type.body};
    const tg_tl_skip<std::uint32_t> flags;
    const tg_tl_skip<std::string_view> text;
    switch (known->length) {
        case length_place::none:
            break;
        case length_place::first:
            return tg_mtproto_tl_read(in, length);
        case length_place::behind_text:
            return tg_mtproto_tl_read(in, text, length);
        case length_place::behind_flags_and_text:
            return tg_mtproto_tl_read(in, flags, text, length);
        case length_place::last:
            in.position = static_cast<std::uint32_t>(type.body.size()) - 4;
            return tg_mtproto_tl_read(in, length);
    }
    return status::ok;
}

}  // namespace

status tg_mtproto_parse_auth_sent_code(const tg_mtproto_rpc_result& answer, tg_sent_code& code)
{
    code = {};
    code.answer = answer.result_constructor;
    tg_mtproto_tl_reader in{answer.body};
    // An ok alone doesn't mean that a code is on its way: here only the answer's constructor is
    // set, so a caller has to look at it first.
    if (code.answer == tg_id::auth_sentCodeSuccess)
        return status::ok;
    if (code.answer == tg_id::auth_sentCodePaymentRequired)
        return tg_mtproto_tl_read(in, tg_tl_skip<std::string_view>(), code.phone_code_hash);

    std::uint32_t flags = 0;
    tg_api_object type;
    const status head = tg_read_answer(answer, tg_id::auth_sentCode, flags, type);
    if (head != status::ok)
        return head;
    code.type = type.constructor;
    const status length = read_length(type, code.length);
    if (length != status::ok)
        return length;
    // The reader still stands at the start of the body, since the head was read from the answer
    // and not through it. That is why the flags are read again and the type, now known, is
    // skipped.
    return tg_mtproto_tl_read(in, flags, tg_tl_skip<tg_api_object>(), code.phone_code_hash,
                              tg_tl_if(flags, 1, code.next_type), tg_tl_if(flags, 2, code.timeout));
}

// An empty token is none at all.
static status checked(status read, std::uint32_t flags, unsigned bit, const tg_future_auth_token& token)
{
    // Only a token that the flags announce is judged. Without the bit, ok with an empty token
    // means that the answer has none; a read that failed keeps its own status.
    return read == status::ok && tg_tl_has(flags, bit) && token.empty() ? status::invalid_argument : read;
}

status tg_mtproto_parse_future_auth_token(const tg_mtproto_rpc_result& authorization, tg_future_auth_token& token)
{
    token.clear();
    std::uint32_t flags = 0;
    const tg_tl_skip<std::uint32_t> number;
    const status read = tg_read_answer(authorization, tg_id::auth_authorization, flags, tg_tl_if(flags, 1, number),
                                       tg_tl_if(flags, 0, number), tg_tl_if(flags, 2, token));
    return checked(read, flags, 2, token);
}

status tg_mtproto_parse_logged_in_user(const tg_mtproto_rpc_result& authorization, tg_user_record& user)
{
    user = {};
    std::uint32_t flags = 0;
    const tg_tl_skip<std::uint32_t> number;
    // The user stands behind three optional fields, which have to be skipped exactly as the flags
    // tell. Flags of 6, bits 1 and 2, mean one number and the token before the user.
    return tg_read_answer(authorization, tg_id::auth_authorization, flags, tg_tl_if(flags, 1, number),
                          tg_tl_if(flags, 0, number), tg_tl_if(flags, 2, tg_tl_skip<std::string_view>()), user);
}

status tg_mtproto_parse_logged_out_token(const tg_mtproto_rpc_result& answer, tg_future_auth_token& token)
{
    token.clear();
    std::uint32_t flags = 0;
    const status read = tg_read_answer(answer, tg_id::auth_loggedOut, flags, tg_tl_if(flags, 0, token));
    return checked(read, flags, 0, token);
}

status tg_mtproto_parse_exported_authorization(const tg_mtproto_rpc_result& answer, tg_exported_authorization& login)
{
    login = {};
    const status read = tg_read_answer(answer, tg_id::auth_exportedAuthorization, login.id, login.bytes);
    return read == status::ok && login.bytes.empty() ? status::invalid_data : read;
}

status tg_mtproto_parse_account_password_summary(const tg_mtproto_rpc_result& answer, tg_password_params& password)
{
    password = {};
    std::uint32_t flags = 0;
    // The algorithm is there only with bit 2, the same that tells of a password. Without one it
    // stays 0.
    const status read = tg_read_answer(answer, tg_id::account_password, flags, tg_tl_if(flags, 2, password.algorithm));
    if (read != status::ok)
        return read;
    password.has_recovery = tg_tl_has(flags, 0);
    password.has_secure_values = tg_tl_has(flags, 1);
    password.has_password = tg_tl_has(flags, 2);
    // The layout behind the constructor is known for this algorithm alone. With another, or
    // without a password, the result is ok but the salts and numbers stay empty, so a caller has
    // to compare the algorithm before it uses them.
    if (password.algorithm != tg_mtproto_srp_algorithm)
        return status::ok;
    // The second read starts over: these two skips pass the flags and the algorithm's constructor,
    // which the first one took.
    const tg_tl_skip<std::uint32_t> read_before;
    return tg_read_answer(answer, tg_id::account_password, read_before, read_before, password.salt1, password.salt2,
                          password.g, password.p, password.srp_b, password.srp_id);
}

status tg_mtproto_parse_password_recovery(const tg_mtproto_rpc_result& answer, tg_utf8_text<128>& email_pattern)
{
    email_pattern.clear();
    return tg_read_answer(answer, tg_id::auth_passwordRecovery, email_pattern);
}

status tg_mtproto_parse_login_token(const tg_mtproto_rpc_result& answer, tg_login_token& token)
{
    token = {};
    token.answer = answer.result_constructor;
    tg_mtproto_tl_reader in{answer.body};
    if (token.answer == tg_id::auth_loginTokenSuccess) {
        const status read = tg_mtproto_tl_read(in, token.authorization);
        // Only the constructor of the nested authorization is kept, and it has to be one of the
        // two that a login can end with.
        const bool is_login = tg_mtproto_is_auth_authorization_constructor(token.authorization);
        return read == status::ok && !is_login ? status::invalid_data : read;
    }
    const bool has_moved = token.answer == tg_id::auth_loginTokenMigrateTo;
    if (!has_moved && token.answer != tg_id::auth_loginToken)
        return status::invalid_data;
    // Both answers have a number and then the token. The choice is between two fields of one type,
    // so it gives the field itself and the read writes into it.
    const status read = tg_mtproto_tl_read(in, has_moved ? token.dc : token.expires, token.token);
    return read == status::ok && token.token.empty() ? status::invalid_data : read;
}

tg_secret_text<256> tg_mtproto_login_token_url(tg_bytes_in token)
{
    constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";
    tg_secret_text<256> url("tg://login?token=");
    // Six bits a digit, and no more digits than the bytes need.
    std::uint32_t bits = 0;
    unsigned waiting = 0;
    // A byte adds eight bits and the inner loop takes digits from the top while six are left. At
    // most 12 bits are waiting at a time, so what is shifted out of the word was used before. A
    // full token of 144 bytes gives 192 digits.
    for (const std::uint8_t byte : token) {
        bits = bits << 8 | byte;
        for (waiting += 8; waiting >= 6; waiting -= 6)
            url.append(digits.substr(bits >> (waiting - 6) & 63, 1));
    }
    // Two or four bits can be left, and zeros fill them up to a digit. The single byte 0xFF gives
    // 63, then 3 << 4 = 48, so "_w".
    if (waiting > 0)
        url.append(digits.substr(bits << (6 - waiting) & 63, 1));
    return url;
}
