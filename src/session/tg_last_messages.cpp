/*
 * Keeps one message for each chat in memory and mirrors them in a file. The file is read once, at
 * the first lookup or change, and from then on memory counts. New and edited messages go through
 * take, which cleans the text and decides whether anything is different. A change sets two flags
 * that are cleared apart from each other: has_changed_ when take_changes is asked, is_unsaved_
 * when save runs.
 */
#include "tg_last_messages.hpp"

#include <algorithm>

#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_markers.hpp"
#include "tg_scan.hpp"

namespace {

constexpr const char* path = "data/telegram-last.txt";
constexpr std::size_t most_saved = 128;

// By these the file knows them.
constexpr std::array kinds{tg_peer_kind::user, tg_peer_kind::chat, tg_peer_kind::channel};

}  // namespace

bool tg_read_entry(std::string_view line, tg_last_message& message)
{
    const std::size_t name = line.find('\t');
    const std::size_t text = name != line.npos ? line.find('\t', name + 1) : line.npos;
    if (text == line.npos)
        return false;
    std::uint32_t kind = 0;
    std::uint64_t id = 0;
    std::string_view head = line.substr(0, name);
    // The kind is an index into kinds, so 2 is a channel and 3 is refused before it is used as
    // one.
    if (tg_take_fields(head, kind, tg_hex_halves(id), message.id, message.date, message.own, message.service) != 6 ||
        kind >= kinds.size())
        return false;
    message.chat = {kinds[kind], id};
    message.sender_name = line.substr(name + 1, text - name - 1);
    message.text = line.substr(text + 1);
    // Only the first two tabs part the line; a further one belongs to the text.
    message.text.replace_if(tg_is_tab_or_line_end, ' ');
    return message.chat.id != 0 && message.id != 0 && !message.text.empty();
}

void tg_write_entry(std::FILE* file, const tg_last_message& message)
{
    // A kind that isn't in the table would be written as 3, which reading refuses. take lets none
    // in.
    const auto kind = std::ranges::find(kinds, message.chat.kind) - kinds.begin();
    tg_print(file, "%d %08lx %08lx %lu %lu %d %d\t%s\t%s\n", kind, tg_upper_half(message.chat.id),
             tg_lower_half(message.chat.id), message.id, message.date, message.own ? 1 : 0, message.service ? 1 : 0,
             message.sender_name, message.text);
}

// Loads first, so that no caller misses what the file has. The iterator holds until messages_
// changes.
std::vector<tg_last_message>::iterator tg_last_messages::place_of(const tg_peer& chat)
{
    load();
    return std::ranges::find(messages_, chat, &tg_last_message::chat);
}

const tg_last_message* tg_last_messages::find(const tg_peer& chat)
{
    const auto known = place_of(chat);
    return known != messages_.end() ? &*known : nullptr;
}

void tg_last_messages::take(const tg_last_message& message)
{
    const bool is_chat = std::ranges::find(kinds, message.chat.kind) != kinds.end() && message.chat.id != 0;
    if (!is_chat || message.id == 0 || message.text.empty())
        return;
    auto known = place_of(message.chat);
    tg_last_message fresh = message;
    fresh.sender_name.replace_if(tg_is_tab_or_line_end, ' ');
    fresh.text = tg_without_spoilers(message.text);
    fresh.text.replace_if(tg_is_tab_or_line_end, ' ');
    if (known != messages_.end()) {
        // Filled in before the comparison, or the same message without its date would count as a
        // change.
        if (fresh.date == 0)
            fresh.date = known->date;
        // The same id with other words goes on, which is how edit gets through.
        if (fresh.id < known->id || fresh == *known)
            return;
    } else {
        known = messages_.emplace(messages_.end());
    }
    *known = fresh;
    has_changed_ = is_unsaved_ = true;
}

void tg_last_messages::take_top(const tg_last_message& message)
{
    if (message.id == 0)
        return;
    const auto known = place_of(message.chat);
    // take would refuse the older message. With 52 known and 50 on top, 52 has to go first.
    if (known != messages_.end() && known->id > message.id) {
        messages_.erase(known);
        has_changed_ = is_unsaved_ = true;
    }
    take(message);
}

void tg_last_messages::edit(const tg_peer& chat, std::uint32_t id, std::string_view text)
{
    const auto known = place_of(chat);
    if (known == messages_.end() || known->id != id || known->service)
        return;
    // A copy keeps sender and date. An empty text is refused by take, and the old words stay.
    tg_last_message edited = *known;
    edited.text = text;
    take(edited);
}

std::optional<tg_peer> tg_last_messages::drop(const tg_message_place& place)
{
    load();
    const auto dropped = std::ranges::find_if(
        messages_, [&place](const tg_last_message& each) { return tg_place_of(each.chat, each.id) == place; });
    if (dropped == messages_.end())
        return std::nullopt;
    // Copied before erasing, after which the iterator no longer points to this message.
    const tg_peer chat = dropped->chat;
    messages_.erase(dropped);
    has_changed_ = is_unsaved_ = true;
    return chat;
}

bool tg_last_messages::take_changes()
{
    return std::exchange(has_changed_, false);
}

void tg_last_messages::load()
{
    // Marked even when there is no file, so it isn't looked for again. Each change loads first, so
    // messages_ is still empty here and nothing comes in twice.
    if (std::exchange(is_loaded_, true))
        return;
    std::array<char, 248> room;
    tg_file_lines lines(path, room);
    tg_last_message read;
    for (std::string_view line; messages_.size() < most_saved && lines.next(line); read = {})
        if (tg_read_entry(line, read))
            messages_.push_back(read);
}

void tg_last_messages::save(const tg_peer_cache& known)
{
    // The flag is set only after loading, so a file that wasn't read yet is never replaced by an
    // empty list.
    if (!std::exchange(is_unsaved_, false))
        return;
    // With previews turned off the file goes, but the messages stay in memory.
    if (messages_.empty() || !tg_gui_choice_load(tg_gui_previews_file).on) {
        tg_file_remove(path);
        return;
    }
    tg_file_make_data_drawer();
    tg_file_replacement file = tg_file_fopen_replace(path);
    if (!file)
        return;
    for (const tg_last_message& each : messages_)
        if (known.find(each.chat) != nullptr)
            tg_write_entry(file.stream(), each);
    // Without them the next start shows older ones, until the chats are read.
    (void)file.commit();
}

void tg_last_messages::remove_file()
{
    // Loaded before the file is gone, so that memory still has the messages. The flag then lets
    // the next save write them again without any change.
    load();
    tg_file_remove(path);
    is_unsaved_ = true;
}
