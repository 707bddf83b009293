// What the menu's items do.
#include <algorithm>
#include <array>

#include "tg_download_place.hpp"
#include "tg_gui_account_actions.hpp"
#include "tg_gui_clip_actions.hpp"
#include "tg_gui_composer_actions.hpp"
#include "tg_gui_help_dialog.hpp"
#include "tg_gui_leaving_actions.hpp"
#include "tg_gui_list_actions.hpp"
#include "tg_gui_message_search.hpp"
#include "tg_gui_new_poll.hpp"
#include "tg_gui_new_versions.hpp"
#include "tg_gui_people_actions.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_sending_files.hpp"
#include "tg_gui_settings.hpp"
#include "tg_gui_topic_actions.hpp"
#include "tg_gui_window_menu.hpp"
#include "tg_gui_window_photos.hpp"
#include "tg_new_versions.hpp"
#include "tg_release.hpp"

namespace {

using command = tg_gui_window_command;

// A newer version changes two things: its notice goes in front of the text, and an Update button
// joins the OK. Without one, `newer` is empty and the requester only informs.
void show_about(tg_gui_chat_window& window)
{
    const tg_plain_text<32> newer = tg_gui_session_update_newer();
    tg_plain_text<2048> text;
    if (!newer.empty())
        tg_format(text,
                  tg_str(802,
                         "Sorvane %s is out: you have %s.\n"
                         "Get it where you got this one.\n\n"),
                  newer, tg_version);
    text.append("Sorvane\nbeta " TG_VERSION "  (built " TG_VERSION_DAY ")\n\n");
    text.append(tg_str(801,
                       "A client for the Telegram messaging service, which\n"
                       "speaks Telegram's own protocol.\n\n"
                       "It is made by its users and has no part in Telegram."));
    const char* const buttons = newer.empty() ? tg_str(600, "OK") : tg_str(601, "Update|OK");
    const bool wants_newer =
        tg_gui_amiga_easyreq_cancel_args(window.window, {tg_str(800, "About Sorvane"), text.c_str(), buttons}) == 1;
    // The offer is made only if Update was chosen. When it returns true the window ends with
    // `quit`, which also ends the loop in tg_gui_run_window() instead of opening another window.
    if (wants_newer && tg_gui_window_update_offer(window, true))
        window.end = tg_gui_window_end::quit;
    window.state.unpainted.all = true;
}

// The keys are written out by hand here and nothing ties them to the menu, so a shortcut that
// changes there has to be changed in this text as well. The columns are lined up with spaces,
// which a new line should follow.
void show_help(tg_gui_chat_window& window)
{
    const char* const text = tg_str(806,
                                    "Chat selection:\n"
                                    "  F1 - F10          chats 1 to 10\n"
                                    "  Shift + F1 - F10  chats 11 to 20\n"
                                    "\n"
                                    "ENTER        write a message to the open chat\n"
                                    "Shift+ENTER  new line in the message (ENTER sends)\n"
                                    "Alt+ENTER    send without sound for the others\n"
                                    "Click msg    select it (A+C copies); double-click replies\n"
                                    "Del / A+R    remove the selected chat from the list\n"
                                    "A+F          send a file to the open chat\n"
                                    "A+P          send a JPEG as a photo\n"
                                    "A+I          iconify to an AppIcon (double-click it to return)\n"
                                    "A+T          settings: notifications, photos, emoji, ARexx\n"
                                    "ESC          cancel\n"
                                    "A+Q          quit");
    tg_gui_window_help_dialog(window, tg_str(805, "Sorvane Help"), text);
}

void show_support(tg_gui_chat_window& window)
{
    const char* const title = tg_str(602, "Support development");
    const char* const text = tg_str(804,
                                    "Sorvane is made in its authors' spare time.\n\n"
                                    "Every kind of support is welcome: a fault that you\n"
                                    "report, a translation, or some money.");
    const auto pages = tg_support_pages();
    // Without a first page there is nothing to open, so the text is shown with a lone OK.
    if (pages.front() == std::string_view()) {
        tg_gui_amiga_easyreq_cancel_args(window.window, {title, text, tg_str(600, "OK")});
        return;
    }
    // Buttons count from 1 at the left, and the last one gives 0. Thus 1 opens the first page, 2
    // the last, and Close opens none.
    const std::int32_t button =
        tg_gui_amiga_easyreq_args(window.window, {title, text, tg_str(603, "Give once|Give monthly|Close")});
    if (button == 1 || button == 2)
        tg_gui_window_open_url(window, button == 1 ? pages.front() : pages.back());
}

// A template, so that each way to end is a plain function that fits into command_rows. It only
// records the ending: the window isn't closed in the middle of a command.
template <tg_gui_window_end how>
void end(tg_gui_chat_window& window)
{
    window.end = how;
}

// The option is switched before geometry() is called, so that the new choice is what gets saved.
// Only a successful save closes the window.
void change_screen(tg_gui_chat_window& window)
{
    bool& own_screen = window.state.options.own_screen;
    own_screen = !own_screen;
    // The next window reads it there.
    if (tg_gui_window_save_geom(window.geometry())) {
        // With `reopen`, tg_gui_run_window() goes straight on to the next window, without a wait
        // as an icon.
        window.end = tg_gui_window_end::reopen;
        return;
    }
    // Switched back, because the window stays where it is: from false to true, and to false again
    // after a failed save. The option then agrees with the screen in use.
    own_screen = !own_screen;
    window.say(2821, "Could not save the screen setting");
    window.state.unpainted.all = true;
}

// Closes the page wherever it is shown, but opens it only over the chats. In any other view the
// command does nothing.
void toggle_settings(tg_gui_chat_window& window)
{
    tg_gui_state& state = window.state;
    if (state.settings.shown) {
        tg_gui_settings_show(state, false);
        window.say_ready();
    } else if (window.shows_chats()) {
        // Taken from the composer first, or keys typed over the page would still go into the
        // message behind it.
        tg_gui_give_keys(state, tg_gui_keys::nobody);
        tg_gui_close_menu(window.state);
        tg_gui_settings_show(state, true);
        // Clicks and keys that were already waiting were meant for the chats. With `all` noted,
        // tg_gui_window_is_blind() counts each of them as blind, so they don't change a setting by
        // accident.
        state.unseen.note(tg_gui_unseen::change::all);
        // Read afresh at each opening, so the page shows the drawer that the session uses now.
        state.options.download_drawer = tg_gui_session_download_dir();
        window.say(245, "Settings - ESC closes");
    }
}

// The selected one.
void remove_chat(tg_gui_chat_window& window)
{
    // Null when no row is selected. The sidebar may also list something other than chats, and then
    // nothing is removed.
    const tg_gui_chat_row* const chat = window.state.chats.at(window.state.chats.selected);
    // A copy is passed, because the pointer leads into the list, and a removal may change that
    // list while the row is still needed.
    if (window.state.sidebar.lists_chats() && chat != nullptr)
        tg_gui_window_remove_chat(window, tg_gui_chat_row(*chat));
}

void toggle_archive(tg_gui_chat_window& window)
{
    tg_gui_window_show_archive(window, !window.state.sidebar.is_in_archive());
}

// The step is fixed at compile time, so both directions fit the table's signature: 1 for the next
// folder, -1 for the one before.
template <std::int32_t tabs>
void change_folder(tg_gui_chat_window& window)
{
    tg_gui_window_change_folder(window, tabs);
}

struct command_row {
    command which;
    void (*run)(tg_gui_chat_window& window);
};
// Commands are looked up by value, so the order of the rows is free, but a second row for the same
// command would never run. Each row spells out its type, from which std::array deduces its element
// type and length.
constexpr std::array command_rows{
    command_row{command::about, show_about},
    command_row{command::help, show_help},
    command_row{command::quit, end<tg_gui_window_end::quit>},
    command_row{command::remove_chat, remove_chat},
    command_row{command::send_file, tg_gui_window_send_files},
    command_row{command::iconify, end<tg_gui_window_end::park>},
    command_row{command::own_screen, change_screen},
    command_row{command::copy, tg_gui_window_copy_text},
    command_row{command::paste, tg_gui_window_paste_text},
    command_row{command::cut, tg_gui_window_cut_text},
    command_row{command::reload_chats, tg_gui_window_reload_list},
    command_row{command::send_photo, tg_gui_window_send_photos},
    command_row{command::clear_photos, tg_gui_window_clear_photos},
    command_row{command::emoji, tg_gui_window_toggle_emoji},
    command_row{command::support, show_support},
    command_row{command::find_in_chat, tg_gui_window_find_in_chat},
    command_row{command::find_in_all, tg_gui_window_find_in_all},
    command_row{command::archive, toggle_archive},
    command_row{command::settings, toggle_settings},
    command_row{command::create_poll, tg_gui_window_create_poll},
    command_row{command::new_topic, tg_gui_window_new_topic},
    command_row{command::log_out, tg_gui_window_log_out},
    command_row{command::devices, tg_gui_window_show_devices},
    command_row{command::contacts, tg_gui_window_contacts},
    command_row{command::profile, tg_gui_window_show_profile},
    command_row{command::next_folder, change_folder<1>},
    command_row{command::previous_folder, change_folder<-1>},
};

}  // namespace

// A command without a row is ignored, so a new menu item does nothing until it has one in
// command_rows.
void tg_gui_window_run_command(tg_gui_chat_window& window, tg_gui_window_command which)
{
    const auto* const row = std::ranges::find(command_rows, which, &command_row::which);
    if (row != command_rows.end())
        row->run(window);
}
