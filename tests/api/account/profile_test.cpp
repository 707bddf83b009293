/*
 * Checks that a profile gets its user from the list by the id in userFull, not by position, and
 * that parsing fails if that user isn't listed.
 */
#include "tg_profile.hpp"

#include <gtest/gtest.h>

#include "test_answer.hpp"

TEST(profile, is_that_of_the_user_whom_the_answer_is_about)
{
    // Closes the userFull that each answer below leaves open. Bob stands first, so taking the
    // first user would be noticed.
    const std::string rest =
        ", settings: peerSettings(), notify_settings: peerNotifySettings()), users: [user(id: 8, "
        "first_name: \"Bob\"), user(id: 7, contact: true, first_name: \"Ann\", last_name: \"Lee\")])";
    tg_user_profile profile;
    ASSERT_TRUE(tg_mtproto_parse_user_profile(
        test_answer("users.userFull(full_user: userFull(blocked: true, id: 7, about: \"Hello\"" + rest), profile));
    EXPECT_EQ("Ann Lee", tg_user_name(profile.user));
    EXPECT_EQ("Hello", profile.about);
    EXPECT_TRUE(profile.blocked);
    EXPECT_TRUE(profile.user.is(tg_user_is_contact));
    EXPECT_FALSE(
        tg_mtproto_parse_user_profile(test_answer("users.userFull(full_user: userFull(id: 9" + rest), profile));
}
