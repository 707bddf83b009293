// QR codes for the login link, which another Telegram app scans: bytes at error-correction
// level M, in versions 1 to 10 (ISO/IEC 18004).
#pragma once

#include <array>

#include "tg_bytes.hpp"

// Room for the largest symbol.
class tg_qr_grid {
public:
    bool& at(int x, int y) { return cells_[index_of(x, y)]; }
    bool at(int x, int y) const { return cells_[index_of(x, y)]; }

private:
    static constexpr std::size_t side = 57;
    static constexpr std::size_t index_of(int x, int y)
    {
        return static_cast<std::size_t>(y) * side + static_cast<std::size_t>(x);
    }

    std::array<bool, side * side> cells_{};
};

// Its modules are the code's little squares, without the quiet zone around it.
struct tg_qr_symbol {
    int version = 0;
    int size = 0;  // modules a side
    int mask = 0;
    tg_qr_grid modules;  // true is dark
};

enum class tg_qr_status { ok, too_long, invalid_mask };

// The mask that a reader finds easiest.
inline constexpr int tg_qr_best_mask = -1;

// Up to 213 bytes, in the smallest version that holds them. A failure leaves the symbol as it was.
[[nodiscard]] tg_qr_status tg_qr_encode(tg_bytes_in data, tg_qr_symbol& symbol, int mask = tg_qr_best_mask);

// False for what is outside of the symbol.
bool tg_qr_dark(const tg_qr_symbol& symbol, int x, int y);

struct tg_qr_room {
    int width;
    int height;
};

// A module in pixels. Where pixels aren't square, it takes more of them one way.
struct tg_qr_module {
    int width;
    int height;
    bool operator==(const tg_qr_module&) const = default;
};

// The largest module with which `modules` of them, the quiet zone included, fit the room both
// ways. When none does, it is the smallest one. The aspect is a pixel's height in tenths of
// its width.
tg_qr_module tg_qr_module_size(tg_qr_room room, int modules, int aspect, int smallest_width, int largest_width = 6);
