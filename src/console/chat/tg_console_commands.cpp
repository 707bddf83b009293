/*
 * Turns a typed line of the console's chat into a command, the opening of a numbered chat, or a
 * message. One compile-time table feeds two paths: a line is matched against its names and runs
 * the row's function, and the help prints its texts in table order. The short list shown after a
 * slash is a separate text, so a static_assert compares it with the table. No state is kept here;
 * the open chat is read from the session of the chat passed in.
 */
#include "tg_console_commands.hpp"

#include <algorithm>
#include <array>

#include "tg_display.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"

namespace {

// --- the commands, as the help lists them ---

enum class may_follow { nothing, words, on_or_off };
using enum may_follow;

// A missing text, told by its null pointer: as help it keeps a command out of the list, as
// without_chat it lets the command run with no chat open. An empty text with id 0 is different and
// prints a blank line.
constexpr tg_wording no_text{0, nullptr};

// Rows are tried from the top, and the first one that fits both the word and its argument is run.
struct command {
    std::string_view names;  // with blanks between them
    may_follow argument;
    // Null in bare help lines. Their empty names match no word, so it is not called there.
    void (*run)(tg_console_chat& chat, std::string_view argument);
    tg_wording help;
    tg_wording without_chat;  // what is said when no chat is open, where one is needed
};

// The kind of argument stands before the names as a template parameter. A command without help
// still works when typed, as /folder does.
template <may_follow argument>
constexpr command takes(std::string_view names, void (*run)(tg_console_chat&, std::string_view),
                        const tg_wording& help = no_text, const tg_wording& without_chat = no_text)
{
    return {names, argument, run, help, without_chat};
}

// A line of the help that is no command's first one.
constexpr command text(const tg_wording& line)
{
    // The empty braces give no names and may_follow::nothing, the first enumerator.
    return {{}, {}, nullptr, line, no_text};
}

// Words without a slash are commands, too, as they always were; what no command takes is a message.
constexpr std::array commands{
    text({0, ""}),
    text({2009, "Every day:"}),
    text({2010, "  text + Enter    send a message"}),
    text({2011, "  Enter           read new messages now"}),
    text({2012, "  1, 2, 3 ...     open chat 1, 2, 3 (or F1..F10, with shift 11..20)"}),
    text({2013, "                  F1..F10 keep text typed as the draft of the chat left"}),
    text({2014, "  0               Saved Messages, your cloud drawer"}),
    text({2015, "  Tab             back to the previous chat"}),
    text({2016, "  Shift+Up/Down   older messages, and back"}),
    takes<nothing>("/peers /list /chats", tg_console_list, {2017, "  /list           your chats"}),
    takes<nothing>("/help help", tg_console_help, {2018, "  Help key        this list"}),
    takes<nothing>("/quit quit", tg_console_quit, {2019, "  /quit           exit"}),
    text({0, ""}),
    text({2020, "More:"}),
    takes<words>("/search search find", tg_console_search,
                 {2021, "  /search text    find a chat in the list by name or username"}),
    takes<words>("/add add", tg_console_add, {2022, "  /add name       search Telegram and add a chat to the list"}),
    takes<words>("/move", tg_console_move, {2023, "  /move 5 1       chat 5 becomes number 1, the one F1 opens"}),
    takes<words>("/remove remove /delete delete", tg_console_remove,
                 {2024, "  /remove n       remove chat n from the list"}),
    takes<nothing>("/folders", tg_console_folders, {2421, "  /folders       your chat folders; /folder n shows one"}),
    takes<words>("/folder", tg_console_folder),
    takes<words>("/sticker", tg_console_sticker, {2427, "  /sticker [n]   your stickers; /sticker n sends one"}),
    takes<words>("/gif", tg_console_gif, {2428, "  /gif [n]       your saved GIFs; /gif n sends one"}),
    takes<words>("/location", tg_console_location, {2429, "  /location lat, long  sends a place, as 45.4642, 9.19"},
                 tg_choose_first),
    takes<nothing>("/history", tg_console_history, {2025, "  /history        show the recent messages again"},
                   tg_choose_first),
    takes<nothing>("/read", tg_console_read, no_text, tg_choose_first),
    takes<words>("/find", tg_console_find, {2026, "  /find words     find messages in this chat, the newest ten"},
                 tg_choose_first),
    takes<words>("/forward", tg_console_forward,
                 {2027, "  /forward [id]   forward the latest (or that id) to Saved Messages"},
                 {2248, "Choose a chat before forwarding a message."}),
    takes<words>("/forwardto", tg_console_forwardto,
                 {2028, "  /forwardto n [id]  forward the latest (or that id) to chat n"},
                 {2248, "Choose a chat before forwarding a message."}),
    takes<words>("/react", tg_console_react,
                 {2029, "  /react [id] name   react to the last one received (or that id):"},
                 {2272, "Choose a chat before reacting to a message."}),
    text({2030, "                  up heart fire laugh surprise sad party pray"}),
    text({2031, "                  clap ok; none removes your reactions"}),
    takes<nothing>("/reactions", tg_console_reactions, {2032, "  /reactions      every name /react takes"}),
    takes<words>("/ids", tg_console_ids, {2033, "  /ids            message ids before each message, on or off"}),
    takes<words>("/hide", tg_console_hide,
                 {2034, "  /hide [id]      hide the last one received (or that id) in a group"},
                 {2275, "Choose a chat before hiding a message."}),
    takes<nothing>("/unhide", tg_console_unhide, {2035, "  /unhide         bring back this chat's hidden messages"},
                   {2278, "Choose a chat first."}),
    takes<words>("/getfile", tg_console_getfile,
                 {2036, "  /getfile        download the newest file here to downloads/"}, tg_choose_first),
    takes<words>("/sendfile", tg_console_sendfile, {2037, "  /sendfile path  send a file"}, tg_choose_first),
    takes<words>("/photo", tg_console_photo,
                 {2038, "  /photo path     send a JPEG as a photo (over 10 MiB: as a file)"}, tg_choose_first),
    takes<words>("/silent", tg_console_silent, {2345, "  /silent text    send the text without a sound for the others"},
                 tg_choose_first),
    takes<words>("/watch watch", tg_console_watch,
                 {2039, "  /watch sec      read new messages every sec seconds (off: never)"}),
    takes<nothing>("/resize", tg_console_resize, {2040, "  /resize         redraw after the window changed size"}),
    takes<on_or_off>("/diff", tg_console_diff, {2041, "  /diff           background catch-up, on or off"}),
    takes<nothing>("/difftest", tg_console_difftest),
    takes<words>("/color color", tg_console_color, {2042, "  /color          colours, on or off"}),
    takes<words>("/bell bell", tg_console_bell, {2043, "  /bell           flash on new messages, on or off"}),
    takes<words>("/ring", tg_console_ring, {2044, "  /ring           does this chat ring? /ring on or off changes it"},
                 {2126, "Choose a chat before /ring."}),
    takes<words>("/mute", tg_console_mute,
                 {2045, "  /mute [1h|8h|2d]  mute this chat on Telegram, for good or for a while"}, tg_choose_first),
    takes<nothing>("/unmute", tg_console_unmute, {2046, "  /unmute         take the mute back"}, tg_choose_first),
    takes<nothing>("/markread", tg_console_markread, {2047, "  /markread       mark this chat as read on every device"},
                   tg_choose_first),
    takes<nothing>("/markunread", tg_console_markunread, {2048, "  /markunread     mark this chat as unread"},
                   tg_choose_first),
    takes<nothing>("/block", tg_console_block,
                   {2347, "  /block /unblock  block this chat's person on Telegram, or take it back"}, tg_choose_first),
    takes<nothing>("/unblock", tg_console_unblock, no_text, tg_choose_first),
    takes<words>("/addcontact", tg_console_addcontact,
                 {2396, "  /addcontact     put this chat's person in your contacts (or: First Last)"}, tg_choose_first),
    takes<nothing>("/delcontact", tg_console_delcontact,
                   {2397, "  /delcontact     take this chat's person out of your contacts"}, tg_choose_first),
    takes<words>("/press", tg_console_press,
                 {2351, "  /press [n]      list a bot's buttons; /press 2 presses the second"}, tg_choose_first),
    takes<words>("/devices", tg_console_devices,
                 {2361, "  /devices        where the account is open; /devices end yes ends the rest"}),
    takes<nothing>("/translate", tg_console_translate,
                   {2365, "  /translate      the last message received, in your language"}, tg_choose_first),
    takes<words>("/later", tg_console_later,
                 {2369, "  /later t text   send at time t (21:30, 28/11 21:30); /later lists them"}, tg_choose_first),
    text({2370, "  /later send n   send scheduled message n now; /later delete n deletes it"}),
    takes<nothing>("/contacts", tg_console_contacts,
                   {2379, "  /contacts       your contacts: pick one to open its chat"}),
    takes<words>("/profile", tg_console_profile,
                 {2390, "  /profile        your name and bio; /profile name A B, /profile bio text"}),
    takes<words>("/vote", tg_console_vote,
                 {2049, "  /vote n [n..]   vote the last poll shown here; /vote none takes it back"}, tg_choose_first),
    takes<words>("/voters", tg_console_voters,
                 {2050, "  /voters         who voted in that poll, when its votes are public"}, tg_choose_first),
    takes<nothing>("/topics", tg_console_topics,
                   {2051, "  /topics         the topics of this group, when it is a forum"}, tg_choose_first),
    takes<words>("/topic", tg_console_topic,
                 {2052, "  /topic n        only topic n of that list; /topic alone: all again"}, tg_choose_first),
    text({2053, "  /topic new x    a new topic x; rename x, close, reopen: the chosen one"}),
    takes<words>("/update", tg_console_update, {2054, "  /update         a new version? /update yes installs it"}),
    takes<words>("/language", tg_console_language,
                 {2410, "  /language       fetch the translation into your Locale language"}),
    takes<words>("/logout", tg_console_logout, {2055, "  /logout         log out on this computer (/logout yes)"}),
    takes<nothing>("/swap swap", tg_console_swap, {2056, "  /swap /saved /peers  the same as Tab, 0 and /list"}),
    takes<nothing>("/saved 0", tg_console_saved),
    takes<words>("/peer peer", tg_console_peer),
    text({0, ""}),
};

// Shown as soon as a slash begins a line.
constexpr std::string_view overview =
    "Commands: /list /search /add /move /remove /swap /saved /peers\n"
    "          /history /forward /forwardto /react /reactions /ids\n"
    "          /hide /unhide /getfile /sendfile /photo /watch /resize\n"
    "          /diff /color /bell /ring /find /mute /unmute /vote\n"
    "          /voters /markread /markunread /topics /topic /silent\n"
    "          /block /unblock /press /devices /translate /later\n"
    "          /contacts /addcontact /delcontact /profile /folders\n"
    "          /sticker /gif /location\n"
    "          /help /update /language /logout /quit\n";

// Looks for the row's first name as a whole word. For /topic the search first hits /topics, where
// an s follows, so it goes on and finds /topic with a blank behind it.
constexpr bool is_in_overview(const command& row)
{
    const std::string_view name = row.names.substr(0, row.names.find(' '));
    // The character behind a hit can be read without a length check because the overview ends in a
    // line break, which no name contains.
    for (std::size_t at = overview.find(name); at != overview.npos; at = overview.find(name, at + 1))
        if (overview[at + name.size()] <= ' ')
            return true;
    return false;
}
// Stops the build when a command with a help line is missing from the overview, so a new one goes
// into both. Bare help lines and commands without help, such as /read, are let through.
static_assert(std::ranges::all_of(commands, [](const command& row) {
    return row.help.english == nullptr || row.names.empty() || is_in_overview(row);
}));

// Compares whole words in the case they are typed: /fold is not /folder. The names are a copy of
// the view that shrinks word by word, so the table stays as it is.
bool is_among(std::string_view names, std::string_view word)
{
    while (!names.empty())
        if (tg_take_word(names) == word)
            return true;
    return false;
}

// Decides whether a line is still this command with what stands behind the name. For quit, which
// takes nothing, quit alone passes, but quit smoking fails and goes on as an ordinary message. An
// empty argument passes for every kind, so functions that take words have to cope with it.
bool may_have(const command& row, std::string_view argument)
{
    const bool is_switch = argument == "on" || argument == "off";
    return argument.empty() || row.argument == words || (row.argument == on_or_off && is_switch);
}

// Looks at the digits, not at the size of the number, and gives true for an empty line as well. 12
// passes, -3 does not.
bool is_number(std::string_view line)
{
    return line.find_first_not_of("0123456789") == line.npos;
}

}  // namespace

std::string_view tg_console_overview()
{
    return overview;
}

// Builds the list as one page, printed once at the end. The base colour is set again before that,
// so later output is not left in the meta colour.
void tg_console_help(tg_console_chat& chat, std::string_view)
{
    tg_console_page page;
    page.colour(tg_console_role::meta);
    page.end_line();
    for (const command& row : commands) {
        // Three cases meet here: a text with an id is said and its line ended, an empty one with
        // id 0 just ends a line, and no_text does neither.
        if (row.help.id != 0)
            page.say(row.help);
        if (row.help.english != nullptr)
            page.end_line();
    }
    page.say({2136, "  file drag-and-drop: %s"}, tg_platform_console_drop_diag());
    page.end_line();
    page.colour(tg_console_role::base);
    page.end_line();
    chat.console.print(page);
}

// Tries a command first, then a chat number, then a message. A command that needs a chat answers
// with its own text when none is open, and its line does not fall through to the later steps.
// Digits alone are not sent from here: 12 goes to tg_console_peer, while 0 is caught earlier as a
// name in the table.
void tg_console_run_line(tg_console_chat& chat, std::string_view line)
{
    // Empty when the line begins with a blank, so a command typed behind a blank is not run.
    // Without a blank in the line, the argument is empty.
    const std::string_view word = line.substr(0, line.find_first_of(tg_blanks));
    std::string_view argument = line.substr(word.size());
    tg_skip_blanks(argument);
    // Name and argument are tested together, so a known word with an unsuitable argument does not
    // match and the search goes on with the rows below.
    const auto* const row = std::ranges::find_if(commands, [&](const command& each) {
        return !word.empty() && is_among(each.names, word) && may_have(each, argument);
    });
    if (row != commands.end() && (chat.session.open.chat || row->without_chat.english == nullptr))
        row->run(chat, argument);
    else if (row != commands.end())
        chat.console.say(row->without_chat);
    else if (is_number(line))
        tg_console_peer(chat, line);
    else if (!chat.session.open.chat)
        chat.console.say(tg_choose_first);
    else
        chat.send(line, false);
}

// Bytes from a UTF-8 console go through unchanged; those of other charsets are read as Latin-1.
// There the single byte E9 becomes C3 A9; left alone, it would not be valid UTF-8.
std::string tg_console_utf8(std::string_view typed)
{
    return tg_console_ui_charset() == tg_console_charset::utf8 ? std::string(typed) : tg_mtproto_latin1_to_utf8(typed);
}

// The received text goes in through page.received and not as a wording, since wordings can hold
// places such as %s to be filled in.
void tg_console_say_about(tg_console_chat& chat, const tg_wording& before, std::string_view received,
                          const tg_wording& after)
{
    tg_console_page page;
    page.colour(tg_console_role::meta);
    page.say(before);
    page.received(received);
    page.say(after);
    page.finish();
    chat.console.print(page);
}

// Without an answer the change may or may not have been made, so neither done nor failed would be
// true and tg_not_confirmed is said instead. True comes back for answered alone.
bool tg_console_say_end(tg_console_chat& chat, tg_outcome outcome, const tg_wording& done, const tg_wording& failed)
{
    chat.console.say(outcome == tg_outcome::answered    ? done
                     : outcome == tg_outcome::no_answer ? tg_not_confirmed
                                                        : failed);
    return outcome == tg_outcome::answered;
}

// A word that cannot be parsed gives 0, the same as a typed 0, so callers need one test for both:
// 7 gives 7, seven gives 0.
std::uint32_t tg_console_number(std::string_view word)
{
    return tg_parse_decimal_ulong(word).value_or(0);
}

// Anything but on and off flips the state, an empty word too: with is_on true, nothing typed gives
// false.
bool tg_console_switch(std::string_view word, bool is_on)
{
    return word == "on" || (word != "off" && !is_on);
}
