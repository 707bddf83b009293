// The keys of a terminal, as the Amiga's console would tell them. They come byte by byte, and in
// the same sequences as everywhere on this host.
#pragma once

#include <string>

namespace host {

class terminal_keys {
public:
    // Gives the console's bytes for a key that this byte completes.
    std::string take(char byte);
    // Whether the last key misses bytes. The Escape key does for ever.
    bool waits_for_more() const { return part_ != part::text; }
    // Forgets such a key: no more of it will follow.
    void give_up() { part_ = part::text; }

private:
    enum class part { text, after_escape, sequence };

    std::string take_character(char byte);
    std::string finish_sequence();
    std::string paste(std::string_view text);

    part part_ = part::text;
    std::string begun_;  // what has come of a sequence behind the escape
    // The terminal tells where pasted text begins and ends.
    bool pasting_ = false;
    std::string pasted_line_ends_;  // which wait for what follows
};

}  // namespace host
