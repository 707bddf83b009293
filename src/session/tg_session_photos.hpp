// The photos that the session has seen, which of them are wanted, and the one that is on its way.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "tg_file_arrival.hpp"
#include "tg_media.hpp"
#include "tg_mtproto_context.hpp"
#include "tg_session_news.hpp"

// What a photo is fetched for. Each use has a file of its own, and chooses a size of its own.
enum class tg_photo_use : std::uint8_t {
    transcript = 0,
    viewer = 1,
    large_viewer = 2,  // the largest size that the window can decode
    saving = 3         // the largest one of all
};

struct tg_seen_photo {
    tg_photo_ref photo;

    bool is_about(const tg_seen_photo& other) const { return photo.id == other.photo.id; }
};

struct tg_wanted_photo {
    tg_photo_ref photo;  // its display size is the one to fetch
    tg_photo_use use = tg_photo_use::transcript;
    bool has_progressive = false;  // sizes, which the window can't decode

    bool is_for(std::uint64_t id, tg_photo_use what) const { return photo.id == id && use == what; }
};

// The size that a file in the cache holds, or one that the window couldn't decode.
struct tg_photo_variant {
    std::uint64_t photo_id = 0;
    tg_photo_use use = tg_photo_use::transcript;
    tg_utf8_text<8> type;

    bool operator==(const tg_photo_variant&) const = default;
};
struct tg_cached_variant : tg_photo_variant {
    bool is_about(const tg_cached_variant& other) const { return photo_id == other.photo_id && use == other.use; }
};

// What didn't come: for a while the same question would have the same end.
struct tg_failed_photo {
    std::uint64_t photo_id = 0;
    tg_photo_use use = tg_photo_use::transcript;
    std::uint32_t reference = 0;  // the checksum of its file reference: with a new one the question is another
    std::int64_t until = 0;       // in milliseconds of `tg_platform_milliseconds`

    bool is_about(const tg_failed_photo& other) const { return photo_id == other.photo_id && use == other.use; }
};

struct tg_photo_fetch {
    tg_wanted_photo wanted;
    tg_file_arrival file;
    std::uint32_t done = 0;  // bytes
    int failures = 0;        // in a row
};

// Without room the oldest is forgotten, and found out again when somebody wants it.
template <class item, std::size_t room>
class tg_latest_of : public tg_news_of<item> {
public:
    void note(const item& news)
    {
        tg_news_of<item>::note(news);
        if (this->items_.size() > room)
            this->items_.erase(this->items_.begin());
    }
};

struct tg_session_photos {
    tg_latest_of<tg_seen_photo, 96> seen;
    std::vector<tg_wanted_photo> wanted;  // the newest wish last
    std::optional<tg_photo_fetch> fetch;
    std::vector<tg_photo_variant> undecodable;
    tg_latest_of<tg_cached_variant, 48> cached;
    tg_latest_of<tg_failed_photo, 48> failed;
    // One whose file reference has expired: its message is to be read again. 0 for none.
    std::uint64_t expired = 0;

    bool is_paused = false;  // the window clears the cache
};

// Pictures of people and chats. What was tried isn't tried again.
struct tg_session_avatars {
    std::vector<std::uint64_t> tried;
    // Data centres that the program has no key for yet: making one takes seconds.
    std::uint32_t waiting_dc = 0;  // the window lets it happen when nobody waits
    std::vector<std::uint32_t> met;
    bool may_meet = false;
};
