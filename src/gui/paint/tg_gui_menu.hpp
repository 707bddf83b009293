// The pop-up menus. Their items are never stored: whatever the state says at the moment decides what a
// menu holds, for the painter, for the mouse and for the window that opens it.
#pragma once

#include "tg_gui_primitives.hpp"

// What an item does. The window's dispatcher goes by it.
enum class tg_gui_action : std::int32_t {
    none = -1,
    reply = 0,
    edit = 1,
    remove = 2,
    download = 3,
    attach_file = 4,
    copy_text = 5,
    forward_to_saved = 6,
    forward = 7,
    save_photo = 8,
    attach_photo = 9,
    remove_chat = 10,
    mute = 11,
    ring = 12,
    react = 13,
    hide_message = 14,
    show_hidden = 15,
    who_voted = 16,
    play = 17,
    rename_topic = 18,
    close_topic = 19,
    who_read = 20,
    block = 21,
    buttons = 22,
    comments = 23,
    translate = 24,
    send_later = 25,
    scheduled = 26,
    contact = 27,
    open_chat = 28,
    sticker = 29,
    gif = 30,
    location = 31,
    sound = 32,
    default_sound = 33,
    more_reactions = 34,
    pin_chat = 35,
    send_again = 36,
    archive = 37,
    mark_read = 38,
    leave = 39,
    back_to_chats = 40,
    pin_message = 42,
    vote = 43,
    take_back_vote = 44,
    send_vote = 45,
    select = 46,
    open_file = 47,
    list_item = 48,  // and the next eleven
    show_in_drawer = 60,
    stop_poll = 61,
    poll = 62,
    message_sender = 63,
    reaction = 64,  // and the next ones
};
constexpr tg_gui_action tg_gui_action_at(tg_gui_action first, std::int32_t index)
{
    return static_cast<tg_gui_action>(static_cast<std::int32_t>(first) + index);
}

struct tg_gui_context_item {
    tg_gui_action action = tg_gui_action::none;
    std::string_view label = {};  // empty for a reaction
    char32_t reaction = 0;
};
struct tg_gui_context_list {
    std::array<tg_gui_context_item, 72> item_list;
    std::int32_t count = 0;
    std::int32_t columns = 1;  // of a grid of reactions

    std::span<const tg_gui_context_item> items() const
    {
        return std::span(item_list).first(static_cast<std::size_t>(count));
    }
    bool is_grid() const { return columns > 1; }
};
void tg_gui_context_items(const tg_gui_state& state, tg_gui_context_list& list);

// Of the open menu, in a window of the back end's size.
tg_gui_rect tg_gui_context_box(const tg_gui_state& state, tg_gui_draw_ops& ops, const tg_gui_context_list& list);
std::int32_t tg_gui_context_menu_measure(const tg_gui_state& state, tg_gui_draw_ops& ops);
// The item under a point, by its place; `tg_gui_none` for none.
std::int32_t tg_gui_context_menu_index(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
tg_gui_action tg_gui_context_menu_hit(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
void tg_gui_paint_context_menu(const tg_gui_state& state, tg_gui_draw_ops& ops);

// --- opening and following ---

void tg_gui_attach_menu_open(tg_gui_state& state, std::int32_t x, std::int32_t y, std::int32_t line_height);
// Lists that the session has filled. Nothing opens when they are empty.
void tg_gui_scheduled_menu_open(tg_gui_state& state, std::int32_t line_height);
void tg_gui_media_menu_open(tg_gui_state& state, std::int32_t line_height, tg_gui_menu_kind kind);
void tg_gui_folder_menu_open(tg_gui_state& state, std::int32_t line_height);
// After the rows have changed. False when the message is gone, and the menu with it.
bool tg_gui_context_follow(tg_gui_state& state);
// Who can be written to from the menu.
void tg_gui_context_sender_label(tg_gui_state& state);

// --- reactions ---

enum class tg_gui_react_result { offered, none_allowed, none_drawable };
// What the chat allows, as far as the emoji sheet has it; null stands for all of them.
tg_gui_react_result tg_gui_react_set_choices(tg_gui_state& state, const tg_allowed_reactions* allowed);
// 0 for the cell that shows more, and outside of the grid.
char32_t tg_gui_react_choice_at(const tg_gui_state& state, std::int32_t cell);

// A name for a requester's text, whose marks it must not hold.
tg_display_text<96> tg_gui_requester_name(std::string_view name, std::size_t room = 96);
