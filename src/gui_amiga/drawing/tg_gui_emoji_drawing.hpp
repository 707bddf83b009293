// The emoji of the window's text, from the built-in sheet.
#pragma once

#include "tg_avatar_tint.hpp"
#include "tg_emoji_sheet.hpp"
#include "tg_gui_pens.hpp"
#include "tg_gui_true_colour.hpp"

// The pens for the sheet's colours.
//
// A screen with few colours belongs to all its programs. There only some pens are claimed, for the tints that
// most emoji share, and every colour gets the nearest one that is on the screen already, or two that are mixed
// in a chequered pattern.
class tg_gui_emoji_pens {
public:
    explicit tg_gui_emoji_pens(tg_gui_pens& pens);
    tg_gui_emoji_pens(const tg_gui_emoji_pens&) = delete;
    tg_gui_emoji_pens& operator=(const tg_gui_emoji_pens&) = delete;
    ~tg_gui_emoji_pens();

    struct shade {
        std::int32_t pen = 0;
        std::optional<std::int32_t> second;  // for every other pixel
    };
    // By the sheet's index, from 1.
    const shade& of(std::uint8_t index) const { return shades_[index - std::size_t{1}]; }

private:
    struct screen_colours;

    bool hold(std::int32_t pen);
    std::size_t claim(std::span<const tg_rgb> tints);
    shade nearest(tg_rgb colour, screen_colours& screen);
    void take_from_screen();
    void log_groups(std::span<const tg_avatar_tint> palette, const tg_avatar_tint_grouping& grouping,
                    const screen_colours& screen) const;

    ColorMap* colours_;
    std::uint32_t depth_;
    std::vector<std::int32_t> held_;
    std::array<shade, tg_emoji_sheet_palette.size()> shades_{};
};

// Scaled to a square. False when the bitmap takes no true colours.
bool tg_gui_emoji_draw_rgb(tg_gui_true_colour& true_colour, tg_gui_target& target, bool is_window,
                           std::uint32_t sheet_index, std::int32_t x, std::int32_t y, std::int32_t size);
void tg_gui_emoji_draw_pens(const tg_gui_emoji_pens& pens, const tg_gui_target& target, std::uint32_t sheet_index,
                            std::int32_t x, std::int32_t y, std::int32_t size);
