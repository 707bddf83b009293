/*
 * Keeps the pinned messages of the open chat in `session.pinned`, and copies one of them into the
 * bar of the window. A reading that is due asks Telegram's search, lets take() replace the list,
 * has heed_wanted() put back a new pin that the answer lacks, and ends in tg_show_pinned(). A pin
 * or unpin that Telegram has accepted changes the same list at once. Until the search agrees,
 * `wanted` holds the message to show and `gone` the one to leave out, so that a late answer
 * doesn't undo what the user sees.
 */
#include "tg_message_pins.hpp"

#include <algorithm>

#include "tg_ask.hpp"
#include "tg_gui_text.hpp"
#include "tg_history_requests.hpp"
#include "tg_lent_messages.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_message_requests.hpp"

namespace {

// Both the number asked for and the most that the list holds; put_wanted() makes room before it
// inserts.
constexpr std::uint32_t most_pinned = 50;

using pinned_text = tg_display_text<256>;

const char* text_of_media()
{
    return tg_str(1779, "Message");
}

pinned_text one_line(std::string_view display_text)
{
    // A message that leaves no text gets a general word, so that the bar is never blank and
    // heed_wanted() can tell it from one whose text isn't known.
    pinned_text line;
    tg_gui_line_of(line, display_text);
    if (line.empty())
        line = text_of_media();
    return line;
}

// --- the list ---

// The one that was pinned here last, also where it is too old for the list.
void put_wanted(tg_session_pinned& pinned)
{
    std::vector<tg_pinned_message>& list = pinned.messages;
    const tg_pinned_message& wanted = pinned.wanted;
    if (pinned.place_of(wanted.id) == list.size()) {
        // The list runs from the highest id down, so the new one goes before the first lower id:
        // 60 goes into 90, 70, 50 ahead of 50.
        const auto older = [&wanted](const tg_pinned_message& each) { return each.id <= wanted.id; };
        // With 50 listed, 7 older and 10 as the last id, a wanted 60 pushes 10 out and `older`
        // becomes 8. A wanted 5 was one of those 7 and trades places with 10, so `older` stays 7.
        if (list.size() == most_pinned) {
            // The last one goes behind the list. An old one comes from there, and as many stay.
            pinned.older += wanted.id > list.back().id ? 1U : 0U;
            list.pop_back();
        }
        list.insert(std::ranges::find_if(list, older), wanted);
    }
    pinned.shown = pinned.place_of(wanted.id);
}

// --- from Telegram ---

bool is_listed(const tg_session& session, const tg_message_record& message)
{
    // The search may still find what was just unpinned, so `gone` is left out here. Service
    // messages and those hidden in this chat don't count either.
    return message.id != 0 && message.action == 0 && message.id != session.pinned.gone &&
           !session.is_hidden(session.open.chat, message.id);
}

void take(tg_session& session, const tg_message_text_list& page)
{
    const std::span found = page.records();
    tg_session_pinned& pinned = session.pinned;
    // Remembered by id, since positions shift when the list is filled anew.
    const std::uint32_t shown = pinned.shown < pinned.messages.size() ? pinned.messages[pinned.shown].id : 0;
    pinned.messages.clear();
    // Counts what the answer held, before is_listed() skips any, so that a skipped message isn't
    // taken for an older one. A total of 57 with 50 given leaves 7; a total below the number given
    // leaves 0 instead of wrapping round.
    pinned.older = page.total - std::min(page.total, page.vector_count);
    for (const tg_message_record& message : found) {
        if (pinned.messages.size() == most_pinned || !is_listed(session, message))
            continue;
        tg_display_text<512> text;
        tg_gui_driver_text_from_utf8(text, message.text);
        pinned.messages.push_back({message.id, one_line(text)});
    }
    // Must follow the loop, which still needs `gone`. It is forgotten once an answer comes without
    // that message.
    if (std::ranges::find(found, pinned.gone, &tg_message_record::id) == found.end())
        pinned.gone = 0;
    // If the message shown before has left the list, the bar starts again at the first one.
    const std::size_t before = pinned.place_of(shown);
    pinned.shown = before < pinned.messages.size() ? before : 0;
}

void heed_wanted(tg_session_pinned& pinned)
{
    if (pinned.wanted.id == 0)
        return;
    // Once the search knows the message, it is shown a last time and `wanted` is cleared.
    // Otherwise `wanted` stays, and the next reading puts it in again.
    const bool is_known = pinned.place_of(pinned.wanted.id) < pinned.messages.size();
    // Without a text it was pinned on another device, and isn't known here yet.
    if (is_known || !pinned.wanted.text.empty())
        put_wanted(pinned);
    if (is_known)
        pinned.wanted = {};
}

tg_outcome read_pinned(tg_session& session)
{
    tg_session_pinned& pinned = session.pinned;
    // In a part of a chat no pins are shown, so the bar is emptied without a request.
    if (session.open.is_part()) {
        pinned.messages.clear();
        tg_show_pinned(session);
        return tg_outcome::answered;
    }
    // The room for the answer is borrowed. If there is none now, the old list stays and the
    // reading is asked for again.
    const tg_lent_messages messages;
    if (!messages) {
        session.read_again(tg_reading::pinned);
        return tg_outcome::answered;
    }
    tg_message_search search{.limit = most_pinned, .filter = tg_search_filter::pinned};
    tg_mtproto_rpc_result answer;
    // The request takes `search` by reference, so that a smaller limit reaches the next try.
    tg_outcome outcome = tg_ask_for_fewer(search.limit, [&] {
        return session.ask(answer, "pinned message", tg_mtproto_build_messages_search, session.open.chat, search);
    });
    // An answer that can't be parsed counts as none, which keeps the old list from being replaced
    // by half a page.
    if (outcome == tg_outcome::answered &&
        tg_mtproto_parse_message_text_list(answer, *messages) != tg_mtproto_tl_status::ok)
        outcome = tg_outcome::no_answer;
    if (outcome != tg_outcome::answered) {
        tg_gui_log("pinned: could not ask");
        return outcome;
    }
    take(session, *messages);
    heed_wanted(pinned);
    tg_gui_log("pinned: %d", pinned.messages.size());
    tg_show_pinned(session);
    return outcome;
}

// --- what the user changes: it shows before Telegram's search knows ---

void note_pinned(tg_session& session, std::uint32_t message_id)
{
    tg_session_pinned& pinned = session.pinned;
    // The general word comes first, as the message may not be among the loaded rows. Without any
    // text, heed_wanted() would drop it from the list until the search finds it.
    pinned.wanted = {message_id, pinned_text(text_of_media())};
    if (const tg_gui_state* const state = session.state())
        if (const tg_gui_message_row* const row = state->messages.at(state->messages.place_of(message_id)))
            pinned.wanted.text = one_line(row->body());
    // Pinned again after it was unpinned: is_listed() would otherwise keep skipping it.
    if (pinned.gone == message_id)
        pinned.gone = 0;
    put_wanted(pinned);
}

}  // namespace

void tg_show_pinned(tg_session& session)
{
    tg_gui_state* const state = session.state();
    tg_session_pinned& pinned = session.pinned;
    if (state == nullptr)
        return;
    tg_gui_pinned_bar& bar = state->pinned;
    if (pinned.messages.empty()) {
        bar.text.clear();
        // Painted again only if the bar was there before; a repaint that is already due stays due.
        state->unpainted.all |= std::exchange(bar.present, false);
        return;
    }
    if (pinned.shown >= pinned.messages.size())
        pinned.shown = 0;
    const tg_pinned_message& message = pinned.messages[pinned.shown];
    const auto index = static_cast<std::int32_t>(pinned.shown) + 1;
    const auto count = static_cast<std::int32_t>(pinned.count());
    // A reading that brings nothing new causes no repaint.
    if (bar.present && bar.message_id == message.id && bar.index == index && bar.count == count &&
        bar.text == message.text.view())
        return;
    bar.present = true;
    bar.message_id = message.id;
    bar.text = message.text;
    bar.index = index;
    bar.count = count;
    state->unpainted.all = true;
}

void tg_gui_session_pinned_step(tg_session& session)
{
    if (session.state() != nullptr && session.open.chat)
        (void)session.read_when_due(tg_reading::pinned, read_pinned);
}

void tg_gui_session_pinned_next(tg_session& session)
{
    tg_session_pinned& pinned = session.pinned;
    // The user has moved on, so the next reading must not jump back to the message pinned last.
    pinned.wanted = {};
    if (pinned.messages.size() < 2)
        return;
    // Goes round: of three, place 2 is followed by place 0.
    pinned.shown = (pinned.shown + 1) % pinned.messages.size();
    tg_show_pinned(session);
}

bool tg_gui_session_message_pinned(const tg_session& session, std::uint32_t message_id)
{
    return session.pinned.place_of(message_id) < session.pinned.messages.size();
}

tg_outcome tg_gui_session_pin_message_as(tg_session& session, std::uint32_t message_id, bool is_pinned,
                                         tg_pin_reach reach)
{
    if (!session.open.chat || message_id == 0)
        return tg_outcome::failed;
    const bool is_private = !session.open.chat.is_group();
    // A private chat is always pinned silently; there, `quiet` sets the last argument of the
    // request instead, which limits the change to the user's own side. In a group, `quiet` merely
    // leaves out the notice.
    const bool is_quiet = is_private || reach == tg_pin_reach::quiet;
    const tg_pin_change change = !is_pinned ? tg_pin_change::unpin
                                 : is_quiet ? tg_pin_change::pin_silently
                                            : tg_pin_change::pin;
    const tg_outcome outcome =
        session.set("messages.updatePinnedMessage", tg_mtproto_build_messages_update_pinned_message, session.open.chat,
                    message_id, change, is_private && reach == tg_pin_reach::quiet);
    if (outcome != tg_outcome::answered) {
        tg_gui_log(outcome == tg_outcome::refused ? "pin: Telegram refused" : "pin: failed");
        return outcome;
    }
    tg_gui_log(is_pinned ? "pin: pinned" : "pin: unpinned");
    if (is_pinned) {
        note_pinned(session, message_id);
    } else {
        session.pinned.drop(message_id);
        // Keeps the reading asked for below from listing it again if the search lags behind.
        session.pinned.gone = message_id;
    }
    tg_show_pinned(session);
    session.front.on_pin(message_id, is_pinned);
    session.read_again(tg_reading::pinned);
    return tg_outcome::answered;
}
