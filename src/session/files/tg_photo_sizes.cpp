/*
 * Picks the size of a photo that suits a use and makes a wish for the queue of it. The size that
 * belongs to the use comes first; if the session has noted it as undecodable, the next smaller one
 * that isn't noted takes its place. The choice is written over `display` of the wish, and from
 * then on that is the size to fetch and to test. The session is only read here.
 */
#include "tg_photo_sizes.hpp"

#include <algorithm>

namespace {

std::uint32_t longer_side(const tg_photo_size& size)
{
    return std::max(size.width, size.height);
}

bool is_whole(const tg_photo_size& size)
{
    return !size.type.empty() && size.width != 0 && size.height != 0 && size.bytes != 0;
}

bool is_undecodable(const tg_session_photos& photos, const tg_photo_ref& photo, tg_photo_use use,
                    const tg_photo_size& size)
{
    // The use is part of the key: a size that failed in one use may still be tried in another.
    return photos.undecodable.find(tg_photo_variant{{photo.id, use}, size.type}) != nullptr;
}

// The size that belongs to a use; null for none.
const tg_photo_size* size_for(const tg_photo_ref& photo, tg_photo_use use)
{
    switch (use) {
        case tg_photo_use::large_viewer:
            return tg_gui_photo_largest_variant(photo, tg_progressive_sizes::left_out);
        case tg_photo_use::saving:
            return tg_gui_photo_largest_variant(photo, tg_progressive_sizes::taken);
        case tg_photo_use::viewer:
            return photo.full_usable ? &photo.full : &photo.display;
        case tg_photo_use::transcript:
            break;
    }
    return &photo.display;
}

// The next smaller one that may be decoded.
const tg_photo_size* smaller_than(const tg_photo_size& chosen, const tg_session_photos& photos,
                                  const tg_photo_ref& photo, tg_photo_use use)
{
    const tg_photo_size* best = nullptr;
    for (const tg_photo_size& size : photo.sizes()) {
        // Progressive sizes are no way out here. If 1280 failed, 800 is taken before 320; if 800
        // fails too, the search starts from 1280 again, passes over 800 and finds 320.
        const bool fits = !size.is_progressive && !size.type.empty() && size.bytes != 0 && size.bytes <= chosen.bytes &&
                          longer_side(size) != 0 && longer_side(size) < longer_side(chosen);
        if (!fits || is_undecodable(photos, photo, use, size))
            continue;
        // Of two with the same longer side the one with fewer bytes wins, unlike in
        // tg_gui_photo_largest_variant(), where more bytes win.
        if (best == nullptr || longer_side(size) > longer_side(*best) ||
            (longer_side(size) == longer_side(*best) && size.bytes < best->bytes))
            best = &size;
    }
    return best;
}

}  // namespace

const tg_photo_size* tg_gui_photo_largest_variant(const tg_photo_ref& photo, tg_progressive_sizes progressive)
{
    const tg_photo_size* best = nullptr;
    for (const tg_photo_size& size : photo.sizes()) {
        const bool fits = !size.type.empty() && longer_side(size) != 0 && size.bytes != 0 &&
                          (!size.is_progressive || progressive == tg_progressive_sizes::taken);
        if (fits && (best == nullptr || longer_side(size) > longer_side(*best) ||
                     (longer_side(size) == longer_side(*best) && size.bytes > best->bytes)))
            best = &size;
    }
    return best;
}

std::optional<tg_wanted_photo> tg_gui_photo_prepare_queue_entry(const tg_session_photos& photos,
                                                                const tg_photo_ref& photo, tg_photo_use use)
{
    const tg_photo_size* chosen = size_for(photo, use);
    if (chosen == nullptr || !is_whole(*chosen))
        return std::nullopt;
    tg_wanted_photo wanted{photo, use};
    wanted.has_progressive = std::ranges::any_of(photo.sizes(), [chosen](const tg_photo_size& size) {
        return size.is_progressive && size.type != chosen->type;
    });
    if (is_undecodable(photos, photo, use, *chosen)) {
        // The chosen size was left out of the search above. Now that it is passed over, it counts
        // as well.
        wanted.has_progressive = wanted.has_progressive || chosen->is_progressive;
        chosen = smaller_than(*chosen, photos, photo, use);
    }
    if (chosen == nullptr)
        return std::nullopt;
    // `chosen` points into the caller's `photo`, not into this copy, so the other sizes were
    // compared with the original `display`.
    wanted.photo.display = *chosen;
    return wanted;
}

bool tg_is_undecodable(const tg_session_photos& photos, const tg_wanted_photo& wanted)
{
    return is_undecodable(photos, wanted.photo, wanted.use, wanted.photo.display);
}
