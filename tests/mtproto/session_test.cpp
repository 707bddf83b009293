/*
 * Loads and saves the text file that keeps an authorization. One complete example is the base of
 * the tests: changed and without derive variants from it, load writes each to disk and reads it
 * back. The rules checked are that a saved file equals the loaded one, that a refused file leaves
 * the caller's values alone and that session files never contain the key.
 */
#include <gtest/gtest.h>

#include <string>

#include "test_drawer.hpp"
#include "test_hex.hpp"
#include "tg_mtproto_session.hpp"

namespace fs = std::filesystem;
using status = tg_mtproto_session_status;

namespace {

// Sixteen digits repeated 32 times give 512, which is a key of 256 bytes.
const std::string key_digits = [] {
    std::string digits;
    for (int i = 0; i < 32; ++i)
        digits += "00112233445566ff";
    return digits;
}();

// Values of 64 bits are split into two halves of eight hex digits, while dc_id and seq_no are
// decimal.
const std::string file =
    "mtproto-authorization-v1\n"
    "dc_id=10002\n"
    "auth_key_id_hi=01020304\n"
    "auth_key_id_lo=05060708\n"
    "server_salt_hi=00000000\n"
    "server_salt_lo=abcdef09\n"
    "seq_no=7\n"
    "last_msg_id_hi=65000000\n"
    "last_msg_id_lo=00000010\n"
    "session_id=0011223344556677\n"
    "auth_key=" +
    key_digits + "\n";

// Replaces every occurrence and goes on searching behind the replacement, otherwise "\n" to "\r\n"
// would find its own newline forever. Text that isn't found fails the test, so no case can pass
// with an unchanged file by mistake.
std::string changed(std::string text, std::string_view from, std::string_view to)
{
    std::size_t found = text.find(from);
    EXPECT_NE(std::string::npos, found) << from;
    for (; found != std::string::npos; found = text.find(from, found + to.size()))
        text.replace(found, from.size(), to);
    return text;
}

// Removes a whole line. The newline before the name and the "=" after it keep auth_key from
// matching auth_key_id_hi. The name must be present and not on the first line: a failed search
// plus 1 is 0, which would remove the header.
std::string without(std::string text, const std::string& name)
{
    const std::size_t line = text.find("\n" + name + "=") + 1;
    return text.erase(line, text.find('\n', line) + 1 - line);
}

class authorization : public testing::Test {
protected:
    status load(const std::string& content)
    {
        write_file("auth.bin", content);
        session = {};
        // A value no file here contains, so a refused load shows whether it touched the session.
        session.dc_id = 99;
        key = {};
        return tg_mtproto_session_load_authorization("auth.bin", session, key);
    }

    const test_drawer drawer;
    tg_mtproto_session session;
    tg_mtproto_auth_key key;
};

}  // namespace

TEST_F(authorization, survives_in_its_file)
{
    ASSERT_EQ(status::ok, load(file));
    EXPECT_EQ(10002U, session.dc_id);
    EXPECT_EQ(0x0102030405060708U, session.auth_key_id);
    EXPECT_EQ(0xabcdef09U, session.server_salt);
    EXPECT_EQ(7U, session.seq_no);
    EXPECT_EQ(0x6500000000000010U, session.last_msg_id);
    EXPECT_EQ("0011223344556677", hex_of(session.session_id));
    EXPECT_EQ(key_digits, hex_of(key));

    ASSERT_EQ(status::ok, tg_mtproto_session_save_authorization("new.bin", session, key));
    EXPECT_EQ(file, read_file("new.bin"));
    // The file holds the key, so nobody but the owner may read it.
    EXPECT_EQ(fs::perms::owner_read | fs::perms::owner_write, fs::status("new.bin").permissions());
}

TEST_F(authorization, is_read_in_other_forms_too)
{
    EXPECT_EQ(status::ok, load(changed(file, "\n", "\r\n")));
    EXPECT_EQ(key_digits, hex_of(key));
    // The lines may come in another order, and the last needs no newline.
    EXPECT_EQ(status::ok, load(without(file, "dc_id") + "dc_id=10002"));
    EXPECT_EQ(10002U, session.dc_id);
    EXPECT_EQ(status::ok, load(changed(file, "abcdef09", "ABCDEF09")));
    EXPECT_EQ(0xabcdef09U, session.server_salt);
    // Files without these counters start with sequence number 1 and message id 0.
    EXPECT_EQ(status::ok, load(without(without(without(file, "seq_no"), "last_msg_id_hi"), "last_msg_id_lo")));
    EXPECT_EQ(1U, session.seq_no);
    EXPECT_EQ(0U, session.last_msg_id);
}

TEST_F(authorization, is_refused_when_anything_is_wrong)
{
    // Each case breaks one thing: the header, a name, the count or kind of digits, or the length
    // of the key, which is a byte short or a byte too long.
    const std::string cases[] = {
        changed(file, "-v1", "-v2"),
        changed(file, "-v1", "-v1 "),
        " " + file,
        changed(file, "dc_id", "dc"),
        changed(file, "abcdef09", "abcdef0"),
        changed(file, "abcdef09", "abcdef09 "),
        changed(file, "abcdef09", "abcdefg9"),
        changed(file, "65000000", "6500000"),
        changed(file, "session_id=00", "session_id=-1"),
        changed(file, "ff\n", "\n"),
        changed(file, "ff\n", "ff00\n"),
        "mtproto-authorization-v1",
        "",
    };
    for (const std::string& content : cases) {
        EXPECT_EQ(status::parse_error, load(content)) << content;
        EXPECT_EQ(99U, session.dc_id);
        EXPECT_EQ(0, key[2]);
    }
    // Trailing newlines are harmless, so only the size decides: 1151 bytes load, 1152 are refused
    // as a file error before any parsing verdict.
    EXPECT_EQ(status::ok, load(file + std::string(1151 - file.size(), '\n')));
    EXPECT_EQ(status::file_error, load(file + std::string(1152 - file.size(), '\n')));
    EXPECT_EQ(status::file_error, tg_mtproto_session_load_authorization("missing.bin", session, key));
    EXPECT_EQ(status::invalid_argument, tg_mtproto_session_load_authorization("", session, key));
}

TEST_F(authorization, leaves_its_key_out_of_session_files)
{
    ASSERT_EQ(status::ok, load(file));
    ASSERT_EQ(status::ok, tg_mtproto_session_save("session.txt", session));
    // A session file is the authorization file with another word in its header and without the
    // key's line.
    EXPECT_EQ(changed(without(file, "auth_key"), "authorization", "session"), read_file("session.txt"));
    tg_mtproto_session read;
    ASSERT_EQ(status::ok, tg_mtproto_session_load("session.txt", read));
    EXPECT_EQ(session.server_salt, read.server_salt);
}
