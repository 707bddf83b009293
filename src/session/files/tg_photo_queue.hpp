// Photos that are wanted: they are fetched one after the other.
#pragma once

#include "tg_photos.hpp"

// False when it isn't fetched: its file is there already, or has just failed to come. `decoded` says whether a decoded
// picture is as good as the file.
enum class tg_decoded_picture { is_enough, is_not_enough };
bool tg_gui_photo_queue_insert(tg_session& session, const tg_wanted_photo& wanted, tg_decoded_picture decoded);
