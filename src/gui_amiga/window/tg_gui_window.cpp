/*
 * Runs one window after another over the same state, session, photo cache and transfer notes,
 * until one ends for good.
 */
#include "tg_gui_window.hpp"

#include "tg_album.hpp"
#include "tg_guard.hpp"
#include "tg_gui_kept_settings.hpp"
#include "tg_gui_parked.hpp"
#include "tg_gui_rexx.hpp"
#include "tg_gui_sending_files.hpp"
#include "tg_gui_window_lifetime.hpp"
#include "tg_photos.hpp"
#include "tg_platform.hpp"

bool tg_gui_run_window(tg_gui_state& state, tg_session& session)
{
    tg_platform_break_own();
    tg_gui_load_settings(state, session);
    if (state.options.arexx_port)
        tg_gui_rexx_open();
    const tg_at_scope_end close_port(tg_gui_rexx_close);
    tg_gui_photo_disk_cache photo_files(state.options.photo_cache_mb);
    const tg_at_scope_end fetch_again([&session] { tg_gui_session_photo_cache_clear_finish(session); });
    tg_gui_transfer_notes transfer;
    // Declared last, so it runs first on the way out, while the notes, photo cache and port still
    // exist.
    const tg_at_scope_end end_transfer([&] {
        tg_gui_session_transfer_end(session);
        tg_gui_session_batch_end(session);
        tg_gui_program program(state, session, transfer);
        tg_gui_give_back_caption(program);
    });
    while (true) {
        const tg_gui_window_end end = tg_gui_run_window_once(state, session, photo_files, transfer);
        // A failed window waits as an icon too. Only if that wait returns false does the failure
        // reach the caller, as false.
        const bool is_parked = end == tg_gui_window_end::park || end == tg_gui_window_end::fail;
        if (end != tg_gui_window_end::reopen && !(is_parked && tg_gui_window_iconify_wait(state, session, transfer)))
            return end != tg_gui_window_end::fail;
    }
}
