// The pens of what the system itself draws: menus, requesters, title bars.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "graphics.hpp"
#include "surface.hpp"

namespace host {

enum class look { ground, text, faint, shine, shadow, chosen, chosen_text };

class system_pens {
public:
    explicit system_pens(ColorMap* colours);
    system_pens(const system_pens&) = delete;
    system_pens& operator=(const system_pens&) = delete;
    ~system_pens();

    std::int32_t operator[](look part) const { return pens_[static_cast<std::size_t>(part)]; }

private:
    ColorMap* colours_;
    std::array<std::int32_t, 7> pens_{};
};

void fill(RastPort& port, std::int32_t pen, const area& place);
// The line's highest letters begin one row below its top.
void write(RastPort& port, std::int32_t pen, int x, int top, std::string_view text);

}  // namespace host
