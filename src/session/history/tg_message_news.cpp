#include "tg_message_news.hpp"

#include "tg_log.hpp"
#include "tg_photos.hpp"
#include "tg_place_page.hpp"
#include "tg_polls.hpp"

namespace {

// Private chats and basic groups share one sequence of ids, so that news of them may come without the chat.
bool is_open(const tg_session& session, std::uint64_t channel_id)
{
    const tg_peer& open = session.open.chat;
    const bool is_channel = open.kind == tg_peer_kind::channel;
    return session.state() != nullptr && open && (channel_id != 0 ? is_channel && open.id == channel_id : !is_channel);
}

void edit_preview(tg_session& session, const tg_edited_message& edit)
{
    const tg_last_message* const last = session.last_messages.find(edit.chat);
    if (last == nullptr || last->id != edit.id || last->service || edit.text.empty())
        return;
    tg_last_message edited = *last;
    edited.text = edit.text;
    session.last_messages.take(edited);
}

bool edit_row(tg_session& session, const tg_edited_message& edit)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr || !session.is_open_chat(edit.chat) ||
        !tg_gui_driver_update_text_utf8(*state, edit.id, edit.text))
        return false;
    tg_gui_driver_set_pending_webpage(*state, edit.id, edit.pending_page_id);
    if (edit.shows_edit)
        tg_gui_driver_mark_edited(*state, edit.id);
    return true;
}

bool show_poll(tg_gui_state& state, const tg_poll_entry& poll)
{
    const std::uint32_t changes = state.messages.changes;
    const tg_utf8_text<8192> text = tg_mtproto_poll_text(poll);
    for (const tg_gui_message_row& row : state.messages.rows())
        if (row.extras.poll_id == poll.id)
            tg_gui_driver_update_text_utf8(state, row.id, text);
    return state.messages.changes != changes;
}

}  // namespace

bool tg_apply_edits(tg_session& session)
{
    bool has_changed = false;
    for (const tg_edited_message& edit : session.news.edits.items()) {
        edit_preview(session, edit);
        has_changed = edit_row(session, edit) || has_changed;
    }
    session.news.edits.clear();
    return has_changed;
}

bool tg_apply_deletions(tg_session& session)
{
    bool has_changed = false;
    for (const tg_deleted_message& message : session.news.deletions.items()) {
        session.last_messages.drop(message);
        has_changed =
            (is_open(session, message.channel_id) && tg_gui_driver_remove_by_id(*session.state(), message.id)) ||
            has_changed;
    }
    session.news.deletions.clear();
    if (has_changed)
        tg_gui_log("delete: removed messages deleted elsewhere");
    return has_changed;
}

bool tg_gui_session_apply_poll_updates(tg_session& session)
{
    bool has_changed = false;
    for (const tg_changed_poll& change : session.news.polls.items()) {
        const tg_poll_entry* const poll = tg_mtproto_poll_find(change.id);
        if (poll != nullptr && session.state() != nullptr)
            has_changed = show_poll(*session.state(), *poll) || has_changed;
    }
    session.news.polls.clear();
    return has_changed;
}

bool tg_apply_web_page(tg_session& session, const tg_web_page& page)
{
    const bool has_changed = session.state() != nullptr &&
                             tg_gui_driver_apply_webpage(*session.state(), page, tg_gui_photo_is_here(page.photo.id));
    if (has_changed && page.photo.usable)
        tg_gui_photo_catalog_offer(session, page.photo);
    return has_changed;
}

bool tg_apply_web_pages(tg_session& session)
{
    bool has_changed = false;
    for (const tg_finished_page& news : session.news.pages.items()) {
        if (!is_open(session, news.channel_id) || !tg_apply_web_page(session, news.page))
            continue;
        tg_gui_log("webpage: pending bubble completed");
        has_changed = true;
    }
    session.news.pages.clear();
    return has_changed;
}

// They come with the message, and its neighbours' photos are as old.
bool tg_renew_photos(tg_session& session)
{
    constexpr std::uint32_t neighbours = 30;
    const std::uint64_t expired = std::exchange(session.photos.expired, 0);
    if (expired == 0 || session.state() == nullptr)
        return false;
    const std::span rows = session.state()->messages.rows();
    const auto row = std::ranges::find_if(rows, [expired](const tg_gui_message_row& each) {
        return each.extras.picture && each.extras.picture->id == expired;
    });
    tg_place_page page;
    if (row == rows.end() ||
        page.fetch(session, {.offset_id = row->id, .add_offset = -std::int32_t{neighbours / 2}, .limit = neighbours}) !=
            tg_outcome::answered)
        return false;
    for (const tg_message_record& message : page.messages())
        if (message.photo.usable)
            tg_gui_photo_catalog_offer(session, message.photo);
    tg_gui_log("photo: file references renewed");
    return false;
}

bool tg_chat_reactions_apply(tg_session& session)
{
    bool has_changed = false;
    for (const tg_changed_reactions& change : session.news.reactions.items())
        if (session.state() != nullptr && session.is_open_chat(change.chat))
            has_changed =
                tg_gui_driver_update_reactions(*session.state(), change.message_id, change.reactions) || has_changed;
    session.news.reactions.clear();
    return has_changed;
}

bool tg_apply_read_by_others(tg_session& session)
{
    const std::optional<tg_read_mark> read = std::exchange(session.news.read_by_others, std::nullopt);
    return read && session.state() != nullptr && session.is_open_chat(read->chat) &&
           tg_gui_driver_set_read_outbox_max(*session.state(), read->max_id);
}
