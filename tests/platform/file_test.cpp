/*
 * Checks that saved files are whole at every moment: when the disk is full, when several programs
 * save at once and when one is killed halfway. New content goes into a file beside the old one and
 * takes its place at commit, so many tests end by counting the files in the drawer to find
 * leftovers. Helpers start other programs with fork and judge them by their exit status. The last
 * tests look after the seed, which has its own place and is for its owner alone.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <string>
#include <utility>
#include <vector>

#include "file_calls.hpp"
#include "test_drawer.hpp"
#include "tg_file.hpp"

namespace fs = std::filesystem;

namespace {

struct read_result {
    tg_file_status status;
    std::string text;
    // Not a length that occurs here, so a read that fails without setting it to 0 is noticed.
    std::uint32_t length = 99;
    bool operator==(const read_result&) const = default;
};

read_result read_into_8(const char* path)
{
    std::array<char, 8> buffer;
    // Without zeros in the buffer, the text ends properly only if the read writes a zero itself,
    // even after a failure.
    buffer.fill('x');
    read_result result;
    result.status = tg_file_read_text(path, buffer, result.length);
    result.text = buffer.data();
    return result;
}

constexpr fs::perms owner_only = fs::perms::owner_read | fs::perms::owner_write;

std::size_t files_in(const fs::path& drawer)
{
    return static_cast<std::size_t>(std::distance(fs::directory_iterator(drawer), fs::directory_iterator()));
}

// Another program, which is over when the function is. The function gives its exit status.
template <class function>
pid_t start_program(function body)
{
    const pid_t program = fork();
    // _exit leaves out the exit handlers and buffered output copied from the test program. A
    // failed expectation in the child wouldn't reach the parent either, so the body reports by its
    // status.
    if (program == 0)
        _exit(body());
    return program;
}

// Gives the raw status: 0 only for a program that ended by itself with 0. Exit status 1 becomes
// 256, and a kill gives the signal's number, so anything but 0 means trouble.
int exit_status(pid_t program)
{
    int status = 0;
    waitpid(program, &status, 0);
    return status;
}

}  // namespace

// Eight bytes hold seven and the closing zero: "1234567" fits, "12345678" is refused and leaves an
// empty text instead of a part. The length counts a zero inside the file, 5 for "ab\0cd", though
// the text seems to end after "ab". The drawer "runtime" can't be opened as a file.
TEST(file, is_read_whole_or_not_at_all)
{
    const test_drawer drawer;
    write_file("empty", "");
    write_file("fits", "1234567");
    write_file("nul", std::string_view("ab\0cd", 5));
    write_file("large", "12345678");
    EXPECT_EQ((read_result{tg_file_status::ok, "", 0}), read_into_8("empty"));
    EXPECT_EQ((read_result{tg_file_status::ok, "1234567", 7}), read_into_8("PROGDIR:fits"));
    EXPECT_EQ((read_result{tg_file_status::ok, "ab", 5}), read_into_8("nul"));
    EXPECT_EQ((read_result{tg_file_status::too_large, "", 0}), read_into_8("large"));
    EXPECT_EQ((read_result{tg_file_status::open_failed, "", 0}), read_into_8("missing"));
    EXPECT_EQ((read_result{tg_file_status::open_failed, "", 0}), read_into_8("runtime"));
    EXPECT_EQ((read_result{tg_file_status::invalid_argument, "", 0}), read_into_8(""));
}

TEST(file, is_closed_to_others_with_its_drawer_whoever_made_them)
{
    const test_drawer drawer;
    constexpr auto for_all = fs::perms{0755};
    fs::create_directory("data");
    fs::permissions("data", for_all);
    write_file("inbox", "old");
    // The first round closes a drawer that stood open and makes one that was missing; the second
    // finds both and must change nothing.
    for (int i = 0; i < 2; ++i) {
        tg_file_make_data_drawer();
        tg_file_make_own_drawer("photos");
        EXPECT_EQ(fs::perms::owner_all, fs::status("data").permissions());
        EXPECT_EQ(fs::perms::owner_all, fs::status("photos").permissions());
    }
    // Appending closes the file as well, though it was there before with wider rights.
    EXPECT_EQ(tg_file_status::ok, tg_file_append_text("inbox", "er", tg_file_access::owner));
    EXPECT_EQ(owner_only, fs::status("inbox").permissions());
}

TEST(file, is_replaced_with_exactly_the_new_content)
{
    // Write protection is no obstacle to root.
    constexpr uid_t nobody = 65534;
    const uid_t user = geteuid();
    // Done before the drawer is made, so that the files belong to the same user who then writes
    // them. The last line of the test takes the old user back.
    EXPECT_TRUE(user != 0 || seteuid(nobody) == 0);
    const test_drawer drawer;
    const fs::path folder = drawer.path() / "data";
    fs::create_directory(folder);
    write_file(folder / "file", "the old content");
    // A run that crashed left this behind, for its owner alone and write-protected.
    write_file(folder / "file.tg-new", "half");
    fs::permissions(folder / "file.tg-new", fs::perms::owner_read);

    EXPECT_EQ(tg_file_status::ok, tg_file_write_text("data/file", "new"));
    EXPECT_EQ("new", read_file(folder / "file"));
    EXPECT_EQ(tg_file_status::ok, tg_file_append_text("data/file", "er"));
    EXPECT_EQ("newer", read_file(folder / "file"));
    EXPECT_EQ(tg_file_status::ok, tg_file_write_text("data/file", ""));
    EXPECT_EQ("", read_file(folder / "file"));
    // The leftover was write-protected, and still it neither stopped the save nor stayed behind.
    EXPECT_EQ(1U, files_in(folder));

    EXPECT_EQ(tg_file_status::ok, tg_file_write_text("data/file", "key", tg_file_access::owner));
    EXPECT_EQ(owner_only, fs::status(folder / "file").permissions());

    EXPECT_EQ(tg_file_status::open_failed, tg_file_write_text("missing/file", "x"));
    EXPECT_EQ(tg_file_status::open_failed, tg_file_append_text("missing/file", "x"));
    EXPECT_EQ(tg_file_status::invalid_argument, tg_file_write_text("", "x"));
    EXPECT_EQ(tg_file_status::invalid_argument, tg_file_append_text("", "x"));
    // A name of 600 letters is longer than the file system takes; it must fail like any file that
    // can't be opened.
    EXPECT_EQ(tg_file_status::open_failed, tg_file_write_text(std::string(600, 'x').c_str(), "x"));
    EXPECT_EQ(0, seteuid(user));
}

TEST(file, stays_as_it_was_when_the_new_content_does_not_arrive)
{
    const test_drawer drawer;
    const fs::path folder = drawer.path() / "data";
    fs::create_directory(folder);
    write_file(folder / "file", "old");
    const std::string big(100000, 'x');
    {
        // Both ways to write meet a disk with room for 5000 bytes: the whole text at once, and a
        // stream that gets a single byte too many.
        const small_disk disk(5000);
        EXPECT_EQ(tg_file_status::write_failed, tg_file_write_text("data/file", big));
        tg_file_replacement file = tg_file_fopen_replace("data/file");
        // What fits the stream's buffer fails no earlier than in the end.
        std::fwrite(big.data(), 1, 5001, file.stream());
        EXPECT_EQ(tg_file_status::write_failed, file.commit());
    }
    {
        // Going out of scope without commit must remove the new file and leave the old one.
        const tg_file_replacement forgotten = tg_file_fopen_replace("data/file");
        std::fputs("x", forgotten.stream());
    }
    EXPECT_EQ("old", read_file(folder / "file"));
    EXPECT_EQ(1U, files_in(folder));
}

TEST(file, is_not_changed_when_its_content_cannot_be_read)
{
    const test_drawer drawer;
    write_file("list", "of somebody else");
    fs::permissions("list", fs::perms::none);
    // Anyone may now make files here, so a refusal of "list" comes from the file's own rights.
    // Otherwise a program might take it for empty and save over it.
    fs::permissions(".", fs::perms::all);
    // The user is changed in a child, so the test keeps its own. Status 0 needs both: "list"
    // refused, and "new", which doesn't exist yet, opened.
    const pid_t program = start_program([] {
        constexpr uid_t nobody = 65534;
        const bool is_somebody = geteuid() != 0 || seteuid(nobody) == 0;
        return is_somebody && !tg_file_fopen_change("list") && tg_file_fopen_change("new") ? 0 : 1;
    });
    EXPECT_EQ(0, exit_status(program));
    fs::permissions("list", owner_only);
    EXPECT_EQ("of somebody else", read_file("list"));
}

// An empty record converts to false and can't be committed. Assigning over an open one gives up
// its file, so "dropped" doesn't appear; after a move the new record alone commits, and is empty
// afterwards.
TEST(file, can_be_replaced_through_a_record_that_moves)
{
    const test_drawer drawer;
    tg_file_replacement file;
    EXPECT_FALSE(file);
    EXPECT_EQ(tg_file_status::open_failed, file.commit());
    file = tg_file_fopen_replace("dropped");
    file = tg_file_fopen_replace("kept");
    std::fputs("text", file.stream());
    tg_file_replacement moved = std::move(file);
    EXPECT_EQ(tg_file_status::ok, moved.commit());
    EXPECT_FALSE(moved);
    EXPECT_EQ("text", read_file("kept"));
    EXPECT_EQ(2U, files_in(drawer.path()));  // with the drawer "runtime"
}

// Four programs save 50 times each while this one reads 200 times. Each text is one letter
// repeated 3000 times, so a mixture or a short file shows at once, compared with its own first
// letter.
TEST(file, is_one_whole_text_while_several_programs_save_it)
{
    const test_drawer drawer;
    constexpr std::size_t length = 3000;
    const auto save = [](char letter) {
        return tg_file_write_text("data/file", std::string(length, letter), tg_file_access::owner);
    };
    fs::create_directory("data");
    // The first save makes sure that a file is there before the first read.
    ASSERT_EQ(tg_file_status::ok, save('0'));
    std::vector<pid_t> programs;
    for (const char letter : {'a', 'b', 'c', 'd'})
        programs.push_back(start_program([&] {
            int failures = 0;
            for (int i = 0; i < 50; ++i)
                failures += save(letter) == tg_file_status::ok ? 0 : 1;
            // At most 50, which fits into an exit status.
            return failures;
        }));
    std::array<char, length + 1> text;
    for (int i = 0; i < 200; ++i) {
        std::uint32_t size = 0;
        ASSERT_EQ(tg_file_status::ok, tg_file_read_text("data/file", text, size));
        ASSERT_EQ(std::string(length, text.front()), text.data());
    }
    for (const pid_t program : programs)
        EXPECT_EQ(0, exit_status(program));
    EXPECT_EQ(1U, files_in("data"));
}

TEST(file, survives_a_program_that_is_killed_while_it_saves)
{
    const test_drawer drawer;
    fs::create_directory("data");
    // The kill comes while the new file is open, so no destructor tidies up and the file beside
    // the old one stays behind.
    const auto save_half = [] {
        return start_program([] {
            const tg_file_replacement file = tg_file_fopen_replace("data/file", tg_file_access::owner);
            std::fputs("half", file.stream());
            return raise(SIGKILL);
        });
    };
    write_file("data/file", "old");
    exit_status(save_half());
    EXPECT_EQ("old", read_file("data/file"));
    EXPECT_EQ(tg_file_status::ok, tg_file_write_text("data/file", "new"));
    EXPECT_EQ("new", read_file("data/file"));
    EXPECT_EQ(1U, files_in("data"));

    exit_status(save_half());
    // Removing the file takes the leftover with it. A second removal finds nothing and says so.
    EXPECT_TRUE(tg_file_remove("data/file"));
    EXPECT_EQ(0U, files_in("data"));
    EXPECT_FALSE(tg_file_remove("data/file"));
    EXPECT_FALSE(tg_file_remove("missing/file"));
}

// Kills the saving or moving program at its first file call, then at its second, and so on, until
// one run gets through. After each kill the file must hold the old or the new text, and the next
// save must clear away what was left.
TEST(file, is_never_lost_whenever_a_program_is_killed)
{
    const test_drawer drawer;
    const auto is_killed_when_it_saves = [](int calls) {
        const pid_t program = start_program([calls] {
            // Set in the child only; the count here stays negative, so the test's own calls go on.
            calls_to_live = calls;
            return tg_file_write_text("data/login", "new") == tg_file_status::ok ? 0 : 1;
        });
        return exit_status(program) != 0;
    };
    const auto is_killed_when_it_moves = [](int calls) {
        write_file("data/key", "new");
        const pid_t program = start_program([calls] {
            calls_to_live = calls;
            return tg_file_move("data/key", "data/login") ? 0 : 1;
        });
        return exit_status(program) != 0;
    };
    const auto try_all = [](const auto& is_killed) {
        int moments = 0;
        // With a save of four calls, the runs with 0 to 3 are killed, the one with 4 gets through,
        // and the result is 5. It ends only when a run gives status 0.
        for (bool goes_on = true; goes_on; ++moments) {
            fs::remove_all("data");
            fs::create_directory("data");
            write_file("data/login", "old");
            goes_on = is_killed(moments);
            // The next start finds one of both, and leaves nothing beside it.
            const read_result found = read_into_8("data/login");
            EXPECT_TRUE(found.text == "old" || (found.text == "new")) << found.text << " after " << moments;
            // A run that got through must have saved the new text; the old one is allowed only
            // after a kill.
            EXPECT_EQ(goes_on ? found.text : "new", found.text);
            // A move that was killed early leaves its source, which isn't a leftover of saving and
            // would spoil the count.
            fs::remove("data/key");
            EXPECT_EQ(tg_file_status::ok, tg_file_write_text("data/login", "newer"));
            EXPECT_EQ("newer", read_file("data/login"));
            EXPECT_EQ(1U, files_in("data"));
        }
        return moments;
    };
    for (const bool is_there : {false, true}) {
        const amiga_files files(is_there);
        // A lower bound on the runs. If the calls weren't counted, the first run would get
        // through, and the test would pass without having killed anything.
        const int least_moments = is_there ? 10 : 3;
        EXPECT_GT(try_all(is_killed_when_it_saves), least_moments);
        EXPECT_GT(try_all(is_killed_when_it_moves), least_moments);
    }
}

// Two links in a row: file leads to safe/link, and that to inner/real, read from the drawer safe.
// The first write makes the missing target, the second replaces it. Moving and removing also act
// on the target, and the link stays.
TEST(file, stays_behind_its_link)
{
    const test_drawer drawer;
    fs::create_directories("safe/inner");
    fs::create_symlink("safe/link", "file");
    fs::create_symlink("inner/real", "safe/link");
    for (const char* const text : {"first", "second"}) {
        EXPECT_EQ(tg_file_status::ok, tg_file_write_text("file", text));
        EXPECT_EQ(text, read_file("safe/inner/real"));
    }
    write_file("other", "third");
    EXPECT_TRUE(tg_file_move("other", "PROGDIR:file"));
    EXPECT_EQ("third", read_file("safe/inner/real"));
    EXPECT_TRUE(tg_file_remove("file"));
    EXPECT_FALSE(fs::exists("safe/inner/real"));
    EXPECT_TRUE(fs::is_symlink("file"));
}

// A device must be written to directly, since a rename would put a plain file in its place.
// /dev/full can be opened but refuses each write, so the error has to come from writing.
TEST(file, that_is_a_device_is_written_to)
{
    const test_drawer drawer;
    EXPECT_EQ(tg_file_status::ok, tg_file_write_text("NIL:", "x"));
    EXPECT_TRUE(fs::is_character_file("/dev/null"));
    EXPECT_EQ(tg_file_status::write_failed, tg_file_write_text("/dev/full", "x"));
    EXPECT_EQ(tg_file_status::write_failed, tg_file_append_text("/dev/full", "x"));
}

namespace {

// "none" stands for a seed that can't be opened. The count goes into the string, so zeros in the
// seed would not cut it short.
std::string seed()
{
    std::FILE* const stream = tg_file_open_seed();
    if (stream == nullptr)
        return "none";
    std::array<char, 64> bytes;
    const std::size_t count = std::fread(bytes.data(), 1, bytes.size(), stream);
    std::fclose(stream);
    return {bytes.data(), count};
}

void save_seed(const char* bytes)
{
    tg_file_replacement file = tg_file_replace_seed();
    // On failure ASSERT_TRUE leaves only this helper, and the test that called it goes on.
    ASSERT_TRUE(file);
    std::fputs(bytes, file.stream());
    EXPECT_EQ(tg_file_status::ok, file.commit());
}

}  // namespace

// Opening the seed moves it from beside the program into data. When both places have one, the save
// goes to data and the stale one disappears, so it can't come back later.
TEST(seed_file, moves_into_data_and_is_its_owners_alone)
{
    const test_drawer drawer;
    EXPECT_EQ("none", seed());
    write_file("telegram-seed.bin", "first");
    EXPECT_EQ("first", seed());
    EXPECT_EQ("first", read_file("data/telegram-seed.bin"));
    write_file("telegram-seed.bin", "stale");
    save_seed("second");
    EXPECT_EQ("second", seed());
    EXPECT_FALSE(fs::exists("telegram-seed.bin"));
    EXPECT_EQ(owner_only, fs::status("data/telegram-seed.bin").permissions());
}

TEST(seed_file, is_in_the_current_drawer_when_the_programs_has_no_room_for_it)
{
    const test_drawer drawer;
    fs::create_directory("elsewhere");
    // The current drawer now differs from the program's. The seed must be saved below the current
    // one, and the read must look there too.
    fs::current_path("elsewhere");
    save_seed("bytes");
    EXPECT_EQ("bytes", read_file(drawer.path() / "elsewhere/data/telegram-seed.bin"));
    EXPECT_EQ("bytes", seed());
}
