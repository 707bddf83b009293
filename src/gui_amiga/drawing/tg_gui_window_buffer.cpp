// The window's bitmap and the one behind it, which most painting goes to.
#include <algorithm>

#include "cybergraphics.hpp"
#include "tg_gui_amiga_backend.hpp"
#include "tg_log.hpp"

namespace {

// The number runs on through the whole run; switching the trail off and on doesn't reset it.
struct {
    bool is_on = false;
    std::uint32_t number = 0;
} trail;

}  // namespace

void tg_gui_prim_trail(bool on)
{
    trail.is_on = on && tg_gui_log_is_enabled();
}

void tg_gui_prim_log(std::string_view name, const tg_gui_rect& area)
{
    if (!trail.is_on)
        return;
    tg_gui_log("prim %d: %s %d,%d %dx%d", ++trail.number, name, area.x, area.y, area.width, area.height);
}

tg_gui_amiga_backend::tg_gui_amiga_backend(tg_gui_state& state) : state_(state) {}

tg_gui_amiga_backend::~tg_gui_amiga_backend()
{
    close();
}

void tg_gui_amiga_backend::open(Window* window)
{
    const std::uint32_t depth = GetBitMapAttr(window->RPort->BitMap, BMA_DEPTH);
    pens_ = std::make_shared<tg_gui_pens>(window->WScreen->ViewPort.ColorMap, depth);
    tg_gui_log("window: %s pens, window %ld surface %ld select %ld", pens_->is_deep() ? "exact" : "shared",
               pens_->of(tg_pen_page), pens_->of(tg_pen_panel), pens_->of(tg_pen_selected));
    // Where a chosen row has the colour of all others, it needs a frame.
    const std::int32_t chosen = pens_->of(tg_pen_selected);
    // The pens are compared, not the colours asked for: on a screen with few colours, different
    // ones may end up on the same pen.
    state_.chats.cursor_frame = chosen == pens_->of(tg_pen_page) || chosen == pens_->of(tg_pen_panel);
    true_colour_.emplace(depth);
    // Among few colours they are chosen before others take them.
    if (state_.options.emoji && !pens_->is_deep())
        emoji_pens_.emplace(*pens_);
    begin(window);
}

// Shares the pens of the chat window, which must be open, as their depth is read here. They last
// until the last backend lets go of them.
void tg_gui_amiga_backend::open_beside(const tg_gui_amiga_backend& chat_window, Window* window)
{
    constexpr std::uint32_t too_few_colours = 8;
    pens_ = chat_window.pens_;
    // What the chat window has given up isn't tried again.
    true_colour_.emplace(chat_window.has_true_colours() ? pens_->depth() : too_few_colours);
    begin(window);
}

void tg_gui_amiga_backend::begin(Window* window)
{
    window_ = window;
    // Setting the target anew also clears takes_rgb, so the new window gets a trial of its own.
    // The geometry has to be measured before the buffer is allocated by it.
    window_target_ = {.port = window->RPort};
    measure_geometry();
    buffer_alloc();
}

void tg_gui_amiga_backend::close()
{
    // The destructor closes once more, and a window that was never opened has nothing to give
    // back.
    if (window_ == nullptr)
        return;
    buffer_free();
    tg_gui_log("window: releasing pens");
    avatars.forget_all();
    // These were built on the pens, so they go first.
    emoji_pens_.reset();
    pens_.reset();
    true_colour_.reset();
    window_target_.port = nullptr;
    window_ = nullptr;
}

void tg_gui_amiga_backend::measure_geometry()
{
    if (window_ == nullptr)
        return;
    window_target_.x = window_->BorderLeft;
    window_target_.y = window_->BorderTop;
    // A window that is smaller than its borders counts as one pixel: a width of 20 with borders of
    // 12 and 12 gives -4, held at 1. buffer_alloc then makes no buffer for it.
    window_target_.width = std::max<std::int32_t>(1, window_->Width - window_->BorderLeft - window_->BorderRight);
    window_target_.height = std::max<std::int32_t>(1, window_->Height - window_->BorderTop - window_->BorderBottom);
}

// --- the buffer ---

void tg_gui_amiga_backend::buffer_free()
{
    // The blitter may still be at work on the bitmap, and its memory can't be given back before
    // that ends.
    WaitBlit();
    if (buffer_ != nullptr)
        FreeBitMap(buffer_);
    buffer_ = nullptr;
    buffer_target_ = {};
    // Their pixels were in the buffer, so there is nothing left to restore them from.
    forget_popups();
}

void tg_gui_amiga_backend::buffer_alloc()
{
    constexpr std::int32_t smallest_side = 8;
    buffer_free();
    if (window_ == nullptr || std::min(width(), height()) < smallest_side)
        return;
    const BitMap* const shown = window_->RPort->BitMap;
    const std::uint32_t depth = GetBitMapAttr(shown, BMA_DEPTH);
    // The window's bitmap is passed as the friend, so that the system can pick a layout that
    // copies well to it. Without a buffer everything is painted on the window directly.
    buffer_ = AllocBitMap(width(), height(), depth, 0, shown);
    if (buffer_ == nullptr) {
        tg_gui_log("window: double-buffer alloc failed, direct render");
        return;
    }
    const bool is_rtg = true_colour_->is_on() && GetCyberMapAttr(buffer_, CYBRMATTR_ISCYBERGFX) != 0;
    tg_gui_log("window: double-buffer %dx%d depth %lu minplanes %d rtg %lu", width(), height(), depth, 0, is_rtg);
    InitRastPort(&buffer_port_);
    buffer_port_.BitMap = buffer_;
    SetFont(&buffer_port_, window_->RPort->Font);
    if (buffer_port_.Font == nullptr) {
        buffer_free();
        tg_gui_log("window: double-buffer has no font, direct render");
        return;
    }
    // The position stays 0, 0, since the buffer has no borders, and takes_rgb stays empty, so that
    // the new bitmap is tried.
    buffer_target_ = {.port = &buffer_port_, .width = width(), .height = height()};
}

bool tg_gui_amiga_backend::has_buffer() const
{
    // After a change of size the old buffer stops counting as soon as the geometry is measured, so
    // that nothing of the wrong size is shown before buffer_alloc has run.
    return buffer_ != nullptr && buffer_target_.whole() == window_target_.whole();
}

tg_gui_amiga_backend::painting::painting(tg_gui_amiga_backend& backend) : backend_(backend)
{
    // Painting on the window needs its layer locked against other windows. The buffer's RastPort
    // has no layer, so there it is enough to wait for a copy that may still read from the bitmap.
    if (!backend.has_buffer()) {
        locked_.emplace(*backend.window());
        return;
    }
    WaitBlit();
    backend.target_ = &backend.buffer_target_;
}

// --- to the window ---

void tg_gui_amiga_backend::copy_to_window(const tg_gui_rect& area)
{
    // Areas are counted from inside the borders. With borders of 4 and 11, an area at 10, 20 of
    // the buffer lands at 14, 31 of the window's RastPort.
    const tg_gui_rect seen = area.meeting(buffer_target_.whole());
    if (!seen.is_empty())
        BltBitMapRastPort(buffer_, seen.x, seen.y, window_->RPort, window_target_.x + seen.x, window_target_.y + seen.y,
                          seen.width, seen.height, MINTERM_COPY);
}

void tg_gui_amiga_backend::copy(const tg_gui_rect& area)
{
    if (!has_buffer())
        return;
    // One lock covers the copy, the photos and the popups, whose order matters: the copy wipes out
    // the photos, and the photos written again may cover the popups.
    const tg_gui_locked_layer locked(*window_);
    copy_to_window(area);
    if (true_colour_->replay(window_target_, area))
        restore_popups();
}

// Menus and pickers lie over the photos, which were written last.
void tg_gui_amiga_backend::restore_popups()
{
    for (const tg_gui_rect& area : std::span(popups_).first(popup_count_))
        copy_to_window(area);
}

void tg_gui_amiga_backend::popup_area(const tg_gui_rect& area)
{
    // A menu is painted again for every item that the pointer meets.
    const auto known = std::span(popups_).first(popup_count_);
    // Painted on the window itself they need no note, as no copy will cover them. Once the array
    // is full, further areas aren't noted.
    if (!draws_on_window() && popup_count_ < popups_.size() && std::ranges::find(known, area) == known.end())
        popups_[popup_count_++] = area;
}
