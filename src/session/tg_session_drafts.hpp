// Drafts and last messages, out of what Telegram sends.
#pragma once

#include "tg_session.hpp"

// --- drafts ---

// Telegram keeps so many bytes of a draft: a message. The whole text stays here.
inline constexpr std::size_t tg_longest_saved_draft = 4095;

// An `updateDraftMessage`, from behind its constructor.
void tg_chat_draft_take_update(tg_session& session, tg_mtproto_tl_reader& in);
// Only reads it.
[[nodiscard]] bool tg_chat_draft_read(const tg_session& session, tg_mtproto_tl_reader& in, tg_draft& draft);
// What Telegram knows of a draft; one without a text was sent or deleted. What it hasn't taken yet stays, unless
// this one is newer.
void tg_gui_draft_take(tg_session& session, const tg_draft& draft);

// Whether there is a place to write to: a forum has none as long as no topic is open.
bool tg_gui_session_can_write(const tg_session& session);
// The open place's draft, or null.
const tg_draft* tg_gui_draft_of_open_place(const tg_session& session);
// It was sent.
void tg_gui_draft_send_end(tg_session& session);

// --- last messages; `users` tells who they are, and may be an empty answer ---

// Who wrote a message, where its line names him: in groups. Empty for a stranger.
tg_utf8_text<192> tg_named_sender(const tg_session& session, const tg_message_record& message, const tg_peer& chat,
                                  const tg_mtproto_rpc_result& users);

void tg_gui_last_take_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                              const tg_mtproto_rpc_result& users);
// One that a chat list, or a chat's newest page, has at its top.
void tg_gui_last_take_top_message(tg_session& session, const tg_message_record& message, const tg_peer& chat,
                                  const tg_mtproto_rpc_result& users);
