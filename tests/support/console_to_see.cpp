// The console chat's screen with nobody behind it: console_to_see [plain] [utf8] [dark|off]
//
// A line is a message, and some words show what the chat will do with them: /list, /peer 2, /ask,
// /talk (somebody writes whenever nothing is typed), /more 50, /slow 3, /resize, /quit.
#include <algorithm>
#include <array>
#include <string>

#include "start.hpp"
#include "tg_chat_console.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"

namespace {

// 20000 days and half a day in seconds, 1728043200. A fixed time keeps the screen the same from
// run to run.
constexpr std::int64_t noon = std::int64_t{20000} * 86400 + 43200;

// The chat with number n has the name at n - 1. Among them are names beyond Latin-1, one too long
// for its tab, and one with an escape sequence that would clear the screen if it were printed raw.
constexpr std::array<const char*, 12> names{"Anna",
                                            "Harbour walks",
                                            "J\u00f6rg M\u00fcller",
                                            "\u041b\u0435\u0432",
                                            "\u6771\u4eac",
                                            "A title that is much too long for a tab",
                                            "Nora",
                                            "\33[2Jhostile\r\n",
                                            "Mira",
                                            "Lighthouse team",
                                            "Eleven",
                                            "Twelve"};

// Plays the part of the chat program: it feeds the real console and message printer with made-up
// chats and turns typed words into events.
class demonstration {
public:
    // The body runs after all members have their first values, so open(1) can already draw.
    explicit demonstration(bool fills_screen) : console_(stdout, fills_screen), messages_(noon) { open(1); }

    void run()
    {
        for (;;) {
            const tg_console_input input = console_.read(1);
            // Ends when the input ends or take() returns false. The line is taken only when one is
            // complete.
            if (input == tg_console_input::ended || (input == tg_console_input::line && !take(console_.line())))
                return;
            // News comes just while nothing is typed. It is always for chat 2: a message if that
            // one is open, a notice otherwise.
            if (input == tg_console_input::nothing && talks_ && console_.typed().empty())
                receive(2, "news number " + std::to_string(++count_));
        }
    }

private:
    // Odd numbers are users and even ones channels, so both kinds appear: 3 is a user, 4 a
    // channel.
    static tg_peer peer(std::size_t number)
    {
        return {number % 2 == 1 ? tg_peer_kind::user : tg_peer_kind::channel, number};
    }

    // Takes 1 to 12, unchecked, as names is read at number - 1; take() clamps what was typed.
    void open(std::size_t number)
    {
        open_ = number;
        std::vector<tg_chat_tab> tabs;
        // Ten tabs for twelve names: chats 11 and 12 can be open without having a tab. Chat 3
        // alone gets the flag.
        for (std::size_t each = 1; each <= 10; ++each)
            tabs.push_back({peer(each), names[each - 1], each == 3});
        console_.show_chat(names[number - 1]);
        console_.show_tabs(std::move(tabs), peer(number));
    }

    // Text for the open chat is printed as a message, and for another one as a notice that names
    // the chat.
    void receive(std::size_t number, std::string_view text)
    {
        tg_console_page page;
        if (number == open_)
            messages_.print(page, {.id = 7, .text = text, .date = noon, .sender_name = "Nora"});
        else
            tg_print_notices(
                page,
                std::array{tg_chat_notice{static_cast<std::uint32_t>(number), peer(number), names[number - 1], text}},
                0, console_.numbers());
        console_.print(page);
    }

    void list()
    {
        std::vector<tg_numbered_chat> chats(names.size());
        for (std::uint32_t number = 1; number <= names.size(); ++number) {
            tg_numbered_chat& chat = chats[number - 1];
            chat.number = number;
            chat.row.peer = peer(number);
            chat.row.title = names[number - 1];
            // Gives unread counts from 0 to 3: chat 7 has 3, chat 8 has none.
            chat.row.unread = number % 4;
            chat.row.selected = number == open_;
        }
        tg_console_page page;
        tg_print_chat_list(page, chats, console_.numbers());
        console_.print(page);
    }

    // False for the end.
    bool take(const tg_console_typed& line)
    {
        std::string_view rest = line.text;
        const std::string_view word = tg_take_word(rest);
        // Without a readable number it is 1, so "/more" prints one message and "/peer" opens the
        // first chat.
        const std::size_t number = tg_parse_decimal_ulong(tg_trimmed(rest)).value_or(1);
        if (!line.left.empty())
            console_.say({0, "Kept as a draft: %s"}, line.left);
        if (word == "/quit") {
            return false;
        } else if (word == "/list") {
            list();
        } else if (word == "/peer") {
            // Clamped to the names there are: "/peer 0" opens 1 and "/peer 99" opens 12.
            open(std::clamp<std::size_t>(number, 1, names.size()));
        } else if (word == "/ask") {
            const std::optional<std::string> answer = console_.ask_chat_number({2243, "Chat number: "});
            console_.say({0, "It was \"%s\"."}, answer.value_or("nothing"));
            // No answer at all ends the demonstration, after "nothing" has been said.
            return answer.has_value();
        } else if (word == "/talk") {
            talks_ = !talks_;
        } else if (word == "/more") {
            for (std::size_t each = 1; each <= number; ++each)
                receive(open_, "Message " + std::to_string(each) + " of " + std::to_string(number) +
                                   ", with as many words as it takes to fill more than one row of a usual console.");
        } else if (word == "/slow") {
            // Sleeps within the loop, so no input is read meanwhile; this shows how the console
            // copes with a slow program.
            tg_platform_sleep_seconds(static_cast<std::uint32_t>(number));
        } else if (word == "/resize") {
            console_.say({0, console_.resize() ? "Another size." : "Window size unchanged."});
        } else {
            // Anything else counts as the user's own message, unknown words with a slash included.
            // The whole line is printed, not the rest behind the first word.
            tg_console_page page;
            messages_.print(page, {.text = line.text, .date = noon, .own = true});
            console_.print(page);
        }
        return true;
    }

    tg_chat_console console_;
    tg_message_lines messages_;
    std::size_t open_ = 1;
    bool talks_ = false;
    int count_ = 0;
};

}  // namespace

int main(int argc, char** argv)
{
    host::start();
    // Skips the program's name and looks at each argument, so their order doesn't matter.
    const auto has = [&](std::string_view word) {
        return std::any_of(argv + 1, argv + argc, [&](const char* each) { return word == each; });
    };
    // Charset, theme and colour are set before the demonstration is made, because its constructor
    // draws at once.
    tg_console_ui_set_charset(has("utf8") ? tg_console_charset::utf8 : tg_console_charset::latin1);
    tg_console_ui_set_theme(has("dark") ? tg_console_theme::dark : tg_console_theme::plain);
    if (has("off"))
        tg_console_ui_set_color_mode(tg_console_color::off);
    // The word "plain" decides here whether the console fills the screen. It doesn't choose the
    // theme, which is plain unless "dark" is given.
    demonstration(!has("plain")).run();
    return 0;
}
