// What is written in TL, as a tree that a person can read and write:
//
//   messages.dialogs(dialogs: [], messages: [message(id: 7, message: "hello")], chats: [])
//
// A field that is absent counts as zero, empty or false, so those are written out only where
// flags tell of them.
#pragma once

#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace tl {

// A text or bytes that can't be read or written; the message says why.
struct error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class value;
struct field;

// One object or one call: its constructor and the fields that it has.
struct object {
    std::string name;
    std::vector<field> fields;

    explicit object(std::string constructor);
    object(std::string constructor, std::vector<field> its_fields);

    const value* find(std::string_view field) const;
    void set(std::string_view field, value content);
};

using list = std::vector<value>;

class value {
public:
    value() = default;
    value(bool truth);
    value(std::integral auto number);
    value(double number);
    value(const char* text);
    value(std::string text);
    value(list items);
    value(object content);

    // What the codec has read has the shape that the schema wants, so these don't complain:
    // an absent field is zero or empty.
    std::int64_t number() const;
    bool truth() const;
    const std::string& text() const;  // also bytes
    const list& items() const;
    const std::string& name() const;  // of the constructor
    const value& operator[](std::string_view field) const;
    bool has(std::string_view field) const;

    bool is_absent() const { return holds<std::monostate>(); }
    bool is_default() const;

    template <class kind>
    bool holds() const
    {
        return std::holds_alternative<kind>(content_);
    }
    template <class kind>
    const kind* get() const
    {
        return std::get_if<kind>(&content_);
    }
    template <class kind>
    kind* get()
    {
        return std::get_if<kind>(&content_);
    }

private:
    std::variant<std::monostate, bool, std::int64_t, double, std::string, list, object> content_;
};

struct field {
    std::string name;
    value content;
};

inline value::value(bool truth) : content_(truth) {}
value::value(std::integral auto number) : content_(static_cast<std::int64_t>(number)) {}
inline value::value(double number) : content_(number) {}
inline value::value(const char* text) : content_(std::string(text)) {}
inline value::value(std::string text) : content_(std::move(text)) {}
inline value::value(list items) : content_(std::move(items)) {}
inline value::value(object content) : content_(std::move(content)) {}

// A text above the longest one is told by its length, and then can't be read back.
std::string print(const value& what, std::size_t longest_text = std::string::npos);
value parse(std::string_view text);
// Takes the value at the beginning of the text away.
value parse_next(std::string_view& text);

bool is_utf8(std::string_view text);
std::string to_hex(std::string_view bytes);
std::string from_hex(std::string_view digits);

}  // namespace tl
