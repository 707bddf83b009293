/*
 * Plays silence through AHI requests and checks when they come back, then opens the device where
 * sound can't work. A request goes through OpenDevice, SendIO and WaitIO, with AbortIO to end it
 * early. The other tests put a full pipe, no device or a mute server behind SDL and measure that
 * opening and closing still end in time. They choose the driver by environment variables, which
 * have to be set before OpenDevice.
 */
#include "ahi.hpp"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <future>
#include <memory>
#include <thread>

#include "test_drawer.hpp"
#include "test_sound.hpp"

TEST(ahi, gives_a_request_back_when_it_was_played_or_aborted)
{
    const quiet_sound_device device;
    MsgPort* const port = CreateMsgPort();
    AHIRequest request(port);
    ASSERT_TRUE(OpenDevice(&request));
    // 4000 samples at 20000 a second last 200 milliseconds. The check below asks for at least 150,
    // which leaves some slack for buffering.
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
    // An aborted request is also waited for, and then tells an error, before the device is closed.
    EXPECT_NE(0, WaitIO(&request));
    CloseDevice(&request);
    DeleteMsgPort(port);
}

TEST(ahi, does_not_wait_for_a_suspended_sound_card)
{
    using namespace std::chrono_literals;
    const test_drawer drawer;
    ASSERT_EQ(0, mkfifo("card", 0600));
    // Opened for both directions, so that open doesn't wait for a partner. Without blocking, read
    // and write return at once when the pipe is empty or full.
    const int card = open("card", O_RDWR | O_NONBLOCK);
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", "card", 1);
    std::array<char, 4096> samples{};
    std::promise<void> wakes_up;
    const std::jthread life([&, end = wakes_up.get_future()](const std::stop_token& stop) {
        // The limit frees a close that hangs: it then ends after ten seconds and fails the check
        // for five, instead of blocking the run.
        end.wait_for(10s);
        while (!stop.stop_requested())
            if (read(card, samples.data(), samples.size()) < 0)
                std::this_thread::sleep_for(1ms);
    });

    // Declared after the thread and so destroyed before it, while the pipe is still being emptied.
    auto ring = std::make_unique<AHIRequest>(nullptr);
    ASSERT_TRUE(OpenDevice(ring.get()));
    // Now it takes no more.
    while (write(card, samples.data(), samples.size()) > 0) {
    }
    // Time for the driver to run into the full pipe.
    std::this_thread::sleep_for(200ms);
    const auto start = std::chrono::steady_clock::now();
    ring.reset();
    EXPECT_GT(5s, std::chrono::steady_clock::now() - start);

    wakes_up.set_value();
    ring = std::make_unique<AHIRequest>(nullptr);
    bool is_open = false;
    // The device may refuse to open until the stuck one has let go, so this tries for about ten
    // seconds.
    for (int tries = 0; tries < 1000 && !is_open; ++tries) {
        std::this_thread::sleep_for(10ms);
        is_open = OpenDevice(ring.get());
    }
    EXPECT_TRUE(is_open);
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
    // Connections are queued but never accepted, so a client can connect and then hears nothing.
    ASSERT_EQ(0, listen(server, 1));
    setenv("PULSE_SERVER", ("unix:" + (drawer.path() / "server").string()).c_str(), 1);
    setenv("SDL_AUDIODRIVER", "pulseaudio", 1);
    const auto start = std::chrono::steady_clock::now();
    AHIRequest request(nullptr);
    // The three attempts share the 20 seconds, so a long wait may not happen each time.
    for (int ring = 0; ring < 3; ++ring)
        EXPECT_FALSE(OpenDevice(&request));
    EXPECT_GT(std::chrono::seconds(20), std::chrono::steady_clock::now() - start);
}
