/*
 * Saves one setting at a time into files that another copy of the program has changed meanwhile.
 * The state holds this window's values, the file the other's, and afterwards only the line of the
 * named setting may differ.
 */
#include "tg_gui_kept_settings.hpp"

#include <gtest/gtest.h>

#include "newlib.hpp"
#include "test_drawer.hpp"
#include "tg_gui_preferences.hpp"

TEST(kept_settings, change_only_what_was_changed_here)
{
    using enum tg_gui_setting;
    const test_drawer drawer;
    const amiga_files files;
    std::filesystem::create_directory("data");
    // As this window knows them from its start, but for what its user changes now.
    auto state = std::make_unique<tg_gui_state>();
    // Each of these three values differs from what the files below say, so a save that did nothing
    // would show.
    state->notifications.sound_on = state->options.arexx_may_send = true;
    state->options.dithering = 2;
    // Each row has the file, the setting, what the other copy wrote and what must come out. Of the
    // first, beep=off becomes beep=on, while mode, sound and quiet stay.
    for (const auto& [file, setting, anothers, both] : {
             std::tuple{tg_gui_notification_file, beep, "mode=off\nbeep=off\nsound=bell\nquiet=30\n",
                        "mode=off\nbeep=on\nsound=bell\nquiet=30\n"},
             std::tuple{tg_gui_photo_file, dithering, "off\ndither=light\ncache_limit=10\nfull_size=on\n",
                        "off\ndither=off\ncache_limit=10\nfull_size=on\n"},
             std::tuple{tg_gui_arexx_file, scripts_may_send, "port=off\nsend=off\n", "port=off\nsend=on\n"},
         }) {
        write_file(file, anothers);
        // Opened for appending, which leaves the content alone. While this writer has the file,
        // saving must fail and change nothing, and once it is closed the same call succeeds.
        std::FILE* const writer = newlib::fopen(file, "ab");
        EXPECT_FALSE(tg_gui_save_setting(*state, setting));
        std::fclose(writer);
        EXPECT_EQ(anothers, read_file(file));
        EXPECT_TRUE(tg_gui_save_setting(*state, setting));
        EXPECT_EQ(both, read_file(file));
    }
}
