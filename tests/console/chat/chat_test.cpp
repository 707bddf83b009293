// Nora at the console, while others write to her.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <ctime>
#include <filesystem>
#include <random>
#include <thread>
#include <vector>

#include "start.hpp"
#include "test_catalog.hpp"
#include "test_datacentre.hpp"
#include "test_drawer.hpp"
#include "test_terminal.hpp"
#include "tg_console_chat.hpp"
#include "tg_live_program.hpp"
#include "tg_locale.hpp"
#include "tg_release.hpp"
#include "tg_terminal.hpp"

namespace {

// The drawer is declared before the world, so it is made first and goes last. The constructor then
// asks the world for Nora's login and writes it where run_with tells the program to look. play
// reads each answer before it types on; wait_for_call serves the tests that must type while a
// request is still open.
class console_chat : public testing::Test {
protected:
    console_chat()
    {
        std::filesystem::create_directory("data");
        write_file("api", "12345\n0123456789abcdef0123456789abcdef\n");
        write_file("auth", world.authorize(2, "nora").file_text);
    }

    // Lines below each other are easier to follow than the layout.
    static int run_with(tg_console_charset charset)
    {
        host::start();
        tg_console_ui_set_charset(charset);
        tg_console_ui_set_color_mode(tg_console_color::off);
        tg_console_fills_screen = false;
        return tg_mtproto_auth_chat_file(test_datacentre::host(2), tg_mtproto_dc_port(), "api", "auth", "2", "peers",
                                         stdout);
    }
    static int run() { return run_with(tg_console_charset::latin1); }

    // An empty typed is a lone Return, sent after a pause; other text gets its Return added.
    struct step {
        std::string typed;
        std::string seen;
    };
    // Alone, by somebody who has read what stands there.
    static void press_return(const on_terminal& program)
    {
        // Returns that follow each other closely are taken for one key held down, as
        // takes_return_that_is_held_for_one shows. The pause sets this one apart.
        std::this_thread::sleep_for(std::chrono::milliseconds(600));
        program.type("\r");
    }
    static void play(on_terminal& program, const std::vector<step>& steps)
    {
        for (const step& next : steps) {
            if (next.typed.empty())
                press_return(program);
            else
                program.type(next.typed + "\r");
            program.read_until(next.seen);
        }
    }
    // This one, or any, since the last look at the calls.
    void wait_for_call(std::string_view method = {})
    {
        // Asking for the calls also empties the record, so a test that waits for a new call asks
        // once before it causes one. An empty method fits the first call of whatever kind, since
        // find gives 0 for it, while an empty record keeps the loop waiting.
        const auto is_it = [&](const std::string& call) { return call.find(method) != call.npos; };
        while (std::ranges::none_of(world.command("calls"), is_it))
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }

    const test_drawer drawer;
    test_datacentre world;
};

}  // namespace

TEST_F(console_chat, brings_messages_both_ways)
{
    // The first request for the list fails, so the list below shows that the program asks again by
    // itself.
    world.script("messages.getDialogs", "error 500 INTERNAL");
    on_terminal program(run);
    program.read_until("2. Mira Ünsal 1 new");
    play(program, {{"2", "Mira Ünsal: Grüße aus Izmir"}});
    world.command("say mira nora Are you there?");
    program.read_until("Mira Ünsal: Are you there?");
    play(program, {{"Grüße zurück", "[ok]"}});
    EXPECT_TRUE(world.command("history mira nora 1").front().ends_with("Grüße zurück"));

    // Ten in a row, with none left out. burst 1 is sought with its line end, because the same
    // letters begin burst 10.
    for (int number = 1; number <= 10; ++number)
        world.command("say mira nora burst " + std::to_string(number));
    const std::string burst = program.read_until("burst 10");
    EXPECT_NE(std::string::npos, burst.find("burst 1\r\n"));
    world.command("say otto nora Hello");
    // read_until gives back what was printed up to the words sought. This looks at the output
    // between burst 10 and Otto for a note that some were skipped.
    EXPECT_EQ(std::string::npos, program.read_until("Otto").find(" more)"));
    program.read_until(" Brandt: Hello");
    play(program, {{"3", "Otto Brandt: Hello"}, {"/swap", "Current chat: Mira Ünsal"}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

TEST_F(console_chat, leaves_out_nothing_that_came_meanwhile)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}, {"/watch off", "Auto-read disabled."}});
    for (int number = 1; number <= 130; ++number)
        world.command("say mira nora flood " + std::to_string(number));
    world.command("say otto nora Hello");
    program.type("\r");
    // The first Return has to bring 1 to 120, of which the first and the 61st are checked on the
    // way; the next Return goes on to 130. Otto's message is still counted as new in the list.
    const std::string flood = program.read_until("flood 120\r\n");
    EXPECT_NE(std::string::npos, flood.find("flood 1\r\n"));
    EXPECT_NE(std::string::npos, flood.find("flood 61\r\n"));
    play(program, {{"", "flood 130\r\n"}, {"/list", "3. Otto Brandt 1 new"}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

TEST_F(console_chat, tells_what_came_while_the_user_left)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}, {"/watch off", "Auto-read disabled."}});
    world.command("say mira nora Wait!");
    // Mira's words came before Nora's answer but haven't been shown. They have to be told when
    // Nora moves on to chat 3, with Mira's number in front, or she would miss them.
    play(program, {{"I have to go", "[ok]"}, {"3", "[2] Mira Ünsal: Wait!"}});
    // In a forum, what is written beside the chosen topic is news.
    play(program, {{"6", "Opening chat"}, {"/topics", "Soldering"}, {"/topic 2", "small pads?"}});
    // This goes to the group and not to topic 2, so it is told with the chat's number like news
    // from elsewhere.
    world.command("say mira workshop All of you");
    play(program, {{"", "[6] Workshop (group): All of you"}, {"6", "Mira Ünsal: All of you"}});
    // Where there is no room for all, each chat has its newest.
    for (int number = 1; number <= 12; ++number)
        world.command("say otto nora note " + std::to_string(number));
    // Twelve of Otto's and this one make 13. Two are shown, the newest of each chat, and 13 - 2 =
    // 11 are counted as more.
    world.command("say mira garden Rain");
    play(program, {{"", "[3] Otto Brandt: note 12\r\n[1] Garden club (group): Rain\r\n(+11 more)"}});
}

TEST_F(console_chat, tells_what_came_before_a_chat_could_be_read)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}, {"/watch off", "Auto-read disabled."}});
    // Opens a chat or topic while its messages can't be had. Three refusals are prepared, so that
    // repeated requests fail as well.
    const auto open_in_vain = [&](const std::string& line, const char* method) {
        for (int tries = 0; tries < 3; ++tries)
            world.script(method, "error 400 NO_LUCK");
        play(program, {{line, "Could not load recent messages now"}});
    };
    open_in_vain("3", "messages.getHistory");
    for (int number = 1; number <= 7; ++number)
        world.command("say otto nora note " + std::to_string(number));
    program.type("\r");
    // Return loads the chat at last with its newest five, notes 3 to 7. Notes 1 and 2 come behind
    // them as news with the chat's number, which is why the text read up to those two must already
    // hold 3 and 7.
    const std::string said = program.read_until("[3] Otto Brandt: note 1\r\n[3] Otto Brandt: note 2\r\n");
    EXPECT_NE(said.npos, said.find("Otto Brandt: note 3\r\n")) << said;
    EXPECT_NE(said.npos, said.find("Otto Brandt: note 7\r\n")) << said;
    // The list tells of several as one.
    world.command("withhold channel_news");
    // With the link down, the three messages can't be told as they arrive. Afterwards the program
    // shows plan 3 and counts 3 - 1 = 2 more.
    world.command("link lost");
    for (int number = 1; number <= 3; ++number)
        world.command("say jonas amigaevening plan " + std::to_string(number));
    world.command("link works");
    play(program, {{"/watch 1", "[4] Amiga evening (group): plan 3\r\n(+2 more)"}, {"/watch off", "disabled"}});
    // In a topic the chat's number still leads back there.
    world.command("withhold");
    play(program, {{"6", "Opening chat"}, {"/topics", "Soldering"}});
    open_in_vain("/topic 2", "messages.getReplies");
    for (int number = 1; number <= 7; ++number)
        world.command("as mira messages.sendMessage(peer: @workshop, message: \"pad " + std::to_string(number) +
                      "\", random_id: " + std::to_string(number) +
                      ", reply_to: inputReplyToMessage(reply_to_msg_id: 3))");
    play(program, {{"", "[6] Workshop (group): pad 2"}});
    world.command("say mira workshop All of you");
    // 6 has to return to the topic, where pad 3 is the first of the newest five, and not to the
    // group as a whole, although that has a newer message.
    play(program, {{"6", "pad 3\r\n"}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

TEST_F(console_chat, knows_strangers_and_the_user_s_other_devices)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}});
    // A note to herself from another device. It is no news for somebody who reads Mira's chat, so
    // neither of the two stretches of output below may hold it.
    world.command("as nora messages.sendMessage(peer: inputPeerSelf(), message: \"Milk\", random_id: 1)");
    world.command("as nora messages.sendMessage(peer: @mira, message: \"By phone\", random_id: 2)");
    // Jonas isn't in the list yet and gets the next number, 7, behind the six chats there.
    world.command("say jonas nora Hello");
    EXPECT_EQ(std::string::npos, program.read_until("You: By phone").find("Milk"));
    EXPECT_EQ(std::string::npos, program.read_until("[7] Jonas: Hello").find("Milk"));
    // Jonas becomes the previous chat when she goes back to Mira. Once he is removed, /swap must
    // have nowhere to go.
    play(program, {{"7", "Current chat: Jonas"}, {"2", "Current chat: Mira Ünsal"}, {"/remove 7", "Chat number: "}});
    play(program, {{"", "> "}, {"/swap", "No previous chat yet."}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

// The function keys go by the file, and the user by what he knows.
TEST_F(console_chat, keeps_the_numbers_of_chats_until_the_user_sees_others)
{
    const auto number_of = [](const tg_peer& chat) {
        tg_numbered_peer found;
        (void)tg_mtproto_peer_cache_find_by_id("peers", chat, found);
        return found.number;
    };
    constexpr tg_peer mira{tg_peer_kind::user, 1003};
    constexpr tg_peer harbour{tg_peer_kind::channel, 3002};
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}});
    // Nora loses chat 4, which would let the chats below it move up in a new list. News from Jonas
    // must not bring that about unseen: the file keeps 2 and 5 until she asks for a list.
    world.command(
        "as mira channels.editBanned(channel: @amigaevening, participant: @nora, banned_rights: "
        "chatBannedRights(view_messages: true, until_date: 0))");
    world.command("say jonas nora Hello");
    program.read_until("[7] Jonas: Hello");
    EXPECT_EQ(2U, number_of(mira));
    EXPECT_EQ(5U, number_of(harbour));
    // Also one that he types while he waits for the list.
    play(program, {{"/watch off", "Auto-read disabled."}});
    // The list takes two kinds of request. Each is held up in turn for 1.5 seconds, and the 5
    // typed meanwhile still means Harbour news, by the list last seen.
    for (const std::string method : {"messages.getDialogs", "messages.getPeerDialogs"}) {
        world.command("calls");
        world.script(method, "wait 1500; answer");
        program.type("/list\r");
        wait_for_call(method);
        play(program, {{"5", "Current chat: Harbour news"}});
    }
    // Mira is taken off the list in the window, and keeps her number, too.
    write_file("data/telegram-hidden.txt", "00000000 000003eb\n");
    // The 3eb in the file is 1003 in hexadecimal, Mira's id. The screen leaves her out from now
    // on, but the file of chats must still have a number for her.
    program.type("/list\r");
    EXPECT_EQ(std::string::npos, program.read_until("4. Harbour news").find("Mira"));
    play(program, {{"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
    // The window has new chats on top.
    EXPECT_EQ(3U, number_of(mira));
}

TEST_F(console_chat, says_where_people_write_now)
{
    world.command("as otto messages.migrateChat(chat_id: 2001)");
    // The catalogue has this one text, so the others that the steps wait for stay English. It has
    // to be open before run prints anything; FC is ü in latin1, the charset that run sets.
    on_terminal program([] {
        test_catalog::speak_german({{2530, "F\xFCr alle gibt es eine Supergruppe"}});
        tg_locale_open();
        return run();
    });
    program.read_until("Chat number: ");
    play(program, {{"7", "upgraded to a supergroup\r\nFür alle gibt es eine Supergruppe\r\n"}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

// Their list isn't his to see.
TEST_F(console_chat, ends_when_somebody_else_has_logged_in)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"", "> "}});
    // The login on the disk now belongs to Jonas at datacentre 4, while the program runs with
    // Nora's. /list must notice this before it prints a list, and Garden club in the output would
    // show that it hadn't.
    write_file("auth", world.authorize(4, "jonas").file_text);
    program.type("/list\r");
    const std::string said = program.read_until("Log in again?");
    EXPECT_NE(said.npos, said.find("Another Sorvane has logged out here, or somebody in (LOGIN_REMOVED).")) << said;
    EXPECT_EQ(said.npos, said.find("Garden club")) << said;
    press_return(program);
    program.wait();
}

TEST_F(console_chat, rings_for_people_and_for_groups_that_may)
{
    write_file("data/telegram-notify.txt", "beep=on\n");
    on_terminal program(run);
    program.read_until("Chat number: ");
    // A group is quiet until it is told otherwise, although beep is on in the file.
    play(program, {{"4", "Bring a monitor"}, {"/ring", "This chat stays quiet; /ring on lets it ring."}});
    world.command("say otto nora Hello");
    program.read_until("Brandt: Hello");
    program.read_until("\a");
    play(program, {{"2", "Grüße aus Izmir"}});
    world.command("say mira amiga Hush");
    program.read_until("(group): Hush");
    program.type("4\r");
    // The word appears twice, as news and again when chat 4 opens. A bell for the news would fall
    // between the two, so its absence there shows that the group kept quiet.
    EXPECT_EQ(std::string::npos, program.read_until(" Hush").find('\a'));
    play(program, {{"/ring on", "This chat rings when a message arrives"}, {"2", "Opening chat"}});
    world.command("say mira amiga Listen");
    program.read_until("(group): Listen");
    program.read_until("\a");
    play(program, {{"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

TEST_F(console_chat, fetches_files_and_versions)
{
    const std::string here = std::filesystem::current_path().string();
    write_file("Sorvane", "old");
    write_file("newer", "newer");
    // The text has zero bytes in it, so its length of 29 is given. It is written in pieces because
    // \x takes in all the hexadecimal digits that follow: the C of CTLG would join \x40, and the d
    // of deutsch \x08.
    write_file("catalog", std::string("FORM\0\0\0\x40"
                                      "CTLGLANG\0\0\0\x08"
                                      "deutsch\0\0",
                                      29));
    on_terminal program([] {
        setenv("LANGUAGE", "de_AT", 1);
        tg_locale_open();
        return run();
    });
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"},
                   {"/getfile", "No file: no recent file in this chat"},
                   {"/language", "The update channel has no translation into your language yet."},
                   {"/update", "You have the newest version, " TG_VERSION "."}});
    world.command("send mira nora 4 " + here + "/newer");
    world.command("release 2 9000.9 os4=" + here + "/newer");
    world.command("release 2 " TG_VERSION " cat-deutsch=" + here + "/catalog");
    // Looking, asking and installing are three steps: /update tells of the version, /update now
    // asks for a yes, and /update yes replaces the program's file. The catalogue was released for
    // the version that runs now, not for 9000.9.
    play(program, {{"/getfile", "Saved to downloads/newer"},
                   {"/update", "Sorvane 9000.9 is out: you have " TG_VERSION "."},
                   {"/update now", "/update yes installs it."},
                   {"/update yes", "Sorvane 9000.9 is installed."},
                   {"/language", "The translation into deutsch is installed."}});
    world.script("messages.search", "error 400 CHANNEL_PRIVATE");
    play(program, {{"/update", "Could not ask @sorvanereleases: CHANNEL_PRIVATE."}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
    EXPECT_EQ("newer", read_file("downloads/newer"));
    // The chat window knows it, too.
    EXPECT_NE(std::string::npos, read_file("data/telegram-saved.txt").find("downloads/newer"));
    EXPECT_EQ("newer", read_file("Sorvane"));
    EXPECT_TRUE(std::filesystem::exists("Catalogs/deutsch/sorvane.catalog"));
}

TEST_F(console_chat, sends_to_whom_the_screen_names)
{
    on_terminal program(run);
    program.read_until("3. Otto Brandt");
    play(program, {{"2", "Grüße aus Izmir"}});
    // Another program puts Otto first.
    ASSERT_TRUE(tg_mtproto_peer_cache_reorder_public_index("peers", 3, 1, nullptr));
    world.script("messages.forwardMessages", "error 403 USER_IS_BLOCKED");
    // Otto is number 1 in the file by now. On the screen he is still 3, and that number counts for
    // opening and for removing him. The second /forwardto gets past the prepared refusal and fails
    // because there is no message 999.
    play(program, {{"3", "Current chat: Otto Brandt"},
                   {"/forwardto 2 999", "Could not forward message: this person has blocked you"},
                   {"/forwardto 2 999", "Could not forward message: MESSAGE_ID"},
                   {"/remove 3", "Removed Otto Brandt."},
                   {"", "> "},
                   {"3", "Current chat: "},
                   {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

// Nobody reads there that the next lines would go to the chat before.
TEST_F(console_chat, sends_piped_lines_to_nobody_where_their_chat_is_gone)
{
    const std::array gone{"99", "/peer 99"};
    std::string lines = "2\n";
    // For each way Mira's chat is opened, one line is sent, the missing chat is asked for, and
    // another line follows: 2, before 99, 99, behind 99. The last must be dropped and not go to
    // Mira.
    for (const std::string way : gone)
        lines += "2\nbefore " + way + '\n' + way + "\nbehind " + way + '\n';
    write_file("typed", lines + "3\nHello Otto\n");
    const int typed = open("typed", O_RDONLY);
    // run is called directly here and not on a terminal, with the file in place of standard input.
    // The descriptor from open isn't needed after that.
    ASSERT_EQ(STDIN_FILENO, dup2(typed, STDIN_FILENO));
    close(typed);
    EXPECT_EQ(0, run());
    std::string sent;
    for (const std::string& line : world.command("history mira nora 20"))
        sent += line + '\n';
    for (const std::string way : gone) {
        EXPECT_NE(sent.npos, sent.find("before " + way)) << sent;
        EXPECT_EQ(sent.npos, sent.find("behind " + way)) << sent;
    }
    // Choosing a chat that exists ends the dropping, so the greeting to Otto goes out.
    EXPECT_TRUE(world.command("history otto nora 1").front().ends_with(": Hello Otto"));
}

TEST_F(console_chat, acts_on_messages_that_were_shown_here)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    // Each topic is a place of its own: /hide in topic 1 finds nothing by others there, whatever
    // topic 2 has shown before, and /react in topic 3 falls on the message shown there, 2.
    play(program, {{"6", "Opening chat"},
                   {"/topics", "3  General"},
                   {"/topic 2", "small pads?"},
                   {"/topic 1", "Three of ten"},
                   {"/hide", "No message from the others to hide yet."},
                   {"/topic 3", "keep to the topics."},
                   {"/react heart", "Reactions on message 2: "}});
    // What he has just sent isn't there yet, and hides what is.
    play(program, {{"/watch off", "Auto-read disabled."}, {"2", "Grüße aus Izmir"}});
    for (const char* const steps : {"answer", "foreign answer; close"}) {
        // The sending is answered once in the ordinary way and once so that it can't be confirmed.
        // Either way the location counts as unseen until Return prints it, and until then
        // /forwardto has nothing to take.
        world.script("messages.sendMedia", steps);
        play(program, {{"/location 45.46, 9.19", ""},
                       {"/forwardto 3", "No recent message is available to forward."},
                       {"", "You: [Location"},
                       {"/forwardto 3", "Forwarded to Otto Brandt."}});
    }
    // Whoever looks for a message means that one.
    play(program, {{"/find aus", "Grüße aus Izmir"}, {"/forwardto 3", "Forwarded to Otto Brandt."}});
    EXPECT_NE(std::string::npos, world.command("history nora otto 1").front().find("Grüße aus"));
    world.script("messages.sendMessage", "error 400 PEER_FLOOD");
    // The refused text didn't get into the chat, so the message before it stays the latest.
    play(program, {{"Refused", "Not sent"}, {"/forwardto 3", "Forwarded to Otto Brandt."}});
    // The poll that he has looked for is older than the others.
    for (const std::string question : {"Leeks?", "Peas?"})
        world.command(
            "as otto messages.sendMedia(peer: @garden, media: inputMediaPoll(poll: poll(id: 0, question: "
            "textWithEntities(text: \"" +
            question +
            "\"), answers: [pollAnswer(text: textWithEntities(text: \"Yes\"), option: x\"30\"), "
            "pollAnswer(text: textWithEntities(text: \"No\"), option: x\"31\")])), message: \"" +
            question + "\", random_id: " + std::to_string(question.size()) + ")");
    // The two polls have the random_ids 6 and 5, the lengths of their questions, and so count as
    // two messages. /find makes the older one the one that is meant, and /vote 1 has to go to
    // Leeks and not to Peas.
    play(program, {{"1", "[Poll] Peas?"}, {"/find leeks", "[Poll] Leeks?"}, {"/vote 1", "[Poll] Leeks?"}});
    play(program, {{"/history", "[Poll] Peas?"}, {"/vote 1", "[Poll] Peas?"}});
    // What is hidden or deleted isn't the latest any more.
    play(program, {{"/hide", " hidden from now on"}, {"/history", "[Poll] Leeks?"}, {"/vote 1", "[Poll] Leeks?"}});
}

TEST_F(console_chat, presses_the_button_that_was_shown)
{
    // One row of two buttons, each with a link that ends in its label, so the link printed tells
    // which was pressed.
    const auto keyboard = [](const std::string& first, const std::string& second) {
        std::string buttons;
        for (const std::string& label : {first, second})
            buttons.append(buttons.empty() ? "" : ", ")
                .append("keyboardButtonUrl(text: \"" + label + "\", url: \"https://localhost/" + label + "\")");
        return "reply_markup: replyInlineMarkup(rows: [keyboardButtonRow(buttons: [" + buttons + "])]))";
    };
    // On Telegram a bot can't write to a person first, so Nora greets it.
    world.command("say nora ferries Hello");
    world.command("as ferries messages.sendMessage(peer: @nora, message: \"Buy it?\", random_id: 1, " +
                  keyboard("Cancel", "Pay"));
    const std::string line = world.command("history ferries nora 1").front();
    const auto swap = [&](const std::string& first, const std::string& second) {
        world.command("as ferries messages.editMessage(peer: @nora, id: " + line.substr(0, line.find(' ')) +
                      ", message: \"Buy it?\", " + keyboard(first, second));
    };
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"1", "[Cancel] [Pay]"}, {"/press 1", "link: https://localhost/Cancel"}});
    swap("Pay", "Cancel");
    // Number 1 was Cancel on the screen and is Pay in the message now. The program must show the
    // buttons anew instead of pressing, and the next /press goes by what it has just shown.
    play(program, {{"/press 1", "1  Pay\r\n  2  Cancel"}, {"/press 2", "link: https://localhost/Cancel"}});
    swap("Cancel", "Pay");
    play(program, {{"/press 2", "1  Cancel\r\n  2  Pay"}, {"/press 3", "No such button"}});
    world.command("as ferries messages.sendMessage(peer: @nora, message: \"Sure?\", random_id: 2, " +
                  keyboard("Yes", "No"));
    play(program, {{"", "[Yes] [No]"}, {"/press 2", "link: https://localhost/No"}});
    // Whoever looks for a message means that one.
    play(program, {{"/find buy", "[Cancel] [Pay]"}, {"/press 2", "link: https://localhost/Pay"}});

    // One that writes for the user. What it wrote is newer than the question, and isn't shown yet.
    world.command(
        "as ferries messages.sendMessage(peer: @nora, message: \"Where from?\", random_id: 3, reply_markup: "
        "replyInlineMarkup(rows: [keyboardButtonRow(buttons: [keyboardButton(text: \"Harbour\")])]))");
    // This button writes its text as the user's own message. With the automatic look off that
    // message isn't shown, so /forward finds none that is both the newest and seen.
    play(program, {{"/watch off", "Auto-read disabled."}, {"", "[Harbour]"}, {"/press 1", "Pressed."}});
    play(program, {{"/forward", "No recent message"}});
}

TEST_F(console_chat, takes_what_was_typed_ahead_as_it_was_meant)
{
    on_terminal program(run);
    program.read_until("1. Garden club");
    play(program, {{"2", "Grüße aus Izmir"}});
    world.command("calls");
    // Holds up the next look for news by 1.5 seconds, which leaves time to change the numbers and
    // to type.
    world.command("script messages.getHistory wait 1500; answer");
    wait_for_call();
    // While the program waits for an answer, Otto gets the number that the user types, and writes.
    ASSERT_TRUE(tg_mtproto_peer_cache_reorder_public_index("peers", 3, 1, nullptr));
    world.command("say otto nora Hello");
    // 1 was Garden club on the screen when it was typed and still means that, though Otto has the
    // number in the file. Once the news has shown him as [1], the same key means Otto.
    play(program, {{"1", "Current chat: Garden club"}});
    program.read_until("[1] Otto Brandt: Hello");
    play(program, {{"1", "Current chat: Otto Brandt"}, {"/watch off", "Auto-read disabled."}});
    // Nor does he mean a message that he has asked for and not seen.
    const std::string seen = world.command("history nora otto 1").front();
    world.command("say otto nora Rain again");
    world.command("calls");
    world.command("script messages.getHistory wait 1500; answer");
    // Return asks for the chat again, and /react is typed while the answer is held up. It has to
    // fall on the message that was the newest on the screen then, Hello, and not on Rain again.
    program.type("\r");
    wait_for_call();
    play(program, {{"/react sad", "Otto Brandt: Rain again"}});
    program.read_until("Reactions on message " + seen.substr(0, seen.find(' ')));
    play(program, {{"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

TEST_F(console_chat, tells_commands_from_messages)
{
    world.script("contacts.search", "answer boolTrue()");
    on_terminal program(run);
    program.read_until("Chat number: ");
    // The steps build on each other. Without a chat, plain text and /react have nowhere to go and
    // say so. Arguments are checked whole: 5000 seconds exceed 3600, and 12heart is neither a
    // number nor a name. A line that merely begins like a command, /contacts of mine, is sent as a
    // message. /add Mira Zebra meets the answer of a wrong type prepared above. /logout wants its
    // yes, and comes last because it ends the program.
    play(program, {{"", "/quit: exit."},
                   {"Hello", "Choose a chat first with /list or /add name."},
                   {"/react heart", "Choose a chat before reacting to a message."},
                   {"/watch 5000", "Use /watch <seconds <= 3600> or /watch off."},
                   {"77", "chat: peer-not-found"},
                   {"0", "Current chat: Saved Messages"},
                   {"/mute", "Saved Messages has no mute and no read mark."},
                   {"2", "Grüße aus Izmir"},
                   {"/mute 99999m", "Use /mute, or"},
                   {"/mute 2d", "Muted on Telegram for that long."},
                   {"/react 12heart", "Use /react [message-id] <name>"},
                   {"/react heart", "Reaction sent."},
                   {"/hide", "Only messages in groups and channels can be hidden."},
                   {"/later 23:59", "Use /later 21:30 text"},
                   {"/contacts of mine", "[ok]"},
                   {"/find aus", "Grüße aus Izmir"},
                   {"/add Mira Zebra", "Could not read Telegram search results."},
                   {"/search @mira", "(@miraunsal)"},
                   {"/search @unsal", "No cached chat matches that name."},
                   {"/logout", "/logout yes logs out"},
                   {"/logout yes", "Logged out."}});
    EXPECT_EQ(0, program.wait());
    EXPECT_FALSE(std::filesystem::exists("auth"));
    EXPECT_FALSE(std::filesystem::exists("peers"));
}

TEST_F(console_chat, takes_return_that_is_held_for_one)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    program.type("\r\r");
    play(program, {{"2", "Grüße aus Izmir"}, {"/watch off", "Auto-read disabled."}});
    // It is no answer to the question that comes up.
    program.type("/contacts\r\r\r");
    // The surplus Returns would cancel this question, as empty input does, and the 1 below would
    // then open a chat instead of choosing a result.
    program.read_until("Choose result number (empty to cancel): ");
    play(program, {{"1", "Chat added: "}, {"2", "Opening chat"}, {"/watch off", "Auto-read disabled."}});
    // News are looked for once, behind what was typed ahead.
    world.command("calls");
    world.script("messages.search", "wait 1000; answer");
    world.script("messages.getHistory", "wait 1000; answer");
    program.type("/find aus\r");
    wait_for_call("messages.search");
    program.type("\r\r\rHello\r");
    // What was typed during the search is worked off first. Hello has to be in the history already
    // when the request for news comes, so the three Returns before it may not have asked on their
    // own.
    wait_for_call("messages.getHistory");
    EXPECT_TRUE(world.command("history mira nora 1").front().ends_with("Hello"));
    program.type("\r\r\r");
    play(program, {{"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
    // The Returns before /quit are followed by something typed, too, so they must not have asked
    // Telegram for anything since the wait above.
    EXPECT_EQ(0U, world.command("calls").size());
}

TEST_F(console_chat, adds_also_whom_the_user_has_put_away)
{
    // Folder 1 is Telegram's archive. Mira drops out of the list that way, and /add has to find
    // her all the same.
    world.command("as nora folders.editPeerFolders(folder_peers: [inputFolderPeer(peer: @mira, folder_id: 1)])");
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"/add mira", "1. Mira Ünsal (@miraunsal) [user]"},
                   {"1", "Current chat: Mira Ünsal"},
                   {"/list", "1. Garden club"},
                   {"/add releases", "1. Sorvane releases"},
                   {"", "Search cancelled."},
                   {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

TEST_F(console_chat, writes_captions_in_every_alphabet)
{
    write_file("boat.png",
               std::string("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\x08\0\0\0\x08\x08\0\0\0\0sums\0\0\0\0IEND", 41));
    // The caption has Cyrillic and Chinese letters, which latin1 lacks. With utf8 the city also
    // keeps its dotted capital, İzmir, where the other tests see Izmir.
    on_terminal program([] { return run_with(tg_console_charset::utf8); });
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus İzmir"}, {"/photo boat.png Моя лодка 船", "Photo sent."}, {"/quit", "Bye."}});
    EXPECT_TRUE(world.command("history mira nora 1").front().ends_with("Моя лодка 船"));
}

TEST_F(console_chat, shows_again_what_it_could_not_confirm)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}, {"/watch off", "Auto-read disabled."}});
    // The message arrives, but no answer to it does, so the program can't know.
    world.lose_message();
    play(program, {{"Did it arrive?", "Message not confirmed. Press Enter to refresh."}});
    // Nobody has looked yet, and so it is the same message.
    play(program, {{"Did it arrive?", "[ok]"}});
    // The history has the newest first, so back is the message before it. If typing the line again
    // had made a second message, the same words would stand there.
    EXPECT_EQ(std::string::npos, world.command("history mira nora 2").back().find("Did it arrive?"));
    world.lose_message();
    play(program, {{"Once more", "Message not confirmed. Press Enter to refresh."}, {"", "You: Once more"}});
    // Here Return has shown that the first one arrived. Typing the line again is then meant as a
    // new message, and both must be in the history.
    play(program, {{"Once more", "[ok]"}});
    EXPECT_NE(std::string::npos, world.command("history mira nora 2").back().find("Once more"));
    world.command("script messages.sendMedia foreign answer; close");
    world.command("script messages.sendMedia foreign answer; close");
    play(program, {{"/location 45.46, 9.19", "Message not confirmed. Press Enter to refresh."}});
    // One that certainly didn't arrive says nothing of it.
    world.command("script messages.sendMessage error 400 MESSAGE_EMPTY");
    play(program, {{"Again", "Not sent: the message is empty"}, {"", "You: [Location"}});
    play(program, {{"3", "Otto Brandt: "}, {"2", "Draft: Again"}});
    play(program, {{"Here", "[ok]"}, {"/read", "You: Here"}});
    // It waits as a draft only until it is seen, also among one's own notes.
    play(program, {{"0", "Current chat: Saved Messages"}});
    world.lose_message();
    play(program,
         {{"Buy milk", "Message not confirmed."}, {"", "You: Buy milk"}, {"2", "You: Here"}, {"0", "You: Buy milk"}});
    // Or with a preview of its link.
    world.lose_message();
    play(program, {{"See a.example", "Message not confirmed."}});
    // The lost message comes back with a preview that wasn't there when it was sent. It must still
    // be recognised as the same one, so that no draft of it is left.
    world.script("messages.getHistory",
                 "answer messages.messages(messages: [message(out: true, id: 9999, date: 2000000000, peer_id: "
                 "peerUser(user_id: 1001), message: \"See a.example\", media: messageMediaWebPage(webpage: "
                 "webPage(id: 5, url: \"https://a.example/\", display_url: \"a.example\", title: \"Below\")))])");
    play(program, {{"", "Below"}, {"2", "You: Here"}, {"0", "You: See a.example"}});
    program.type("/watch off\r");
    EXPECT_EQ(std::string::npos, program.read_until("Auto-read disabled.").find("Draft: "));
    world.command("script messages.getHistory close");
    play(program, {{"3", "Opening chat.\r\n"}});
    world.lose_message();
    play(program, {{"Good night", "Message not confirmed."}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
    // No chat may have a draft at Telegram afterwards, though Good night was not confirmed and the
    // program was left at once.
    for (const std::string& chat : world.command("chats nora"))
        EXPECT_EQ(std::string::npos, chat.find("draft: ")) << chat;
}

TEST_F(console_chat, knows_what_may_be_done_without_an_answer)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}, {"/watch off", "Auto-read disabled."}});
    // Doing one of these twice changes no more than doing it once, so a lost answer does no harm.
    // After two losses the user is told that the result will show, not that the command failed.
    for (const auto& [command, method] : {std::pair{"/mute", "account.updateNotifySettings"},
                                          {"/markunread", "messages.markDialogUnread"},
                                          {"/block", "contacts.block"},
                                          {"/react heart", "messages.sendReaction"},
                                          {"/profile bio At sea", "account.updateProfile"}}) {
        for (int tries = 0; tries < 2; ++tries)
            world.script(method, "foreign answer; close");
        play(program, {{command, "Not confirmed - it will show in a moment"}});
        world.command("script");
    }
    // A clear refusal is another matter, and the user is asked to try again.
    world.script("account.updateNotifySettings", "error 400 PEER_ID_INVALID");
    play(program, {{"/mute", "Telegram did not take it. Try again."}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
}

// Nothing shows there whether they have arrived.
TEST_F(console_chat, repeats_a_command_without_an_answer_as_the_same_message)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}});
    world.lose_message();
    // The same text for the same time repeats the unconfirmed request, so one message is
    // scheduled. A minute later is a different request and makes a second one.
    play(program, {{"/later 28/11 21:30 Milk", "Not confirmed: see \"/later\" before resending"},
                   {"/later 28/11 21:30 Milk", "Scheduled for 28/11"},
                   {"/later 28/11 21:31 Milk", "Scheduled for 28/11"}});
    program.type("/later\r");
    program.read_until("21:30  Milk");
    // The search starts behind the first 21:30, so a second copy of it would stand before 21:31
    // and be found.
    EXPECT_EQ(std::string::npos, program.read_until("21:31  Milk").find("21:30"));
    world.command("as nora messages.sendMessage(peer: @mira, message: \"By phone\", random_id: 1, schedule_date: " +
                  std::to_string(std::time(nullptr) + 3600) + ")");
    // Two messages were listed. The third was made from the phone since then and hasn't been seen,
    // so the number 3 must not delete it.
    play(program, {{"/later delete 3", "No such scheduled message: /later lists them."}});
    for (int i = 0; i < 2; ++i)
        world.script("messages.forwardMessages", "foreign answer; close");
    play(program, {{"/forwardto 3", "Not confirmed: check the chat before resending"},
                   {"/forwardto 3", "Forwarded to Otto Brandt."}});
    // A repetition that counted as a new message would have left a fourth one here.
    EXPECT_EQ(3U, world.command("history nora otto 5").size());
    for (int i = 0; i < 2; ++i)
        world.script("channels.createForumTopic", "foreign answer; close");
    play(program, {{"6", "Opening chat"},
                   {"/topic new Glue", "No answer from Telegram. Try again."},
                   {"/topic new Glue", "Topic made, number 1"},
                   {"/topics", "1  Glue  <- reading\r\n  2  Old disks"}});
}

TEST_F(console_chat, keeps_as_a_draft_what_was_not_sent)
{
    // What terminals send for F3, which opens chat 3, Otto's.
    constexpr const char* f3 = "\33OR";
    constexpr const char* ctrl_c = "\3";
    const auto begin = [](on_terminal& program, const std::string& draft) {
        program.read_until("Chat number: ");
        play(program, {{"2", "Draft: " + draft + "\r\n"}, {"/watch off", "Auto-read disabled."}});
    };
    world.command("draft nora mira on the phone");
    {
        on_terminal program(run);
        begin(program, "on the phone");
        // Two lines, each refused twice. The draft must hold either of them once, below what was
        // there before.
        for (const char* const line : {"one", "two", "one", "two"}) {
            world.script("messages.sendMessage", "error 420 SLOWMODE_WAIT_9");
            play(program, {{line, "Not sent: slow mode"}});
        }
        program.type(std::string("half a ") + f3);
        program.read_until("Kept as a draft in Mira");
        program.read_until("Current chat: Otto Brandt");
        play(program, {{"2", "Draft: on the phone\r\n  one\r\n  two\r\n  half a"}, {"all is well", "[ok]"}});
        program.type("half b");
        program.read_until("half b");
        program.send(SIGHUP);
        program.wait();
    }
    {
        on_terminal program(run);
        // Sending all is well has cleared the older lines from the draft, so what the hang-up cut
        // off is all it has.
        begin(program, "half b");
        // One of them arrives.
        for (const auto& [line, steps] : {std::pair{"lost", "close"}, {"found", "foreign answer; close"}}) {
            world.lose_message(steps);
            play(program, {{line, "Message not confirmed."}});
        }
        // The file keeps a draft on one line, with its line breaks written as a backslash and an
        // n. Both lines are there, since neither is known to have arrived yet.
        EXPECT_NE(std::string::npos, read_file("data/telegram-drafts.txt").find("half b\\nlost\\nfound"));
        program.type(ctrl_c);
        program.wait();
    }
    on_terminal program(run);
    // found has turned up in the chat by now and is gone from the draft; lost has not, and stays.
    begin(program, "half b\r\n  lost");
    // Nor is it the answer to a question that comes by itself.
    play(program, {{"/watch 1", "Auto-read every 1 second."}});
    program.type("yes, ");
    program.read_until("yes, ");
    world.command("calls");
    // Whatever is asked next ends in a revoked login after 1.5 seconds, time enough to type on.
    world.script("*", "wait 1500; error 401 SESSION_REVOKED");
    wait_for_call();
    program.type("and\rno");
    program.read_until("Log in again? Type yes, or press Return to leave: ");
    press_return(program);
    program.wait();
    // The yes on the screen was the start of a message. It must not answer the question that came
    // up meanwhile, so both lines end in the draft.
    EXPECT_NE(std::string::npos, read_file("data/telegram-drafts.txt").find("half b\\nlost\\nyes, and\\nno\n"));
}

TEST_F(console_chat, keeps_no_draft_where_nothing_can_be_sent)
{
    constexpr const char* f3 = "\33OR";
    constexpr const char* up = "\33[A";
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"5", "The ferry runs"}, {"Hello", "Not sent: you cannot write in this chat"}});
    // She can't write in this channel, so a draft would be of no use there, and F3 changes the
    // chat without keeping one.
    program.type(std::string("half a line") + f3);
    EXPECT_EQ(std::string::npos, program.read_until("Current chat: Otto Brandt").find("Kept as a draft"));
    // The lines can still be called back: the second Up brings Hello, which Return then sends to
    // Otto.
    program.type(std::string(up) + up);
    program.read_until("Hello");
    program.type("\r");
    program.read_until("[ok]");
    for (const std::string& chat : world.command("chats nora"))
        EXPECT_EQ(std::string::npos, chat.find("draft: ")) << chat;
}

// What stands there is the phone's, too: neither text destroys the other, and none comes back that was sent there.
TEST_F(console_chat, keeps_half_a_line_below_what_the_phone_has)
{
    constexpr const char* f3 = "\33OR";
    constexpr const char* ctrl_c = "\3";
    const auto at_telegram = [this](std::string_view chat) {
        constexpr std::string_view sign = "draft: ";
        for (const std::string& line : world.command("chats nora"))
            if (const std::size_t place = line.find(sign); line.starts_with(chat) && place != line.npos)
                return line.substr(place + sign.size());
        return std::string();
    };
    on_terminal program(run);
    program.read_until("Chat number: ");
    // Types half a line, then has the phone put a draft into the same chat, and leaves by the
    // given key after that. In this order the program already has text in hand when the other
    // draft comes, and has to join the two.
    const auto leave = [&](const char* number, const char* person, const char* way, const char* said) {
        play(program, {{number, "Current chat: "}, {"/watch off", "Auto-read disabled."}});
        program.type("half a line");
        program.read_until("half a line");
        world.command(std::string("draft nora ") + person + " on the phone");
        // With its answer, what was told before has gone out.
        world.command("chats nora");
        program.type(way);
        program.read_until(said);
    };
    leave("2", "mira", f3, "Kept as a draft in Mira");
    program.read_until("Current chat: Otto Brandt");
    EXPECT_EQ("on the phone\\nhalf a line", at_telegram("Mira"));
    // Nobody has it.
    std::filesystem::create_directory("data/telegram-drafts.txt");
    // A directory under the file's name keeps the draft from being written, and Telegram refuses
    // it too. With neither place left, the program must say so and not claim that it was kept.
    world.script("messages.saveDraft", "error 500 NO_LUCK");
    leave("1", "garden", f3, "Could not save what you type");
    std::filesystem::remove("data/telegram-drafts.txt");
    // Where Telegram can't be asked, they meet later, on a slow machine before the chat opens again.
    world.command("link lost");
    leave("4", "amigaevening", f3, "Kept as a draft in Amiga evening");
    world.command("link works");
    play(program, {{"4", "half a line"}});
    // After a gap it's asked first, and the program may be killed meanwhile.
    program.type("more");
    program.read_until("more");
    world.command("link lost");
    world.command("link works");
    world.command("calls");
    world.script("messages.getAllDrafts", "wait 1000; answer");
    program.type(f3);
    wait_for_call("messages.getAllDrafts");
    // Telegram's answer is still held up here. The text must be in the file before it comes, or a
    // program killed now would lose it.
    EXPECT_NE(std::string::npos, read_file("data/telegram-drafts.txt").find("\tmore\n"));
    program.read_until("Kept as a draft in Amiga evening");
    EXPECT_EQ("on the phone\\nhalf a line\\nmore", at_telegram("Amiga evening"));
    leave("3", "otto", ctrl_c, "Kept as a draft in Otto");
    program.wait();
    // On Ctrl+C the joined text goes to the file, while Telegram still has the phone's alone.
    EXPECT_EQ("on the phone", at_telegram("Otto"));
    EXPECT_NE(std::string::npos, read_file("data/telegram-drafts.txt").find("on the phone\\nhalf a line"));
}

TEST_F(console_chat, gives_half_a_line_to_telegram_at_once_where_the_drawer_takes_nothing)
{
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}});
    std::filesystem::create_directory("data/telegram-drafts.txt");
    program.type("half a line");
    program.read_until("half a line");
    // Ctrl+C again, but the file is barred by the directory, so Telegram must have the draft
    // before the program ends.
    program.type("\3");
    program.wait();
    const std::vector<std::string> chats = world.command("chats nora");
    EXPECT_TRUE(
        std::ranges::any_of(chats, [](const std::string& chat) { return chat.ends_with("draft: half a line"); }));
}

TEST_F(console_chat, leaves_what_is_typed_in_a_window_beside_it)
{
    // Stands for a window of the program that is already running, which is why the chat first asks
    // and wants a yes.
    const tg_live_program window;
    on_terminal program(run);
    program.read_until("or press Return to leave: ");
    play(program, {{"yes", "Chat number: "}, {"2", "Grüße aus Izmir"}, {"/watch off", "Auto-read disabled."}});
    write_file("data/telegram-drafts.txt",
               "59511722 00000000 000003eb 0 0 1700000000 1 0 0 0 0 00000000 00000000\thalf a\n");
    // The draft in the file is the window's, for Mira, whose 1003 is 3eb there. Sending Hello must
    // not sweep it away.
    play(program, {{"Hello", "[ok]"}});
    EXPECT_NE(std::string::npos, read_file("data/telegram-drafts.txt").find("half a"));
    program.type("half b\33OR");
    program.read_until("Kept as a draft in Mira");
    program.read_until("Current chat: Otto Brandt");
    play(program, {{"2", "Draft: half a\r\n  half b"}});
    // What it sends leaves the draft, and no more than that.
    play(program, {{"Next", "[ok]"}, {"0", "cat food"}, {"2", "Draft: half a\r\n  half b"}});
    // Sending the very line that was added here takes it out of the draft and leaves the window's.
    play(program, {{"half b", "[ok]"}});
    const std::string kept = read_file("data/telegram-drafts.txt");
    EXPECT_NE(std::string::npos, kept.find("half a"));
    EXPECT_EQ(std::string::npos, kept.find("half b"));
    // Nor does it make a second message of a line that is typed again.
    write_file("data/telegram-drafts.txt",
               "59511722 00000000 000003eb 0 0 1900000000 1 0 0 0 0 00000000 00000000\thalf c\n");
    world.lose_message();
    play(program, {{"Once", "Message not confirmed."}, {"Once", "[ok]"}});
    // The message before the newest must not have the same words: the draft that the window
    // changed in between may not make the program forget the unconfirmed one.
    EXPECT_EQ(std::string::npos, world.command("history nora mira 2").back().find("Once"));
    // One that has arrived is no draft, also where the next one was quicker than a look.
    play(program, {{"3", "Otto Brandt: "}});
    world.lose_message();
    // Found is confirmed before anybody has looked for Lost. The look that comes with Return shows
    // that it arrived, so the file must not have it.
    play(program, {{"Lost", "Message not confirmed."}, {"Found", "[ok]"}, {"", "You: Lost"}, {"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
    EXPECT_EQ(std::string::npos, read_file("data/telegram-drafts.txt").find("Lost"));
}

// He types a line again until it is there.
TEST_F(console_chat, sends_each_line_of_a_restless_user_once)
{
    constexpr std::array chats{std::pair{"1", "garden"}, std::pair{"2", "mira"}, std::pair{"3", "otto"}};
    constexpr std::array ends{std::pair{"answer", "[ok]"}, std::pair{"foreign answer; close", "not confirmed"},
                              std::pair{"close", "not confirmed"}, std::pair{"error 400 PEER_FLOOD", "Not sent"}};
    // GoogleTest's seed decides the course, so a failed run can be repeated with the same one.
    std::minstd_rand random(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()) + 1);
    std::vector<std::pair<std::string, std::string>> lines;
    on_terminal program(run);
    program.read_until("Chat number: ");
    play(program, {{"2", "Grüße aus Izmir"}, {"/watch off", "Auto-read disabled."}});
    for (int i = 0; i < 30; ++i) {
        const auto& [number, chat] = chats[random() % chats.size()];
        play(program, {{number, "Current chat: "}});
        const std::string line = "line " + std::to_string(i) + '.';
        lines.emplace_back(chat, line);
        const auto& [steps, said] = ends[random() % ends.size()];
        if (said == std::string_view("not confirmed"))
            world.lose_message(steps);
        else
            world.script("messages.sendMessage", steps);
        play(program, {{line, said}});
        if (said == std::string_view("Not sent"))
            play(program, {{"0", "Current chat: "}, {number, "Draft: " + line}});
        // Whatever became of the first attempt, typing the line once more must be confirmed. If it
        // had arrived, this is the same message; if not, the first to get through.
        if (said != std::string_view("[ok]"))
            play(program, {{line, "[ok]"}});
    }
    play(program, {{"/quit", "Bye."}});
    EXPECT_EQ(0, program.wait());
    for (const auto& [chat, line] : lines) {
        const std::vector<std::string> there = world.command("history nora " + chat + " 100");
        // Exactly one: none would be a lost line, and two a line that was sent again as new.
        EXPECT_EQ(1, std::ranges::count_if(there, [&](const std::string& each) { return each.ends_with(line); }))
            << line;
    }
}
