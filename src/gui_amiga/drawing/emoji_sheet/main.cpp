// Makes the emoji sheet: small pictures with a common palette, from the emoji font of the
// machine that builds the program. `emoji_sheet FILE` writes them as a source file.
#include <fontconfig/fontconfig.h>
#include <ft2build.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <fstream>
#include <iostream>
#include <span>
#include <string>
#include <utility>
#include <vector>
#include FT_FREETYPE_H

#include "tg_emoji.hpp"

namespace {

// The palette is made from the pictures of this size alone.
constexpr int small_side = 16;
// For larger letters: their tables and the sides of their pictures.
constexpr std::array large_sheets{std::pair{"tg_emoji_sheet_middle", 24}, std::pair{"tg_emoji_sheet_large", 32}};
// Index 0 means transparent, so the colours have 1 to 255 and an index fits into a byte. The
// palette's write() has the number in its text too.
constexpr std::size_t palette_size = 255;

using colour = std::array<int, 3>;  // red, green, blue

// A pixel of a glyph; one that is mostly see-through counts as transparent.
struct pixel {
    colour rgb{};
    bool is_transparent = true;
    std::size_t index = 0;  // in the palette
};

std::string emoji_font()
{
    FcPattern* const wanted = FcNameParse(reinterpret_cast<const FcChar8*>("Noto Color Emoji"));
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result = FcResultMatch;
    FcPattern* const found = FcFontMatch(nullptr, wanted, &result);
    FcChar8* file = nullptr;
    std::string path;
    // Fontconfig gives the closest font when it lacks the wanted one, so a path is no proof;
    // draw_all() turns down a font without the characters or their colours. The name belongs to
    // the pattern and is copied before that is destroyed.
    if (found != nullptr && FcPatternGetString(found, FC_FILE, 0, &file) == FcResultMatch)
        path = reinterpret_cast<const char*>(file);
    FcPatternDestroy(found);
    FcPatternDestroy(wanted);
    FcFini();
    return path;
}

// The mean of the part of a large picture that one small pixel covers. Its components are
// weighted with their alpha already.
pixel mean_of(const FT_Bitmap& bitmap, int side, int column, int row)
{
    // The glyph is centred in a square of its longer side: 136 by 128 pixels give `left` 0 and
    // `top` 4.
    const int longest = static_cast<int>(std::max(bitmap.width, bitmap.rows));
    const int left = (longest - static_cast<int>(bitmap.width)) / 2;
    const int top = (longest - static_cast<int>(bitmap.rows)) / 2;
    std::array<int, 4> sum{};
    int count = 0;
    // Each range ends where the next begins, so no source pixel is missed or taken twice. With 136
    // pixels for 16, row 0 covers 0 to 7 and row 1 covers 8 to 16.
    for (int y = row * longest / side; y < (row + 1) * longest / side; ++y)
        for (int x = column * longest / side; x < (column + 1) * longest / side; ++x, ++count) {
            // Pixels beside the glyph are still counted by the loop, and so weigh as transparent.
            if (x < left || y < top || x - left >= static_cast<int>(bitmap.width) ||
                y - top >= static_cast<int>(bitmap.rows))
                continue;
            const std::uint8_t* const bgra = bitmap.buffer + (y - top) * bitmap.pitch + (x - left) * 4;
            for (std::size_t i = 0; i < sum.size(); ++i)
                sum[i] += bgra[i];
        }
    const int alpha = sum[3];
    // Less than two fifths of full alpha is transparent: for 64 source pixels, a sum below 6528.
    // Without this, an entirely transparent part would divide by zero below.
    if (alpha < count * 255 * 2 / 5)
        return {};
    // Dividing by the alpha takes the weighting out again, and the order turns from blue first to
    // red first.
    return {{sum[2] * 255 / alpha, sum[1] * 255 / alpha, sum[0] * 255 / alpha}, false};
}

// Nothing when the font lacks one.
std::vector<pixel> draw_all(const std::string& font, int side)
{
    std::vector<pixel> pixels;
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    if (FT_Init_FreeType(&library) != 0)
        return {};
    // Takes the first of the font's bitmap sizes; mean_of() does the scaling.
    const bool is_open = FT_New_Face(library, font.c_str(), 0, &face) == 0 && FT_Select_Size(face, 0) == 0;
    for (const char32_t character : tg_emoji_sheet_codepoints) {
        if (!is_open || FT_Get_Char_Index(face, character) == 0 || FT_Load_Char(face, character, FT_LOAD_COLOR) != 0 ||
            face->glyph->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) {
            // One failure empties the whole sheet. Pictures are found by their position, so
            // leaving one out would shift those behind it.
            pixels.clear();
            break;
        }
        for (int row = 0; row < side; ++row)
            for (int column = 0; column < side; ++column)
                pixels.push_back(mean_of(face->glyph->bitmap, side, column, row));
    }
    // Closes the face as well.
    FT_Done_FreeType(library);
    return pixels;
}

int distance(const colour& one, const colour& other)
{
    // The square of the distance, which is enough for comparing.
    int sum = 0;
    for (std::size_t i = 0; i < one.size(); ++i)
        sum += (one[i] - other[i]) * (one[i] - other[i]);
    return sum;
}

// A stretch of the one vector in choose_palette(). Boxes don't overlap, so sorting one leaves the
// others alone.
struct box {
    std::span<colour> colours;
    std::size_t widest = 0;  // component
    int width = 0;
};

box measured(std::span<colour> colours)
{
    box result{colours};
    for (std::size_t i = 0; i < 3; ++i) {
        const auto [least, most] = std::ranges::minmax(colours, {}, [i](const colour& each) { return each[i]; });
        if (most[i] - least[i] > result.width) {
            result.width = most[i] - least[i];
            result.widest = i;
        }
    }
    return result;
}

colour mean_of(std::span<const colour> colours)
{
    colour sum{};
    for (const colour& each : colours)
        for (std::size_t i = 0; i < sum.size(); ++i)
            sum[i] += each[i];
    // Divides by the number of colours, so there has to be at least one.
    for (int& component : sum)
        component /= static_cast<int>(colours.size());
    return sum;
}

// Cuts the box with the widest range of colours in two, until there are enough.
std::vector<colour> choose_palette(std::vector<colour> colours)
{
    std::vector<box> boxes{measured(colours)};
    while (boxes.size() < palette_size) {
        // The range is weighted with the number of colours: 10 wide with 300 colours goes before
        // 100 wide with 20.
        const auto largest = std::ranges::max_element(
            boxes, {}, [](const box& each) { return each.width * static_cast<double>(each.colours.size()); });
        // A copy, because the entry is overwritten with its first half. That has to happen before
        // push_back, which may invalidate `largest`.
        const box whole = *largest;
        std::ranges::sort(whole.colours, {}, [&](const colour& each) { return each[whole.widest]; });
        // Cuts by number and not in the middle of the range: five colours become two and three.
        const std::size_t half = whole.colours.size() / 2;
        *largest = measured(whole.colours.first(half));
        boxes.push_back(measured(whole.colours.subspan(half)));
    }
    std::vector<colour> palette;
    for (const box& each : boxes)
        palette.push_back(mean_of(each.colours));
    return palette;
}

void find_indices(std::vector<pixel>& pixels, const std::vector<colour>& palette)
{
    for (pixel& each : pixels) {
        const auto nearest =
            std::ranges::min_element(palette, {}, [&](const colour& other) { return distance(each.rgb, other); });
        each.index = each.is_transparent ? 0 : 1 + static_cast<std::size_t>(nearest - palette.begin());
    }
}

// Moves each colour to the middle of those that it stands for.
void improve(std::vector<colour>& palette, std::vector<pixel>& pixels)
{
    constexpr int rounds = 6;
    for (int round = 0; round < rounds; ++round) {
        // Starts from the indices that find_indices() has set. Entry 0 collects the transparent
        // pixels and is left unused, hence the i + 1 below; a colour that no pixel uses stays as
        // it is.
        std::vector<std::vector<colour>> members(palette.size() + 1);
        for (const pixel& each : pixels)
            members[each.index].push_back(each.rgb);
        for (std::size_t i = 0; i < palette.size(); ++i)
            if (!members[i + 1].empty())
                palette[i] = mean_of(members[i + 1]);
        // Needed after the last round too, so that the indices fit the final palette.
        find_indices(pixels, palette);
    }
}

void write(std::ostream& out, const std::vector<colour>& palette)
{
    out << "constexpr std::array<tg_rgb, 255> tg_emoji_sheet_palette{{\n";
    for (const colour& each : palette)
        out << '{' << each[0] << ',' << each[1] << ',' << each[2] << "},\n";
    out << "}};\n";
}

void write(std::ostream& out, const std::string& name, int side, const std::vector<pixel>& pixels)
{
    const auto length = static_cast<std::size_t>(side * side);
    // The 147 has to agree with the length of tg_emoji_sheet_codepoints.
    out << "constexpr std::array<tg_emoji_glyph<" << side << ">, 147> " << name << "{{\n";
    // Pictures follow one another without a break: with a side of 16 they begin at 0, 256, 512 and
    // so on.
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        out << (i % length == 0 ? "{{" : "") << pixels[i].index << ',';
        if ((i + 1) % length == 0)
            out << "}},\n";
    }
    out << "}};\n";
}

}  // namespace

int main(int argument_count, char** arguments)
{
    if (argument_count != 2) {
        std::cerr << "usage: emoji_sheet FILE\n";
        return 2;
    }
    const std::string font = emoji_font();
    std::vector<pixel> pixels = draw_all(font, small_side);
    if (pixels.empty()) {
        std::cerr << "The font Noto Color Emoji is missing. On Debian: apt-get install fonts-noto-color-emoji\n";
        return 1;
    }
    std::vector<colour> colours;
    // A colour comes in as often as it occurs, so frequent ones weigh more in the palette.
    for (const pixel& each : pixels)
        if (!each.is_transparent)
            colours.push_back(each.rgb);
    std::vector<colour> palette = choose_palette(std::move(colours));
    find_indices(pixels, palette);
    improve(palette, pixels);
    std::ofstream out(arguments[1]);
    out << "#include \"tg_emoji_sheet.hpp\"\n\n";
    write(out, palette);
    write(out, "tg_emoji_sheet_pixels", small_side, pixels);
    for (const auto& [name, side] : large_sheets) {
        std::vector<pixel> large = draw_all(font, side);
        // Only matched, without improve(): the palette is shared and already written.
        find_indices(large, palette);
        write(out, name, side, large);
    }
    // A file that couldn't be opened or written leaves the stream failed, so this also catches
    // earlier errors.
    return out.flush() ? 0 : 1;
}
