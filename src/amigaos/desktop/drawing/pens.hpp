// The colours behind a screen's pens.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "graphics.hpp"

namespace host {

class pen_table final : public ColorMap {
public:
    // Pens that are the screen's own from the start, and how many there can be.
    pen_table(std::span<const std::uint32_t> first, std::uint32_t count);

    // Pens have 8 bits, so that there is a colour for every number.
    std::uint32_t colour(std::int32_t pen) const { return pens_[static_cast<std::uint8_t>(pen)].colour; }

    std::int32_t obtain_best(std::uint32_t colour, const BestPenTags& tags);
    std::int32_t obtain(std::int32_t pen, std::uint32_t colour, std::uint32_t flags);
    void release(std::int32_t pen);

private:
    struct entry {
        std::uint32_t colour = 0;
        std::uint32_t users = 0;
        bool is_exclusive = false;
    };

    std::int32_t nearest(std::uint32_t colour) const;
    std::int32_t free_pen() const;
    bool has(std::int32_t pen) const { return pen >= 0 && pen < static_cast<std::int32_t>(Count); }
    entry& at(std::int32_t pen) { return pens_[static_cast<std::uint8_t>(pen)]; }

    std::array<entry, 256> pens_{};
};

inline std::uint32_t colour_of(const ColorMap* colours, std::int32_t pen)
{
    return colours != nullptr ? static_cast<const pen_table*>(colours)->colour(pen) : 0;
}

}  // namespace host
