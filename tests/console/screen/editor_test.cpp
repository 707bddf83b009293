/*
 * Feeds the line editor the bytes that a terminal sends and checks the text and the answer to a
 * key. begin() says what the line is for, take() gets one byte at a time and tells what it did,
 * and take_line() hands over the text once take() has answered line_done or chosen. Typed lines
 * stay in the editor's history, so the test of that history keeps one editor, while the tables
 * start a fresh one per row.
 */
#include "tg_console_editor.hpp"

#include <gtest/gtest.h>

#include "tg_console_ui.hpp"

namespace {

using purpose = tg_console_editor::purpose;

// Types keys one by one. Behind a line end in the middle more input waits, as it does for pasted text.
tg_console_key type(tg_console_editor& editor, std::string_view keys)
{
    tg_console_key last = tg_console_key::nothing;
    for (; !keys.empty(); keys.remove_prefix(1))
        last = editor.take(keys.front(), keys.size() > 1);
    return last;
}

std::string lines_of(purpose wanted, std::string_view keys, bool single_keys = true, bool moves = true)
{
    tg_console_editor editor;
    editor.begin(wanted, single_keys, moves);
    const tg_console_key last = type(editor, keys);
    const bool is_done = last == tg_console_key::line_done || last == tg_console_key::chosen;
    // The dots mark a line that no key has ended, so a table row can tell "ab" sent from "ab"
    // still being typed.
    return is_done ? editor.take_line().text : editor.text() + "...";
}

}  // namespace

TEST(console_editor, turns_keys_into_lines)
{
    // In the second row "haxxo" with the caret two to the left loses one x to \b and the other to
    // 0x7F, which here takes the character after the caret; l then makes "halo". In the third,
    // \r\n counts as one line end and \n\n as two. Chat keys count from 0, so 2 gives "/peer 3"
    // and 20 gives nothing. They replace a half-typed chat number, but leave an answer alone.
    constexpr struct {
        purpose wanted;
        std::string_view keys, line;
    } cases[] = {
        {purpose::chat, "hello\r", "hello"},
        {purpose::chat, "hallo\b\b\bxxo\33[D\33[D\b\x7Fl\r", "halo"},
        {purpose::chat, "one\r\ntwo\n\nthree\r", "one\ntwo\n\nthree"},
        {purpose::chat, "\t", "/swap"},
        {purpose::chat, "a\tb", "ab..."},
        {purpose::chat, "\33[?~", "/help"},
        {purpose::chat, "a\33[?~", "a..."},
        {purpose::chat, "\33[2~", "/peer 3"},
        {purpose::chat, "\33[19~", "/peer 20"},
        {purpose::chat, "\33[20~\33x\33[5;3H\x17\x1C", "..."},
        {purpose::chat_number, "12\33[2~", "3"},
        {purpose::answer, "a\33[2~\33[?~b\n", "ab"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(each.line, lines_of(each.wanted, each.keys)) << each.keys;
    // Outside the layout the caret stays at the end.
    EXPECT_EQ("abd", lines_of(purpose::chat,
                              "abc\33[D\x7F"
                              "d\r",
                              true, false));
    // What a file or a pipe gives is text, but no control characters.
    EXPECT_EQ("\ta[0~", lines_of(purpose::chat, "\ta\33[0~\3\n", false));
}

TEST(console_editor, tells_what_else_a_key_does)
{
    using enum tg_console_key;
    constexpr struct {
        std::string_view keys;
        tg_console_key does;
    } cases[] = {{"/", command_begun},       {"a/", edited},      {"\33[T", scroll_back}, {"\33[S", scroll_on},
                 {"\33[12;0;0;0|", resized}, {"\33[11|", closed}, {"\3", closed},         {"\33[D", nothing}};
    for (const auto& each : cases) {
        tg_console_editor editor;
        EXPECT_EQ(each.does, type(editor, each.keys)) << each.keys;
    }
}

TEST(console_editor, loses_nothing_that_was_typed)
{
    tg_console_editor editor;
    const std::string long_line(3000, 'x');
    for (const std::string_view line : {std::string_view("first"), std::string_view("twice"), std::string_view("twice"),
                                        std::string_view(long_line)}) {
        type(editor, line);
        editor.take('\r');
        editor.take_line();
    }
    const auto text_after = [&](std::string_view keys) {
        type(editor, keys);
        return editor.text();
    };
    EXPECT_EQ(long_line, text_after("new\33[A"));
    EXPECT_EQ("first", text_after("\33[A\33[A\33[A"));
    EXPECT_EQ("first!", text_after("!"));
    EXPECT_EQ("new", text_after("\33[B\33[B\33[B\33[B"));
    // Three steps reach "first!" only because "twice" is kept once: long line, "twice", "first!".
    // The change made to the old line is kept, too.
    EXPECT_EQ("first!", text_after("\33[A\33[A\33[A"));
    // A key that opens another chat takes the text along.
    EXPECT_EQ(tg_console_key::chosen, type(editor, "\33[0~"));
    const tg_console_typed line = editor.take_line();
    EXPECT_EQ("/peer 1", line.text);
    EXPECT_EQ("first!", line.left);
    EXPECT_EQ("first!", text_after("\33[A"));
    // A command isn't meant for that chat.
    editor.take_line();
    type(editor, "/find x\33[0~");
    EXPECT_EQ("", editor.take_line().left);
    EXPECT_EQ("/find x", text_after("\33[A"));
}

TEST(console_editor, holds_one_message)
{
    tg_console_editor editor;
    editor.insert(std::string(4096, 'x'));
    // The first key over the limit of 4096 is reported, the next one isn't, until the line has had
    // room again.
    EXPECT_EQ(tg_console_key::line_full, editor.take('y'));
    EXPECT_EQ(tg_console_key::nothing, editor.take('y'));
    type(editor, "\b");
    EXPECT_EQ(tg_console_key::edited, editor.take('y'));
    EXPECT_EQ(tg_console_key::line_full, editor.take('y'));
}

TEST(console_editor, counts_characters_in_utf8)
{
    tg_console_ui_set_charset(tg_console_charset::utf8);
    // Backspace takes a whole character of three bytes here; two lines on, it takes a letter
    // together with its accent.
    EXPECT_EQ("\u00fc\u6771", lines_of(purpose::chat, "\u00fc\u4eac\b\u6771\r"));
    EXPECT_EQ("\u041b\u0435\u0432", lines_of(purpose::chat, "\u041b\u0432\33[D\u0435\r"));  // 0x9B is in it
    EXPECT_EQ("x", lines_of(purpose::chat, "xe\u0301\b\r"));
    EXPECT_EQ("ab", lines_of(purpose::chat,
                             "a\u009b"
                             "b\r"));
    tg_console_editor editor;
    for (int count = 0; count < 4096; ++count)
        editor.insert("\u6771");
    EXPECT_EQ(tg_console_key::line_full, editor.take('y'));
}
