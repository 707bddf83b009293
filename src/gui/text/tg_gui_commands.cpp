/*
 * Reads one-line commands and builds the text that answers them. tg_gui_rexx_command splits a line
 * into a command and its argument, a view that lives no longer than the line;
 * tg_gui_rexx_split_send splits the argument of send once more. Titles and wanted names are
 * brought into one form by tg_gui_name_for_scripts before they are compared, so a script can call
 * a chat as it was told. Replies put a tab between a name and its value. The last two functions
 * wrap text and read dates.
 */
#include "tg_gui_commands.hpp"

#include <algorithm>
#include <array>

#include "tg_display.hpp"
#include "tg_format.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_scan.hpp"

namespace {

// Display text, as names are compared.
std::string small_letters(std::string_view text)
{
    return tg_small_letters(tg_mtproto_latin1_to_utf8(text));
}

bool is_same(std::string_view one, std::string_view other)
{
    return small_letters(one) == small_letters(other);
}

bool is_quoted(std::string_view text)
{
    // A lone quote isn't quoted: without the size check it would count as both ends.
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
    // Done after the emoji are expanded, so it covers the final text. A tab or line end from a
    // title would read as the next field or line of a reply.
    line.replace_if(tg_is_tab_or_line_end, ' ');
    return line;
}

}  // namespace

tg_gui_command tg_gui_rexx_command(std::string_view line, std::string_view& argument)
{
    const std::string_view word = tg_take_word(line);
    argument = tg_trimmed(line);
    const auto* const found =
        std::ranges::find_if(command_words, [word](const command_word& each) { return is_same(each.word, word); });
    if (found == command_words.end())
        return tg_gui_command::refused;
    const bool takes_argument = found->command == tg_gui_command::open || found->command == tg_gui_command::send;
    // Refuses both mismatches: "open" alone gives true == true, "quit now" gives false == false.
    // "quit" alone gives false == true and goes on.
    if (takes_argument == argument.empty())
        return tg_gui_command::refused;
    // With send, quotes surround only the chat's name, and tg_gui_rexx_split_send still needs them
    // to find its end.
    if (found->command == tg_gui_command::open && is_quoted(argument))
        argument = argument.substr(1, argument.size() - 2);
    return found->command;
}

bool tg_gui_rexx_split_send(std::string_view argument, std::string_view& chat, std::string_view& text)
{
    tg_skip_blanks(argument);
    const bool quoted = argument.starts_with('"') || argument.starts_with('\'');
    // In "Ann B" hi, the closing quote is at 6, so the chat is the 5 characters from 1 and the
    // text begins at 7. An unquoted name ends at the first blank or with the argument; only a
    // missing closing quote leaves npos.
    const std::size_t end =
        quoted ? argument.find(argument.front(), 1) : std::min(argument.find_first_of(tg_blanks), argument.size());
    if (end == argument.npos)
        return false;
    chat = quoted ? argument.substr(1, end - 1) : argument.substr(0, end);
    text = argument.substr(end + (quoted ? 1 : 0));
    // Looked at before the blanks are skipped, since nothing shows it afterwards. It refuses
    // "Ann"hi, where the text touches the closing quote.
    const bool is_apart = !text.empty() && tg_blanks.find(text.front()) != tg_blanks.npos;
    tg_skip_blanks(text);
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
    // Every title starts with an empty text, so the first chat would answer to it.
    if (name.empty())
        return tg_gui_none;
    const tg_gui_told_name wanted = tg_gui_name_for_scripts(name);
    // Each looser search runs only when the stricter one found nothing in any row. With "Ann Lee"
    // above "Ann", "ann" therefore gives the lower row.
    std::int32_t row = tg_gui_chat_named(state, name);
    if (row == tg_gui_none)
        row = row_where(state, [&wanted](const tg_gui_told_name& title) {
            return small_letters(title).starts_with(small_letters(wanted));
        });
    if (row == tg_gui_none)
        row = row_where(state, [&wanted](const tg_gui_told_name& title) {
            return tg_name_contains(tg_mtproto_latin1_to_utf8(title), tg_mtproto_latin1_to_utf8(wanted));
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
        // A line goes in whole or not at all, and the first that doesn't fit ends the list. The
        // result may thus be lower than the number of chats.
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
    if (state.mode != tg_gui_mode::chat || state.header.title.empty())
        return false;
    const std::span rows = state.messages.rows();
    // From the newest row back, so service rows and those with id 0 at the end don't hide an older
    // message.
    const auto last = std::find_if(rows.rbegin(), rows.rend(),
                                   [](const tg_gui_message_row& row) { return !row.service && row.id != 0; });
    if (last == rows.rend())
        return false;
    const std::string_view sender = last->sender.empty() ? state.header.title.view() : last->sender.view();
    const char* const you = tg_str(1822, "You");
    tg_gui_told_name name = tg_gui_name_for_scripts(last->own ? you : sender);
    // Someone else may be called "you", in whatever case and with blanks around it. The quotes let
    // a script tell him from the user.
    if (!last->own && is_same(tg_trimmed(name), you))
        tg_format(name, "'%s'", you);
    tg_format(reply, "%s\t%s", name, in_one_line<8192>(tg_without_spoilers(last->body())));
    return true;
}

void tg_gui_wrap_text(tg_gui_reply_text& wrapped, std::string_view text, std::size_t width)
{
    constexpr std::size_t narrowest = 8;
    // A width of 0 would cut pieces of no length, and the loop would never end.
    width = std::max(width, narrowest);
    wrapped.clear();
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find('\n'));
        const bool is_whole = line.size() <= width;
        // One more than the line, to step over its line end. For the last line this lies beyond
        // the text, which ends the loop without adding a line end.
        std::size_t next = line.size() + 1;
        if (!is_whole) {
            // At the last blank that leaves something before it. No line begins with one.
            const std::size_t blank = line.rfind(' ', width - 1);
            const bool has_blank = blank != line.npos && blank > 0;
            const std::size_t end = has_blank ? blank : tg_cut_display::length(line, width);
            next = has_blank ? blank + 1 : end;
            // For width 8, "abcdefgh ij" has no blank in its first 8 places and is cut at 8; the
            // blank there is skipped, so the next line is "ij". The index is valid because the
            // line is longer than the width.
            if (next == width && line[width] == ' ')
                ++next;
            line = line.substr(0, end);
        }
        wrapped.append(line);
        if (next > text.size())
            return;
        wrapped.append("\n");
        text.remove_prefix(next);
    }
}

std::optional<tg_civil_date> tg_gui_parse_date(std::string_view text)
{
    const std::optional<tg_civil_date> date = tg_parse_date(tg_trimmed(text));
    // A readable date outside these years gives the same empty result as an unreadable one.
    return date && date->year >= 2013 && date->year <= 2099 ? date : std::nullopt;
}
