/*
 * Finds the character under a point of the transcript, cuts out the selected text for copying and
 * quoting, and keeps track of the messages picked together. A selection is a range of bytes in the
 * displayed text; it is first counted from the body's start and then carried over to `sent`, from
 * which addresses and quotes are taken. Picking consists of a flag in each row, with `active` and
 * the anchor's id in the state; tg_gui_pick_begin sets it up, and tg_gui_pick_end clears it all.
 * Between calls messages are remembered by id, as their rows may move.
 */
#include "tg_gui_selection.hpp"

#include <algorithm>

#include "tg_gui_composer.hpp"
#include "tg_gui_links.hpp"
#include "tg_gui_transcript.hpp"

namespace {

// Null for what can't be picked.
tg_gui_message_row* pickable(tg_gui_state& state, std::int32_t row)
{
    tg_gui_message_row* const found = state.messages.at(row);
    return found != nullptr && !found->service && found->id != 0 ? found : nullptr;
}

// The unit under a point, in pixels from the line's start.
std::size_t unit_at(tg_gui_draw_ops& ops, std::string_view line, std::int32_t x)
{
    for (std::size_t at = 0; at < line.size();) {
        const std::size_t next = at + tg_gui_text_unit_len(line, at);
        // A unit reaches to its right edge here, not to its middle as for a caret: with edges at 8
        // and 16, x = 12 is on the second one.
        if (tg_gui_marked_width(ops, line.substr(0, next)) > x)
            return at;
        at = next;
    }
    return line.size();
}

using range = tg_gui_text_range;

// The line that says who has forwarded a message belongs to this program.
range range_in_body(const tg_gui_message_row& message, const range& part)
{
    const std::size_t body = message.body_offset;
    // Both ends are raised to the body's start before the subtraction, which would wrap around
    // otherwise. With a body from byte 20 on, 5 to 30 becomes 0 to 10, and 5 to 15 becomes the
    // empty range 0 to 0.
    return {std::max(part.begin, body) - body, std::max(part.end, body) - body};
}

range range_in_sent(const tg_gui_message_row& message, const range& body)
{
    return {tg_gui_place_in_utf8(message.sent, body.begin), tg_gui_place_in_utf8(message.sent, body.end)};
}

}  // namespace

std::int32_t tg_gui_transcript_char_at(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t row,
                                       std::int32_t x, std::int32_t y)
{
    const tg_gui_message_row* const message = state.messages.at(row);
    const tg_gui_transcript_layout& layout = tg_gui_aimed_layout(state);
    // The row counts in the present list and the layout is that of a paint; the id joins the two.
    const tg_gui_placed_message* const painted = message != nullptr ? layout.find(message->id) : nullptr;
    // Without a key, another text has taken the painted one's place.
    if (painted == nullptr || message->layout_key == 0 || message->service || message->text.empty() ||
        (message->extras.picture && message->extras.picture->replaces_text))
        return tg_gui_none;
    const std::int32_t line_height = ops.line_height();
    const tg_gui_column column{layout.x, layout.width, line_height, bool(state.options.inline_photos)};
    tg_gui_bubble bubble;
    // The lines are worked out again with the position and width of the painted layout, so that
    // they break where they do on the screen.
    tg_gui_bubble_geometry(ops, *message, column, tg_gui_message_grouped(state, static_cast<std::size_t>(row)), bubble);
    // Places are counted back from the transcript's end: with the end at 900, to_end at 300 and a
    // name of 16 pixels, the bubble starts at 584.
    const std::int32_t bubble_top = layout.end - painted->to_end - bubble.name_height;
    const std::int32_t below = y - bubble_top - bubble.text_top(line_height);
    const std::int32_t text_height = line_height * static_cast<std::int32_t>(bubble.text.size());
    const std::int32_t footer = bubble.has_footer ? bubble.footer_extra + bubble.footer_height : 0;
    // On the reactions.
    if (bubble.reactions_height > 0 && below > text_height + footer + 4)
        return tg_gui_none;
    // Above the first line it is the first byte, and below the last one the end of the text, so a
    // pointer that leaves the text still selects up to its edge.
    if (below < 0)
        return 0;
    const auto number = static_cast<std::size_t>(below / line_height);
    if (number >= bubble.text.size())
        return static_cast<std::int32_t>(message->text.size());
    const tg_gui_line& line = bubble.text[number];
    const std::string_view text = message->text.view().substr(line.start, line.length);
    return static_cast<std::int32_t>(line.start + unit_at(ops, text, x - painted->bubble_x - bubble.padding));
}

std::string_view tg_gui_selection_get(const tg_gui_state& state)
{
    // The result points into the state's selection and must not be kept beyond a change to it.
    const auto [begin, end] = tg_gui_selected_range(state.selection);
    return state.selection.text.view().substr(begin, end - begin);
}

std::string tg_gui_copied_text(const tg_gui_state& state, const tg_gui_message_row& message)
{
    const range part =
        state.selection.is_in(message) ? tg_gui_selected_range(state.selection) : range{0, message.text.size()};
    const std::string_view shown = message.text.view().substr(part.begin, part.end - part.begin);
    const range body = range_in_body(message, part);
    const auto [begin, end] = range_in_sent(message, body);
    const std::string sent = message.sent.substr(begin, end - begin);
    const std::string whole = tg_gui_with_whole_addresses(sent);
    if (whole == sent)
        return std::string(shown);
    // Shared by all calls because it is static, so two of them must not overlap.
    static tg_display_text<16384> text;
    tg_gui_driver_text_from_utf8(text, whole);
    // What was selected before the body stays as it is shown, and the new text replaces the body's
    // part: of 30 bytes with 10 in the body, the first 20 are kept.
    return std::string(shown.substr(0, shown.size() - (body.end - body.begin))).append(text);
}

bool tg_gui_reply_quote_take(tg_gui_state& state, std::int32_t row)
{
    tg_gui_reply& reply = state.reply;
    // Dropped before any check, so that a call that fails leaves no earlier quote behind.
    reply.quote.clear();
    reply.quote_id = 0;
    const tg_gui_message_row* const message = state.messages.at(row);
    if (message == nullptr || !state.selection.is_in(*message))
        return false;
    const auto [begin, end] = range_in_body(*message, tg_gui_selected_range(state.selection));
    const range sent = range_in_sent(*message, {begin, end});
    reply.quote = tg_gui_words_in(message->sent, sent.begin, sent.end);
    // A selection within the line about forwarding has become an empty range by now, and there is
    // nothing to quote.
    if (reply.quote.empty())
        return false;
    reply.quote_id = message->id;
    // What is hidden there stays hidden, also where only a part of it was selected.
    const std::string_view body = message->body();
    // The marker switches hiding on and off, so an odd number of them before the selection means
    // that it starts hidden. One marker is then put in front.
    const bool is_hidden = std::ranges::count(body.substr(0, begin), tg_marker_spoiler) % 2 != 0;
    tg_gui_line_of(reply.text, std::string(is_hidden, tg_marker_spoiler).append(body.substr(begin, end - begin)));
    return true;
}

std::string_view tg_gui_reply_quote_for_send(const tg_gui_state& state)
{
    const tg_gui_reply& reply = state.reply;
    // A quote counts for the message it came from. When another one is answered, it is held back
    // but not deleted.
    return reply.id != 0 && reply.id == reply.quote_id ? std::string_view(reply.quote) : std::string_view();
}

bool tg_gui_message_reveal_spoiler(tg_gui_message_row& row)
{
    // True for the call that uncovers something; the next one finds the flag set and gives false.
    const bool has_hidden = !row.spoilers_revealed && row.text.view().find(tg_marker_spoiler) != std::string_view::npos;
    row.spoilers_revealed = row.spoilers_revealed || has_hidden;
    return has_hidden;
}

void tg_gui_pick_begin(tg_gui_state& state, std::int32_t row)
{
    tg_gui_message_row* const message = pickable(state, row);
    if (message == nullptr)
        return;
    // Has to come before the new flags are set, as it clears them all. Without it, rows from an
    // earlier round would stay picked.
    tg_gui_pick_end(state);
    state.picking.active = message->picked = true;
    state.picking.anchor_id = message->id;
    tg_gui_give_keys(state, tg_gui_keys::nobody);
    state.reply.id = 0;
    state.messages.selected = tg_gui_none;
}

std::int32_t tg_gui_pick_toggle(tg_gui_state& state, std::int32_t row, bool range)
{
    tg_gui_picking& picking = state.picking;
    if (!picking.active)
        return 0;
    tg_gui_message_row* const message = pickable(state, row);
    if (message == nullptr)
        return tg_gui_picked_count(state);
    // When the anchor's message has gone, a range becomes a toggle of this one row.
    const std::int32_t anchor = state.messages.place_of(picking.anchor_id);
    if (range && anchor != tg_gui_none) {
        // Works in both directions: from anchor 8 to row 5 it picks 5 to 8. A range adds without
        // taking away, passes over what can't be picked, and leaves the anchor, so the next range
        // starts from the same message.
        const auto [from, to] = std::minmax(anchor, row);
        for (std::int32_t i = from; i <= to; ++i)
            if (tg_gui_message_row* const each = pickable(state, i))
                each->picked = true;
        return tg_gui_picked_count(state);
    }
    message->picked = !message->picked;
    // The row becomes the anchor even when it has just been unpicked.
    picking.anchor_id = message->id;
    const std::int32_t count = tg_gui_picked_count(state);
    if (count == 0)
        tg_gui_pick_end(state);
    return count;
}

void tg_gui_pick_end(tg_gui_state& state)
{
    for (tg_gui_message_row& row : state.messages.rows())
        row.picked = false;
    state.picking.active = false;
    state.picking.anchor_id = 0;
}

bool tg_gui_pick_gutter(const tg_gui_state& state, std::int32_t row, std::int32_t x)
{
    const tg_gui_message_row* const message = state.messages.at(row);
    const tg_gui_transcript_layout& layout = tg_gui_aimed_layout(state);
    const tg_gui_placed_message* const painted = message != nullptr ? layout.find(message->id) : nullptr;
    // From 8 pixels left of the column up to the bubble: with these at 300 and 340, x from 292 to
    // 339. The height isn't looked at; the caller has chosen the row.
    return painted != nullptr && !message->service && message->id != 0 && x >= layout.x - 8 && x < painted->bubble_x;
}

std::vector<std::uint32_t> tg_gui_pick_ids(const tg_gui_state& state, tg_gui_pick_filter filter)
{
    const bool is_self = tg_gui_open_chat_peer(state).kind == tg_peer_kind::self;
    std::vector<std::uint32_t> ids;
    if (!state.picking.active)
        return ids;
    for (const tg_gui_message_row& row : state.messages.rows()) {
        // With can_delete_all, messages of others count as own too, so the filter doesn't go by
        // the writer alone.
        const bool is_own = row.own || is_self || state.messages.can_delete_all;
        // The inner comparison is true for `own` and false for `others`, and has to agree with
        // is_own.
        const bool is_wanted = filter == tg_gui_pick_filter::all || (filter == tg_gui_pick_filter::own) == is_own;
        if (row.picked && !row.service && row.id != 0 && is_wanted)
            ids.push_back(row.id);
    }
    std::ranges::sort(ids);
    return ids;
}
