// What the program asks of the system around it, apart from reading and writing files and from the
// network. No call needs another one before it.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "tg_bytes.hpp"
#include "tg_text.hpp"

struct WBStartup;
struct Window;

// --- start and end ---

// Calls the function unless the stack is too small for the program; 20 then.
int tg_platform_run_with_safe_stack(int (*function)(int argc, char** argv), int argc, char** argv);
const char* tg_platform_name();
const char* tg_platform_default_data_dir();
// Makes the program's drawer the current one.
void tg_platform_workbench_init();
// Nothing when the program's icon has no such tooltype; false for NO, FALSE and OFF.
std::optional<bool> tg_platform_wb_tooltype(const WBStartup* startup, const char* name);
std::optional<bool> tg_platform_wb_tui_mode(const WBStartup* startup);
// A console window for a program that was started from its icon.
[[nodiscard]] bool tg_platform_workbench_tui_console();
void tg_platform_workbench_tui_console_close();
void tg_platform_shutdown();

// --- time and log ---

// Local seconds since 1970.
std::int64_t tg_platform_local_epoch();
// For the time between two moments. It only goes forward, whatever the user does to the clock.
std::int64_t tg_platform_milliseconds();
void tg_platform_sleep_seconds(std::uint32_t seconds);
// A twenty-fifth of a second, for whoever looks after something else in between.
void tg_platform_sleep_moment();
void tg_platform_log(std::string_view level, std::string_view text);
void tg_platform_debug(std::string_view text);

// --- random bytes ---

// Never fails on AmigaOS; callers ask all the same.
[[nodiscard]] bool tg_platform_random_bytes(tg_bytes_out buffer);
void tg_platform_note_input_event(std::uint32_t event, std::uint32_t pointer);
// The timing of a typed key goes into the random generator.
void tg_os4_note_input_event(std::uint8_t key);

// --- console input ---

bool tg_platform_stdin_readable(std::uint32_t seconds);
enum class tg_stdin_result { end = -1, nothing, read };
tg_stdin_result tg_platform_stdin_read_char(std::uint32_t seconds, char& out);
// A line without echo, for passwords. False when the input ends first.
[[nodiscard]] bool tg_platform_stdin_read_hidden_line(std::span<char> buffer);
[[nodiscard]] bool tg_platform_stdin_set_raw(bool raw);

// --- Ctrl-C ---

// Tests without clearing.
bool tg_platform_break_pending();
// From here on Ctrl-C no longer ends the program, which looks for it itself.
void tg_platform_break_own();
void tg_platform_break_return();

// --- files and desktop ---

void tg_platform_set_executable(const char* path);
// What a file is called here that others call so, in UTF-8. Never a path.
std::string tg_platform_file_name(std::string_view name);
// How many bytes such a name has at most.
std::size_t tg_platform_longest_file_name();
std::optional<std::uint32_t> tg_platform_volume_free_kb(const char* path);
void tg_platform_ensure_drawer_icon(const char* path);
void tg_platform_display_beep();
// Without a console. Gives the command's return code, -1 when it didn't start.
int tg_platform_run_command(const char* command);
// 0 when the system's URL opener took it.
int tg_platform_open_url(std::string_view url);

// --- dropped files ---

[[nodiscard]] bool tg_platform_gui_drop_arm(Window* window);
void tg_platform_gui_drop_disarm();
std::uint32_t tg_platform_gui_drop_sigmask();
// Whether some were dropped that nobody has taken yet.
bool tg_platform_gui_has_drops();
// The first path of a drop; the others wait for `more`.
bool tg_platform_console_drop_poll(std::span<char> path);
bool tg_platform_console_drop_more(std::span<char> path);
// How many files the drop had, also those for which there was no room.
std::size_t tg_platform_console_drop_count();
const char* tg_platform_console_drop_diag();
