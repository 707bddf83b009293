/*
 * Opens chats, threads and forum topics in a session that talks to a scripted data centre, then
 * compares the rows, header, composer and status with what should be shown. world.command changes
 * or asks what the data centre holds, world.script prepares the outcome of a coming call, and tick
 * or clock.pass lets the session catch up. The session and its state are shared by all steps of a
 * test, so their order matters. The later tests go back and forth between chats to see what
 * becomes of a draft.
 */
#include <algorithm>

#include "session_fixture.hpp"
#include "tg_open_chat.hpp"
#include "tg_presence.hpp"
#include "tg_saving_drafts.hpp"
#include "tg_session_drafts.hpp"

namespace {

class open_chat : public session_fixture {
protected:
    // Joins the oldest and the newest loaded row, which is enough to tell which stretch of the
    // history is held. A single row would appear on both sides, and no rows give an empty string.
    std::string first_and_last() const
    {
        const std::span rows = state->messages.rows();
        return rows.empty() ? "" : std::string(rows.front().text) + " ... " + std::string(rows.back().text);
    }
};

}  // namespace

TEST_F(open_chat, moves_about_in_a_long_history)
{
    for (int number = 1; number <= 150; ++number)
        world.command("say mira nora number " + std::to_string(number));
    open();
    tg_gui_session_open_chat(*session, mira);
    // Opening loads the newest 60 messages, 91 to 150.
    EXPECT_EQ("number 91 ... number 150", first_and_last());
    EXPECT_TRUE(state->messages.more_older);

    // Up to where the rows are full; then the newest ones make room.
    EXPECT_EQ(30U, tg_gui_session_load_older(*session, tg_when_full::drop_older));
    // 60 rows and 30 older ones make 90, so nothing had to go.
    EXPECT_EQ("number 61 ... number 150", first_and_last());
    EXPECT_EQ(30U, tg_gui_session_load_older(*session, tg_when_full::drop_newest));
    // Another 30 would make 120 rows. The 20 newest, 131 to 150, are dropped, which leaves 100 and
    // sets newer_cut.
    EXPECT_EQ("number 31 ... number 130", first_and_last());
    EXPECT_TRUE(state->messages.newer_cut);
    // Ends at the beginning of the history, where 0 rows come, and also on a failed load, which
    // has no value.
    while (tg_gui_session_load_older(*session, tg_when_full::drop_newest).value_or(0) > 0)
        ;
    // The literal is split because the e after \xDF would be read as a further hex digit. Rows
    // hold one byte per letter here, so the greeting is 15 bytes long.
    EXPECT_EQ(
        "Gr\xFC\xDF"
        "e aus Izmir",
        std::string(state->messages.rows().front().text).substr(0, 15));

    // What can't be loaded changes nothing.
    const std::string before = messages();
    // Of the 81 newest messages the oldest is number 70, as 150 - 81 + 1 = 70. The line begins
    // with the message's id, and stoul stops at the first character that is no digit.
    const std::uint32_t number_70 =
        static_cast<std::uint32_t>(std::stoul(world.command("history nora mira 81").back()));
    // The error serves for one call: the first jump fails and the same jump succeeds right after
    // it.
    world.script("messages.getHistory", "error 500 NO_LUCK");
    EXPECT_EQ(tg_jump::failed, tg_gui_session_jump_to_message(*session, number_70));
    EXPECT_EQ(before, messages());
    EXPECT_EQ(tg_jump::found, tg_gui_session_jump_to_message(*session, number_70));
    // The jump replaces the rows by 30 around the wanted one: 15 older, number 70 itself and 14
    // newer.
    EXPECT_EQ("number 55 ... number 84", first_and_last());
    EXPECT_EQ("number 70", state->messages.rows()[static_cast<std::size_t>(state->messages.selected)].text.view());
    EXPECT_TRUE(state->messages.newer_cut);
}

TEST_F(open_chat, shows_news_after_a_jump_where_the_newest_message_was_deleted)
{
    const std::string first = world.command("say mira nora One").back();
    const std::string last = world.command("say mira nora Two").back();
    open();
    tg_gui_session_open_chat(*session, mira);
    // Row 0 is the greeting that was there before, so row 1 is "One".
    const std::uint32_t wanted = state->messages.rows()[1].id;
    world.command("delete mira nora " + last);
    tick();
    // With "Two" gone, "One" is the newest message. The rows must count as reaching the end of the
    // history after the jump, or "Three" would not be added to them.
    EXPECT_EQ(tg_jump::found, tg_gui_session_jump_to_message(*session, wanted));
    world.command("say mira nora Three");
    tick();
    EXPECT_TRUE(messages().ends_with("|One|Three|")) << messages();
}

TEST_F(open_chat, goes_to_a_day_of_the_users_calendar)
{
    // The garden's messages are from 6 January 2025, around ten o'clock by UTC.
    struct {
        const char* zone;
        tg_civil_date day;
        tg_jump result;
    } const cases[] = {
        {"UTC0", {2025, 1, 6}, tg_jump::found},     {"UTC0", {2025, 1, 5}, tg_jump::found},
        {"UTC0", {2025, 1, 7}, tg_jump::not_there}, {"WEST12", {2025, 1, 6}, tg_jump::not_there},
        {"WEST12", {2025, 1, 5}, tg_jump::found},   {"UTC0", {1969, 12, 31}, tg_jump::failed},
    };
    open();
    tg_gui_session_open_chat(*session, garden);
    for (const auto& [zone, day, result] : cases) {
        setenv("TZ", zone, 1);
        // The C library takes over a changed TZ for certain only with this call.
        tzset();
        EXPECT_EQ(result, tg_gui_session_jump_to_date(*session, day)) << zone << ' ' << day.day;
        if (result != tg_jump::found)
            continue;
        EXPECT_EQ("Who waters the tomatoes this week?",
                  state->messages.rows()[static_cast<std::size_t>(state->messages.selected)].text.view());
    }
}

TEST_F(open_chat, shows_times_by_the_clock_of_their_season)
{
    constexpr std::int64_t january = 1736157600;  // the 6th, at 10:00 by UTC
    constexpr std::int64_t half_a_year = 182 * 86400;
    // Central European time: one hour ahead of UTC, and two from the last Sunday of March to the
    // last Sunday of October.
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    open();
    // A local moment is seconds already shifted by the zone, so the rest of the day's 86400
    // seconds gives the hour without another conversion.
    const auto hour = [](std::int64_t local) { return local % 86400 / 3600; };
    for (const std::int64_t moment : {january, january + half_a_year}) {
        // 182 days after 6 January is 7 July. Ten o'clock by UTC is 11 in winter and 12 in summer,
        // so the offset has to be that of the moment asked for, not today's.
        EXPECT_EQ(moment == january ? 11 : 12, hour(session->local_time(moment)));
        // There and back again may differ by one second at most.
        EXPECT_LE(std::abs(moment - session->server_moment(session->local_time(moment))), 1);
    }
}

TEST_F(open_chat, begins_a_forum_with_its_general_topic)
{
    open();
    // That it is one is told with its messages.
    tg_gui_session_open_chat(*session, workshop);
    EXPECT_TRUE(session->open.is_forum);
    EXPECT_EQ(1U, session->open.topic);
    EXPECT_TRUE(messages().ends_with("|Please keep to the topics.|")) << messages();

    EXPECT_EQ("General", state->header.subtitle.view());
    EXPECT_EQ("All chats|Old disks|Soldering|General|", chats());

    state->composer.text = "To all";
    // Stands for an edit under way, which must not be carried into another topic, where the id
    // would mean a different message.
    state->composer.edited_id = 7;
    const std::uint32_t soldering = 3;
    ASSERT_TRUE(tg_gui_session_topic_open(*session, soldering));
    EXPECT_TRUE(messages().ends_with("|Which tip for the small pads?|")) << messages();
    EXPECT_EQ(0U, state->composer.edited_id);
    EXPECT_EQ("", state->composer.text.view());
    EXPECT_EQ("Soldering", state->header.subtitle.view());

    tg_gui_session_open_chat(*session, mira);
    EXPECT_NE(nullptr, row_of(workshop)) << chats();
    // Leaving the forum brings the ordinary chat list back in place of the topics.
    EXPECT_FALSE(state->shows_part);
}

TEST_F(open_chat, shows_a_forum_s_topics_once_telegram_can_tell_of_them)
{
    open();
    // Forgets which chats are forums. As the first history request then breaks off too, the
    // session can't know it yet when the chat opens.
    session->forums = {};
    world.script("messages.getHistory", "close");
    tg_gui_session_open_chat(*session, workshop);
    EXPECT_FALSE(session->open.is_forum);
    state->composer.text = "To all";
    tick();
    EXPECT_TRUE(messages().ends_with("|Please keep to the topics.|")) << messages();
    EXPECT_EQ("General", state->header.subtitle.view());
    EXPECT_EQ("All chats|Old disks|Soldering|General|", chats());
    // Text typed before the forum was recognised stays in the composer when the topics appear.
    EXPECT_EQ("To all", state->composer.text.view());
}

TEST_F(open_chat, waits_for_a_dead_line_only_once)
{
    open();
    world.script("messages.getHistory", "close");
    // Empties the record of calls, so that calls_of sees only what the opening asks.
    world.calls();
    tg_gui_session_open_chat(*session, otto);
    EXPECT_EQ("", messages());
    EXPECT_EQ("No answer from Telegram", state->status.view());
    // After the broken line the opening must not go on to its next request, which could mean a
    // second wait. The next tick fetches the messages instead.
    EXPECT_EQ("", calls_of("messages.getPeerDialogs"));
    tg_gui_session_tick(*session);
    EXPECT_EQ("Did you find the manual?|Yes, in the box with the joysticks.|", messages());
    EXPECT_TRUE(status().starts_with("Live")) << status();
}

TEST_F(open_chat, says_why_a_chat_stays_empty)
{
    open();
    world.script("messages.getHistory", "error 400 CHANNEL_PRIVATE");
    tg_gui_session_open_chat(*session, harbour);
    EXPECT_EQ("", messages());
    // A chat that is closed to the user says so in place of the composer, while refusals that may
    // pass go to the status line.
    EXPECT_EQ("You are not in this chat any more", state->composer.closed.view());
    world.script("messages.getHistory", "error 420 FLOOD_WAIT_5");
    tg_gui_session_open_chat(*session, otto);
    EXPECT_EQ("Telegram refused: FLOOD_WAIT_5", state->status.view());
    // One second more than the five that FLOOD_WAIT_5 asks for.
    clock.pass(std::chrono::seconds(6));
    tick();
    EXPECT_TRUE(status().starts_with("Live")) << status();
    // Also where the first polls have no luck.
    for (int tries = 0; tries < 2; ++tries)
        world.script("messages.getHistory", "error 500 INTERNAL");
    tg_gui_session_open_chat(*session, mira);
    EXPECT_EQ("Telegram refused: INTERNAL", state->status.view());
    for (int tries = 0; tries < 3; ++tries) {
        clock.pass(std::chrono::seconds(6));
        tick();
    }
    EXPECT_EQ("Grüße aus Izmir|", messages());
    EXPECT_TRUE(status().starts_with("Live")) << status();
}

TEST_F(open_chat, shows_a_thread_by_itself)
{
    const std::string root = world.command("history nora amigaevening").back();
    const auto answer = [&](const std::string& text) {
        world.command("as otto messages.sendMessage(peer: @amigaevening, message: \"" + text +
                      "\", random_id: " + std::to_string(text.size()) +
                      ", reply_to: inputReplyToMessage(reply_to_msg_id: " + root.substr(0, root.find(' ')) + "))");
    };
    answer("I come");
    // Belongs to the group but not to the thread, so it must not show up in the rows.
    world.command("say jonas amigaevening Something else");
    open();
    tg_gui_session_open_chat(*session, evening, {.thread = static_cast<std::uint32_t>(std::stoul(root))});
    EXPECT_EQ("I come|", messages());
    EXPECT_EQ("Comments on a post", state->header.subtitle.view());
    // All of them answer the post.
    EXPECT_EQ("", state->messages.rows().front().reply_quote.view());

    answer("With cake");
    tg_gui_session_tick(*session);
    EXPECT_EQ("I come|With cake|", messages());
    world.calls();
    tg_gui_session_read_step(*session);
    // A thread has a read mark of its own, which is set by another method than that of a whole
    // chat.
    EXPECT_NE("", calls_of("messages.readDiscussion"));
}

// --- drafts ---

TEST_F(open_chat, keeps_what_was_begun_in_another_one)
{
    open();
    state->options.markdown = true;
    tg_gui_session_open_chat(*session, mira);
    state->composer.text = "half a **word**";
    state->reply.id = state->messages.rows().front().id;
    tg_gui_session_open_chat(*session, otto);
    EXPECT_EQ("", state->composer.text.view());
    EXPECT_EQ(0U, state->reply.id);
    ASSERT_NE(nullptr, row_of(mira));
    EXPECT_TRUE(row_of(mira)->draft_shown);
    const std::vector<std::string> there = world.command("chats nora");
    // The draft reaches Telegram as plain text without the asterisks. Coming back below must turn
    // its formatting into markup again.
    EXPECT_EQ(1, std::ranges::count(there, "Mira, 1 unread, draft: half a word")) << testing::PrintToString(there);

    tg_gui_session_open_chat(*session, mira);
    EXPECT_EQ("half a **word**", state->composer.text.view());
    EXPECT_EQ("Mira \xDCnsal", state->reply.sender.view());
    world.calls();
    tg_gui_session_open_chat(*session, otto);
    // An unchanged draft is not sent a second time on leaving.
    EXPECT_EQ("", calls_of("messages.saveDraft"));
}

TEST_F(open_chat, loses_no_draft_that_telegram_did_not_take)
{
    open();
    tg_gui_session_open_chat(*session, mira);
    state->composer.text = "written in a tunnel";
    world.script("messages.saveDraft", "error 500 NO_LUCK");
    tg_gui_session_open_chat(*session, otto);
    // Telegram knows of no draft after the refusal. Its answer must not wipe out the one kept
    // here.
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_drafts(*session));
    tg_gui_session_open_chat(*session, mira);
    EXPECT_EQ("written in a tunnel", state->composer.text.view());
    world.calls();
    tg_gui_session_open_chat(*session, otto);
    // The text is the same as before, but it still counts as unsent, so leaving the chat tries
    // again.
    EXPECT_NE("", calls_of("messages.saveDraft"));
}

TEST_F(open_chat, keeps_a_long_draft_whole)
{
    // 6001 characters, more than the 4096 that Telegram allows in one message.
    const std::string text = std::string(3000, 'a') + ' ' + std::string(3000, 'b');
    open();
    tg_gui_session_open_chat(*session, mira);
    state->composer.text = text;
    tg_gui_session_open_chat(*session, otto);
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_fetch_drafts(*session));
    tg_gui_session_open_chat(*session, mira);
    EXPECT_EQ(text, state->composer.text.view());
}

TEST_F(open_chat, follows_a_draft_on_another_device_until_something_else_is_typed)
{
    open();
    tg_gui_session_open_chat(*session, mira);
    // Changes the draft at the data centre, fetches it and lets the composer follow, then gives
    // what the composer shows.
    const auto write_elsewhere = [this](const std::string& text) {
        world.command("draft nora mira " + text);
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_fetch_drafts(*session));
        tg_gui_draft_follow(*session);
        return state->composer.text.view();
    };
    EXPECT_EQ("on the phone", write_elsewhere("on the phone"));
    EXPECT_EQ("on the phone, again", write_elsewhere("on the phone, again"));
    // A draft emptied elsewhere empties the composer too, as nothing of the user's own is in it.
    EXPECT_EQ("", write_elsewhere(""));
    state->composer.text = "here";
    // The composer no longer holds the draft it last followed, so the typed text wins.
    EXPECT_EQ("here", write_elsewhere("there"));
}
