// The line that the user types, and the lines before it. It takes what the console sends byte by
// byte, and knows no screen: whoever feeds it shows the text after each change.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// What a key did.
enum class tg_console_key {
    nothing,
    edited,
    command_begun,  // edited, too: a slash at the start of the line
    line_full,
    line_done,
    chosen,  // the line is done, and a key stands for it
    scroll_back,
    scroll_on,
    resized,
    closed  // the input has ended
};

// A finished line.
struct tg_console_typed {
    std::string text;
    // What stood there when a key opened another chat. It was meant for the one that was open.
    std::string left;
};

class tg_console_editor {
public:
    enum class purpose {
        chat,    // function keys open chats, and the lines are kept for the cursor keys
        answer,  // to a question
        chat_number
    };

    // The most characters that one message holds.
    static constexpr std::size_t most_characters = 4096;

    // For the next line. Without single keys the console edits lines by itself, and without moves
    // the caret stays at the end.
    void begin(purpose wanted, bool single_keys, bool moves, std::size_t most = most_characters);

    // Whether more input waits matters behind a line end: then that is part of a pasted text.
    tg_console_key take(char byte, bool more_waits = false);
    // Whether the last key misses bytes. They come at once or never.
    bool waits_for_more() const { return part_ != part::text || !character_.empty(); }
    void give_up();

    // Text that comes from elsewhere than the keyboard.
    void insert(std::string_view text);

    const std::string& text() const { return text_; }
    std::size_t caret() const { return caret_; }
    // The line that is done; the editor is empty then.
    tg_console_typed take_line();
    // What stands there and isn't done, where it was meant for the open chat. It can be recalled.
    std::string take_unsent();

private:
    enum class part { text, after_escape, sequence };

    tg_console_key take_control(char byte, bool more_waits);
    tg_console_key take_character(char byte);
    tg_console_key insert_character(std::string_view character);
    tg_console_key finish_sequence(char last);
    tg_console_key press_function_key(std::uint32_t number);
    tg_console_key choose(std::string_view line);
    tg_console_key finish_line();
    tg_console_key erase(std::size_t from, std::size_t to);
    tg_console_key move_to(std::size_t place);
    tg_console_key recall(bool older);
    void remember();

    purpose purpose_ = purpose::chat;
    bool single_keys_ = true;
    bool moves_ = true;
    std::size_t most_ = most_characters;

    std::string text_;
    std::size_t caret_ = 0;
    std::string left_;
    bool full_noted_ = false;

    part part_ = part::text;
    std::string sequence_;       // its numbers
    std::string character_;      // in UTF-8, so far
    bool after_return_ = false;  // which was pasted

    std::vector<std::string> history_;
    // While the cursor keys go through it: a copy with the line that was being typed at its end, where
    // changes last until a line is done.
    std::vector<std::string> recalled_;
    std::size_t recalled_place_ = 0;
};
