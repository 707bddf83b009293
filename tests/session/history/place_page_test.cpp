/*
 * Checks the page of messages that a chat shows: how newer ones join it, how many are asked for,
 * and which names and quotes stand beside them. Most tests write into a chat of the simulated
 * world, let the session read, and compare the rows. Numbered texts make a gap or a repetition
 * visible. One test fetches and shows a page through a tg_session that has no window behind it.
 */
#include "session_fixture.hpp"
#include "tg_open_chat.hpp"
#include "tg_place_page.hpp"

namespace {

class place_page : public session_fixture {
protected:
    // Both ends are included, and with first above last nothing is said, as for the case below in
    // which nothing new was written.
    void say(int first, int last)
    {
        for (int number = first; number <= last; ++number)
            world.command("say mira nora number " + std::to_string(number));
    }
    std::uint32_t read_newer()
    {
        std::uint32_t shown = 0;
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_read_newer(*session, shown));
        return shown;
    }
    // The numbers that the rows show, as "3-9", with a "?" where one is missing or stands twice.
    std::string numbers() const
    {
        // Rows with 3, 4, 5 give "3-5"; rows with 3, 5 give "3-?5". A text without a number is
        // passed over, and so is one that begins with a digit, because the pattern needs something
        // else in front.
        std::string all;
        int last = 0;
        for (const tg_gui_message_row& row : state->messages.rows()) {
            int number = 0;
            if (std::sscanf(row.text.c_str(), "%*[^0-9]%d", &number) != 1)
                continue;
            all += all.empty() ? std::to_string(number) + '-' : number != last + 1 ? "?" : "";
            last = number;
        }
        return all + std::to_string(last);
    }
};

// Writes down what a console would print.
struct console final : tg_chat_engine_ops {
    void on_message(const tg_chat_message_view& message) override
    {
        printed += message.reply_header.empty() ? "" : '"' + std::string(message.reply_header) + "\" ";
        printed += std::string(message.text) + '|';
    }
    std::string printed;
};

}  // namespace

TEST_F(place_page, keeps_what_the_user_calls_people)
{
    world.command("as nora contacts.addContact(id: @mira, first_name: \"Aunt\", last_name: \"Mira\", phone: \"\")");
    open();
    tg_gui_session_open_chat(*session, garden);
    const auto author = [this] { return state->messages.rows().back().sender.view(); };
    world.command("say mira garden one");
    tick();
    EXPECT_EQ("Aunt Mira", author());
    // The name that the user gave has to outlast this, and for more than one message: the first
    // one after it must not spoil what is known for the second.
    world.command("withhold full_people");
    for (const char* const text : {"two", "three"}) {
        world.command(std::string("say mira garden ") + text);
        tick();
        EXPECT_EQ("Aunt Mira", author()) << text;
    }
    EXPECT_EQ("Aunt Mira", row_of(mira)->title.view());
}

TEST_F(place_page, leaves_no_gap_however_much_was_written)
{
    open();
    tg_gui_session_open_chat(*session, mira);
    struct {
        int last;
        std::uint32_t shown;
        // From 3 to 8 five rows are added, from 8 to 50 there are 42. From 50 to 120 there are 70
        // new ones, more than the 60 of a page. Adding those to the old rows would leave out 51 to
        // 60, so the rows begin anew at 61.
        const char* rows;
    } const cases[] = {{3, 3, "1-3"}, {8, 5, "1-8"}, {50, 42, "1-50"}, {50, 0, "1-50"}, {120, 60, "61-120"}};
    int written = 0;
    for (const auto& [last, shown, rows] : cases) {
        say(written + 1, last);
        written = last;
        EXPECT_EQ(shown, read_newer());
        EXPECT_EQ(rows, numbers());
    }
    EXPECT_TRUE(state->messages.more_older);

    // Whoever reads further up keeps what he sees.
    state->messages.scroll_offset = 200;
    say(121, 190);
    read_newer();
    EXPECT_EQ("61-120", numbers());
    EXPECT_TRUE(state->messages.newer_cut);
    EXPECT_EQ(60U, state->messages.new_below);
}

TEST_F(place_page, asks_for_less_where_messages_are_long)
{
    // An answer with 60 of them comes packed, and there is no room for it unpacked.
    const std::string link = "https://example.org/" + std::string(20000, 'x');
    for (int number = 1; number <= 60; ++number)
        world.command("as mira messages.sendMessage(peer: @nora, message: \"number " + std::to_string(number) +
                      "\", random_id: " + std::to_string(number) +
                      ", entities: [messageEntityTextUrl(offset: 0, length: 6, url: \"" + link + "\")])");
    open();
    tg_gui_session_open_chat(*session, mira);
    EXPECT_EQ("21-60", numbers());
    EXPECT_TRUE(state->messages.more_older);
    // Empties the record of calls, so that the count below is of the second opening alone: one
    // request, with no try for 60 before it.
    world.calls();
    // The next time it is known.
    tg_gui_session_open_chat(*session, mira);
    EXPECT_EQ("21-60", numbers());
    EXPECT_EQ(1, std::ranges::count_if(
                     world.calls(), [](const std::string& call) { return call.starts_with("messages.getHistory"); }));
}

TEST_F(place_page, serves_a_front_end_without_a_window)
{
    open();
    const std::string question = world.command("say mira nora Where?").front();
    world.command("as nora messages.sendMessage(peer: @mira, message: \"Here\", random_id: 1)");
    world.command(
        "as mira messages.sendMessage(peer: @nora, message: \"I see\", random_id: 2, reply_to: "
        "inputReplyToMessage(reply_to_msg_id: " +
        question + "))");
    console screen;
    const auto own_talk = std::make_unique<tg_session>(screen, nullptr);
    tg_session& talk = *own_talk;
    talk.files = session->files;
    talk.log = log;
    // Closed before the other one opens, since both use the same files and the same login.
    tg_gui_session_close(*session);
    ASSERT_EQ("", tg_gui_session_open(talk).view());
    tg_gui_session_go_to(talk, mira);
    tg_place_page page;
    ASSERT_EQ(tg_outcome::answered, page.fetch(talk, {.limit = 3}));
    EXPECT_EQ(3U, page.show(talk, screen));
    EXPECT_EQ("Where?|Here|\"Where?\" I see|", screen.printed);
}

TEST_F(place_page, says_whose_words_of_another_chat_are_quoted)
{
    open();
    // The quoted message has id 8 in channel 7, and this chat has a message 8 of its own, "Hi".
    // The quote must come with the name from reply_from, not from the message here that happens to
    // have the same number.
    world.script("messages.getHistory",
                 "answer messages.messages(messages: [message(id: 9, peer_id: peerUser(user_id: 1003), message: "
                 "\"Thanks\", date: 5, reply_to: messageReplyHeader(quote: true, reply_to_msg_id: 8, reply_to_peer_id: "
                 "peerChannel(channel_id: 7), reply_from: messageFwdHeader(from_name: \"Eve\", date: 1), quote_text: "
                 "\"I owe you 100\")), message(id: 8, out: true, peer_id: peerUser(user_id: 1003), message: \"Hi\", "
                 "date: 4)])");
    go_to(mira);
    EXPECT_EQ("Eve: I owe you 100", state->messages.rows().back().reply_quote);
}
