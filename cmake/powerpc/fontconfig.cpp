// Stands in for Fontconfig on PowerPC, with the functions that the program calls. Which fonts there
// are it asks the host's own, which runs beside the emulator.
#include <fontconfig/fontconfig.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct _FcCharSet {
    struct range {
        FcChar32 first;
        FcChar32 last;
    };
    std::vector<range> ranges;
};

// What is wanted, or a font that was found.
struct _FcPattern {
    std::string family;
    std::string file;
    int index = 0;
    FcCharSet characters;
};

namespace {

struct found_fonts : FcFontSet {
    std::vector<FcPattern*> all;
};

// "20-7e a0 ..."
std::vector<FcCharSet::range> ranges_of(const char* text)
{
    std::vector<FcCharSet::range> ranges;
    for (char* end = nullptr; *text != '\0'; text = *end == ' ' ? end + 1 : end) {
        const auto first = static_cast<FcChar32>(std::strtoul(text, &end, 16));
        const auto last = *end == '-' ? static_cast<FcChar32>(std::strtoul(end + 1, &end, 16)) : first;
        if (end == text)
            break;
        ranges.push_back({first, last});
    }
    return ranges;
}

std::string next_line(std::FILE* from)
{
    std::string line;
    for (int character = 0; (character = std::fgetc(from)) != EOF && character != '\n';)
        line.push_back(static_cast<char>(character));
    return line;
}

}  // namespace

FcBool FcInit()
{
    return FcTrue;
}

void FcFini() {}

FcPattern* FcPatternCreate()
{
    return new FcPattern;
}

void FcPatternDestroy(FcPattern* pattern)
{
    delete pattern;
}

// Only the family is ever asked for.
FcBool FcPatternAddString(FcPattern* pattern, const char* /*object*/, const FcChar8* text)
{
    pattern->family = reinterpret_cast<const char*>(text);
    return FcTrue;
}

// The two that the program asks for stand in the question below.
FcBool FcPatternAddBool(FcPattern* /*pattern*/, const char* /*object*/, FcBool /*value*/)
{
    return FcTrue;
}

// The host's Fontconfig does both.
FcBool FcConfigSubstitute(FcConfig* /*config*/, FcPattern* /*pattern*/, FcMatchKind /*kind*/)
{
    return FcTrue;
}

void FcDefaultSubstitute(FcPattern* /*pattern*/) {}

FcFontSet* FcFontSort(FcConfig* /*config*/, FcPattern* wanted, FcBool /*trim*/, FcCharSet** /*characters*/,
                      FcResult* /*result*/)
{
    std::string name;
    for (const char character : wanted->family)
        name.append({'\\', character});
    setenv("WANTED_FONT", (name + ":scalable=true:color=false").c_str(), 1);
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> answer(
        popen(FC_MATCH " --sort --format '%{family[0]}\\n%{file}\\n%{index}\\n%{charset}\\n' \"$WANTED_FONT\"", "r"),
        pclose);
    auto* const found = new found_fonts;
    for (std::string family; answer != nullptr && !(family = next_line(answer.get())).empty();) {
        found->all.push_back(new FcPattern{family,
                                           next_line(answer.get()),
                                           std::atoi(next_line(answer.get()).c_str()),
                                           {ranges_of(next_line(answer.get()).c_str())}});
    }
    found->nfont = static_cast<int>(found->all.size());
    found->fonts = found->all.data();
    return found;
}

void FcFontSetDestroy(FcFontSet* set)
{
    auto* const found = static_cast<found_fonts*>(set);
    for (const FcPattern* const font : found->all)
        delete font;
    delete found;
}

FcResult FcPatternGetString(const FcPattern* font, const char* object, int /*n*/, FcChar8** text)
{
    const std::string& found = std::string_view(object) == FC_FILE ? font->file : font->family;
    *text = reinterpret_cast<FcChar8*>(const_cast<char*>(found.c_str()));
    return FcResultMatch;
}

FcResult FcPatternGetInteger(const FcPattern* font, const char* /*object*/, int /*n*/, int* number)
{
    *number = font->index;
    return FcResultMatch;
}

// The size of letters: nobody here has set one.
FcResult FcPatternGetDouble(const FcPattern* /*pattern*/, const char* /*object*/, int /*n*/, double* /*number*/)
{
    return FcResultNoMatch;
}

FcResult FcPatternGetCharSet(const FcPattern* font, const char* /*object*/, int /*n*/, FcCharSet** characters)
{
    *characters = const_cast<FcCharSet*>(&font->characters);
    return FcResultMatch;
}

FcBool FcCharSetHasChar(const FcCharSet* characters, FcChar32 character)
{
    for (const auto [first, last] : characters->ranges)
        if (character >= first && character <= last)
            return FcTrue;
    return FcFalse;
}
