/*
 * Checks how answers of the server are found and read, with no network involved. The helpers build
 * raw messages from TL values, alone or packed into a container, and the tests give these to the
 * parsers. Lengths and counts are often wrong on purpose, because a parser has to stop at what is
 * really there. The last two tests deal with error texts: how they are made printable, and which
 * of them end a session.
 */
#include <gtest/gtest.h>

#include "test_tl.hpp"
#include "tg_mtproto_container.hpp"

using bytes = std::vector<std::uint8_t>;

namespace {

constexpr std::uint32_t rpc_result = 0xf35c6d01;
constexpr std::uint32_t bad_msg_notification = 0xa7eff811;
constexpr std::uint32_t bad_server_salt = 0xedab447b;
constexpr std::uint32_t msg_container = 0x73f1f8dc;

// Gives 20 bytes: 4 for the constructor, 8 for the request's id, 4 for the result's constructor
// and 4 for the number 7, which is all that is left as the body.
bytes result_for(std::uint64_t id, std::uint32_t result)
{
    return tl_bytes(rpc_result, id, result, 7);
}

// The count is given apart from the bodies, so that a test can announce more or fewer than there
// are. The messages get ids of their own from 100 on, which can't be mistaken for the ids of the
// requests they answer.
bytes container_of(std::uint32_t count, const std::vector<bytes>& bodies)
{
    bytes all = tl_bytes(msg_container, count);
    std::uint64_t id = 100;
    for (const bytes& body : bodies) {
        const bytes inner = tl_bytes(id++, 1, static_cast<std::uint32_t>(body.size()), tg_tl_raw{body});
        all.insert(all.end(), inner.begin(), inner.end());
    }
    return all;
}

}  // namespace

TEST(container, ends_with_its_count_or_its_bytes)
{
    const bytes one = result_for(1, 11);
    const bytes two = result_for(2, 22);
    const bytes both = container_of(2, {one, two});
    EXPECT_EQ(11U, tg_mtproto_find_rpc_result(both, 1)->result_constructor);
    EXPECT_EQ(22U, tg_mtproto_find_rpc_result(both, 2)->result_constructor);
    EXPECT_EQ(4U, tg_mtproto_find_rpc_result(both, 2)->body.size());
    EXPECT_EQ(22U, tg_mtproto_find_rpc_result(two, 2)->result_constructor);
    EXPECT_FALSE(tg_mtproto_find_rpc_result(two, 1));

    // The count says one, so the second message isn't looked at although its bytes are there. With
    // the huge count below, the end of the bytes stops the search instead.
    EXPECT_FALSE(tg_mtproto_find_rpc_result(container_of(1, {one, two}), 2));
    EXPECT_TRUE(tg_mtproto_find_rpc_result(container_of(0xFFFFFFFF, {one, two}), 2));
    EXPECT_FALSE(tg_mtproto_find_rpc_result(container_of(0xFFFFFFFF, {one, two}), 3));
    // The only message is itself a container, and a container inside another isn't searched.
    EXPECT_FALSE(tg_mtproto_find_rpc_result(container_of(1, {both}), 2));
    // The second message claims one byte more than there is.
    bytes cut = both;
    cut.pop_back();
    EXPECT_TRUE(tg_mtproto_find_rpc_result(cut, 1));
    EXPECT_FALSE(tg_mtproto_find_rpc_result(cut, 2));
}

TEST(bad_msg, tells_a_new_salt_only_when_it_has_one)
{
    const bytes notification = tl_bytes(bad_msg_notification, std::uint64_t{5}, 3, 33);
    const bytes salt = tl_bytes(bad_server_salt, std::uint64_t{6}, 3, 48, std::uint64_t{0x1122334455667788});
    const bytes both = container_of(2, {notification, salt});
    EXPECT_EQ(33U, tg_mtproto_find_bad_msg(both, 5)->error_code);
    // No salt is something other than a salt of 0, which a caller could take for a real one.
    EXPECT_EQ(std::nullopt, tg_mtproto_find_bad_msg(both, 5)->new_server_salt);
    EXPECT_EQ(0x1122334455667788U, tg_mtproto_find_bad_msg(both, 6)->new_server_salt);
    EXPECT_FALSE(tg_mtproto_find_bad_msg(both, 7));
    // One byte of the salt is missing, so nothing is reported at all, not even the error code.
    EXPECT_FALSE(tg_mtproto_find_bad_msg(bytes(salt.begin(), salt.end() - 1), 6));
}

TEST(rpc_error, is_fit_for_a_terminal)
{
    const std::string text = "FLOOD\x1b[2J\x9b" + std::string(200, 'x');
    const bytes answer = tl_bytes(rpc_result, std::uint64_t{1}, tg_id::rpc_error, -503, text);
    const auto error = tg_mtproto_parse_rpc_error(*tg_mtproto_parse_rpc_result(answer));
    ASSERT_TRUE(error);
    EXPECT_EQ(-503, error->code);
    // Each of the two control bytes becomes a question mark. That makes 10 characters before the
    // x's, and 117 of the 200 x's fit, so the text ends at 127.
    EXPECT_EQ("FLOOD?[2J?" + std::string(117, 'x'), error->text.view());

    EXPECT_FALSE(tg_mtproto_parse_rpc_error(*tg_mtproto_parse_rpc_result(result_for(1, 11))));
    // Has the constructor of an error but only four bytes behind it: enough for the code, with no
    // text following.
    EXPECT_FALSE(tg_mtproto_parse_rpc_error(*tg_mtproto_parse_rpc_result(result_for(1, tg_id::rpc_error))));
}

TEST(rpc_error, ends_the_session_by_its_exact_text)
{
    EXPECT_TRUE(tg_mtproto_rpc_error_ends_session("SESSION_REVOKED"));
    EXPECT_TRUE(tg_mtproto_rpc_error_ends_session("USER_DEACTIVATED"));
    EXPECT_TRUE(tg_mtproto_rpc_error_ends_session("USER_MIGRATE_5"));
    // The blank at the end makes it a different text.
    EXPECT_FALSE(tg_mtproto_rpc_error_ends_session("AUTH_KEY_UNREGISTERED "));
    EXPECT_FALSE(tg_mtproto_rpc_error_ends_session(""));
}
