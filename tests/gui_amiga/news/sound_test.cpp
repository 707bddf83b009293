/*
 * Checks which sound a notification makes: a file of the user's, the built-in chime or, when the
 * device fails, the screen's beep. The tests bring their own sound device, which keeps each
 * request until let_go() answers it or an abort returns it. Playing only starts a sound;
 * tg_notify_sound_poll() has to be called later to collect an answer or end what takes too long.
 * Each play tells its outcome at once, and why() and news() give the reasons afterwards.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "ahi.hpp"
#include "dos.hpp"
#include "play_script.hpp"
#include "script.hpp"
#include "service_libraries.hpp"
#include "test_drawer.hpp"
#include "test_sound.hpp"
#include "tg_notify_sound.hpp"

using played = tg_notify_played;

// The sound device of these tests keeps what it gets until they let it go.
namespace {

struct {
    bool is_there = true;
    // When false, an abort has no effect, as with a device that hangs.
    bool returns_aborted = true;
    int requests = 0;
    AHIRequest* held = nullptr;
    AHIRequest* last = nullptr;

    // held is emptied in the same step, so that a request isn't answered twice.
    void let_go() { ReplyMsg(std::exchange(held, nullptr)); }
} device;

}  // namespace

class AHIRequest::voice {};

AHIRequest::AHIRequest(MsgPort* reply_port) : IORequest(reply_port) {}

AHIRequest::~AHIRequest() = default;

// Nothing is answered here, so the chime counts as playing until a test lets it go.
void AHIRequest::begin()
{
    ++device.requests;
    device.held = device.last = this;
}

void AHIRequest::abort()
{
    if (device.returns_aborted)
        device.let_go();
}

bool OpenDevice(AHIRequest*)
{
    return device.is_there;
}

class ring : public testing::Test {
protected:
    // The members below are made before this body runs, so the drawer is there when the libraries
    // are added.
    ring()
    {
        host::add_service_libraries();
        // The script's clock makes three seconds short.
        play_script("");
        script::find();
    }

    // Delay() counts 50 ticks a second. The one on top makes sure that the limit is passed and not
    // just met: 3 seconds are 151 ticks.
    static void pass(int seconds) { Delay(static_cast<std::uint32_t>(seconds * 50 + 1)); }

    test_drawer drawer;
    quiet_sound_device quiet;
};

TEST_F(ring, is_the_chime_once_at_a_time)
{
    EXPECT_EQ(played::chime, tg_notify_sound_play(""));
    pass(1);
    // The first chime is still out. The answer is the same, but no second request goes to the
    // device.
    EXPECT_EQ(played::chime, tg_notify_sound_play(""));
    EXPECT_EQ(1, device.requests);
    device.let_go();
    // Without this the returned request wouldn't be noticed, and the next chime couldn't begin.
    tg_notify_sound_poll();
    EXPECT_EQ(played::chime, tg_notify_sound_play(""));
    EXPECT_EQ(2, device.requests);
    EXPECT_STREQ("", tg_notify_sound_why());
    EXPECT_EQ(nullptr, tg_notify_sound_news());
    tg_notify_sound_shutdown();
    // Shutting down aborts the second chime, and the device gives it back.
    EXPECT_EQ(nullptr, device.held);
}

TEST_F(ring, is_the_beep_when_the_device_keeps_the_chime)
{
    device.returns_aborted = false;
    tg_notify_sound_play("");
    pass(3);
    tg_notify_sound_poll();
    EXPECT_STREQ("chime still with the sound device after 3 s: aborted, not waited for", tg_notify_sound_news());
    // News are told once; asking again gives nothing.
    EXPECT_EQ(nullptr, tg_notify_sound_news());
    // The request can't be used again while the device has it, so the beep steps in, and why()
    // names the cause.
    EXPECT_EQ(played::beep, tg_notify_sound_play(""));
    EXPECT_STREQ("the last chime is still with the sound device", tg_notify_sound_why());
    tg_notify_sound_shutdown();
    // The device still has the request and may answer it.
    device.let_go();
}

TEST_F(ring, is_the_beep_without_a_device)
{
    device.is_there = false;
    EXPECT_EQ(played::beep, tg_notify_sound_play(""));
    // A missing device is no reason worth telling, unlike one that hangs.
    EXPECT_STREQ("", tg_notify_sound_why());
}

TEST_F(ring, is_a_sound_file_for_three_seconds_at_most)
{
    // A minute of sound, so that it can't end by itself within the test.
    write_file("long.wav", test_sound(60));
    EXPECT_EQ(played::file, tg_notify_sound_play("long.wav"));
    EXPECT_STREQ("", tg_notify_sound_why());
    // A sound that plays holds a signal.
    const std::int8_t before = AllocSignal();
    pass(2);
    tg_notify_sound_poll();
    EXPECT_LT(before, AllocSignal());
    // Two seconds and one more reach the limit, and the next poll stops the sound.
    pass(1);
    tg_notify_sound_poll();
    EXPECT_GT(before, AllocSignal());
}

TEST_F(ring, says_why_a_file_became_the_chime)
{
    constexpr std::uintmax_t largest = 1024 * 1024;
    std::filesystem::create_directory("drawer");
    write_file("text", "Hello");
    write_file("empty", "");
    write_file("largest", test_sound(1));
    // The file grows behind a valid sound, so that its size alone decides. Exactly 1 MB is still
    // played, one byte more is refused.
    std::filesystem::resize_file("largest", largest);
    write_file("larger", test_sound(1));
    std::filesystem::resize_file("larger", largest + 1);
    for (const char* const path : {"drawer", "missing", "empty", "larger"}) {
        EXPECT_EQ(played::chime, tg_notify_sound_play(path)) << path;
        // why() has one wording for all four, whether the path is a drawer, missing, empty or too
        // large.
        EXPECT_STREQ("missing, a drawer or over 1 MB", tg_notify_sound_why()) << path;
    }
    EXPECT_EQ(played::chime, tg_notify_sound_play("text"));
    EXPECT_STREQ("no sound datatype reads it", tg_notify_sound_why());
    EXPECT_EQ(played::file, tg_notify_sound_play("largest"));
    // The file would still be playing when the test ends.
    tg_notify_sound_shutdown();
}
