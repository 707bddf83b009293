// A picture in a screen's pens, for screens with few colours and for those that take no others. It is made as large as
// it will be shown: the pattern that stands for further colours would show others when it is scaled.
#pragma once

#include <memory>
#include <vector>

#include "tg_gui_pens.hpp"
#include "tg_gui_true_colour.hpp"

class tg_gui_pen_picture {
public:
    explicit tg_gui_pen_picture(tg_image_size size);

    tg_image_size size() const { return size_; }
    bool is_complete() const { return rows_ == size_.height; }
    // Finds pens for some more rows of one and the same picture in true colours. The dithering is the user's choice:
    // 0 full, 1 light, 2 off. False when the screen has no pen at all.
    bool map_rows(const tg_gui_picture& picture, tg_gui_pens& pens, std::int32_t dithering, int rows);
    // As it fills the box, as far as `clip` and the target go.
    void draw(const tg_gui_target& target, const tg_gui_rect& box, const tg_gui_rect& clip);

private:
    struct free_bitmap {
        void operator()(BitMap* bitmap) const
        {
            WaitBlit();
            FreeBitMap(bitmap);
        }
    };

    std::uint8_t at(const tg_gui_rect& box, std::int32_t x, std::int32_t y) const;
    bool scale(const BitMap* screen, tg_image_size size);
    void draw_runs(const tg_gui_target& target, const tg_gui_rect& box, const tg_gui_rect& seen) const;

    std::vector<std::uint8_t> pens_;
    tg_image_size size_;
    int rows_ = 0;
    // As it was drawn last, which is faster to copy.
    std::unique_ptr<BitMap, free_bitmap> scaled_;
    tg_image_size scaled_size_;
};
