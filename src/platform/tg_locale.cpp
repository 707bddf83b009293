/*
 * Finds the display charset and the catalog, and hands out texts in the user's language.
 * `tg_locale_open` fills `opened`, which the other functions read, and `tg_locale_close` empties
 * it again. The system's catalog is preferred; failing that, the program searches its own Catalogs
 * drawer by the user's languages. Without either, `tg_str` gives the English wording. Language
 * names are folded to plain letters, so that different spellings find the same drawer.
 */
#include "tg_locale.hpp"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <memory>
#include <span>
#include <string>

#include "amiga_key.hpp"
#include "locale.hpp"
#include "newlib.hpp"
#include "tg_catalog.hpp"
#include "tg_console_ui.hpp"
#include "tg_file.hpp"
#include "tg_guard.hpp"
#include "tg_scan.hpp"
#include "tg_terminal.hpp"

namespace {

constexpr const char* charset_file = "data/telegram-charset.txt";

// At most one of the two catalogs is there: the system's, or one that the program read itself.
struct {
    // Also tells whether `tg_locale_open` has done its work: a second call returns at once when
    // this is set.
    Locale* locale = nullptr;
    Catalog* system_catalog = nullptr;
    std::unique_ptr<tg_catalog> own_catalog;
    tg_plain_text<32> language;
} opened;

// Those before English, which needs no catalog.
std::span<const char* const> preferred_languages()
{
    if (opened.locale == nullptr)
        return {};
    const auto& names = opened.locale->loc_PrefLanguages;
    // The list ends at a null, an empty name or English, whichever comes first: "deutsch",
    // "english", "italiano" gives "deutsch" alone.
    const auto is_end = [](const char* name) {
        return name == nullptr || *name == '\0' || std::string_view(name) == "english";
    };
    return {names.begin(), std::find_if(names.begin(), names.end(), is_end)};
}

std::unique_ptr<tg_catalog> read_from_drawer(std::string_view language)
{
    tg_plain_text<96> path;
    tg_format(path, "PROGDIR:Catalogs/%s/sorvane.catalog", language);
    return tg_catalog::read(path.c_str());
}

std::unique_ptr<tg_catalog> read_own_catalog()
{
    // Keeps the path within its room: 17 characters before the name, 40 for it and 16 behind it
    // make 73 of 96. Folding never makes a name longer.
    constexpr std::size_t longest_name = 40;
    for (const std::string_view name : preferred_languages()) {
        if (name.size() > longest_name)
            return nullptr;
        std::unique_ptr<tg_catalog> catalog = read_from_drawer(name);
        // The name is tried as the system spells it, then folded, so "français" also finds a
        // drawer "francais". A name that folding leaves alone isn't read twice.
        const tg_language_name folded = tg_locale_fold(name);
        if (catalog == nullptr && !folded.empty() && folded != name)
            catalog = read_from_drawer(folded);
        if (catalog != nullptr)
            return catalog;
    }
    return nullptr;
}

// Gives the catalog's charset; nothing without a catalog, or when it can't be displayed.
std::optional<tg_charset> open_catalog()
{
    opened.system_catalog = OpenCatalog(opened.locale, "sorvane.catalog", "english");
    if (opened.system_catalog != nullptr) {
        opened.language = opened.system_catalog->cat_Language;
        return tg_charset_from_mib(static_cast<std::int32_t>(opened.system_catalog->cat_CodeSet));
    }
    opened.own_catalog = read_own_catalog();
    if (opened.own_catalog == nullptr)
        return std::nullopt;
    opened.language = opened.own_catalog->language();
    return tg_charset_from_mib(opened.own_catalog->code_set());
}

// The user's choice before the system's.
std::optional<tg_charset> named_charset()
{
    // `opened.locale` must be there already. The choice file comes first, then the locale's code
    // set, and last the charset of the disk fonts.
    if (const std::optional<tg_charset> choice = tg_locale_charset_choice())
        return choice;
    if (const auto charset = tg_charset_from_mib(static_cast<std::int32_t>(opened.locale->loc_CodeSet)))
        return charset;
    return tg_charset_from_mib(static_cast<std::int32_t>(GetDiskFontCtrl(DFCTRL_CHARSET)));
}

// --- the Amiga key ---

std::string with_key_name(std::string_view text)
{
    std::string named;
    while (!text.empty()) {
        // Only the beginning of a word counts, so "(A+Q)" is changed and "RA+Q" is not. It is
        // judged by the text built so far, whose last character is a plus right after a
        // replacement.
        const bool begins_word = named.empty() || named.back() == ' ' || named.back() == '(' || named.back() == '\n';
        if (begins_word && (tg_take_piece(text, "Amiga+") || tg_take_piece(text, "A+"))) {
            named += amiga_key_name;
            named += '+';
        } else {
            named += text.front();
            text.remove_prefix(1);
        }
    }
    return named;
}

// The few texts that name it are kept, as all others are.
const char* name_keys(const char* text)
{
    // Callers keep bare pointers to these texts. A map never moves its entries and nothing is
    // erased here, so they stay valid. The key is the wording and not its number, so another
    // catalog can't bring up a stale text.
    static std::map<std::string, std::string, std::less<>> known;
    const std::string_view whole = text;
    if (amiga_key_name == "Amiga" || (whole.find("A+") == whole.npos && whole.find("Amiga+") == whole.npos))
        return text;
    const auto found = known.find(whole);
    return (found != known.end() ? found : known.emplace(whole, with_key_name(whole)).first)->second.c_str();
}

}  // namespace

void tg_locale_open()
{
    if (opened.locale != nullptr)
        return;
    tg_terminal_set_charset(tg_console_ui_charset());
    opened.locale = OpenLocale(nullptr);
    if (opened.locale == nullptr)
        return;
    const std::optional<tg_charset> named = named_charset();
    // Selected before the catalog is known, because this is what remains when there is none.
    tg_charset_select(named.value_or(tg_charset::iso_8859_1));
    // A named charset wins over the catalog's. On a mismatch only the program's own catalog is
    // converted; the system's is used as it comes.
    const std::optional<tg_charset> translated = open_catalog();
    if (!translated)
        return;
    // Nobody named a charset, so the one that suits the texts is right.
    if (!named)
        tg_charset_select(*translated);
    else if (opened.own_catalog != nullptr && *translated != *named)
        opened.own_catalog->convert(*translated);
}

void tg_locale_close()
{
    // The catalog goes before the locale it was opened with. Texts that came from it end here too,
    // so nobody may still show one.
    if (opened.system_catalog != nullptr)
        CloseCatalog(opened.system_catalog);
    if (opened.locale != nullptr)
        CloseLocale(opened.locale);
    // Frees the program's own catalog and clears the locale, after which `tg_locale_open` can
    // begin anew.
    opened = {};
}

const char* tg_str(std::uint32_t id, const char* english)
{
    const char* text = nullptr;
    if (opened.system_catalog != nullptr)
        text = GetCatalogStr(opened.system_catalog, static_cast<std::int32_t>(id), english);
    else if (opened.own_catalog != nullptr)
        text = opened.own_catalog->text(id);
    // A translation with "%d" where the English has "%s" would make the formatting read the wrong
    // kind of argument, so the English is taken instead.
    return name_keys(text != nullptr && tg_format_same_arguments(text, english) ? text : english);
}

const char* tg_locale_language()
{
    return opened.language.c_str();
}

tg_language_name tg_locale_fold(std::string_view name)
{
    constexpr char latin1_lead = '\xC3';  // of À to ÿ in UTF-8
    tg_language_name folded;
    for (std::size_t i = 0; i < name.size(); ++i) {
        char letter = tg_ascii_lower(name[i]);
        // Names come in Latin-1 or UTF-8. The UTF-8 pair C3 A7 becomes C0 | A7 = E7, which is ç in
        // Latin-1, so both spellings end as "c". A C3 without a continuation byte is taken as
        // Latin-1.
        const bool is_utf8 = name[i] == latin1_lead && i + 1 < name.size() && tg_is_utf8_continuation(name[i + 1]);
        const auto byte = static_cast<std::uint8_t>(name[i]);
        if (is_utf8)
            letter = tg_ascii_lower(tg_charset_plain_latin1(0xC0U | static_cast<std::uint8_t>(name[++i])));
        else if (byte >= 0xC0)
            letter = tg_ascii_lower(tg_charset_plain_latin1(byte));
        // Everything else is dropped, such as spaces and hyphens.
        if ((letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9'))
            folded.append({&letter, 1});
    }
    return folded;
}

tg_language_name tg_locale_wanted(int n)
{
    // `n` counts down only for names that leave something after folding, so the numbers have no
    // gaps. A negative `n` finds nothing.
    for (const char* const name : preferred_languages())
        if (const tg_language_name folded = tg_locale_fold(name); !folded.empty() && n-- == 0)
            return folded;
    return {};
}

const char* tg_locale_utf8(const char* text)
{
    // Used in turn, so that several results can stand in one call. Pure ASCII takes none of them.
    static std::array<tg_utf8_text<640>, 4> results;
    static std::size_t next = 0;

    const std::string_view all = text != nullptr ? text : "";
    if (std::all_of(all.begin(), all.end(), [](char byte) { return static_cast<std::uint8_t>(byte) < 0x80; }))
        return all.data();
    tg_utf8_text<640>& result = results[next];
    next = (next + 1) % results.size();
    result.clear();
    for (const char byte : all) {
        std::array<char, 5> character;
        const std::size_t size = tg_charset_byte_to_utf8(static_cast<std::uint8_t>(byte), character);
        // Whole characters are appended, so the cut doesn't fall inside one.
        if (!result.append({character.data(), size}))
            break;
    }
    return result.c_str();
}

std::optional<tg_charset> tg_locale_charset_choice()
{
    std::FILE* const file = newlib::fopen(charset_file, "r");
    if (file == nullptr)
        return std::nullopt;
    const tg_at_scope_end close([&] { std::fclose(file); });
    std::array<char, 32> line;
    // The line end that `tg_locale_charset_save` writes is still there when the name is looked up.
    // An empty file counts as no choice.
    return std::fgets(line.data(), line.size(), file) != nullptr ? tg_charset_from_name(line.data()) : std::nullopt;
}

bool tg_locale_charset_save(std::optional<tg_charset> choice)
{
    tg_plain_text<32> line;
    // No choice is saved as a word of its own, "auto", rather than by removing the file.
    tg_format(line, "%s\n", choice ? tg_charset_name(*choice) : "auto");
    return tg_file_write_text(charset_file, line) == tg_file_status::ok;
}
