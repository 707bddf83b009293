// How often Telegram is asked. Whoever asks too much is made to wait, and may lose the login.
#include <map>

#include "session_fixture.hpp"
#include "tg_found_chat.hpp"
#include "tg_presence.hpp"

namespace {

using counts = std::map<std::string, int>;

class asking : public session_fixture {
protected:
    // Since the last look, by method.
    counts asked()
    {
        count();
        return std::exchange(asked_, {});
    }
    void pass(int seconds)
    {
        for (int i = 0; i < seconds; i += 2) {
            clock.pass(std::chrono::seconds(2));
            tg_gui_session_read_step(*session);
            tick();
            count();
        }
    }
    void visit(const tg_peer& chat)
    {
        tg_gui_session_visit(*session, chat);
        pass(20);
        asked();
    }

private:
    void count()
    {
        for (const std::string& call : world.calls())
            ++asked_[call.substr(0, call.find('('))];
    }

    counts asked_;
};

constexpr int minute = 60;

}  // namespace

TEST_F(asking, takes_what_it_needs_and_no_more)
{
    constexpr int pages = 6;
    world.command("crowd nora 150");
    open();
    pass(60);
    EXPECT_EQ(pages, asked()["messages.getDialogs"]);

    // A page with each tick, so that the user doesn't notice.
    start();
    open();
    asked();
    int read = 0;
    int painted = 0;
    for (int ticks = 0; ticks < 10; ++ticks) {
        tick();
        painted += tg_gui_session_take_changes(*session).all ? 1 : 0;
        const int now = asked()["messages.getDialogs"];
        EXPECT_GE(1, now);
        read += now;
    }
    EXPECT_EQ(pages, read);
    EXPECT_EQ(2, painted);

    // What came meanwhile is on top of the list, and what is behind it is as it was.
    for (const bool has_news : {false, true}) {
        visit(mira);
        world.command("hang_up");
        if (has_news)
            world.command("say otto nora Are you there?");
        pass(20);
        const counts after = asked();
        EXPECT_EQ(has_news ? 2 : 1, after.at("messages.getDialogs"));
        EXPECT_GE(2, after.at("updates.getDifference"));
    }
}

TEST_F(asking, is_rare_while_nothing_happens)
{
    const auto usual = [](int seconds) {
        return counts{{"messages.getHistory", seconds / 2},
                      {"messages.getPeerDialogs", seconds / 10},
                      {"updates.getDifference", seconds / minute}};
    };
    open();
    visit(mira);
    pass(60 * minute);
    EXPECT_EQ(usual(60 * minute), asked());

    // Of a channel Telegram may say nothing.
    visit(evening);
    pass(10 * minute);
    counts silent = usual(10 * minute);
    silent["messages.getHistory"] += 10;
    silent["messages.search"] += 10;
    EXPECT_EQ(silent, asked());
    for (int i = 0; i < 10; ++i) {
        world.command("say jonas amigaevening News");
        pass(minute - 10);
    }
    EXPECT_EQ(0, asked()["messages.search"]);
    // Nor does anybody see it behind an icon.
    session->wishes.messages = false;
    pass(10 * minute);
    EXPECT_EQ(usual(10 * minute), asked());
}

TEST_F(asking, reads_a_forums_topics_once_when_the_user_comes)
{
    open();
    asked();
    tg_gui_session_visit(*session, workshop);
    pass(20);
    EXPECT_EQ(1, asked()["channels.getForumTopics"]);
    pass(20);
    EXPECT_EQ(1, asked()["channels.getForumTopics"]);
}

// However often there is a reason.
TEST_F(asking, for_what_is_refused_becomes_rare)
{
    constexpr int most_tries = 8;  // in five minutes, for each thing that is read
    const struct {
        const char* method;
        const char* error;
        int most = most_tries;
    } cases[] = {
        {"messages.getHistory", "error 500 NO_LUCK", 2 * most_tries},
        {"messages.getHistory", "error 420 FLOOD_WAIT_600", 1},
        {"messages.readHistory", "error 400 MESSAGE_ID_INVALID"},
        {"messages.readHistory", "error 420 FLOOD_WAIT_600", 1},
        {"messages.getPeerDialogs", "error 500 NO_LUCK"},
        {"messages.getDialogs", "error 500 NO_LUCK", 2 * most_tries},
        {"messages.getPinnedDialogs", "answer gzip_packed(packed_data: x\"010203\")"},
        {"messages.search", "answer null()"},
        // It begins anew after three tries.
        {"updates.getDifference", "error 400 PERSISTENT_TIMESTAMP_INVALID", 3 * most_tries},
    };
    open();
    visit(garden);
    for (const auto& [method, error, most] : cases) {
        SCOPED_TRACE(std::string(method) + ": " + error);
        for (int i = 0; i < 5 * minute; ++i)
            world.script(method, error);
        // A slow machine needs some of that time itself.
        for (const host::moment end = clock.now() + std::chrono::minutes(5); clock.now() < end;) {
            world.command("say otto garden One more");
            for (tg_planned_reading& each : session->readings.all())
                each.plan();
            clock.pass(std::chrono::seconds(2));
            pass(2);
        }
        const int tries = asked()[method];
        EXPECT_LT(0, tries);
        EXPECT_GE(most, tries);
        world.command("script");
        clock.pass(std::chrono::minutes(10));
        world.command("say otto garden One more");
        pass(2 * minute);
        session->read_again(tg_reading::pins, tg_reading::pinned);
        pass(2);
        EXPECT_LT(0, asked()[method]);
    }
}

// As long as Telegram wants it; the user may try.
TEST_F(asking, pauses_for_a_method_and_a_chat)
{
    open();
    visit(garden);
    world.script("messages.getHistory", "error 420 FLOOD_WAIT_300");
    tick();
    asked();
    for (const char* const text : {"one", "two"}) {
        world.command(std::string("say otto garden ") + text);
        pass(60);
        EXPECT_TRUE(messages().ends_with(std::string("|") + text + '|'));
    }
    EXPECT_EQ(0, asked()["messages.getHistory"]);
    tg_gui_session_visit(*session, otto);
    EXPECT_EQ(1, asked()["messages.getHistory"]);
    tick();
    EXPECT_EQ(1, asked()["messages.getHistory"]);
    tg_gui_session_visit(*session, garden);
    EXPECT_EQ(1, asked()["messages.getHistory"]);
}

// Nobody can be asked about without his access hash.
TEST_F(asking, goes_on_where_the_open_chat_cannot_be_asked_for)
{
    open();
    visit(mira);
    session->open.chat.access_hash.reset();
    world.command("hang_up");
    pass(2);
    EXPECT_EQ(0U, tg_gui_session_link_failures(*session));
    world.command("say otto nora Are you there?");
    pass(10);
    EXPECT_EQ(1, row_of(otto)->unread);
}
