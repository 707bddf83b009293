/*
 * Runs the terminal of the chat in one of two ways: a layout that fills the screen, with tabs, a
 * status and an input line, or plain lines with a prompt behind them. Size reports move it from
 * one to the other. Bytes from keys_ go to editor_, read_key draws what they change, and read or
 * ask take the finished line through finish_input. In plain lines is_prompting_ and echoed_ record
 * what stands on the prompt's row, so other output must first call end_prompt_line.
 */
#include "tg_chat_console.hpp"

#include <algorithm>
#include <array>
#include <utility>

#include "tg_lone_return.hpp"
#include "tg_notify_player.hpp"
#include "tg_scan.hpp"
#include "tg_terminal.hpp"

namespace {

// The number of the event that tells a new size.
constexpr std::string_view tell_sizes = "12{";
// An opening brace asks for reports of an event and a closing one ends them, so both strings of a
// pair must carry the same number.
constexpr std::string_view tell_no_sizes = "12}";
constexpr std::string_view tell_closing = "11{";
constexpr std::string_view tell_no_closing = "11}";

void write(std::FILE* out, std::string_view text)
{
    std::fwrite(text.data(), 1, text.size(), out);
    // The prompt and the echo end without a line break, so they might not appear until the buffer
    // is flushed.
    std::fflush(out);
}

std::string received(std::string_view text)
{
    return tg_console_received(text, tg_line_breaks::blank);
}

}  // namespace

tg_chat_console::tg_chat_console(std::FILE* out, bool may_fill_screen)
    : out_(out), single_keys_(tg_platform_stdin_set_raw(true)), screen_(out)
{
    tg_console_ui_set_interactive(single_keys_);
    screen_.set_hint(tg_console_ui_text(tg_str(2161, "/sendfile path: send a file")));
    if (single_keys_) {
        tg_platform_break_own();
        draw_status();
        // The answer comes in as typed bytes, so this is asked only when keys arrive singly. No
        // answer counts as no room, and the console stays with plain lines.
        const std::optional<tg_console_size> size = keys_.ask_size();
        const bool has_room = size && tg_has_room_for_layout(*size);
        tg_console_caps_note_size_query(has_room);
        if (has_room && may_fill_screen)
            fill_screen(*size);
        // What doesn't answer may not know colours either.
        if (!fills_screen() && tg_console_ui_color_mode() == tg_console_color::automatic &&
            tg_console_caps_get().size_query == tg_console_answer::silent)
            tg_console_ui_set_interactive(false);
    }
    if (!fills_screen())
        tg_console_ui_enter_screen(out_);
}

tg_chat_console::~tg_chat_console()
{
    end_prompt_line();
    // Asks has_layout, not fills_screen: close_screen ends only the closing reports, and size
    // reports stay on while a small window waits for room. Here they must end in both cases.
    if (has_layout())
        tg_terminal_ask(tell_no_sizes);
    close_screen();
    tg_console_ui_leave_screen(out_);
    if (single_keys_ && !tg_platform_stdin_set_raw(false))
        std::fflush(out_);  // the terminal is gone
}

void tg_chat_console::fill_screen(tg_console_size size)
{
    if (!fills_screen()) {
        end_prompt_line();
        tg_terminal_ask(tell_closing);
        tg_terminal_ask(tell_sizes);
    }
    screen_.open(size);
    draw_tabs();
}

void tg_chat_console::close_screen()
{
    if (!fills_screen())
        return;
    tg_terminal_ask(tell_no_closing);
    screen_.close();
}

bool tg_chat_console::resize()
{
    const std::optional<tg_console_size> size = has_layout() ? keys_.ask_size() : std::nullopt;
    if (!size)
        return false;
    // Compared before fill_screen gives the screen its new size.
    const bool is_new = *size != screen_.size();
    waits_for_room_ = !tg_has_room_for_layout(*size);
    if (!waits_for_room_) {
        fill_screen(*size);
    } else if (fills_screen()) {
        // Too small for the layout: plain lines take over until a later report tells of enough
        // room, when fill_screen opens it again.
        close_screen();
        tg_console_ui_enter_screen(out_);
    }
    show_input();
    return is_new;
}

// --- what is shown ---

void tg_chat_console::print(const tg_console_page& page)
{
    // While the layout waits for room a page goes both ways: screen_ keeps it for later, and it is
    // also written as plain lines.
    if (has_layout())
        screen_.show(page);
    if (fills_screen())
        return;
    end_prompt_line();
    page.write_to(out_);
}

void tg_chat_console::print(const tg_mtproto_quiet_stream& log)
{
    tg_console_page page;
    log.replay([&page](std::string_view piece) { page.put(piece); });
    // An empty log must not reach print, which would end the prompt's row for nothing.
    if (!page.empty())
        print(page);
}

void tg_chat_console::print_line(tg_console_page& page)
{
    page.finish();
    print(page);
}

void tg_chat_console::show_chat(std::string_view name)
{
    chat_ = name;
    // Lines of the one before would stand under its name.
    screen_.scroll_home();
    draw_status();
    if (fills_screen())
        show_input();
}

void tg_chat_console::add_news_elsewhere(std::uint32_t count)
{
    if (count == 0)
        return;
    elsewhere_ += count;
    draw_status();
    if (fills_screen())
        return;
    // Plain lines tell only what has just come, the status the sum: news of 3 and then 2 give "+3"
    // and "+2" here, but 5 in the status.
    tg_console_page page;
    page.colour(tg_console_role::status);
    page.say({2133, "(+%lu elsewhere)"}, count);
    print_line(page);
}

void tg_chat_console::forget_news_elsewhere()
{
    elsewhere_ = 0;
    draw_status();
}

void tg_chat_console::draw_status()
{
    constexpr std::uint32_t most = 999;
    // Cut only after received has put the name on one line. The count is capped in the same
    // spirit: 1500 shows as 999.
    constexpr std::size_t longest_name = 60;
    tg_console_page page;
    page.put(" Sorvane ");
    if (!chat_.empty()) {
        page.put("- ");
        page.put(tg_console_cut(received(chat_), longest_name));
        page.put(" ");
    }
    if (elsewhere_ > 0)
        page.say({2287, "(+%lu elsewhere) "}, std::min(elsewhere_, most));
    screen_.set_status(page.open_line());
}

void tg_chat_console::show_tabs(std::vector<tg_chat_tab> tabs, const tg_peer& open)
{
    tabs_ = std::move(tabs);
    open_ = open;
    draw_tabs();
}

void tg_chat_console::draw_tabs()
{
    std::vector<tg_console_tab> shown;
    // The test for a peer keeps a tab without one from being marked as open when open_ is empty
    // too.
    for (const tg_chat_tab& tab : tabs_)
        shown.push_back({std::string(tg_trimmed(received(tab.title))), tab.peer && tab.peer == open_, tab.has_news});
    const std::size_t visible = screen_.set_tabs(std::move(shown));
    // Only tabs that found room get a number, by their place. One without a peer is passed over
    // but still counts, so the third tab is 3 even if the second has none.
    for (std::size_t index = 0; index < visible; ++index)
        if (tabs_[index].peer)
            numbers_.show(static_cast<std::uint32_t>(index + 1), tabs_[index].peer);
}

// --- the prompt ---

std::string tg_chat_console::prompt() const
{
    if (!question_.empty())
        return question_;
    tg_console_page page;
    page.colour(tg_console_role::prompt);
    if (!chat_.empty()) {
        page.put("[");
        tg_print_label(page, chat_);
        page.put("] ");
    }
    page.put(">");
    page.colour(tg_console_role::base);
    page.put(" ");
    return page.open_line();
}

void tg_chat_console::show_input()
{
    if (fills_screen()) {
        screen_.show_input(prompt(), editor_.text(), editor_.caret());
        return;
    }
    // The prompt is written only if none stands there; behind a new one nothing is echoed yet.
    if (!std::exchange(is_prompting_, true)) {
        write(out_, prompt());
        echoed_.clear();
    }
    // Without single keys the terminal echoes what is typed by itself.
    if (single_keys_)
        echo(editor_.text());
}

// Writes what differs from what stands there.
void tg_chat_console::echo(std::string_view text)
{
    std::string shown = tg_console_in_one_line(text);
    const auto difference_begin = std::mismatch(echoed_.begin(), echoed_.end(), shown.begin(), shown.end()).first;
    // The first differing byte may lie inside a character: é and è share their first byte in
    // UTF-8. Cutting back to a whole character keeps half of one from staying behind.
    const std::size_t same = tg_cut_utf8::length(echoed_, static_cast<std::size_t>(difference_begin - echoed_.begin()));
    std::string difference;
    // Counts columns, not bytes, since each "\b \b" clears one column. From "cat" to "car", one
    // column is cleared and "r" written.
    for (std::size_t gone = tg_console_columns(std::string_view(echoed_).substr(same)); gone > 0; --gone)
        difference += "\b \b";
    difference += std::string_view(shown).substr(same);
    write(out_, difference);
    echoed_ = std::move(shown);
}

// So that other text begins a line.
void tg_chat_console::end_prompt_line()
{
    if (!std::exchange(is_prompting_, false))
        return;
    // A terminal that answered the size query understands control sequences, so the prompt's row
    // can be cleared. Otherwise the prompt stays and new text starts below it.
    const bool can_erase = single_keys_ && tg_console_caps_get().size_query == tg_console_answer::answered;
    write(out_, can_erase ? "\r\33[K" : "\n");
}

// --- what is typed ---

void tg_chat_console::begin_input(tg_console_editor::purpose purpose)
{
    purpose_ = purpose;
    editor_.begin(purpose, single_keys_, fills_screen());
    if (!is_prompting_)
        show_input();
}

tg_console_input tg_chat_console::read(std::uint32_t seconds)
{
    begin_input(tg_console_editor::purpose::chat);
    const tg_console_key key = read_key(seconds);
    if (key == tg_console_key::closed)
        return tg_console_input::ended;
    if (key != tg_console_key::line_done && key != tg_console_key::chosen)
        return tg_console_input::nothing;
    finish_input(key);
    return tg_console_input::line;
}

std::optional<std::string> tg_chat_console::ask(const tg_wording& question)
{
    return ask(question, tg_console_editor::purpose::answer);
}

std::optional<std::string> tg_chat_console::ask_chat_number(const tg_wording& question)
{
    return ask(question, tg_console_editor::purpose::chat_number);
}

std::optional<std::string> tg_chat_console::ask(const tg_wording& question, tg_console_editor::purpose purpose)
{
    constexpr std::uint32_t patience = 3600;
    // Set before begin_input, because prompt gives the question instead of the chat's name while
    // there is one.
    question_ = tg_console_ui_text(tg_str(question));
    end_prompt_line();
    begin_input(purpose);
    tg_lone_return lone_return;
    tg_console_key key{};
    do {
        key = read_key(patience);
        // An empty return is ignored unless lone_return takes it as meant. The loop then waits on,
        // as it does when the time runs out.
        if (key == tg_console_key::line_done && editor_.text().empty() && !lone_return.is_meant())
            key = tg_console_key::nothing;
    } while (key != tg_console_key::line_done && key != tg_console_key::chosen && key != tg_console_key::closed);
    if (key == tg_console_key::closed) {
        question_.clear();
        say({0, "chat: input-closed"});
        return std::nullopt;
    }
    finish_input(key);
    return std::string(tg_trimmed(line_.text));
}

// One key with all its bytes, and what it changes on the screen.
tg_console_key tg_chat_console::read_key(std::uint32_t seconds)
{
    if (tg_platform_break_pending())
        return tg_console_key::closed;
    tg_notify_sound.poll();
    tg_console_key key = tg_console_key::nothing;
    // Only the first byte is waited for. The rest of a key's sequence must already be there, or
    // give_up ends it.
    for (std::uint32_t patience = seconds;; patience = 0) {
        char byte = 0;
        const tg_stdin_result result = keys_.read(patience, byte);
        if (result == tg_stdin_result::end)
            return tg_console_key::closed;
        if (result == tg_stdin_result::nothing) {
            if (!editor_.waits_for_more())
                take_drop();
            editor_.give_up();
            return tg_console_key::nothing;
        }
        const bool is_line_end = byte == '\r' || byte == '\n';
        key = editor_.take(byte, is_line_end && single_keys_ && keys_.more_waits());
        if (!editor_.waits_for_more())
            break;
    }
    switch (key) {
        case tg_console_key::command_begun:
            // In plain lines printing ends the prompt's row, so the input has to be shown again
            // after it.
            print(overview_);
            show_input();
            break;
        case tg_console_key::edited:
            show_input();
            break;
        case tg_console_key::line_full:
            say({2286, "That is %u characters, the most one message holds."}, tg_console_editor::most_characters);
            show_input();
            break;
        case tg_console_key::scroll_back:
            screen_.scroll_back();
            break;
        case tg_console_key::scroll_on:
            screen_.scroll_on();
            break;
        case tg_console_key::resized:
            resize();
            break;
        default:
            break;
    }
    return key;
}

std::string tg_chat_console::take_unsent()
{
    char byte = 0;
    // Collects without waiting what was typed ahead. A line end that would finish the line is
    // given again as one with more behind it, so the text goes on.
    while (has_typed_ahead() && keys_.read(0, byte) == tg_stdin_result::read)
        if (editor_.take(byte, has_keys()) == tg_console_key::line_done)
            editor_.take(byte, true);  // another line follows, as in pasted text
    return editor_.take_unsent();
}

// A file dropped on the window gives its name.
void tg_chat_console::take_drop()
{
    std::array<char, 256> path{};
    // A path is taken only into a chat line, never into the answer to a question. The poll stands
    // last, so it isn't made when its result couldn't be used.
    if (purpose_ != tg_console_editor::purpose::chat || !fills_screen() || !tg_platform_console_drop_poll(path))
        return;
    say({2285, "Dropped: %.280s"}, tg_console_without_controls(path.data()));
    editor_.insert(path.data());
    show_input();
}

// The line goes where it can be read later, and its place is empty for the next one.
void tg_chat_console::finish_input(tg_console_key key)
{
    // Taken while the question still stands; after the clear it would be the chat's prompt.
    const std::string before = prompt();
    question_.clear();
    line_ = editor_.take_line();
    const bool is_answer = purpose_ != tg_console_editor::purpose::chat;
    // A line from a chosen key isn't shown in the chat, and its echo is erased below. Answers are
    // shown either way.
    const bool is_shown = key == tg_console_key::line_done || is_answer;
    if (is_shown && has_layout()) {
        tg_console_page page;
        page.put(before);
        page.put(line_.text);
        page.end_line();
        screen_.show(page);
    }
    if (fills_screen()) {
        show_input();
        return;
    }
    if (single_keys_) {
        echo(is_shown ? line_.text : "");
        write(out_, "\n");
    }
    // Set directly, not through end_prompt_line, which would write a second line break or clear
    // the row: the line has already been ended, here or by the terminal's own echo.
    is_prompting_ = false;
}
