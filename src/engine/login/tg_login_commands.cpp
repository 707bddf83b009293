#include "tg_login_commands.hpp"

#include "tg_account_files.hpp"
#include "tg_account_requests.hpp"
#include "tg_api_credentials.hpp"
#include "tg_display.hpp"
#include "tg_file.hpp"
#include "tg_mtproto_message.hpp"
#include "tg_user.hpp"

namespace {

constexpr int done = 0;
constexpr int failed = 2;

constexpr std::uint32_t packet_limit = 32;

// Sends a request on the saved authorization, and makes its answer ready.
bool ask(const tg_mtproto_request_target& target, tg_bytes_in request, tg_mtproto_rpc_result& answer,
         const tg_mtproto_report& report)
{
    return tg_mtproto_send_saved_query_limited(target, request, answer, report, packet_limit) == tg_outcome::answered &&
           tg_mtproto_open_answer(answer, report);
}

bool is_given(const char* path, const tg_mtproto_report& report)
{
    const bool given = path != nullptr && *path != '\0';
    if (!given)
        report.line("invalid-arguments");
    return given;
}

std::string_view without_line_end(std::string_view text)
{
    return text.substr(0, text.find_last_not_of("\r\n") + 1);
}

// --- the files of a login ---

bool is_code_hash(const char* path)
{
    tg_secret_text<160> content;
    return tg_file_read_text(path, content) == tg_file_status::ok &&
           tg_mtproto_trim_line(content).find_first_of("\r\n") == std::string_view::npos;
}

struct local_files {
    const tg_mtproto_report report;

    bool check_api(const char* path) const
    {
        tg_mtproto_check_secret_file_permissions("api-file", path, report.log);
        tg_api_pair pair;
        const bool good = tg_mtproto_api_credentials(path, pair, report.log);
        report.line(good ? "api-file ok" : "api-file invalid");
        return good;
    }

    bool check_auth(const char* path) const
    {
        tg_mtproto_check_secret_file_permissions("auth-file", path, report.log);
        tg_mtproto_session session;
        tg_mtproto_auth_key key;
        const tg_mtproto_session_status loaded = tg_mtproto_session_load_authorization(path, session, key);
        if (loaded != tg_mtproto_session_status::ok) {
            report.line("auth-file invalid (%s)", tg_mtproto_session_status_name(loaded));
            return false;
        }
        report.line("auth-file ok");
        report.line("auth-file dc_id=%lu", session.dc_id);
        return true;
    }

    bool check_password(const char* path) const
    {
        if (path == nullptr) {
            report.line("password-file skipped");
            return true;
        }
        tg_mtproto_check_secret_file_permissions("password-file", path, report.log);
        tg_secret_text<256> password;
        const bool good =
            tg_file_read_text(path, password) == tg_file_status::ok && !without_line_end(password).empty();
        report.line(good ? "password-file ok" : "password-file invalid");
        return good;
    }

    bool check_code_hash(const char* path) const
    {
        if (path == nullptr) {
            report.line("code-hash-file skipped");
            return true;
        }
        tg_mtproto_check_secret_file_permissions("code-hash-file", path, report.log);
        tg_secret_text<256> hash;
        const tg_file_status loaded = tg_file_read_text(path, hash);
        const bool good = loaded == tg_file_status::ok && !tg_mtproto_trim_line(hash).empty();
        if (loaded == tg_file_status::too_large)
            report.line("code-hash-file-too-large");
        else if (loaded != tg_file_status::ok)
            report.line("code-hash-file-load-failed (%s)", tg_file_status_name(loaded));
        else if (!good)
            report.line("code-hash-file-empty");
        report.line(good ? "code-hash-file ok" : "code-hash-file invalid");
        return good;
    }
};

}  // namespace

int tg_mtproto_auth_status(const tg_mtproto_request_target& target, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.status"};
    tg_mtproto_rpc_result answer;
    if (!ask(target, tg_request<64>(tg_mtproto_build_users_get_self), answer, report))
        return failed;
    if (answer.result_constructor == tg_id::auth_authorizationSignUpRequired) {
        report.line("signup-required");
        tg_mtproto_query_fail = "SIGN_UP_REQUIRED";
        return failed;
    }
    tg_user_record self;
    if (answer.result_constructor != tg_id::auth_authorization &&
        tg_mtproto_parse_user_vector_first(answer, self) != tg_mtproto_tl_status::ok) {
        report.line("session-state-unknown constructor 0x%08lx", answer.result_constructor);
        return failed;
    }
    report.line("ok");
    return done;
}

int tg_mtproto_auth_get_password(const tg_mtproto_request_target& target, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto account.getPassword"};
    tg_mtproto_rpc_result answer;
    if (!ask(target, tg_request<16>(tg_mtproto_build_account_get_password), answer, report))
        return failed;
    tg_password_params password;
    if (tg_mtproto_parse_account_password_summary(answer, password) != tg_mtproto_tl_status::ok) {
        report.line("password-parse-failed constructor 0x%08lx", answer.result_constructor);
        return failed;
    }
    report.line("ok");
    report.line("has_password %s", password.has_password ? "yes" : "no");
    if (password.algorithm != 0)
        report.line("current_algo 0x%08lx", password.algorithm);
    if (password.algorithm == tg_mtproto_srp_algorithm)
        report.line("srp params salt1 %lu salt2 %lu p %lu B %lu g %lu srp_id 0x%016lx", password.salt1.size(),
                    password.salt2.size(), password.p.size(), password.srp_b.size(), password.g, password.srp_id);
    report.line("srp_check pending");
    return done;
}

tg_login_result tg_mtproto_auth_check_password(const tg_mtproto_request_target& target, const char* password_file,
                                               std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.checkPassword"};
    if (!is_given(password_file, report))
        return tg_login_result::failed;
    tg_secret_text<512> content;
    const tg_file_status loaded = tg_file_read_text(password_file, content);
    const std::string_view password = without_line_end(content);
    if (loaded == tg_file_status::too_large)
        report.line("password-file-too-large");
    else if (loaded != tg_file_status::ok)
        report.line("password-file-load-failed (%s)", tg_file_status_name(loaded));
    else if (password.empty())
        report.line("password-file-empty");
    if (password.empty())
        return tg_login_result::failed;
    return tg_mtproto_auth_check_password_text(target, password, out);
}

int tg_mtproto_auth_inspect(const char* auth_file, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.inspect"};
    if (!is_given(auth_file, report))
        return failed;
    tg_mtproto_session session;
    tg_mtproto_auth_key key;
    const tg_mtproto_session_status loaded = tg_mtproto_session_load_authorization(auth_file, session, key);
    if (loaded != tg_mtproto_session_status::ok) {
        report.line("auth-file-invalid (%s)", tg_mtproto_session_status_name(loaded));
        return failed;
    }
    report.line("file valid");
    report.line("dc_id=%lu", session.dc_id);
    report.line("auth_key=present");
    if (tg_mtproto_auth_key_id(key) != session.auth_key_id) {
        report.line("auth_key_id=mismatch");
        return failed;
    }
    report.line("auth_key_id=matches");
    report.line("server_salt=present");
    report.line("session_id=present");
    report.line("seq_no=%lu", session.seq_no);
    report.line("last_msg_id=%s", session.last_msg_id != 0 ? "present" : "none");
    return done;
}

int tg_mtproto_auth_check_local_files(const char* api_file, const char* auth_file, const char* password_file,
                                      const char* code_hash_file, std::FILE* out)
{
    const local_files files{{out, "mtproto local-files"}};
    if (!is_given(api_file, files.report) || !is_given(auth_file, files.report))
        return failed;
    // Each is looked at, whatever is wrong with those before it.
    const bool api = files.check_api(api_file);
    const bool auth = files.check_auth(auth_file);
    const bool password = files.check_password(password_file);
    const bool code_hash = files.check_code_hash(code_hash_file);
    const bool all = api && auth && password && code_hash;
    files.report.line(all ? "ok" : "failed");
    return all ? done : failed;
}

int tg_mtproto_auth_forget(const char* auth_file, const char* code_hash_file, std::FILE* out)
{
    const tg_mtproto_report report{out, "mtproto auth.forget"};
    if (!is_given(auth_file, report))
        return failed;
    // A mistyped command names other files, such as the API credentials.
    const bool is_other_auth = tg_file_exists(auth_file) && !tg_mtproto_session_is_authorization(auth_file);
    const bool is_other_hash = tg_file_exists(code_hash_file) && !is_code_hash(code_hash_file);
    if (is_other_auth)
        report.line("kept %s, which is no authorization file", auth_file);
    if (is_other_hash)
        report.line("kept %s, which is no code-hash file", code_hash_file);
    if (is_other_auth || is_other_hash)
        return failed;
    // The lists stay for whoever comes back.
    int removed = tg_is_drawer_login(auth_file) ? tg_remove_account_keys(auth_file) : tg_file_remove(auth_file);
    removed += tg_file_remove(code_hash_file);
    const bool all_gone = !tg_file_exists(auth_file) && !tg_file_exists(code_hash_file);
    report.line("removed %d file(s)", removed);
    return all_gone ? done : failed;
}
