#include "locale.hpp"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace {

constexpr std::uint32_t utf8 = 106;

struct language {
    std::string_view code;
    const char* name;  // null where the system has no texts in it
    // Of the system's fonts for whoever writes it; Latin-1 will do for the others.
    std::uint32_t charset = utf8;
};

constexpr std::uint32_t latin2 = 5;
constexpr std::uint32_t latin5 = 12;
constexpr std::uint32_t greek = 10;
constexpr std::uint32_t cyrillic = 8;
constexpr std::uint32_t amiga_1251 = 2104;
constexpr std::uint32_t windows_1251 = 2251;

constexpr language languages[] = {
    {"be", nullptr, windows_1251},
    {"bg", nullptr, windows_1251},
    {"bs", "bosanski", latin2},
    {"ca", "català"},
    {"cs", "czech", latin2},
    {"da", "dansk"},
    {"de", "deutsch"},
    {"el", "greek", greek},
    {"en", "english"},
    {"es", "español"},
    {"fi", "suomi"},
    {"fr", "français"},
    {"hr", "hrvatski", latin2},
    {"hu", "magyar", latin2},
    {"it", "italiano"},
    {"mk", nullptr, cyrillic},
    {"nb", "norsk"},
    {"nl", "nederlands"},
    {"nn", "norsk"},
    {"no", "norsk"},
    {"pl", "polski", latin2},
    {"pt", "português"},
    {"ro", nullptr, latin2},
    {"ru", "russian", amiga_1251},
    {"sk", "slovak", latin2},
    {"sl", "slovenian", latin2},
    {"sr", "srpski", cyrillic},
    {"sv", "svenska"},
    {"tr", "türkçe", latin5},
    {"uk", nullptr, windows_1251},
};

std::string_view setting(const char* name)
{
    const char* const value = std::getenv(name);
    return value != nullptr ? value : "";
}

// What the host's settings say about texts or letters.
std::string_view locale_for(const char* subject)
{
    std::string_view locale;
    for (const char* const name : {"LC_ALL", subject, "LANG"})
        if (locale.empty())
            locale = setting(name);
    return locale;
}

// Host locales, the favourite one first, with colons between them.
std::string_view wanted_locales()
{
    const std::string_view locale = locale_for("LC_MESSAGES");
    // "C" asks for the built-in texts, and then LANGUAGE doesn't count.
    const std::string_view languages_in_order = setting("LANGUAGE");
    return languages_in_order.empty() || locale == "C" || locale == "POSIX" ? locale : languages_in_order;
}

// "de_AT.UTF-8" is German; one without a name for a language that the system doesn't know.
const language& language_of(std::string_view locale)
{
    constexpr static language unknown{"", nullptr};
    const std::string_view code = locale.substr(0, locale.find_first_of("_.@"));
    const auto* const found = std::ranges::find(languages, code, &language::code);
    return found != std::end(languages) ? *found : unknown;
}

// Serbian is written in two alphabets.
std::uint32_t charset_of(std::string_view locale)
{
    return locale.ends_with("@latin") ? latin2 : language_of(locale).charset;
}

}  // namespace

Locale* OpenLocale(const char*)
{
    static Locale locale;
    locale = {{}, charset_of(locale_for("LC_CTYPE"))};
    std::size_t count = 0;
    for (std::string_view rest = wanted_locales(); !rest.empty() && count < locale.loc_PrefLanguages.size();) {
        const std::size_t length = std::min(rest.find(':'), rest.size());
        const char* const name = language_of(rest.substr(0, length)).name;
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
