/*
 * Turns the error codes of a refused message into words, once as the full line for the chat and
 * once as the bare reason. Both share the wording, but differ on an empty code.
 */
#include "tg_send_failure.hpp"

#include <gtest/gtest.h>

TEST(send_failure, is_told_in_a_line)
{
    const auto line = [](std::string_view error) {
        return std::string(tg_gui_send_failure_line(tg_gui_send_end::failed, error));
    };
    EXPECT_EQ("Not sent: too many messages, wait 42 s", line("FLOOD_WAIT_42"));
    // A wait without a readable number counts as 0 seconds.
    EXPECT_EQ("Not sent: slow mode, wait 0 s", line("SLOWMODE_WAIT_x"));
    EXPECT_EQ("Not sent: this topic is closed", line("TOPIC_CLOSED"));
    // An unknown code is shown as it came.
    EXPECT_EQ("Not sent: SOMETHING_NEW", line("SOMETHING_NEW"));
    EXPECT_EQ("Not sent: no answer from Telegram", line(""));
}

TEST(send_failure, has_a_reason_without_the_open_chat)
{
    EXPECT_EQ("too many messages, wait 42 s", tg_refusal_reason("FLOOD_WAIT_42"));
    EXPECT_EQ("this topic is closed", tg_refusal_reason("TOPIC_CLOSED"));
    EXPECT_EQ("SOMETHING_NEW", tg_refusal_reason("SOMETHING_NEW"));
    // Only the full line reads an empty code as a missing answer; here it stays empty.
    EXPECT_EQ("", tg_refusal_reason(""));
}
