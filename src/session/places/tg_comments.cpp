#include "tg_comments.hpp"

#include <algorithm>

#include "tg_account_requests.hpp"
#include "tg_chat_room.hpp"
#include "tg_contacts.hpp"
#include "tg_found_chat.hpp"
#include "tg_history_requests.hpp"
#include "tg_known_chats.hpp"
#include "tg_log.hpp"

namespace {

// Of a request that should have led somewhere.
tg_way_end end_of(tg_outcome outcome)
{
    return outcome == tg_outcome::refused ? tg_way_end::refused : tg_way_end::failed;
}

// --- comments ---

struct discussion {
    tg_peer group;
    std::uint32_t root = 0;  // the post's copy there, which all comments answer
};

discussion find_discussion(const tg_mtproto_rpc_result& answer)
{
    static tg_message_record message;
    discussion found;
    tg_message_walk walk(answer);
    for (tg_peer chat; tg_mtproto_next_message_text(walk, message, chat);)
        if (chat.kind == tg_peer_kind::channel && (found.root == 0 || message.id < found.root))
            found = {chat, message.id};
    return found;
}

// Whoever only reads comments hasn't got the group in his list. One that he took off it stays so.
bool keep_group(tg_session& session, const tg_mtproto_rpc_result& answer, const tg_peer& group)
{
    static tg_peer_cache named;
    named.clear();
    named.add_new = true;
    tg_peer_cache_scan_chats(answer, named);
    const tg_peer_cache_entry* const entry = named.find(group);
    if (entry == nullptr || !entry->can_be_opened())
        return false;
    tg_kept_list<tg_hidden_chat>& hidden = session.chats.hidden;
    hidden.load();
    tg_hidden_chat note(group);
    note.for_comments = true;
    const tg_hidden_chat* const before = hidden.find(note);
    const bool is_listed = before == nullptr && tg_gui_session_load_known(session).find(group) != nullptr;
    if (before != nullptr)
        note = *before;
    if (!tg_gui_search_cache_entry(session, *entry))
        return false;
    if (!is_listed)
        hidden.set(note, true);
    return true;
}

// --- usernames ---

bool is_same_name(std::string_view one, std::string_view other)
{
    const auto folded = [](char letter) { return letter | 0x20; };
    return std::ranges::equal(one, other, {}, folded, folded);
}

// Any other refusal says nothing of the name.
bool is_name_refused(const tg_session& session)
{
    return session.refusal().find("USERNAME") != std::string_view::npos;
}

tg_outcome resolve(tg_session& session, std::string_view name, tg_mtproto_rpc_result& answer)
{
    const tg_outcome outcome =
        session.ask(answer, "contacts.resolveUsername", tg_mtproto_build_contacts_resolve_username_flags, name);
    if (outcome != tg_outcome::refused || is_name_refused(session))
        return outcome;
    return session.ask(answer, "contacts.resolveUsername", tg_mtproto_build_contacts_resolve_username, name);
}

// --- senders ---

// The last row counts: a message that was changed may stand there twice for a moment.
tg_peer sender_of(const tg_gui_state& state, std::uint32_t message_id)
{
    tg_peer sender;
    for (const tg_gui_message_row& row : state.messages.rows())
        if (row.id == message_id && row.sender_peer.kind == tg_peer_kind::user)
            sender = row.sender_peer;
    return sender;
}

bool can_be_written_to(const tg_user_record& user, const tg_peer& wanted)
{
    return user.id == wanted.id && user.access_hash && !user.is(tg_user_is_self) && !user.is(tg_user_is_deleted) &&
           !user.is(tg_user_is_min);
}

}  // namespace

tg_way_end tg_gui_session_open_comments(tg_session& session, std::uint32_t post_id)
{
    const tg_peer channel = session.open.chat;
    if (session.state() == nullptr || post_id == 0 || session.open.is_thread || channel.kind != tg_peer_kind::channel)
        return tg_way_end::failed;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome =
        session.ask(answer, "messages.getDiscussionMessage", tg_mtproto_build_messages_get_discussion_message,
                    session.open.chat, post_id);
    if (outcome != tg_outcome::answered) {
        tg_gui_log(outcome == tg_outcome::refused ? "comments: Telegram gave no discussion"
                                                  : "comments: asking for the discussion failed");
        return end_of(outcome);
    }
    const discussion found = find_discussion(answer);
    if (found.root == 0) {
        tg_gui_log("comments: the discussion group is not in the answer");
        return tg_way_end::nobody;
    }
    if (!keep_group(session, answer, found.group)) {
        tg_gui_log("comments: the discussion group could not be kept");
        return tg_way_end::failed;
    }
    tg_gui_session_visit(session, found.group, {.thread = found.root});
    session.commented = {channel, post_id};
    tg_gui_log(session.open.is_thread ? "comments: open" : "comments: the group did not open as a thread");
    return session.open.is_thread ? tg_way_end::opened : tg_way_end::failed;
}

bool tg_gui_session_comments_back(tg_session& session)
{
    if (!session.open.is_thread || !session.commented.channel)
        return false;
    const tg_commented_post post = session.commented;
    tg_gui_session_visit(session, post.channel);
    tg_gui_session_jump_to_message(session, post.id);
    tg_gui_log("comments: back to the channel");
    return true;
}

tg_way_end tg_gui_session_find_username(tg_session& session, std::string_view name, tg_peer_cache_entry& chat)
{
    constexpr std::size_t longest = 64;
    static tg_peer_cache found;
    if (!session.is_open || name.empty() || name.size() > longest)
        return tg_way_end::failed;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = resolve(session, name, answer);
    if (is_name_refused(session)) {
        tg_gui_log("link: Telegram knows no chat of that name");
        return tg_way_end::nobody;
    }
    if (outcome != tg_outcome::answered ||
        tg_mtproto_parse_resolved_peer_cache(answer, found) != tg_mtproto_tl_status::ok || found.count == 0) {
        tg_gui_log("link: the name could not be asked");
        return tg_way_end::failed;
    }
    const std::span chats = found.entries();
    const auto same = std::ranges::find_if(
        chats, [name](const tg_peer_cache_entry& each) { return is_same_name(each.username, name); });
    chat = same != chats.end() ? *same : chats.front();
    return tg_way_end::opened;
}

tg_way_end tg_gui_session_open_username(tg_session& session, std::string_view name, std::uint32_t message_id)
{
    tg_peer_cache_entry chat;
    const tg_way_end end = tg_gui_session_find_username(session, name, chat);
    if (end != tg_way_end::opened)
        return end;
    if (!tg_gui_search_open_entry(session, chat)) {
        tg_gui_log("link: the chat could not be opened");
        return tg_way_end::failed;
    }
    if (message_id != 0)
        tg_gui_session_jump_to_message(session, message_id);
    tg_gui_log("link: a chat opened by its name");
    return tg_way_end::opened;
}

tg_way_end tg_gui_session_message_sender(tg_session& session, std::uint32_t message_id)
{
    const tg_input_peer& chat = session.open.chat;
    if (session.state() == nullptr || !chat.is_group())
        return tg_way_end::failed;
    const tg_peer sender = sender_of(session.window->state, message_id);
    if (!sender)
        return tg_way_end::nobody;
    tg_mtproto_rpc_result answer;
    tg_user_record user;
    const tg_outcome outcome = session.ask(answer, "users.getUsers (message sender)",
                                           tg_mtproto_build_users_get_user_from_message, chat, message_id, sender.id);
    if (outcome != tg_outcome::answered) {
        tg_gui_log(outcome == tg_outcome::refused ? "sender: Telegram refused" : "sender: no user to open");
        return end_of(outcome);
    }
    if (tg_mtproto_parse_user_vector_first(answer, user) != tg_mtproto_tl_status::ok ||
        !can_be_written_to(user, sender)) {
        tg_gui_log("sender: not a user that can be written to");
        return tg_way_end::nobody;
    }
    tg_gui_log("sender: full user known, opening the chat");
    tg_peer_cache_entry entry;
    entry.peer = sender;
    entry.learn(user);
    return tg_gui_search_open_entry(session, entry) ? tg_way_end::opened : tg_way_end::failed;
}
