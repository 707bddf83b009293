// People, the user's own account, and chats as a whole: what the chat list's menus and the first menu do.
#include <filesystem>

#include "own_desk.hpp"

namespace {

// Nora's evening. Her menu comes to a row by what its second line says.
class people : public own_desk {
protected:
    // Gives three steps, the last with its newline, so that several picks and checks can be strung
    // together. The row has to show the given text at that moment, so a new message in the chat
    // changes what to pass.
    static std::string pick(const std::string& row, const std::string& item)
    {
        return "move " + row + "\nright-click " + row + "\nclick " + item + '\n';
    }
};

}  // namespace

TEST_F(people, mute_a_chat_everywhere_or_here_when_telegram_cannot_be_told)
{
    const std::string mira = "Grüße aus";
    // Counts for one call only: the `Unmute` right after it fails, and the next one goes through.
    const std::string refuse = "tell script account.updateNotifySettings error 500 NO_LUCK\n";
    // When Telegram refuses to mute, the chat is muted on this machine instead. When it refuses to
    // unmute, nothing may change here, or the user would believe it had worked.
    play(pick(mira, "Mute...") + "answer Cancel\nsee Not muted\n" +                                    //
         pick(mira, "Mute...") + "answer For 1 hour\nsee Muted for 1 hour, on every device\n" +        //
         "tell chats nora\nhear Mira, 1 unread, muted\n" +                                             //
         refuse + pick(mira, "Unmute") + "see Could not unmute on Telegram\n" +                        //
         pick(mira, "Unmute") + "see Unmuted\n" +                                                      //
         refuse + pick(mira, "Mute...") + "answer Until I unmute\nsee Muted on this machine only\n" +  //
         pick(mira, "Unmute") + "see Unmuted\n" +                                                      //
         refuse + pick("Mira Ünsal: Mind", "Mute...") + "answer Until I unmute\n" +                    //
         pick("Mira Ünsal: Mind", "Enable ring") + pick("Shopping list", "Mute") + "see Muted\nclose\n");
    // The first line comes from `Enable ring`, which takes the place of the local mute before it,
    // and the second from Saved Messages, the row with the shopping list. Mira's chat was unmuted
    // at the end and leaves no line.
    EXPECT_EQ("00000000 000007d1 ring\n00000000 00000000 mute\n", read_file("data/telegram-chat-notify.txt"));
}

TEST_F(people, mute_saved_messages_only_here)
{
    const std::string saved = "Shopping list";
    // Here the menu offers `Mute` without dots and asks for no length of time.
    play(pick(saved, "Mute") + "see Muted\n" + pick(saved, "Unmute") + "see Unmuted\nclose\n");
    EXPECT_TRUE(calls_of("account.updateNotifySettings").empty());
}

TEST_F(people, are_blocked_and_named_as_the_user_wants)
{
    const std::string otto = "You: Yes, in the box";
    datacentre.command(
        "as nora contacts.addContact(id: @otto, first_name: \"Зоя\", last_name: \"Brandt\", phone: \"\")");
    // The first Return leaves the first name as it is, the `t` makes Brandt into Brandtt. The
    // second renaming changes nothing and must not reach Telegram.
    play("wait 30\n" + pick(otto, "Block...") + "answer Block\nsee Blocked on Telegram\n" +  //
         pick(otto, "Unblock") + "see Not blocked any more\n" +                              //
         // The dialog has no letters for the first name.
         pick(otto, "Contact...") + "answer Rename...\nwait\nkey return\nwait\ntype t\nkey return\nwait 30\n" +
         "see Renamed in your contacts\nsee Zoya Brandtt\n" +  //
         pick(otto, "Contact...") + "answer Rename...\nwait\nkey return\nwait\nkey return\nclose\n");
    const std::vector<std::string> named = calls_of("contacts.addContact");
    // Stops here when the call is missing, as the next line reads the first element. The contact
    // added above by the test itself is not among these calls.
    ASSERT_EQ(1U, named.size());
    // The window shows `Zoya`, but Telegram has to get the Cyrillic name back. Sending the field
    // as displayed would rename him for good.
    EXPECT_NE(named[0].npos, named[0].find("first_name: \"Зоя\", last_name: \"Brandtt\"")) << named[0];
}

TEST_F(people, are_found_in_the_address_book)
{
    datacentre.command("as nora contacts.addContact(id: @jonas, first_name: \"Jonas\", last_name: \"\", phone: \"\")");
    // ESC goes from the contacts back to the chats, so the menu is needed a second time before
    // somebody can be removed.
    play(R"(
        menu Sorvane Settings...
        menu Chats Contacts...
        see Your contacts: click one, ESC goes back
        key escape
        see Garden club
        menu Chats Contacts...
        move 100 40
        right-click 100 40
        click Contact...
        answer Remove
        see No longer in your contacts
        click 100 40
        wait 2
        see 09:56
        see Live - F1-F10 chats, Ctrl+Q quits
        close
    )");
    EXPECT_EQ(1U, calls_of("contacts.deleteContacts").size());
}

TEST_F(people, and_groups_leave_the_list_and_the_next_chat_opens)
{
    // Each removal opens the chat that moves up, and the next step relies on it: after the group
    // Mira's, then Otto's, which the Delete key removes without a menu. Saved Messages refuses to
    // go.
    play("see I do. The key is under\n" + pick("Mira Ünsal: Mind", "Leave...") + "answer Leave\nwait 2\nsee Left\n" +
         // Mira's chat moved up into its place.
         "see 09:56\n" + pick("Grüße aus", "Delete chat...") + "answer For me and Mira\nwait 2\n" +
         "see Chat deleted for both\nsee Did you find the manual?\n" +
         "key delete\nanswer Remove\nwait 2\nsee even has colours\n" +  //
         pick("Shopping list", "Remove chat") + "see Saved Messages is always available\n" +
         "tell chats mira\ntell chats nora\nhear Otto\nclose\n");
}

TEST_F(people, see_nobody_where_a_folder_has_lost_its_last_chat)
{
    make_folder(5, "Friends", "include_peers: [@otto]");
    std::filesystem::create_directory("data");
    // Written before the start, so that the program opens with this folder, in which Otto is the
    // only one.
    write_file("data/telegram-folder.txt", "5\n");
    const std::string shown = play(R"(
        wait 20
        see Did you find the manual?
        key return
        type A thought
        key escape
        key delete
        answer Remove
        wait 2
        texts
        close
    )");
    EXPECT_NE(shown.npos, shown.find("Folder: Friends")) << shown;
    // Neither his name, nor his message, nor the text begun for him may stay on the screen.
    // `texts` prints what is shown after the removal.
    for (const char* const gone : {"Otto", "manual", "A thought"})
        EXPECT_EQ(shown.npos, shown.find(gone)) << shown;
}

TEST_F(people, see_hidden_messages_again)
{
    const std::string shown = "see Thursday at eight\n";
    // The same line is looked for before hiding and after showing again. The second menu is opened
    // on the chat's row, since the message itself is no longer there to click.
    play("click Jonas: I have\nwait 2\n" + shown + pick("Thursday at eight", "Hide message") +
         "see Message hidden; the chat's menu shows it again\n" + pick("Jonas: I have", "Show hidden messages") +
         "see Hidden messages shown again\n" + shown + "close\n");
}

TEST_F(people, tell_of_themselves_what_they_changed)
{
    // These fifteen and the login that the fixture made give the 16 devices seen below.
    for (int others = 0; others < 15; ++others)
        datacentre.authorize(2, "nora");
    // Three kinds of ending are mixed: a change that is made, a bio left as it was, and one that
    // Telegram refuses. Between them `Dear all` shows that closing the profile leaves the message
    // line in use. The refusal to end the other sessions counts once, so the same answers work the
    // second time.
    play(R"(
        menu Sorvane "My profile..."
        answer Name...
        wait
        key return
        wait
        type er
        key return
        wait
        see Profile changed
        menu Sorvane "My profile..."
        answer Bio...
        wait
        key return
        see Live - F1-F10 chats
        menu Sorvane "My profile..."
        answer Bio...
        wait
        type On the sea
        tell script account.updateProfile error 400 ABOUT_TOO_LONG
        key return
        wait
        see The bio is too long: 70 letters at most

        key return
        type Dear all
        menu Sorvane "My profile..."
        answer Close
        see Type - ENTER sends, ESC cancels
        key escape

        menu Sorvane Devices...
        see This account is open on 16 devices:
        answer End the others
        tell script auth.resetAuthorizations error 406 FRESH_RESET_AUTHORISATION_FORBIDDEN
        answer End them
        see Telegram refused: FRESH_RESET_AUTHORISATION
        menu Sorvane Devices...
        answer End the others
        answer End them
        see The other sessions are ended
        menu Sorvane Devices...
        see This account is open here:
        answer OK
        close
    )");
    const std::vector<std::string> changes = calls_of("account.updateProfile");
    // The name and the refused bio. The bio that was left unchanged has asked for nothing.
    ASSERT_EQ(2U, changes.size());
    // `er` was added to Falk, and only the field that changed is sent.
    EXPECT_EQ("account.updateProfile(last_name: \"Falker\")", changes[0]);
}

TEST_F(people, log_out_here_also_without_telegram)
{
    // When Telegram fails, the program asks again. Cancel there has to leave the login alone,
    // which the file shows.
    play(R"(
        tell script auth.logOut error 500 NO_LUCK
        menu Sorvane "Log out..."
        answer Log out
        answer Cancel
        see Log out failed: Telegram not reached
        close
    )");
    EXPECT_TRUE(std::filesystem::exists("telegram-auth.bin"));
    // Without a `close`: logging out has to end the program. Afterwards neither the login nor the
    // list of peers may be left.
    play(R"(
        menu Sorvane "Log out..."
        answer Log out
    )");
    EXPECT_FALSE(std::filesystem::exists("telegram-auth.bin"));
    EXPECT_FALSE(std::filesystem::exists("telegram-peers.txt"));
}
