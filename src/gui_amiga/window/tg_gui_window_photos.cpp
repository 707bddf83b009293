/*
 * Fetches and decodes photos in short turns between the user's events, and sees to the files of
 * the photo cache. A turn is due at a tick, or when the last one was cut short and left
 * owes_photos set. It fetches, prepares previews and decodes, and sets has_news if something new
 * can be shown. Clearing the cache starts with a question and ends in a later call of
 * tg_gui_window_keep_photo_files, which reports the result; until then no photos are fetched or
 * decoded.
 */
#include "tg_gui_window_photos.hpp"

// Photos beside the user: a little at each tick, but first comes what he does.
#include "tg_guard.hpp"
#include "tg_gui_requesters.hpp"
#include "tg_log.hpp"
#include "tg_photos.hpp"
#include "tg_platform.hpp"
#include "tg_session_life.hpp"
#include "tg_transfers.hpp"

namespace {

// Nobody wants to wait for a photo while he types, nor for a link that isn't there.
bool may_fetch(const tg_gui_chat_window& window)
{
    constexpr std::int64_t pause = 2000;
    const bool is_typing =
        window.state.keys == tg_gui_keys::composer && tg_platform_milliseconds() - window.last.key <= pause;
    // One failure of the link is enough to wait, and so is a transfer that is already running.
    return window.session.is_open && !is_typing && tg_gui_session_link_failures(window.session) == 0 &&
           !tg_gui_session_transfer_busy(window.session);
}

// Until a photo has come, or for a moment. A key ends the request that it meets.
bool fetch(tg_gui_chat_window& window)
{
    constexpr std::int64_t moment = 120;
    if (!may_fetch(window))
        return false;
    // Marks the window as polling and puts the old value back on every way out.
    const tg_restore_at_scope_end polling(window.polls, true);
    const std::int64_t start = tg_platform_milliseconds();
    // The time is looked at between steps, so a step that takes long can go beyond the 120 ms.
    while (tg_gui_session_photo_pending(window.session) && !window.has_messages() &&
           tg_platform_milliseconds() - start < moment)
        if (tg_gui_session_photo_step(window.session))
            return true;
    return false;
}

void work_on_photos(tg_gui_chat_window& window)
{
    // The results go into variables first, so that each kind of work gets its turn: joined
    // directly with ||, a fetched photo would keep the others from running.
    const bool has_come = fetch(window);
    const bool has_preview = window.photos.prepare();
    const bool is_finer = window.photos.decode([&window] { return window.has_messages(); });
    if (has_come || has_preview || is_finer)
        window.has_news = true;
}

// Tells the log why photos wait, once for each reason.
void log_stall(const tg_gui_chat_window& window)
{
    static std::string_view last;
    // The first reason that applies is logged. An empty one is remembered too, so the same reason
    // is told again after a time without any.
    const std::string_view reason = window.pass.input                              ? "interactive events"
                                    : window.backend.resizing                      ? "resize"
                                    : tg_gui_session_transfer_busy(window.session) ? "manual transfer"
                                    : window.has_messages()                        ? "queued window event"
                                                                                   : "";
    if (reason != std::exchange(last, reason) && !reason.empty())
        tg_gui_log("photo: queue stalled (%s)", reason);
}

void say_cleared(tg_gui_chat_window& window, const tg_gui_photo_disk_cache::cleared& cleared)
{
    constexpr std::uint64_t megabyte = 1048576;
    // Megabytes in tenths, rounded to the nearest: 1835008 bytes are 1.75 MB, which gives 18 and
    // is shown as 1.8.
    const std::uint64_t tenths = (cleared.bytes * 10 + megabyte / 2) / megabyte;
    if (cleared.is_incomplete)
        window.say(328, "Photo cache clear incomplete: directory scan failed");
    else if (cleared.busy > 0)
        window.say_with({366, "Photo cache clear incomplete: %d files busy"}, cleared.busy);
    else
        window.say_with({365, "Photo cache cleared: %lu files, %lu.%lu MB"}, cleared.files, tenths / 10, tenths % 10);
}

}  // namespace

void tg_gui_window_keep_photo_files(tg_gui_chat_window& window)
{
    // Gives a result once a clearing has ended, and nothing in other passes. The callback tells
    // which photos are on the screen.
    const auto cleared =
        window.photo_files.step([&window](std::uint64_t photo_id) { return window.photos.is_shown(photo_id); });
    if (!cleared)
        return;
    say_cleared(window, *cleared);
    // The counterpart of the prepare call in tg_gui_window_clear_photos.
    tg_gui_session_photo_cache_clear_finish(window.session);
}

void tg_gui_window_show_photos(tg_gui_chat_window& window)
{
    // Taken even if the next test returns; the debt is dropped then, and the next tick makes the
    // work due again.
    const bool is_due = std::exchange(window.owes_photos, false) || window.pass.tick;
    if (!window.shows_chats() || window.photo_files.is_scanning() || window.photo_files.is_clearing())
        return;
    if (!is_due)
        return;
    if (tg_gui_log_is_enabled() && tg_gui_window_awaits_photos(window))
        log_stall(window);
    if (!window.pass.input)
        work_on_photos(window);
    // Once the window has done what he wants, it goes on.
    window.owes_photos = (window.pass.input || window.has_messages()) && tg_gui_window_awaits_photos(window);
}

bool tg_gui_window_awaits_photos(const tg_gui_chat_window& window)
{
    // Photos can wait in two places: in the session to be fetched, or in the window to be decoded.
    return tg_gui_session_photo_pending(window.session) || window.photos.is_pending();
}

void tg_gui_window_clear_photos(tg_gui_chat_window& window)
{
    // A requester numbers its buttons from 1 at the left, but the rightmost gives 0. A translation
    // of "Yes|No" has to keep this order.
    constexpr std::int32_t yes = 1;
    const EasyStruct question{tg_str(616, "Clear photo cache"),
                              tg_str(617, "Delete downloaded photos?\n\nAvatars are not affected."),
                              tg_str(618, "Yes|No")};
    if (tg_gui_amiga_easyreq_args(window.window, question) != yes || window.photo_files.is_clearing())
        return;
    // The session is prepared and the decoding stopped before the files begin to go, so that
    // neither still works with them.
    tg_gui_session_photo_cache_clear_prepare(window.session);
    window.photos.stop();
    window.photo_files.clear();
    window.say(100, "Clearing photo cache...");
}
