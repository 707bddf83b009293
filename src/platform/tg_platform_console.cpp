// The console half of tg_platform.hpp.
#include <algorithm>
#include <cstdio>

#include "dos.hpp"
#include "exec.hpp"
#include "newlib.hpp"
#include "tg_guard.hpp"
#include "tg_platform.hpp"
#include "tg_platform_drops.hpp"
#include "tg_terminal.hpp"

namespace {

// What was in force before the console window took its place.
struct console_window {
    BPTR window = nullptr;
    MsgPort* console_task = nullptr;
    BPTR input = nullptr;
    BPTR output = nullptr;
};

console_window start_window;

// A file or a pipe: its bytes, or its end, need no waiting for. "NIL:" never has any.
bool tg_os4_input_is_stream(BPTR input)
{
    return input != nullptr && !IsInteractive(input) && HandlerPort(input) != nullptr;
}

std::int32_t microseconds(std::uint32_t seconds)
{
    constexpr std::uint32_t longest = 2147;  // more wouldn't fit
    return static_cast<std::int32_t>(std::min(seconds, longest) * 1000000);
}

// False at the end of the input.
bool read_byte(BPTR input, char& byte)
{
    if (input == nullptr || Read(input, &byte, 1) != 1)
        return false;
    tg_os4_note_input_event(static_cast<std::uint8_t>(byte));
    return true;
}

void reopen_standard_streams(const char* name)
{
    newlib::freopen(name, "r", stdin);
    newlib::freopen(name, "w", stdout);
    newlib::freopen(name, "w", stderr);
}

}  // namespace

bool tg_platform_stdin_readable(std::uint32_t seconds)
{
    const BPTR input = Input();
    return tg_os4_input_is_stream(input) || WaitForChar(input, microseconds(seconds));
}

tg_stdin_result tg_platform_stdin_read_char(std::uint32_t seconds, char& out)
{
    const BPTR input = Input();
    if (IsInteractive(input) && !WaitForChar(input, microseconds(seconds)))
        return tg_stdin_result::nothing;
    return read_byte(input, out) ? tg_stdin_result::read : tg_stdin_result::end;
}

bool tg_platform_stdin_read_hidden_line(std::span<char> buffer)
{
    if (buffer.empty())
        return false;
    const BPTR input = Input();
    SetMode(input, 1);
    const tg_at_scope_end put_back([input] { SetMode(input, 0); });
    const tg_terminal_utf8 keys;

    std::size_t length = 0;
    buffer[0] = '\0';
    for (char key; read_byte(input, key); buffer[length] = '\0') {
        if (key == '\n' || key == '\r')
            return true;
        // In this mode the end of the input is a key: Ctrl-\ on AmigaOS, Ctrl-D on other terminals.
        if (length == 0 && (key == '\x1C' || key == '\x04'))
            return false;
        if (key == '\b' || key == '\x7F')
            length = length > 0 ? tg_cut_utf8::length({buffer.data(), length}, length - 1) : 0;
        else if (length + 1 < buffer.size())
            buffer[length++] = key;
    }
    return false;
}

bool tg_platform_stdin_set_raw(bool raw)
{
    return SetMode(Input(), raw ? 1 : 0);
}

bool tg_platform_break_pending()
{
    return (SetSignal(0, 0) & SIGBREAKF_CTRL_C) != 0;
}

void tg_platform_break_own()
{
    newlib::ignore_break();
}

void tg_platform_break_return()
{
    newlib::heed_break();
}

bool tg_platform_workbench_tui_console()
{
    const BPTR window = Open("CON:20/20/640/440/Sorvane TUI/CLOSE", MODE_OLDFILE);
    if (window == nullptr)
        return false;
    start_window = {window, SetConsoleTask(HandlerPort(window)), SelectInput(window), SelectOutput(window)};
    if (const BPTR console = Open("*", MODE_OLDFILE); console != nullptr) {
        Close(console);
        reopen_standard_streams("*");
    }
    tg_os4_drop_arm_console();
    return true;
}

void tg_platform_workbench_tui_console_close()
{
    if (start_window.window == nullptr)
        return;
    tg_platform_gui_drop_disarm();
    SetMode(start_window.window, 0);
    // A Ctrl-C that ended the chat doesn't dismiss the window as well.
    SetSignal(0, SIGBREAKF_CTRL_C);
    for (char key = 0; key != '\n' && Read(start_window.window, &key, 1) == 1;) {
    }
    // Nobody will look at them any more, but they must stay usable.
    reopen_standard_streams("NIL:");
    SelectInput(start_window.input);
    SelectOutput(start_window.output);
    SetConsoleTask(start_window.console_task);
    Close(start_window.window);
    start_window = {};
}
