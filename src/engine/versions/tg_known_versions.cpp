/*
 * Keeps the update settings, the known channels and the versions found in `tg_gui_update`, and in
 * a text file with a keyword on each line. `kept` remembers the file's content, so a difference
 * from it marks a change made here. Loading reads the file anew and lays those changes over it;
 * storing loads first and then writes, which preserves what another writer has put there
 * meanwhile. The other functions look up names in the release list and in the known channels.
 */
#include "tg_known_versions.hpp"

#include <algorithm>
#include <array>
#include <utility>

#include "tg_charset.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_release.hpp"
#include "tg_scan.hpp"

tg_update_state tg_gui_update;

namespace {

constexpr const char* state_file = "data/telegram-update.txt";
// Enough for a "peer" line, the longest: a name of at most 48 characters and four numbers of up to
// 8 digits stay below 100.
constexpr std::size_t longest_line = 160;

// As the file was when it was read or written last.
tg_update_state kept;

void read_channel(std::string_view line)
{
    std::vector<tg_update_channel>& channels = tg_gui_update.channels;
    std::string_view username;
    tg_input_channel channel{};
    // An incomplete line is dropped, and so is a name that doesn't fit. Of two lines for one
    // channel the first counts.
    if (tg_take_fields(line, username, tg_hex_halves(channel.id), tg_hex_halves(channel.access_hash)) < 3 ||
        username.size() > tg_plain_text<48>::capacity() || tg_update_peer_find(username) >= 0 ||
        channels.size() == tg_most_update_channels)
        return;
    channels.push_back({tg_plain_text<48>(username), channel});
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
    // Taken by the order of the members, not by their names. Each number is written as two halves,
    // the upper first: 0x123456789 becomes "1 23456789".
    const auto [id, hash] = row.channel;
    tg_print(file, "peer %s %lx %lx %lx %lx\n", row.username, id >> 32, id & 0xFFFFFFFF, hash >> 32, hash & 0xFFFFFFFF);
}

}  // namespace

void tg_gui_update_load()
{
    if (tg_file_is_unreadable(state_file))
        return;
    // Must be emptied before the lines are read, or `read_channel` would turn away the channels as
    // known already. The two members copied back are not in the file.
    const tg_update_state own = std::exchange(tg_gui_update, {});
    tg_gui_update.next_channel = own.next_channel;
    tg_gui_update.newest = own.newest;
    std::array<char, longest_line> room;
    tg_file_lines lines(state_file, room);
    for (std::string_view line; lines.next(line);)
        read_line(line);
    // From here `kept` is the file as it is now and `before` as it was. If `automatic` was off in
    // `before` and still is in `own`, an "auto 1" in the file wins; had it been switched here,
    // `own` would win. The channels are taken as a whole list.
    const tg_update_state before = std::exchange(kept, tg_gui_update);
    const auto keep_own = [&](auto member) {
        if (own.*member != before.*member)
            tg_gui_update.*member = own.*member;
    };
    keep_own(&tg_update_state::off);
    keep_own(&tg_update_state::automatic);
    keep_own(&tg_update_state::channels);
    keep_own(&tg_update_state::checked);
    keep_own(&tg_update_state::found);
    keep_own(&tg_update_state::told);
}

// `choice` names the switch that the user has just set. The other one is written as the file has
// it, and with null both are.
bool tg_gui_update_store(bool tg_update_state::*choice)
{
    tg_file_make_data_drawer();
    tg_file_replacement file = tg_file_fopen_change(state_file);
    if (!file)
        return false;
    tg_gui_update_load();
    tg_update_state state = tg_gui_update;
    if (choice != &tg_update_state::off)
        state.off = kept.off;
    if (choice != &tg_update_state::automatic)
        state.automatic = kept.automatic;
    tg_print(file.stream(), "check %d\n", !state.off);
    if (state.automatic)
        tg_print(file.stream(), "auto 1\n");
    for (const tg_update_channel& channel : state.channels)
        if (tg_update_listed(channel.username))
            print_channel(file.stream(), channel);
    if (state.checked != 0)
        tg_print(file.stream(), "checked %lu\n", state.checked);
    if (state.found)
        tg_print(file.stream(), "found %s\n", tg_update_format(*state.found));
    if (state.told)
        tg_print(file.stream(), "told %s\n", tg_update_format(*state.told));
    if (file.commit() != tg_file_status::ok)
        return false;
    // Only after the commit, so that changes that didn't reach the file still count as changes at
    // the next load.
    kept = state;
    return true;
}

std::string_view tg_update_channel_at(std::string_view list, std::uint32_t index)
{
    if (index >= tg_most_update_channels)
        return {};
    for (;;) {
        tg_skip_all(list, " ,;@");
        const std::string_view name = list.substr(0, list.find_first_of(" ,;"));
        list.remove_prefix(name.size());
        // Names that are too long are passed over without being counted. In "@alpha, @beta;gamma"
        // index 1 gives "beta". The result points into `list`.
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
    std::string_view name;
    for (std::uint32_t i = 0; !(name = tg_update_channel_at(tg_release_channels(), i)).empty(); ++i)
        if (tg_ascii_same(name, username))
            return true;
    return false;
}

// The position holds only until a load or a drop changes the list.
int tg_update_peer_find(std::string_view username)
{
    const std::vector<tg_update_channel>& channels = tg_gui_update.channels;
    const auto found = std::ranges::find_if(
        channels, [username](const tg_update_channel& each) { return tg_ascii_same(each.username, username); });
    return found != channels.end() ? static_cast<int>(found - channels.begin()) : -1;
}

void tg_update_peer_drop(std::uint32_t index)
{
    // A -1 from `tg_update_peer_find` becomes 4294967295 here and drops nothing.
    if (index < tg_gui_update.channels.size())
        tg_gui_update.channels.erase(tg_gui_update.channels.begin() + static_cast<std::ptrdiff_t>(index));
}
