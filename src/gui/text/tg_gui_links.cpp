#include "tg_gui_links.hpp"

#include <algorithm>
#include <array>
#include <charconv>

#include "tg_charset.hpp"
#include "tg_markers.hpp"

namespace {

constexpr std::string_view blanks = " \t\n";

bool starts_like(std::string_view text, std::string_view start)
{
    const auto same = [](char one, char other) { return tg_ascii_lower(one) == tg_ascii_lower(other); };
    return text.size() >= start.size() && std::equal(start.begin(), start.end(), text.begin(), same);
}

bool take_start(std::string_view& text, std::string_view start)
{
    if (!starts_like(text, start))
        return false;
    text.remove_prefix(start.size());
    return true;
}

bool is_link(std::string_view word)
{
    return std::ranges::any_of(
        std::array<std::string_view, 3>{"http://", "https://", "www."},
        [word](std::string_view start) { return word.size() > start.size() && starts_like(word, start); });
}

// What ends a sentence doesn't belong to the link in it.
std::string_view without_end(std::string_view word, std::string_view unwanted)
{
    while (!word.empty() && (tg_is_marker(word.back()) || unwanted.find(word.back()) != unwanted.npos))
        word.remove_suffix(1);
    return word;
}

// What stands behind linked words, "[1]", is no part of them.
std::string_view without_reference(std::string_view word)
{
    constexpr std::array<char, 2> reference{tg_marker_link, '['};
    return word.substr(0, word.find(std::string_view(reference.data(), reference.size()), 1));
}

// The one that is written there; empty when the letter is in none.
std::string_view address_at(std::string_view text, std::size_t place)
{
    if (blanks.find(text[place]) != blanks.npos)
        return {};
    const std::size_t begin = text.find_last_of(blanks, place) + 1;
    std::string_view word = text.substr(begin, text.find_first_of(blanks, place) - begin);
    word = without_reference(word);
    if (place - begin >= word.size())
        return {};
    constexpr std::string_view before = "[\"'(<";
    while (!word.empty() && (tg_is_marker(word.front()) || before.find(word.front()) != before.npos))
        word.remove_prefix(1);
    word = without_end(word, "]!),.:;>?\"'");
    return is_link(word) ? word : std::string_view();
}

std::string_view target_of(std::string_view text, char number)
{
    constexpr std::array<char, 3> begin{'\n', tg_marker_note, '['};
    std::size_t line = text.find(std::string_view(begin.data(), begin.size()));
    if (line == text.npos)
        return {};
    text.remove_prefix(line + 2);
    const std::array<char, 4> start{'[', number, ']', ' '};
    while (!text.empty()) {
        const std::string_view whole = text.substr(0, text.find('\n'));
        if (whole.starts_with(std::string_view(start.data(), start.size())))
            return whole.substr(start.size());
        text.remove_prefix(std::min(whole.size() + 1, text.size()));
    }
    return {};
}

bool set_link(tg_gui_link& link, std::string_view text)
{
    link.clear();
    if (text.size() > tg_gui_link::capacity())
        return false;
    link = text;
    return !link.empty();
}

// The value of a key in "key=value&other=...".
std::string_view query_value(std::string_view query, std::string_view key)
{
    query = query.substr(0, query.find('#'));
    while (!query.empty()) {
        const std::string_view pair = query.substr(0, query.find('&'));
        if (pair.starts_with(key) && pair.substr(key.size()).starts_with('='))
            return pair.substr(key.size() + 1);
        query.remove_prefix(std::min(pair.size() + 1, query.size()));
    }
    return {};
}

bool is_letter(char letter)
{
    return tg_ascii_lower(letter) >= 'a' && tg_ascii_lower(letter) <= 'z';
}

bool is_digit(char letter)
{
    return letter >= '0' && letter <= '9';
}

// Pages of the service that stand where a chat's name would.
bool is_page(std::string_view name)
{
    constexpr std::array<std::string_view, 17> pages{
        "joinchat",     "addstickers", "addemoji", "share", "proxy",   "socks",   "login", "setlanguage", "addtheme",
        "confirmphone", "invoice",     "giftcode", "boost", "addlist", "contact", "nft",   "stars"};
    return std::ranges::any_of(
        pages, [name](std::string_view page) { return page.size() == name.size() && starts_like(name, page); });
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

}  // namespace

std::size_t tg_gui_link_span(std::string_view text, std::size_t start)
{
    const std::string_view rest = text.substr(start);
    const std::string_view word = without_reference(rest.substr(0, rest.find_first_of(blanks)));
    const std::string_view link = without_end(word, "]\"!),.:;>?");
    return is_link(word) && is_link(link) ? link.size() : 0;
}

bool tg_gui_link_note_at(std::string_view text, std::size_t place, tg_gui_link& link)
{
    link.clear();
    constexpr std::size_t reference = 3;  // "[1]" counts as the link too
    std::size_t open = text.npos;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == tg_marker_note && text.substr(i + 1).starts_with('['))
            return false;
        if (text[i] != tg_marker_link)
            continue;
        if (open == text.npos) {
            open = i;
            continue;
        }
        const std::string_view rest = text.substr(i + 1);
        if (place >= open && place <= i + reference)
            return rest.size() >= reference && rest[0] == '[' && rest[1] >= '1' && rest[1] <= '9' && rest[2] == ']' &&
                   set_link(link, target_of(text, rest[1]));
        open = text.npos;
    }
    return false;
}

bool tg_gui_url_at(std::string_view text, std::size_t place, tg_gui_link& link)
{
    if (place >= text.size())
        return false;
    // Words that look like an address lead there, whatever the sender has put behind them.
    const std::string_view address = address_at(text, place);
    if (address.empty())
        return tg_gui_link_note_at(text, place, link);
    tg_plain_text<1024> whole(starts_like(address, "www.") ? "http://" : "");
    for (const char& letter : address)
        if (!tg_is_marker(letter))
            whole.append({&letter, 1});
    return set_link(link, whole);
}

bool tg_gui_first_url(std::string_view text, tg_gui_link& link)
{
    for (std::size_t place = 0; place < text.size(); ++place) {
        place = text.find_first_not_of(blanks, place);
        if (place == text.npos)
            return false;
        if (tg_gui_url_at(text, place, link))
            return true;
        place = std::min(text.find_first_of(blanks, place), text.size());
    }
    return false;
}

std::optional<tg_gui_chat_link> tg_gui_tme_link(std::string_view link)
{
    tg_plain_text<64> rebuilt;
    if (take_start(link, "tg://resolve?") || take_start(link, "tg:resolve?")) {
        constexpr std::size_t longest_name = 39;
        constexpr std::size_t longest_id = 11;
        const std::string_view name = query_value(link, "domain");
        const std::string_view id = query_value(link, "post");
        if (name.empty() || name.size() > longest_name)
            return std::nullopt;
        rebuilt.append("t.me/");
        rebuilt.append(name);
        if (!id.empty() && id.size() <= longest_id) {
            rebuilt.append("/");
            rebuilt.append(id);
        }
        link = rebuilt;
    }
    if (!take_start(link, "https://"))
        take_start(link, "http://");
    take_start(link, "www.");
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
