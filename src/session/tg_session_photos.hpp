// The photos that the session has seen, which of them are wanted, and the one that is on its way.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "tg_file_arrival.hpp"
#include "tg_media.hpp"
#include "tg_session_news.hpp"

// What a photo is fetched for. Each use has a file of its own, and chooses a size of its own.
enum class tg_photo_use : std::uint8_t {
    transcript = 0,
    viewer = 1,
    large_viewer = 2,  // the largest size that the window can decode
    saving = 3         // the largest one of all
};

struct tg_photo_file {
    std::uint64_t photo_id = 0;
    tg_photo_use use = tg_photo_use::transcript;

    bool operator==(const tg_photo_file&) const = default;
};

struct tg_wanted_photo {
    tg_photo_ref photo;  // its display size is the one to fetch
    tg_photo_use use = tg_photo_use::transcript;
    bool has_progressive = false;  // sizes, which the window can't decode

    tg_photo_file file() const { return {photo.id, use}; }
};

// The size that a file in the cache holds, or one that the window couldn't decode.
struct tg_photo_variant {
    tg_photo_file file;
    tg_utf8_text<8> type = {};

    bool operator==(const tg_photo_variant&) const = default;
};

// What didn't come: for a while the same question would have the same end.
struct tg_failed_photo {
    tg_photo_file file;
    std::uint32_t reference = 0;  // the checksum of its file reference: with a new one the question is another
    tg_countdown pause;
};

struct tg_photo_fetch {
    tg_wanted_photo wanted;
    tg_file_arrival file;
    std::uint32_t done = 0;  // bytes
    int failures = 0;        // in a row
};

struct tg_session_photos {
    tg_latest_of<tg_photo_ref, 96, &tg_photo_ref::id> seen;
    std::vector<tg_wanted_photo> wanted;  // the newest wish last
    std::unique_ptr<tg_photo_fetch> fetch;
    tg_latest_of<tg_photo_variant, 48> undecodable;
    tg_latest_of<tg_photo_variant, 48, &tg_photo_variant::file> cached;
    tg_latest_of<tg_failed_photo, 48, &tg_failed_photo::file> failed;
    // One whose file reference has expired: its message is to be read again. 0 for none.
    std::uint64_t expired = 0;

    bool is_paused = false;  // the window clears the cache
};

// Pictures of people and chats. What was tried isn't tried again.
struct tg_session_avatars {
    std::map<std::uint64_t, std::uint64_t> tried;  // the last photo of each peer
    // Data centres that the program has no key for yet: making one takes seconds.
    std::uint32_t waiting_dc = 0;  // the window lets it happen when nobody waits
    std::vector<std::uint32_t> met;
    bool may_meet = false;
};
