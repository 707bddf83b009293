// The console as the chat uses it: it prints pages, shows what is open, and gives the lines that the
// user types. Where the console can have the full-screen layout, all that happens in there; elsewhere
// lines come one below the other, and what is being typed is shown once more behind them.
//
//   tg_chat_console console(stdout, config.full_screen_chat);
//   console.say({2168, "Loading profile..."});
//   while (console.read(2) != tg_console_input::ended)
//       ...
#pragma once

#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tg_chat_lines.hpp"
#include "tg_console_editor.hpp"
#include "tg_console_keys.hpp"
#include "tg_console_page.hpp"
#include "tg_console_screen.hpp"
#include "tg_mtproto_quiet_stream.hpp"

enum class tg_console_input { nothing, line, ended };

// A chat that a function key opens.
struct tg_chat_tab {
    tg_peer peer = {};
    std::string title;  // as it was received
    bool has_news = false;
};

class tg_chat_console {
public:
    tg_chat_console(std::FILE* out, bool may_fill_screen);
    tg_chat_console(const tg_chat_console&) = delete;
    tg_chat_console& operator=(const tg_chat_console&) = delete;
    // Leaves the terminal as it was.
    ~tg_chat_console();

    bool fills_screen() const { return screen_.is_open(); }
    // Otherwise lines come from a file or a pipe, and nobody reads what is said of them before the next one.
    bool has_terminal() const { return single_keys_; }
    // Asks for the console's size and draws everything, as after a change of colours. Where there is no room any more,
    // lines come one below the other until there is. False when the size is the same.
    bool resize();

    // --- what is shown ---

    void print(const tg_console_page& page);
    // What requests complained of.
    void print(const tg_mtproto_quiet_stream& log);
    // A line of the program's own.
    template <class... values>
    void say(const tg_wording& text, const values&... arguments)
    {
        tg_console_page page;
        page.colour(tg_console_role::meta);
        page.say(text, arguments...);
        print_line(page);
    }
    // What a link leads to, below the message that waits for it. Only the layout can do that.
    void complete(std::uint64_t preview_id, const tg_console_page& preview) { screen_.complete(preview_id, preview); }

    // What a slash at the start of a line brings up.
    void set_overview(std::string_view commands)
    {
        overview_ = {};
        overview_.put(commands);
    }
    // The name of the open chat, as it was received; empty without one.
    void show_chat(std::string_view name);
    // Further messages in chats that have neither a number nor a name, until the user looks at the list.
    void add_news_elsewhere(std::uint32_t count);
    void forget_news_elsewhere();
    // The first ten chats of the list. A tab without a name has no chat.
    void show_tabs(std::vector<tg_chat_tab> tabs, const tg_peer& open);
    // Which chat a number stands for on the screen. Whatever prints numbers notes them here.
    tg_chat_numbers& numbers() { return numbers_; }

    // --- what is typed ---

    // Waits for a key, at most so many seconds. A line is then in `line`.
    tg_console_input read(std::uint32_t seconds);
    const tg_console_typed& line() const { return line_; }
    // What stands in a line that won't be done, or was typed during a request: the chat ends, or asks something by
    // itself.
    std::string take_unsent();
    // What stands in the line so far.
    const std::string& typed() const { return editor_.text(); }
    std::size_t caret() const { return editor_.caret(); }
    // Keys go before anything else.
    bool has_keys() const { return keys_.more_waits(); }
    // The user typed during a request, and meant what he saw then. Nothing that gives numbers another meaning, or is
    // the newest message, may be shown before that is read.
    bool has_typed_ahead() const { return single_keys_ && has_keys(); }

    // A question that has to be answered first. Nothing when the input ends.
    std::optional<std::string> ask(const tg_wording& question);
    // The same for a chat's number, which a function key gives, too.
    std::optional<std::string> ask_chat_number(const tg_wording& question);

private:
    // Also while there is no room for it.
    bool has_layout() const { return fills_screen() || waits_for_room_; }
    void fill_screen(tg_console_size size);
    void close_screen();
    std::string prompt() const;
    void draw_status();
    void draw_tabs();
    void print_line(tg_console_page& page);

    std::optional<std::string> ask(const tg_wording& question, tg_console_editor::purpose purpose);
    tg_console_key read_key(std::uint32_t seconds);
    void take_drop();
    void begin_input(tg_console_editor::purpose purpose);
    void show_input();
    void echo(std::string_view text);
    void end_prompt_line();
    void finish_input(tg_console_key key);

    std::FILE* out_;
    bool single_keys_;
    bool waits_for_room_ = false;
    tg_console_keys keys_;
    tg_console_screen screen_;
    tg_console_editor editor_;
    tg_console_editor::purpose purpose_ = tg_console_editor::purpose::chat;
    tg_console_typed line_;

    tg_console_page overview_;
    std::string question_;  // in the place of the chat's prompt
    std::string chat_;
    std::uint32_t elsewhere_ = 0;
    std::vector<tg_chat_tab> tabs_;
    tg_peer open_;
    tg_chat_numbers numbers_;

    // Without the layout: whether the prompt stands in the last line, and what stands behind it.
    bool is_prompting_ = false;
    std::string echoed_;
};
