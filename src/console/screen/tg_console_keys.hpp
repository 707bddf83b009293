// What the console sends: keys, and its reports among them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "tg_console_screen.hpp"
#include "tg_platform.hpp"

// Also false for a size that no console has.
bool tg_has_room_for_layout(const tg_console_size& size);

class tg_console_keys {
public:
    tg_stdin_result read(std::uint32_t seconds, char& byte);
    bool more_waits() const { return !kept_.empty() || tg_platform_stdin_readable(0); }

    // Nothing when the console doesn't answer.
    std::optional<tg_console_size> ask_size();

private:
    std::vector<std::uint32_t> read_report(char kind);

    std::string kept_;  // what was typed before a report came
};
