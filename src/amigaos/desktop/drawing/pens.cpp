/*
 * Keeps a table of pens with their colours and counts who uses each. Asking for a colour shares a
 * pen that is near enough, else takes a free one, else settles for the nearest if the caller
 * allows it. Each pen obtained adds a user, and a release takes one away; at none the pen is free
 * for another colour. The functions at the end translate between 32-bit components and the table's
 * 0xRRGGBB.
 */
#include "pens.hpp"

#include <algorithm>
#include <limits>

#include "bitmap.hpp"

namespace host {
namespace {

// The Workbench's: grey, black, white, blue.
constexpr std::array<std::uint32_t, 4> workbench_colours{0xAAAAAA, 0x000000, 0xFFFFFF, 0x6688BB};

// The square of a distance that the eye doesn't see: four steps of each component.
constexpr std::int32_t near_enough = 48;

// The sum of squares over the three components. 0xAAAAAA and 0xAEAEAE are 4 apart in each, which
// gives 3 * 16 = 48, still near enough.
std::int32_t distance(std::uint32_t one, std::uint32_t other)
{
    std::int32_t sum = 0;
    for (const int shift : {0, 8, 16}) {
        const std::int32_t apart =
            static_cast<std::int32_t>(one >> shift & 0xFF) - static_cast<std::int32_t>(other >> shift & 0xFF);
        sum += apart * apart;
    }
    return sum;
}

std::uint32_t colour_of_components(std::uint32_t red, std::uint32_t green, std::uint32_t blue)
{
    // Only the upper 8 bits of each component count.
    return red >> 24 << 16 | green >> 24 << 8 | blue >> 24;
}

constexpr std::uint32_t widened(std::uint32_t component)
{
    // Repeats the byte, so that 0xFF becomes the full 0xFFFFFFFF and the upper 8 bits give the
    // same colour back. The mask lets callers pass a colour that is merely shifted.
    return (component & 0xFF) * 0x01010101U;
}

}  // namespace

// The first pens begin with one user, the screen itself. So they can be shared from the start, and
// they don't become free while callers release just what they obtained.
pen_table::pen_table(std::span<const std::uint32_t> first, std::uint32_t count)
{
    Count = std::min<std::uint32_t>(count, 256);
    for (std::size_t i = 0; i < std::min<std::size_t>(first.size(), Count); ++i)
        pens_[i] = {first[i], 1, false};
}

// Of those that are shared.
std::int32_t pen_table::nearest(std::uint32_t colour) const
{
    std::int32_t best = -1;
    std::int32_t shortest = std::numeric_limits<std::int32_t>::max();
    for (std::uint32_t i = 0; i < Count; ++i) {
        const entry& pen = pens_[i];
        const std::int32_t apart = distance(pen.colour, colour);
        // Of pens equally near, the lowest number wins.
        if (pen.users > 0 && !pen.is_exclusive && apart < shortest) {
            best = static_cast<std::int32_t>(i);
            shortest = apart;
        }
    }
    return best;
}

std::int32_t pen_table::free_pen() const
{
    const auto end = pens_.begin() + Count;
    const auto found = std::find_if(pens_.begin(), end, [](const entry& pen) { return pen.users == 0; });
    return found != end ? static_cast<std::int32_t>(found - pens_.begin()) : -1;
}

std::int32_t pen_table::obtain_best(std::uint32_t colour, const BestPenTags& tags)
{
    const std::int32_t tolerance = tags.OBP_Precision == PRECISION_EXACT ? 0 : near_enough;
    const std::int32_t pen = nearest(colour);
    // `pen` is checked first because `at` keeps only 8 bits: -1 would become pen 255.
    const bool is_good = pen >= 0 && distance(at(pen).colour, colour) <= tolerance;
    if (!is_good) {
        // A free pen with the exact colour is better than sharing one that is visibly off.
        if (const std::int32_t fresh = free_pen(); fresh >= 0) {
            at(fresh) = {colour, 1, false};
            return fresh;
        }
        if (pen < 0 || tags.OBP_FailIfBad)
            return -1;
    }
    ++at(pen).users;
    return pen;
}

std::int32_t pen_table::obtain(std::int32_t pen, std::uint32_t colour, std::uint32_t flags)
{
    const std::int32_t number = pen == ANY_PEN ? free_pen() : pen;
    // This also catches the -1 of `free_pen` when all are in use.
    if (!has(number))
        return -1;
    entry& wanted = at(number);
    const bool for_itself = (flags & PEN_EXCLUSIVE) != 0;
    // A pen in use can't be taken for oneself, and one that somebody has for himself can't be
    // shared.
    if (wanted.users > 0 && (for_itself || wanted.is_exclusive))
        return -1;
    // Whoever shares a pen can't change its colour.
    if (wanted.users == 0 && (flags & PEN_NO_SETCOLOR) == 0)
        wanted.colour = colour;
    ++wanted.users;
    wanted.is_exclusive = for_itself;
    return number;
}

void pen_table::release(std::int32_t pen)
{
    // Unknown or free pens are ignored, so the count can't fall below 0. The colour stays until
    // the pen is obtained again.
    if (has(pen) && at(pen).users > 0 && --at(pen).users == 0)
        at(pen).is_exclusive = false;
}

std::unique_ptr<ColorMap> make_colours(const screen_kind& screen)
{
    if (!screen.palette.empty())
        return std::make_unique<pen_table>(screen.palette, static_cast<std::uint32_t>(screen.palette.size()));
    // A depth of 2 gives 4 pens, a depth of 24 is held to 8 bits and gives 256.
    return std::make_unique<pen_table>(workbench_colours, 1U << std::clamp(screen.depth, 1, 8));
}

}  // namespace host

std::int32_t ObtainBestPen(ColorMap* colours, std::uint32_t red, std::uint32_t green, std::uint32_t blue,
                           const BestPenTags& tags)
{
    // The cast relies on every ColorMap being a `pen_table`. Null isn't allowed here, though
    // `colour_of` takes it.
    return static_cast<host::pen_table*>(colours)->obtain_best(host::colour_of_components(red, green, blue), tags);
}

std::int32_t ObtainPen(ColorMap* colours, std::int32_t pen, std::uint32_t red, std::uint32_t green, std::uint32_t blue,
                       std::uint32_t flags)
{
    return static_cast<host::pen_table*>(colours)->obtain(pen, host::colour_of_components(red, green, blue), flags);
}

void ReleasePen(ColorMap* colours, std::int32_t pen)
{
    static_cast<host::pen_table*>(colours)->release(pen);
}

void GetRGB32(const ColorMap* colours, std::uint32_t first, std::uint32_t count, RGB32* table)
{
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::uint32_t colour = host::colour_of(colours, static_cast<std::int32_t>(first + i));
        table[i] = {host::widened(colour >> 16), host::widened(colour >> 8), host::widened(colour)};
    }
}
