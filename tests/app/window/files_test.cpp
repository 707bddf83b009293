// Files in the chat window: sent, fetched, opened and played. The data centre compares what it got.
#include <array>
#include <chrono>
#include <cstdlib>
#include <filesystem>

#include "own_desk.hpp"
#include "test_png.hpp"

namespace fs = std::filesystem;

namespace {

// A desk on which play opens the chat first and closes the window last. Scripts that end in a
// crash or begin otherwise call own_desk::play directly.
class window_with_files : public own_desk {
protected:
    // What Nora does, with the Garden club open.
    void play(const std::string& script) { own_desk::play("key f1\nwait 2\n" + script + "\nclose\n"); }

    // Until the program has asked for it so often.
    void wait_for(const std::string& method, int calls)
    {
        // Counts down by what each look finds, so it relies on calls_of not giving the same call
        // again at the next look. After 200 looks, 100 ms apart, it gives up and returns just as
        // it does after success.
        std::size_t awaited = static_cast<std::size_t>(calls);
        for (int tries = 0; awaited > 0 && tries < 200; ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            // std::min keeps the unsigned count from wrapping: with 1 awaited and 3 found it
            // becomes 0 and the loop ends.
            awaited -= std::min(awaited, calls_of(method).size());
        }
    }

    // Each has its own colour.
    static void write_photos(int count)
    {
        for (int i = 1; i <= count; ++i) {
            std::array<std::uint8_t, 3 * 16 * 16> pixels;
            // Photo 1 is filled with 10 and photo 12 with 120, the same in all three channels. Up
            // to 25 photos the value fits a byte.
            pixels.fill(static_cast<std::uint8_t>(10 * i));
            write_file(std::to_string(i) + ".png", png_of(16, 16, pixels));
        }
    }
};

constexpr const char* twelve = "1.png 2.png 3.png 4.png 5.png 6.png 7.png 8.png 9.png 10.png 11.png 12.png";

}  // namespace

TEST_F(window_with_files, sends_what_was_chosen_or_dropped)
{
    write_file("letter.txt", std::string(200'000, 'a') + "b");
    write_file("map.txt", "here");
    write_file("empty.txt", "");
    // There is no file called nowhere, so the album goes without it, in the order chosen: 2 files,
    // 1 skipped. The 31 names, 26 letters and 5 digits, are one more than allowed and are refused
    // for their number, although no such files exist. The last question shows that neither they
    // nor the empty file replaced what was sent.
    play(R"(
        file letter.txt
        key amiga f
        wait 5
        see File sent
        tell holds nora garden letter.txt
        drop map.txt
        wait 5
        see File sent
        tell holds nora garden letter.txt map.txt

        file map.txt nowhere letter.txt
        menu Chats "Send file..."
        wait 5
        see Album sent: 2 files, 1 skipped
        tell holds nora garden map.txt letter.txt
        hear 2

        file
        key amiga f
        wait
        see Album sent
        drop empty.txt
        wait
        see That file is empty (0 bytes)
        drop a b c d e f g h i j k l m n o p q r s t u v w x y z 1 2 3 4 5
        wait
        see Drop at most 30 files at a time
        tell holds nora garden map.txt letter.txt
    )");
}

TEST_F(window_with_files, sends_nothing_that_was_dropped_on_somebody_else)
{
    write_file("map.txt", "here");
    // The point 60 200 lies over the list of chats, so the file has no clear receiver even though
    // a chat is open. After amiga t a plain drop is refused as well, which otherwise goes to the
    // open chat.
    play(R"(
        drop_at 60 200 map.txt
        wait
        see Open a chat first, then drop the file
        key escape
        wait
        key amiga t
        drop map.txt
        wait
        see Open a chat first, then drop the file
        wait 5
    )");
    EXPECT_TRUE(calls_of("messages.sendMedia").empty());
}

TEST_F(window_with_files, say_long_enough_that_another_one_has_to_wait)
{
    write_file("letter.txt", std::string(3'000'000, 'a'));
    write_file("map.txt", "here");
    // letter.txt is large enough for the steps marked now to meet it on its way. The refused text
    // shows its own error meanwhile, and the transfer still has to end with File sent, the second
    // time while the window is an icon.
    play(R"(
        key return
        file letter.txt
        key amiga f
        now see Sending letter.txt
        now drop map.txt
        now see A transfer is already running
        now drop_at 60 200 map.txt
        now see Open a chat first, then drop the file
        see Open a chat first, then drop the file
        wait 30
        tell script messages.sendMessage error 400 USER_IS_BLOCKED
        type Hello
        key return
        wait 20
        see Not sent: this person has blocked you
        wait 60
        see File sent
        tell holds nora garden letter.txt

        file letter.txt
        key amiga f
        now see Sending letter.txt
        now drop map.txt
        see A transfer is already running
        iconify
        wait 20
        window Sorvane
        click 10 10
        window
        see File sent
    )");
    // Both are letter.txt: the three drops of map.txt were turned away and not queued for later.
    EXPECT_EQ(2U, calls_of("messages.sendMedia").size());
}

TEST_F(window_with_files, leads_to_the_end_of_the_chat_as_a_text_does)
{
    write_file("map.txt", "here");
    for (int i = 1; i <= 40; ++i)
        datacentre.command("say otto garden Line " + std::to_string(i) + " of many");
    // Each name has 200 characters, below the 255 that Linux file systems commonly allow, so the
    // file can be made. With the slash the path has 401, and that is what the window refuses.
    const std::string deep = std::string(200, 'd') + '/' + std::string(200, 'f');
    fs::create_directory(std::string(200, 'd'));
    write_file(deep, "Where?");
    play(R"(
        move 500 300
        wheel up 20
        wait
        drop )" +
         deep + R"(
        wait
        see Not sent: the path of that file is too long
        see Line 10 of many
        drop map.txt
        wait 5
        see File sent
        wait 30
        see [File: map.txt
    )");
}

TEST_F(window_with_files, says_when_the_system_has_no_requester)
{
    own_desk::play(R"(
        without asl.library
        key amiga f
        wait
        see asl.library V38 not found
        close
    )");
}

TEST_F(window_with_files, sends_photos_with_what_stood_in_the_composer)
{
    write_photos(12);
    // With YZ the text has 602 characters. The caption takes 511 of them, and the other 91, ending
    // in xYZ, return to the composer.
    const std::string long_text(600, 'x');
    // Text from the composer becomes the caption, and typing in the dialog adds to it: The first
    // turns into The first, bee. Escape gives the composer its text back. Twelve photos are too
    // many for one album and go as 10 and 2.
    play(R"(
        key return
        type The first
        wait
        file 1.png
        key amiga p
        wait
        see 1.png (0 KB)
        see The first
        key escape
        wait
        see Send cancelled
        see The first
        file 1.png
        key amiga p
        wait
        type , bee
        key return
        wait 5
        see Photo sent
        tell holds nora garden 1.png
        tell history nora garden 1
        hear The first, bee

        type )" +
         long_text + R"(YZ
        drop )" +
         twelve + R"(
        wait
        see 12 photos
        click Album
        wait 10
        see 2 albums sent: 12 photos
        see xYZ
        tell holds nora garden )" +
         twelve + R"(
        hear 10 2
        tell history nora garden 2
        hear [11.png]
    )");
    // The twelve entries are the two albums, the newest first. The back is 1.png with the caption
    // and the front 12.png with none, so the second album doesn't repeat the text.
    const std::vector<std::string> history = datacentre.command("history nora garden 12");
    EXPECT_TRUE(history.back().ends_with("[1.png] " + std::string(511, 'x'))) << history.back();
    EXPECT_TRUE(history.front().ends_with("[12.png] ")) << history.front();
}

TEST_F(window_with_files, offer_no_caption_again_that_has_gone_when_the_program_is_killed)
{
    write_photos(1);
    // The wait of 30 leaves time for the text to be kept as a draft, so that there is something
    // that could come back. The crash right after Photo sent skips whatever a proper end would
    // still tidy up.
    own_desk::play(R"(
        key f1
        wait 2
        key return
        type Once
        wait 30
        file 1.png
        key amiga p
        wait
        key return
        wait 1
        see Photo sent
        crash
    )");
    play("see Write a message...");
}

// From the dialog on: connecting alone may take long.
TEST_F(window_with_files, keep_a_caption_for_whom_the_program_is_killed)
{
    write_photos(1);
    // The answer to help.getConfig is held back, so the crash falls between the return in the
    // dialog and the sending of the photo. What was added in the dialog has to be kept by then,
    // too.
    own_desk::play(R"(
        key f1
        wait 2
        key return
        type Look
        tell script help.getConfig wait 3000; answer
        file 1.png
        key amiga p
        wait
        type , bees
        key return
        now see Sending photo...
        now crash
    )");
    play("see Look, bees");
}

TEST_F(window_with_files, leave_what_was_typed_as_it_was_when_they_do_not_go_out)
{
    write_photos(1);
    write_file("letter.txt", "Dear all");
    write_file("map.txt", "here");
    // Telegram counts entity positions in UTF-16 units: 你好 makes 2 and the blank 1, so Otto begins
    // at 3 with length 4. The window shows ? for the Chinese, yet text and mention have to survive
    // each refused photo, first as a draft, then as an edited message. In the last part key up
    // recalls the cancelled caption as an old line; the photo takes that one, and My draft behind
    // it is sent afterwards.
    play(R"(
        tell as nora messages.saveDraft(peer: @garden, message: "你好 Otto", entities: [inputMessageEntityMentionName(offset: 3, length: 4, user_id: inputUser(user_id: 1002, access_hash: 4981667335632431666))])
        wait 40
        # Neither a draft nor an edited message is another one then.
        file letter.txt
        key amiga p
        wait
        key return
        wait
        see Not sent as a photo: not a valid JPEG or PNG
        click ? Otto
        key return
        wait 5
        tell calls
        hear message: "你好 Otto", random_id
        hear [inputMessageEntityMentionName(offset: 3, length: 4,

        move 400 455
        right-click 400 455
        click Edit
        wait
        type !
        file letter.txt
        key amiga p
        wait
        key return
        wait
        see Not sent as a photo: not a valid JPEG or PNG
        type !
        file letter.txt map.txt
        key amiga p
        wait
        key return
        wait
        see No photo sent: not a valid JPEG or PNG
        key return
        wait 5
        tell calls
        hear message: "你好 Otto!!", entities: [inputMessageEntityMentionName(offset: 3, length: 4,

        type My draft
        file 1.png
        key amiga p
        wait
        type , with bees
        key escape
        wait
        see Send cancelled
        key up
        see My draft, with bees
        # The one behind an old line stays a draft.
        file letter.txt
        key amiga p
        wait
        key return
        wait
        file 1.png
        key amiga p
        wait
        key return
        wait 5
        see Photo sent
        key return
        wait 5
        tell history nora garden 2
        hear Nora: My draft
        hear [1.png] My draft, with bees
    )");
}

TEST_F(window_with_files, keep_a_draft_apart_from_what_was_too_long_for_their_caption)
{
    write_photos(1);
    // Key up recalls the long line while My draft waits behind it. The photo takes 511 characters
    // as its caption, and the rest comes back above the draft, parted by a line break, so that
    // neither is lost.
    play("key return\ntype " + std::string(600, 'x') + R"(YZ
        key return
        wait 5
        type My draft
        key up
        wait
        file 1.png
        key amiga p
        wait
        key return
        wait 5
        see Photo sent
        key return
        wait 5
        tell history nora garden 1
        hear xYZ\nMy draft
    )");
}

// A second ENTER was meant for the dialog.
TEST_F(window_with_files, send_no_text_that_comes_back_into_the_composer)
{
    write_photos(1);
    write_file("letter.txt", "Dear all");
    // The delayed help.getConfig leaves time for a second return while the photo is on its way.
    // The photo takes Helo from the editing, and My draft comes back into the composer, where the
    // stray return must not send it. The newest message is still [1.png] Helo at the end, also
    // after the refused letter.
    play(R"(
        key return
        type Helo
        key return
        wait 40
        type My draft
        move 400 455
        right-click 400 455
        click Edit
        wait
        tell script help.getConfig wait 1000; answer
        file 1.png
        key amiga p
        wait
        key return
        now see Sending photo...
        now key return
        wait 10
        see Photo sent
        file letter.txt
        key amiga p
        wait
        key return
        now window Sorvane
        now key return
        wait 10
        see Not sent as a photo
        see My draft
        tell history nora garden 1
        hear [1.png] Helo
    )");
}

TEST_F(window_with_files, say_when_their_changed_caption_is_too_long)
{
    write_photos(1);
    // Long is far below 1024 characters: the limit is told because the datacentre answers
    // MEDIA_CAPTION_TOO_LONG. The text stays in the composer, where it can be shortened.
    play(R"(
        file 1.png
        key amiga p
        wait
        key return
        wait 5
        see Photo sent
        wait 40
        tell script messages.editMessage error 400 MEDIA_CAPTION_TOO_LONG
        move 400 455
        right-click 400 455
        click Edit
        wait
        type Long
        key return
        wait
        see The caption is longer than 1024 characters
        see Long
        key escape
    )");
}

// Who reads "not sent" sends it again: what went out has to be told, and what was typed is still there.
TEST_F(window_with_files, tells_what_was_not_sent)
{
    write_photos(12);
    write_file("letter.txt", "Dear all");
    const std::string send_twelve = std::string("drop ") + twelve + "\nwait\nkey return\nwait 10\n";
    // Twelve photos make two albums, and the two scripted answers are for one each. The caption
    // went out with the first album, so it doesn't come back, and the next message is a plain Oh.
    // Where nothing was sent at all, Twelve again returns, in the end with the ! typed in the
    // dialog.
    play(R"(
        key return
        type Twelve bees
        tell script messages.sendMultiMedia answer
        tell script messages.sendMultiMedia error 400 MEDIA_EMPTY
        )" +
         send_twelve +
         R"(
        see 1 album sent, the last not: MEDIA_EMPTY
        type Oh
        key return
        wait 5
        tell history nora garden 1
        hear Nora: Oh

        type Twelve again
        tell script messages.uploadMedia error 400 PHOTO_EXT_INVALID
        )" +
         send_twelve +
         R"(
        see Album not sent: Telegram does not take
        see Twelve again

        tell script messages.sendMedia error 400 CHAT_WRITE_FORBIDDEN
        file 1.png
        key amiga p
        wait
        key return
        wait 5
        see Not sent: you cannot write in this chat
        see Twelve again
        file letter.txt
        key amiga p
        wait
        type !
        key return
        wait 5
        see Not sent as a photo: not a valid JPEG or PNG
        see Twelve again!
    )");
}

TEST_F(window_with_files, are_not_uploaded_where_nobody_would_get_them)
{
    write_photos(1);
    write_file("letter.txt", "Dear all");
    // Left open after until_date: each use adds the right to be taken away and both closing
    // brackets, as in send_messages: true)).
    const std::string deny =
        "\ntell as otto messages.editChatDefaultBannedRights(peer: @garden, banned_rights: "
        "chatBannedRights(until_date: 0, ";
    // The wait of 100 after a change of rights lets the window hear of it. The second change
    // replaces the first, so texts are allowed again, files are not, and a photo still goes. Slow
    // mode counts from Nora's last message, so she has to say something before letter.txt can be
    // refused for it.
    play(R"(
        key f5
        wait 5
        see You can only read here
        key amiga f
        wait 100
        see Not sent: you cannot write in this chat
        key f4
        wait 5
        see Live - F1-F10 chats
        key f5
        wait 5
        key return
        type Hello
        wait
        see You can only read here
        key f1
        wait 5
        see Write a message)" +
         deny + R"(send_messages: true))
        wait 100
        see You can only read here)" +
         deny + R"(send_docs: true))
        wait 100
        see Write a message
        drop letter.txt
        wait
        see Not sent: this chat takes no files
        drop 1.png
        wait
        key return
        wait 5
        see Photo sent

        tell as mira channels.toggleSlowMode(channel: @amigaevening, seconds: 900)
        key f4
        wait 5
        tell say nora amigaevening Good evening
        drop letter.txt
        wait
        see Not sent: slow mode, wait
    )");
    // The one part belongs to 1.png. A refusal that came only after the upload of letter.txt would
    // raise this number.
    EXPECT_EQ(1U, calls_of("upload.saveFilePart").size());
}

// While a slow machine sends, the data centre's clock runs ahead of the script's, and the next draft would count as
// older.
TEST_F(window_with_files, puts_a_draft_from_elsewhere_below_photos_as_it_was)
{
    write_photos(3);
    // The window shows ? for the Chinese, but the caption has to go out as it was written
    // elsewhere, with one photo and with an album.
    play(R"(
        tell draft nora garden 你好 there
        wait 40
        now see ? there
        drop 1.png
        wait
        see ? there
        key return
        wait 5
        see Photo sent
        tell history nora garden 1
        hear 你好 there
        wait 100
        tell draft nora garden 早上 again
        wait 40
        now see ? again
        drop 2.png 3.png
        wait
        click Album
        wait 10
        tell history nora garden 2
        hear 早上 again
    )");
}

// With parts of the file that were answered before. The first one goes alone, and later ones eight at a time.
class window_in_silence : public window_with_files, public testing::WithParamInterface<int> {};

TEST_P(window_in_silence, shows_what_is_typed_and_ends_the_transfer_with_escape)
{
    // Has to make at least 11 parts, the 3 answered and 8 silent ones that the longer case waits
    // for.
    write_file("letter.txt", std::string(2'000'000, 'a'));
    for (int i = 0; i < GetParam(); ++i)
        datacentre.script("upload.saveFilePart", "answer");
    // With 0 the lone first part meets the silence, so one is enough. After 3 answers eight parts
    // are under way together, and each of them has to stay unanswered to hold up the transfer.
    const int silences = GetParam() == 0 ? 1 : 8;
    for (int i = 0; i < silences; ++i)
        datacentre.script("upload.saveFilePart", "silence");
    play_live([&](std::ostream& line) {
        line << "key f1\nwait 2\nkey return\nwait\nfile letter.txt\nkey amiga f\n" << std::flush;
        // All of them have to be asked for, or the next upload would meet the others.
        wait_for("upload.saveFilePart", GetParam() + silences);
        // Three steps left from the end of Hallo put the cursor behind Ha; backspace takes the a,
        // and e makes it Hello. Escape ends the transfer but not this text, and the same file goes
        // through afterwards because no silence is left over.
        line << R"(
            now see ESC cancels
            now move 500 300
            now type Hallo
            now key left
            now key left
            now key left
            now key backspace
            now type e
            now see Hello
            now key escape
            now see Upload cancelled
            file letter.txt
            key amiga f
            wait 5
            see File sent
            see Hello
            tell holds nora garden letter.txt
            close
        )";
    });
}

TEST_F(window_with_files, keeps_what_is_typed_when_escape_ends_an_album)
{
    write_photos(2);
    datacentre.script("messages.sendMultiMedia", "silence");
    play_live([&](std::ostream& line) {
        line << "key f1\nwait 2\nkey return\nwait\ndrop 1.png 2.png\nwait\nkey return\n" << std::flush;
        // Escape has to come after this request has gone out. From then on the album may have
        // arrived, so the window says Not confirmed and not that it was cancelled.
        wait_for("messages.sendMultiMedia", 1);
        line << R"(
            now see Sending the album
            now type Hello
            now see Hello
            now key escape
            now see Not confirmed
            see Hello
            key escape
            wait
            see Write a message
            close
        )";
    });
}

// 0 stops the transfer at its first part, 3 in the midst of those sent together.
INSTANTIATE_TEST_SUITE_P(after, window_in_silence, testing::Values(0, 3));

TEST_F(window_with_files, let_news_be_seen_while_they_are_on_their_way)
{
    write_photos(4);
    // Each step takes so long that the window's next tick comes meanwhile.
    for (int i = 0; i < 4; ++i)
        for (const char* const method : {"upload.saveFilePart", "messages.uploadMedia"})
            datacentre.script(method, "wait 400; answer");
    play_live([this](std::ostream& line) {
        line << "key f1\nwait 20\ndrop 1.png 2.png 3.png 4.png\nwait\nkey return\n"
                "now tell say mira garden Look what has come\n"
             << std::flush;
        // All four photos have been asked for by now, and Mira's text has to be on the screen
        // before Album sent is.
        wait_for("messages.uploadMedia", 4);
        line << "now move Look what has come\nwait 10\nsee Album sent\nclose\n";
    });
}

TEST_F(window_with_files, lets_the_next_message_be_written_while_a_photo_begins)
{
    write_photos(1);
    // The photo hangs at its beginning until help.getConfig is answered. Look has already left the
    // composer as the caption, so Next is a new text, which neither joins the caption nor vanishes
    // when the photo has gone.
    play(R"(
        key return
        type Look
        wait
        tell script help.getConfig wait 2000; answer
        file 1.png
        key amiga p
        wait
        key return
        now see Sending photo...
        now type Next
        now see Next
        wait 5
        see Photo sent
        see Next
        tell history nora garden 1
        hear [1.png] Look
    )");
}

// The key is for the request, and not for the text beside it.
TEST_F(window_with_files, keeps_what_was_typed_when_escape_ends_a_request)
{
    write_file("letter.txt", "Dear all");
    // The silent messages.getHistory keeps Downloading... standing until escape comes. A second
    // escape follows at once, and Hello must outlast both.
    play(R"(
        key return
        tell send mira garden 2 letter.txt
        tell say mira garden Done
        wait 50
        type Hello
        wait
        tell script messages.getHistory silence
        move [File: letter.txt
        right-click [File: letter.txt
        wait 10
        press left Download
        now release left 400 300
        now see Downloading...
        now key escape
        now key escape
        now see Download cancelled
        see Hello
    )");
}

// Also without notifications, for which it would look at nothing else.
TEST_F(window_with_files, go_on_behind_an_icon)
{
    write_photos(2);
    write_file("letter.txt", std::string(3'000'000, 'a'));
    write_file("data/telegram-notify.txt", "mode=off\n");
    // Photos mixed with a text file go as files, without the dialog for a caption. So For **you**
    // isn't sent with them and stays in the composer, stars included.
    play(R"(
        file letter.txt
        key amiga f
        now see Sending letter.txt
        now iconify
        wait 20
        window Sorvane
        click 10 10
        window
        see File sent
        tell holds nora garden letter.txt

        key return
        type For **you**
        file letter.txt letter.txt 1.png
        drop 1.png letter.txt 2.png
        now see Sending files...
        now iconify
        wait 20
        window Sorvane
        click 10 10
        window
        see Album sent: 3 files
        tell holds nora garden 1.png letter.txt 2.png
        see For **you**
    )");
}

TEST_F(window_with_files, fetches_opens_and_plays_them)
{
    // The desktop's own programs, and a player.
    fs::create_directory("bin");
    for (const char* const tool : {"bin/xdg-open", "bin/dbus-send", "bin/player"}) {
        // Each tool logs its own name without the directory and its first argument, and ends with
        // success. The log is named by its whole path, so it is found from whatever directory the
        // tool is started in.
        write_file(tool, "#!/bin/sh\necho \"${0##*/} $1\" >>'" + (drawer.path() / "log").string() + "'\n");
        fs::permissions(tool, fs::perms::owner_all);
    }
    // The drawer's bin comes first, so these tools are found before the system's own of the same
    // name.
    setenv("PATH", ((drawer.path() / "bin").string() + ":/usr/bin:/bin").c_str(), 1);
    write_file("data/telegram-player.txt", (drawer.path() / "bin/player").string() + "\n");
    write_file("letter.txt", std::string(200'000, 'a') + "b");
    // A real executable, so opening it has to bring up the question. After Cancel it leaves no
    // line in the log.
    fs::copy("/bin/true", "game");
    // holiday.jar is announced as video/mp4, and with a player set up that decides: it is played
    // like any video, whatever its name says.
    play(R"(
        tell send mira garden 4 letter.txt
        tell send mira garden 2 game
        tell as mira upload.saveFilePart(file_id: 7, file_part: 0, bytes: x"49443304")
        tell as mira messages.sendMedia(peer: @garden, media: inputMediaUploadedDocument(file: inputFile(id: 7, parts: 1, name: "song.mp3", md5_checksum: ""), mime_type: "audio/mpeg", attributes: [documentAttributeAudio(duration: 5), documentAttributeFilename(file_name: "song.mp3")]), message: "Listen", random_id: 9)
        wait 30
        move [File: letter.txt
        right-click [File: letter.txt
        click Download
        wait 5
        see Saved to downloads/letter.txt
        right-click [File: letter.txt
        click Open
        wait
        see Handed to the Workbench
        right-click [File: letter.txt
        click Show in drawer
        wait
        see Its drawer is open on the Workbench

        right-click Listen
        click Play
        wait 5
        see Handed to the media player
        tell as mira upload.saveFilePart(file_id: 8, file_part: 0, bytes: x"504b0304")
        tell as mira messages.sendMedia(peer: @garden, media: inputMediaUploadedDocument(file: inputFile(id: 8, parts: 1, name: "holiday.jar", md5_checksum: ""), mime_type: "video/mp4", attributes: [documentAttributeVideo(duration: 60, w: 640, h: 480), documentAttributeFilename(file_name: "holiday.jar")]), message: "", random_id: 10)
        wait 30
        now see [Video: holiday.jar 1:00
        right-click 1:00 640x480
        click Play
        wait 5
        see Handed to the media player
        right-click [File: game (
        click Download
        wait 5
        see Saved to downloads/game
        right-click [File: game (
        click Open
        wait
        see This file is a program: opening it runs it.
        answer Cancel
        wait
        see Saved to downloads/game
    )");
    EXPECT_EQ(read_file("letter.txt"), read_file("downloads/letter.txt"));
    // xdg-open gets the whole path, the player a relative one. The single Show in drawer calls
    // dbus-send twice, and the log has only its first argument, --session.
    const std::string downloads = (fs::current_path() / "downloads").string();
    // The file manager is there, and shows the letter.
    EXPECT_EQ("xdg-open " + downloads +
                  "/letter.txt\ndbus-send --session\ndbus-send --session\n"
                  "player downloads/song.mp3\nplayer downloads/holiday.jar\n",
              read_file("log"));
    // Without a player the desktop chooses a program, by the name.
    fs::remove("data/telegram-player.txt");
    // The tools append, so the old lines would stand before the new ones.
    fs::remove("log");
    // Now the name would decide what opens the file, and holiday.jar doesn't have that of a video.
    // So it is only saved and its place told, while mod.axelf is handed over and makes the one
    // line in the log.
    play(R"(
        tell as mira upload.saveFilePart(file_id: 9, file_part: 0, bytes: x"4d2e4b2e")
        tell as mira messages.sendMedia(peer: @garden, media: inputMediaUploadedDocument(file: inputFile(id: 9, parts: 1, name: "mod.axelf", md5_checksum: ""), mime_type: "audio/mod", attributes: [documentAttributeAudio(duration: 5), documentAttributeFilename(file_name: "mod.axelf")]), message: "Listen to this", random_id: 11)
        wait 30
        move 1:00 640x480
        right-click 1:00 640x480
        click Play
        wait 5
        see Saved in downloads/holiday
        right-click mod.axelf 0:05
        click Play
        wait 5
        see Handed to the Workbench
    )");
    EXPECT_EQ("xdg-open " + downloads + "/mod.axelf\n", read_file("log"));
}
