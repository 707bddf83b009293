#include "tg_transfers.hpp"

#include "tg_download.hpp"
#include "tg_upload.hpp"

bool tg_gui_session_transfer_busy(const tg_session&)
{
    return tg_mtproto_upload_runs() || tg_mtproto_download_runs();
}

void tg_gui_session_transfer_step(tg_session& session)
{
    const tg_transfer_step step = tg_mtproto_upload_runs() ? tg_mtproto_upload_step() : tg_mtproto_download_step();
    if (step == tg_transfer_step::finished)
        tg_gui_session_transfer_end(session);
}

void tg_gui_session_transfer_end(tg_session&)
{
    tg_download_text text;
    if (tg_mtproto_upload_runs())
        (void)tg_mtproto_upload_end();
    if (tg_mtproto_download_runs())
        (void)tg_mtproto_download_end(text);
}

void tg_gui_session_transfer_cancel(tg_session&)
{
    if (tg_mtproto_upload_runs())
        tg_mtproto_upload_cancel();
    else if (tg_mtproto_download_runs())
        tg_mtproto_download_cancel();
}
