/*
 * Runs bytes through the translation between a program and a terminal, in both directions. Output
 * goes through terminal_writer, typed input through terminal_reader or terminal_keys, and the
 * collected result is compared with a table of expected texts. The objects remember unfinished
 * sequences between calls, so the tests feed them in pieces. With a charset the program's side is
 * in that charset, with a null one it is UTF-8.
 */
#include "terminal.hpp"

#include <gtest/gtest.h>

#include "latin1.hpp"
#include "terminal_keys.hpp"

namespace {

struct printed {
    std::string_view program;
    std::string_view terminal;
};

// Whole, in two pieces split at every place, and byte by byte.
void expect_translation(const printed& text, const host::terminal_charset* charset)
{
    // The first and last cut leave one piece empty, which must change nothing. The writer is new
    // for every cut, so no half-read sequence or colour gets into the next round.
    for (std::size_t cut = 0; cut <= text.program.size(); ++cut) {
        host::terminal_writer writer;
        std::string out;
        writer.translate(text.program.substr(0, cut), charset, out);
        writer.translate(text.program.substr(cut), charset, out);
        EXPECT_EQ(text.terminal, out) << "split at " << cut;
    }
    host::terminal_writer writer;
    std::string out;
    for (const char& byte : text.program)
        writer.translate({&byte, 1}, charset, out);
    EXPECT_EQ(text.terminal, out);
}

}  // namespace

TEST(terminal_writer, shows_the_screens_pens_and_the_display_charset)
{
    // Colours are mapped, not passed on: foreground 32 becomes 97, 33 becomes 94, 30 becomes 37,
    // and background 41 becomes 40. Literals are split after \xDF and \x9B because the hex escape
    // would otherwise take in the e or the 1 that follows.
    constexpr printed texts[] = {
        {"\33[0;32;41mGr\xFC\xDF"
         "e\33[K\n",
         "\33[0;97;40mGr\u00fc\u00dfe\33[K\n"},
        {"\33[0;1;33;41m\33[0;30;41m\33[0;7m\33[m", "\33[0;1;94;40m\33[0;37;40m\33[0;7m\33[m"},
        {"\33[H\33[J\x9B"
         "12;1H\33[9999;9999H\33[M\33[L",
         "\33[H\33[J\33[12;1H\33[9999;9999H\33[M\33[L"},
        {"a\tb\b\a\r\n", "a\tb\b\a\r\n"},
    };
    for (const printed& text : texts)
        expect_translation(text, &latin1);
}

TEST(terminal_writer, keeps_from_the_terminal_what_only_a_terminal_understands)
{
    // Of a string sequence only the introducer goes and its contents stay as plain text, whereas a
    // control sequence goes with its parameters. A newline or an escape ends an unfinished
    // sequence and still has its own effect, so \33[2\33[H leaves \33[H.
    constexpr printed texts[] = {
        {"a\33]52;c;aGk=\ab", "a52;c;aGk=\ab"},                       // the clipboard
        {"\33P$q\33\\x\33", "$qx"},                                   // device control
        {"\x90\x9D\x84x", "x"},                                       // the same as single bytes
        {"\33[0 q\33[11{\33[>4;1m\33[?1049hx", "x"},                  // means something else, or nothing
        {"\33[1\nx\33[2\33[Hx\x0E\x7F\33[3\xFC", "\nx\33[Hx\u00fc"},  // broken off
        {"\33[6n\33[5n\33[c\33[>c\33[?6n\x05\33[18t\33[21tx", "x"},   // questions
        {"\33[1111111111111111111111111111111111;1Hx", "x"},
    };
    for (const printed& text : texts)
        expect_translation(text, &latin1);
}

TEST(terminal_writer, passes_utf8_text_but_no_hidden_controls)
{
    constexpr printed texts[] = {
        {"\33[0;32;41m\u00fc \u041b \U0001F600 \u00a0", "\33[0;97;40m\u00fc \u041b \U0001F600 \u00a0"},
        {"a\xC2\x9B"
         "2Jb\xC2\x84",
         "a2Jb"},
        // The same as single bytes, which a terminal may still take for that, and in a longer spelling.
        {"\x9B"
         "6n\xE0\x82\x9B"
         "6n\xC3\33[6n",
         "\uFFFD6n6n\uFFFD"},
        {"\xE9t\xE9 \xC2\xC2\xA9", "\uFFFDt\uFFFD \uFFFD\u00a9"},
    };
    for (const printed& text : texts)
        expect_translation(text, nullptr);
}

TEST(terminal_writer, knows_whether_colours_are_left)
{
    // One writer takes all the texts in turn, so their order matters: \33[K\n counts as coloured
    // only because of the colours set before it.
    host::terminal_writer writer;
    std::string out;
    for (const auto& [text, coloured] : {std::pair{"x", false},
                                         {"\33[0;32;41mx", true},
                                         {"\33[K\n", true},
                                         {"\33[0m\n", false},
                                         {"\33[1mx", true},
                                         {"\33[m", false}}) {
        writer.translate(text, nullptr, out);
        EXPECT_EQ(coloured, writer.coloured()) << text;
    }
}

TEST(terminal_reader, gives_the_display_charset)
{
    const auto read = [](std::string_view keys, const host::terminal_charset* charset) {
        host::terminal_reader reader;
        std::string text;
        for (const char key : keys)
            text += reader.take(key, charset);
        // Whatever the reader still holds at the end has to come out as well, or the last bytes
        // typed would be lost.
        text += reader.give_up();
        return text;
    };
    EXPECT_EQ("a\xFC\33[A5 EUR.", read("a\u00fc\33[A5 \u20ac.", &latin1));
    EXPECT_EQ("\u00fc\u20ac", read("\u00fc\u20ac", nullptr));
    // From a terminal that doesn't speak UTF-8.
    EXPECT_EQ(
        "Gr\xFC\xDF"
        "e\xE2\x82x\xFF\xE4",
        read("Gr\xFC\xDF"
             "e\xE2\x82x\xFF\xE4",
             &latin1));
}

TEST(terminal_keys, are_those_of_the_amigas_console)
{
    // Function keys are numbered from 0, and Shift adds ten: F10 as \33[21~ gives \33[9~, with
    // Shift \33[19~. In a paste, tab, delete, escape and \3 turn into spaces, so nothing pasted
    // acts as a key.
    constexpr struct {
        std::string_view typed, given;
    } cases[] = {
        {"a\r\x7F\b\t\3", "a\r\b\b\t\3"},
        {"\33[3~\33[A\33OB\33[1;5C", "\x7F\33[A\33[B\33[1;5C"},
        {"\33OP\33[[B\33[13~\33[15~\33[21~", "\33[0~\33[1~\33[2~\33[4~\33[9~"},
        {"\33[1;2P\33[21;2~\33[24~", "\33[10~\33[19~\33[?~"},
        {"\33[1;2A\33[6~", "\33[T\33[S"},
        {"\33[1~\33[4~\33[2~\33[23~x\33yz", "xz"},  // Home, End, Insert, F11, and y with Alt
        {"\33[25;80R", "\33[25;80R"},               // a report
        {"\33[1\rx\33\33[Dy", "\rx\33[Dy"},         // broken off; with Alt
        // Pasted. No line end there sends anything off.
        {"\33[200~one\r\ntwo\r\33[201~\r", "one\r\ntwo\r"},
        {"\33[200~a\tb\x7F\33[3~\33x\3\n\33[201~c", "a b  [3~ x c"},
    };
    for (const auto& [typed, given] : cases) {
        host::terminal_keys keys;
        std::string all;
        for (const char byte : typed)
            all += keys.take(byte);
        EXPECT_EQ(given, all) << typed;
        // Nothing may stay pending after a complete input, or the next key would be taken for its
        // continuation.
        EXPECT_FALSE(keys.waits_for_more());
    }
}
