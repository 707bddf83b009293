/*
 * Looks through the release channels for posts about a newer version, remembers what it found, and
 * fetches and installs files from channels. The regular look asks one channel at each call and
 * keeps its place in the shared update state, while a direct question goes through all the
 * channels in one call. Installing checks the session, then runs the wanted fetch with the
 * session's connection for questions and a file context for the data. Sets of files are fetched
 * completely before the first is copied to its destination.
 */
#include "tg_new_versions.hpp"

#include <algorithm>

#include "tg_file.hpp"
#include "tg_file_context.hpp"
#include "tg_history_requests.hpp"
#include "tg_lent_messages.hpp"
#include "tg_locale.hpp"
#include "tg_log.hpp"
#include "tg_mtproto_query.hpp"
#include "tg_mtproto_quiet_stream.hpp"
#include "tg_release.hpp"
#include "tg_resolve.hpp"
#include "tg_transfers.hpp"

namespace {

constexpr const char* program = "Sorvane";

// find_channel and ask_channel read tg_gui_update directly, so whoever calls them has to load it
// first, through this or by tg_gui_update_load.
tg_update_state& loaded_state()
{
    tg_gui_update_load();
    return tg_gui_update;
}

// The callers take an empty name for the end of the list.
std::string_view channel_at(std::uint32_t index)
{
    return tg_update_channel_at(tg_release_channels(), index);
}

// --- looking ---

// Makes room where a channel is kept that announces nothing any more.
bool keep_channel(tg_update_state& state, const tg_update_channel& channel)
{
    if (state.channels.size() == tg_most_update_channels) {
        const auto old = std::ranges::find_if_not(
            state.channels, [](const tg_update_channel& each) { return tg_update_listed(each.username); });
        // All the kept channels are still listed, so none may go. The new one isn't kept, and
        // find_channel reports it as not reached.
        if (old == state.channels.end())
            return false;
        state.channels.erase(old);
    }
    state.channels.push_back(channel);
    return true;
}

// After `no` a look passes on to the next channel. After `no_answer` it stops, and the next call
// asks the same channel again.
enum class channel_reached { yes, no, no_answer };

channel_reached find_channel(tg_session& session, std::string_view name)
{
    tg_update_state& state = tg_gui_update;
    // A channel that is already kept needs no request to resolve its name.
    if (tg_update_peer_find(name) >= 0)
        return channel_reached::yes;
    constexpr std::uint32_t patience = 10;
    const tg_net_patience wait(patience);
    const tg_mtproto_quiet_stream quiet(session.log);
    tg_input_peer channel;
    switch (tg_mtproto_channel_peer(session.target, name, channel, quiet)) {
        case tg_resolve_status::found:
            return keep_channel(state, {tg_plain_text<48>(name), tg_channel_of(channel)}) ? channel_reached::yes
                                                                                          : channel_reached::no;
        case tg_resolve_status::refused:
            tg_gui_log("update: a channel's name was not resolved");
            return channel_reached::no;
        case tg_resolve_status::not_found:
            tg_gui_log("update: a name is not a public channel or group");
            return channel_reached::no;
        case tg_resolve_status::failed:
            break;
    }
    return channel_reached::no_answer;
}

// Looks for versions in the channel's last posts about the program.
channel_reached ask_channel(tg_session& session, std::string_view name, std::optional<tg_update_version>& newest)
{
    std::uint32_t most_posts = 30;
    const tg_lent_messages posts;
    if (!posts)
        return channel_reached::no_answer;
    if (const channel_reached found = find_channel(session, name); found != channel_reached::yes)
        return found;
    // find_channel said yes, so the name is in the list, and the result can't be the negative one
    // that the cast would turn into a huge index.
    const auto row = static_cast<std::uint32_t>(tg_update_peer_find(name));
    const tg_input_channel& known = tg_gui_update.channels[row].channel;
    const tg_input_peer channel{{tg_peer_kind::channel, known.id}, known.access_hash};
    tg_mtproto_rpc_result answer;
    // The count is captured by reference, so a lower one that is set between the tries reaches the
    // next request.
    const tg_outcome outcome = tg_ask_for_fewer(most_posts, [&] {
        return session.ask(answer, "messages.search", tg_mtproto_build_messages_search, channel,
                           tg_message_search{.text = program, .limit = most_posts});
    });
    if (outcome == tg_outcome::refused) {
        tg_gui_log("update: a channel refused the search");
        // A kept peer that is refused is dropped, so the next look resolves the name anew instead
        // of running into the same refusal.
        tg_update_peer_drop(row);
        return channel_reached::no;
    }
    if (outcome != tg_outcome::answered ||
        tg_mtproto_parse_message_text_list(answer, *posts) != tg_mtproto_tl_status::ok)
        return channel_reached::no_answer;
    // `newest` comes from the caller and is handed on from channel to channel, so the scan goes on
    // from what the earlier ones gave.
    for (const tg_message_record& post : posts->records())
        tg_update_scan(post.text, program, newest);
    return channel_reached::yes;
}

bool is_due(const tg_session& session, const tg_update_state& state)
{
    constexpr std::int64_t day = 86400;
    const std::int64_t passed = session.server_time() - std::int64_t{state.checked};
    // Due when there was no look yet, when the clock is behind the last one, or after a full day:
    // 86399 seconds are too few, 86400 are enough.
    return state.checked == 0 || passed < 0 || passed >= day;
}

// The next channel of a look that goes on, or the first one. `nothing` at the end of a look.
tg_update_look look_at_next(tg_session& session, tg_update_state& state)
{
    if (state.next_channel == 0)
        state.newest.reset();
    // Zero means that no look is under way; otherwise the number is the index plus one. With three
    // channels, next_channel goes from 0 to 2, then to 3, and back to 0 after the last.
    const std::uint32_t index = state.next_channel == 0 ? 0 : state.next_channel - 1;
    const std::string_view name = channel_at(index);
    // Leaves next_channel and the time of the check as they were, so the look stays due and goes
    // on from this channel.
    if (!name.empty() && ask_channel(session, name, state.newest) == channel_reached::no_answer)
        return tg_update_look::failed;
    const bool goes_on = !channel_at(index + 1).empty();
    state.next_channel = goes_on ? index + 2 : 0;
    if (!goes_on) {
        // A look that finds nothing leaves the earlier find in place.
        if (state.newest)
            state.found = state.newest;
        // Set only at the end of the list. Earlier, is_due would turn false and the remaining
        // channels would be skipped.
        state.checked = static_cast<std::uint32_t>(session.server_time());
    }
    tg_gui_update_store();
    return goes_on ? tg_update_look::goes_on : tg_update_look::nothing;
}

// --- installing ---

bool can_install(const tg_session& session, tg_update_reason& reason)
{
    reason.clear();
    if (!session.is_open)
        reason = tg_str(1815, "Not connected to Telegram");
    else if (tg_gui_session_transfer_busy(session))
        reason = tg_str(137, "A transfer is already running");
    // The reason is also the result: an empty one means that nothing stands in the way.
    return reason.empty();
}

// Questions go on the session's own connection, and files come on another one.
template <class function>
tg_update_result install(tg_session& session, tg_update_reason& reason, function what)
{
    if (!can_install(session, reason))
        return tg_update_result::failed;
    const tg_mtproto_op_context files = tg_gui_session_file_ctx(session, tg_file_direction::down);
    tg_update_source source{session.target, files, session.log};
    const tg_update_result result = what(source);
    // Taken over whatever the result is, because the source ends with this function.
    reason = source.reason;
    return result;
}

// All or none.
tg_files_installed copy_all(std::span<const tg_file_to_install> files, tg_update_reason& reason)
{
    for (std::size_t i = 0; i < files.size(); ++i) {
        const tg_install_status copied =
            tg_gui_install_copy(files[i].arrives_at, files[i].destination, files[i].file.sha256);
        if (copied == tg_install_status::done)
            continue;
        reason = files[i].destination;
        // Only the copies made before this one are removed. If the third of four fails, the first
        // two go; what lies at the third's destination may be somebody else's file and is left
        // alone.
        for (const tg_file_to_install& before : files.first(i))
            tg_file_remove(before.destination);
        return copied == tg_install_status::taken ? tg_files_installed::taken : tg_files_installed::not_written;
    }
    return tg_files_installed::done;
}

tg_files_installed end_of(tg_update_result fetched)
{
    switch (fetched) {
        case tg_update_result::done:
            return tg_files_installed::done;
        case tg_update_result::refused:
            return tg_files_installed::refused;
        case tg_update_result::not_there:
            return tg_files_installed::not_there;
        case tg_update_result::wrong_file:
            return tg_files_installed::wrong_file;
        // Everything else, such as `failed` when the session isn't open, counts as not fetched.
        default:
            return tg_files_installed::not_fetched;
    }
}

bool is_complete(const tg_file_to_install& file)
{
    // The hash is handed to tg_gui_install_copy, so a file without one is turned away here. Both
    // paths may be empty but not null, since their first character is read.
    return !file.file.name.empty() && !file.file.sha256.empty() && *file.arrives_at != '\0' &&
           *file.destination != '\0';
}

}  // namespace

// --- what the user wants ---

bool tg_gui_session_update_possible()
{
    return !channel_at(0).empty();
}

bool tg_gui_session_update_can_install()
{
    return std::string_view(tg_update_lane()) != "host";
}

bool tg_gui_session_update_enabled()
{
    return !loaded_state().off;
}

bool tg_gui_session_update_set_enabled(bool on)
{
    loaded_state().off = !on;
    // Names the one member that changed, while a look stores the state without naming any.
    return tg_gui_update_store(&tg_update_state::off);
}

bool tg_gui_session_update_auto()
{
    // Switching updates off also stops the automatic ones, but their own setting is kept for when
    // updates are on again.
    return loaded_state().automatic && tg_gui_session_update_enabled();
}

bool tg_gui_session_update_set_auto(bool on)
{
    loaded_state().automatic = on;
    return tg_gui_update_store(&tg_update_state::automatic);
}

// --- looking ---

tg_plain_text<32> tg_gui_session_update_newer()
{
    const std::optional<tg_update_version> found = loaded_state().found;
    const std::optional<tg_update_version> running = tg_update_parse(tg_version);
    // The find stays in the state after an install, so it is compared with the running version: an
    // equal one gives an empty text, as does either version missing.
    const bool is_newer =
        tg_gui_session_update_possible() && tg_gui_session_update_enabled() && found && running && *found > *running;
    return is_newer ? tg_update_format(*found) : tg_plain_text<32>();
}

tg_update_look tg_gui_session_update_look(tg_session& session, tg_update_line& line)
{
    line.clear();
    tg_update_state& state = loaded_state();
    if (!session.is_open || !tg_gui_session_update_possible() || state.off)
        return tg_update_look::nothing;
    // Has to be worked out before look_at_next, which sets the time of the check at the end of a
    // look. Asked afterwards, is_due would say no in the very call that finished it.
    const bool is_looking = is_due(session, state);
    // Another window may have looked to the end.
    if (!is_looking)
        state.next_channel = 0;
    else if (const tg_update_look look = look_at_next(session, state); look != tg_update_look::nothing)
        return look;
    // Reached when no look is due or when one has just ended. While a look goes on or has failed,
    // the call has already returned.
    const tg_plain_text<32> newer = tg_gui_session_update_newer();
    if (newer.empty() || state.told == state.found)
        return tg_update_look::nothing;
    // One that installs itself is noted when it's there. Until then, each day's look leads to another try.
    if (!tg_gui_session_update_auto() || !tg_gui_session_update_can_install()) {
        // Noted at once, so the user is told of each find a single time.
        state.told = state.found;
        tg_gui_update_store();
    } else if (!is_looking) {
        // Where updates install themselves, only the call that ends a look gives news. Otherwise
        // each call in between would lead to another try.
        return tg_update_look::nothing;
    }
    tg_format(line, tg_str(494, "%.16s %s is out: you have %s. See About"), program, newer, tg_version);
    return tg_update_look::news;
}

tg_update_answer tg_gui_session_update_ask(tg_session& session)
{
    tg_gui_update_load();
    tg_update_answer answer;
    // Starts from the running version, so an answer names a version only when a channel's posts
    // changed that value. The regular look's find and its time stay untouched.
    std::optional<tg_update_version> newest = tg_update_parse(tg_version);
    for (std::uint32_t index = 0; !channel_at(index).empty(); ++index) {
        const std::string_view channel = channel_at(index);
        const std::optional<tg_update_version> before = newest;
        if (ask_channel(session, channel, newest) != channel_reached::yes) {
            // A refusal or an unknown name counts as silent too, and the last such channel
            // replaces an earlier one. The others are still asked.
            answer.silent_channel = channel;
            answer.reason = tg_mtproto_query_fail;
        } else if (newest != before) {
            answer.newer = tg_update_format(*newest);
            answer.channel = channel;
        }
    }
    // Asking may have added channels to the kept ones or dropped some, so the state is stored even
    // without a newer version.
    tg_gui_update_store();
    return answer;
}

// --- installing ---

tg_update_result tg_gui_session_update_install(tg_session& session, std::string_view version, tg_update_reason& reason)
{
    const tg_update_result result = install(
        session, reason, [&](tg_update_source& source) { return tg_mtproto_update_install_on(source, version); });
    // This is where an automatic install notes its version as told. After a failure the note is
    // missing, and the next day's look gives the news again.
    if (result == tg_update_result::done && tg_gui_session_update_auto()) {
        tg_gui_update.told = tg_gui_update.found;
        tg_gui_update_store();
    }
    return result;
}

tg_update_result tg_gui_session_language_fetch(tg_session& session, tg_catalog_name& language, tg_update_reason& reason)
{
    // Emptied first, so that no old name is left when install refuses before the fetch begins.
    language.clear();
    return install(session, reason,
                   [&](tg_update_source& source) { return tg_mtproto_language_fetch_on(source, language); });
}

tg_update_result tg_gui_session_fetch_channel_file(tg_session& session, std::string_view channel,
                                                   const tg_channel_file& file, const char* destination,
                                                   tg_update_reason& reason)
{
    return install(session, reason, [&](tg_update_source& source) {
        return tg_mtproto_fetch_channel_file_on(source, channel, file, destination);
    });
}

tg_files_installed tg_gui_session_install_channel_files(tg_session& session, std::string_view channel,
                                                        std::span<const tg_file_to_install> files,
                                                        tg_update_reason& reason)
{
    constexpr std::size_t most_files = 4;
    reason.clear();
    // The whole set is checked before anything is fetched. A bad one ends here with an empty
    // reason.
    if (files.empty() || files.size() > most_files || !std::ranges::all_of(files, is_complete))
        return tg_files_installed::not_fetched;
    // Saves a download that couldn't be put in place. A file that turns up after this is still met
    // by copy_all, which then takes its own copies back.
    for (const tg_file_to_install& each : files)
        if (tg_file_exists(each.destination)) {
            tg_gui_log("install: a file is already there, nothing fetched");
            reason = each.destination;
            return tg_files_installed::taken;
        }
    // The first failure ends the fetching: the later files are passed over, and the reason stays
    // that of the file that failed.
    tg_files_installed end = tg_files_installed::done;
    for (const tg_file_to_install& each : files)
        if (end == tg_files_installed::done)
            end = end_of(tg_gui_session_fetch_channel_file(session, channel, each.file, each.arrives_at, reason));
    if (end == tg_files_installed::done)
        end = copy_all(files, reason);
    // The fetched files go after a success too, since the destinations hold copies of their own.
    for (const tg_file_to_install& each : files)
        tg_file_remove(each.arrives_at);
    tg_gui_log(end == tg_files_installed::done ? "install: all the files are in place"
                                               : "install: nothing was installed");
    return end;
}
