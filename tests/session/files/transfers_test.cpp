/*
 * Tests uploads, downloads and albums, which the session carries out in steps. A test starts a
 * transfer in the open chat, calls the step function until it no longer says more, and then takes
 * the end with its result and text. Other checks look at what this leaves behind: the newest
 * message in the service, the file in downloads and the list of saved files that outlasts a
 * restart. Some tests disturb a transfer by refusals, cancelling or a lost link.
 */
#include "tg_transfers.hpp"

#include "session_fixture.hpp"
#include "tg_album.hpp"

namespace fs = std::filesystem;

namespace {

class transfers : public session_fixture {
protected:
    tg_ended_transfer run_to_end()
    {
        // Taking the end belongs to each transfer, as it gives the result; for a complete download
        // its text is the path of the saved file.
        while (tg_gui_session_transfer_step(*session) == tg_transfer_step::more)
            ;
        return tg_gui_session_transfer_end(*session);
    }
    std::string newest(const std::string& where) { return world.command("history " + where + " 1").front(); }
    // Of the newest message there, as Nora knows it.
    std::uint32_t newest_id(const std::string& where)
    {
        // The line starts with the id, and stoul stops at the first character that isn't a digit.
        return static_cast<std::uint32_t>(std::stoul(newest("nora " + where)));
    }
    std::string saved(std::uint32_t id)
    {
        const std::span rows = state->messages.rows();
        const auto row = std::ranges::find(rows, id, &tg_gui_message_row::id);
        // A message that isn't among the open chat's rows is looked up with document 0.
        const std::uint64_t document = row != rows.end() ? row->extras.document_id : 0;
        return std::string(tg_gui_session_saved_path(*session, id, document));
    }
    std::string download(std::uint32_t id)
    {
        // EXPECT and not ASSERT, since googletest allows ASSERT only in functions that return
        // nothing.
        EXPECT_EQ(tg_download_begun::started, tg_gui_session_transfer_start_download(*session, id));
        return std::string(run_to_end().text);
    }
};

}  // namespace

TEST_F(transfers, send_a_file_and_find_again_where_one_was_saved)
{
    write_file("letter.txt", std::string(200'000, 'a'));
    open();
    state->options.markdown = true;
    // No chat is open yet, so there is nowhere to send it. Later, with one upload under way, a
    // second is refused in the same way.
    EXPECT_EQ(tg_upload_begun::not_possible, tg_gui_session_transfer_start_upload(*session, "letter.txt", ""));
    go_to(mira);
    ASSERT_EQ(tg_upload_begun::started, tg_gui_session_transfer_start_upload(*session, "letter.txt", "Für **dich**"));
    EXPECT_EQ(tg_transfer_way::upload, tg_gui_session_transfer_way(*session));
    EXPECT_TRUE(session->transfers.uploads.context.connected);
    EXPECT_EQ(tg_upload_begun::not_possible, tg_gui_session_transfer_start_upload(*session, "letter.txt", ""));
    EXPECT_EQ(tg_download_begun::not_found, tg_gui_session_transfer_start_download(*session, newest_id("mira")));
    EXPECT_EQ(tg_upload_result::sent, run_to_end().upload);
    EXPECT_TRUE(newest("mira nora").ends_with("Nora: [letter.txt] Für dich")) << newest("mira nora");
    // The stars are gone and the offsets count characters of "Für dich": F, ü, r and the space
    // make 4, and so does "dich". Counted in UTF-8 bytes the offset would be 5.
    const std::vector<std::string> calls = world.command("calls");
    EXPECT_TRUE(std::ranges::any_of(calls, [](const std::string& call) {
        return call.find("entities: [messageEntityBold(offset: 4, length: 4)]") != std::string::npos;
    }));

    // One that lies here, and one that lies elsewhere.
    for (const std::string dc : {"2", "4"}) {
        world.command("send mira nora " + dc + " " + fs::absolute("letter.txt").string());
        tick();
        const std::uint32_t id = newest_id("mira");
        EXPECT_EQ("", saved(id));
        ASSERT_EQ(tg_download_begun::started, tg_gui_session_transfer_start_download(*session, id));
        const tg_ended_transfer end = run_to_end();
        ASSERT_EQ(tg_download_result::complete, end.download) << end.text.view();
        EXPECT_EQ(read_file("letter.txt"), read_file(end.text.c_str()));
        EXPECT_EQ(end.text.view(), saved(id));

        // Only there, also after the next start, and as long as the file is.
        go_to(otto);
        EXPECT_EQ("", saved(id));
        start();
        open();
        go_to(mira);
        EXPECT_EQ(end.text.view(), saved(id));
        // The path is dropped once its file is gone, and with no other entry left the list itself
        // is removed.
        fs::remove(end.text.c_str());
        EXPECT_EQ("", saved(id));
        EXPECT_FALSE(fs::exists("data/telegram-saved.txt"));
    }
}

// Each name is free again when its file has been moved away.
TEST_F(transfers, find_nobody_elses_file_under_an_old_name)
{
    write_file("letter.txt", "Dear Nora");
    open();
    go_to(mira);
    world.command("send mira nora 2 " + fs::absolute("letter.txt").string());
    world.command("send mira nora 2 " + fs::absolute("letter.txt").string());
    tick();
    // Both messages carry the same file name and have neighbouring ids, so second - 1 is the
    // earlier one.
    const std::uint32_t second = newest_id("mira");
    const std::string path = download(second - 1);
    fs::rename(path, "kept.txt");
    // The freed name is used again. The earlier message must lose the path now, although a file is
    // there, because it belongs to the later one.
    EXPECT_EQ(path, download(second));
    EXPECT_EQ("", saved(second - 1));
    EXPECT_EQ(path, saved(second));
    // The sender has put another document there.
    EXPECT_EQ("", tg_gui_session_saved_path(*session, second, 7).view());
}

TEST_F(transfers, find_the_newest_file_of_a_topic)
{
    open();
    go_to(workshop);
    constexpr std::uint32_t topics[] = {tg_general_topic, 3, 4};
    for (const std::uint32_t topic : topics) {
        const std::string name = std::to_string(topic) + ".txt";
        write_file(name, name);
        ASSERT_TRUE(tg_gui_session_topic_open(*session, topic));
        ASSERT_EQ(tg_upload_begun::started, tg_gui_session_transfer_start_upload(*session, name.c_str(), ""));
        ASSERT_EQ(tg_upload_result::sent, run_to_end().upload);
    }
    // All three files are there by now and 4.txt was sent last, so each topic shows whether only
    // its own messages are searched.
    for (const std::uint32_t topic : topics) {
        ASSERT_TRUE(tg_gui_session_topic_open(*session, topic));
        ASSERT_EQ(tg_download_begun::started, tg_gui_session_transfer_start_newest(*session));
        EXPECT_EQ("downloads/" + std::to_string(topic) + ".txt", run_to_end().text.view());
    }
}

// Only the session's own connection can tell that the login is over.
TEST_F(transfers, go_on_when_the_address_for_files_does_not_take_the_login)
{
    write_file("letter.txt", std::string(400'000, 'a'));
    for (const std::string steps : {"error 401 AUTH_KEY_UNREGISTERED", "transport -404; close", "transport -429; close",
                                    "transport -444", "gone"}) {
        world.command("media " + steps);
        start();
        open();
        go_to(mira);
        ASSERT_EQ(tg_upload_begun::started, tg_gui_session_transfer_start_upload(*session, "letter.txt", ""));
        EXPECT_EQ(tg_upload_result::sent, run_to_end().upload) << steps;
        const std::uint32_t id = newest_id("mira");
        ASSERT_EQ(tg_download_begun::started, tg_gui_session_transfer_start_download(*session, id));
        const tg_ended_transfer end = run_to_end();
        EXPECT_EQ(tg_download_result::complete, end.download) << steps << ": " << end.text.view();
        EXPECT_EQ("", tg_gui_session_closed_reason()) << steps;
        // The files went over the session's own connection, as the address for files refused; the
        // login stays open all the same.
        EXPECT_FALSE(session->transfers.downloads.context.connected) << steps;
    }
}

// The window's 8-bit charset has no room for them.
TEST_F(transfers, have_captions_in_whatever_letters_a_console_writes)
{
    write_file("letter.txt", "Dear Mira");
    // The new session is made before the assignment destroys the old one, and its files are named
    // before open().
    session = std::make_unique<tg_session>(*driver, nullptr);
    session->files = {"data/telegram-api.txt", "telegram-auth.bin", "data/telegram-peers.txt"};
    open();
    tg_gui_session_go_to(*session, mira);
    ASSERT_EQ(tg_upload_begun::started, tg_gui_session_transfer_start_upload(*session, "letter.txt", "Привет, Ü"));
    EXPECT_EQ(tg_upload_result::sent, run_to_end().upload);
    EXPECT_TRUE(newest("mira nora").ends_with("] Привет, Ü")) << newest("mira nora");
}

TEST_F(transfers, remember_the_last_48_files_that_were_saved)
{
    // Three lines that don't count: message 0, an unknown letter and an empty name. 3eb is 1003 in
    // hexadecimal, Mira's id.
    std::string lines = "U 0 3eb 0 no message\nX 0 3eb 1 nobody\nG 0 3eb 1 \n";
    // Ids 90001 to 90048 fill the list of 48. One more saved file pushes out the oldest, 90001,
    // and 90002 stays.
    for (int id = 1; id <= 48; ++id)
        lines += "U 0 3eb " + std::to_string(90000 + id) + " letter.txt\n";
    write_file("data/telegram-saved.txt", lines);
    // The 48 entries all name this file, and one whose file is missing wouldn't be found.
    write_file("letter.txt", "Dear Nora");
    open();
    go_to(mira);
    EXPECT_EQ("letter.txt", saved(90001));
    EXPECT_EQ("", saved(1));
    world.command("send mira nora 2 " + fs::absolute("letter.txt").string());
    ASSERT_EQ(tg_download_begun::started, tg_gui_session_transfer_start_download(*session, newest_id("mira")));
    EXPECT_EQ("downloads/letter.txt", run_to_end().text.view());
    EXPECT_EQ("", saved(90001));
    EXPECT_EQ("letter.txt", saved(90002));
}

TEST_F(transfers, end_when_they_are_cancelled)
{
    write_file("letter.txt", std::string(200'000, 'a'));
    open();
    go_to(mira);
    const std::string before = newest("mira nora");
    ASSERT_EQ(tg_upload_begun::started, tg_gui_session_transfer_start_upload(*session, "letter.txt", ""));
    EXPECT_EQ(tg_transfer_step::more, tg_gui_session_transfer_step(*session));
    // Cancelling only asks for the end: the session is still busy afterwards, and the result comes
    // with the further steps. No message may have been sent by then.
    tg_gui_session_transfer_cancel(*session);
    EXPECT_TRUE(tg_gui_session_transfer_busy(*session));
    EXPECT_EQ(tg_upload_result::cancelled, run_to_end().upload);
    EXPECT_EQ(before, newest("mira nora"));

    world.command("send_long mira nora 2 900000 boats.iff");
    ASSERT_EQ(tg_download_begun::started, tg_gui_session_transfer_start_download(*session, newest_id("mira")));
    EXPECT_EQ(tg_transfer_step::more, tg_gui_session_transfer_step(*session));
    tg_gui_session_transfer_cancel(*session);
    EXPECT_EQ(tg_download_result::cancelled, run_to_end().download);
    EXPECT_TRUE(fs::is_empty("downloads"));
    EXPECT_FALSE(tg_gui_session_transfer_busy(*session));
}

// Each try to connect would hold the window.
TEST_F(transfers, ask_nobody_while_the_session_has_no_link)
{
    write_file("letter.txt", std::string(200'000, 'a'));
    open();
    go_to(mira);
    for (const tg_upload_result wanted : {tg_upload_result::sent, tg_upload_result::cancelled}) {
        ASSERT_EQ(tg_upload_begun::started, tg_gui_session_transfer_start_upload(*session, "letter.txt", ""));
        tg_mtproto_auth_context& channel = session->transfers.uploads.context;
        tg_mtproto_close_auth_context(channel);
        // With the link counted as lost the steps only wait and say more, and the channel stays
        // closed. The first round goes on after a tick, the second ends by cancelling.
        session->count_link(false);
        for (int i = 0; i < 5; ++i)
            EXPECT_EQ(tg_transfer_step::more, tg_gui_session_transfer_step(*session));
        EXPECT_FALSE(channel.connected);
        if (wanted == tg_upload_result::sent)
            tick();
        else
            tg_gui_session_transfer_cancel(*session);
        EXPECT_EQ(wanted, run_to_end().upload);
    }
}

TEST_F(transfers, send_an_album_to_where_it_was_begun)
{
    write_file("one.txt", "1");
    write_file("two.txt", "2");
    open();
    go_to(mira);
    // A failed ASSERT in here leaves only the lambda; the test itself goes on.
    const auto add = [this](const char* path) {
        ASSERT_EQ(tg_upload_begun::started, tg_gui_session_transfer_start_batch_doc(*session, path));
        ASSERT_EQ(tg_upload_result::sent, run_to_end().upload);
    };
    EXPECT_EQ(tg_upload_begun::not_possible, tg_gui_session_transfer_start_batch_doc(*session, "one.txt"));
    EXPECT_EQ(tg_upload_begun::not_possible, tg_gui_session_batch_send_album(*session, ""));
    ASSERT_TRUE(tg_gui_session_batch_begin(*session));
    EXPECT_EQ(tg_upload_begun::not_possible, tg_gui_session_batch_send_album(*session, ""));
    add("one.txt");
    // The album was begun with Mira, so both files go to her although another chat is open from
    // here on.
    go_to(otto);
    add("two.txt");
    EXPECT_EQ(2U, tg_gui_session_batch_photos(*session));
    const auto send = [this](const char* caption) {
        EXPECT_EQ(tg_upload_begun::started, tg_gui_session_batch_send_album(*session, caption));
        return run_to_end().upload;
    };
    EXPECT_EQ(tg_upload_result::sent, send("Both"));
    // The newest message comes first in the history, so the second file is at 0. The caption goes
    // with the first file only.
    const std::vector<std::string> album = world.command("history mira nora 2");
    EXPECT_TRUE(album[0].ends_with("Nora: [two.txt] ")) << album[0];
    EXPECT_TRUE(album[1].ends_with("Nora: [one.txt] Both")) << album[1];

    // It's there, and the answer isn't.
    add("one.txt");
    // The service takes the album but its answer is lost. The session must find out that it was
    // sent and not send it again: the second newest message is still two.txt from the first album.
    world.script("messages.sendMultiMedia", "foreign answer; close");
    EXPECT_EQ(tg_upload_result::sent, send("Once"));
    EXPECT_TRUE(newest("mira nora").ends_with("[one.txt] Once"));
    EXPECT_TRUE(world.command("history mira nora 2").back().ends_with("[two.txt] "));
    EXPECT_EQ(0U, tg_gui_session_batch_photos(*session));
    tg_gui_session_batch_end(*session);
}

// The service may end a login that asks over two connections where it serves more than files.
TEST_F(transfers, share_the_sessions_connection_where_there_is_no_other)
{
    write_file("letter.txt", std::string(200'000, 'a'));
    open();
    go_to(mira);
    // Without this answer the session learns no address for files, so the upload has to go over
    // its own connection. Ahoy is said while the upload is under way and mustn't be lost.
    world.script("help.getConfig", "error 500 NO_LUCK");
    ASSERT_EQ(tg_upload_begun::started, tg_gui_session_transfer_start_upload(*session, "letter.txt", ""));
    world.command("say mira nora Ahoy");
    EXPECT_EQ(tg_upload_result::sent, run_to_end().upload);
    tick();
    EXPECT_NE(std::string::npos, messages().find("|Ahoy|")) << messages();
}
