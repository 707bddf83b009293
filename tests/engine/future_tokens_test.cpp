/*
 * Checks the file of future auth tokens: how tokens are written to it, read back, picked for a
 * request and taken from answers of the server. The file holds one token a line in hex, newest
 * first. Tests either keep tokens and look at the text, or write the text and look at what is
 * loaded.
 */
#include "tg_future_tokens.hpp"

#include "test_answer.hpp"
#include "test_drawer.hpp"

namespace {

namespace fs = std::filesystem;

constexpr const char* file = tg_mtproto_future_tokens_path;

struct future_tokens : testing::Test {
    const test_drawer drawer;
    // The drawer is a member, so it exists before this runs.
    void SetUp() override { fs::create_directory("data"); }
};

// Each of one byte only, repeated.
tg_future_auth_token token(std::uint8_t byte, std::size_t length)
{
    tg_future_auth_token made;
    EXPECT_TRUE(made.assign(std::vector<std::uint8_t>(length, byte)));
    return made;
}

}  // namespace

TEST_F(future_tokens, are_kept_newest_first_without_copies_and_for_their_owner_alone)
{
    // Of 22 tokens the newest 20 stay, 3 to 22. Keeping 5 again moves it to the front, before 22
    // (0x16) and 21 (0x15), and 3 remains last.
    for (std::uint8_t i = 1; i <= 22; ++i)
        EXPECT_TRUE(tg_mtproto_future_token_keep(token(i, 2)));
    EXPECT_TRUE(tg_mtproto_future_token_keep(token(5, 2)));
    const std::string text = read_file(file);
    EXPECT_EQ("0505\n1616\n1515\n", text.substr(0, 15));
    EXPECT_EQ(std::string::npos, text.find("0505", 1));
    EXPECT_EQ("0303\n", text.substr(text.size() - 5));
    EXPECT_EQ(20U, tg_future_tokens().all().size());
    EXPECT_EQ(fs::perms::owner_read | fs::perms::owner_write, fs::status(file).permissions());
}

TEST_F(future_tokens, are_read_past_lines_that_hold_none)
{
    write_file(file, "\n0aFF\r\n0a0\n0x10\n" + std::string(512, 'a') + "\n" + std::string(5000, 'b') + "\nxyz\n+1\n" +
                         std::string(510, 'c') + "\r\n01");
    const tg_future_tokens stored;
    // These are 0aFF, the 510 digits that make 255 bytes, and 01, which has no newline. An odd
    // count of digits, a prefix, a sign and 512 digits (256 bytes) are all refused.
    ASSERT_EQ(3U, stored.all().size());
    EXPECT_EQ(std::vector<std::uint8_t>({0x0A, 0xFF}), stored.all()[0]);
    EXPECT_EQ(token(0xCC, 255), stored.all()[1]);
    EXPECT_EQ(token(1, 1), stored.all()[2]);
}

TEST_F(future_tokens, are_offered_as_long_as_a_request_has_room)
{
    // 255 bytes take 260 in a request, 2,048 at most.
    for (std::uint8_t i = 1; i <= 9; ++i)
        EXPECT_TRUE(tg_mtproto_future_token_keep(token(i, 255)));
    tg_future_tokens stored;
    // Seven take 1,820 bytes, and an eighth would make 2,080. The newest go first.
    ASSERT_EQ(7U, stored.offer().size());
    EXPECT_EQ(9, stored.offer().front()[0]);
}

TEST_F(future_tokens, come_from_answers_that_log_somebody_in)
{
    tg_mtproto_future_token_note(test_answer("auth.authorization(user: user(id: 1))"));
    tg_mtproto_future_token_note(test_answer("auth.authorizationSignUpRequired()"));
    // Neither answer carries a token, so not even an empty file may appear.
    EXPECT_FALSE(fs::exists(file));
    tg_mtproto_future_token_note(test_answer(R"(auth.authorization(future_auth_token: x"00ff", user: user(id: 1)))"));
    EXPECT_EQ("00ff\n", read_file(file));
}
