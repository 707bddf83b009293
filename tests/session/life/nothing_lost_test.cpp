// People write as they like, and the link breaks when it likes. When it's quiet again, all of it is there.
#include <algorithm>
#include <random>

#include "session_fixture.hpp"
#include "tg_presence.hpp"

namespace {

struct place {
    const char* name;  // for the world
    tg_peer peer;
    std::vector<const char*> writers;
    const char* title;  // among the world's chats
};

class busy_world : public session_fixture {
protected:
    inline static const place places[] = {
        {"mira", mira, {"mira"}, "Mira"},
        {"otto", otto, {"otto"}, "Otto"},
        {"garden", garden, {"otto", "mira"}, "Garden club"},
        {"amigaevening", evening, {"mira", "otto", "jonas"}, "Amiga evening"},
        {"harbournews", harbour, {"jonas"}, "Harbour news"},
    };

    unsigned below(unsigned limit) { return static_cast<unsigned>(random() % limit); }
    const place& any_place() { return places[below(std::size(places))]; }

    void write()
    {
        const place& where = any_place();
        const std::string writer = where.writers[below(static_cast<unsigned>(where.writers.size()))];
        const std::string chat = where.peer.is_group() ? where.name : "nora";
        const unsigned count = below(4) == 0 ? 1 + below(80) : 1;
        for (unsigned i = 0; i < count; ++i)
            world.command("say " + writer + ' ' + chat + " message " + std::to_string(++written));
    }

    void do_something()
    {
        switch (below(10)) {
            case 0:
                world.command("hang_up");
                break;
            case 1:
                world.script("*", below(2) == 0 ? "close" : "answer; close");
                break;
            case 2:
                open_place = &any_place();
                go_to(open_place->peer);
                break;
            case 3:
                tg_gui_session_read_step(*session);
                break;
            case 4:
                tg_gui_session_receive_pending(*session);
                break;
            case 5:
                clock.pass(std::chrono::seconds(below(10)));
                tick();
                break;
            case 6:
                // On another device.
                world.command(std::string("read nora ") + any_place().name);
                break;
            default:
                write();
        }
    }

    void expect_all_rows()
    {
        const std::vector<std::string> history =
            world.command(std::string("history nora ") + open_place->name + " 100");
        const std::span rows = state->messages.rows();
        ASSERT_GE(rows.size(), std::min<std::size_t>(history.size(), 5));
        ASSERT_LE(rows.size(), history.size());
        for (std::size_t i = 0; i < rows.size(); ++i)
            EXPECT_EQ(std::stoul(history[rows.size() - 1 - i]), rows[i].id) << open_place->name;
    }

    void expect_news_in_list()
    {
        const std::vector<std::string> known = world.command("chats nora");
        for (const place& each : places) {
            const auto line =
                std::ranges::find_if(known, [&each](const std::string& chat) { return chat.starts_with(each.title); });
            ASSERT_NE(known.end(), line);
            const std::size_t count = line->find(", ");
            const int unread = count != line->npos ? std::atoi(line->c_str() + count + 2) : 0;
            const tg_gui_chat_row* const row = row_of(each.peer);
            ASSERT_NE(nullptr, row) << each.name;
            EXPECT_TRUE(unread == row->unread || &each == open_place) << *line << " and not " << row->unread;
        }
    }

    std::mt19937 random;
    int written = 0;
    const place* open_place = &places[0];
};

}  // namespace

TEST_F(busy_world, loses_nothing)
{
    open();
    go_to(open_place->peer);
    for (unsigned seed = 1; seed <= 8 && !HasFailure(); ++seed) {
        random.seed(seed);
        world.command(seed % 2 == 0 ? "withhold channel_news" : "withhold");
        for (int i = 0; i < 60; ++i)
            do_something();
        for (int i = 0; i < 30; ++i) {
            clock.pass(std::chrono::seconds(2));
            tick();
        }
        SCOPED_TRACE("seed " + std::to_string(seed));
        expect_all_rows();
        expect_news_in_list();
    }
}
