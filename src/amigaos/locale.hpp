// What the program calls of locale, and diskfont's question for the
// charset of the system's fonts.
#pragma once

#include <array>
#include <cstdint>

struct Locale {
    // Languages under the system's names ("deutsch"), the favourite one first; null behind
    // the last.
    std::array<const char*, 10> loc_PrefLanguages;
    // As IANA numbers it.
    std::uint32_t loc_CodeSet;
};

// Null asks for the user's own locale.
Locale* OpenLocale(const char* name);
void CloseLocale(Locale* locale);

struct Catalog {
    const char* cat_Language;
    std::uint32_t cat_CodeSet;
};

// Null when the locale has no such catalog. On this host it never has one.
Catalog* OpenCatalog(const Locale* locale, const char* name, const char* built_in_language);
void CloseCatalog(Catalog* catalog);
const char* GetCatalogStr(const Catalog* catalog, std::int32_t id, const char* built_in);

inline constexpr std::uint32_t DFCTRL_CHARSET = 0x80000008;
std::uint32_t GetDiskFontCtrl(std::uint32_t tag);
