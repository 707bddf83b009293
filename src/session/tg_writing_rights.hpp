// Whether Telegram would take what the user sends to the open place: whoever uploads a large file wants to know it
// before.
#pragma once

#include "tg_session.hpp"

enum class tg_sent_kind { any, photo, file };

// Its own word for why not, as `tg_refusal_line` knows it; empty as far as nothing speaks against it.
std::string_view tg_gui_session_refusal_here(const tg_session& session, tg_sent_kind kind = tg_sent_kind::any);
// Nobody is offered to write where he only reads: after each news of that.
void tg_gui_session_show_rights(tg_session& session);
// Also asks in a group with slow mode how long that lasts. A transfer waits for some minutes.
std::string_view tg_gui_session_refusal_of_file(tg_session& session, tg_sent_kind kind);
