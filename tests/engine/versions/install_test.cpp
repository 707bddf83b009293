/*
 * Runs whole updates against a test datacentre and looks at the files they leave. The fixture
 * writes a program called Sorvane into the current drawer, posts releases in a channel, and lets
 * the installer or the translation fetcher work through one shared source, whose result and reason
 * the tests compare. rename and renameat2 are replaced here, and three variables tell them to
 * fail, to write another file first or to kill the process. These variables outlive a test, so
 * they have to be set back.
 */
#include "tg_version_install.hpp"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <functional>
#include <thread>

#include "names.hpp"
#include "test_connection.hpp"
#include "tg_file.hpp"
#include "tg_lent_messages.hpp"
#include "tg_locale.hpp"
#include "tg_release.hpp"

namespace fs = std::filesystem;
using namespace std::string_literals;
using result = tg_update_result;

namespace {

// Whatever version is built here.
constexpr const char* newer = "9000.9";
constexpr const char* newest = "9001.0";

// Renaming anything to Sorvane then fails, except from a name that ends in .tg-old, so the way
// back for the old program stays open.
bool last_step_fails = false;
// Another program begins to fetch another version just then.
bool others_update = false;
// After so many renamings the program is killed; never when it is below 0.
int renamings_to_live = -1;

// The text is split behind \x7F because a hexadecimal escape takes every hexadecimal digit that
// follows, and the E of ELF would be one.
const std::string old_version =
    "\x7F"
    "ELF old";
// 100008 bytes, 8 of them for the head. The test of the full disk needs sizes below and above
// this.
const std::string new_version =
    "\x7F"
    "ELF new" +
    std::string(100000, 'n');

// The length of the LANG chunk counts the zero behind the name, so deutsch gives 8. The suffix s
// is needed because a plain literal would end at its first zero. The length of FORM stays 0x40
// whatever the language is.
std::string catalog(const std::string& language)
{
    return "FORM\0\0\0\x40"s + "CTLGLANG\0\0\0"s + static_cast<char>(language.size() + 1) + language + "\0\0"s;
}

std::string manifest_name(const char* version)
{
    return std::string(tg_update_manifest_name(version).view());
}

bool can_be_started(const char* path)
{
    return access(path, X_OK) == 0;
}

// The names of files that an update leaves in a drawer on its way.
std::string left_in(const char* drawer)
{
    std::string names;
    std::error_code missing;
    // With an error code, a missing drawer gives an empty walk and so an empty text, where the
    // other constructor would throw.
    for (const fs::directory_entry& each : fs::directory_iterator(drawer, missing)) {
        const std::string name = each.path().filename();
        if (name.starts_with("telegram-update") || name.find("new") != name.npos)
            names += name + ' ';
    }
    return names;
}

}  // namespace

// No disk can be made to refuse just the last step of an update, after all steps before it.
static int rename_unless_told(const char* from, const char* to, unsigned how)
{
    // With 2, two renamings go through and the third kills the process before it touches the disk.
    // SIGKILL leaves no chance to tidy up.
    if (renamings_to_live >= 0 && renamings_to_live-- == 0)
        raise(SIGKILL);
    if (last_step_fails && std::string_view(to).ends_with("/Sorvane") && !std::string_view(from).ends_with(".tg-old")) {
        errno = EACCES;
        return -1;
    }
    // If Sorvane.new were the file to be moved, this unsigned text would become the program.
    if (others_update && std::string_view(to).ends_with("/Sorvane"))
        write_file("Sorvane.new", "unsigned");
    // Straight to the kernel, since the library's functions are replaced below and a call to them
    // would come back here for ever.
    return static_cast<int>(syscall(SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, how));
}
extern "C" int rename(const char* from, const char* to) noexcept
{
    return rename_unless_told(from, to, 0);
}
// The drawer descriptors are dropped, so this serves callers that give AT_FDCWD or absolute paths.
extern "C" int renameat2(int /*drawer*/, const char* from, int /*drawer*/, const char* to, unsigned how) noexcept
{
    return rename_unless_told(from, to, how);
}

// The user prefers German, then French, then English. A test that wants another language must
// close the locale, set LANGUAGE and open it again, because the constructor has already opened it
// with this one.
class update_install : public connected_test {
protected:
    update_install()
    {
        setenv("LANGUAGE", "de_AT:fr:en:it", 1);
        tg_locale_open();
        put("Sorvane", old_version);
        fs::permissions("Sorvane", fs::perms::owner_all);
        fs::create_directory("the channel");
    }
    // The environment and the variables of this file belong to the process, so a test that left
    // them set would change the next one.
    ~update_install() override
    {
        tg_locale_close();
        unsetenv("LANGUAGE");
        unsetenv("SORVANE_RELEASE_LANE");
        last_step_fails = others_update = false;
    }

    static void put(const fs::path& path, const std::string& content)
    {
        // absolute comes first because a bare name such as Sorvane has an empty parent, and no
        // drawer can be made of that.
        fs::create_directories(fs::absolute(path).parent_path());
        write_file(path, content);
    }
    // Posts a file in the release channel.
    void publish(const std::string& name, const std::string& content)
    {
        put("the channel/" + name, content);
        datacentre.command("send jonas sorvanereleases 2 " + (drawer.path() / "the channel" / name).string());
    }
    // Posts a signed release of a program and, by their lanes, translations. Gives the manifest.
    std::string release(const std::string& version, const std::string& program,
                        const std::vector<std::pair<std::string, std::string>>& catalogs = {})
    {
        // Grows to one command, such as release 2 9000.9 os4=path/Sorvane
        // cat-deutsch=path/cat-deutsch.catalog.
        std::string words = "release " + std::to_string(dc) + ' ' + version;
        const auto add = [&](const std::string& lane, const std::string& name, const std::string& content) {
            put("the channel/" + name, content);
            words += ' ' + lane + '=' + (drawer.path() / "the channel" / name).string();
        };
        if (!program.empty())
            add("os4", "Sorvane", program);
        for (const auto& [lane, content] : catalogs)
            add(lane, lane + ".catalog", content);
        std::string manifest;
        for (const std::string& line : datacentre.command(words))
            manifest += line + '\n';
        return manifest;
    }

    result install(const char* version = newer)
    {
        // Words from an earlier attempt, so that a test which expects an empty or another reason
        // shows that the call replaced them.
        source.reason = "old words";
        return tg_mtproto_update_install_on(source, version);
    }
    result fetch_language()
    {
        source.reason = "old words";
        return tg_mtproto_language_fetch_on(source, language);
    }
    result fetch(const tg_channel_file& file, const char* channels = "sorvanereleases")
    {
        return tg_mtproto_fetch_channel_file_on(source, channels, file, "fetched");
    }

    // In a process of its own. Gives how that ended.
    int install_and_kill(const std::function<void(pid_t child)>& end)
    {
        // Only the program is put back for each round. Sorvane.old and the German catalog must be
        // there from a whole update before, because they are checked below.
        write_file("Sorvane", old_version);
        const pid_t child = fork();
        // A child that returned instead would go on with the tests and take down the fixture of
        // its parent.
        if (child == 0)
            _exit(static_cast<int>(install()));
        end(child);
        int status = 0;
        waitpid(child, &status, 0);
        // What was put aside comes back when somebody looks for it.
        for (const char* const file : {"Sorvane", "Sorvane.old", "Catalogs/deutsch/sorvane.catalog"})
            EXPECT_TRUE(tg_file_is_readable(file)) << file;
        const std::string program = read_file("Sorvane");
        EXPECT_TRUE(program == old_version || program == new_version);
        EXPECT_TRUE(can_be_started("Sorvane"));
        EXPECT_EQ(old_version, read_file("Sorvane.old"));
        EXPECT_EQ(catalog("deutsch"), read_file("Catalogs/deutsch/sorvane.catalog"));
        return status;
    }

    // Stands before source because members are built in the order of their declaration, and source
    // takes it.
    const tg_mtproto_op_context files{target};
    tg_update_source source{target, files, log};
    tg_catalog_name language;
    int dc = 2;  // where the files of releases lie
};

TEST_F(update_install, puts_a_newer_version_in_the_program_s_place)
{
    dc = 4;
    put("Sorvane.old", "an older one");
    put("Catalogs/deutsch/sorvane.catalog", "old");
    // Italian is posted too, though it stands behind English in LANGUAGE and must not be taken.
    release(newer, new_version,
            {{"cat-italiano", catalog("italiano")},
             {"cat-francais", catalog("fran\347ais")},
             {"cat-deutsch", catalog("deutsch")}});
    EXPECT_EQ(result::done, install());
    EXPECT_EQ("", source.reason);
    EXPECT_EQ(new_version, read_file("Sorvane"));
    EXPECT_EQ(old_version, read_file("Sorvane.old"));
    EXPECT_TRUE(can_be_started("Sorvane"));
    EXPECT_TRUE(can_be_started("Sorvane.old"));
    EXPECT_FALSE(fs::exists("Sorvane.new"));
    EXPECT_EQ("", left_in("data"));

    // Translations come for all languages that the user prefers to English.
    EXPECT_EQ(catalog("deutsch"), read_file("Catalogs/deutsch/sorvane.catalog"));
    // \347 is a c with a cedilla in Latin-1. The drawer gets a plain c, while the catalog keeps
    // its bytes.
    EXPECT_EQ(catalog("fran\347ais"), read_file("Catalogs/francais/sorvane.catalog"));
    EXPECT_FALSE(fs::exists("Catalogs/italiano"));

    // Once more before the next start: the old program stays at hand.
    EXPECT_EQ(result::done, install());
    EXPECT_EQ(new_version, read_file("Sorvane"));
    EXPECT_EQ(old_version, read_file("Sorvane.old"));
}

TEST_F(update_install, keeps_the_version_that_is_known_to_start)
{
    // old_version has 8 bytes and the words 14, so the first words and their zero end at 23, the
    // 4057 fillers at 4080 and the second words at 4094. Two characters of the version are then in
    // the first block of 4096 bytes: 9000.9 is split into 90 and 00.9.
    const auto program_of = [](const std::string& version) {
        const std::string words = "$VER: Sorvane "s;
        // The first words have no number, and the line goes on in another block of the file.
        return old_version + words + '\0' + std::string(4096 - old_version.size() - 2 * words.size() - 3, 'x') + words +
               version + " (24.12.2026)";
    };
    const std::string running = program_of(tg_version);
    put("Sorvane", running);
    // Two updates without a start between them. 9000.9 was never started when 9001.0 comes, so the
    // running version has to stay in Sorvane.old.
    for (const char* const version : {newer, newest}) {
        release(version, program_of(version));
        EXPECT_EQ(result::done, install(version));
        EXPECT_EQ(program_of(version), read_file("Sorvane"));
        EXPECT_EQ(running, read_file("Sorvane.old"));
    }
    // With no old copy left, the program that is replaced goes there although it was never
    // started, here 9001.0.
    fs::remove("Sorvane.old");
    release("9002.0", program_of("9002.0"));
    EXPECT_EQ(result::done, install("9002.0"));
    EXPECT_EQ(program_of(newest), read_file("Sorvane.old"));
}

TEST_F(update_install, says_why_there_is_none_and_leaves_the_program_alone)
{
    // release posts a rightly signed manifest first, and the changed text follows under the same
    // name as the newest file.
    const auto with_signed = [this](const char* from, const char* to) {
        std::string manifest = release(newer, new_version);
        manifest.replace(manifest.find(from), std::string_view(from).size(), to);
        publish(manifest_name(newer), manifest);
    };
    // The cases run in this order in one drawer and one channel, and some lean on those before:
    // the lane set by one is unset by the next, the empty channel comes before the first release,
    // and the last removes the drawer called Sorvane.old.
    const struct {
        const char* what;
        std::function<void()> prepare;
        const char* version;
        result expected;
        const char* reason;
    } cases[] = {
        {"this version", [] {}, tg_version, result::no_update, "No update to install"},
        {"an older version", [] {}, "0.7.9", result::no_update, "No update to install"},
        {"no version", [] {}, "new", result::no_update, "No update to install"},
        {"a build that releases don't know", [] { setenv("SORVANE_RELEASE_LANE", "host", 1); }, newer,
         result::no_update, "No update to install"},
        {"nothing in the channel", [] { unsetenv("SORVANE_RELEASE_LANE"); }, newer, result::not_there,
         "The update is not in the channel yet"},
        {"another program in a signed text", [&] { with_signed("os4 Sorvane", "os4 sorvane"); }, newer,
         result::no_update, "The update is not signed by its author"},
        {"a text that is no manifest", [&] { with_signed("Sorvane update 1", "Sorvane update 2"); }, newer,
         result::no_update, "The update's manifest is not right"},
        {"too long a text",
         [&] { publish(manifest_name(newer), release(newer, new_version) + std::string(4000, 'x')); }, newer,
         result::no_update, "The update's manifest is not right"},
        {"an older manifest under a new name", [&] { publish(manifest_name(newest), release(newer, new_version)); },
         newest, result::no_update, "The update's manifest is not right"},
        {"a release for others",
         [&] {
             release(newer, "", {{"cat-deutsch", catalog("deutsch")}});
         },
         newer, result::not_there, "No update for this system in that version"},
        {"no program in the channel",
         [&] {
             release(newer, new_version);
             // The first search is answered and brings the manifest; the next two, for the
             // program, find nothing.
             for (const char* const steps : {"answer", "answer messages.messages()", "answer messages.messages()"})
                 datacentre.script("messages.search", steps);
         },
         newer, result::not_there, "The program is not in the channel yet"},
        {"another program of the same size",
         [&] {
             release(newer, new_version);
             publish("Sorvane", std::string(new_version.size(), 'x'));
         },
         newer, result::wrong_file, "The program that came is not the signed one"},
        {"a refusal", [&] { datacentre.script("messages.search", "error 420 FLOOD_WAIT_9"); }, newer, result::failed,
         "FLOOD_WAIT_9"},
        {"a name that is taken",
         [&] {
             // Makes Sorvane.old a drawer with a file in it, which no file can be renamed over.
             release(newer, new_version);
             put("Sorvane.old/precious", "");
         },
         newer, result::not_written, "Could not keep the old program as Sorvane.old"},
        {"a drawer that can't be written at the end",
         [] {
             fs::remove_all("Sorvane.old");
             last_step_fails = true;
         },
         newer, result::not_written, "Could not write the new program: the old one is back"},
    };
    for (const auto& each : cases) {
        each.prepare();
        EXPECT_EQ(each.expected, install(each.version)) << each.what;
        EXPECT_EQ(each.reason, source.reason) << each.what;
        EXPECT_EQ(old_version, read_file("Sorvane")) << each.what;
        EXPECT_TRUE(can_be_started("Sorvane")) << each.what;
        EXPECT_FALSE(fs::exists("Sorvane.new")) << each.what;
        EXPECT_EQ("", left_in("data")) << each.what;
    }
    last_step_fails = false;
    fs::rename("Sorvane", "Sorvane-old");
    EXPECT_EQ(result::not_written, install());
    EXPECT_EQ("The program is not called Sorvane here: update it by hand", source.reason);
    EXPECT_FALSE(fs::exists("Sorvane") || fs::exists("Sorvane.new"));
    host::set_program_drawer("missing");
    EXPECT_EQ(result::failed, install());
    EXPECT_EQ("Could not write PROGDIR:Sorvane.new", source.reason);
}

TEST_F(update_install, puts_nothing_else_there_when_several_programs_update)
{
    release(newer, new_version);
    others_update = true;
    EXPECT_EQ(result::done, install());
    EXPECT_EQ(new_version, read_file("Sorvane"));
    EXPECT_TRUE(can_be_started("Sorvane"));
}

TEST_F(update_install, is_for_one_program_at_a_time)
{
    release(newer, new_version);
    {
        // Holds the turn as another program would, until the end of the block. Updates and
        // translations share it.
        const tg_file_turn others("PROGDIR:Sorvane.turn");
        const auto expect_refusal = [this](result second) {
            EXPECT_EQ(result::failed, second);
            EXPECT_EQ("Another Sorvane is updating here just now", source.reason);
        };
        expect_refusal(install());
        expect_refusal(fetch_language());
    }
    EXPECT_EQ(result::done, install());
    EXPECT_FALSE(fs::exists("Sorvane.turn"));
}

TEST_F(update_install, survives_a_full_disk)
{
    connect();
    const std::string large_program = old_version + std::string(200000, 'o');
    put("Sorvane", large_program);
    release(newer, new_version);
    // The new program needs 100008 bytes. 4096 and 50000 are too few, so the update fails early;
    // 150000 are enough for it but not for a copy of the old program with its 200008, and the
    // result is another.
    for (const rlim_t room : {4096U, 50000U, 150000U}) {
        const small_disk disk(room);
        EXPECT_EQ(room < new_version.size() ? result::failed : result::not_written, install()) << room;
        EXPECT_EQ(large_program, read_file("Sorvane"));
        EXPECT_FALSE(fs::exists("Sorvane.new") || fs::exists("Sorvane.old"));
    }
    EXPECT_EQ(result::done, install());
}

TEST_F(update_install, may_be_killed_at_any_moment)
{
    using clock = std::chrono::steady_clock;
    constexpr int moments = 50;
    release(newer, new_version, {{"cat-deutsch", catalog("deutsch")}});
    // This whole update gives the time over which the kills are spread, and leaves the Sorvane.old
    // and the catalog that install_and_kill expects.
    const clock::time_point begin = clock::now();
    ASSERT_EQ(result::done, install());
    // A slow machine isn't killed at its last moments either.
    const clock::duration whole = std::min<clock::duration>(clock::now() - begin, std::chrono::seconds(3));
    // A child gets a copy of whatever is open at the fork, and would share the connection with its
    // parent and the later children.
    tg_mtproto_close_auth_context(context);

    // The kills come after 0 to 49 fiftieths of the measured time. With the limit of 3 seconds,
    // the sleeps add up to 73.5 seconds at most.
    for (int moment = 0; moment < moments; ++moment)
        install_and_kill([&](pid_t child) {
            std::this_thread::sleep_for(whole * moment / moments);
            kill(child, SIGKILL);
        });
    // Nobody hits the last steps by the clock.
    int renamings = 0;
    // Each round lets one more renaming through, until a child reaches its end alive. With n
    // renamings in an update the loop ends at n + 1, so more than 5 means at least 5 of them. Were
    // the replaced functions not used, the first child would survive and the count would be 1.
    for (bool is_killed = true; is_killed; ++renamings) {
        renamings_to_live = renamings;
        is_killed = WIFSIGNALED(install_and_kill([](pid_t) {}));
    }
    EXPECT_GT(renamings, 5);
    renamings_to_live = -1;
    put("Sorvane", old_version);
    EXPECT_EQ(result::done, install());
    EXPECT_EQ("", left_in(".") + left_in("data"));
}

TEST_F(update_install, fetches_a_translation_of_this_version)
{
    EXPECT_EQ(result::not_there, fetch_language());
    EXPECT_EQ("", source.reason);
    release(tg_version, new_version, {{"cat-italiano", catalog("italiano")}});
    EXPECT_EQ(result::not_there, fetch_language());

    release(tg_version, "", {{"cat-francais", catalog("Fran\347ais")}, {"cat-deutsch", catalog("Deutsch")}});
    // On a disk that ignores letter case, these are one drawer.
    put("Catalogs/deutsch/sorvane.catalog", "old");
    // A fetcher that removed Deutsch as a leftover in another spelling would delete the catalog it
    // has just written.
    fs::create_directory_symlink("deutsch", "Catalogs/Deutsch");
    EXPECT_EQ(result::done, fetch_language());
    EXPECT_EQ("Deutsch", language);
    EXPECT_EQ(catalog("Deutsch"), read_file("Catalogs/deutsch/sorvane.catalog"));
    EXPECT_FALSE(fs::exists("Catalogs/francais"));
    EXPECT_EQ(old_version, read_file("Sorvane"));

    // An earlier version used the language's name as it is.
    tg_locale_close();
    setenv("LANGUAGE", "fr", 1);
    tg_locale_open();
    put("Catalogs/Fran\347ais/sorvane.catalog", "old");
    EXPECT_EQ(result::done, fetch_language());
    EXPECT_EQ(catalog("Fran\347ais"), read_file("Catalogs/francais/sorvane.catalog"));
    EXPECT_FALSE(fs::exists("Catalogs/Fran\347ais"));

    // The lane promises French but the catalog says italiano, so it is refused and the one in
    // place stays.
    release(tg_version, "", {{"cat-francais", catalog("italiano")}});
    EXPECT_EQ(result::wrong_file, fetch_language());
    EXPECT_EQ(catalog("Fran\347ais"), read_file("Catalogs/francais/sorvane.catalog"));
    fs::remove_all("Catalogs");
    put("Catalogs", "no drawer");
    release(tg_version, "", {{"cat-francais", catalog("francais")}});
    EXPECT_EQ(result::not_written, fetch_language());
    EXPECT_EQ("", left_in("data"));

    publish(manifest_name(tg_version), "?");
    EXPECT_EQ(result::no_update, fetch_language());
    EXPECT_EQ("The update's manifest is not right", source.reason);

    tg_locale_close();
    setenv("LANGUAGE", "en", 1);
    tg_locale_open();
    // Asking for the calls also forgets them, so the 0 below counts only what the next fetch
    // sends.
    datacentre.calls();
    EXPECT_EQ(result::no_language, fetch_language());
    EXPECT_EQ(0U, datacentre.calls().size());
}

TEST_F(update_install, fetches_the_newest_file_of_a_name)
{
    const std::string digest = "2c26b46b68ffc68ff99b453c1d30413413422d706483bfa0f98a5e886266e7ae";  // of "foo"
    // The second a.txt must win over the first. The two later posts must not be taken for it,
    // though one differs only in the case of a letter and the other ends in the same name.
    publish("a.txt", "bar");
    publish("a.txt", "foo");
    publish("A.txt", "Foo");
    publish("b a.txt", "Foo");
    EXPECT_EQ(result::done, fetch({"a.txt"}, "; @sorvanereleases, harbournews"));
    EXPECT_EQ("foo", read_file("fetched"));
    EXPECT_EQ(result::done, fetch({"a.txt", 3, digest}));
    // A size that no post of this name has means not there, while the right size with another
    // content means the wrong file: Foo has 3 bytes as well.
    EXPECT_EQ(result::not_there, fetch({"a.txt", 4, digest}));
    EXPECT_EQ(result::wrong_file, fetch({"A.txt", 3, digest}));
    EXPECT_FALSE(fs::exists("fetched"));
    // The service doesn't find every name.
    datacentre.script("messages.search", "answer messages.messages()");
    EXPECT_EQ(result::done, fetch({"a.txt"}));

    // 2 MiB. Without a size such a file is passed over; asked for by its size it comes.
    datacentre.command("send_long jonas sorvanereleases 2 2097152 large.bin");
    EXPECT_EQ(result::not_there, fetch({"large.bin"}));
    EXPECT_EQ(result::done, fetch({"large.bin", 2097152}));
    EXPECT_EQ(2097152U, fs::file_size("fetched"));

    // From here to the count of 0 no fetch may send anything: an empty name, a digest of 4 digits,
    // a list without a channel and messages lent to somebody else all end it beforehand.
    datacentre.calls();
    EXPECT_EQ(result::failed, fetch({""}));
    EXPECT_EQ(result::failed, fetch({"a.txt", 3, "2c26"}));
    EXPECT_EQ(result::not_there, fetch({"a.txt"}, " @"));
    {
        const tg_lent_messages lent;
        EXPECT_EQ(result::failed, fetch({"a.txt"}));
        EXPECT_EQ(0U, datacentre.calls().size());
    }
    EXPECT_EQ(result::not_there, fetch({"a.txt"}, "miraunsal"));  // a person
    EXPECT_EQ(result::refused, fetch({"a.txt"}, "nobody"));
    EXPECT_EQ("USERNAME_NOT_OCCUPIED", source.reason);
    // The messages can be lent again, so no fetch above has kept them, whether it failed or not.
    EXPECT_TRUE(tg_lent_messages());
}

TEST_F(update_install, copies_what_has_the_right_digest)
{
    const tg_plain_text<65> digest = tg_gui_file_sha256_hex("Sorvane");
    put("there", "precious");
    EXPECT_EQ(tg_install_status::taken, tg_gui_install_copy("Sorvane", "there", digest));
    EXPECT_EQ("precious", read_file("there"));
    // A source with another digest and a missing one both fail, and neither leaves a file called
    // copy.
    EXPECT_EQ(tg_install_status::failed, tg_gui_install_copy("there", "copy", digest));
    EXPECT_EQ(tg_install_status::failed, tg_gui_install_copy("nothing", "copy", digest));
    EXPECT_FALSE(fs::exists("copy"));
    EXPECT_EQ(tg_install_status::done, tg_gui_install_copy("Sorvane", "copy", digest));
    EXPECT_EQ(old_version, read_file("copy"));
    EXPECT_TRUE(can_be_started("copy"));
    EXPECT_EQ("", tg_gui_file_sha256_hex("nothing"));
}
