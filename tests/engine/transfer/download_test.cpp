/*
 * Runs downloads against a simulated data centre and checks the files that they leave in
 * "downloads". A test posts a file, scripts what upload.getFile shall meet, and then fetches it in
 * one go with fetch() or by hand: begin, steps for as long as they return more, end. The scripted
 * answers are used up in order, and calls_of() forgets the calls that it has given, so a count
 * covers the time since the look before. Hooks and timeouts of the network, the reason for closing
 * and the foreign channel are shared by the whole program.
 */
#include "tg_download.hpp"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>

#include "tg_ask.hpp"
#include "tg_foreign_channel.hpp"
#include "tg_lent_messages.hpp"
#include "tg_platform.hpp"
#include "tg_transfer_outage.hpp"
#include "transfer_fixture.hpp"

namespace fs = std::filesystem;
using begun = tg_download_begun;
using result = tg_download_result;

namespace {

// The tests count in pieces of this size: a file of 20 * part + 1 bytes needs 21 requests, the
// last of them for a single byte.
constexpr std::size_t part = 65536;

class download : public transfer_test {
protected:
    // Nora sends a file from another device into her Saved Messages. Gives the message's id.
    std::uint32_t post(const std::string& name, const std::string& bytes, int dc = 2)
    {
        fs::create_directory("sent");
        write_file("sent/" + name, bytes);
        // The data centre reads the file from the path in this command. The first line of its
        // reply is the message's id; without a reply at(0) throws and the test ends there.
        const std::string line =
            "send nora nora " + std::to_string(dc) + ' ' + (drawer.path() / "sent" / name).string();
        return static_cast<std::uint32_t>(std::stoul(datacentre.command(line).at(0)));
    }

    // Sorted, as a directory_iterator promises no order. A missing drawer counts as empty, so
    // tests can ask for "no files" before anything was ever stored.
    static std::vector<std::string> files()
    {
        std::vector<std::string> names;
        if (fs::exists("downloads"))
            for (const auto& file : fs::directory_iterator("downloads"))
                names.push_back(file.path().filename());
        std::ranges::sort(names);
        return names;
    }

    // For tests that take the steps themselves. fetch() doesn't touch it.
    tg_download fetching;
};

}  // namespace

TEST_F(download, brings_every_byte_whatever_happens_on_the_way)
{
    const std::string letter = content(20 * part + 1);
    post("letter.txt", letter);
    for (const char* const incident :
         {"answer", "wait 300; answer", "hold", "packed answer", "bad_salt", "garbled answer", "close",
          "error 303 FILE_MIGRATE_2", "error 400 FILE_REFERENCE_EXPIRED"}) {
        // Five parts arrive in peace and the incident meets the sixth request, in the middle of
        // the file. What was there before it must be neither lost nor written twice.
        disturb("upload.getFile", 5, incident);
        const tg_downloaded done = fetch();
        ASSERT_EQ(result::complete, done.result) << incident << ": " << done.text.c_str();
        // A plain comparison, since EXPECT_EQ would print more than a megabyte of bytes if it
        // failed.
        EXPECT_TRUE(letter == read_file(done.text.c_str())) << incident;
    }
}

TEST_F(download, is_patient_with_a_busy_service)
{
    post("letter.txt", content(2 * part));
    // The first part is answered, then four refusals follow in a row. Two of them ask for a second
    // each, which makes the two seconds that are measured below.
    disturb("upload.getFile", 1, "error 420 FLOOD_WAIT_1");
    for (const char* const refusal : {"420 FLOOD_PREMIUM_WAIT_1", "500 INTERNAL", "-503 Timeout"})
        datacentre.script("upload.getFile", std::string("error ") + refusal);
    const auto start = std::chrono::steady_clock::now();
    const tg_downloaded done = fetch();
    EXPECT_EQ(result::complete, done.result) << done.text.c_str();
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
    // From where it was.
    EXPECT_EQ(1U, calls_of("messages.getHistory").size());
}

TEST(transfer_pause, ends_with_the_patience_of_the_user)
{
    tg_transfer_pause pause;
    // 600 seconds are the longest wait that is accepted. One more and begin() refuses, and no
    // pause is running afterwards.
    EXPECT_FALSE(pause.begin("FLOOD_WAIT_601"));
    EXPECT_FALSE(pause.lasts());
    ASSERT_TRUE(pause.begin("FLOOD_WAIT_600"));
    EXPECT_TRUE(pause.lasts());
    // A break by the user ends the pause although nearly all of its 600 seconds are left. The hook
    // is global and must be taken away again, or it would break off the transfers of later tests.
    tg_net_set_break_check([] { return 1; });
    EXPECT_FALSE(pause.lasts());
    tg_net_set_break_check(nullptr);
}

TEST(transfer_outage, lasts_as_long_as_somebody_waits)
{
    tg_mtproto_query_fail.clear();
    tg_transfer_outage watched;
    tg_transfer_outage unwatched;
    // Hearing about the link is what sets this one apart: it outlasts a break by the user, while
    // the other gives up.
    watched.note_link(true);
    tg_transfer_pause pause;
    // Many failures in a row wear out neither of them, as there is no fixed number of tries.
    for (int i = 0; i < 100; ++i)
        ASSERT_TRUE(watched.goes_on(pause) && unwatched.goes_on(pause));
    tg_net_set_break_check([] { return 1; });
    EXPECT_TRUE(watched.goes_on(pause));
    EXPECT_FALSE(unwatched.goes_on(pause));
    tg_net_set_break_check(nullptr);
    tg_mtproto_auth_context context;
    watched.note_link(false);
    EXPECT_TRUE(watched.awaits_link(context));
    EXPECT_FALSE(unwatched.awaits_link(context));
    // Without a login no network helps, so this ends even the watched one.
    tg_gui_closed_reason = tg_mtproto_login_removed;
    EXPECT_FALSE(watched.goes_on(pause) || watched.awaits_link(context));
    tg_gui_closed_reason.clear();

    // The patience with a silent connection grows when it is used up: a silence of 29 leaves the
    // limit at 30, one of 30 raises it to 60, and one of 60 to 120.
    for (const std::uint32_t longest : {30U, 60U, 120U}) {
        EXPECT_EQ(longest, watched.longest_silence());
        context.connection.silence = longest - 1;
        watched.note_silence(context);
        EXPECT_EQ(longest, watched.longest_silence());
        context.connection.silence = longest;
        watched.note_silence(context);
    }

    // A connection that ends at once, as behind a router without a line, is none.
    tg_mtproto_request_target asked;
    asked.context = &context;
    asked.idle_limit = 30;
    // The silence is held against the idle_limit of 30. No answer after 0 means that nobody was
    // reached; no answer after the full 30 means that the line was there and the service kept
    // quiet.
    for (const auto& [outcome, silence, expected] :
         {std::tuple{tg_outcome::failed, 0U, true}, std::tuple{tg_outcome::no_answer, 0U, true},
          std::tuple{tg_outcome::no_answer, 30U, false}, std::tuple{tg_outcome::answered, 0U, false}}) {
        context.connection.silence = silence;
        EXPECT_EQ(expected, tg_found_no_link(outcome, asked));
    }
}

TEST_F(download, takes_no_other_name)
{
    post("letter.txt", "first");
    EXPECT_EQ("downloads/letter.txt", fetch().text);
    // The length is given because the text begins with zero bytes. A file with these four bytes
    // must come out executable, unlike the plain text after it.
    const std::uint32_t second = post("letter.txt", std::string("\0\0\3\xF3", 4));
    post("letter.txt", "third");
    EXPECT_EQ("downloads/letter-2.txt", fetch().text);
    // The number follows the order of fetching and not that of the messages: the third file was
    // fetched before and has taken -2, so the second gets -3.
    EXPECT_EQ("downloads/letter-3.txt", fetch(second).text);
    EXPECT_EQ("first", read_file("downloads/letter.txt"));
    EXPECT_EQ("third", read_file("downloads/letter-2.txt"));
    const auto can_run = [](const char* path) {
        return (fs::status(path).permissions() & fs::perms::owner_exec) != fs::perms::none;
    };
    EXPECT_TRUE(can_run("downloads/letter-3.txt"));
    EXPECT_FALSE(can_run("downloads/letter-2.txt"));

    // A name that is too long for us still tells what the file is.
    post(std::string(140, 'a') + ".txt", "fourth");
    // The stricter of two limits holds. With 127 the name keeps 123 letters and the four bytes of
    // ".txt".
    const std::size_t longest = std::min<std::size_t>(127, tg_platform_longest_file_name());
    EXPECT_EQ("downloads/" + std::string(longest - 4, 'a') + ".txt", fetch().text);
}

TEST_F(download, fails_without_a_trace)
{
    post("note.txt", content(1000));
    // "times" says how often the refusal is needed before the download gives up. A single
    // FILE_MIGRATE_2, for example, is survived, so it stands here three times. Too many would be
    // left over for the next row.
    struct {
        const char* steps;
        int times;
        result expected;
        const char* text;
    } const cases[] = {
        {"answer upload.fileCdnRedirect(dc_id: 203)", 1, result::failed, "CDN file"},
        {"answer upload.file(type: storage.fileUnknown(), bytes: \"end\")", 1, result::failed, "bad reply"},
        {"answer updatesTooLong()", 1, result::failed, "bad reply"},
        {"error 400 LOCATION_INVALID", 2, result::failed, "LOCATION_INVALID"},
        {"error 303 FILE_MIGRATE_9", 1, result::move_refused, "FILE_MIGRATE_9"},
        {"error 303 FILE_MIGRATE_2", 3, result::move_refused, "FILE_MIGRATE_2"},
    };
    for (const auto& c : cases) {
        for (int i = 0; i < c.times; ++i)
            datacentre.script("upload.getFile", c.steps);
        const tg_downloaded done = fetch();
        EXPECT_EQ(c.expected, done.result) << c.steps;
        EXPECT_EQ(c.text, done.text) << c.steps;
        EXPECT_EQ(std::vector<std::string>(), files());
    }
    for (const std::size_t size : {std::size_t{1000}, 5 * part}) {
        post("note.txt", content(size));
        // The disk becomes small after the file to be sent was written, so the shortage hits the
        // download alone. It ends with this round.
        const small_disk disk(500);
        EXPECT_EQ(result::disk_full, fetch().result);
        EXPECT_EQ(std::vector<std::string>(), files());
    }
}

TEST_F(download, lets_its_user_leave_a_server_that_is_silent)
{
    // Far more than the 60 seconds allowed below, so a timeout can't be mistaken for the user's
    // leaving.
    tg_net_set_connect_timeout_seconds(120);
    post("letter.txt", content(30 * part));
    disturb("upload.getFile", 3, "silence");
    int steps = 0;
    const auto start = std::chrono::steady_clock::now();
    // Returning true ends the transfer. The calls are counted from the moment when three parts are
    // there and nothing more comes, and the twelfth one leaves. The counter travels through the
    // data pointer.
    const tg_transfer_watcher watcher{[](const tg_transfer_progress& progress, void* data) {
                                          EXPECT_EQ(30 * part, progress.total);
                                          return progress.done == 3 * part && ++*static_cast<int*>(data) == 12;
                                      },
                                      &steps};
    const tg_downloaded done = tg_mtproto_file_download(chat, 0, log, watcher);
    EXPECT_EQ(result::cancelled, done.result);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(60));
    // Three requests were answered and eight were waiting, which is how many are on their way at
    // once.
    EXPECT_EQ(3U + 8U, calls_of("upload.getFile").size());
    EXPECT_EQ(std::vector<std::string>(), files());
}

TEST_F(download, goes_to_where_the_file_lies)
{
    fs::create_directory("data");
    const std::string letter = content(9 * part);
    // The first file at 4 and the one at 5 each need an authorization carried over from home. The
    // second at 4 uses the channel that is still open, hence two exports for three files.
    for (const int dc : {4, 4, 5}) {
        post("letter.txt", letter, dc);
        const tg_downloaded done = fetch();
        ASSERT_EQ(result::complete, done.result) << done.text.c_str();
        EXPECT_TRUE(letter == read_file(done.text.c_str()));
    }
    EXPECT_EQ(2U, calls_of("auth.exportAuthorization").size());
    disturb("upload.getFile", 5, "error 401 AUTH_KEY_UNREGISTERED");
    EXPECT_EQ(result::complete, fetch().result);
    EXPECT_EQ(1U, calls_of("auth.exportAuthorization").size());

    // In a later run the key is there, but the service may have forgotten it.
    std::string unknown_key = datacentre.authorize(4).file_text;
    // Both texts are seven characters long, so nothing else in the key file moves. The result is a
    // key made with data centre 4 that claims to belong to 5, where it is unknown.
    unknown_key.replace(unknown_key.find("dc_id=4"), 7, "dc_id=5");
    const char* const key_file = "data/telegram-auth-dc5.bin";
    for (const auto& [key, exports] : {std::pair(read_file(key_file), 1U), std::pair(unknown_key, 2U)}) {
        // With the channel still open, the key written next wouldn't be read. A known key costs
        // one export, an unknown one a second.
        tg_gui_session_close_foreign_channel();
        write_file(key_file, key);
        const tg_downloaded done = fetch();
        EXPECT_EQ(result::complete, done.result) << done.text.c_str();
        EXPECT_EQ(exports, calls_of("auth.exportAuthorization").size());
    }
    tg_gui_session_close_foreign_channel();
}

TEST_F(download, outlasts_a_moment_without_a_network)
{
    fs::create_directory("data");
    // Once at home and once at a foreign data centre, since the connection that has to be made
    // anew is another one.
    for (const int dc : {2, 5}) {
        const std::string letter = content(3 * part);
        post("letter.txt", letter, dc);
        ASSERT_EQ(begun::started, tg_mtproto_download_begin(fetching, chat, 0, log));
        step_without_network([this] { return tg_mtproto_download_step(fetching); });
        while (tg_mtproto_download_step(fetching) == tg_transfer_step::more) {
        }
        tg_download_text text;
        EXPECT_EQ(result::complete, tg_mtproto_download_end(fetching, text)) << text.c_str();
        EXPECT_TRUE(letter == read_file(text.c_str()));
    }
    // The foreign channel belongs to the session and not to this fixture, so it would stay open
    // into the next test.
    tg_gui_session_close_foreign_channel();
}

TEST_F(download, finds_the_same_message_again)
{
    const std::uint32_t wanted = post("wanted.txt", content(2 * part));
    // An id of 0 means the newest file, which is settled here: the one posted next must not take
    // its place. The download also has to remember the chat, because the peer is emptied while it
    // runs.
    ASSERT_EQ(begun::started, tg_mtproto_download_begin(fetching, chat, 0, log));
    post("newer.txt", "newer");
    datacentre.command("expire");
    // Meanwhile the user may be in another chat.
    chat.peer = {};
    while (tg_mtproto_download_step(fetching) == tg_transfer_step::more) {
    }
    tg_download_text text;
    EXPECT_EQ(result::complete, tg_mtproto_download_end(fetching, text));
    EXPECT_EQ("downloads/wanted.txt", text);
    EXPECT_TRUE(content(2 * part) == read_file(text.c_str()));

    chat.peer = {{tg_peer_kind::self}};
    // A message that exists but carries no file, unlike the id 1000 beyond the wanted one, which
    // isn't found at all.
    constexpr std::uint32_t shopping_list = 1006;
    struct {
        std::uint32_t message_id;
        const char* reason;
    } const cases[] = {{wanted + 1000, "message not in history page"}, {shopping_list, "no document on message"}};
    for (const auto& c : cases) {
        EXPECT_EQ(begun::not_found, tg_mtproto_download_begin(fetching, chat, c.message_id, log));
        EXPECT_EQ(c.reason, fetching.message);
    }
    // While this object lives the buffer for the history is lent out, and a download can't look up
    // its message.
    const tg_lent_messages lent;
    EXPECT_EQ("history buffer busy", fetch().text);
}

TEST_F(download, shares_its_connection)
{
    const std::string letter = content(30 * part);
    post("letter.txt", letter);
    ASSERT_EQ(begun::started, tg_mtproto_download_begin(fetching, chat, 0, log));
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; tg_mtproto_download_step(fetching) == tg_transfer_step::more; ++i) {
        // Such as a photo, between two steps. Whether it meets its own answer or one of ours first,
        // ours are lost.
        if (i == 5)
            (void)tg_ask(target, get_config, answer, {log, "test"});
        ASSERT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(120));
    }
    tg_download_text text;
    EXPECT_EQ(result::complete, tg_mtproto_download_end(fetching, text));
    EXPECT_TRUE(letter == read_file(text.c_str()));
}

TEST_F(download, survives_being_killed)
{
    const std::string letter = content(40 * part);
    post("letter.txt", letter);
    fs::create_directory("downloads");
    write_file("downloads/letter.txt", "mine");
    // The login is compared after each kill: a program that dies at any moment must not leave it
    // half written.
    const std::string login = read_file("auth.bin");
    for (int i = 0; i < 25; ++i) {
        const pid_t program = fork();
        if (program == 0) {
            for (;;)
                (void)fetch();
        }
        // From 2 to 170 milliseconds, in steps of 7, so that the kills fall into different stages
        // of a download.
        usleep(static_cast<useconds_t>(2000 + 7000 * i));
        kill(program, SIGKILL);
        // Waits until the program is really gone, so that it writes nothing more while the files
        // are looked at.
        waitpid(program, nullptr, 0);
        EXPECT_EQ(login, read_file("auth.bin"));
    }
    // Of several programs at once, too.
    write_file("downloads/arriving-3.tg-new", "left behind");
    EXPECT_EQ(result::complete, fetch().result);
    EXPECT_EQ("mine", read_file("downloads/letter.txt"));
    for (const std::string& name : files())
        EXPECT_TRUE(name == "letter.txt" || letter == read_file("downloads/" + name)) << name;
}
