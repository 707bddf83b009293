#include "tg_gui_markdown.hpp"

#include <gtest/gtest.h>

namespace {

// "text|kind start-end detail|..."
std::string parsed(std::string_view typed)
{
    tg_gui_styled_text styled;
    tg_gui_markdown_parse(typed, styled);
    std::string result(styled.text);
    for (const tg_gui_style_run& run : styled.runs())
        result += "|" + std::to_string(run.style) + " " + std::to_string(run.start) + "-" + std::to_string(run.end) +
                  (run.detail.empty() ? "" : " ") + std::string(run.detail);
    return result;
}

}  // namespace

TEST(markdown, becomes_styles)
{
    for (const auto& [typed, result] : {
             std::pair{"**bold**", "bold|1 0-4"},
             std::pair{"a**b**c", "a**b**c"},
             std::pair{"** a** **b **", "** a** **b **"},
             std::pair{"x __i__, ~~s~~ ||p|| ++u++.", "x i, s p u.|2 2-3|5 5-6|6 7-8|8 9-10"},
             std::pair{"`a*b*`", "a*b*|3 0-4"},
             std::pair{"**a __b__ c**", "a b c|1 0-5|2 2-3"},
             std::pair{"~~a ~~b~~", "a ~~b|5 0-5"},
             std::pair{"***a**", "*a|1 1-2"},
             std::pair{"**a\nb**", "**a\nb**"},
             std::pair{"```ini\na=1\n```", "a=1|4 0-3 ini"},
             std::pair{"```\na\nb\n```", "a\nb|4 0-3"},
             std::pair{"see [site](https://abc)!", "see site!|7 4-8 https://abc"},
             std::pair{"[site] (https://abc)", "[site] (https://abc)"},
             std::pair{"[site](ftp://abc)", "[site](ftp://abc)"},
             std::pair{"  **b**", "b|1 0-1"},
             std::pair{"**b**.com", "**b**.com"},
         })
        EXPECT_EQ(result, parsed(typed)) << typed;
}

TEST(markdown, becomes_as_many_styles_as_a_message_can_have)
{
    std::string typed;
    std::string result;
    std::string styles;
    for (int place = 0; place < 200; place += 2) {
        typed += "**b** ";
        result += "b ";
        styles += "|1 " + std::to_string(place) + '-' + std::to_string(place + 1);
    }
    EXPECT_EQ(result + styles, parsed(typed));
}

TEST(message_parts, end_between_lines_or_words)
{
    struct piece {
        std::string text;
        std::size_t length;
        std::size_t next;
    };
    for (const auto& [text, length, next] : {
             piece{"short", 5, 5},
             piece{"aaaaaa\nbb cccc", 6, 7},
             piece{"aaaaaa bbb cccc", 10, 11},
             piece{"aaaaaaaaaaaaaa", 10, 10},
             piece{"aaaaaaaaa\x80!bbb", 9, 9},
             piece{"aaa   \n  bbbbbbbbbbbb", 3, 9},
         }) {
        const tg_gui_message_piece part = tg_gui_message_part(text, 10);
        EXPECT_EQ(length, part.length) << text;
        EXPECT_EQ(next, part.next) << text;
    }
    EXPECT_EQ(3U, tg_gui_message_parts("aaaaaaaaaa bbbbbbbbbb cccc", 10));
    EXPECT_EQ(0U, tg_gui_message_parts(" \n ", 10));
}

TEST(markdown, says_what_came_from_telegram)
{
    using enum tg_entity_kind;
    struct message {
        std::string_view words;
        std::vector<tg_message_entity> entities;
        std::string_view typed;
        bool keeps_formatting = true;
    };
    const tg_message_entity code_block{.kind = code, .offset = 0, .length = 5, .detail = "c++", .is_block = true};
    for (const message& each : {
             message{"plain", {}, "plain"},
             message{"👍 bold it", {{bold, 3, 7}, {italic, 8, 2}}, "👍 **bold __it__**"},
             message{"both", {{bold, 0, 4}, {strike, 0, 4}}, "**~~both~~**"},
             message{"Привет", {{link, 0, 6, "https://a.example/"}}, "[Привет](https://a.example/)"},
             message{"a\nb+c", {code_block}, "```c++\na\nb+c\n```"},
             message{"a\nb", {{.kind = code, .offset = 0, .length = 3, .is_block = true}}, "```\na\nb\n```"},
             message{"a\nb", {{.kind = code, .offset = 0, .length = 1, .is_block = true}}, "```\na\n```\nb"},
             message{"a b", {{.kind = code, .offset = 2, .length = 1, .is_block = true}}, "a ```b```"},
             // What markdown would take for something else.
             message{"a **b**", {}, "a **b**", false},
             message{"mid", {{bold, 1, 1}}, "mid", false},
             message{"site", {{link, 0, 4, "tg://user?id=1"}}, "site", false},
         }) {
        tg_message_entities entities;
        std::ranges::copy(each.entities, entities.list.begin());
        entities.count = each.entities.size();
        const tg_gui_typed_form form = tg_gui_edit_text(each.words, entities, true);
        EXPECT_EQ(each.typed, form.text);
        EXPECT_EQ(each.keeps_formatting, form.keeps_formatting) << each.words;
        EXPECT_EQ(each.words, tg_gui_edit_text(each.words, entities, false).text);
    }
}
