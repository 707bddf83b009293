#include "ahi.hpp"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>

#include <array>
#include <chrono>

#include "test_drawer.hpp"
#include "test_sound.hpp"

TEST(ahi, gives_a_request_back_when_it_was_played_or_aborted)
{
    const quiet_sound_device device;
    MsgPort* const port = CreateMsgPort();
    AHIRequest request(port);
    ASSERT_TRUE(OpenDevice(&request));
    static constexpr std::array<std::int8_t, 4000> samples{};
    request.io_Data = samples.data();
    request.io_Length = samples.size();
    request.ahir_Frequency = 20000;
    const auto start = std::chrono::steady_clock::now();
    SendIO(&request);
    EXPECT_FALSE(CheckIO(&request));
    EXPECT_EQ(0, WaitIO(&request));
    EXPECT_LE(std::chrono::milliseconds(150), std::chrono::steady_clock::now() - start);

    SendIO(&request);
    EXPECT_FALSE(CheckIO(&request));
    AbortIO(&request);
    EXPECT_NE(0, WaitIO(&request));
    CloseDevice(&request);
    DeleteMsgPort(port);
}

TEST(ahi, says_nothing_on_the_console_when_there_is_no_sound_device)
{
    setenv("ALSA_CONFIG_PATH", "/dev/null", 1);
    for (const char* const driver : {"none", "alsa"}) {
        setenv("SDL_AUDIODRIVER", driver, 1);
        testing::internal::CaptureStderr();
        AHIRequest request(nullptr);
        EXPECT_FALSE(OpenDevice(&request));
        EXPECT_EQ("", testing::internal::GetCapturedStderr());
    }
}

TEST(ahi, does_not_wait_for_a_silent_sound_server)
{
    const test_drawer drawer;
    const int server = socket(AF_UNIX, SOCK_STREAM, 0);
    constexpr sockaddr_un address{AF_UNIX, "server"};
    ASSERT_EQ(0, bind(server, reinterpret_cast<const sockaddr*>(&address), sizeof address));
    ASSERT_EQ(0, listen(server, 1));
    setenv("PULSE_SERVER", ("unix:" + (drawer.path() / "server").string()).c_str(), 1);
    setenv("SDL_AUDIODRIVER", "pulseaudio", 1);
    const auto start = std::chrono::steady_clock::now();
    AHIRequest request(nullptr);
    for (int ring = 0; ring < 3; ++ring)
        EXPECT_FALSE(OpenDevice(&request));
    EXPECT_GT(std::chrono::seconds(20), std::chrono::steady_clock::now() - start);
}
