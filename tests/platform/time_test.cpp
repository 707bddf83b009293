/*
 * Checks the time zone rules, the conversions between local time and the service's time, and the
 * parser for typed times. The zone parser is compared with the C library over long ranges. Other
 * tests change TZ and TZONE in the environment and look at what the functions make of them.
 * Moments are seconds since 1970, built by a helper from calendar dates.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "test_clock.hpp"
#include "tg_platform.hpp"
#include "tg_time.hpp"

namespace {

// Reads the date as if it were UTC. at(1970, 1, 2) is one day, 86400.
std::int64_t at(int year, unsigned month, unsigned day, int hour = 0, int minute = 0)
{
    return tg_later_days({year, month, day}) * 86400 + std::int64_t{hour} * 3600 + std::int64_t{minute} * 60;
}

// Seconds east of UTC as the C library sees them, with the zone in TZ.
std::int64_t offset_of_c_library(std::int64_t moment)
{
    const std::time_t time = moment;
    std::tm local{};
    localtime_r(&time, &local);
    return local.tm_gmtoff;
}

}  // namespace

TEST(time_zone, agrees_with_the_c_library)
{
    for (const char* const text : {
             "CET-1CEST,M3.5.0,M10.5.0/3",
             "EST5EDT,M3.2.0,M11.1.0",
             "AEST-10AEDT,M10.1.0,M4.1.0/3",
             "<+1030>-10:30<+11>-11,M10.1.0,M4.1.0",  // half an hour of daylight time, in the south
             "<-02>2<-01>,M3.5.0/-1,M10.5.0/0",       // strikes on the day before
             "IST-2IDT,M3.4.4/26,M10.5.0",            // strikes on the day after
             "EET-2EEST,M3.4.4/50,M10.4.4/50",
             "<+0530>-5:30",
             "NZST-12NZDT,M9.5.0,M4.1.0/3",
         }) {
        const auto zone = tg_tz_parse(text);
        ASSERT_TRUE(zone) << text;
        setenv("TZ", text, 1);
        // localtime_r needn't look at TZ again by itself, so the new value is made known here.
        tzset();
        // A failed ASSERT leaves just this lambda, so a wrong zone gives one message per range
        // instead of thousands.
        const auto compare = [&](std::int64_t first, std::int64_t end, std::int64_t step) {
            for (std::int64_t moment = first; moment < end; moment += step)
                ASSERT_EQ(offset_of_c_library(moment), tg_tz_offset(*zone, moment)) << text << " at " << moment;
        };
        // 25 hours and a second: the time of day moves on with every step, so the checks don't
        // stay at one hour.
        compare(at(1970, 1, 2), at(2100, 1, 1), 90001);
        compare(at(2027, 1, 1), at(2029, 1, 1), 1800);
        // The same half hours, one second earlier. Together with the line before, this checks both
        // sides of a change that falls on a half hour.
        compare(at(2027, 1, 1) - 1, at(2029, 1, 1), 1800);
    }
}

TEST(time_zone, is_read_with_care)
{
    const auto no_rules = tg_tz_parse(" :CET-1CEST\n");
    ASSERT_TRUE(no_rules);
    EXPECT_FALSE(no_rules->has_daylight);
    // The sign in TZ counts westwards, so CET-1 is one hour east. The blank, the colon and the
    // line feed around the text are accepted.
    EXPECT_EQ(3600, no_rules->standard_offset);
    // Rules that can't be used cost the daylight time but not the zone: days of the year, a
    // missing end, month 13, hour 168 and week 0.
    for (const char* const text : {"CET-1CEST,J60,J300", "CET-1CEST,M3.5.0", "CET-1CEST,M13.5.0,M10.5.0",
                                   "CET-1CEST,M3.5.0/168,M10.5.0", "CET-1CEST,M3.0.0,M10.5.0"}) {
        const auto zone = tg_tz_parse(text);
        ASSERT_TRUE(zone) << text;
        EXPECT_FALSE(zone->has_daylight) << text;
    }
    // Here nothing is left to use: no offset, a name that is too short or not closed, a place, or
    // an offset beyond 14 hours or with 60 minutes.
    for (const char* const text :
         {"", "CET", "CE-1", "Europe/Berlin", "XYZ15", "XYZ-14:01", "XYZ1:60", "<+5>-5", "<+05-5", "CET-1CEST-15"})
        EXPECT_FALSE(tg_tz_parse(text)) << text;
}

TEST(time_zone, comes_from_the_environment)
{
    setenv("TZ", "XYZ-2", 1);
    setenv("TZONE", "ABC3:30", 1);
    // TZONE goes before TZ. 3:30 west is 3 * 3600 + 30 * 60 = 12600, and zones to the east give
    // negative values.
    EXPECT_EQ(12600, tg_mtproto_display_delta(0, 99));
    setenv("TZONE", "Europe/Berlin", 1);
    // A place name can't be parsed as rules, so TZ gets its turn: two hours east. Without TZ, the
    // second argument is used with its sign turned.
    EXPECT_EQ(-7200, tg_mtproto_display_delta(0, 99));
    unsetenv("TZ");
    EXPECT_EQ(-99, tg_mtproto_display_delta(0, 99));
    // Daylight time at the corrected moment, not at the present one.
    setenv("TZ", "AAA0BBB,M4.1.0,M8.1.0", 1);
    const std::int64_t now = std::time(nullptr);
    // The first argument corrects the system's clock, here so that the present becomes January
    // 2040.
    EXPECT_EQ(0, tg_mtproto_display_delta(at(2040, 1, 1) - now, 99));
    EXPECT_EQ(-3600, tg_mtproto_display_delta(at(2040, 7, 1) - now, 99));
}

TEST(time_zone, is_that_of_the_moment)
{
    for (const char* const rules : {"CET-1CEST,M3.5.0,M10.5.0/3", "Europe/Berlin"}) {
        setenv("TZ", rules, 1);
        tzset();
        const std::int64_t now = std::time(nullptr);
        // Whatever the date that the system believes in.
        for (const std::int64_t today : {now, at(2040, 1, 1), at(2040, 7, 1)}) {
            // The argument is how far the assumed date lies from the system's clock.
            const tg_local_clock clock(today - now);
            // December has one hour and July two, whatever today is. Midnight UTC on 24 December
            // is 01:00 local, and service_moment leads back to midnight.
            for (const auto& [moment, offset] : {std::pair(at(2026, 12, 24), 3600), {at(2026, 7, 1), 7200}}) {
                EXPECT_EQ(moment + offset, clock.local_time(moment)) << rules << " at " << today;
                EXPECT_EQ(moment, clock.service_moment(moment + offset)) << rules << " at " << today;
            }
        }
    }
}

TEST(time_zone, is_where_the_user_is_by_now)
{
    // TZ changes while the process runs and the test doesn't call tzset, so the new clock has to
    // notice it.
    for (const auto& [place, offset] : {std::pair("Europe/Berlin", 3600), {"Asia/Tokyo", 32400}}) {
        setenv("TZ", place, 1);
        EXPECT_EQ(at(2026, 12, 24) + offset, tg_local_clock().local_time(at(2026, 12, 24))) << place;
    }
}

TEST(clock, goes_forward_when_the_user_puts_it_back)
{
    // Puts back the date alone. Milliseconds must not follow it, since waits measured with them
    // would grow by an hour.
    struct : test_clock {
        std::chrono::hours back{0};
        std::chrono::system_clock::time_point date() override { return clock::date() - back; }
    } clock;
    const std::int64_t time = tg_platform_milliseconds();
    const std::int64_t date = tg_platform_local_epoch();
    clock.back = std::chrono::hours(1);
    EXPECT_LE(time, tg_platform_milliseconds());
    EXPECT_GT(date, tg_platform_local_epoch());
}

TEST(time_zone, shows_in_the_systems_clock)
{
    setenv("TZ", "XYZ-2", 1);
    tzset();
    // Rounded to minutes, as the skew may be off by a second: 7199 + 30 still gives 120, while
    // 7199 / 60 would be 119.
    EXPECT_EQ(120, (tg_mtproto_local_clock_skew() + 30) / 60);
}

TEST(later, converts_dates_in_both_directions)
{
    // 30 years of 365 days, 7 leap days, then 31 + 29 days of 2000: 10950 + 7 + 60.
    EXPECT_EQ(11017, tg_later_days({2000, 3, 1}));
    EXPECT_EQ((tg_civil_date{1969, 12, 31}), tg_later_civil(-1));
    // Times are rounded to the nearest minute, so one second more carries over into the next year.
    EXPECT_STREQ("31/12 23:59", tg_later_when_text(at(2026, 12, 31, 23, 59) + 29).c_str());
    EXPECT_STREQ("01/01 00:00", tg_later_when_text(at(2026, 12, 31, 23, 59) + 30).c_str());
}

TEST(later, understands_typed_times)
{
    const std::int64_t now = at(2026, 6, 15, 12);
    // A time that isn't after now moves on: 12:00 to tomorrow, 15.6 12:00 to next year, 29.2 to
    // the next leap year. With a year given, the date stays even if it is past, as with 1-2-26.
    const struct {
        const char* text;
        std::int64_t moment;
        // What follows the time, without the blanks before it but with those at its end.
        const char* rest;
    } cases[] = {
        {"9:30", at(2026, 6, 16, 9, 30), ""},         {"  13:05  hello ", at(2026, 6, 15, 13, 5), "hello "},
        {"12:00", at(2026, 6, 16, 12), ""},           {"1.1 10:00", at(2027, 1, 1, 10), ""},
        {"15.6 12:00", at(2027, 6, 15, 12), ""},      {"15/6   12:01 x", at(2026, 6, 15, 12, 1), "x"},
        {"20.6.2026 8:00", at(2026, 6, 20, 8), ""},   {"1-2-26 8:00", at(2026, 2, 1, 8), ""},
        {"2026-06-14 08:00", at(2026, 6, 14, 8), ""}, {"29.2 12:00", at(2028, 2, 29, 12), ""},
        {"29.2.28 12:00", at(2028, 2, 29, 12), ""},
    };
    for (const auto& [text, moment, rest] : cases) {
        const auto found = tg_later_parse(text, now);
        ASSERT_TRUE(found) << text;
        EXPECT_EQ(moment, found->local_seconds) << text;
        EXPECT_EQ(rest, found->rest) << text;
    }
    // On a leap day itself, and where a century has none.
    EXPECT_EQ(at(2032, 2, 29, 8), tg_later_parse("29.2 8:00", at(2028, 2, 29, 9))->local_seconds);
    // 2100 is no leap year, so the search from 2097 has to go on to 2104.
    EXPECT_EQ(at(2104, 2, 29, 8), tg_later_parse("29.2 8:00", at(2097, 1, 1))->local_seconds);
}

TEST(later, refuses_everything_else)
{
    // Minutes need two digits, a date needs a time after a blank, and both separators of a date
    // must be the same. Years have two or four digits and lie from 1970 to 2100.
    for (const char* const text : {"",
                                   "x",
                                   ":30",
                                   "24:00",
                                   "9:60",
                                   "9:5",
                                   "9:300",
                                   "9:30x",
                                   "123:00",
                                   "15.6",
                                   "15.6 ",
                                   "15.6x 8:00",
                                   "31.4 10:00",
                                   "0.5 8:00",
                                   "5.0 8:00",
                                   "5.13 8:00",
                                   "29.2.2027 8:00",
                                   "1.2.3 8:00",
                                   "1.2.202 8:00",
                                   "1.2.20266 8:00",
                                   "1.2/2026 8:00",
                                   "1.1.1969 8:00",
                                   "1.1.2101 8:00",
                                   "123.4 8:00",
                                   "2026-06 8:00",
                                   "2026-6-1-8:00",
                                   "12345 8:00",
                                   "0000-01-01 8:00",
                                   "1.2. 8:00"})
        EXPECT_FALSE(tg_later_parse(text, at(2026, 6, 15, 12))) << text;
}
