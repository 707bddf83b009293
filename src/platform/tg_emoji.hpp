// Emoji in display text. The chat window draws those of its sheet; there a code of two bytes
// stands for each, 0x80 or 0x81 and a printable byte. Elsewhere they are emoticons.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

// The emoji of the sheet, in its order.
extern const std::u32string_view tg_emoji_sheet_codepoints;

// Nothing above 185, the last index that a code can hold.
std::optional<std::array<char, 2>> tg_gui_emoji_encode(std::uint32_t index);
// The index of the code that begins at the position. The sheet may be shorter.
std::optional<std::uint32_t> tg_gui_emoji_pair_at(std::string_view text, std::size_t position);
std::optional<std::uint32_t> tg_gui_emoji_index_of(char32_t code_point);

// Empty for an emoji without one.
std::string_view tg_mtproto_display_emoticon(char32_t code_point);
// The emoticon of an emoji of the sheet; "?" where there is none.
std::string_view tg_gui_session_emoji_text(std::uint32_t index);
