#include "tg_gui_typing_ahead.hpp"

#include <span>
#include <utility>

#include "tg_gui_editing.hpp"
#include "tg_gui_hit.hpp"
#include "tg_gui_menu.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_gui_window_keys.hpp"
#include "tg_gui_window_menu.hpp"
#include "tg_transfers.hpp"

namespace {

bool is_at(tg_gui_chat_window& window, const tg_gui_event& event, tg_gui_hit::place place)
{
    return tg_gui_hit_test(window.state, window.backend, event.x, event.y).what == place;
}

bool is_for_rows(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const bool is_over_rows = event.x < tg_gui_sidebar_w(window.backend);
    if (!event.is_key_or_press())
        return false;
    if (event.kind == IDCMP_MOUSEBUTTONS) {
        // The search box stands above them, whichever they are. And where news have moved them, he gets what he saw.
        const bool is_known = is_at(window, event, tg_gui_hit::place::search_box) ||
                              (!window.state.former.empty() && is_at(window, event, tg_gui_hit::place::chat));
        const bool are_others = window.state.unseen.what == tg_gui_unseen::change::rows;
        return is_over_rows && !(are_others && is_known);
    }
    const tg_gui_keys keys = window.state.keys;
    return event.kind == IDCMP_RAWKEY && keys != tg_gui_keys::composer &&
           (event.is_function_key() || (is_over_rows && keys == tg_gui_keys::nobody));
}

bool sends_text(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const bool is_return = event.is_return() && !event.is_line_break();
    return window.state.keys == tg_gui_keys::composer &&
           (is_return || (event.is_press() && is_at(window, event, tg_gui_hit::place::send_button)));
}

// Who would have got what the user types behind a click or a key.
tg_gui_keys keys_behind(tg_gui_chat_window& window, const tg_gui_event& event, tg_gui_keys before)
{
    using command = tg_gui_window_command;
    const tg_gui_state& state = window.state;
    const command asked_for = event.is_command() ? tg_gui_window_shortcut(event.code) : command::none;
    if (asked_for == command::find_in_chat || asked_for == command::find_in_all ||
        (event.is_press() && is_at(window, event, tg_gui_hit::place::search_box)))
        return tg_gui_keys::search_box;
    if (event.is_press() && is_at(window, event, tg_gui_hit::place::composer))
        return tg_gui_keys::composer;
    // The key may only close a list, put an old line or an edit away, or end a transfer.
    const bool is_for_something_else = state.menu.open || state.emoji.open || state.mentions.open ||
                                       tg_gui_is_recalling(state) || state.composer.edited_id != 0 ||
                                       tg_gui_session_transfer_busy(window.session);
    const bool leads_elsewhere = event.is_press()
                                     ? event.x < tg_gui_sidebar_w(window.backend)
                                     : (event.is_escape() || event.is_function_key()) && !is_for_something_else;
    return leads_elsewhere ? tg_gui_keys::nobody : before;
}

bool leaves_text(tg_gui_chat_window& window, const tg_gui_event& event)
{
    constexpr tg_gui_keys composer = tg_gui_keys::composer;
    return window.state.keys == composer && keys_behind(window, event, composer) != composer;
}

bool opens_another(tg_gui_chat_window& window, const tg_gui_event& event)
{
    const tg_gui_chat_list& chats = window.state.chats;
    if (!window.shows_chats() || window.shows_settings())
        return false;
    std::int32_t row = tg_gui_none;
    if (event.is_function_key() && is_for_rows(window, event))
        row = tg_gui_window_row_of_key(window.state, event);
    else if (event.kind == IDCMP_MOUSEBUTTONS && event.code == SELECTUP && !chats.dragging)
        row = chats.place_of(chats.pressed);
    return row != chats.selected && chats.at(row) != nullptr && chats.at(row)->opens_place();
}

// Another click would be for an item of the menu that he expects.
bool begins_to_write(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (event.is_letter())
        return window.state.keys == tg_gui_keys::composer;
    return event.is_press() && is_at(window, event, tg_gui_hit::place::composer) &&
           tg_gui_context_menu_index(window.state, window.backend, event.x, event.y) == tg_gui_none;
}

// It closes the menu by itself, unless it was for a transfer. A second one would be for his text, and a letter behind
// it would be gone where nobody has the keys.
bool is_escape_for_menu(const tg_gui_chat_window& window, std::span<const tg_gui_event> events)
{
    const bool loses_letter = events.size() > 1 && events[1].is_letter() && window.state.keys == tg_gui_keys::nobody;
    return events[0].is_escape() && window.escapes() == 1 && window.transfer_request.escapes == 0 && !loses_letter;
}

}  // namespace

bool tg_gui_window_is_blind(tg_gui_chat_window& window, const tg_gui_event& event)
{
    using change = tg_gui_unseen::change;
    const change unseen = window.state.unseen.what;
    if (window.state.unseen.holds_text &&
        (sends_text(window, event) || (event.is_escape() && leaves_text(window, event))))
        return true;
    if (unseen == change::none || !event.is_key_or_press())
        return false;
    // Who types elsewhere doesn't change it.
    if (unseen == change::text && window.state.keys != tg_gui_keys::composer)
        return false;
    return unseen == change::all || (unseen == change::rows) == is_for_rows(window, event);
}

bool tg_gui_window_loses(tg_gui_chat_window& window, tg_gui_event& event)
{
    tg_gui_unseen& unseen = window.state.unseen;
    // Return doesn't send the text then. It begins a line instead, or what is typed behind it would run into this one.
    if (unseen.holds_text && event.is_return() && !window.state.composer.text.empty() && window.has_typing())
        event.qualifier |= IEQUALIFIER_SHIFT;
    // Behind a text that he hasn't seen, keys are lost until his first letter: they would change it.
    if (unseen.holds_text && event.is_letter() && unseen.what == tg_gui_unseen::change::text)
        unseen.what = tg_gui_unseen::change::none;
    const bool is_lost = tg_gui_window_is_blind(window, event);
    unseen.take(is_for_rows(window, event));
    if (!is_lost && event.is_key_or_press())
        window.blind_text.keys.reset();
    return is_lost;
}

void tg_gui_window_drop_blind(tg_gui_chat_window& window, const tg_gui_event& event)
{
    auto& blind = window.blind_text;
    blind.keys = keys_behind(window, event, blind.keys.value_or(window.state.keys));
    if (leaves_text(window, event))
        tg_gui_give_keys(window.state, tg_gui_keys::nobody);
    if (!window.shows_chats() || blind.is_password || blind.keys == tg_gui_keys::search_box)
        return;
    std::vector<std::string>& lines = blind.lines;
    if (event.is_letter())
        lines.back() += static_cast<char>(event.code);
    else if (event.is_line_break())
        lines.back() += '\n';
    else if (event.kind != IDCMP_VANILLAKEY || event.code != vanilla_backspace)
        lines.emplace_back();
    else if (!lines.back().empty())
        lines.back().pop_back();
}

void tg_gui_window_keep_blind_text(tg_gui_chat_window& window)
{
    if (window.state.unseen.what != tg_gui_unseen::change::none && window.end == tg_gui_window_end::none)
        return;
    std::vector<std::string> lines = std::exchange(window.blind_text, {}).lines;
    std::erase(lines, "");
    for (const std::string& line : lines)
        tg_gui_history_add(window.state.history, line);
    if (!lines.empty())
        window.say_progress({2873, "Typed too early: click below, then Up"});
}

bool tg_gui_window_stays(tg_gui_chat_window& window, const tg_gui_event& event)
{
    if (!opens_another(window, event) || !window.is_given_up(event, window.waiting()))
        return false;
    window.state.chats.pressed.reset();
    window.state.unseen.hold_text();
    window.state.unpainted.all = true;
    // Files were for one chat or the other, too.
    if (window.dropped_on)
        window.dropped_on.emplace();
    return true;
}

void tg_gui_window_close_late_menu(tg_gui_chat_window& window, const tg_gui_unseen& before)
{
    tg_gui_state& state = window.state;
    constexpr auto all = tg_gui_unseen::change::all;
    const bool has_opened = state.menu.open && state.unseen.what == all && before.what != all;
    if (!has_opened)
        return;
    std::vector<tg_gui_event> events = window.waiting();
    std::erase_if(events, [](const tg_gui_event& event) { return !event.is_key_or_press(); });
    if (events.empty())
        return;
    if (begins_to_write(window, events[0]))
        tg_gui_close_menu(state);
    else if (!is_escape_for_menu(window, events))
        return;
    state.unseen = before;
}
