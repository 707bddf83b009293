#include "tg_web_page.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_locale.hpp"
#include "tg_markers.hpp"
#include "tg_scan.hpp"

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

// Without its beginning, and what people write around it. Empty for words that don't open with a click.
std::string_view bare(std::string_view word)
{
    const auto is_around = [](char letter) {
        return tg_is_marker(letter) || std::string_view("[]()<>\"'!?,.:;/").find(letter) != std::string_view::npos;
    };
    while (!word.empty() && is_around(word.back()))
        word.remove_suffix(1);
    while (!word.empty() && is_around(word.front()))
        word.remove_prefix(1);
    if (!tg_is_written_link(word))
        return {};
    for (const std::string_view scheme : {"https://", "http://"})
        if (tg_ascii_same(word.substr(0, scheme.size()), scheme))
            return word.substr(scheme.size());
    return word;
}

// Only a host is the same in other letters.
bool is_same(std::string_view one, std::string_view other)
{
    const std::size_t host = std::min(one.find_first_of("/?#"), one.size());
    return tg_ascii_same(one.substr(0, host), other.substr(0, host)) && one.substr(host) == other.substr(host);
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

bool tg_is_written_link(std::string_view text)
{
    const auto begins = [text](std::string_view start) {
        return text.size() > start.size() && tg_ascii_same(text.substr(0, start.size()), start);
    };
    return begins("http://") || begins("https://") || begins("www.");
}

bool tg_mtproto_shows_link(std::string_view text, std::string_view url)
{
    const std::string_view wanted = bare(url);
    if (wanted.empty())
        return false;
    for (std::string_view line; tg_take_line(text, line);)
        while (!line.empty())
            if (is_same(bare(tg_take_word(line)), wanted))
                return true;
    return false;
}

tg_web_page_lines tg_mtproto_web_page_suffix(const tg_web_page& page, std::string_view message, std::size_t room)
{
    tg_web_page_lines lines(page.text.view());
    // The terminating NUL, and line feeds between the three.
    const std::size_t between = 1 + (page.text.empty() ? 0U : 1U) + (message.empty() ? 0U : 1U);
    const bool fits = page.url.size() + page.text.size() + between <= room;
    if (fits && !page.url.empty() && !tg_mtproto_shows_link(message, page.url)) {
        lines.append(lines.empty() ? "" : "\n");
        lines.append(page.url);
    }
    return lines;
}
