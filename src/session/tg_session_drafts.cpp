#include "tg_session_drafts.hpp"

#include <algorithm>
#include <ranges>

#include "tg_gui_editing.hpp"
#include "tg_gui_markdown.hpp"
#include "tg_gui_text.hpp"
#include "tg_live_program.hpp"
#include "tg_locale.hpp"
#include "tg_message_parts.hpp"
#include "tg_outgoing_text.hpp"
#include "tg_scan.hpp"

namespace {

// Telegram keeps so much of a draft: a message.
constexpr std::size_t longest_saved = 4095;

// --- texts ---

bool has_markdown(const tg_session& session)
{
    return session.state() != nullptr && session.state()->options.markdown;
}

// Telegram gives back words and their formatting, for which there are several ways to type them.
bool means_the_same(const tg_session& session, const tg_draft& one, const tg_draft& other)
{
    static tg_gui_styled_text styled;
    static tg_gui_styled_text other_styled;
    const std::string& text = one.text.utf8();
    const std::string& other_text = other.text.utf8();
    if (tg_trimmed(text) == tg_trimmed(other_text))
        return true;
    return has_markdown(session) && tg_gui_markdown_parse(text, styled) &&
           tg_gui_markdown_parse(other_text, other_styled) && styled.text == other_styled.text &&
           std::ranges::is_permutation(styled.runs(), other_styled.runs());
}

// It only knows what it was given: the first message of a text, without the blanks around it.
bool tells_the_same(const tg_session& session, const tg_draft& told, const tg_draft& known)
{
    return told.reply_to == known.reply_to &&
           (means_the_same(session, told, known) ||
            tg_trimmed(tg_first_message(known.text)) == tg_trimmed(told.text.utf8()));
}

std::string joined(const std::string& first, const std::string& second)
{
    return first + (first.empty() || second.empty() ? "" : "\n") + second;
}

// Where whole lines stand in a text.
std::size_t place_of_lines(const std::string& text, std::string_view lines)
{
    return ('\n' + text + '\n').find('\n' + std::string(lines) + '\n');
}

std::string without_lines(std::string text, std::string_view lines)
{
    const std::size_t place = place_of_lines(text, lines);
    if (!lines.empty() && place != text.npos)
        text.erase(place - std::min<std::size_t>(place, 1), lines.size() + 1);
    return text;
}

// What Telegram has of a text, however it was formatted.
std::string words_of(const tg_session& session, std::string_view text)
{
    return std::string(tg_trimmed(tg_prepare_text(session, std::string(text), {}).text));
}

// A message that has arrived stands there as a line, or in a window before what was typed on.
std::string without_message(const tg_session& session, const std::string& text, std::string_view tried,
                            const tg_message_record& message)
{
    constexpr std::string_view blanks = " \n";
    tg_message_text plain;
    tg_gui_strip_markers(plain, message.text);
    // Without what is told of its links.
    const std::string_view words = tg_trimmed(plain.view().substr(0, message.words));
    if (session.state() == nullptr)
        return without_lines(text, words);
    std::string_view rest = text;
    tg_skip_all(rest, blanks);
    if (!tg_take_piece(rest, tried) || rest.find_first_not_of(blanks) == 0 || words_of(session, tried) != words)
        return text;
    tg_skip_all(rest, blanks);
    return std::string(rest);
}

// Both, as they were typed: in a window the user has typed on since, but a console's line is his last one. However
// often a text isn't sent, it stands there once.
tg_draft with_unsent(const tg_session& session, const tg_draft& unsent, tg_draft known)
{
    const std::string& text = unsent.text.utf8();
    const std::string& there = known.text.utf8();
    if (place_of_lines(there, text) == there.npos)
        known.text = tg_original_text(session.state() != nullptr ? joined(text, there) : joined(there, text));
    known.named.insert(known.named.end(), unsent.named.begin(), unsent.named.end());
    if (unsent.may_have_arrived() && !text.empty()) {
        known.take_try(unsent);
        known.reply_to = known.reply_to != 0 ? known.reply_to : unsent.reply_to;
    }
    known.is_anothers = false;
    known.note_change();
    return known;
}

// What waits beside the draft of a place, the latest first.
std::vector<tg_draft> all_aside(const tg_session& session, const tg_draft& place)
{
    std::vector<tg_draft> all;
    for (const tg_draft& each : session.drafts.all() | std::views::reverse)
        if (each.is_aside && !each.text.empty() && each.is_beside(place))
            all.push_back(each);
    return all;
}

// Its lines are as they were shown.
void forget_aside(tg_session& session, const tg_draft& place, std::string_view lines)
{
    for (tg_draft& aside : all_aside(session, place))
        if (const std::string left = without_lines(aside.text.shown(), lines); left != aside.text.shown()) {
            aside.text.change(left);
            session.drafts.set(std::move(aside));
        }
}

// The latest one stands last. It can be recalled, too.
void put_aside(tg_session& session, tg_draft unsent)
{
    tg_gui_history_add(session.state()->history, unsent.text.shown());
    unsent.is_aside = true;
    tg_draft known = session.drafts.in_place_of(unsent);
    known.text.change(without_lines(known.text.shown(), unsent.text.shown()));
    session.drafts.set(with_unsent(session, known, unsent));
}

// --- places ---

// The window's state while its composer shows the open place's draft; null at other times.
tg_gui_state* composing(const tg_session& session)
{
    tg_gui_state* const state = session.state();
    const bool shows_draft = session.is_open && state != nullptr && state->mode == tg_gui_mode::chat &&
                             state->composer.edited_id == 0 && session.open.is_chosen();
    return shows_draft ? state : nullptr;
}

// What Telegram or the drawer tells of. Beside a window, whatever is there may be under the user's hands, and what was
// tried may be on its way from another window.
bool is_anothers(const tg_session& session, const tg_draft& told)
{
    return (session.state() == nullptr || told.may_have_arrived()) && tg_other_live_program();
}

// Of the messages there, also those that the user has just sent.
std::uint32_t newest_known(tg_session& session)
{
    const tg_open_place& open = session.open;
    const tg_last_message* const last = session.last_messages.find(session.peer_in(open.chat));
    return std::max({open.newest_id, open.newest_sent, last != nullptr ? last->id : 0});
}

bool is_open_place(const tg_session& session, const tg_draft& draft)
{
    return session.is_open && tg_gui_draft_here(session, {}).is_in_place_of(draft);
}

// Typed while nobody knew what Telegram has there. For a window it's enough that it was read once: a text that comes
// later stays as a line to recall. A console has no such lines, and knows it only while there is a connection.
bool is_typed_blindly(tg_session& session, const tg_draft& known)
{
    const bool was_asked = session.readings[tg_reading::drafts].was_read();
    const bool is_told = session.state() != nullptr || session.context.connected;
    return known.is_blind || !is_told || (known.text.empty() && !was_asked);
}

void set_typed(tg_session& session, tg_draft draft)
{
    const tg_draft known = session.drafts.in_place_of(draft);
    draft.is_blind = is_typed_blindly(session, known);
    draft.is_there = known.is_there;
    draft.take_try(known);
    if (draft.text.empty())
        draft.seed = 0;
    draft.note_change();
    session.drafts.set(std::move(draft));
}

// A draft has become a message. Where nobody knows yet what Telegram has there, that may as well be from the phone.
void note_arrival(tg_session& session, tg_draft draft, std::string_view message, std::int64_t time)
{
    if (draft.is_comment || session.readings[tg_reading::drafts].was_read())
        return;
    draft.is_aside = false;
    draft.text = tg_original_text(words_of(session, message));
    draft.time = time;
    session.drafts.arrived_blindly.push_back(std::move(draft));
}

bool goes_on_with(std::string_view text, std::string_view before)
{
    return text.starts_with(before) || text.ends_with(before);
}

// What gives way to another text is a line to recall, unless that one goes on with it. One that goes on with the line
// kept before takes its place.
void keep_line(tg_session& session, const std::string& text, std::string_view other)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr || goes_on_with(other, text))
        return;
    tg_gui_history& history = state->history;
    // Telegram tells the same one again on each connection.
    const std::span lines = std::span(history.lines).first(static_cast<std::size_t>(history.count));
    if (std::ranges::find(lines, text) != lines.end())
        return;
    const std::string before = std::exchange(session.drafts.kept_line, text);
    // Never that of a line that the user looks at.
    if (!lines.empty() && lines.back() == before && text.starts_with(before) && history.recalled != history.count - 1)
        --history.count;
    tg_gui_history_add(history, text);
}

// Not by the user's keys: the composer has to follow.
void replace(tg_session& session, const tg_draft& draft)
{
    tg_drafts& drafts = session.drafts;
    const tg_draft known = drafts.in_place_of(draft);
    // Where Telegram had it and at most its rest is left, it was sent or deleted.
    if (known.is_unsaved || !known.text.shown().ends_with(draft.text.shown()))
        keep_line(session, known.text.shown(), draft.text.shown());
    if (!known.says_the_same(draft)) {
        const tg_gui_state* const state = composing(session);
        // Not by the user here. The open chat's row shows no draft.
        if (!is_open_place(session, draft))
            session.chats.rows_are_old = true;
        else if (state != nullptr && !drafts.shown)
            drafts.shown = tg_gui_typed(*state);
    }
    drafts.set(draft);
}

// It goes on in another place. Telegram has to delete it here.
void take_away(tg_session& session, const tg_draft& known)
{
    tg_draft gone = known.without_text();
    gone.time = session.server_time();
    gone.is_there = known.is_there;
    gone.note_change();
    session.drafts.set(std::move(gone));
}

// It stays under the user's hands.
bool is_being_written(const tg_session& session, const tg_draft& draft)
{
    return !draft.text.empty() && is_open_place(session, draft) && composing(session) != nullptr;
}

bool is_newer(const tg_session& session, const tg_draft& told, const tg_draft& known)
{
    if (known.is_unsaved && (is_being_written(session, known) || told.time <= known.time))
        return false;
    return !tells_the_same(session, told, known);
}

// Telegram never had more of a long text than its first message. Wherever that went, the rest stays: it is no line to
// recall either.
tg_draft with_rest(const tg_session& session, tg_draft told, const tg_draft& known)
{
    const std::string& text = known.text.shown();
    const std::size_t had = tg_gui_message_part(text, longest_saved).next;
    if (had >= text.size())
        return told;
    const std::string rest = known.text.utf8_of(std::string_view(text).substr(known.is_unsaved ? 0 : had));
    told.text = tg_original_text(joined(told.text.utf8(), rest));
    told.time = session.server_time();
    told.note_change();
    return told;
}

// --- what didn't go out ---

// What may have arrived would go out again with the other text. A console finds that out by itself.
bool can_be_joined(tg_session& session, tg_draft unsent)
{
    unsent.is_aside = false;
    const tg_draft known = session.drafts.in_place_of(unsent);
    const bool is_alone = known.text.empty() && !is_typed_blindly(session, known) && !session.drafts.has_typed_ahead;
    return session.state() == nullptr || (!known.may_have_arrived() && (!unsent.may_have_arrived() || is_alone));
}

void join(tg_session& session, tg_draft unsent)
{
    if (unsent.is_aside)
        session.drafts.set(unsent.without_text());
    unsent.is_aside = false;
    const tg_draft known = session.drafts.in_place_of(unsent);
    tg_draft draft = with_unsent(session, unsent, known);
    draft.is_blind = is_typed_blindly(session, known);
    draft.time = session.server_time();
    replace(session, draft);
    tg_gui_draft_follow(session);
}

// An old line that may have arrived is the same message still.
std::uint64_t seed_of_old_line(const tg_session& session)
{
    const tg_gui_state* const state = session.state();
    for (const tg_draft& each : all_aside(session, tg_gui_draft_here(session, {})))
        if (state != nullptr && each.text.shown() == state->composer.text.view())
            return each.seed;
    return 0;
}

// One message is one text, however often the user has typed it.
void note_found(tg_session& session, const tg_draft& found, std::uint32_t message_id)
{
    for (tg_draft each : std::vector(session.drafts.all()))
        if (each.may_have_arrived() && each.is_beside(found) && each.tried == found.tried &&
            each.newest_before < message_id) {
            each.newest_before = message_id;
            session.drafts.set(std::move(each));
        }
}

void look_for(tg_session& session, tg_draft draft, std::span<const tg_message_record> messages)
{
    std::string text = draft.text.utf8();
    // A long one goes in parts.
    std::string tried(tg_trimmed(tg_first_message(tg_original_text(draft.tried))));
    for (const tg_message_record& message : messages | std::views::reverse) {
        // Notes to oneself and a channel's posts count as received.
        const bool is_own =
            message.outgoing || draft.chat.kind == tg_peer_kind::self || tg_tl_has(message.flags, tg_message_is_post);
        if (!is_own || message.id <= draft.newest_before)
            continue;
        std::string rest = without_message(session, text, tried, message);
        if (rest != text) {
            note_arrival(session, draft, tried, message.date);
            tried.clear();
            note_found(session, draft, message.id);
        }
        text = std::move(rest);
    }
    if (draft.text.utf8() == text)
        return;
    if (draft.is_aside)
        session.drafts.set(draft.without_text());
    draft.text = tg_original_text(text);
    draft.reply_to = 0;
    draft.seed = 0;
    draft.is_anothers = false;
    draft.time = session.server_time();
    draft.note_change();
    // The rest of a long one never went out.
    if (draft.is_aside)
        draft = with_unsent(session, session.drafts.in_place_of(draft), draft);
    replace(session, draft);
    tg_gui_draft_follow(session);
}

// --- the drawer ---

bool has_to_be_kept(const tg_draft& draft)
{
    return draft.is_unsaved || ((!draft.is_for_telegram() || draft.may_have_arrived()) && !draft.text.empty()) ||
           tg_first_message(draft.text).size() < draft.text.utf8().size();
}

}  // namespace

std::string tg_first_message(const tg_original_text& text)
{
    const std::string_view shown = text.shown();
    return text.utf8_of(shown.substr(0, tg_gui_message_part(shown, longest_saved).length));
}

tg_draft tg_gui_draft_of_open_place(const tg_session& session)
{
    const tg_draft here = tg_gui_draft_here(session, {});
    return session.open.is_chosen() ? session.drafts.in_place_of(here) : here.without_text();
}

tg_draft tg_gui_draft_here(const tg_session& session, std::string_view text)
{
    const tg_open_place& open = session.open;
    tg_draft draft{.chat = session.chat_with(open.chat),
                   .topic = open.is_thread ? open.topic : tg_draft_topic(open.topic),
                   .time = session.server_time(),
                   .is_comment = open.is_thread};
    if (text.empty())
        return draft;
    draft.named = session.mentions.named;
    if (session.state() == nullptr) {
        draft.text = tg_original_text(text);
    } else {
        draft.text = session.drafts.in_place_of(draft).text;
        draft.text.change(text);
    }
    return draft;
}

void tg_gui_draft_note(tg_session& session)
{
    if (const tg_gui_state* const window = session.state(); window != nullptr && window->composer.edited_id != 0)
        session.edited.text.change(tg_gui_typed(*window));
    tg_gui_state* const state = composing(session);
    if (state == nullptr)
        return;
    if (!tg_gui_is_recalling(*state)) {
        session.drafts.other_seed = 0;
        // An old line that was changed is a text of its own.
        if (const std::int32_t line = state->history.recalled; line != tg_gui_none)
            forget_aside(session, tg_gui_draft_here(session, {}), state->history.lines[static_cast<std::size_t>(line)]);
    }
    const std::string_view text = tg_gui_typed(*state);
    if (session.drafts.shown == text)
        return;
    const tg_draft known = tg_gui_draft_of_open_place(session);
    // He has typed on, and what came from elsewhere meanwhile is a line to recall.
    if (std::exchange(session.drafts.shown, std::nullopt))
        keep_line(session, known.text.shown(), text);
    tg_draft draft = tg_gui_draft_here(session, text);
    draft.reply_to = text.empty() ? 0 : state->reply.id;
    if (!known.says_the_same(draft))
        set_typed(session, std::move(draft));
}

void tg_gui_draft_enter(tg_session& session)
{
    tg_gui_state* const state = session.state();
    session.drafts.shown.reset();
    if (state == nullptr || state->mode != tg_gui_mode::chat)
        return;
    const tg_draft draft = tg_gui_draft_of_open_place(session);
    tg_gui_composer_set(*state, draft.text.shown());
    session.mentions.named = draft.named;
    tg_gui_reply& reply = state->reply;
    reply = {};
    reply.id = draft.reply_to;
    if (reply.id == 0)
        return;
    const std::span rows = state->messages.rows();
    const auto answered = std::ranges::find_if(
        rows, [&reply](const tg_gui_message_row& row) { return row.id == reply.id && !row.service; });
    if (answered != rows.end()) {
        reply.sender = answered->sender;
        tg_gui_line_of(reply.text, answered->body());
    }
    if (reply.text.empty())
        reply.text = tg_str(1778, "a message further up");
}

void tg_gui_draft_follow(tg_session& session)
{
    tg_gui_draft_note(session);
    tg_gui_state* const state = composing(session);
    if (!std::exchange(session.drafts.shown, std::nullopt) || state == nullptr)
        return;
    // He may have chosen what to answer, or look at an old line.
    const tg_gui_reply reply = state->composer.text.empty() ? state->reply : tg_gui_reply();
    if (tg_gui_is_recalling(*state)) {
        state->history.draft = tg_gui_draft_of_open_place(session).text.shown();
        return;
    }
    const tg_gui_composer before = state->composer;
    tg_gui_draft_enter(session);
    tg_gui_composer& now = state->composer;
    // Where only its beginning has gone, he types on at the same letter.
    if (before.text.view().ends_with(now.text.view())) {
        const auto gone = static_cast<std::int32_t>(before.text.size() - now.text.size());
        now.caret = std::max(before.caret - gone, 0);
        now.selection_anchor = std::max(before.selection_anchor - gone, 0);
        now.selecting = before.selecting;
    }
    if (reply.id != 0)
        state->reply = reply;
    state->unpainted.all = true;
}

void tg_gui_draft_end_edit(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr || std::exchange(state->composer.edited_id, 0) == 0)
        return;
    const std::string text(state->composer.text.view());
    const bool is_lost = !text.empty() && session.edited.shown != text;
    const std::vector<tg_named_person> named = session.mentions.named;
    tg_gui_draft_enter(session);
    if (!is_lost)
        return;
    if (!state->composer.text.empty() || !session.open.is_chosen()) {
        tg_gui_history_add(state->history, text);
        return;
    }
    tg_draft draft = tg_gui_draft_here(session, {});
    draft.text = tg_original_text(session.edited.text.utf8_of(text));
    draft.named = named;
    set_typed(session, std::move(draft));
    tg_gui_draft_enter(session);
}

void tg_gui_draft_leave(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state != nullptr) {
        tg_gui_draft_end_edit(session);
        tg_gui_history_settle(*state);
        state->unseen.holds_text = false;
    }
    tg_gui_draft_note(session);
    session.drafts.has_come = true;
    for (const tg_draft& each : std::vector(session.drafts.all()) | std::views::reverse)
        if (each.is_aside && !each.is_anothers && !each.text.empty() && can_be_joined(session, each))
            join(session, each);
    if (state != nullptr && session.open.is_deleted)
        tg_gui_history_add(state->history, tg_gui_draft_of_open_place(session).text.shown());
    // Where he writes to nobody, no place has his text.
    if (state != nullptr && !session.open.is_chosen() && !session.open.is_left)
        tg_gui_history_add(state->history, tg_gui_typed(*state));
}

void tg_gui_draft_take_along(tg_session& session, const tg_open_place& place)
{
    tg_gui_draft_note(session);
    tg_draft typed = tg_gui_draft_of_open_place(session);
    session.open = place;
    const tg_draft there = tg_gui_draft_of_open_place(session);
    if (typed.says_the_same(there))
        return;
    session.drafts.shown = tg_gui_typed(*session.state());
    // Without topics, Telegram would delete the whole chat's draft.
    typed.is_there = typed.is_there && place.is_forum;
    take_away(session, typed);
    if (!typed.text.empty()) {
        typed.topic = there.topic;
        typed.time = session.server_time();
        typed.is_there = there.is_there;
        typed.note_change();
        replace(session, typed);
    }
    tg_gui_draft_follow(session);
}

void tg_gui_draft_give_back(tg_session& session, tg_draft unsent)
{
    tg_gui_draft_note(session);
    unsent.is_aside = false;
    if (can_be_joined(session, unsent))
        join(session, std::move(unsent));
    else
        put_aside(session, std::move(unsent));
}

void tg_gui_draft_put_aside(tg_session& session, std::string_view text, bool may_be_there)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    tg_draft unsent = tg_gui_draft_here(session, text);
    // What is typed from now on is another message, and answers nobody yet.
    state->reply = {};
    if (may_be_there) {
        const tg_draft tried = tg_gui_draft_of_open_place(session);
        unsent.take_try(tried);
        unsent.reply_to = tried.reply_to;
        session.drafts.has_typed_ahead = true;
        tg_gui_draft_end_try(session);
    }
    put_aside(session, std::move(unsent));
}

void tg_gui_draft_shut_out(tg_session& session, const tg_peer& chat)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    tg_gui_draft_note(session);
    for (const tg_draft& each : session.drafts.all())
        if (each.chat == chat)
            tg_gui_history_add(state->history, each.text.shown());
}

void tg_gui_draft_give_up(tg_session& session, const tg_peer& chat)
{
    if (session.state() == nullptr)
        return;
    for (const tg_draft& each : std::vector(session.drafts.all()))
        if (each.chat == chat && !each.text.empty())
            replace(session, each.without_text());
    tg_gui_draft_follow(session);
}

void tg_gui_draft_move(tg_session& session, const tg_peer& from, const tg_peer& to)
{
    if (session.is_open_chat(from))
        return;
    std::vector<tg_draft> all = all_aside(session, {.chat = from});
    all.insert(all.begin(), session.drafts.in_place_of({.chat = from}));
    for (const tg_draft& known : all) {
        if (known.text.empty())
            continue;
        take_away(session, known);
        tg_gui_draft_give_back(session, {.chat = to, .text = known.text, .named = known.named});
    }
}

tg_draft_try tg_gui_draft_going(tg_session& session, std::string_view utf8, bool is_typed)
{
    tg_gui_draft_note(session);
    tg_draft draft = tg_gui_draft_of_open_place(session);
    std::uint64_t& seed = is_typed ? draft.seed : session.drafts.other_seed;
    if (!is_typed && seed == 0)
        seed = seed_of_old_line(session);
    const bool is_first = seed == 0;
    if (is_first)
        seed = tg_random_id();
    const tg_draft_try one{seed, is_first};
    if (is_typed) {
        if (is_first)
            draft.newest_before = newest_known(session);
        // A console's line isn't part of the draft.
        draft.tried = tg_trimmed(session.state() != nullptr ? draft.text.utf8() : utf8);
        draft.note_change();
        session.drafts.set(std::move(draft));
        // The program may be killed before there is an answer.
        tg_keep_drafts(session);
    }
    return one;
}

void tg_gui_draft_send_end(tg_session& session, std::string_view utf8, bool is_typed, bool is_first_try)
{
    if (!is_typed) {
        session.drafts.other_seed = 0;
        forget_aside(session, tg_gui_draft_here(session, {}), tg_original_text(utf8).shown());
        return;
    }
    const tg_draft known = tg_gui_draft_of_open_place(session);
    tg_draft draft = known.without_text();
    draft.time = session.server_time();
    if (session.state() != nullptr) {
        // More of a long text may follow.
        if (known.text.utf8().starts_with(utf8))
            draft.text = tg_original_text(tg_trimmed(std::string_view(known.text.utf8()).substr(utf8.size())));
        if (!draft.text.empty())
            draft.named = known.named;
    } else if (tg_other_live_program()) {
        draft = known;
        draft.text = tg_original_text(without_lines(known.text.utf8(), utf8));
        // An earlier line that had no answer is still looked for.
        draft.seed = is_first_try || draft.text.empty() ? 0 : tg_random_id();
    }
    draft.is_there = !is_first_try && !draft.is_comment;
    note_arrival(session, known, utf8, session.server_time());
    draft.note_change();
    session.drafts.set(std::move(draft));
}

void tg_gui_draft_end_try(tg_session& session)
{
    tg_draft draft = tg_gui_draft_of_open_place(session);
    draft.seed = 0;
    session.drafts.set(std::move(draft));
}

void tg_gui_draft_look_for(tg_session& session, std::span<const tg_message_record> messages)
{
    if (!session.open.is_chosen())
        return;
    tg_gui_draft_note(session);
    const tg_draft here = tg_gui_draft_here(session, {});
    for (const tg_draft& each : std::vector(session.drafts.all()))
        if (each.may_have_arrived() && !each.text.empty() && each.is_beside(here))
            look_for(session, session.drafts.in_place_of(each), messages);
    if (!std::exchange(session.drafts.has_come, false) || session.drafts.has_typed_ahead)
        return;
    // Behind many others' messages, one that has arrived isn't among these.
    const auto would_be_seen = [&messages](const tg_draft& draft) {
        return !draft.may_have_arrived() || messages.empty() || messages.back().id <= draft.newest_before;
    };
    for (const tg_draft& each : all_aside(session, here))
        if (!each.is_anothers && (can_be_joined(session, each) ||
                                  (would_be_seen(each) && would_be_seen(tg_gui_draft_of_open_place(session)))))
            join(session, each);
}

void tg_keep_drafts(tg_session& session)
{
    std::vector<tg_draft> changed = session.drafts.take_unwritten();
    if (changed.empty()) {
        session.drafts.kept.save_again();
        return;
    }
    // The program may be killed before it has gone.
    const tg_draft& caption = session.drafts.caption();
    for (tg_draft& draft : changed) {
        if (caption.is_in_place_of(draft))
            draft = with_unsent(session, caption, draft);
        // The drawer has no place for the message that names a stranger.
        std::erase_if(draft.named, [](const tg_named_person& each) { return each.user.seen_message != 0; });
    }
    const std::span entries = session.drafts.kept.entries();
    const std::vector<tg_draft> seen(entries.begin(), entries.end());
    (void)session.drafts.kept.change([&session, changed, seen](std::vector<tg_draft>& kept) {
        bool differs = false;
        for (const tg_draft& draft : changed) {
            const auto is_there = [&draft](const tg_draft& each) { return each.is_in_place_of(draft); };
            if (const auto there = std::ranges::find_if(kept, is_there); there != kept.end()) {
                // Another program may have a newer one.
                if (there->time > draft.time)
                    continue;
                // Or one that the user has typed over before it was shown here.
                const auto is_same = [&](const tg_draft& each) { return is_there(each) && each.time == there->time; };
                if (std::ranges::none_of(seen, is_same))
                    keep_line(session, there->text.shown(), draft.text.shown());
            }
            differs = std::erase_if(kept, is_there) > 0 || has_to_be_kept(draft) || differs;
            if (has_to_be_kept(draft))
                kept.push_back(draft);
        }
        return differs;
    });
}

void tg_take_kept_drafts(tg_session& session)
{
    tg_drafts& drafts = session.drafts;
    tg_keep_drafts(session);
    drafts.kept.load();
    const std::span kept = drafts.kept.entries();
    // What isn't there any more, another program has given to Telegram.
    for (tg_draft draft : std::vector(drafts.all()))
        if (draft.is_unsaved && !is_being_written(session, draft) &&
            std::ranges::none_of(kept, [&draft](const tg_draft& each) { return each.is_in_place_of(draft); })) {
            draft.is_unsaved = false;
            drafts.set(draft);
        }
    for (tg_draft draft : kept) {
        const tg_draft here = drafts.in_place_of(draft);
        // What is here is in the drawer by now, and another draft with the same time was typed later: no program writes
        // an older one, however late its clock is.
        const bool is_later = draft.time == here.time && !draft.is_aside && !draft.says_the_same(here);
        if (here.time >= draft.time && !is_later)
            continue;
        draft.is_anothers = is_anothers(session, draft);
        // What was tried here is still the same message.
        if (!draft.may_have_arrived())
            draft.take_try(here);
        replace(session, draft);
    }
    // The drawer has them. What another program takes out of it meanwhile stays out.
    (void)drafts.take_unwritten();
}

bool tg_chat_draft_read(const tg_session& session, tg_mtproto_tl_reader& in, const tg_mtproto_rpc_result& users,
                        tg_draft& draft)
{
    static tg_draft_update update;
    if (tg_mtproto_read_update_draft(in, update) != tg_mtproto_tl_status::ok)
        return false;
    const bool has_reply = !update.words.empty() && update.reply_to_id != update.topic_id;
    draft = {.chat = session.chat_with(update.peer),
             .topic = tg_draft_topic(update.topic_id),
             .text = tg_original_text(tg_gui_edit_text(update.words, update.entities, has_markdown(session)).text),
             .reply_to = has_reply ? update.reply_to_id : 0,
             .time = update.date,
             .is_there = !update.words.empty()};
    for (const tg_mention_name& mention : tg_mtproto_mention_capture(update.words, update.entities))
        tg_name_again(session, draft.named, users, mention);
    return true;
}

void tg_chat_draft_take_update(tg_session& session, tg_mtproto_tl_reader& in, const tg_mtproto_rpc_result& users)
{
    tg_draft draft;
    if (!tg_chat_draft_read(session, in, users, draft))
        return;
    tg_gui_draft_note(session);
    // After a gap the program's own earlier ones come back, and one that was deleted may not say when. Only the whole
    // list tells what is there now.
    const tg_draft known = session.drafts.in_place_of(draft);
    if (known.time < draft.time)
        tg_gui_draft_take(session, draft);
    else if (!tells_the_same(session, draft, known))
        session.read_again(tg_reading::drafts);
}

void tg_gui_draft_take(tg_session& session, const tg_draft& draft)
{
    tg_draft known = session.drafts.in_place_of(draft);
    const auto is_from_before = [&draft](const tg_draft& message) {
        return !draft.text.empty() && message.is_in_place_of(draft) && draft.time <= message.time;
    };
    const auto has_become = [&](const tg_draft& message) {
        return is_from_before(message) && message.text.utf8().starts_with(words_of(session, draft.text.utf8()));
    };
    const std::vector<tg_draft>& arrived = session.drafts.arrived_blindly;
    if (std::ranges::any_of(arrived, has_become)) {
        known.is_blind = false;
        known.is_there = true;
        known.note_change();
        session.drafts.set(std::move(known));
        return;
    }
    // It's from the phone, and stays.
    if (known.text.empty() && std::ranges::any_of(arrived, is_from_before))
        known.is_unsaved = false;
    const bool gives_way = is_newer(session, draft, known);
    // A console has no lines to recall.
    const bool stays_below = session.state() == nullptr && known.is_unsaved && !known.is_anothers &&
                             !goes_on_with(draft.text.utf8(), known.text.utf8());
    if (known.is_blind || (gives_way && stays_below)) {
        // Neither knew of the other, and so both stay.
        tg_draft both = known.text.empty() || means_the_same(session, draft, known) ? draft : known;
        both.is_blind = false;
        if (both.is_unsaved) {
            // It may go on with what is there.
            const std::string& there = draft.text.utf8();
            const std::string typed = without_lines(known.text.utf8(), there);
            // A window finds what may have arrived only at the beginning.
            const bool stands_first = session.state() != nullptr && both.may_have_arrived();
            both.text = tg_original_text(stands_first ? joined(typed, there) : joined(there, typed));
            both.time = session.server_time();
        }
        both.is_there = draft.is_there;
        replace(session, both);
    } else if (gives_way) {
        tg_draft told = with_rest(session, draft, known);
        told.is_anothers = is_anothers(session, told);
        replace(session, told);
    } else if (!tells_the_same(session, draft, known) && !goes_on_with(known.text.shown(), draft.text.shown())) {
        // `is_there` stays as it is, or his next message would clear there what his phone wrote.
        keep_line(session, draft.text.shown(), known.text.shown());
    } else if (std::exchange(known.is_there, draft.is_there) != draft.is_there) {
        session.drafts.set(std::move(known));
    }
}
