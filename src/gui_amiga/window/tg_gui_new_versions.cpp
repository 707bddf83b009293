/*
 * Looks for a newer version of the program beside the user, offers and installs it, and fetches a
 * translation on request. A look that finds news sets offers_update in the window's options; a
 * later call to the offering step takes that flag, asks unless installing by itself is switched
 * on, and ends the window when the user wants to quit. The lines of the settings page work on the
 * same options and on window.versions. Fetching, installing and storing are left to the session.
 */
#include "tg_gui_new_versions.hpp"

#include "tg_gui_requesters.hpp"
#include "tg_log.hpp"
#include "tg_new_versions.hpp"
#include "tg_platform.hpp"
#include "tg_release.hpp"
#include "tg_transfers.hpp"

namespace {

constexpr std::int64_t second = 1000;

std::int32_t ask(tg_gui_chat_window& window, const tg_wording& title, const char* text, const tg_wording& buttons)
{
    window.let_go();
    return tg_gui_amiga_easyreq_cancel_args(window.window, {tg_str(title), text, tg_str(buttons)});
}

// The pause before the next look, in milliseconds: 10 minutes after a failure, 20 seconds while a
// look goes on, and an hour after anything else, news included.
std::int64_t pause_after(tg_update_look look)
{
    constexpr std::int64_t minute = 60 * second;
    return look == tg_update_look::failed ? 10 * minute : look == tg_update_look::goes_on ? 20 * second : 60 * minute;
}

}  // namespace

void tg_gui_window_look_for_updates(tg_gui_chat_window& window)
{
    constexpr std::int64_t settling = 60 * second;
    tg_gui_options& options = window.state.options;
    auto& versions = window.versions;
    const std::int64_t now = tg_platform_milliseconds();
    // With the window opened at 1,000,000 ms, the first look comes at 1,060,000 at the earliest.
    // If it fails right then, next_look becomes 1,660,000.
    const bool is_due = now - versions.opened >= settling && now >= versions.next_look;
    // Leaving here doesn't move next_look, so that a look put off by a transfer or by typing is
    // made up for at the first call that finds neither.
    if (!options.updates_possible || !is_due || window.state.keys == tg_gui_keys::composer ||
        tg_gui_session_transfer_busy(window.session))
        return;
    options.check_updates = tg_gui_session_update_enabled();
    tg_update_line line;
    const tg_update_look look = tg_gui_session_update_look(window.session, line);
    // Counted from before the look, and set for news too, so that the look after an offer is an
    // hour away.
    versions.next_look = now + pause_after(look);
    if (look != tg_update_look::news)
        return;
    window.say_text(line);
    options.offers_update = true;
}

void tg_gui_window_offer_found_update(tg_gui_chat_window& window)
{
    tg_gui_options& options = window.state.options;
    // Nothing can be installed while a file is on its way.
    if (!options.offers_update || !window.shows_chats() || window.state.keys != tg_gui_keys::nobody ||
        tg_gui_session_transfer_busy(window.session))
        return;
    // Taken back before the question, so that one find leads to one offer. After Later, the next
    // offer waits for another look that reports news.
    options.offers_update = false;
    options.install_updates = tg_gui_session_update_auto();
    if (tg_gui_window_update_offer(window, !options.install_updates))
        window.end = tg_gui_window_end::quit;
    window.state.unpainted.all = true;
}

bool tg_gui_window_update_offer(tg_gui_chat_window& window, bool asks)
{
    constexpr tg_wording title{50, "Update"};
    // The three %s take the new version, the running one and the channel, in this order, which a
    // translation has to keep.
    constexpr const char* question =
        "Sorvane %s is out: you have %s.\n\n"
        "Update now? Sorvane fetches it from the channel\n"
        "@%s, checks that its author signed it and\n"
        "keeps this version as Sorvane.old.";
    const tg_plain_text<32> version = tg_gui_session_update_newer();
    // Leaves without a word when there is nothing newer, when it can't be installed or when the
    // chats aren't shown.
    if (version.empty() || !tg_gui_session_update_can_install() || !window.shows_chats())
        return false;
    if (!asks)
        tg_gui_log("update: installing by itself (switched on)");
    else if (ask(window, title,
                 tg_gui_window_format3(tg_str(51, question), question, version, tg_version, tg_update_main_channel())
                     .c_str(),
                 {52, "Update|Later"}) != 1)
        return false;

    window.announce({53, "Fetching Sorvane %s..."}, version);
    tg_update_reason reason;
    if (tg_gui_session_update_install(window.session, version, reason) != tg_update_result::done) {
        window.say_text(reason.empty() ? tg_str(57, "The update failed") : reason.view());
        return false;
    }
    tg_plain_text<256> text;
    tg_format(text,
              tg_str(54,
                     "Sorvane %s is installed.\n\n"
                     "Quit now and start Sorvane again to use it.\n"
                     "The old version is kept as Sorvane.old."),
              version);
    // Asked even when the installing itself wasn't, since the running program stays the old one
    // until it is started again.
    const bool wants_to_quit = ask(window, title, text.c_str(), {55, "Quit|Later"}) == 1;
    window.say_with({56, "Sorvane %s installed: start it again"}, version);
    return wants_to_quit;
}

// --- lines of the settings page ---

namespace {

constexpr tg_wording not_saved{2822, "Could not save the update setting"};

}  // namespace

void tg_gui_window_flip_update_checks(tg_gui_chat_window& window, std::int32_t)
{
    bool& wanted = window.state.options.check_updates;
    wanted = !wanted;
    // The reference is to the option itself, so it stays flipped when saving fails; the next look
    // reads the session's own value again.
    const bool is_saved = tg_gui_session_update_set_enabled(wanted);
    window.state.options.install_updates = tg_gui_session_update_auto();
    // Makes a look due at the next call, once the window has been open for a minute.
    window.versions.next_look = 0;
    window.say(!is_saved ? not_saved
               : wanted  ? tg_wording{218, "Updates: a look once a day"}
                         : tg_wording{219, "Updates: not looked for"});
}

void tg_gui_window_flip_installing(tg_gui_chat_window& window, std::int32_t)
{
    bool& wanted = window.state.options.install_updates;
    wanted = !wanted;
    const bool is_saved = tg_gui_session_update_set_auto(wanted);
    window.say(!is_saved ? not_saved
               : wanted  ? tg_wording{564, "Updates install by themselves, if signed"}
                         : tg_wording{565, "Updates are offered before they install"});
}

namespace {

constexpr tg_wording language_title{2403, "Language"};
constexpr tg_wording ok{600, "OK"};

void explain_language(tg_gui_chat_window& window)
{
    ask(window, language_title,
        tg_str(2404,
               "Sorvane speaks the language chosen in the Locale\n"
               "preferences, and they ask for English now.\n\n"
               "Choose your language there, then come back here\n"
               "to fetch its translation."),
        ok);
}

bool wants_translation(tg_gui_chat_window& window)
{
    tg_plain_text<50> from("@");
    from.append(tg_update_main_channel());
    tg_plain_text<512> text;
    tg_format(text,
              tg_str(2405,
                     "Fetch the translation into the language of the\n"
                     "Locale preferences from %s?\n\n"
                     "It goes in Catalogs/ next to Sorvane and shows\n"
                     "from the next start."),
              from);
    return ask(window, language_title, text.c_str(), {627, "Install|Cancel"}) == 1;
}

void say_installed(tg_gui_chat_window& window, const tg_catalog_name& language)
{
    // The other outcomes say something in the window, this one only in a requester, so it ends the
    // announcement itself.
    window.end_announcement();
    tg_plain_text<512> text;
    tg_format(text, tg_str(2407, "The translation into %s is installed.\n\nQuit and start Sorvane again to see it."),
              language);
    ask(window, language_title, text.c_str(), ok);
}

}  // namespace

void tg_gui_window_fetch_language(tg_gui_chat_window& window, std::int32_t)
{
    // Without a language to ask for, the user learns where to choose one, and nothing is fetched.
    if (tg_locale_wanted(0).empty()) {
        explain_language(window);
        return;
    }
    if (!wants_translation(window))
        return;
    window.announce({2406, "Fetching the translation..."});
    tg_catalog_name language;
    tg_update_reason reason;
    switch (tg_gui_session_language_fetch(window.session, language, reason)) {
        case tg_update_result::done:
            say_installed(window, language);
            break;
        case tg_update_result::no_language:
            window.say_ready();
            explain_language(window);
            break;
        case tg_update_result::not_there:
            window.say(2408, "No translation into your language yet");
            break;
        case tg_update_result::refused:
            window.say_refusal(tg_gui_refused, reason);
            break;
        default:
            window.say_text(reason.empty() ? tg_str(2409, "The translation was not installed") : reason.view());
    }
}
