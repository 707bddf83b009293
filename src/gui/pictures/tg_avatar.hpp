// The small pictures of people and chats.
#pragma once

#include "tg_image.hpp"

// Telegram sends a first, blurred look at a picture as a JPEG file without its header, which is
// always the same. Gives the whole file, which stands in `room`, or nothing for something else.
tg_bytes_in tg_avatar_expand_stripped(tg_bytes_in thumbnail, tg_bytes_out room);
// Takes up to 278 bytes.
[[nodiscard]] bool tg_avatar_decode_stripped(tg_bytes_in thumbnail, tg_image_out target);

// Draws one pixel of a round picture into a box over the pixel that is there. The picture is
// square; its edge is mixed with what is behind it.
void tg_gui_rgb_avatar_pixel(tg_image_in picture, tg_image_size box, int x, int y, tg_rgb& pixel);
