// What others do, and the user on his other devices, while he looks at a chat.
#include <ctime>
#include <functional>

#include "session_fixture.hpp"
#include "tg_comments.hpp"
#include "tg_found_chat.hpp"
#include "tg_gui_commands.hpp"
#include "tg_place_page.hpp"
#include "tg_send.hpp"

namespace {

// The constructor opens the session, enters Mira's chat and ticks once, so a test starts with that
// chat on show. Tests then change the world by command and wait with comes() until the state
// follows.
class news : public session_fixture {
protected:
    news()
    {
        open();
        go_to(mira);
        tick();
    }

    // Without being asked for.
    bool comes(const std::function<bool()>& shows)
    {
        // Ten milliseconds a try and 500 tries give an event about five seconds to arrive. The
        // condition is tested before the first sleep, so what already shows costs no wait.
        constexpr timespec moment{0, 10'000'000};
        for (int tries = 0; tries < 500 && !shows(); ++tries) {
            nanosleep(&moment, nullptr);
            // This takes in what the service sent but doesn't tick. A condition that depends on
            // the session's own periodic work has to call tick() itself.
            tg_gui_session_receive_pending(*session);
        }
        // The condition is asked once more after the loop, so it also runs again after it has
        // held. It must bear being repeated.
        return shows();
    }
    // A new connection learns it.
    void set_service_clock(int seconds_ahead)
    {
        // The clock is set before the line is cut, because the offset is learned while connecting
        // again.
        world.set_clock(seconds_ahead);
        world.command("hang_up");
        EXPECT_TRUE(comes([&] {
            tick();
            // One second of play is left, since the two clocks may be read on different sides of a
            // full second.
            return std::abs(session->context.time_offset - seconds_ahead) <= 1;
        })) << session->context.time_offset;
    }
    const tg_gui_message_row& last() const { return state->messages.rows().back(); }
    // A chat without a row gives -1, so that waiting for 0 unread can't succeed just because the
    // chat is missing from the list.
    int unread(const tg_peer& chat) const { return row_of(chat) != nullptr ? row_of(chat)->unread : -1; }
};

std::string last_seen_now()
{
    // The text follows the time zone of the process, so a test that changes TZ has to call tzset()
    // before this.
    const std::time_t now = std::time(nullptr);
    std::array<char, 32> text;
    // strftime returns the length it wrote, and the string is built from exactly that many
    // characters of the otherwise unset array.
    return {text.data(), std::strftime(text.data(), text.size(), "last seen at %H:%M", std::localtime(&now))};
}

// A command for the world, and the condition that holds once the window has followed it.
struct event {
    std::string line;  // for the world
    std::function<bool()> shows;
};

}  // namespace

TEST_F(news, reach_the_window)
{
    // Mira's message goes first and the user's own second, so the last row can show the read mark
    // and the one above it can be edited and deleted.
    world.command("say mira nora Ahoy");
    world.command("say nora mira Hello");
    tick();
    ASSERT_EQ("Hello", last().text.view()) << messages();
    // The history runs from the newest to the oldest, so the back is her own message and the front
    // the user's answer. The first four characters of a line are taken as the id, which holds
    // while ids have four digits.
    const std::vector<std::string> ids = world.command("history mira nora 2");
    const std::string her_own = ids.back().substr(0, 4);
    const std::string answer = ids.front().substr(0, 4);
    // Counts from 1 at the last row: with two rows, text_of(2) is the first. The argument must lie
    // between 1 and the number of rows.
    const auto text_of = [this](std::size_t from_end) {
        const std::span rows = state->messages.rows();
        return std::string(rows[rows.size() - from_end].text);
    };
    // The order counts, for the events build on each other. The deletion looks for the text that
    // the edit made, and reading Otto's chat needs the unread message sent before. Archiving him
    // comes last, because his row is gone then and the earlier conditions follow its pointer.
    const event events[] = {
        // in the open chat
        {"edit mira nora " + her_own + " Ahoy there", [&] { return text_of(2) == "Ahoy there"; }},
        {"type mira nora", [&] { return state->header.activity.view().ends_with(" is typing..."); }},
        {"online mira", [&] { return state->header.subtitle == "online"; }},
        {"offline mira", [&] { return state->header.subtitle.view().starts_with("last seen at "); }},
        {"read mira nora", [&] { return last().delivery == tg_gui_delivery::read; }},
        {"as mira messages.sendReaction(peer: @nora, msg_id: " + answer +
             ", reaction: [reactionEmoji(emoticon: \"👍\")])",
         [&] { return last().reactions.count == 1; }},
        {"delete mira nora " + her_own, [&] { return text_of(1) == "Hello" && text_of(2) != "Ahoy there"; }},
        // in others
        {"say otto nora Where are you?",
         [&] { return unread(otto) == 1 && row_of(otto)->preview == "Where are you?"; }},
        {"say otto garden All of you!", [&] { return unread(garden) > 0 && row_of(garden)->fresh; }},
        {"say jonas harbournews No ferry today", [&] { return row_of(harbour)->preview == "No ferry today"; }},
        // by the user himself, elsewhere
        {"draft nora mira On my", [&] { return state->composer.text == "On my"; }},
        {"read nora otto", [&] { return unread(otto) == 0; }},
        {"draft nora otto Here I", [&] { return row_of(otto)->draft_shown && row_of(otto)->preview == "Here I"; }},
        {"as nora messages.toggleDialogPin(pinned: true, peer: inputDialogPeer(peer: @garden))",
         [&] { return row_of(garden)->pinned && state->chats.rows().front().peer == garden; }},
        {"as nora messages.markDialogUnread(unread: true, peer: inputDialogPeer(peer: @otto))",
         [&] { return row_of(otto)->marked_unread; }},
        {"as nora account.updateNotifySettings(peer: inputNotifyPeer(peer: @otto), settings: "
         "inputPeerNotifySettings(mute_until: 2147483647))",
         [&] { return row_of(otto)->muted; }},
        {"as nora messages.updateDialogFilter(id: 2, filter: dialogFilter(id: 2, title: textWithEntities(text: "
         "\"Friends\"), include_peers: [@otto]))",
         [&] { return state->sidebar.has_folders; }},
        {"as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @otto, folder_id: 1)])",
         [&] { return row_of(otto) == nullptr && state->sidebar.archive_available; }},
    };
    // The next command is given after the wait for the last one has ended, so a condition is met
    // by its own event and not by a later one.
    for (const event& each : events) {
        world.command(each.line);
        // What is streamed here is evaluated only on failure. It reads the garden's row, so that
        // chat has to stay in the list through all events.
        EXPECT_TRUE(comes(each.shows)) << each.line << '\n'
                                       << chats() << '\n'
                                       << messages() << unread(garden) << row_of(garden)->fresh
                                       << world.command("chats nora").size();
    }
}

// The messages are read again only when he rests.
TEST_F(news, stand_in_the_open_place_while_the_user_types)
{
    // A topic of 0 stands for a chat that is opened whole. The last case is reached through the
    // channel whose post the comments belong to.
    const struct {
        tg_peer chat;
        std::uint32_t topic;
        std::string line;
        const char* sender;
    } cases[] = {
        {mira, 0, "say mira nora One", "Mira \xDCnsal"},
        {garden, 0, "say jonas garden Two", "Jonas"},
        {workshop, 3,
         "as otto messages.sendMessage(peer: @workshop, message: \"Three\", random_id: 3, reply_to: "
         "inputReplyToMessage(reply_to_msg_id: 3))",
         "Otto Brandt"},
        {harbour_talk, 2,
         "as otto messages.sendMessage(peer: @talk, message: \"Four\", random_id: 4, reply_to: "
         "inputReplyToMessage(reply_to_msg_id: 2))",
         "Otto Brandt"},
    };
    for (const auto& [chat, topic, line, sender] : cases) {
        // The discussion group isn't visited itself. Its case starts in the channel, and the
        // comments are opened from there once the user has joined the group.
        tg_gui_session_visit(*session, chat == harbour_talk ? harbour : chat);
        if (chat == garden)
            // Nobody here has read of him.
            world.command("as otto messages.addChatUser(chat_id: 2001, user_id: @jonas, fwd_limit: 0)");
        else if (chat == workshop)
            tg_gui_session_topic_open(*session, topic);
        else if (chat == harbour_talk && !world.command("as nora channels.joinChannel(channel: @talk)").empty()) {
            // Without the comments open, the rows would be those of the channel and the checks
            // below would say nothing about comments.
            ASSERT_EQ(tg_way_end::opened, tg_gui_session_open_comments(*session, 1));
        }
        // The count is taken before anything is sent, so that the wait needs a new row and isn't
        // satisfied by an old one from the same sender.
        const std::int32_t before = state->messages.count;
        // What comes into another topic first stands there.
        world.command("say otto workshop Elsewhere");
        // Mira types in the forum without naming a topic. The header must stay empty, even while
        // another topic of that forum is open.
        world.command("as mira messages.setTyping(peer: @workshop, action: sendMessageTypingAction())");
        world.command(line);
        // There is no tick in this condition, so the message has to get into the open place from
        // what was received alone, together with its sender's name.
        EXPECT_TRUE(comes([&] { return state->messages.count > before && last().sender == sender; }))
            << line << '\n'
            << messages() << last().sender.view();
        EXPECT_EQ(messages().npos, messages().find("Elsewhere"));
        EXPECT_EQ("", state->header.activity.view());
    }
}

// The short form in which texts come tells no names, and the chat can't always be read at once.
TEST_F(news, put_nobodys_words_into_anothers_mouth)
{
    // The refusal is scripted before the command, so that it already waits when the news leads to
    // a reading of the history. The row then has to be right without that reading.
    const auto brings = [this](const std::string& line, const std::function<bool()>& shows) {
        world.script("messages.getHistory", "error 420 FLOOD_WAIT_7");
        world.command(line);
        return comes([&] {
            tick();
            return shows();
        });
    };
    // Jonas joins first, and the count of 2 is waited for, so that his message below is recognised
    // by the step to 3.
    world.command("as otto messages.addChatUser(chat_id: 2001, user_id: @jonas, fwd_limit: 0)");
    EXPECT_TRUE(comes([&] {
        tick();
        return unread(garden) == 2;
    }));
    // The text itself looks like a line of Otto's. Jonas's name has to stand before it, or the
    // words would seem to be Otto's.
    EXPECT_TRUE(brings("say jonas garden Otto Brandt: Sold.", [&] { return unread(garden) == 3; }));
    tg_gui_reply_text told;
    // The reply holds the chat's title, a tab, and then the preview as the chat list has it, with
    // the sender in front in a group.
    tg_gui_rexx_news_text(*state, told);
    EXPECT_EQ("Garden club\tJonas: Otto Brandt: Sold.", told);
    EXPECT_EQ("Jonas: Otto Brandt: Sold.", row_of(garden)->preview);

    world.command("say otto mira I owe you 100");
    // The forward is made in Mira's name, so the id is taken from the history as she has it with
    // Otto.
    const std::string id = world.command("history mira otto 1").front().substr(0, 4);
    // The forwarding line stands between two \035 characters ahead of the text, and messages()
    // closes a row with a bar. Otto has to be named, though Mira sent it.
    EXPECT_TRUE(
        brings("as mira messages.forwardMessages(from_peer: @otto, id: [" + id + "], random_id: [5], to_peer: @nora)",
               [&] { return messages().ends_with("\035Forwarded from Otto Brandt\035\nI owe you 100|"); }))
        << messages();
    world.command("say nora mira Lunch?");
    const std::string own = world.command("history mira nora 1").front().substr(0, 4);
    EXPECT_TRUE(
        brings("as mira messages.sendMessage(peer: @nora, message: \"Gladly\", random_id: 6, reply_to: "
               "inputReplyToMessage(reply_to_msg_id: " +
                   own + "))",
               [&] { return messages().ends_with("Gladly|"); }));
    // The quote names the user, who wrote the question, and not Mira, who answers it.
    EXPECT_EQ("Nora Falk: Lunch?", last().reply_quote.view());

    go_to(garden);
    // In the open group the row itself is checked, while the first part of the test looked at the
    // list and the spoken news.
    ASSERT_TRUE(brings("say jonas garden Sold, I say.", [&] { return messages().ends_with("Sold, I say.|"); }))
        << messages();
    EXPECT_EQ("Jonas", last().sender);
}

TEST_F(news, bring_the_whole_message_that_was_edited)
{
    session->wishes.inline_photos = true;
    world.command("picture mira nora 2 1200 900");
    // A picture without a caption replaces its text. The flag is the thing that the edits below
    // turn off and on again.
    ASSERT_TRUE(comes([&] { return last().extras.picture && last().extras.picture->replaces_text; }));
    const std::string id = world.command("history mira nora 1").front().substr(0, 4);
    // The row's id is kept to show that an edit changes the same row and doesn't add another.
    const std::uint32_t row = last().id;
    // Another message follows, so the picture is the last row but one and can't be mistaken for
    // the newest.
    world.command("say mira nora Look!");
    // The first pass gives a caption, so replaces_text has to become false. The second takes it
    // away, and it has to be true again.
    for (const std::string caption : {"The harbour", ""}) {
        world.command("as mira messages.editMessage(peer: @nora, id: " + id + ", message: \"" + caption + "\")");
        // The row is looked up anew at each call, as the rows may have changed since the last try.
        const auto photo = [&] { return state->messages.rows()[state->messages.rows().size() - 2]; };
        EXPECT_TRUE(comes([&] {
            return photo().id == row && photo().extras.picture->replaces_text == caption.empty();
        })) << messages();
    }
    // One that isn't there stays away.
    go_to(mira);
    // With the rows cleared, the edited message has no row that the edit could belong to.
    tg_gui_session_clear_rows(*session);
    world.command("edit mira nora " + id + " Elsewhere");
    // This message is sent after the edit. When it shows, the edit has had its chance to appear,
    // and the comparison of all rows proves that it didn't.
    world.command("say mira nora Here");
    EXPECT_TRUE(comes([&] { return state->messages.count > 0 && last().text == "Here"; }));
    EXPECT_EQ("Here|", messages());
}

TEST_F(news, hide_what_a_spoiler_hides)
{
    // In "It was the gardener, they say" the spoiler begins at 7, behind "It was ", and covers the
    // 12 characters of "the gardener". Three dots take their place, and the bold first word is
    // left as it is.
    constexpr std::string_view told = "It was ..., they say";
    const auto news_text = [this] {
        tg_gui_reply_text reply;
        tg_gui_rexx_news_text(*state, reply);
        return std::string(reply);
    };
    // Counts up with each message, so that no two share a random_id and none is taken for a
    // repetition.
    int written = 0;
    const auto write = [&](const std::string& who, const std::string& where, const std::string& reply = "") {
        world.command("as " + who + " messages.sendMessage(peer: @" + where +
                      ", random_id: " + std::to_string(++written) +
                      ", message: \"It was the gardener, they say\", entities: [messageEntityBold(length: 2), "
                      "messageEntitySpoiler(offset: 7, length: 12)]" +
                      reply + ")");
        tick(2);
    };
    write("otto", "nora");
    EXPECT_EQ("Otto Brandt\t" + std::string(told), news_text());
    EXPECT_EQ(told, row_of(otto)->preview.view());
    write("otto", "garden");
    EXPECT_EQ("Garden club\tOtto Brandt: " + std::string(told), news_text());
    EXPECT_EQ("Otto Brandt: " + std::string(told), row_of(garden)->preview.view());

    go_to(otto);
    const std::string id = world.command("history otto nora 1").front().substr(0, 4);
    write("otto", "nora", ", reply_to: inputReplyToMessage(reply_to_msg_id: " + id + ")");
    EXPECT_EQ("Otto Brandt: " + std::string(told), last().reply_quote.view());
    // Here the quoted part is hidden from end to end, so nothing but the dots remains behind the
    // name.
    write("otto", "nora",
          ", reply_to: inputReplyToMessage(reply_to_msg_id: " + id +
              ", quote_text: \"the gardener\", quote_entities: [messageEntitySpoiler(length: 12)])");
    EXPECT_EQ("Otto Brandt: ...", last().reply_quote.view());
    tg_gui_reply_text reply;
    tg_gui_rexx_last_text(*state, reply);
    EXPECT_EQ("Otto Brandt\t" + std::string(told), reply.view());

    state->options.markdown = true;
    tg_sent sent;
    // The user's own message has its spoiler written as markdown. It must be hidden in the kept
    // last message as well, though it never came in from outside.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, "It was ||the gardener||, they say", {}, sent));
    EXPECT_EQ(told, session->last_messages.find(otto)->text);
}

TEST_F(news, bring_votes)
{
    world.command(
        "as mira messages.sendMedia(peer: @nora, random_id: 9, media: inputMediaPoll(poll: poll(id: 5, question: "
        "textWithEntities(text: \"Tea?\"), answers: [pollAnswer(text: textWithEntities(text: \"Yes\"), option: "
        "x\"01\"), "
        "pollAnswer(text: textWithEntities(text: \"No\"), option: x\"02\")])))");
    tick();
    // A copy is needed, because the row's text is what the vote will change.
    const std::string before(last().text);
    EXPECT_NE(before.npos, before.find("Tea?"));
    // The vote is given in the user's name but past this session, so the new count can reach the
    // window only as news.
    world.command("as nora messages.sendVote(peer: @mira, msg_id: " + std::to_string(last().id) +
                  ", options: [x\"01\"])");
    EXPECT_TRUE(comes([&] { return last().text != before; })) << before;
}

TEST_F(news, name_who_is_typing)
{
    // An empty end means that no message follows and the notice has to go by time alone.
    const struct {
        tg_peer chat;
        const char* line;
        const char* activity;
        const char* end;  // or the time that passes
    } cases[] = {{mira, "type mira nora", "Mira \xDCnsal is typing...", "say mira nora Here I am"},
                 {garden, "type otto garden", "Otto Brandt is typing...", "say otto garden Here I am"},
                 {evening, "type jonas amigaevening", "Jonas is typing...", ""}};
    for (const auto& [chat, line, activity, end] : cases) {
        go_to(chat);
        // Nothing may be left over from the chat of the case before.
        EXPECT_EQ("", state->header.activity.view());
        world.command(line);
        EXPECT_TRUE(comes([&] { return state->header.activity == activity; })) << state->header.activity.view();
        if (*end != '\0')
            world.command(end);
        else
            clock.pass(std::chrono::seconds(7));
        EXPECT_TRUE(comes([&] { return state->header.activity.empty(); })) << state->header.activity.view();
    }
    // In another chat than the open one.
    world.command("type mira nora");
    // The channel of the last case is still open here, so Mira's typing belongs to a chat that
    // isn't shown.
    tick();
    EXPECT_EQ("", state->header.activity.view());
}

TEST_F(news, end_typing_also_while_they_ask_who_it_is)
{
    go_to(evening);
    // While the session asks who user 77 is, his message comes in ahead of the answer. The typing
    // is over by then, and the name that arrives late mustn't bring it back.
    world.script("channels.getParticipants",
                 "updates(updates: [updateNewChannelMessage(message: message(id: 9999, from_id: peerUser(user_id: 77), "
                 "peer_id: peerChannel(channel_id: 3001), message: \"Here I am\"), pts: 0, pts_count: 0)]); answer");
    world.push(
        "updateShort(update: updateChannelUserTyping(channel_id: 3001, from_id: peerUser(user_id: 77), action: "
        "sendMessageTypingAction()))");
    // Collects what the header showed at each try, so that even a notice that appeared briefly is
    // found at the end.
    std::string activity;
    EXPECT_TRUE(comes([&] {
        activity += state->header.activity;
        return last().text == "Here I am";
    }));
    EXPECT_EQ("", activity);
}

TEST_F(news, are_dated_by_the_users_clock)
{
    // Two of the zones differ from UTC by more than whole hours, and the last clock is over an
    // hour behind. Either one, if applied wrongly, changes the minutes shown.
    const struct {
        const char* zone;
        int clock;  // of the service, in seconds ahead
    } cases[] = {{"UTC0", 0}, {"Asia/Kolkata", 90}, {"America/St_Johns", -4000}};
    for (const auto& [zone, seconds_ahead] : cases) {
        setenv("TZ", zone, 1);
        tzset();
        set_service_clock(seconds_ahead);
        // The minute can turn while the commands run, so the times before and after are both
        // accepted.
        const std::string before = last_seen_now();
        world.command("online mira");
        world.command("offline mira");
        const std::string after = last_seen_now();
        const auto& shown = state->header.subtitle;
        EXPECT_TRUE(comes([&] { return shown == before || shown == after; })) << zone << ' ' << shown.view();
        // Both sides are local times in seconds and may differ by one, as they are read one after
        // the other.
        EXPECT_NEAR(static_cast<double>(tg_platform_local_epoch()),
                    static_cast<double>(tg_gui_session_display_now(*session)), 1);
    }
}

TEST_F(news, of_the_lists_outlast_a_line_that_dies_and_a_pause)
{
    bool is_pinned = false;
    // The first pass pins and the second unpins, so each trouble meets a real change and the old
    // state can't pass for the new one.
    for (const char* const trouble : {"close", "error 420 FLOOD_WAIT_1"}) {
        is_pinned = !is_pinned;
        // The trouble hits the reading of the pinned chats, which has to be tried again. The ticks
        // in the wait below give it the occasion.
        world.script("messages.getPinnedDialogs", trouble);
        world.command(std::string("as nora messages.toggleDialogPin(") + (is_pinned ? "pinned: true, " : "") +
                      "peer: inputDialogPeer(peer: @garden))");
        EXPECT_TRUE(comes([&] {
            tick();
            return row_of(garden)->pinned == is_pinned;
        })) << trouble;
    }
}

TEST_F(news, keep_their_minute_whatever_an_answer_takes)
{
    // Ten hours are 36000 seconds. In UTC the local time has to be the same number, although the
    // measured offset is a few seconds and may itself be off by one.
    constexpr std::int64_t ten_o_clock = 36000;
    setenv("TZ", "UTC0", 1);
    tzset();
    for (const int seconds_ahead : {-2, 0, 3}) {
        set_service_clock(seconds_ahead);
        EXPECT_EQ(ten_o_clock, session->local_time(ten_o_clock));
    }
}
