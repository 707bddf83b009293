/*
 * Checks how incoming news turn into counts, titles, popup texts and sounds, and how the
 * preferences and the rules for single chats are written and read back. The fixture sends news
 * through a chat driver into one shared state, and the functions that count, pick and ring then
 * work on that same state, so an expectation depends on the calls above it. Times are plain
 * numbers that are handed in, so no test waits for a clock. Tests that write files hold a
 * test_drawer for as long as they use them.
 */
#include "tg_gui_notify.hpp"

#include <gtest/gtest.h>

#include <filesystem>
#include <memory>

#include "test_drawer.hpp"
#include "tg_notify.hpp"
#include "tg_notify_prefs.hpp"

namespace {

// Two user chats, 1 as "Ann" in row 0 and 2 as "Bob" in row 1. The driver is built from the state,
// so the state has to stay declared before it.
class notifications : public testing::Test {
protected:
    notifications()
    {
        state->notifications.mode = tg_notify_mode::popup_with_text;
        state->notifications.sound_on = true;
        state->notifications.chat_file = "chats.txt";
        for (const std::uint64_t id : {1U, 2U}) {
            tg_gui_chat_row& row = *state->chats.add(tg_row_of_chat({tg_peer_kind::user, id}));
            row.title = id == 1 ? "Ann" : "Bob";
        }
        // Comes after the rows were added: the first test relies on Ann's chat being the open one.
        tg_gui_note_open_chat(*state);
    }
    static tg_chat_notify_slot news(std::uint64_t id, std::string_view text = "hello")
    {
        tg_chat_notify_slot slot;
        slot.peer = {tg_peer_kind::user, id};
        slot.text = text;
        return slot;
    }

    test_drawer drawer;
    std::unique_ptr<tg_gui_state> state = std::make_unique<tg_gui_state>();
    tg_gui_chat_driver driver{*state};
};

}  // namespace

TEST_F(notifications, count_for_chats_that_nobody_looks_at)
{
    state->touched = true;
    driver.on_notification(news(1));
    EXPECT_EQ(0U, tg_gui_notify_total(*state));
    EXPECT_FALSE(state->chats.rows()[0].fresh);
    // The same news for the open chat count once the user is away. One for Ann and two for Bob
    // make the 3 in the title.
    state->notifications.away = true;
    driver.on_notification(news(1));
    driver.on_notification(news(2));
    driver.on_notification(news(2, "again"));
    EXPECT_TRUE(state->chats.rows()[0].fresh && state->chats.rows()[1].fresh);
    EXPECT_EQ("Sorvane (3 new)", tg_gui_notify_title(*state));
    EXPECT_EQ("Sorvane (3)", tg_gui_notify_icon_label(*state));
    // Bob has both the most news and the latest, so this doesn't tell which of the two decides.
    EXPECT_EQ((tg_peer{tg_peer_kind::user, 2}), tg_gui_notify_pick(*state)->peer);

    tg_gui_popup popup = tg_gui_notify_popup_text(*state);
    EXPECT_EQ("Bob (2)", popup.title);
    EXPECT_EQ("again", popup.text);
    // Without the text the popup gives numbers instead: 2 for the picked chat, 3 for all of them.
    state->notifications.mode = tg_notify_mode::popup;
    popup = tg_gui_notify_popup_text(*state);
    EXPECT_EQ("2 new messages, 3 in all", popup.text);

    // A cap lowers a count: Bob goes from 2 to 1. With Ann's chat seen, 1 is left in all.
    EXPECT_TRUE(tg_gui_notify_cap(*state, news(2).peer, 1));
    tg_gui_notify_seen(*state, news(1).peer);
    EXPECT_EQ("Sorvane (1 new)", tg_gui_notify_title(*state));

    // However many they are, each goes with its chat.
    for (std::uint64_t id = 3; id <= 50; ++id)
        tg_gui_notify_count(*state, news(id));
    // Ids 3 to 50 are 48 chats without a row, and Bob still has his 1, which makes 49.
    EXPECT_EQ(49U, tg_gui_notify_total(*state));
    for (std::uint64_t id = 2; id <= 50; ++id)
        EXPECT_TRUE(tg_gui_notify_cap(*state, news(id).peer, 0));
    EXPECT_EQ("Sorvane", tg_gui_notify_title(*state));
}

TEST_F(notifications, find_their_chat_by_its_kind_too)
{
    // The group has Bob's id, 2, but another kind. Whatever compares ids alone would mix the two
    // up.
    tg_chat_notify_slot group = news(2);
    group.peer.kind = tg_peer_kind::chat;
    driver.on_notification(group);  // no row, and nobody knows its title
    EXPECT_EQ(0U, tg_gui_notify_total(*state));

    struct source final : tg_gui_chat_source {
        bool title_of(const tg_chat_notify_slot&, tg_display_text<48>& title) override
        {
            title = "Walks";
            return true;
        }
    } known;
    // The driver keeps a pointer to a local object here, so no news may go through it after this
    // test's body.
    driver.source = &known;
    group.sender_name = "A name of more than thirty-one letters";
    driver.on_notification(group);
    EXPECT_EQ("Walks", state->notifications.last_title);
    // The sender's name is cut to 31 letters, which ends it with the blank behind "thirty-one";
    // the colon follows directly.
    EXPECT_EQ("A name of more than thirty-one : hello", state->notifications.last_text);
    EXPECT_FALSE(state->chats.rows()[1].fresh);

    // Seeing user 2 or channel 2 leaves the count of group 2 alone. It goes when the group itself
    // is seen.
    for (const tg_peer_kind other : {tg_peer_kind::user, tg_peer_kind::channel})
        tg_gui_notify_seen(*state, {other, 2});
    EXPECT_EQ(1U, tg_gui_notify_count_for(*state, group.peer));
    tg_gui_notify_seen(*state, group.peer);
    EXPECT_EQ(0U, tg_gui_notify_total(*state));
}

TEST_F(notifications, count_for_the_topics_of_the_open_forum)
{
    tg_chat_notify_slot post = news(1);
    post.peer.kind = tg_peer_kind::channel;
    // Row 0 changes from a user to a channel, so the open chat has to be noted again before the
    // topics are shown.
    state->chats.rows()[0].peer = post.peer;
    tg_gui_note_open_chat(*state);
    std::array<tg_gui_topic_row, 2> topics;
    topics[0].id = 1;
    topics[1].id = 7;
    tg_gui_driver_show_topics(*state, post.peer, topics);
    state->open_topic = 7;
    post.topic_id = 7;
    // Topic 7 is the open one, so its post isn't counted. A post with topic 0 belongs to the
    // general topic and is counted, although the same forum is open.
    driver.on_notification(post);
    EXPECT_EQ(0U, tg_gui_notify_total(*state));
    post.topic_id = 0;  // the general one
    driver.on_notification(post);
    EXPECT_TRUE(state->chats.rows()[1].fresh);
    EXPECT_EQ("Ann", state->notifications.last_title);
    EXPECT_EQ(1U, tg_gui_notify_total(*state));
    // Topic 9 is not among the topics shown, and still the pick names it, as the latest news.
    post.topic_id = 9;
    tg_gui_driver_notify_tell(*state, post, "Ann", true);
    EXPECT_EQ(9U, tg_gui_notify_pick(*state)->topic);
}

TEST_F(notifications, ring_once_in_a_while)
{
    state->notifications.quiet_seconds = 60;
    state->notifications.sound_file = "chime.iff";
    const tg_peer bob = news(2).peer;
    tg_known_notify_settings known;
    // Notes a ring for Bob and at once asks for its sound, both at the same time. "no" stands for
    // silence, so one string tells whether it rang and with which file.
    const auto rings_at = [&](std::int64_t now) {
        tg_gui_notify_ring_note(state->notifications, bob, false, false, now);
        const auto sound = tg_gui_notify_ring_take_sound(state->notifications, {}, known, now, now);
        return sound ? std::string(*sound) : "no";
    };
    EXPECT_EQ("chime.iff", rings_at(1000));
    // 59 seconds after the last ring is too early, 60 is enough. The silent try at 1059 doesn't
    // start the wait again, or 1060 would be silent, too.
    EXPECT_EQ("no", rings_at(1059));
    EXPECT_EQ("chime.iff", rings_at(1060));
    EXPECT_TRUE(
        tg_notify_override_set("chats.txt", 2, {tg_notify_override::kind::ring, tg_plain_text<256>("own.iff")}));
    EXPECT_EQ("own.iff", rings_at(1200));
    EXPECT_TRUE(tg_notify_override_set("chats.txt", 2, {tg_notify_override::kind::mute, {}}));
    EXPECT_EQ("no", rings_at(1300));
    // An empty rule removes the one of this chat, so the known settings decide again. They mute up
    // to 1500 but not at 1500 itself.
    EXPECT_TRUE(tg_notify_override_set("chats.txt", 2, {}));
    tg_peer_notify_store(known, bob, {.mute_until = 1500});
    EXPECT_EQ("no", rings_at(1400));
    EXPECT_EQ("chime.iff", rings_at(1500));
    // The clock was put back.
    tg_peer_notify_store(known, bob, {});
    // 700 lies before the last ring at 1500. A plain difference of -800 would be less than 60 and
    // keep everything silent until 1560. It rings instead, and the wait is counted from 700: 759
    // is 59 seconds later.
    EXPECT_EQ("chime.iff", rings_at(700));
    EXPECT_EQ("no", rings_at(759));
}

TEST(notify_preferences, are_read_as_they_were_written)
{
    const test_drawer drawer;
    tg_notify_preferences wanted{tg_notify_mode::popup, true, true, 30, {}};
    EXPECT_TRUE(tg_notify_preferences_save("notify.txt", wanted));
    EXPECT_EQ("mode=popup\nbeep=on\nquiet=30\n", read_file("notify.txt"));
    // A line break within the name would put a second line into the file, so nothing is saved.
    wanted.sound = "two\nlines";
    EXPECT_FALSE(tg_notify_preferences_save("notify.txt", wanted));

    const auto read = [](const std::string& text) {
        write_file("notify.txt", text);
        const tg_notify_preferences found = tg_notify_preferences_load("notify.txt");
        return std::to_string(static_cast<int>(found.mode)) + (found.mode_chosen ? "!" : "") +
               (found.beep ? " beep " : " ") + std::to_string(found.quiet_seconds) + " " + std::string(found.sound);
    };
    // Capitals, a carriage return and a missing line end at the end of the file don't matter, and
    // blanks within the sound's name stay. The "!" marks a mode that was chosen.
    EXPECT_EQ("2! beep 45 a b", read("mode=Popup\r\nbeep=ON\nquiet=45\nsound=a b"));
    // A blank behind "popup", letters behind a number and a word other than "on" each spoil their
    // line, and the defaults remain.
    EXPECT_EQ("1 0 ", read("mode=popup \nquiet=12x\nbeep=yes\n"));
    EXPECT_EQ("1 3600 ", read("quiet=5000"));
    EXPECT_EQ("1 0 ", read("quiet=360000\n"));
    // A sound name that is too long is dropped whole, and the line behind it is still read.
    EXPECT_EQ("1 7 ", read("sound=" + std::string(400, 'x') + "\nquiet=7"));
}

TEST(chat_notify_file, keeps_the_lines_of_other_chats)
{
    const test_drawer drawer;
    using kind = tg_notify_override::kind;
    EXPECT_TRUE(tg_notify_override_set("chats.txt", 0x1234, {kind::ring, {}}));
    // The id is written as two halves of eight hexadecimal digits, the upper one first.
    // 0x100000002 below is therefore "00000001 00000002".
    EXPECT_EQ("00000000 00001234 ring\n", read_file("chats.txt"));
    const std::string others = "sound 00000001 00000002 a b.iff\n# " + std::string(700, 'x') + "\n";
    // Of two lines for the same chat the last one counts, even without a line end. Removing the
    // rule takes out both and leaves the other lines as they were, the very long one included.
    write_file("chats.txt", others + "00000000 00001234 ring\n00000000 00001234 mute c.iff");
    EXPECT_EQ(kind::mute, tg_notify_override_get("chats.txt", 0x1234).rule);
    EXPECT_EQ("a b.iff", tg_notify_override_get("chats.txt", 0x100000002).sound);
    EXPECT_TRUE(tg_notify_override_set("chats.txt", 0x1234, {}));
    EXPECT_EQ(others, read_file("chats.txt"));

    // One that is there but can't be read isn't an empty one.
    std::filesystem::create_symlink("loop.txt", "loop.txt");
    EXPECT_FALSE(tg_notify_override_set("loop.txt", 0x1234, {kind::ring, {}}));
    EXPECT_TRUE(std::filesystem::is_symlink("loop.txt"));
}

TEST(chime, fades_in_two_tones)
{
    std::array<std::int8_t, tg_notify_chime_length> samples;
    tg_notify_chime_render(samples);
    // The loudest sample from "from" up to but without "to". The samples are widened to int first,
    // because the absolute value of -128 doesn't fit into eight bits.
    const auto loudest = [&](std::size_t from, std::size_t to) {
        int peak = 0;
        for (std::size_t i = from; i < to; ++i)
            peak = std::max(peak, std::abs(int{samples[i]}));
        return peak;
    };
    EXPECT_EQ(0, samples[0]);
    EXPECT_NEAR(95, loudest(60, 200), 6);
    // The first tone has faded to 1 or less before the second one rises to about 95 again.
    EXPECT_LT(loudest(2300, 2420), 2);
    EXPECT_NEAR(95, loudest(2480, 2620), 6);
}
