/*
 * Keeps icons as text files, one tooltype a line. Reading builds an icon that owns its lines and
 * shows them to the program as a null-ended array of C strings; writing goes through that array
 * again. FindToolType and MatchToolValue search such texts without changing or copying them.
 */
#include "icon.hpp"

#include <strings.h>

#include <algorithm>
#include <cstdio>
#include <string>
#include <string_view>
#include <vector>

#include "newlib.hpp"

namespace {

// The pointers lead into the strings of `lines`, so neither vector may change after the
// constructor, and a copy would still point into the first object.
struct icon : DiskObject {
    explicit icon(std::vector<std::string> tooltypes) : DiskObject{}, lines(std::move(tooltypes))
    {
        for (const std::string& line : lines)
            pointers.push_back(line.c_str());
        pointers.push_back(nullptr);
        do_ToolTypes = pointers.data();
    }

    std::vector<std::string> lines;
    std::vector<const char*> pointers;
};

std::FILE* open_icon(const char* name, const char* mode)
{
    return newlib::fopen((std::string(name) + ".info").c_str(), mode);
}

bool same_word(std::string_view one, std::string_view other)
{
    // The sizes are compared first, so that "TOOL" doesn't match "TOOLPRI". Views have no ending
    // null, hence the explicit length.
    return one.size() == other.size() && strncasecmp(one.data(), other.data(), one.size()) == 0;
}

}  // namespace

DiskObject* GetDiskObject(const char* name)
{
    std::FILE* const file = open_icon(name, "r");
    if (file == nullptr)
        return nullptr;
    std::vector<std::string> tooltypes(1);
    for (int letter = std::getc(file); letter != EOF; letter = std::getc(file)) {
        if (letter == '\n')
            tooltypes.emplace_back();
        else if (letter != '\r')
            tooltypes.back() += static_cast<char>(letter);
    }
    std::fclose(file);
    return new icon(std::move(tooltypes));
}

DiskObject* GetDefDiskObject(std::uint8_t /*type*/)
{
    return new icon({});
}

bool PutDiskObject(const char* name, const DiskObject* icon)
{
    std::FILE* const file = open_icon(name, "w");
    if (file == nullptr)
        return false;
    for (const char* const* line = icon->do_ToolTypes; *line != nullptr; ++line)
        std::fprintf(file, "%s\n", *line);
    // Has to be asked before fclose, which ends the stream. fclose writes what is still buffered,
    // so its own result counts too.
    const bool failed = std::ferror(file) != 0;
    return std::fclose(file) == 0 && !failed;
}

void FreeDiskObject(DiskObject* object)
{
    // DiskObject has no virtual destructor, so the cast is needed to free the strings as well.
    // Only objects made by the two calls above may come here.
    delete static_cast<icon*>(object);
}

const char* FindToolType(const char* const* tooltypes, const char* name)
{
    for (; *tooltypes != nullptr; ++tooltypes) {
        const std::string_view line = *tooltypes;
        // In "TOOLPRI=5" this is 7, and the result points at "5". "DONOTWAIT" has no "=", so this
        // is its length, 9, and the result points at the ending null: an empty value.
        const std::size_t equals = std::min(line.find('='), line.size());
        if (same_word(line.substr(0, equals), name))
            return *tooltypes + std::min(equals + 1, line.size());
    }
    return nullptr;
}

bool MatchToolValue(const char* value, const char* word)
{
    std::string_view rest = value;
    while (true) {
        // For "one|two" this is 3, then npos for the last word, where substr takes all that is
        // left.
        const std::size_t bar = rest.find('|');
        if (same_word(rest.substr(0, bar), word))
            return true;
        if (bar == std::string_view::npos)
            return false;
        rest.remove_prefix(bar + 1);
    }
}
