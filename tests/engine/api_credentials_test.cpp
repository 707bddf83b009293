/*
 * Checks where the pair of API id and hash comes from, what the program says when it has none, and
 * when a file of secrets draws a warning. The first and last tests call the functions directly and
 * catch their output in a stream, while the middle one runs the whole program and reads its status
 * and output. Each test has a drawer of its own for its files.
 */
#include "tg_api_credentials.hpp"

#include <gtest/gtest.h>

#include "test_drawer.hpp"
#include "test_program.hpp"

TEST(api_credentials, are_the_files_or_the_built_in_ones_and_never_mixed)
{
    const test_drawer drawer;
    captured_stream out;
    constexpr std::string_view built_in_hash = "0123456789abcdef0123456789abcdef";
    // Blank lines are passed over, spaces and tabs around a value are cut off, a lone carriage
    // return ends a line, and overlong values are shortened. A missing hash or an id that isn't a
    // number brings in both built-in values. So does the last content, although it begins with a
    // good pair: 5 + 1 + 6 + 244 makes 256 bytes.
    const struct {
        std::string content;
        std::string_view id, hash;
    } cases[] = {
        {"12345\nabcdef\n", "12345", "abcdef"},
        {"\r\n \t\r\n  12345 \r\n\r\n\tabcdef\t\r\nmore\n", "12345", "abcdef"},
        {"12345\rabcdef", "12345", "abcdef"},
        {std::string(40, '1') + "\n" + std::string(100, 'a'), std::string_view("1111111111111111111111111111111"),
         "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"},
        {"12345\n", "10000001", built_in_hash},
        {"abcdef\n12345\n", "10000001", built_in_hash},
        {"", "10000001", built_in_hash},
        {"12345\nabcdef" + std::string(244, '\n'), "10000001", built_in_hash},
    };
    for (const auto& c : cases) {
        write_file("api.txt", c.content);
        tg_api_pair pair;
        EXPECT_TRUE(tg_mtproto_api_credentials("api.txt", pair, out));
        EXPECT_EQ(c.id, pair.id.view()) << c.content;
        EXPECT_EQ(c.hash, pair.hash.view()) << c.content;
        // The loader knows nothing of the built-in pair, so it succeeds just where the file's own
        // hash was expected.
        EXPECT_EQ(c.hash != built_in_hash, tg_mtproto_load_api_credentials_file("api.txt", pair));
    }
    EXPECT_EQ("", out.take());
}

TEST(api_credentials, are_asked_of_the_user_before_anybody_connects)
{
    // With a pair built in, the program would have no reason to ask.
    if (std::string_view(SORVANE_API_ID) != "")
        GTEST_SKIP() << "this program was built with a pair";
    const test_drawer drawer;
    std::filesystem::create_directory("data");
    const program_result result =
        run_program(SORVANE_PROGRAM, {"--mtproto-auth-resolve-username-file", "127.0.0.1", "1", "data/telegram-api.txt",
                                      "telegram-auth.bin", "2", "name", "peers.txt"});
    EXPECT_EQ(2, result.status);
    EXPECT_NE(
        std::string::npos,
        result.output.find("Telegram has to know this program. Get an api_id and an api_hash at my.telegram.org,\n"
                           "and write them, one a line, to\n" +
                           (drawer.path() / "data/telegram-api.txt").string() + "\n"))
        << result.output;
    // The text for the user must come without any of the program's mtproto lines.
    EXPECT_EQ(std::string::npos, result.output.find("mtproto"));
}

TEST(secret_files, are_warned_of_when_others_can_read_them)
{
    using std::filesystem::perms;
    const test_drawer drawer;
    captured_stream out;
    write_file("key", "");
    std::filesystem::permissions("key", perms::owner_read | perms::owner_write);
    tg_mtproto_check_secret_file_permissions("auth-file", "key", out);
    tg_mtproto_check_secret_file_permissions("auth-file", "missing", out);
    tg_mtproto_check_secret_file_permissions("auth-file", "", out);
    // A file for its owner alone, a missing one and an empty path all pass without a word.
    EXPECT_EQ("", out.take());
    // Reading by the group is enough for the warning; nobody else needs access.
    std::filesystem::permissions("key", perms::owner_read | perms::group_read);
    tg_mtproto_check_secret_file_permissions("auth-file", "key", out);
    EXPECT_EQ("mtproto local-files: warning auth-file permissions are broad\n", out.take());
}
