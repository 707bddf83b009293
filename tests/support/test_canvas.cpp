#include "test_canvas.hpp"

#include <zlib.h>

#include <array>
#include <utility>

#include "tg_text.hpp"

namespace {

constexpr std::array<std::uint32_t, 28> colours{0x12141a, 0x262b37, 0xe6eaf0, 0x939aa6, 0x2a6eb4, 0xf0f6ff, 0x2b5278,
                                                0x2d78c2, 0xffffff, 0x8fdcff, 0xaaaaaa, 0x000000, 0x0055aa, 0xffffff,
                                                0x000000, 0x6fb8ff, 0x2f8f74, 0xc05a3c, 0x6a5fc8, 0xbf527e, 0xb07a1f,
                                                0x2c7cb8, 0x77b6a4, 0xd69380, 0x9e97db, 0xd58eab, 0xcba86d, 0x75a9d0};

// Letters from the blank on: five columns each, the lowest bit at the top.
constexpr std::array<std::array<std::uint8_t, 5>, 95> letters{{
    {0x00, 0x00, 0x00, 0x00, 0x00}, {0x00, 0x00, 0x5F, 0x00, 0x00}, {0x00, 0x07, 0x00, 0x07, 0x00},
    {0x14, 0x7F, 0x14, 0x7F, 0x14}, {0x24, 0x2A, 0x7F, 0x2A, 0x12}, {0x23, 0x13, 0x08, 0x64, 0x62},
    {0x36, 0x49, 0x55, 0x22, 0x50}, {0x00, 0x05, 0x03, 0x00, 0x00}, {0x00, 0x1C, 0x22, 0x41, 0x00},
    {0x00, 0x41, 0x22, 0x1C, 0x00}, {0x08, 0x2A, 0x1C, 0x2A, 0x08}, {0x08, 0x08, 0x3E, 0x08, 0x08},
    {0x00, 0x50, 0x30, 0x00, 0x00}, {0x08, 0x08, 0x08, 0x08, 0x08}, {0x00, 0x60, 0x60, 0x00, 0x00},
    {0x20, 0x10, 0x08, 0x04, 0x02}, {0x3E, 0x51, 0x49, 0x45, 0x3E}, {0x00, 0x42, 0x7F, 0x40, 0x00},
    {0x42, 0x61, 0x51, 0x49, 0x46}, {0x21, 0x41, 0x45, 0x4B, 0x31}, {0x18, 0x14, 0x12, 0x7F, 0x10},
    {0x27, 0x45, 0x45, 0x45, 0x39}, {0x3C, 0x4A, 0x49, 0x49, 0x30}, {0x01, 0x71, 0x09, 0x05, 0x03},
    {0x36, 0x49, 0x49, 0x49, 0x36}, {0x06, 0x49, 0x49, 0x29, 0x1E}, {0x00, 0x36, 0x36, 0x00, 0x00},
    {0x00, 0x56, 0x36, 0x00, 0x00}, {0x00, 0x08, 0x14, 0x22, 0x41}, {0x14, 0x14, 0x14, 0x14, 0x14},
    {0x41, 0x22, 0x14, 0x08, 0x00}, {0x02, 0x01, 0x51, 0x09, 0x06}, {0x32, 0x49, 0x79, 0x41, 0x3E},
    {0x7E, 0x11, 0x11, 0x11, 0x7E}, {0x7F, 0x49, 0x49, 0x49, 0x36}, {0x3E, 0x41, 0x41, 0x41, 0x22},
    {0x7F, 0x41, 0x41, 0x22, 0x1C}, {0x7F, 0x49, 0x49, 0x49, 0x41}, {0x7F, 0x09, 0x09, 0x01, 0x01},
    {0x3E, 0x41, 0x41, 0x51, 0x32}, {0x7F, 0x08, 0x08, 0x08, 0x7F}, {0x00, 0x41, 0x7F, 0x41, 0x00},
    {0x20, 0x40, 0x41, 0x3F, 0x01}, {0x7F, 0x08, 0x14, 0x22, 0x41}, {0x7F, 0x40, 0x40, 0x40, 0x40},
    {0x7F, 0x02, 0x04, 0x02, 0x7F}, {0x7F, 0x04, 0x08, 0x10, 0x7F}, {0x3E, 0x41, 0x41, 0x41, 0x3E},
    {0x7F, 0x09, 0x09, 0x09, 0x06}, {0x3E, 0x41, 0x51, 0x21, 0x5E}, {0x7F, 0x09, 0x19, 0x29, 0x46},
    {0x46, 0x49, 0x49, 0x49, 0x31}, {0x01, 0x01, 0x7F, 0x01, 0x01}, {0x3F, 0x40, 0x40, 0x40, 0x3F},
    {0x1F, 0x20, 0x40, 0x20, 0x1F}, {0x7F, 0x20, 0x18, 0x20, 0x7F}, {0x63, 0x14, 0x08, 0x14, 0x63},
    {0x03, 0x04, 0x78, 0x04, 0x03}, {0x61, 0x51, 0x49, 0x45, 0x43}, {0x00, 0x00, 0x7F, 0x41, 0x41},
    {0x02, 0x04, 0x08, 0x10, 0x20}, {0x41, 0x41, 0x7F, 0x00, 0x00}, {0x04, 0x02, 0x01, 0x02, 0x04},
    {0x40, 0x40, 0x40, 0x40, 0x40}, {0x00, 0x01, 0x02, 0x04, 0x00}, {0x20, 0x54, 0x54, 0x54, 0x78},
    {0x7F, 0x48, 0x44, 0x44, 0x38}, {0x38, 0x44, 0x44, 0x44, 0x20}, {0x38, 0x44, 0x44, 0x48, 0x7F},
    {0x38, 0x54, 0x54, 0x54, 0x18}, {0x08, 0x7E, 0x09, 0x01, 0x02}, {0x08, 0x14, 0x54, 0x54, 0x3C},
    {0x7F, 0x08, 0x04, 0x04, 0x78}, {0x00, 0x44, 0x7D, 0x40, 0x00}, {0x20, 0x40, 0x44, 0x3D, 0x00},
    {0x00, 0x7F, 0x10, 0x28, 0x44}, {0x00, 0x41, 0x7F, 0x40, 0x00}, {0x7C, 0x04, 0x18, 0x04, 0x78},
    {0x7C, 0x08, 0x04, 0x04, 0x78}, {0x38, 0x44, 0x44, 0x44, 0x38}, {0x7C, 0x14, 0x14, 0x14, 0x08},
    {0x08, 0x14, 0x14, 0x18, 0x7C}, {0x7C, 0x08, 0x04, 0x04, 0x08}, {0x48, 0x54, 0x54, 0x54, 0x20},
    {0x04, 0x3F, 0x44, 0x40, 0x20}, {0x3C, 0x40, 0x40, 0x20, 0x7C}, {0x1C, 0x20, 0x40, 0x20, 0x1C},
    {0x3C, 0x40, 0x30, 0x40, 0x3C}, {0x44, 0x28, 0x10, 0x28, 0x44}, {0x0C, 0x50, 0x50, 0x50, 0x3C},
    {0x44, 0x64, 0x54, 0x4C, 0x44}, {0x00, 0x08, 0x36, 0x41, 0x00}, {0x00, 0x00, 0x7F, 0x00, 0x00},
    {0x00, 0x41, 0x36, 0x08, 0x00}, {0x08, 0x04, 0x08, 0x10, 0x08},
}};

std::string place_of(const tg_gui_rect& area)
{
    return std::to_string(area.x) + "," + std::to_string(area.y) + " " + std::to_string(area.width) + "x" +
           std::to_string(area.height);
}

std::uint32_t colour_of(std::int32_t pen)
{
    return pen >= 0 && pen < static_cast<std::int32_t>(colours.size()) ? colours[static_cast<std::size_t>(pen)]
                                                                       : 0xFF00FF;
}

void append_big(std::string& bytes, std::size_t number)
{
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes += static_cast<char>(number >> shift & 0xFF);
}

void append_chunk(std::string& png, const std::string& name, const std::string& content)
{
    const std::string body = name + content;
    append_big(png, content.size());
    png += body;
    append_big(png, crc32(0, reinterpret_cast<const Bytef*>(body.data()), static_cast<uInt>(body.size())));
}

}  // namespace

std::int32_t test_window::text_width(std::string_view text)
{
    // An emoji's two bytes are as wide as any other two.
    return 8 * static_cast<std::int32_t>(text.size());
}

std::int32_t recorder::text_width(std::string_view text)
{
    ++measured_;
    return test_window::text_width(text);
}

void recorder::fill_rect(std::int32_t pen, const tg_gui_rect& area)
{
    if (!area.is_empty())
        calls_.push_back("fill " + std::to_string(pen) + " " + place_of(area));
}

void recorder::avatar_fill(std::int32_t colour, const tg_gui_rect& area)
{
    calls_.push_back("avatar " + std::to_string(colour) + " " + place_of(area));
}

void recorder::fill_pill(std::int32_t pen, const tg_gui_rect& area)
{
    calls_.push_back("pill " + std::to_string(pen) + " " + place_of(area));
}

void recorder::draw_text(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text)
{
    calls_.push_back("text " + std::to_string(pen) + " " + std::to_string(x) + "," + std::to_string(baseline) + " " +
                     std::string(text));
}

void recorder::set_style(std::uint32_t style)
{
    if (style != 0)
        calls_.push_back("style " + std::to_string(style));
}

std::string recorder::take_texts()
{
    std::string texts;
    for (const std::string& call : take())
        if (call.starts_with("text "))
            texts += call.substr(call.find(' ', call.find(',')) + 1) + " ";
    return texts;
}

bitmap::bitmap(std::int32_t width, std::int32_t height)
    : test_window(width, height), rgb_(static_cast<std::size_t>(3 * width * height))
{
}

void bitmap::put(std::int32_t x, std::int32_t y, std::uint32_t colour)
{
    if (x < 0 || y < 0 || x >= width() || y >= height())
        return;
    std::uint8_t* const to = &rgb_[static_cast<std::size_t>(3 * (y * width() + x))];
    for (int i = 0; i < 3; ++i)
        to[i] = static_cast<std::uint8_t>(colour >> (16 - 8 * i));
}

void bitmap::fill_rect(std::int32_t pen, const tg_gui_rect& area)
{
    for (std::int32_t y = area.y; y < area.bottom(); ++y)
        for (std::int32_t x = area.x; x < area.right(); ++x)
            put(x, y, colour_of(pen));
}

void bitmap::avatar_fill(std::int32_t colour, const tg_gui_rect& area)
{
    fill_pill(tg_pen_first_avatar + colour, area);
}

void bitmap::draw_text(std::int32_t pen, std::int32_t x, std::int32_t baseline, std::string_view text)
{
    constexpr std::int32_t height = 14;
    for (std::size_t i = 0; i < text.size(); ++i, x += 8) {
        if (i + 1 < text.size() && tg_is_emoji_code(text[i], text[i + 1])) {
            glyph_image(static_cast<std::uint8_t>(text[i + 1]), x, baseline - 12, 14);
            ++i;
            x += 8;
            continue;
        }
        const auto letter = static_cast<std::uint8_t>(text[i]);
        const auto& columns = letters[letter >= 0x20 && letter < 0x7F ? letter - 0x20U : '?' - 0x20U];
        for (std::int32_t column = 0; column < 5; ++column)
            for (std::int32_t row = 0; row < height; ++row) {
                if ((columns[static_cast<std::size_t>(column)] >> (row / 2) & 1) == 0)
                    continue;
                const std::int32_t slant = (style_ & tg_style_italic) != 0 ? (height - row) / 5 : 0;
                put(x + 1 + column + slant, baseline - height + 1 + row, colour_of(pen));
                if ((style_ & tg_style_bold) != 0)
                    put(x + 2 + column + slant, baseline - height + 1 + row, colour_of(pen));
            }
        for (std::int32_t column = 0; column < 8; ++column) {
            if ((style_ & tg_style_link) != 0)
                put(x + column, baseline + 2, colour_of(pen));
            if ((style_ & tg_style_strike) != 0)
                put(x + column, baseline - 6, colour_of(pen));
        }
        if ((style_ & tg_style_spoiler) != 0)
            fill_rect(pen, {x, baseline - height + 1, 8, height});
    }
}

bool bitmap::glyph_image(std::uint32_t index, std::int32_t x, std::int32_t y, std::int32_t size)
{
    // A face; what it feels is in its colour.
    const std::int32_t pen = tg_pen_first_sender + static_cast<std::int32_t>(index % 6);
    fill_pill(pen, {x, y, size, size});
    for (const std::int32_t eye : {size / 3, 2 * size / 3})
        fill_rect(tg_pen_page, {x + eye - 1, y + size / 3, 2, 2});
    fill_rect(tg_pen_page, {x + size / 3, y + 2 * size / 3, size / 3, 1});
    return true;
}

bool bitmap::photo_image(std::uint64_t id, std::uint32_t, std::uint32_t, const tg_gui_rect& area,
                         const tg_gui_rect& clip)
{
    for (std::int32_t y = std::max(area.y, clip.y); y < std::min(area.bottom(), clip.bottom()); ++y)
        for (std::int32_t x = std::max(area.x, clip.x); x < std::min(area.right(), clip.right()); ++x) {
            const auto across = static_cast<std::uint32_t>((x - area.x) * 255 / area.width);
            const auto down = static_cast<std::uint32_t>((y - area.y) * 255 / area.height);
            put(x, y, static_cast<std::uint32_t>(id % 7 * 36) << 16 | across << 8 | down);
        }
    return true;
}

std::string bitmap::png() const
{
    auto* const self = const_cast<bitmap*>(this);
    const auto width = static_cast<std::size_t>(self->width());
    const auto height = static_cast<std::size_t>(self->height());
    std::string rows;
    for (std::size_t y = 0; y < height; ++y) {
        rows += '\0';
        rows.append(reinterpret_cast<const char*>(&rgb_[3 * width * y]), 3 * width);
    }
    uLongf size = compressBound(static_cast<uLong>(rows.size()));
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()),
             static_cast<uLong>(rows.size()));
    packed.resize(size);

    std::string header;
    append_big(header, width);
    append_big(header, height);
    header += std::string("\x08\x02\0\0\0", 5);
    std::string png = "\x89PNG\r\n\x1A\n";
    append_chunk(png, "IHDR", header);
    append_chunk(png, "IDAT", packed);
    append_chunk(png, "IEND", "");
    return png;
}
