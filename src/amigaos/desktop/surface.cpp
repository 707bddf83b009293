/*
 * Keeps account of what changes in a picture: the area that was painted since `take_change` last
 * asked, and, if `keeps_texts` is set, which texts can be read where. The painting itself isn't
 * done here; whoever paints notes it. Painting drops the texts that it covers, so a new text is
 * noted after its background, or it would be dropped as well.
 */
#include "surface.hpp"

#include <algorithm>
#include <utility>

namespace host {
namespace {

// Painting over its middle makes a text unreadable.
bool has_middle_of(const area& painted, const area& text)
{
    return painted.contains(text.x + text.width / 2, text.y + text.height / 2);
}

}  // namespace

area area::meeting(const area& other) const
{
    const int left = std::max(x, other.x);
    const int top = std::max(y, other.y);
    const int right = std::min(x + width, other.x + other.width);
    const int bottom = std::min(y + height, other.y + other.height);
    // Areas that just touch have nothing in common: x 0 with width 10 and x 10 give left 10 and
    // right 10.
    return right > left && bottom > top ? area{left, top, right - left, bottom - top} : area{};
}

area area::around(const area& other) const
{
    // An empty area must not count, or its position would stretch the result towards it.
    if (is_empty())
        return other;
    if (other.is_empty())
        return *this;
    const int left = std::min(x, other.x);
    const int top = std::min(y, other.y);
    const int right = std::max(x + width, other.x + other.width);
    const int bottom = std::max(y + height, other.y + other.height);
    return {left, top, right - left, bottom - top};
}

surface::surface(int width, int height)
    : width_(std::max(width, 0)), height_(std::max(height, 0)), pixels_(columns() * static_cast<std::size_t>(height_))
{
}

void surface::note_change(const area& painted)
{
    // One rectangle holds all changes, so it may cover more than was painted: {0, 0, 10, 10} and
    // {20, 5, 5, 5} become {0, 0, 25, 10}.
    changed_ = changed_.around(painted.meeting(whole()));
    if (keeps_texts)
        std::erase_if(texts_, [&painted](const written_text& one) { return has_middle_of(painted, one.place); });
}

area surface::take_change()
{
    return std::exchange(changed_, {});
}

void surface::note_text(const area& place, std::string_view text)
{
    if (keeps_texts && !place.meeting(whole()).is_empty())
        texts_.push_back({place, std::string(text)});
}

void surface::note_copy(const surface& from, const area& part, int x, int y)
{
    if (!keeps_texts)
        return;
    // It may be the same picture.
    const std::vector<written_text> all = from.texts_;
    // Texts whose middle lies in the part move along with it: one at x 30, copied from part x 20
    // to x 100, is noted at 110.
    for (const written_text& one : all)
        if (has_middle_of(part, one.place))
            texts_.push_back(
                {{one.place.x - part.x + x, one.place.y - part.y + y, one.place.width, one.place.height}, one.text});
}

}  // namespace host
