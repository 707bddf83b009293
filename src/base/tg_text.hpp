// Text kept in a record: a fixed room that always ends in a NUL. What doesn't fit is cut off, in
// UTF-8 and in display text between two characters.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <string_view>

// A byte of a character in UTF-8 that isn't its first.
constexpr bool tg_is_utf8_continuation(char byte)
{
    return (static_cast<unsigned char>(byte) & 0xC0) == 0x80;
}

// Where a text may be cut: each gives the largest length up to `room` that ends between
// two characters of `text`.
struct tg_cut_anywhere {
    static constexpr std::size_t length(std::string_view text, std::size_t room) { return std::min(text.size(), room); }
};

struct tg_cut_utf8 {
    static constexpr std::size_t length(std::string_view text, std::size_t room)
    {
        if (room >= text.size())
            return text.size();
        std::size_t cut = room;
        for (int step = 0; step < 3 && cut > 0 && tg_is_utf8_continuation(text[cut]); ++step)
            --cut;
        return cut;
    }
};

// A text without the character that it ends in the middle of.
constexpr std::string_view tg_whole_utf8(std::string_view text)
{
    std::size_t begin = text.size();
    while (begin > 0 && tg_is_utf8_continuation(text[begin - 1]))
        --begin;
    if (begin == 0)
        return {};
    const auto lead = static_cast<unsigned char>(text[--begin]);
    const std::size_t size = lead < 0x80 ? 1 : lead >= 0xF8 ? text.npos : lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    return text.size() - begin < size ? text.substr(0, begin) : text;
}

// Display text has one byte for a character, and two for an emoji of the sheet: 0x80 or
// 0x81 and a printable byte other than "@".
constexpr bool tg_is_emoji_code(char lead, char second)
{
    return (lead == '\x80' || lead == '\x81') && second >= 0x21 && second <= 0x7E && second != 0x40;
}

struct tg_cut_display {
    static constexpr std::size_t length(std::string_view text, std::size_t room)
    {
        if (room >= text.size())
            return text.size();
        return room > 0 && tg_is_emoji_code(text[room - 1], text[room]) ? room - 1 : room;
    }
};

// For a text that doesn't say which of the two it is: what looks like a character of either kind
// stays whole.
struct tg_cut_by_look {
    static constexpr std::size_t length(std::string_view text, std::size_t room)
    {
        if (room >= text.size())
            return text.size();
        for (std::size_t begin = room; begin > 0 && begin + 3 >= room;) {
            const std::size_t size = utf8_size(text.substr(--begin));
            if (size > 1)
                return begin + size > room ? begin : room;
        }
        return tg_cut_display::length(text, room);
    }

private:
    // Of the character at the start; 1 for whatever is none of several bytes.
    static constexpr std::size_t utf8_size(std::string_view text)
    {
        const auto lead = static_cast<unsigned char>(text.front());
        const std::size_t size = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC2 ? 2 : 1;
        const std::string_view rest = text.substr(1, size - 1);
        return rest.size() == size - 1 && std::all_of(rest.begin(), rest.end(), tg_is_utf8_continuation) ? size : 1;
    }
};

// What no line of a list or of a file can hold.
constexpr bool tg_is_tab_or_line_end(char letter)
{
    return letter == '\t' || letter == '\n' || letter == '\r';
}

template <std::size_t room, class cut>
class tg_bounded_text {
    static_assert(room > 1);

public:
    tg_bounded_text() = default;
    explicit tg_bounded_text(std::string_view text) { assign(text); }
    tg_bounded_text& operator=(std::string_view text)
    {
        assign(text);
        return *this;
    }

    // The longest text that fits.
    static constexpr std::size_t capacity() { return room - 1; }

    void clear() { set_length(0); }
    void assign(std::string_view text)
    {
        length_ = 0;
        append(text);
    }
    // False when something was cut off. The text may be a piece of this one.
    bool append(std::string_view text)
    {
        const std::size_t rest = capacity() - length_;
        const std::size_t count = cut::length(text, rest);
        if (count > 0)
            std::memmove(bytes_.data() + length_, text.data(), count);
        set_length(length_ + count);
        return count == text.size();
    }

    // Puts one byte into the place of each that isn't wanted.
    template <class predicate>
    void replace_if(predicate is_unwanted, char by)
    {
        std::replace_if(bytes_.data(), bytes_.data() + length_, is_unwanted, by);
    }

    bool empty() const { return length_ == 0; }
    std::size_t size() const { return length_; }
    const char* c_str() const { return bytes_.data(); }
    std::string_view view() const
    {
        // The compiler would warn of what can't happen.
        if (length_ >= room)
            __builtin_unreachable();
        return {bytes_.data(), length_};
    }
    operator std::string_view() const { return view(); }
    friend bool operator==(const tg_bounded_text& one, const tg_bounded_text& other)
    {
        return one.view() == other.view();
    }
    friend bool operator==(const tg_bounded_text& one, std::string_view other) { return one.view() == other; }

private:
    void set_length(std::size_t length)
    {
        length_ = length;
        bytes_[length] = '\0';
    }

    std::size_t length_ = 0;
    std::array<char, room> bytes_{};
};

// `room` counts the terminating NUL, as the limits of files and messages do.
template <std::size_t room>
using tg_utf8_text = tg_bounded_text<room, tg_cut_utf8>;
template <std::size_t room>
using tg_display_text = tg_bounded_text<room, tg_cut_display>;
template <std::size_t room>
using tg_plain_text = tg_bounded_text<room, tg_cut_anywhere>;
