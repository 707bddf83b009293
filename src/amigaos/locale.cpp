#include "locale.hpp"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace {

constexpr std::uint32_t utf8 = 106;

struct language {
    std::string_view code;
    const char* name;
};

constexpr language languages[] = {
    {"bs", "bosanski"}, {"ca", "català"},    {"cs", "czech"},    {"da", "dansk"},     {"de", "deutsch"},
    {"el", "greek"},    {"en", "english"},   {"es", "español"},  {"fi", "suomi"},     {"fr", "français"},
    {"hr", "hrvatski"}, {"hu", "magyar"},    {"it", "italiano"}, {"nb", "norsk"},     {"nl", "nederlands"},
    {"nn", "norsk"},    {"no", "norsk"},     {"pl", "polski"},   {"pt", "português"}, {"ru", "russian"},
    {"sk", "slovak"},   {"sl", "slovenian"}, {"sr", "srpski"},   {"sv", "svenska"},   {"tr", "türkçe"},
};

std::string_view setting(const char* name)
{
    const char* const value = std::getenv(name);
    return value != nullptr ? value : "";
}

// Host locales, the favourite one first, with colons between them.
std::string_view wanted_locales()
{
    std::string_view locale;
    for (const char* const name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (locale.empty())
            locale = setting(name);
    // "C" asks for the built-in texts, and then LANGUAGE doesn't count.
    const std::string_view languages_in_order = setting("LANGUAGE");
    return languages_in_order.empty() || locale == "C" || locale == "POSIX" ? locale : languages_in_order;
}

// "de_AT.UTF-8" is "deutsch"; null for a language without a name.
const char* language_name(std::string_view locale)
{
    const std::string_view code = locale.substr(0, locale.find_first_of("_.@"));
    const auto found = std::find_if(std::begin(languages), std::end(languages),
                                    [&](const language& candidate) { return candidate.code == code; });
    return found != std::end(languages) ? found->name : nullptr;
}

}  // namespace

Locale* OpenLocale(const char*)
{
    static Locale locale;
    locale = {{}, utf8};
    std::size_t count = 0;
    for (std::string_view rest = wanted_locales(); !rest.empty() && count < locale.loc_PrefLanguages.size();) {
        const std::size_t length = std::min(rest.find(':'), rest.size());
        const char* const name = language_name(rest.substr(0, length));
        rest.remove_prefix(std::min(length + 1, rest.size()));
        const auto end = locale.loc_PrefLanguages.begin() + static_cast<std::ptrdiff_t>(count);
        if (name != nullptr && std::find(locale.loc_PrefLanguages.begin(), end, name) == end)
            locale.loc_PrefLanguages[count++] = name;
    }
    return &locale;
}

void CloseLocale(Locale*) {}

Catalog* OpenCatalog(const Locale*, const char*, const char*)
{
    return nullptr;
}

void CloseCatalog(Catalog*) {}

const char* GetCatalogStr(const Catalog*, std::int32_t, const char* built_in)
{
    return built_in;
}

std::uint32_t GetDiskFontCtrl(std::uint32_t)
{
    return utf8;
}
