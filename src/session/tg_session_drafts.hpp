// The way between what the composer holds, its place's record, and what comes from elsewhere: whoever wants to know
// what the user typed asks the record, and notes the composer first.
#pragma once

#include "tg_session.hpp"

// What Telegram gets of a draft. The whole text stays here.
std::string tg_first_message(const tg_original_text& text);

// --- the composer ---

// The open place's draft.
tg_draft tg_gui_draft_of_open_place(const tg_session& session);

// What the user has typed there counts from now on. An old line that he only looks at isn't typed, and an edited
// message is no draft. After each change: letters that can't be shown here stay between two of them.
void tg_gui_draft_note(tg_session& session);
// Shows the open place's: the user came.
void tg_gui_draft_enter(tg_session& session);
// The same where it was changed elsewhere, unless he has typed on since.
void tg_gui_draft_follow(tg_session& session);
// Notes all that he leaves behind, and what he has changed in an edited message, too.
void tg_gui_draft_leave(tg_session& session);
// The same chat is another place now. What was typed goes on there, and what waited there is a line to recall.
void tg_gui_draft_take_along(tg_session& session, const tg_open_place& place);
// The edited message makes way for the draft. Its text, where it was changed and not saved, becomes the draft, or else
// a line to recall.
void tg_gui_draft_end_edit(tg_session& session);

// --- what becomes of a text ---

// A text as the open place's draft, typed now, with whom the user has picked for it.
tg_draft tg_gui_draft_here(const tg_session& session, std::string_view text);
// What was typed in a place didn't go out, and joins what is there, as soon as that can't have arrived already.
void tg_gui_draft_give_back(tg_session& session, tg_draft unsent);
// The same for a message of the open place, while the user types on. For now it's a line to recall, and only when he
// leaves does it stand before his draft. One that was typed and may have arrived keeps what it is recognised by, and
// whom it answers.
void tg_gui_draft_put_aside(tg_session& session, std::string_view text, bool may_be_there = false);
// The user can't go to a chat any more: what he typed there is a line to recall, too. The drawer keeps it for the case
// that he is invited again.
void tg_gui_draft_shut_out(tg_session& session, const tg_peer& chat);
// Behind that, where he has left by himself: only the line stays.
void tg_gui_draft_give_up(tg_session& session, const tg_peer& chat);
// A group became a supergroup, where people write now. The open place's draft stays until it is left.
void tg_gui_draft_move(tg_session& session, const tg_peer& from, const tg_peer& to);
// A message begins to go out from the open place. Where it was typed, Telegram may clear its draft, and the answer be
// lost.
struct tg_draft_try {
    std::uint64_t seed;
    bool is_first;
};
tg_draft_try tg_gui_draft_going(tg_session& session, std::string_view utf8, bool is_typed);
// It has gone out. Where it was typed, Telegram has cleared its draft, but perhaps not for one that it had already.
void tg_gui_draft_send_end(tg_session& session, std::string_view utf8, bool is_typed, bool is_first_try);
// The open place's draft isn't the message any more that was tried, and goes out as another one.
void tg_gui_draft_end_try(tg_session& session);
// Whether a message has arrived whose answer was lost can be seen now, in whichever program it was typed. If so it's no
// draft any more, and the same text is meant for another message. What was typed behind it stays. Where the user has
// just come, what waits beside the draft stands before it then.
void tg_gui_draft_look_for(tg_session& session, std::span<const tg_message_record> messages);

// --- elsewhere ---

// Into the drawer, and out of it what other programs have changed.
void tg_keep_drafts(tg_session& session);
void tg_take_kept_drafts(tg_session& session);

// An `updateDraftMessage`, from behind its constructor. The answer tells who `users` are.
void tg_chat_draft_take_update(tg_session& session, tg_mtproto_tl_reader& in, const tg_mtproto_rpc_result& users);
// Only reads it.
[[nodiscard]] bool tg_chat_draft_read(const tg_session& session, tg_mtproto_tl_reader& in,
                                      const tg_mtproto_rpc_result& users, tg_draft& draft);
// What Telegram has in a place now, once the composer is noted; nothing without a text. What it hasn't taken yet stays,
// unless this is newer. Whichever gives way is a line to recall; a console has none, and keeps both as one text.
void tg_gui_draft_take(tg_session& session, const tg_draft& draft);
