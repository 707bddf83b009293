/*
 * Edits, reacts to, pins, forwards and deletes messages, and checks the result both in Nora's own
 * rows and in what the others receive. Several answers are lost on purpose: a change is tried
 * again, and a refusal because it is already done counts as success. Editing has two halves that
 * share session->edited and session->mentions: edit_begin turns the message into text to type in,
 * and edit turns that text back, with its formatting, its mentions and the characters that
 * couldn't be shown.
 */
#include "tg_message_changes.hpp"

#include "acting_fixture.hpp"
#include "tg_message_pins.hpp"
#include "tg_reacting.hpp"
#include "tg_send.hpp"

namespace {

class message_changes : public acting {
protected:
    // Sends to the chat that is open and gives Nora's number of the message, which the later calls
    // need.
    std::uint32_t write(std::string_view text)
    {
        tg_sent sent;
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_send(*session, text, {}, sent));
        return sent.message_id;
    }
};

}  // namespace

TEST_F(message_changes, are_seen_by_the_others)
{
    open();
    state->options.markdown = true;
    go_to(mira);
    const std::uint32_t id = write("Tea at for");
    hear("mira");
    // With Markdown on, the asterisks become bold text and aren't sent, so Mira sees "Tea at four"
    // followed by the dots.
    const std::string long_text = "Tea at **four**" + std::string(3000, '.');
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_edit(*session, id, long_text));
    EXPECT_TRUE(has(newest("mira nora"), "Tea at four..."));
    EXPECT_TRUE(has(heard_by("mira"), "updateEditMessage"));
    EXPECT_TRUE(state->messages.rows().back().edited);
    EXPECT_TRUE(has(messages(), "four"));

    // The answer to the first try is lost, and the second one is refused because nothing is left to do.
    const auto change_twice = [&](std::string_view method, const auto& change) {
        // The service carries out the call, but its answer doesn't arrive and the connection
        // closes. This holds for one call, so the second try gets a real answer.
        world.script(method, "foreign answer; close");
        EXPECT_EQ(tg_outcome::answered, change()) << method;
    };
    change_twice("messages.editMessage", [&] { return tg_gui_session_edit(*session, id, "Tea at five"); });
    EXPECT_TRUE(messages().ends_with("|Tea at five|")) << messages();
    change_twice("messages.sendReaction", [&] { return tg_gui_session_react(*session, id, U'\u2764'); });
    // One reaction, not two and not none: the repeated call must neither add another nor take the
    // first one back.
    EXPECT_EQ(1U, state->messages.rows().back().reactions.count);
    change_twice("messages.updatePinnedMessage",
                 [&] { return tg_gui_session_pin_message_as(*session, id, true, tg_pin_reach::quiet); });
    EXPECT_TRUE(tg_gui_session_message_pinned(*session, id));

    EXPECT_EQ(tg_outcome::answered, tg_gui_session_forward(*session, id, garden));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_forward(*session, id, saved_messages));
    EXPECT_TRUE(has(newest("otto garden"), "Tea at five"));
    EXPECT_TRUE(has(newest("nora nora"), "Tea at five"));

    hear("mira");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_delete(*session, id));
    // Deleting a message has to take it out of the pinned ones as well, or the bar would go on
    // showing it.
    EXPECT_FALSE(tg_gui_session_message_pinned(*session, id));
    EXPECT_TRUE(has(heard_by("mira"), "updateDeleteMessages"));
    EXPECT_FALSE(has(messages(), "Tea"));
    EXPECT_FALSE(has(newest("mira nora"), "Tea"));

    // Where no answer comes at all, the next look at the chat tells what became of it.
    const std::uint32_t lost = write("Coffee");
    // Both the first try and its repetition lose their answer, so the outcome can't be known. The
    // row is kept then, until the next look finds the message gone.
    for (int i = 0; i < 2; ++i)
        world.script("messages.deleteMessages", "foreign answer; close");
    EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_delete(*session, lost));
    EXPECT_TRUE(has(messages(), "Coffee"));
    tick(2);
    EXPECT_FALSE(has(messages(), "Coffee"));

    // One more than the hundred that Telegram takes in a single request. The whole list is turned
    // down before anything is sent, so no part of it is deleted or forwarded.
    const std::vector<std::uint32_t> too_many(101, 5);
    world.calls();
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_delete_list(*session, too_many, true));
    EXPECT_EQ(tg_outcome::failed, tg_gui_session_forward_list(*session, too_many, garden));
    EXPECT_EQ(0U, world.calls().size());
}

TEST_F(message_changes, keep_whom_a_message_mentions_by_name)
{
    open();
    go_to(garden);
    // The hash is kept unsigned, but a long in Telegram's schema is signed, so it has to be
    // written as a signed number into the command.
    const auto hash = static_cast<std::int64_t>(session->known.find(otto)->access_hash.value());
    // The mention covers "Otto": in "Hi Otto and all" the name begins at 3 and is 4 long. Sent
    // behind the session's back, it becomes known through the tick below.
    world.command(
        "as nora messages.sendMessage(peer: @garden, message: \"Hi Otto and all\", random_id: 5, entities: "
        "[inputMessageEntityMentionName(offset: 3, length: 4, user_id: inputUser(user_id: 1002, access_hash: " +
        std::to_string(hash) + "))])");
    tick();
    const std::uint32_t id = state->messages.rows().back().id;
    // The second time, Telegram doesn't say how to get near to him, as of a stranger.
    for (const std::string_view user : {"inputUser(", "inputUserFromMessage("}) {
        // Without the people known from the chat, whom the name means has to come from the message
        // itself.
        session->mentions.people = {};
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_edit_begin(*session, id));
        ASSERT_EQ(1U, session->mentions.named.size());
        world.calls();
        // The name stands at another place now, so its offset can't be taken over from the old
        // text. The mention has to be found again by its word.
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_edit(*session, id, "Good " + std::string(user) + ", Otto!"));
        const std::string call = calls_of("messages.editMessage");
        EXPECT_TRUE(has(call, "MentionName(offset:") && has(call, "user_id: " + std::string(user))) << call;
        // The names belong to the one text that was edited and must not slip into the next
        // message.
        EXPECT_EQ(0U, session->mentions.named.size());
        // Takes effect in the second round, where the user can be named only by way of the message
        // that he was seen in.
        world.command("withhold full_people");
    }
}

TEST_F(message_changes, begin_with_what_the_author_wrote)
{
    open();
    state->options.markdown = true;
    go_to(mira);
    // Writes from elsewhere as Nora, waits until the message is in the rows and begins to edit it.
    // The edited text is Latin-1, so it is turned into UTF-8 for comparing.
    const auto begin = [&](const std::string& request) {
        world.command("as nora " + request);
        tick(2);
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_edit_begin(*session, state->messages.rows().back().id));
        return tg_mtproto_latin1_to_utf8(session->edited.text.shown());
    };
    // The two Chinese characters aren't in Latin-1 and together show as one "?". The bold part
    // begins at 7, counted in the original: two characters, a blank, "and" and a blank, then
    // "helo".
    EXPECT_EQ("? and **helo**!",
              begin("messages.sendMessage(peer: @mira, message: \"你好 and helo!\", random_id: 5, entities: "
                    "[messageEntityBold(offset: 7, length: 4)])"));
    const std::uint32_t id = session->edited.message_id;
    // The "?" was left where it stood, so the characters behind it have to come back, while the
    // word after it is changed and stays bold.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_edit(*session, id, "? and **hello**!"));
    EXPECT_TRUE(has(newest("mira nora"), "你好 and hello!"));
    // In a row, the character \x1C marks where bold text begins and ends, in place of the
    // asterisks.
    EXPECT_TRUE(messages().ends_with("|? and \x1Chello\x1C!|")) << messages();
    // In another message, a "?" stands for itself.
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_edit(*session, write("Tea"), "?"));
    EXPECT_TRUE(newest("mira nora").ends_with(": ?")) << newest("mira nora");
    // One character more than the 4096 that a message may have.
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_edit(*session, id, std::string(4097, 'x')));

    // What the program says of a medium or a preview isn't his.
    world.script(
        "messages.getHistory",
        "answer messages.messages(messages: [message(id: 7, date: 9, peer_id: peerUser(user_id: 1003), message: "
        "\"look: a.example\", media: messageMediaWebPage(webpage: webPage(id: 5, url: \"https://a.example/\", "
        "display_url: \"a.example\", title: \"Shown below\")))])");
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_edit_begin(*session, 7));
    // Neither the title of the preview nor its address is in the text to edit, or saving would
    // write them into the message.
    EXPECT_EQ("look: a.example", session->edited.text.shown());
}
