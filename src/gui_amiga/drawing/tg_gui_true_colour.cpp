/*
 * Writes RGB pictures into bitmaps through cybergraphics.library and keeps those that must be
 * written to the window again after a copy of the buffer. The path from a picture to the screen
 * goes through works, which tries a target once and leaves the answer in it, then through scale
 * and write_pixels, piece by piece. Photos queued by write_later wait for replay, and a failure
 * there ends in give_up, which turns the whole path off. What the window's trial showed stays in
 * news_ until report logs it, so report has to follow once the layer is unlocked.
 */
#include "tg_gui_true_colour.hpp"

#include <algorithm>
#include <utility>

#include "cybergraphics.hpp"
#include "tg_log.hpp"

namespace {

// A bitmap of 8 bits or fewer holds pen numbers and not colours, so it doesn't count even where
// cybergraphics owns it.
bool has_true_colours(const RastPort* port)
{
    return port != nullptr && port->BitMap != nullptr && GetCyberMapAttr(port->BitMap, CYBRMATTR_ISCYBERGFX) != 0 &&
           GetCyberMapAttr(port->BitMap, CYBRMATTR_DEPTH) > 8;
}

// A driver may round what it stores.
bool is_pure(const std::uint8_t* pixel, std::size_t component)
{
    // The asked component must reach 200 and the other two stay at 55 or below: 248, 4, 0 passes
    // as red, 180, 0, 0 doesn't.
    for (std::size_t i = 0; i < 3; ++i)
        if (i == component ? pixel[i] < 200 : pixel[i] > 55)
            return false;
    return true;
}

// A piece of the picture as it fills the box. The nearest pixel counts.
tg_bytes_in scale(const tg_gui_picture& picture, const tg_gui_rect& box, const tg_gui_rect& piece, tg_bytes_out room)
{
    auto to = room.begin();
    for (std::int32_t y = piece.y; y < piece.bottom(); ++y) {
        const auto row = static_cast<int>(std::int64_t{y - box.y} * picture.size.height / box.height);
        for (std::int32_t x = piece.x; x < piece.right(); ++x) {
            const auto column = static_cast<int>(std::int64_t{x - box.x} * picture.size.width / box.width);
            to = std::copy_n(&picture.rgb[picture.size.offset_of(column, row)], 3, to);
        }
    }
    return room.first(static_cast<std::size_t>(to - room.begin()));
}

}  // namespace

tg_gui_true_colour::tg_gui_true_colour(std::uint32_t depth)
{
    // With 8 bits or fewer the library isn't opened and is_on_ stays false, so works and
    // write_later refuse at once.
    if (depth > 8)
        cybergraphics_.emplace("cybergraphics.library", 40);
    is_on_ = cybergraphics_ && *cybergraphics_;
    if (is_on_)
        tg_gui_log("window: RGB888 inline-photo replay active");
}

void tg_gui_true_colour::give_up(bool on_window)
{
    // The window may fail while its layer is locked, so that is left for report to log.
    if (on_window)
        news_ = news::failed;
    else
        tg_gui_log("photo: cgx replay failed, pen fallback");
    is_on_ = false;
    forget();
}

bool tg_gui_true_colour::takes_rgb(const tg_gui_target& target, std::int32_t x, std::int32_t y) const
{
    constexpr std::array<std::uint8_t, 6> red_and_green{255, 0, 0, 0, 255, 0};
    if (!has_true_colours(target.port) || target.width < 2)
        return false;
    // The trial is two pixels wide, so its left one goes no further than width - 2: in a target
    // 100 wide, x = 99 is tried at 98 and 99.
    const std::int32_t at_x = target.x + std::clamp<std::int32_t>(x, 0, target.width - 2);
    const std::int32_t at_y = target.y + std::clamp<std::int32_t>(y, 0, target.height - 1);
    const auto read = [&](std::array<std::uint8_t, 6>& pixels) {
        ReadPixelArray(pixels.data(), 0, 0, 6, target.port, at_x, at_y, 2, 1, RECTFMT_RGB);
    };
    const auto write = [&](const std::array<std::uint8_t, 6>& pixels) {
        WritePixelArray(pixels.data(), 0, 0, 6, target.port, at_x, at_y, 2, 1, RECTFMT_RGB);
    };
    std::array<std::uint8_t, 6> before{};
    std::array<std::uint8_t, 6> after{};
    read(before);
    write(red_and_green);
    read(after);
    // The old pixels go back whatever was read, since the place may already show something.
    write(before);
    return is_pure(&after[0], 0) && is_pure(&after[3], 1);
}

bool tg_gui_true_colour::works(tg_gui_target& target, bool is_window, std::int32_t x, std::int32_t y)
{
    if (!is_on_)
        return false;
    // The answer lasts as long as the target does; a target that is set up anew, as in
    // buffer_alloc, is tried again.
    if (target.takes_rgb)
        return *target.takes_rgb;
    target.takes_rgb = takes_rgb(target, x, y);
    if (!is_window)
        tg_gui_log(*target.takes_rgb ? "photo: buffer cgx self-check passed" : "photo: buffer cgx self-check failed");
    else if (!*target.takes_rgb)
        news_ = news::failed;
    else if (news_ == news::none)
        news_ = news::passed;
    return *target.takes_rgb;
}

bool tg_gui_true_colour::read_pixels(const tg_gui_target& target, const tg_gui_rect& area, tg_bytes_out rgb)
{
    return ReadPixelArray(rgb.data(), 0, 0, 3 * area.width, target.port, target.x + area.x, target.y + area.y,
                          area.width, area.height, RECTFMT_RGB) != 0;
}

bool tg_gui_true_colour::write_pixels(const tg_gui_target& target, const tg_gui_rect& area, tg_bytes_in rgb)
{
    return WritePixelArray(rgb.data(), 0, 0, 3 * area.width, target.port, target.x + area.x, target.y + area.y,
                           area.width, area.height, RECTFMT_RGB) != 0;
}

bool tg_gui_true_colour::write(tg_gui_target& target, bool is_window, const tg_gui_picture& picture,
                               const tg_gui_rect& box, const tg_gui_rect& clip)
{
    constexpr std::int32_t most_columns = 768;
    constexpr std::int32_t most_rows = 16;
    // 3 * 768 * 16 = 36864 bytes, which would be much for a stack. All calls share them, so two
    // tasks must not write at once.
    static std::array<std::uint8_t, std::size_t{3} * most_columns * most_rows> pixels;
    const tg_gui_rect seen = box.meeting(clip).meeting(target.whole());
    // Nothing to be seen counts as written, so a photo out of sight neither starts a trial nor
    // sends the caller to pens.
    if (seen.is_empty())
        return true;
    if (!works(target, is_window, seen.x, seen.y))
        return false;
    // An area of 800 by 40 takes six pieces: columns from 0 and 768, rows from 0, 16 and 32, the
    // last piece being 32 by 8. A failure midway leaves the earlier pieces written.
    for (std::int32_t y = seen.y; y < seen.bottom(); y += most_rows)
        for (std::int32_t x = seen.x; x < seen.right(); x += most_columns) {
            const tg_gui_rect piece = seen.meeting({x, y, most_columns, most_rows});
            if (!write_pixels(target, piece, scale(picture, box, piece, pixels)))
                return false;
        }
    return true;
}

bool tg_gui_true_colour::write_later(const tg_gui_target& window, const tg_gui_shared_picture& picture,
                                     const tg_gui_rect& box, const tg_gui_rect& clip)
{
    constexpr std::size_t most_photos = 24;
    if (!is_on_ || later_.size() == most_photos || !has_true_colours(window.port))
        return false;
    if (!std::exchange(has_told_, true))
        tg_gui_log("photo: window cgx path");
    later_.push_back({picture, box, clip});
    return true;
}

bool tg_gui_true_colour::replay(tg_gui_target& window, const tg_gui_rect& area)
{
    const auto meets = [&](const photo& each) { return !each.box.meeting(each.clip).meeting(area).is_empty(); };
    if (!std::ranges::any_of(later_, meets))
        return false;
    // The copy of the buffer may still be running in the blitter and would cover photos that were
    // written before its end.
    WaitBlit();
    const bool is_done = std::ranges::all_of(later_, [&](const photo& each) {
        return !meets(each) || write(window, true, *each.picture, each.box, each.clip);
    });
    // Only after the walk, because give_up empties the list that is walked through.
    if (!is_done)
        give_up(true);
    // True after a failure too: some photos may already lie over the popups, which the caller then
    // restores.
    return true;
}

void tg_gui_true_colour::report()
{
    if (news_ == news::passed)
        tg_gui_log("photo: window cgx self-check passed");
    else if (news_ == news::failed)
        tg_gui_log("photo: window cgx replay failed, pen fallback");
    news_ = news::none;
}
