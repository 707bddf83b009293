// The chat list's rows.
#include <algorithm>
#include <array>

#include "tg_gui_notify.hpp"
#include "tg_gui_text.hpp"
#include "tg_locale.hpp"
#include "tg_time.hpp"

namespace {

constexpr std::int64_t day_seconds = 86400;

// The first letters of the first two words. An emoji is no letter.
tg_display_text<4> initials_of(std::string_view title, const char* without_any = "?")
{
    tg_display_text<4> initials;
    bool in_word = false;
    // The "@" that `tg_gui_row_title` puts before a username is no initial: "@ann" gives "A".
    if (title.starts_with('@'))
        title.remove_prefix(1);
    for (std::size_t place = 0; place < title.size() && initials.size() < 2;) {
        const std::size_t unit = tg_gui_text_unit_len(title, place);
        const bool is_blank = title[place] == ' ' || title[place] == '\t';
        // Any single byte that isn't blank can begin a word, so "3 cats" gives "3C".
        if (unit == 1 && !is_blank && !in_word) {
            const char letter = tg_gui_ascii_upper(title[place]);
            initials.append({&letter, 1});
        }
        // A longer unit, such as an emoji, neither begins nor ends a word: the letters on both
        // sides of one belong to the same word.
        in_word = unit == 1 ? !is_blank : in_word;
        place += unit;
    }
    return initials.empty() ? tg_display_text<4>(without_any) : initials;
}

// "Ann: hello"
void set_preview(const tg_gui_state& state, const tg_chat_message_view& message, tg_gui_chat_row& row)
{
    // Stays empty for a service message and for one without a sender's name, and the line then
    // starts with the text itself.
    tg_display_text<48> name;
    if (message.own && !message.service)
        name = tg_str(1822, "You");
    else if (!message.service)
        tg_gui_driver_line_from_utf8(name, message.sender_name);
    tg_display_text<256> text;
    tg_gui_driver_text_from_utf8(text, message.text);
    tg_display_text<256> line;
    if (!name.empty()) {
        // The bound on the name leaves most of the line to the message.
        constexpr std::size_t longest_name = 40;
        line = name.view().substr(0, tg_cut_display::length(name, longest_name));
        line.append(": ");
    }
    line.append(text);
    tg_gui_line_of(row.preview, line);
    if (message.date)
        row.time = tg_gui_row_time(state, *message.date);
}

// A draft takes the preview's place, so the last message must not overwrite it. Rows without a
// peer have no message to ask for.
bool has_last_message(const tg_gui_chat_row& row)
{
    return !row.draft_shown && row.peer;
}

tg_local_clock clock_of(const tg_gui_chat_driver& driver)
{
    return driver.source != nullptr ? driver.source->clock() : tg_local_clock();
}

void set_last_message(tg_gui_chat_driver& driver, const tg_local_clock& clock, tg_gui_chat_row& row)
{
    // Cleared first, so that a chat whose last message is gone, or has no text, doesn't keep the
    // old line.
    row.preview.clear();
    row.time.clear();
    tg_chat_message_view message;
    if (driver.source != nullptr && driver.source->last_message(row.peer, clock, message) && !message.text.empty())
        set_preview(driver.state, message, row);
}

void set_draft(std::string_view draft, tg_gui_chat_row& row)
{
    // Without a draft the preview is left alone: `tg_gui_driver_show_topics` has already put the
    // last message there.
    row.draft_shown = !draft.empty();
    if (!row.draft_shown)
        return;
    row.preview = draft;
    // The preview is one line, while a draft may have several.
    row.preview.replace_if(tg_is_tab_or_line_end, ' ');
}

}  // namespace

tg_display_text<48> tg_gui_row_title(const tg_session_chat_row& chat)
{
    tg_display_text<128> title;
    tg_gui_driver_line_from_utf8(title, chat.title);
    // A lone "@" would make the title look filled and hide that the account is deleted, so it is
    // added only before a name.
    tg_display_text<48> shown(chat.title_is_username && !title.empty() ? "@" : "");
    shown.append(title);
    if (shown.empty() && chat.peer.kind == tg_peer_kind::user)
        shown = tg_str(1469, "Deleted account");
    return shown;
}

tg_display_text<8> tg_gui_row_time(const tg_gui_state& state, std::int64_t date)
{
    tg_display_text<8> text;
    const std::int64_t day = date / day_seconds;
    // `today` is the day's number plus one, which leaves 0 for a day that isn't known; each date
    // is then shown as day and month. With `today` at 2, the date 90061 falls on day 1, and its
    // remainder of 3661 seconds gives "01:01".
    if (state.messages.today != 0 && day + 1 == state.messages.today) {
        tg_format(text, "%02d:%02d", date % day_seconds / 3600, date % 3600 / 60);
    } else {
        const tg_civil_date civil = tg_later_civil(day);
        tg_format(text, "%02u/%02u", civil.day, civil.month);
    }
    return text;
}

// The first that applies wins: the user's own name, the sender's, then the chat's. An anonymous
// message without a sender's name gives an empty text, which callers have to expect.
std::string_view tg_gui_sender_of(const tg_chat_message_view& message)
{
    if (message.own)
        return message.own_name;
    if (!message.sender_name.empty())
        return message.sender_name;
    return message.anonymous ? std::string_view() : message.chat_name;
}

std::int32_t tg_gui_driver_color_for(std::string_view name)
{
    // The sum wraps around in 32 bits, which is well defined for unsigned numbers. The cast of
    // each byte gives a name the same colour whether `char` is signed or not. An empty name gets
    // colour 0.
    std::uint32_t hash = name.empty() ? 0 : 5381;
    for (const char byte : name)
        hash = hash * 33 + static_cast<std::uint8_t>(byte);
    return static_cast<std::int32_t>(hash % static_cast<std::uint32_t>(tg_gui_colours));
}

// Works from the row's title, which must be set before.
void tg_gui_driver_set_disc(tg_gui_chat_row& row)
{
    row.initials = initials_of(row.title);
    row.colour = tg_gui_driver_color_for(row.title);
}

// Picks the reference with the smallest sum of squared differences in red, green and blue. Black,
// 0x000000, is nearest to 0xFB6F5F at 63001 + 12321 + 9025 = 84347 and gets colour 1. On a tie the
// earlier reference wins.
std::int32_t tg_gui_driver_topic_color(std::uint32_t rgb)
{
    struct reference {
        std::uint32_t rgb;
        std::int32_t colour;
    };
    constexpr std::array references{reference{0x6FB9F0, 5}, reference{0xFFD67E, 4}, reference{0xCB86DB, 2},
                                    reference{0x8EEE98, 0}, reference{0xFF93B2, 3}, reference{0xFB6F5F, 1}};
    const auto distance = [rgb](const reference& each) {
        std::int32_t sum = 0;
        for (const int shift : {0, 8, 16}) {
            const auto channel = [shift](std::uint32_t colour) {
                // Signed, because the differences may be negative. The largest sum, 3 * 255 * 255
                // = 195075, fits easily.
                return static_cast<std::int32_t>(colour >> shift & 0xFF);
            };
            const std::int32_t difference = channel(rgb) - channel(each.rgb);
            sum += difference * difference;
        }
        return sum;
    };
    return std::ranges::min_element(references, {}, distance)->colour;
}

void tg_gui_chat_driver::on_chat_list_changed(tg_gui_list which, std::span<const tg_session_chat_row> chats)
{
    const tg_local_clock clock = clock_of(*this);
    tg_gui_chat_list& list = tg_gui_show_list(state, which);
    for (const tg_session_chat_row& chat : chats) {
        tg_gui_chat_row* const row = list.add(chat);
        // The list is full: the remaining chats are left out.
        if (row == nullptr)
            return;
        row->title = tg_gui_row_title(chat);
        tg_gui_driver_set_disc(*row);
        // Has to follow `tg_gui_driver_set_disc`, which would replace the sign with a letter of
        // the title.
        if (chat.kind == tg_row_kind::more_archived)
            row->initials = ">";
        row->unread = static_cast<std::int32_t>(chat.unread);
        row->pinned = chat.pinned;
        row->marked_unread = chat.marked_unread;
        row->muted = chat.muted;
        // Before the last message, because `has_last_message` looks at whether a draft is shown.
        if (source != nullptr)
            set_draft(source->draft(row->peer), *row);
        if (has_last_message(*row))
            set_last_message(*this, clock, *row);
        if (chat.selected)
            list.selected = list.count - 1;
    }
}

void tg_gui_chat_driver::on_unread(const tg_row_id& which, std::uint32_t count)
{
    const auto unread = static_cast<std::int32_t>(count);
    // Comes before the search for the row, so that the notifications learn the count even of a
    // chat that isn't in the list.
    if (which.kind == tg_row_kind::chat)
        tg_gui_notify_cap(state, which.peer, unread);
    tg_gui_chat_row* const row = state.chats.find(which);
    if (row == nullptr)
        return;
    const std::int32_t before = tg_gui_unread_in(state, *row);
    row->unread = unread;
    // The mark is taken away only when nothing is unread any more; with a count above 0, the
    // exchange isn't reached.
    const bool was_fresh = unread == 0 && std::exchange(row->fresh, false);
    // Repaints when the number to be shown has changed or the mark has gone, not for each report.
    // A repaint that is already due stays due.
    state.unpainted.all |= tg_gui_unread_in(state, *row) != before || was_fresh;
}

void tg_gui_driver_show_topics(tg_gui_state& state, const tg_peer& forum, std::span<const tg_gui_topic_row> topics)
{
    constexpr std::uint32_t most_unread = 9999;
    constexpr std::uint32_t highest_shown_id = 1000000;
    tg_gui_chat_list& list = tg_gui_show_list(state, tg_gui_list::topics);
    list.selected = tg_gui_none;
    tg_gui_chat_row& back = *list.add({tg_row_kind::back_to_chats});
    back.title = tg_str(1788, "All chats");
    back.preview = tg_str(1789, "Back to the chat list");
    back.initials = "<";
    for (const tg_gui_topic_row& topic : topics) {
        tg_gui_chat_row* const row = list.add({tg_row_kind::topic, forum, topic.id});
        if (row == nullptr)
            return;
        tg_gui_driver_line_from_utf8(row->title, topic.title);
        // A topic without a usable title is called by its number, of which the last six digits are
        // kept: 1234567 gives "Topic 234567".
        if (row->title.empty())
            tg_format(row->title, tg_str(1819, "Topic %lu"), topic.id % highest_shown_id);
        // The weakest claim on the preview comes last here: "Closed" is shown only when there is
        // no message text. A draft, set below, replaces either.
        if (!topic.last.text.empty())
            set_preview(state, topic.last, *row);
        else if (topic.closed)
            row->preview = tg_str(1790, "Closed");
        set_draft(topic.draft, *row);
        // One letter where a chat has up to two, and "#" for a title that has none.
        row->initials = initials_of(row->title, "#").view().substr(0, 1);
        row->colour = tg_gui_driver_topic_color(topic.icon_colour);
        row->unread = static_cast<std::int32_t>(std::min(topic.unread, most_unread));
        row->pinned = topic.pinned;
    }
}

bool tg_gui_driver_refresh_previews(tg_gui_chat_driver& driver)
{
    // While the sidebar shows something else, the rows aren't touched and no repaint is asked for.
    if (!driver.state.sidebar.lists_chats())
        return false;
    const tg_local_clock clock = clock_of(driver);
    bool has_changed = false;
    for (tg_gui_chat_row& row : driver.state.chats.rows()) {
        if (!has_last_message(row))
            continue;
        // Copies, since `set_last_message` clears both and writes them anew; only a comparison
        // tells whether anything differs.
        const auto preview = row.preview;
        const auto time = row.time;
        set_last_message(driver, clock, row);
        has_changed = has_changed || preview != row.preview.view() || time != row.time.view();
    }
    driver.state.unpainted.all |= has_changed;
    return has_changed;
}

void tg_gui_search_driver::on_message(const tg_chat_message_view& message)
{
    if (message.id == 0 || message.service)
        return;
    // Where there is no more room, the oldest one gives way.
    if (state.chats.rows().size() == state.chats.row_list.size())
        --state.chats.count;
    // The new row comes in at the end, where the step above has made room if the list was full.
    state.chats.add({tg_row_kind::message, chat, message.id});
    const std::span rows = state.chats.rows().subspan(static_cast<std::size_t>(insertion));
    // Moves the last row to the front of this part and the others down by one: with `insertion` at
    // 1, the rows a, b, c and the new d become a, d, b, c. The rows before `insertion` keep their
    // places.
    std::ranges::rotate(rows, rows.end() - 1);
    tg_gui_chat_row& row = rows.front();
    // A channel's post names nobody: it is the channel's own.
    const std::string_view writer = tg_gui_sender_of(message);
    // The chat's name stands in only when the chat itself is the sender, so an anonymous message
    // from another sender keeps an empty title.
    const std::string_view sender = writer.empty() && message.sender == chat ? message.chat_name : writer;
    tg_gui_driver_line_from_utf8(row.title, sender);
    tg_gui_driver_line_from_utf8(row.preview, message.text);
    if (message.date)
        row.time = tg_gui_row_time(state, *message.date);
    // Taken from the title, so it has to follow the line that sets it; without a letter there, it
    // is "?".
    row.initials = initials_of(row.title).view().substr(0, 1);
    row.colour = tg_gui_driver_color_for(sender);
}
