#include "tg_gui_window_transfer.hpp"

// Steps of each pass for files: those that were dropped on the window, and the one that is on its way.
#include <algorithm>

#include "tg_gui_photo_saving.hpp"
#include "tg_gui_saved_files.hpp"
#include "tg_gui_sending_files.hpp"
#include "tg_gui_sidebar.hpp"
#include "tg_platform.hpp"
#include "tg_platform_drops.hpp"

namespace {

std::uint64_t percent_of(const tg_transfer_progress& progress)
{
    constexpr std::uint64_t all = 100;
    return progress.total == 0 ? 0 : std::min(all * progress.done / progress.total, all);
}

// Every two seconds. It stays what it was while nothing comes.
std::uint32_t measure_rate(tg_gui_chat_window& window)
{
    constexpr std::int64_t interval = 2000;
    auto& pace = window.transfer.pace;
    const std::int64_t now = tg_platform_milliseconds();
    const std::int64_t passed = now - pace.time;
    if (pace.time != 0 && passed <= interval)
        return pace.rate;
    const std::uint32_t bytes = tg_gui_session_transfer_bytes(window.session);
    if (pace.time != 0 && bytes > pace.bytes)
        pace.rate = static_cast<std::uint32_t>(std::int64_t{bytes - pace.bytes} * 1000 / (passed * 1024));
    pace.time = now;
    pace.bytes = bytes;
    return pace.rate;
}

void show_progress(tg_gui_chat_window& window)
{
    const tg_transfer_progress progress = tg_gui_session_transfer_progress(window.session);
    const bool is_upload = tg_gui_session_transfer_way(window.session) == tg_transfer_way::upload;
    // An album's message has no parts.
    if (progress.total == 0 && is_upload)
        return;
    const std::uint64_t percent = percent_of(progress);
    const std::uint32_t rate = measure_rate(window);
    const tg_display_text<24>& name = window.transfer.name;
    if (is_upload && !name.empty()) {
        if (rate != 0)
            window.say_progress({415, "Sending %.20s %lu%% %lu KB/s"}, name, percent, rate);
        else
            window.say_progress({416, "Sending %.20s %lu%% (ESC cancels)"}, name, percent);
    } else {
        const char* const what = is_upload ? tg_str(418, "Uploading") : tg_str(419, "Downloading");
        if (rate != 0)
            window.say_progress({417, "%s %lu%% %lu KB/s (ESC cancels)"}, what, percent, rate);
        else
            window.say_progress({420, "%s %lu%% (ESC cancels)"}, what, percent);
    }
}

// What was said beside the transfer has its time, unless it offers Escape, which ends the transfer now.
void note_said(tg_gui_chat_window& window)
{
    constexpr std::int64_t shown_for = 4;
    const std::string_view said = window.state.status;
    if (said == window.transfer.status)
        return;
    // At once: the transfer's next step may take longer than that.
    tg_gui_window_paint_area(window.state, window.backend, tg_gui_paint_status_bar);
    if (!said.empty() && said.find("ESC") == said.npos)
        window.beside_transfer.is_told.start(shown_for);
    else
        window.beside_transfer.is_told.stop();
    window.transfer.status = said;
}

// Only there the user sees whom he sends them to.
bool is_on_open_chat(tg_gui_chat_window& window, const tg_drop_place& place)
{
    return place.x - window.window->BorderLeft >= tg_gui_sidebar_w(window.backend) && !window.shows_settings() &&
           window.state.unseen.what != tg_gui_unseen::change::all;
}

}  // namespace

bool tg_gui_continue_transfer(tg_gui_program& program)
{
    if (tg_gui_session_transfer_step(program.session) == tg_transfer_step::more)
        return true;
    const tg_ended_transfer end = tg_gui_session_transfer_end(program.session);
    program.transfer.name.clear();
    program.transfer.pace = {};
    if (end.way == tg_transfer_way::upload)
        tg_gui_upload_finished(program, end);
    else
        tg_gui_download_finished(program, end);
    return false;
}

void tg_gui_window_continue_transfer(tg_gui_chat_window& window)
{
    auto& beside = window.beside_transfer;
    const bool is_busy = tg_gui_session_transfer_busy(window.session);
    // Also behind its end, which waits until that is read.
    if (is_busy || !beside.transfer_end.empty())
        note_said(window);
    if (!beside.is_told.runs() && !beside.transfer_end.empty())
        window.say_text(std::exchange(beside.transfer_end, {}));
    if (!is_busy)
        return;
    // The end of the one before has its time, too.
    note_said(window);
    const tg_gui_transfer_request request(window);
    const auto status = window.state.status;
    const bool has_more = tg_gui_continue_transfer(window);
    if (has_more && !beside.is_told.runs())
        show_progress(window);
    // "File sent" would be read as the end of a file that was refused. An album's next file says nothing.
    if (!has_more && beside.is_told.runs() && window.state.status != status)
        beside.transfer_end = std::exchange(window.state.status, status);
}

const char* tg_gui_window_cancel_transfer(tg_gui_chat_window& window)
{
    if (!tg_gui_session_transfer_busy(window.session))
        return tg_gui_window_cancel_saving(window) ? "photo save" : nullptr;
    tg_gui_session_transfer_cancel(window.session);
    window.say(234, "Cancelling...");
    window.transfer.status = window.state.status;
    window.beside_transfer.is_told.stop();
    return "transfer";
}

void tg_gui_window_note_dropped_files(tg_gui_chat_window& window, const tg_gui_told_place& open)
{
    if (!window.dropped_on && tg_platform_gui_has_drops())
        window.dropped_on = open;
}

void tg_gui_window_take_dropped_files(tg_gui_chat_window& window)
{
    const bool has_left = window.dropped_on && window.dropped_on != window.shown_place();
    window.dropped_on.reset();
    std::array<char, tg_gui_path::capacity() + 1> path;
    std::vector<tg_gui_path> paths;
    std::size_t count = 0;
    for (bool is_there = tg_platform_console_drop_poll(path); tg_platform_console_drop_count() > 0;
         is_there = tg_platform_console_drop_poll(path)) {
        if (has_left || !is_on_open_chat(window, tg_platform_gui_drop_place())) {
            window.say({326, "Open a chat first, then drop the file"});
            continue;
        }
        count += tg_platform_console_drop_count();
        for (; is_there; is_there = tg_platform_console_drop_more(path))
            paths.emplace_back(path.data());
    }
    if (count > 0)
        tg_gui_window_send_dropped(window, std::move(paths), count);
}
