/*
 * Finds chats by name or username and leaves them in `session.chats.found`, from which a result is
 * later kept or opened. A search fills a local list step by step: the main list, the archive, the
 * contacts and then Telegram's wider search, each adding behind what is there.
 * `tg_gui_session_search_run` skips all that for a word with "@" in front and resolves one
 * username. Outcomes travel beside the list, because a failed step may still leave some chats in
 * it. Keeping a result needs a search before it, while opening by name runs its own.
 */
#include <algorithm>

#include "tg_account_requests.hpp"
#include "tg_chat_reader.hpp"
#include "tg_comments.hpp"
#include "tg_contacts.hpp"
#include "tg_display.hpp"
#include "tg_found_chat.hpp"
#include "tg_search.hpp"
#include "tg_user.hpp"

namespace {

constexpr std::uint32_t patience = 12;

using typed_name = tg_utf8_text<128>;
using chat_list = std::vector<tg_peer_cache_entry>;

typed_name name_from(const tg_session& session, std::string_view typed)
{
    typed_name name(session.utf8_of_typed(typed));
    name.replace_if(tg_is_tab_or_line_end, ' ');
    return typed_name(tg_mtproto_trim_line(name));
}

// An empty name fits everybody, which is how the list without a name comes about.
bool is_called(const tg_peer_cache_entry& chat, std::string_view name)
{
    return name.empty() || tg_name_contains(chat.title, name) || tg_name_contains(chat.username, name);
}

// The first entry for a peer stays and later ones are dropped, so a contact who already has a chat
// in the list isn't there twice.
void add(chat_list& found, const tg_peer_cache_entry& chat)
{
    if (chat.can_be_opened() && std::ranges::find(found, chat.peer, &tg_peer_cache_entry::peer) == found.end())
        found.push_back(chat);
}

// With a name, this counts for the list as a whole and not for each step: after 7 from the main
// list, the archive and the contacts can add 3 between them.
constexpr std::size_t most_named = 10;

// Telegram can't be asked for the user's chats by their name: they are read, and old ones in larger pages.
tg_outcome find_in_list(tg_session& session, std::uint32_t list, std::string_view name, chat_list& found)
{
    // One more than the sidebar has rows for: then there are others.
    constexpr std::size_t most_chats = 128 + 1;
    constexpr std::uint32_t old_per_page = 100;
    constexpr int pages_of_new = 8;
    // Bounds the requests when few chats fit: 8 pages of the usual length, then at most 8 of 100.
    constexpr int most_pages = 16;
    const std::size_t most = name.empty() ? most_chats : most_named;
    tg_chat_cursor cursor;
    tg_outcome outcome = tg_outcome::answered;
    for (int page = 0; page < most_pages && cursor.has_more && found.size() < most; ++page) {
        outcome = tg_read_dialogs(session, list, page < pages_of_new ? tg_dialogs_per_page : old_per_page, cursor);
        if (outcome != tg_outcome::answered)
            break;
        // A page may hold more that fit than there is room for, so the limit is tested for each
        // chat too.
        for (const tg_peer_cache_entry& chat : cursor.page.entries())
            if (found.size() < most && is_called(chat, name))
                add(found, chat);
    }
    // This is `answered` also when the page limit ended the loop, and without any request when the
    // list was full from the start.
    return outcome;
}

tg_outcome find_archived(tg_session& session, std::string_view name, chat_list& found)
{
    // What lies before this place came from the main list and must not be marked as archived. What
    // was added behind it is marked even if a later page failed.
    const std::size_t others = found.size();
    const tg_outcome outcome = find_in_list(session, tg_archive_list, name, found);
    // They open there.
    for (const tg_peer_cache_entry& chat : std::span(found).subspan(others))
        session.chats.archived.set(tg_archived_chat(chat.peer), true);
    return outcome;
}

// The user's chats by that name, archived ones too.
tg_outcome find_chats(tg_session& session, std::string_view name, chat_list& found)
{
    const tg_outcome outcome = find_in_list(session, tg_main_list, name, found);
    return outcome == tg_outcome::answered && session.chats.has_archive() ? find_archived(session, name, found)
                                                                          : outcome;
}

// There may be no chat with them yet.
tg_outcome find_contacts(tg_session& session, std::string_view name, chat_list& found)
{
    // With a full list there is nothing to add, and the request is spared.
    if (found.size() >= most_named)
        return tg_outcome::answered;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "contacts.getContacts", tg_mtproto_build_contacts_get_contacts);
    if (outcome != tg_outcome::answered)
        return outcome;
    tg_api_visitor users(answer, {tg_id::user});
    tg_user_record user;
    for (tg_api_found each; users.next(each) && found.size() < most_named;) {
        // A user that can't be read costs only himself, not the rest of the contacts.
        if (tg_mtproto_tl_read(each.in, user) != tg_mtproto_tl_status::ok)
            continue;
        tg_peer_cache_entry contact;
        contact.peer = {tg_peer_kind::user, user.id};
        contact.learn(user);
        if (is_called(contact, name))
            add(found, contact);
    }
    return outcome;
}

// Among all that Telegram knows, but for the user's contacts.
tg_outcome find_anywhere(tg_session& session, std::string_view name, chat_list& found)
{
    constexpr std::uint32_t most = 10;
    // Shared by all calls, so `found` gets copies of its entries.
    static tg_peer_cache answered;
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "contacts.search", tg_mtproto_build_contacts_search, name, most);
    if (outcome != tg_outcome::answered)
        return outcome;
    if (tg_mtproto_parse_contacts_search_peer_cache(answer, answered) != tg_mtproto_tl_status::ok)
        return tg_outcome::no_answer;
    for (const tg_peer_cache_entry& chat : answered.entries())
        add(found, chat);
    return outcome;
}

tg_outcome find_by_name(tg_session& session, std::string_view name, chat_list& found)
{
    if (name.empty())
        return find_in_list(session, tg_main_list, name, found);
    const tg_outcome chats = find_chats(session, name, found);
    // Taken before the contacts join the list: a contact alone doesn't keep the search from going
    // on among all that Telegram knows.
    const bool has_chat = !found.empty();
    const tg_outcome contacts = find_contacts(session, name, found);
    // A contact may bear the word by which the user looks for a channel. By one or two letters Telegram finds nobody.
    const tg_outcome others = has_chat ? tg_outcome::answered : find_anywhere(session, name, found);
    // If "an" fits no chat but the contact Anna, and Telegram refuses the word as too short, that
    // isn't a failure and Anna is still given.
    if (others != tg_outcome::answered && session.refusal() != "QUERY_TOO_SHORT")
        return others;
    return chats != tg_outcome::answered ? chats : contacts;
}

// Only whoever has it: a single hit is opened at once, or gets what is forwarded.
tg_outcome find_username(tg_session& session, std::string_view name, chat_list& found)
{
    tg_peer_cache_entry chat;
    // A lone "@" asks nothing and finds nobody. Nobody is an answer with an empty list, which the
    // caller can tell from a failure.
    const tg_way_end end = name.empty() ? tg_way_end::nobody : tg_gui_session_find_username(session, name, chat);
    if (end == tg_way_end::opened)
        found.push_back(chat);
    return end == tg_way_end::failed ? tg_outcome::failed : tg_outcome::answered;
}

}  // namespace

std::optional<std::size_t> tg_gui_session_search_run(tg_session& session, std::string_view name)
{
    // Cleared before the check, so that a closed session doesn't keep the results of an earlier
    // search.
    session.chats.found.clear();
    if (!session.is_open)
        return std::nullopt;
    const tg_session_step step(session, patience, tg_asked_by::user);
    const typed_name typed = name_from(session, name);
    const std::string_view wanted = typed;
    // "@ann" is looked up as a username, while "@ann lee" is searched as a name.
    const bool is_username = wanted.starts_with('@') && wanted.find(' ') == wanted.npos;
    chat_list found;
    const tg_outcome outcome =
        is_username ? find_username(session, wanted.substr(1), found) : find_by_name(session, wanted, found);
    // Stored whatever the outcome: after a failure the list may hold some chats, and the missing
    // count says that it isn't complete.
    session.chats.found = std::move(found);
    return outcome == tg_outcome::answered ? std::optional(session.chats.found.size()) : std::nullopt;
}

tg_outcome tg_gui_session_search_anywhere(tg_session& session, std::string_view name)
{
    const tg_session_step step(session, patience, tg_asked_by::user);
    const typed_name wanted = name_from(session, name);
    chat_list found;
    (void)find_chats(session, wanted, found);
    (void)find_contacts(session, wanted, found);
    // The two steps before may fail without a word: this outcome alone is given, and only when the
    // list is empty.
    const tg_outcome outcome = find_anywhere(session, wanted, found);
    session.chats.found = std::move(found);
    return session.chats.found.empty() ? outcome : tg_outcome::answered;
}

tg_peer tg_gui_session_search_keep_result(tg_session& session, const tg_peer& chat)
{
    const auto found = std::ranges::find(session.chats.found, chat, &tg_peer_cache_entry::peer);
    return found != session.chats.found.end() ? tg_gui_search_keep_entry(session, *found) : tg_peer();
}

bool tg_gui_session_search_open(tg_session& session, std::string_view name)
{
    // An incomplete search counts as no result here, even if it found somebody. The count is
    // tested first because `front` needs an entry.
    return tg_gui_session_search_run(session, name).value_or(0) > 0 &&
           tg_gui_search_open_entry(session, session.chats.found.front());
}
