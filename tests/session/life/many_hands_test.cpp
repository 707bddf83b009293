// The user, his other devices and those who write to him change all that his lists of chats show. After each step the
// rows say what the world says: in the main list, the archive, each folder, a forum's topics and the open chat.
//
//   session_life_tests --gtest_filter='many_hands.*' --gtest_random_seed=7
#include <algorithm>
#include <map>
#include <random>

#include "session_fixture.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_folders.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_chat_pins.hpp"
#include "tg_found_chat.hpp"
#include "tg_message_pins.hpp"
#include "tg_presence.hpp"
#include "tg_send.hpp"
#include "tg_topics.hpp"
#include "tl_value.hpp"

namespace {

// A chat that both sides know. The world's commands call it by name, the session's by peer, and
// its title is the key under which standings() files it. For a person, name and writer are the
// same; for a group, the writer is the member whom write() lets speak there.
struct known_chat {
    std::string name;  // for the world
    tg_peer peer;
    std::string title;  // among the world's chats
    std::string writer;
};

// What the world says of a chat.
struct standing {
    // The defaults also serve a chat that the world doesn't list: operator[] on the map of
    // standings then yields nothing unread and no flags.
    int unread = 0;
    bool pinned = false;
    bool archived = false;
    bool marked = false;
    bool muted = false;
};

// A folder told twice: filter is what the server gets, has is the same rule in C++ for what must
// then be listed. A change to one needs the same change to the other. Without a pin of its own, a
// folder expects none of its chats to be pinned.
struct folder {
    std::string id;
    std::string filter;
    bool (*has)(const known_chat& chat, const standing& now);
    tg_peer pin = {};
};

// Gives muting the same shape as the session's calls for pinning, archiving and marking, so that
// change_chat() can hold all four in one table.
tg_outcome mute(tg_session& session, const tg_peer& chat, bool on)
{
    return tg_gui_session_mute_until(session, chat, on ? tg_muted_for_ever : 0);
}

class many_hands : public session_fixture {
protected:
    // The order counts: write_later() takes the first four. Others hand out references and
    // pointers into this array, and write_later() compares such addresses to learn whether a chat
    // is the open one.
    inline static const std::array chats_there{
        known_chat{"mira", mira, "Mira", "mira"},
        known_chat{"otto", otto, "Otto", "otto"},
        known_chat{"garden", garden, "Garden club", "otto"},
        known_chat{"amigaevening", evening, "Amiga evening", "jonas"},
        known_chat{"harbournews", harbour, "Harbour news", "jonas"},
        known_chat{"workshop", workshop, "Workshop", "otto"},
    };
    // Folder 2 leaves out harbour, whose peer counts as a group here although the filter asks for
    // no broadcasts. Folder 3 keeps a chat with nothing unread as long as it is marked. Only
    // folder 4 minds whether a chat is muted or archived.
    inline static const std::array folders{
        folder{"2", "groups: true",
               [](const known_chat& chat, const standing&) { return chat.peer.is_group() && chat.peer != harbour; }},
        folder{"3", "contacts: true, groups: true, broadcasts: true, exclude_read: true",
               [](const known_chat&, const standing& now) { return now.unread != 0 || now.marked; }},
        folder{"4", "contacts: true, groups: true, broadcasts: true, exclude_muted: true, exclude_archived: true",
               [](const known_chat&, const standing& now) { return !now.muted && !now.archived; }},
        folder{"5", "pinned_peers: [inputPeerChat(chat_id: 2001)], include_peers: [@mira, @harbournews]",
               [](const known_chat& chat, const standing&) {
                   return chat.peer == garden || chat.peer == mira || chat.peer == harbour;
               },
               garden},
    };

    // --- what there is, and what the rows say ---

    std::map<std::string, standing> standings()
    {
        // Each line starts with the title, and what holds of the chat follows after commas. "Mira,
        // 3 unread, pinned" becomes Mira with 3 unread and pinned; "Otto, pinned" has no "
        // unread", so its count is 0 and no number is read.
        std::map<std::string, standing> all;
        for (const std::string& line : world.command("chats nora")) {
            const auto has = [&line](const char* word) { return line.find(word) != line.npos; };
            const std::size_t comma = line.find(", ");
            all[line.substr(0, comma)] = {has(" unread") ? std::atoi(line.c_str() + comma + 2) : 0, has(", pinned"),
                                          has(", archived"), has(", marked"), has(", muted")};
        }
        return all;
    }

    // Notes a difference instead of failing at once, because look_until_right() may look again
    // later and find it gone. Flags come in as 0 or 1, so one method does for them and for counts.
    void compare(const std::string& what, std::int64_t there, std::int64_t here)
    {
        if (there != here)
            wrong_ += what + " is " + std::to_string(there) + ", and not " + std::to_string(here) + '\n';
    }

    // The caller says whether the chat belongs in the list and is pinned there, since both differ
    // from list to list; the mark, the mute and the unread count are the same in all of them.
    void compare_row(const std::string& list, const known_chat& chat, const standing& there, bool is_listed,
                     bool is_pinned)
    {
        const tg_gui_chat_row* const row = row_of(chat.peer);
        const std::string where = list + ": " + chat.title;
        // A chat that the user has hidden must be in no list, whatever the world says of it.
        is_listed = is_listed && !hidden_[chat.name];
        compare(where, is_listed, row != nullptr);
        // Without a row there is nothing more to compare. A row that shouldn't be there has
        // already been noted above.
        if (row == nullptr || !is_listed)
            return;
        compare(where + ", pinned", is_pinned, row->pinned);
        compare(where + ", marked", there.marked, row->marked_unread);
        compare(where + ", muted", there.muted, row->muted);
        // What comes into the open chat is read soon.
        if (!session->is_open_chat(chat.peer))
            compare(where + ", unread", there.unread, row->unread);
    }

    // Rows exist only for the list that is shown, so this chooses one list after the other and
    // compares each. The user's own choice is remembered first and put back at the end; otherwise
    // looking would undo what choose_list() did.
    void compare_chats()
    {
        std::map<std::string, standing> there = standings();
        const std::size_t tab = tg_gui_session_folder_current(*session);
        const bool shows_archive = session->chats.shows_archive;
        tg_gui_session_folder_select(*session, 0);
        for (const bool is_archive : {true, false}) {
            tg_gui_session_set_archive_view(*session, is_archive);
            for (const known_chat& chat : chats_there) {
                const standing& now = there[chat.title];
                // A chat is expected in just one of the two views. A pin counts in the main list
                // only: a chat that is pinned and archived must show up unpinned in the archive.
                compare_row(is_archive ? "archive" : "chats", chat, now, now.archived == is_archive,
                            now.pinned && !is_archive);
            }
        }
        // Tab 0 is the main list, compared above. With no folders the loop doesn't run.
        for (std::size_t i = 1; i < tg_gui_session_folder_count(*session); ++i) {
            tg_gui_session_folder_select(*session, i);
            const std::string id = std::to_string(tg_gui_session_folder_id(*session, i));
            // The tab's place says nothing of which folder it is, as folders come and go, so it is
            // found by its id. Every folder that the session shows must therefore have its entry
            // in folders; change_folder() makes no others.
            const folder& shown = *std::ranges::find(folders, id, &folder::id);
            for (const known_chat& chat : chats_there) {
                const standing& now = there[chat.title];
                // The pin here is the folder's own. Being pinned in the main list doesn't count.
                compare_row("folder " + id, chat, now, shown.has(chat, now), chat.peer == shown.pin);
            }
        }
        tg_gui_session_folder_select(*session, tab);
        tg_gui_session_set_archive_view(*session, shows_archive);
    }

    // Needs the forum's topics to be in the list of chats, so look() calls it before leaving them.
    void compare_topics()
    {
        const tl::value there = ask("channels.getForumTopics(channel: @workshop, limit: 100)");
        const tl::list& topics = there["topics"].items();
        // The first row leads back.
        compare("topics", std::ssize(topics) + 1, state->chats.count);
        for (const tl::value& topic : topics) {
            const auto id = static_cast<std::uint32_t>(topic["id"].number());
            const std::string& title = topic["title"].text();
            const tg_gui_chat_row* const row = state->chats.find({tg_row_kind::topic, workshop, id});
            compare("topic " + title, true, row != nullptr && row->title.view() == title);
            // The open topic is left out for the same reason as the open chat: its messages are
            // read as time passes.
            if (row != nullptr && id != session->open.topic)
                compare("topic " + title + ", unread", topic["unread_count"].number(), row->unread);
        }
    }

    // Compares the open chat, or the open topic if only that part of the chat is shown, message by
    // message from the newest back. An open chat that isn't in chats_there is passed over.
    void compare_messages()
    {
        constexpr std::size_t on_first_page = 20;
        const known_chat* const chat = open_chat();
        if (chat == nullptr)
            return;
        const std::string place = "peer: @" + chat->name + ", limit: 100";
        const tl::value there =
            session->open.is_part()
                ? ask("messages.getReplies(" + place + ", msg_id: " + std::to_string(session->open.topic) + ")")
                : ask("messages.getHistory(" + place + ")");
        const tl::list& messages = there["messages"].items();
        const std::span rows = state->messages.rows();
        // The rows may hold fewer messages than the world gives, but at least a first page, and
        // never more. With 35 there, 20 to 35 rows will do; with 7 there, it must be all 7.
        compare(chat->name + "'s newest messages shown", true,
                rows.size() >= std::min(messages.size(), on_first_page) && rows.size() <= messages.size());
        for (std::size_t i = 0; i < std::min(rows.size(), messages.size()); ++i) {
            // The server answers with the newest first, while the rows end with it, so one is
            // walked forwards and the other backwards.
            const tg_gui_message_row& row = rows[rows.size() - 1 - i];
            compare(chat->name + "'s message", messages[i]["id"].number(), row.id);
            compare("message " + std::to_string(row.id) + " pinned", messages[i]["pinned"].truth(), row.extras.pinned);
        }
    }

    // What isn't so, a line each.
    std::string look()
    {
        // Each look starts from nothing, so that differences which have gone since the last look
        // don't linger.
        wrong_.clear();
        compare_messages();
        const bool shows_topics = session->chats.shows_topics;
        if (shows_topics) {
            compare_topics();
            // Topics and chats take turns in the same rows. The topics must be left before
            // compare_chats() can find a chat there, and are shown again afterwards, so that the
            // next step starts from what the user had.
            tg_gui_session_topics_leave(*session);
        }
        compare_chats();
        if (shows_topics)
            tg_gui_session_topics_show(*session);
        return wrong_;
    }

    // --- what everybody does: each says it ---

    unsigned below(std::size_t limit) { return static_cast<unsigned>(random() % limit); }
    bool maybe() { return below(2) == 0; }
    template <class list>
    const auto& any_of(const list& all)
    {
        // The result refers into what was passed in. From a temporary it must be copied within the
        // same expression, as any_topic() does by returning a string.
        return all[below(std::size(all))];
    }

    // Nora's other device calls this.
    tl::value ask(const std::string& call) { return tl::parse(world.command("as nora " + call).front()); }
    // Points into chats_there, or is null if none of those chats is open.
    const known_chat* open_chat() const
    {
        const auto found = std::ranges::find(chats_there, session->open.chat, &known_chat::peer);
        return found != chats_there.end() ? &*found : nullptr;
    }
    // In the forum; the last one is Nora's.
    std::string any_topic() { return any_of(std::array{"1", "3", "4"}); }
    // As a message's text, and what no other message has.
    std::string next_message()
    {
        // The counter also numbers topic titles and is never set back, so neither a text nor a
        // random_id comes twice, even after begin_anew().
        const std::string number = std::to_string(++written_);
        return "message: \"message " + number + "\", random_id: " + number;
    }

    std::string write()
    {
        const known_chat& chat = any_of(chats_there);
        // In a group the writer speaks to the group, in a private chat to Nora: "otto garden" but
        // "mira nora".
        const std::string where = chat.writer + ' ' + (chat.peer.is_group() ? chat.name : "nora");
        world.command("say " + where + " message " + std::to_string(++written_));
        return where;
    }

    // The newest message, if it is his.
    std::string take_back()
    {
        const known_chat& chat = any_of(chats_there);
        const std::string where = chat.writer + ' ' + (chat.peer.is_group() ? chat.name : "nora");
        const std::string newest = world.command("history " + where + " 1").front();
        const std::size_t end = newest.find(' ');
        // The line starts with the message's id and its sender's name. Comparing the first letter
        // is enough while mira, otto, jonas and nora all begin differently. Asking for ": message"
        // keeps the step to texts that this test wrote.
        if (std::tolower(newest[end + 1]) != chat.writer.front() || newest.find(": message") == newest.npos)
            return "nothing to take back";
        world.command("delete " + where + ' ' + newest.substr(0, end));
        return "take back: " + where;
    }

    std::string write_in_topic()
    {
        const std::string topic = any_topic();
        world.command("as mira messages.sendMessage(peer: @workshop, " + next_message() +
                      ", reply_to: inputReplyToMessage(reply_to_msg_id: " + topic + "))");
        return "mira in topic " + topic;
    }

    std::string write_later()
    {
        const known_chat& chat = any_of(std::span(chats_there).first(4));
        // Due 20 to 79 seconds from now, so it comes out during some later step, when pass() has
        // moved the world's clock that far.
        const std::int64_t date = session->server_time() + 20 + below(60);
        // The session sends to the open chat, so the user himself can do this only if the chosen
        // chat is that one. Otherwise his other device does it.
        if (&chat == open_chat() && maybe()) {
            tg_sent sent;
            (void)tg_gui_session_send(*session, "message " + std::to_string(++written_),
                                      {.schedule_date = static_cast<std::uint32_t>(date)}, sent);
        } else {
            ask("messages.sendMessage(peer: @" + chat.name + ", " + next_message() +
                ", schedule_date: " + std::to_string(date) + ")");
        }
        return "write later to " + chat.name;
    }

    std::string read_elsewhere()
    {
        const known_chat& chat = any_of(chats_there);
        world.command("read nora " + chat.name);
        return "read elsewhere: " + chat.name;
    }

    std::string read_topic_elsewhere()
    {
        const std::string topic = any_topic();
        ask("messages.readDiscussion(peer: @workshop, msg_id: " + topic + ", read_max_id: 1000)");
        return "read elsewhere: topic " + topic;
    }

    std::string visit()
    {
        const known_chat& chat = any_of(chats_there);
        tg_gui_session_visit(*session, chat.peer);
        return "visit " + chat.name;
    }

    std::string visit_topic()
    {
        const std::string topic = any_topic();
        // Opening a topic takes only its number, so the forum has to be open already.
        if (!session->open.is_forum)
            tg_gui_session_visit(*session, workshop);
        tg_gui_session_topic_open(*session, static_cast<std::uint32_t>(std::stoul(topic)));
        return "visit topic " + topic;
    }

    std::string change_topic()
    {
        const std::string title = "Title " + std::to_string(++written_);
        const std::string titled = ", title: \"" + title + '"';
        const bool is_new = below(4) == 0;
        // The session's calls name no chat either, so the change can be made here only while a
        // forum is open.
        const bool is_here = session->open.is_forum && maybe();
        std::uint32_t id = 0;
        // The outcome is dropped on purpose: with troubles scripted, a call may fail. What counts
        // is that the rows agree with the world afterwards.
        if (is_here)
            (void)(is_new ? tg_gui_session_topic_create(*session, title, id)
                          : tg_gui_session_topic_rename(*session, 4, title));
        else if (is_new)
            ask("channels.createForumTopic(channel: @workshop, random_id: " + std::to_string(written_) + titled + ')');
        else
            ask("channels.editForumTopic(channel: @workshop, topic_id: 4" + titled + ')');
        return (is_new ? "make topic " : "rename a topic: ") + title + (is_here ? " here" : " elsewhere");
    }

    std::string change_pinned_message()
    {
        const known_chat* const chat = open_chat();
        const std::span rows = state->messages.rows();
        // Harbour is passed over, as is an open chat without rows, from which any_of() could
        // choose nothing.
        if (chat == nullptr || chat->peer == harbour || rows.empty())
            return "no message to pin";
        const tg_gui_message_row& row = any_of(rows);
        if (row.service)
            return "nothing to pin";
        const std::string id = std::to_string(row.id);
        const bool is_here = maybe();
        // After a lost answer the row may be behind what the other device shows.
        const std::string page = "peer: @" + chat->name + ", limit: 1, offset_id: " + std::to_string(row.id + 1);
        const tl::value there = ask("messages.getHistory(" + page + ")");
        // Turns round what the acting device sees: the row for a change here, the world's answer
        // for one elsewhere.
        const bool on = !(is_here ? row.extras.pinned : there["messages"].items().front()["pinned"].truth());
        if (is_here)
            (void)tg_gui_session_pin_message_as(*session, row.id, on, tg_pin_reach::all);
        else
            ask("messages.updatePinnedMessage(peer: @" + chat->name + (on ? "" : ", unpin: true") + ", id: " + id +
                ')');
        return (on ? "pin message " : "unpin message ") + id + (is_here ? " here" : " elsewhere");
    }

    std::string change_chat()
    {
        // One thing that can be switched on and off for a chat, both by the session and by the
        // other device.
        struct change {
            std::string name;
            tg_outcome (*here)(tg_session& session, const tg_peer& chat, bool on);
            // The other device's call: around the chat's name, and behind it, on and off.
            std::string before;
            std::string on;
            std::string off;
        };
        // The parts are joined around the name. For mira, pinning gives
        // "messages.toggleDialogPin(peer: inputDialogPeer(peer: @mira), pinned: true)", and
        // unpinning closes both brackets right after the name.
        static const std::array changes{
            change{"pinned", tg_gui_session_set_pinned, "messages.toggleDialogPin(peer: inputDialogPeer(peer: @",
                   "), pinned: true)", "))"},
            change{"archived", tg_gui_session_set_archived,
                   "folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @", ", folder_id: 1)])",
                   ", folder_id: 0)])"},
            change{"marked", tg_gui_session_mark_unread, "messages.markDialogUnread(peer: inputDialogPeer(peer: @",
                   "), unread: true)", "))"},
            change{"muted", mute, "account.updateNotifySettings(peer: inputNotifyPeer(peer: @",
                   "), settings: inputPeerNotifySettings(mute_until: 2147483647))",
                   "), settings: inputPeerNotifySettings(mute_until: 0))"},
        };
        const change& what = any_of(changes);
        const known_chat& chat = any_of(chats_there);
        // Drawn without asking how things stand, so a chat may well be pinned twice or unmuted
        // when it wasn't muted. Such a call must leave the rows right too.
        const bool on = maybe();
        const bool is_here = maybe();
        if (is_here)
            (void)what.here(*session, chat.peer, on);
        else
            ask(what.before + chat.name + (on ? what.on : what.off));
        return chat.name + (on ? " is " : " isn't ") + what.name + (is_here ? ", here" : ", elsewhere");
    }

    // The mute runs out during later steps, and the rows have to drop it when the world does. For
    // that, pass() moves both clocks and calls the session's step for mutes.
    std::string mute_for_a_minute()
    {
        const known_chat& chat = any_of(chats_there);
        (void)tg_gui_session_mute_for(*session, chat.peer, 60);
        return "mute " + chat.name + " for a minute";
    }

    std::string hide_or_show()
    {
        const known_chat& chat = any_of(chats_there);
        // The standings don't tell of hiding, so the test keeps its own account, which
        // compare_row() goes by.
        bool& is_hidden = hidden_[chat.name];
        is_hidden = !is_hidden;
        if (is_hidden)
            EXPECT_TRUE(tg_gui_session_remove_chat(*session, chat.peer));
        else
            tg_gui_session_unhide_chat(*session, chat.peer);
        return (is_hidden ? "hide " : "show ") + chat.name;
    }

    std::string change_folder()
    {
        const folder& which = any_of(folders);
        // Adds twice as often as it removes, so that folders tend to be there for compare_chats()
        // to look at. Adding one that exists or removing one that doesn't is allowed to happen.
        const bool on = below(3) != 0;
        ask("messages.updateDialogFilter(id: " + which.id +
            (on ? ", filter: dialogFilter(id: " + which.id + ", title: textWithEntities(text: \"Folder\"), " +
                      which.filter + "))"
                : ")"));
        return (on ? "add folder " : "remove folder ") + which.id;
    }

    std::string choose_list()
    {
        const std::size_t tabs = tg_gui_session_folder_count(*session);
        // The check for 0 also protects below(), which can't choose among no tabs.
        if (tabs != 0 && maybe()) {
            const std::size_t tab = below(tabs);
            tg_gui_session_folder_select(*session, tab);
            return "choose tab " + std::to_string(tab);
        }
        const bool is_archive = maybe();
        tg_gui_session_set_archive_view(*session, is_archive);
        return is_archive ? "show the archive" : "show the chats";
    }

    // Starts the session again while the world goes on. hidden_, written_ and passed_ keep their
    // values, so chats hidden before are expected to stay hidden afterwards.
    std::string begin_anew()
    {
        start();
        open();
        tg_gui_session_show_first_chat(*session);
        pass(20);
        return "begin anew";
    }

    std::string do_something()
    {
        using hands = many_hands;
        // Each entry is equally likely, so what is listed twice, write and change_chat, comes
        // twice as often: 2 in 17. Beginning anew stands apart, at 1 in 40, as it costs the most.
        static constexpr std::array all{
            &hands::write,          &hands::write,       &hands::write_in_topic,       &hands::write_later,
            &hands::read_elsewhere, &hands::visit,       &hands::read_topic_elsewhere, &hands::visit_topic,
            &hands::change_topic,   &hands::change_chat, &hands::change_chat,          &hands::change_pinned_message,
            &hands::change_folder,  &hands::choose_list, &hands::mute_for_a_minute,    &hands::take_back,
            &hands::hide_or_show};
        return below(40) == 0 ? begin_anew() : (this->*any_of(all))();
    }

    // As the window lets it.
    void pass(int seconds)
    {
        // The session's clock goes by what was sent last.
        tg_gui_session_receive_pending(*session);
        // Time goes in steps of two seconds, so an odd number is rounded up: 5 passes 6.
        for (int i = 0; i < seconds; i += 2) {
            clock.pass(std::chrono::seconds(2));
            // The world takes the whole time passed, not the step. The local clock, the world's
            // and the session's offset to the server must move together, or mutes and scheduled
            // messages would end at different times on the two sides.
            world.set_clock(passed_ += 2);
            session->context.time_offset += 2;
            tg_gui_session_pinned_step(*session);
            tg_gui_session_mutes_step(*session);
            // Messages are read only while the newest one is in view, as with a user who has
            // scrolled up and leaves the rest unread.
            if (tg_gui_sees_newest(*state))
                tg_gui_session_read_step(*session);
            tick();
        }
    }

    // What is still wrong after so many seconds.
    std::string look_until_right(int patience)
    {
        // Looks at once and then after every 4 seconds until nothing is wrong. A patience of 12
        // gives up to four looks; what the last one finds is returned, and empty means all is
        // right.
        std::string wrong = look();
        for (int passed = 0; passed < patience && !wrong.empty(); passed += 4) {
            pass(4);
            wrong = look();
        }
        return wrong;
    }

    // Seeded from the flag alone, so the same seed tells the same story again. Each test has a
    // fixture of its own and starts from the seed afresh.
    std::mt19937 random{static_cast<unsigned>(testing::GTEST_FLAG(random_seed))};

private:
    int written_ = 0;
    // Seconds since the test began, across all sessions.
    int passed_ = 0;
    std::map<std::string, bool> hidden_;
    std::string wrong_;
};

}  // namespace

// Compares after every single step, so the last line of the story names the step that brought the
// fault. The loop ends at the first failure, as later steps would only blur it.
TEST_F(many_hands, change_what_the_rows_say)
{
    open();
    pass(40);
    std::string story;
    for (int i = 0; i < 60 && !HasFailure(); ++i) {
        story += do_something() + '\n';
        pass(4);
        EXPECT_EQ("", look_until_right(12)) << "after\n" << story;
    }
}

// Here about half the steps have a trouble scripted before them. Rows may lag until the session
// has recovered, so it is compared only after five steps, and with 90 seconds of patience instead
// of 12.
TEST_F(many_hands, lose_nothing_with_answers)
{
    constexpr std::array troubles{"close", "foreign answer; close", "error 420 FLOOD_WAIT_5", "error 500 NO_LUCK"};
    open();
    pass(40);
    std::string story;
    for (int i = 0; i < 12 && !HasFailure(); ++i) {
        for (int steps = 0; steps < 5; ++steps) {
            if (maybe())
                world.script("*", any_of(troubles));
            story += do_something() + '\n';
            pass(2);
        }
        EXPECT_EQ("", look_until_right(90)) << "after\n" << story;
    }
}
