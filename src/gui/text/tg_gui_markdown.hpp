// The small markdown of the composer: **bold**, __italic__, `code`, ~~struck~~, ||spoiler||,
// ++underlined++, [words](https://...) and blocks of code between lines of three backticks, perhaps
// with a language. It becomes formatting for the service, and formatting becomes markdown
// again when a message is edited.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "tg_entities.hpp"
#include "tg_text.hpp"

struct tg_gui_style_run {
    // The numbers are those by which a request knows them.
    enum kind : std::uint32_t { bold = 1, italic, code, pre, strike, spoiler, link, underline };

    kind style = bold;
    // Bytes of the text without markdown.
    std::size_t start = 0;
    std::size_t end = 0;
    std::string_view detail = {};  // a link's address, or a language; a part of the typed text

    bool operator==(const tg_gui_style_run&) const = default;
};

using tg_typed_text = tg_plain_text<16384>;

struct tg_gui_styled_text {
    tg_typed_text text;
    std::array<tg_gui_style_run, 100> run_list{};
    std::size_t run_count = 0;

    std::span<const tg_gui_style_run> runs() const { return std::span(run_list).first(run_count); }
};

// For sending, from UTF-8. False when nothing is formatted.
bool tg_gui_markdown_parse(std::string_view typed, tg_gui_styled_text& styled);
// What to type, in UTF-8, for a text that came from Telegram.
struct tg_gui_typed_form {
    std::string text = {};
    bool keeps_formatting = false;  // markdown can say all of it
};
tg_gui_typed_form tg_gui_edit_text(std::string_view words, const tg_message_entities& entities, bool markdown_is_on);

// --- long texts go out as several messages ---

// The length of the first message, which ends between lines or words where it can.
struct tg_gui_message_piece {
    std::size_t length = 0;
    std::size_t next = 0;  // where the following one begins
};
tg_gui_message_piece tg_gui_message_part(std::string_view text, std::size_t limit);
bool tg_gui_message_part_blank(std::string_view text);
// How many there are, without blank ones.
std::size_t tg_gui_message_parts(std::string_view text, std::size_t limit);
