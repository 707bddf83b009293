#include "surface.hpp"

#include <algorithm>
#include <utility>

namespace host {

area area::meeting(const area& other) const
{
    const int left = std::max(x, other.x);
    const int top = std::max(y, other.y);
    const int right = std::min(x + width, other.x + other.width);
    const int bottom = std::min(y + height, other.y + other.height);
    return right > left && bottom > top ? area{left, top, right - left, bottom - top} : area{};
}

area area::around(const area& other) const
{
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

area surface::take_change()
{
    return std::exchange(changed_, {});
}

}  // namespace host
