// The pens that a window holds on its screen: those of the painter's colours, shades between two of them
// for soft edges, and those that pictures share. All are put down when this goes.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "graphics.hpp"
#include "tg_gui_draw_ops.hpp"
#include "tg_gui_own_pen.hpp"
#include "tg_image.hpp"

constexpr std::uint32_t tg_gui_rgb(tg_rgb colour)
{
    return static_cast<std::uint32_t>(colour.red << 16 | colour.green << 8 | colour.blue);
}
constexpr tg_rgb tg_gui_rgb(std::uint32_t colour)
{
    return {static_cast<std::uint8_t>(colour >> 16), static_cast<std::uint8_t>(colour >> 8),
            static_cast<std::uint8_t>(colour)};
}

class tg_gui_pens {
public:
    tg_gui_pens(ColorMap* colours, std::uint32_t depth);
    tg_gui_pens(const tg_gui_pens&) = delete;
    tg_gui_pens& operator=(const tg_gui_pens&) = delete;
    ~tg_gui_pens();

    // More than 256 colours: pens are plenty, and edges can be soft.
    bool is_deep() const { return depth_ > 8; }
    std::uint32_t depth() const { return depth_; }
    ColorMap* colours() const { return colours_; }

    // Of one of the painter's colours.
    std::int32_t of(std::int32_t colour) const;
    // So many quarters of the way from the ground to the colour; none on screens with few colours.
    std::optional<std::int32_t> blended(std::uint32_t colour, std::uint32_t ground, int quarters);
    // For a picture's pixel: near ones share a pen, and more and more do so the fewer there are left.
    std::optional<std::int32_t> of_picture(tg_rgb colour);

private:
    std::int32_t hold(std::int32_t pen);
    void obtain_roles();
    void keep_texts_readable();
    std::optional<std::int32_t> add_to_pool(tg_rgb colour);
    void seed_pool();

    ColorMap* colours_;
    std::uint32_t depth_;
    std::vector<std::int32_t> held_;
    std::array<std::int32_t, 16 + 2 * tg_gui_colours> roles_{};
    // Colours, and the pens of each.
    std::vector<tg_rgb> blends_;
    std::vector<std::int32_t> blend_pens_;
    std::vector<tg_rgb> pool_;
    std::vector<std::int32_t> pool_pens_;
};
