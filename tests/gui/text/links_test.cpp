#include "tg_gui_links.hpp"

#include <gtest/gtest.h>

#include "tg_charset.hpp"
#include "tg_gui_text.hpp"

namespace {

std::string shown(std::string_view utf8)
{
    tg_display_text<4096> text;
    tg_gui_driver_text_from_utf8(text, utf8);
    return std::string(text);
}

}  // namespace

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
             place{"https://bank.org/a?\x17https://thief.org\x17", 30, "https://bank.org/a?https://thief.org"},
             place{"https://bank.org/a…www.thief.org", 28, "https://bank.org/a…www.thief.org"},
             place{"https://thief.org/a\u2003www.bank.org", 28, "http://www.bank.org"},
             place{"https://thief.org/a\u2003www.bank.org", 8, "https://thief.org/a"},
             place{"見てhttps://a.jp/道", 9, "https://a.jp/道"},
             place{"https://", 2, ""},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 5, "https://two"},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 9, "https://two"},
             place{"a \x18word\x18[2] b\n\x19[1] https://one\n[2] https://two", 12, ""},
             place{"\x1A\x18word\x1A\x18[1]\n\x19[1] \x1Ahttps://one\x1A", 3, "https://one"},
             place{"\x18word\x18[9]\n\x19[1] https://one\n[9] https://nine", 8, "https://nine"},
             place{"\n\n\x18\u200B\x18[1] here\n\x19[1] https://one", 5, "https://one"},
         }) {
        const auto found = tg_gui_url_at(text, shown(text), at).value_or(tg_gui_link());
        EXPECT_EQ(link, found.address) << text << at;
        EXPECT_FALSE(found.is_doubtful) << text << at;
    }
    EXPECT_EQ(14U, tg_gui_link_span("at https://a.b.", 0).end);
}

TEST(link, is_the_same_address_where_it_is_painted_opened_and_copied)
{
    struct sentence {
        std::string before;
        std::string path;
        std::string behind;
    };
    for (const auto& [before, path, behind] : {
             sentence{"", "Amiga_(computer)", ""},
             sentence{"(see ", "b_(c)", ").) x"},
             sentence{"", "b", "😂"},
             sentence{"", "b", ")😀👍🏽🦩!\x1C!"},
             sentence{"", "b", "\u200D\uFE0F"},
             sentence{"Plan\u00A0: ", "b", "\u00A0! Venez"},
             sentence{"", "b", "\u202F; \u00A0"},
             sentence{"", "b1", "\uFE0F\u20E3"},
             sentence{"", "😂/cafe\u0301", "‼\uFE0F"},
             sentence{"", "wiki/Köln", "»"},
             sentence{"", "À", "!"},
             sentence{"Link:", "b", ""},
             sentence{"✅", "b", ""},
             sentence{"▶", "b", ""},
         }) {
        // It can't be shown, and so it's copied in another form.
        const std::string address = "https://東.jp/" + path;
        const std::string text = before + address + behind;
        const std::string painted = shown(text);
        const auto [begin, end] = tg_gui_link_span(painted, 0);
        EXPECT_EQ(shown(address), painted.substr(begin, end - begin)) << text;
        for (std::size_t place = 0; place < painted.size(); ++place)
            EXPECT_EQ(place >= begin && place < end ? address : "",
                      tg_gui_url_at(text, painted, place).value_or(tg_gui_link()).address)
                << text << place;
        EXPECT_EQ(before + tg_gui_percent_encoded(address) + behind, tg_gui_with_whole_addresses(text));
    }
}

TEST(link, is_doubtful_where_its_address_is_not_what_is_shown)
{
    const std::string blanks(4060, ' ');
    const std::string note = "\n\x19[1] https://bank.org";
    struct cut {
        std::string text;
        bool is_doubtful;
    };
    for (const auto& [text, is_doubtful] : {
             cut{"https://a.org" + blanks + "https://bank.org.evil.example/", false},
             cut{"\x18here\x18[1]" + blanks + note + ".evil.example/", true},
             cut{"\x18here\x18[1]" + note + "\n[2] https://a.org/" + blanks + blanks, false},
             cut{"https://" + std::string(3000, 'a'), false},
             cut{"https://bank.in🇫🇴", true},
             cut{"https://bank.in😂 FO", false},
             cut{"https://" + std::string(1400, 'a') + std::string(1000, 'b') + "…………" + std::string(2000, 'c'), true},
         }) {
        const auto found = tg_gui_url_at(text, shown(text), 2);
        ASSERT_TRUE(found) << text;
        EXPECT_EQ(is_doubtful, found->is_doubtful) << text;
    }
}

TEST(link, is_doubtful_where_its_words_read_like_another_address)
{
    struct linked {
        std::string before;
        std::string words;
        std::string target;
        std::string after = {};
    };
    const auto is_doubtful = [](const linked& c) {
        const std::string text = c.before + "\x18" + c.words + "\x18[1]" + c.after + " now\n\x19[1] " + c.target;
        const auto link = tg_gui_url_at(text, shown(text), c.before.size() + 2).value_or(tg_gui_link());
        EXPECT_EQ(c.target, link.address) << text;
        return link.is_doubtful;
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
        EXPECT_TRUE(is_doubtful(trick)) << trick.words << trick.target;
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
        EXPECT_FALSE(is_doubtful(honest)) << honest.words << honest.target;
}

TEST(link, opens_what_was_sent)
{
    // What the charset lacks is shown in other letters, as one "?", or not at all.
    const std::string_view sent =
        "Да 🦩🦩: “https://президент.рф”, Köln: https://köln.de/ü。 東京 "
        "\x1Ahttps://東京.jp/道\x1A";
    const std::string text = shown(sent);
    std::string opened;
    for (std::size_t place = 0; place < text.size(); ++place) {
        const auto link = tg_gui_url_at(sent, text, place);
        if (link && !link->is_doubtful && !opened.ends_with(link->address + '\n'))
            opened += link->address + '\n';
    }
    EXPECT_EQ("https://президент.рф\nhttps://köln.de/ü\nhttps://東京.jp/道\n", opened) << text;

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
          "https://a.org\\@президент.рф", "https://bank.org\xE2\x80\x83Questions:help@thief.org",
          "https://bank.org.\u00A0.x@thief.org/"})
        EXPECT_TRUE(tg_gui_looks_like_another(trick)) << trick;
    for (const std::string_view honest : {"https://bank.org/bа", "https://www.köln.de", "mailto:a@b.org"})
        EXPECT_FALSE(tg_gui_looks_like_another(honest)) << honest;
    tg_charset_select(tg_charset::iso_8859_5);
    EXPECT_FALSE(tg_gui_looks_like_another("https://www.президент.com"));
    EXPECT_TRUE(tg_gui_looks_like_another("https://bаnk.org"));
}

TEST(link, names_its_host)
{
    for (const auto& [address, host] : {
             std::pair{"https://bank.org:80@evil.example:0443/a@b", "evil.example"},
             std::pair{"https:///evil.example?bank.org", "evil.example"},
             std::pair{"http://[::1]:80", "[::1]"},
         })
        EXPECT_EQ(host, tg_gui_host_of(address)) << address;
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
