// Pictures that the program doesn't read itself, by way of the system's datatypes. Stickers are WebP, which needs a
// datatype that not every system has.
#pragma once

#include "tg_gui_true_colour.hpp"

// The numbers go into the log.
enum class tg_image_dt_status { ok = 0, no_datatype = 1, no_memory = 2, unusable = 3 };

// Up to 1,024 pixels a side. What the picture leaves free gets the colour of the ground, 0xRRGGBB.
[[nodiscard]] tg_image_dt_status tg_image_dt_decode_rgb(const char* path, std::uint32_t ground,
                                                        tg_gui_picture& picture);

// Whether stickers can be read. That is tried once, and again after one of the next two.
bool tg_image_dt_reads_webp();
void tg_image_dt_forget_webp();
// The system looks for new datatypes. False when it can't.
bool tg_image_dt_refresh();
// Whether a datatype could tell true colours at all.
bool tg_image_dt_truecolor();
