/*
 * Fetches messages of the open place page by page and hands them to a front end. A fetch picks the
 * request by search text and topic, asks for fewer messages where the answer is too large, reads
 * the answer into the lent list, and lets the session learn from it: people, polls, rights,
 * statuses. Showing then walks that list from its end, so it has to follow a fetch. The two
 * readers at the end are built on these steps, and keep session.open.newest_id as the border
 * between what was dealt with and what is new.
 */
#include "tg_place_page.hpp"

#include <algorithm>

#include "tg_ask.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_message_view.hpp"
#include "tg_named_people.hpp"
#include "tg_photos.hpp"
#include "tg_session_drafts.hpp"
#include "tg_take_last_messages.hpp"
#include "tg_writing_rights.hpp"

namespace {

// --- chats whose messages are so long that a usual page is too large ---

struct short_pages {
    tg_peer chat;
    std::uint32_t limit = 0;
};
// Outlives the page objects, so that a chat once brought down from 60 messages to 15 is asked for
// 15 at once the next time.
tg_news_of<short_pages, &short_pages::chat> known_short;

std::uint32_t longest_page(const tg_peer& chat)
{
    const short_pages* const known = known_short.find(chat);
    return known != nullptr ? known->limit : UINT32_MAX;
}

void log_document(const tg_message_record& message)
{
    const tg_document_ref& document = message.document;
    const tg_photo_ref& photo = message.photo;
    const auto or_dash = [](std::string_view text) { return text.empty() ? std::string_view("-") : text; };
    tg_gui_log("doc: kind=%u attrs=%lu mime=%.24s thumb=%s %lux%lu %lu b stripped=%lu has_photo=%d from_doc=%d",
               static_cast<unsigned>(document.kind), document.attributes, or_dash(document.mime_type),
               or_dash(photo.display.type), photo.display.width, photo.display.height, photo.display.bytes,
               photo.stripped.size(), photo.usable, photo.is_document_thumb);
}

// The newest ones last, since there isn't room for all.
void keep_polls(tg_session& session, tg_message_text_list& page)
{
    const std::span messages = std::span(page.record_list).first(page.count);
    for (auto poll = page.polls.rbegin(); poll != page.polls.rend(); ++poll)
        for (tg_message_record& message : messages)
            if (message.extras.poll_id == poll->id)
                tg_keep_message_poll(session.polls, *poll, message.text);
}

// Who was removed reads so, and isn't told more. A group can also have moved, with everybody in it.
void heed_rights(tg_session& session, tg_outcome outcome)
{
    // Somebody may have deleted it while nobody could tell.
    if (outcome == tg_outcome::refused && session.open.topic != 0 && session.refusal().ends_with("_ID_INVALID"))
        session.open.is_deleted = true;
    // People are looked up only after an answer, which has just renewed them. Without an answer
    // neither case holds, and the place stays as it was: a lost connection doesn't end it.
    const tg_peer_cache_entry* const chat =
        outcome == tg_outcome::answered ? session.people.find(session.open.chat) : nullptr;
    const bool is_removed =
        outcome == tg_outcome::refused && session.refusal().find("CHANNEL_PRIVATE") != std::string_view::npos;
    if (!is_removed && chat == nullptr)
        return;
    tg_open_place& open = session.open;
    open.has_ended = is_removed || chat->has_ended;
    // An entry without rights leaves those known before in force.
    if (chat != nullptr && chat->rights)
        open.rights = *chat->rights;
    // Chosen even while the place goes on, but told only if has_ended is set. The move is tested
    // first, because a group that moved would also fit the wording for groups.
    open.end = chat != nullptr && chat->moved_to != 0
                   ? tg_wording{2530, "It became a supergroup: people write there now"}
               : open.chat.is_group() ? tg_wording{2531, "You are not in this chat any more"}
                                      : tg_wording{2632, "This account was deleted: nobody reads here"};
    tg_gui_session_show_rights(session);
    // Tells only a change: of three refusals in a row the first is told, and the others find
    // told_end set already. If the place opens again, an empty text takes the notice back.
    if (std::exchange(open.told_end, open.has_ended) != open.has_ended)
        session.front.on_place_end(open.has_ended ? tg_locale_utf8(tg_str(open.end)) : "");
}

// Whoever writes in a group can be mentioned there.
void note_authors(tg_session& session, std::span<const tg_message_record> messages)
{
    if (!session.open.chat.is_group())
        return;
    for (const tg_message_record& message : messages)
        if (const tg_peer_cache_entry* const author = session.people.find(message.from))
            session.mentions.people.note(*author);
}

// --- news ---

// A console keeps what it shows, so that all of them follow there, the oldest first. What is too much for now is left
// for the next time.
tg_outcome show_all_newer(tg_session& session, tg_place_page& page, std::uint32_t& shown)
{
    constexpr int most_pages = 4;
    constexpr std::int32_t newer = 30;
    // A reference, so each page moves the session's border at once. If the third page fails, the
    // next reading goes on after the second.
    std::uint32_t& newest_id = session.open.newest_id;
    for (int count = 0; count < most_pages; ++count) {
        // With newest_id 100 this asks around 101: up to 30 messages from 101 on, and about as
        // many older ones, which show leaves out. Four such pages bring at most 120 new messages
        // in one call.
        const tg_outcome outcome =
            page.fetch(session, {.offset_id = newest_id + 1, .add_offset = -newer, .limit = 2 * newer});
        // The second test ends the loop when nothing newer came. A failure after some messages
        // were shown still counts as answered, so that the caller hears of them.
        if (outcome != tg_outcome::answered || page.newest_id() <= newest_id)
            return shown > 0 ? tg_outcome::answered : outcome;
        shown += page.show(session, session.front, newest_id);
        newest_id = page.newest_id();
    }
    return tg_outcome::answered;
}

}  // namespace

tg_outcome tg_place_page::ask(tg_session& session)
{
    const tg_open_place& open = session.open;
    // Only channels have topics and comments.
    const std::uint32_t topic = open.chat.kind == tg_peer_kind::channel ? open.topic : 0;
    // A copy, since ask can run again with a lower limit and has to bound the offset anew from the
    // wish. An add_offset of -30 stays with a limit of 60, but becomes -10 with 20; otherwise the
    // page could end before it reaches the message it is meant to surround.
    tg_history_page page = wish_;
    // A page around a message holds it also when it is short.
    page.add_offset = std::max(page.add_offset, -static_cast<std::int32_t>((page.limit + 1) / 2));

    tg_mtproto_rpc_result answer;
    tg_outcome outcome;
    // A search goes first and takes the topic along, but add_offset and offset_date have no part
    // in it.
    if (!text_.empty())
        outcome = session.ask(
            answer, "messages.search", tg_mtproto_build_messages_search, open.chat,
            tg_message_search{.text = text_, .limit = page.limit, .offset_id = page.offset_id, .topic = topic});
    else if (topic != 0)
        outcome =
            session.ask(answer, "messages.getReplies", tg_mtproto_build_messages_get_replies, open.chat, topic, page);
    else
        outcome = session.ask(answer, "messages.getHistory", tg_mtproto_build_messages_get_history, open.chat, page);
    if (const std::optional<tg_mtproto_rpc_error> error = tg_mtproto_parse_rpc_error(answer))
        tg_gui_log("hist: rpc error %ld %.48s", error->code, error->text);
    return outcome == tg_outcome::answered ? read(session, answer) : outcome;
}

tg_outcome tg_place_page::read(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    tg_message_text_list& list = *list_;
    const bool is_read = tg_mtproto_parse_message_text_list(answer, list) == tg_mtproto_tl_status::ok;
    tg_gui_log("hist[%s]: kept=%lu page=%lu total=%lu trunc=%d abort=0x%08lx resync=%lu/%lu body=%lu",
               session.open.label, list.count, list.vector_count, list.total, list.truncated, list.first_unreadable,
               list.skipped, list.vector_count, answer.body.size());
    // An unreadable answer counts as none, so heed_rights changes nothing and fetch empties the
    // list.
    if (!is_read)
        return tg_outcome::no_answer;
    keep_polls(session, list);
    tg_keep_given_names(session, [&] { tg_mtproto_parse_message_peers(answer, list, session.people); });
    session.note_forums(session.people);
    session.chats.hidden_messages.load();
    // Looks the authors up in session.people, so it has to come after the peers of this answer
    // were read.
    note_authors(session, list.records());
    keep_what_it_tells(session, answer);
    return tg_outcome::answered;
}

void tg_place_page::keep_what_it_tells(tg_session& session, const tg_mtproto_rpc_result& answer) const
{
    const tg_peer& chat = session.open.chat;
    // What a search finds is only a selection, and says nothing about the newest message of the
    // chat.
    if (!text_.empty())
        return;
    tg_gui_draft_look_for(session, messages());
    tg_user_record user;
    if (chat.kind == tg_peer_kind::user && tg_mtproto_find_user(answer, chat.id, user)) {
        const bool is_bot = user.is(tg_user_is_bot);
        // An unknown presence isn't noted for a person, but a bot is noted in any case, for the
        // mark that it is one.
        if (is_bot || user.status.presence != tg_presence::unknown)
            session.news.statuses.note({user.id, user.status, is_bot});
    }
    // Only a page without any offset surely begins at the top of the chat, and a topic's newest
    // message needn't be the chat's.
    const bool is_newest =
        session.open.topic == 0 && wish_.offset_id == 0 && wish_.offset_date == 0 && wish_.add_offset == 0;
    if (is_newest && list_->count > 0)
        tg_gui_last_take_top_message(session, *std::ranges::max_element(messages(), {}, &tg_message_record::id), chat,
                                     answer);
}

tg_outcome tg_place_page::fetch(tg_session& session, const tg_history_page& wish, std::string_view text)
{
    // Leaves before heed_rights, which would otherwise take this refusal for one from the server
    // and judge by an error text that belongs to another request.
    if (!list_)
        return tg_outcome::refused;
    if (!session.open.chat)
        tg_gui_log("hist: peer load fail");
    wish_ = wish;
    text_ = text;
    const tg_peer chat = session.open.chat;
    wish_.limit = std::min(wish.limit, longest_page(chat));
    const std::uint32_t usual = wish_.limit;
    // Lowers wish_.limit itself, and is_full relies on that: 15 messages are a full page after 15
    // were asked for, but would look like the end of the history against the 60 wished for.
    const tg_outcome outcome = tg_ask_for_fewer(wish_.limit, [&] { return ask(session); });
    if (wish_.limit < usual) {
        tg_gui_log("hist: page too large, asked %lu", wish_.limit);
        known_short.note({chat, wish_.limit});
    }
    heed_rights(session, outcome);
    if (outcome != tg_outcome::answered) {
        tg_gui_log("hist: query fail rc=%d", static_cast<int>(outcome));
        // Also drops what an earlier fetch of the same page left, so that messages() is empty and
        // both end ids are 0.
        list_->count = 0;
    }
    return outcome;
}

std::span<const tg_message_record> tg_place_page::messages() const
{
    return list_ ? list_->records() : std::span<const tg_message_record>();
}

std::uint32_t tg_place_page::newest_id() const
{
    const std::span page = messages();
    return page.empty() ? 0 : std::ranges::max_element(page, {}, &tg_message_record::id)->id;
}

std::uint32_t tg_place_page::oldest_id() const
{
    const std::span page = messages();
    return page.empty() ? 0 : std::ranges::min_element(page, {}, &tg_message_record::id)->id;
}

std::uint32_t tg_place_page::show(tg_session& session, tg_chat_engine_ops& to, std::uint32_t above) const
{
    std::uint32_t shown = 0;
    std::uint64_t album = 0;
    const std::span page = messages();
    for (auto message = page.rbegin(); message != page.rend(); ++message) {
        // Comes before the album is noted: if the first piece is hidden, the next one shown
        // carries the forward line in its place.
        if (message->id <= above || session.is_hidden(session.open.chat, message->id))
            continue;
        const bool continues_album = tg_continues_album(*message, album);
        // For albums 7, 7, 0 the forward line is shown, hidden, shown. Search results never have
        // one.
        tg_message_view view(session, *message,
                             !text_.empty() || continues_album ? tg_forward_line::hidden : tg_forward_line::shown);
        if (message->extras.document && tg_gui_log_is_enabled())
            log_document(*message);
        // A window shows photos, and looks for the answered message among its rows.
        if (session.window != nullptr)
            tg_gui_photo_meet(session, message->photo, view.extras.picture);
        else
            view.quote_from(page);
        // The view and its text buffers end with this turn of the loop, so a front end has to copy
        // what it wants to keep.
        to.on_message(view);
        ++shown;
    }
    return shown;
}

tg_outcome tg_show_newest(tg_session& session, std::uint32_t& shown)
{
    constexpr std::uint32_t page_length = 60;
    constexpr int most_hidden_pages = 5;  // 256 messages can be hidden
    shown = 0;
    tg_place_page page;
    tg_outcome outcome = page.fetch(session, {.limit = page_length});
    // Leaves before the rows are cleared, so that a failed request doesn't empty the screen.
    if (outcome != tg_outcome::answered)
        return outcome;
    // Taken now, because reading further back overwrites the page.
    const std::uint32_t newest = page.newest_id();
    // Between those that are there and these, some may be missing.
    session.front.on_messages_leave();
    shown = page.show(session, session.front);
    // The user may have hidden all of a page, and reads back from what he sees.
    for (int pages = 0; pages < most_hidden_pages && shown == 0 && page.is_full(); ++pages) {
        outcome = page.fetch(session, {.offset_id = page.oldest_id(), .limit = page_length});
        if (outcome != tg_outcome::answered)
            return outcome;
        shown = page.show(session, session.front);
    }
    // Set even if all that was read is hidden, so that the next reading doesn't start from
    // nothing.
    session.open.newest_id = newest;
    if (tg_gui_state* const state = session.state())
        state->messages.more_older = static_cast<std::uint32_t>(state->messages.count) < page.total();
    return outcome;
}

tg_outcome tg_gui_session_read_newer(tg_session& session, std::uint32_t& shown)
{
    constexpr std::uint32_t usually_enough = 5;
    constexpr std::uint32_t whole_page = 60;
    tg_open_place& open = session.open;
    tg_place_page page;
    // A console that has shown nothing yet begins with the newest messages.
    const bool follows = open.newest_id != 0 || session.window != nullptr;
    // Also where pushes have shown what is in there: they don't tell everything.
    const auto leaves_gap = [&] { return follows && page.is_full() && page.oldest_id() > open.newest_id; };

    shown = 0;
    tg_outcome outcome = page.fetch(session, {.limit = usually_enough});
    // With newest_id 100, five messages from 103 to 107 may have left out 101 and 102, so a longer
    // page is asked for. Had they begun at 100 or below, the page would join what is known.
    if (outcome == tg_outcome::answered && leaves_gap())
        outcome = page.fetch(session, {.limit = whole_page});
    if (outcome != tg_outcome::answered)
        return outcome;
    // Where the front end accepts the gap, the page is shown as it is. Otherwise the same page
    // object is passed on, since a second one couldn't borrow the list while this one lives.
    if (leaves_gap() && !session.front.on_gap())
        return show_all_newer(session, page, shown);
    shown = page.show(session, session.front, open.newest_id);
    // Tests for the first reading, so it has to stand before newest_id is set.
    if (open.newest_id == 0)
        open.first_id = page.oldest_id();
    // The page can end lower than the border, or give 0 when empty. Going back would show messages
    // a second time.
    open.newest_id = std::max(open.newest_id, page.newest_id());
    return outcome;
}

void tg_gui_session_clear_rows(tg_session& session)
{
    session.front.on_messages_leave();
    // The last reading of reactions was for the rows that leave, so its state is reset with them.
    session.readings[tg_reading::reactions] = {};
}
