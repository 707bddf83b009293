#include "tg_gui_links.hpp"

#include <algorithm>
#include <array>
#include <charconv>
#include <utility>

#include "tg_charset.hpp"
#include "tg_display.hpp"
#include "tg_gui_text.hpp"
#include "tg_markers.hpp"
#include "tg_scan.hpp"
#include "tg_web_page.hpp"

namespace {

constexpr std::string_view blanks = " \t\n";

bool starts_like(std::string_view text, std::string_view start)
{
    return tg_ascii_same(text.substr(0, start.size()), start);
}

bool is_digit(char letter)
{
    return letter >= '0' && letter <= '9';
}

bool is_letter(char letter)
{
    return tg_ascii_lower(letter) >= 'a' && tg_ascii_lower(letter) <= 'z';
}

bool take_start(std::string_view& text, std::string_view start)
{
    if (!starts_like(text, start))
        return false;
    text.remove_prefix(start.size());
    return true;
}

bool is_beyond_ascii(char letter)
{
    return static_cast<unsigned char>(letter) >= 0x80;
}

// Takes a character off a text: off UTF-8, or off display text.
using character_reader = char32_t (*)(std::string_view& text);

char32_t take_shown(std::string_view& text)
{
    const std::size_t length = tg_gui_text_unit_len(text, 0);
    // Which emoji it is makes no difference.
    const char32_t character = length > 1 ? U'☺' : tg_charset_to_unicode(static_cast<std::uint8_t>(text.front()));
    text.remove_prefix(length);
    return character;
}

// What ends a sentence, in any script, markers and emoji. Accents go with their letter.
bool ends_address(char32_t character)
{
    constexpr std::u32string_view sentence_end = U"]!),.:;>?\"'”“’»…）」』】。，、！？：‼⁉";
    constexpr char32_t last_accent = 0x36F;
    return character < ' ' || sentence_end.find(character) != sentence_end.npos ||
           tg_mtproto_display_is_symbol_block(character) ||
           (character > last_accent && tg_mtproto_display_codepoint_is_invisible(character));
}

// The address without what follows it in its sentence. A bracket that it has opened itself is a part of it.
std::string_view without_end(std::string_view word, character_reader take)
{
    std::size_t length = 0;
    int open = 0;
    for (std::string_view rest = word; !rest.empty();) {
        const char32_t character = take(rest);
        const bool closes = character == ')' && open > 0;
        open += character == '(' ? 1 : closes ? -1 : 0;
        if (closes || !ends_address(character))
            length = word.size() - rest.size();
    }
    return word.substr(0, length);
}

// Up to a blank, also a no-break one, as before a French "!". What stands behind linked words, "[1]", is no part of it.
std::string_view first_word(std::string_view text, character_reader take)
{
    constexpr std::u32string_view word_end = U" \t\n\u00A0\u202F";
    constexpr std::array<char, 2> reference{tg_marker_link, '['};
    std::size_t length = 0;
    for (std::string_view rest = text; !rest.empty() && word_end.find(take(rest)) == word_end.npos;)
        length = text.size() - rest.size();
    const std::string_view word = text.substr(0, length);
    return word.substr(0, word.find(std::string_view(reference.data(), reference.size()), 1));
}

std::string unmarked(std::string_view text)
{
    std::string plain(text);
    std::erase_if(plain, tg_is_marker);
    return plain;
}

tg_gui_text_range next_link(std::string_view text, std::size_t from, character_reader take)
{
    // What isn't in the charset may stand there as "?", and "▶" as ">".
    constexpr std::u32string_view before = U" [\"'(<>:?";
    char32_t last = ' ';
    for (std::string_view rest = text.substr(from); !rest.empty(); last = take(rest)) {
        const bool can_begin = last < ' ' || last >= 0x80 || before.find(last) != before.npos;
        if (!can_begin || !tg_is_written_link(rest))
            continue;
        const std::string_view link = without_end(first_word(rest, take), take);
        const std::size_t begin = text.size() - rest.size();
        if (tg_is_written_link(link))
            return {begin, begin + link.size()};
    }
    return {text.size(), text.size()};
}

// The address that is written there, with all that touches it; empty when the letter is in none.
std::string_view word_at(std::string_view utf8, std::string_view shown, std::size_t place)
{
    tg_gui_text_range link = tg_gui_link_span(shown, 0);
    while (link.end <= place)
        link = tg_gui_link_span(shown, link.end);
    if (place < link.begin)
        return {};
    // It ends with the blank that is seen, whatever was sent for it. Where the text is cut, it goes on.
    const std::size_t end = shown.find_first_of(blanks, place);
    std::string_view word = utf8.substr(0, end != shown.npos ? tg_gui_place_in_utf8(utf8, end) : utf8.size());
    word.remove_prefix(tg_gui_place_in_utf8(utf8, link.begin));
    return first_word(word, tg_mtproto_utf8_read_codepoint);
}

std::string_view target_of(std::string_view text, std::string_view number)
{
    constexpr std::array<char, 3> begin{'\n', tg_marker_note, '['};
    const std::size_t notes = text.find(std::string_view(begin.data(), begin.size()));
    text.remove_prefix(notes != text.npos ? notes + 2 : text.size());
    for (std::string_view line; tg_take_line(text, line);)
        if (tg_take_piece(line, number) && tg_take_piece(line, " "))
            return line;
    return {};
}

std::string whole_address(std::string_view written)
{
    const std::string address = unmarked(written);
    return (starts_like(address, "www.") ? "http://" : "") + address;
}

// What the charset lacks is in other letters then, or isn't there at all.
std::string as_shown(std::string_view utf8)
{
    std::string shown(3 * utf8.size(), '\0');
    shown.resize(tg_gui_text_of_utf8(utf8, shown));
    return unmarked(tg_mtproto_latin1_to_utf8(shown));
}

// Words behind which an address stands.
struct linked_words {
    std::size_t begin = 0;
    std::size_t end = 0;
    std::string_view number = {};  // of its note
};

// Those under a letter, or before the "[1]" under it.
std::optional<linked_words> linked_words_at(std::string_view text, std::size_t place)
{
    std::size_t open = text.npos;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == tg_marker_note && text.substr(i + 1).starts_with('['))
            return std::nullopt;
        if (text[i] != tg_marker_link)
            continue;
        if (open == text.npos) {
            open = i;
            continue;
        }
        const std::string_view number = tg_link_number_at(text.substr(i + 1));
        if (place >= open && place <= i + number.size())
            return !number.empty() ? std::optional(linked_words{open, i, number}) : std::nullopt;
        open = text.npos;
    }
    return std::nullopt;
}

// The host, and what may stand before it: "name@".
std::string_view site_of(std::string_view address)
{
    // A browser takes any number of slashes.
    if (const std::size_t scheme = address.find("://"); scheme != address.npos)
        address.remove_prefix(std::min(address.find_first_not_of('/', scheme + 1), address.size()));
    return address.substr(0, address.find_first_of("/?#"));
}

std::string_view without_scheme(std::string_view address)
{
    if (!take_start(address, "https://"))
        take_start(address, "http://");
    take_start(address, "www.");
    return address;
}

// Whether words could be read as an address, and aren't the beginning of the one behind them.
bool reads_otherwise(std::string_view words, std::string_view address)
{
    const auto is_part = [](char letter) { return is_letter(letter) || is_digit(letter) || is_beyond_ascii(letter); };
    bool has_dot = false;
    for (std::size_t i = 1; i + 1 < words.size(); ++i)
        has_dot = has_dot || (words[i] == '.' && is_part(words[i - 1]) && is_part(words[i + 1]));
    words.remove_prefix(static_cast<std::size_t>(std::ranges::find_if(words, is_part) - words.begin()));
    words = without_end(words, tg_mtproto_utf8_read_codepoint);
    words = without_scheme(words.substr(0, words.find_last_not_of('/') + 1));
    address = without_scheme(address);
    return has_dot && !(take_start(address, words) && (address.empty() || address.find_first_of("/?#") == 0));
}

// The value of a key in "key=value&other=...".
std::string query_value(std::string_view query, std::string_view key)
{
    std::string lines(query.substr(0, query.find('#')));
    std::ranges::replace(lines, '&', '\n');
    return std::string(tg_find_value(lines, key).value_or(""));
}

// Pages of the service that stand where a chat's name would.
bool is_page(std::string_view name)
{
    constexpr std::array<std::string_view, 17> pages{
        "joinchat",     "addstickers", "addemoji", "share", "proxy",   "socks",   "login", "setlanguage", "addtheme",
        "confirmphone", "invoice",     "giftcode", "boost", "addlist", "contact", "nft",   "stars"};
    return std::ranges::any_of(pages, [name](std::string_view page) { return tg_ascii_same(page, name); });
}

// "/7", "/2/7" for a message in a topic, and perhaps a query. False for anything else.
bool take_message_id(std::string_view rest, std::uint32_t& id)
{
    constexpr std::size_t most_digits = 10;
    constexpr std::int64_t highest = 0x7FFFFFFF;
    for (int numbers = 0; numbers < 2 && rest.starts_with('/') && rest.size() > 1; ++numbers) {
        rest.remove_prefix(1);
        const std::size_t digits = static_cast<std::size_t>(std::ranges::find_if_not(rest, is_digit) - rest.begin());
        std::int64_t number = 0;
        std::from_chars(rest.data(), rest.data() + digits, number);
        if (digits == 0 || digits > most_digits)
            return false;
        id = number <= highest ? static_cast<std::uint32_t>(number) : 0;
        rest.remove_prefix(digits);
    }
    return rest.empty() || rest == "/" || rest.front() == '?' || rest.front() == '#';
}

// Some mail programs take "?attach=telegram-auth.bin" for the user's wish.
bool is_harmless_mail(std::string_view address)
{
    constexpr std::array<std::string_view, 5> known{"to", "cc", "bcc", "subject", "body"};
    std::size_t before = address.find('?');
    for (; before != address.npos; before = address.find('&', before)) {
        const std::string_view field = address.substr(++before);
        const std::string_view name = field.substr(0, field.find_first_of("=&"));
        if (!name.empty() &&
            std::ranges::none_of(known, [name](std::string_view each) { return tg_ascii_same(each, name); }))
            return false;
    }
    return true;
}

}  // namespace

tg_gui_text_range tg_gui_link_span(std::string_view shown, std::size_t from)
{
    return next_link(shown, from, take_shown);
}

std::optional<tg_gui_link> tg_gui_url_at(std::string_view utf8, std::string_view shown, std::size_t place)
{
    if (place >= shown.size())
        return std::nullopt;
    const std::optional<linked_words> linked = linked_words_at(shown, place);
    const std::string_view word = linked ? target_of(utf8, linked->number) : word_at(utf8, shown, place);
    if (word.empty())
        return std::nullopt;
    const std::string_view written = linked ? word : without_end(word, tg_mtproto_utf8_read_codepoint);
    tg_gui_link link{whole_address(written)};
    // A long text is cut, and perhaps its addresses. And a flag behind one is shown as letters, which read on.
    link.is_doubtful = written.data() + written.size() > utf8.data() + tg_gui_place_in_utf8(utf8, shown.size()) ||
                       std::ranges::any_of(as_shown(word.substr(written.size())), is_letter);
    if (!linked || link.is_doubtful)
        return link;
    // "bank." in front of linked words is read with them, and ".example" behind them.
    const std::size_t begin = shown.find_last_of(blanks, linked->begin) + 1;
    const std::size_t end = std::min(shown.find_first_of(blanks, linked->end), shown.size());
    const std::string words = tg_mtproto_latin1_to_utf8(tg_gui_words_in(shown, begin, end));
    link.is_doubtful = reads_otherwise(words, as_shown(link.address));
    return link;
}

std::string tg_gui_words_in(std::string_view text, std::size_t begin, std::size_t end)
{
    std::string words;
    bool is_in_link = std::ranges::count(text.substr(0, begin), tg_marker_link) % 2 != 0;
    for (std::size_t place = begin; place < end; ++place) {
        if (!tg_is_marker(text[place]))
            words += text[place];
        else if (text[place] == tg_marker_link && std::exchange(is_in_link, !is_in_link))
            place += tg_link_number_at(text.substr(place + 1)).size();
    }
    return words;
}

std::string_view tg_gui_host_of(std::string_view address)
{
    const std::string_view site = site_of(address);
    const std::string_view host = site.substr(site.rfind('@') + 1);
    // "[::1]" has colons of its own.
    return host.substr(0, host.find(':', host.rfind(']') + 1));
}

std::string tg_gui_percent_encoded(std::string_view utf8)
{
    constexpr std::string_view digits = "0123456789ABCDEF";
    // What belongs into no address, and what the system's shell would act on.
    constexpr std::string_view never_plain = "\"*<>\\^`{|}$";
    std::string encoded;
    for (const char letter : utf8) {
        const auto byte = static_cast<unsigned char>(letter);
        if (byte > 0x20 && byte < 0x7F && never_plain.find(letter) == never_plain.npos) {
            encoded += letter;
            continue;
        }
        encoded += '%';
        encoded += digits[byte >> 4];
        encoded += digits[byte & 0xF];
    }
    return encoded;
}

bool tg_gui_looks_like_another(std::string_view utf8)
{
    std::string_view site = site_of(utf8);
    if (as_shown(site) != site)
        return true;
    bool has_latin = false;
    bool has_other = false;
    while (!site.empty() && !(has_latin && has_other)) {
        const char32_t letter = tg_mtproto_utf8_read_codepoint(site);
        // Of signs, a browser makes letters, or nothing.
        if (letter >= 0x80 && letter < 0xC0)
            return true;
        const bool is_greek_or_cyrillic = letter >= 0x370 && letter < 0x530;
        has_latin = letter != '.' && (has_latin || (letter < 0x80 && is_letter(static_cast<char>(letter))));
        has_other = letter != '.' && (has_other || is_greek_or_cyrillic);
    }
    return has_latin && has_other;
}

std::string tg_gui_with_whole_addresses(std::string_view utf8)
{
    std::string whole;
    while (!utf8.empty()) {
        const auto [begin, end] = next_link(utf8, 0, tg_mtproto_utf8_read_codepoint);
        const std::string_view address = utf8.substr(begin, end - begin);
        const std::string plain = unmarked(address);
        whole += utf8.substr(0, begin);
        whole += as_shown(plain) != plain ? tg_gui_percent_encoded(plain) : address;
        utf8.remove_prefix(begin + address.size());
    }
    return whole;
}

std::optional<std::string> tg_gui_address_to_open(std::string_view utf8)
{
    if (starts_like(utf8, "mailto:") && !is_harmless_mail(utf8))
        return std::nullopt;
    constexpr std::array<std::string_view, 4> schemes{"http://", "https://", "mailto:", "tg:"};
    const auto begins = [utf8](std::string_view scheme) { return starts_like(utf8, scheme); };
    return std::ranges::any_of(schemes, begins) ? std::optional(tg_gui_percent_encoded(utf8)) : std::nullopt;
}

std::optional<tg_gui_chat_link> tg_gui_tme_link(std::string_view link)
{
    std::string rebuilt;
    if (take_start(link, "tg://resolve?") || take_start(link, "tg:resolve?")) {
        constexpr std::size_t longest_id = 11;
        const std::string id = query_value(link, "post");
        rebuilt.append("t.me/").append(query_value(link, "domain")).append("/");
        link = rebuilt.append(id.size() <= longest_id ? id : "");
    }
    link = without_scheme(link);
    if (!take_start(link, "t.me/") && !take_start(link, "telegram.me/"))
        return std::nullopt;
    if (link.starts_with("s/"))
        link.remove_prefix(2);

    constexpr std::size_t shortest = 4;
    const auto belongs = [](char letter) { return is_letter(letter) || is_digit(letter) || letter == '_'; };
    const std::string_view name =
        link.substr(0, static_cast<std::size_t>(std::ranges::find_if_not(link, belongs) - link.begin()));
    tg_gui_chat_link found;
    if (name.size() < shortest || name.size() > found.name.capacity() || !is_letter(name.front()) || is_page(name) ||
        !take_message_id(link.substr(name.size()), found.message_id))
        return std::nullopt;
    found.name = name;
    return found;
}

bool tg_gui_link_app_only(std::string_view link)
{
    return starts_like(link, "tg:");
}
