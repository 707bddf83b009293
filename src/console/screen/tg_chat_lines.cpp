/*
 * Turns messages, the chat list and notices from other chats into coloured lines of a page. A
 * tg_message_lines object carries the day of the last dated message from one call to the next, and
 * so knows when a day line has to come first. Whatever prints a chat's number also notes in
 * tg_chat_numbers which peer it stands for. What others wrote goes through page.received, the
 * program's own words through page.say, and a colour is set back to base before the line ends.
 */
#include "tg_chat_lines.hpp"

#include <array>
#include <string>
#include <utility>

#include "tg_charset.hpp"
#include "tg_display.hpp"
#include "tg_time.hpp"

namespace {

constexpr std::int64_t day_seconds = 86400;

// In calendar order, because print_date takes the entry at month - 1.
constexpr std::array<tg_wording, 12> months{{
    {2333, "Jan"},
    {2334, "Feb"},
    {2335, "Mar"},
    {2336, "Apr"},
    {2337, "May"},
    {2338, "Jun"},
    {2339, "Jul"},
    {2340, "Aug"},
    {2341, "Sep"},
    {2342, "Oct"},
    {2343, "Nov"},
    {2344, "Dec"},
}};

void print_sender(tg_console_page& page, const tg_chat_message_view& message)
{
    const bool is_in_group = message.anonymous;
    page.colour(message.own ? tg_console_role::own : tg_console_role::peer);
    // An anonymous message doesn't fall back on the chat's name: print() has already put that in
    // brackets in front, and it would pass for the sender's. Without a sender's name such a
    // message gets "someone:".
    const std::string_view name = !message.sender_name.empty() || is_in_group ? message.sender_name : message.chat_name;
    const char* const you = tg_console_ui_text(tg_str(2332, "You:"));
    if (message.own) {
        page.put(you);
    } else if (!name.empty()) {
        // Without colours, nothing else tells the user from whoever calls himself so.
        const std::string shown = tg_console_received(name, tg_line_breaks::blank);
        // Compared with the wording as the user sees it. With the built-in one, a sender called
        // "You" becomes "'You':", while "Your" stays "Your:".
        page.put(shown + ":" == you ? "'" + shown + "':" : shown + ":");
    } else if (is_in_group) {
        page.say({2305, "someone:"});
    } else {
        page.say({2306, "them:"});
    }
    page.colour(tg_console_role::base);
    page.put(" ");
}

// In another colour than the text, where anybody could write the same.
void print_header(tg_console_page& page, std::string_view before, std::string_view header)
{
    if (header.empty())
        return;
    page.colour(tg_console_role::time);
    // The opening bracket comes with `before`, so only the closing one is added here.
    page.put(before);
    page.received(header);
    page.put("]");
    page.colour(tg_console_role::base);
    page.put(" ");
}

// One sign has to do for what the console can't show.
std::string glyph_of(char32_t reaction)
{
    const char32_t code_point = tg_console_character(reaction).value_or(U' ');
    // A character takes at most four bytes in UTF-8. The length that comes back from the encoding
    // limits the string, so no end mark is needed.
    std::array<char, 5> character{};
    if (reaction == 0)
        return "*";
    if (tg_console_ui_charset() == tg_console_charset::utf8)
        return {character.data(), tg_charset_utf8_put(code_point, character)};
    const tg_display_character shown = tg_mtproto_display_codepoint_to_latin1(code_point);
    return shown.empty() ? "*" : std::string(shown.view());
}

void print_chat(tg_console_page& page, const tg_numbered_chat& chat)
{
    const tg_session_chat_row& row = chat.row;
    // This colour lasts until the next change: up to the star if nothing is unread, otherwise only
    // up to the count. The star marks the chat without colours, too.
    if (row.selected)
        page.colour(tg_console_role::prompt);
    page.print("%lu. %s", chat.number, row.title_is_username ? "@" : "");
    page.received(row.title);
    if (row.unread > 0) {
        page.colour(tg_console_role::status);
        page.say({row.unread == 1 ? 2328U : 2102U, " %lu new"}, row.unread);
        page.colour(tg_console_role::base);
    }
    if (row.selected) {
        page.put(" *");
        page.colour(tg_console_role::base);
    }
    page.end_line();
}

// False when there is nothing to call the chat by.
bool print_notice(tg_console_page& page, const tg_chat_notice& notice, tg_chat_numbers& numbers)
{
    const bool is_group = notice.peer.kind != tg_peer_kind::user;
    // Only groups are turned away here. A user with neither number nor name still gets "[+] new
    // message: ...", and a nameless group with number 5 gets "[5] group message: ...".
    if (notice.number == 0 && notice.name.empty() && is_group)
        return false;
    page.colour(tg_console_role::status);
    if (notice.number != 0) {
        page.print("[%lu] ", notice.number);
        // Noted along with the printing, so that the number on the screen and the chat it opens
        // can't differ.
        numbers.show(notice.number, notice.peer);
    } else {
        page.put("[+] ");
    }
    if (notice.name.empty()) {
        page.say(is_group ? tg_wording{2130, "group message"} : tg_wording{2131, "new message"});
    } else {
        page.received(notice.name);
        if (is_group)
            page.say({2129, " (group)"});
    }
    page.put(": ");
    page.received(notice.text);
    page.colour(tg_console_role::base);
    page.end_line();
    return true;
}

}  // namespace

// Beginning with the current day means that a first message of today has no day line before it,
// but one of yesterday has.
tg_message_lines::tg_message_lines(std::int64_t now) : day_(now / day_seconds) {}

void tg_message_lines::print_date(tg_console_page& page, std::int64_t date)
{
    const std::int64_t day = date / day_seconds;
    // Compares and stores in one step. Any other day counts, also an earlier one, so going back to
    // older messages prints a day line again.
    if (day != std::exchange(day_, day)) {
        const tg_civil_date civil = tg_later_civil(day);
        page.colour(tg_console_role::meta);
        page.print("--- %d %s ---", civil.day, tg_console_ui_text(tg_str(months[civil.month - 1])));
        page.colour(tg_console_role::base);
        page.end_line();
    }
    page.colour(tg_console_role::time);
    // The date has to be in seconds of the local clock, like the constructor's `now`. For 1000000,
    // 49600 seconds of the day are left, which is hour 13; 2800 of the hour are left, which is
    // minute 46: "[13:46]".
    page.print("[%02d:%02d]", date % day_seconds / 3600, date % 3600 / 60);
    page.colour(tg_console_role::base);
    page.put(" ");
}

void tg_message_lines::print(tg_console_page& page, const tg_chat_message_view& message)
{
    // Without a date there is no time either, and day_ stays as it is for the next message.
    if (message.date)
        print_date(page, *message.date);
    if (ids_shown_ && message.id != 0) {
        page.colour(tg_console_role::time);
        page.print("#%lu", message.id);
        page.colour(tg_console_role::base);
        page.put(" ");
    }
    // Tells which group the line belongs to; the sender follows behind it.
    if (message.anonymous && !message.chat_name.empty()) {
        page.colour(tg_console_role::time);
        page.put("[");
        tg_print_label(page, message.chat_name);
        page.put("]");
        page.colour(tg_console_role::base);
        page.put(" ");
    }
    // A service message has no sender in front, no headers and no "edited", just a star and its
    // text.
    if (message.service) {
        page.colour(tg_console_role::meta);
        page.put("*");
        page.colour(tg_console_role::base);
        page.put(" ");
        page.received(message.text, tg_line_breaks::kept);
    } else {
        print_sender(page, message);
        print_header(page, "[", message.forward_header);
        print_header(page, "[> ", message.reply_header);
        page.received(message.text, tg_line_breaks::kept);
        if (message.edited) {
            page.colour(tg_console_role::time);
            page.put(" (");
            page.say({1825, "edited"});
            page.put(")");
            page.colour(tg_console_role::base);
        }
    }
    if (message.reactions != nullptr && message.reactions->count > 0) {
        page.colour(tg_console_role::time);
        tg_print_reactions(page, *message.reactions);
        page.colour(tg_console_role::base);
    }
    // The id stays with the finished line, so that a preview which arrives later finds the line it
    // belongs below.
    page.end_line(message.extras.pending_page_id);
}

void tg_print_reactions(tg_console_page& page, const tg_message_reactions& reactions)
{
    // Each one brings its own blank in front. Three of a kind with the user's own among them look
    // like " [* 3+]" where the sign can't be shown.
    for (const tg_reaction_item& item : reactions.items())
        page.print(" [%s %lu%s]", glyph_of(item.code_point), item.count, item.chosen ? "+" : "");
}

void tg_print_label(tg_console_page& page, std::string_view name)
{
    constexpr int longest = 16;
    std::string_view rest = name;
    // Counts code points and not bytes, so the cut never falls inside a character. Reading one
    // takes it off the front of `rest`.
    for (int count = 0; count < longest && !rest.empty(); ++count)
        tg_mtproto_utf8_read_codepoint(rest);
    const std::string_view start = name.substr(0, name.size() - rest.size());
    // Only a name that was cut is trimmed, so that no blank stands before the two dots. One of
    // exactly sixteen characters is printed whole and without dots.
    page.received(rest.empty() ? start : tg_mtproto_trim_line(start));
    if (!rest.empty())
        page.put("..");
}

void tg_print_chat_list(tg_console_page& page, std::span<const tg_numbered_chat> chats, tg_chat_numbers& numbers)
{
    if (chats.empty())
        page.say({2099, "No chats available.\n"});
    bool has_people = false;
    // Goes through the chats twice, people first. Within each part they keep the order of `chats`,
    // and their numbers needn't be consecutive.
    for (const bool people : {true, false}) {
        bool has_any = false;
        for (const tg_numbered_chat& chat : chats) {
            if ((chat.row.peer.kind == tg_peer_kind::user) != people)
                continue;
            // The heading waits for the first chat of its kind, so a kind without chats has none.
            // The empty line comes only between two parts that both have chats.
            if (!std::exchange(has_any, true)) {
                if (has_people)
                    page.end_line();
                page.say(people ? tg_wording{2100, "Single chats:"} : tg_wording{2101, "Groups and channels:"});
                page.end_line();
            }
            print_chat(page, chat);
            numbers.show(chat.number, chat.row.peer);
        }
        has_people = has_any;
    }
    // Comes even when there are no chats. The 0 isn't noted in `numbers`.
    page.say({2104, "0. Saved Messages (your cloud drawer)\n"});
}

std::uint32_t tg_print_notices(tg_console_page& page, std::span<const tg_chat_notice> notices, std::uint32_t dropped,
                               tg_chat_numbers& numbers)
{
    std::uint32_t elsewhere = 0;
    // A notice that can't be printed is left to the caller's count. Dropped ones aren't part of
    // that count; they have their own line, such as "(+3 more)".
    for (const tg_chat_notice& notice : notices)
        if (!print_notice(page, notice, numbers))
            ++elsewhere;
    if (dropped > 0) {
        page.colour(tg_console_role::status);
        page.say({dropped == 1 ? 2329U : 2132U, "(+%lu more)"}, dropped);
        page.colour(tg_console_role::base);
        page.end_line();
    }
    return elsewhere;
}
