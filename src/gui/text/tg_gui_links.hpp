// The links in a message: those that are written out, and words behind which one stands (see tg_entities.hpp); and
// links to chats, which open in the program itself.
//
// An address is always taken from the text as it was sent, in UTF-8. Display text lacks letters, and with another
// letter an address may be anybody's.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "tg_gui_text.hpp"

// The next written link from here on in display text: what is painted as one, and opens with a click. At the text's end
// when there is none.
tg_gui_text_range tg_gui_link_span(std::string_view shown, std::size_t from);

struct tg_gui_link {
    std::string address;
    // It isn't shown whole, or its words could be read as another one ("bank.example"): the user is asked first.
    bool is_doubtful = false;
};
// The one under a letter of the display text, which may be cut.
std::optional<tg_gui_link> tg_gui_url_at(std::string_view utf8, std::string_view shown, std::size_t place);

// What somebody wrote in a part of a text of either kind: without markers, and without the numbers of links.
std::string tg_gui_words_in(std::string_view text, std::size_t begin, std::size_t end);

// What a browser or a mail program takes: the letters beyond ASCII as "%C3%B6". Nothing for an address that would open
// anything else, such as a file.
std::optional<std::string> tg_gui_address_to_open(std::string_view utf8);
std::string tg_gui_percent_encoded(std::string_view utf8);
// A text for other programs, in which addresses that display text can't say are written like that.
std::string tg_gui_with_whole_addresses(std::string_view utf8);
// Where a browser goes with an address.
std::string_view tg_gui_host_of(std::string_view address);
// Whether a host may read as another one: with a Cyrillic letter among Latin ones, or one that the charset lacks.
bool tg_gui_looks_like_another(std::string_view utf8);

// A link to a chat, perhaps to one of its messages.
struct tg_gui_chat_link {
    tg_plain_text<33> name;
    std::uint32_t message_id = 0;
};
std::optional<tg_gui_chat_link> tg_gui_tme_link(std::string_view link);
// Whether only a program like this one understands the link.
bool tg_gui_link_app_only(std::string_view link);
