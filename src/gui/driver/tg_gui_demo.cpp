/*
 * Fills the window's state with fixed chats and messages, with no session behind them. The state
 * is first built anew in place, so nothing that it held before remains, and then come the options,
 * the chat list, the header and the open chat's messages. Both helpers append a row and raise the
 * count of its list, so the order of the calls is the order of the rows.
 */
#include "tg_gui_demo.hpp"

namespace {

void add_chat(tg_gui_state& state, tg_peer_kind kind, std::string_view title, std::string_view preview,
              std::string_view time, std::string_view initials, std::int32_t unread)
{
    // Read before the row is added, so the first chat has place 0, colour 0 and id 1. The id is
    // one more than the place, which keeps it from being 0.
    const std::int32_t place = state.chats.count;
    tg_gui_chat_row& row = *state.chats.add({tg_row_kind::chat, {kind, static_cast<std::uint64_t>(place) + 1}});
    row.title = title;
    row.preview = preview;
    row.time = time;
    row.initials = initials;
    row.colour = place;
    row.unread = unread;
}

tg_gui_message_row& add_message(tg_gui_state& state, std::string_view sender, std::string_view text,
                                std::string_view time)
{
    // The count picks the slot and grows in one step. Fields that aren't set here keep what the
    // new state gave them, so the caller adds the rest through the reference.
    tg_gui_message_row& row = state.messages.row_list[static_cast<std::size_t>(state.messages.count++)];
    row.sender = sender;
    row.text = text;
    row.sent = text;
    row.time_line = time;
    return row;
}

}  // namespace

void tg_gui_demo_state(tg_gui_state& state)
{
    // The record is too large for a copy on the stack.
    state.~tg_gui_state();
    new (&state) tg_gui_state();

    for (tg_gui_option* const option : {&state.options.inline_photos, &state.options.emoji, &state.options.avatars})
        option->value = 1;
    state.options.emoticons = state.options.markdown = true;

    using enum tg_peer_kind;
    add_chat(state, channel, "Harbour walks", "You: See you at the pier", "14:05", "HW", 0);
    add_chat(state, user, "Ada", "The boat leaves at nine.", "13:48", "A", 2);
    add_chat(state, chat, "Lighthouse team", "Tom: The lamp is mended", "12:30", "LT", 7);
    add_chat(state, user, "Rob Lee", "Thank you!", "09:12", "RL", 0);
    add_chat(state, channel, "Tides and weather", "Calm sea until Friday", "Mon", "TA", 0);

    state.header.title = "Harbour walks";
    state.header.subtitle = "group - 128 members";
    add_message(state, "Ada", "Shall we walk along the harbour tomorrow?", "14:01").sender_colour = 1;
    tg_gui_message_row& photo = add_message(state, "Tom", "[Photo]", "14:03");
    photo.sender_colour = 2;
    tg_message_picture& picture = photo.extras.picture.emplace();
    picture.replaces_text = picture.ready = true;
    picture.id = 0x1234;
    picture.width = 320;
    picture.height = 180;
    tg_gui_message_row& own = add_message(state, "", "See you at the pier", "14:05");
    own.own = true;
    own.delivery = tg_gui_delivery::read;
    add_message(state, "", "Rob Lee joined the group", "").service = true;
    state.status = "Connected - DC4";
}
