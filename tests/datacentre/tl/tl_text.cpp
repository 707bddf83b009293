// The readable form of values.
#include <algorithm>
#include <array>
#include <charconv>

#include "tl_value.hpp"

namespace tl {
namespace {

constexpr std::string_view hex_digits = "0123456789abcdef";

// Decides between quotes and hexadecimal digits. A newline may stay because print_text writes it
// as \n; any other control character, a tab too, turns the whole text into digits.
bool is_readable(std::string_view text)
{
    return is_utf8(text) && std::none_of(text.begin(), text.end(), [](char c) {
               return (static_cast<unsigned char>(c) < ' ' && c != '\n') || c == '\x7f';
           });
}

void print_text(std::string& out, const std::string& text)
{
    if (!is_readable(text)) {
        // The x before the quote tells the reader to undo the digits: the bytes 01 and ff are
        // written as x"01ff" and come back through from_hex.
        out += "x\"" + to_hex(text) + '"';
        return;
    }
    out += '"';
    for (const char c : text) {
        if (c == '"' || c == '\\')
            out += '\\';
        if (c == '\n')
            out += "\\n";
        else
            out += c;
    }
    out += '"';
}

void print_fraction(std::string& out, double fraction)
{
    // The shortest form of a double has 24 characters at most, so 32 are enough and to_chars can't
    // run out of room.
    std::array<char, 32> digits{};
    out.append(digits.data(), std::to_chars(digits.begin(), digits.end(), fraction).ptr);
}

// Writes a tree depth first: print_value chooses by what the value holds, and objects and lists
// come back to it for their parts. All of it is appended to the one string behind `out`, which has
// to outlive the printer.
struct printer {
    std::string& out;
    const std::size_t longest_text;

    void print_fields(const object& what) const
    {
        out += what.name + '(';
        const char* before = "";
        for (const field& f : what.fields) {
            out += before + f.name + ": ";
            print_value(f.content);
            before = ", ";
        }
        out += ')';
    }

    void print_items(const list& items) const
    {
        out += '[';
        const char* before = "";
        for (const value& item : items) {
            out += before;
            print_value(item);
            before = ", ";
        }
        out += ']';
    }

    void print_value(const value& what) const
    {
        // The branches after the text still see `text`: with a longest text of 4, "hello" becomes
        // 5 bytes, without quotes, and a shorter one goes on to print_text. An absent value
        // reaches the last branch and is written as an empty list.
        if (const auto* truth = what.get<bool>())
            out += *truth ? "true" : "false";
        else if (const auto* number = what.get<std::int64_t>())
            out += std::to_string(*number);
        else if (const auto* fraction = what.get<double>())
            print_fraction(out, *fraction);
        else if (const auto* text = what.get<std::string>(); text != nullptr && text->size() > longest_text)
            out += std::to_string(text->size()) + " bytes";
        else if (text != nullptr)
            print_text(out, *text);
        else if (const auto* whole = what.get<object>())
            print_fields(*whole);
        else
            print_items(what.items());
    }
};

// Takes a value apart, from the beginning of the text.
class reader {
public:
    // Holds the caller's view by reference, so whatever is read is gone from it afterwards;
    // parse_next is built on that.
    explicit reader(std::string_view& text) : text_(text) {}

    value next()
    {
        // The first character decides. What is neither quoted, a list nor a number begins with a
        // word, and only what follows tells x"01ff" from an object; a name without brackets is an
        // object without fields.
        const char first = peek();
        if (first == '"')
            return quoted();
        if (first == '[')
            return items();
        if (first == '-' || (first >= '0' && first <= '9'))
            return number();
        const std::string name = word();
        if (name == "x" && peek() == '"')
            return from_hex(quoted());
        if (name == "true" || name == "false")
            return name == "true";
        object result(name);
        if (take('('))
            fields(result);
        return result;
    }

private:
    char peek()
    {
        // Skips spaces but no other blanks. At the end it gives '\0', which matches no character
        // that the callers ask for, so a text that breaks off ends in an error from need() or
        // word() and not in an endless loop.
        const std::size_t blanks = text_.find_first_not_of(' ');
        text_.remove_prefix(blanks == text_.npos ? text_.size() : blanks);
        return text_.empty() ? '\0' : text_.front();
    }

    bool take(char wanted)
    {
        if (peek() != wanted)
            return false;
        text_.remove_prefix(1);
        return true;
    }

    void need(char wanted)
    {
        if (!take(wanted))
            throw error(std::string("'") + wanted + "' is missing before: " + std::string(text_.substr(0, 40)));
    }

    std::string word()
    {
        // A dot doesn't end a word, so messages.dialogs and 0.5 stay whole. find_first_of gives
        // npos when the word reaches to the end, which min cuts to the size.
        const std::size_t length = std::min(text_.size(), text_.find_first_of(" ()[]:,;+\""));
        if (length == 0)
            throw error("a value is missing before: " + std::string(text_.substr(0, 40)));
        std::string result(text_.substr(0, length));
        text_.remove_prefix(length);
        return result;
    }

    value number()
    {
        const std::string digits = word();
        if (digits.find('.') != digits.npos)
            return std::stod(digits);
        const bool is_hex = digits.starts_with("0x");
        const char* begin = digits.data() + (is_hex ? 2 : 0);
        const char* end = digits.data() + digits.size();
        std::int64_t signed_number = 0;
        // Signed comes first, for negative numbers. What is too large for that is tried as 64
        // unsigned bits and keeps its bits in the value: 0xffffffffffffffff is stored as -1. Both
        // tries must use up the whole word, so 12ab is refused.
        if (const auto done = std::from_chars(begin, end, signed_number, is_hex ? 16 : 10);
            done.ec == std::errc() && done.ptr == end)
            return signed_number;
        std::uint64_t bits = 0;
        const auto done = std::from_chars(begin, end, bits, is_hex ? 16 : 10);
        if (done.ec != std::errc() || done.ptr != end)
            throw error("not a number: " + digits);
        return bits;
    }

    std::string quoted()
    {
        need('"');
        std::string result;
        // Looks at text_ directly, since peek() would swallow the spaces inside the quotes.
        while (!text_.empty() && text_.front() != '"') {
            // After a backslash n is a newline and any other character stands for itself, which
            // undoes what print_text does. A backslash that is the very last character is kept,
            // and then the closing quote is missed.
            if (text_.front() == '\\' && text_.size() > 1) {
                text_.remove_prefix(1);
                result += text_.front() == 'n' ? '\n' : text_.front();
            } else {
                result += text_.front();
            }
            text_.remove_prefix(1);
        }
        need('"');
        return result;
    }

    value items()
    {
        list result;
        need('[');
        // The closing bracket is tried before each item, so [] is empty and [1,] is the same as
        // [1].
        while (!take(']')) {
            result.push_back(next());
            if (peek() != ']')
                need(',');
        }
        return result;
    }

    void fields(object& whole)
    {
        while (!take(')')) {
            // Called only to skip the spaces after a comma: word() doesn't do it and would find an
            // empty word there.
            peek();
            const std::string name = word();
            need(':');
            // set() replaces, so of a field that is written twice the last value counts.
            whole.set(name, next());
            if (peek() != ')')
                need(',');
        }
    }

    std::string_view& text_;
};

}  // namespace

std::string print(const value& what, std::size_t longest_text)
{
    std::string text;
    printer{text, longest_text}.print_value(what);
    return text;
}

value parse_next(std::string_view& text)
{
    return reader(text).next();
}

value parse(std::string_view text)
{
    value result = parse_next(text);
    if (text.find_first_not_of(' ') != text.npos)
        throw error("more than one value: " + std::string(text));
    return result;
}

// As the standard has it: no overlong forms, no surrogates, nothing above U+10FFFF.
bool is_utf8(std::string_view text)
{
    // The lowest code that needs each length, with the length as index. C0 80 has length 2 and
    // code 0, which is below 0x80, so it is refused as overlong.
    static constexpr std::array<std::uint32_t, 5> lowest{0, 0, 0x80, 0x800, 0x10000};
    while (!text.empty()) {
        const auto first = static_cast<unsigned char>(text.front());
        // The leading bits give the length; 0 stands for a byte that can't come first, such as
        // 0x80 or 0xff.
        const std::size_t length = first < 0x80       ? 1
                                   : first >> 5 == 6  ? 2
                                   : first >> 4 == 14 ? 3
                                   : first >> 3 == 30 ? 4
                                                      : 0;
        if (length == 0 || length > text.size())
            return false;
        // The mask leaves the bits behind the length mark: 5, 4 or 3 of them for lengths 2, 3 and
        // 4. E2 82 AC starts with 2, grows to 0x82 and ends as 0x20AC.
        std::uint32_t code = length == 1 ? first : first & (0x7Fu >> length);
        for (std::size_t i = 1; i < length; ++i) {
            const auto next = static_cast<unsigned char>(text[i]);
            if (next >> 6 != 2)
                return false;
            code = code << 6 | (next & 0x3Fu);
        }
        if (code < lowest[length] || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000))
            return false;
        text.remove_prefix(length);
    }
    return true;
}

std::string to_hex(std::string_view bytes)
{
    std::string digits;
    for (const char c : bytes) {
        // Where char is signed, a byte above 127 would be negative and so would the index.
        const auto byte = static_cast<unsigned char>(c);
        digits += hex_digits[byte >> 4];
        digits += hex_digits[byte & 15];
    }
    return digits;
}

std::string from_hex(std::string_view digits)
{
    // Checked before any conversion, because stoi would accept blanks and signs and throws errors
    // of its own. Both cases of letters are allowed, and no digits give no bytes.
    if (digits.size() % 2 != 0 || digits.find_first_not_of("0123456789abcdefABCDEF") != digits.npos)
        throw error("not pairs of hexadecimal digits: " + std::string(digits.substr(0, 40)));
    std::string bytes;
    for (std::size_t i = 0; i < digits.size(); i += 2)
        bytes += static_cast<char>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
    return bytes;
}

}  // namespace tl
