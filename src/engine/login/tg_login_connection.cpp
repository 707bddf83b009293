#include "tg_login_connection.hpp"

#include "tg_mtproto_exchange.hpp"
#include "tg_mtproto_wrapper.hpp"
#include "tg_scan.hpp"

tg_login_connection::tg_login_connection(const tg_mtproto_request_target& target, const tg_mtproto_report& report,
                                         const tg_login_manner& manner)
    : target_(target), report_(report), manner_(manner)
{
    target_.context = &context_;
}

bool tg_login_connection::ask(tg_bytes_in request, tg_mtproto_rpc_result& answer)
{
    answer = {};
    // What kept an earlier step from its answer is no reason for this one.
    tg_mtproto_query_fail.clear();
    const std::optional<std::uint32_t> api_id = tg_parse_decimal_ulong(target_.api_id);
    const std::int32_t dc_id = tg_mtproto_parse_dc_id(target_.dc_id).value_or(0);
    if (!api_id || dc_id == 0 || std::string_view(target_.auth_file).empty()) {
        report_.line("invalid-arguments");
        return false;
    }
    if (request.empty()) {
        report_.line("query-build-failed");
        return false;
    }
    if (!context_.connected && !open())
        return false;
    if (send(request, *api_id, answer))
        return true;
    tg_mtproto_close_auth_context(context_);
    return false;
}

bool tg_login_connection::open()
{
    const auto open =
        manner_.key == tg_login_key::made_new ? tg_mtproto_open_auth_context : tg_mtproto_ensure_saved_auth_context;
    if (open(target_, report_) != tg_mtproto_open_status::open)
        return false;
    show_dot(tg_login_dots::all);
    return true;
}

bool tg_login_connection::send(tg_bytes_in request, std::uint32_t api_id, tg_mtproto_rpc_result& answer)
{
    // Room for the largest request, which holds the tokens of earlier logins.
    tg_secret_bytes<2816> buffer;
    tg_mtproto_tl_writer wrapped{buffer};
    // The service may send its news of the login.
    if (tg_mtproto_build_initialized_query(wrapped, api_id, request, tg_mtproto_updates::welcome) !=
        tg_mtproto_tl_status::ok) {
        report_.line("init-connection-build-failed");
        return false;
    }
    show_dot(tg_login_dots::asking);
    const tg_outcome status = tg_mtproto_send_encrypted_query_limited(context_, wrapped.written(), answer, report_,
                                                                      manner_.packet_limit, manner_.idle_limit);
    // The service may have counted the request all the same.
    if (status == tg_outcome::no_answer && manner_.key == tg_login_key::saved)
        (void)save();
    if (status != tg_outcome::answered)
        return false;
    show_dot(tg_login_dots::asking);
    return true;
}

bool tg_login_connection::save()
{
    tg_mtproto_close_auth_context(context_);
    const bool has_key = manner_.key == tg_login_key::saved;
    const auto save = has_key ? tg_mtproto_session_update_authorization : tg_mtproto_session_save_authorization;
    const tg_mtproto_session_status saved = save(target_.auth_file, context_.session, context_.auth_key);
    if (saved == tg_mtproto_session_status::ok) {
        manner_.key = tg_login_key::saved;
        return true;
    }
    report_.line("auth-file-save-failed (%s)", tg_mtproto_session_status_name(saved));
    // What has changed beside the key, the next step learns again. A code counts only once.
    if (!has_key && tg_mtproto_query_fail.empty())
        tg_mtproto_query_fail = tg_login_not_saved;
    return has_key;
}

void tg_login_connection::show_dot(tg_login_dots least) const
{
    if (manner_.dots >= least)
        tg_mtproto_login_phase(report_.log);
}
