/*
 * Tries the tools around a chat: messages sent later, stickers and places, the bar of pinned
 * messages, translation and the buttons of bots. Each works on the chat that is open and on a list
 * that an earlier call has filled, such as lists.scheduled or the keys of one message. Acting from
 * another chat therefore has to fail. Scripted answers stand in for what the service says in rare
 * cases, and the fixture's clock is moved by hand where a pause matters.
 */
#include "acting_fixture.hpp"
#include "tg_bot_buttons.hpp"
#include "tg_chat_list.hpp"
#include "tg_message_pins.hpp"
#include "tg_scheduled.hpp"
#include "tg_send.hpp"
#include "tg_sticker_list.hpp"
#include "tg_translation.hpp"

namespace {

class message_tools : public acting {
protected:
    // Gives the place in the bar, the number of pinned messages and the text, as in "1/2 Hello",
    // or "none" without a bar.
    std::string bar() const
    {
        const tg_gui_pinned_bar& pinned = state->pinned;
        if (!pinned.present)
            return "none";
        return std::to_string(pinned.index) + '/' + std::to_string(pinned.count) + ' ' + std::string(pinned.text);
    }
};

}  // namespace

// --- later ---

TEST_F(message_tools, send_a_message_later)
{
    // Times are typed and shown in local time, so the zone is fixed to get the same dates
    // everywhere. tzset() makes the change count.
    setenv("TZ", "UTC0", 1);
    tzset();
    constexpr std::time_t some_january = 1800000000;
    // The service's clock is set by its distance from this computer's. 1800000000 is 15 January
    // 2027, 08:00 UTC, so the dates below don't depend on the day of the test.
    world.set_clock(static_cast<int>(some_january - std::time(nullptr)));
    open();
    go_to(mira);
    tg_later_moment moment;
    EXPECT_EQ(tg_later_check::no_time, tg_gui_session_later_when(*session, "soon", moment));
    EXPECT_EQ(tg_later_check::out_of_range, tg_gui_session_later_when(*session, "1/1/2020 10:00", moment));
    EXPECT_EQ(tg_later_check::ok, tg_gui_session_later_when(*session, tg_gui_session_later_suggest(*session), moment));
    // The suggestion is about an hour ahead. It may be off by five minutes, as for a rounded time,
    // and by one second that passes meanwhile.
    EXPECT_NEAR(static_cast<double>(session->server_time() + 3600), moment.date, 301);
    // A time that has passed is another year's, and says so.
    EXPECT_EQ(tg_later_check::ok, tg_gui_session_later_when(*session, "1/1 0:00", moment));
    // Midnight of 1 January has passed on 15 January 2027, so a date without a year means 2028.
    EXPECT_EQ("01/01/2028 00:00", moment.shown);

    const std::string rows = messages();
    tg_sent sent;
    const auto now = static_cast<std::uint32_t>(session->server_time());
    // Sent in another order than they are due: "first" is an hour ahead, "**second**" two and
    // "third" two and a half. The list has to be sorted by date.
    for (const auto& [text, ahead] : {std::pair{"**second**", 7200U}, {"first\nline", 3600U}, {"third", 9000U}})
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, text, {.schedule_date = now + ahead}, sent));
    // What is sent later must not show up among the messages of the chat yet.
    EXPECT_EQ(rows, messages());

    ASSERT_EQ(tg_outcome::answered, tg_gui_session_later_list(*session));
    // A reference, so that the checks below see the list shrink with each act.
    std::vector<tg_scheduled_message>& list = session->lists.scheduled;
    ASSERT_EQ(3U, list.size());
    EXPECT_EQ("first line", list[0].text.view());
    EXPECT_TRUE(tg_gui_session_later_line(*session, list[0]).view().ends_with("  first line"));

    // Another chat has messages with the same numbers.
    const std::uint32_t first = list[0].id;
    go_to(otto);
    // The number was read in Mira's chat. In Otto's it could mean a different message, so nothing
    // may be done with it.
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_later_act(*session, first, tg_later_act::send_now));
    go_to(mira);
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_later_act(*session, first, tg_later_act::send_now));
    EXPECT_TRUE(has(newest("mira nora"), "first"));
    // "first" has gone, so "second" has moved to the front, and discarding it leaves "third".
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_later_act(*session, list[0].id, tg_later_act::discard));
    ASSERT_EQ(1U, list.size());
    EXPECT_EQ("third", list[0].text.view());

    // Done, but the answer is lost.
    const std::uint32_t third = list[0].id;
    world.script("messages.sendScheduledMessages", "foreign answer; close");
    // Without an answer nobody knows whether it was sent, so the message stays in the list and
    // isn't reported as gone.
    EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_later_act(*session, third, tg_later_act::send_now));
    EXPECT_FALSE(tg_gui_session_later_had_gone(*session));
    ASSERT_EQ(1U, list.size());
    // The second try finds no such message any more. This refusal tells that it had gone already,
    // so it leaves the list.
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_later_act(*session, third, tg_later_act::send_now));
    EXPECT_TRUE(tg_gui_session_later_had_gone(*session));
    EXPECT_TRUE(list.empty());

    // All of many.
    for (std::uint32_t day = 1; day <= 12; ++day)
        EXPECT_EQ(tg_outcome::answered,
                  tg_gui_session_send(*session, std::to_string(day), {.schedule_date = now + day * 86400}, sent));
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_later_list(*session));
    ASSERT_EQ(12U, list.size());
    EXPECT_EQ("1", list.front().text.view());
    // Sorted by date and not by text, where "12" would come right after "1".
    EXPECT_EQ("12", list.back().text.view());
}

// --- what is ready to be sent ---

TEST_F(message_tools, send_stickers_and_places)
{
    open();
    go_to(mira);
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_media_list(*session, tg_media_kind::stickers));
    const std::size_t count = session->lists.media.count;
    ASSERT_NE(0U, count);
    EXPECT_TRUE(tg_gui_session_media_label(*session, 0, tg_media_kind::stickers).view().starts_with("Sticker 1 "));
    // The places run from 0 to count - 1. At count itself the label is empty, and sending fails.
    EXPECT_EQ("", tg_gui_session_media_label(*session, count, tg_media_kind::stickers).view());
    hear("mira");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_media_send(*session, 0));
    EXPECT_TRUE(has(heard_by("mira"), "messageMediaDocument"));
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_media_send(*session, count));

    // Degrees are given in millionths, so this is 52.52 north and 13.405 east.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send_location(*session, {52'520'000, 13'405'000}));
    EXPECT_TRUE(has(heard_by("mira"), "messageMediaGeo"));
    // A millionth of a degree beyond the pole, which is just out of range.
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_send_location(*session, {90'000'001, 0}));

    // Fills in the record by hand, because the label is made from it: 125 seconds are 2:05.
    session->lists.media.document_list[0].duration = 125;
    session->lists.media.document_list[0].width = 640;
    session->lists.media.document_list[0].height = 360;
    EXPECT_EQ("GIF 1  2:05 640x360", tg_gui_session_media_label(*session, 0, tg_media_kind::gifs).view());
}

// --- pins ---

TEST_F(message_tools, pin_messages_before_the_search_knows_it)
{
    const char* const nothing = "answer messages.messages(messages: [], chats: [], users: [])";
    open();
    go_to(garden);
    const std::span rows = state->messages.rows();
    const std::uint32_t first = rows[0].id;
    const std::uint32_t second = rows[1].id;
    tg_gui_session_pinned_step(*session);
    EXPECT_EQ("none", bar());

    // From here on, so that the update found below can only come from this pin.
    hear("mira");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_pin_message_as(*session, first, true, tg_pin_reach::quiet));
    EXPECT_TRUE(has(heard_by("mira"), "updatePinnedMessages"));
    EXPECT_EQ("1/1 Who waters the tomatoes this week?", bar());
    // The search doesn't know the new pin yet. Its empty answer must not wipe out what the session
    // has just done itself.
    world.script("messages.search", nothing);
    tg_gui_session_pinned_step(*session);
    EXPECT_EQ("1/1 Who waters the tomatoes this week?", bar());

    // Mira's is told by an update.
    const std::string her_id = std::to_string(std::stoul(world.command("history mira garden 3").back()));
    // Each person has their own number for the same message, so hers comes from her history, and
    // Nora's is checked against "second" below.
    world.command("as mira messages.updatePinnedMessage(peer: @garden, id: " + her_id + ")");
    tick();
    // The newer message comes first, whatever the order in which they were pinned. The next step
    // leads to the older one.
    EXPECT_EQ("1/2 I do. The key is under the third pot.", bar());
    EXPECT_TRUE(tg_gui_session_message_pinned(*session, second));
    tg_gui_session_pinned_next(*session);
    EXPECT_EQ("2/2 Who waters the tomatoes this week?", bar());

    EXPECT_EQ(tg_outcome::answered, tg_gui_session_pin_message_as(*session, first, false, tg_pin_reach::quiet));
    EXPECT_EQ("1/1 I do. The key is under the third pot.", bar());
    // Deleting the last pinned message has to empty the bar, even though nobody unpinned it.
    world.command("delete mira garden " + her_id);
    tick();
    EXPECT_EQ("none", bar());
    go_to(mira);
    EXPECT_EQ("none", bar());

    world.script("messages.search", "error 500 NO_LUCK");
    tg_gui_session_pinned_step(*session);
    world.calls();
    // Right after a failed search another step sends nothing, so an error doesn't lead to a call
    // on every step. Once five seconds have passed, the search is tried again.
    tg_gui_session_pinned_step(*session);
    EXPECT_EQ("", calls_of("messages.search"));
    clock.pass(std::chrono::seconds(5));
    tick();
    EXPECT_NE("", calls_of("messages.search"));
}

TEST_F(message_tools, show_what_became_of_a_pinned_message)
{
    open();
    go_to(mira);
    const std::string id = world.command("say mira nora Ahoy").back();
    world.command("as mira messages.updatePinnedMessage(peer: @nora, id: " + id + ")");
    tick();
    EXPECT_EQ("1/1 Ahoy", bar());
    // The bar keeps a copy of the text, which has to follow when the message is edited.
    world.command("edit mira nora " + id + " Ahoy there");
    tick();
    tg_gui_session_pinned_step(*session);
    EXPECT_EQ("1/1 Ahoy there", bar());
}

TEST_F(message_tools, show_how_many_messages_are_pinned_also_where_the_bar_has_no_room_for_all)
{
    // The bar holds 50 messages, and two more than that are pinned, so the number shown can't be
    // the number held.
    constexpr int in_bar = 50;
    for (int number = 1; number <= in_bar + 2; ++number) {
        const std::string id = world.command("say mira garden Rule " + std::to_string(number)).back();
        world.command("as mira messages.updatePinnedMessage(peer: @garden, silent: true, id: " + id + ")");
    }
    // The newest message isn't pinned at first. It is the one more that is pinned at the end.
    world.command("say mira garden No fires");
    open();
    go_to(garden);
    tg_gui_session_pinned_step(*session);
    EXPECT_EQ("1/52 Rule 52", bar());
    // 49 steps lead from place 1 to place 50, and from "Rule 52" to "Rule 3". Rules 1 and 2 are
    // counted but have no place in the bar, so the next step goes back to the first.
    for (int number = 1; number < in_bar; ++number)
        tg_gui_session_pinned_next(*session);
    EXPECT_EQ("50/52 Rule 3", bar());
    tg_gui_session_pinned_next(*session);
    EXPECT_EQ("1/52 Rule 52", bar());

    // One more, before and after Telegram has counted it.
    const std::uint32_t newest = state->messages.rows().back().id;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_pin_message_as(*session, newest, true, tg_pin_reach::quiet));
    EXPECT_EQ("1/53 No fires", bar());
    // The search now counts the new pin as well. The number must stay at 53 and not become 54.
    tg_gui_session_pinned_step(*session);
    EXPECT_EQ("1/53 No fires", bar());
}

// --- other people's words ---

TEST_F(message_tools, translate)
{
    open();
    go_to(otto);
    tg_message_text text;
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_translate(*session, state->messages.rows().front().id, text));
    EXPECT_EQ("[en] Did you find the manual?", text.view());
    world.script("messages.translateText", "error 400 TO_LANG_INVALID");
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_translate(*session, state->messages.rows().front().id, text));
    // The earlier translation is cleared, so it can't be taken for that of the message that was
    // refused.
    EXPECT_EQ("", text.view());
}

TEST_F(message_tools, press_the_buttons_of_a_bot)
{
    constexpr tg_peer ferries{tg_peer_kind::user, 1005};
    world.command("say nora ferries /start");
    open();
    go_to(ferries);
    clock.pass(std::chrono::seconds(2));
    // The bot answers on its own time. This waits up to 50 times a tenth of a second for a message
    // that has buttons.
    for (int i = 0; i < 50 && state->messages.rows().back().extras.buttons == 0; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        tick();
    }
    const std::uint32_t question = state->messages.rows().back().id;
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_keys(*session, question));
    // What each button has to lead to, in the order of their places: the loop below presses one
    // after the other, starting at 0.
    struct {
        tg_key_end end;
        const char* text;
    } const presses[] = {
        {tg_key_end::says, "At half past ten."},
        {tg_key_end::alerts, "No ferries today!"},
        {tg_key_end::opens_link, "https://localhost/ferries"},
        {tg_key_end::done, ""},
        {tg_key_end::failed, ""},
    };
    std::size_t place = 0;
    for (const auto& [end, text] : presses) {
        const tg_key_answer answer = tg_gui_session_key_press(*session, place++);
        // The place has been counted up already, so a failure names the first button as 1.
        EXPECT_EQ(end, answer.end) << place;
        EXPECT_EQ(text, answer.text);
    }
    // What else the service says of a bot that is silent.
    world.script("messages.getBotCallbackAnswer", "error -503 Timeout");
    // A bot that doesn't answer in time isn't an error for the one who pressed: the press counts
    // as done.
    EXPECT_EQ(tg_key_end::done, tg_gui_session_key_press(*session, 0).end);

    // One that writes for the user.
    world.script("messages.getHistory",
                 "answer messages.messages(messages: [message(id: " + std::to_string(question) +
                     ", peer_id: peerUser(user_id: 1005), date: 5, message: \"Where from?\", reply_markup: "
                     "replyInlineMarkup(rows: [keyboardButtonRow(buttons: [keyboardButton(text: \"Harbour\")])]))], "
                     "chats: [], users: [])");
    // Reads the buttons of the message again, this time from the scripted history, so place 0 is
    // now "Harbour".
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_keys(*session, question));
    world.script("messages.sendMessage", "foreign answer; close");
    // Twice, because the sending is repeated once. With both answers lost the press stays
    // unconfirmed, although the word has arrived in the chat.
    world.script("messages.sendMessage", "foreign answer; close");
    EXPECT_EQ(tg_key_end::unconfirmed, tg_gui_session_key_press(*session, 0).end);
    EXPECT_TRUE(has(newest("nora ferries"), "Harbour"));
    EXPECT_EQ(tg_key_end::done, tg_gui_session_key_press(*session, 0).end);
    go_to(mira);
    // The buttons belong to the chat with the bot, so after a change of chat the same place must
    // not write anything.
    EXPECT_EQ(tg_key_end::failed, tg_gui_session_key_press(*session, 0).end);

    // In a group it hears nothing else.
    go_to(garden);
    const std::string id = std::to_string(state->messages.rows().back().id);
    world.script("messages.getHistory",
                 "answer messages.messages(messages: [message(id: " + id +
                     ", peer_id: peerChat(chat_id: 2001), date: 5, message: \"Where from?\", reply_markup: "
                     "replyKeyboardMarkup(rows: [keyboardButtonRow(buttons: [keyboardButton(text: \"Harbour\")])]))], "
                     "chats: [], users: [])");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_keys(*session, state->messages.rows().back().id));
    world.calls();
    EXPECT_EQ(tg_key_end::done, tg_gui_session_key_press(*session, 0).end);
    // The word has to go out as a reply to the message with the buttons, or the bot in a group
    // wouldn't get it.
    EXPECT_TRUE(has(calls_of("messages.sendMessage"), "inputReplyToMessage(reply_to_msg_id: " + id + ")"));
}
