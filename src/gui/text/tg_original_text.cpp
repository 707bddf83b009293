/*
 * Splits a text into pieces that are kept or replaced whole, and finds by comparing from both ends
 * which of them an edit has left alone. The constructor fills the pieces once from UTF-8; after
 * that `change` moves the pieces, the UTF-8 and the display text on together. The lengths in
 * `letters_` turn a place in one text into a place in the other, so they have to add up to the
 * sizes of both.
 */
#include "tg_original_text.hpp"

#include "tg_display.hpp"
#include "tg_gui_text.hpp"

tg_original_text::tg_original_text(std::string_view utf8) : utf8_(utf8)
{
    while (!utf8.empty()) {
        const std::string_view from = utf8;
        (void)tg_display_take_accents(tg_mtproto_utf8_read_codepoint(utf8), utf8);
        add(from.substr(0, from.size() - utf8.size()));
    }
}

void tg_original_text::add(std::string_view character)
{
    std::string_view rest = character;
    const char32_t code_point = tg_mtproto_utf8_read_codepoint(rest);
    tg_display_text<16> shown;
    if (code_point != tg_soft_hyphen && !tg_mtproto_display_codepoint_is_invisible(code_point))
        tg_gui_driver_text_from_utf8(shown, character);
    const bool is_unknown = shown == "?" && code_point != '?';
    // Accents and skin tones go with their letter, and one question mark is enough for a word.
    if (!letters_.empty() && (shown.empty() || (is_unknown && letters_.back().is_unknown))) {
        // Two unknown letters of two bytes each become one piece with a length of 4 and a single
        // "?".
        letters_.back().length += character.size();
        return;
    }
    letters_.push_back({character.size(), shown.size(), is_unknown});
    shown_ += shown.view();
}

std::string tg_original_text::utf8_of(std::string_view typed) const
{
    tg_original_text changed(*this);
    changed.change(typed);
    return changed.utf8_;
}

// With "a", a two-byte letter shown as "?", and "c", typing "a?xc" keeps two pieces at the
// beginning (3 bytes) and one at the end, so "x" goes in at byte 3 and nothing is removed.
void tg_original_text::change(std::string_view typed)
{
    const std::string_view shown = shown_;
    std::size_t first = 0;  // of the letters that make way
    std::size_t place = 0;
    std::size_t length = 0;  // of the unchanged beginning
    for (; first < letters_.size(); ++first) {
        const letter& next = letters_[first];
        if (!typed.substr(place).starts_with(shown.substr(place, next.shown)))
            break;
        place += next.shown;
        length += next.length;
    }
    std::size_t last = letters_.size();
    std::size_t from = shown.size();
    std::size_t end = utf8_.size();
    std::string_view middle = typed.substr(place);
    for (; last > first; --last) {
        const letter& next = letters_[last - 1];
        const std::string_view sign = shown.substr(from - next.shown, next.shown);
        if (!middle.ends_with(sign))
            break;
        // Half an emoji looks like a letter.
        const std::size_t before = middle.size() - sign.size();
        // A piece that shows nothing matches anywhere, and has no byte at `before` to look at.
        if (before > 0 && !sign.empty() && tg_is_emoji_code(middle[before - 1], middle[before]))
            break;
        middle.remove_suffix(sign.size());
        from -= next.shown;
        end -= next.length;
    }
    replace(first, last, middle);
    utf8_.replace(length, end - length, tg_mtproto_latin1_to_utf8(middle));
    shown_ = typed;
}

void tg_original_text::replace(std::size_t first, std::size_t last, std::string_view typed)
{
    std::vector<letter> letters;
    while (!typed.empty()) {
        const std::string_view character = typed.substr(0, tg_gui_text_unit_len(typed, 0));
        letters.push_back({tg_mtproto_latin1_to_utf8(character).size(), character.size()});
        typed.remove_prefix(character.size());
    }
    const auto begin = letters_.begin();
    // Insertion goes on from what `erase` returns, since erasing may make `begin` invalid.
    const auto place =
        letters_.erase(begin + static_cast<std::ptrdiff_t>(first), begin + static_cast<std::ptrdiff_t>(last));
    letters_.insert(place, letters.begin(), letters.end());
}
