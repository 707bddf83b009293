/*
 * Sends files to the simulated data centre and checks what arrives there, which calls were made
 * and what the user is told. An upload begins with checks of file, caption and chat, then saves
 * the parts, and at last asks for the message, or for an entry in an album; after the steps, end
 * gives the result. A refused or lost part can simply be sent again, but a lost answer to the
 * message leaves open whether it was posted, which is why "unconfirmed" exists beside "failed".
 * The reason of a failure stands in the global tg_mtproto_query_fail.
 */
#include "tg_upload.hpp"

#include <sys/stat.h>

#include "tg_charset.hpp"
#include "transfer_fixture.hpp"

namespace fs = std::filesystem;
using begun = tg_upload_begun;
using kind = tg_upload_kind;

namespace {

constexpr std::size_t part = 65536;

class upload : public transfer_test {
protected:
    // Starts without finishing, for tests that change something before the parts go out. It
    // returns the refusal if nothing was started.
    begun begin(const char* path, kind what = kind::file, std::string_view caption = "")
    {
        return tg_mtproto_upload_begin(sending, chat, {caption}, path, log, what);
    }
    // The whole way from begin to the result. A refusal at the start is reported here, as the
    // caller sees just the result of the sending.
    tg_upload_result send(const char* path, kind what = kind::file, std::string_view caption = "")
    {
        EXPECT_EQ(begun::started, begin(path, what, caption)) << path;
        return tg_mtproto_file_send(sending, {});
    }
    // What lies at the service now.
    std::string sent()
    {
        // Fetches the newest file back, so an upload is judged by what the service would hand out
        // and not by what was sent. After a failed download the text is empty and the comparison
        // fails as well.
        const tg_downloaded file = fetch();
        EXPECT_EQ(tg_download_result::complete, file.result) << file.text.c_str();
        return file.result == tg_download_result::complete ? read_file(file.text.c_str()) : "";
    }

    // One object for all uploads of a test. Its album outlives a single upload and collects the
    // entries until it is sent.
    tg_upload sending;
};

}  // namespace

TEST_F(upload, brings_every_byte_whatever_happens_on_the_way)
{
    const std::string letter = content(20 * part + 1);
    write_file("letter.txt", letter);
    for (const char* const incident : {"answer", "wait 300; answer", "hold", "error 420 FLOOD_WAIT_1", "hold",
                                       "bad_salt", "garbled answer", "close"}) {
        // Five parts are saved, and the incident hits the sixth of the 21.
        disturb("upload.saveFilePart", 5, incident);
        EXPECT_EQ(tg_upload_result::sent, send("letter.txt")) << incident << ": " << tg_mtproto_query_fail.c_str();
        EXPECT_TRUE(letter == sent()) << incident;
    }
    EXPECT_FALSE(tg_mtproto_upload_runs(sending));
}

TEST_F(upload, cuts_files_into_parts)
{
    // 10485760 bytes are 160 full parts and the most for the ordinary method. One byte more makes
    // 161 parts and needs the method for big files.
    struct {
        std::size_t size;
        std::size_t parts;
        const char* method;
    } const cases[] = {
        {1, 1, "upload.saveFilePart("},
        {part, 1, "upload.saveFilePart("},
        {part + 1, 2, "upload.saveFilePart("},
        {10485760, 160, "upload.saveFilePart("},
        {10485761, 161, "upload.saveBigFilePart("},
    };
    for (const auto& c : cases) {
        write_file("file", content(c.size));
        EXPECT_EQ(tg_upload_result::sent, send("file")) << c.size << ": " << tg_mtproto_query_fail.c_str();
        EXPECT_EQ(c.parts, calls_of(c.method).size());
    }
}

TEST_F(upload, waits_as_long_as_the_service_asks)
{
    write_file("letter.txt", content(2 * part));
    // The waits add up: two seconds at the second part and one at the message, together the three
    // that are measured.
    disturb("upload.saveFilePart", 1, "error 420 FLOOD_PREMIUM_WAIT_2");
    datacentre.script("messages.sendMedia", "error 420 SLOWMODE_WAIT_1");
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(tg_upload_result::sent, send("letter.txt")) << tg_mtproto_query_fail.c_str();
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
    // One second beyond the longest wait that is accepted, so the upload fails at once and gives
    // the service's own words.
    datacentre.script("messages.sendMedia", "error 420 FLOOD_WAIT_601");
    EXPECT_EQ(tg_upload_result::failed, send("letter.txt"));
    EXPECT_EQ("FLOOD_WAIT_601", tg_mtproto_query_fail);
}

TEST_F(upload, outlasts_a_moment_without_a_network)
{
    const std::string letter = content(3 * part);
    write_file("letter.txt", letter);
    ASSERT_EQ(begun::started, begin("letter.txt"));
    // The lost connection meets parts that may be saved or not. The upload has to find its way
    // back and still bring the file complete.
    step_without_network([this] { return tg_mtproto_upload_step(sending); });
    EXPECT_EQ(tg_upload_result::sent, tg_mtproto_file_send(sending, {})) << tg_mtproto_query_fail.c_str();
    EXPECT_TRUE(letter == sent());
}

TEST_F(upload, asks_for_its_message_until_the_service_says_that_it_is_there)
{
    write_file("letter.txt", "Bread");
    // The first is carried out, but nobody hears of it.
    for (const char* const incident :
         {"foreign answer; close", "error 500 INTERNAL", "error -503 Timeout", "error 500 RANDOM_ID_DUPLICATE"}) {
        datacentre.script("messages.sendMedia", incident);
        EXPECT_EQ(tg_upload_result::sent, send("letter.txt")) << incident << ": " << tg_mtproto_query_fail.c_str();
        const std::vector<std::string> calls = calls_of("messages.sendMedia");
        ASSERT_EQ(2U, calls.size()) << incident;
        // Both calls are alike down to their random id, by which the service knows a message
        // again. With a new id the chat could show the file twice.
        EXPECT_EQ(calls[0], calls[1]);
    }
    sending.album = {.in_use = true, .peer = {{tg_peer_kind::self}}};
    for (const char* const incident : {"close", "foreign answer; close"}) {
        datacentre.script("messages.uploadMedia", incident);
        EXPECT_EQ(tg_upload_result::sent, send("letter.txt", kind::album_file)) << incident;
    }
    // Two files, two entries: asking again after a lost answer hasn't counted one of them twice.
    EXPECT_EQ(2U, sending.album.count);
    // An answer that can't be opened is no lost connection.
    constexpr std::size_t most_tries = 3;
    // More bad answers than there are tries, so the upload ends by its own limit and not because
    // the script has run out.
    for (int i = 0; i < 10; ++i)
        datacentre.script("messages.uploadMedia", "answer gzip_packed(packed_data: x\"010203\")");
    // Forgets the calls made so far, otherwise those of the two files before would be counted too.
    calls_of("messages.uploadMedia");
    EXPECT_EQ(tg_upload_result::failed, send("letter.txt", kind::album_file));
    EXPECT_EQ(most_tries, calls_of("messages.uploadMedia").size());
    sending.album = {};

    // Whoever ends it before that can't know.
    datacentre.script("messages.sendMedia", "foreign answer; close");
    ASSERT_EQ(begun::started, begin("letter.txt"));
    // Steps until the message has been asked for once. Its answer is lost, so the cancelling comes
    // when the file may already stand in the chat.
    while (calls_of("messages.sendMedia").empty())
        EXPECT_EQ(tg_transfer_step::more, tg_mtproto_upload_step(sending));
    tg_mtproto_upload_cancel(sending);
    EXPECT_EQ(tg_upload_result::unconfirmed, tg_mtproto_upload_end(sending));
    EXPECT_STREQ("Not confirmed: check the chat before resending", tg_mtproto_upload_failure_text());

    // In a group with slow mode the message itself can be the reason.
    datacentre.script("messages.sendMedia", "foreign answer; close");
    // The refusal is longer than the accepted wait and would mean failure by itself. But the first
    // call may have been carried out and have started the slow mode, so the result stays open.
    datacentre.script("messages.sendMedia", "error 420 SLOWMODE_WAIT_900");
    EXPECT_EQ(tg_upload_result::unconfirmed, send("letter.txt"));

    // When even the second call is refused, the first one wasn't carried out.
    datacentre.script("messages.sendMedia", "close");
    datacentre.script("messages.sendMedia", "error 403 CHAT_WRITE_FORBIDDEN");
    EXPECT_EQ(tg_upload_result::failed, send("letter.txt"));
    EXPECT_EQ("CHAT_WRITE_FORBIDDEN", tg_mtproto_query_fail);
}

TEST_F(upload, sends_parts_again_that_the_service_has_forgotten)
{
    const std::string letter = content(3 * part);
    write_file("letter.txt", letter);
    // The service counts its parts from 0. Each refusal names one part and that one alone is saved
    // again: three parts and two repeats make the five calls below.
    for (const char* const gone : {"1", "2"})
        datacentre.script("messages.sendMedia", std::string("error 400 FILE_PART_") + gone + "_MISSING");
    EXPECT_EQ(tg_upload_result::sent, send("letter.txt")) << tg_mtproto_query_fail.c_str();
    EXPECT_EQ(5U, calls_of("upload.saveFilePart").size());
    EXPECT_TRUE(letter == sent());

    // The same part missing again and again ends the upload, or it would go round for ever.
    for (int i = 0; i < 4; ++i)
        datacentre.script("messages.sendMedia", "error 400 FILE_PART_0_MISSING");
    EXPECT_EQ(tg_upload_result::failed, send("letter.txt"));
}

TEST_F(upload, gives_up_what_is_refused_again_and_again)
{
    write_file("file", content(3 * part));
    datacentre.script("upload.saveFilePart", "answer");
    // With one part at a time five refusals are enough, as the next test shows. Here the third
    // part is under way too and takes some of them, so there are two more.
    for (int i = 0; i < 5 + 2; ++i)
        datacentre.script("upload.saveFilePart", "error 400 FILE_PART_INVALID");
    EXPECT_EQ(tg_upload_result::failed, send("file"));
    // The text counts parts from 1, unlike the FILE_PART errors of the service.
    EXPECT_EQ("part 2/3: FILE_PART_INVALID", tg_mtproto_query_fail);
}

TEST_F(upload, leaves_room_for_updates_on_the_main_connection)
{
    struct session final : tg_mtproto_listener {
        void hear(tg_bytes_in) override {}
    } listener;
    // A listener marks the connection as one that also brings updates. The upload then has one
    // part on its way at a time, so that it doesn't fill the line.
    context.listener = &listener;
    write_file("file", content(10 * part));
    datacentre.script("upload.saveFilePart", "answer");
    for (int i = 0; i < 5; ++i)
        datacentre.script("upload.saveFilePart", "error 400 FILE_PART_INVALID");
    EXPECT_EQ(tg_upload_result::failed, send("file"));
    // One at a time.
    EXPECT_EQ(1U + 5U, calls_of("upload.saveFilePart").size());
    EXPECT_EQ(tg_upload_result::sent, send("file"));
    EXPECT_TRUE(content(10 * part) == sent());
}

TEST_F(upload, lets_its_user_leave_a_server_that_is_silent)
{
    tg_net_set_connect_timeout_seconds(120);
    write_file("file", content(30 * part));
    datacentre.script("upload.saveFilePart", "answer");
    // As many silent calls as parts can wait at once, so nothing after the first part is
    // confirmed.
    for (int i = 0; i < 8; ++i)
        datacentre.script("upload.saveFilePart", "silence");
    ASSERT_EQ(begun::started, begin("file"));
    int steps = 0;
    const auto start = std::chrono::steady_clock::now();
    // Progress of an upload is counted in parts, where a download counts bytes: 1 of 30. The third
    // call returns true and ends it.
    const tg_transfer_watcher watcher{[](const tg_transfer_progress& progress, void* data) {
                                          EXPECT_EQ(1U, progress.done);
                                          EXPECT_EQ(30U, progress.total);
                                          return ++*static_cast<int*>(data) == 3;
                                      },
                                      &steps};
    EXPECT_EQ(tg_upload_result::cancelled, tg_mtproto_file_send(sending, watcher));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(60));
    EXPECT_EQ(1U + 8U, calls_of("upload.saveFilePart").size());
    // Their answers could still come.
    EXPECT_FALSE(context.connected);
}

TEST_F(upload, writes_the_caption_below_and_stays_in_its_topic)
{
    write_file("cat.GIF", "GIF89a");
    chat.topic = 1006;  // a message that is there
    ASSERT_EQ(begun::started, begin("cat.GIF", kind::file, "Grüße"));
    // The topic is settled when the upload begins. If the user goes to another one meanwhile, the
    // file must still arrive in 1006.
    chat.topic = 9;
    EXPECT_EQ(tg_upload_result::sent, tg_mtproto_file_send(sending, {}));
    const std::vector<std::string> calls = calls_of("messages.sendMedia");
    ASSERT_EQ(1U, calls.size());
    EXPECT_NE(calls[0].npos, calls[0].find("reply_to_msg_id: 1006")) << calls[0];
    EXPECT_NE(calls[0].npos, calls[0].find("message: \"Grüße\"")) << calls[0];
    EXPECT_NE(calls[0].npos, calls[0].find("mime_type: \"image/gif\"")) << calls[0];
    chat.topic = 0;

    // The service takes 1024 characters, however long they are.
    std::string umlauts;
    // 1024 characters of two bytes each are 2048 bytes and still fit, so bytes are not what is
    // counted. One more letter is too much.
    for (int i = 0; i < 1024; ++i)
        umlauts += "ü";
    EXPECT_EQ(begun::caption_too_long, begin("cat.GIF", kind::file, umlauts + "x"));
    EXPECT_STREQ("The caption is longer than 1024 characters", tg_mtproto_upload_failure_text());
    EXPECT_EQ(tg_upload_result::sent, send("cat.GIF", kind::file, umlauts));
    EXPECT_NE(std::string::npos, calls_of("messages.sendMedia").at(0).find("message: \"" + umlauts + '"'));
}

TEST_F(upload, begins_only_with_what_can_be_sent)
{
    write_file("empty", "");
    write_file("large", "");
    // One byte more than 4000 parts of 65536. Only the size is set, and nothing has to be written
    // for it.
    fs::resize_file("large", 262144001);
    write_file("huge", "");
    // A size that doesn't fit into 32 bits and must not be cut down on the way to the check.
    fs::resize_file("huge", 5000000000);
    write_file("fits", "x");
    write_file("text.jpg", "no picture");
    // Opening a pipe to read would wait for a writer that doesn't come, so it has to be refused
    // without hanging.
    ASSERT_EQ(0, mkfifo("pipe", 0600));
    struct {
        const char* path;
        kind what;
        begun expected;
    } const cases[] = {
        {"missing", kind::file, begun::unreadable},
        {"runtime", kind::file, begun::unreadable},
        {"pipe", kind::file, begun::unreadable},
        {"", kind::file, begun::not_possible},
        {"empty", kind::file, begun::empty},
        {"large", kind::file, begun::too_large},
        {"huge", kind::file, begun::too_large},
        {"text.jpg", kind::photo, begun::photo_refused},
        {"fits", kind::captioned, begun::not_possible},
        {"fits", kind::album_file, begun::not_possible},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.expected, begin(c.path, c.what)) << c.path;
    chat.peer = {{tg_peer_kind::user, 5}};  // without its access hash
    EXPECT_EQ(begun::not_possible, begin("fits"));
    chat.peer = {{tg_peer_kind::self}};
    ASSERT_EQ(begun::started, begin("fits"));
    // The upload from the line before is still running, and one object carries one at a time.
    EXPECT_EQ(begun::not_possible, begin("fits"));
    while (tg_mtproto_upload_step(sending) == tg_transfer_step::more) {
    }
    // Too late.
    tg_mtproto_upload_cancel(sending);
    EXPECT_EQ(tg_upload_result::sent, tg_mtproto_upload_end(sending));

    write_file("fits", content(3 * part));
    ASSERT_EQ(begun::started, begin("fits"));
    // The file shrinks after its size was taken: of the second part a single byte is left, so
    // reading it fails.
    fs::resize_file("fits", part + 1);
    EXPECT_EQ(tg_upload_result::failed, tg_mtproto_file_send(sending, {}));
    EXPECT_EQ("disk read failed at part 2", tg_mtproto_query_fail);
}

// Half of it would be the old one.
TEST_F(upload, sends_no_file_that_was_changed_meanwhile)
{
    write_file("letter.txt", content(3 * part));
    // Puts the time of the file an hour back. Otherwise the rewriting below could fall into the
    // same tick of the clock and leave no difference.
    fs::last_write_time("letter.txt", fs::file_time_type::clock::now() - std::chrono::hours(1));
    // A removed file can still be read through the open handle and is sent whole. The rewritten
    // one has the same length, so the size wouldn't give it away; it fails before the message is
    // asked for. Removing comes second, as nothing is left to begin with afterwards.
    for (const bool is_removed : {false, true}) {
        ASSERT_EQ(begun::started, begin("letter.txt"));
        EXPECT_EQ(tg_transfer_step::more, tg_mtproto_upload_step(sending));
        if (is_removed)
            fs::remove("letter.txt");
        else
            write_file("letter.txt", std::string(3 * part, 'b'));
        EXPECT_EQ(is_removed ? tg_upload_result::sent : tg_upload_result::failed, tg_mtproto_file_send(sending, {}));
        EXPECT_EQ(is_removed ? 1U : 0U, calls_of("messages.sendMedia").size());
    }
}

TEST_F(upload, puts_an_album_together)
{
    // A picture of 8 x 8 pixels. The length of 41 is given because the text is full of zero bytes
    // and would end at the first one.
    const std::string png("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\x08\0\0\0\x08\x08\0\0\0\0sums\0\0\0\0IEND", 41);
    write_file("picture", png);
    write_file("notes.txt", "Bread");
    sending.album = {.in_use = true, .peer = {{tg_peer_kind::self}}};
    EXPECT_EQ(tg_upload_result::sent, send("picture", kind::album_photo)) << tg_mtproto_query_fail.c_str();
    EXPECT_EQ(tg_upload_result::sent, send("notes.txt", kind::album_file));
    ASSERT_EQ(2U, sending.album.count);
    // Sending the album empties it, so this copy is needed to go on with a filled one further
    // down.
    const tg_upload_batch both = sending.album;
    EXPECT_FALSE(sending.album.items[0].is_document);
    EXPECT_TRUE(sending.album.items[1].is_document);
    EXPECT_NE(0U, sending.album.items[1].id);
    // The file has no extension on the disk. The name that is sent gets one from what the picture
    // really is.
    EXPECT_NE(std::string::npos, calls_of("messages.uploadMedia").at(0).find("name: \"picture.png\""));

    // Its message is asked for again as a file's is.
    datacentre.script("messages.sendMultiMedia", "foreign answer; close");
    EXPECT_EQ(tg_upload_result::sent, send("", kind::album, "Both"));
    const std::vector<std::string> calls = calls_of("messages.sendMultiMedia");
    ASSERT_EQ(2U, calls.size());
    EXPECT_EQ(calls[0], calls[1]);
    // Nothing is left in the album after it was sent, and an empty one can't begin.
    EXPECT_EQ(begun::not_possible, begin("", kind::album));
    sending.album = both;

    // Alone, a photo that is too large becomes a document.
    write_file("large.png", png);
    // One byte over 10 MiB. In an album this is refused, while a single photo of that size goes
    // out as a file, which is why sent() can fetch it below.
    fs::resize_file("large.png", 10485761);
    EXPECT_EQ(begun::photo_refused, begin("large.png", kind::album_photo));
    EXPECT_EQ("over 10 MiB", tg_mtproto_query_fail);
    // An album is full with ten entries, so even a picture that was accepted before is turned
    // away.
    sending.album.count = 10;
    EXPECT_EQ(begun::not_possible, begin("picture", kind::album_photo));
    EXPECT_EQ(tg_upload_result::sent, send("large.png", kind::photo));
    EXPECT_EQ(10485761U, sent().size());

    // Behind a "/", a ":" belongs to the name.
    write_file("Minutes 12:30.txt", "Bread");
    EXPECT_EQ(tg_upload_result::sent, send("./Minutes 12:30.txt"));
    EXPECT_NE(std::string::npos, calls_of("messages.sendMedia").back().find("name: \"Minutes 12:30.txt\""));
    // A name from a disk that doesn't know UTF-8.
    write_file("Gr\xFC\xDF.txt", "Bread");
    EXPECT_EQ(tg_upload_result::sent, send("Gr\xFC\xDF.txt"));
    EXPECT_NE(std::string::npos, calls_of("messages.sendMedia").back().find("name: \"Grüß.txt\""));
    // A long one still tells what the file is.
    write_file(std::string(140, 'a') + ".txt", "Bread");
    // 123 letters and ".txt" make 127 bytes. The stem is shortened and the extension stays.
    EXPECT_EQ(tg_upload_result::sent, send((std::string(140, 'a') + ".txt").c_str()));
    EXPECT_NE(std::string::npos, calls_of("messages.sendMedia").back().find('"' + std::string(123, 'a') + ".txt\""));

    datacentre.script("messages.sendMedia", "error 400 IMAGE_PROCESS_FAILED");
    EXPECT_EQ(tg_upload_result::failed, send("picture", kind::photo));
    // For the user the code of the service is turned into a sentence.
    EXPECT_STREQ("Telegram could not decode the image", tg_mtproto_upload_failure_text());
}
