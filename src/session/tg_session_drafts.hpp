// Drafts out of what Telegram sends, and the open place's.
#pragma once

#include "tg_session.hpp"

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
