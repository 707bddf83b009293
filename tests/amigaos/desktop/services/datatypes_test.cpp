/*
 * Writes pictures and sounds to files, loads them through NewDTObject and checks what the objects
 * tell and do: sizes and pixels for a picture, playing and an end signal for a sound, and no
 * object where the file doesn't fit the group. The test_drawer comes first in a test because the
 * file names are relative to it, and the sound tests hold a quiet_sound_device while their objects
 * live.
 */
#include "datatypes.hpp"

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>

#include "exec.hpp"
#include "test_drawer.hpp"
#include "test_sound.hpp"

using namespace std::literals;

// 2 x 2 pixels of the colour (200, 30, 30).
constexpr std::string_view small_picture =
    "RIFF\x1E\0\0\0WEBPVP8L\x11\0\0\0\x2F\x01\x40\0\0\x07\x50\x8F\x22\xD7\xA3\xFF\x81\x88\xE8\x7F\0\0"sv;
// The same without an end, and with the largest size that such a file can claim.
constexpr std::string_view boasting_picture =
    "RIFF\x1A\0\0\0WEBPVP8L\x0D\0\0\0\x2F\xFE\xFF\xFF\x1F\0\0\0\0\0\0\0\0\0\0"sv;

TEST(picture, gives_its_pixels_with_alpha_first)
{
    const test_drawer drawer;
    write_file("sticker.webp", small_picture);
    DTObject* const object = NewDTObject("sticker.webp", GID_PICTURE);
    ASSERT_NE(nullptr, object);
    EXPECT_EQ(2U, GetDTAttrs(object)->bmh_Width);
    EXPECT_EQ(2U, GetDTAttrs(object)->bmh_Height);
    EXPECT_EQ(mskNone, GetDTAttrs(object)->bmh_Masking);
    std::array<std::uint8_t, 20> pixels{};
    // Two pixels of four bytes fill 8 of these 10 bytes, so bytes 8, 9, 18 and 19 have to be zero
    // afterwards. Two such rows make the 20 bytes of the array.
    constexpr std::uint32_t row = 10;
    ASSERT_TRUE(DoDTMethod(object, {pixels.data(), row}));
    const std::array<std::uint8_t, 20> expected{255, 200, 30, 30, 255, 200, 30, 30, 0, 0,
                                                255, 200, 30, 30, 255, 200, 30, 30, 0, 0};
    EXPECT_EQ(expected, pixels);
    EXPECT_FALSE(DoDTMethod(object, STM_PLAY));
    DisposeDTObject(object);
}

TEST(picture, tells_a_size_of_a_gigabyte_without_decoding_it)
{
    const test_drawer drawer;
    write_file("sticker.webp", boasting_picture);
    DTObject* const object = NewDTObject("sticker.webp", GID_PICTURE);
    ASSERT_NE(nullptr, object);
    // At four bytes a pixel, 16383 x 16384 would take 1073676288 bytes. The file breaks off early,
    // so these sizes have to come from its header alone.
    EXPECT_EQ(16383U, GetDTAttrs(object)->bmh_Width);
    EXPECT_EQ(16384U, GetDTAttrs(object)->bmh_Height);
    DisposeDTObject(object);
}

TEST(datatypes, read_no_file_of_another_kind)
{
    const test_drawer drawer;
    const quiet_sound_device device;
    write_file("text", "Hello");
    write_file("sticker.webp", small_picture);
    for (const char* const name : {"text", "missing", "."})
        for (const datatype_group group : {GID_PICTURE, GID_SOUND})
            EXPECT_EQ(nullptr, NewDTObject(name, group)) << name;
    EXPECT_EQ(nullptr, NewDTObject("sticker.webp", GID_SOUND));
}

TEST(sound, has_channels_and_more_than_a_few_samples_a_second)
{
    const test_drawer drawer;
    const quiet_sound_device device;
    constexpr std::string_view aiff =
        "FORM\0\0\0\x36"
        "AIFFCOMM\0\0\0\x12\0\1\0\0\0\x8\0\x8\x40\x0B\xFA\0\0\0\0\0\0\0"
        "SSND\0\0\0\x10\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0"sv;
    struct change {
        std::string_view file;
        std::size_t at;
        std::string_view bytes;
        bool is_sound;
    };
    const std::string wav = test_sound(0.1);
    // The rows that write "R" or "F" at 0 put back the byte that is there already, so they show
    // that the unchanged files load. The others overwrite the channel count or the sample rate.
    for (const auto& [file, at, bytes, is_sound] : {
             change{wav, 0, "R", true},
             change{wav, 22, "\0\0"sv, false},
             change{wav, 24, "\x7\0\0\0"sv, false},
             change{aiff, 0, "F", true},
             change{aiff, 20, "\0\0"sv, false},
             change{aiff, 28, "\x40\x01"sv, false},
         }) {
        write_file("ring", std::string(file).replace(at, bytes.size(), bytes));
        DTObject* const object = NewDTObject("ring", GID_SOUND);
        EXPECT_EQ(is_sound, object != nullptr) << at;
        // Refused files get here as well, with a null object.
        DisposeDTObject(object);
    }
}

TEST(sound, signals_its_end)
{
    const test_drawer drawer;
    const quiet_sound_device device;
    // On a busy machine a shorter one may be over before the first look.
    write_file("ring.wav", test_sound(1));
    const std::int8_t signal = AllocSignal();
    DTObject* const object = NewDTObject("ring.wav", GID_SOUND, {.SDTA_SignalBitMask = 1U << signal});
    ASSERT_NE(nullptr, object);
    EXPECT_EQ(nullptr, GetDTAttrs(object));
    EXPECT_TRUE(DoDTMethod(object, STM_PLAY));
    // SetSignal(0, 0) only reads the signals, so the bit isn't lost to the Wait below.
    EXPECT_EQ(0U, SetSignal(0, 0) & 1U << signal);
    // Wait clears the bit that it returns. Without that, the look behind STM_STOP would find this
    // first end again.
    EXPECT_EQ(1U << signal, Wait(1U << signal));
    // One that was stopped has no end.
    EXPECT_TRUE(DoDTMethod(object, STM_PLAY));
    EXPECT_TRUE(DoDTMethod(object, STM_STOP));
    EXPECT_EQ(0U, SetSignal(0, 0) & 1U << signal);
    DisposeDTObject(object);
}
