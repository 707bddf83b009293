// A page of 100 messages, each three rows long, on its way through the console chat's layout: all at
// once, and one by one, as they come while somebody chats.
#include <cstdlib>
#include <string>

#include "comparison.hpp"
#include "tg_chat_lines.hpp"
#include "tg_console_screen.hpp"

namespace {

constexpr std::int64_t noon = 43200;
constexpr int messages = 100;

void print_message(tg_message_lines& lines, tg_console_page& page)
{
    static const std::string text = std::string(90, 'a') + ' ' + std::string(90, 'b');
    lines.print(page, {.id = 1, .text = text, .date = noon, .sender_name = "Anna"});
}

template <class function>
bool is_fast(const char* name, function work)
{
    constexpr microseconds limit = 5000;
    microseconds best = std::numeric_limits<double>::max();
    for (int turn = 0; turn < 50; ++turn)
        best = std::min(best, time_of(work));
    std::printf("%-12s %6.0f us\n", name, best);
    return best < limit;
}

}  // namespace

int main()
{
    tg_console_ui_set_color_mode(tg_console_color::on);
    // As the program's own output is.
    std::FILE* const out = std::fopen("/dev/null", "w");
    std::setvbuf(out, nullptr, _IONBF, 0);
    tg_console_screen screen(out);
    screen.open({50, 100});
    tg_message_lines lines(noon);

    const bool page_is_fast = is_fast("all at once", [&] {
        tg_console_page page;
        for (int count = 0; count < messages; ++count)
            print_message(lines, page);
        screen.show(page);
    });
    const bool each_is_fast = is_fast("one by one", [&] {
        for (int count = 0; count < messages; ++count) {
            tg_console_page page;
            print_message(lines, page);
            screen.show(page);
        }
    });
    std::fclose(out);
    return page_is_fast && each_is_fast ? EXIT_SUCCESS : EXIT_FAILURE;
}
