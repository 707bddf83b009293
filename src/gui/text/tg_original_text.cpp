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

std::string tg_original_text::utf8_of(std::string_view typed) const
{
    const std::string_view shown = shown_;
    std::string_view original = utf8_;
    auto first = letters_.begin();
    auto last = letters_.end();
    std::size_t place = 0;
    std::size_t length = 0;  // of the unchanged beginning
    while (first != last && typed.substr(place).starts_with(shown.substr(place, first->shown))) {
        place += first->shown;
        length += first->length;
        ++first;
    }
    const std::string_view beginning = original.substr(0, length);
    original.remove_prefix(length);
    typed.remove_prefix(place);

    std::size_t from = shown.size();
    std::size_t end = original.size();
    std::size_t typed_end = typed.size();
    while (first != last) {
        const letter& next = *(last - 1);
        const std::string_view sign = shown.substr(from - next.shown, next.shown);
        if (!typed.substr(0, typed_end).ends_with(sign))
            break;
        typed_end -= next.shown;
        // Half an emoji looks like a letter.
        if (typed_end > 0 && !sign.empty() && tg_is_emoji_code(typed[typed_end - 1], typed[typed_end])) {
            typed_end += next.shown;
            break;
        }
        from -= next.shown;
        end -= next.length;
        --last;
    }
    return std::string(beginning) + tg_mtproto_latin1_to_utf8(typed.substr(0, typed_end)) +
           std::string(original.substr(end));
}
