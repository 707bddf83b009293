/*
 * Fetches files of messages, and hands those already saved to the media player or the Workbench.
 * Playing a file that isn't there yet starts its download and sets transfer.plays_file;
 * tg_gui_download_finished tells how a download ended and plays the file if the flag was set.
 * Opening a file asks first when it is an Amiga program, while showing its drawer needs no
 * question. When the Workbench doesn't take a file, the user is told where it lies.
 */
#include "tg_gui_saved_files.hpp"

#include "tg_gui_opening.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_shown_path.hpp"

namespace {

constexpr tg_wording cancelled{340, "Download cancelled"};
constexpr tg_wording handed_to_workbench{167, "Handed to the Workbench"};

// --- fetching ---

// What is told of a failure, with the engine's reason where it has one.
struct failure_texts {
    // Has one place for the reason. Where the text is a bare "%.170s", the reason stands alone,
    // without words before it.
    tg_wording with_reason;
    tg_wording without_reason;
};
constexpr failure_texts not_found{{379, "Not found: %.170s"}, {342, "File not found or reference expired"}};
constexpr failure_texts no_room{{0, "%.170s"}, {339, "Not enough room for that file"}};
constexpr failure_texts cannot_write{{0, "%.170s"}, {377, "Could not write to %.28s"}};
constexpr failure_texts has_failed{{378, "Transfer failed: %.160s"}, {341, "Transfer failed (server error)"}};

void say_failure(tg_gui_program& program, const failure_texts& texts, std::string_view reason)
{
    // The download drawer is passed to whichever text stands without a reason, but just that of
    // cannot_write has a place for it; the others ignore it.
    if (reason.empty())
        program.say_with(texts.without_reason, tg_gui_shown_path(tg_gui_session_download_dir()));
    else
        program.say_with(texts.with_reason, tg_gui_shown_path(reason));
}

bool download(tg_gui_chat_window& window, std::uint32_t message_id, const tg_wording& status)
{
    if (tg_gui_session_transfer_busy(window.session)) {
        window.say({137, "A transfer is already running"});
        return false;
    }
    window.announce(status);
    const tg_gui_transfer_request request(window);
    const tg_download_begun begun = tg_gui_session_transfer_start_download(window.session, message_id);
    // Escape during the start comes before any reason the session gives, since the failed start is
    // then the user's own doing. A file not found while there is no connection is put down to the
    // missing link, not to the file.
    if (begun != tg_download_begun::started && window.escapes() > 0)
        window.say(cancelled);
    else if (begun == tg_download_begun::not_found && !window.session.context.connected)
        window.say(tg_gui_no_link);
    else if (begun != tg_download_begun::started)
        say_failure(window,
                    begun == tg_download_begun::no_room         ? no_room
                    : begun == tg_download_begun::cannot_create ? cannot_write
                                                                : not_found,
                    window.session.transfers.download.message);
    // True means that the transfer is under way, not that the file is there. tg_gui_window_play
    // sets its flag on this alone.
    return begun == tg_download_begun::started;
}

void say_end(tg_gui_program& program, const tg_ended_transfer& end)
{
    // The meaning of end.text changes with the result: after a complete download it is the path of
    // the file, after a failure the reason, which may be empty.
    switch (end.download) {
        case tg_download_result::complete:
            program.say_with_path({376, "Saved to %.160s"}, end.text);
            break;
        case tg_download_result::move_refused:
            program.say(338, "File is on another server - not supported yet");
            break;
        case tg_download_result::disk_full:
            say_failure(program, cannot_write, end.text);
            break;
        case tg_download_result::cancelled:
            program.say(cancelled);
            break;
        case tg_download_result::failed:
            say_failure(program, has_failed, end.text);
            break;
    }
}

// --- what is there ---

void say_where(tg_gui_program& program, std::string_view path)
{
    constexpr std::size_t shown = 35;
    const tg_display_text<256> whole = tg_gui_shown_path(path);
    // Measured on the text as shown, not on the raw path. The end is what is kept, as the file's
    // name stands there: of 50 characters the first 15 go and "..." takes their place, while
    // exactly 35 are shown whole.
    const bool is_long = whole.size() > shown;
    program.say_with({393, "Saved in %s%.35s"}, is_long ? "..." : "",
                     whole.view().substr(is_long ? whole.size() - shown : 0));
}

void play_file(tg_gui_program& program, const char* path)
{
    const tg_plain_text<256>& player = program.state.options.media_player;
    // The order of these tests is the rule: a program is refused before the player or the
    // Workbench can get it. A player set in the options then takes any other file, whatever its
    // kind; without one, just files known as media go to the Workbench, and for the rest the place
    // is told.
    if (tg_mtproto_file_is_amiga_executable(path))
        program.say(169, "That file is a program, not media");
    else if (!player.empty())
        program.say(tg_gui_window_run_player(player.c_str(), path) ? tg_wording{170, "Handed to the media player"}
                                                                   : tg_wording{171, "The media player did not start"});
    else if (tg_gui_is_medium(path) && tg_gui_amiga_wb_open(path, tg_gui_wb_view::file))
        program.say(handed_to_workbench);
    else
        say_where(program, path);
}

// Nobody runs a stranger's program by a click. Nothing when the user thinks better of it.
std::optional<tg_gui_wb_view> ask_how_to_open(tg_gui_chat_window& window, const char* path)
{
    if (!tg_mtproto_file_is_amiga_executable(path))
        return tg_gui_wb_view::file;
    // Brings the window up to date before the requester, which waits here for an answer.
    window.paint();
    const std::int32_t button =
        tg_gui_amiga_easyreq_args(window.window, {tg_str(622, "Open file"),
                                                  tg_str(623,
                                                         "This file is a program: opening it runs it.\n"
                                                         "Run it only if you trust who sent it."),
                                                  tg_str(624, "Run|Show in drawer|Cancel")});
    // "Run" gives 1, "Show in drawer" 2 and "Cancel" 0.
    if (button == 0)
        return std::nullopt;
    return button == 1 ? tg_gui_wb_view::file : tg_gui_wb_view::drawer;
}

void open(tg_gui_chat_window& window, const tg_gui_message_row& message, tg_gui_wb_view wanted)
{
    const auto path = tg_gui_session_saved_path(window.session, message.id, message.extras.document_id);
    // Empty when no saved file can be found for this message and document; nothing is fetched in
    // its stead.
    if (path.empty()) {
        window.say(165, "That file is no longer where it was saved");
        return;
    }
    // Showing the drawer doesn't start the file, so a program passes without the question there.
    const std::optional<tg_gui_wb_view> view =
        wanted == tg_gui_wb_view::drawer ? wanted : ask_how_to_open(window, path.c_str());
    if (!view)
        return;
    if (!tg_gui_amiga_wb_open(path.c_str(), *view))
        say_where(window, path);
    else
        window.say(*view == tg_gui_wb_view::drawer ? tg_wording{166, "Its drawer is open on the Workbench"}
                                                   : handed_to_workbench);
}

}  // namespace

void tg_gui_window_download(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    // The result can be dropped, as download has already said why it didn't start.
    download(window, message.id, {303, "Downloading... (ESC cancels)"});
}

void tg_gui_window_play(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    const auto path = tg_gui_session_saved_path(window.session, message.id, message.extras.document_id);
    if (!path.empty())
        play_file(window, path.c_str());
    // Not before it is on its way: else the next file that comes would be played.
    else if (download(window, message.id, {172, "Downloading to play... (ESC cancels)"}))
        window.transfer.plays_file = true;
}

void tg_gui_window_file_open(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    open(window, message, tg_gui_wb_view::file);
}

void tg_gui_window_show_in_drawer(tg_gui_chat_window& window, const tg_gui_message_row& message)
{
    open(window, message, tg_gui_wb_view::drawer);
}

void tg_gui_download_finished(tg_gui_program& program, const tg_ended_transfer& end)
{
    say_end(program, end);
    // The path is tested as well, since play_file gets it as the name of the file to run the
    // player with.
    const bool is_there = end.download == tg_download_result::complete && !end.text.empty();
    // The exchange stands left of the && so that the flag is cleared after a failed or cancelled
    // download, too. Otherwise a later download that the user merely wanted saved would be played.
    if (std::exchange(program.transfer.plays_file, false) && is_there)
        play_file(program, end.text.c_str());
}
