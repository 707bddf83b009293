/*
 * Finds fonts through Fontconfig and draws their letters with FreeType as coverage pictures.
 * find_typeface starts both libraries, gets a list of fonts sorted by how well they match the
 * name, and keeps one outline_typeface for each name asked for. That object opens font files when
 * a letter needs them, and measures sizes by drawing sample letters with the same draw that its
 * callers use. Drawing changes the size and the glyph slot of a shared face, and nothing here
 * locks, so calls must not overlap.
 */
#include "typeface.hpp"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace host {
namespace {

// Makes a library's clean-up function the deleter of a unique_ptr. The function is part of the
// type, so the pointer needs no room for it.
template <auto function>
struct calls {
    template <typename kind>
    void operator()(kind* object) const
    {
        function(object);
    }
};

using pattern = std::unique_ptr<FcPattern, calls<FcPatternDestroy>>;
using font_set = std::unique_ptr<FcFontSet, calls<FcFontSetDestroy>>;
using face = std::unique_ptr<FT_FaceRec, calls<FT_Done_Face>>;

// The list of the host's fonts. It must outlive whatever was found there.
void open_font_list()
{
    struct font_list {
        font_list() { FcInit(); }
        font_list(const font_list&) = delete;
        font_list& operator=(const font_list&) = delete;
        ~font_list() { FcFini(); }
    };
    static const font_list list;
}

// The library must outlive its faces.
FT_Library library()
{
    static const std::unique_ptr<FT_LibraryRec_, calls<FT_Done_FreeType>> opened([] {
        FT_Library fresh = nullptr;
        FT_Init_FreeType(&fresh);
        return fresh;
    }());
    return opened.get();
}

pattern wanted_font(const std::string& family)
{
    pattern wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    return wanted;
}

font_set fonts_for(const std::string& family)
{
    const pattern wanted = wanted_font(family);
    // This isn't done in wanted_font because it would fill in a pixel size, and
    // desktop_letter_size could no longer tell that none was set.
    FcDefaultSubstitute(wanted.get());
    FcResult result = FcResultMatch;
    // The best match comes first. The FcTrue drops fonts that add no characters to those before
    // them.
    return font_set(FcFontSort(nullptr, wanted.get(), FcTrue, nullptr, &result));
}

std::string text_of(const FcPattern* font, const char* what)
{
    FcChar8* text = nullptr;
    return FcPatternGetString(font, what, 0, &text) == FcResultMatch ? reinterpret_cast<const char*>(text) : "";
}

bool has_character(const FcPattern* font, char32_t character)
{
    FcCharSet* characters = nullptr;
    // The pattern lists the characters, so no font file is opened for the question.
    return FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, character) != FcFalse;
}

face open_face(const FcPattern* font)
{
    int index = 0;
    FcPatternGetInteger(font, FC_INDEX, 0, &index);
    // The upper half chooses one of a variable font's own variants. Its plain one will do.
    FT_Face opened = nullptr;
    if (FT_New_Face(library(), text_of(font, FC_FILE).c_str(), index & 0xFFFF, &opened) != 0)
        return nullptr;
    return face(opened);
}

class outline_typeface final : public typeface {
public:
    // The set must hold at least one font, which find_typeface checks. family_ and faces_ read
    // fonts_, not the emptied parameter, so fonts_ has to stay the first member.
    explicit outline_typeface(font_set fonts)
        : fonts_(std::move(fonts)), family_(text_of(fonts_->fonts[0], FC_FAMILY)), faces_(count())
    {
    }

    const std::string& family() const override { return family_; }

    size size_of(int line_height) override
    {
        int em = line_height;
        // Tries each em downwards until the sample letters fit. At 1 it stops, fitting or not.
        while (em > 1 && rows_of(em).sum() > line_height)
            --em;
        const extent rows = rows_of(em);
        // Spare rows are shared out above and below. For a height of 16 with 11 rows above and 3
        // below, the baseline is 11 - 1 + 2 / 2 = 11, counted from 0.
        return {em, rows.above - 1 + std::max(0, line_height - rows.sum()) / 2};
    }

    int line_height_of(int em) override { return rows_of(em).sum(); }

    // A failure gives an empty picture, with the advance if that was known by then. Bold widens
    // the outline by a sixteenth of the em, but at least half a pixel: 1.5 pixels for em 24.
    glyph draw(char32_t character, int em, letter_look look) override
    {
        const FT_Face from = face_with(character);
        glyph drawn;
        // The size is set every time because one face serves all sizes. Embedded bitmaps are
        // refused, as they have no outline to embolden or slant.
        if (from == nullptr || FT_Set_Pixel_Sizes(from, 0, static_cast<FT_UInt>(em)) != 0 ||
            FT_Load_Char(from, character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_NORMAL | FT_LOAD_FORCE_AUTOHINT) != 0)
            return drawn;
        FT_GlyphSlot const slot = from->glyph;
        // The advance is in 64ths of a pixel and is rounded: 500 gives 532 >> 6 = 8.
        drawn.advance = static_cast<int>((slot->advance.x + 32) >> 6);
        // Neither changes the advance.
        if (look.is_bold)
            FT_Outline_EmboldenXY(&slot->outline, std::max(32, em * 64 / 16), 0);
        if (look.is_italic) {
            // In 16.16 numbers, 0x3800 is 0.21875: a point 32 pixels up moves 7 to the right, and
            // the baseline stays in place.
            const FT_Matrix leaning{0x10000, 0x3800, 0, 0x10000};
            FT_Outline_Transform(&slot->outline, &leaning);
        }
        if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0)
            return drawn;
        // The slot is used again for the face's next letter, so its picture is copied.
        take_picture(*slot, drawn);
        return drawn;
    }

private:
    std::size_t count() const { return static_cast<std::size_t>(fonts_->nfont); }

    static void take_picture(const FT_GlyphSlotRec& slot, glyph& drawn)
    {
        const FT_Bitmap& bitmap = slot.bitmap;
        drawn.left = slot.bitmap_left;
        // FreeType counts upwards from the baseline, a glyph downwards from the row above it: 10
        // becomes -9, and ten rows then end at row 0.
        drawn.top = 1 - slot.bitmap_top;
        drawn.width = static_cast<int>(bitmap.width);
        drawn.height = static_cast<int>(bitmap.rows);
        // Rows in the bitmap may be padded, so they are copied one by one. draw_letter counts on
        // coverage without gaps.
        for (int row = 0; row < drawn.height; ++row) {
            const std::uint8_t* const pixels = bitmap.buffer + std::ptrdiff_t{bitmap.pitch} * row;
            drawn.coverage.insert(drawn.coverage.end(), pixels, pixels + bitmap.width);
        }
    }

    FT_Face open(std::size_t number)
    {
        std::optional<face>& wanted = faces_[number];
        // An empty optional was never tried; a null face failed to open and isn't tried again.
        if (!wanted)
            wanted = open_face(fonts_->fonts[number]);
        return wanted->get();
    }

    // The first one's sign for a missing letter stands for those that no font has. Some have
    // pictures of their own for control characters.
    FT_Face face_with(char32_t character)
    {
        const bool is_control = character < 0x20 || (character >= 0x7F && character < 0xA0);
        for (std::size_t i = 0; i < count() && !is_control; ++i)
            if (has_character(fonts_->fonts[i], character))
                if (const FT_Face found = open(i); found != nullptr)
                    return found;
        // This may be null as well, which draw checks.
        return open(0);
    }

    // How far letters reach up and down from the edge that they stand on. Fonts have numbers of
    // their own for that, but many leave much room around the letters.
    struct extent {
        // The row that letters stand on counts as above, so a line has at least one row even if
        // nothing could be drawn.
        int above = 1;
        int below = 0;
        int sum() const { return above + below; }
    };
    extent rows_of(int em)
    {
        extent rows;
        // The accented capital reaches highest, the others hang below the edge.
        for (const char32_t letter : {U'\u00C9', U'g', U'j', U'p'}) {
            const glyph drawn = draw(letter, em, {});
            rows.above = std::max(rows.above, 1 - drawn.top);
            // A top of -6 and a height of 9 end at row 2, so two rows are below.
            rows.below = std::max(rows.below, drawn.top + drawn.height - 1);
        }
        return rows;
    }

    font_set fonts_;
    std::string family_;
    std::vector<std::optional<face>> faces_;  // opened when a letter needs them
};

}  // namespace

std::shared_ptr<typeface> find_typeface(const std::string& family)
{
    // Statics go in reverse order of their making. Both libraries must be there before the map, so
    // that its faces and font sets are released while the libraries still work.
    open_font_list();
    library();
    static std::map<std::string, std::shared_ptr<typeface>> known;
    std::shared_ptr<typeface>& found = known[family];
    // Only a success is kept: after a failure the entry is null, and the next call searches again.
    if (found == nullptr) {
        font_set fonts = fonts_for(family);
        if (fonts != nullptr && fonts->nfont > 0)
            found = std::make_shared<outline_typeface>(std::move(fonts));
    }
    return found;
}

int desktop_letter_size()
{
    double size = 0;
    // size stays 0 if the pattern has no pixel size.
    FcPatternGetDouble(wanted_font("sans-serif").get(), FC_PIXEL_SIZE, 0, &size);
    return static_cast<int>(std::lround(size));
}

}  // namespace host
