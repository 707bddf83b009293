#include "tg_gui_links.hpp"

#include <gtest/gtest.h>

#include "tg_charset.hpp"
#include "tg_gui_text.hpp"

TEST(link, is_found_under_a_letter)
{
    struct place {
        const char* text;
        std::size_t at;
        const char* link;
    };
    for (const auto& [text, at, link] : {
             place{"see (www.abc.org).", 6, "http://www.abc.org"},
             place{"see (www.abc.org).", 1, ""},
             place{"see (www.abc.org).", 3, ""},
             place{"\x1Chttps://a.b/\x1C", 4, "https://a.b/"},
             place{"(https://bank.org/\x1Cwww.thief.org\x1C", 24, "https://bank.org/www.thief.org"},
             place{"https://bank.org/éwww.thief.org", 24, "https://bank.org/éwww.thief.org"},
             place{"https://a.jp、www.b.jp", 18, "http://www.b.jp"},
             place{"https://", 2, ""},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 5, "https://two"},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 9, "https://two"},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 12, ""},
             place{"\x1A\x18word\x1A\x18[1]\n\x19[1] \x1Ahttps://one\x1A", 3, "https://one"},
             place{"\x18word\x18[9]\n\x19[1] https://one\n[9] https://nine", 8, "https://nine"},
             place{"\n\n\x18\u200B\x18[1] here\n\x19[1] https://one", 5, "https://one"},
         }) {
        tg_gui_link found;
        EXPECT_EQ(*link != '\0', tg_gui_url_at(text, at, found) == tg_gui_link_end::found) << text << at;
        if (*link != '\0') {
            EXPECT_EQ(link, found) << text << at;
        }
    }
    EXPECT_EQ(11U, tg_gui_link_span("at https://a.b.", 3));
    tg_gui_link found;
    EXPECT_EQ(tg_gui_link_end::found, tg_gui_url_at("https://" + std::string(3000, 'a'), 0, found));
}

TEST(link, is_doubtful_where_its_words_read_like_another_address)
{
    struct linked {
        std::string before;
        std::string words;
        std::string target;
        std::string after = {};
    };
    const auto end_of = [](const linked& c) {
        tg_gui_link link;
        const std::string text = c.before + "\x18" + c.words + "\x18[1]" + c.after + " now\n\x19[1] " + c.target;
        const tg_gui_link_end end = tg_gui_url_at(text, c.before.size() + 2, link);
        EXPECT_EQ(c.target, link) << text;
        return end;
    };
    for (const linked& trick : {
             linked{"see ", "https://bank.org", "https://thief.org"},
             linked{"", "https://www.mybank\xCC\xA3.com", "https://thief.org"},
             linked{"", "bank↗.example", "https://thief.org"},
             linked{"", "ht\x1Ct\x1Cps://bank.org", "https://thief.org"},
             linked{"", "Hi. bank.example", "https://thief.org"},
             linked{"see bank.", "org", "https://thief.org"},
             linked{"Login:", "bank.org", "https://thief.org"},
             linked{"", "bank.example", "https://bank.example.evil.net"},
             linked{"", "bank.org", "https://bank.org@thief.org"},
             linked{"", "bank.org", "https://bank.org:443@thief.org"},
             linked{"", "bank.org", "https://bank.org\\@thief.org"},
             linked{"", "t.me/bank_desk", "https://t.me/bank_desk2"},
             linked{"", "README.md", "https://thief.org"},
             linked{"", "mybank", "https://thief.org", ".example"},
             linked{"", "mybank", "https://thief.org", "\x18.\x18[2]example"},
             linked{"", "bank.org", "https://bank.org", ".evil.net"},
         })
        EXPECT_EQ(tg_gui_link_end::doubtful, end_of(trick)) << trick.words << trick.target;
    for (const linked& honest : {
             linked{"at ", "bank.org", "https://www.Bank.org/my"},
             linked{"(", "https://bank.org/", "http://bank.org/my"},
             linked{"", "t.me/bank_desk", "https://t.me/Bank_Desk/7"},
             linked{"", "köln.de", "https://köln.de?a"},
             linked{"Yes. ", "Here... and now.", "https://a.org"},
             linked{"Yes.", " ↗Here", "https://a.org"},  // a blank is to be seen there
             linked{"", "our page", "tg://resolve?domain=news1"},
             linked{"“", "bank.org", "https://bank.org", "/”)."},
         })
        EXPECT_EQ(tg_gui_link_end::found, end_of(honest)) << honest.words << honest.target;
}

TEST(link, opens_what_was_sent)
{
    // What the charset lacks is shown in other letters, as one "?", or not at all.
    const std::string_view sent =
        "Да 🦩🦩: “https://президент.рф”, Köln: https://köln.de/ü。 東京 "
        "\x1Ahttps://東京.jp/道\x1A";
    tg_display_text<256> shown;
    tg_gui_driver_text_from_utf8(shown, sent);
    std::string opened;
    for (std::size_t place = 0; place < shown.size(); ++place) {
        tg_gui_link link;
        if (tg_gui_url_at(sent, place, link) == tg_gui_link_end::found && !opened.ends_with(std::string(link) + '\n'))
            opened += std::string(link) + '\n';
    }
    EXPECT_EQ("https://президент.рф\nhttps://köln.de/ü\nhttps://東京.jp/道\n", opened) << shown.view();

    EXPECT_EQ("https://k%C3%B6ln.de/a%20b?c=%25", tg_gui_address_to_open("https://köln.de/a b?c=%25"));
    // The system's shell would run what stands between these.
    EXPECT_EQ("https://a.org/%60T:x%60%24y%2A", tg_gui_address_to_open("https://a.org/`T:x`$y*"));
    for (const std::string_view mail : {"mailto:a@b.org", "mailto:a@b.org?Subject=An%20attach&body="})
        EXPECT_EQ(mail, tg_gui_address_to_open(mail));
    for (const std::string_view thief : {"mailto:a@b.org?attach=/etc/passwd", "Mailto:a@b.org?subject=a&%61ttach=b"})
        EXPECT_FALSE(tg_gui_address_to_open(thief)) << thief;
    for (const std::string_view other :
         {"file:///etc/passwd", "smb://host/x", "/bin/sh", "SYS:Utilities", "", "http:x"})
        EXPECT_FALSE(tg_gui_address_to_open(other)) << other;
}

TEST(link, may_read_like_another_one)
{
    for (const std::string_view trick :
         {"https://bаnk.org", "http://www.bank.org.pāy.com/", "https://οffice.com", "https://www.mybank\xCC\xA3.com",
          "https://bank↗.example/",
          "https://my\xC2\xAD"
          "bank.org",
          "https://a.org\\@президент.рф", "https://bank.org\xE2\x80\x83Questions:help@thief.org"})
        EXPECT_TRUE(tg_gui_looks_like_another(trick)) << trick;
    for (const std::string_view honest : {"https://bank.org/bа", "https://www.köln.de", "mailto:a@b.org"})
        EXPECT_FALSE(tg_gui_looks_like_another(honest)) << honest;
    tg_charset_select(tg_charset::iso_8859_5);
    EXPECT_FALSE(tg_gui_looks_like_another("https://www.президент.com"));
    EXPECT_TRUE(tg_gui_looks_like_another("https://bаnk.org"));
}

TEST(link, to_a_chat_opens_here)
{
    const auto target = [](std::string_view link) {
        const auto found = tg_gui_tme_link(link);
        return found ? std::string(found->name) + " " + std::to_string(found->message_id) : "";
    };
    for (const auto& [link, chat] : {
             std::pair{"https://t.me/news1/123", "news1 123"},
             std::pair{"T.me/news1", "news1 0"},
             std::pair{"http://www.telegram.me/s/news1/123/456?single", "news1 456"},
             std::pair{"tg://resolve?domain=news1&post=7", "news1 7"},
             std::pair{"t.me/news1/99999999999", ""},
             std::pair{"t.me/news1/9999999999", "news1 0"},
             std::pair{"t.me/news1/abc", ""},
             std::pair{"t.me/JoinChat/abc", ""},
             std::pair{"t.me/abc", ""},
             std::pair{"t.me/1news", ""},
             std::pair{"example.org/t.me/news1", ""},
             std::pair{"tg://join?invite=x", ""},
         })
        EXPECT_EQ(chat, target(link)) << link;
    EXPECT_EQ("", target("t.me/" + std::string(33, 'a')));
    EXPECT_TRUE(tg_gui_link_app_only("TG://join?invite=x"));
}
