#include "tg_known_versions.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_release.hpp"
#include "tg_scan.hpp"

tg_update_state tg_gui_update;

namespace {

constexpr const char* state_file = "data/telegram-update.txt";
constexpr std::size_t longest_line = 160;

constexpr std::uint64_t joined(std::uint32_t high, std::uint32_t low)
{
    return std::uint64_t{high} << 32 | low;
}

void read_channel(std::string_view line)
{
    tg_update_state& state = tg_gui_update;
    std::string_view username;
    std::array<std::uint32_t, 4> words{};
    const int fields =
        tg_take_fields(line, username, tg_hex(words[0]), tg_hex(words[1]), tg_hex(words[2]), tg_hex(words[3]));
    if (fields < 5 || username.size() > tg_plain_text<48>::capacity() || tg_update_peer_find(username) >= 0 ||
        state.channel_count == state.channels.size())
        return;
    state.channels[state.channel_count++] = {tg_plain_text<48>(username),
                                             {joined(words[0], words[1]), joined(words[2], words[3])}};
}

void read_line(std::string_view line)
{
    tg_update_state& state = tg_gui_update;
    if (tg_take_piece(line, "check "))
        state.off = line.starts_with('0');
    else if (tg_take_piece(line, "auto "))
        state.automatic = line.starts_with('1');
    else if (tg_take_piece(line, "peer "))
        read_channel(line);
    else if (tg_take_piece(line, "checked "))
        (void)tg_take_fields(line, state.checked);
    else if (tg_take_piece(line, "found "))
        state.found = tg_update_parse(line);
    else if (tg_take_piece(line, "told "))
        state.told = tg_update_parse(line);
}

void print_channel(std::FILE* file, const tg_update_channel& row)
{
    const auto [id, hash] = row.channel;
    tg_print(file, "peer %s %lx %lx %lx %lx\n", row.username, id >> 32, id & 0xFFFFFFFF, hash >> 32, hash & 0xFFFFFFFF);
}

}  // namespace

void tg_gui_update_load()
{
    if (tg_gui_update.loaded)
        return;
    tg_gui_update = {};
    tg_gui_update.loaded = true;
    std::array<char, longest_line> room;
    tg_file_lines lines(state_file, room);
    for (std::string_view line; lines.next(line);)
        read_line(line);
}

bool tg_gui_update_store()
{
    const tg_update_state& state = tg_gui_update;
    tg_file_make_data_drawer();
    tg_file_replacement file = tg_file_fopen_replace(state_file);
    if (!file)
        return false;
    tg_print(file.stream(), "check %d\n", !state.off);
    if (state.automatic)
        tg_print(file.stream(), "auto 1\n");
    for (std::uint32_t i = 0; i < state.channel_count; ++i)
        if (tg_update_listed(state.channels[i].username))
            print_channel(file.stream(), state.channels[i]);
    if (state.checked != 0)
        tg_print(file.stream(), "checked %lu\n", state.checked);
    if (state.found)
        tg_print(file.stream(), "found %s\n", tg_update_format(*state.found));
    if (state.told)
        tg_print(file.stream(), "told %s\n", tg_update_format(*state.told));
    return file.commit() == tg_file_status::ok;
}

std::string_view tg_update_channel_at(std::string_view list, std::uint32_t index)
{
    for (;;) {
        list.remove_prefix(std::min(list.find_first_not_of(" ,;@"), list.size()));
        const std::string_view name = list.substr(0, list.find_first_of(" ,;"));
        list.remove_prefix(name.size());
        if (name.empty() || (name.size() <= tg_plain_text<48>::capacity() && index-- == 0))
            return name;
    }
}

std::string_view tg_update_main_channel()
{
    return tg_update_channel_at(tg_release_channels(), 0);
}

bool tg_update_listed(std::string_view username)
{
    constexpr std::uint32_t most_channels = 8;
    for (std::uint32_t i = 0; i < most_channels; ++i)
        if (const std::string_view name = tg_update_channel_at(tg_release_channels(), i);
            !name.empty() && tg_ascii_same(name, username))
            return true;
    return false;
}

int tg_update_peer_find(std::string_view username)
{
    for (std::uint32_t i = 0; i < tg_gui_update.channel_count; ++i)
        if (tg_ascii_same(tg_gui_update.channels[i].username, username))
            return static_cast<int>(i);
    return -1;
}

void tg_update_peer_drop(std::uint32_t index)
{
    tg_update_state& state = tg_gui_update;
    if (index >= state.channel_count)
        return;
    std::copy(state.channels.begin() + index + 1, state.channels.begin() + state.channel_count,
              state.channels.begin() + index);
    --state.channel_count;
}
