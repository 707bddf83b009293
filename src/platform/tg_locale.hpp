// The texts in the user's language. Every text that a user sees is asked for by its number
// together with its English wording, which serves where no catalog has it.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_charset.hpp"
#include "tg_format.hpp"
#include "tg_text.hpp"

// Chooses the display charset and finds the catalog. Once, before any text is shown.
void tg_locale_open();
void tg_locale_close();

// A translation whose arguments differ from the English text's is not used. Where a text names the Amiga key, "Amiga+Q"
// or "A+Q", the user reads what it's called on his keyboard.
const char* tg_str(std::uint32_t id, const char* english);
// The same for tables of texts.
struct tg_wording {
    std::uint32_t id = 0;
    const char* english = "";
};
inline const char* tg_str(const tg_wording& text)
{
    return tg_str(text.id, text.english);
}

// The language of the catalog in use; empty without one.
const char* tg_locale_language();

// A language's name in plain small letters and digits: "Français" is "francais".
using tg_language_name = tg_plain_text<48>;
tg_language_name tg_locale_fold(std::string_view name);
// The n-th language that the user prefers to English, folded; empty when there are fewer.
tg_language_name tg_locale_wanted(int n);

// Display text in UTF-8. ASCII is `text` itself; all else is cut at 639 bytes, and lasts for three more calls.
const char* tg_locale_utf8(const char* text);

// The charset that the user chose in the settings, for the next start.
std::optional<tg_charset> tg_locale_charset_choice();
[[nodiscard]] bool tg_locale_charset_save(std::optional<tg_charset> choice);
