/*
 * Carries out the commands that show or change the open chat, the person in it and the user's own
 * account. Where a command fits only some chats, that is checked first; then the session asks
 * Telegram, and the outcome is said on the console. Nothing is kept here between two calls: what a
 * command needs comes from the chat object it is given, and the ring choice goes into a file.
 * Logging out ends the program through that same object.
 */
#include "tg_console_commands.hpp"

#include <algorithm>

#include "tg_charset.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_notify.hpp"
#include "tg_notify_prefs.hpp"
#include "tg_own_account.hpp"
#include "tg_people.hpp"
#include "tg_scan.hpp"
#include "tg_session_life.hpp"

namespace {

// --- chats ---

// False, and said, for Saved Messages.
bool has_marks(tg_console_chat& chat)
{
    // The user is told here why nothing happens, so a caller just stops on false.
    const bool is_saved = chat.open_chat().kind == tg_peer_kind::self;
    if (is_saved)
        chat.console.say({2252, "Saved Messages has no mute and no read mark."});
    return !is_saved;
}

// "30m", "8h", "2d", up to a year; nothing for any other text.
std::optional<std::uint32_t> seconds_in(std::string_view duration)
{
    // Four digits keep the product below within 32 bits: 9999 days are 863,913,600 seconds.
    constexpr std::size_t most_digits = 4;
    constexpr std::uint32_t longest = 31'536'000;
    if (duration.empty() || duration.size() > most_digits + 1)
        return std::nullopt;
    // The last character is the unit and what stands before it the number: 8h gives 8 times 3600,
    // which is 28,800 seconds.
    const std::uint32_t count = tg_console_number(duration.substr(0, duration.size() - 1));
    const auto ends_in = [duration](std::string_view letter) { return tg_ascii_ends_with(duration, letter); };
    // An unknown unit counts as 0, so the product is 0 and is turned down just like a number of 0.
    const std::uint32_t unit = ends_in("m") ? 60 : ends_in("h") ? 3600 : ends_in("d") ? 86400 : 0;
    const std::uint32_t seconds = count * unit;
    // 365d is exactly the longest time and still passes; 366d, or 31,622,400 seconds, doesn't.
    return seconds != 0 && seconds <= longest ? std::optional(seconds) : std::nullopt;
}

void mark(tg_console_chat& chat, bool is_unread, const tg_wording& done)
{
    if (has_marks(chat))
        tg_console_say_end(chat, tg_gui_session_mark_unread(chat.session, chat.open_chat(), is_unread), done);
}

// --- people ---

// False, and said, for Saved Messages, groups and channels.
bool is_person(tg_console_chat& chat, const tg_wording& only_people)
{
    const bool is_one = chat.open_chat().kind == tg_peer_kind::user;
    if (!is_one)
        chat.console.say(only_people);
    return is_one;
}

// Shared by adding and removing, so that both refuse a group in the same words.
constexpr tg_wording only_contacts{2400, "Only a person can be in your contacts."};

void block(tg_console_chat& chat, bool is_blocked, const tg_wording& done)
{
    if (is_person(chat, {2350, "Only the private chat with a person can be blocked."}))
        tg_console_say_end(chat, tg_gui_session_block_user(chat.session, chat.open_chat(), is_blocked), done);
}

struct names {
    std::string first;
    std::string last;
};

// At the first blank.
names split(std::string_view name)
{
    // tg_take_word cuts the first word off name, so what is left there becomes the last name: "One
    // Two Three" gives "One" and "Two Three". A single word leaves the last name empty.
    const std::string_view first = tg_take_word(name);
    tg_skip_blanks(name);
    return {std::string(first), std::string(name)};
}

std::string without_line_ends(std::string text)
{
    // Each such character becomes one blank, so the words around it stay apart and split still
    // finds the border.
    std::ranges::replace_if(text, tg_is_tab_or_line_end, ' ');
    return text;
}

// --- the account ---

void change_profile(tg_console_chat& chat, const tg_profile_change& change)
{
    const tg_outcome outcome = tg_gui_session_set_profile(chat.session, change);
    // The refusal is read after the request, so that it can tell of this one.
    tg_console_say_end(chat, outcome, {2393, "Profile changed."},
                       chat.session.refusal() == "ABOUT_TOO_LONG"
                           ? tg_wording{2395, "The bio is too long: 70 letters at most."}
                           : tg_not_taken);
}

void show_profile(tg_console_chat& chat)
{
    tg_user_profile profile;
    // Without an answer nothing of the profile is printed, not even the headings.
    if (tg_gui_session_profile(chat.session, profile) != tg_outcome::answered) {
        chat.console.say(tg_not_taken);
        return;
    }
    tg_console_page page;
    page.say({2391, "Name: "});
    page.received(profile.user.first_name);
    // The blank goes with the last name, so without one the line doesn't end in a blank.
    if (!profile.user.last_name.empty()) {
        page.put(" ");
        page.received(profile.user.last_name);
    }
    page.end_line();
    page.say({2392, "Bio: "});
    page.received(profile.about);
    page.end_line();
    chat.console.print(page);
}

}  // namespace

void tg_console_mute(tg_console_chat& chat, std::string_view duration)
{
    if (!has_marks(chat))
        return;
    const tg_peer open = chat.open_chat();
    if (duration.empty()) {
        tg_console_say_end(chat, tg_gui_session_mute_until(chat.session, open, tg_muted_for_ever),
                           {2255, "Muted on Telegram, until /unmute."});
    } else if (const std::optional<std::uint32_t> seconds = seconds_in(duration)) {
        // This call takes a length of time, while mute_until takes the moment at which the mute
        // ends.
        tg_console_say_end(chat, tg_gui_session_mute_for(chat.session, open, *seconds),
                           {2256, "Muted on Telegram for that long."});
    } else {
        chat.console.say({2253, "Use /mute, or /mute with a time: 30m, 1h, 8h, 2d. /unmute takes it back."});
    }
}

void tg_console_unmute(tg_console_chat& chat, std::string_view)
{
    // An end of 0 takes the mute away, through the same call that mutes for ever.
    if (has_marks(chat))
        tg_console_say_end(chat, tg_gui_session_mute_until(chat.session, chat.open_chat(), 0),
                           {2257, "Not muted any more."});
}

void tg_console_markread(tg_console_chat& chat, std::string_view)
{
    mark(chat, false, {2258, "Marked as read."});
}

void tg_console_markunread(tg_console_chat& chat, std::string_view)
{
    mark(chat, true, {2254, "Marked as unread."});
}

void tg_console_ring(tg_console_chat& chat, std::string_view on_or_off)
{
    using choice = tg_notify_override::kind;
    const tg_peer open = chat.open_chat();
    const char* const file = chat.notifications.chat_file;
    // Any other word is turned down before a choice is read or saved.
    if (!on_or_off.empty() && on_or_off != "on" && on_or_off != "off") {
        chat.console.say({2127, "Use /ring to see what this chat does, /ring on or /ring off to change it."});
        return;
    }
    if (open.kind == tg_peer_kind::self) {
        chat.console.say({2121, "Saved Messages never ring."});
        return;
    }
    // People ring and groups don't, unless the user wants it otherwise.
    const bool is_person = open.kind == tg_peer_kind::user;
    // The stored choice is read first: without an argument it is what gets reported, and with one
    // only its rule changes.
    tg_notify_override chosen = tg_notify_override_get(file, open.id);
    // What is usual for the chat is stored as none: on for a person, off for a group. Only mute
    // for a person and ring for a group are exceptions.
    if (!on_or_off.empty()) {
        if (on_or_off == "on")
            chosen.rule = is_person ? choice::none : choice::ring;
        else
            chosen.rule = is_person ? choice::mute : choice::none;
        if (!tg_notify_override_set(file, open.id, chosen)) {
            chat.console.say({2128, "Could not save this chat's ring choice."});
            return;
        }
    }
    const tg_notify_settings settings =
        tg_mtproto_peer_notify_get(chat.session.notify_settings, open).value_or(tg_notify_settings());
    // The order decides which reason is told: first the choice for this chat, then the mute at
    // Telegram, then /bell. A group with the rule none is quiet already here, whatever Telegram's
    // settings say. A mute at Telegram counts only while its end lies after the server's time.
    if (chosen.rule == choice::mute || (!is_person && chosen.rule != choice::ring))
        chat.console.say({2122, "This chat stays quiet; /ring on lets it ring."});
    else if (settings.silent || std::int64_t{settings.mute_until} > chat.session.server_time())
        chat.console.say({2123, "This chat stays quiet: it is muted in Telegram, here or on another device."});
    else if (chat.notifications.sound_on)
        chat.console.say({2125, "This chat rings when a message arrives while another chat is open."});
    else
        chat.console.say({2124, "This chat rings, but /bell is off for every chat."});
}

void tg_console_block(tg_console_chat& chat, std::string_view)
{
    block(chat, true, {2348, "Blocked on Telegram: they can no longer write to you. /unblock takes it back."});
}

void tg_console_unblock(tg_console_chat& chat, std::string_view)
{
    block(chat, false, {2349, "Not blocked any more."});
}

void tg_console_addcontact(tg_console_chat& chat, std::string_view name)
{
    if (!is_person(chat, only_contacts))
        return;
    // Without a typed name the chat's own label is taken. Tabs and line ends in it become blanks
    // before it is split.
    const names wanted =
        split(without_line_ends(name.empty() ? std::string(chat.session.open.label.view()) : tg_console_utf8(name)));
    tg_contact_change change;
    change.names.first = wanted.first;
    change.names.last = wanted.last;
    // Without a name he would be taken out.
    const tg_outcome outcome = change.names.first.empty()
                                   ? tg_outcome::refused
                                   : tg_gui_session_contact_set(chat.session, chat.open_chat(), change);
    // An empty first name isn't sent at all, but is reported in the same way as a refusal by
    // Telegram.
    tg_console_say_end(chat, outcome, {2398, "Now in your contacts."});
}

void tg_console_delcontact(tg_console_chat& chat, std::string_view)
{
    // A change without names is the request to take the person out, the very case that adding a
    // contact has to avoid.
    if (is_person(chat, only_contacts))
        tg_console_say_end(chat, tg_gui_session_contact_set(chat.session, chat.open_chat(), {}),
                           {2399, "No longer in your contacts."});
}

void tg_console_profile(tg_console_chat& chat, std::string_view wish)
{
    std::string_view text = wish;
    // The word is cut from a copy, so wish stays whole and still tells an empty command from a
    // wrong one.
    const std::string_view word = tg_take_word(text);
    tg_skip_blanks(text);
    const std::string typed = tg_console_utf8(text);
    if (wish.empty()) {
        show_profile(chat);
    } else if (word == "name" && !typed.empty()) {
        // With a single word the last name goes out empty.
        const names wanted = split(typed);
        change_profile(chat, {.first_name = wanted.first, .last_name = wanted.last});
    } else if (word == "bio") {
        // Unlike the name, an empty text is let through: /profile bio alone sends an empty bio.
        change_profile(chat, {.about = typed});
    } else {
        chat.console.say({2394, "Use /profile, /profile name First Last or /profile bio text."});
    }
}

void tg_console_devices(tg_console_chat& chat, std::string_view wish)
{
    tg_session& session = chat.session;
    // Only these exact words end the sessions. Anything else, such as "end" alone, gets the
    // explanation and ends nothing.
    if (wish == "end yes") {
        tg_console_say_end(chat, tg_gui_session_devices_end_others(session), {2364, "The other sessions are ended."});
        return;
    }
    if (!wish.empty()) {
        chat.console.say({2363, "Use /devices end yes: every other device is logged out of Telegram."});
        return;
    }
    tg_utf8_text<2400> list;
    if (!tg_gui_session_devices(session, list, tg_device_lines::one_each)) {
        chat.console.say(tg_not_taken);
        return;
    }
    tg_console_page page;
    page.say({2362, "This account is open here:\n"});
    // tg_take_line cuts one line after the other off this view. Both views point into list, which
    // has to outlive the loop.
    std::string_view rest = list;
    for (std::string_view line; tg_take_line(rest, line);) {
        page.received(line);
        page.end_line();
    }
    chat.console.print(page);
}

void tg_console_logout(tg_console_chat& chat, std::string_view wish)
{
    // Telegram is asked first. If that fails the program goes on, and the user can still choose
    // the other way.
    if (wish == "yes") {
        chat.console.say({2179, "Logging out..."});
        if (!tg_gui_session_log_out(chat.session)) {
            chat.console.say({2180,
                              "Telegram could not be reached: nothing was removed. /logout here removes the files "
                              "on this computer anyway; the session then stays in Telegram's list of devices "
                              "until you end it from another device."});
            return;
        }
        chat.console.say({2182, "Logged out. The next start shows the login."});
        chat.end(0);
    } else if (wish == "here") {
        // No result is looked at here: the program ends in any case.
        tg_gui_session_log_out_local(chat.session);
        chat.console.say({2183, "The files are removed from this computer. The next start shows the login."});
        chat.end(0);
    } else {
        chat.console.say({2181,
                          "/logout yes logs out of Telegram on this computer: it ends this session at Telegram, "
                          "removes telegram-auth.bin and what is kept here of the account (the chat list, hidden "
                          "chats; downloads stay) and quits. The next start shows the login."});
    }
}
