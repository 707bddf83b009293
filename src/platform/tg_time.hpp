// Local time: zone rules as in TZ, civil dates, and the times that people type. Local
// seconds count from 1970 on the local clock.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_text.hpp"

// --- time zones ---

// "M3.5.0/2": a weekday of a month, and a time that may lie before or after that day.
struct tg_tz_rule {
    std::uint8_t month = 0;    // 1 to 12
    std::uint8_t week = 0;     // 1 to 5; 5 is the last
    std::uint8_t weekday = 0;  // 0 is Sunday
    std::int32_t time = 7200;
};

// Offsets are seconds east of UTC.
struct tg_tz_zone {
    std::int32_t standard_offset = 0;
    std::int32_t daylight_offset = 0;
    bool has_daylight = false;
    tg_tz_rule start;  // on standard time
    tg_tz_rule end;    // on daylight time
};

// "CET-1CEST,M3.5.0,M10.5.0/3". A zone whose switching rules are missing, or of another
// kind, has no daylight time.
std::optional<tg_tz_zone> tg_tz_parse(std::string_view text);
// When the rule strikes in a year, in local seconds.
std::int64_t tg_tz_rule_seconds(const tg_tz_rule& rule, int year);
// Seconds east of UTC at a moment, given in UTC.
std::int32_t tg_tz_offset(const tg_tz_zone& zone, std::int64_t moment);

// What to add to local seconds for UTC, by the rules in TZONE or TZ; `adjustment` corrects the
// clock. Without rules it is minus the fallback.
std::int64_t tg_mtproto_display_delta(std::int64_t adjustment, std::int64_t fallback);
// How far the system's local clock is ahead of UTC.
std::int64_t tg_mtproto_local_clock_skew();

// The user's clock beside that of a service. Looking up the zone takes its time: a whole list needs it once.
class tg_local_clock {
public:
    // How far the service's clock is ahead of the system's.
    explicit tg_local_clock(std::int64_t service_ahead = 0);

    // A moment of the service's clock, as the user's clock shows it.
    std::int64_t local_time(std::int64_t service_seconds) const;
    // And back; 0 or less for a moment before 1970.
    std::int64_t service_moment(std::int64_t local_seconds) const;

private:
    std::int64_t season(std::int64_t service_seconds) const;

    std::optional<tg_tz_zone> zone_;
    std::int64_t offset_now_;
    std::int64_t shift_;
};

// --- dates ---

struct tg_civil_date {
    int year;
    unsigned month;
    unsigned day;

    bool operator==(const tg_civil_date&) const = default;
};

// Days since 1970.
std::int64_t tg_later_days(const tg_civil_date& date);
tg_civil_date tg_later_civil(std::int64_t days);

// "24.12.26", "24/12/2026" or "2026-12-24", and nothing else.
std::optional<tg_civil_date> tg_parse_date(std::string_view text);
// "31/12 23:59", to the nearest minute.
tg_plain_text<12> tg_later_when_text(std::int64_t local_seconds);

struct tg_later_time {
    std::int64_t local_seconds;
    std::string_view rest;  // what stands behind the time and its blanks
};

// Reads "9:30", "24.12 9:30", "24.12.26 9:30" or "2026-12-24 9:30" from the start of a text.
// A time without a date, or a date without a year, is the next one after `now`.
std::optional<tg_later_time> tg_later_parse(std::string_view text, std::int64_t now);
