/*
 * Converts between the service's time and local time, reads zone rules and typed dates, and writes
 * short times. The zone comes from the environment through `chosen_zone` and `tg_tz_parse`;
 * without one, `zone_offset` asks the C library. `tg_local_clock` settles its shift once, when it
 * is made, and `season` corrects it for each moment. A typed time goes through `take_date` and
 * `take_clock` to `resolve` or `next_time_of_day`. The parsers take what they understand off the
 * front of a view and leave the rest to the next one.
 */
#include "tg_time.hpp"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>

#include "tg_format.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"

namespace {

constexpr std::int64_t day_seconds = 86400;

// Rounds down rather than towards zero, so moments before 1970 get the right day: -1 is in day -1,
// where a plain division would give 0.
std::int64_t day_of(std::int64_t seconds)
{
    return std::chrono::floor<std::chrono::days>(std::chrono::seconds(seconds)).count();
}

// `digits` tells a missing number from a 0, and "0026" from "26".
struct written_number {
    int value = 0;
    int digits = 0;
};

// Leaves the digits beyond the limit where they are.
written_number take_number(std::string_view& rest, int limit)
{
    written_number number;
    for (; number.digits < limit && !rest.empty() && rest.front() >= '0' && rest.front() <= '9'; ++number.digits) {
        number.value = number.value * 10 + (rest.front() - '0');
        rest.remove_prefix(1);
    }
    return number;
}

// --- zone rules ---

// "CET", or "<+0530>" for a name with other characters than letters.
bool tg_tz_skip_name(std::string_view& rest)
{
    constexpr std::size_t shortest = 3;
    if (tg_take_piece(rest, "<")) {
        // The "<" is gone already, so this is the length of the name: 5 for "<+0530>".
        const std::size_t end = rest.find('>');
        if (end == std::string_view::npos || end < shortest)
            return false;
        rest.remove_prefix(end + 1);
        return true;
    }
    const std::size_t before = rest.size();
    tg_skip_all(rest, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");
    return before - rest.size() >= shortest;
}

// Hours, then minutes and seconds if there are any. The sign holds for the whole: "5:30" gives
// 19800 and "-1:30" gives -5400.
std::optional<std::int32_t> tg_tz_read_time(std::string_view& rest)
{
    constexpr int last_hour = 167;  // a rule may strike up to a week away from its day
    const bool is_negative = tg_take_piece(rest, "-");
    if (!is_negative)
        (void)tg_take_piece(rest, "+");
    const written_number hours = take_number(rest, 3);
    if (hours.digits == 0 || hours.value > last_hour)
        return std::nullopt;
    std::int32_t seconds = hours.value * 3600;
    for (const int unit : {60, 1}) {
        if (!tg_take_piece(rest, ":"))
            break;
        // Room for a third digit makes "5:300" fail as a whole, instead of passing as 5:30 with a
        // 0 left over.
        const written_number number = take_number(rest, 3);
        if (number.digits == 0 || number.value >= 60)
            return std::nullopt;
        seconds += number.value * unit;
    }
    return is_negative ? -seconds : seconds;
}

// TZ counts offsets west of UTC.
bool read_offset(std::string_view& rest, std::int32_t& east)
{
    constexpr std::int32_t farthest = 14 * 3600;
    const std::optional<std::int32_t> west = tg_tz_read_time(rest);
    if (!west || std::abs(*west) > farthest)
        return false;
    // "CET-1" is read as -3600 west, which makes 3600 east.
    east = -*west;
    return true;
}

// `value` is written even if the number is out of range, so the caller must not use the rule after
// a false.
bool read_rule_number(std::string_view& rest, int least, int most, std::uint8_t& value)
{
    const written_number number = take_number(rest, 2);
    value = static_cast<std::uint8_t>(number.value);
    return number.digits > 0 && number.value >= least && number.value <= most;
}

// "M3.5.0/2" is the last Sunday of March at 2:00. Without the "/" part `rule.time` keeps the value
// it had. Rules that don't begin with "M" are refused.
bool tg_tz_read_rule(std::string_view& rest, tg_tz_rule& rule)
{
    const bool has_day = tg_take_piece(rest, "M") && read_rule_number(rest, 1, 12, rule.month) &&
                         tg_take_piece(rest, ".") && read_rule_number(rest, 1, 5, rule.week) &&
                         tg_take_piece(rest, ".") && read_rule_number(rest, 0, 6, rule.weekday);
    if (!has_day || !tg_take_piece(rest, "/"))
        return has_day;
    const std::optional<std::int32_t> time = tg_tz_read_time(rest);
    if (time)
        rule.time = *time;
    return time.has_value();
}

std::optional<tg_tz_zone> chosen_zone()
{
    for (const char* const name : {"TZONE", "TZ"}) {
        const char* const text = std::getenv(name);
        // A missing variable is read as empty text, which has no zone name and so fails. Then it's
        // the next one's turn, as it is after a text that can't be read.
        if (const std::optional<tg_tz_zone> zone = tg_tz_parse(text != nullptr ? text : ""))
            return zone;
    }
    // The user may be in another one by now, and `localtime_r` reads it only once.
    tzset();
    return std::nullopt;
}

// How far local time is ahead of UTC at a moment, by these rules or by those of the C library. 0 where neither knows
// the zone.
std::int64_t zone_offset(const std::optional<tg_tz_zone>& zone, std::int64_t moment)
{
    if (zone)
        return tg_tz_offset(*zone, moment);
    const std::time_t time = moment;
    std::tm local{};
    if (localtime_r(&time, &local) == nullptr)
        return 0;
    // `tm_year` counts from 1900 and `tm_mon` from 0.
    const tg_civil_date date{local.tm_year + 1900, static_cast<unsigned>(local.tm_mon + 1),
                             static_cast<unsigned>(local.tm_mday)};
    // Reads the local clock as if it showed UTC and takes the moment off: where it shows 1:00 at
    // moment 0, the offset is 3600.
    return tg_later_days(date) * day_seconds + local.tm_hour * 3600 + local.tm_min * 60 + local.tm_sec - moment;
}

// --- typed times ---

struct typed_date {
    // Empty if none was typed; `resolve` then looks for the next fitting one.
    std::optional<int> year;
    // Stays 0 for a missing number, which `ok()` refuses later; the same goes for the day.
    int month = 0;
    int day = 0;

    // The date may be one that doesn't exist, such as 30 February, so ask `ok()` before converting
    // it.
    std::chrono::year_month_day in(int some_year) const
    {
        return {std::chrono::year(some_year), std::chrono::month(static_cast<unsigned>(month)),
                std::chrono::day(static_cast<unsigned>(day))};
    }
};

// "24.12", "24.12.26", "24.12.2026" or "2026.12.24", also with "-" or "/".
std::optional<typed_date> take_date(std::string_view& rest)
{
    // Four digits are a year and up to two a day; three are refused.
    const written_number first = take_number(rest, 4);
    // The same separator must come both times. Of "24.12-26" only "24.12" is taken, and the
    // callers then stumble over the rest.
    const char separator = rest.empty() ? '\0' : rest.front();
    if (separator != '-' && separator != '.' && separator != '/')
        return std::nullopt;
    rest.remove_prefix(1);
    const written_number month = take_number(rest, 2);
    if (first.digits == 4) {
        const written_number day = tg_take_piece(rest, {&separator, 1}) ? take_number(rest, 2) : written_number();
        return typed_date{first.value, month.value, day.value};
    }
    if (first.digits > 2)
        return std::nullopt;
    typed_date date{std::nullopt, month.value, first.value};
    if (tg_take_piece(rest, {&separator, 1})) {
        const written_number year = take_number(rest, 4);
        // A second separator promises a year, so "24.12." fails.
        if (year.digits != 2 && year.digits != 4)
            return std::nullopt;
        date.year = year.digits == 2 ? 2000 + year.value : year.value;
    }
    return date;
}

// "9:30" in seconds; only the end or a blank may follow.
std::optional<std::int64_t> take_clock(std::string_view& rest)
{
    const written_number hour = take_number(rest, 2);
    if (hour.digits == 0 || hour.value > 23 || !tg_take_piece(rest, ":"))
        return std::nullopt;
    const written_number minute = take_number(rest, 2);
    // "9:5" has too few digits, and "9:305" goes on after the minute; both are refused.
    if (minute.digits != 2 || minute.value > 59 || !(rest.empty() || rest.front() == ' '))
        return std::nullopt;
    return hour.value * 3600 + minute.value * 60;
}

// Always later than `now`: at exactly 9:30, "9:30" means tomorrow. At 10:00 on day 0, which is
// 36000, it gives 34200 + 86400 = 120600.
std::int64_t next_time_of_day(std::int64_t clock, std::int64_t now)
{
    const std::int64_t today = day_of(now) * day_seconds + clock;
    return today > now ? today : today + day_seconds;
}

// A date with a year is taken as typed, even if it is over. Without a year, the next such date
// after `now` is meant.
std::optional<std::int64_t> resolve(const typed_date& date, std::int64_t clock, std::int64_t now)
{
    constexpr int some_leap_year = 2000;
    const auto moment_in = [&](int year) {
        return std::chrono::sys_days(date.in(year)).time_since_epoch().count() * day_seconds + clock;
    };
    int year = date.year.value_or(tg_later_civil(day_of(now)).year);
    // Without a year the day is tried in a leap year: "29.2" passes, but "31.2" fails here, as the
    // loop below would never find a year for it.
    if (year < 1970 || year > 2100 || !date.in(date.year.value_or(some_leap_year)).ok())
        return std::nullopt;
    // In March 2026, "29.2" steps over 2026 and 2027, which lack the day, and stops at 2028.
    // `ok()` comes first, so that only real dates are compared.
    while (!date.year && (!date.in(year).ok() || moment_in(year) <= now))
        ++year;
    return moment_in(year);
}

}  // namespace

// "CET-1CEST,M3.5.0,M10.5.0/3" gives offsets of 3600 and 7200 and two rules. If the rules are
// missing or can't be read, the zone still counts, but keeps its standard offset all year.
std::optional<tg_tz_zone> tg_tz_parse(std::string_view text)
{
    // Only the first line counts. Without a line end the search gives `npos`, and `substr` keeps
    // everything.
    text = text.substr(0, text.find_first_of("\r\n"));
    tg_skip_all(text, " :");
    tg_tz_zone zone;
    if (!tg_tz_skip_name(text) || !read_offset(text, zone.standard_offset))
        return std::nullopt;
    // Holds unless the text gives daylight time an offset of its own.
    zone.daylight_offset = zone.standard_offset + 3600;
    if (text.empty())
        return zone;
    if (!tg_tz_skip_name(text))
        return std::nullopt;
    // What follows the second name must be a comma or an offset; anything else spoils the whole
    // zone.
    if (!text.empty() && !text.starts_with(',') && !read_offset(text, zone.daylight_offset))
        return std::nullopt;
    zone.has_daylight = tg_take_piece(text, ",") && tg_tz_read_rule(text, zone.start) && tg_take_piece(text, ",") &&
                        tg_tz_read_rule(text, zone.end);
    return zone;
}

// The result is what the clock on the wall shows, counted as if it were UTC. The caller still has
// to take the zone's offset off.
std::int64_t tg_tz_rule_seconds(const tg_tz_rule& rule, int year)
{
    const std::chrono::year_month month(std::chrono::year(year), std::chrono::month(rule.month));
    const std::chrono::weekday weekday(rule.weekday);
    // Week 5 means the last one, as many months have only four of a weekday.
    const std::chrono::sys_days day = rule.week < 5 ? std::chrono::sys_days(month / weekday[rule.week])
                                                    : std::chrono::sys_days(month / weekday[std::chrono::last]);
    return day.time_since_epoch().count() * day_seconds + rule.time;
}

std::int32_t tg_tz_offset(const tg_tz_zone& zone, std::int64_t moment)
{
    if (!zone.has_daylight)
        return zone.standard_offset;
    // The year is that of local standard time, which around New Year can differ from the one in
    // UTC.
    const int year = tg_later_civil(day_of(moment + zone.standard_offset)).year;
    // Each change strikes by the clock that runs until then: standard time at the start, daylight
    // time at the end. With offsets of 3600 and 7200, a start at 2:00 and an end at 3:00 both fall
    // on 1:00 UTC.
    const std::int64_t start = tg_tz_rule_seconds(zone.start, year) - zone.standard_offset;
    const std::int64_t end = tg_tz_rule_seconds(zone.end, year) - zone.daylight_offset;
    // South of the equator daylight time goes on over the new year.
    const bool is_daylight = start < end ? moment >= start && moment < end : moment >= start || moment < end;
    return is_daylight ? zone.daylight_offset : zone.standard_offset;
}

// What to subtract from UTC to get local time: -3600 for a zone an hour ahead. `adjustment`
// corrects the system's clock before the zone is asked, and `fallback`, counted as ahead of UTC,
// serves when no zone can be read.
std::int64_t tg_mtproto_display_delta(std::int64_t adjustment, std::int64_t fallback)
{
    const std::optional<tg_tz_zone> zone = chosen_zone();
    return zone ? -tg_tz_offset(*zone, std::time(nullptr) + adjustment) : -fallback;
}

std::int64_t tg_mtproto_local_clock_skew()
{
    return tg_platform_local_epoch() - std::time(nullptr);
}

// `service_ahead` is how far the service's clock is ahead of the system's. `offset_now_` is worked
// out from `zone_`, so the class must declare `zone_` first.
tg_local_clock::tg_local_clock(std::int64_t service_ahead)
    : zone_(chosen_zone()), offset_now_(zone_offset(zone_, std::time(nullptr) + service_ahead))
{
    // A clock that is further from the service's than any time zone doesn't show local time.
    constexpr std::int64_t furthest = 15 * 3600;
    // One that is as close as this is right: each answer takes another moment on its way, and with that a message
    // would stand at ten o'clock today and at a minute to ten tomorrow.
    constexpr std::int64_t closest = 30;
    const std::int64_t offset = std::abs(service_ahead) < closest ? 0 : service_ahead;
    const std::int64_t skew = tg_mtproto_local_clock_skew();
    // Service time minus local time. For a correct system clock in a zone an hour ahead, `offset`
    // is 0 and `skew` 3600, so the shift is -3600 and `local_time` adds the hour.
    shift_ = offset - skew;
    if (std::abs(shift_) <= furthest)
        return;
    // With the zone's offset at the system's own date, however wrong that is: `season` goes on from there.
    offset_now_ = zone_offset(zone_, std::time(nullptr));
    // `service_ahead` is left out here: the zone alone decides, or the skew if the environment
    // names none.
    shift_ = tg_mtproto_display_delta(0, skew);
}

// The zone's clock may be an hour further in the other half of the year.
std::int64_t tg_local_clock::season(std::int64_t service_seconds) const
{
    // In a zone with summer time, a clock made in January gives 3600 for a moment in July, and one
    // made in July gives -3600 for January.
    return zone_offset(zone_, service_seconds) - offset_now_;
}

std::int64_t tg_local_clock::local_time(std::int64_t service_seconds) const
{
    // West of UTC, moments right after the start of 1970 would turn negative; they stop at 0.
    return std::max(service_seconds - shift_ + season(service_seconds), std::int64_t{0});
}

std::int64_t tg_local_clock::service_moment(std::int64_t local_seconds) const
{
    // The season depends on the very moment that is sought. So this first guess ignores it, the
    // inner `season` moves the guess close to the moment, and the outer one decides. With a shift
    // of -3600 from January, 12:00 in July becomes 11:00, then 10:00.
    const std::int64_t by_today = local_seconds + shift_;
    return by_today - season(by_today - season(by_today));
}

// Days since 1 January 1970, which is 0 itself; `tg_later_civil` goes the other way.
std::int64_t tg_later_days(const tg_civil_date& date)
{
    const std::chrono::year_month_day day(std::chrono::year(date.year), std::chrono::month(date.month),
                                          std::chrono::day(date.day));
    return std::chrono::sys_days(day).time_since_epoch().count();
}

tg_civil_date tg_later_civil(std::int64_t days)
{
    const std::chrono::year_month_day day = std::chrono::sys_days(std::chrono::days(days));
    return {static_cast<int>(day.year()), static_cast<unsigned>(day.month()), static_cast<unsigned>(day.day())};
}

std::optional<tg_civil_date> tg_parse_date(std::string_view text)
{
    const std::optional<typed_date> date = take_date(text);
    // The year is a must, and nothing may follow, not even a blank.
    if (!date || !date->year || !text.empty() || !date->in(*date->year).ok())
        return std::nullopt;
    return tg_civil_date{*date->year, static_cast<unsigned>(date->month), static_cast<unsigned>(date->day)};
}

tg_plain_text<12> tg_later_when_text(std::int64_t local_seconds)
{
    // Rounds to the nearest minute before the day is split off, so 23:59:30 shows as 00:00 of the
    // next day.
    const std::int64_t seconds = local_seconds + 30;
    const std::int64_t day = day_of(seconds);
    const std::int64_t minutes = (seconds - day * day_seconds) / 60;
    const tg_civil_date date = tg_later_civil(day);
    tg_plain_text<12> text;
    // The day goes before the month: "24/12 09:30".
    tg_format(text, "%02d/%02d %02lu:%02lu", date.day, date.month, minutes / 60, minutes % 60);
    return text;
}

std::optional<tg_later_time> tg_later_parse(std::string_view text, std::int64_t now)
{
    tg_skip_all(text, " ");
    std::string_view ahead = text;
    // Looks ahead on a copy. Up to two digits and a colon begin a clock time; everything else has
    // to be a date.
    const bool has_date = take_number(ahead, 3).digits > 2 || !ahead.starts_with(':');
    std::optional<typed_date> date;
    if (has_date) {
        date = take_date(text);
        // A date alone is not enough: a blank and the clock time must come after it.
        if (!date || !text.starts_with(' '))
            return std::nullopt;
        tg_skip_all(text, " ");
    }
    const std::optional<std::int64_t> clock = take_clock(text);
    if (!clock)
        return std::nullopt;
    const std::optional<std::int64_t> moment = date ? resolve(*date, *clock, now) : next_time_of_day(*clock, now);
    if (!moment)
        return std::nullopt;
    // What remains is handed on without its leading blanks and may be empty.
    tg_skip_all(text, " ");
    return tg_later_time{*moment, text};
}
