#include "tg_message_news.hpp"

#include <algorithm>

#include "tg_log.hpp"
#include "tg_message_view.hpp"
#include "tg_photos.hpp"
#include "tg_place_page.hpp"
#include "tg_polls.hpp"

namespace {

// The topic or the comments end with it: their first message, or the post in its channel.
bool carries_open_place(const tg_session& session, const tg_message_place& message)
{
    const tg_open_place& open = session.open;
    const tg_commented_post& post = session.commented;
    return message == tg_place_of(open.chat, tg_draft_topic(open.topic)) ||
           message == tg_place_of(post.channel, post.id);
}

// As a page shows it.
void complete(tg_session& session, const tg_message_record& message, tg_message_view& view)
{
    if (!view.own && view.sender_name.empty())
        view.sender_name = session.name_of(message.from);
    tg_gui_photo_meet(session, message.photo, view.extras.picture);
}

// They are read all the same, with what no push told.
void show_pushed(tg_session& session)
{
    std::uint64_t album = 0;
    for (const tg_message_record& message : std::exchange(session.news.pushed, {})) {
        // An answer had it, and perhaps a later one.
        if (message.id <= session.open.newest_id)
            continue;
        const bool continues_album = tg_continues_album(message, album);
        tg_message_view view(session, message, continues_album ? tg_forward_line::hidden : tg_forward_line::shown);
        complete(session, message, view);
        session.front.on_message(view);
    }
}

// The user may have been told of it.
void take_back(tg_gui_state& state, const tg_message_place& message)
{
    std::vector<tg_gui_notify_tally_entry>& tally = state.notifications.tally;
    for (tg_gui_notify_tally_entry& entry : tally)
        if (tg_place_of(entry.peer, message.id) == message)
            std::erase(entry.messages, message.id);
    std::erase_if(tally, [](const tg_gui_notify_tally_entry& entry) { return entry.messages.empty(); });
}

// It may have been unread, in any chat that it may have stood in. How many are left only Telegram knows.
void count_again(tg_session& session, const tg_message_place& message)
{
    for (const tg_peer_cache_entry& chat : session.known.entries()) {
        if (session.chats.unread.in(chat.peer) == 0 || tg_place_of(chat.peer, message.id) != message)
            continue;
        const bool is_archived = session.chats.archived.contains(tg_archived_chat(chat.peer));
        session.read_again(is_archived ? tg_reading::archive : tg_reading::chats);
    }
}

}  // namespace

void tg_apply_edits(tg_session& session)
{
    show_pushed(session);
    for (const tg_message_record& message : session.news.edits.take()) {
        tg_message_view view(session, message, tg_forward_line::shown);
        complete(session, message, view);
        view.reactions = nullptr;
        session.front.on_edit(view);
    }
}

bool tg_wants_older(const tg_session& session)
{
    constexpr std::int32_t few = 10;
    const tg_gui_state* const state = session.state();
    if (state == nullptr)
        return false;
    const tg_gui_transcript& messages = state->messages;
    return messages.count == 0 || (messages.count < few && messages.more_older && !messages.newer_cut);
}

void tg_apply_deletions(tg_session& session)
{
    // Each of them costs a request, and the top of the list one for all.
    constexpr int most_chats = 5;
    int chats = 0;
    show_pushed(session);
    for (const tg_message_place& message : std::exchange(session.news.deletions, {})) {
        session.news.unheard.drop(message);
        session.schedule.new_chats.waiting.drop(message);
        if (session.state() != nullptr)
            take_back(*session.state(), message);
        session.chats.unread.drop(message);
        // Telegram tells how many are left there, and which one is the last now.
        const std::optional<tg_peer> chat = session.last_messages.drop(message);
        if (chat && ++chats <= most_chats) {
            session.news.read_elsewhere.note(*chat);
        } else {
            if (chat)
                session.read_again(tg_reading::chats);
            count_again(session, message);
        }
        session.open.is_deleted |= carries_open_place(session, message);
        if (!session.open.chat || tg_place_of(session.open.chat, message.id) != message)
            continue;
        session.front.on_deletion(message.id);
        // It may have been unread in another topic.
        session.read_again(tg_reading::topics);
        session.pinned.drop(message.id);
        if (tg_wants_older(session))
            session.read_again(tg_reading::shown);
    }
}

void tg_apply_pins(tg_session& session)
{
    for (const tg_changed_pin& change : session.news.pins.take())
        if (session.is_open_chat(change.chat))
            session.front.on_pin(change.message_id, change.is_pinned);
}

void tg_gui_session_apply_poll_updates(tg_session& session)
{
    for (const std::uint64_t id : session.news.polls.take())
        if (const tg_poll_entry* const poll = tg_mtproto_poll_find(session.polls, id))
            session.front.on_poll(poll->id, tg_mtproto_poll_text(*poll));
}

void tg_apply_web_page(tg_session& session, const tg_web_page& page)
{
    if (page.pending || !session.front.on_web_page(page, tg_gui_photo_is_here(page.photo.id)))
        return;
    if (page.photo.usable)
        tg_gui_photo_catalog_offer(session, page.photo);
    tg_gui_log("webpage: pending bubble completed");
}

void tg_apply_web_pages(tg_session& session)
{
    for (const tg_web_page& page : session.news.pages.take())
        tg_apply_web_page(session, page);
}

// They come with the message, and its neighbours' photos are as old.
void tg_renew_photos(tg_session& session)
{
    constexpr std::uint32_t neighbours = 30;
    const std::uint64_t expired = std::exchange(session.photos.expired, 0);
    if (expired == 0 || session.state() == nullptr)
        return;
    const std::span rows = session.window->state.messages.rows();
    const auto row = std::ranges::find_if(rows, [expired](const tg_gui_message_row& each) {
        return each.extras.picture && each.extras.picture->id == expired;
    });
    tg_place_page page;
    if (row == rows.end() ||
        page.fetch(session, {.offset_id = row->id, .add_offset = -std::int32_t{neighbours / 2}, .limit = neighbours}) !=
            tg_outcome::answered)
        return;
    for (const tg_message_record& message : page.messages())
        if (message.photo.usable)
            tg_gui_photo_catalog_offer(session, message.photo);
    tg_gui_log("photo: file references renewed");
}

void tg_chat_reactions_apply(tg_session& session)
{
    for (const tg_changed_reactions& change : session.news.reactions.take())
        if (session.is_open_chat(change.chat))
            session.front.on_reactions(change.message_id, change.reactions, change.from_edit);
}

void tg_apply_read_by_others(tg_session& session)
{
    const std::optional<tg_read_mark> read = std::exchange(session.news.read_by_others, std::nullopt);
    if (read && session.is_open_chat(read->chat))
        session.front.on_read_by_others(read->max_id);
}
