// The pop-up menus. Their items are never stored: whatever the state says at the moment decides what a
// menu holds, for the painter, for the mouse and for the window that opens it.
#pragma once

#include "tg_gui_primitives.hpp"

// What an item does, by which the window finds the function for it. Where an item has two names, such as "Pin" and
// "Unpin", these are two: what the menu said is what is done.
enum class tg_gui_action {
    none,
    // of a message
    reply,
    edit,
    remove,
    hide_message,
    copy_text,
    translate,
    select,
    pin_message,
    unpin_message,
    forward_to_saved,
    forward,
    message_sender,
    who_read,
    buttons,
    comments,
    send_again,
    download,
    play,
    open_file,
    show_in_drawer,
    save_photo,
    react,
    reaction,  // the one at its place
    more_reactions,
    vote,
    send_vote,
    take_back_vote,
    stop_poll,
    who_voted,
    // of a chat
    open_chat,
    pin_chat,
    unpin_chat,
    archive,
    unarchive,
    mark_read,
    mark_unread,
    remove_chat,
    mute,
    unmute,
    ring,
    no_ring,
    sound,
    default_sound,
    show_hidden,
    contact,
    block,
    leave,
    back_to_chats,
    // of a topic
    rename_topic,
    close_topic,
    reopen_topic,
    // of the composer
    attach_photo,
    attach_file,
    poll,
    sticker,
    gif,
    location,
    send_later,
    scheduled,
    // of a list that the session has filled: the entry at its place
    list_item,
};

struct tg_gui_context_item {
    tg_gui_action action = tg_gui_action::none;
    std::string_view label = {};  // empty for a reaction
    std::int32_t place = 0;       // of an entry in its list, or of a reaction in the grid
    char32_t reaction = 0;
};
struct tg_gui_context_list {
    std::vector<tg_gui_context_item> items;
    std::int32_t columns = 1;  // of a grid of reactions

    bool is_grid() const { return columns > 1; }
};
tg_gui_context_list tg_gui_context_items(const tg_gui_state& state);

// Of the open menu, in a window of the back end's size.
tg_gui_rect tg_gui_context_box(const tg_gui_state& state, tg_gui_draw_ops& ops, const tg_gui_context_list& list);
std::int32_t tg_gui_context_menu_measure(const tg_gui_state& state, tg_gui_draw_ops& ops);
// The item under a point, by its place; `tg_gui_none` for none.
std::int32_t tg_gui_context_menu_index(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
// The item itself; one that does nothing beside them all.
tg_gui_context_item tg_gui_context_menu_hit(const tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x,
                                            std::int32_t y);
void tg_gui_paint_context_menu(const tg_gui_state& state, tg_gui_draw_ops& ops);

// --- opening and following ---

void tg_gui_attach_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops, std::int32_t x, std::int32_t y);
// Lists that the session has filled. Nothing opens when they are empty.
void tg_gui_scheduled_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops);
void tg_gui_media_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops, tg_gui_menu_kind kind);
void tg_gui_folder_menu_open(tg_gui_state& state, tg_gui_draw_ops& ops);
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
