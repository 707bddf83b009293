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
    if (!tg_mtproto_display_codepoint_is_invisible(code_point))
        tg_gui_driver_text_from_utf8(shown, character);
    const bool is_unknown = shown == "?" && code_point != '?';
    // Accents and skin tones go with their letter, and one question mark is enough for a word.
    if (!letters_.empty() && (shown.empty() || (is_unknown && letters_.back().is_unknown))) {
        letters_.back().length += character.size();
        return;
    }
    letters_.push_back({character.size(), shown.size(), is_unknown});
    shown_ += shown.view();
}

tg_original_text::unchanged tg_original_text::unchanged_in(std::string_view typed) const
{
    const std::string_view shown = shown_;
    unchanged kept;
    part& begin = kept.beginning;
    while (begin.letters < letters_.size()) {
        const letter& next = letters_[begin.letters];
        if (!typed.substr(begin.shown).starts_with(shown.substr(begin.shown, next.shown)))
            break;
        begin.shown += next.shown;
        begin.length += next.length;
        ++begin.letters;
    }
    typed.remove_prefix(begin.shown);
    part& end = kept.end;
    while (begin.letters + end.letters < letters_.size()) {
        const letter& next = letters_[letters_.size() - 1 - end.letters];
        const std::string_view sign = shown.substr(shown.size() - end.shown - next.shown, next.shown);
        const std::string_view rest = typed.substr(0, typed.size() - end.shown);
        if (!rest.ends_with(sign))
            break;
        // Half an emoji looks like a letter.
        const std::size_t place = rest.size() - sign.size();
        if (place > 0 && !sign.empty() && tg_is_emoji_code(rest[place - 1], rest[place]))
            break;
        end.shown += next.shown;
        end.length += next.length;
        ++end.letters;
    }
    return kept;
}

std::string tg_original_text::utf8_of(std::string_view typed) const
{
    const auto [begin, end] = unchanged_in(typed);
    const std::string_view original = utf8_;
    return std::string(original.substr(0, begin.length))
        .append(tg_mtproto_latin1_to_utf8(typed.substr(begin.shown, typed.size() - begin.shown - end.shown)))
        .append(original.substr(original.size() - end.length));
}

void tg_original_text::change(std::string_view typed)
{
    if (typed == shown_)
        return;
    const auto [begin, end] = unchanged_in(typed);
    std::vector<letter> letters;
    std::string utf8;
    for (std::size_t place = begin.shown; place < typed.size() - end.shown;) {
        const std::size_t size = tg_gui_text_unit_len(typed, place);
        const std::string character = tg_mtproto_latin1_to_utf8(typed.substr(place, size));
        letters.push_back({character.size(), size});
        utf8 += character;
        place += size;
    }
    const auto from = letters_.begin() + static_cast<std::ptrdiff_t>(begin.letters);
    const auto to = letters_.end() - static_cast<std::ptrdiff_t>(end.letters);
    letters_.insert(letters_.erase(from, to), letters.begin(), letters.end());
    utf8_.replace(begin.length, utf8_.size() - begin.length - end.length, utf8);
    shown_ = typed;
}
