/*
 * Chooses a pen, or two for a chequered pattern, for each colour of the emoji sheet. On deep
 * screens the colours go through the pool that pictures share, and those pens stay with
 * tg_gui_pens. On others the sheet's colours are weighed and grouped, some pens are claimed for
 * the groups, and then every colour in use is matched with what the screen shows. Pens obtained
 * here are in held_, once each, and the destructor releases them, so the colour map has to outlive
 * the object.
 */
#include <algorithm>

#include "tg_format.hpp"
#include "tg_gui_emoji_drawing.hpp"
#include "tg_log.hpp"
#include "tg_text.hpp"

namespace {

constexpr std::size_t palette_size = tg_emoji_sheet_palette.size();

// How many pixels of the whole sheet have each colour.
std::array<tg_avatar_tint, palette_size> weighted_palette()
{
    std::array<tg_avatar_tint, palette_size> tints;
    for (std::size_t i = 0; i < palette_size; ++i)
        tints[i].colour = tg_emoji_sheet_palette[i];
    for (const auto& glyph : tg_emoji_sheet_pixels)
        for (const std::uint8_t index : glyph.indices)
            if (index > 0)
                ++tints[index - std::size_t{1}].weight;
    return tints;
}

// They are only counted: somebody else may want them.
std::size_t count_free_pens(ColorMap* colours)
{
    // Pens are taken until none is left or 256 are reached, and all go back before the return.
    // PEN_NO_SETCOLOR leaves the colours on screen as they are meanwhile.
    constexpr std::size_t most = 256;
    std::vector<std::int32_t> taken;
    while (taken.size() < most) {
        const std::int32_t pen = ObtainPen(colours, ANY_PEN, 0, 0, 0, PEN_EXCLUSIVE | PEN_NO_SETCOLOR);
        if (pen < 0)
            break;
        taken.push_back(pen);
    }
    for (const std::int32_t pen : taken)
        ReleasePen(colours, pen);
    return taken.size();
}

std::size_t count_colours(const ColorMap& colours, std::uint32_t depth)
{
    // A depth of 4 gives 16 colours, or fewer if the map has fewer entries. The result is never
    // above 256, which screen_colours needs for its array.
    return std::min<std::uint32_t>(colours.Count, depth <= 8 ? 1U << depth : 256U);
}

}  // namespace

// The screen's colours as they were when this was made, with the pen's number as the index. A pen
// that can't be held is struck out in usable, and stays so for all colours that are matched later.
struct tg_gui_emoji_pens::screen_colours {
    std::vector<tg_rgb> rgb;
    std::array<bool, 256> usable{};

    screen_colours(const ColorMap* colours, std::size_t count) : rgb(count)
    {
        std::vector<RGB32> table(count);
        GetRGB32(colours, 0, static_cast<std::uint32_t>(count), table.data());
        std::ranges::transform(table, rgb.begin(), [](const RGB32& each) {
            // GetRGB32 gives components of 32 bits with the significant ones at the top, so
            // 0x80808080 becomes 0x80.
            return tg_rgb{static_cast<std::uint8_t>(each.red >> 24), static_cast<std::uint8_t>(each.green >> 24),
                          static_cast<std::uint8_t>(each.blue >> 24)};
        });
        std::fill_n(usable.begin(), count, true);
    }
    std::span<const bool> allowed() const { return std::span(usable).first(rgb.size()); }
};

tg_gui_emoji_pens::tg_gui_emoji_pens(tg_gui_pens& pens) : colours_(pens.colours()), depth_(pens.depth())
{
    // Two colours are the least for this way, since nearest() falls back to pen 1 and log_groups()
    // looks that pen up in the table.
    if (!pens.is_deep() && count_colours(*colours_, depth_) >= 2) {
        take_from_screen();
        return;
    }
    std::ranges::transform(tg_emoji_sheet_palette, shades_.begin(), [&](tg_rgb colour) {
        return shade{pens.of_picture(colour).value_or(0), {}};
    });
}

tg_gui_emoji_pens::~tg_gui_emoji_pens()
{
    for (const std::int32_t pen : held_)
        ReleasePen(colours_, pen);
}

// A pen that is on the screen already, so that nobody changes it.
bool tg_gui_emoji_pens::hold(std::int32_t pen)
{
    // A second ObtainPen would need a second ReleasePen, but the destructor releases each entry
    // just once.
    if (std::ranges::find(held_, pen) != held_.end())
        return true;
    if (ObtainPen(colours_, pen, 0, 0, 0, PEN_NO_SETCOLOR) < 0)
        return false;
    held_.push_back(pen);
    return true;
}

// Gives the number of pens that weren't held before.
std::size_t tg_gui_emoji_pens::claim(std::span<const tg_rgb> tints)
{
    constexpr std::size_t most_claimed = 16;
    std::size_t claimed = 0;
    for (const tg_rgb tint : tints) {
        if (claimed == most_claimed)
            break;
        // With OBP_FailIfBad a tint gets no pen rather than a poor match. Such tints are passed
        // over and don't count towards the limit.
        const std::int32_t pen = tg_gui_amiga_obtain_rgb(colours_, tg_gui_rgb(tint), {.OBP_FailIfBad = true});
        if (pen < 0)
            continue;
        if (std::ranges::find(held_, pen) != held_.end()) {
            // The call above has counted one more use of a pen that is held already. That use is
            // given back, so that one entry in held_ still stands for one release.
            ReleasePen(colours_, pen);
            continue;
        }
        held_.push_back(pen);
        ++claimed;
    }
    return claimed;
}

// Tries the closest single pen first, and a pair only when that is far off. Any pen in the result
// has been held, except for the last resort, pen 1, when no pen could be.
tg_gui_emoji_pens::shade tg_gui_emoji_pens::nearest(tg_rgb colour, screen_colours& screen)
{
    constexpr std::uint32_t far_off = 1200;
    constexpr std::size_t candidates = 8;
    std::optional<tg_avatar_match> single = tg_avatar_nearest_tint(colour, screen.rgb, screen.allowed());
    // Each failure strikes out one pen, so the search ends at the latest when none is left.
    while (single && !hold(static_cast<std::int32_t>(single->index))) {
        screen.usable[single->index] = false;
        single = tg_avatar_nearest_tint(colour, screen.rgb, screen.allowed());
    }
    if (!single)
        return {1, {}};
    const auto pen = static_cast<std::int32_t>(single->index);
    if (single->distance <= far_off)
        return {pen, {}};
    // A pattern is seen as such, so it has to be much better.
    const auto pair = tg_avatar_best_tint_pair(colour, screen.rgb, screen.allowed(), candidates);
    // The pair has to be below six tenths of the single distance: for 2000, a pair at 1199 is
    // taken and one at 1200 isn't. The products are made in 64 bits so that they can't overflow.
    // Holding comes last, so that no pens are held for a pair that is turned down by its distance.
    if (!pair || std::uint64_t{pair->distance} * 10 >= std::uint64_t{single->distance} * 6 ||
        !hold(static_cast<std::int32_t>(pair->first)) || !hold(static_cast<std::int32_t>(pair->second)))
        return {pen, {}};
    return {static_cast<std::int32_t>(pair->first), static_cast<std::int32_t>(pair->second)};
}

void tg_gui_emoji_pens::take_from_screen()
{
    constexpr std::uint32_t same_tint = 1600;
    const auto palette = weighted_palette();
    const tg_avatar_tint_grouping grouping = tg_avatar_tint_groups(palette, same_tint, tg_avatar_most_groups);
    std::vector<tg_rgb> tints;
    for (std::size_t i = 0; i < grouping.count; ++i)
        tints.push_back(grouping.groups[i].colour);

    const std::size_t count = count_colours(*colours_, depth_);
    // This comes before claim(), or the claimed pens would be missing from the number. Without a
    // log nobody needs it, and the pens are left alone.
    const std::size_t free_pens = tg_gui_log_is_enabled() ? count_free_pens(colours_) : 0;
    const std::size_t claimed = claim(tints);
    // The table is read after claim(), so that it has the colours which the claimed pens have just
    // brought to the screen.
    screen_colours screen(colours_, count);
    for (std::size_t i = 0; i < palette_size; ++i)
        if (palette[i].weight > 0)
            shades_[i] = nearest(palette[i].colour, screen);
    if (!tg_gui_log_is_enabled())
        return;
    tg_gui_log("emoji: %d colours on screen, %d free; %d shades in %d groups, %d pens claimed", count, free_pens,
               std::ranges::count_if(palette, [](const tg_avatar_tint& tint) { return tint.weight > 0; }),
               grouping.count, claimed);
    log_groups(palette, grouping, screen);
}

// How the heaviest colour of each of the first groups is shown.
void tg_gui_emoji_pens::log_groups(std::span<const tg_avatar_tint> palette, const tg_avatar_tint_grouping& grouping,
                                   const screen_colours& screen) const
{
    constexpr std::size_t most_groups = 3;
    std::uint64_t all = 0;
    for (const tg_avatar_tint& tint : palette)
        all += tint.weight;
    for (std::size_t group = 0; group < std::min(grouping.count, most_groups); ++group) {
        // palette_size stands for none found yet. Of equal weights the first one stays.
        std::size_t heaviest = palette_size;
        for (std::size_t i = 0; i < palette_size; ++i)
            if (grouping.group_of[i] == group &&
                (heaviest == palette_size || palette[i].weight > palette[heaviest].weight))
                heaviest = i;
        if (heaviest == palette_size)
            continue;
        const auto& [colour, weight] = grouping.groups[group];
        const auto rgb_of = [&](std::int32_t pen) { return screen.rgb[static_cast<std::size_t>(pen)]; };
        const shade& shown = shades_[heaviest];
        const tg_rgb one = rgb_of(shown.pen);
        tg_plain_text<80> how;
        if (shown.second) {
            const tg_rgb two = rgb_of(*shown.second);
            tg_format(how, "pens %d+%d (%u,%u,%u)+(%u,%u,%u) dithered", shown.pen, *shown.second, one.red, one.green,
                      one.blue, two.red, two.green, two.blue);
        } else {
            tg_format(how, "pen %d (%u,%u,%u)", shown.pen, one.red, one.green, one.blue);
        }
        tg_gui_log("emoji: group %d (%u,%u,%u) %lu%% -> %s", group + 1, colour.red, colour.green, colour.blue,
                   weight * std::uint64_t{100} / all, how);
    }
}
