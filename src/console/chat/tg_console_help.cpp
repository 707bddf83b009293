/*
 * Prints the console's help list from one table of numbered wordings. The command walks the table
 * from top to bottom, collects the rows on a page and hands the finished page to the console in a
 * single print. A row's id decides what comes out: 0 makes an empty line, another number a line of
 * text. One more line, about drag-and-drop, is built apart from the table because its value is
 * asked of the platform when the command runs.
 */
#include <array>

#include "tg_console_program_commands.hpp"
#include "tg_platform.hpp"

namespace {

// Rows print in the order they stand here; the ids jump about and have no say in the layout. The
// columns are made by spaces inside the strings, and a text that needs a second line takes a
// second row with its own id, as 2012 and 2013 do. to_array counts the rows at compile time, so a
// new row needs no size to be changed.
constexpr auto rows = std::to_array<tg_wording>({
    {0, ""},
    {2009, "Every day:"},
    {2010, "  text + Enter    send a message"},
    {2011, "  Enter           read new messages now"},
    {2012, "  1, 2, 3 ...     open chat 1, 2, 3 (or F1..F10, with shift 11..20)"},
    {2013, "                  F1..F10 keep text typed as the draft of the chat left"},
    {2014, "  0               Saved Messages, your cloud drawer"},
    {2015, "  Tab             back to the previous chat"},
    {2016, "  Shift+Up/Down   older messages, and back"},
    {2017, "  /list           your chats"},
    {2018, "  Help key        this list"},
    {2019, "  /quit           exit"},
    {0, ""},
    {2020, "More:"},
    {2021, "  /search text    find a chat in the list by name or username"},
    {2022, "  /add name       search Telegram and add a chat to the list"},
    {2023, "  /move 5 1       chat 5 becomes number 1, the one F1 opens"},
    {2024, "  /remove n       remove chat n from the list"},
    {2421, "  /folders       your chat folders; /folder n shows one"},
    {2427, "  /sticker [n]   your stickers; /sticker n sends one"},
    {2428, "  /gif [n]       your saved GIFs; /gif n sends one"},
    {2429, "  /location lat, long  sends a place, as 45.4642, 9.19"},
    {2025, "  /history        show the recent messages again"},
    {2026, "  /find words     find messages in this chat, the newest ten"},
    {2027, "  /forward [id]   forward the latest (or that id) to Saved Messages"},
    {2028, "  /forwardto n [id]  forward the latest (or that id) to chat n"},
    {2029, "  /react [id] name   react to the last one received (or that id):"},
    {2030, "                  up heart fire laugh surprise sad party pray"},
    {2031, "                  clap ok; none removes your reactions"},
    {2032, "  /reactions      every name /react takes"},
    {2033, "  /ids            message ids before each message, on or off"},
    {2034, "  /hide [id]      hide the last one received (or that id) in a group"},
    {2035, "  /unhide         bring back this chat's hidden messages"},
    {2036, "  /getfile        download the newest file here to downloads/"},
    {2037, "  /sendfile path  send a file"},
    {2038, "  /photo path     send a JPEG as a photo (over 10 MiB: as a file)"},
    {2345, "  /silent text    send the text without a sound for the others"},
    {2039, "  /watch sec      read new messages every sec seconds (off: never)"},
    {2040, "  /resize         redraw after the window changed size"},
    {2041, "  /diff           background catch-up, on or off"},
    {2042, "  /color          colours, on or off"},
    {2043, "  /bell           flash on new messages, on or off"},
    {2044, "  /ring           does this chat ring? /ring on or off changes it"},
    {2045, "  /mute [1h|8h|2d]  mute this chat on Telegram, for good or for a while"},
    {2046, "  /unmute         take the mute back"},
    {2047, "  /markread       mark this chat as read on every device"},
    {2048, "  /markunread     mark this chat as unread"},
    {2347, "  /block /unblock  block this chat's person on Telegram, or take it back"},
    {2396, "  /addcontact     put this chat's person in your contacts (or: First Last)"},
    {2397, "  /delcontact     take this chat's person out of your contacts"},
    {2351, "  /press [n]      list a bot's buttons; /press 2 presses the second"},
    {2361, "  /devices        where the account is open; /devices end yes ends the rest"},
    {2365, "  /translate      the last message received, in your language"},
    {2369, "  /later t text   send at time t (21:30, 28/11 21:30); /later lists them"},
    {2370, "  /later send n   send scheduled message n now; /later delete n deletes it"},
    {2379, "  /contacts       your contacts: pick one to open its chat"},
    {2390, "  /profile        your name and bio; /profile name A B, /profile bio text"},
    {2049, "  /vote n [n..]   vote the last poll shown here; /vote none takes it back"},
    {2050, "  /voters         who voted in that poll, when its votes are public"},
    {2051, "  /topics         the topics of this group, when it is a forum"},
    {2052, "  /topic n        only topic n of that list; /topic alone: all again"},
    {2053, "  /topic new x    a new topic x; rename x, close, reopen: the chosen one"},
    {2054, "  /update         a new version? /update yes installs it"},
    {2410, "  /language       fetch the translation into your Locale language"},
    {2055, "  /logout         log out on this computer (/logout yes)"},
    {2056, "  /swap /saved /peers  the same as Tab, 0 and /list"},
    {0, ""},
});

}  // namespace

// The second parameter has no name because words typed behind the command change nothing: the
// whole list comes out.
void tg_console_help(tg_console_chat& chat, std::string_view)
{
    tg_console_page page;
    // The whole list, blank lines included, stands between this colour and the change back to base
    // near the end.
    page.colour(tg_console_role::meta);
    page.end_line();
    for (const tg_wording& row : rows) {
        // The id is tested, not the text: {0, ""} skips say and leaves just the line end below,
        // while {2009, ...} gets both. Text put in a row with id 0 would therefore not be printed.
        if (row.id != 0)
            page.say(row);
        page.end_line();
    }
    // This wording carries a %s, so it can't stand in the table: the loop calls say with the row
    // alone and has no value to hand over.
    page.say({2136, "  file drag-and-drop: %s"}, tg_platform_console_drop_diag());
    page.end_line();
    // Without this step the page would end while still set to the meta colour.
    page.colour(tg_console_role::base);
    page.end_line();
    chat.console.print(page);
}
