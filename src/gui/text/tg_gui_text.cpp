#include "tg_gui_text.hpp"

#include <optional>
#include <string>

#include "tg_charset.hpp"
#include "tg_display.hpp"

namespace {

class display_writer {
public:
    explicit display_writer(std::span<char> out) : out_(out) {}

    std::size_t size() const { return size_; }
    bool is_blank() const
    {
        const auto shows_nothing = [](char byte) { return byte == ' ' || byte == '\n' || tg_is_marker(byte); };
        return std::ranges::all_of(out_.first(size_), shows_nothing);
    }
    void clear()
    {
        size_ = 0;
        owes_blank_ = false;
    }
    bool has_room_for(std::size_t bytes) const { return bytes + (owes_blank_ ? 1 : 0) <= out_.size() - size_; }
    // As much as fits.
    void put(std::string_view text)
    {
        if (owes_blank_ && !tg_is_marker(text.front())) {
            owes_blank_ = false;
            if (text.front() != ' ' && text.front() != '\n')
                put(' ');
        }
        const std::size_t count = std::min(text.size(), out_.size() - size_);
        std::copy_n(text.data(), count, out_.data() + size_);
        size_ += count;
    }
    void put(char byte) { put(std::string_view(&byte, 1)); }
    // A letter that the charset lacks. One question mark is enough for a word.
    void put_unknown()
    {
        if (size_ == 0 || size_ != unknown_end_)
            put('?');
        unknown_end_ = size_;
    }
    // Of something that isn't shown. One of the blanks around it goes, too: the one behind where it begins the text.
    // Where there is only the one before it, that stays, or "bank.co" would become "bank.com".
    void leave_out()
    {
        if (size_ > 0 && out_[size_ - 1] == ' ') {
            --size_;
            owes_blank_ = size_ > 0;
        }
        lacks_beginning_ = size_ == 0;
    }
    bool lacks_beginning() const { return size_ == 0 && lacks_beginning_; }

private:
    std::span<char> out_;
    std::size_t size_ = 0;
    std::size_t unknown_end_ = 0;
    bool lacks_beginning_ = false;
    bool owes_blank_ = false;
};

// Nothing for what is no character; the text is behind it then.
std::optional<char32_t> take_character(std::string_view& text)
{
    const auto lead = static_cast<unsigned char>(text.front());
    text.remove_prefix(1);
    if (lead < 0x80)
        return lead;
    if (lead < 0xC0 || lead >= 0xF8)
        return std::nullopt;
    const std::size_t more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    char32_t code_point = lead & (0x3F >> more);
    for (std::size_t i = 0; i < more; ++i) {
        if (text.empty() || (static_cast<unsigned char>(text.front()) & 0xC0) != 0x80)
            return std::nullopt;
        code_point = code_point << 6 | (static_cast<unsigned char>(text.front()) & 0x3F);
        text.remove_prefix(1);
    }
    return code_point;
}

// False when an emoji had no room, which ends the text.
bool put_foreign(display_writer& out, char32_t code_point)
{
    if (const std::optional<std::uint32_t> index = tg_gui_emoji_index_of(code_point)) {
        const auto code = tg_gui_emoji_encode(*index);
        if (!code || !out.has_room_for(code->size()))
            return false;
        out.put({code->data(), code->size()});
        return true;
    }
    const tg_display_character shown = tg_mtproto_display_codepoint_to_latin1(code_point);
    if (!shown.empty())
        out.put(shown);
    else if (tg_mtproto_display_codepoint_is_invisible(code_point))
        return true;
    else if (tg_mtproto_display_is_symbol_block(code_point))
        out.leave_out();
    else
        out.put_unknown();
    return true;
}

// As much as there is room for. True when there were letters that the charset lacks, or soft hyphens.
bool put_utf8(display_writer& shown, std::string_view& utf8)
{
    bool has_foreign = false;
    while (!utf8.empty() && utf8.front() != '\0' && shown.has_room_for(1)) {
        const std::string_view from = utf8;
        const std::optional<char32_t> next = take_character(utf8);
        if (!next)
            continue;
        const char32_t code_point = tg_display_take_accents(*next, utf8);
        const char byte = static_cast<char>(code_point);
        has_foreign = has_foreign || code_point == tg_soft_hyphen;
        if (code_point == '\r' || code_point == tg_soft_hyphen || (code_point == ' ' && shown.lacks_beginning()))
            continue;
        if (code_point == '\n' || tg_is_marker(from.front()))
            shown.put(byte);
        else if (code_point < 0x20 || (code_point >= 0x7F && code_point < 0xA0))
            shown.put(' ');
        else if (code_point < 0x7F)
            shown.put(byte);
        else if (code_point <= 0xFF && tg_charset_from_unicode(code_point) == static_cast<std::uint8_t>(code_point))
            shown.put(byte);
        else {
            has_foreign = true;
            if (!put_foreign(shown, code_point)) {
                utf8 = from;
                break;
            }
        }
    }
    return has_foreign;
}

}  // namespace

std::size_t tg_gui_expand_emoji(std::string_view text, std::span<char> out)
{
    display_writer plain(out);
    for (std::size_t place = 0; place < text.size(); place += tg_gui_text_unit_len(text, place)) {
        if (tg_is_marker(text[place]))
            continue;
        const std::optional<std::uint32_t> emoji = tg_gui_emoji_pair_at(text, place);
        const std::string_view shown = emoji ? tg_gui_session_emoji_text(*emoji) : text.substr(place, 1);
        if (!plain.has_room_for(shown.size()))
            break;
        plain.put(shown);
    }
    return plain.size();
}

std::size_t tg_gui_text_of_utf8(std::string_view utf8, std::span<char> out)
{
    display_writer shown(out);
    const bool has_foreign = put_utf8(shown, utf8);
    // Nobody shall take it for empty.
    if (has_foreign && shown.is_blank() && !out.empty()) {
        shown.clear();
        shown.put('?');
    }
    return shown.size();
}

std::size_t tg_gui_place_in_utf8(std::string_view utf8, std::size_t place)
{
    std::string room(place + 1, ' ');
    display_writer shown(room);
    std::string_view rest = utf8;
    (void)put_utf8(shown, rest);
    std::size_t begin = utf8.size() - rest.size();
    // The character that has filled the room is the one, with the accents behind it. An emoji had no room, and comes
    // next.
    constexpr char begins_accent = '\xCC';
    if (shown.size() > place)
        do
            --begin;
        while (begin > 0 && (tg_is_utf8_continuation(utf8[begin]) || utf8[begin] == begins_accent));
    return begin;
}
