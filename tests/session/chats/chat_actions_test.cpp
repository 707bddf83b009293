// What the user does with a chat: here, at Telegram, and after the next start.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <functional>

#include "session_fixture.hpp"
#include "tg_chat_archive.hpp"
#include "tg_chat_leaving.hpp"
#include "tg_chat_list.hpp"
#include "tg_chat_marks.hpp"
#include "tg_chat_mutes.hpp"
#include "tg_chat_pins.hpp"
#include "tg_message_changes.hpp"
#include "tg_open_chat.hpp"
#include "tg_send.hpp"

namespace {

// Each action is looked at from two sides: what the simulated Telegram lists for Nora, and what
// the program's own row says. A restart between the checks shows what was really kept, as the new
// session has only the files and Telegram's answers to go by. Other programs of the same account
// are forked processes that share those files, and their failed expectations come back as an exit
// status.
class chat_actions : public session_fixture {
protected:
    // How Telegram lists it for Nora; empty when it doesn't.
    std::string there(std::string_view title)
    {
        // The title is only a prefix, and the whole line is returned. So a test that looks for
        // "Otto" and expects "Otto" also notices a mark that should be gone, since it would get
        // "Otto, marked".
        for (const std::string& line : world.command("chats nora"))
            if (line.starts_with(title))
                return line;
        return {};
    }
    std::string here(const tg_peer& chat) const
    {
        const tg_gui_chat_row* const row = row_of(chat);
        if (row == nullptr)
            return "not listed";
        // The flags come in a fixed order, unread count first, and the tests compare the whole
        // text. A flag that nobody expected therefore fails them too.
        return std::to_string(row->unread) + (row->pinned ? " pinned" : "") + (row->muted ? " muted" : "") +
               (row->marked_unread ? " marked" : "");
    }
    void start_again()
    {
        start();
        open();
        // Telegram tells of one chat at a time whether it is muted.
        for (std::size_t chats = state->chats.rows().size(); chats > 0; --chats) {
            // A step asks about one chat and then has to pause. Stopping the pause before each
            // step lets as many steps as there are rows follow each other without moving the
            // clock.
            session->mutes.pause.stop();
            tg_gui_session_mutes_step(*session);
        }
    }

    // Another program of the same account, in the same drawer.
    template <class function>
    pid_t begin_program(const function& work)
    {
        // The child gets a copy of the session and of the whole test. The parent returns at once
        // with the child's number, and must hand it to end_of().
        const pid_t program = fork();
        if (program != 0)
            return program;
        work();
        // _Exit() runs no destructors and doesn't flush, so the child can't take down what the
        // parent still uses. Without the flush, its messages about failed expectations would be
        // lost.
        std::fflush(nullptr);
        std::_Exit(HasFailure() ? EXIT_FAILURE : EXIT_SUCCESS);
    }
    void end_of(pid_t program)
    {
        int status = 0;
        EXPECT_EQ(program, waitpid(program, &status, 0));
        // A status of 0 means that the child ended by itself and without a failure. One that was
        // killed by a signal gives another number and fails here as well.
        EXPECT_EQ(0, status);
    }
};

template <auto action, auto value>
tg_outcome with(tg_session& session, const tg_peer& chat)
{
    // Action and value are fixed when this is compiled. What comes out is a plain function of
    // session and chat, so that actions with different third arguments fit into one table of
    // function pointers.
    return action(session, chat, value);
}

tg_outcome hide(tg_session& session, const tg_peer& chat)
{
    // False here means that the removal could not be saved; the row may be gone from the list
    // nevertheless.
    return tg_gui_session_remove_chat(session, chat) ? tg_outcome::answered : tg_outcome::failed;
}

tg_outcome unhide(tg_session& session, const tg_peer& chat)
{
    tg_gui_session_unhide_chat(session, chat);
    return tg_outcome::answered;
}

}  // namespace

TEST_F(chat_actions, hold_here_and_at_telegram_and_after_a_start)
{
    // Each action has a chat of its own, so that they can all be in force together over one
    // restart. Amiga evening is marked from the beginning and goes the other way round. Workshop
    // has the same line at Telegram before and after, because hiding a chat is this program's
    // affair alone.
    struct {
        tg_peer chat;
        tg_outcome (*act)(tg_session&, const tg_peer&);
        const char* there;
        const char* here;
        tg_outcome (*undo)(tg_session&, const tg_peer&);
        const char* there_then;
        const char* here_then;
    } const cases[] = {
        {mira, with<tg_gui_session_set_pinned, true>, "Mira, 1 unread, pinned", "1 pinned",
         with<tg_gui_session_set_pinned, false>, "Mira, 1 unread", "1"},
        {garden, with<tg_gui_session_set_archived, true>, "Garden club, 1 unread, archived", "not listed",
         with<tg_gui_session_set_archived, false>, "Garden club, 1 unread", "1"},
        {otto, with<tg_gui_session_mark_unread, true>, "Otto, marked", "0 marked",
         with<tg_gui_session_mark_unread, false>, "Otto", "0"},
        {evening, with<tg_gui_session_mark_unread, false>, "Amiga evening", "0", with<tg_gui_session_mark_unread, true>,
         "Amiga evening, marked", "0 marked"},
        {harbour, with<tg_gui_session_mute_until, tg_muted_for_ever>, "Harbour news, 1 unread, muted", "1 muted",
         with<tg_gui_session_mute_until, 0U>, "Harbour news, 1 unread", "1"},
        {workshop, hide, "Workshop, 4 unread", "not listed", unhide, "Workshop, 4 unread", "4"},
    };
    open();
    for (const auto& each : cases) {
        EXPECT_EQ(tg_outcome::answered, each.act(*session, each.chat));
        EXPECT_EQ(each.here, here(each.chat)) << each.there;
    }
    start_again();
    for (const auto& each : cases) {
        EXPECT_EQ(each.there, there(each.there));
        EXPECT_EQ(each.here, here(each.chat)) << each.there;
        // Undone only after the restart, so the undoing works on a state that was read back and
        // not on what the first session still had in memory.
        EXPECT_EQ(tg_outcome::answered, each.undo(*session, each.chat));
        EXPECT_EQ(each.here_then, here(each.chat)) << each.there;
    }
    start_again();
    for (const auto& each : cases) {
        EXPECT_EQ(each.there_then, there(each.there_then));
        EXPECT_EQ(each.here_then, here(each.chat)) << each.there;
    }
}

TEST_F(chat_actions, bring_back_whom_the_user_writes_to)
{
    // These run later, in the loop, and so the forwarded message is looked up when it is needed.
    // That is why a chat with messages is opened before.
    struct {
        const char* way;
        std::function<void()> write;
    } const cases[] = {
        {"a script's SEND", [this] { (void)tg_gui_session_send_to(*session, otto, "Ahoy"); }},
        {"Forward to...", [this] { (void)tg_gui_session_forward(*session, state->messages.rows().back().id, otto); }},
        {"the console", [this] { tg_gui_session_go_to(*session, otto); }},
    };
    open();
    go_to(mira);
    for (const auto& [way, write] : cases) {
        // Each way has just brought Otto back, so he has to be removed again for the next one to
        // prove anything.
        EXPECT_TRUE(tg_gui_session_remove_chat(*session, otto));
        EXPECT_EQ("not listed", here(otto));
        write();
        tick();
        EXPECT_EQ("0", here(otto)) << way;
    }
}

TEST_F(chat_actions, are_kept_as_soon_as_there_is_room_on_the_disk)
{
    open();
    // Nothing can take this drawer's place.
    std::filesystem::create_directories("data/telegram-hidden.txt/full");
    // A directory stands where the file of hidden chats belongs, so saving fails and the result is
    // false. The chat is hidden in memory all the same, and reloading the chats below, with the
    // directory gone, gets the change onto the disk.
    EXPECT_FALSE(tg_gui_session_remove_chat(*session, mira));
    EXPECT_EQ("not listed", here(mira));
    std::filesystem::remove_all("data/telegram-hidden.txt");
    tg_gui_session_reload_chats(*session);
    start_again();
    EXPECT_EQ("not listed", here(mira));
}

TEST_F(chat_actions, change_nothing_that_telegram_refuses)
{
    struct {
        tg_outcome (*act)(tg_session&, const tg_peer&);
        const char* method;
    } const cases[] = {
        {with<tg_gui_session_set_pinned, true>, "messages.toggleDialogPin"},
        {with<tg_gui_session_set_archived, true>, "folders.editPeerFolders"},
        {with<tg_gui_session_mark_unread, true>, "messages.markDialogUnread"},
        {with<tg_gui_session_mark_unread, false>, "messages.readHistory"},
        {with<tg_gui_session_mute_until, tg_muted_for_ever>, "account.updateNotifySettings"},
        {with<tg_gui_session_leave_chat, false>, "messages.deleteHistory"},
    };
    open();
    for (const auto& [act, method] : cases) {
        // Mira has one unread message and no flags, and "1" after each refusal shows that nothing
        // was changed in advance and left that way. Telegram's own word for the refusal has to
        // reach the caller unaltered.
        world.script(method, "error 400 PINNED_DIALOGS_TOO_MUCH");
        EXPECT_EQ(tg_outcome::refused, act(*session, mira)) << method;
        EXPECT_EQ("PINNED_DIALOGS_TOO_MUCH", session->refusal()) << method;
        EXPECT_EQ("1", here(mira)) << method;
    }
    // Nobody does the other things to his saved messages, and least of all deletes them.
    world.calls();
    // Pinning, the first case, is left out because Saved Messages may be pinned. The others give
    // "failed" and not "refused", as no request is made at all; the empty list of calls proves it.
    for (const auto& [act, method] : std::span(cases).subspan(1))
        EXPECT_EQ(tg_outcome::failed, act(*session, saved_messages)) << method;
    EXPECT_TRUE(world.calls().empty());
}

TEST_F(chat_actions, delete_a_chat_as_long_as_less_and_less_is_left)
{
    const auto leave = [this](int rest) {
        world.script("messages.deleteHistory",
                     "answer messages.affectedHistory(pts: 5, pts_count: 0, offset: " + std::to_string(rest) + ")");
    };
    open();
    // The offset in Telegram's answer tells that something is left to delete, and the request has
    // to be repeated until it is 0. Here it shrinks from 25 to 1, so it takes 25 scripted answers
    // and one more request to finish.
    for (int rest = 25; rest > 0; --rest)
        leave(rest);
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_leave_chat(*session, otto, true));
    EXPECT_EQ(0U, world.command("history otto nora").size());
    EXPECT_EQ("not listed", here(otto));

    // Twice the same rest means no progress. The program gives up with "no_answer" instead of
    // asking for ever, and the chat stays listed.
    leave(7);
    leave(7);
    EXPECT_EQ(tg_outcome::no_answer, tg_gui_session_leave_chat(*session, mira, true));
    EXPECT_EQ("1", here(mira));
}

TEST_F(chat_actions, mute_for_a_year_at_most)
{
    open();
    // The limit is a leap year: 366 days of 86,400 seconds are 31,622,400. One second more is
    // turned down, and so is 0, which in mute_until() means to unmute.
    for (const std::uint32_t seconds : {0U, 31'622'401U})
        EXPECT_EQ(tg_outcome::failed, tg_gui_session_mute_for(*session, mira, seconds));
    EXPECT_EQ("1", here(mira));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_mute_for(*session, mira, 31'622'400));
    EXPECT_EQ("1 muted", here(mira));
}

TEST_F(chat_actions, leave_a_chat_until_somebody_writes_there_again)
{
    struct {
        tg_peer chat;
        bool for_both;
        const char* there;
        const char* writes;
        const char* answer;  // of Telegram, to the first request
    } const cases[] = {
        {mira, false, "Mira", "say mira nora Ahoy", "messages.deleteHistory answer"},
        {otto, true, "Otto", "say otto nora Ahoy", "messages.deleteHistory answer"},
        {garden, false, "Garden club", nullptr, "messages.deleteChatUser answer"},
        {evening, false, "Amiga evening", nullptr, "channels.leaveChannel answer"},
        // Another device was quicker.
        {harbour, false, nullptr, nullptr, "channels.leaveChannel error 400 USER_NOT_PARTICIPANT"},
    };
    open();
    // Pinned, archived, and open with a text half written: leaving has to cope with each of these
    // states and clear them away.
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_set_pinned(*session, mira, true));
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_set_archived(*session, garden, true));
    go_to(mira);
    state->composer.text = "half a word";
    for (const auto& [chat, for_both, title, writes, answer] : cases) {
        SCOPED_TRACE(answer);
        const std::string_view steps = answer;
        // The text up to the first space is the method, and the rest is what the world does with
        // it. Harbour news gets an error that says Nora is no member any more, which counts as
        // success because that is what she wanted.
        world.script(steps.substr(0, steps.find(' ')), steps.substr(steps.find(' ') + 1));
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_leave_chat(*session, chat, for_both));
        EXPECT_EQ("not listed", here(chat)) << session->refusal();
        EXPECT_EQ("", title != nullptr ? there(title) : "");
        // A chat that was left must not remain in the lists of hidden or archived ones either, or
        // it would stay out of sight when somebody writes there again.
        EXPECT_FALSE(session->chats.hidden.contains(tg_hidden_chat(chat)));
        EXPECT_FALSE(session->chats.archived.contains(tg_archived_chat(chat)));
    }
    // It was the open one, and nothing is in its place.
    EXPECT_FALSE(session->open.chat);
    EXPECT_EQ(tg_gui_none, state->chats.selected);
    EXPECT_EQ("Workshop|Saved Messages|", chats());
    // Seen from the other side: Mira still has her message, because only Nora's copy was deleted,
    // while Otto's is gone as well since his case was for both.
    EXPECT_EQ(1U, world.command("history mira nora").size());
    EXPECT_EQ(0U, world.command("history otto nora").size());

    for (const auto& each : cases)
        if (each.writes != nullptr)
            world.command(each.writes);
    tick(2);
    // The count is of the new message alone, and the pin from before has not come back with the
    // chat.
    EXPECT_EQ("1", here(mira));
    EXPECT_EQ("1", here(otto));
}

TEST_F(chat_actions, show_a_pin_also_when_the_list_of_pins_comes_late)
{
    open();
    world.script("messages.getPinnedDialogs", "error 500 NO_LUCK");
    ASSERT_EQ(tg_outcome::answered, tg_gui_session_set_pinned(*session, mira, true));
    clock.pass(std::chrono::seconds(5));
    tick();
    EXPECT_TRUE(chats().starts_with("Mira Ünsal|")) << chats();
}

TEST_F(chat_actions, put_pinned_chats_into_an_order)
{
    open();
    for (const tg_peer& chat : {harbour, otto, saved_messages, mira})
        EXPECT_EQ(tg_outcome::answered, tg_gui_session_set_pinned(*session, chat, true));
    // Each new pin goes to the top, so they stand in the reverse of the order in which they were
    // set.
    EXPECT_TRUE(chats().starts_with("Mira Ünsal|Saved Messages|Otto Brandt|Harbour news|")) << chats();

    // The moved chat takes the place of the other. On its way down Mira ends up behind Otto, from
    // first to third; on its way up, Harbour news below lands before Saved Messages.
    EXPECT_TRUE(tg_gui_session_move_pin(*session, mira, otto));
    EXPECT_TRUE(chats().starts_with("Saved Messages|Otto Brandt|Mira Ünsal|Harbour news|")) << chats();
    EXPECT_FALSE(tg_gui_session_move_pin(*session, mira, mira));
    // Garden club isn't pinned and so is no target. Moves change only the order shown here;
    // Telegram learns of them through send_pins().
    EXPECT_FALSE(tg_gui_session_move_pin(*session, mira, garden));
    EXPECT_EQ(tg_outcome::answered, tg_gui_session_send_pins(*session));
    start_again();
    EXPECT_TRUE(chats().starts_with("Saved Messages|Otto Brandt|Mira Ünsal|Harbour news|")) << chats();

    EXPECT_TRUE(tg_gui_session_move_pin(*session, harbour, saved_messages));
    EXPECT_TRUE(chats().starts_with("Harbour news|Saved Messages|Otto Brandt|")) << chats();
    // Past the last pinned chat, and back.
    EXPECT_FALSE(tg_gui_session_move_pin(*session, harbour, garden));
    world.script("messages.reorderPinnedDialogs", "error 500 NO_LUCK");
    // When Telegram refuses the order, the list returns to the one that it accepted last, and not
    // to that before the latest move.
    EXPECT_EQ(tg_outcome::refused, tg_gui_session_send_pins(*session));
    EXPECT_TRUE(chats().starts_with("Saved Messages|Otto Brandt|Mira Ünsal|Harbour news|")) << chats();

    // The others have an order of this computer's.
    EXPECT_TRUE(tg_gui_session_reorder_chat(*session, workshop, garden));
    start_again();
    EXPECT_TRUE(chats().ends_with("Harbour news|Workshop|Garden club|Amiga evening|")) << chats();
}

TEST_F(chat_actions, learn_what_changed_in_each_chat_while_the_program_was_off)
{
    const std::size_t most = 10;
    const auto learn = [this] {
        std::size_t asked = 0;
        // Ten rounds are more than there are chats to ask about, so the sum also shows that the
        // asking comes to an end. Three seconds let the pause run out, and the second step of each
        // round must stay silent.
        for (std::size_t i = 0; i < most; ++i) {
            clock.pass(std::chrono::seconds(3));
            tg_gui_session_mutes_step(*session);
            // The next one has to wait.
            tg_gui_session_mutes_step(*session);
            const std::vector<std::string> calls = world.calls();
            EXPECT_LE(calls.size(), 1U);
            asked += calls.size();
        }
        return asked;
    };
    // A whole run in another process leaves its files behind, as a program that was closed. What
    // follows happens while none is open.
    end_of(begin_program([this] { open(); }));
    world.command(
        "as nora account.updateNotifySettings(peer: inputNotifyPeer(peer: @harbournews), settings: "
        "inputPeerNotifySettings(mute_until: 2147483647))");
    world.command("read nora mira");
    open();
    // The rows still show what that run had saved. Opening doesn't reveal the changes; they come
    // with the questions about single chats.
    EXPECT_EQ("1", here(harbour));
    EXPECT_EQ("1", here(mira));
    world.calls();
    // One question for each of the six chats of the story, and none for Saved Messages.
    EXPECT_EQ(6U, learn());
    EXPECT_EQ("1 muted", here(harbour));
    EXPECT_EQ("0", here(mira));
    EXPECT_TRUE(tg_gui_session_chat_muted(*session, harbour));
}

TEST_F(chat_actions, hold_when_several_programs_change_lists_at_once)
{
    open();
    world.command("crowd nora 60");
    tg_gui_session_reload_chat_list(*session);
    tg_save_unread(*session);
    std::vector<tg_peer> others;
    // The range of numbers picks the crowd and leaves out the chats of the story.
    for (const tg_gui_chat_row& row : state->chats.rows())
        if (row.kind == tg_row_kind::chat && row.peer.id < 2000 && row.peer.id > 1004)
            others.push_back(row.peer);
    ASSERT_GT(others.size(), 40U);

    // Each takes every fourth chat.
    std::vector<pid_t> programs;
    for (std::size_t program = 0; program < 4; ++program)
        programs.push_back(begin_program([this, &others, program] {
            // The program with number 1 takes chats 1, 5, 9 and so on, so no two touch the same
            // chat, yet all of them write the same files. The three kinds of change alternate to
            // make the writing overlap as much as possible.
            for (std::size_t i = program; i < others.size(); i += 4) {
                tg_gui_archived_set(*session, others[i], true);
                session->chats.unread.set(others[i], 0, 70);
                tg_save_unread(*session);
                tg_gui_session_remove_chat(*session, others[i]);
            }
        }));
    for (const pid_t program : programs)
        end_of(program);
    // What the children did in memory stayed with them, so the lists have to be read from the
    // disk. A program that wrote its own old copy back, without taking in what the others had
    // saved, would have lost some of their chats.
    session->chats.archived.load();
    session->chats.hidden.load();
    const tg_peer_cache& known = tg_gui_session_load_known(*session);
    for (const tg_peer& chat : others) {
        EXPECT_TRUE(session->chats.archived.contains(tg_archived_chat(chat)));
        EXPECT_TRUE(session->chats.hidden.contains(tg_hidden_chat(chat)));
        ASSERT_NE(nullptr, known.find(chat));
        EXPECT_EQ(70U, known.find(chat)->unread);
    }
}
