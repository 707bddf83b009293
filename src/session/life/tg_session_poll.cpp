#include "tg_apply_news.hpp"
#include "tg_log.hpp"
#include "tg_place_page.hpp"
#include "tg_session_life.hpp"

namespace {

// What was written in the open chat since the last time.
bool read_newer(tg_session& session)
{
    std::uint32_t shown = 0;
    return session.open.chat && tg_gui_session_read_newer(session, shown) == tg_outcome::answered && shown > 0;
}

}  // namespace

bool tg_gui_session_receive_pending(tg_session& session)
{
    constexpr std::uint32_t longest = 1;
    if (!session.is_open)
        return false;
    {
        const tg_net_patience patience(longest);
        tg_mtproto_close_when_ended(session.context, {session.log, "gui receive"});
    }
    return tg_gui_session_apply_pushes(session);
}

bool tg_gui_session_tick(tg_session& session)
{
    constexpr std::uint32_t patience = 3;
    if (!session.is_open)
        return false;
    tg_gui_log("tick: begin");
    bool has_changed = false;
    {
        const tg_session_step step(session, patience);
        has_changed = read_newer(session);
    }
    tg_gui_log("tick: end");
    return tg_gui_session_apply_pushes(session) || has_changed;
}
