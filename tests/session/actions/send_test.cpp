/*
 * Sends, forwards and repeats messages while the simulated server loses, delays or refuses its
 * answers, and checks that the user gets one message and a true outcome. A test queues the fate of
 * the next tries with world.script or world.lose_message, sends, and then compares the outcome
 * with the history that the server really holds. Across sends, the composer's text, the remembered
 * unanswered message and the fixture's clock decide whether the same words are a repetition or a
 * new message. Steps still queued at the end of a case would hit the next one, so some tests clear
 * them with the script command.
 */
#include "tg_send.hpp"

#include <algorithm>
#include <functional>

#include "acting_fixture.hpp"
#include "tg_chat_list.hpp"
#include "tg_gui_editing.hpp"
#include "tg_message_changes.hpp"

namespace {

class sending : public acting {
protected:
    // Each call writes its details into the shared member sent, so that one describes the last
    // send made through here.
    tg_outcome send(std::string_view text, const tg_sending& how = {})
    {
        return tg_gui_session_send(*session, text, how, sent);
    }
    // What the user has typed, by his key.
    tg_outcome send_typed(const tg_sending& how = {})
    {
        // Marks the text as the composer's own. It is handed over as a copy, so a change to the
        // composer during the send can't alter it.
        tg_sending typed = how;
        typed.is_typed = true;
        return send(std::string(state->composer.text.view()), typed);
    }
    // Counts in the last 50 lines of the server's history, whatever the session believes. Only the
    // end of a line is compared, so the texts of a test must not end in one another after a colon
    // and a space.
    std::ptrdiff_t messages_with(const std::string& text, const std::string& person_and_chat)
    {
        const std::vector<std::string> all = world.command("history " + person_and_chat + " 50");
        return std::ranges::count_if(all, [&text](const std::string& line) { return line.ends_with(": " + text); });
    }

    tg_sent sent;
};

}  // namespace

TEST_F(sending, puts_a_message_into_the_chat_and_its_row_at_once)
{
    open();
    state->options.markdown = true;
    go_to(mira);
    state->composer.text = "half";
    EXPECT_EQ(tg_outcome::answered, send("**Good** evening"));
    EXPECT_TRUE(newest("mira nora").ends_with(": Good evening")) << newest("mira nora");
    EXPECT_NE(0U, sent.message_id);
    const std::string rows = messages();
    EXPECT_EQ(sent.message_id, state->messages.rows().back().id);
    tick();
    // The sent message also arrives as news. Unchanged rows show that it isn't added a second
    // time.
    EXPECT_EQ(rows, messages());

    const std::uint32_t question = state->messages.rows().front().id;
    state->reply.text = "izmir";
    EXPECT_EQ(tg_outcome::answered, send("Hot there?", {.reply_to = question, .quote = "Izmir", .silent = true}));
    // The message went out without its quote, and sent tells so. The row then shows
    // state->reply.text with its small i, and not the quote that was asked for.
    EXPECT_TRUE(sent.without_quote);
    EXPECT_EQ("izmir", state->messages.rows().back().reply_quote.view());
    EXPECT_NE("", calls_of("messages.sendMessage(silent: true"));

    // A script's message, too.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send_to(*session, mira, "**Backup** done"));
    EXPECT_TRUE(newest("mira nora").ends_with(": Backup done")) << newest("mira nora");
    EXPECT_TRUE(has(messages(), "Backup")) << messages();
    EXPECT_EQ("half", state->composer.text.view());
    // Otto's chat isn't open, and the stars arrive as they were written, whereas in the open chat
    // above they became formatting.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send_to(*session, otto, "**plain**"));
    EXPECT_TRUE(newest("otto nora").ends_with("**plain**"));
    // Below old messages it would stand in the wrong place.
    state->messages.newer_cut = true;
    const std::string old = messages();
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send_to(*session, mira, "Backup begins"));
    EXPECT_EQ(old, messages());
}

// A row is first built from what was sent, and later from what the server returns. Both have to
// give the same text and the same UTF-8, also for nested markup, code, a link and leading spaces.
TEST_F(sending, shows_a_text_as_it_comes_back)
{
    open();
    state->options.markdown = true;
    go_to(mira);
    for (const std::string_view text : {"**a __b__ c** \xFC", "||a|| ~~b~~ ++c++ `d`", "```c++\nx+y\n```",
                                        "look [here](https://abc.example) now", "  \x80!**plain**"}) {
        EXPECT_EQ(tg_outcome::answered, send(text));
        // Both values are copied, because changing the chat replaces the rows. Going to Otto and
        // back makes the session load Mira's chat again.
        const std::string shown(state->messages.rows().back().text);
        const std::string utf8 = state->messages.rows().back().sent;
        go_to(otto);
        go_to(mira);
        EXPECT_EQ(shown, state->messages.rows().back().text.view());
        EXPECT_EQ(utf8, state->messages.rows().back().sent);
    }
}

// Whatever happens to the line, nobody is told that a message isn't there that is.
TEST_F(sending, tells_the_truth_about_a_send)
{
    open();
    go_to(mira);
    // The values of end and is_there describe the first try alone: how it would end, and whether
    // the server has stored the message. The steps starting with "foreign answer" store it before
    // the line fails.
    struct {
        const char* steps;
        tg_outcome end;
        bool is_there;
    } const cases[] = {
        {"foreign answer; close", tg_outcome::no_answer, true},
        {"foreign answer; silence", tg_outcome::no_answer, true},
        {"foreign answer; announce 900000; close", tg_outcome::no_answer, true},
        {"close", tg_outcome::no_answer, false},
        {"error 400 PEER_FLOOD", tg_outcome::refused, false},
        {"error 500 INTERNAL", tg_outcome::no_answer, false},
        {"foreign answer; error -503 Timeout", tg_outcome::no_answer, true},
        // Its reader finds no message in it, and it's there all the same.
        {"foreign answer; answer updates(updates: [], users: [], chats: [], date: 5, seq: 0)", tg_outcome::answered,
         true},
    };
    const std::uint32_t old = state->messages.rows().front().id;
    for (const bool forwards : {false, true})
        for (const auto& [steps, end, is_there] : cases) {
            SCOPED_TRACE(steps);
            clock.skips_silence = std::string_view(steps).ends_with("silence");
            world.script(forwards ? "messages.forwardMessages" : "messages.sendMessage", steps);
            // Sends go to Mira, forwards to Otto, so a change in either newest line shows that
            // something has arrived.
            const std::string before = newest("otto nora") + newest("mira nora");
            const auto count = [this] { return world.command("history otto nora 100").size(); };
            const std::size_t known = count();
            // It goes out once more by itself, with the same number. A typed one only in the time that is left.
            const bool goes_again = end == tg_outcome::no_answer && (forwards || !clock.skips_silence);
            EXPECT_EQ(goes_again ? tg_outcome::answered : end,
                      forwards ? tg_gui_session_forward(*session, old, otto) : send(steps));
            EXPECT_EQ(is_there || goes_again, before != newest("otto nora") + newest("mira nora"));
            EXPECT_EQ(known + (forwards && (is_there || goes_again) ? 1 : 0), count());
        }

    // Without a data centre it never goes out.
    tg_mtproto_close_auth_context(session->context);
    session->target.host = "127.0.0.9";
    EXPECT_EQ(tg_outcome::failed, send("Ahoy"));
}

// As long as nobody could look whether it has arrived, it stands there still, and the user presses the key again.
TEST_F(sending, makes_one_message_of_a_text_whose_answer_was_lost)
{
    open();
    go_to(mira);
    const std::uint32_t question = state->messages.rows().front().id;
    // Between a lost send and its repetition meanwhile runs, and messages is the number expected
    // in the chat. Clearing the composer, even for the same words, makes a new message, and so
    // does a reply. The scheduled one is new as well, but it stands in its own list, so the chat
    // keeps 1.
    struct {
        const char* text;
        std::function<void()> meanwhile;
        tg_sending again;
        int messages;
    } const cases[] = {
        {"as it was", [] {}, {}, 1},
        {"after news", [this] { tick(2); }, {}, 1},
        {"in another chat and back",
         [this] {
             go_to(otto);
             go_to(mira);
         },
         {},
         1},
        {"after a new start",
         [this] {
             start();
             open();
             go_to(mira);
         },
         {},
         1},
        {"typed anew",
         [this] {
             state->composer.text.clear();
             tick();
             state->composer.text = "typed anew";
         },
         {},
         2},
        {"as an answer", [] {}, {.reply_to = question}, 2},
        {"later", [] {}, {.schedule_date = 2'000'000'000}, 1},
    };
    for (const auto& [text, meanwhile, again, count] : cases) {
        SCOPED_TRACE(text);
        state->composer.text = text;
        world.lose_message();
        EXPECT_EQ(tg_outcome::no_answer, send_typed());
        // With the history unreadable the session can't find out whether the message arrived. The
        // bare script command below removes what is left of these errors, so that the repetition
        // meets a normal server.
        for (int readings = 0; readings < 9; ++readings)
            world.script("messages.getHistory", "error 500 NO_LUCK");
        meanwhile();
        world.command("script");
        EXPECT_EQ(text, state->composer.text.view());
        EXPECT_EQ(tg_outcome::answered, send_typed(again));
        EXPECT_EQ(count, messages_with(text, "mira nora"));
        state->composer.text.clear();
        // More than a minute later the rows have to agree with the server's history. With the
        // composer empty, the next case starts without a tie to this text.
        clock.pass(std::chrono::seconds(61));
        tick();
        EXPECT_EQ(count, std::ranges::count(state->messages.rows(), text, &tg_gui_message_row::body)) << messages();
    }
    EXPECT_TRUE(has(world.command("as nora messages.getScheduledHistory(peer: @mira)").front(), "\"later\""));
}

// Only both together say that it isn't there.
TEST_F(sending, tries_once_more_without_an_answer)
{
    open();
    go_to(mira);
    const std::uint32_t question = state->messages.rows().front().id;
    const tg_sending how{.reply_to = question, .quote = "aus"};
    // A refused quote leads to one more try without it, so two scripted failures can still end as
    // answered. Any other refusal of the second try leaves the outcome open, because it tells
    // nothing about the first: the same no_answer covers a message that is there and one that
    // isn't.
    struct {
        const char* first;
        const char* second;
        tg_outcome end;
        bool is_there;
    } const cases[] = {
        {"foreign answer; close", "answer", tg_outcome::answered, true},
        {"close", "answer", tg_outcome::answered, true},
        {"close", "error 400 QUOTE_TEXT_INVALID", tg_outcome::answered, true},
        {"error 400 QUOTE_TEXT_INVALID", "close", tg_outcome::answered, true},
        {"foreign answer; close", "error 420 SLOWMODE_WAIT_30", tg_outcome::no_answer, true},
        {"close", "error 400 PEER_FLOOD", tg_outcome::no_answer, false},
        {"close", "error 420 FLOOD_WAIT_5", tg_outcome::no_answer, false},
    };
    for (const auto& [first, second, end, is_there] : cases) {
        // The steps serve as the text, which makes it different in each case, so that messages can
        // be counted by it.
        const std::string text = std::string(first) + ", " + second;
        SCOPED_TRACE(text);
        state->composer.text = text;
        world.script("messages.sendMessage", first);
        world.script("messages.sendMessage", second);
        EXPECT_EQ(end, send_typed(how));
        EXPECT_EQ(end == tg_outcome::no_answer, sent.may_be_there);
        EXPECT_EQ(is_there ? 1 : 0, messages_with(text, "mira nora"));
        // Pressing the key again has to end with one message in both situations, whether the first
        // try had been stored or not.
        if (end == tg_outcome::no_answer) {
            EXPECT_EQ(tg_outcome::answered, send_typed(how));
            EXPECT_EQ(1, messages_with(text, "mira nora"));
        }
        state->composer.text.clear();
        tick();
        EXPECT_EQ(1, std::ranges::count(state->messages.rows(), text, &tg_gui_message_row::body)) << messages();
    }
}

TEST_F(sending, takes_no_longer_for_two_tries_than_for_one)
{
    open();
    go_to(mira);
    // Reading the calls also empties their record, so the counts below start at zero.
    calls_of("");
    world.lose_message("close");
    tg_net_set_break_check([] { return 1; });
    EXPECT_EQ(tg_outcome::no_answer, send("Ahoy"));
    // The check holds beyond this session, so it has to be taken away before anything else is
    // sent.
    tg_net_set_break_check(nullptr);
    // Who wants to go doesn't wait for the second one.
    EXPECT_EQ(1, std::ranges::count(calls_of("messages.sendMessage"), '\n'));
    // Removes the loss that was meant for the second try, which never went out.
    world.command("script");

    clock.skips_silence = true;
    world.lose_message("silence");
    const host::moment begin = clock.now();
    EXPECT_EQ(tg_outcome::no_answer, send("Ahoy"));
    // One try that meets silence uses the whole time, measured by the fixture's clock. A second
    // full wait would go beyond the 21 seconds.
    EXPECT_LT(clock.now() - begin, std::chrono::seconds(21));
    EXPECT_EQ(1, std::ranges::count(calls_of("messages.sendMessage"), '\n'));
}

// It says nothing of the first one.
TEST_F(sending, is_not_known_to_have_failed_with_its_second_try)
{
    open();
    go_to(mira);
    state->composer.text = "Ahoy";
    world.lose_message();
    EXPECT_EQ(tg_outcome::no_answer, send_typed());
    // The same error ends in two ways. "Ahoy" may have arrived with the earlier send, so its
    // outcome stays open; "Hello" was never tried before, so the refusal is final.
    for (const auto& [text, end] : {std::pair{"Ahoy", tg_outcome::no_answer}, {"Hello", tg_outcome::refused}}) {
        state->composer.text = text;
        world.script("messages.sendMessage", "error 420 FLOOD_WAIT_1");
        EXPECT_EQ(end, send_typed()) << text;
        clock.pass(std::chrono::seconds(2));
    }
}

TEST_F(sending, makes_one_message_of_an_old_line_as_long_as_it_stands_there)
{
    open();
    go_to(mira);
    tg_gui_history_add(state->history, "See you");
    // In each round the recalled line is sent twice and adds one message, so the total equals the
    // number of the round. Emptying the composer ends the tie: the same line, recalled again,
    // counts as a new message.
    for (int times = 1; times <= 2; ++times) {
        tg_gui_history_recall(*state, tg_gui_side::before);
        world.lose_message();
        EXPECT_EQ(tg_outcome::no_answer, send("See you"));
        tick();
        EXPECT_EQ(tg_outcome::answered, send("See you"));
        EXPECT_EQ(times, messages_with("See you", "mira nora"));
        tg_gui_composer_set(*state, "");
    }
}

TEST_F(sending, makes_one_message_of_what_a_script_says_twice_within_a_minute)
{
    open();
    // Runs once with another chat open and once with Otto's own, as the rule must not depend on
    // what is on the screen.
    for (const tg_peer& open_chat : {mira, otto}) {
        go_to(open_chat);
        const std::string text = open_chat == otto ? "*There*" : "*Elsewhere*";
        const auto send_to_otto = [&] { return tg_gui_session_send_to(*session, otto, text); };
        world.lose_message();
        EXPECT_EQ(tg_outcome::no_answer, send_to_otto());
        world.lose_message("error 500 RANDOM_ID_DUPLICATE");
        EXPECT_EQ(tg_outcome::no_answer, send_to_otto());
        world.script("messages.sendMessage", "error 420 FLOOD_WAIT_5");
        // The wait is refused before anything is stored, yet the outcome stays open, because the
        // first try may have arrived. The next call then settles all four as 1 message.
        EXPECT_EQ(tg_outcome::no_answer, send_to_otto());
        EXPECT_EQ(tg_outcome::answered, send_to_otto());
        EXPECT_EQ(1, messages_with(text, "otto nora"));
        world.lose_message();
        EXPECT_EQ(tg_outcome::no_answer, send_to_otto());
        clock.pass(std::chrono::seconds(61));
        EXPECT_EQ(tg_outcome::answered, send_to_otto());
        // An answered message isn't repeated, so the lost one after it is new and makes 2. After
        // 61 seconds the same text no longer counts as its repetition, which makes 3.
        EXPECT_EQ(3, messages_with(text, "otto nora"));
    }
    tick();
    EXPECT_TRUE(messages().ends_with("|*There*|*There*|*There*|")) << messages();
}

TEST_F(sending, lets_a_long_text_and_its_names_go_in_parts)
{
    open();
    state->options.markdown = true;
    go_to(garden);
    session->mentions.named = {{{mira.id, 0}, tg_display_text<56>("Mira")}, {{otto.id, 0}, tg_display_text<56>("Art")}};
    // The names were entered with an access hash of 0. Telegram needs the real one to link a user,
    // so it is taken from the peers that the session knows.
    for (const tg_peer& who : {mira, otto})
        for (tg_named_person& each : session->mentions.named)
            if (each.user.id == who.id)
                each.user.access_hash = *tg_gui_session_peer(*session, who).access_hash;
    hear("mira");
    EXPECT_EQ(tg_outcome::answered, send("\n  **Artist** Mira, Mira and Art", {.more_parts = true}));
    const std::string call = calls_of("messages.sendMessage");
    EXPECT_TRUE(has(call, "message: \"Artist Mira, Mira and Art\"")) << call;
    EXPECT_TRUE(has(call, "messageEntityBold(length: 6)")) << call;
    // Offsets count in the text as sent, after the leading blanks and the stars are gone: "Artist
    // " takes 7 letters, so Mira starts at 7. The name Art is expected at 22 as a word of its own,
    // and not at the start of "Artist".
    EXPECT_TRUE(has(call, "inputMessageEntityMentionName(offset: 7, length: 4, user_id: inputUser(user_id: 1003"))
        << call;
    EXPECT_TRUE(has(call, "inputMessageEntityMentionName(offset: 22, length: 3, user_id: inputUser(user_id: 1002"))
        << call;
    EXPECT_TRUE(has(heard_by("mira"), "mentioned: true"));
    // The names stay while more parts follow, since a later part may use them. The first send
    // without more_parts clears them.
    EXPECT_EQ(2U, session->mentions.named.size());
    EXPECT_EQ(tg_outcome::answered, send("Bye"));
    EXPECT_EQ(0U, session->mentions.named.size());
}

TEST_F(sending, answers_in_the_place_that_is_open)
{
    constexpr std::uint32_t soldering = 3;
    open();
    go_to(workshop);
    ASSERT_TRUE(tg_gui_session_topic_open(*session, soldering));
    EXPECT_EQ(tg_outcome::answered, send("The round one"));
    // A resend and a script's message have to land in the open topic just like a typed one. Topic
    // 1 therefore shows none of them, and topic 3 shows all three in order.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_resend(*session, sent.message_id));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send_to(*session, workshop, "The other one"));
    tg_gui_session_topic_open(*session, 1);
    EXPECT_FALSE(has(messages(), "one"));
    tg_gui_session_topic_open(*session, soldering);
    EXPECT_TRUE(messages().ends_with("The round one|The round one|The other one|")) << messages();

    // With no topic chosen there is no place to write to, so both ways of sending end as refused
    // with a reason of their own.
    session->open.topic = 0;
    EXPECT_EQ(tg_outcome::refused, send("Anywhere"));
    EXPECT_EQ("TOPIC_NOT_CHOSEN", session->refusal());
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_send_to(*session, workshop, "Anywhere"));
    session->open.is_thread = true;
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_resend(*session, sent.message_id));
}
