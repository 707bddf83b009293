/*
 * Checks that text edited in its displayable form gets its original UTF-8 letters back wherever
 * the edit left them alone. A tg_original_text is built from UTF-8, hands out the displayable
 * bytes with shown(), and utf8_of() turns a typed version of them back into UTF-8. change() makes
 * such a version the new state, so that the next change is compared with that one and not with the
 * first text.
 */
#include "tg_original_text.hpp"

#include <gtest/gtest.h>

#include "tg_display.hpp"

TEST(original_text, keeps_what_nobody_changed)
{
    // original and result are UTF-8; shown and typed are Latin-1 bytes in which \x80 and a second
    // byte make one emoji.
    struct change {
        std::string_view original, shown, typed, result;
    };
    for (const change& each : {
             // What typed and shown share at the beginning and at the end keeps its original
             // letters. "Privet, Mir!" shares "Privet, " with "Privet, mir", so that the Cyrillic
             // comes back and "Mir!" stays as typed.
             change{"你好 and helo!", "? and helo!", "? and hello!", "你好 and hello!"},
             change{"Привет, mir", "Privet, mir", "Privet, Mir!", "Привет, Mir!"},
             // A letter that is shown as several is kept or replaced whole.
             change{"борщ", "borshch", "borsh", "борsh"},
             change{"щ", "shch", "sh", "sh"},
             change{"щa", "shcha", "cha", "cha"},
             // Beginning and end never overlap.
             change{"aа", "aa", "a", "a"},
             change{"аa", "aa", "aaa", "аaa"},
             change{"да да", "da da", "da da da", "да да da"},
             // What doesn't show goes with its letter.
             change{"👍🏽 ok", "\x80R ok", " ok", " ok"},
             change{"ok 👍🏽", "ok \x80R", "OK \x80R", "OK 👍🏽"},
             change{"Fahr\u00ADrad", "Fahrrad", "Fahrrad!", "Fahr\u00ADrad!"},
             change{"Ko\u0308ln", "K\xF6ln", "K\xF6ln!", "Ko\u0308ln!"},
             change{"Köln", "K\xF6ln", "", ""},
             change{"", "", "K\xF6ln", "Köln"},
         }) {
        const tg_original_text text(each.original);
        // Typing nothing new has to give the whole original, whatever the display can't show of
        // it.
        EXPECT_EQ(each.original, text.utf8_of(text.shown()));
        EXPECT_EQ(each.result, text.utf8_of(each.typed)) << each.original << " " << text.shown();
        EXPECT_EQ(each.shown, text.shown());
        tg_original_text changed = text;
        // change() must store just what utf8_of() answered for the same bytes, and show the bytes
        // as they were typed.
        changed.change(each.typed);
        EXPECT_EQ(each.typed, changed.shown());
        EXPECT_EQ(each.result, changed.utf8());
    }
}

TEST(original_text, keeps_what_stands_between_two_changes)
{
    tg_original_text text("Ten € – Łuck :)");
    // Each step touches one end. Compared with the first text in one go, the last one would share
    // neither its beginning nor its end, and the euro sign, the dash and the Polish letter would
    // be lost.
    for (const char* const typed :
         {"en EUR - Luck :)", "Men EUR - Luck :)", "Men EUR - Luck \x80!", "Men EUR - Luck \x80!\xAD",
          "Men EUR - Luck \x80!\xAD?", "Men EUR - Luck \x80!\xAD??"})
        text.change(typed);
    // The end was typed in pieces, yet has to equal the conversion of those bytes as a whole.
    EXPECT_EQ("Men € – Łuck " + tg_mtproto_latin1_to_utf8("\x80!\xAD??"), text.utf8());
}
