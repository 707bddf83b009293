#include "tg_gui_commands.hpp"

#include <algorithm>
#include <array>
#include <charconv>

#include "tg_display.hpp"
#include "tg_format.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_scan.hpp"

namespace {

constexpr std::string_view blanks = " \t";

// Display text, as names are compared.
std::string small_letters(std::string_view text)
{
    return tg_small_letters(tg_mtproto_latin1_to_utf8(text));
}

bool is_same(std::string_view one, std::string_view other)
{
    return small_letters(one) == small_letters(other);
}

void skip_blanks(std::string_view& text)
{
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
}

bool is_quoted(std::string_view text)
{
    return text.size() > 1 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front();
}

struct command_word {
    std::string_view word;
    tg_gui_command command;
};
constexpr std::array command_words{
    command_word{"show", tg_gui_command::show},   command_word{"hide", tg_gui_command::hide},
    command_word{"open", tg_gui_command::open},   command_word{"quit", tg_gui_command::quit},
    command_word{"send", tg_gui_command::send},   command_word{"unread", tg_gui_command::unread},
    command_word{"chat", tg_gui_command::chat},   command_word{"version", tg_gui_command::version},
    command_word{"chats", tg_gui_command::chats}, command_word{"last", tg_gui_command::last},
    command_word{"news", tg_gui_command::news},
};

// The row in the list, for the first title that is as wanted.
template <class predicate>
std::int32_t row_where(const tg_gui_state& state, predicate is_wanted)
{
    const std::span rows = state.chats.rows();
    const auto found = std::ranges::find_if(
        rows, [&](const tg_gui_chat_row& row) { return is_wanted(tg_gui_name_for_scripts(row.title)); });
    return found != rows.end() ? static_cast<std::int32_t>(found - rows.begin()) : tg_gui_none;
}

// A piece of a reply that is one line whatever it holds.
template <std::size_t room>
tg_plain_text<room> in_one_line(std::string_view text)
{
    tg_plain_text<room> line;
    tg_gui_emoji_expand_pairs(line, text);
    line.replace_if(tg_is_tab_or_line_end, ' ');
    return line;
}

bool is_logged_in(const tg_gui_state& state)
{
    return state.mode == tg_gui_mode::chat;
}

std::int32_t days_of(std::int32_t month, std::int32_t year)
{
    constexpr std::array<std::int32_t, 12> days{31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    return days[static_cast<std::size_t>(month - 1)] + (month == 2 && year % 4 == 0 ? 1 : 0);
}

}  // namespace

tg_gui_command tg_gui_rexx_command(std::string_view line, std::string_view& argument)
{
    skip_blanks(line);
    const std::string_view word = line.substr(0, line.find_first_of(blanks));
    argument = line.substr(word.size());
    skip_blanks(argument);
    argument = argument.substr(0, argument.find_last_not_of(" \t\r\n") + 1);
    const auto* const found =
        std::ranges::find_if(command_words, [word](const command_word& each) { return is_same(each.word, word); });
    if (found == command_words.end())
        return tg_gui_command::refused;
    const bool takes_argument = found->command == tg_gui_command::open || found->command == tg_gui_command::send;
    if (takes_argument == argument.empty())
        return tg_gui_command::refused;
    if (found->command == tg_gui_command::open && is_quoted(argument))
        argument = argument.substr(1, argument.size() - 2);
    return found->command;
}

bool tg_gui_rexx_split_send(std::string_view argument, std::string_view& chat, std::string_view& text)
{
    skip_blanks(argument);
    const bool quoted = argument.starts_with('"') || argument.starts_with('\'');
    const std::size_t end =
        quoted ? argument.find(argument.front(), 1) : std::min(argument.find_first_of(blanks), argument.size());
    if (end == argument.npos)
        return false;
    chat = quoted ? argument.substr(1, end - 1) : argument.substr(0, end);
    text = argument.substr(end + (quoted ? 1 : 0));
    const bool is_apart = !text.empty() && blanks.find(text.front()) != blanks.npos;
    skip_blanks(text);
    return !chat.empty() && is_apart && !text.empty();
}

tg_gui_told_name tg_gui_name_for_scripts(std::string_view title)
{
    tg_gui_told_name name = in_one_line<96>(title);
    name.replace_if([](char letter) { return letter == '"'; }, '\'');
    return name;
}

bool tg_gui_is_called(std::string_view title, std::string_view name)
{
    return is_same(tg_gui_name_for_scripts(title), tg_gui_name_for_scripts(name));
}

std::int32_t tg_gui_chat_named(const tg_gui_state& state, std::string_view name)
{
    const tg_gui_told_name wanted = tg_gui_name_for_scripts(name);
    return row_where(state, [&wanted](const tg_gui_told_name& title) { return is_same(title, wanted); });
}

std::int32_t tg_gui_chat_by_name(const tg_gui_state& state, std::string_view name)
{
    if (name.empty())
        return tg_gui_none;
    const tg_gui_told_name wanted = tg_gui_name_for_scripts(name);
    std::int32_t row = tg_gui_chat_named(state, name);
    if (row == tg_gui_none)
        row = row_where(state, [&wanted](const tg_gui_told_name& title) {
            return small_letters(title).starts_with(small_letters(wanted));
        });
    if (row == tg_gui_none)
        row = row_where(state, [&wanted](const tg_gui_told_name& title) {
            return small_letters(title).find(small_letters(wanted)) != std::string::npos;
        });
    return row;
}

std::int32_t tg_gui_unread_total(std::span<const tg_gui_told_chat> chats)
{
    std::int32_t total = 0;
    for (const tg_gui_told_chat& chat : chats)
        total += chat.unread;
    return total;
}

std::int32_t tg_gui_rexx_chats_text(std::span<const tg_gui_told_chat> chats, tg_gui_reply_text& reply)
{
    reply.clear();
    std::int32_t lines = 0;
    for (const tg_gui_told_chat& chat : chats) {
        tg_plain_text<128> line;
        tg_format(line, "%s\t%d\n", chat.name, chat.unread);
        if (line.size() > reply.capacity() - reply.size())
            break;
        reply.append(line);
        ++lines;
    }
    return lines;
}

bool tg_gui_rexx_news_text(const tg_gui_state& state, tg_gui_reply_text& reply)
{
    reply.clear();
    const tg_gui_notifications& news = state.notifications;
    const tg_gui_script_news told =
        news.in_script.value_or(tg_gui_script_news{news.last_peer, news.last_title, news.last_text});
    if (told.title.empty())
        return false;
    tg_format(reply, "%s\t%s", tg_gui_name_for_scripts(told.title), in_one_line<192>(told.text));
    return true;
}

bool tg_gui_rexx_last_text(const tg_gui_state& state, tg_gui_reply_text& reply)
{
    reply.clear();
    if (!is_logged_in(state) || state.header.title.empty())
        return false;
    const std::span rows = state.messages.rows();
    const auto last = std::find_if(rows.rbegin(), rows.rend(),
                                   [](const tg_gui_message_row& row) { return !row.service && row.id != 0; });
    if (last == rows.rend())
        return false;
    const std::string_view sender = last->sender.empty() ? state.header.title.view() : last->sender.view();
    const char* const you = tg_str(1822, "You");
    tg_gui_told_name name = tg_gui_name_for_scripts(last->own ? you : sender);
    if (!last->own && is_same(tg_trimmed(name), you))
        tg_format(name, "'%s'", you);
    tg_format(reply, "%s\t%s", name, in_one_line<8192>(tg_without_spoilers(last->body())));
    return true;
}

void tg_gui_wrap_text(tg_gui_reply_text& wrapped, std::string_view text, std::size_t width)
{
    constexpr std::size_t narrowest = 8;
    width = std::max(width, narrowest);
    wrapped.clear();
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find('\n'));
        const bool is_whole = line.size() <= width;
        std::size_t next = line.size() + 1;
        if (!is_whole) {
            // At the last blank that leaves something before it. No line begins with one.
            const std::size_t blank = line.rfind(' ', width - 1);
            const bool has_blank = blank != line.npos && blank > 0;
            next = has_blank ? blank + 1 : width;
            if (next == width && line[width] == ' ')
                ++next;
            line = line.substr(0, has_blank ? blank : width);
        }
        wrapped.append(line);
        if (next > text.size())
            return;
        wrapped.append("\n");
        text.remove_prefix(next);
    }
}

std::optional<tg_gui_date> tg_gui_parse_date(std::string_view text)
{
    constexpr std::string_view separators = "-./";
    constexpr std::size_t most_digits = 4;
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    text = text.substr(0, text.find_last_not_of(' ') + 1);
    std::array<std::int32_t, 3> numbers{};
    std::array<std::size_t, 3> digits{};
    char separator = 0;
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        if (i > 0) {
            if (text.empty() || separators.find(text.front()) == separators.npos ||
                (i == 2 && text.front() != separator))
                return std::nullopt;
            separator = text.front();
            text.remove_prefix(1);
        }
        digits[i] = std::min(text.find_first_not_of("0123456789"), text.size());
        if (digits[i] == 0 || digits[i] > most_digits)
            return std::nullopt;
        std::from_chars(text.data(), text.data() + digits[i], numbers[i]);
        text.remove_prefix(digits[i]);
    }
    const bool year_first = digits[0] == most_digits;
    const std::size_t year = year_first ? 0 : 2;
    if (!text.empty() || digits[1] > 2 || digits[2 - year] > 2 || (digits[year] != most_digits && digits[year] != 2))
        return std::nullopt;
    const tg_gui_date date{numbers[year] + (digits[year] == 2 ? 2000 : 0), numbers[1], numbers[2 - year]};
    const bool is_one = date.year >= 2013 && date.year <= 2099 && date.month >= 1 && date.month <= 12 &&
                        date.day >= 1 && date.day <= days_of(date.month, date.year);
    return is_one ? std::optional(date) : std::nullopt;
}
