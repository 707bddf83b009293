// Which size of a photo to fetch.
#pragma once

#include "tg_session_photos.hpp"

enum class tg_progressive_sizes { left_out, taken };
// Null when there is none.
const tg_photo_size* tg_gui_photo_largest_variant(const tg_photo_ref& photo, tg_progressive_sizes progressive);

// Nothing when the photo has no size for this use, or none that the window hasn't failed to decode.
std::optional<tg_wanted_photo> tg_gui_photo_prepare_queue_entry(const tg_session_photos& photos,
                                                                const tg_photo_ref& photo, tg_photo_use use);
bool tg_is_undecodable(const tg_session_photos& photos, const tg_wanted_photo& wanted);
