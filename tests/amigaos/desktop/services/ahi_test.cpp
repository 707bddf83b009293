#include "ahi.hpp"

#include <gtest/gtest.h>

#include <array>
#include <chrono>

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

TEST(ahi, does_not_open_without_a_sound_device)
{
    setenv("SDL_AUDIODRIVER", "none", 1);
    AHIRequest request(nullptr);
    EXPECT_FALSE(OpenDevice(&request));
}
