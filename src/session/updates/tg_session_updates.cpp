#include "tg_session_updates.hpp"

#include <algorithm>

#include "tg_log.hpp"
#include "tg_message_reader.hpp"
#include "tg_mtproto_container.hpp"
#include "tg_mtproto_gzip.hpp"
#include "tg_mtproto_notice.hpp"
#include "tg_named_people.hpp"
#include "tg_new_messages.hpp"
#include "tg_notify.hpp"
#include "tg_polls.hpp"
#include "tg_session_drafts.hpp"
#include "tg_update_walk.hpp"

namespace {

template <class... values>
bool read(tg_mtproto_tl_reader& in, values&&... value)
{
    return tg_mtproto_tl_read(in, value...) == tg_mtproto_tl_status::ok;
}

// Whether an update names its chat, or is one of those about channels, which only say the channel's id.
enum class about { any_chat, channel };

template <about what>
bool read_chat(tg_mtproto_tl_reader& in, tg_peer& chat)
{
    if (what == about::any_chat)
        return read(in, chat);
    chat.kind = tg_peer_kind::channel;
    return read(in, chat.id);
}

// --- one function for each kind of update. What can't be read says nothing ---

void take_new_message(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk& among)
{
    static tg_message_record message;
    tg_peer chat;
    if (tg_read_common_message_text(in, message, chat) == tg_mtproto_tl_status::ok && chat)
        tg_note_new_message(session, message, chat, among);
}

// What an edit says of reactions may be older than an update about them.
void note_reactions(tg_session_news& news, const tg_changed_reactions& change)
{
    const tg_changed_reactions* const known = news.reactions.find(change.place());
    if (known == nullptr || known->from_edit || !change.from_edit)
        news.reactions.note(change);
}

void take_edit(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk& among)
{
    static tg_message_record message;
    tg_message_details details;
    tg_peer chat;
    const bool is_read = tg_read_common_message_text(in, message, chat, &details) == tg_mtproto_tl_status::ok;
    if (!is_read || message.id == 0 || !chat || message.action != 0)
        return;
    for (tg_unheard_messages* const untold : {&session.news.unheard, &session.schedule.new_chats.waiting})
        untold->edit(tg_place_of(chat, message.id), message.text);
    tg_keep_message_poll(session.polls, details.poll, message.text);
    if (message.reactions_read)
        note_reactions(session.news, {chat, message.id, message.reactions, true});
    session.last_messages.edit(chat, message.id, message.text);
    if (!session.is_open_chat(chat))
        return;
    session.readings[tg_reading::shown].note_push();
    if (session.pinned.place_of(message.id) < session.pinned.messages.size())
        session.read_again(tg_reading::pinned);
    if (session.window == nullptr)
        return;
    tg_learn_people(session, message, among);
    session.news.edits.note(message);
}

void take_reactions(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    tg_reactions_update update;
    if (tg_mtproto_read_update_message_reactions(in, update) == tg_mtproto_tl_status::ok && update.peer &&
        update.message_id != 0)
        note_reactions(session.news, {update.peer, update.message_id, update.reactions, false});
}

template <about what>
void take_deletions(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    tg_message_place message;
    if (what == about::channel && !read(in, message.channel_id))
        return;
    (void)read(in, tg_tl_each([&](tg_mtproto_tl_reader& item) {
                   const tg_mtproto_tl_status status = tg_mtproto_tl_read(item, message.id);
                   if (status == tg_mtproto_tl_status::ok && message.id != 0)
                       session.news.deletions.push_back(message);
                   return status;
               }));
}

// A difference repeats what was pushed before, so that its numbers may be older than the last message.
bool is_outdated(tg_session& session, const tg_peer& chat, std::uint32_t read_up_to, const tg_update_walk& among)
{
    if (among.state.body.empty())
        return false;
    const tg_last_message* const newest = session.last_messages.find(chat);
    return newest == nullptr || (newest->id > read_up_to && !newest->own);
}

template <about what>
void take_read_elsewhere(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk& among)
{
    constexpr std::uint32_t most_unread = 0xFFFFFF;
    std::uint32_t flags = 0;
    std::uint32_t read_up_to = 0;
    std::uint32_t still_unread = 0;
    tg_peer chat;
    const bool is_read = read(in, flags, tg_tl_if(flags, 0, tg_tl_skip<std::uint32_t>())) &&
                         read_chat<what>(in, chat) && read(in, read_up_to, still_unread);
    if (!is_read || still_unread > most_unread)
        return;
    session.news.unheard.drop_read(chat, read_up_to);
    if (is_outdated(session, chat, read_up_to, among)) {
        session.read_again(tg_reading::chats);
        return;
    }
    if (session.chats.unread.is_outdated(chat, read_up_to, still_unread))
        session.news.read_elsewhere.note(chat);
    session.chats.unread.set(chat, read_up_to, still_unread);
    if (session.is_open_chat(chat))
        session.read_again(tg_reading::topics);
}

// In a forum, or the comments on a post of some channel.
void take_read_topic(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    constexpr unsigned is_about_post = 0;
    std::uint32_t flags = 0;
    tg_peer forum{tg_peer_kind::channel};
    if (read(in, flags, forum.id) && !tg_tl_has(flags, is_about_post))
        session.news.read_elsewhere.note(forum);
}

template <about what>
void take_read_by_others(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    tg_read_mark news;
    if (read_chat<what>(in, news.chat) && read(in, news.max_id) && session.is_open_chat(news.chat))
        session.news.read_by_others = news;
}

// Who does something else, such as sending a photo, isn't shown. The end of it isn't told by everybody, so that the
// line goes by itself.
void note_typing(tg_session& session, const tg_peer& chat, std::uint32_t topic, const tg_peer& sender,
                 const tg_api_object& action)
{
    constexpr std::int64_t shown_for = 6;
    if (!action.is(tg_id::sendMessageTypingAction))
        return;
    tg_gui_log("typing: record chat=%d peer=%08lx%08lx from=%08lx%08lx", chat.is_group() ? 1 : 0,
               static_cast<std::uint32_t>(chat.id >> 32), static_cast<std::uint32_t>(chat.id),
               static_cast<std::uint32_t>(sender.id >> 32), static_cast<std::uint32_t>(sender.id));
    // The general topic isn't named.
    const bool is_here = !session.open.is_part() || std::max(topic, tg_general_topic) == session.open.topic;
    if (session.is_open_chat(chat) && is_here)
        session.news.typing = {chat, sender, tg_countdown(shown_for)};
}

void take_typing(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    tg_peer user{tg_peer_kind::user};
    tg_api_object action;
    if (read(in, user.id, action))
        note_typing(session, user, 0, user, action);
}

// Only a channel's update has flags, and may name a topic, or the message below which somebody comments.
template <tg_peer_kind kind>
void take_typing_in(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    tg_peer chat{kind};
    tg_peer sender;
    tg_api_object action;
    std::uint32_t flags = 0;
    std::uint32_t topic = 0;
    if (kind == tg_peer_kind::channel && !read(in, flags))
        return;
    if (read(in, chat.id, tg_tl_if(flags, 0, topic), sender, action))
        note_typing(session, chat, topic, sender, action);
}

void take_status(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    constexpr std::uint32_t earliest = 1'000'000'000;
    constexpr std::uint32_t latest = 2'147'483'647;
    tg_changed_status news;
    if (!tg_mtproto_read_update_user_status(in, news.user_id, news.status))
        return;
    const bool has_time = news.status.presence == tg_presence::online || news.status.presence == tg_presence::offline;
    if (!has_time || (news.status.time >= earliest && news.status.time <= latest))
        session.news.statuses.note(news);
}

void take_blocked(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    std::uint32_t flags = 0;
    tg_peer peer;
    if (read(in, flags, peer) && peer.kind == tg_peer_kind::user)
        session.blocked.note({peer.id, tg_tl_has(flags, 0)});
}

void take_archive_moves(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    (void)read(in, tg_tl_each([&session](tg_mtproto_tl_reader& item) {
                   tg_peer chat;
                   std::uint32_t folder = 0;
                   const tg_mtproto_tl_status status =
                       tg_mtproto_tl_read(item, tg_tl_is{tg_id::folderPeer}, chat, folder);
                   if (status == tg_mtproto_tl_status::ok)
                       session.news.archive_moves.note({chat, folder == tg_archive_list});
                   return status;
               }));
}

template <about what>
void take_web_page(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    std::uint64_t channel = 0;
    tg_web_page page;
    if ((what == about::channel && !read(in, channel)) || !read(in, page) || page.pending || page.id == 0)
        return;
    session.news.pages.note(page);
    tg_gui_log("webpage: update queued");
}

void take_poll(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    if (const tg_poll_entry* const poll = tg_mtproto_read_update_message_poll(session.polls, in))
        session.news.polls.note(poll->id);
}

void take_channel(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    if (tg_peer channel{tg_peer_kind::channel}; read(in, channel.id))
        session.news.channels.note(channel);
}

void take_draft(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk& among)
{
    tg_chat_draft_take_update(session, in, among.users);
}

void take_notify_settings(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    (void)tg_mtproto_read_update_notify_settings(session.notify_settings, in);
}

// Telegram's search, which lists pinned messages, may not know it yet.
template <about what>
void take_pinned(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    constexpr unsigned is_pinned = 0;
    std::uint32_t flags = 0;
    std::uint32_t newest = 0;
    tg_peer chat;
    const auto take_id = [&](tg_mtproto_tl_reader& item) {
        std::uint32_t id = 0;
        const tg_mtproto_tl_status status = tg_mtproto_tl_read(item, id);
        newest = std::max(newest, id);
        if (session.is_open_chat(chat))
            session.news.pins.note({session.open.chat, id, tg_tl_has(flags, is_pinned)});
        return status;
    };
    if (!read(in, flags) || !read_chat<what>(in, chat) || !read(in, tg_tl_each(take_id)) || !session.is_open_chat(chat))
        return;
    tg_session_pinned& pinned = session.pinned;
    if (tg_tl_has(flags, is_pinned)) {
        if (pinned.wanted.id != newest)
            pinned.wanted = {newest};
        if (pinned.gone == newest)
            pinned.gone = 0;
    } else if (pinned.wanted.id == newest) {
        pinned.wanted = {};
    }
    session.read_again(tg_reading::pinned);
}

// The reason for a refusal comes behind it, as a sentence.
void take_service_notice(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk&)
{
    std::uint32_t flags = 0;
    std::string_view text;
    if (read(in, flags, tg_tl_if(flags, 1, tg_tl_skip<std::uint32_t>()), tg_tl_skip<std::string_view>(), text) &&
        !text.empty())
        session.news.service_notices.emplace_back(text);
}

// It may be all that the service tells of a channel.
void take_hint(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk& among)
{
    std::uint32_t flags = 0;
    tg_peer channel{tg_peer_kind::channel};
    if (!read(in, flags, channel.id))
        return;
    tg_note_stale_chat(session, channel);
    // A difference also says it of what was pushed.
    const bool is_pushed = among.state.body.empty();
    if (is_pushed && session.is_open_chat(channel))
        session.read_again(tg_reading::shown);
}

// Where what changed is read again as a whole.
template <tg_reading what>
void read_again(tg_session& session, tg_mtproto_tl_reader&, const tg_update_walk&)
{
    session.read_again(what);
}

struct update_row {
    std::uint32_t kind;
    void (*take)(tg_session& session, tg_mtproto_tl_reader& in, const tg_update_walk& among);
};
constexpr std::array update_rows{
    update_row{tg_id::updateNewMessage, take_new_message},
    update_row{tg_id::updateNewChannelMessage, take_new_message},
    update_row{tg_id::updateEditMessage, take_edit},
    update_row{tg_id::updateEditChannelMessage, take_edit},
    update_row{tg_id::updateDeleteMessages, take_deletions<about::any_chat>},
    update_row{tg_id::updateDeleteChannelMessages, take_deletions<about::channel>},
    update_row{tg_id::updateMessageReactions, take_reactions},
    update_row{tg_id::updateMessagePoll, take_poll},
    update_row{tg_id::updateWebPage, take_web_page<about::any_chat>},
    update_row{tg_id::updateChannelWebPage, take_web_page<about::channel>},
    update_row{tg_id::updateReadHistoryInbox, take_read_elsewhere<about::any_chat>},
    update_row{tg_id::updateReadChannelInbox, take_read_elsewhere<about::channel>},
    update_row{tg_id::updateReadChannelDiscussionInbox, take_read_topic},
    update_row{tg_id::updateReadHistoryOutbox, take_read_by_others<about::any_chat>},
    update_row{tg_id::updateReadChannelOutbox, take_read_by_others<about::channel>},
    update_row{tg_id::updateUserTyping, take_typing},
    update_row{tg_id::updateChatUserTyping, take_typing_in<tg_peer_kind::chat>},
    update_row{tg_id::updateChannelUserTyping, take_typing_in<tg_peer_kind::channel>},
    update_row{tg_id::updateUserStatus, take_status},
    update_row{tg_id::updatePeerBlocked, take_blocked},
    update_row{tg_id::updateDraftMessage, take_draft},
    update_row{tg_id::updateNotifySettings, take_notify_settings},
    update_row{tg_id::updatePinnedMessages, take_pinned<about::any_chat>},
    update_row{tg_id::updatePinnedChannelMessages, take_pinned<about::channel>},
    update_row{tg_id::updateFolderPeers, take_archive_moves},
    update_row{tg_id::updateDialogPinned, read_again<tg_reading::pins>},
    update_row{tg_id::updatePinnedDialogs, read_again<tg_reading::pins>},
    update_row{tg_id::updateDialogUnreadMark, read_again<tg_reading::marks>},
    update_row{tg_id::updateDialogFilter, read_again<tg_reading::folders>},
    update_row{tg_id::updateDialogFilterOrder, read_again<tg_reading::folders>},
    update_row{tg_id::updateDialogFilters, read_again<tg_reading::folders>},
    update_row{tg_id::updateChannel, take_channel},
    update_row{tg_id::updateChannelTooLong, take_hint},
    update_row{tg_id::updateChatDefaultBannedRights, read_again<tg_reading::shown>},
    update_row{tg_id::updateServiceNotification, take_service_notice},
};

void take_all(tg_session& session, tg_update_walk walk)
{
    for (tg_update update; walk.next(update);) {
        const auto* const row = std::ranges::find(update_rows, update.constructor, &update_row::kind);
        if (row != update_rows.end())
            row->take(session, update.in, walk);
    }
}

// A message of Telegram's, which may come packed.
void take_object(tg_session& session, tg_bytes_in object)
{
    if (const std::optional<tg_bytes_in> unpacked = tg_chat_notify_gunzip(object))
        object = *unpacked;
    if (tg_mtproto_constructor_of(object) == tg_id::updatesTooLong) {
        session.read_again(tg_reading::missed, tg_reading::shown, tg_reading::chats);
    } else if (!tg_note_short_message(session, object)) {
        const tg_update_walk updates(object);
        session.updates.join(updates);
        take_all(session, updates);
    }
}

}  // namespace

void tg_session_take_updates(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    take_all(session, tg_update_walk(answer));
}

void tg_session_hear(tg_session& session, tg_bytes_in message)
{
    if (tg_mtproto_constructor_of(message) != tg_id::msg_container) {
        take_object(session, message);
        return;
    }
    tg_mtproto_container container(message);
    for (tg_mtproto_inner_message inner; container.next(inner);)
        take_object(session, inner.body);
}
