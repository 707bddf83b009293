// Formatted text. The formats read as printf's, but each argument carries its own type, so
// that no format, not even one from a translator's catalog, can read a wrong argument.
//
// Conversions: d i u x X for whole numbers of any size, c, s and %%. Flags "-" and "0", a
// width up to 40, a precision for s; "l" and "h" are accepted and change nothing. An argument
// that doesn't fit its conversion, or is missing, prints as nothing.
//
// A precision never cuts a character in half, be it UTF-8 or display text: a bounded text says
// which of them it is, and any other text is judged by its bytes.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <cstdio>
#include <span>
#include <string_view>
#include <type_traits>

#include "tg_text.hpp"

class tg_format_argument {
public:
    template <std::integral number>
    requires(!std::same_as<number, bool>) tg_format_argument(number value)
        : number_(static_cast<std::uint64_t>(value)), bits_(8 * sizeof(number)), negative_(is_negative(value))
    {
    }
    // A pointer or a fraction would become one by itself.
    template <std::same_as<bool> truth>
    tg_format_argument(truth value) : tg_format_argument(static_cast<int>(value))
    {
    }
    tg_format_argument(std::string_view text) : text_(text), is_text_(true) {}
    tg_format_argument(const char* text) : text_(text != nullptr ? text : ""), is_text_(true) {}
    template <std::size_t room, class cut>
    tg_format_argument(const tg_bounded_text<room, cut>& text) : text_(text.view()), cut_(cut::length), is_text_(true)
    {
    }

    bool is_text() const { return is_text_; }
    std::string_view text(std::size_t room = std::string_view::npos) const
    {
        return text_.substr(0, cut_(text_, room));
    }
    bool negative() const { return negative_; }
    // The number's bits, as many as its type has.
    std::uint64_t bits() const { return bits_ < 64 ? number_ & ((std::uint64_t{1} << bits_) - 1) : number_; }
    // The number without its sign.
    std::uint64_t magnitude() const { return negative_ ? std::uint64_t{0} - number_ : number_; }

private:
    template <class number>
    static constexpr bool is_negative(number value)
    {
        if constexpr (std::is_signed_v<number>)
            return value < 0;
        return false;
    }

    std::string_view text_;
    std::size_t (*cut_)(std::string_view text, std::size_t room) = tg_cut_by_look::length;
    std::uint64_t number_ = 0;
    unsigned bits_ = 0;
    bool negative_ = false;
    bool is_text_ = false;
};

using tg_format_arguments = std::span<const tg_format_argument>;

// Takes one piece of the text after the other.
using tg_format_sink = void (*)(void* target, std::string_view piece);

void tg_format_pieces(tg_format_sink sink, void* target, std::string_view format, tg_format_arguments arguments);
const char* tg_format_into(std::span<char> buffer, std::string_view format, tg_format_arguments arguments);
void tg_print_list(std::FILE* stream, std::string_view format, tg_format_arguments arguments);

// Whether both formats take the same kinds of arguments (number, character, text) in the
// same order.
bool tg_format_same_arguments(std::string_view one, std::string_view other);

// Into a buffer, which always gets its NUL; what doesn't fit is dropped, in whole characters.
// Gives the buffer.
template <class... values>
const char* tg_locale_format(std::span<char> buffer, std::string_view format, const values&... arguments)
{
    const std::array<tg_format_argument, sizeof...(values)> list{tg_format_argument(arguments)...};
    return tg_format_into(buffer, format, list);
}

// Into a bounded text, in place of what it held.
template <std::size_t room, class cut, class... values>
void tg_format(tg_bounded_text<room, cut>& text, std::string_view format, const values&... arguments)
{
    struct target {
        tg_bounded_text<room, cut> text;
        bool full = false;
    } result;
    const auto sink = [](void* to, std::string_view piece) {
        auto& out = *static_cast<target*>(to);
        if (!out.full)
            out.full = !out.text.append(piece);
    };
    const std::array<tg_format_argument, sizeof...(values)> list{tg_format_argument(arguments)...};
    tg_format_pieces(sink, &result, format, list);
    text = result.text;
}

// Onto a stream.
template <class... values>
void tg_print(std::FILE* stream, std::string_view format, const values&... arguments)
{
    const std::array<tg_format_argument, sizeof...(values)> list{tg_format_argument(arguments)...};
    tg_print_list(stream, format, list);
}
