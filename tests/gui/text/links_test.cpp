#include "tg_gui_links.hpp"

#include <gtest/gtest.h>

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
             place{"https://", 2, ""},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 5, "https://two"},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 9, "https://two"},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 12, ""},
             place{"\x1A\x18word\x1A\x18[1]\n\x19[1] \x1Ahttps://one\x1A", 3, "https://one"},
             // Somebody hides another address behind the one that is read.
             place{"see \x18https://bank.org\x18[1] now\n\x19[1] https://thief.org", 8, "https://bank.org"},
             place{"see \x18https://bank.org\x18[1] now\n\x19[1] https://thief.org", 23, "https://thief.org"},
             place{"\x18go to Www.bank.org, please\x18[1]\n\x19[1] https://thief.org", 9, "http://Www.bank.org"},
             place{"\x18go to Www.bank.org, please\x18[1]\n\x19[1] https://thief.org", 2, ""},
             place{"Login:\x18https://bank.org\x18[1]\n\x19[1] https://thief.org", 9, "https://bank.org"},
             place{"\x18Login:https://bank.org\x18[1]\n\x19[1] https://thief.org", 9, ""},
             place{"\x18ht\x1Ct\x1Cps://bank.org\x18[1]\n\x19[1] https://thief.org", 9, "https://bank.org"},
             place{"\x18my bank.org\x18[1]\n\x19[1] https://thief.org", 2, ""},
             place{"\x18my bank.org\x18[1]\n\x19[1] https://thief.org", 14, "https://thief.org"},
             place{"\x18my bank.org\x18[1]\n\x19[1] https://www.Bank.org/my", 2, "https://www.Bank.org/my"},
             place{"\x18Login:bank.org|\x18[1]\n\x19[1] https://thief.org", 2, ""},
             place{"\x18my bank.org\x18[1]\n\x19[1] https://thief.org\\@bank.org", 2, ""},
             place{"see bank.\x18org\x18[1]\n\x19[1] https://thief.org", 11, ""},
             place{"\x18t.me/bank_desk\x18[1]\n\x19[1] https://t.me/bank_desc", 2, ""},
             place{"\x18t.me/bank_desk\x18[1]\n\x19[1] https://t.me/Bank_Desk/7", 2, "https://t.me/Bank_Desk/7"},
             place{"\x18...more: a.b@bank.org/a.html\x18[1]\n\x19[1] http://bank.org", 2, "http://bank.org"},
             place{"\x18version 2.10\x18[1]\n\x19[1] https://a.org", 2, "https://a.org"},
         }) {
        tg_gui_link found;
        EXPECT_EQ(*link != '\0', tg_gui_url_at(text, at, found)) << text << at;
        if (*link != '\0') {
            EXPECT_EQ(link, found) << text << at;
        }
    }
    tg_gui_link first;
    EXPECT_TRUE(tg_gui_first_url("no, but https://a.b, and https://c", first));
    EXPECT_EQ("https://a.b", first);
    EXPECT_FALSE(tg_gui_first_url("none at all ", first));
    EXPECT_EQ(11U, tg_gui_link_span("at https://a.b.", 3));
    EXPECT_TRUE(tg_gui_url_at("https://" + std::string(3000, 'a'), 0, first));
}

TEST(link, opens_what_was_sent)
{
    const auto sent = tg_gui_sent_addresses("Да: (https://президент.рф), www.köln.de\nhttps://abc");
    EXPECT_EQ((std::vector<std::string>{"https://президент.рф", "http://www.köln.de", "https://abc"}), sent);
    EXPECT_EQ("https://президент.рф", tg_gui_sent_address(sent, "https://prezident.rf"));
    EXPECT_EQ("http://www.köln.de", tg_gui_sent_address(sent, "http://www.k\xF6ln.de"));
    // What the user typed himself.
    EXPECT_EQ("https://ü.de", tg_gui_sent_address({}, "https://\xFC.de"));
    // Two that look the same.
    EXPECT_EQ("", tg_gui_sent_address({"https://президент.рф", "https://prezident.rf"}, "https://prezident.rf"));

    EXPECT_EQ("https://k%C3%B6ln.de/a%20b?c=%25", tg_gui_address_to_open("https://köln.de/a b?c=%25"));
    // The system's shell would run what stands between these.
    EXPECT_EQ("https://a.org/%60T:x%60%24y%2A", tg_gui_address_to_open("https://a.org/`T:x`$y*"));
    EXPECT_EQ("mailto:a@b.org", tg_gui_address_to_open("mailto:a@b.org"));
    for (const std::string_view other :
         {"file:///etc/passwd", "smb://host/x", "/bin/sh", "SYS:Utilities", "", "http:x"})
        EXPECT_FALSE(tg_gui_address_to_open(other)) << other;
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
