#include "script_commands.hpp"

#include <algorithm>
#include <array>
#include <charconv>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <iomanip>
#include <sstream>
#include <stdexcept>

#include "libraries.hpp"
#include "page.hpp"
#include "script.hpp"

namespace {

using std::chrono::milliseconds;

constexpr milliseconds tick{100};

// What follows a line's first word. A word with blanks stands in quotes.
class words {
public:
    explicit words(const std::string& text) : text_(text) {}

    bool are_over() { return (text_ >> std::ws).eof(); }
    std::string next()
    {
        std::string word;
        if (!(text_ >> std::quoted(word)))
            throw std::runtime_error("something is missing");
        return word;
    }
    int number()
    {
        const std::string word = next();
        int value = 0;
        if (const auto done = std::from_chars(word.data(), word.data() + word.size(), value);
            done.ec != std::errc() || done.ptr != word.data() + word.size())
            throw std::runtime_error("not a number: " + word);
        return value;
    }
    std::vector<std::string> paths()
    {
        std::vector<std::string> all;
        while (!are_over())
            all.push_back(next());
        return all;
    }
    // As it stands there, with its blanks.
    std::string rest()
    {
        std::string all;
        std::getline(text_ >> std::ws, all);
        return all;
    }

private:
    std::istringstream text_;
};

void happen(script& user, decltype(host::happening::what) what)
{
    user.display().happen(&user.chosen(), std::move(what));
}

// --- keys ---

struct key_name {
    std::string_view name;
    host::key code;
};
constexpr std::array<key_name, 20> keys{{
    {"return", host::key::enter}, {"enter", host::key::enter},   {"backspace", host::key::backspace},
    {"tab", host::key::tab},      {"escape", host::key::escape}, {"delete", host::key::del},
    {"up", host::key::up},        {"down", host::key::down},     {"left", host::key::left},
    {"right", host::key::right},  {"f1", host::key::f1},         {"f2", host::key::f2},
    {"f3", host::key::f3},        {"f4", host::key::f4},         {"f5", host::key::f5},
    {"f6", host::key::f6},        {"f7", host::key::f7},         {"f8", host::key::f8},
    {"f9", host::key::f9},        {"f10", host::key::f10},
}};

host::held_key held_by(std::string_view word)
{
    return word == "shift"   ? host::held_key::shift
           : word == "alt"   ? host::held_key::alt
           : word == "ctrl"  ? host::held_key::ctrl
           : word == "amiga" ? host::held_key::super
                             : host::held_key::none;
}

void press_key(script& user, words& what, bool repeats)
{
    host::pressed_key pressed{.repeats = repeats};
    std::string name = what.next();
    for (; held_by(name) != host::held_key::none; name = what.next())
        pressed.held = pressed.held | held_by(name);
    if (const auto found = std::ranges::find(keys, name, &key_name::name); found != keys.end())
        pressed.code = found->code;
    else if (name.size() == 1)
        pressed.character = static_cast<unsigned char>(name[0]);
    else
        throw std::runtime_error("no key is called " + name);
    if (pressed.code == host::key::enter && !repeats)
        user.keep_apart();
    happen(user, pressed);
}

// --- the pointer ---

struct place {
    int x;
    int y;
};

// Two numbers, or the middle of a text that the window shows.
place place_in(script& user, words& what)
{
    std::string text = what.rest();
    if (text.starts_with('"'))
        text = words(text).next();
    if (text.find_first_not_of("0123456789 ") == text.npos) {
        words numbers(text);
        const int x = numbers.number();
        return {x, numbers.number()};
    }
    const std::optional<host::area> found = find_text(user.chosen().picture(), text);
    if (!found)
        throw std::runtime_error("the window doesn't say so");
    return {found->x + found->width / 2, found->y + found->height / 2};
}

host::mouse_button button_in(words& what)
{
    const std::string name = what.next();
    if (name != "left" && name != "middle" && name != "right")
        throw std::runtime_error("no button is called " + name);
    return name == "left"     ? host::mouse_button::left
           : name == "middle" ? host::mouse_button::middle
                              : host::mouse_button::right;
}

void use_button(script& user, words& what, bool is_down)
{
    const host::mouse_button button = button_in(what);
    const auto [x, y] = place_in(user, what);
    happen(user, host::used_button{button, is_down, x, y, host::held_key::none});
}

// Apart from the last click, or both are one double-click.
void click_with(const std::string& button, script& user, words& what)
{
    const auto [x, y] = place_in(user, what);
    const std::string place = ' ' + button + ' ' + std::to_string(x) + ' ' + std::to_string(y);
    user.insert({"wait 10", "press" + place, "release" + place});
}

void double_click(script& user, words& what)
{
    const auto [x, y] = place_in(user, what);
    const std::string place = std::to_string(x) + ' ' + std::to_string(y);
    user.insert({"click " + place, "press left " + place, "release left " + place});
}

// The menu button is held all the time. All items but the last are picked by the select button. Where the
// pointer was, the button may be for something else.
void pick_in_menu(script& user, words& what)
{
    std::deque<std::string> steps{"move 1 1", "press right 1 1", "move " + what.next()};
    std::string item = what.next();
    while (!what.are_over()) {
        steps.push_back("press left " + item);
        steps.push_back("release left " + item);
        item = what.next();
    }
    steps.push_back("move " + item);
    steps.push_back("release right " + item);
    user.insert(std::move(steps));
}

void turn_wheel(script& user, words& what)
{
    const std::string direction = what.next();
    const int notches = what.are_over() ? 1 : what.number();
    happen(user, host::turned_wheel{direction == "up" ? notches : -notches});
}

// --- windows ---

void drop(script& user, words& what)
{
    const host::area place = user.chosen().place();
    happen(user, host::dropped_files{what.paths(), place.width * 3 / 4, place.height / 2});
}

void drop_at(script& user, words& what)
{
    const int x = what.number();
    const int y = what.number();
    happen(user, host::dropped_files{what.paths(), x, y});
}

void resize(script& user, words& what)
{
    const int width = what.number();
    user.chosen().resize(width, what.number());
}

void write_picture(script& user, words& what)
{
    const std::string name = what.next();
    std::ofstream file(name, std::ios::binary);
    if (!(file << png_of(user.chosen().picture()) << std::flush))
        throw std::runtime_error("can't write " + name);
}

void print_texts(script& user, words&)
{
    for (const std::string& line : lines_of(user.chosen().picture()))
        std::printf("%s\n", line.c_str());
    std::fflush(stdout);
}

void print_status(script& user, words&)
{
    const std::vector<std::string> lines = lines_of(user.chosen().picture());
    std::printf("%s\n", lines.empty() ? "" : lines.back().c_str());
    std::fflush(stdout);
}

void expect_text(script& user, words& what)
{
    const std::string text = what.rest();
    const std::vector<std::string> lines = lines_of(user.chosen().picture());
    if (std::ranges::any_of(lines, [&text](const std::string& line) { return line.find(text) != line.npos; }))
        return;
    std::string all = "the window says\n";
    for (const std::string& line : lines)
        all += "    " + line + '\n';
    throw std::runtime_error(all);
}

// Few colours stand for more of them by a pattern, so that only several pixels tell.
void expect_colour(script& user, words& what)
{
    constexpr int side = 8;
    constexpr int tolerance = 40;
    const int x = what.number();
    const int y = what.number();
    const auto wanted = static_cast<std::uint32_t>(std::stoul(what.next(), nullptr, 16));
    const host::surface& picture = user.chosen().picture();
    std::uint32_t seen = 0;
    bool is_near = true;
    for (const int shift : {16, 8, 0}) {
        int sum = 0;
        for (int row = y; row < y + side; ++row)
            for (const std::uint32_t pixel : picture.row(row).subspan(static_cast<std::size_t>(x), side))
                sum += static_cast<int>(pixel >> shift & 0xFF);
        const int mean = sum / (side * side);
        seen |= static_cast<std::uint32_t>(mean) << shift;
        is_near = is_near && std::abs(mean - static_cast<int>(wanted >> shift & 0xFF)) <= tolerance;
    }
    if (!is_near) {
        std::ostringstream colour;
        colour << "it is " << std::hex << std::setw(6) << std::setfill('0') << seen;
        throw std::runtime_error(colour.str());
    }
}

void print_titles(script& user, words&)
{
    for (const scripted_frame* const frame : user.display().frames())
        std::printf("%s\n", frame->title().c_str());
    std::fflush(stdout);
}

// --- the rest of the world ---

void set_clock(script& user, words& what)
{
    const std::string text = what.rest();
    if (text == "fails" || text == "works") {
        user.set_clock_works(text == "works");
        return;
    }
    std::istringstream date(text);
    std::tm time{};
    if (!(date >> std::get_time(&time, "%Y-%m-%d %H:%M")))
        throw std::runtime_error("not \"fails\", \"works\" or a date such as 2026-12-08 14:30");
    time.tm_isdst = -1;
    user.set_date(std::chrono::system_clock::from_time_t(std::mktime(&time)));
}

void tell_workbench(script& user, words& what)
{
    const std::string state = what.next();
    if (state != "closes" && state != "waits" && state != "opens")
        throw std::runtime_error("the Workbench closes, waits or opens");
    if (state == "opens" && !user.display().frames().empty())
        throw std::runtime_error("it couldn't close, with a window on it");
    user.display().happen(nullptr, host::workbench_notice{state == "closes" ? 8U : state == "waits" ? 0U : 4U});
}

void tell_datacentre(script& user, words& what)
{
    for (const std::string& line : user.tell_datacentre(what.rest()))
        std::printf("%s\n", line.c_str());
    std::fflush(stdout);
}

void expect_answer(script& user, words& what)
{
    const std::string text = what.rest();
    std::string all;
    for (const std::string& line : user.heard())
        all += "    " + line + '\n';
    if (all.find(text) == all.npos)
        throw std::runtime_error("the data centre said\n" + all);
}

// The requester is in front of all.
void answer(script& user, words& what)
{
    if (what.are_over())
        user.insert({"window", "type x"});
    else
        user.insert({"window", "click " + what.rest()});
}

void answer_file(script& user, words& what)
{
    user.keep_apart();
    user.display().answer_file(what.paths());
}

// As in 0055AA.
std::uint32_t colour_in(words& what)
{
    constexpr int hexadecimal = 16;
    const std::string word = what.next();
    std::uint32_t colour = 0;
    if (const auto done = std::from_chars(word.data(), word.data() + word.size(), colour, hexadecimal);
        word.size() != 6 || done.ptr != word.data() + word.size())
        throw std::runtime_error("not a colour: " + word);
    return colour;
}

void set_screen(script& user, words& what)
{
    host::screen_kind kind;
    kind.width = what.number();
    kind.height = what.number();
    while (!what.are_over()) {
        const std::string word = what.next();
        if (word == "depth")
            kind.depth = what.number();
        else if (word == "ratio")
            kind.pixel_ratio = what.number();
        else if (word == "dpi")
            kind.dots_per_inch = what.number();
        else if (word == "native")
            kind.is_cybergraphics = false;
        else if (word == "palette")
            while (!what.are_over())
                kind.palette.push_back(colour_in(what));
        else
            throw std::runtime_error("no screen is " + word);
    }
    user.display().set_screen(kind);
}

struct command {
    std::string_view name;
    std::string_view arguments;
    std::string_view purpose;
    line_for reader;
    void (*run)(script&, words&);
};

void help(script&, words&);

constexpr std::array commands{
    command{"screen", "WIDTH HEIGHT [depth BITS] [native] [ratio TENTHS] [dpi DOTS] [palette COLOUR...]",
            "what the display is like", line_for::start, set_screen},
    command{"without", "LIBRARY", "the system lacks it", line_for::start,
            [](script&, words& what) { host::set_library(what.next(), 0); }},
    command{"unplaced", "", "a window opens only where the desktop wants it", line_for::start,
            [](script& user, words&) { user.display().refuse_positions(); }},

    command{"window", "[TITLE|pop-up]", "what follows happens in this one; without a title, in the one in front",
            line_for::window, [](script& user, words& what) { user.choose(what.rest()); }},
    command{"type", "TEXT", "characters, as they stand there", line_for::window,
            [](script& user, words& what) { happen(user, host::typed_text{what.rest()}); }},
    command{"key", "[shift] [alt] [ctrl] [amiga] KEY", "such as return, f1, or a character for a command",
            line_for::window, [](script& user, words& what) { press_key(user, what, false); }},
    command{"repeat", "[shift] [alt] [ctrl] [amiga] KEY", "the same, held so long that it comes once more",
            line_for::window, [](script& user, words& what) { press_key(user, what, true); }},
    command{"move", "PLACE", "the pointer, to X Y or to a text that the window shows", line_for::window,
            [](script& user, words& what) {
                const auto [x, y] = place_in(user, what);
                happen(user, host::moved_pointer{x, y});
            }},
    command{"press", "BUTTON PLACE", "left, middle or right", line_for::window,
            [](script& user, words& what) { use_button(user, what, true); }},
    command{"release", "BUTTON PLACE", "", line_for::window,
            [](script& user, words& what) { use_button(user, what, false); }},
    command{"click", "PLACE", "", line_for::window, [](script& user, words& what) { click_with("left", user, what); }},
    command{"right-click", "PLACE", "", line_for::window,
            [](script& user, words& what) { click_with("right", user, what); }},
    command{"double-click", "PLACE", "", line_for::window, double_click},
    command{"menu", "TITLE ITEM...", "picks one or more items in one go", line_for::window, pick_in_menu},
    command{"wheel", "up|down [NOTCHES]", "", line_for::window, turn_wheel},
    command{"drop", "FILE...", "all together, right of the middle", line_for::window, drop},
    command{"drop_at", "X Y FILE...", "somewhere else", line_for::window, drop_at},

    command{"resize", "WIDTH HEIGHT", "", line_for::window, resize},
    command{"place", "LEFT TOP", "", line_for::window,
            [](script& user, words& what) {
                const int left = what.number();
                user.chosen().move(left, what.number());
            }},
    command{"activate", "", "", line_for::window, [](script& user, words&) { user.chosen().take_keyboard(); }},
    command{"deactivate", "", "the keyboard is another program's", line_for::window,
            [](script& user, words&) { user.display().give_keyboard(nullptr); }},
    command{"close", "", "by its gadget", line_for::window,
            [](script& user, words&) {
                user.keep_apart();
                happen(user, host::closed_frame{});
            }},
    command{"iconify", "", "by its gadget", line_for::window,
            [](script& user, words&) { happen(user, host::iconified_frame{}); }},
    command{"restore", "", "brings back what was iconified, before the program makes it an icon", line_for::window,
            [](script& user, words&) { happen(user, host::uncovered_frame{}); }},
    command{"answer", "[BUTTON]", "to a requester; without a button, by any key", line_for::window, answer},
    command{"file", "[PATH...]",
            "the answer to the open or next question for files, or for a new one; without a path, none",
            line_for::anybody, answer_file},

    command{"wait", "[TICKS]", "until the program is idle, then so many tenths of a second", line_for::window,
            [](script& user, words& what) { user.let_pass((what.are_over() ? 0 : what.number()) * tick); }},
    command{"clock", "fails|works|DATE", "", line_for::start, set_clock},
    command{"workbench", "closes|waits|opens", "it waits for others to close their windows", line_for::anybody,
            tell_workbench},
    command{"tell", "LINE", "to the data centre, at its control port, and prints what it says", line_for::window,
            tell_datacentre},
    command{"hear", "TEXT", "ends everything unless the data centre has just said it", line_for::window, expect_answer},
    command{"break", "", "Ctrl-C", line_for::anybody, [](script&, words&) { std::raise(SIGINT); }},
    command{"crash", "", "the program is gone at once, and nobody tidies up", line_for::anybody,
            [](script&, words&) { std::_Exit(0); }},

    command{"see", "TEXT", "ends everything unless the window shows it", line_for::window, expect_text},
    command{"colour", "X Y RRGGBB", "ends everything unless it is about so coloured there", line_for::window,
            expect_colour},
    command{"texts", "", "prints all that the window shows, from the top", line_for::window, print_texts},
    command{"status", "", "prints the window's lowest line", line_for::window, print_status},
    command{"picture", "FILE.png", "what the window shows", line_for::window, write_picture},
    command{"titles", "", "prints those of all windows, the front one last", line_for::window, print_titles},
    command{"help", "", "prints these lines", line_for::anybody, help},
};

void help(script&, words&)
{
    for (const command& one : commands)
        std::printf("%-12s %-50s %s\n", one.name.data(), one.arguments.data(), one.purpose.data());
    std::fflush(stdout);
}

const command* command_in(const std::string& line)
{
    const auto found = std::ranges::find(commands, line.substr(0, line.find(' ')), &command::name);
    return found != commands.end() ? &*found : nullptr;
}

}  // namespace

line_for reader_of(const std::string& line)
{
    const command* const found = command_in(line);
    return found != nullptr ? found->reader : line_for::window;
}

void play_line(script& user, const std::string& line)
{
    const command* const found = command_in(line);
    if (found == nullptr)
        throw std::runtime_error("no such line; try \"help\"");
    words what(line.substr(found->name.size()));
    found->run(user, what);
    if (!what.are_over())
        throw std::runtime_error("nobody needs \"" + what.rest() + '"');
}
