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

// --- texts ---

bool has_markdown(const tg_session& session)
{
    return session.state() != nullptr && session.state()->options.markdown;
}

// As it can be typed here.
void set_text(const tg_session& session, tg_draft& draft, const std::string& utf8)
{
    draft.original = session.state() != nullptr ? tg_original_text(utf8) : tg_original_text();
    draft.text = session.state() != nullptr ? draft.original.shown() : utf8;
}

std::size_t first_message(std::string_view text)
{
    return tg_gui_message_part(text, tg_longest_saved_draft).length;
}

// Whether Telegram only tells what it was given: the first message of a text, without the blanks around it.
bool is_beginning_of(std::string_view told, std::string_view whole)
{
    return tg_trimmed(whole.substr(0, first_message(whole))) == tg_trimmed(told);
}

// Telegram gives back words and their formatting, for which there are several ways to type them.
bool means_the_same(const tg_session& session, const tg_draft& one, const tg_draft& other)
{
    static tg_gui_styled_text styled;
    static tg_gui_styled_text other_styled;
    const std::string text = tg_gui_draft_utf8(session, one);
    const std::string other_text = tg_gui_draft_utf8(session, other);
    if (tg_trimmed(text) == tg_trimmed(other_text))
        return true;
    return has_markdown(session) && tg_gui_markdown_parse(text, styled) &&
           tg_gui_markdown_parse(other_text, other_styled) && styled.text == other_styled.text &&
           std::ranges::is_permutation(styled.runs(), other_styled.runs());
}

bool tells_the_same(const tg_session& session, const tg_draft& told, const tg_draft& known)
{
    return told.reply_to == known.reply_to &&
           (means_the_same(session, told, known) || is_beginning_of(told.text, known.text));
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

void take_lines(std::string& text, std::string_view lines)
{
    const std::size_t place = place_of_lines(text, lines);
    if (!lines.empty() && place != text.npos)
        text.erase(place - std::min<std::size_t>(place, 1), lines.size() + 1);
}

// Both, as they were typed: in a window the user has typed on since, but a console's line is his last one. However
// often a text isn't sent, it stands there once.
tg_draft with_unsent(const tg_session& session, const tg_draft& unsent, const tg_draft* known)
{
    tg_draft draft = known != nullptr ? *known : unsent;
    const std::string text = tg_gui_draft_utf8(session, unsent);
    const std::string there = known != nullptr ? tg_gui_draft_utf8(session, *known) : "";
    if (place_of_lines(there, text) == there.npos)
        set_text(session, draft, session.state() != nullptr ? joined(text, there) : joined(there, text));
    if (known != nullptr)
        draft.named.insert(draft.named.end(), unsent.named.begin(), unsent.named.end());
    draft.is_unsaved = draft.is_for_telegram();
    draft.is_anothers = false;
    return draft;
}

void forget_aside(tg_session& session, tg_draft place, std::string_view text)
{
    place.is_aside = true;
    const tg_draft* const known = session.drafts.find_in_place_of(place);
    if (known == nullptr)
        return;
    tg_draft aside = *known;
    take_lines(aside.text, text);
    aside.original.change(aside.text);
    session.drafts.set(std::move(aside));
}

// The latest one stands last. It can be recalled, too.
void put_aside(tg_session& session, tg_draft unsent)
{
    tg_gui_history_add(session.state()->history, unsent.text);
    forget_aside(session, unsent, unsent.text);
    unsent.is_aside = true;
    unsent.is_unsaved = false;
    const tg_draft* const known = session.drafts.find_in_place_of(unsent);
    session.drafts.set(known != nullptr ? with_unsent(session, *known, &unsent) : unsent);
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

// Whatever is in the drawer may be under the user's hands there.
bool is_beside_window(const tg_session& session)
{
    return session.state() == nullptr && tg_other_live_program();
}

tg_draft empty_here(const tg_session& session)
{
    tg_draft draft = tg_gui_draft_here(session, {});
    draft.is_unsaved = false;
    draft.is_anothers = is_beside_window(session);
    if (draft.is_anothers)
        draft.time = 0;
    return draft;
}

tg_draft_try try_with(std::uint64_t& seed)
{
    const bool is_first = seed == 0;
    if (is_first)
        seed = tg_random_id();
    return {seed, is_first};
}

bool is_open_place(const tg_session& session, const tg_draft& draft)
{
    return session.is_open && tg_gui_draft_here(session, {}).is_in_place_of(draft);
}

// Typed where nothing is known to be. That may only be because nobody could ask.
bool is_typed_blindly(const tg_session& session, const tg_draft* known)
{
    return known == nullptr || known->text.empty() ? !session.drafts.read_on : known->is_blind;
}

void set_typed(tg_session& session, tg_draft draft)
{
    const tg_draft* const known = session.drafts.find_in_place_of(draft);
    draft.is_blind = is_typed_blindly(session, known);
    draft.is_there = known != nullptr && known->is_there;
    draft.seed = known != nullptr && !draft.text.empty() ? known->seed : 0;
    // There is nothing to delete.
    if (draft.text.empty() && !draft.is_there)
        draft.is_unsaved = false;
    session.drafts.set(std::move(draft));
}

// Not by the user's keys: the composer has to follow. What he typed there and Telegram never had can be recalled.
void replace(tg_session& session, const tg_draft& draft)
{
    tg_drafts& drafts = session.drafts;
    tg_gui_state* const window = session.state();
    const tg_draft* const known = drafts.find_in_place_of(draft);
    if (window != nullptr && known != nullptr && known->is_unsaved && !draft.text.ends_with(known->text))
        tg_gui_history_add(window->history, known->text);
    const bool is_another = known == nullptr || !known->says_the_same(draft);
    const bool is_here = is_open_place(session, draft);
    drafts.have_changed |= is_another && !is_here;
    const tg_gui_state* const state = is_another && is_here ? composing(session) : nullptr;
    if (state != nullptr && !drafts.shown)
        drafts.shown = tg_gui_typed(*state);
    drafts.set(draft);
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
tg_draft with_rest(const tg_session& session, const tg_draft& told, const tg_draft* known)
{
    if (known == nullptr)
        return told;
    // Counted as it was cut for Telegram: as it can be typed here.
    const std::size_t had = tg_gui_message_part(known->text, tg_longest_saved_draft).next;
    if (had >= known->text.size())
        return told;
    tg_draft rest = *known;
    rest.text.erase(0, known->is_unsaved ? 0 : had);
    tg_draft draft = told;
    set_text(session, draft, joined(tg_gui_draft_utf8(session, told), tg_gui_draft_utf8(session, rest)));
    draft.time = session.server_time();
    draft.is_unsaved = true;
    return draft;
}

// --- the drawer ---

bool has_to_be_kept(const tg_draft& draft)
{
    const bool may_have_arrived = draft.seed != 0;
    return draft.is_unsaved || ((!draft.is_for_telegram() || may_have_arrived) && !draft.text.empty()) ||
           first_message(draft.text) < draft.text.size();
}

tg_draft in_utf8(const tg_session& session, tg_draft draft)
{
    draft.text = tg_gui_draft_utf8(session, draft);
    draft.original = {};
    // The drawer has no place for the message that names a stranger.
    std::erase_if(draft.named, [](const tg_named_person& each) { return each.user.seen_message != 0; });
    return draft;
}

tg_draft from_drawer(const tg_session& session, tg_draft draft)
{
    set_text(session, draft, std::string(draft.text));
    // What was tried may be on its way from another window.
    draft.is_anothers = is_beside_window(session) || (draft.seed != 0 && tg_other_live_program());
    return draft;
}

}  // namespace

const tg_draft* tg_gui_draft_of_open_place(const tg_session& session)
{
    return session.open.is_chosen() ? session.drafts.find_in_place_of(tg_gui_draft_here(session, {})) : nullptr;
}

tg_draft tg_gui_draft_here(const tg_session& session, std::string_view text)
{
    const tg_open_place& open = session.open;
    tg_draft draft{.chat = session.chat_with(open.chat),
                   .topic = open.is_thread ? open.topic : tg_draft_topic(open.topic),
                   .text = std::string(text),
                   .time = session.server_time(),
                   .is_unsaved = !open.is_thread,
                   .is_comment = open.is_thread};
    const tg_draft* const known = session.drafts.find_in_place_of(draft);
    if (!text.empty() && known != nullptr && !known->original.utf8().empty()) {
        draft.original = known->original;
        draft.original.change(text);
    }
    return draft;
}

std::string tg_gui_draft_utf8(const tg_session& session, const tg_draft& draft)
{
    return session.state() != nullptr ? draft.original.utf8_of(draft.text) : draft.text;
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
    const tg_draft* const known = tg_gui_draft_of_open_place(session);
    // He has typed on, and what came from elsewhere meanwhile is a line to recall.
    if (std::exchange(session.drafts.shown, std::nullopt) && known != nullptr)
        tg_gui_history_add(state->history, known->text);
    tg_draft draft = tg_gui_draft_here(session, text);
    if (!text.empty()) {
        draft.reply_to = state->reply.id;
        draft.named = session.mentions.named;
    }
    if (known != nullptr ? !known->says_the_same(draft) : !text.empty())
        set_typed(session, std::move(draft));
}

void tg_gui_draft_enter(tg_session& session)
{
    tg_gui_state* const state = session.state();
    session.drafts.shown.reset();
    if (state == nullptr || state->mode != tg_gui_mode::chat)
        return;
    const tg_draft* const draft = tg_gui_draft_of_open_place(session);
    const bool has_text = draft != nullptr && !draft->text.empty();
    tg_gui_composer_set(*state, has_text ? std::string_view(draft->text) : std::string_view());
    session.mentions.named = has_text ? draft->named : std::vector<tg_named_person>();
    state->reply = {};
    state->reply.id = has_text ? draft->reply_to : 0;
    tg_gui_draft_show_reply(session);
}

void tg_gui_draft_show_reply(tg_session& session)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr || state->reply.id == 0)
        return;
    tg_gui_reply& reply = state->reply;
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
    const tg_draft* const draft = tg_gui_draft_of_open_place(session);
    // He may have chosen what to answer, or look at an old line.
    const tg_gui_reply reply = state->composer.text.empty() ? state->reply : tg_gui_reply();
    if (tg_gui_is_recalling(*state)) {
        state->history.draft = draft != nullptr ? std::string_view(draft->text) : std::string_view();
        return;
    }
    tg_gui_draft_enter(session);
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
    if (is_lost && !state->composer.text.empty())
        tg_gui_history_add(state->history, text);
    if (!is_lost || !state->composer.text.empty() || !session.open.is_chosen())
        return;
    tg_draft draft = tg_gui_draft_here(session, {});
    set_text(session, draft, session.edited.text.utf8_of(text));
    draft.named = named;
    set_typed(session, std::move(draft));
    tg_gui_draft_enter(session);
}

void tg_gui_draft_leave(tg_session& session)
{
    if (tg_gui_state* const state = session.state()) {
        tg_gui_draft_end_edit(session);
        tg_gui_history_settle(*state);
    }
    tg_gui_draft_note(session);
    const std::vector<tg_draft> all(session.drafts.all().begin(), session.drafts.all().end());
    for (const tg_draft& each : all)
        if (each.is_aside && !each.is_anothers && !each.text.empty()) {
            session.drafts.set(each.without_text());
            tg_gui_draft_give_back(session, each);
        }
}

void tg_gui_draft_give_back(tg_session& session, tg_draft unsent)
{
    tg_gui_draft_note(session);
    unsent.is_aside = false;
    const tg_draft* const known = session.drafts.find_in_place_of(unsent);
    // What may have arrived would go out again with it. A console finds that out by itself.
    if (session.state() != nullptr && known != nullptr && known->seed != 0) {
        put_aside(session, unsent);
        return;
    }
    tg_draft draft = with_unsent(session, unsent, known);
    draft.is_blind = is_typed_blindly(session, known);
    draft.time = session.server_time();
    replace(session, draft);
    tg_gui_draft_follow(session);
}

void tg_gui_draft_put_aside(tg_session& session, std::string_view text)
{
    if (session.state() == nullptr)
        return;
    tg_draft unsent = tg_gui_draft_here(session, text);
    unsent.named = session.mentions.named;
    put_aside(session, std::move(unsent));
}

void tg_gui_draft_give_up(tg_session& session, const tg_peer& chat)
{
    tg_gui_state* const state = session.state();
    if (state == nullptr)
        return;
    tg_gui_draft_note(session);
    const std::vector<tg_draft> all(session.drafts.all().begin(), session.drafts.all().end());
    for (const tg_draft& each : all)
        if (each.chat == chat && !each.text.empty()) {
            tg_gui_history_add(state->history, each.text);
            replace(session, each.without_text());
        }
    tg_gui_draft_follow(session);
}

void tg_gui_draft_move(tg_session& session, const tg_peer& from, const tg_peer& to)
{
    const tg_draft* const known = session.drafts.find(from);
    if (known == nullptr || known->text.empty() || is_open_place(session, *known))
        return;
    const tg_draft draft{.chat = to, .text = known->text, .original = known->original, .named = known->named};
    const bool is_there = known->is_there;
    session.drafts.set({.chat = from, .time = session.server_time(), .is_unsaved = is_there, .is_there = is_there});
    tg_gui_draft_give_back(session, draft);
}

tg_draft_try tg_gui_draft_going(tg_session& session, bool is_typed)
{
    tg_gui_draft_note(session);
    if (!is_typed)
        return try_with(session.drafts.other_seed);
    const tg_draft* const known = tg_gui_draft_of_open_place(session);
    tg_draft draft = known != nullptr ? *known : empty_here(session);
    const tg_draft_try one = try_with(draft.seed);
    draft.is_unsaved = draft.is_unsaved || (!draft.text.empty() && !draft.is_comment);
    session.drafts.set(draft);
    // The program may be killed before there is an answer.
    tg_keep_drafts(session);
    return one;
}

void tg_gui_draft_send_end(tg_session& session, std::string_view utf8, bool is_typed, bool is_first_try)
{
    if (!is_typed) {
        session.drafts.other_seed = 0;
        forget_aside(session, tg_gui_draft_here(session, {}), tg_original_text(utf8).shown());
        return;
    }
    const tg_draft* const known = tg_gui_draft_of_open_place(session);
    tg_draft draft = empty_here(session);
    if (known != nullptr && is_beside_window(session)) {
        draft = *known;
        take_lines(draft.text, utf8);
        // An earlier line that had no answer is still looked for.
        draft.seed = is_first_try || draft.text.empty() ? 0 : tg_random_id();
    }
    draft.is_there = !is_first_try && !draft.is_comment;
    draft.is_unsaved = draft.is_there || (!draft.text.empty() && !draft.is_comment);
    // More of a long text may follow.
    if (known != nullptr && known->original.utf8().starts_with(utf8))
        draft.original = tg_original_text(tg_trimmed(std::string_view(known->original.utf8()).substr(utf8.size())));
    session.drafts.set(std::move(draft));
}

void tg_gui_draft_not_sent(tg_session& session)
{
    const tg_draft* const known = tg_gui_draft_of_open_place(session);
    if (known == nullptr)
        return;
    tg_draft draft = *known;
    draft.seed = 0;
    session.drafts.set(std::move(draft));
}

void tg_gui_draft_look_for(tg_session& session, std::span<const tg_message_record> messages)
{
    // Between a line and the end of its waiting for an answer.
    constexpr std::int64_t longest_try = 120;
    const tg_draft* const known = tg_gui_draft_of_open_place(session);
    if (known == nullptr || known->seed == 0)
        return;
    tg_draft draft = *known;
    draft.seed = 0;
    for (const tg_message_record& message : messages) {
        // Without what is told of its links.
        const std::string_view words = message.text.view().substr(0, message.words);
        // Notes to oneself and a channel's posts count as received.
        const bool is_own =
            message.outgoing || draft.chat.kind == tg_peer_kind::self || tg_tl_has(message.flags, tg_message_is_post);
        if (is_own && message.date + longest_try > draft.time)
            take_lines(draft.text, words);
    }
    if (draft.text != known->text) {
        draft.is_unsaved = !draft.is_comment && (draft.is_there || !draft.text.empty());
        draft.time = session.server_time();
    }
    session.drafts.set(std::move(draft));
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
            draft = with_unsent(session, caption, &draft);
        if (!has_to_be_kept(draft))
            draft.text.clear();
        draft = in_utf8(session, draft);
    }
    (void)session.drafts.kept.change([changed](std::vector<tg_draft>& kept) {
        bool differs = false;
        for (const tg_draft& draft : changed) {
            const auto is_there = [&draft](const tg_draft& each) { return each.is_in_place_of(draft); };
            // Another program may have a newer one.
            if (std::ranges::any_of(kept,
                                    [&](const tg_draft& each) { return is_there(each) && each.time > draft.time; }))
                continue;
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
    const std::vector<tg_draft> known(drafts.all().begin(), drafts.all().end());
    for (tg_draft draft : known)
        if (draft.is_unsaved && !is_being_written(session, draft) &&
            std::ranges::none_of(kept, [&draft](const tg_draft& each) { return each.is_in_place_of(draft); })) {
            draft.is_unsaved = false;
            drafts.set(draft);
        }
    for (const tg_draft& each : kept) {
        const tg_draft* const here = drafts.find_in_place_of(each);
        if (here != nullptr && here->time >= each.time)
            continue;
        tg_draft draft = from_drawer(session, each);
        // What was tried here is still the same message.
        if (draft.seed == 0 && here != nullptr)
            draft.seed = here->seed;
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
             .reply_to = has_reply ? update.reply_to_id : 0,
             .time = update.date,
             .is_there = !update.words.empty()};
    set_text(session, draft, tg_gui_edit_text(update.words, update.entities, has_markdown(session)).text);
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
    const tg_draft* const known = session.drafts.find_in_place_of(draft);
    if (known == nullptr || known->is_unsaved || known->time < draft.time)
        tg_gui_draft_take(session, draft);
    else if (!tells_the_same(session, draft, *known))
        session.read_again(tg_reading::drafts);
}

void tg_gui_draft_take(tg_session& session, const tg_draft& draft)
{
    tg_gui_draft_note(session);
    const tg_draft* const known = session.drafts.find_in_place_of(draft);
    if (known == nullptr ? draft.text.empty() : !known->is_for_telegram())
        return;
    if (known != nullptr && known->is_blind) {
        // Neither knew of the other, and so both stay.
        tg_draft both = known->text.empty() || means_the_same(session, draft, *known) ? draft : *known;
        both.is_blind = false;
        if (both.is_unsaved)
            set_text(session, both, joined(tg_gui_draft_utf8(session, draft), tg_gui_draft_utf8(session, *known)));
        both.is_there = draft.is_there;
        replace(session, both);
    } else if (known == nullptr || is_newer(session, draft, *known)) {
        tg_draft told = with_rest(session, draft, known);
        told.is_anothers = is_beside_window(session);
        replace(session, told);
    }
}
