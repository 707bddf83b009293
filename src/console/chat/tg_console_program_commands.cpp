/*
 * Carries out the commands for the program itself: leaving, display and reading settings, updates
 * and translations. The settings are written straight into the chat, its session or the console,
 * and the new state is then said. The update and language commands first ask has_releases whether
 * this system can install anything, then make their requests and report the result through one
 * line for each ending. What they install is used after a restart, so they tell the user to quit
 * and start again.
 */
#include "tg_console_commands.hpp"

#include "tg_catch_up.hpp"
#include "tg_console_parse.hpp"
#include "tg_new_versions.hpp"
#include "tg_release.hpp"

namespace {

// False, and said, where nobody releases this program.
bool has_releases(tg_console_chat& chat)
{
    // Both must hold: that updates are possible and that this system can install them. The callers
    // return without a word of their own, because the line below has been said.
    const bool is_possible = tg_gui_session_update_possible() && tg_gui_session_update_can_install();
    if (!is_possible)
        chat.console.say({2176, "This system has no update to install."});
    return is_possible;
}

void say_reason(tg_console_chat& chat, const tg_update_reason& reason, const tg_wording& without_one)
{
    // The format adds the full stop, so reasons and stand-by texts are passed without one. At most
    // 150 characters of the reason are printed.
    chat.console.say({0, "%.150s."}, tg_console_ui_text(reason.empty() ? tg_str(without_one) : reason.c_str()));
}

}  // namespace

void tg_console_quit(tg_console_chat& chat, std::string_view)
{
    chat.console.say({2331, "Bye."});
    // The farewell is printed before the chat is told to end.
    chat.end(0);
}

// --- the console ---

void tg_console_color(tg_console_chat& chat, std::string_view on_or_off)
{
    const bool is_on = tg_console_switch(on_or_off, tg_console_ui_color_active());
    // The mode is set before the console is laid out again and before the message, so both come
    // after the change.
    tg_console_ui_set_color_mode(is_on ? tg_console_color::on : tg_console_color::off);
    chat.console.resize();
    chat.console.say(is_on ? tg_wording{2184, "Colors on."} : tg_wording{2185, "Colors off."});
}

void tg_console_bell(tg_console_chat& chat, std::string_view on_or_off)
{
    // A reference, so the assignment below changes the chat's own setting. The old state goes
    // along to tg_console_switch with the typed word.
    bool& is_on = chat.notifications.sound_on;
    is_on = tg_console_switch(on_or_off, is_on);
    chat.console.say(is_on ? tg_wording{2186, "Bell on."} : tg_wording{2187, "Bell off."});
}

void tg_console_watch(tg_console_chat& chat, std::string_view seconds)
{
    // The parser wants the whole command line, so the name is put back in front: "30" becomes
    // "/watch 30". No value means the words were wrong, and the old interval stays.
    const std::optional<std::uint32_t> wanted = tg_console_parse_watch_command("/watch " + std::string(seconds));
    if (!wanted) {
        chat.console.say({2281, "Use /watch <seconds <= 3600> or /watch off."});
        return;
    }
    // 0 is a valid value and means off, which is why the empty optional and not 0 marks an error.
    chat.read_every = *wanted;
    if (*wanted == 0)
        chat.console.say({2282, "Auto-read disabled."});
    else
        chat.console.say(*wanted == 1 ? tg_wording{2303, "Auto-read every %lu second."}
                                      : tg_wording{2304, "Auto-read every %lu seconds."},
                         *wanted);
}

void tg_console_resize(tg_console_chat& chat, std::string_view)
{
    // A resize that worked says nothing; just the two cases where nothing happened get a line.
    if (!chat.console.fills_screen())
        chat.console.say({2233, "Full-screen mode is not active."});
    else if (!chat.console.resize())
        chat.console.say({2232, "Window size unchanged."});
}

void tg_console_diff(tg_console_chat& chat, std::string_view on_or_off)
{
    bool& is_on = chat.session.schedule.catches_up;
    is_on = tg_console_switch(on_or_off, is_on);
    chat.console.say(is_on ? tg_wording{2230, "Background catch-up on."}
                           : tg_wording{2231, "Background catch-up off."});
}

void tg_console_difftest(tg_console_chat& chat, std::string_view)
{
    // Prints the update counters before and after one catch-up, so the two lines can be compared,
    // and then shows the news it brought.
    tg_session& session = chat.session;
    // The first call only asks where the account is.
    if (session.updates.pts == 0)
        (void)tg_gui_session_catch_up(session);
    chat.console.say({0, "diff: pts=%lu seq=%lu date=%lu"}, session.updates.pts, session.updates.seq,
                     session.updates.date);
    const tg_outcome outcome = tg_gui_session_catch_up(session);
    chat.console.say({0, "diff: rc=%d queued=%lu new-pts=%lu"}, static_cast<int>(outcome),
                     session.news.unheard.all().size(), session.updates.pts);
    chat.print_news();
}

// --- the program ---

void tg_console_update(tg_console_chat& chat, std::string_view yes)
{
    // Anything but an exact "yes" is turned down before a request is made, so a typing mistake
    // can't start an installation.
    if (!yes.empty() && yes != "yes") {
        chat.console.say({2177, "/update says whether a new version is out; /update yes installs it."});
        return;
    }
    if (!has_releases(chat))
        return;
    chat.console.say({2178, "Looking for a new version..."});
    const tg_update_answer answer = tg_gui_session_update_ask(chat.session);
    const tg_plain_text<32>& version = answer.newer;
    // An empty version alone doesn't mean up to date: if a channel stayed silent, the question
    // wasn't answered, and this has to be tested before "You have the newest version".
    if (version.empty() && !answer.silent_channel.empty()) {
        chat.console.say({2293, "Could not ask @%.32s%s%.60s."}, answer.silent_channel,
                         answer.reason.empty() ? "" : ": ", answer.reason);
    } else if (version.empty()) {
        // Without "yes" the command ends at the news of the version and installs nothing.
        chat.console.say({2294, "You have the newest version, %s."}, tg_version);
    } else if (yes.empty()) {
        chat.console.say({2295,
                          "%s %.15s is out: you have %s. /update yes installs it: it comes from @%.32s, signed by "
                          "its author, and this version is kept as Sorvane.old."},
                         "Sorvane", version, tg_version, answer.channel);
    } else {
        chat.console.say({2296, "Fetching %s %.15s..."}, "Sorvane", version);
        tg_update_reason reason;
        // Installs the version found by the question just asked, not one remembered from an
        // earlier /update.
        if (tg_gui_session_update_install(chat.session, version, reason) == tg_update_result::done)
            chat.console.say({2297, "%s %.15s is installed. Quit with /quit and start Sorvane again to use it."},
                             "Sorvane", version);
        else
            say_reason(chat, reason, {2298, "The update failed"});
    }
}

void tg_console_language(tg_console_chat& chat, std::string_view)
{
    if (!has_releases(chat))
        return;
    chat.console.say({2411, "Fetching the translation..."});
    tg_catalog_name language;
    tg_update_reason reason;
    // Two of the failures have a wording that tells the user what is missing. The rest go to
    // say_reason, which prints the reason given or, if that is empty, the general line.
    switch (tg_gui_session_language_fetch(chat.session, language, reason)) {
        case tg_update_result::done:
            chat.console.say({2412,
                              "The translation into %s is installed. Quit with /quit and start Sorvane again to "
                              "see it."},
                             language);
            break;
        case tg_update_result::no_language:
            chat.console.say({2413, "The Locale preferences ask for English: choose your language there first."});
            break;
        case tg_update_result::not_there:
            chat.console.say({2414, "The update channel has no translation into your language yet."});
            break;
        default:
            say_reason(chat, reason, {2415, "The translation was not installed"});
            break;
    }
}
