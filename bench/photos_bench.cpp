// A page with six photos of 1280 x 960 that are on the disk: they are sharp within a second, or within half a second
// when they were decoded before. Whoever turns the wheel meanwhile sees it within 30 milliseconds. The window is the
// real one; SDL shows it to nobody.
#include <cstdlib>
#include <filesystem>
#include <memory>

#include "bitmap.hpp"
#include "comparison.hpp"
#include "events.hpp"
#include "test_drawer.hpp"
#include "test_jpeg.hpp"
#include "tg_gui_demo.hpp"
#include "tg_gui_timer.hpp"
#include "tg_gui_window_loop.hpp"
#include "tg_gui_workbench_notices.hpp"
#include "tg_photo_files.hpp"
#include "window_libraries.hpp"

namespace {

constexpr int photos = 6;
constexpr std::uint64_t first_id = 0x100000001;

using milliseconds = double;

milliseconds since(host::moment start)
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

struct wheel_message final : IntuiMessage {
    // turn() allocates each message and lets go of it; the reply, which the receiver gives when it
    // is done, frees it. So a message has to come from new, and nobody may touch it after the
    // reply.
    void reply() override { delete this; }
};

// Turns the wheel all the time, and closes the window when all photos are sharp.
class user final : public host::event_source {
public:
    explicit user(tg_gui_chat_window& window) : window_(window) { host::add_source(*this); }
    // The constructor registers this very object, so it has to stay in place until the destructor
    // takes it out again.
    user(const user&) = delete;
    user& operator=(const user&) = delete;
    ~user() { host::remove_source(*this); }

    void serve() override
    {
        // A turn counts as seen once the column of pixels differs from what it was just before the
        // wheel moved. Only one turn is on its way at a time, so the change belongs to that turn.
        if (turned_ && look() != seen_) {
            slowest = std::max(slowest, since(*turned_));
            turned_.reset();
            ++turns;
        }
        // Strictly more than 70 ms, while next() asks to be woken after 71, so the wakening finds
        // the next turn due.
        if (!turned_ && since(last_turn_) > 70)
            turn();
        // Noted once, the first time that no photo is pending and no news is waiting.
        if (!sharp && !window_.photos.is_pending() && !window_.has_news)
            sharp = since(start_);
        // A turn still on its way is waited for, so that its time counts too. After 10 seconds the
        // page ends in any case, and open_page() returns no times if the photos weren't sharp by
        // then.
        if ((sharp && !turned_) || since(start_) > 10000)
            host::signal(SIGBREAKF_CTRL_C);
    }
    std::optional<host::moment> next() const override { return last_turn_ + std::chrono::milliseconds(71); }

    std::optional<milliseconds> sharp;
    milliseconds slowest = 0;
    int turns = 0;

private:
    void turn()
    {
        seen_ = look();
        auto* const message = new wheel_message;
        message->Class = IDCMP_EXTENDEDMOUSE;
        message->Code = IMSGCODE_INTUIWHEELDATA;
        message->IDCMPWindow = window_.window;
        message->MouseX = 500;
        message->MouseY = 300;
        // Up and down by turns, so the page stays near where it began. At its end a turn would
        // move nothing, and look() would have no change to see.
        message->wheel.WheelY = up_ ? -1 : 1;
        up_ = !up_;
        PutMsg(window_.window->UserPort, message);
        turned_ = last_turn_ = std::chrono::steady_clock::now();
    }
    // A sum over the bubbles' left edges, which move with the photos and don't change with them.
    std::uint64_t look() const
    {
        const BitMap& shown = *window_.window->RPort->BitMap;
        std::uint64_t sum = 0;
        // Multiplying by 31 at each row makes the order of the rows count, so the same edges
        // further up or down give another sum. Overflow just wraps, as the type is unsigned.
        for (int y = 0; y < shown.height(); ++y)
            sum = sum * 31 + shown.row(y)[static_cast<std::size_t>(window_.window->BorderLeft + 311)];
        return sum;
    }

    tg_gui_chat_window& window_;
    const host::moment start_ = std::chrono::steady_clock::now();
    // Declared after start_, from which it is initialised; the first turn therefore comes some 70
    // ms after the start.
    host::moment last_turn_ = start_;
    std::optional<host::moment> turned_;
    std::uint64_t seen_ = 0;
    bool up_ = true;
};

void fill(tg_gui_state& state)
{
    tg_gui_demo_state(state);
    state.messages.count = 0;
    const auto add = [&state](std::string_view text) -> tg_gui_message_row& {
        tg_gui_message_row& row = state.messages.row_list[static_cast<std::size_t>(state.messages.count++)];
        row.text = text;
        row.time_line = "14:05";
        return row;
    };
    for (int i = 0; i < 60; ++i)
        add("See you at the pier");
    for (std::uint64_t i = 0; i < photos; ++i) {
        tg_message_picture& picture = add("[Photo]").extras.picture.emplace();
        // The same ids under which write_photos() stores the files.
        picture.id = first_id + i;
        picture.width = 1280;
        picture.height = 960;
        picture.replaces_text = picture.ready = true;
    }
}

// Infinity stands for a page that failed: it is never better than another page and lies above
// every limit.
struct result {
    milliseconds sharp = std::numeric_limits<milliseconds>::infinity();
    milliseconds wheel = std::numeric_limits<milliseconds>::infinity();
    int turns = 0;
};

result open_page()
{
    const auto state = std::make_unique<tg_gui_state>();
    fill(*state);
    tg_gui_chat_driver driver(*state);
    const auto session = std::make_unique<tg_session>(driver, &driver);
    tg_gui_photo_disk_cache files(50);
    tg_gui_transfer_notes transfer;
    tg_gui_chat_window window(*state, *session, files, transfer);
    WindowTags tags;
    tags.WA_InnerWidth = 820;
    tags.WA_InnerHeight = 1700;
    tags.WA_Title = "Sorvane";
    tags.WA_IDCMP = IDCMP_EXTENDEDMOUSE | IDCMP_INTUITICKS;
    window.window = OpenWindowTagList(tags);
    if (window.window == nullptr)
        return {};
    ActivateWindow(window.window);
    window.backend.open(window.window);
    tg_gui_timer timer;
    tg_gui_workbench_notices notices;
    // Its clock starts here, so the first painting counts as waiting. The window has to be open
    // already, as look() and turn() use it.
    const user impatient(window);
    window.paint();
    tg_gui_window_run(window, timer, notices);
    window.backend.close();
    CloseWindow(window.window);
    if (!impatient.sharp || impatient.turns == 0)
        return {};
    return {*impatient.sharp, impatient.slowest, impatient.turns};
}

// The best of some pages counts: other work on the machine only ever makes it worse.
template <class function>
bool measure(const char* name, milliseconds limit, function prepare)
{
    constexpr milliseconds wheel_limit = 30;
    result best;
    for (int turn = 0; turn < 3; ++turn) {
        // write_photos() puts fresh JPEG files there before each page; for the decoded photos the
        // empty function leaves what earlier pages stored.
        prepare();
        // Only the time until the photos are sharp chooses the page; the wheel's time comes from
        // that same page, even if another had a quicker one.
        if (const result next = open_page(); next.sharp < best.sharp)
            best = next;
    }
    const bool is_fine = best.sharp <= limit && best.wheel <= wheel_limit;
    std::printf("%-20s sharp after %4.0f ms (up to %.0f), %2d turns of the wheel seen after %4.1f ms (up to %.0f) %s\n",
                name, best.sharp, limit, best.turns, best.wheel, wheel_limit, is_fine ? "ok" : "TOO SLOW");
    return is_fine;
}

void write_photos()
{
    constexpr test_jpeg_form form{1280, 960};
    const std::vector<std::uint8_t> jpeg = encode_jpeg(form, test_photo(form));
    std::filesystem::remove_all("photos");
    std::filesystem::create_directory("photos");
    for (std::uint64_t i = 0; i < photos; ++i)
        write_file(tg_gui_session_photo_cache_path(first_id + i, tg_photo_use::transcript).c_str(),
                   {reinterpret_cast<const char*>(jpeg.data()), jpeg.size()});
}

}  // namespace

int main()
{
    if (std::getenv("DISPLAY") == nullptr)
        setenv("SDL_VIDEODRIVER", "dummy", 0);
    host::add_window_libraries();
    const tg_gui_core_libraries libraries;
    if (!libraries) {
        std::puts("There is no display.");
        return EXIT_FAILURE;
    }
    const test_drawer drawer;
    // Has to come first: the second measurement relies on the photos that these pages have
    // decoded.
    const bool is_first_fine = measure("six photos", 1000, write_photos);
    const bool is_second_fine = measure("six decoded photos", 500, [] {});
    return is_first_fine && is_second_fine ? EXIT_SUCCESS : EXIT_FAILURE;
}
