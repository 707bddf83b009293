// Link previews: what a page is called and about, shown below the message that links to it.
#pragma once

#include <string_view>

#include "tg_media.hpp"

struct tg_web_page {
    std::uint64_t id = 0;
    bool pending = false;    // the service still prepares it, and sends an update then
    tg_utf8_text<280> text;  // without the link
    tg_photo_ref photo;
    bool photo_worth_showing = false;
    tg_utf8_text<256> url;  // empty for one that is too long to show whole
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_web_page& page);

// Whether a text begins with an address that a click opens: with "bank.com" alone, it doesn't.
bool tg_is_written_link(std::string_view text);
// Whether the link stands in the text as a whole, where a click opens it: "https://bank.co" isn't "https://bank.com",
// and neither is "bank.com". One that touches an emoji, a word or a no-break space isn't found, and is shown once more.
bool tg_mtproto_shows_link(std::string_view text, std::string_view url);

using tg_web_page_lines = tg_utf8_text<538>;
// What goes below a message's text: the preview, and the link when the text doesn't show it, as
// far as that fits into `room`.
tg_web_page_lines tg_mtproto_web_page_suffix(const tg_web_page& page, std::string_view message, std::size_t room);
