// Photos that are wanted, and the file of the one that is on its way.
#pragma once

#include "tg_photos.hpp"

// False when there is nothing to fetch: the file is there already, and `decoded` says whether a decoded picture is as
// good.
enum class tg_decoded_picture { is_enough, is_not_enough };
bool tg_gui_photo_queue_insert(tg_session& session, const tg_wanted_photo& wanted, tg_decoded_picture decoded);
