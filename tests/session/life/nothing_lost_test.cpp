// People write, edit and delete as they like, and the link breaks when it likes. When it's quiet again, everything
// stands there as the world has it.
#include <algorithm>
#include <random>

#include "session_fixture.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_chat_pins.hpp"
#include "tg_comments.hpp"
#include "tg_found_chat.hpp"
#include "tg_presence.hpp"

namespace {

// A place where messages are written: a whole chat, a topic or the comments on a post. The
// writers' first letters must differ, since any_messages() knows an author by his initial.
struct place {
    const char* name;  // for the world
    tg_peer peer;
    std::vector<const char*> writers;
    const char* title;    // among the world's chats; none for comments, which nobody has in his list
    unsigned thread = 0;  // of a topic or of comments: their first message
};

// Random acts are played on the world and the session at once, and the expect functions then
// compare the rows with what the world tells. All choices go through below(), so the seed decides
// them.
class busy_world : public session_fixture {
protected:
    // The chats that have a row in the list. visit() looks up the harbour here, so it has to stay
    // among them.
    inline static const place places[] = {
        {"mira", mira, {"mira"}, "Mira"},
        {"otto", otto, {"otto"}, "Otto"},
        {"garden", garden, {"otto", "mira"}, "Garden club"},
        {"amigaevening", evening, {"mira", "otto", "jonas"}, "Amiga evening"},
        {"harbournews", harbour, {"jonas"}, "Harbour news"},
    };
    // Two topics, and the comments on a post.
    inline static const place parts[] = {
        {"workshop", workshop, {"mira", "otto"}, "Workshop", 1},
        {"workshop", workshop, {"mira", "otto"}, "Workshop", 3},
        {"talk", harbour_talk, {"otto", "jonas"}, nullptr, 2},
    };

    // Gives 0 to limit - 1. The limit must not be 0, so the lists drawn from can't be empty.
    unsigned below(unsigned limit) { return static_cast<unsigned>(random() % limit); }
    const place& any_chat() { return places[below(std::size(places))]; }
    // Two draws in three take a whole chat, the third a topic or the comments.
    const place& any_place() { return below(3) > 0 ? any_chat() : parts[below(std::size(parts))]; }

    void visit(const place& where)
    {
        open_place = &where;
        // Comments have no title here and are opened from the channel, so that one is visited
        // first.
        tg_gui_session_visit(*session, where.title != nullptr ? where.peer : harbour);
        // A broken line can keep the comments from opening. The channel is on show then, and
        // open_place has to say so, or the rows would be compared with the wrong history.
        if (where.title == nullptr && tg_gui_session_open_comments(*session, 1) != tg_way_end::opened)
            open_place = std::ranges::find(places, harbour, &place::peer);
        else if (where.thread != 0)
            tg_gui_session_topic_open(*session, where.thread);
    }

    void write()
    {
        const place& where = any_place();
        const std::string writer = where.writers[below(static_cast<unsigned>(where.writers.size()))];
        // In a group all write to the same name. In a private chat the other one writes to the
        // user, so the address is nora.
        const std::string chat = where.peer.is_group() ? where.name : "nora";
        // One time in four a burst of 1 to 80 messages is sent, otherwise a single one.
        const unsigned count = below(4) == 0 ? 1 + below(80) : 1;
        const std::string reply =
            ", reply_to: inputReplyToMessage(reply_to_msg_id: " + std::to_string(where.thread) + ')';
        for (unsigned i = 0; i < count; ++i) {
            // The number is both the text's mark and the random_id, and it grows through the whole
            // test, so no two messages are alike.
            const std::string number = std::to_string(++written);
            world.command("as " + writer + " messages.sendMessage(peer: @" + chat + ", message: \"message " + number +
                          "\", random_id: " + number + (where.thread != 0 ? reply : "") + ')');
        }
    }

    // Some of what somebody wrote in this test, by the ids that he knows.
    struct written_here {
        std::string where;  // writer and chat, for the world
        std::vector<std::string> ids;
    };
    // Looks through the last 100 messages as the writer sees them and picks at most the given
    // number. The result may be empty.
    written_here any_messages(std::size_t most)
    {
        // Half of the draws take the open place, so that changes often hit rows that are on show.
        const place& place = below(2) == 0 ? *open_place : any_place();
        const std::string writer = place.writers[below(static_cast<unsigned>(place.writers.size()))];
        written_here found{writer + ' ' + (place.peer.is_group() ? place.name : "nora"), {}};
        const std::string name = ": message ";
        for (const std::string& line : world.command("history " + found.where + " 100")) {
            // The id ends at the first space and the author's name follows. With "Mira" there, the
            // small m is compared with the first letter of "mira", so nobody changes another's
            // message.
            const std::size_t end = line.find(' ');
            if (found.ids.size() < most && below(3) > 0 && line.find(name) != line.npos &&
                std::tolower(line[end + 1]) == writer.front())
                found.ids.push_back(line.substr(0, end));
        }
        return found;
    }

    void edit()
    {
        const written_here found = any_messages(1 + below(12));
        // The new text begins with "message" and a new number, so it can be picked again later and
        // is still compared at the end.
        for (const std::string& id : found.ids)
            world.command("edit " + found.where + ' ' + id + " message " + std::to_string(++written) + " instead");
    }

    void take_back()
    {
        // One time in four up to 100 messages go at once, otherwise one to three.
        const written_here found = any_messages(below(4) == 0 ? 100 : 1 + below(3));
        std::string ids;
        for (const std::string& id : found.ids)
            ids += ' ' + id;
        // When nothing was picked there is nothing to delete, and no command is given.
        if (!ids.empty())
            world.command("delete " + found.where + ids);
    }

    const char* any_trouble()
    {
        // The line dies, or the service asks for a pause. Which call is hit depends on the name
        // that the caller scripts.
        constexpr std::array all{"close", "answer; close", "error 420 FLOOD_WAIT_5"};
        return all[below(all.size())];
    }

    // As in the window: what has come is taken before anything is asked for.
    void pass(unsigned seconds)
    {
        // The clock moves first, so that both steps below already work at the later time.
        clock.pass(std::chrono::seconds(seconds));
        tg_gui_session_receive_pending(*session);
        tick();
    }

    void do_something()
    {
        // Of 15 draws, writing has three (12 to 14), editing two (8 and 11) and deleting two (9
        // and 10). The others have one each.
        switch (below(15)) {
            case 0:
                world.command("hang_up");
                break;
            case 1:
                // The star lets the trouble meet whatever the session asks next, not a certain
                // call.
                world.script("*", any_trouble());
                break;
            case 2:
                // Two times in three nothing happens, so the open place stays long enough for news
                // to pile up in it.
                if (below(3) > 0)
                    break;
                visit(any_place());
                break;
            case 3:
                tg_gui_session_read_step(*session);
                break;
            case 4:
                tg_gui_session_receive_pending(*session);
                break;
            case 5:
                pass(below(10));
                break;
            case 6:
                // On another device.
                world.command(std::string("read nora ") + any_chat().name);
                break;
            case 7:
                // For a while.
                world.command(below(3) == 0 ? "link lost" : "link works");
                break;
            case 8:
            case 11:
                edit();
                break;
            case 9:
            case 10:
                take_back();
                break;
            default:
                write();
        }
    }

    void expect_all_rows()
    {
        // The thread is 0 for a whole chat and otherwise limits the history to the topic or the
        // comments.
        const std::vector<std::string> history = world.command(std::string("history nora ") + open_place->name +
                                                               " 100 " + std::to_string(open_place->thread));
        const std::span rows = state->messages.rows();
        // The window needn't hold the whole history, but at least the last five messages, or all
        // if there are fewer.
        ASSERT_GE(rows.size(), std::min<std::size_t>(history.size(), 5));
        // More rows than the history has would be rows of deleted or doubled messages. This also
        // keeps the index below within range.
        ASSERT_LE(rows.size(), history.size());
        for (std::size_t i = 0; i < rows.size(); ++i) {
            const std::string& line = history[rows.size() - 1 - i];
            // The number at the start of the line is the id. Since the ids must agree from the
            // newest back, a missing or surplus row shows up here.
            ASSERT_EQ(std::stoul(line), rows[i].id) << open_place->name;
            // Only texts in this test's wording are compared; of other messages just the id is.
            if (const std::size_t text = line.find("message "); text != line.npos) {
                EXPECT_EQ(line.substr(text), rows[i].body()) << open_place->name;
            }
        }
    }

    void expect_news_in_list()
    {
        const std::vector<std::string> known = world.command("chats nora");
        for (const place& each : places) {
            const auto line =
                std::ranges::find_if(known, [&each](const std::string& chat) { return chat.starts_with(each.title); });
            ASSERT_NE(known.end(), line);
            const std::size_t count = line->find(", ");
            // The unread count stands behind the first comma. If there is no comma, or a word such
            // as "pinned" follows it, the count is 0.
            const int unread = count != line->npos ? std::atoi(line->c_str() + count + 2) : 0;
            const tg_gui_chat_row* const row = row_of(each.peer);
            ASSERT_NE(nullptr, row) << each.name;
            // The open chat's count is left out, as reading goes on there by its own steps. The
            // address is compared, which works because open_place points into the same array.
            EXPECT_TRUE(unread == row->unread || &each == open_place) << *line << " and not " << row->unread;
            const std::string newest = world.command(std::string("history nora ") + each.name + " 1").front();
            if (const std::size_t text = newest.find("message "); text != newest.npos) {
                // In a group the preview has the sender's name in front, so only its end is
                // compared.
                EXPECT_TRUE(row->preview.view().ends_with(newest.substr(text)))
                    << newest << ", not " << row->preview.view();
            }
        }
    }

    // Of the forum that is open.
    void expect_news_in_topics()
    {
        const std::string told = world.command("as nora channels.getForumTopics(channel: @workshop, limit: 9)").front();
        for (const tg_gui_chat_row& row : state->chats.rows()) {
            // The open topic is passed over for the same reason as the open chat in the list.
            if (row.kind != tg_row_kind::topic || row.item_id == open_place->thread)
                continue;
            const std::string name = "unread_count: ";
            // With ", date: " behind the number, a search for topic 3 can't stop at 30. The unread
            // count is then looked for from that point on, so it isn't taken from an earlier
            // topic.
            const std::size_t topic = told.find("id: " + std::to_string(row.item_id) + ", date: ");
            ASSERT_NE(told.npos, topic) << told;
            EXPECT_EQ(std::atoi(told.c_str() + told.find(name, topic) + name.size()), row.unread) << row.title.view();
        }
    }

    std::mt19937 random;
    int written = 0;
    // Never null: it starts at Mira's chat and visit() moves it. The test has to visit it once
    // before it plays, so that the window agrees.
    const place* open_place = &places[0];
};

// Gives muting the same form as the other changes, so that it fits the table's function pointer. A
// time of 0 ends the muting.
tg_outcome mute(tg_session& session, const tg_peer& chat, bool on)
{
    return tg_gui_session_mute_until(session, chat, on ? tg_muted_for_ever : 0);
}

// The user also brings order into his chats, here and on another device, and answers get lost.
class orderly_user : public busy_world {
protected:
    // One kind of change in both ways of making it, with the word by which the world's list shows
    // it.
    struct change {
        std::string method;
        tg_outcome (*here)(tg_session& session, const tg_peer& chat, bool on);
        // On the other device: the call's arguments around the chat's name and behind it, on and off.
        std::string before;
        std::string on;
        std::string off;
        const char* word;  // behind the chat's title among the world's chats
    };
    // For the other device the pieces are joined around the name: pinning the garden gives
    // toggleDialogPin(peer: inputDialogPeer(peer: @garden), pinned: true). The last bracket is
    // added by change_something().
    inline static const change changes[] = {
        {"messages.toggleDialogPin", tg_gui_session_set_pinned, "peer: inputDialogPeer(peer: @", "), pinned: true", ")",
         ", pinned"},
        {"folders.editPeerFolders", tg_gui_session_set_archived, "folder_peers: [inputFolderPeer(peer: @",
         ", folder_id: 1)]", ", folder_id: 0)]", ", archived"},
        {"messages.markDialogUnread", tg_gui_session_mark_unread, "peer: inputDialogPeer(peer: @", "), unread: true",
         ")", ", marked"},
        {"account.updateNotifySettings", mute, "peer: inputNotifyPeer(peer: @",
         "), settings: inputPeerNotifySettings(mute_until: 2147483647)",
         "), settings: inputPeerNotifySettings(mute_until: 0)", ", muted"},
    };

    std::string there(const place& chat)
    {
        for (const std::string& line : world.command("chats nora"))
            if (line.starts_with(chat.title))
                return line;
        // A chat that isn't found gives an empty line, in which has() finds no word.
        return "";
    }
    static bool has(const std::string& line, std::string_view word) { return line.find(word) != line.npos; }

    // What is said of a change has to be so.
    void change_something()
    {
        const change& what = changes[below(std::size(changes))];
        const place& chat = any_chat();
        const bool on = below(2) == 0;
        // One change in three is made past the session, which gives no outcome to judge.
        // expect_rows_as_there() looks at its effect later.
        if (below(3) == 0) {
            world.command("as nora " + what.method + '(' + what.before + chat.name + (on ? what.on : what.off) + ')');
            return;
        }
        const char* const trouble[] = {"foreign answer; close", "close", "error 420 FLOOD_WAIT_3"};
        // Half of the session's own changes meet trouble on the very call that they make.
        if (below(2) == 0)
            world.script(what.method, trouble[below(std::size(trouble))]);
        const std::string before = there(chat);
        const tg_outcome outcome = what.here(*session, chat.peer, on);
        const std::string after = there(chat);
        // Without an answer nobody can tell whether the change took effect, so nothing is claimed.
        // If it was answered, the wish must hold there; with another outcome, all must be as it
        // was before.
        if (outcome != tg_outcome::no_answer) {
            const bool is_meant = outcome == tg_outcome::answered ? on : has(before, what.word);
            EXPECT_EQ(is_meant, has(after, what.word)) << what.method << ": " << after;
        }
    }

    void expect_rows_as_there()
    {
        for (const place& chat : places) {
            const std::string line = there(chat);
            const tg_gui_chat_row* const row = row_of(chat.peer);
            // An archived chat must have no row and any other must have one, so both directions
            // are checked before the row is read.
            EXPECT_EQ(has(line, ", archived"), row == nullptr) << line;
            if (row == nullptr)
                continue;
            EXPECT_EQ(has(line, ", pinned"), row->pinned) << line;
            EXPECT_EQ(has(line, ", marked"), row->marked_unread) << line;
            EXPECT_EQ(has(line, ", muted"), row->muted) << line;
        }
    }
};

}  // namespace

TEST_F(busy_world, loses_nothing)
{
    open();
    visit(*open_place);
    // The session and the messages live on from seed to seed. A failure at seed 14 therefore rests
    // on 11 to 13 as well.
    for (unsigned seed = 11; seed <= 18 && !HasFailure(); ++seed) {
        // The factor keeps the seeds of different runs apart: with a run seed of 2 they are 2011
        // to 2018.
        random.seed(seed + 1000U * static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
        // Even seeds have the channels' news withheld; odd ones give the command without a name.
        world.command(seed % 2 == 0 ? "withhold channel_news" : "withhold");
        for (int i = 0; i < 60; ++i)
            do_something();
        // Half a minute.
        world.command("link works");
        // Nothing new is written in this time, and the session gets the passes it needs to catch
        // up.
        for (int i = 0; i < 15; ++i)
            pass(2);
        SCOPED_TRACE("seed " + std::to_string(seed));
        expect_all_rows();
        // With a forum open the list holds topics in place of chats, so the matching check is
        // chosen.
        if (state->sidebar.shows == tg_gui_list::topics)
            expect_news_in_topics();
        else
            expect_news_in_list();
    }
}

TEST_F(orderly_user, sees_his_chats_as_they_are)
{
    open();
    for (unsigned seed = 1; seed <= 8 && !HasFailure(); ++seed) {
        random.seed(seed + 1000U * static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
        SCOPED_TRACE("seed " + std::to_string(seed));
        for (int i = 0; i < 30 && !HasFailure(); ++i) {
            change_something();
            // Between changes there are no more than two ticks, so a change may come before the
            // last one has settled.
            tick(static_cast<int>(below(3)));
        }
        // Thirty passes of two seconds make a minute, longer than the scripted pause of three
        // seconds.
        for (int i = 0; i < 30; ++i)
            pass(2);
        expect_rows_as_there();
    }
}
