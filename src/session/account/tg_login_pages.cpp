/*
 * Runs the steps of a login by phone number, QR code, password or recovery code, and returns which
 * page comes next. Beginning puts a fresh tg_session_login into the session, and the steps refuse
 * to run without one or while another copy of the program has the turn. A step then makes a
 * login_exchange, which clears old errors, aims requests at the data centre in login.dc and turns
 * failures into the error and hint. The login carries the api_id, phone number and data centre
 * from step to step. Activation comes last: it puts the new key in its place, drops the login and
 * opens the session.
 */
#include "tg_login_pages.hpp"

#include "tg_account_requests.hpp"
#include "tg_ask.hpp"
#include "tg_file.hpp"
#include "tg_guard.hpp"
#include "tg_gui_shown_path.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_login_end.hpp"
#include "tg_login_exchanges.hpp"
#include "tg_login_messages.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_session_life.hpp"

namespace {

using next = tg_login_next;
using result = tg_login_result;

// Sending, resending and signing in must be given the same path, since the file links the code
// that was sent to the one typed in.
constexpr const char* code_hash_file = "data/phone-code-hash.txt";

// One exchange with the data centre where the account lives, as far as that is known.
class login_exchange {
public:
    // Needs a session whose login exists, as that is dereferenced at once. The members are
    // initialized in the order of their declaration, so `session` has to stay ahead of `login` and
    // `quiet`.
    login_exchange(tg_session& its_session, std::string_view what)
        : session(its_session), login(*session.login), quiet(session.log), patience_(seconds)
    {
        // tg_mtproto_query_fail is a global that outlives a step. Without the reset, fail() could
        // explain this step by the error of an earlier one.
        login.error.clear();
        login.hint.clear();
        tg_mtproto_query_fail.clear();
        tg_gui_log(what);
    }
    login_exchange(const login_exchange&) = delete;
    login_exchange& operator=(const login_exchange&) = delete;

    // Built anew for each request, so that one made after move_to() goes to the new data centre.
    tg_mtproto_request_target target() const
    {
        // That aim_at() fails is no error here: the target is returned either way.
        tg_mtproto_request_target home{.api_id = login.api_id, .auth_file = tg_login_key_file};
        (void)home.aim_at(login.dc);
        return home;
    }
    // False for a data centre that nobody knows of.
    bool move_to(std::uint32_t dc)
    {
        const bool is_known = tg_mtproto_dc_by_id(dc) != nullptr;
        if (is_known)
            login.dc = dc;
        return is_known;
    }

    // Takes the texts from tg_mtproto_query_fail, so call it before another request changes that.
    // `how` is only handed through, which lets a step fail in one return statement.
    next fail(next how = next::failure)
    {
        tg_gui_log("login: failed [%.40s] %.150s", tg_mtproto_query_fail, quiet.capture_error());
        const tg_login_failure failure = tg_mtproto_login_failure_text();
        login.error = failure.text;
        login.hint = failure.hint;
        return how;
    }
    // For what is known to be refused.
    next refuse(std::string_view reason, next how)
    {
        // fail() looks up its text by this global, so a reason found here is treated like one that
        // a request left there.
        tg_mtproto_query_fail = reason;
        return fail(how);
    }
    // Of a step behind the number, which may have to be typed again.
    next fail_behind_number(next how = next::failure)
    {
        // An expired code or an ended login outweighs `how`: a step that passes next::wrong_code
        // while the error is PHONE_CODE_EXPIRED returns next::old_code.
        return fail(tg_mtproto_query_fail == "PHONE_CODE_EXPIRED" || tg_login_is_over() ? next::old_code : how);
    }

    // A request on a connection of its own. False when that couldn't be asked, or not be read.
    template <class builder, class reader>
    bool ask(const builder& build, std::string_view what, const reader& read) const
    {
        // The context belongs to this one call, and the scope end closes it on every way out, also
        // when the answer can't be read.
        tg_mtproto_auth_context context;
        const tg_at_scope_end close([&context] { tg_mtproto_close_auth_context(context); });
        tg_mtproto_request_target on_context = target();
        on_context.context = &context;
        const tg_request<64> request(build);
        tg_mtproto_rpc_result answer;
        // `read` runs only on an answer that came, and what it fills in counts only when this
        // returns true.
        return tg_ask(on_context, request, answer, {quiet, what}) == tg_outcome::answered &&
               read(answer) == tg_mtproto_tl_status::ok;
    }

    // By which names Telegram knows this program.
    bool load_api(tg_api_pair& api)
    {
        // The texts are set here, so callers return next::failure directly; fail() would write its
        // own over them.
        if (!tg_mtproto_api_credentials(session.files.api, api, quiet)) {
            login.error = "Get an api_id and api_hash at my.telegram.org";
            tg_format(login.hint, "Write them, one a line, to %s",
                      tg_gui_shown_path(tg_file_whole_path(session.files.api)));
            return false;
        }
        // Besides serving target(), a filled api_id is what has_begun() goes by: it is empty until
        // a step got this far.
        login.api_id = api.id;
        return true;
    }

    tg_session& session;
    tg_session_login& login;
    const tg_mtproto_quiet_stream quiet;

private:
    static constexpr std::uint32_t seconds = 45;
    // Not read anywhere in the class; it is a member so that it lasts as long as the exchange.
    const tg_net_patience patience_;
};

bool can_go_on(const tg_session& session)
{
    return session.login && !session.login->turn.is_taken();
}
// A step that goes on with what an earlier one began.
bool has_begun(const tg_session& session)
{
    return can_go_on(session) && !session.login->api_id.empty();
}
// The phone number is stored before the code is asked for, so this says that one was typed, not
// that a code was sent.
bool has_number(const tg_session& session)
{
    return has_begun(session) && !session.login->phone.empty();
}

// Values that the answer left out are logged as 0.
void log_sent_code()
{
    const tg_sent_code& sent = tg_mtproto_last_sent_code;
    tg_gui_log("login: sent code type 0x%08lx, %lu digits, next 0x%08lx, wait %lu s", sent.type,
               sent.length.value_or(0), sent.next_type.value_or(0), sent.timeout.value_or(0));
}

// --- with the password ---

// Nothing when that can't be asked.
std::optional<bool> has_password(const login_exchange& exchange)
{
    tg_password_params account;
    const bool is_told = exchange.ask(tg_mtproto_build_account_get_password, "mtproto account.getPassword",
                                      [&account](const tg_mtproto_rpc_result& answer) {
                                          return tg_mtproto_parse_account_password_summary(answer, account);
                                      });
    // False and nothing must stay apart: false is the server's word that there is no password,
    // nothing means that no readable answer came.
    return is_told ? std::optional(account.has_password) : std::nullopt;
}

// --- with a QR code ---

result look_for_scan(login_exchange& exchange, const tg_api_pair& api, tg_login_token& token)
{
    // The saved key is used again only if this login has shown a code with it and the file is
    // still there. In all other cases a new key is made.
    const bool has_key = exchange.login.has_shown_code && tg_file_is_readable(tg_login_key_file);
    const result scan = tg_mtproto_auth_qr_step(
        exchange.target(), api.hash, has_key ? tg_login_key::saved : tg_login_key::made_new, {}, token, exchange.quiet);
    // With this key there will be no other answer.
    if (scan == result::failed && !tg_login_failure_passes())
        exchange.login.has_shown_code = false;
    if (scan != result::import_token)
        return scan;
    tg_gui_log("login: qr scanned, the account lives elsewhere");
    if (!exchange.move_to(token.dc))
        return result::failed;
    // The key was the last data centre's. If this one doesn't answer, another code is shown, with a new key.
    exchange.login.has_shown_code = false;
    // target() now points at the new data centre, and the token from the first answer is handed
    // over there. Only one move is made in a step: a second import_token ends in the caller's
    // default case as a failure.
    return tg_mtproto_auth_qr_step(exchange.target(), api.hash, tg_login_key::made_new, token.token, token,
                                   exchange.quiet);
}

// --- at the end ---

void leave_pages(tg_gui_state& state)
{
    // Text and caret go together, as a caret left behind would lie past the end of the empty text.
    state.composer.text.clear();
    state.composer.caret = 0;
    state.login.hint.clear();
    state.login.masked = false;
    state.mode = tg_gui_mode::chat;
}

}  // namespace

// Replaces any login under way. On false the login still exists, and holds the error and hint to
// show.
bool tg_gui_session_login_begin(tg_session& session)
{
    // Has to be read before the reset, since it asks the old login whether it was waiting for
    // another copy of the program.
    const bool has_waited = session.login && session.login->turn.is_taken();
    session.login.reset();
    tg_session_login& login = session.login.emplace();
    if (login.turn.is_taken()) {
        login.error = "Another Sorvane is logging in here";
        login.hint = "Go on there, or end it first";
    } else if (!tg_login_can_be_saved(session.files.auth) || !tg_login_can_be_saved(tg_login_key_file)) {
        // Both files are tested before any code is asked for, so that a login doesn't succeed only
        // to be lost. There is no login_exchange yet, so the steps of its refuse() are done by
        // hand.
        tg_mtproto_query_fail = tg_login_not_saved;
        const tg_login_failure failure = tg_mtproto_login_failure_text();
        login.error = failure.text;
        login.hint = failure.hint;
    }
    // True when the other copy has given up its turn and the saved login has not ended. Activation
    // then opens that login instead of putting a new key in its place.
    login.is_found = has_waited && login.error.empty() && !tg_login_end_of(session.files.auth);
    return login.error.empty();
}

// --- with the phone number ---

tg_login_next tg_gui_session_login_send_code(tg_session& session, std::string_view phone)
{
    if (!can_go_on(session))
        return next::failure;
    login_exchange exchange(session, "login: send_code start");
    tg_session_login& login = exchange.login;
    // `phone` must not point into login.phone, which is emptied before the loop reads. Only digits
    // are kept: "+39 333-12" becomes "3933312". Without any, the number stays empty and
    // has_number() holds back the steps that need it.
    login.phone.clear();
    for (const char letter : phone)
        if (letter >= '0' && letter <= '9')
            login.phone.append({&letter, 1});
    if (login.phone.empty()) {
        login.error = tg_str(493, "Type your phone number");
        login.hint = tg_str(1774, "With the country code, e.g. +39 3331234567");
        return next::failure;
    }
    tg_api_pair api;
    if (!exchange.load_api(api))
        return next::failure;
    // A lambda, so that the second call works out its target again after the move.
    const auto send = [&] {
        return tg_mtproto_auth_send_code(exchange.target(), api.hash, login.phone, code_hash_file, exchange.quiet);
    };
    result sent = send();
    // Tried once more at most. If the answer names data centre 4, login.dc becomes 4 and the code
    // is asked for there; if that one is unknown, `sent` stays as it is and ends in the default
    // case.
    if (const std::optional<std::uint32_t> dc = tg_login_moved_to(sent); dc && exchange.move_to(*dc))
        sent = send();
    tg_gui_log("login: send_code done");
    // The key belongs to the number now.
    login.has_shown_code = false;
    switch (sent) {
        case result::done:
            log_sent_code();
            return next::code;
        // This result and the next come without a code, so the page for typing one is passed over.
        case result::computer_known:
            tg_gui_log("login: signed in by a future auth token");
            return next::signed_in;
        case result::password_needed:
            tg_gui_log("login: future auth token, cloud password next");
            return next::password;
        default:
            return exchange.fail();
    }
}

tg_login_next tg_gui_session_login_resend_code(tg_session& session)
{
    if (!has_number(session))
        return next::failure;
    login_exchange exchange(session, "login: resend_code start");
    // Goes to the data centre that sending the code settled on; a move is not followed here.
    const bool is_sent = tg_mtproto_auth_resend_code(exchange.target(), exchange.login.phone, code_hash_file,
                                                     exchange.quiet) == result::done;
    tg_gui_log(is_sent ? "login: resend_code done" : "login: resend_code FAIL");
    // Logged after a failure too, when the global may still describe the code before.
    log_sent_code();
    return is_sent ? next::code : exchange.fail_behind_number(next::failure);
}

// An empty code returns before the exchange is made, so the error and hint on the page stay.
tg_login_next tg_gui_session_login_sign_in(tg_session& session, std::string_view code)
{
    if (!has_number(session) || code.empty())
        return next::failure;
    login_exchange exchange(session, "login: sign_in start");
    const result signed_in =
        tg_mtproto_auth_sign_in(exchange.target(), exchange.login.phone, code_hash_file, code, exchange.quiet);
    tg_gui_log("login: sign_in done");
    if (signed_in == result::done)
        return next::signed_in;
    // Not a failure: the code was accepted and the account asks for its password as well, so no
    // error is set.
    if (signed_in == result::password_needed)
        return next::password;
    return exchange.fail_behind_number(signed_in == result::wrong_code ? next::wrong_code : next::failure);
}

// The stored digits with a plus in front, "3933312" as "+3933312"; empty without a login or a
// number.
tg_plain_text<66> tg_gui_session_login_phone(const tg_session& session)
{
    tg_plain_text<66> phone;
    if (session.login && !session.login->phone.empty())
        tg_format(phone, "+%s", session.login->phone);
    return phone;
}

// --- with a QR code ---

tg_login_next tg_gui_session_login_qr_step(tg_session& session)
{
    // Meant to be called repeatedly. The first call makes a key and returns a link; later ones ask
    // again with that key until the scan signs in, needs a password or fails.
    if (!can_go_on(session))
        return next::failure;
    login_exchange exchange(session, session.login->has_shown_code ? "login: qr ask" : "login: qr start");
    tg_session_login& login = exchange.login;
    tg_api_pair api;
    if (!exchange.load_api(api))
        return next::failure;
    tg_login_token token;
    switch (look_for_scan(exchange, api, token)) {
        case result::show_token:
            // Makes the next call keep the key that this code was shown for. A new key would have
            // nothing to do with a scan of it.
            login.has_shown_code = true;
            login.qr_link = tg_mtproto_login_token_url(token.token);
            return next::link;
        case result::done:
            tg_gui_log("login: qr signed in");
            return next::signed_in;
        case result::password_needed:
            tg_gui_log("login: qr scanned, cloud password next");
            return next::password;
        default:
            return exchange.fail();
    }
}

// --- with the password ---

tg_login_next tg_gui_session_login_check_password(tg_session& session, std::string_view password)
{
    if (!has_begun(session))
        return next::failure;
    login_exchange exchange(session, "login: check_password start");
    // Asked before the password is looked at. True goes on; false, or nothing because the key is
    // unknown, sends the user back with next::old_code; nothing for another reason is a failure.
    const std::optional<bool> is_needed = has_password(exchange);
    // That the key is unknown was asked twice.
    if (!is_needed && tg_mtproto_query_fail != tg_mtproto_unknown_key_error)
        return exchange.fail_behind_number();
    // It was taken away on another device, and the code that came before it lets nobody in.
    if (!is_needed.value_or(false))
        return exchange.refuse("AUTH_RESTART", next::old_code);
    // An empty password gets this far to learn whether one is needed at all, but is never sent to
    // be checked.
    if (password.empty())
        return exchange.refuse("PASSWORD_HASH_INVALID", next::wrong_password);
    const result checked = tg_mtproto_auth_check_password_text(exchange.target(), password, exchange.quiet);
    tg_gui_log("login: check_password done");
    if (checked == result::done)
        return next::signed_in;
    return exchange.fail_behind_number(checked == result::wrong_password ? next::wrong_password : next::failure);
}

// The pattern is cleared first, so it is empty on every result but next::code.
tg_login_next tg_gui_session_login_recovery_request(tg_session& session, tg_display_text<128>& address_pattern)
{
    address_pattern.clear();
    if (!has_begun(session))
        return next::failure;
    login_exchange exchange(session, "login: recovery code asked");
    tg_utf8_text<128> pattern;
    if (tg_mtproto_auth_recovery_request(exchange.target(), pattern, exchange.quiet) == result::done) {
        tg_gui_driver_line_from_utf8(address_pattern, pattern);
        return next::code;
    }
    if (tg_mtproto_query_fail != "PASSWORD_RECOVERY_NA")
        return exchange.fail_behind_number();
    // Doesn't go through fail(), so error and hint stay empty and the page has only the result to
    // go by.
    tg_gui_log("login: no recovery email");
    return next::no_recovery_mail;
}

tg_login_next tg_gui_session_login_recover(tg_session& session, std::string_view code)
{
    if (!has_begun(session))
        return next::failure;
    login_exchange exchange(session, "login: recovery code sent back");
    // The exchange already exists, so even an empty code has cleared the last error and hint.
    if (code.empty())
        return next::failure;
    switch (tg_mtproto_auth_recovery_finish(exchange.target(), code, exchange.quiet)) {
        case result::done:
            tg_gui_log("login: signed in with the recovery code");
            return next::signed_in;
        case result::wrong_code:
            // No error text is set for a wrong recovery code; the result alone tells of it.
            return next::wrong_code;
        default:
            return exchange.fail_behind_number();
    }
}

// --- at the end ---

tg_login_activated tg_gui_session_login_activate(tg_session& session, tg_display_text<96>& reason)
{
    reason.clear();
    const bool is_found = session.login && session.login->is_found;
    // A login that another copy saved is already in its place, so neither the turn nor the move
    // matters then. Otherwise the key file has to take the place of the saved login first.
    if (!is_found && (!can_go_on(session) || !tg_login_take_place(session.files.auth, session.files.peer_cache))) {
        tg_gui_log("login: the key could not become the saved login");
        tg_format(reason, tg_str(2315, "Signed in, but %s could not be written: rename %s to it.\n"),
                  session.files.auth, tg_login_key_file);
        // The message ends with a line break, but `reason` is to be a single line. The login is
        // kept on this way out.
        reason.replace_if(tg_is_tab_or_line_end, ' ');
        return tg_login_activated::not_saved;
    }
    // From here on the login is gone, also when opening fails. The own id is zeroed before
    // opening, as it may be that of another account.
    session.login.reset();
    session.own_id = 0;
    if (const tg_session_open_error error = tg_gui_session_open(session); !error.empty()) {
        tg_gui_driver_text_from_utf8(reason, error);
        return tg_login_activated::not_opened;
    }
    // Without a state there are no pages to leave, and the session is opened all the same.
    if (tg_gui_state* const state = session.state())
        leave_pages(*state);
    tg_gui_session_show_first_chat(session);
    return tg_login_activated::done;
}
