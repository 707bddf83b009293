// Where files go and come from during a session: not on the connection on which its updates come.
#pragma once

#include "tg_session.hpp"

enum class tg_file_direction { up, down };

// For the engine's transfers, to and from the open chat.
//
// A login may ask over two connections at once only where its data centre serves nothing but files. Without such an
// address, and when it can't be reached, the session's own connection has to do.
tg_mtproto_op_context tg_gui_session_file_ctx(tg_session& session, tg_file_direction direction);
// It takes requests, and doesn't do them: for a while the session's own connection has to do.
void tg_leave_file_address(tg_session& session);
void tg_close_file_connections(tg_session& session);

// Whether files from there need a connection to another data centre than the account's own.
bool tg_is_foreign(const tg_session& session, std::uint32_t dc);
