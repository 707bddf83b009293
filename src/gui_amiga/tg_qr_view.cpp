/*
 * Shows one QR symbol in a window of its own that takes no input. `tg_qr_view_show` keeps a single
 * `code_window` in a static pointer and reuses it as long as the symbol's size stays the same. The
 * constructor picks the module size from the screen's room and pixel shape, then opens the window
 * and gets two pens; `draw` paints the light ground first and the dark runs on it.
 */
#include "tg_qr_view.hpp"

#include <algorithm>
#include <memory>
#include <optional>

#include "graphics.hpp"
#include "tg_gui_draw_ops.hpp"
#include "tg_gui_library.hpp"
#include "tg_gui_own_pen.hpp"

namespace {

struct code_layout {
    int size = 0;   // modules a side
    int quiet = 4;  // modules around it
    tg_qr_module module{};

    // The quiet zone counts on both sides: a code of 29 is 37 modules wide with 4 around it, 33
    // with 2.
    int modules() const { return size + 2 * quiet; }
};

// The code may take a quarter of the screen. Where that makes its modules too small, the quiet
// zone gives way.
code_layout layout_of(int size, const Screen& screen)
{
    constexpr int smallest_width = 2;
    constexpr int easy_to_read = 3;
    const tg_qr_room room{screen.Width / 2, screen.Height / 2};
    const int aspect = tg_qr_screen_ratio(screen);
    const int largest_width = tg_gui_sized(6, screen.Font->ta_YSize);
    code_layout layout{size};
    layout.module = tg_qr_module_size(room, layout.modules(), aspect, smallest_width, largest_width);
    // Fewer modules share the same room in the second try, so each may come out larger.
    if (layout.module.width < easy_to_read) {
        layout.quiet = 2;
        layout.module = tg_qr_module_size(room, layout.modules(), aspect, smallest_width, largest_width);
    }
    return layout;
}

Window* open_window(const code_layout& layout, Screen* screen)
{
    WindowTags tags;
    tags.WA_PubScreen = screen;
    tags.WA_InnerWidth = layout.module.width * layout.modules();
    tags.WA_InnerHeight = layout.module.height * layout.modules();
    tags.WA_Left = std::max<std::int32_t>(screen->Width - tags.WA_InnerWidth - 40, 0);
    tags.WA_Top = screen->BarHeight + 8;
    tags.WA_Title = "Sorvane: scan with Telegram";
    tags.WA_DragBar = true;
    tags.WA_DepthGadget = true;
    tags.WA_NoCareRefresh = true;
    tags.WA_RMBTrap = true;
    return OpenWindowTagList(tags);
}

class code_window {
public:
    // Check `is_open`.
    explicit code_window(int size)
    {
        // Without both libraries or a public screen nothing is opened: `size` stays 0 and
        // `is_open` says false.
        Screen* const screen = intuition_ && graphics_ ? LockPubScreen(nullptr) : nullptr;
        if (screen == nullptr)
            return;
        layout_ = layout_of(size, *screen);
        window_ = open_window(layout_, screen);
        if (window_ != nullptr) {
            constexpr BestPenTags exact{.OBP_Precision = PRECISION_EXACT};
            dark_.emplace(screen->ViewPort.ColorMap, 0x000000U, exact, 1);
            light_.emplace(screen->ViewPort.ColorMap, 0xFFFFFFU, exact, 2);
        }
        // An open window keeps the screen from closing, so the lock is needed only until here.
        UnlockPubScreen(nullptr, screen);
    }
    code_window(const code_window&) = delete;
    code_window& operator=(const code_window&) = delete;
    ~code_window()
    {
        // The pens belong to the screen's color map, so they go back while the window still holds
        // the screen open.
        dark_.reset();
        light_.reset();
        if (window_ != nullptr)
            CloseWindow(window_);
    }

    bool is_open() const { return window_ != nullptr; }
    int size() const { return layout_.size; }

    void draw(const tg_qr_symbol& symbol) const
    {
        SetAPen(window_->RPort, light_->number());
        fill(-layout_.quiet, -layout_.quiet, layout_.modules(), layout_.modules());
        SetAPen(window_->RPort, dark_->number());
        for (int y = 0; y < symbol.size; ++y)
            for (int x = 0; x < symbol.size; ++x) {
                const int first = x;
                // Joins dark modules side by side into one rectangle. For dark, dark, light, dark,
                // it stops at 2, fills two from 0, and the loop goes on at 3, past the light one.
                while (tg_qr_dark(symbol, x, y))
                    ++x;
                if (x > first)
                    fill(first, y, x - first, 1);
            }
    }

private:
    // In modules, from the code's own corner.
    void fill(int x, int y, int width, int height) const
    {
        const auto [across, down] = layout_.module;
        const std::int32_t left = window_->BorderLeft + across * (layout_.quiet + x);
        const std::int32_t top = window_->BorderTop + down * (layout_.quiet + y);
        // `RectFill` includes its last pixel, hence the 1 taken off. Two modules of 3 pixels at x
        // 0, behind a quiet zone of 4, cover pixels 12 to 17 inside the border.
        RectFill(window_->RPort, left, top, left + across * width - 1, top + down * height - 1);
    }

    // Closed after everything else.
    tg_gui_library intuition_{"intuition.library", 50};
    tg_gui_library graphics_{"graphics.library", 50};
    code_layout layout_;
    Window* window_ = nullptr;
    std::optional<tg_gui_own_pen> dark_;
    std::optional<tg_gui_own_pen> light_;
};

std::unique_ptr<code_window> tg_qr_view_win;

}  // namespace

bool tg_qr_view_show(const tg_qr_symbol& symbol)
{
    // Another size needs another window, as the inner size is set when it opens.
    if (tg_qr_view_win == nullptr || tg_qr_view_win->size() != symbol.size) {
        tg_qr_view_close();
        tg_qr_view_win = std::make_unique<code_window>(symbol.size);
    }
    if (symbol.size == 0 || !tg_qr_view_win->is_open()) {
        tg_qr_view_close();
        return false;
    }
    tg_qr_view_win->draw(symbol);
    return true;
}

void tg_qr_view_close()
{
    tg_qr_view_win.reset();
}

int tg_qr_screen_ratio(const Screen& screen)
{
    constexpr int square = 10;
    const std::uint32_t mode = GetVPModeID(&screen.ViewPort);
    DisplayInfo info;
    // Modes of graphics cards always have square pixels.
    if (mode == INVALID_ID || (mode & MONITOR_ID_MASK) > DBLPAL_MONITOR_ID || !GetDisplayInfoData(mode, &info) ||
        info.resolution_x <= 0 || info.resolution_y <= 0)
        return square;
    // Half the divisor is added to round: 22 by 44 gives (440 + 11) / 22 = 20, a pixel twice as
    // high as wide.
    return std::clamp<std::int32_t>((10 * info.resolution_y + info.resolution_x / 2) / info.resolution_x, 5, 40);
}
