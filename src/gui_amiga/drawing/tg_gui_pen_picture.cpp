/*
 * Turns a picture in true colours into one byte per pixel, the number of a pen, and paints that at
 * any size. map_rows() does the first part in portions and goes on where the last call ended.
 * draw() then copies from a bitmap that scale() keeps for the latest size, or paints runs of
 * pixels when there can be no such bitmap. The mapping should be complete before the first draw,
 * as rows that are mapped later don't renew a bitmap of the same size.
 */
#include "tg_gui_pen_picture.hpp"

#include <algorithm>

#include "cybergraphics.hpp"
#include "exec.hpp"
#include "tg_log.hpp"
#include "tg_platform.hpp"

namespace {

constexpr std::uint32_t bits_of_pens = 8;

int dither_level(std::int32_t dithering)
{
    constexpr std::array levels{4, 2, 0};
    // A negative choice becomes a huge number here, so it ends up at the first level like others
    // out of range.
    const auto choice = static_cast<std::size_t>(dithering);
    return levels[choice < levels.size() ? choice : 0];
}

// Bitmaps without a graphics card lie in the memory that the whole system shares for them.
bool has_room(const BitMap* screen, std::uint32_t depth, tg_image_size size)
{
    constexpr std::uint64_t others = 262144;
    const tg_gui_library cybergraphics("cybergraphics.library", 40);
    if (cybergraphics && GetCyberMapAttr(screen, CYBRMATTR_ISCYBERGFX) != 0)
        return true;
    // Rows of a plane are made of whole 16-bit words: a width of 100 takes 7 words, or 14 bytes.
    // The sum over all planes has to fit in the largest free block and leave 262144 bytes besides.
    const std::uint64_t row = static_cast<std::uint32_t>(size.width + 15) / 16 * 2;
    return AvailMem(MEMF_CHIP | MEMF_LARGEST) >= row * static_cast<std::uint32_t>(size.height) * depth + others;
}

}  // namespace

tg_gui_pen_picture::tg_gui_pen_picture(tg_image_size size)
    : pens_(static_cast<std::size_t>(size.width) * static_cast<std::size_t>(size.height)), size_(size)
{
}

bool tg_gui_pen_picture::map_rows(const tg_gui_picture& picture, tg_gui_pens& pens, std::int32_t dithering, int rows)
{
    const int level = dither_level(dithering);
    const int end = rows_ + std::min(rows, size_.height - rows_);
    for (; rows_ < end; ++rows_) {
        const auto row = static_cast<int>(std::int64_t{rows_} * picture.size.height / size_.height);
        // offset_of() counts bytes at three per pixel, and here each pixel has one, hence the
        // division.
        std::uint8_t* to = &pens_[size_.offset_of(0, rows_) / 3];
        for (int x = 0; x < size_.width; ++x) {
            const auto column = static_cast<int>(std::int64_t{x} * picture.size.width / size_.width);
            const std::uint8_t* const from = &picture.rgb[picture.size.offset_of(column, row)];
            // The dithering goes by the place in this picture, not in the source, so the pattern
            // is regular in what is shown.
            const std::optional<std::int32_t> pen =
                pens.of_picture(tg_image_ordered_dither_rgb_level({from[0], from[1], from[2]}, x, rows_, level));
            // rows_ still has the number of this row, so another call would begin the row anew.
            if (!pen)
                return false;
            *to++ = static_cast<std::uint8_t>(*pen);
        }
    }
    return true;
}

// The nearest pixel counts.
std::uint8_t tg_gui_pen_picture::at(const tg_gui_rect& box, std::int32_t x, std::int32_t y) const
{
    // In a box at 10 that is 200 wide, x = 60 of a picture 100 wide is column 50 * 100 / 200 = 25.
    // The box must not be empty, and the point has to lie in it.
    const auto column = static_cast<int>(std::int64_t{x - box.x} * size_.width / box.width);
    const auto row = static_cast<int>(std::int64_t{y - box.y} * size_.height / box.height);
    return pens_[size_.offset_of(column, row) / 3];
}

bool tg_gui_pen_picture::scale(const BitMap* screen, tg_image_size size)
{
    constexpr int largest = 4096;
    const std::uint32_t depth = GetBitMapAttr(screen, BMA_DEPTH);
    if (scaled_ != nullptr && scaled_size_ == size)
        return true;
    // The old bitmap goes first, so that its memory counts as free when room is looked for.
    scaled_.reset();
    if (!size.fits(largest) || depth > bits_of_pens || !has_room(screen, depth, size))
        return false;
    const std::int64_t start = tg_platform_milliseconds();
    scaled_.reset(AllocBitMap(size.width, size.height, depth, 0, screen));
    if (scaled_ == nullptr)
        return false;
    scaled_size_ = size;
    RastPort port;
    InitRastPort(&port);
    port.BitMap = scaled_.get();
    if (size == size_) {
        WriteChunkyPixels(&port, 0, 0, size.width - 1, size.height - 1, pens_.data(), size.width);
    } else {
        const tg_gui_rect box{0, 0, size.width, size.height};
        std::vector<std::uint8_t> row(static_cast<std::size_t>(size.width));
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x)
                row[static_cast<std::size_t>(x)] = at(box, x, y);
            WriteChunkyPixels(&port, 0, y, size.width - 1, y, row.data(), size.width);
        }
    }
    tg_gui_log("photo: pen frame %dx%d depth %lu in %lu ms (chunky)", size.width, size.height, depth,
               tg_platform_milliseconds() - start);
    return true;
}

void tg_gui_pen_picture::draw(const tg_gui_target& target, const tg_gui_rect& box, const tg_gui_rect& clip)
{
    const tg_gui_rect seen = box.meeting(clip).meeting(target.whole());
    if (seen.is_empty())
        return;
    // The bitmap has the size of the whole box, not of the part that is seen. So a box that only
    // moves or is clipped differently needs just another copy.
    if (scale(target.port->BitMap, {box.width, box.height}))
        BltBitMapRastPort(scaled_.get(), seen.x - box.x, seen.y - box.y, target.port, target.x + seen.x,
                          target.y + seen.y, seen.width, seen.height, MINTERM_COPY);
    else
        draw_runs(target, box, seen);
}

// Neighbours with the same pen at once.
void tg_gui_pen_picture::draw_runs(const tg_gui_target& target, const tg_gui_rect& box, const tg_gui_rect& seen) const
{
    for (std::int32_t y = seen.y; y < seen.bottom(); ++y)
        for (std::int32_t x = seen.x; x < seen.right();) {
            const std::int32_t begin = x;
            // Pixels are looked up by the whole box, so clipping doesn't shift the picture.
            const std::uint8_t pen = at(box, x, y);
            while (x < seen.right() && at(box, x, y) == pen)
                ++x;
            SetAPen(target.port, pen);
            RectFill(target.port, target.x + begin, target.y + y, target.x + x - 1, target.y + y);
        }
}
