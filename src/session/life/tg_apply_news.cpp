#include "tg_apply_news.hpp"

#include "tg_chat_mutes.hpp"
#include "tg_chat_news.hpp"
#include "tg_chat_reading.hpp"
#include "tg_header_news.hpp"
#include "tg_known_chats.hpp"
#include "tg_list_news.hpp"
#include "tg_message_news.hpp"
#include "tg_message_pins.hpp"
#include "tg_session_drafts.hpp"

namespace {

// In this order: new messages in the open place become rows, and what a step finds out goes into those that a later one
// shows. Chats with a doubtful number are asked about after all lists are read, and messages are told of when the
// numbers are known.
// clang-format off
constexpr std::array steps{
    tg_apply_edits,
    tg_gui_session_apply_mute_updates,
    tg_apply_lists,
    tg_gui_draft_follow,
    tg_apply_archive_moves,
    tg_reread_archive,
    tg_apply_deletions,
    tg_show_pinned,
    tg_apply_pins,
    tg_gui_session_apply_poll_updates,
    tg_apply_channels,
    tg_reread_chats,
    tg_apply_read_elsewhere,
    tg_apply_previews,
    tg_apply_web_pages,
    tg_renew_photos,
    tg_chat_reactions_apply,
    tg_apply_read_by_others,
    tg_show_unread,
    tg_renew_rows,
    tg_tell_new_messages,
    tg_tell_service_notices,
    tg_gui_session_apply_new_chats,
    tg_refresh_header,
    tg_refresh_bot_start,
};
// clang-format on

}  // namespace

void tg_gui_session_apply_pushes(tg_session& session)
{
    for (const auto apply : steps)
        apply(session);
}
