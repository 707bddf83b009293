// Writing colours without pens, for photos and emoji. Not every bitmap takes them, whatever the screen says,
// so each is tried once: two pixels are written and read back. When only the window passes, photos are
// written there after each copy of the buffer. When writing fails, the window goes on with pens for good.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "graphics.hpp"
#include "tg_gui_draw_ops.hpp"
#include "tg_gui_library.hpp"
#include "tg_image.hpp"

// What the painter's positions mean, and whether its colours arrive there.
struct tg_gui_target {
    RastPort* port = nullptr;
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::optional<bool> takes_rgb{};  // nothing before it was tried

    tg_gui_rect whole() const { return {0, 0, width, height}; }
};

struct tg_gui_picture {
    std::vector<std::uint8_t> rgb;
    tg_image_size size;
};
// Shared, since what was drawn may have to be written again until the next paint.
using tg_gui_shared_picture = std::shared_ptr<const tg_gui_picture>;

class tg_gui_true_colour {
public:
    explicit tg_gui_true_colour(std::uint32_t depth);

    bool is_on() const { return is_on_; }
    // Whether colours arrive there. The place is where they are tried.
    bool works(tg_gui_target& target, bool is_window, std::int32_t x, std::int32_t y);
    // Pixels that are all inside of the target.
    static bool read_pixels(const tg_gui_target& target, const tg_gui_rect& area, tg_bytes_out rgb);
    static bool write_pixels(const tg_gui_target& target, const tg_gui_rect& area, tg_bytes_in rgb);
    // The part of a picture that `clip` leaves of the box that it fills.
    bool write(tg_gui_target& target, bool is_window, const tg_gui_picture& picture, const tg_gui_rect& box,
               const tg_gui_rect& clip);
    // Writing failed: pens from now on.
    void give_up(bool on_window);

    // --- photos that the buffer doesn't take ---

    void forget() { later_.clear(); }
    // False when the window wouldn't take it either.
    bool write_later(const tg_gui_target& window, const tg_gui_shared_picture& picture, const tg_gui_rect& box,
                     const tg_gui_rect& clip);
    // Those that meet the area. Whether there were any.
    bool replay(tg_gui_target& window, const tg_gui_rect& area);
    // Tells the log how the window's own trial went. Not while its layer is locked.
    void report();

private:
    struct photo {
        tg_gui_shared_picture picture;
        tg_gui_rect box;
        tg_gui_rect clip;
    };
    enum class news { none, passed, failed };

    bool takes_rgb(const tg_gui_target& target, std::int32_t x, std::int32_t y) const;

    std::optional<tg_gui_library> cybergraphics_;
    bool is_on_ = false;
    std::vector<photo> later_;
    bool has_told_ = false;  // the log, that photos wait for the window
    news news_ = news::none;
};
