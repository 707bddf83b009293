// A place for a decoded photo: the picture that is shown, and the next one as long as it is made. The transcript has
// a few of them, and the photo viewer one.
#pragma once

#include "tg_file.hpp"
#include "tg_gui_pen_picture.hpp"
#include "tg_gui_photo_cache.hpp"
#include "tg_image_jpeg.hpp"
#include "tg_session_photos.hpp"

// What is to be shown.
struct tg_gui_photo {
    std::uint64_t id = 0;
    tg_image_size size;  // as the message tells it
    tg_image_size box;   // where it is shown
};

// A picture on its way out of its file. A JPEG is decoded several times, each time finer.
struct tg_gui_photo_pass {
    std::shared_ptr<tg_gui_picture> picture;
    bool is_whole = false;

    // From a file with a decoded picture,
    tg_open_file file;
    std::size_t bytes_read = 0;
    // or from the photo.
    std::vector<std::uint8_t> jpeg;
    std::unique_ptr<tg_image_jpeg_decoder> decoder;
    int scale = 0;
    int finest_scale = 0;
    int longest_decoded = 0;  // of what it is reduced to
};

// A picture in the size in which it is shown.
struct tg_gui_fitted_picture {
    tg_gui_shared_picture from;
    tg_gui_shared_picture picture;
};

struct tg_gui_photo_slot {
    std::uint64_t photo_id = 0;  // stays after a failure, or else each paint would try it again
    tg_photo_use use = tg_photo_use::transcript;
    tg_gui_photo_slot_state state = tg_gui_photo_slot_state::free;
    std::uint32_t last_use = 0;
    bool is_preview = false;  // only the blurred picture that comes with the message

    tg_gui_shared_picture picture;
    tg_gui_fitted_picture fitted;
    // For a screen that needs them: those that are shown, and the next ones as long as they are found.
    std::unique_ptr<tg_gui_pen_picture> pens;
    std::unique_ptr<tg_gui_pen_picture> next_pens;
    tg_image_size box;          // where it is shown
    bool has_told_way = false;  // the log, in which of both ways it is drawn

    std::unique_ptr<tg_gui_photo_pass> pass;

    bool holds(std::uint64_t id) const { return photo_id == id && state != tg_gui_photo_slot_state::free; }
};
