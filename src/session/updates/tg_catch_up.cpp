#include "tg_catch_up.hpp"

#include "tg_account_requests.hpp"
#include "tg_session_updates.hpp"
#include "tg_update_walk.hpp"

namespace {

tg_outcome get_state(tg_session& session)
{
    tg_mtproto_rpc_result answer;
    const tg_outcome outcome = session.ask(answer, "updates.getState", tg_mtproto_build_updates_get_state);
    if (outcome != tg_outcome::answered)
        return outcome;
    tg_updates_state state;
    if (tg_mtproto_parse_updates_state(answer, state) != tg_mtproto_tl_status::ok)
        return tg_outcome::no_answer;
    session.updates = state;
    return outcome;
}

enum class rest {
    none,
    more,
    unknown  // what came isn't told, or can't be read
};

// The state stands behind the news, and counts only with them.
rest take_difference(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    tg_updates_state state;
    const tg_update_walk walk(answer);
    if (tg_mtproto_parse_updates_state(walk.state, state) != tg_mtproto_tl_status::ok)
        return rest::unknown;
    tg_session_take_updates(session, answer);
    session.updates = state;
    return answer.result_constructor == tg_id::updates_differenceSlice ? rest::more : rest::none;
}

rest take(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    tg_updates_state& state = session.updates;
    switch (answer.result_constructor) {
        case tg_id::updates_difference:
        case tg_id::updates_differenceSlice:
            return take_difference(session, answer);
        case tg_id::updates_differenceEmpty:
            return tg_read_answer(answer, tg_id::updates_differenceEmpty, state.date, state.seq) ==
                           tg_mtproto_tl_status::ok
                       ? rest::none
                       : rest::unknown;
        case tg_id::updates_differenceTooLong:
            (void)tg_read_answer(answer, tg_id::updates_differenceTooLong, state.pts);
            return rest::unknown;
        default:
            return rest::unknown;
    }
}

}  // namespace

tg_outcome tg_gui_session_catch_up(tg_session& session)
{
    constexpr int most_slices = 10;
    constexpr std::uint32_t most_events = 6;
    if (session.updates.pts == 0)
        return get_state(session);
    for (int slice = 0; slice < most_slices; ++slice) {
        const tg_updates_position position{session.updates.pts, session.updates.date, session.updates.qts};
        tg_mtproto_rpc_result answer;
        const tg_outcome outcome = session.ask(answer, "updates.getDifference", tg_mtproto_build_updates_get_difference,
                                               position, most_events);
        if (outcome != tg_outcome::answered)
            return outcome;
        switch (take(session, answer)) {
            case rest::more:
                break;
            case rest::none:
                return outcome;
            case rest::unknown:
                session.news.chats_stale = true;
                return outcome;
        }
    }
    return tg_outcome::answered;
}
