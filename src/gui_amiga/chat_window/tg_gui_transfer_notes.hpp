// What the window and its icon know of the files on their way. The transfers themselves are the session's.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "tg_session_photos.hpp"
#include "tg_text.hpp"

using tg_gui_path = tg_plain_text<256>;

// Several files: one upload after the other, and each ten of them are a message.
struct tg_gui_send_queue {
    std::vector<tg_gui_path> paths{};  // none when there is no queue
    std::size_t next = 0;
    bool are_photos = false;
    std::size_t skipped = 0;  // they couldn't be read
    std::size_t albums = 0;   // that went out
    std::size_t album_items = 0;
    std::size_t leaving = 0;  // items of the album whose message is on its way
};

// A photo that the user wants as a file. Where, he is asked when it is there.
struct tg_gui_saved_photo {
    std::uint64_t photo_id = 0;
    tg_photo_use use = tg_photo_use::saving;
    std::optional<std::uint32_t> percent = {};  // as the status line says it
};

struct tg_gui_transfer_notes {
    std::optional<tg_gui_saved_photo> saving{};  // as long as it is fetched

    // The status line as the transfer's last request left it. Anything else there was said beside it.
    tg_display_text<256> status{};
    tg_display_text<24> name{};  // of the file that is sent, for the status line
    bool is_photo = false;       // it was to be sent as one
    bool plays_file = false;     // that comes, once it is there
    tg_gui_send_queue queue{};

    // How fast it goes, as it was measured last.
    struct {
        std::int64_t time = 0;  // of that, in milliseconds
        std::uint32_t bytes = 0;
        std::uint32_t rate = 0;  // in KB a second; 0 until there is one
    } pace{};
};
