/*
 * Changes whether and how a chat is heard, in two places: the mute at Telegram, which holds on
 * every device, and a choice kept in a file on this machine. The choice has a rule, an end for a
 * mute and a sound; changing one reads the whole choice, alters that part and writes it back, so
 * that the rest survives. Muting tries Telegram first and falls back on the local rule, while
 * unmuting deals with both. The outcome is told on the status line.
 */
#include "tg_gui_mute_actions.hpp"

#include <ctime>

#include "tg_chat_list.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_file.hpp"
#include "tg_gui_file_requester.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_gui_ring.hpp"
#include "tg_notify_prefs.hpp"

namespace {

using rule = tg_notify_override::kind;

// What the user chose for one chat on this machine.
tg_notify_override choice_for(const tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    return tg_notify_override_get(window.state.notifications.chat_file, chat.peer.id);
}

void save(tg_gui_chat_window& window, const tg_gui_chat_row& chat, const tg_notify_override& choice)
{
    // The drawer has to be there before the file in it can be written.
    tg_file_make_data_drawer();
    if (!tg_notify_override_set(window.state.notifications.chat_file, chat.peer.id, choice))
        window.say(289, "Could not save this chat's sound choice");
}

// A mute can end by itself, after so many seconds; 0 for one that doesn't.
void set_rule(tg_gui_chat_window& window, const tg_gui_chat_row& chat, rule wanted, std::uint32_t seconds = 0)
{
    tg_notify_override choice = choice_for(window, chat);
    choice.rule = wanted;
    // Stored as a point in time: 3600 seconds from 1000000 end at 1003600. A rule without seconds
    // writes 0, which also clears the end of an earlier mute.
    choice.mute_until = seconds != 0 ? std::time(nullptr) + seconds : 0;
    save(window, chat, choice);
    // Makes the session read its chats again, now that the rule has changed.
    tg_gui_session_reload_chats(window.session);
}

// --- muting ---

void mute_here(tg_gui_chat_window& window, const tg_gui_chat_row& chat, const tg_wording& done,
               std::uint32_t seconds = 0)
{
    // Said before the rule is saved, so that a failure to save replaces this line and is not
    // covered by it.
    window.say(done);
    set_rule(window, chat, rule::mute, seconds);
}

struct mute_span {
    std::uint32_t seconds;  // 0 for no end
    tg_wording done;
};
// By their buttons, of which the first is 1.
constexpr std::array mute_spans{
    mute_span{3600, {148, "Muted for 1 hour, on every device"}},
    mute_span{8 * 3600, {149, "Muted for 8 hours, on every device"}},
    mute_span{0, {150, "Muted on every device"}},
};

void mute_everywhere(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    window.paint();
    const std::int32_t button =
        tg_gui_amiga_easyreq_args(window.window, {tg_str(619, "Mute"), tg_str(620, "Mute this chat on every device?"),
                                                  tg_str(621, "For 1 hour|For 8 hours|Until I unmute|Cancel")});
    // "Cancel" is the rightmost button and gives 0, which must not get as far as the index below.
    if (button == 0) {
        window.say(147, "Not muted");
        return;
    }
    // Button 2, "For 8 hours", picks mute_spans[1] with its 28800 seconds. The order of the table
    // must stay that of the buttons.
    const mute_span& span = mute_spans[static_cast<std::size_t>(button - 1)];
    // In the table 0 means no end, so it must not go out as a length of time and has a request of
    // its own.
    const tg_outcome outcome = span.seconds != 0
                                   ? tg_gui_session_mute_for(window.session, chat.peer, span.seconds)
                                   : tg_gui_session_mute_until(window.session, chat.peer, tg_muted_for_ever);
    // Without an answer nobody knows whether Telegram has muted the chat. The local rule, for the
    // same time, keeps it quiet here in either case.
    if (outcome == tg_outcome::answered)
        window.say(span.done);
    else
        mute_here(window, chat,
                  outcome == tg_outcome::no_answer ? tg_not_confirmed : tg_wording{152, "Muted on this machine only"},
                  span.seconds);
}

}  // namespace

void tg_gui_window_mute(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    // Saved Messages are muted by the local rule alone, whether connected or not.
    if (chat.kind == tg_row_kind::saved_messages)
        mute_here(window, chat, {151, "Muted"});
    else if (!window.session.is_open)
        mute_here(window, chat, {152, "Muted on this machine only"});
    else
        mute_everywhere(window, chat);
}

void tg_gui_window_unmute(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    // Also where it was muted only here: it may have been muted elsewhere since. Saved Messages ring nowhere else.
    const tg_outcome outcome = chat.kind == tg_row_kind::saved_messages
                                   ? tg_outcome::answered
                                   : tg_gui_session_mute_until(window.session, chat.peer, 0);
    // If `menu.chat_muted` is not set, a failed request is not reported, and the local rule below
    // is what there is to lift.
    if (outcome == tg_outcome::answered || !window.state.menu.chat_muted)
        window.say(153, "Unmuted");
    else
        window.say(outcome == tg_outcome::no_answer ? tg_not_confirmed
                                                    : tg_wording{154, "Could not unmute on Telegram"});
    // Without this check, unmuting would also wipe out a rule::ring that the user has set for the
    // chat.
    if (window.state.menu.muted_here)
        set_rule(window, chat, rule::none);
}

void tg_gui_window_ring(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    set_rule(window, chat, rule::ring);
}

void tg_gui_window_stop_ringing(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    set_rule(window, chat, rule::none);
}

void tg_gui_window_choose_sound(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    const std::optional<tg_gui_path> file = tg_gui_window_pick_file(window, {.title = {934, "Notification sound"}});
    // Closing the file requester without a file leaves the earlier sound in place.
    if (!file)
        return;
    tg_notify_override choice = choice_for(window, chat);
    choice.sound = *file;
    save(window, chat, choice);
    tg_gui_notify_sound(*file);
}

void tg_gui_window_default_sound(tg_gui_chat_window& window, const tg_gui_chat_row& chat)
{
    tg_notify_override choice = choice_for(window, chat);
    // Only the sound is emptied. The rule and the end of a mute are written back as they were.
    choice.sound.clear();
    save(window, chat, choice);
}
