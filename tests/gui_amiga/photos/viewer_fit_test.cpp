/*
 * Holds the fitted size of a photo against a table of photos and rooms: the shape is kept, nothing
 * is enlarged, and no side falls below one pixel.
 */
#include <gtest/gtest.h>

#include "tg_gui_photo_viewer.hpp"

TEST(photo_viewer, shows_photos_whole_and_never_larger_than_they_are)
{
    struct row {
        tg_image_size photo;
        tg_image_size room;
        tg_image_size shown;
    };
    for (const row& each : {
             // Here the height sets the limit: 4000 * 400 / 3000 is 533. A photo of unknown size
             // gets 320 by 240, and one of 65535 by 1 keeps a height of 1 where scaling would
             // leave nothing.
             row{{4000, 3000}, {600, 400}, {533, 400}},
             row{{3000, 4000}, {600, 400}, {300, 400}},
             row{{300, 200}, {600, 400}, {300, 200}},
             row{{0, 0}, {600, 400}, {320, 240}},
             row{{65535, 1}, {600, 400}, {600, 1}},
             row{{4000, 3000}, {0, -9}, {1, 1}},
         }) {
        const tg_image_size shown = tg_gui_photo_viewer_fit(each.photo, each.room);
        EXPECT_EQ(each.shown, shown) << each.photo.width << ": " << shown.width << "x" << shown.height;
    }
}
