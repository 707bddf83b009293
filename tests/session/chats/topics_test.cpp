// The topics of the forum that is open.
#include <thread>

#include "session_fixture.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_folders.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_open_chat.hpp"
#include "tg_presence.hpp"
#include "tg_topics.hpp"

namespace {

// Works on the forum workshop, which starts with three topics: General and the two named here by
// their ids. The tests change the forum as Mira, fetch the topics or tick, and compare the rows
// and unread counts with what Telegram was told.
class topics : public session_fixture {
protected:
    static constexpr std::uint32_t soldering = 3;
    static constexpr std::uint32_t old_disks = 4;

    std::size_t times_asked(std::string_view method)
    {
        // Taking the calls also empties the log, so each count starts where the last one ended.
        // Tests call world.calls() alone to forget what came before.
        const std::vector<std::string> calls = world.calls();
        return static_cast<std::size_t>(
            std::ranges::count_if(calls, [method](const std::string& call) { return call.starts_with(method); }));
    }
    const tg_gui_chat_row* row_of_topic(std::uint32_t id) const
    {
        // A topic's row is found by its kind, its forum and its id together, since topic ids are
        // only unique within one forum.
        return state->chats.find({tg_row_kind::topic, workshop, id});
    }

    // Numbers the random_id of what is sent, because Telegram takes a repeated one for the same
    // request.
    int written_ = 0;
};

class listening_console final : public tg_chat_engine_ops {
public:
    void on_message(const tg_chat_message_view&) override {}
};

}  // namespace

TEST_F(topics, stay_when_telegram_leaves_them_out)
{
    open();
    go_to(workshop);
    ASSERT_TRUE(tg_gui_session_topic_open(*session, soldering));
    ASSERT_EQ("All chats|Old disks|Soldering|General|", chats());
    EXPECT_EQ(soldering, state->chats.rows()[static_cast<std::size_t>(state->chats.selected)].item_id);
    EXPECT_EQ(0, row_of_topic(soldering)->unread);

    // It gives one of three: General, which has the latest news. The others are open, or have older ones.
    const auto write = [this](const char* to) {
        // The caller's ending decides the topic: with a reply_to the message goes to that topic,
        // without one to General.
        world.command("as mira messages.sendMessage(peer: @workshop, message: \"News\", random_id: " +
                      std::to_string(++written_) + to + ")");
    };
    write(", reply_to: inputReplyToMessage(reply_to_msg_id: 4)");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    EXPECT_EQ(1, row_of_topic(old_disks)->unread);
    write("");
    world.command("withhold topics");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    // General moves up because of its news. The two topics that the short answer leaves out must
    // keep their rows, their order and their counts.
    EXPECT_EQ("All chats|General|Old disks|Soldering|", chats());
    EXPECT_EQ(1, row_of_topic(old_disks)->unread);
    EXPECT_EQ("Soldering", state->header.subtitle.view());

    // Nor does a chat that is muted meanwhile have them painted anew.
    state->unpainted = {};
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_mute_until(*session, otto, tg_muted_for_ever));
    // The marks were emptied just before, so this sees only what the mute did. Otto has no row
    // while topics are listed, and nothing needs painting for him.
    EXPECT_FALSE(state->unpainted.all);
}

// The user sees the open one alone.
TEST_F(topics, are_unread_in_the_forum_s_own_row_while_one_is_open)
{
    open();
    go_to(workshop);
    ASSERT_TRUE(tg_gui_session_topic_open(*session, soldering));
    state->touched = true;
    world.command(
        "as mira messages.sendMessage(peer: @workshop, message: \"News\", random_id: 1, "
        "reply_to: inputReplyToMessage(reply_to_msg_id: 4))");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    // The news went to topic 4, so the open topic stays at 0 and Old disks gets 1. General has 2
    // already, and the forum's own row must show 0 + 1 + 2 = 3 after leaving.
    EXPECT_EQ(0, tg_gui_unread_in(*state, *row_of_topic(soldering)));
    EXPECT_EQ(1, tg_gui_unread_in(*state, *row_of_topic(old_disks)));
    EXPECT_EQ(2, tg_gui_unread_in(*state, *row_of_topic(tg_general_topic)));
    tg_gui_session_topics_leave(*session);
    EXPECT_EQ(3, tg_gui_unread_in(*state, *row_of(workshop)));
}

TEST_F(topics, stay_unread_in_the_forum_where_nobody_saw_the_open_one)
{
    open();
    go_to(workshop);
    ASSERT_TRUE(tg_gui_session_topic_open(*session, soldering));
    state->touched = true;
    // What is already there is read while the user is present. Only then is he set away, so the
    // count taken next can grow by nothing but the new message.
    tg_gui_session_read_step(*session);
    state->notifications.away = true;
    const std::uint32_t before = session->chats.unread.in(workshop);
    world.command(
        "as mira messages.sendMessage(peer: @workshop, message: \"News\", random_id: 1, "
        "reply_to: inputReplyToMessage(reply_to_msg_id: 3))");
    tick();
    EXPECT_EQ(before + 1, session->chats.unread.in(workshop));
    // The list is shown anew, and then a topic is read elsewhere.
    tg_gui_session_reload_chats(*session);
    // The open topic's row says 0 although nobody saw the message. Counting the forum anew from
    // its topics must not take over that 0 and lose the one unread message.
    EXPECT_EQ(0, row_of_topic(soldering)->unread);
    tg_count_forum(*session);
    EXPECT_EQ(before + 1, session->chats.unread.in(workshop));
}

TEST_F(topics, are_all_there_also_behind_the_first_page)
{
    for (int i = 0; i < 90; ++i)
        world.command("as mira channels.createForumTopic(channel: @workshop, title: \"Topic " + std::to_string(i) +
                      "\", random_id: " + std::to_string(i + 1) + ")");
    open();
    // Drops the calls made so far, so that the three below are the pages read on entering the
    // forum.
    world.calls();
    go_to(workshop);
    // Three that were there, and the way back.
    EXPECT_EQ(94, state->chats.count);
    EXPECT_EQ(3U, times_asked("channels.getForumTopics"));
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    EXPECT_EQ(94, state->chats.count);
    // Once all pages are known, a fetch asks for one only. The topics behind it must stay, and the
    // count remains 90 + 3 + 1 = 94.
    EXPECT_EQ(1U, times_asked("channels.getForumTopics"));
    EXPECT_NE(nullptr, row_of_topic(old_disks));

    // One that stands below the first page goes alone.
    constexpr std::uint32_t gone = 20;
    ASSERT_NE(nullptr, row_of_topic(gone));
    // This topic isn't on the page that a fetch reads, so its row can't go just because that page
    // lacks it. It has to be told apart from the others that are not on the page either.
    world.command("delete mira workshop " + std::to_string(gone));
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    EXPECT_EQ(93, state->chats.count);
    EXPECT_EQ(nullptr, row_of_topic(gone));
    EXPECT_NE(nullptr, row_of_topic(tg_general_topic));

    // Also when another one begins meanwhile.
    world.command("delete mira workshop " + std::to_string(gone + 1));
    // One topic goes and one comes, so the total is the same as before. A comparison of totals
    // alone would miss that topic 21 is gone.
    world.command("as mira channels.createForumTopic(channel: @workshop, title: \"Another\", random_id: 91)");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    EXPECT_EQ(93, state->chats.count);
    EXPECT_EQ(nullptr, row_of_topic(gone + 1));
    EXPECT_NE(nullptr, row_of_topic(tg_general_topic));
}

TEST_F(topics, are_given_up_by_their_group)
{
    open();
    go_to(workshop);
    tg_gui_session_topics_leave(*session);
    go_to(mira);
    world.command("as mira channels.toggleForum(channel: @workshop, enabled: false, tabs: false)");
    tick();
    go_to(workshop);
    // The group gave up its topics while another chat was open. Going back must open it as a plain
    // chat with its messages, and not wait for a topic to be chosen.
    EXPECT_TRUE(session->open.is_chosen());
    EXPECT_TRUE(messages().ends_with("|Which tip for the small pads?|Three of ten can still be read.|")) << messages();
}

TEST_F(topics, come_and_go_under_the_users_hands)
{
    // Switches the topics of evening on or off as Mira. The tick lets the session hear of it while
    // the chat is open.
    const auto give_topics = [this](bool enabled) {
        world.command("as mira channels.toggleForum(channel: @amigaevening, tabs: false, enabled: " +
                      std::string(enabled ? "true)" : "false)"));
        tick();
    };
    open();
    go_to(evening);
    const std::string whole = messages();
    state->composer.text = "Half a text";
    // Text, caret and reply are all set to something unusual, so that the checks below would
    // notice if the switch reset one of them.
    state->composer.caret = 4;
    state->reply.id = 2;
    give_topics(true);
    EXPECT_EQ("All chats|General|", chats());
    EXPECT_EQ(whole, messages());
    EXPECT_EQ("Half a text", state->composer.text.view());
    EXPECT_EQ(4, state->composer.caret);
    EXPECT_EQ(2U, state->reply.id);

    // What waits in the general topic gives way to what he types in another one.
    for (const std::string typed : {"Another text", ""}) {
        world.command("as mira channels.createForumTopic(channel: @amigaevening, title: \"Monitors\", random_id: " +
                      std::to_string(++written_) + ")");
        ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
        state->composer.text = "To all";
        ASSERT_TRUE(tg_gui_session_topic_open(*session, session->topics.list.topics().front().id));
        state->composer.text = typed;
        give_topics(false);
        // Only the beginning is compared, because the messages may have grown since topics were
        // created.
        EXPECT_TRUE(messages().starts_with(whole)) << messages();
        EXPECT_NE(nullptr, row_of(garden)) << chats();
        EXPECT_EQ(typed.empty() ? "To all" : typed, state->composer.text.view());
        EXPECT_EQ("To all", state->history.lines.front());
        give_topics(true);
    }
}

// Without them Telegram has one draft for the whole group, and takes what it's told of a topic's for that.
TEST_F(topics, leave_a_text_that_waited_there_to_their_group)
{
    open();
    go_to(workshop);
    world.command("draft nora workshop To all");
    tick();
    // The order matters: the empty round needs the group's draft still to be "To all", and the
    // second round replaces it.
    for (const std::string typed : {"", "One and two"}) {
        ASSERT_TRUE(tg_gui_session_topic_open(*session, old_disks));
        state->composer.text = "One";
        // Going to another topic and back makes "One" the draft of Old disks. It is out of date
        // once the text is changed below, and must not end up as the draft of the group.
        ASSERT_TRUE(tg_gui_session_topic_open(*session, soldering));
        ASSERT_TRUE(tg_gui_session_topic_open(*session, old_disks));
        state->composer.text = typed;
        // He types, and so no tick saves it before he leaves.
        world.command("as mira channels.toggleForum(channel: @workshop, enabled: false, tabs: false)");
        // Receives without a tick, since a tick could save the draft before he leaves. It waits at
        // most 5000 times 1 ms, about five seconds.
        for (int i = 0; i < 5000 && session->open.is_forum; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            tg_gui_session_receive_pending(*session);
        }
        ASSERT_FALSE(session->open.is_forum);
        go_to(mira);
        tick();
        std::string all;
        for (const std::string& chat : world.command("chats nora"))
            all += chat + '\n';
        // The line break belongs to what is searched for, so a draft that merely begins with the
        // right text doesn't pass.
        EXPECT_NE(all.npos, all.find("draft: " + (typed.empty() ? "To all" : typed) + '\n')) << all;
        // The next round opens topics again, so the group must be a forum once more.
        world.command("as mira channels.toggleForum(channel: @workshop, enabled: true, tabs: false)");
        tick();
        go_to(workshop);
    }
}

TEST_F(topics, stay_open_where_many_other_groups_have_some)
{
    open();
    go_to(workshop);
    tg_peer_cache others;
    // Fills the cache with 60 forums numbered 1 to 60. The counter gives both the number of
    // entries and the id of each.
    for (tg_peer_cache_entry& forum : std::span(others.entry_list).first(60)) {
        forum.peer = {tg_peer_kind::channel, ++others.count};
        forum.is_forum = true;
    }
    session->note_forums(others);
    // Workshop isn't among the 60. That says nothing about its topics, so the open forum must stay
    // one.
    EXPECT_FALSE(tg_follow_topics(*session));
    EXPECT_TRUE(session->open.is_forum);
    // Now the cache does name workshop, and its word counts, both when it says no and when it says
    // yes.
    others.entry_list[0].peer = workshop;
    for (const bool has_topics : {false, true}) {
        others.entry_list[0].is_forum = has_topics;
        session->note_forums(others);
        EXPECT_EQ(has_topics, tg_mtproto_channel_is_forum(session->forums, workshop.id));
    }
}

TEST_F(topics, are_counted_where_telegram_does_not_say_what_is_unread)
{
    open();
    go_to(workshop);
    // The group is described with the access hash that the session already has, written as a
    // signed number, since the scripted answers below stand in for Telegram's own.
    const std::string before =
        "channel(id: 3004, access_hash: " + std::to_string(static_cast<std::int64_t>(*session->open.chat.access_hash)) +
        ", forum: true, title: \"Workshop\", photo: chatPhotoEmpty(), date: 100)";
    // Makes an answer with five topics from first on, and all as the total that it claims. No
    // topic says how many messages are unread, so the session has to ask for each.
    const auto page_of = [&before](int first, int all) {
        std::string list;
        for (int id = first; id < first + 5; ++id)
            list += (list.empty() ? "" : ", ") + ("forumTopic(id: " + std::to_string(id)) +
                    ", date: 200, title: \"Topic\", top_message: " + std::to_string(id + 100) +
                    (id == 12 ? ", my: true" : "") +
                    ", from_id: peerUser(user_id: 1003), notify_settings: peerNotifySettings())";
        return "answer messages.forumTopics(count: " + std::to_string(all) + ", topics: [" + list + "], chats: [" +
               before + "])";
    };
    const std::string answer = page_of(11, 5);
    const auto unread = [this] {
        std::string all;
        for (const tg_forum_topic& topic : session->topics.list.topics())
            all += std::to_string(topic.unread) + ' ';
        return all;
    };
    const auto count = [this](int messages) {
        world.script("messages.getReplies", "answer messages.channelMessages(count: " + std::to_string(messages) + ")");
    };
    // Some at a time.
    world.calls();
    for (const int messages : {150000, 1, 7})
        count(messages);
    world.script("channels.getForumTopics", answer);
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    // The scripted replies are used in order: 150000 is cut to 99999, 1 becomes 0 in topic 12, the
    // only one marked my, and 7 stays 7. The last two topics are not asked for yet and show 0.
    EXPECT_EQ("99999 0 7 0 0 ", unread());
    EXPECT_EQ(3U, times_asked("messages.getReplies"));
    for (const int messages : {8, 9})
        count(messages);
    world.script("channels.getForumTopics", answer);
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    // The second fetch asks only for the two topics left over. Those counted before keep their
    // numbers.
    EXPECT_EQ("99999 0 7 8 9 ", unread());
    EXPECT_EQ(2U, times_asked("messages.getReplies"));
    // The forum's own row has them all.
    tg_gui_session_topics_leave(*session);
    // The sum would be 100023, but the row is held to the same limit as a topic.
    EXPECT_EQ(99999, row_of(workshop)->unread);

    // As many where there are several pages.
    for (const int first : {21, 31})
        world.script("channels.getForumTopics", page_of(first, 10));
    // Forgets the topics, so that both pages are read and nothing counts as asked already. There
    // are ten topics now, and still only three questions: the limit is for one fetch, not for one
    // page.
    session->topics = {};
    world.calls();
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_topics(*session));
    EXPECT_EQ(10U, session->topics.list.count);
    EXPECT_EQ(3U, times_asked("messages.getReplies"));
}

TEST_F(topics, are_made_and_changed)
{
    open();
    go_to(workshop);
    std::uint32_t made = 0;
    // One lost answer makes no second topic, and nothing that failed.
    world.script("channels.createForumTopic", "foreign answer; close");
    world.script("channels.editForumTopic", "foreign answer; close");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_topic_create(*session, "Kühlkörper", made));
    EXPECT_EQ(4U, session->topics.list.count);
    ASSERT_NE(nullptr, row_of_topic(made));
    EXPECT_TRUE(chats().starts_with("All chats|Kühlkörper|")) << chats();
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_topic_rename(*session, made, std::string(128, 'x')));
    // All 128 characters of the title must come back, so nothing on the way may cut it.
    EXPECT_EQ(128U, tg_gui_session_topic(*session, made)->title.size());
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_topic_close(*session, made, true));
    EXPECT_TRUE(tg_gui_session_topic(*session, made)->closed);

    // Mira's.
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_topic_close(*session, soldering, true));
    EXPECT_EQ("CHAT_ADMIN_REQUIRED", session->refusal());
    EXPECT_FALSE(tg_gui_session_topic(*session, soldering)->closed);
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_topic_rename(*session, made, ""));
}

TEST_F(topics, and_all_other_lists_serve_a_console_too)
{
    listening_console console;
    session = std::make_unique<tg_session>(console, nullptr);
    session->files = {"data/telegram-api.txt", "telegram-auth.bin", "data/telegram-peers.txt"};
    open();
    const auto list = [this] {
        std::string all;
        for (const tg_numbered_chat& chat : tg_gui_session_numbered_chats(*session))
            all += std::to_string(chat.number) + ' ' + std::string(chat.row.title) + '|';
        return all;
    };
    EXPECT_EQ("1 Garden club|2 Mira Ünsal|3 Otto Brandt|4 Amiga evening|5 Harbour news|6 Workshop|", list());
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_set_archived(*session, garden, true));
    // The numbers stay with their chats: without garden the list begins at 2. The folder below
    // keeps 2 and 3 as well, so a number means the same chat in whichever list it is read.
    EXPECT_EQ("2 Mira Ünsal|3 Otto Brandt|4 Amiga evening|5 Harbour news|6 Workshop|", list());
    world.command(
        "as nora messages.updateDialogFilter(id: 2, filter: dialogFilter(id: 2, contacts: true, title: "
        "textWithEntities(text: \"Friends\")))");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_folders(*session));
    // The 1 is the place among the folders and not the id, which is 2.
    ASSERT_TRUE(tg_gui_session_folder_select(*session, 1));
    EXPECT_EQ("2 Mira Ünsal|3 Otto Brandt|", list());

    tg_gui_session_go_to(*session, workshop);
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_read_topics(*session));
    EXPECT_EQ(3U, session->topics.list.count);
    std::uint32_t made = 0;
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_topic_create(*session, "Übung", made));
    EXPECT_EQ("Übung", tg_gui_session_topic(*session, made)->title.view());
    tg_gui_session_go_to(*session, mira);
    // Mira's chat has no topics, so those of workshop must not stay behind.
    EXPECT_EQ(0U, session->topics.list.count);
}
