/*
 * Runs three account dialogs for the chat window: the devices that are logged in, the user's
 * profile, and logging out. Each path first checks that there is a session or login to work with,
 * announces what it reads or does, asks the session, and then tells the result in the window or in
 * a requester. The button of a requester leads to a helper that sends the change and reports for
 * itself. Only logging out sets window.end, which makes the program quit.
 */
#include "tg_gui_account_actions.hpp"

#include "tg_display.hpp"
#include "tg_gui_box_dialog.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_text.hpp"
#include "tg_gui_typing.hpp"
#include "tg_mtproto_saved_query.hpp"
#include "tg_own_account.hpp"
#include "tg_session_life.hpp"

namespace {

// Without the chats on show and an open session the callers return silently, before anything is
// announced.
bool may_ask(const tg_gui_chat_window& window)
{
    return window.shows_chats() && window.session.is_open;
}

// The caller picks the room for the converted text, such as 96 for a name and 256 for the bio.
template <std::size_t room>
tg_display_text<room> shown(std::string_view utf8)
{
    tg_display_text<room> text;
    tg_gui_driver_text_from_utf8(text, utf8);
    return text;
}

// --- devices ---

void end_other_devices(tg_gui_chat_window& window)
{
    const char* const question = tg_str(960,
                                        "End every other session?\n\n"
                                        "The other devices are logged out of Telegram\n"
                                        "and have to log in again. This one stays.");
    // EasyRequest numbers its buttons from the left, beginning with 1, and the rightmost one gives
    // 0. "End them|Cancel" gives 1 or 0, so everything but 1 leaves the other devices alone.
    if (tg_gui_amiga_easyreq_args(window.window, {tg_str(658, "Devices"), question, tg_str(660, "End them|Cancel")}) !=
        1)
        return;
    // The outcome goes straight to say_end, which chooses among the three texts; the caller gets
    // nothing back.
    window.say_end(tg_gui_session_devices_end_others(window.session),
                   {{533, "The other sessions are ended"}, {534, "Could not end them (network?)"}, tg_gui_refused});
}

// --- the profile ---

constexpr tg_wording profile_title{665, "My profile"};
constexpr tg_wording change_button{972, "Change"};

// Shared by the name and the bio dialogs. Of the refusals only ABOUT_TOO_LONG has a text of its
// own; any other one is told with tg_gui_no_link, just as a lost connection is.
void change_profile(tg_gui_chat_window& window, const tg_profile_change& change)
{
    if (tg_gui_session_set_profile(window.session, change) == tg_outcome::answered)
        window.say(554, "Profile changed");
    else if (window.session.refusal() == "ABOUT_TOO_LONG")
        window.say(555, "The bio is too long: 70 letters at most");
    else
        window.say(tg_gui_no_link);
}

// Asks for both names first and sends them in one request, so a cancel in the second dialog also
// drops what was changed in the first.
void change_name(tg_gui_chat_window& window, const tg_user_record& user)
{
    constexpr tg_wording prompt{967, "Your name, as others see it"};
    constexpr std::size_t longest = 63;
    // The dialogs edit these copies in place; the record that was read from Telegram stays as it
    // is.
    std::string first_name(user.first_name);
    std::string last_name(user.last_name);
    const tg_gui_edited first = tg_gui_window_edit_dialog(window, profile_title, prompt, {969, "First name"},
                                                          change_button, longest, first_name);
    // An account needs a first name, so an emptied one ends here like a cancel, without a message.
    // The last name has no such test and may be cleared.
    if (first == tg_gui_edited::cancelled || first_name.empty())
        return;
    const tg_gui_edited last =
        tg_gui_window_edit_dialog(window, profile_title, prompt, {970, "Last name"}, change_button, longest, last_name);
    if (last == tg_gui_edited::cancelled)
        return;
    // Only an edited field is set. When "Ann" becomes "Anna" and the last name is left as it was,
    // first_name is set and last_name has no value. A cleared last name is set too, to an empty
    // text, which is not the same as no value.
    tg_profile_change change;
    if (first == tg_gui_edited::changed)
        change.first_name = first_name;
    if (last == tg_gui_edited::changed)
        change.last_name = last_name;
    // With both names left as they were, no request is sent.
    if (change.first_name || change.last_name)
        change_profile(window, change);
}

void change_about(tg_gui_chat_window& window, std::string_view known)
{
    // Twice the 70 letters that the prompt names, so the dialog can let through a bio that
    // Telegram turns down. change_profile has the text for that refusal.
    constexpr std::size_t longest = 140;
    std::string about(known);
    if (tg_gui_window_edit_dialog(window, profile_title, {968, "A few words about you, 70 letters at most"},
                                  {971, "Bio"}, change_button, longest, about) == tg_gui_edited::changed)
        change_profile(window, {.about = about});
}

}  // namespace

void tg_gui_window_show_devices(tg_gui_chat_window& window)
{
    if (!may_ask(window))
        return;
    window.announce({532, "Reading the devices..."});
    tg_utf8_text<2400> list;
    // No value means that the request failed. Otherwise this is the number of open sessions, this
    // one included, and it stays right when the text in list is cut below.
    const std::optional<std::uint32_t> count = tg_gui_session_devices(window.session, list, tg_device_lines::two_each);
    if (!count) {
        window.say(tg_gui_no_link);
        return;
    }
    // The requester waits for the user, so the announcement is ended before it opens.
    window.end_announcement();
    // Cut to the number of lines that suits the screen the window is on. A text that was cut ends
    // in "...", and the test below relies on this to choose the heading with the number of
    // devices.
    const auto devices = tg_gui_requester_text(shown<2400>(list), tg_gui_requester_lines(*window.window->WScreen));
    tg_plain_text<2800> text(tg_str(959, "This account is open here:\n\n"));
    // Whoever looks for an intruder has to know that there are more.
    if (tg_mtproto_trim_line(devices).ends_with("..."))
        tg_format(text, tg_str(2761, "This account is open on %d devices:\n\n"), *count);
    text.append(devices);
    // A count of 1 is this device alone: there is nothing to end, and the requester has just an
    // OK.
    const char* const buttons = *count > 1 ? tg_str(659, "End the others|Close") : tg_str(600, "OK");
    const std::int32_t button =
        tg_gui_amiga_easyreq_cancel_args(window.window, {tg_str(658, "Devices"), text.c_str(), buttons});
    // The count is tested again, so that the number of a lone OK button can't start the ending of
    // sessions.
    if (*count > 1 && button == 1)
        end_other_devices(window);
}

void tg_gui_window_show_profile(tg_gui_chat_window& window)
{
    // A bio can hold many line breaks; this keeps the requester from growing with them. The names
    // get one line each.
    constexpr std::int32_t most_lines = 4;
    if (!may_ask(window))
        return;
    window.announce({553, "Reading your profile..."});
    tg_user_profile profile;
    if (tg_gui_session_profile(window.session, profile) != tg_outcome::answered) {
        window.say(tg_gui_no_link);
        return;
    }
    window.end_announcement();
    tg_plain_text<640> text;
    tg_format(text, tg_str(966, "Name: %s %s\nBio: %s"), tg_gui_requester_text(shown<96>(profile.user.first_name), 1),
              tg_gui_requester_text(shown<96>(profile.user.last_name), 1),
              tg_gui_requester_text(shown<256>(profile.about), most_lines));
    const std::int32_t button = tg_gui_amiga_easyreq_cancel_args(
        window.window, {tg_str(profile_title), text.c_str(), tg_str(666, "Name...|Bio...|Close")});
    // The dialogs start from the profile as it was read, not from the shortened text in the
    // requester. Otherwise saving a long bio would cut it.
    if (button == 1)
        change_name(window, profile.user);
    else if (button == 2)
        change_about(window, profile.about);
}

void tg_gui_window_log_out(tg_gui_chat_window& window)
{
    // Set before the first return, so the window is painted anew however this ends.
    window.state.unpainted.all = true;
    // A demonstration has no login either.
    if (!window.shows_chats() || *window.session.files.auth == '\0') {
        window.say(45, "Not logged in yet");
        return;
    }
    // There is nothing to log out of any more. The window tells so once more, and leads on.
    if (!tg_mtproto_keeps_login()) {
        window.login.has_told_closed = false;
        return;
    }
    const char* const title = tg_str(40, "Log out");
    const char* const question = tg_str(41,
                                        "Log out of Telegram on this computer?\n\n"
                                        "Sorvane ends this session at Telegram and removes what\n"
                                        "it keeps of the account here: telegram-auth.bin, the chat\n"
                                        "list, hidden chats, avatars and cached photos. Downloads\n"
                                        "and settings stay.\n\n"
                                        "Then it quits, and the next start shows the login.");
    if (tg_gui_amiga_easyreq_args(window.window, {title, question, tg_str(42, "Log out|Cancel")}) != 1)
        return;
    window.announce({46, "Logging out..."});
    // True ends it here: nothing more is asked and the window quits. After a failure the login is
    // still there, and the user decides whether to remove only the local part.
    if (tg_gui_session_log_out(window.session)) {
        window.end = tg_gui_window_end::quit;
        return;
    }
    const char* const only_here = tg_str(43,
                                         "Telegram could not be reached, so the session could\n"
                                         "not be ended there.\n\n"
                                         "Remove what Sorvane keeps of the account on this\n"
                                         "computer anyway? The session stays in Telegram's list\n"
                                         "of devices (Settings > Devices on your phone) until\n"
                                         "you end it there.");
    // Cancel leaves the program running with its login, so logging out can be tried again later.
    if (tg_gui_amiga_easyreq_args(window.window, {title, only_here, tg_str(44, "Remove here|Cancel")}) != 1) {
        window.say(47, "Log out failed: Telegram not reached");
        return;
    }
    // This step does without Telegram, where the session stays listed until the user ends it from
    // another device.
    tg_gui_session_log_out_local(window.session);
    window.end = tg_gui_window_end::quit;
}
