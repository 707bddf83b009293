/*
 * Saves six kinds of preferences with room on the disk, then on a full one, then with room again.
 * A table pairs each file name with a function that writes one of two values, chosen by its flag,
 * and a single loop runs the same steps on each pair. What is read back after the failed save must
 * equal what was there before it.
 */
#include <gtest/gtest.h>

#include <functional>

#include "test_drawer.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_notify_prefs.hpp"

namespace {

// Changes one member of a default record, so the two values of a case differ in that member alone.
template <class record, class value>
record with(value record::*member, value chosen)
{
    record preferences;
    preferences.*member = chosen;
    return preferences;
}

}  // namespace

TEST(preferences, survive_a_full_disk)
{
    const test_drawer drawer;
    const struct {
        const char* file;
        std::function<bool(const char* path, bool other)> save;
    } cases[] = {
        {"choice",
         [](auto path, bool other) {
             return tg_gui_choice_save(path, {other, true});
         }},
        {"photos",
         [](auto path, bool other) {
             return tg_gui_photo_preferences_save(path, with(&tg_gui_photo_preferences::full_size, other));
         }},
        {"arexx",
         [](auto path, bool other) {
             return tg_gui_arexx_preferences_save(path, with(&tg_gui_arexx_preferences::may_send, other));
         }},
        {"player", [](auto path, bool other) { return tg_gui_player_save(path, other ? "C:Play" : "C:View"); }},
        {"news",
         [](auto path, bool other) {
             return tg_notify_preferences_save(path, with(&tg_notify_preferences::beep, other));
         }},
        {"chats",
         [](auto path, bool other) {
             using kind = tg_notify_override::kind;
             return tg_notify_override_set(path, 7, {other ? kind::mute : kind::ring, {}});
         }},
    };
    for (const auto& [file, save] : cases) {
        SCOPED_TRACE(file);
        EXPECT_TRUE(save(file, false));
        const std::string before = read_file(file);
        {
            // Has a block of its own, as the save after it needs the room back.
            const small_disk full(0);
            EXPECT_FALSE(save(file, true));
        }
        EXPECT_EQ(before, read_file(file));
        EXPECT_TRUE(save(file, true));
        // Without this, a save that ignored the flag would pass the comparison above.
        EXPECT_NE(before, read_file(file));
    }
}
