#include "tg_qr.hpp"

#include <algorithm>
#include <cstdlib>

#include "tg_qr_codewords.hpp"

namespace {

// Where the small squares stand that keep a reader on the grid: at every pair of these.
constexpr std::array<std::array<int, 3>, tg_qr_largest_version + 1> alignment_centres{{
    {},
    {},
    {6, 18},
    {6, 22},
    {6, 26},
    {6, 30},
    {6, 34},
    {6, 22, 38},
    {6, 24, 42},
    {6, 26, 46},
    {6, 28, 50},
}};

// A number with the remainder of its division behind it, by which a reader finds wrong bits.
constexpr unsigned with_remainder(unsigned value, unsigned remainder_bits, unsigned divisor)
{
    unsigned rest = value;
    for (unsigned i = 0; i < remainder_bits; ++i)
        rest = rest << 1 ^ (rest >> (remainder_bits - 1)) * divisor;
    return value << remainder_bits | rest;
}

// Level M is 0 in front of the mask.
constexpr unsigned format_bits(int mask)
{
    return with_remainder(static_cast<unsigned>(mask), 10, 0x537) ^ 0x5412;
}

// Draws a symbol and remembers which of its modules are the same whatever the symbol says.
class drawing {
public:
    drawing(tg_qr_symbol& symbol, int version) : symbol_(symbol), size_(4 * version + 17)
    {
        symbol_ = {version, size_, 0, {}};
        for (int i = 0; i < size_; ++i) {
            fix(6, i, i % 2 == 0);
            fix(i, 6, i % 2 == 0);
        }
        tg_qr_finder(3, 3);
        tg_qr_finder(size_ - 4, 3);
        tg_qr_finder(3, size_ - 4);
        draw_alignment();
        tg_qr_format(0);
        if (version >= 7)
            draw_version();
    }

    // From the right edge to the left in columns of two, up and down in turns.
    void place(const tg_qr_codewords& codewords)
    {
        const std::size_t bits = 8 * tg_qr_division_of(symbol_.version).total;
        std::size_t bit = 0;
        bool upwards = true;
        for (int right = size_ - 1; right > 0; right -= 2, upwards = !upwards) {
            if (right == 6)
                --right;
            for (int step = 0; step < size_; ++step) {
                const int y = upwards ? size_ - 1 - step : step;
                for (const int x : {right, right - 1}) {
                    if (fixed_.at(x, y) || bit == bits)
                        continue;
                    symbol_.modules.at(x, y) = (codewords[bit / 8] >> (7 - bit % 8) & 1) != 0;
                    ++bit;
                }
            }
        }
    }

    void tg_qr_format(int mask)
    {
        const unsigned bits = format_bits(mask);
        for (int i = 0; i < 15; ++i) {
            const bool dark = (bits >> i & 1) != 0;
            // Around the upper left finder, past the timing patterns, and again beside the two others.
            if (i < 8) {
                fix(8, i < 6 ? i : i + 1, dark);
                fix(size_ - 1 - i, 8, dark);
            } else {
                fix(i == 8 ? 7 : 14 - i, 8, dark);
                fix(8, size_ - 15 + i, dark);
            }
        }
        fix(8, size_ - 8, true);
        symbol_.mask = mask;
    }

    // The same mask once more takes it off again.
    void tg_qr_apply_mask(int mask)
    {
        for (int y = 0; y < size_; ++y)
            for (int x = 0; x < size_; ++x)
                if (!fixed_.at(x, y) && inverts(mask, y, x))
                    symbol_.modules.at(x, y) = !symbol_.modules.at(x, y);
    }

private:
    static bool inverts(int mask, int i, int j)
    {
        switch (mask) {
            case 0:
                return (i + j) % 2 == 0;
            case 1:
                return i % 2 == 0;
            case 2:
                return j % 3 == 0;
            case 3:
                return (i + j) % 3 == 0;
            case 4:
                return (i / 2 + j / 3) % 2 == 0;
            case 5:
                return i * j % 2 + i * j % 3 == 0;
            case 6:
                return (i * j % 2 + i * j % 3) % 2 == 0;
            default:
                return ((i + j) % 2 + i * j % 3) % 2 == 0;
        }
    }

    void fix(int x, int y, bool dark)
    {
        symbol_.modules.at(x, y) = dark;
        fixed_.at(x, y) = true;
    }

    // Squares around a centre, one in the other, as far as they lie inside the symbol.
    void draw_rings(int centre_x, int centre_y, int radius, bool (*is_dark)(int ring))
    {
        for (int y = std::max(centre_y - radius, 0); y <= std::min(centre_y + radius, size_ - 1); ++y)
            for (int x = std::max(centre_x - radius, 0); x <= std::min(centre_x + radius, size_ - 1); ++x)
                fix(x, y, is_dark(std::max(std::abs(x - centre_x), std::abs(y - centre_y))));
    }

    void tg_qr_finder(int x, int y)
    {
        draw_rings(x, y, 4, [](int ring) { return ring != 2 && ring != 4; });
    }

    void draw_alignment()
    {
        const std::array<int, 3>& centres = alignment_centres[static_cast<std::size_t>(symbol_.version)];
        for (const int x : centres) {
            for (const int y : centres) {
                const bool is_at_finder =
                    (x == 6 && y == 6) || (x == 6 && y == size_ - 7) || (x == size_ - 7 && y == 6);
                if (x != 0 && y != 0 && !is_at_finder)
                    draw_rings(x, y, 2, [](int ring) { return ring != 1; });
            }
        }
    }

    void draw_version()
    {
        const unsigned bits = with_remainder(static_cast<unsigned>(symbol_.version), 12, 0x1F25);
        for (int i = 0; i < 18; ++i) {
            const bool dark = (bits >> i & 1) != 0;
            fix(size_ - 11 + i % 3, i / 3, dark);
            fix(i / 3, size_ - 11 + i % 3, dark);
        }
    }

    tg_qr_symbol& symbol_;
    int size_;
    tg_qr_grid fixed_;
};

// Long runs, and what looks like a finder with the quiet zone beside it.
template <class line>
int penalty_of_line(int size, line dark)
{
    constexpr unsigned finder_a = 0b10111010000;
    constexpr unsigned finder_b = 0b00001011101;
    int penalty = 0;
    int run = 0;
    unsigned window = 0;
    for (int i = 0; i < size; ++i) {
        run = i > 0 && dark(i) == dark(i - 1) ? run + 1 : 1;
        // The fifth of a run costs 3, and each further one 1.
        if (run >= 5)
            penalty += run == 5 ? 3 : 1;
        window = (window << 1 | unsigned{dark(i)}) & 0x7FF;
        if (i >= 10 && (window == finder_a || window == finder_b))
            penalty += 40;
    }
    return penalty;
}

// The harder a symbol is for a reader, the more.
int penalty_of(const tg_qr_symbol& symbol)
{
    const tg_qr_grid& modules = symbol.modules;
    const int size = symbol.size;
    int penalty = 0;
    int dark = 0;
    for (int i = 0; i < size; ++i) {
        penalty += penalty_of_line(size, [&](int x) { return modules.at(x, i); });
        penalty += penalty_of_line(size, [&](int y) { return modules.at(i, y); });
        for (int x = 0; x < size; ++x)
            dark += modules.at(x, i);
    }
    for (int y = 1; y < size; ++y) {
        for (int x = 1; x < size; ++x) {
            const int corners =
                modules.at(x - 1, y - 1) + modules.at(x, y - 1) + modules.at(x - 1, y) + modules.at(x, y);
            if (corners == 0 || corners == 4)
                penalty += 3;
        }
    }
    // 10 for every whole 5 percent away from as many dark modules as light ones.
    const int all = size * size;
    return penalty + 10 * ((std::abs(20 * dark - 10 * all) + all - 1) / all - 1);
}

int best_mask(drawing& code, const tg_qr_symbol& symbol)
{
    int best = 0;
    int least = 0;
    for (int mask = 0; mask < 8; ++mask) {
        code.tg_qr_format(mask);
        code.tg_qr_apply_mask(mask);
        const int penalty = penalty_of(symbol);
        code.tg_qr_apply_mask(mask);
        if (mask == 0 || penalty < least) {
            best = mask;
            least = penalty;
        }
    }
    return best;
}

}  // namespace

tg_qr_status tg_qr_encode(tg_bytes_in data, tg_qr_symbol& symbol, int mask)
{
    if (mask < tg_qr_best_mask || mask > 7)
        return tg_qr_status::invalid_mask;
    const std::optional<int> version = tg_qr_version_for(data.size());
    if (!version)
        return tg_qr_status::too_long;
    drawing code(symbol, *version);
    code.place(tg_qr_codewords_of(data, *version));
    if (mask == tg_qr_best_mask)
        mask = best_mask(code, symbol);
    code.tg_qr_format(mask);
    code.tg_qr_apply_mask(mask);
    return tg_qr_status::ok;
}

bool tg_qr_dark(const tg_qr_symbol& symbol, int x, int y)
{
    return x >= 0 && x < symbol.size && y >= 0 && y < symbol.size && symbol.modules.at(x, y);
}

tg_qr_module tg_qr_module_size(tg_qr_room room, int modules, int aspect, int smallest_width, int largest_width)
{
    if (aspect < 5 || aspect > 40)
        aspect = 10;
    smallest_width = std::max(smallest_width, 1);
    const auto module_of = [&](int width) {
        return tg_qr_module{width, std::max((10 * width + aspect / 2) / aspect, 1)};
    };
    // Codes that look square come first, up to 15 percent off.
    for (const bool is_square_wanted : {true, false}) {
        for (int width = largest_width; width >= smallest_width; --width) {
            const tg_qr_module module = module_of(width);
            const int looks = 10 * aspect * module.height;
            const bool is_square = looks >= 85 * width && looks <= 115 * width;
            if ((is_square || !is_square_wanted) && modules * module.width <= room.width &&
                modules * module.height <= room.height)
                return module;
        }
    }
    return module_of(smallest_width);
}
