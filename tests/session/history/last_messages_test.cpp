/*
 * Checks the last message of each chat as the list shows it, and data/telegram-last.txt, which
 * brings it through a restart. Most tests go through a whole session: something is said in the
 * simulated world, a tick or an opened chat brings it in, and the row's preview is compared. The
 * last two use a tg_last_messages alone, for its rules on newer, deleted and unreadable entries.
 * Saving takes the list of known chats as an argument, and a chat that is not in it leaves the
 * file.
 */
#include "session_fixture.hpp"
#include "tg_account_files.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_reader.hpp"
#include "tg_gui_commands.hpp"
#include "tg_known_chats.hpp"
#include "tg_list_news.hpp"
#include "tg_open_chat.hpp"
#include "tg_send.hpp"
#include "tg_session_dialog.hpp"
#include "tg_sticker_list.hpp"

namespace {

// The date rises with the id, so a higher id is also the later message. Without a third argument
// all of them belong to the same user chat.
tg_last_message written(std::uint32_t id, const char* text, const tg_peer& chat = {tg_peer_kind::user, 1})
{
    return {.chat = chat, .id = id, .date = 1000 + id, .text = tg_utf8_text<120>(text)};
}

class last_messages : public session_fixture {
protected:
    // A missing row gives "no row", so that it cannot pass for a chat whose preview is empty.
    std::string preview(const tg_peer& chat) const
    {
        const tg_gui_chat_row* const row = row_of(chat);
        return row != nullptr ? std::string(row->preview) : "no row";
    }
};

}  // namespace

TEST_F(last_messages, show_what_was_seen_last_also_after_a_restart)
{
    open();
    tg_gui_session_open_chat(*session, garden);
    tg_gui_session_reload_chats(*session);
    EXPECT_EQ("Mira \xDCnsal: Mind the hedgehog behind the shed!", preview(garden));
    tg_gui_session_open_chat(*session, saved_messages);
    tg_gui_session_reload_chats(*session);
    EXPECT_EQ("You: Shopping list: bread, solder, cat food", preview(saved_messages));

    // Saved by hand, as the session is not closed before the restart. The new one is not opened
    // either: it gets its own id from here and fills its rows from what is on the disk, without
    // asking Telegram.
    session->last_messages.save(session->known);
    start();
    session->own_id = nora.id;
    tg_gui_session_project_cached(*session);
    EXPECT_EQ("Mira \xDCnsal: Mind the hedgehog behind the shed!", preview(garden));
    EXPECT_EQ("You: Shopping list: bread, solder, cat food", preview(saved_messages));

    // Without previews nothing stays on the disk. When the user wants them again, they are there.
    tg_gui_session_set_previews(*session, false);
    EXPECT_EQ("", preview(garden));
    EXPECT_FALSE(std::filesystem::exists("data/telegram-last.txt"));
    tg_gui_session_set_previews(*session, true);
    EXPECT_EQ("Mira \xDCnsal: Mind the hedgehog behind the shed!", preview(garden));
    session->last_messages.save(session->known);
    EXPECT_TRUE(std::filesystem::exists("data/telegram-last.txt"));
}

// Such as a console's, which shows none.
TEST_F(last_messages, are_on_the_disk_only_where_no_program_was_told_otherwise)
{
    open();
    write_file("data/telegram-previews.txt", "off\n");
    tg_gui_session_close(*session);
    EXPECT_FALSE(std::filesystem::exists("data/telegram-last.txt"));
}

TEST_F(last_messages, leave_the_disk_with_their_chat)
{
    // Reads the file anew with each call, so that every check sees what is on the disk at that
    // moment.
    const auto saved = [] { return read_file("data/telegram-last.txt"); };
    open();
    tg_gui_session_close(*session);
    EXPECT_NE(std::string::npos, saved().find("joysticks"));
    open();
    // The program may be killed now.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_leave_chat(*session, otto, false));
    // Leaving has to write the file itself. If it waited for the close, a program that is killed
    // before would leave otto's words on the disk. The other chats keep theirs.
    EXPECT_EQ(std::string::npos, saved().find("joysticks"));
    EXPECT_NE(std::string::npos, saved().find("hedgehog"));
    world.command("say mira nora Ahoy");
    tick();
    {
        // Another program in the drawer lets a chat go.
        tg_known_chats_change change(*session);
        // The chat goes from the shared list of known chats, not through this session's own
        // leaving. Its text is therefore still in memory, and the save at the close has to leave
        // it out, while the new "Ahoy" goes in.
        tg_leave_out(change.cache, [](const tg_peer_cache_entry& each) { return each.peer == garden; });
        EXPECT_TRUE(change.save());
    }
    tg_gui_session_close(*session);
    EXPECT_EQ(std::string::npos, saved().find("hedgehog"));
    EXPECT_NE(std::string::npos, saved().find("Ahoy"));
}

TEST_F(last_messages, are_also_those_that_were_sent_from_elsewhere)
{
    open();
    go_to(mira);
    world.command("say otto nora Are you there?");
    tick();
    // Otto's chat starts with one unread message, so the 0 below shows that sending an answer
    // clears the count.
    EXPECT_EQ(1, row_of(otto)->unread);
    // Mira's chat is the open one, so none of these three gets its preview from the rows on the
    // screen.
    for (const tg_peer& chat : {otto, garden, evening}) {
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_send_to(*session, chat, "From a script"));
        tick();
        EXPECT_EQ("You: From a script", preview(chat));
        EXPECT_EQ(0, row_of(chat)->unread);
    }
}

// Its answer has no text to show, and nobody reads the messages there any more.
TEST_F(last_messages, are_also_those_behind_which_the_user_left_at_once)
{
    open();
    go_to(mira);
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_media_list(*session, tg_media_kind::stickers));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_media_send(*session, 0));
    // The chat changes before the tick. What the tick brings about the sticker then belongs to a
    // chat that is no longer open, and has to reach its preview all the same.
    go_to(otto);
    tick();
    EXPECT_TRUE(preview(mira).starts_with("You: [Sticker")) << preview(mira);
}

TEST_F(last_messages, name_also_who_writes_as_a_channel_or_as_the_group)
{
    open();
    // Ends at the date, so that each use adds its own date, id and sender. The text itself begins
    // with a name and a colon: a sender taken from the text instead of from from_id would show up
    // as Otto Brandt.
    const std::string message =
        "message(peer_id: peerChannel(channel_id: 3001), message: \"Otto Brandt: Sold.\", date: ";
    const std::string as_channel = ", from_id: peerChannel(channel_id: 999)";
    const std::string chats =
        ", chats: [channel(id: 999, access_hash: 5, title: \"Rumours\", broadcast: true, photo: chatPhotoEmpty()), "
        "channel(id: 3001, access_hash: 5, title: \"Amiga evening\", megagroup: true, photo: chatPhotoEmpty())]";
    world.script("messages.getHistory", "answer messages.channelMessages(count: 2, messages: [" + message +
                                            "1900000001, id: 901" + as_channel + "), " + message +
                                            "1900000000, id: 900)]" + chats + ")");
    go_to(evening);
    tg_gui_session_reload_chats(*session);
    ASSERT_EQ("Otto Brandt: Sold.|Otto Brandt: Sold.|", messages());
    // The answer has the newest message first, the rows have the oldest first. Row 0 is therefore
    // id 900, which has no from_id and is named after the group; row 1 is id 901, written as
    // channel 999.
    EXPECT_EQ("Amiga evening", state->messages.rows()[0].sender);
    EXPECT_EQ("Rumours", state->messages.rows()[1].sender);

    go_to(mira);
    // Pushes one message into the evening chat while another one is open, and returns the preview
    // and the text of the news, joined by a bar. The ids have to rise from call to call, as an
    // older message would not replace the preview.
    const auto comes = [&](const std::string& id, const std::string& from) {
        world.push("updates(updates: [updateNewChannelMessage(message: " + message + "1900000002, id: " + id + from +
                   "), pts: 0, pts_count: 0)]" + chats + ")");
        tick(2);
        tg_gui_reply_text news;
        tg_gui_rexx_news_text(*state, news);
        return preview(evening) + "|" + std::string(news);
    };
    EXPECT_EQ("Rumours: Otto Brandt: Sold.|Amiga evening\tRumours: Otto Brandt: Sold.", comes("902", as_channel));
    EXPECT_EQ("Amiga evening: Otto Brandt: Sold.|Amiga evening\tAmiga evening: Otto Brandt: Sold.", comes("903", ""));

    // What happened is told of a friend or a channel by name, too.
    world.command("as mira messages.updatePinnedMessage(peer: @nora, id: 3003)");
    world.command("as jonas messages.updatePinnedMessage(peer: @harbournews, id: 1)");
    tick(2);
    EXPECT_EQ("Mira \xDCnsal pinned a message", preview(mira));
    EXPECT_EQ("Harbour news pinned a message", preview(harbour));
}

TEST_F(last_messages, name_also_who_has_deleted_his_account)
{
    world.command("say otto amigaevening I water them.");
    // Jonas writes a text that looks as if it came from Otto, who is in the group, too. After the
    // account is deleted, the name shown must still be that of the real sender.
    world.command("say jonas amigaevening Otto Brandt: Sold.");
    world.command("as jonas account.deleteAccount(reason: \"\")");
    open();
    EXPECT_EQ("Deleted account: Otto Brandt: Sold.", preview(evening));
    go_to(evening);
    EXPECT_EQ("Deleted account", state->messages.rows().back().sender) << messages();
}

TEST_F(last_messages, are_gone_with_the_account)
{
    open();
    tg_gui_session_open_chat(*session, garden);
    // The files go while the session is still open and has the messages in memory. Neither the
    // close nor a save after it may bring the file back, and the memory has to be empty as well.
    tg_mtproto_logout_remove_files("telegram-auth.bin", "data/telegram-peers.txt");
    tg_gui_session_close(*session);
    session->last_messages.save(session->known);
    EXPECT_FALSE(std::filesystem::exists("data/telegram-last.txt"));
    EXPECT_EQ(nullptr, session->last_messages.find(garden));
}

TEST_F(last_messages, follow_the_newest_one_of_each_chat)
{
    tg_last_messages last;
    const tg_peer chat = written(1, "").chat;
    const auto text_in = [&last](const tg_peer& where) {
        const tg_last_message* const known = last.find(where);
        return known != nullptr ? known->text.view() : std::string_view("none");
    };
    // The tab becomes a space. In the file tabs stand between the fields, so one within a text
    // would split it. The fourth message comes after the fifth and is older, so it changes
    // nothing.
    last.take(written(5, "fifth\tone"));
    last.take(written(4, "fourth"));
    EXPECT_EQ("fifth one", text_in(chat));
    // Asking also resets the answer. The same message taken again is no change, so there is no
    // reason to write the file.
    EXPECT_TRUE(last.take_changes());
    last.take(written(5, "fifth\tone"));
    EXPECT_FALSE(last.take_changes());
    // The fifth was deleted.
    last.take_top(written(3, "third"));
    EXPECT_EQ("third", text_in(chat));

    // Only channels count for themselves.
    const tg_peer channel{tg_peer_kind::channel, 9};
    last.take(written(3, "in a channel", channel));
    // A channel id of 0 stands for the chats that are not channels, which share one row of message
    // ids. Message 3 of the user chat goes and message 3 of channel 9 stays, until it is dropped
    // with the channel's own id.
    last.drop({0, 3});
    EXPECT_EQ("none", text_in(chat));
    EXPECT_EQ("in a channel", text_in(channel));
    last.drop({9, 3});
    EXPECT_EQ("none", text_in(channel));

    // All chats have one. The file has those of known chats, which are 128 at most.
    tg_peer_cache known;
    // Counts down from 129, so user 1 comes last and finds the list of known chats full. In memory
    // it has its message; after the save and a fresh start from the file it is gone, while 2 and
    // 129 are there.
    for (std::uint32_t id = 129; id > 0; --id) {
        last.take(written(id, "x", {tg_peer_kind::user, id}));
        (void)tg_peer_cache_add(known, {tg_peer_kind::user, id});
    }
    EXPECT_EQ("x", text_in({tg_peer_kind::user, 1}));
    last.save(known);
    last = {};
    EXPECT_EQ("none", text_in({tg_peer_kind::user, 1}));
    EXPECT_EQ("x", text_in({tg_peer_kind::user, 2}));
    EXPECT_EQ("x", text_in({tg_peer_kind::user, 129}));
}

TEST_F(last_messages, are_read_as_far_as_they_make_sense)
{
    // The fields are the kind of chat, the two hexadecimal halves of its id, message id, date,
    // own, service, then sender and text behind tabs. Kind 3, message id 0 and an empty text each
    // spoil their own line only, and so does the torn end. A date of 0 is accepted.
    write_file("data/telegram-last.txt",
               "0 00000000 00000001 7 1000 0 0\t\thello\n"
               "3 00000000 00000002 7 1000 0 0\t\tof no kind\n"
               "0 00000000 00000003 0 1000 0 0\t\twithout an id\n"
               "0 00000000 00000004 7 1000 0 0\t\t\n"
               "2 1 5 8 0 1 1\tAnn\tjoined\r\n"
               "half a li");
    tg_last_messages last;
    EXPECT_EQ("hello", last.find({tg_peer_kind::user, 1})->text.view());
    for (const std::uint64_t id : {2U, 3U, 4U})
        EXPECT_EQ(nullptr, last.find({tg_peer_kind::user, id}));
    // The halves 1 and 5 make 0x100000005, so an id that needs more than 32 bits comes back whole.
    const tg_last_message* const joined = last.find({tg_peer_kind::channel, 0x100000005});
    ASSERT_NE(nullptr, joined);
    EXPECT_TRUE(joined->own && joined->service && joined->sender_name == "Ann" && joined->id == 8);
}
