#include "tg_location.hpp"

#include <bit>
#include <cmath>
#include <cstdlib>

#include "tg_format.hpp"
#include "tg_scan.hpp"

namespace {

constexpr std::int32_t degree = 1000000;
constexpr std::int32_t largest_latitude = 90 * degree;
constexpr std::int32_t largest_longitude = 180 * degree;

bool take_digit(std::string_view& text, std::int64_t& digit)
{
    if (text.empty() || text.front() < '0' || text.front() > '9')
        return false;
    digit = text.front() - '0';
    text.remove_prefix(1);
    return true;
}

// Millionths are the last digits that count; there may be more.
std::optional<std::int64_t> take_degrees(std::string_view& text)
{
    constexpr std::int64_t far_too_many = 1000;
    tg_skip_blanks(text);
    const bool negative = tg_take_piece(text, "-");
    if (!negative)
        (void)tg_take_piece(text, "+");

    std::int64_t digit = 0;
    std::int64_t whole = 0;
    bool has_digits = false;
    while (take_digit(text, digit)) {
        if (whole > far_too_many)
            return std::nullopt;
        whole = whole * 10 + digit;
        has_digits = true;
    }
    std::int64_t fraction = 0;
    if (tg_take_piece(text, "."))
        for (std::int64_t unit = degree / 10; take_digit(text, digit); unit /= 10) {
            fraction += digit * unit;
            has_digits = true;
        }
    if (!has_digits)
        return std::nullopt;
    const std::int64_t angle = whole * degree + fraction;
    return negative ? -angle : angle;
}

bool is_within(std::int64_t angle, std::int64_t largest)
{
    return angle >= -largest && angle <= largest;
}

}  // namespace

bool tg_location::is_on_earth() const
{
    return is_within(latitude, largest_latitude) && is_within(longitude, largest_longitude);
}

std::optional<tg_location> tg_mtproto_parse_coordinates(std::string_view text)
{
    const std::optional<std::int64_t> latitude = take_degrees(text);
    tg_skip_blanks(text);
    if (!tg_take_piece(text, ","))
        (void)tg_take_piece(text, ";");
    const std::optional<std::int64_t> longitude = take_degrees(text);
    if (!latitude || !longitude || !tg_trimmed(text).empty() || !is_within(*latitude, largest_latitude) ||
        !is_within(*longitude, largest_longitude))
        return std::nullopt;
    return tg_location{static_cast<std::int32_t>(*latitude), static_cast<std::int32_t>(*longitude)};
}

tg_plain_text<24> tg_mtproto_format_coordinates(const tg_location& location)
{
    // Five decimals are a metre.
    const auto rounded = [](std::int32_t angle) { return std::abs(std::int64_t{angle}) + 5; };
    const auto sign = [](std::int32_t angle) { return angle < 0 ? "-" : ""; };
    const std::int64_t latitude = rounded(location.latitude);
    const std::int64_t longitude = rounded(location.longitude);
    tg_plain_text<24> text;
    tg_format(text, "%s%lu.%05lu, %s%lu.%05lu", sign(location.latitude), latitude / degree, latitude % degree / 10,
              sign(location.longitude), longitude / degree, longitude % degree / 10);
    return text;
}

std::uint64_t tg_mtproto_double_from_micro(std::int32_t micro_degrees)
{
    return std::bit_cast<std::uint64_t>(static_cast<double>(micro_degrees) / degree);
}

std::int32_t tg_mtproto_double_to_micro(std::uint64_t bits)
{
    const auto angle = std::bit_cast<double>(bits);
    const double magnitude = std::fabs(angle);
    if (!(magnitude >= 0x1p-24 && magnitude < 256))
        return 0;
    // In 24 binary places, whose upper and lower halves are counted in 64ths of a millionth.
    const auto places = static_cast<std::uint32_t>(magnitude * 0x1p24);
    const std::uint32_t upper = (places >> 12 & 0xFFF) * 15625;
    const std::uint32_t lower = ((places & 0xFFF) * 15625 + 2048) >> 12;
    const auto micro = static_cast<std::int32_t>((places >> 24) * degree + ((upper + lower + 32) >> 6));
    return angle < 0 ? -micro : micro;
}
