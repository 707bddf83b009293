/*
 * Runs short JSON texts through the lookup, decoding and typed copy functions and compares the
 * outcome with expected text. The helpers fold a status and its value into one string, such as
 * number:1 or invalid-json, so a success and a failure are written down in the same way. The typed
 * getters come last, with a buffer that is just large enough for their values.
 */
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <string_view>

#include "tg_json.hpp"

using namespace std::string_literals;

namespace {

// What a lookup found, as "type:text", or the word for its failure.
std::string described(tg_json_status status, const tg_json_value& value)
{
    if (status != tg_json_status::ok)
        return tg_json_status_name(status);
    return tg_json_value_type_name(value.type) + ":"s + std::string(value.text);
}

std::string member(std::string_view json, std::string_view key)
{
    tg_json_value value;
    const tg_json_status status = tg_json_object_get(json, key, value);
    return described(status, value);
}

std::string element(std::string_view json, std::uint32_t index)
{
    tg_json_value value;
    const tg_json_status status = tg_json_array_get(json, index, value);
    return described(status, value);
}

// room is how many bytes the decoder may write, at most the 100 of the buffer. A failure gives the
// status name, a colon and what was written before it, read as a C string, so a terminating zero
// has to be there on failure too. Success goes by length, because decoded text may hold zero
// bytes.
std::string decoded(std::string_view text, std::size_t room = 100)
{
    std::array<char, 100> buffer;
    std::uint32_t length = 0;
    const tg_json_status status = tg_json_string_decode(text, std::span(buffer).first(room), length);
    return status == tg_json_status::ok ? std::string(buffer.data(), length)
                                        : tg_json_status_name(status) + ":"s + buffer.data();
}

}  // namespace

TEST(json, finds_members)
{
    // The rows settle how far a lookup reads. The first of two equal keys wins, keys are compared
    // as written, with their escapes, and scanning ends at the value found: {"a":1}trailing still
    // gives number:1, while {"a":1 is invalid when b is sought, because the search then runs into
    // the missing brace.
    struct {
        std::string_view json;
        std::string_view key;
        std::string_view found;
    } constexpr cases[] = {
        {R"({"ok":true})", "ok", "bool:true"},
        {R"( { "a" : null , "b" : [1,{"c":2}] } )", "b", R"(array:[1,{"c":2}])"},
        {R"({"a":{"b":"}"},"b":"x\"y"})", "b", R"(string:x\"y)"},
        {R"({"a":"}]"})", "a", "string:}]"},
        {R"({"a":1,"a":2})", "a", "number:1"},
        {R"({"a":1,})", "b", "not-found"},
        {"{}", "a", "not-found"},
        {R"({"\u006fk":true})", "ok", "not-found"},
        {R"({"a":1}trailing)", "a", "number:1"},
        {"", "a", "invalid-json"},
        {"[]", "a", "invalid-json"},
        {R"({"a" 1})", "a", "invalid-json"},
        {R"({"a":1 "b":2})", "b", "invalid-json"},
        {R"({"a":1)", "b", "invalid-json"},
        {R"({"a":{"b":1)", "a", "invalid-json"},
        {R"({"a":"\x"})", "a", "invalid-json"},
        {R"({"a":"\u12g4"})", "a", "invalid-json"},
        {R"({"a":"\u12)", "a", "invalid-json"},
        {R"({"a":"\)", "a", "invalid-json"},
        {"{\"a\":\"\n\"}", "a", "invalid-json"},
        {R"({"a":tru)", "a", "invalid-json"},
    };
    for (const auto& one : cases)
        EXPECT_EQ(one.found, member(one.json, one.key)) << one.json;
}

TEST(json, knows_numbers)
{
    for (const char* const number : {"0", "-0", "12", "-3.25", "1e5", "1E+05", "0.5e-1"})
        EXPECT_EQ("number:"s + number, element("["s + number + "]", 0));
    for (const char* const other : {"-x", "-", "1.", "1.x", "1e", "1e+", "+1", ".5"})
        EXPECT_EQ("invalid-json", element("["s + other + "]", 0)) << other;
    // A leading zero is a whole number by itself. In [0123] element 0 is therefore 0, and the 1
    // behind it stands where a comma or bracket must be, which shows only when element 1 is asked
    // for.
    EXPECT_EQ("number:0", element("[0123]", 0));
    EXPECT_EQ("invalid-json", element("[0123]", 1));
}

TEST(json, counts_elements)
{
    EXPECT_EQ("string:b", element(R"( [ [1,2] , "b" ] )", 1));
    EXPECT_EQ("not-found", element("[1]", 1));
    EXPECT_EQ("not-found", element("[]", 0));
    EXPECT_EQ("invalid-json", element("[1,]", 1));
    EXPECT_EQ("invalid-json", element("[1", 1));
    EXPECT_EQ("invalid-json", element("{}", 0));
}

TEST(json, decodes_strings)
{
    EXPECT_EQ("\"\\/\b\f\n\r\t", decoded(R"(\"\\\/\b\f\n\r\t)"));
    // The pair d83d de00 is one character: 0x10000 + 0x3d * 0x400 + 0x200 = 0x1F600. Half a pair
    // without its partner is refused below.
    EXPECT_EQ("A\u00e9\u20ac\U0001F600\u00fc", decoded("\\u0041\\u00e9\\u20AC\\ud83d\\ude00\u00fc"));
    EXPECT_EQ("a\0b"s, decoded(R"(a\u0000b)"));
    for (const char* const text :
         {R"(\ude00)", R"(\ud83dx)", R"(\ud83d\n)", R"(\ud83d\u0041)", R"(\u004)", R"(\q)", "\\"})
        EXPECT_EQ("invalid-json:", decoded(text)) << text;
    EXPECT_EQ("invalid-json:a", decoded("a\x01"));

    EXPECT_EQ("", decoded("", 1));
    EXPECT_EQ("buffer-too-small:", decoded("a", 1));
    // Three bytes hold "ab" and the terminating zero, so the c no longer fits.
    EXPECT_EQ("buffer-too-small:ab", decoded("abc", 3));
}

TEST(json, copies_members_of_the_right_type)
{
    constexpr std::string_view json = R"({"id":-1234,"name":"J\u00f6rg","ok":true})";
    // Six bytes are exactly enough for both values: -1234 has five characters, and Jörg has five
    // bytes in UTF-8, each with a terminating zero.
    std::array<char, 6> buffer;
    std::uint32_t length = 0;
    EXPECT_EQ(tg_json_status::ok, tg_json_object_get_number_copy(json, "id", buffer, length));
    EXPECT_STREQ("-1234", buffer.data());
    EXPECT_EQ(5U, length);
    EXPECT_EQ(tg_json_status::buffer_too_small,
              tg_json_object_get_number_copy(json, "id", std::span(buffer).first(5), length));
    EXPECT_EQ(tg_json_status::ok, tg_json_object_get_string_copy(json, "name", buffer, length));
    EXPECT_STREQ("J\u00f6rg", buffer.data());
    EXPECT_EQ(tg_json_status::type_mismatch, tg_json_object_get_string_copy(json, "id", buffer, length));
    EXPECT_EQ(tg_json_status::type_mismatch, tg_json_object_get_number_copy(json, "name", buffer, length));

    bool ok = false;
    EXPECT_EQ(tg_json_status::ok, tg_json_object_get_bool(json, "ok", ok));
    EXPECT_TRUE(ok);
    EXPECT_EQ(tg_json_status::type_mismatch, tg_json_object_get_bool(json, "id", ok));
    EXPECT_EQ(tg_json_status::not_found, tg_json_object_get_bool(json, "no", ok));
}
