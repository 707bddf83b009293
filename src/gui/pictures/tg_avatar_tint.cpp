/*
 * Measures how far colours lie apart and uses this to pick one colour, pick a pair to mix, or
 * gather many colours into a few groups. The single searches share one loop and differ in the
 * distance they pass to it. The pair search first narrows the colours to a shortlist, then tries
 * the mixtures. Grouping takes colours from the heaviest down, sums each group, and finally
 * renumbers the groups by their total weight.
 */
#include "tg_avatar_tint.hpp"

#include <algorithm>
#include <numeric>

namespace {

std::uint32_t square(int value)
{
    return static_cast<std::uint32_t>(value * value);
}

std::uint32_t rgb_distance(tg_rgb one, tg_rgb other)
{
    return square(one.red - other.red) + square(one.green - other.green) + square(one.blue - other.blue);
}

struct ycc {
    int bright;
    int blue;
    int red;
};

// Brightness and two tint differences in whole numbers, with weights scaled by 256. The brightness
// weights add up to 256 and each tint's weights to 0, so a grey has tints of 0. Adding 32768 keeps
// the sum from going negative before the shift, and taking off 128 undoes it. Pure red, 255/0/0,
// gives bright 76, blue -43 and red 127.
ycc tg_avatar_ycc(tg_rgb colour)
{
    const auto [red, green, blue] = colour;
    return {(77 * red + 150 * green + 29 * blue) >> 8, ((128 * blue - 43 * red - 85 * green + 32768) >> 8) - 128,
            ((128 * red - 107 * green - 21 * blue + 32768) >> 8) - 128};
}

// No flags at all means that every colour may be used; otherwise there must be a flag for each
// index asked for.
bool is_allowed(std::span<const bool> allowed, std::size_t index)
{
    return allowed.empty() || allowed[index];
}

template <class function>
std::optional<tg_avatar_match> nearest(tg_rgb colour, std::span<const tg_rgb> colours, std::span<const bool> allowed,
                                       function distance_of)
{
    std::optional<tg_avatar_match> best;
    for (std::size_t i = 0; i < colours.size(); ++i) {
        if (!is_allowed(allowed, i))
            continue;
        const std::uint32_t distance = distance_of(colour, colours[i]);
        // Strictly less, so the earlier of two equally near colours stays.
        if (!best || distance < best->distance)
            best = {i, distance};
    }
    return best;
}

// The nearest tints, up to eight, the nearest first.
class shortlist {
public:
    explicit shortlist(std::size_t room) : room_(std::min(room, matches_.size())) {}

    // Keeps the list sorted by distance. With room for 3 and distances 5, 9, 12, an offer of 7
    // finds place 1, 9 moves up, 12 drops out, and 5, 7, 9 remain. An equal distance goes behind
    // those already there.
    void offer(const tg_avatar_match& match)
    {
        std::size_t place = count_;
        while (place > 0 && match.distance < matches_[place - 1].distance)
            --place;
        // A full list and nothing farther in it than the offer, or a list without room.
        if (place == room_)
            return;
        // Counted before the shift, so that the range shifted includes the new slot while the list
        // still grows.
        count_ = std::min(count_ + 1, room_);
        std::shift_right(matches_.begin() + place, matches_.begin() + count_, 1);
        matches_[place] = match;
    }
    std::span<const tg_avatar_match> matches() const { return std::span(matches_).first(count_); }

private:
    std::array<tg_avatar_match, 8> matches_{};
    std::size_t room_;
    std::size_t count_ = 0;
};

tg_rgb mixed(tg_rgb one, tg_rgb other)
{
    const auto mean = [](int first, int second) { return static_cast<std::uint8_t>((first + second + 1) / 2); };
    return {mean(one.red, other.red), mean(one.green, other.green), mean(one.blue, other.blue)};
}

}  // namespace

std::optional<tg_avatar_match> tg_avatar_nearest(tg_rgb colour, std::span<const tg_rgb> palette)
{
    return nearest(colour, palette, {}, rgb_distance);
}

// Tint differences count three times as much as brightness. Greys of 100 and 130 are 900 apart,
// while a difference of 20 in one tint alone already makes 1200.
std::uint32_t tg_avatar_tint_distance(tg_rgb one, tg_rgb other)
{
    const ycc first = tg_avatar_ycc(one);
    const ycc second = tg_avatar_ycc(other);
    return 3 * (square(first.blue - second.blue) + square(first.red - second.red)) +
           square(first.bright - second.bright);
}

std::optional<tg_avatar_match> tg_avatar_nearest_tint(tg_rgb colour, std::span<const tg_rgb> tints,
                                                      std::span<const bool> allowed)
{
    return nearest(colour, tints, allowed, tg_avatar_tint_distance);
}

std::optional<tg_avatar_tint_pair> tg_avatar_best_tint_pair(tg_rgb colour, std::span<const tg_rgb> tints,
                                                            std::span<const bool> allowed, std::size_t candidates)
{
    shortlist list(candidates);
    for (std::size_t i = 0; i < tints.size(); ++i)
        if (is_allowed(allowed, i))
            list.offer({i, tg_avatar_tint_distance(colour, tints[i])});

    std::optional<tg_avatar_tint_pair> best;
    // Dropping the front entry each round tries each pair once, at most 28 for eight candidates. A
    // colour isn't paired with itself, so fewer than two candidates give no pair.
    for (std::span rest = list.matches(); rest.size() > 1; rest = rest.subspan(1)) {
        const std::size_t first = rest[0].index;
        for (const tg_avatar_match& second : rest.subspan(1)) {
            const std::uint32_t distance = tg_avatar_tint_distance(colour, mixed(tints[first], tints[second.index]));
            if (!best || distance < best->distance)
                best = {first, second.index, distance};
        }
    }
    return best;
}

namespace {

// The sum of a group's colours, each as often as it has pixels.
struct tint_sum {
    // 64 bits, because a 32-bit weight times a channel of up to 255 doesn't fit in 32.
    std::uint64_t red = 0;
    std::uint64_t green = 0;
    std::uint64_t blue = 0;
    std::uint64_t weight = 0;

    void add(const tg_avatar_tint& tint)
    {
        red += std::uint64_t{tint.weight} * tint.colour.red;
        green += std::uint64_t{tint.weight} * tint.colour.green;
        blue += std::uint64_t{tint.weight} * tint.colour.blue;
        weight += tint.weight;
    }
    tg_avatar_tint mean() const
    {
        // Half the weight is added to round to the nearest. Three pixels of 10 and one of 20 give
        // (50 + 2) / 4 = 13. The weight must not be 0, which holds for each group counted, as it
        // begins with a colour that has pixels.
        const auto channel = [&](std::uint64_t sum) { return static_cast<std::uint8_t>((sum + weight / 2) / weight); };
        return {{channel(red), channel(green), channel(blue)}, static_cast<std::uint32_t>(weight)};
    }
};

using order = std::array<std::uint8_t, tg_avatar_most_tints>;

// The items' numbers, the heaviest item's first.
template <class item>
std::span<const std::uint8_t> by_weight(std::span<const item> items, order& room)
{
    const std::span numbers = std::span(room).first(items.size());
    std::iota(numbers.begin(), numbers.end(), std::uint8_t{0});
    // Equal weights fall back to the lower number, which makes the order, and so the groups, the
    // same on each run.
    std::ranges::sort(numbers, [&](std::uint8_t one, std::uint8_t other) {
        return items[one].weight != items[other].weight ? items[one].weight > items[other].weight : one < other;
    });
    return numbers;
}

}  // namespace

tg_avatar_tint_grouping tg_avatar_tint_groups(std::span<const tg_avatar_tint> tints, std::uint32_t threshold,
                                              std::size_t most_groups)
{
    tints = tints.first(std::min(tints.size(), tg_avatar_most_tints));
    // At least one group, so that there is a seed to fall back on once the groups are used up.
    most_groups = std::clamp<std::size_t>(most_groups, 1, tg_avatar_most_groups);
    tg_avatar_tint_grouping result;
    // Each group is known by its first colour, which is its heaviest one.
    std::array<tg_rgb, tg_avatar_most_groups> seeds;
    std::array<tint_sum, tg_avatar_most_groups> sums;
    order room;
    for (const std::uint8_t index : by_weight(tints, room)) {
        const tg_avatar_tint& tint = tints[index];
        // The weights only fall from here, so the remaining colours have no pixels either and keep
        // an empty group_of.
        if (tint.weight == 0)
            break;
        const std::span known = std::span(seeds).first(result.count);
        const auto is_near = [&](tg_rgb seed) { return tg_avatar_tint_distance(tint.colour, seed) < threshold; };
        // The first seed within the threshold wins, even if a later one is nearer. With none near,
        // this equals result.count, the number a new group would get.
        auto group = static_cast<std::size_t>(std::ranges::find_if(known, is_near) - known.begin());
        // Has to be asked before the next case: when the groups are full both are true, and a new
        // seed would go past the limit. The colour joins the nearest seed, however far.
        if (group == most_groups)
            group = tg_avatar_nearest_tint(tint.colour, known)->index;
        else if (group == result.count)
            seeds[result.count++] = tint.colour;
        sums[group].add(tint);
        result.group_of[index] = static_cast<std::uint8_t>(group);
    }

    // Groups were numbered by their heaviest colour, not their total. If group 0 has one colour of
    // 10 pixels and group 1 has 9 and 8, group 1 gets rank 0 with 17. The ranks then replace the
    // old numbers in group_of.
    order ranks{};
    std::size_t rank = 0;
    for (const std::uint8_t group : by_weight(std::span<const tint_sum>(sums).first(result.count), room)) {
        result.groups[rank] = sums[group].mean();
        ranks[group] = static_cast<std::uint8_t>(rank++);
    }
    for (std::optional<std::uint8_t>& group : result.group_of)
        if (group)
            group = ranks[*group];
    return result;
}
