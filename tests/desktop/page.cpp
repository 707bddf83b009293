#include "page.hpp"

#include <algorithm>

#include "display_charset.hpp"
#include "test_png.hpp"

namespace {

using host::area;
using host::written_text;

struct piece {
    std::size_t start;  // in the line's text
    area place;
};
struct line {
    std::string text;
    std::vector<piece> pieces;
};

int bottom(const area& place)
{
    return place.y + place.height;
}

std::vector<line> read(const host::surface& picture)
{
    std::vector<written_text> texts = picture.texts();
    std::ranges::stable_sort(texts, [](const written_text& one, const written_text& other) {
        return bottom(one.place) != bottom(other.place) ? bottom(one.place) < bottom(other.place)
                                                        : one.place.x < other.place.x;
    });
    std::vector<line> lines;
    const written_text* last = nullptr;
    for (const written_text& text : texts) {
        if (last == nullptr || bottom(last->place) != bottom(text.place))
            lines.emplace_back();
        else if (text.place.x > last->place.x + last->place.width + 1)
            lines.back().text += "  ";
        lines.back().pieces.push_back({lines.back().text.size(), text.place});
        lines.back().text += host::to_utf8(text.text);
        last = &text;
    }
    return lines;
}

}  // namespace

std::vector<std::string> lines_of(const host::surface& picture)
{
    std::vector<std::string> texts;
    for (line& one : read(picture))
        texts.push_back(std::move(one.text));
    return texts;
}

std::optional<area> find_text(const host::surface& picture, std::string_view text)
{
    const std::vector<written_text>& all = picture.texts();
    const auto whole = std::find_if(all.rbegin(), all.rend(),
                                    [text](const written_text& one) { return host::to_utf8(one.text) == text; });
    if (whole != all.rend())
        return whole->place;
    for (const line& one : read(picture)) {
        const std::size_t start = one.text.find(text);
        if (start == one.text.npos)
            continue;
        area found;
        for (std::size_t index = 0; index < one.pieces.size(); ++index) {
            const bool is_last = index + 1 == one.pieces.size();
            const std::size_t end = is_last ? one.text.size() : one.pieces[index + 1].start;
            if (end > start && one.pieces[index].start < start + text.size())
                found = found.around(one.pieces[index].place);
        }
        return found;
    }
    return {};
}

std::string png_of(const host::surface& picture)
{
    std::vector<std::uint8_t> rgb;
    for (int y = 0; y < picture.height(); ++y)
        for (const std::uint32_t pixel : picture.row(y))
            for (const int shift : {16, 8, 0})
                rgb.push_back(static_cast<std::uint8_t>(pixel >> shift));
    return png_of(static_cast<std::size_t>(picture.width()), static_cast<std::size_t>(picture.height()), rgb);
}
