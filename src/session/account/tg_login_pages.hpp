// Logging in from the window: a call for each thing that the user does on the login pages. What he typed is display
// text. Until the end another login stays as it was.
//
//   begin -> show a QR code, again and again -> perhaps the password -> activate
//   begin -> send a code -> perhaps once more -> sign in -> perhaps the password -> activate
#pragma once

#include "tg_session.hpp"

// `session.login` is there then. False when another program logs in here just now, or the login couldn't be saved
// afterwards; the reason is in `session.login->error`.
bool tg_gui_session_login_begin(tg_session& session);

// What the page shows next.
enum class tg_login_next {
    failure,  // `session.login` says why, in `error` and `hint`
    code,     // it was sent
    link,     // a QR code, to be asked for again before it is old: `qr_link`
    password,
    signed_in,
    wrong_code,
    old_code,  // another one is needed
    wrong_password,
    no_recovery_mail,
};
tg_login_next tg_gui_session_login_send_code(tg_session& session, std::string_view phone);
tg_login_next tg_gui_session_login_resend_code(tg_session& session);
tg_login_next tg_gui_session_login_sign_in(tg_session& session, std::string_view code);
tg_login_next tg_gui_session_login_qr_step(tg_session& session);
// In UTF-8.
tg_login_next tg_gui_session_login_check_password(tg_session& session, std::string_view password);
// A code by mail takes the password away. `code` when it is on its way.
tg_login_next tg_gui_session_login_recovery_request(tg_session& session, tg_display_text<128>& address_pattern);
tg_login_next tg_gui_session_login_recover(tg_session& session, std::string_view code);

// With a "+"; empty as long as none was typed.
tg_plain_text<66> tg_gui_session_login_phone(const tg_session& session);

enum class tg_login_activated {
    done,        // the window shows the chats
    not_saved,   // the old login is still there, and the new one can be saved by another try
    not_opened,  // but logged in; the next start opens it
};
// After `signed_in`. Why it failed is in `reason`, as display text.
tg_login_activated tg_gui_session_login_activate(tg_session& session, tg_display_text<96>& reason);
