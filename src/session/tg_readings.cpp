/*
 * Sets when a reading is tried next: success clears the counts, failure pauses and plans it again,
 * and a third refusal leaves it unplanned.
 */
#include "tg_readings.hpp"

tg_reading_end tg_planned_reading::succeed(const tg_mtproto_session_id& connection)
{
    connection_ = connection;
    failures_ = refusals_ = 0;
    pause_.stop();
    read_.start(0);
    return tg_reading_end::read;
}

tg_reading_end tg_planned_reading::fail(bool is_refused, const tg_mtproto_session_id& connection)
{
    constexpr std::int64_t first_pause = 5;
    constexpr std::int64_t longest_pause = 60;
    constexpr int most_refusals = 3;
    // Pauses of 5, 10, 20 and 40 seconds, then 60, since 5 << 4 is 80.
    pause_.start(std::min(first_pause << failures_, longest_pause));
    failures_ = std::min(failures_ + 1, 4);
    if (is_refused && ++refusals_ == most_refusals) {
        refusals_ = 0;
        connection_ = connection;
        return tg_reading_end::given_up;
    }
    is_wanted_ = true;
    return tg_reading_end::later;
}
