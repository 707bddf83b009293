#include "tg_mtproto_saved_query.hpp"

#include <algorithm>
#include <array>
#include <optional>

#include "tg_log.hpp"
#include "tg_mtproto_gzip.hpp"
#include "tg_mtproto_receive.hpp"
#include "tg_mtproto_wrapper.hpp"
#include "tg_scan.hpp"

tg_plain_text<96> tg_gui_closed_auth_file;
tg_plain_text<32> tg_gui_closed_reason;

namespace {

// Of the login in the watched file, as it was when the program began to use it; 0 when there was none.
std::uint64_t used_key = 0;
// Whether it wasn't there when somebody looked last, and at the last tick.
enum class absence { none, noticed, lasts_a_tick } login_is_absent = absence::none;

std::uint64_t key_in(const char* auth_file)
{
    tg_mtproto_session saved;
    tg_mtproto_auth_key key;
    const tg_mtproto_session_status status = tg_mtproto_session_load_authorization(auth_file, saved, key);
    return status == tg_mtproto_session_status::ok ? tg_mtproto_auth_key_id(key) : 0;
}

// Opens the connection and wraps the request. Empty when either fails.
tg_bytes_in prepare(const tg_mtproto_request_target& target, tg_bytes_in request, const tg_mtproto_report& report)
{
    // What kept an earlier request from its answer is no reason for this one.
    tg_mtproto_query_fail.clear();
    const std::optional<std::uint32_t> api_id = tg_parse_decimal_ulong(target.api_id);
    if (!api_id || request.empty()) {
        report.line("invalid-arguments");
        return {};
    }
    tg_mtproto_close_when_ended(*target.context, report);
    // The next connection would be that of whoever is in the file now.
    if (!target.context->connected && tg_gui_closed_auth_file == target.auth_file && !tg_mtproto_keeps_login()) {
        tg_mtproto_query_fail = tg_gui_closed_reason;
        report.line("login-removed");
        return {};
    }
    if (tg_mtproto_ensure_saved_auth_context(target, report) != tg_mtproto_open_status::open)
        return {};
    const tg_bytes_in wrapped = tg_mtproto_wrap_request(*api_id, request, tg_mtproto_updates_on(*target.context));
    if (wrapped.empty())
        report.line("init-connection-build-failed");
    return wrapped;
}

bool save(const tg_mtproto_request_target& target, const tg_mtproto_report& report)
{
    const tg_mtproto_session_status saved =
        tg_mtproto_session_update_authorization(target.auth_file, target.context->session, target.context->auth_key);
    if (saved != tg_mtproto_session_status::ok)
        report.line("auth-file-save-failed (%s)", tg_mtproto_session_status_name(saved));
    return saved == tg_mtproto_session_status::ok;
}

// One try, with the connection that it needs.
struct exchange {
    tg_outcome outcome = tg_outcome::failed;
    bool has_new_salt = false;
};
exchange try_once(const tg_mtproto_request_target& target, tg_bytes_in request, tg_mtproto_rpc_result& answer,
                  const tg_mtproto_report& report, std::uint32_t packet_limit)
{
    tg_mtproto_auth_context& context = *target.context;
    const tg_bytes_in wrapped = prepare(target, request, report);
    if (wrapped.empty())
        return {};
    const std::uint64_t salt = context.session.server_salt;
    const tg_outcome outcome =
        tg_mtproto_send_encrypted_query_limited(context, wrapped, answer, report, packet_limit, target.idle_limit);
    if (outcome != tg_outcome::answered)
        tg_mtproto_close_auth_context(context);
    return {outcome, context.session.server_salt != salt};
}

// Five bytes of anybody on the line say that the key is unknown. The service says so again.
exchange ask(const tg_mtproto_request_target& target, tg_bytes_in request, tg_mtproto_rpc_result& answer,
             const tg_mtproto_report& report, std::uint32_t packet_limit)
{
    const exchange first = try_once(target, request, answer, report, packet_limit);
    return target.context->transport_error == tg_mtproto_unknown_key
               ? try_once(target, request, answer, report, packet_limit)
               : first;
}

// --- the end of a login ---

bool is_watched_login(const tg_mtproto_request_target& target)
{
    return !target.only_files && tg_gui_closed_auth_file == target.auth_file;
}

void end_login()
{
    if (!tg_gui_closed_reason.empty())
        return;
    tg_gui_closed_reason = tg_mtproto_login_removed;
    tg_gui_log("session: another program has changed the login");
}

// The error after which the login can't be used any more; empty for any other answer.
tg_plain_text<32> last_words(const tg_mtproto_rpc_result& answer)
{
    const std::optional<tg_mtproto_rpc_error> error = tg_mtproto_parse_rpc_error(answer);
    const bool is_end =
        error && (tg_mtproto_rpc_error_ends_session(error->text) || error->text == tg_mtproto_unknown_key_error);
    return tg_plain_text<32>(is_end ? error->text.view() : std::string_view());
}

void note_last_words(const tg_mtproto_request_target& target, const tg_mtproto_rpc_result& answer)
{
    if (!is_watched_login(target))
        return;
    tg_gui_closed_reason = last_words(answer);
    if (!tg_gui_closed_reason.empty())
        tg_gui_log("session: closed by Telegram (%s)", tg_gui_closed_reason);
}

bool is_unwanted(const tg_mtproto_request_target& target, const tg_mtproto_rpc_result& answer)
{
    return target.only_files && (target.context->transport_error != 0 || !last_words(answer).empty());
}

}  // namespace

void tg_mtproto_use_login(const char* auth_file)
{
    const std::string_view path = auth_file;
    tg_gui_closed_reason.clear();
    tg_gui_closed_auth_file = path.size() <= tg_gui_closed_auth_file.capacity() ? path : "";
    used_key = tg_gui_closed_auth_file.empty() ? 0 : key_in(auth_file);
    login_is_absent = absence::none;
}

tg_login_in_file tg_mtproto_login_in_file()
{
    const std::uint64_t key = used_key != 0 ? key_in(tg_gui_closed_auth_file.c_str()) : 0;
    return key == 0 ? tg_login_in_file::none : key == used_key ? tg_login_in_file::own : tg_login_in_file::anothers;
}

bool tg_mtproto_keeps_login()
{
    const tg_login_in_file found = used_key == 0 ? tg_login_in_file::own : tg_mtproto_login_in_file();
    if (found == tg_login_in_file::anothers)
        end_login();
    if (found == tg_login_in_file::own)
        login_is_absent = absence::none;
    else if (login_is_absent == absence::none)
        login_is_absent = absence::noticed;
    return found == tg_login_in_file::own;
}

bool tg_mtproto_still_keeps_login()
{
    const bool was_absent = login_is_absent == absence::lasts_a_tick;
    if (tg_mtproto_keeps_login())
        return true;
    if (was_absent)
        end_login();
    login_is_absent = absence::lasts_a_tick;
    return false;
}

void tg_mtproto_close_when_ended(tg_mtproto_auth_context& context, const tg_mtproto_report& report)
{
    constexpr int most_messages = 200;
    tg_net_reason reason;
    for (int i = 0; i < most_messages && context.connected; ++i) {
        if (tg_net_poll_readable(context.connection, reason) == tg_net_readable::no)
            return;
        using kind = tg_mtproto_arrival::kind;
        const kind what =
            tg_net_has_ended(context.connection) ? kind::broken : tg_mtproto_receive_message(context).what;
        if (what == kind::message) {
            tg_mtproto_unpack_message();
            (void)tg_mtproto_accept_message(context, report);
        } else if (what != kind::foreign)
            tg_mtproto_close_auth_context(context);
    }
}

tg_outcome tg_mtproto_send_saved_query_on_context(const tg_mtproto_request_target& target, tg_bytes_in request,
                                                  tg_mtproto_rpc_result& answer, const tg_mtproto_report& report,
                                                  std::uint32_t packet_limit)
{
    const auto may_ask = [] {
        return tg_gui_closed_reason.empty() && (login_is_absent == absence::none || tg_mtproto_keeps_login());
    };
    if (is_watched_login(target) && !may_ask()) {
        tg_mtproto_query_fail = tg_gui_closed_reason;
        return tg_outcome::failed;
    }
    const exchange done = ask(target, request, answer, report, packet_limit);
    if (is_unwanted(target, answer)) {
        tg_gui_log("file-ctx: the address for files doesn't take the login");
        target.context->is_unwanted = true;
        tg_mtproto_close_auth_context(*target.context);
        return tg_outcome::no_answer;
    }
    if (done.outcome != tg_outcome::answered)
        return done.outcome;
    note_last_words(target, answer);
    // The answer counts also when the new salt can't be saved: the next start learns it again.
    if (done.has_new_salt)
        save(target, report);
    return tg_outcome::answered;
}

tg_outcome tg_mtproto_send_saved_query_limited(const tg_mtproto_request_target& target, tg_bytes_in request,
                                               tg_mtproto_rpc_result& answer, const tg_mtproto_report& report,
                                               std::uint32_t packet_limit)
{
    tg_mtproto_auth_context context;
    tg_mtproto_request_target own = target;
    own.context = &context;
    const tg_outcome outcome = ask(own, request, answer, report, packet_limit).outcome;
    tg_mtproto_close_auth_context(context);
    if (outcome == tg_outcome::answered) {
        note_last_words(own, answer);
        save(own, report);
    }
    return outcome;
}

bool tg_mtproto_open_answer(tg_mtproto_rpc_result& answer, const tg_mtproto_report& report)
{
    if (!tg_mtproto_unpack_gzip_result(answer, report))
        return false;
    if (!answer.is_error())
        return true;
    if (!tg_mtproto_print_rpc_error(answer, report))
        report.line("rpc-error-parse-failed");
    return false;
}

bool tg_mtproto_print_rpc_error(const tg_mtproto_rpc_result& answer, const tg_mtproto_report& report)
{
    struct known_error {
        std::string_view text;
        std::string_view line;  // none for what the login goes on to ask for
    };
    static constexpr std::array known_errors{
        known_error{"SESSION_PASSWORD_NEEDED", ""},
        known_error{"PHONE_PASSWORD_PROTECTED", ""},
        known_error{"PASSWORD_HASH_INVALID", "password-invalid"},
        known_error{"SRP_ID_INVALID", "srp-id-invalid"},
        known_error{"PASSWORD_MISSING", "password-missing"},
        known_error{"AUTH_KEY_UNREGISTERED", "auth-key-unregistered"},
        known_error{tg_mtproto_unknown_key_error, "auth-key-unknown"},
        known_error{"PEER_FLOOD", "telegram-refused-send (PEER_FLOOD)"},
    };
    const std::optional<tg_mtproto_rpc_error> error = tg_mtproto_parse_rpc_error(answer);
    if (!error)
        return false;
    tg_mtproto_query_fail = error->text;
    const auto* const known = std::find_if(known_errors.begin(), known_errors.end(),
                                           [&](const known_error& each) { return error->text == each.text; });
    if (known == known_errors.end())
        report.line("rpc-error %ld %s", error->code, error->text);
    else if (!known->line.empty())
        report.line(known->line);
    return true;
}
