#include "tg_web_page.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_locale.hpp"
#include "tg_markers.hpp"

namespace {

using status = tg_mtproto_tl_status;

struct page_words {
    std::string_view type;
    tg_utf8_text<40> site;
    tg_utf8_text<96> title;
    tg_utf8_text<128> description;
};

void write_text(const page_words& words, tg_web_page& page)
{
    const std::string_view site = tg_whole_utf8(words.site);
    const std::string_view title = tg_whole_utf8(words.title);
    std::string_view description = words.description;
    description = tg_whole_utf8(description.substr(0, description.find_first_of("\r\n")));
    if (!site.empty() || !title.empty()) {
        const char* const separator = !site.empty() && !title.empty() ? " - " : "";
        tg_format(page.text, "[%s: %s%s%s]%s", tg_locale_utf8(tg_str(1611, "Link")), site, separator, title,
                  description.empty() ? "" : "\n");
    }
    page.text.append(description);
    page.text.replace_if(tg_is_marker, ' ');
}

bool is_showable(std::string_view url)
{
    return url.size() <= decltype(tg_web_page::url)::capacity() &&
           std::ranges::none_of(url, [](char letter) { return static_cast<unsigned char>(letter) <= ' '; });
}

// Whether the text has the link, perhaps as people write it: in other letters, without "https://".
bool shows(std::string_view text, std::string_view url)
{
    for (const std::string_view scheme : {"https://", "http://"}) {
        if (url.starts_with(scheme)) {
            url.remove_prefix(scheme.size());
            break;
        }
    }
    while (url.ends_with('/'))
        url.remove_suffix(1);
    const auto same = [](char one, char other) { return tg_ascii_lower(one) == tg_ascii_lower(other); };
    return !text.empty() && std::search(text.begin(), text.end(), url.begin(), url.end(), same) != text.end();
}

}  // namespace

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_web_page& page)
{
    page = {};
    std::uint32_t constructor = 0;
    std::uint32_t flags = 0;
    status read = tg_mtproto_tl_read(in, constructor);
    if (read != status::ok || constructor == tg_id::webPageNotModified)
        return read;
    if (constructor == tg_id::webPageEmpty || constructor == tg_id::webPagePending) {
        page.pending = constructor == tg_id::webPagePending;
        const std::uint32_t has_date = tg_tl_flag(0, page.pending);
        return tg_mtproto_tl_read(in, flags, page.id, tg_tl_if(flags, 0, tg_tl_skip<std::string_view>()),
                                  tg_tl_if(has_date, 0, tg_tl_skip<std::uint32_t>()));
    }
    if (constructor != tg_id::webPage)
        return status::invalid_data;

    std::string_view url;
    page_words words;
    read = tg_mtproto_tl_read(in, flags, page.id, url, tg_tl_skip<std::string_view>(), tg_tl_skip<std::uint32_t>(),
                              tg_tl_if(flags, 0, words.type), tg_tl_if(flags, 1, words.site),
                              tg_tl_if(flags, 2, words.title), tg_tl_if(flags, 3, words.description),
                              tg_tl_if(flags, 4, page.photo));
    if (read != status::ok)
        return read;
    if (is_showable(url))
        page.url = url;
    // A page that is nothing but a photo shows it itself.
    page.photo_worth_showing = !page.url.empty() && words.type != "photo";
    write_text(words, page);
    return read;
}

bool tg_mtproto_web_page_suffix(const tg_web_page& page, std::string_view message, std::size_t room,
                                tg_web_page_lines& lines)
{
    lines = page.text;
    if (page.url.empty())
        return false;
    if (shows(message, page.url))
        return true;
    // The terminating NUL, and line feeds between the three.
    const std::size_t between = 1 + (page.text.empty() ? 0U : 1U) + (message.empty() ? 0U : 1U);
    if (page.url.size() + page.text.size() + between > room)
        return false;
    if (!lines.empty())
        lines.append("\n");
    lines.append(page.url);
    return true;
}
