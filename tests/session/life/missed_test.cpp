// News that come in another way than by a push: from chats that the list doesn't know, and after an absence.
#include <functional>
#include <thread>

#include "session_fixture.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_reader.hpp"
#include "tg_found_chat.hpp"
#include "tg_gui_notify.hpp"
#include "tg_message_changes.hpp"
#include "tg_peer_cache_file.hpp"
#include "tg_presence.hpp"
#include "tg_search.hpp"
#include "tg_send.hpp"

namespace {

// Each test starts with a session that is open on Mira's chat and has had one tick. From there the
// tests steer a world by text commands, move a clock of their own, and look at what the session
// makes of it in the chat list, the messages and the notifications.
class missed : public session_fixture {
protected:
    // What a test body does to the world comes after the program was opened. A test about an
    // absence therefore calls start() again, changes the world, and then calls open().
    missed()
    {
        open();
        go_to(mira);
        tick();
    }
    // The condition is looked at before each round, so one that holds already costs no time. It is
    // called at most 101 times, up to 100 in the loop and once more in the check, and so must not
    // change what it looks at. A failure prints the list and lets the test go on.
    void tick_until(const std::function<bool()>& holds)
    {
        // A round is one second of the test clock and one tick, so whatever is waited for has 100
        // seconds of that clock to come true.
        for (int tries = 0; tries < 100 && !holds(); ++tries) {
            clock.pass(std::chrono::seconds(1));
            tick();
        }
        EXPECT_TRUE(holds()) << chats();
    }
    // Nora does it, on another device. They are the first of a crowd.
    void write_to_guests(std::uint64_t count)
    {
        // A request names a user by id and access hash. The hash is worked out from the id, so
        // nothing has to be looked up first. The product is unsigned and may wrap around.
        constexpr std::uint64_t hash_factor = 0x9E3779B97F4A7C15;
        // With a count of 3 the ids are 1006, 1007 and 1008. The id also serves as random_id, so a
        // second call in the same test would send the same random ids again.
        constexpr std::uint64_t first = 1006;
        for (std::uint64_t id = first; id < first + count; ++id) {
            // Telegram's access hashes are signed 64-bit numbers, so a product in the upper half
            // is written as a negative one.
            const std::string hash = std::to_string(static_cast<std::int64_t>(id * hash_factor));
            world.command("as nora messages.sendMessage(peer: inputPeerUser(user_id: " + std::to_string(id) +
                          ", access_hash: " + hash + "), message: \"Hello\", random_id: " + std::to_string(id) + ")");
        }
    }
    // The thirtieth full poll catches up.
    void catch_up() { tick(30); }
    // Her list of so many chats doesn't have him, and others stand above him by the time the line works again.
    void miss_jonas(int chats, std::uint64_t above)
    {
        // The order matters. The crowd is read and caught up with while the link still works, so
        // that Jonas and those above him are the ones that are missed.
        world.command("crowd nora " + std::to_string(chats));
        // A failed ASSERT leaves just this helper. The test that called it goes on.
        ASSERT_EQ(tg_outcome::answered, tg_gui_session_reload_chat_list(*session));
        catch_up();
        world.command("link lost");
        // This tick runs into the lost link before anybody writes.
        tick();
        // He writes before the others are written to, so that their messages are newer than his.
        // With 12 above, at least twelve chats come before him.
        world.command("say jonas nora Hello, I am Jonas");
        write_to_guests(above);
        world.command("link works");
    }
};

}  // namespace

// Jonas has no row at first, which is what the wait relies on. His message has to bring the row,
// its place at the top, the number, the preview and the notification.
TEST_F(missed, a_new_chat_joins_the_list_with_its_message)
{
    state->notifications.mode = tg_notify_mode::title;
    world.command("say jonas nora Hello, I am Jonas");
    tick_until([this] { return row_of(jonas) != nullptr; });
    EXPECT_EQ(jonas, state->chats.rows().front().peer);
    EXPECT_EQ(1, row_of(jonas)->unread);
    EXPECT_EQ("Hello, I am Jonas", row_of(jonas)->preview.view());
    EXPECT_EQ(1U, tg_gui_notify_count_for(*state, jonas));
    EXPECT_EQ("Jonas", state->notifications.last_title.view());
}

TEST_F(missed, a_new_chat_takes_the_place_of_nobody_who_has_news)
{
    state->notifications.mode = tg_notify_mode::title;
    world.command("crowd nora 200");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_reload_chat_list(*session));
    // Otto is moved to the end of the known chats, where a newcomer would be likeliest to push him
    // out.
    const auto lowest = session->known.entries().back().peer;
    ASSERT_TRUE(tg_gui_session_reorder_chat(*session, otto, lowest));
    // Otto has his news before Jonas needs a place. Both must then have a row and one
    // notification.
    world.command("say otto nora Ahoy");
    world.command("say jonas nora Hello, I am Jonas");
    tick_until([this] { return row_of(jonas) != nullptr; });
    EXPECT_NE(nullptr, row_of(otto)) << chats();
    EXPECT_EQ(1U, tg_gui_notify_count_for(*state, otto));
    EXPECT_EQ(1U, tg_gui_notify_count_for(*state, jonas));
}

TEST_F(missed, whoever_writes_while_the_list_is_read_keeps_his_place)
{
    world.command("crowd nora 300");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_reload_chat_list(*session));
    // The program starts anew with the long list, and just two ticks go by before Jonas writes, so
    // that his message falls into the reading of it.
    start();
    state->notifications.mode = tg_notify_mode::title;
    open();
    go_to(mira);
    tick(2);
    world.command("say jonas nora Hello, I am Jonas");
    tick_until([this] { return row_of(jonas) != nullptr; });
    // Having got a row isn't enough. Ten more ticks let the reading go on, and what it brings must
    // not take the row away again.
    tick(10);
    ASSERT_NE(nullptr, row_of(jonas)) << chats();
    EXPECT_EQ(1U, tg_gui_notify_count_for(*state, jonas));

    // Another program needs it for somebody else.
    tg_peer_cache_change change(session->files.peer_cache, {nullptr, ""});
    // The entry is taken out of the loaded copy and recounted there. The session sees none of it
    // until the change is saved and the chats are reloaded.
    tg_leave_out(change.cache, [](const tg_peer_cache_entry& each) { return each.peer == jonas; });
    change.cache.recount();
    ASSERT_TRUE(change.save());
    tg_gui_session_reload_chats(*session);
    // The number has to be back at zero, or the wait for 1 below would be met by his first
    // message.
    ASSERT_EQ(0U, tg_gui_notify_count_for(*state, jonas));
    world.command("say jonas nora Are you there?");
    tick_until([this] { return tg_gui_notify_count_for(*state, jonas) == 1; });
    EXPECT_EQ(jonas, state->chats.rows().front().peer) << chats();
}

TEST_F(missed, a_new_chat_is_told_of_when_many_others_wrote_after_it)
{
    state->notifications.mode = tg_notify_mode::title;
    // Twelve chats are above him when the link works again, which is near enough to the top for
    // him to be found without writing once more.
    miss_jonas(200, 12);
    tick_until([this] { return tg_gui_notify_count_for(*state, jonas) == 1; });
    EXPECT_EQ("Jonas", state->notifications.last_title.view());
}

TEST_F(missed, a_new_chat_that_stood_far_down_is_looked_for_when_it_has_news)
{
    // Here 140 chats are above him, against 12 in the test before.
    miss_jonas(600, 140);
    // Thirty rounds of two seconds are a minute of the test clock. He must still have no row after
    // it, so that the row below can be put down to his second message.
    for (int i = 0; i < 30; ++i) {
        clock.pass(std::chrono::seconds(2));
        tick();
    }
    ASSERT_EQ(nullptr, row_of(jonas));
    world.command("say jonas nora Are you there?");
    tick_until([this] { return row_of(jonas) != nullptr; });
    EXPECT_EQ(jonas, state->chats.rows().front().peer) << chats();
}

TEST_F(missed, the_answer_of_somebody_whom_the_user_wrote_to_first_is_on_top)
{
    // The second pass reads the list between the user's message and the answer, so Otto is in the
    // list that was read before he answers. In the first he isn't read with it.
    for (const bool is_listed_before : {false, true}) {
        world.command("as nora messages.deleteHistory(peer: @otto, max_id: 0)");
        // Both passes must begin without his row. In the second it is still there from the first
        // until the deletion has come through.
        tick_until([this] { return row_of(otto) == nullptr; });
        // Without a row he can't be chosen in the list, so the search opens his chat by name.
        ASSERT_TRUE(tg_gui_session_search_open(*session, "@ottobrandt"));
        tg_sent sent;
        ASSERT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "Long time no see", {.is_typed = true}, sent));
        // The answer has to come into a chat that isn't open, or it wouldn't stay unread.
        go_to(mira);
        if (is_listed_before) {
            ASSERT_EQ(tg_outcome::answered, tg_gui_session_reload_chat_list(*session));
        }
        // Somebody else must be on top beforehand, or the check at the end would hold even if the
        // answer moved nothing.
        ASSERT_NE(otto, state->chats.rows().front().peer) << chats();
        world.command("say otto nora Indeed!");
        // The row is read without a check for null. The user's own message has to have given Otto
        // one by now.
        tick_until([this] { return row_of(otto)->unread == 1; });
        EXPECT_EQ(otto, state->chats.rows().front().peer) << chats();
    }
}

TEST_F(missed, a_new_chat_is_told_of_wherever_the_user_is)
{
    state->notifications.mode = tg_notify_mode::title;
    go_to(workshop);
    // The sidebar must really show topics here, since the test is about news that come while it
    // shows something other than the chats.
    ASSERT_TRUE(session->chats.shows_topics);
    world.command("say jonas nora Hello, I am Jonas");
    tick_until([this] { return tg_gui_notify_count_for(*state, jonas) == 1; });
    // The new chat is told of, but the sidebar must not leave the topics for it. The same is asked
    // of the filter below.
    EXPECT_EQ(tg_gui_list::topics, state->sidebar.shows);

    constexpr tg_peer ferries{tg_peer_kind::user, 1005};
    tg_gui_session_show_filterable_chats(*session, tg_gui_list::filter);
    world.command("say ferrybot nora Welcome aboard");
    tick_until([&] { return tg_gui_notify_count_for(*state, ferries) == 1; });
    EXPECT_EQ(tg_gui_list::filter, state->sidebar.shows);
}

TEST_F(missed, a_chat_that_began_while_the_program_was_away_stands_above_the_others)
{
    // Jonas writes between start() and open(), when no session is there to get a push.
    start();
    world.command("say jonas nora Are you there?");
    open();
    tick_until([this] { return row_of(jonas) != nullptr; });
    EXPECT_EQ(jonas, state->chats.rows().front().peer) << chats();
    EXPECT_EQ(1, row_of(jonas)->unread);
    start();
    // This time the chat vanishes during the absence, and a message that Nora sends from another
    // device has to bring it back.
    world.command("as nora messages.deleteHistory(peer: @otto, max_id: 0, revoke: true)");
    open();
    tick_until([this] { return row_of(otto) == nullptr; });
    world.command("as nora messages.sendMessage(peer: @otto, message: \"Ahoy\", random_id: 5)");
    tick_until([this] { return row_of(otto) != nullptr; });
}

TEST_F(missed, what_came_without_a_connection_is_read_in_slices)
{
    // The session has to be up to date first, so that the five messages below are all that the
    // difference has to tell.
    catch_up();
    world.command("hang_up");
    // At most two messages fit into an answer, so five need three requests: two, two and one.
    world.command("slice 2");
    for (int number = 1; number <= 5; ++number)
        world.command("say otto nora number " + std::to_string(number));
    // The calls are handed out since the last time they were asked for. Asking here throws the
    // earlier ones away, so that the count below starts at zero.
    world.calls();
    // Each of the five messages raises pts by one, so it must end exactly five higher. A slice
    // that was skipped or read twice would show in the unread number.
    const std::uint32_t pts = session->updates.pts;
    // With 29 polls counted, the next tick is the thirtieth, the one that catches up.
    session->schedule.polls = 29;
    tick();
    std::size_t asked = 0;
    for (const std::string& call : world.calls())
        asked += std::size_t{call.starts_with("updates.getDifference")};
    EXPECT_EQ(3U, asked);
    EXPECT_EQ(pts + 5, session->updates.pts);
    EXPECT_EQ(5, row_of(otto)->unread);
    // Asked again from there, nothing comes twice.
    catch_up();
    EXPECT_EQ(5, row_of(otto)->unread);
}

TEST_F(missed, what_came_without_a_connection_rings_as_soon_as_there_is_one)
{
    state->notifications.mode = tg_notify_mode::title;
    catch_up();
    world.command("link lost");
    tick();
    world.command("say otto nora Are you there?");
    world.command("link works");
    // One tick is all it gets, and the clock stands still. The news must not wait for the next
    // regular catching up.
    tick();
    EXPECT_EQ(1U, tg_gui_notify_count_for(*state, otto));
}

TEST_F(missed, what_was_read_on_the_phone_is_no_news)
{
    state->notifications.mode = tg_notify_mode::title;
    catch_up();
    world.command("say otto nora Told before");
    // Otto has one notification before the loop, so his round also shows that a message told
    // earlier isn't counted again after it was read on the phone.
    tick_until([this] { return tg_gui_notify_count_for(*state, otto) == 1; });
    // Otto has a row already and Jonas has none, so the same absence is tried with a known chat
    // and with a new one.
    for (const auto& [who, chat] : {std::pair<std::string, tg_peer>{"otto", otto}, {"jonas", jonas}}) {
        state->notifications.told = 0;
        world.command("link lost");
        tick();
        // Of three messages these two are read on the phone and the third isn't. Had they been
        // told as well, the checks below would find more than one.
        for (const char* const text : {"one", "two"})
            world.command("say " + who + " nora " + text);
        world.command("read nora " + who);
        world.command("say " + who + " nora three from " + who);
        // The list is due by then. Its number comes before the message is told.
        clock.pass(std::chrono::seconds(10));
        world.command("link works");
        // The name is part of the text because last_text is kept between the rounds. A plain
        // "three" from Otto would end the wait for Jonas at once.
        tick_until([&] { return state->notifications.last_text == "three from " + who; });
        EXPECT_EQ(1U, state->notifications.told) << who;
        EXPECT_EQ(1U, tg_gui_notify_count_for(*state, chat)) << who;
    }
}

// Telegram wrote it before the message came, and it arrives behind it.
TEST_F(missed, an_older_answer_takes_no_message_away)
{
    state->notifications.mode = tg_notify_mode::title;
    // Takes the answer that Telegram would give at this moment, as text. It can be played back
    // later, when it has become outdated.
    const auto list = [this] {
        return world.command("as nora messages.getDialogs(limit: 100, offset_peer: inputPeerEmpty())").front();
    };
    // The answer has to be in place before the tick that asks for the list. The clock moves on and
    // the chats are marked for reading, so that this tick does ask.
    const auto read_list = [this](const std::string& steps) {
        clock.pass(std::chrono::seconds(10));
        world.script("messages.getDialogs", steps);
        session->read_again(tg_reading::chats);
        tick();
    };
    // A line of the history begins with the message's id, and the text up to the first space is
    // that id.
    const auto newest = [this] {
        const std::string message = world.command("history nora otto 1").front();
        return message.substr(0, message.find(' '));
    };
    // Pushes the news that Nora has read Otto's chat up to this message, with the number that was
    // still unread when it was written. Both may be outdated by the time they arrive.
    const auto tell_read = [this](const std::string& message, int unread) {
        world.push("updates(updates: [updateReadHistoryInbox(peer: peerUser(user_id: 1002), still_unread_count: " +
                   std::to_string(unread) + ", max_id: " + message + ")], users: [], chats: [])");
        tick(2);
    };
    // The reading of the list that belongs to the start must be over, or it would use up the
    // scripted answer.
    tick_until([this] { return calls_of("messages.getDialogs").empty(); });
    const std::string read_before = newest();
    // Both are taken before Otto writes. Played back afterwards, they know nothing of his message,
    // and neither his number nor his notification may go back to what they say.
    const std::string before = list();
    world.command("say otto nora Are you there?");
    read_list("answer " + before);
    EXPECT_EQ(1U, tg_gui_notify_count_for(*state, otto));
    EXPECT_EQ(1, row_of(otto)->unread);
    // So may the news that the user has read the messages before it, or that only one more was there.
    tell_read(read_before, 0);
    EXPECT_EQ(1, row_of(otto)->unread);
    world.command("say otto nora Hello?");
    read_list("answer");
    // Two messages are newer than the one that was read, but this update was written when there
    // was one. The row has to stay at 2.
    tell_read(read_before, 1);
    EXPECT_EQ(2, row_of(otto)->unread);
    // And he may have read all by then.
    const std::string unread = list();
    world.command("read nora otto");
    read_list("answer " + unread);
    EXPECT_EQ(0, row_of(otto)->unread);
}

TEST_F(missed, a_doubtful_number_is_asked_about_once_more)
{
    // The real answer serves as a pattern. Only its unread number is replaced below, so everything
    // else in it fits what the session knows.
    const std::string all = "as nora messages.getPeerDialogs(peers: [inputDialogPeer(peer: @harbournews)])";
    const std::string dialog = world.command(all).front();
    const std::string_view number = "unread_count: ";
    const std::size_t place = dialog.find(number);
    ASSERT_NE(dialog.npos, place) << dialog;
    const std::size_t begin = place + number.size();
    // The number ends at the next comma or closing bracket, whichever comes first, so it is found
    // whether or not another field follows.
    const std::size_t end = dialog.find_first_of(",)", place);
    // More each time without a newer message, and too many to count.
    for (const auto& [first, more, shown] : {std::array{50, 1, 51}, std::array{150'000, 0, 99'999}}) {
        // The first case offers 50, 51, 52, 53 and 54. Asked twice, the session takes 51. The
        // second offers 150000 each time and shows 99999. More answers are ready than may be used,
        // so asking on would show in both checks.
        for (int i = 0; i < 5; ++i) {
            std::string answer = dialog;
            answer.replace(begin, end - begin, std::to_string(first + more * i));
            world.script("messages.getPeerDialogs", "answer " + answer);
        }
        world.calls();
        // Noting the channel here is what makes the session ask for its numbers.
        session->news.read_elsewhere.note(harbour);
        tick(4);
        std::size_t asked = 0;
        // Questions about other chats may be among the calls, so only those that name this
        // channel's id are counted.
        for (const std::string& call : world.calls())
            asked += std::size_t{call.starts_with("messages.getPeerDialogs") && call.find("3002") != call.npos};
        // Answers are left over from this round, and the next one must not begin with them.
        world.command("script");
        EXPECT_EQ(shown, row_of(harbour)->unread);
        EXPECT_EQ(2U, asked);
    }
}

TEST_F(missed, what_was_pinned_in_a_channel_without_a_word_is_in_the_bar)
{
    // The last line that comes back is the new message's id, which the pin needs.
    const std::string id = world.command("say jonas harbournews Closed on Monday").back();
    go_to(harbour);
    tick();
    // The message is known and the channel is open before its news are held back, so just the
    // pinning has to be found out in another way.
    world.command("withhold channel_news");
    world.command("as jonas messages.updatePinnedMessage(peer: @harbournews, id: " + id + ")");
    tick_until([this] { return state->pinned.text == "Closed on Monday"; });
}

TEST_F(missed, what_came_in_a_channel_rings_with_the_list_that_tells_of_it)
{
    state->notifications.mode = tg_notify_mode::title;
    // The channel may have unread messages from the start, so the numbers below are counted from
    // there.
    const std::int32_t before = row_of(harbour)->unread;
    world.command("withhold channel_news");
    world.command("link lost");
    tick();
    for (int number = 1; number <= 3; ++number)
        world.command("say jonas harbournews number " + std::to_string(number));
    world.command("link works");
    tick_until([&] { return row_of(harbour)->unread == before + 3; });
    // Three messages are counted but told at once: one notification, with the text of the newest.
    EXPECT_EQ(3U, tg_gui_notify_count_for(*state, harbour));
    EXPECT_EQ("number 3", state->notifications.last_text.view());
    EXPECT_EQ(1U, state->notifications.told);

    // That somebody has pinned one of them is none.
    world.command("link lost");
    tick();
    // Pinning leaves a message of its own in the channel. It raises the number from three more to
    // four more, but nobody is notified.
    world.command("as jonas messages.updatePinnedMessage(peer: @harbournews, id: 1)");
    world.command("link works");
    tick_until([&] { return row_of(harbour)->unread == before + 4; });
    EXPECT_EQ(1U, state->notifications.told);

    // But what came with it is, also where the user has read the others on his phone.
    world.command("link lost");
    tick();
    // Reading empties the number, and then a message and a pin come, which makes 2. That is less
    // than the before + 4 the row had, so a higher number can't be the sign that something new is
    // there.
    world.command("read nora harbournews");
    world.command("say jonas harbournews number 4");
    world.command("as jonas messages.updatePinnedMessage(peer: @harbournews, id: 2)");
    world.command("link works");
    tick_until([this] { return state->notifications.told == 2; });
}

// Not each of them is told as a message that counts.
TEST_F(missed, what_others_do_with_a_group_is_in_its_row)
{
    // The new title comes with a message in the group that counts as one unread, so both the title
    // and the number must change.
    const std::int32_t before = row_of(garden)->unread;
    world.command("as otto messages.editChatTitle(chat_id: 2001, title: \"Allotment\")");
    tick_until([&] { return row_of(garden)->title == "Allotment" && row_of(garden)->unread == before + 1; });
    world.command("as mira messages.sendMessage(peer: @amigaevening, message: \"Tea\", random_id: 5)");
    // Nora writes there from another device. Whoever answers has read what was above, so the
    // number goes to zero.
    world.command("as nora messages.sendMessage(peer: @allotment, message: \"Gladly\", random_id: 6)");
    tick_until([&] { return row_of(garden)->unread == 0; });
    // With the group open, a new title has to reach the header too, not just the row.
    tg_gui_session_visit(*session, garden);
    world.command("as otto messages.editChatTitle(chat_id: 2001, title: \"Orchard\")");
    tick_until([&] { return state->header.title == "Orchard"; });
}

TEST_F(missed, a_chat_that_could_not_be_read_is_unread_when_the_user_goes_on)
{
    world.command("say otto nora Are you there?");
    tick_until([&] { return row_of(otto)->unread == 1; });
    // The refusal has to be in place before the visit, whose reading of the history it is meant
    // for.
    world.script("messages.getHistory", "error 420 FLOOD_WAIT_20");
    tg_gui_session_visit(*session, otto);
    EXPECT_EQ("Telegram refused: FLOOD_WAIT_20", state->status.view());
    // The chat was open and a read step ran, but no message could be shown. So the step must not
    // count as reading, and the 1 has to be there after the user has gone on.
    tg_gui_session_read_step(*session);
    tg_gui_session_visit(*session, mira);
    tick();
    EXPECT_EQ(1, row_of(otto)->unread);
}

TEST_F(missed, what_a_difference_repeats_leaves_no_hole_in_the_open_chat)
{
    // Must be the number of messages that a visit loads, which is checked below. Of the 80
    // messages from 0 to 79 the newest 60 begin with "message 20".
    constexpr int page = 60;
    tick();
    world.command("link lost");
    tick();
    for (int number = 0; number < page + 20; ++number)
        world.command("say otto nora message " + std::to_string(number));
    world.command("link works");
    // The chat is visited before any tick, so its page is read before the difference comes with
    // the same messages and the 20 older ones.
    tg_gui_session_visit(*session, otto);
    EXPECT_EQ(page, state->messages.count);
    // The history can't be read again for now, so a wrong page would stay wrong. Messages 0 to 19
    // must not be put in front, as the rest of the chat above them isn't loaded.
    world.script("messages.getHistory", "error 420 FLOOD_WAIT_9");
    tick(3);
    EXPECT_EQ("message 20", state->messages.rows().front().body());

    // Or what was pushed, and is read while the user waits for the chat.
    for (int number = 0; number < page + 20; ++number)
        world.command("say mira nora news " + std::to_string(number));
    tg_gui_session_visit(*session, mira);
    world.script("messages.getHistory", "error 420 FLOOD_WAIT_9");
    tick(3);
    EXPECT_EQ("news 20", state->messages.rows().front().body());
}

// A forwarded message is pushed without the words' author, and only the difference names him.
TEST_F(missed, what_somebody_forwards_stands_among_his_words)
{
    go_to(otto);
    // The original is written in the group, and the forwarding below takes it from there by its
    // id.
    const std::string cake = world.command("say otto garden A cake for all").back();
    // The number becomes the random_id. It has to differ between the calls, or the second would
    // count as a repetition of the first.
    const auto forward = [&](int number) {
        world.command("as otto messages.forwardMessages(from_peer: @garden, id: [" + cake + "], random_id: [" +
                      std::to_string(number) + "], to_peer: @nora)");
    };
    const std::string before = messages();
    // The literal is split after the escape because a hex escape takes in every hex digit that
    // follows. Written together, the F of "Forwarded" would become part of it.
    const std::string forwarded =
        "\x1D"
        "Forwarded from Otto Brandt\x1D\nA cake for all|";
    // Whoever types has no tick.
    const auto receive_until = [this](std::string_view end) {
        // This waits in real time, at most about five seconds, since what arrives is taken in here
        // without a tick and without the test clock.
        for (int tries = 0; tries < 1000 && !messages().ends_with(end); ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            tg_gui_session_receive_pending(*session);
        }
    };
    forward(1);
    receive_until(forwarded);
    EXPECT_EQ(before + forwarded, messages());
    // Takes the session past the first forwarding, so that the refusal scripted next hits the
    // second.
    tick();
    // Telegram doesn't want to tell it for now, and there is more behind it than a poll reads.
    world.script("updates.getDifference", "error 420 FLOOD_WAIT_9");
    forward(2);
    std::string words;
    for (int number = 1; number <= 6; ++number) {
        world.command("say otto nora word " + std::to_string(number));
        words += "word " + std::to_string(number) + '|';
    }
    receive_until(words);
    // The words were pushed and are shown, while the second forwarded message is still missing. It
    // isn't shown without its author.
    EXPECT_EQ(before + forwarded + words, messages());
    tick();
    // The difference can be read again. What it brings late goes before the six words, where it
    // was sent, and not to the end.
    EXPECT_EQ(before + forwarded + forwarded + words, messages());
}

TEST_F(missed, the_lists_have_what_no_difference_tells)
{
    world.command("hang_up");
    // Three refusals in a row keep the difference from telling anything, so the pin and the mark
    // have to come from the lists.
    for (int tries = 0; tries < 3; ++tries)
        world.script("updates.getDifference", "error 400 PERSISTENT_TIMESTAMP_INVALID");
    world.command("as nora messages.toggleDialogPin(peer: inputDialogPeer(peer: @workshop), pinned: true)");
    world.command("as nora messages.markDialogUnread(peer: inputDialogPeer(peer: @otto), unread: true)");
    tick_until([this] { return chats().starts_with("Workshop|") && row_of(otto)->marked_unread; });
}

TEST_F(missed, drafts_are_asked_for_until_telegram_can_tell_them)
{
    start();
    world.command("draft nora otto on the phone");
    // It fails four times, so asking again once or twice isn't enough.
    for (int tries = 0; tries < 4; ++tries)
        world.script("messages.getAllDrafts", "error 500 NO_LUCK");
    open();
    tick_until([this] { return row_of(otto)->preview == "on the phone"; });
}

TEST_F(missed, older_messages_are_told_before_those_that_were_pushed_first)
{
    tg_unheard_messages& unheard = session->news.unheard;
    // The messages of two chats are added mixed and out of order: 7, 5 and 6 from Otto, 3 and 8
    // from the garden.
    for (const auto& [chat, id] : {std::pair{otto, 7U}, {garden, 3U}, {otto, 5U}, {garden, 8U}, {otto, 6U}}) {
        tg_chat_notify_slot message;
        message.peer = chat;
        message.message_id = id;
        unheard.add(message);
    }
    std::string order;
    for (const tg_chat_notify_slot& message : unheard.all())
        order += std::to_string(message.message_id);
    // Otto's 5, 6 and 7 come first, then the garden's 3 and 8. The ids are sorted within a chat
    // but not across chats, or 3 would be in front.
    EXPECT_EQ("56738", order);
}

TEST_F(missed, only_what_was_missed_is_asked_for)
{
    // Looks through the calls since the last time and uses them up. A call whose result is
    // ignored, as below, just clears them.
    const auto was_asked = [this] {
        return std::ranges::any_of(world.calls(),
                                   [](const std::string& call) { return call.starts_with("updates.getDifference"); });
    };
    tick();
    was_asked();
    world.command("say mira nora one");
    world.command("say otto garden two");
    tg_sent sent;
    // Sending, reading and deleting move the account's state on as well as what others write. If
    // the session didn't reckon with its own steps, it would see a gap and ask.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "three", {}, sent));
    world.command("say mira nora four");
    tg_gui_session_read_step(*session);
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_delete_list(*session, std::array{sent.message_id}, true));
    world.command("say otto nora five");
    tick(3);
    EXPECT_FALSE(was_asked());
    // One update is lost on its way.
    session->updates.pts -= 1;
    // The state is now one behind, so this push doesn't follow on directly. That is the gap which
    // must lead to a question.
    world.command("say otto nora six");
    tick(2);
    EXPECT_TRUE(was_asked());
    tick();
    // One answer closes the gap, and the session must not go on asking.
    EXPECT_FALSE(was_asked());
    // The difference starts one step back and may tell again what was known. "five" and "six"
    // still count once each.
    EXPECT_EQ(2, row_of(otto)->unread);
}

TEST_F(missed, a_pause_that_telegram_wants_is_kept_and_hides_nothing)
{
    // Gives the number of history readings since it was last called, and starts again from zero.
    const auto readings = [this] {
        return std::ranges::count_if(world.calls(),
                                     [](const std::string& call) { return call.starts_with("messages.getHistory"); });
    };
    world.script("messages.getHistory", "error 420 FLOOD_WAIT_30");
    readings();
    tick();
    world.command("say mira nora one");
    // Five times four seconds are 20, still within the 30 that Telegram wants. The one reading in
    // the count below is the refused one.
    for (int i = 0; i < 5; ++i) {
        clock.pass(std::chrono::seconds(4));
        tick();
    }
    EXPECT_EQ(1, readings());
    // The history may not be read, but what was pushed is shown all the same.
    EXPECT_EQ("Grüße aus Izmir|one|", messages());
    // Now 40 seconds have gone by, more than the 30, and the history may be read again.
    clock.pass(std::chrono::seconds(20));
    world.command("say mira nora two");
    tick(2);
    EXPECT_LT(0, readings());
    EXPECT_EQ("Grüße aus Izmir|one|two|", messages());
}

TEST_F(missed, a_chat_that_somebody_empties_is_empty_here)
{
    for (int number = 1; number <= 90; ++number)
        world.command("say mira nora number " + std::to_string(number));
    tick_until([this] { return state->messages.count > 50; });
    std::string ids;
    // The newest 90 are the numbered ones. The greeting is older than they are, so it isn't
    // deleted and is what remains at the end.
    for (const std::string& line : world.command("history mira nora 90"))
        ids += ' ' + line.substr(0, line.find(' '));
    world.command("delete mira nora" + ids);
    tick(2);
    EXPECT_EQ("Grüße aus Izmir|", messages());
}

TEST_F(missed, a_clean_up_leaves_the_reader_where_he_is)
{
    std::vector<std::string> ids;
    // These ids are Mira's. In a private chat each side has its own, so they serve for her
    // deletion below, but not for Nora's jump.
    for (int number = 1; number <= 90; ++number)
        ids.push_back(world.command("say mira nora number " + std::to_string(number)).back());
    tick_until([this] { return state->messages.count > 50; });
    // The history begins with the newest. Of 90 messages the last of the newest 81 is number 10,
    // here with the id that it has for Nora.
    const std::string found = world.command("history nora mira 81").back();
    // The line goes on after the id, but stoul stops at the first character that isn't a digit.
    ASSERT_EQ(tg_jump::found, tg_gui_session_jump_to_message(*session, static_cast<std::uint32_t>(std::stoul(found))));
    std::string around;
    // Numbers 1 to 23 are deleted, with number 10, where the reader is, among them. He has to find
    // himself at number 24, the nearest that is left, and not at the newest.
    for (std::size_t i = 0; i < 23; ++i)
        around += ' ' + ids[i];
    world.command("delete mira nora" + around);
    tick(2);
    EXPECT_TRUE(messages().ends_with("|number 24|")) << messages();
}

TEST_F(missed, what_was_deleted_at_once_is_neither_told_nor_counted)
{
    state->notifications.mode = tg_notify_mode::title;
    // A private chat with a row, a channel, and somebody who has no row yet.
    for (const std::string where : {"otto nora", "jonas harbournews", "jonas nora"}) {
        const std::string id = world.command("say " + where + " Never mind").back();
        world.command("delete " + where + ' ' + id);
    }
    // No tick has run since the messages were written, so this is the number from before. The next
    // tick finds the message and its deletion together.
    const std::int32_t before = row_of(harbour)->unread;
    tick();
    EXPECT_EQ(0, row_of(otto)->unread);
    EXPECT_EQ(before, row_of(harbour)->unread);
    EXPECT_EQ(0U, state->notifications.told);
}

TEST_F(missed, what_was_deleted_is_not_counted_far_down_the_list)
{
    world.command("say otto nora one");
    const std::string id = world.command("say otto nora two").back();
    world.command("crowd nora 200");
    // Forty chats now have newer messages than Otto's, so he is far down when the program starts
    // anew and reads the list.
    write_to_guests(40);
    start();
    open();
    tick(10);
    ASSERT_EQ(2, row_of(otto)->unread);
    world.command("delete otto nora " + id);
    tick_until([this] { return row_of(otto)->unread == 1; });
    // Not just the number goes back. The preview has to return to the message that is left.
    EXPECT_EQ("one", row_of(otto)->preview.view());
    // Deleting the history for both sides takes the last unread message away too.
    world.command("as otto messages.deleteHistory(peer: @nora, max_id: 0, revoke: true)");
    tick_until([this] { return row_of(otto)->unread == 0; });
}

TEST_F(missed, what_is_edited_before_it_is_told_is_told_as_it_is_now)
{
    state->notifications.mode = tg_notify_mode::title;
    // A new chat is told of when the list has it, which stays as it is below a menu.
    for (const auto& [chat, where] : {std::pair{otto, "otto nora "}, {jonas, "jonas nora "}}) {
        const std::string id = world.command(std::string("say ") + where + "My PIN is 4711").back();
        // Both messages are still untold when they are edited, for different reasons: no tick has
        // run since Otto's, and for Jonas one has, but below an open menu.
        state->menu.open = chat == jonas;
        if (state->menu.open)
            tick();
        EXPECT_EQ(0U, tg_gui_notify_count_for(*state, chat));
        world.command(std::string("edit ") + where + id + " Never mind");
        tg_gui_session_read_step(*session);
        state->menu.open = false;
        tick_until([&] { return tg_gui_notify_count_for(*state, chat) == 1; });
        EXPECT_EQ("Never mind", state->notifications.last_text.view());
    }
}

TEST_F(missed, what_is_gone_is_no_news_any_more)
{
    state->notifications.mode = tg_notify_mode::title;
    // In a chat with others that are unread, alone in its chat, and with its chat.
    for (const auto& [chat, says, ends] :
         {std::tuple{evening, "say jonas amigaevening Never mind", "delete jonas amigaevening "},
          {jonas, "say jonas nora Never mind", "delete jonas nora "},
          {harbour, "say jonas harbournews Closed", "as nora channels.leaveChannel(channel: @harbournews)"}}) {
        const std::string id = world.command(says).back();
        tick_until([&] { return tg_gui_notify_count_for(*state, chat) == 1; });
        EXPECT_EQ("Sorvane (1 new)", tg_gui_notify_title(*state).view());
        // The first two commands end with a space and get the id of the message. Leaving the
        // channel needs none, so the command stays as it is.
        world.command(ends + (std::string_view(ends).ends_with(' ') ? id : ""));
        tick_until([&] { return tg_gui_notify_title(*state) == "Sorvane"; });
    }
    // Or the user doesn't want to see that chat.
    world.command("say otto nora Never mind");
    tick_until([&] { return tg_gui_notify_count_for(*state, otto) == 1; });
    // Here the message still exists. It is the user's own removal of the chat that has to clear
    // the title.
    EXPECT_TRUE(tg_gui_session_remove_chat(*session, otto));
    EXPECT_EQ("Sorvane", tg_gui_notify_title(*state));
}

TEST_F(missed, whoever_leaves_a_chat_before_it_is_read_finds_its_number)
{
    state->touched = true;
    tg_gui_session_read_step(*session);
    world.command("say mira nora Before you go");
    tick();
    // While the chat is open its row shows nothing unread, though nobody has read the message. The
    // number must appear as soon as the user goes to another chat.
    EXPECT_EQ(0, tg_gui_unread_in(*state, *row_of(mira)));
    world.calls();
    tg_gui_session_visit(*session, otto);
    // This is checked right after the visit, without a tick, and the calls below show that the
    // list wasn't read for it.
    EXPECT_EQ(1, tg_gui_unread_in(*state, *row_of(mira)));
    tick();
    for (const std::string& call : world.calls())
        EXPECT_FALSE(call.starts_with("messages.getDialogs")) << call;
    tg_gui_session_visit(*session, mira);
    // This time the chat is read before the user leaves, so no number may come back.
    tg_gui_session_read_step(*session);
    tg_gui_session_visit(*session, otto);
    EXPECT_EQ(0, row_of(mira)->unread);
}

TEST_F(missed, nothing_from_before_the_start_is_news)
{
    start();
    // All four are written between start() and open(). Jonas has no row, so his comes as a new
    // chat, and that must not make it news either.
    for (const std::string where : {"otto nora", "jonas harbournews", "jonas amigaevening", "jonas nora"})
        world.command("say " + where + " While you were away");
    world.set_clock(5);
    state->notifications.mode = tg_notify_mode::title;
    open();
    go_to(mira);
    // Fifteen rounds of two seconds give whatever reads later than the first tick time to bring up
    // the old messages.
    for (int seconds = 0; seconds < 30; seconds += 2) {
        clock.pass(std::chrono::seconds(2));
        tick();
    }
    EXPECT_EQ(0U, state->notifications.told) << state->notifications.last_text.view();
    // What comes now is, and Telegram may only tell it with the list.
    const std::int32_t before = row_of(harbour)->unread;
    world.command("withhold channel_news");
    world.command("say jonas harbournews One");
    // With the channel's news held back and the connection gone, no push can tell of the message.
    world.command("hang_up");
    tick_until([&] { return row_of(harbour)->unread == before + 1; });
    EXPECT_EQ(1U, tg_gui_notify_count_for(*state, harbour));
}

// Whatever else asks for the chat's numbers first.
TEST_F(missed, what_came_into_the_open_channel_during_a_lost_link_is_told)
{
    for (const auto& [channel, writer] :
         {std::pair{harbour, "jonas harbournews"}, std::pair{workshop, "mira workshop"}}) {
        // The second channel has to start from zero, since the numbers below are compared with the
        // round.
        state->notifications = {};
        state->notifications.mode = tg_notify_mode::title;
        go_to(channel);
        // The channel is open, so its messages are told only because the user counts as being
        // away.
        state->notifications.away = true;
        for (std::uint32_t time = 1; time <= 5; ++time) {
            world.command("withhold channel_news");
            world.command("link lost");
            tick();
            world.command(std::string("say ") + writer + " Number " + std::to_string(time));
            world.command("link works");
            // The rounds go one to five ticks ahead before anything is checked, so that the link
            // comes back at different points of the polling and different readings may be the
            // first to ask.
            tick(static_cast<int>(time));
            // Nothing is read between the rounds, so the number grows with them: 1 after the
            // first, 5 after the last. Each round may add one notification and no more.
            tick_until([&] { return tg_gui_notify_count_for(*state, channel) == time; });
            EXPECT_EQ(time, state->notifications.told);
        }
    }
}

TEST_F(missed, all_that_was_read_on_another_device_is_read_here)
{
    world.command("crowd nora 100");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_reload_chat_list(*session));
    std::string updates;
    // This counts chats, not messages. It goes up inside the condition below, after the other two
    // tests, so just the rows that get an update are counted, and the comparison with 0 holds each
    // time.
    int unread = 0;
    for (const tg_gui_chat_row& row : state->chats.rows())
        if (row.unread > 0 && row.peer.kind == tg_peer_kind::user && ++unread > 0)
            updates += "updateReadHistoryInbox(peer: peerUser(user_id: " + std::to_string(row.peer.id) +
                       "), max_id: 99999, pts: 1, pts_count: 1), ";
    // At least 20 chats must be read by one push, or it wouldn't be much of a crowd to test with.
    ASSERT_GT(unread, 19);
    // Each update was added with a comma and a space behind it, and the last two characters have
    // to go.
    world.push("updates(updates: [" + updates.substr(0, updates.size() - 2) + "])");
    tick();
    // Groups and channels got no update and may keep their numbers.
    for (const tg_gui_chat_row& row : state->chats.rows())
        EXPECT_TRUE(row.unread == 0 || row.peer.kind != tg_peer_kind::user) << row.title.view();
}

TEST_F(missed, more_than_eight_messages_at_once_are_counted)
{
    // All thirty are written before the first tick, so they are there at once.
    for (int number = 1; number <= 30; ++number)
        world.command("say otto nora number " + std::to_string(number));
    tick_until([this] { return row_of(otto)->unread == 30; });
}

TEST_F(missed, a_repeated_update_does_not_hide_a_later_message)
{
    catch_up();
    world.command("say otto nora one");
    world.command("read nora otto");
    world.command("say otto nora two");
    tick_until([this] { return row_of(otto)->unread == 1; });
    // Of the two newest the last line is the older one, "one", which Nora has read already.
    const std::string one = world.command("history nora otto 2").back();
    // Tells again that she has read up to "one", with a pts from long ago. It must not touch
    // "two", which came later.
    world.script("updates.getDifference",
                 "answer updates.difference(other_updates: [updateReadHistoryInbox(peer: peerUser(user_id: 1002), "
                 "max_id: " +
                     one.substr(0, one.find(' ')) + ", pts: 1, pts_count: 1)], state: updates.state(pts: 1))");
    catch_up();
    EXPECT_EQ(1, row_of(otto)->unread);
}

TEST_F(missed, the_archive_counts_what_comes_there)
{
    // Otto is muted before he goes to the archive. In Telegram an archived chat that isn't muted
    // comes back to the list with a new message.
    world.command(
        "as nora account.updateNotifySettings(peer: inputNotifyPeer(peer: @otto), settings: "
        "inputPeerNotifySettings(mute_until: 2147483647))");
    world.command("as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @otto, folder_id: 1)])");
    tick_until([this] { return row_of(otto) == nullptr && state->sidebar.archive_available; });
    // The archive may have unread chats already, so the checks compare with this.
    const std::uint32_t before = state->sidebar.archive_unread;
    world.command("say otto nora Still there?");
    tick_until([&] { return state->sidebar.archive_unread == before + 1; });
    // After a new start no push tells of the message, and the archive's number has to be found by
    // reading.
    start();
    open();
    EXPECT_EQ(nullptr, row_of(otto));
    tick_until([&] { return state->sidebar.archive_unread == before + 1; });
    // Who isn't muted leaves it when he writes, also while the link is lost.
    world.command(
        "as nora account.updateNotifySettings(peer: inputNotifyPeer(peer: @otto), settings: "
        "inputPeerNotifySettings(mute_until: 0))");
    // The session should know that he is no longer muted before the link is lost.
    tick();
    world.command("link lost");
    world.command("say otto nora Hello?");
    tick();
    clock.pass(std::chrono::seconds(30));
    world.command("link works");
    tick_until([this] { return row_of(otto) != nullptr; });
    EXPECT_EQ(otto, state->chats.rows().front().peer) << chats();
}
