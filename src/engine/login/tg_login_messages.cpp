/*
 * Turns the error text in `tg_mtproto_query_fail`, and the details of a sent code, into words for
 * the user. Two constant tables hold the known cases: one is searched by the error's name, the
 * other by the number of the delivery type. What the first table doesn't know is sorted by its
 * prefix or its shape, so that any error ends with some text and a hint. The functions for
 * failures take no error as an argument but read that global, so they have to be called before
 * another request changes it.
 */
#include "tg_login_messages.hpp"

#include <algorithm>
#include <array>

#include "tg_console_ui.hpp"
#include "tg_login_connection.hpp"
#include "tg_mtproto_query.hpp"
#include "tg_scan.hpp"

namespace {

// --- refusals ---

struct refusal {
    std::string_view error;
    tg_wording text;
    tg_wording hint;
};

// Shared by the three errors that say there is no account behind the number.
constexpr tg_wording no_account{481, "No Telegram account for this number"};
constexpr tg_wording create_one{1759, "Create one in the Telegram app on a phone first"};

constexpr tg_wording account_is_gone{2630, "Telegram has closed this account"};
constexpr tg_wording use_another{2631, "A new login does not bring it back"};
constexpr tg_wording start_over{483, "Telegram asks to start over"};
constexpr tg_wording type_number{1761, "Type your number again"};

// Searched from the front for the exact name, so a second entry with the same name would stay
// without effect. Errors that mean the same to the user share their wordings. A name that ends
// with a changing number can't be found here: `FLOOD_WAIT_` is recognized by its prefix instead.
constexpr std::array refusals{
    refusal{"PHONE_NUMBER_INVALID",
            {474, "That number is not valid"},
            {1752, "Type it with the country code, e.g. +39 3331234567"}},
    refusal{"PHONE_NUMBER_BANNED", {475, "Telegram has banned this number"}, {1753, "Only Telegram can lift the ban"}},
    refusal{"PHONE_NUMBER_FLOOD",
            {476, "Too many codes asked for this number"},
            {1754, "Telegram blocks new codes for a while: try tomorrow"}},
    refusal{"PHONE_PASSWORD_FLOOD", {477, "Too many password attempts"}, {1755, "Wait a while, then try again"}},
    refusal{"PHONE_CODE_INVALID", {478, "Wrong code - try again"}, {1756, "Type the latest code Telegram sent you"}},
    refusal{
        "PHONE_CODE_EMPTY", {479, "Type the code first"}, {1757, "Telegram sent it to your other devices or by SMS"}},
    refusal{"PHONE_CODE_EXPIRED", {480, "That code has expired"}, {1758, "Press ENTER on your number for a new code"}},
    refusal{"PHONE_NUMBER_UNOCCUPIED", no_account, create_one},
    refusal{"PHONE_NUMBER_APP_SIGNUP_FORBIDDEN", no_account, create_one},
    refusal{"SIGN_UP_REQUIRED", no_account, create_one},
    refusal{"PASSWORD_HASH_INVALID",
            {482, "Wrong password - try again"},
            {1760, "It is your Telegram two-step verification password"}},
    refusal{"AUTH_RESTART", start_over, type_number},
    refusal{"USER_DEACTIVATED", account_is_gone, use_another},
    refusal{"USER_DEACTIVATED_BAN", account_is_gone, use_another},
    refusal{"SMS_CODE_CREATE_FAILED", {484, "Telegram could not send the code"}, {1762, "Try again in a few minutes"}},
    refusal{"SEND_CODE_UNAVAILABLE",
            {485, "No other way to send this code"},
            {1763, "Look for it in the Telegram app on your phone"}},
    refusal{"API_ID_INVALID",
            {486, "Telegram refused this program's key"},
            {1764, "Remove data/telegram-api.txt if you made one, or update"}},
    refusal{"API_ID_PUBLISHED_FLOOD", {487, "Telegram is limiting logins from this app"}, {1766, "Try again later"}},
    refusal{tg_login_needs_email,
            {463, "Telegram wants a login email first"},
            {2476, "Add one in Telegram's app on a phone, then log in here again"}},
    refusal{tg_login_needs_payment,
            {2477, "Telegram wants to be paid for this code"},
            {2478, "Scan the QR code instead, or pay in Telegram's app"}},
    refusal{"UPDATE_APP_TO_LOGIN",
            {488, "Telegram wants a newer app to log in"},
            {1767, "Look for a new release of Sorvane"}},
};

constexpr std::string_view flood = "FLOOD_WAIT_";

template <class... values>
tg_login_failure failure(const tg_wording& text, const tg_wording& hint, const values&... arguments)
{
    // The heading is kept as a pointer, while the hint is formatted into a buffer inside the
    // record. So a hint may hold numbers and names, and a heading can't.
    tg_login_failure told{tg_str(text), {}};
    tg_format(told.hint, tg_str(hint), arguments...);
    return told;
}

// `wait` is what follows the prefix, a number of seconds. It is told in the largest unit that
// gives at least 2, and rounded up, so that nobody is sent back too early: 119 stays 119 seconds,
// 121 becomes (121 + 59) / 60 = 3 minutes, and 7201 becomes 2 + 1 = 3 hours.
tg_login_failure too_many_attempts(std::string_view wait)
{
    constexpr tg_wording text{489, "Too many attempts"};
    std::uint32_t seconds = 0;
    (void)tg_read_field(wait, seconds);
    if (seconds < 120)
        return failure(text, {1768, "Telegram asks to wait %lu seconds"}, seconds);
    if (seconds < 7200)
        return failure(text, {1769, "Telegram asks to wait %lu minutes"}, (seconds + 59) / 60);
    // The hours are rounded up by looking at the remainder, as adding 3599 first could overflow 32
    // bits. The last operation keeps the number to three digits.
    return failure(text, {1770, "Telegram asks to wait %lu hours"}, (seconds / 3600 + (seconds % 3600 != 0)) % 1000);
}

// Whether the service wrote it. Everything else tells of the way there.
bool is_error_name(std::string_view text)
{
    // Capitals, digits and underscores, with a capital in front: `PHONE_CODE_INVALID` is a name,
    // and a text that starts with `unexpected` fails at its first letter. The test for an empty
    // text has to come first, because `front()` needs a character.
    const auto is_capital = [](char letter) { return letter >= 'A' && letter <= 'Z'; };
    const auto belongs = [&](char letter) {
        return is_capital(letter) || letter == '_' || (letter >= '0' && letter <= '9');
    };
    return !text.empty() && is_capital(text.front()) && std::ranges::all_of(text, belongs);
}

// --- the code ---

struct delivery {
    std::uint32_t type;
    tg_wording label;
    tg_wording sentence;
};

constexpr tg_wording by_sms{459, "Code sent by SMS"};
constexpr tg_wording look_for_sms{2001, "Telegram is sending the code by SMS to your phone."};
constexpr tg_wording in_caller_id{461, "Read the code from the incoming call"};
constexpr tg_wording look_at_caller_id{2003, "Telegram is calling: the last digits of the caller ID are the code."};

// Several delivery types share one wording, because the user has to look in the same place for
// them. The label is the short form and the sentence the long one; both are chosen by the same
// search.
constexpr std::array deliveries{
    delivery{tg_id::auth_sentCodeTypeApp,
             {458, "Code sent in Telegram on your phone"},
             {2000, "Check your other Telegram apps (mobile/desktop/web) for the code."}},
    delivery{tg_id::auth_sentCodeTypeSms, by_sms, look_for_sms},
    delivery{tg_id::auth_sentCodeTypeFirebaseSms, by_sms, look_for_sms},
    delivery{tg_id::auth_sentCodeTypeSmsWord, by_sms, look_for_sms},
    delivery{tg_id::auth_sentCodeTypeSmsPhrase, by_sms, look_for_sms},
    delivery{tg_id::auth_sentCodeTypeFragmentSms, by_sms, look_for_sms},
    delivery{tg_id::auth_sentCodeTypeCall,
             {460, "Telegram is calling with the code"},
             {2002, "Telegram will call your phone and speak the code."}},
    delivery{tg_id::auth_sentCodeTypeFlashCall, in_caller_id, look_at_caller_id},
    delivery{tg_id::auth_sentCodeTypeMissedCall, in_caller_id, look_at_caller_id},
    delivery{
        tg_id::auth_sentCodeTypeEmailCode, {462, "Code sent to your email"}, {2004, "Check your email for the code."}},
};

// Null for a way that nobody has heard of.
const delivery* delivery_of(const tg_sent_code& code)
{
    // Keeping the result as a pointer relies on the iterators of `std::array` being plain
    // pointers, as they are in GCC's library.
    const auto* const known = std::ranges::find(deliveries, code.type, &delivery::type);
    return known != deliveries.end() ? known : nullptr;
}

}  // namespace

// Goes from the most exact test to the vaguest, and the order matters. `FLOOD_WAIT_30` looks like
// an error name too and would get the general refusal if `is_error_name` were asked before the
// prefix. Whatever is left at the end, an empty text included, is told as a network failure.
tg_login_failure tg_mtproto_login_failure_text()
{
    const std::string_view error = tg_mtproto_query_fail;
    const auto* const known = std::ranges::find(refusals, error, &refusal::error);
    if (known != refusals.end())
        return failure(known->text, known->hint);
    if (tg_login_is_over())
        return failure(start_over, type_number);
    // `FLOOD_WAIT_300` leaves `300`, which is told as 5 minutes.
    if (error.starts_with(flood))
        return too_many_attempts(error.substr(flood.size()));
    if (error == tg_login_not_saved)
        return {"The login could not be saved",
                tg_display_text<96>("Check that the disk isn't full or write-protected, then try again")};
    // The name goes into the hint, cut to 24 characters, so that a long one leaves room for the
    // words around it.
    if (is_error_name(error))
        return failure({490, "Telegram refused the login"}, {1771, "Try again later (%.24s)"}, error);
    return failure({491, "Could not reach Telegram"}, {1772, "Check the network connection and try again"});
}

// The prefix is tested first, because a wait is written like any other refusal. So `FLOOD_WAIT_30`
// gives true and `PHONE_CODE_INVALID` false. An empty text gives true, as it isn't an error name.
bool tg_login_failure_passes()
{
    const std::string_view error = tg_mtproto_query_fail;
    return error.starts_with(flood) || !(is_error_name(error) || error == tg_login_not_saved);
}

// When this is true the wizard goes back to the phone number instead of repeating the step that
// failed.
bool tg_login_is_over()
{
    return tg_mtproto_query_fail == "AUTH_RESTART" || tg_mtproto_rpc_error_ends_session(tg_mtproto_query_fail);
}

void tg_mtproto_print_login_failure(std::FILE* out)
{
    // Kept in a variable, since the hint is a buffer inside the record and has to last until it is
    // printed.
    const tg_login_failure why = tg_mtproto_login_failure_text();
    tg_print(out, "%s. %s.\n", tg_console_ui_text(why.text), tg_console_ui_text(why.hint.c_str()));
    std::fflush(out);
}

const char* tg_mtproto_sent_code_hint(const tg_sent_code& code)
{
    const delivery* const known = delivery_of(code);
    return known != nullptr ? tg_str(known->label) : tg_str(464, "Telegram did not say where it sent the code");
}

// For an unknown type the number itself is printed, in eight hexadecimal digits, so that a report
// from a user says which one it was.
void tg_mtproto_print_login_code_hint(std::FILE* out, const tg_sent_code& code)
{
    if (const delivery* const known = delivery_of(code))
        tg_print(out, "%s\n", tg_console_ui_text(tg_str(known->sentence)));
    else
        tg_console_ui_say(out, {2006, "Telegram did not say where it sent the code (delivery type 0x%08lx).\n"},
                          code.type);
}

// A missing next type becomes 0 and ends in `default`, together with types that aren't listed. The
// wizard takes the empty text to mean that there is no other way, and then doesn't offer to send
// the code again.
const char* tg_mtproto_sent_code_next_route(const tg_sent_code& code)
{
    switch (code.next_type.value_or(0)) {
        case tg_id::auth_codeTypeSms:
            return tg_str(1747, "by SMS");
        case tg_id::auth_codeTypeCall:
            return tg_str(1748, "by phone call");
        case tg_id::auth_codeTypeFlashCall:
            return tg_str(1749, "by a flash call");
        case tg_id::auth_codeTypeMissedCall:
            return tg_str(1750, "by a missed call");
        case tg_id::auth_codeTypeFragmentSms:
            return tg_str(1751, "via fragment.com");
        default:
            return "";
    }
}
