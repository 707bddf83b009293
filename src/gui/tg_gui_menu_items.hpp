// What the pop-up menus hold.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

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
