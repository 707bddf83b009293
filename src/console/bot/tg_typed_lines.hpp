// Lines that the user types, in the pieces that are sent as messages.
#pragma once

#include <cstdint>

#include "tg_text.hpp"

enum class tg_typed { nothing, line, rest, end };

class tg_typed_lines {
public:
    using piece = tg_utf8_text<512>;

    // Waits so many seconds for the user, or for ever with 0. What a line has beyond the first piece
    // comes as `rest`, which may be empty.
    tg_typed next(std::uint32_t seconds, piece& text);

private:
    tg_plain_text<4> begun_;  // what had come of a character that didn't fit any more
    bool is_inside_line_ = false;
};
