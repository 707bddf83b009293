/*
 * Keeps one connection to a data centre other than the account's own, in a single record that all
 * functions here share. Setup turns a copy of the home target towards that data centre, connects
 * with the saved key or a new one, and carries the login over from home. Asking for a different
 * data centre closes the connection to the one before.
 */
#include "tg_foreign_channel.hpp"

#include "tg_ask.hpp"
#include "tg_file.hpp"
#include "tg_guard.hpp"
#include "tg_log.hpp"
#include "tg_login_answers.hpp"
#include "tg_login_requests.hpp"

namespace {

using status = tg_mtproto_open_status;

struct foreign_channel {
    std::uint32_t dc = 0;
    tg_plain_text<48> auth_file;
    tg_mtproto_auth_context context;
    bool imported = false;  // the account is logged in with this key
};
// Targets handed out by setup point into this record, so a switch to another data centre also
// changes what earlier ones refer to.
foreign_channel foreign;

void point_to(std::uint32_t dc)
{
    if (foreign.dc == dc)
        return;
    // Closing sets dc to 0, so it has to come before the new number is stored.
    tg_gui_session_close_foreign_channel();
    foreign.dc = dc;
    tg_format(foreign.auth_file, "data/telegram-auth-dc%lu.bin", dc);
}

bool make_key(const tg_mtproto_request_target& channel, std::FILE* log)
{
    tg_gui_log("file-dc: no cached key, DH handshake");
    // The login goes with the key, so a new key starts without one.
    foreign.imported = false;
    if (tg_mtproto_open_auth_context(channel, {log, "mtproto file-dc"}) != status::open)
        return false;
    tg_file_make_data_drawer();
    // It serves as long as the connection does.
    if (tg_mtproto_session_save_authorization(foreign.auth_file.c_str(), foreign.context.session,
                                              foreign.context.auth_key) != tg_mtproto_session_status::ok)
        tg_gui_log("file-dc: auth cache save failed");
    return true;
}

bool import_account(const tg_mtproto_request_target& home, const tg_mtproto_request_target& channel, std::FILE* log)
{
    // The import reuses the buffer that the answer stands in.
    tg_exported_authorization login;
    const tg_at_scope_end forget([&] { tg_wipe(&login, sizeof login); });
    tg_mtproto_rpc_result answer;
    if (tg_ask(home, tg_request<16>(tg_mtproto_build_auth_export_authorization, foreign.dc), answer,
               {log, "mtproto exportAuthorization"}) != tg_outcome::answered) {
        tg_gui_log("file-dc: export failed");
        return false;
    }
    if (tg_mtproto_parse_exported_authorization(answer, login) != tg_mtproto_tl_status::ok) {
        tg_gui_log("file-dc: export parse failed");
        return false;
    }
    const tg_request<640> request(tg_mtproto_build_auth_import_authorization, login.id, tg_bytes_in(login.bytes));
    foreign.imported = tg_ask(channel, request, {log, "mtproto importAuthorization"}) == tg_outcome::answered;
    tg_gui_log(foreign.imported ? "file-dc: account imported" : "file-dc: import failed");
    return foreign.imported;
}

}  // namespace

bool tg_gui_session_setup_foreign_channel(const tg_mtproto_request_target& home, std::uint32_t dc,
                                          tg_mtproto_request_target& channel, std::FILE* log, tg_foreign_key key)
{
    channel = home;
    // A refusal here comes before the shared record is touched.
    if (!channel.aim_at(dc))
        return false;
    point_to(dc);
    channel.auth_file = foreign.auth_file.c_str();
    channel.context = &foreign.context;

    const tg_mtproto_report report{log, "mtproto file-dc"};
    tg_mtproto_close_when_ended(foreign.context, report);
    bool has_old_key = true;
    if (!foreign.context.connected) {
        has_old_key = tg_mtproto_ensure_saved_auth_context(channel, report) == status::open;
        if (!has_old_key && (key == tg_foreign_key::only_old || !make_key(channel, log)))
            return false;
        tg_gui_log("file-dc: channel open");
    }
    // The flag outlives a lost connection: after reconnecting with the saved key, no second import
    // is made.
    if (foreign.imported || import_account(home, channel, log))
        return true;
    // A failed import alone doesn't condemn the key; the connection must be gone too. After a key
    // made above, has_old_key is false, so one call makes at most one.
    const bool is_forgotten = has_old_key && !foreign.context.connected;
    return is_forgotten && key == tg_foreign_key::as_needed && make_key(channel, log) &&
           import_account(home, channel, log);
}

void tg_gui_session_close_foreign_channel()
{
    tg_mtproto_clear_auth_context(foreign.context);
    foreign.dc = 0;
    foreign.imported = false;
}

std::uint32_t tg_gui_session_foreign_dc()
{
    // The number is set before connecting and stays when that fails, so it doesn't prove an open
    // connection.
    return foreign.context.connected ? foreign.dc : 0;
}
