// The links in a message's display text: those that are written out, and words behind which one
// stands (see tg_entities.hpp); and links to chats, which open in the program itself.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_text.hpp"

using tg_gui_link = tg_plain_text<256>;

// How long a written link is that begins here; 0 when none does.
std::size_t tg_gui_link_span(std::string_view text, std::size_t start);
// The link under a letter. Links longer than there is room for are none.
bool tg_gui_url_at(std::string_view text, std::size_t place, tg_gui_link& link);
bool tg_gui_first_url(std::string_view text, tg_gui_link& link);
// The one behind the words under a letter.
bool tg_gui_link_note_at(std::string_view text, std::size_t place, tg_gui_link& link);

// A link to a chat, perhaps to one of its messages.
struct tg_gui_chat_link {
    tg_plain_text<33> name;
    std::uint32_t message_id = 0;
};
std::optional<tg_gui_chat_link> tg_gui_tme_link(std::string_view link);
// Whether only a program like this one understands the link.
bool tg_gui_link_app_only(std::string_view link);
