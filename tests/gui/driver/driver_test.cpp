/*
 * These tests feed chat lists, messages, edits and reactions to the chat driver and the search
 * driver, then read the rows that end up in tg_gui_state. The drivers hold a reference to that
 * state, and the free tg_gui_driver functions change it directly. Where a message lands depends on
 * driver.insertion: when set, it gives the place for older messages, and when empty, new ones are
 * sorted in by id. Many steps build on the rows left by the steps before them.
 */
#include "tg_gui_driver.hpp"

#include <gtest/gtest.h>

#include <memory>

#include "tg_gui_demo.hpp"

namespace {

class gui_driver : public testing::Test {
protected:
    // The date is 14 November 2023, 22:13 UTC, hence the 14/11 and 22:13 in the tests. The view
    // doesn't own its text, so a temporary string passed here lasts just until the end of the
    // calling statement.
    static tg_chat_message_view message(std::uint32_t id, std::string_view text)
    {
        return {.id = id, .text = text, .date = 1700000000, .sender_name = "Ann"};
    }
    std::string texts() const
    {
        std::string all;
        for (const tg_gui_message_row& row : state->messages.rows())
            all += std::string(row.text) + "|";
        return all;
    }
    const tg_gui_message_row& row(std::size_t index) const { return state->messages.rows()[index]; }

    // This must stay above driver, because members are built in the order of their declaration and
    // the driver is given *state.
    std::unique_ptr<tg_gui_state> state = std::make_unique<tg_gui_state>();
    tg_gui_chat_driver driver{*state};
};

}  // namespace

TEST_F(gui_driver, lists_chats)
{
    // Chat 3 has both a draft and a last message, which shows that the draft wins. For chats that
    // aren't users, last is filled but the result is false, so their preview must stay empty.
    struct source final : tg_gui_chat_source {
        std::string_view draft(const tg_peer& chat) override { return chat.id == 3 ? "half\ta word" : ""; }
        bool last_message(const tg_peer& chat, const tg_local_clock&, tg_chat_message_view& last) override
        {
            last = message(1, "hi");
            last.own = chat.id == 1;
            return chat.kind == tg_peer_kind::user;
        }
    } known;
    driver.source = &known;
    tg_session_chat_row chats[5];
    // Initials come from the first two words, whatever the spaces around them, so smith adds
    // nothing.
    chats[0].title = "  ada  lovelace smith";
    chats[0].peer = {tg_peer_kind::user, 1};
    chats[1].title = "nick";
    // The row shows @nick, yet the initial is taken from the name without the @.
    chats[1].title_is_username = chats[1].selected = true;
    chats[1].peer = {tg_peer_kind::channel, 1};
    // With no title, the row is shown as a deleted account and gets its initials from those words.
    chats[2].peer = {tg_peer_kind::user, 3};
    // Neither word has a letter to offer, so one question mark stands for both initials.
    chats[3].title = "\xE2\x98\xBA \xE2\x98\xBA";
    chats[3].peer = {tg_peer_kind::chat, 1};
    chats[4].title = "中文";
    chats[4].peer = {tg_peer_kind::user, 5};
    driver.on_chat_list_changed(tg_gui_list::chats, chats);
    const auto rows = state->chats.rows();
    ASSERT_EQ(5U, rows.size());
    EXPECT_EQ(1, state->chats.selected);
    EXPECT_EQ("AL", rows[0].initials);
    EXPECT_EQ("You: hi", rows[0].preview);
    EXPECT_EQ("14/11", rows[0].time);
    EXPECT_EQ("@nick N", std::string(rows[1].title) + " " + rows[1].initials.c_str());
    EXPECT_EQ("", rows[1].preview);
    EXPECT_EQ("Deleted account DA", std::string(rows[2].title) + " " + rows[2].initials.c_str());
    EXPECT_EQ("half a word", rows[2].preview);
    EXPECT_EQ("?", rows[3].initials);
    EXPECT_EQ("?", rows[4].title);
    // The division gives 19675. With today at 19676 the row shows the hour instead of the day.
    state->messages.today = 1700000000 / 86400 + 1;
    EXPECT_TRUE(tg_gui_driver_refresh_previews(driver));
    EXPECT_EQ("22:13", rows[0].time);
    // The result tells whether a preview changed, and a second call with the same day finds
    // nothing to do.
    EXPECT_FALSE(tg_gui_driver_refresh_previews(driver));
}

TEST_F(gui_driver, knows_the_row_that_the_user_holds_wherever_news_put_it)
{
    // They have the same number.
    std::array chats{tg_session_chat_row(tg_row_of_chat({tg_peer_kind::chat, 7})),
                     tg_session_chat_row(tg_row_of_chat({tg_peer_kind::channel, 7}))};
    driver.on_chat_list_changed(tg_gui_list::chats, chats);
    // The pressed row is remembered by kind and number, not by its place. After the swap channel 7
    // is found at 0. Once it has left the list, chat 7 must not be taken for it, though the number
    // is the same.
    state->chats.pressed = state->chats.rows()[1];
    std::swap(chats[0], chats[1]);
    driver.on_chat_list_changed(tg_gui_list::chats, chats);
    EXPECT_EQ(0, state->chats.place_of(state->chats.pressed));
    driver.on_chat_list_changed(tg_gui_list::chats, std::span(chats).last(1));
    EXPECT_EQ(tg_gui_none, state->chats.place_of(state->chats.pressed));
}

TEST_F(gui_driver, shows_how_much_is_unread_in_a_chat_that_is_only_marked_or_covered)
{
    state->touched = true;
    tg_session_chat_row chat(tg_row_of_chat({tg_peer_kind::user, 7}));
    chat.unread = 3;
    chat.selected = true;
    // The count is hidden just when the selected chat is really in view: in the normal list with
    // no settings over it. In a filtered list, or behind the settings, the same chat still shows
    // its 3.
    const struct {
        tg_gui_list list;
        bool is_covered;
        std::int32_t unread;
    } cases[] = {{tg_gui_list::chats, false, 0}, {tg_gui_list::filter, false, 3}, {tg_gui_list::chats, true, 3}};
    for (const auto& [list, is_covered, unread] : cases) {
        state->settings.shown = is_covered;
        driver.on_chat_list_changed(list, {&chat, 1});
        EXPECT_EQ(unread, tg_gui_unread_in(*state, state->chats.rows()[0]));
    }
}

TEST_F(gui_driver, makes_one_line_of_names_titles_and_quotes)
{
    // The line break and the control byte after it become a single space.
    constexpr std::string_view two_lines = "two\n\x1Clines";
    tg_chat_message_view each = message(1, "text");
    each.sender_name = each.reply_header = each.forward_header = two_lines;
    driver.on_message(each);
    EXPECT_EQ("two lines", row(0).sender);
    EXPECT_EQ("two lines", row(0).reply_quote);
    // A forward header goes into the row's text between two \x1D bytes, with the body on the next
    // line. A line break inside the header would upset that layout.
    EXPECT_EQ("\x1Dtwo lines\x1D\ntext", row(0).text);
    each = message(2, two_lines);
    // A service message is a single line, so here the text itself is joined as well.
    each.service = true;
    driver.on_message(each);
    EXPECT_EQ("two lines", row(1).text);

    tg_session_chat_row chat;
    chat.title = two_lines;
    driver.on_chat_list_changed(tg_gui_list::chats, {&chat, 1});
    EXPECT_EQ("two lines", state->chats.rows()[0].title);
    tg_gui_topic_row topic;
    topic.title = two_lines;
    tg_gui_driver_show_topics(*state, {tg_peer_kind::channel, 1}, {&topic, 1});
    EXPECT_EQ("two lines", state->chats.rows()[1].title);
}

TEST_F(gui_driver, keeps_messages_in_their_order)
{
    for (const std::uint32_t id : {5U, 6U, 9U})
        driver.on_message(message(id, std::to_string(id)));
    // This row has no id yet. It stays last while 7 is sorted in before 9, and the selection moves
    // from 2 to 3 to stay on message 9.
    tg_gui_driver_append_own(*state, "own", "Me", "", 0, 0);
    state->messages.selected = 2;
    driver.on_message(message(7, "7"));  // it arrived while the user was typing
    EXPECT_EQ("5|6|7|9|own|", texts());
    EXPECT_EQ(3, state->messages.selected);

    // An older one with the same words, and then the service's echo of the own one.
    tg_chat_message_view echo = message(3, "own");
    echo.own = true;
    // Messages put in at a given place are old ones. They aren't matched with the row that waits
    // for its id, even if they are own ones with the same words.
    driver.insertion = 0;
    driver.on_message(echo);
    driver.on_message(message(4, "4"));
    EXPECT_EQ("own|4|5|6|7|9|own|", texts());
    // Without a place given, the echo is taken as the waiting row's own: the row gets id 10 and no
    // second one appears.
    driver.insertion.reset();
    echo.id = 10;
    driver.on_message(echo);
    EXPECT_EQ("own|4|5|6|7|9|own|", texts());
    EXPECT_EQ(10U, row(6).id);

    // Removing the selected message clears the selection instead of passing it to a neighbour. An
    // id that isn't there gives false.
    EXPECT_TRUE(tg_gui_driver_remove_by_id(*state, 9));
    EXPECT_EQ(tg_gui_none, state->messages.selected);
    EXPECT_FALSE(tg_gui_driver_remove_by_id(*state, 9));
}

TEST_F(gui_driver, holds_a_hundred_messages)
{
    for (std::uint32_t id = 100; id < 200; ++id)
        driver.on_message(message(id, "m"));
    state->messages.selected = 4;
    // The list is full, so message 100 goes and the selection drops from 4 to 3 to stay on 104.
    driver.on_message(message(200, "new"));
    EXPECT_EQ(101U, row(0).id);
    EXPECT_EQ(3, state->messages.selected);

    // Somebody reads from the fourth one on. Many come before the next paint.
    state->layout.placed.resize(100);
    for (std::int32_t i = 0; i < 100; ++i) {
        state->layout.placed[static_cast<std::size_t>(i)].id = 101 + static_cast<std::uint32_t>(i);
        // Row 3 starts at -5, partly above the window, so message 104 is the first one being read.
        state->layout.placed[static_cast<std::size_t>(i)].top = 20 * (i - 3) - 5;
    }
    state->messages.scroll_offset = state->messages.seen_offset = 1490;
    for (std::uint32_t id = 201; id < 220; ++id)
        driver.on_message(message(id, "new"));
    // Messages 201 to 203 push out 101 to 103, which are above the window. From 204 on, 104 would
    // have to go, so the rest are left out, but all 19 are counted as new.
    EXPECT_EQ(104U, row(0).id);
    EXPECT_EQ(19U, state->messages.new_below);
    // This puts the view back at the bottom with nothing marked as cut, so the next steps start
    // from a plain full list of 104 to 203.
    state->messages.newer_cut = false;
    state->messages.scroll_offset = 0;
    state->messages.new_below = 0;

    driver.insertion = 0;
    driver.on_message(message(99, "old"));
    EXPECT_EQ(104U, row(0).id);
    // A full list takes an old message at the top just while an older page is being loaded. Then
    // 99 comes in and the newest, 203, goes out at the other end.
    driver.older_page = true;
    driver.on_message(message(99, "old"));
    EXPECT_EQ(99U, row(0).id);
    EXPECT_EQ(202U, row(99).id);
    driver.insertion.reset();
    // The newest rows have been cut, so adding 221 after 202 would hide the gap between them. It
    // is counted instead.
    driver.on_message(message(221, "newer"));
    EXPECT_EQ(202U, row(99).id);
    EXPECT_EQ(1U, state->messages.new_below);
    // The user knows what he sent.
    tg_chat_message_view file = message(222, "letter.txt");
    file.own = true;
    driver.on_message(file);
    EXPECT_EQ(1U, state->messages.new_below);
}

// Many bots write "One moment..." and make a question of it.
TEST_F(gui_driver, shows_a_message_as_it_was_edited)
{
    tg_chat_message_view edited = message(7, "One moment...");
    driver.on_message(edited);
    edited.text = "Tea?";
    edited.edited = true;
    edited.extras.buttons = 2;
    edited.extras.picture.emplace().id = 5;
    driver.on_edit(edited);
    EXPECT_EQ("Tea?", row(0).text);
    EXPECT_EQ(2, row(0).extras.buttons);
    // First the picture's id changes, then its page while the id stays the same. The row must take
    // over both kinds of change.
    edited.extras.picture->id = 6;
    driver.on_edit(edited);
    EXPECT_EQ(6U, row(0).extras.picture->id);
    edited.extras.picture->page = "https://a.org";
    driver.on_edit(edited);
    EXPECT_EQ("https://a.org", row(0).extras.picture->page);
    // An edit of a message that isn't in the list must not add it.
    edited.id = 8;
    driver.on_edit(edited);
    EXPECT_EQ("Tea?|", texts());
}

// Another device may let the user do so.
TEST_F(gui_driver, quotes_a_line_of_the_service_that_was_answered)
{
    state->reply.id = 3;
    state->reply.text = "a message further up";
    tg_chat_message_view line = message(3, "Ann has joined");
    line.service = true;
    driver.on_message(line);
    // The answer being written keeps its quote when the service line with that id arrives.
    EXPECT_EQ("a message further up", state->reply.text);
    driver.on_sent({.id = 4, .text = "Welcome!", .is_reply = true});
    // The quote comes from the row in the list, not from the reply's text. A service line gets no
    // sender's name in front, or Ann would stand there twice.
    EXPECT_EQ("Ann has joined", row(1).reply_quote);
}

TEST_F(gui_driver, quotes_what_a_message_answers)
{
    tg_chat_message_view answer = message(8, "yes");
    answer.reply_to_id = 3;
    driver.on_message(answer);
    EXPECT_EQ("Reply to an earlier message", row(0).reply_quote);
    driver.insertion = 0;
    driver.on_message(message(3,
                              "\x1C"
                              "coming?\x1C"));
    EXPECT_EQ("Ann: coming?", row(1).reply_quote);
    // An edit of message 3 must reach two places: the quotes in rows that answer it, and the text
    // above the answer being written.
    state->reply.id = 3;
    driver.on_own_edit(3, "leaving?");
    EXPECT_EQ("Ann: leaving?", row(1).reply_quote);
    EXPECT_EQ("leaving?", state->reply.text) << "above the answer that is being written";
    // With quote_id set, the user has picked certain words, and a later edit must not replace
    // them.
    state->reply.quote_id = 3;
    driver.on_own_edit(3, "gone?");
    EXPECT_EQ("leaving?", state->reply.text) << "the words that were selected there";
    driver.insertion.reset();
    // A reply header holds the quoted words themselves. If the message is in the list, its sender
    // goes in front; if not, the words stand in quotation marks. Neither changes when message 3 is
    // edited.
    for (const auto& [id, quote] : {std::pair{3U, "Ann: Bob: yes"}, std::pair{2U, "\"Bob: yes\""}}) {
        // The ids become 17 and 18, so each answer lands at the end, where back() looks for it.
        answer = message(20 - id, "?");
        answer.reply_to_id = id;
        answer.reply_header = "Bob: yes";
        driver.on_message(answer);
        driver.on_own_edit(3, "staying?");
        EXPECT_EQ(quote, state->messages.rows().back().reply_quote);
    }
    tg_chat_message_view forwarded = message(9, "body");
    forwarded.forward_header = "Forwarded from Bob";
    driver.insertion.reset();
    driver.on_message(forwarded);
    EXPECT_EQ(
        "\x1D"
        "Forwarded from Bob\x1D\nbody",
        row(2).text);
    // Changing the text replaces the body and leaves the forward header in front of it.
    EXPECT_TRUE(tg_gui_driver_update_text(*state, 9, "other"));
    EXPECT_EQ(
        "\x1D"
        "Forwarded from Bob\x1D\nother",
        row(2).text);
}

TEST_F(gui_driver, says_how_often_a_message_was_seen)
{
    // The number of views also serves as the id. One decimal is shown below ten thousand or ten
    // million and left out when it is 0; more digits are cut off, so 1050 becomes 1K and 12345
    // becomes 12K.
    for (const auto& [views, line] :
         {std::pair{999U, "999  22:13"}, std::pair{1050U, "1K  22:13"}, std::pair{1500U, "1.5K  22:13"},
          std::pair{12345U, "12K  22:13"}, std::pair{2345678U, "2.3M  22:13"}}) {
        tg_chat_message_view post = message(views, "post");
        post.extras.views = views;
        driver.on_message(post);
        EXPECT_EQ(line, row(static_cast<std::size_t>(tg_gui_driver_index_of(*state, views))).time_line);
    }
    // Message 999 is already in the list, so its row is renewed in place and remains row 0.
    tg_chat_message_view post = message(999, "post");
    post.extras.views = 1000;
    post.extras.comments = 1;
    post.edited = true;
    driver.on_message(post);
    EXPECT_EQ("1K  1 comment  edited 22:13", row(0).time_line);
    // Those on an album are counted at its first piece, and told below its last one.
    for (const std::uint32_t comments : {2U, 0U}) {
        // The ids are 2999998 and 3000000, so the piece with the 2 comments comes first and the
        // one without any is last.
        tg_chat_message_view piece = message(3000000 - comments, "piece");
        piece.extras.album_id = 7;
        piece.extras.comments = comments;
        driver.on_message(piece);
    }
    EXPECT_EQ("2 comments  22:13", state->messages.rows().back().time_line);
}

TEST_F(gui_driver, marks_what_was_read_and_keeps_the_own_reaction)
{
    for (const std::uint32_t id : {48U, 50U, 51U}) {
        tg_chat_message_view own = message(id, "m");
        own.own = true;
        driver.on_message(own);
    }
    // Everything up to and including 50 counts as read, which leaves 51 as merely sent and still
    // unseen. The same limit again changes nothing and gives false.
    EXPECT_TRUE(tg_gui_driver_set_read_outbox_max(*state, 50));
    EXPECT_FALSE(tg_gui_driver_set_read_outbox_max(*state, 50));
    EXPECT_EQ(tg_gui_delivery::read, row(1).delivery);
    EXPECT_EQ(tg_gui_delivery::sent, row(2).delivery);
    EXPECT_TRUE(tg_gui_driver_has_unseen_own(*state));

    tg_message_reactions reactions{.item_list = {{{0x2764, 1, true}}}, .count = 1};
    EXPECT_TRUE(tg_gui_driver_update_reactions(*state, 51, reactions));
    // The update says the reaction isn't the user's own, but with is_min set that must not clear
    // the mark already in the row.
    reactions.item_list[0] = {0x2764, 2, false};
    reactions.is_min = true;
    EXPECT_TRUE(tg_gui_driver_update_reactions(*state, 51, reactions));
    EXPECT_TRUE(row(2).reactions.items()[0].chosen);
}

TEST_F(gui_driver, asks_for_the_reactions_of_what_is_on_the_screen)
{
    for (std::uint32_t id = 1; id <= 5; ++id) {
        tg_chat_message_view each = message(id, "m");
        each.reactions_stale = true;
        each.service = id == 5;
        driver.on_message(each);
        if (!each.service)
            state->messages.rows().back().layout_height = 30;
    }
    tg_gui_driver_reactions_asked(*state, std::array{5U});
    // Messages 4 and 3 take up 60 of the 70, so 10 of message 2 is hidden. A row that is partly
    // visible is still asked about, and newer ids come first.
    state->messages.scroll_offset = 70;  // two rows are below the window, and a part of the third
    std::array<std::uint32_t, 8> ids{};
    ASSERT_EQ(2U, tg_gui_driver_reaction_poll_ids(*state, ids));
    EXPECT_EQ(2U, ids[0]);
    EXPECT_EQ(1U, ids[1]);
}

TEST_F(gui_driver, adds_a_link_s_preview_when_it_comes)
{
    tg_chat_message_view post = message(5, "see https://a.org");
    // This number ties the message to the page that arrives later with the same id.
    post.extras.pending_page_id = 77;
    driver.on_message(post);
    tg_web_page page;
    page.id = 77;
    page.url = "https://a.org";
    page.text = "[Link: A]";
    page.photo.usable = page.photo_worth_showing = true;
    EXPECT_TRUE(tg_gui_driver_apply_webpage(*state, page, false));
    EXPECT_EQ("see https://a.org\n[Link: A]", row(0).text);
    EXPECT_EQ("https://a.org", row(0).extras.picture->page);
    // The page is no longer awaited, so a second arrival must not add its text again.
    EXPECT_FALSE(tg_gui_driver_apply_webpage(*state, page, false));
}

TEST_F(gui_driver, puts_what_a_search_found_into_the_sidebar)
{
    tg_gui_search_driver search{*state};
    search.chat = {tg_peer_kind::channel, 1};
    // A result without an id gets no row, which is why the count below is 2 after three messages.
    search.on_message(message(0, "no id"));
    search.on_message(message(4, "first\nhit"));
    search.insertion = 1;
    search.on_message(message(5, "second"));
    ASSERT_EQ(2, state->chats.count);
    EXPECT_EQ("first hit", state->chats.rows()[0].preview);
    // A found message is known by its chat and its id together, since its row belongs to a message
    // and not to a chat.
    EXPECT_EQ(1, state->chats.place_of(tg_row_id{tg_row_kind::message, search.chat, 5}));

    // A post in a channel, and a stranger's message in a group.
    for (const auto& [sender, name, initial] :
         {std::tuple{search.chat, "Harbour news", "H"}, {tg_peer{tg_peer_kind::user, 7}, "", "?"}}) {
        tg_chat_message_view post = message(6, "The ferry is late");
        // Both messages are marked anonymous and carry the chat's name, so the sender makes the
        // difference. If it is the chat itself, its name is shown; a user without a name gets an
        // empty title and a question mark.
        post.anonymous = true;
        post.chat_name = "Harbour news";
        post.sender_name = {};
        post.sender = sender;
        search.on_message(post);
        EXPECT_EQ(name, state->chats.rows()[1].title.view());
        EXPECT_EQ(initial, state->chats.rows()[1].initials.view());
    }
}

TEST_F(gui_driver, has_something_to_show_without_an_account)
{
    // The demo is put into a state that already has a message, and the counts are checked after
    // that.
    driver.on_message(message(5, "m"));
    tg_gui_demo_state(*state);
    EXPECT_EQ(5, state->chats.count);
    EXPECT_EQ(4, state->messages.count);
    EXPECT_EQ(tg_gui_none, state->messages.selected);
}
