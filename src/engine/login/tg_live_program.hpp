// Telegram may end a login that two programs use at the same time. So each that keeps a session says in its drawer that
// it lives, and the next one asks its user first.
#pragma once

#include <optional>

#include "tg_file.hpp"

using tg_port_name = tg_plain_text<32>;

// One at a time in a program, and for as long as it has a session or may open one.
class [[nodiscard]] tg_live_program {
public:
    tg_live_program();
    tg_live_program(const tg_live_program&) = delete;
    tg_live_program& operator=(const tg_live_program&) = delete;
    ~tg_live_program();

private:
    std::optional<tg_file_turn> turn_;
};

// The port by which others can call this program; empty when it closes. Nothing happens in one that isn't live.
void tg_live_program_set_port(std::string_view name);

// Another program that lives in the drawer, by its port; the name is empty where it has none. Nothing when there is no
// other one.
std::optional<tg_port_name> tg_other_live_program();
// Lets it show its window. Whoever can send something to a port sets it. False when that one doesn't.
extern bool (*tg_show_other_program)(const tg_port_name& port);
