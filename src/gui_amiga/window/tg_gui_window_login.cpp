#include "tg_gui_window_login.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_gui_other_program.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_log.hpp"
#include "tg_login_end.hpp"
#include "tg_login_exchanges.hpp"
#include "tg_login_messages.hpp"
#include "tg_login_pages.hpp"
#include "tg_platform.hpp"
#include "tg_secret.hpp"
#include "tg_session_drafts.hpp"
#include "tg_session_life.hpp"

namespace {

using next = tg_login_next;

// What is asked with the text that was typed, and what is said of each end. A text that isn't there leaves the line
// as it is. The service's own reason goes before the last two.
struct login_step {
    next (*ask)(tg_session& session, std::string_view typed);
    tg_wording signed_in = {};
    tg_wording password_needed = {};
    tg_wording wrong = {};
    tg_wording failed;
};
constexpr login_step scan{
    .ask = [](tg_session& session, std::string_view) { return tg_gui_session_login_qr_step(session); },
    .signed_in = {117, "Signed in - opening your chats..."},
    .password_needed = {118, "Scanned - now your cloud password"},
    .failed = {908, "No answer from Telegram"},
};
constexpr login_step phone{
    .ask = tg_gui_session_login_send_code,
    .signed_in = {125, "No code needed - opening your chats..."},
    .password_needed = {126, "No code needed - your cloud password"},
    .failed = {910, "That number was not accepted"},
};
constexpr login_step resend{
    .ask = [](tg_session& session, std::string_view) { return tg_gui_session_login_resend_code(session); },
    .failed = {909, "Resend failed - try again"},
};
constexpr tg_wording type_password{127, "2FA password (Enter if you have none)"};
constexpr login_step code{
    .ask = tg_gui_session_login_sign_in,
    .password_needed = type_password,
    .wrong = {911, "Wrong code - try again"},
    .failed = {912, "Error - try the code again"},
};
constexpr login_step password{
    .ask = tg_gui_session_login_check_password,
    .wrong = {913, "Wrong password - try again"},
    .failed = {914, "Error - try the password again"},
};
constexpr login_step recovery{
    .ask = tg_gui_session_login_recover,
    .wrong = {965, "Wrong or expired code, try again"},
    .failed = {912, "Error - try the code again"},
};

const login_step& step_of(const tg_gui_state& state)
{
    return state.mode == tg_gui_mode::phone  ? phone
           : state.mode == tg_gui_mode::code ? code
           : state.login.recovering          ? recovery
                                             : password;
}

// --- what the pages say ---

// It may have been a password.
void wipe_input(tg_gui_state& state)
{
    tg_wipe(static_cast<void*>(&state.composer.text), sizeof state.composer.text);
    state.composer.caret = 0;
}

// Before a request, since nothing is painted until its end.
void announce(tg_gui_chat_window& window, const tg_wording& text)
{
    window.say(text);
    window.state.login.hint.clear();
    window.state.composer.caret_shown = false;
    window.paint();
}

void wait_for_keys(tg_gui_chat_window& window)
{
    window.state.composer.caret_shown = !window.shows_chats();
    window.state.unpainted.all = true;
}

void tg_gui_window_login_code_prompt(tg_gui_state& state)
{
    const tg_sent_code& sent = tg_mtproto_last_sent_code;
    const char* const where = tg_mtproto_sent_code_hint(sent);
    const std::uint32_t digits = sent.length.value_or(0);
    tg_display_text<64> prompt;
    if (digits >= 1 && digits <= 99)
        tg_format(prompt, tg_str(368, "%.35s (%lu digits)"), where, digits);
    else
        tg_format(prompt, "%.46s", where);
    state.status = prompt;
    // Nothing is offered under a key that the code may have.
    state.login.next_route = sent.is_word() ? "" : tg_mtproto_sent_code_next_route(sent);
}

void tg_gui_window_login_2fa_hint(tg_gui_state& state)
{
    state.login.hint = tg_str(1462, "Forgot it? TAB mails a code to the recovery email");
}

void tg_gui_window_login_failed(tg_gui_chat_window& window, const tg_wording& otherwise)
{
    const std::optional<tg_session_login>& login = window.session.login;
    if (login && !login->error.empty())
        window.state.status = login->error;
    else
        window.say(otherwise);
    window.state.login.hint = login ? login->hint.view() : std::string_view();
}

constexpr tg_wording enter_number{119, "Enter your phone number (+...)"};

void go_back_to_number(tg_gui_chat_window& window)
{
    window.state.mode = tg_gui_mode::phone;
    window.state.login.masked = false;
    window.state.composer.text = tg_gui_session_login_phone(window.session);
}

// Enter asks for a new one.
void tg_gui_window_login_code_expired(tg_gui_chat_window& window)
{
    go_back_to_number(window);
    tg_gui_window_login_failed(window, {907, "That code has expired"});
}

// --- from page to page ---

void show_password_page(tg_gui_chat_window& window, const tg_wording& text)
{
    tg_gui_state& state = window.state;
    wipe_input(state);
    state.mode = tg_gui_mode::password;
    state.login.masked = true;
    state.login.recovering = false;
    tg_gui_window_login_2fa_hint(state);
    window.say(text);
}

// The chats as they were when the program ended last. The next start connects with the new login.
void show_closed_chats(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    state.mode = tg_gui_mode::chat;
    tg_gui_give_keys(state, tg_gui_keys::nobody);
    state.login.masked = false;
    wipe_input(state);
    state.header.title = "Sorvane";
    state.open_chat.valid = false;
    window.say(115, "Logged in - relaunch to connect");
}

void tg_gui_window_login_finish(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    const std::optional<tg_session_login>& login = window.session.login;
    if (login && login->is_found && !tg_gui_may_open_beside_others(window.window)) {
        window.end = tg_gui_window_end::quit;
        return;
    }
    tg_display_text<96> reason;
    const tg_login_activated end = tg_gui_session_login_activate(window.session, reason);
    window.login.is_unsaved = end == tg_login_activated::not_saved;
    if (end == tg_login_activated::done) {
        // What is typed from now on is for the chats.
        window.drop_typed_ahead();
        window.blind_text.is_password = true;
        window.paint();
        return;
    }
    tg_gui_log("login: %s", reason);
    if (end == tg_login_activated::not_opened) {
        show_closed_chats(window);
    } else {
        tg_mtproto_query_fail = tg_login_not_saved;
        state.status = tg_mtproto_login_failure_text().text;
        state.login.hint = reason;
    }
}

void tell_password_is_gone(tg_gui_chat_window& window)
{
    tg_gui_amiga_easyreq_cancel_args(window.window, {tg_str(664, "Cloud password"),
                                                     tg_str(964,
                                                            "Signed in. Telegram removed the cloud password:\n"
                                                            "set a new one in Telegram's settings."),
                                                     tg_str(600, "OK")});
}

void go_on(tg_gui_chat_window& window, const login_step& step, next what)
{
    tg_gui_state& state = window.state;
    switch (what) {
        case next::code:
            state.mode = tg_gui_mode::code;
            tg_gui_window_login_code_prompt(state);
            break;
        case next::password:
            show_password_page(window, step.password_needed);
            break;
        case next::signed_in:
            if (step.signed_in.id != 0)
                announce(window, step.signed_in);
            if (&step == &recovery && !window.login.is_unsaved)
                tell_password_is_gone(window);
            tg_gui_window_login_finish(window);
            break;
        case next::old_code:
            tg_gui_window_login_code_expired(window);
            break;
        case next::wrong_code:
            tg_gui_window_login_failed(window, step.wrong);
            break;
        case next::wrong_password:
            tg_gui_window_login_failed(window, step.wrong);
            if (state.login.hint.empty())
                tg_gui_window_login_2fa_hint(state);
            break;
        default:
            tg_gui_window_login_failed(window, step.failed);
    }
}

// As long as Telegram wasn't asked, each try begins anew: another program may have ended its login meanwhile, or the
// disk may have room again.
bool may_log_in(tg_session& session)
{
    const bool has_begun = session.login && !session.login->api_id.empty();
    return has_begun || tg_gui_session_login_begin(session);
}

next ask(tg_gui_chat_window& window, const login_step& step)
{
    // What is left to do is to save it.
    if (window.login.is_unsaved)
        return next::signed_in;
    tg_session& session = window.session;
    if (!may_log_in(session))
        return next::failure;
    return session.login->is_found ? next::signed_in : step.ask(session, window.state.composer.text);
}

// --- keys ---

void quit(tg_gui_chat_window& window)
{
    wipe_input(window.state);
    window.state.login.masked = false;
    window.end = tg_gui_window_end::quit;
}

void show_phone_page(tg_gui_chat_window& window)
{
    wipe_input(window.state);
    window.state.login.hint.clear();
    window.state.mode = tg_gui_mode::phone;
    window.say(enter_number);
    wait_for_keys(window);
}

void press_return(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    const bool is_empty = state.composer.text.empty() && !window.login.is_unsaved;
    if (is_empty && state.mode == tg_gui_mode::phone) {
        window.say(123, "Enter your phone (+ country code)");
    } else if (is_empty && state.mode == tg_gui_mode::code) {
        tg_gui_window_login_code_prompt(state);
    } else {
        announce(window, {124, "Connecting to Telegram..."});
        const login_step& step = step_of(state);
        const next what = ask(window, step);
        wipe_input(state);
        go_on(window, step, what);
    }
    wait_for_keys(window);
}

void ask_for_another_code(tg_gui_chat_window& window)
{
    constexpr std::uint32_t longest_shown = 9999;
    tg_gui_state& state = window.state;
    state.login.hint.clear();
    if (state.login.next_route.empty()) {
        window.say(120, "Telegram offers no other way");
        state.login.hint = tg_str(121, "Look for the code in the Telegram app on your phone");
    } else if (const std::uint32_t seconds = tg_mtproto_sent_code_resend_wait(); seconds > 0) {
        tg_format(state.status, tg_str(369, "Wait %lu s, then press S again"), std::min(seconds, longest_shown));
    } else {
        announce(window, {122, "Asking Telegram to resend..."});
        const next what = ask(window, resend);
        wipe_input(state);
        go_on(window, resend, what);
    }
    wait_for_keys(window);
}

void ask_for_recovery_code(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    announce(window, {550, "Asking Telegram for a recovery code..."});
    tg_display_text<128> address;
    switch (tg_gui_session_login_recovery_request(window.session, address)) {
        case next::code:
            state.login.masked = false;
            state.login.recovering = true;
            tg_format(state.status, tg_str(551, "Code sent to %.22s: type it"), address);
            state.login.hint = tg_str(1463, "With the code the cloud password is removed. TAB: back");
            break;
        case next::no_recovery_mail:
            window.say(552, "This account has no recovery email");
            state.login.hint = tg_str(1464, "Only Telegram's apps can reset it, after a week");
            break;
        case next::old_code:
            tg_gui_window_login_code_expired(window);
            break;
        default:
            tg_gui_window_login_failed(window, {908, "No answer from Telegram"});
    }
}

// Between the password and the code that takes it away.
void press_tab(tg_gui_chat_window& window)
{
    wipe_input(window.state);
    if (window.state.login.recovering)
        show_password_page(window, type_password);
    else
        ask_for_recovery_code(window);
    wait_for_keys(window);
}

void erase(tg_gui_chat_window& window)
{
    auto& text = window.state.composer.text;
    if (text.empty() && window.state.mode == tg_gui_mode::code) {
        go_back_to_number(window);
        window.state.login.hint.clear();
        window.say(enter_number);
        return;
    }
    std::string_view rest = text;
    const auto is_inside_letter = [](char byte) { return (static_cast<std::uint8_t>(byte) & 0xC0) == 0x80; };
    while (window.state.login.masked && !rest.empty() && is_inside_letter(rest.back()))
        rest.remove_suffix(1);
    text = std::string(rest.substr(0, std::max<std::size_t>(rest.size(), 1) - 1));
}

// A password is kept in UTF-8: the display charset may lack some of its letters.
void type(tg_gui_chat_window& window, const tg_gui_event& event)
{
    auto& text = window.state.composer.text;
    std::array<char, 5> letter{static_cast<char>(event.code)};
    std::size_t length = event.code != 0 ? 1 : 0;
    if (window.state.login.masked)
        length = event.letter != 0 ? tg_charset_utf8_put(event.letter, letter) : 0;
    text.append({letter.data(), length});
}

void edit(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.code == vanilla_backspace || event.code == vanilla_delete)
        erase(window);
    else if (event.letter != 0)
        type(window, event);
    else
        return;
    window.state.composer.caret_shown = true;
    tg_gui_window_paint_caret(window.state, window.backend);
}

// --- when Telegram has ended the login ---

tg_wording explanation_of(const tg_login_end& over)
{
    switch (over.what) {
        case tg_login_end::why::removed:
            return {2488,
                    "Another Sorvane has logged out here, or somebody in\n"
                    "(%.31s). This window can't go on.\n\n"
                    "Log in again quits: the next start shows the login, or\n"
                    "the chats of whoever is logged in now."};
        case tg_login_end::why::account_gone:
            return {2474,
                    "Telegram has closed this account (%.31s).\n\n"
                    "It was deleted or blocked, and a new login does not bring\n"
                    "it back. Telegram's apps say more about it.\n\n"
                    "Log in again is for another account. It puts the old file\n"
                    "aside as telegram-auth-closed.bin and quits: the next start\n"
                    "shows the login."};
        case tg_login_end::why::moved:
            return {2475,
                    "This account has moved inside of Telegram (%.31s).\n\n"
                    "A new login finds it again.\n\n"
                    "Log in again puts the old file aside as\n"
                    "telegram-auth-closed.bin and quits: the next start shows\n"
                    "the login."};
        default:
            return {408,
                    "Telegram has closed this session (%.31s).\n\n"
                    "That happens when the same telegram-auth.bin is used on two\n"
                    "computers at the same time, or when the session is ended\n"
                    "from another device. Telegram does not open it again: a new\n"
                    "login is needed.\n\n"
                    "Log in again puts the old file aside as\n"
                    "telegram-auth-closed.bin and quits: the next start shows\n"
                    "the login."};
    }
}

}  // namespace

void tg_gui_window_login_key(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const std::uint16_t character = event.code;
    const tg_gui_mode page = window.state.mode;
    const char32_t letter = tg_charset_lower(event.letter);
    // A key that is held to clear a mistyped code would go on to the page before.
    if (event.has(IEQUALIFIER_REPEAT) && window.state.composer.text.empty())
        return;
    if (character == vanilla_escape) {
        quit(window);
    } else if (page == tg_gui_mode::qr) {
        // Nothing is typed here, and other keyboards have no P.
        constexpr char32_t first_beyond_latin = U'\u0370';
        if (letter == 'p' || letter >= first_beyond_latin)
            show_phone_page(window);
    } else if (event.is_return()) {
        press_return(window);
    } else if (page == tg_gui_mode::password && character == vanilla_tab) {
        press_tab(window);
    } else if (page == tg_gui_mode::code && event.is_s() && !tg_mtproto_last_sent_code.is_word()) {
        ask_for_another_code(window);
    } else {
        edit(window, event);
    }
}

void tg_gui_window_look_for_scan(tg_gui_chat_window& window)
{
    constexpr std::int64_t while_waiting = 5000;
    constexpr std::int64_t after_failure = 10000;
    tg_gui_state& state = window.state;
    auto& link = state.login.qr_link;
    if (!window.pass.tick || state.mode != tg_gui_mode::qr || tg_platform_milliseconds() < window.login.next_look)
        return;
    if (link.empty())
        announce(window, {116, "Getting a code from Telegram..."});
    const next what = ask(window, scan);
    const bool is_waiting = what == next::link;
    const std::int64_t forced_wait = 1000 * std::int64_t{tg_forced_wait(tg_mtproto_query_fail).value_or(0)};
    window.login.next_look =
        tg_platform_milliseconds() + (is_waiting ? while_waiting : std::max(after_failure, forced_wait));
    if (!is_waiting) {
        go_on(window, scan, what);
        wait_for_keys(window);
    } else if (link != window.session.login->qr_link || window.login.has_failed) {
        link = window.session.login->qr_link;
        state.login.hint.clear();
        window.say(34, "Scan it with Telegram on your phone");
    }
    window.login.has_failed = !is_waiting;
}

void tg_gui_window_tell_closed(tg_gui_chat_window& window)
{
    if (tg_gui_session_closed_reason().empty() || window.login.has_told_closed || !window.shows_chats())
        return;
    window.login.has_told_closed = true;
    // Nothing is written any more once the login is put aside.
    tg_gui_draft_leave(window.session);
    tg_keep_drafts(window.session);
    window.state.unpainted.all = true;
    const tg_login_end over = tg_login_end_of(window.session.files.auth);
    tg_display_text<480> text;
    tg_format(text, tg_str(explanation_of(over)), over.reason);
    constexpr std::int32_t log_in_again = 1;
    const EasyStruct question{tg_str(632, "Session closed"), text.c_str(), tg_str(633, "Log in again|Later")};
    if (tg_gui_amiga_easyreq_args(window.window, question) != log_in_again)
        window.say(216, "Session closed: restart Sorvane to log in");
    else if (tg_gui_session_closed_put_aside(window.session))
        window.end = tg_gui_window_end::quit;
    else
        window.say(215, "Move telegram-auth.bin away to log in");
}
