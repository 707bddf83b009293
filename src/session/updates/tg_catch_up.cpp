#include "tg_catch_up.hpp"

#include <algorithm>

#include "tg_account_requests.hpp"
#include "tg_ask.hpp"
#include "tg_log.hpp"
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
    session.updates.begin_at(state);
    return outcome;
}

enum class rest { none, more, untold, unreadable };

// The state stands behind the news, and counts only with them.
rest take_difference(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    tg_updates_state state;
    const tg_update_walk walk(answer);
    if (tg_mtproto_parse_updates_state(walk.state, state) != tg_mtproto_tl_status::ok)
        return rest::unreadable;
    tg_session_take_updates(session, answer);
    session.updates.begin_at(state);
    return answer.result_constructor == tg_id::updates_differenceSlice ? rest::more : rest::none;
}

rest take(tg_session& session, const tg_mtproto_rpc_result& answer)
{
    tg_updates_state state = session.updates;
    switch (answer.result_constructor) {
        case tg_id::updates_difference:
        case tg_id::updates_differenceSlice:
            return take_difference(session, answer);
        case tg_id::updates_differenceEmpty:
            if (tg_read_answer(answer, tg_id::updates_differenceEmpty, state.date, state.seq) !=
                tg_mtproto_tl_status::ok)
                return rest::unreadable;
            session.updates.begin_at(state);
            return rest::none;
        case tg_id::updates_differenceTooLong:
            if (tg_read_answer(answer, tg_id::updates_differenceTooLong, state.pts) != tg_mtproto_tl_status::ok)
                return rest::unreadable;
            session.updates.begin_at(state);
            return rest::untold;
        default:
            return rest::unreadable;
    }
}

// They tell what the difference doesn't.
void look_at_lists(tg_session& session)
{
    session.look_again();
    session.chat_walk = {.wants_all = true};
}

// Whether the last answer was larger than what can be read, so that fewer events are asked for.
bool is_too_large(tg_session& session, tg_outcome outcome)
{
    std::uint32_t& slice = session.schedule.difference_slice;
    if (slice == 1 || !tg_is_answer_too_large(outcome))
        return false;
    slice = std::max(slice / 4, 1U);
    tg_gui_log("diff: too large, asking for %lu events", slice);
    return true;
}

tg_outcome get_difference(tg_session& session)
{
    constexpr int most_slices = 20;
    constexpr std::uint32_t most_events = 1000;
    for (int slice = 0; slice < most_slices; ++slice) {
        const tg_updates_position position{session.updates.pts, session.updates.date, session.updates.qts};
        const tg_difference_limits limits{session.schedule.difference_slice, most_events};
        tg_mtproto_rpc_result answer;
        const tg_outcome outcome =
            session.ask(answer, "updates.getDifference", tg_mtproto_build_updates_get_difference, position, limits);
        if (is_too_large(session, outcome))
            continue;
        if (outcome != tg_outcome::answered)
            return outcome;
        switch (take(session, answer)) {
            case rest::more:
                break;
            case rest::none:
                return outcome;
            case rest::untold:
                look_at_lists(session);
                return outcome;
            case rest::unreadable:
                return tg_outcome::no_answer;
        }
    }
    session.read_again(tg_reading::missed);
    return tg_outcome::answered;
}

}  // namespace

tg_outcome tg_gui_session_catch_up(tg_session& session)
{
    tg_outcome outcome = tg_outcome::answered;
    const bool knows_state = session.updates.pts != 0;
    const tg_reading_end end = session.read_now(session.readings[tg_reading::missed], [&](tg_session&) {
        return outcome = knows_state ? get_difference(session) : get_state(session);
    });
    if (end == tg_reading_end::given_up && knows_state) {
        // Nobody learns any more what happened since then.
        session.updates = {};
        look_at_lists(session);
    }
    return outcome;
}
