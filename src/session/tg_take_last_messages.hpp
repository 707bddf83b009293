// The newest messages of chats, out of what Telegram sends. `people` tells who wrote them, and may be an empty answer.
#pragma once

#include "tg_session.hpp"

// Who wrote a message, where its line names him: in groups. Empty for a stranger.
tg_utf8_text<192> tg_named_sender(const tg_session& session, const tg_message_record& message, const tg_peer& chat,
                                  const tg_mtproto_rpc_result& people);

void tg_gui_last_take_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                              const tg_mtproto_rpc_result& people);
// One that a chat list, or a chat's newest page, has at its top.
void tg_gui_last_take_top_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                                  const tg_mtproto_rpc_result& people);
