/*
 * Leads the user through a login on the console. Each step asks for something, calls one of the
 * exchanges and returns the step that follows, until `end` leaves an exit status behind. The QR
 * code comes first, and the phone number takes over when the user prefers it or no scan leads to a
 * login. The steps share the target, the phone number and the output; the reason of a failure lies
 * in the global `tg_mtproto_query_fail` and has to be used before the next request. After a code
 * or a password the login is confirmed by asking for its status.
 */
#include "tg_login_wizard.hpp"

#include <array>
#include <optional>
#include <string>

#include "tg_api_credentials.hpp"
#include "tg_console_ui.hpp"
#include "tg_display.hpp"
#include "tg_guard.hpp"
#include "tg_login_commands.hpp"
#include "tg_login_exchanges.hpp"
#include "tg_login_messages.hpp"
#include "tg_login_turn.hpp"
#include "tg_lone_return.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_platform.hpp"

// Its functions may be null. Without `show` the wizard goes on to the phone number, and without
// `close` nothing is done at the end of the scan.
tg_login_qr_view tg_mtproto_login_qr_view;

namespace {

using result = tg_login_result;

// The number of `tg_login_result::failed`, for the steps that end with a status and have no result
// at hand.
constexpr int failed = 2;

// Ctrl-C is looked for, and no longer ends the program. One that has come stays ours: given back,
// it would end the program in the middle of its next line.
class own_break {
public:
    own_break() { tg_platform_break_own(); }
    own_break(const own_break&) = delete;
    own_break& operator=(const own_break&) = delete;
    ~own_break()
    {
        if (!tg_platform_break_pending())
            tg_platform_break_return();
    }
};

// An aggregate whose first four members are filled by position at the end of the file, so their
// order has to stay.
struct wizard {
    // What comes next.
    enum class step { number, code, password, check, end };

    const char* const api_file;
    const char* const code_hash_file;
    std::FILE* const out;
    // The account's data centre, as far as it is known.
    tg_mtproto_request_target target;

    tg_plain_text<32> api_id{};
    // Digits alone. Kept for the whole login, because signing in and sending the code again need
    // the number that the code was sent to.
    tg_secret_text<64> phone{};
    int status = 0;  // at the end

    int run()
    {
        tg_print(out, "Sorvane\n%s\n\n",
                 tg_console_ui_text(tg_str(1433, "A Telegram API client, part of the Telegram ecosystem")));
        if (!tg_mtproto_load_api_id_file(api_file, api_id, out))
            return failed;
        // The target is made with an empty id, so this has to happen before the first request.
        target.api_id = api_id;
        // Both places are tried before the user is asked for anything. The reason is set by hand,
        // since no request has failed yet and the message is chosen by it.
        if (!tg_login_can_be_saved(target.auth_file) || !tg_login_can_be_saved(code_hash_file)) {
            tg_mtproto_query_fail = tg_login_not_saved;
            tg_mtproto_print_login_failure(out);
            return failed;
        }
        step next = begin();
        // Whatever isn't named here falls to `check`, so a new step needs a branch of its own.
        while (next != step::end)
            next = next == step::number     ? ask_number()
                   : next == step::code     ? ask_code()
                   : next == step::password ? ask_password()
                                            : check();
        return status;
    }

    step begin()
    {
        say({2078, "Connecting to Telegram.\n"});
        constexpr std::uint32_t longest = 20;
        const std::uint32_t seconds = tg_net_connect_timeout_seconds();
        // A timeout from 1 to 20 seconds is kept, anything else becomes 20: 5 stays 5, while 0 and
        // 45 give 20. `patience` lives until the return, which is why `ask_number` is called here
        // and not left to the loop in `run`: the first request for a code then has the same limit.
        const tg_net_patience patience(seconds >= 1 && seconds <= longest ? seconds : longest);
        const step next = show_qr_codes();
        return next == step::number ? ask_number() : next;
    }

    // --- with a QR code ---

    step show_qr_codes()
    {
        say({2070, "Getting a QR code from Telegram.\n"});
        tg_api_pair api;
        if (!tg_mtproto_api_credentials(api_file, api, out))
            return end(failed);
        // Objects go in reverse order, so the view with the code is closed before Ctrl-C is given
        // back. Both happen after `after_scan`, which still has to see whether a break is pending.
        const own_break ctrl_c;
        const tg_at_scope_end close([] {
            if (tg_mtproto_login_qr_view.close != nullptr)
                tg_mtproto_login_qr_view.close();
        });

        // Each wait takes up to 5 seconds, and 120 of them make the ten minutes of the message.
        // The time for the requests comes on top.
        constexpr int most_waits = 120;
        tg_login_token token;
        // The token that is on the screen, empty before the first one.
        decltype(token.token) shown;
        // The first look makes the key and the later ones go on with the saved one, so that the
        // scan lets in the same key that asks for it.
        result scan = tg_mtproto_auth_qr_step(target, api.hash, tg_login_key::made_new, {}, token, out);
        end_line();
        for (int waits = 0; scan == result::show_token && !tg_platform_break_pending(); ++waits) {
            // Drawn when the service has handed out another token. The same one again leaves the
            // picture alone.
            if (!(shown == tg_bytes_in(token.token)) && !show(token)) {
                say({2071, "The QR code cannot be shown here.\n"});
                return step::number;
            }
            // True in the first round alone, so the instructions aren't repeated with each new
            // code.
            if (shown.empty())
                say({2072,
                     "Scan the QR code with Telegram on your phone: Settings > Devices > Link Desktop Device.\n"
                     "It is renewed every 30 seconds. Type P and press Return to use your phone number instead.\n"});
            shown = token.token;
            if (waits == most_waits) {
                say({2073, "No scan in ten minutes.\n"});
                return step::number;
            }
            if (wants_phone_number())
                return step::number;
            // After Ctrl-C no further request is made: `scan` stays `show_token`, and the loop's
            // own condition ends it.
            if (!tg_platform_break_pending())
                scan = look_for_scan(api, token);
        }
        return after_scan(scan);
    }

    bool show(const tg_login_token& token) const
    {
        // The symbol has to be complete, and the function there, before it is called; `&&` keeps
        // that order. The caller treats each of the three failures alike and turns to the phone
        // number.
        tg_qr_symbol symbol;
        return tg_qr_encode(tg_bytes_of(tg_mtproto_login_token_url(token.token)), symbol) == tg_qr_status::ok &&
               tg_mtproto_login_qr_view.show != nullptr && tg_mtproto_login_qr_view.show(symbol);
    }

    // Waits for a moment. Who has nothing more to type can't go on without it either.
    bool wants_phone_number() const
    {
        // Also the pause between two looks at the scan. A line that doesn't begin with P merely
        // makes the next look come sooner.
        constexpr std::uint32_t seconds = 5;
        if (!tg_platform_stdin_readable(seconds) || tg_platform_break_pending())
            return false;
        tg_secret_text<16> line;
        return !read_line(line, "mtproto qr login") || line.view().starts_with('p') || line.view().starts_with('P');
    }

    result look_for_scan(const tg_api_pair& api, tg_login_token& token)
    {
        // Looks are repeated every few seconds and would fill the console. The import below writes
        // to `out` again, as it happens after a real scan.
        const tg_mtproto_quiet_stream quiet(out);
        const result scan = tg_mtproto_auth_qr_step(target, api.hash, tg_login_key::saved, {}, token, quiet);
        if (scan != result::import_token)
            return scan;
        // Changes the target for the rest of the login: the password and the last check go to the
        // account's data centre too.
        if (!target.aim_at(token.dc))
            return result::failed;
        say({2074, "Scanned. Your account lives on Telegram DC %s.\n"}, target.dc_id);
        // A key belongs to one data centre, so a new one is made for the other. The scanned token
        // is handed in there, and the same variable receives the answer.
        const result import =
            tg_mtproto_auth_qr_step(target, api.hash, tg_login_key::made_new, token.token, token, out);
        end_line();
        return import;
    }

    step after_scan(result scan)
    {
        // Comes before the look for Ctrl-C: a login that has succeeded counts, even if the user
        // pressed it meanwhile.
        if (scan == result::done) {
            say({2076, "Signed in with the QR code.\n"});
            return end(0);
        }
        if (tg_platform_break_pending())
            return give_up(result::failed);
        if (scan == result::password_needed) {
            say({2077, "Scanned.\n"});
            return step::password;
        }
        if (scan == result::failed) {
            // With the phone number a login couldn't be saved either, so this failure ends the
            // wizard. After the others the number is still worth a try.
            if (tg_mtproto_query_fail == tg_login_not_saved)
                return give_up(scan);
            tg_mtproto_print_login_failure(out);
        }
        return step::number;
    }

    // --- with the phone number ---

    step ask_number()
    {
        say({2079, "\nYou need a Telegram account to sign in here.\n%s.\n"},
            tg_console_ui_text(tg_str(1434, "No account yet? Create one in the official Telegram app")));
        // Three tries. The request to type again stands in the loop's last part, so it comes
        // between two tries and not before the first.
        for (int tries = 3;; say({2084, "Type the number again (empty input aborts).\n"})) {
            if (!read_number())
                return end(failed);
            const result sent = send_code_to_number();
            if (const std::optional<step> next = after_sending(sent))
                return *next;
            // `give_up` tells the reason itself, so after the third failure it isn't printed here
            // as well.
            if (--tries == 0 || tg_platform_break_pending() || tg_mtproto_query_fail == tg_login_not_saved)
                return give_up(sent);
            tg_mtproto_print_login_failure(out);
        }
    }

    // As people write it: "+39 333-1234567".
    bool read_number()
    {
        tg_secret_text<64> line;
        if (!ask({2080, "Phone number: "}, line))
            return false;
        phone.clear();
        // Leaves the digits and drops the rest: "+39 333-1234567" becomes 393331234567. A line
        // without any digit counts as empty and ends the login.
        for (const char letter : line.view())
            if (letter >= '0' && letter <= '9')
                phone.append({&letter, 1});
        if (phone.empty())
            tell("input-empty");
        return !phone.empty();
    }

    result send_code_to_number()
    {
        say({2081, "Using phone number %s.\n"}, phone);
        const result sent = announce_and_send();
        // A result of 42 means data centre 2, and the results up to 9 give nothing here. The move
        // is followed once. If the second request is sent elsewhere again, its result goes back to
        // `ask_number` as a failed try.
        const std::optional<std::uint32_t> dc = tg_login_moved_to(sent);
        if (!dc || !target.aim_at(*dc))
            return sent;
        say({2083, "Using Telegram DC %s.\n"}, target.dc_id);
        return announce_and_send();
    }

    result announce_and_send()
    {
        say({2082, "Sending login code request.\n"});
        return send_code();
    }

    result send_code()
    {
        // Read anew for each request, so the wizard doesn't hold the hash while it waits for the
        // user.
        tg_api_pair api;
        if (!tg_mtproto_api_credentials(api_file, api, out))
            return result::failed;
        return tg_mtproto_auth_send_code(target, api.hash, phone, code_hash_file, out);
    }

    // Nothing when no code was sent.
    static std::optional<step> after_sending(result sent)
    {
        switch (sent) {
            case result::done:
                return step::code;
            case result::password_needed:
                return step::password;
            // Already signed in, so there is no code to ask for.
            case result::computer_known:
                return step::check;
            default:
                return std::nullopt;
        }
    }

    // --- with the code ---

    step ask_code()
    {
        say({2085, "\nTelegram login code received.\n"});
        for (;;) {
            // Found out again in each round, since sending the code another way may change what
            // the next way is.
            const std::string route = tg_console_ui_text(tg_mtproto_sent_code_next_route(tg_mtproto_last_sent_code));
            say({2086, "Type the Telegram code and press Return.\n"});
            if (!route.empty())
                say({2087, "No code? Type S and press Return to get it %s.\n"}, route);
            tg_secret_text<64> code;
            if (!ask({2088, "Telegram code (empty to abort): "}, code))
                return end(failed);
            if (code.empty())
                return abort();
            // Whatever becomes of sending again, the question is repeated. A code ends the loop as
            // soon as `try_code` names a step.
            if (code == "S" || code == "s")
                send_again(route);
            else if (const std::optional<step> next = try_code(code))
                return *next;
        }
    }

    void send_again(std::string_view route)
    {
        // The time left is looked at here, so a request that comes too early isn't sent at all and
        // the user learns how long to wait.
        if (route.empty()) {
            say({2089, "Telegram offered no other way to send this code.\n"});
        } else if (const std::uint32_t wait = tg_mtproto_sent_code_resend_wait(); wait > 0) {
            say({2090, "Telegram allows that in %lu seconds: type S again then.\n"}, wait);
        } else {
            say({2091, "Asking Telegram to send the code %s.\n"}, route);
            // It tells by itself how that went.
            (void)tg_mtproto_auth_resend_code(target, phone, code_hash_file, out);
        }
    }

    // Nothing when the user may try again.
    std::optional<step> try_code(std::string_view code)
    {
        say({2092, "Checking Telegram code.\n"});
        const result checked = tg_mtproto_auth_sign_in(target, phone, code_hash_file, code, out);
        if (checked == result::done)
            return step::check;
        if (checked == result::password_needed)
            return step::password;
        if (checked != result::wrong_code)
            return fail(checked);
        // After a wrong code the same prompt comes again. An expired one can't be put right by
        // typing, so a new code is requested at once.
        if (tg_mtproto_query_fail != "PHONE_CODE_EXPIRED") {
            say({2094, "That code was not accepted. Check the latest Telegram message and try again.\n"});
            return std::nullopt;
        }
        say({2093, "That code has expired. Asking Telegram for a new one.\n"});
        // A code that was sent leads to `step::code`, which begins `ask_code` afresh. If none was
        // sent, `fail` tells the reason that `send_code` has left.
        const std::optional<step> next = after_sending(send_code());
        return next ? next : fail(result::failed);
    }

    // --- with the password ---

    step ask_password()
    {
        say({2095,
             "2FA password required.\n"
             "Checking it derives a key with PBKDF2 (100000 rounds of SHA-512). On a slow 68k, such as a stock 14 MHz "
             "68020, that takes half an hour or more; the dots show it working. Once the key is ready the client asks "
             "Telegram for a fresh challenge, so the wait does not lose the login. Enter the password (empty to "
             "abort).\n"});
        say({2383, "Forgot it? Type /recover for a code by email.\n"});
        for (;;) {
            tg_secret_text<512> password;
            if (!ask({2096, "2FA password, empty to abort: "}, password, echo::off))
                return end(failed);
            end_line();
            if (password.empty())
                return abort();
            // Trimmed for this comparison alone. The password is passed on as it was typed, since
            // blanks may belong to it.
            const std::optional<step> next =
                tg_mtproto_trim_line(password) == "/recover" ? recover() : try_password(password);
            if (next)
                return *next;
        }
    }

    std::optional<step> try_password(std::string_view password)
    {
        const result checked = tg_mtproto_auth_check_password_text(target, password, out);
        if (checked == result::done)
            return step::check;
        // Another password would not help against these failures, so `fail` decides between the
        // number, the end and a new prompt.
        if (checked != result::wrong_password)
            return fail(checked);
        say({2097, "That password was not accepted. Try again (empty to abort).\n"});
        return std::nullopt;
    }

    std::optional<step> recover()
    {
        tg_utf8_text<128> email;
        // Each failure here leads back to the password prompt, because the password can still be
        // typed.
        if (tg_mtproto_auth_recovery_request(target, email, out) != result::done) {
            if (tg_mtproto_query_fail == "PASSWORD_RECOVERY_NA")
                say({2384,
                     "This account has no recovery email: only Telegram's apps can reset the password, after a "
                     "week.\n"});
            else
                say({2385, "Telegram did not send a recovery code. Try again.\n"});
            return std::nullopt;
        }
        // Nothing else belongs into an address, nor onto the console.
        email.replace_if([](char letter) { return letter <= ' ' || letter > '~'; }, '?');
        say({2386, "A code was sent to %s.\n"}, email);
        // What is said at the end may be gone at once: the chat clears the screen.
        say({3020, "With the code the cloud password is removed.\n"});
        for (;;) {
            tg_secret_text<512> code;
            // When the input is closed this goes back to the password as well. The prompt there
            // meets the closed input in turn and ends the wizard.
            if (!ask({2387, "Recovery code, empty to go back: "}, code) || code.empty())
                return std::nullopt;
            const result checked = tg_mtproto_auth_recovery_finish(target, code, out);
            if (checked == result::done) {
                say({2389, "Signed in. Telegram removed the cloud password: set a new one in Telegram's settings.\n"});
                return step::check;
            }
            // For other failures `fail` names a step when the login is over or broken off.
            // Otherwise it gives nothing, and the code is asked for again.
            if (checked == result::wrong_code)
                say({2388, "That code was not accepted, or has expired.\n"});
            else if (const std::optional<step> next = fail(checked))
                return next;
        }
    }

    // --- at the end ---

    step check()
    {
        // Holds the output back, as a success needs one line. It is replayed when the login isn't
        // confirmed.
        const tg_mtproto_quiet_stream quiet(out);
        int checked = tg_mtproto_auth_status(target, quiet);
        // The user is in already: a single lost connection isn't worth typing everything again.
        if (checked != 0 && !tg_platform_break_pending())
            checked = tg_mtproto_auth_status(target, quiet);
        // Only Telegram itself can take back that he is.
        const bool is_in = checked == 0 || !(tg_mtproto_rpc_error_ends_session(tg_mtproto_query_fail) ||
                                             tg_mtproto_query_fail == "SESSION_PASSWORD_NEEDED");
        // If the network fails in both tries the login still counts as complete, because neither
        // of the two refusals above was received. Ctrl-C takes the other way and ends with
        // `Stopped`.
        if (is_in && !tg_platform_break_pending()) {
            say({2098, "Login complete.\n"});
            return end(0);
        }
        quiet.replay(out);
        const std::optional<step> next = fail(result::failed);
        // There is nothing to type again in this step, so where `fail` leaves the choice open the
        // wizard ends.
        return next ? *next : end(failed);
    }

    // Sets the status and returns the step that stops the loop, so a caller can leave with a
    // single `return`.
    step end(int with)
    {
        status = with;
        return step::end;
    }
    step abort()
    {
        tell("aborted");
        return end(failed);
    }
    // Nothing when the user may try the same again.
    std::optional<step> fail(result why)
    {
        // Neither a Ctrl-C nor a file that can't be written gets better by repeating the step.
        // Otherwise the reason is printed, and a login that is over starts again with the number.
        if (tg_platform_break_pending() || tg_mtproto_query_fail == tg_login_not_saved)
            return give_up(why);
        tg_mtproto_print_login_failure(out);
        return tg_login_is_over() ? std::optional(step::number) : std::nullopt;
    }
    step give_up(result why)
    {
        // The user knows why when it was his Ctrl-C.
        if (tg_platform_break_pending())
            say({2075, "Stopped.\n"});
        else
            tg_mtproto_print_login_failure(out);
        // The number of the result becomes the exit status: `refused` ends with 1 and `failed`
        // with 2.
        return end(static_cast<int>(why));
    }

    // --- what they all use ---

    template <class... values>
    void say(const tg_wording& text, const values&... arguments) const
    {
        tg_console_ui_say(out, text, arguments...);
    }
    void end_line() const { tg_print(out, "\n"); }
    void tell(std::string_view line, std::string_view label = "mtproto login wizard") const
    {
        tg_mtproto_report{out, label}.line(line);
    }

    // Whether what the user types appears on the console.
    enum class echo { off, on };

    // False when no line comes any more.
    template <std::size_t room>
    bool ask(const tg_wording& question, tg_secret_text<room>& answer, echo typed = echo::on) const
    {
        say(question);
        // Lives through all the reading that follows. An empty line aborts many of the steps, so
        // it is accepted only when `is_meant` agrees; until then reading goes on without repeating
        // the question.
        tg_lone_return lone_return;
        do
            if (!(typed == echo::on ? read_line(answer) : read_hidden_line(answer)))
                return false;
        while (answer.empty() && !lone_return.is_meant());
        return true;
    }

    // Without the blanks behind it. False when no line comes any more.
    template <std::size_t room>
    bool read_line(tg_secret_text<room>& line, std::string_view label = "mtproto login wizard") const
    {
        constexpr std::uint32_t an_hour = 3600;
        line.clear();
        for (char key = 0; key != '\n';) {
            // When an hour passes without a key the loop simply waits again. Only the end of the
            // input or a finished line leaves it.
            const tg_stdin_result read = tg_platform_stdin_read_char(an_hour, key);
            // Text without a line end still counts when the input closes: `abc` and then the end
            // gives `abc`. With nothing typed, or after Ctrl-C, the end means that no line comes
            // any more.
            const bool is_last_line = !line.empty() && !tg_platform_break_pending();
            if (read == tg_stdin_result::end && !is_last_line) {
                tell("input-closed", label);
                return false;
            }
            if (read == tg_stdin_result::end)
                break;
            if (read == tg_stdin_result::read)
                line.append({&key, 1});
        }
        // The line end was appended like any other character and goes here, with the blanks before
        // it.
        line = tg_mtproto_trim_line(line);
        return true;
    }

    template <std::size_t room>
    bool read_hidden_line(tg_secret_text<room>& line) const
    {
        std::array<char, room> typed;
        // Clears the buffer on both ways out, after `line` has taken its copy.
        const tg_at_scope_end wipe([&] { tg_wipe(typed.data(), typed.size()); });
        if (!tg_platform_stdin_read_hidden_line(typed)) {
            tell("input-closed");
            return false;
        }
        // Taken up to the first zero byte and not trimmed, because blanks may belong to a
        // password.
        line = typed.data();
        return true;
    }
};

}  // namespace

// Returns 0 after a login, otherwise the status that the last step has left. The third member of
// the target, the id, stays empty until `run` has read it from `api_file`.
int tg_mtproto_auth_login_wizard_file(std::string_view host, std::string_view port, std::string_view dc_id,
                                      const char* api_file, const char* auth_file, const char* code_hash_file,
                                      std::FILE* out)
{
    return wizard{api_file, code_hash_file, out, {host, port, {}, auth_file, dc_id}}.run();
}
