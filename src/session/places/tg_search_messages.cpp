/*
 * Searches messages in the open chat or in all chats and shows the hits as sidebar rows, page by
 * page. A search starts a new list; a further page takes away the last row, which offers more,
 * adds its hits below and puts that row back where it is due. What a further page needs is kept in
 * `session.search`: for the open chat the words and the place they belong to, for all chats also
 * the offset, the number of hits and the peers. Opening a hit from all chats depends on those
 * peers, so they last until the next such search begins.
 */
#include "tg_chat_room.hpp"
#include "tg_found_chat.hpp"
#include "tg_lent_messages.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_message_view.hpp"
#include "tg_place_page.hpp"
#include "tg_search.hpp"

namespace {

constexpr std::uint32_t page_length = 20;

// The old words are gone even when this fails, as it does for empty input or when the new ones
// can't be appended.
bool to_words(const tg_session& session, std::string_view typed, tg_search_words& words)
{
    words.clear();
    return !typed.empty() && words.append(session.utf8_of_typed(typed));
}

// --- the rows ---

void add_more_row(tg_gui_state& state)
{
    // There is no such row without a hit above it, nor when the list is too full. Callers
    // therefore have to look whether it was added.
    constexpr std::int32_t most = 126;
    if (state.chats.count < 1 || state.chats.count > most)
        return;
    tg_gui_chat_row& row = *state.chats.add({tg_row_kind::more_messages});
    row.title = tg_str(1784, "More results...");
    row.preview = tg_str(1785, "Older messages that match");
    row.initials = "+";
}

// More than one row is asked for, so that a hit always stands above the last one. The search for
// older messages in the open chat reads its offset from there.
bool ends_with_more_row(const tg_gui_state& state)
{
    return state.sidebar.shows == tg_gui_list::hits && state.chats.count > 1 &&
           state.chats.rows().back().kind == tg_row_kind::more_messages;
}

// A further page goes below the hits that are there: the row for more makes room, and comes back where there are more,
// or where the page couldn't be read.
template <class function>
tg_search_page read_below(tg_gui_state& state, const function& read)
{
    // Takes away the last row without looking at it: callers must have checked with
    // `ends_with_more_row` first.
    --state.chats.count;
    const tg_search_page page = read();
    // After a page that was read, the reader itself has decided about the row, and adding it here
    // would double it.
    if (page.end != tg_search_end::done)
        add_more_row(state);
    return page;
}

// --- in the open chat ---

tg_search_page read_hits(tg_session& session, const tg_search_words& words, std::uint32_t below)
{
    tg_gui_state& state = session.window->state;
    tg_gui_log(below == 0 ? "search_messages: start" : "search_messages: next page");
    const std::int32_t before = state.chats.count;
    tg_place_page page;
    const tg_outcome outcome = page.fetch(session, {.offset_id = below, .limit = page_length}, words);
    tg_gui_search_driver rows(state);
    rows.chat = session.chat_with(session.open.chat);
    // New rows go behind those that are there, so a further page continues the list.
    rows.insertion = before;
    page.show(session, rows);
    tg_gui_log("search_messages: done");
    if (outcome != tg_outcome::answered)
        return {};
    if (page.is_full())
        add_more_row(state);
    // A full page doesn't prove that the row was added, since the list may have no room. With 20
    // rows before and 20 new hits the count is 41 with the row, and 41 - 20 - 1 gives 20 hits.
    const std::int32_t more_row = page.is_full() && ends_with_more_row(state) ? 1 : 0;
    return {tg_search_end::done, static_cast<std::size_t>(state.chats.count - before - more_row)};
}

// --- in all chats ---

const tg_peer_cache_entry* openable(const tg_session& session, const tg_peer& chat)
{
    // Looks only among the peers learned from this search's answers. One that is there but can't
    // be reached counts as absent.
    const tg_peer_cache_entry* const entry = session.search.chats.find(session.peer_in(chat));
    return entry != nullptr && entry->input_peer().is_reachable() ? entry : nullptr;
}

// Who wrote it, where the chat's name doesn't say it.
std::string_view writer_of(const tg_session& session, const tg_message_record& message, const tg_peer& chat)
{
    const bool is_kept = chat.kind == tg_peer_kind::self;
    if (message.outgoing && !is_kept)
        return tg_locale_utf8(tg_str(1822, "You"));
    // In a chat with one person the title already names the writer. Among the saved messages only
    // a forwarded one has a writer worth naming.
    const bool names_writer = chat.is_group() || (is_kept && message.forwarded);
    return names_writer ? tg_name_among(session.search.chats, message.from) : std::string_view();
}

void show_hit(tg_session& session, tg_gui_search_driver& rows, const tg_message_record& message, const tg_peer& chat)
{
    // A hit in a group reads "Anna: hello", one's own "You: hello", and where no writer is named
    // just "hello".
    tg_utf8_text<512> line(writer_of(session, message, chat));
    if (!line.empty())
        line.append(": ");
    line.append(message.text);
    tg_chat_message_view hit;
    hit.id = message.id;
    hit.text = line;
    hit.date = session.local_time(message.date);
    hit.sender_name = chat.kind == tg_peer_kind::self ? tg_locale_utf8(tg_str(1786, "Saved Messages"))
                                                      : tg_name_among(session.search.chats, chat);
    // Set anew for each hit, as neighbouring rows may belong to different chats.
    rows.chat = chat;
    rows.on_message(hit);
}

// Leaves out messages that only report an action, those hidden here, and those whose chat couldn't
// be opened from the row.
bool is_hit(const tg_session& session, const tg_message_record& message, const tg_peer& chat)
{
    return message.id != 0 && message.action == 0 && !session.is_hidden(chat, message.id) &&
           openable(session, chat) != nullptr;
}

// Those of all hits need nearly all the room. An answer also tells of people who only reacted.
void learn_chats_and_writers(tg_peer_cache& known, const tg_message_text_list& page,
                             const tg_mtproto_rpc_result& answer)
{
    // The chats and writers of this page are named first, and only then is the answer scanned for
    // users and chats.
    for (const tg_peer& chat : page.chats())
        tg_peer_cache_expect(known, chat);
    for (const tg_message_record& message : page.records())
        tg_peer_cache_expect(known, message.from);
    tg_peer_cache_scan_users(answer, known);
    tg_peer_cache_scan_chats(answer, known);
}

// The next page begins behind the last message. Not every answer tells the rate that goes with it.
void note_end(tg_session& session, const tg_message_text_list& page)
{
    tg_session_search& search = session.search;
    // Each early return below thus ends the search, as there would be no offset to go on from.
    search.has_more = false;
    if (page.count == 0)
        return;
    // The last message of the page counts even if it is no hit and gets no row; otherwise the next
    // page would bring it again.
    const tg_message_record& last = page.records().back();
    const tg_peer_cache_entry* const chat = openable(session, page.chats().back());
    if (chat == nullptr || last.id == 0)
        return;
    search.last_chat = chat->input_peer();
    search.last_id = last.id;
    // Without a rate in the answer, the date of the last message takes its place.
    search.next_rate = page.next_rate.value_or(last.date);
    // The length of the answer's own list decides, not the number of hits: 20 may leave more
    // behind, 19 are the end.
    search.has_more = page.vector_count >= page_length;
}

// The newest stands on top; each row pushes the ones below it down.
std::size_t show_hits(tg_session& session, const tg_message_text_list& page)
{
    // Counts over all pages of a search. With 55 shown, a page of 20 hits gives only its first 5,
    // and then no more are offered.
    constexpr std::size_t most_hits = 60;
    tg_session_search& search = session.search;
    tg_gui_state& state = session.window->state;
    // Must come before the loop, where `is_hit` asks which messages are hidden.
    session.chats.hidden_messages.load();
    std::vector<std::size_t> hits;
    for (std::size_t i = 0; i < page.count; ++i)
        if (search.global_hits + hits.size() < most_hits && is_hit(session, page.records()[i], page.chats()[i]))
            hits.push_back(i);
    tg_gui_search_driver rows(state);
    rows.insertion = state.chats.count;
    // The place of insertion stays the same, so the page is walked from its end to come out in its
    // own order.
    for (auto hit = hits.rbegin(); hit != hits.rend(); ++hit)
        show_hit(session, rows, page.records()[*hit], session.chat_with(page.chats()[*hit]));
    search.global_hits += hits.size();
    // Can only take back what `note_end` has found, so that one has to run first.
    search.has_more = search.has_more && search.global_hits < most_hits;
    if (search.has_more)
        add_more_row(state);
    return hits.size();
}

tg_search_page read_global_hits(tg_session& session, const tg_global_search_page& wish)
{
    const tg_lent_messages page;
    tg_gui_log(wish.offset_id == 0 ? "search_global: start" : "search_global: next page");
    tg_mtproto_rpc_result answer;
    // Without a lent page nothing is asked. A failure up to here leaves the offset as it was, and
    // the same page can be asked for again.
    if (!page || session.ask(answer, "messages.searchGlobal", tg_mtproto_build_messages_search_global,
                             session.search.global_words.view(), wish) != tg_outcome::answered) {
        tg_gui_log("search_global: failed");
        return {};
    }
    if (tg_mtproto_parse_message_text_list(answer, *page) != tg_mtproto_tl_status::ok) {
        tg_gui_log("search_global: unreadable reply");
        return {};
    }
    // The order matters: `note_end` and `show_hits` both look up chats that are learned here, and
    // `show_hits` needs the `has_more` that `note_end` sets.
    learn_chats_and_writers(session.search.chats, *page, answer);
    note_end(session, *page);
    const std::size_t hits = show_hits(session, *page);
    tg_gui_log("search_global: done");
    return {tg_search_end::done, hits};
}

}  // namespace

tg_search_page tg_gui_session_search_messages(tg_session& session, std::string_view words)
{
    tg_search_words wanted;
    tg_session_search& search = session.search;
    // Emptied first and set again only after a page was read, so that a failed search leaves
    // nothing to go on with.
    search.words.clear();
    if (session.state() == nullptr || !session.open.chat || !to_words(session, words, wanted))
        return {};
    tg_gui_show_list(session.window->state, tg_gui_list::hits);
    const tg_search_page page = read_hits(session, wanted, 0);
    if (page.end == tg_search_end::done) {
        search.words = wanted;
        // Kept to notice when the user has gone to another chat or topic, where these words and
        // offsets don't belong.
        search.chat = session.open.chat;
        search.topic = session.open.topic;
    }
    return page;
}

tg_search_page tg_gui_session_search_messages_more(tg_session& session)
{
    const tg_session_search& search = session.search;
    if (search.words.empty() || search.chat != session.open.chat || search.topic != session.open.topic ||
        !ends_with_more_row(session.window->state))
        return {tg_search_end::outdated};
    tg_gui_state& state = session.window->state;
    // The last hit stands just above the row for more: with hits 90, 75 and 61, the next page
    // starts from 61. It has to be read before `read_below` takes that row away.
    const std::uint32_t oldest = state.chats.rows().rbegin()[1].item_id;
    return read_below(state, [&] { return read_hits(session, search.words, oldest); });
}

tg_search_page tg_gui_session_search_global(tg_session& session, std::string_view words)
{
    tg_session_search& search = session.search;
    search.global_hits = 0;
    search.has_more = false;
    if (!session.is_open || session.state() == nullptr || !to_words(session, words, search.global_words))
        return {};
    // Only once a new search is certain: after empty words the rows that are still there need
    // these peers to be opened.
    search.chats.clear();
    tg_gui_show_list(session.window->state, tg_gui_list::hits);
    return read_global_hits(session, {.limit = page_length});
}

tg_search_page tg_gui_session_search_global_more(tg_session& session)
{
    const tg_session_search& search = session.search;
    // More hits alone aren't enough, because the sidebar may show another list by now.
    if (!search.has_more || !ends_with_more_row(session.window->state))
        return {tg_search_end::outdated};
    return read_below(session.window->state, [&] {
        return read_global_hits(session, {.limit = page_length,
                                          .offset_rate = search.next_rate,
                                          .offset_peer = search.last_chat,
                                          .offset_id = search.last_id});
    });
}

tg_jump tg_gui_session_search_global_open(tg_session& session, const tg_row_id& hit)
{
    if (!session.is_open || session.state() == nullptr || hit.kind != tg_row_kind::message)
        return tg_jump::failed;
    // An open thread may belong to the hit's own chat. A hit from all chats still has to leave it,
    // so the chat is visited anew.
    const bool leaves_comments = session.open.is_thread && session.window->state.search.all_chats;
    if (!session.is_open_chat(hit.peer) || leaves_comments) {
        const tg_peer_cache_entry* const chat = openable(session, hit.peer);
        const bool is_kept = hit.peer.kind == tg_peer_kind::self;
        // The saved messages need no entry. Any other chat must be among the learned peers and be
        // accepted into the session's own, or nothing is opened.
        if (!is_kept && (chat == nullptr || !tg_gui_search_cache_entry(session, *chat)))
            return tg_jump::failed;
        // Behind the hits.
        session.chats.shows_archive = session.chats.archived.contains(tg_archived_chat(hit.peer));
        tg_gui_session_visit(session, hit.peer);
    }
    const tg_jump end = tg_gui_session_jump_to_message(session, hit.item_id);
    tg_gui_chat_list& rows = session.window->state.chats;
    // Looked up by its id after the visit and the jump, and selected even when the jump failed.
    rows.selected = rows.place_of(hit);
    return end;
}
