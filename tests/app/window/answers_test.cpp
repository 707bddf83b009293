// What Telegram says to what the user does, and what he reads of it in the status line.
#include "own_desk.hpp"

namespace {

using answers = own_desk;

// Where the pointer opens a menu, and its item.
std::string pick(const std::string& place, const std::string& item)
{
    // No newline at the end, unlike the scripts elsewhere: the table's rows add their own, with an
    // answer or more typing behind it.
    return "move " + place + "\nright-click " + place + "\nclick " + item;
}

std::string twice(const std::string& method, const std::string& steps)
{
    // The loop over the table writes "tell script " before the first method only, so the second
    // one brings its own. Two lost answers are needed where the window asks again by itself: after
    // one, the repetition would still succeed.
    return method + ' ' + steps + "\ntell script " + method + ' ' + steps;
}

}  // namespace

TEST_F(answers, are_told_as_they_are)
{
    // The rows run in one window, one behind the other, and build on each other: the Ahoy that
    // slow mode refuses is still in the input line when the next rows only press return. A row
    // that is moved or left out changes what the following ones find. The long text has 4095 + 8 =
    // 4103 characters, more than the 4096 that Telegram takes in one message, so it goes out in
    // two; the second is refused, and the next row sends it.
    const struct {
        std::string steps;  // of the data centre, behind the method
        std::string user;
        // Compared as a whole line, unlike a see, so it has to be complete.
        std::string status;
    } table[] = {
        {"messages.deleteMessages answer",
         pick("Did you find", "Select") + "\nclick Delete\nanswer For me and Otto Brandt\nwait\n" +
             "see 1 message deleted for both\n" + pick("joystick", "Delete") + "\nanswer For me only",
         "Live - F1-F10 chats, Ctrl+Q quits"},
        // A message may have arrived although nobody said so.
        {"messages.sendMessage error 420 SLOWMODE_WAIT_30", "key return\ntype Ahoy\nkey return",
         "Not sent: slow mode, wait 30 s"},
        {"messages.sendMessage error 400 USER_IS_BLOCKED", "key return", "Not sent: this person has blocked you"},
        {twice("messages.sendMessage", "close"), "key return", "Not confirmed: check the chat before resending"},
        {twice("messages.sendMessage", "ack; close"), "key return", "Not confirmed: check the chat before resending"},
        {"messages.sendMessage answer", "key alt return", "Sent without sound"},
        // Its first half has arrived.
        {"messages.sendMessage answer\ntell script messages.sendMessage error 420 FLOOD_WAIT_9",
         "type " + std::string(4095, 'x') + "The rest\nkey return", "Not sent: too many messages, wait 9 s"},
        {"messages.sendMessage answer", "key return", "Type - ENTER sends, ESC cancels"},

        {"messages.editMessage error 400 MESSAGE_EDIT_TIME_EXPIRED", pick("The rest", "Edit") + "\ntype !\nkey return",
         "Not saved: MESSAGE_EDIT_TIME_EXPIRED - Up has its text"},
        {twice("messages.editMessage", "foreign answer; close"), pick("The rest", "Edit") + "\ntype !\nkey return",
         "Not saved - ENTER tries again, ESC gives up"},
        // It had arrived.
        {"messages.editMessage answer", "key return", "Type - ENTER sends, ESC cancels"},
        {"messages.sendMessage close\ntell script messages.sendMessage error 400 REPLY_MESSAGE_ID_INVALID",
         pick("The rest!", "Reply") + "\ntype Perhaps the manual is in the attic\nkey return",
         "Not confirmed: check the chat before resending"},
        {"messages.sendMessage error 400 REPLY_MESSAGE_ID_INVALID", "key return",
         "What you answer was deleted - ENTER sends all the same"},
        {"messages.sendMessage answer", "key return", "Type - ENTER sends, ESC cancels"},
        {"messages.deleteMessages answer",
         pick("attic", "Edit") + "\n" + pick("attic", "Delete") + "\nanswer For me only",
         "Type - ENTER sends, ESC cancels"},
        {"messages.forwardMessages error 400 PEER_ID_INVALID", "key escape\n" + pick("The rest!", "Forward to Saved"),
         "Forward failed: PEER_ID_INVALID"},
        {"messages.forwardMessages error 420 PEER_FLOOD", pick("The rest!", "Forward to Saved"),
         "Forward failed: Telegram limits your new chats now"},
        {twice("messages.forwardMessages", "foreign answer; close"), pick("The rest!", "Forward to Saved"),
         "Not confirmed: check the chat before resending"},
        {"messages.forwardMessages foreign answer; close", pick("The rest!", "Forward to Saved"),
         "Forwarded to Saved Messages"},
        {twice("messages.deleteMessages", "close"), pick("The rest!", "Delete") + "\nanswer For me and Otto Brandt",
         "Not confirmed - it will show in a moment"},
        // Nor does the second answer say anything of the first try.
        {"messages.deleteMessages close\ntell script messages.deleteMessages error 500 INTERNAL",
         pick("The rest!", "Delete") + "\nanswer For me and Otto Brandt", "Not confirmed - it will show in a moment"},
        {"messages.deleteMessages error 403 MESSAGE_DELETE_FORBIDDEN",
         pick("The rest!", "Delete") + "\nanswer For me and Otto Brandt", "Could not delete this message"},
        {"messages.updatePinnedMessage error 400 CHAT_ADMIN_REQUIRED",
         pick("The rest!", "Pin") + "\nanswer For me only", "Telegram refused: you cannot pin here"},
        {"messages.updatePinnedMessage answer", pick("The rest!", "Pin") + "\nanswer For me only",
         "Pinned, for you only"},

        {"messages.toggleDialogPin error 400 PINNED_DIALOGS_TOO_MUCH", pick("Jonas: I have two", "Pin"),
         "Too many pinned chats - unpin one"},
        {twice("folders.editPeerFolders", "close"), pick("Jonas: I have two", "Archive"),
         "Not confirmed - it will show in a moment"},
        // What may be asked twice is, so that one lost answer doesn't matter.
        {"messages.toggleDialogPin foreign answer; close", pick("Jonas: I have two", "Pin"), "Pinned to the top"},
        {"messages.toggleDialogPin close", pick("Jonas: I have two", "Unpin"), "Unpinned"},
        {"contacts.block error 420 FLOOD_WAIT_5", pick("Grüße aus", "Block...") + "\nanswer Block",
         "Could not block (network?)"},
        {"channels.leaveChannel error 400 USER_CREATOR", pick("Jonas: I have two", "Leave...") + "\nanswer Leave",
         "Could not leave (network?)"},
    };
    // Otto's chat is opened first, since most places in the table are texts of his messages.
    std::string script = "click You: Yes, in the box\nwait 2\n";
    // The title behind each status serves as a mark, by which the status is found again in the
    // output.
    for (const auto& [steps, user, status] : table)
        script += "tell script " + steps + '\n' + user + "\nwait\nstatus\ntitles\n";
    const std::string output = play(script + "close\n");
    std::size_t end = 0;
    for (const auto& [steps, user, status] : table) {
        // Starting one behind the last mark keeps each row from finding its predecessor's again.
        end = output.find("\nSorvane\n", end + 1);
        // Without a mark there is no line to cut out, and all later rows would be compared with
        // the wrong ones, so the test stops and shows everything.
        ASSERT_NE(output.npos, end) << output;
        // The mark's first newline ends the status line, so the search for the line's beginning
        // starts just before it. For a status at the very start rfind gives npos, and adding 1
        // makes that 0.
        const std::size_t begin = output.rfind('\n', end - 1) + 1;
        EXPECT_EQ(status, output.substr(begin, end - begin)) << steps;
    }
}

TEST_F(answers, have_telegrams_own_reason_behind_them)
{
    // It begins with a semicolon because it is put behind an error, or behind another notice, as
    // one more step of the same script line.
    const auto notice = [](const std::string& text) {
        return "; updateShort(update: updateServiceNotification(popup: true, type: \"X\", message: \"" + text +
               "\", media: messageMediaEmpty(), entities: []), date: 1)";
    };
    // Two notices come with the first refusal, and the second of them again with the next one.
    // They have to wait while Ahoy is being written and sent again, and appear only when escape
    // has ended the typing. A plain key doesn't answer them. The repeated notice is shown once:
    // after two OKs the return goes to the input line.
    play("click You: Yes, in the box\nwait 2\ntell script messages.sendMessage error 406 PEER_UNKNOWN" +
         notice("Join the group to write there.") + notice("Or write to its admins.") +
         "\ntell script messages.sendMessage error 406 PEER_UNKNOWN" + notice("Or write to its admins.") + R"(
        key return
        type Ahoy
        key return
        wait 40
        see PEER_UNKNOWN
        type , again
        see Ahoy, again
        key return
        wait 40
        key escape
        wait 2
        see Join the group to write there.
        key a
        see Join the group to write there.
        answer OK
        see Or write to its admins.
        answer OK
        key return
        see Type - ENTER sends
        close
    )");
}
