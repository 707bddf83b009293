/*
 * Opens connections on a saved key and checks what the session starts with, which data centres are
 * refused and how the server's clock is followed. The fixture writes auth.bin into a drawer of its
 * own, ensure() connects to a local port, and the tests look at the context that this fills. A
 * context that is already open is left as it is, so a test has to close it before it can try
 * another data centre.
 */
#include <gtest/gtest.h>

#include <ctime>

#include "test_drawer.hpp"
#include "test_peer.hpp"
#include "tg_mtproto_context.hpp"

namespace {

class context : public testing::Test {
protected:
    // The odd values are marks: the salt 5 and the key byte 9 must come back from the file, while
    // the sequence number 77 must not.
    void save_authorization_for(std::uint32_t dc_id)
    {
        tg_mtproto_session session;
        session.dc_id = dc_id;
        session.seq_no = 77;
        session.server_salt = 5;
        tg_mtproto_auth_key key;
        key[3] = 9;
        ASSERT_EQ(tg_mtproto_session_status::ok, tg_mtproto_session_save_authorization("auth.bin", session, key));
    }
    bool ensure(std::string_view dc_id)
    {
        return tg_mtproto_ensure_saved_auth_context({"127.0.0.1", port.number(), "", "auth.bin", dc_id, &opened},
                                                    {log, "test"}) == tg_mtproto_open_status::open;
    }

    // Declared first, so the drawer is there before everything else in the fixture and goes last.
    const test_drawer drawer;
    const test_port port;
    captured_stream log;
    tg_mtproto_auth_context opened;
};

// A message id carries the seconds in its upper 32 bits: id_at(1, 4) is 0x100000004.
std::uint64_t id_at(std::int64_t seconds, std::uint32_t low_word)
{
    return static_cast<std::uint64_t>(seconds) << 32 | low_word;
}

}  // namespace

TEST_F(context, begins_a_new_session_on_the_saved_key)
{
    save_authorization_for(2);
    ASSERT_TRUE(ensure("2"));
    test_peer peer = port.accept();
    // This byte opens the abridged transport and is sent once, before any message.
    EXPECT_EQ("\xEF", peer.receive_to("\xEF"));
    EXPECT_TRUE(opened.connected);
    EXPECT_EQ(9, opened.auth_key[3]);
    EXPECT_EQ(5U, opened.session.server_salt);
    EXPECT_EQ(1U, opened.session.seq_no);
    EXPECT_NE(tg_mtproto_session_id{}, opened.session.session_id);
    // Ids of client messages are divisible by four, so the lowest one within a second ends in 4.
    EXPECT_EQ(4U, opened.msg_id_floor & 0xFFFFFFFF);
    EXPECT_EQ(opened.msg_id_floor, opened.session.last_msg_id);

    // An open one isn't looked at again.
    const tg_mtproto_session_id session_id = opened.session.session_id;
    // The file belongs to data centre 2, yet this succeeds because the context is already open.
    EXPECT_TRUE(ensure("4"));
    EXPECT_EQ(session_id, opened.session.session_id);
    tg_mtproto_close_auth_context(opened);
    EXPECT_FALSE(opened.connected);
    EXPECT_EQ("", peer.receive_to("x"));
    EXPECT_EQ("", log.take());
}

TEST_F(context, opens_only_for_the_file_s_data_centre)
{
    // Data centres of the test network are numbered from 10000, so "test:2" fits 10002 in the
    // file. A file with 0 fits whatever is wanted.
    struct {
        std::uint32_t in_file;
        const char* wanted;
        bool opens;
        const char* said;
    } const cases[] = {
        {10002, "test:2", true, ""},
        {0, "3", true, ""},
        {2, "test:2", false, "test: auth-dc-mismatch auth-file-dc 2 requested-dc 10002\n"},
        {2, "0", false, ""},
        {2, "", false, "test: invalid-arguments\n"},
    };
    for (const auto& c : cases) {
        save_authorization_for(c.in_file);
        EXPECT_EQ(c.opens, ensure(c.wanted)) << c.wanted;
        EXPECT_EQ(c.opens, opened.connected);
        EXPECT_EQ(c.said, log.take());
        // Without this the next case would find an open context and succeed without reading its
        // file.
        tg_mtproto_close_auth_context(opened);
    }
    std::filesystem::remove("auth.bin");
    EXPECT_FALSE(ensure("2"));
    EXPECT_EQ("test: auth-file-load-failed (file-error)\n", log.take());
}

TEST_F(context, keeps_the_server_s_time)
{
    const std::int64_t now = std::time(nullptr);
    // Both times are made double before they are subtracted, so that a clock behind the local one
    // gives a negative number.
    const auto seconds_ahead = [&] {
        return static_cast<double>(tg_mtproto_context_time(opened)) - static_cast<double>(std::time(nullptr));
    };

    tg_mtproto_sync_time_from_server(opened, id_at(now + 500, 1));
    EXPECT_NEAR(500, seconds_ahead(), 50);
    EXPECT_EQ(id_at(now + 500, 1), opened.msg_id_floor);
    // The first number divisible by four above the server's 1 is 4, hence this lower bound.
    EXPECT_LE(id_at(now + 500, 4), tg_mtproto_next_message_id(opened, tg_mtproto_purpose::request));

    // What is older than a message that came before it changes nothing.
    const std::uint64_t floor = opened.msg_id_floor;
    tg_mtproto_sync_time_from_server(opened, id_at(now + 400, 1));
    tg_mtproto_sync_time_from_server(opened, 1);
    EXPECT_NEAR(500, seconds_ahead(), 50);
    EXPECT_EQ(floor, opened.msg_id_floor);
    EXPECT_LT(floor, tg_mtproto_next_message_id(opened, tg_mtproto_purpose::request));

    // Today's time is about 1.7 billion seconds, so this offset would lead below zero. The result
    // stops at 0 and doesn't wrap round.
    opened.time_offset = -2147483647;
    EXPECT_EQ(0U, tg_mtproto_context_time(opened));
}

TEST(data_centre, is_named_by_a_number)
{
    // A plain number may go up to 100000. Behind "test:" 1 to 9999 are allowed and 10000 is added,
    // so "test:9999" gives 19999.
    struct {
        const char* text;
        std::optional<std::int32_t> id;
    } const cases[] = {
        {"2", 2},   {"-3", -3}, {"+4", 4}, {"100000", 100000}, {"test:1", 10001}, {"test:9999", 19999}, {"100001", {}},
        {"2x", {}}, {"", {}},   {"-", {}}, {"--2", {}},        {"test:0", {}},    {"test:10000", {}},   {"test:", {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.id, tg_mtproto_parse_dc_id(c.text)) << c.text;
    EXPECT_EQ(5U, tg_mtproto_dc_by_id(5)->id);
    EXPECT_EQ(nullptr, tg_mtproto_dc_by_id(0));
    EXPECT_EQ(nullptr, tg_mtproto_dc_by_id(6));
}
