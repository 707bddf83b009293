// Updates: what comes on the session's connection beside the answers. They are only noted here.
#pragma once

#include "tg_session.hpp"

// Those in an answer: a difference, or what Telegram says of something that the user did.
void tg_session_take_updates(tg_session& session, const tg_mtproto_rpc_result& answer);
// Those in a message that came on the session's connection.
void tg_session_hear(tg_session& session, tg_bytes_in message);
