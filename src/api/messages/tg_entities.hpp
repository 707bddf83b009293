// The formatting of a message. The service sends it beside the text; here it becomes a part of the
// text, as single bytes (`tg_marker`), so that whatever is shown carries it along:
//
//   a styled run         between two equal bytes; runs may overlap
//   code in a language   the byte, the language, `tg_marker_note`, a line feed, the code, the byte
//   a link               the byte, the words, the byte, "[1]"; its target stands at the very end of
//                        the text: a line feed, `tg_marker_note`, "[1] https://...", hidden with the words
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "tg_markers.hpp"
#include "tg_mtproto_tl.hpp"

enum class tg_entity_kind : std::uint8_t {
    none,
    bold,
    italic,
    code,
    strike,
    spoiler,
    link,
    underline,
    mention,
    foreign
};

struct tg_message_entity {
    tg_entity_kind kind = tg_entity_kind::none;
    // In UTF-16 units.
    std::uint32_t offset = 0;
    std::uint32_t length = 0;
    // A link's target or a code block's language; a part of the answer.
    std::string_view detail = {};
    std::uint64_t user_id = 0;  // of a mention
    bool is_block = false;      // of code
};

struct tg_message_entities {
    std::array<tg_message_entity, 100> list{};  // more than that no message has
    std::size_t count = 0;
    std::array<tg_message_entity, 20> mentions{};  // of people by name, who look like any text
    std::size_t mention_count = 0;
    bool has_foreign = false;  // there is formatting that nobody here can write: quotes, and emoji of one's own

    std::span<tg_message_entity> items() { return std::span(list).first(count); }
    std::span<const tg_message_entity> items() const { return std::span(list).first(count); }
};
tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_message_entities& entities);

// How long a text is by the service's count, and where in it a byte stands that the service counts to.
std::uint32_t tg_utf16_length(std::string_view text);
std::size_t tg_byte_of_utf16(std::string_view text, std::uint64_t unit);

using tg_message_text = tg_utf8_text<8192>;

// Puts the markers into a text. Links whose target is seen anyway, in the text or in what will be
// shown beside it, stay plain. What doesn't fit into `room` bytes is left out: first the targets of
// links, then the text's end.
void tg_apply_entity_markers(tg_message_text& text, std::span<const tg_message_entity> entities,
                             std::size_t room = tg_message_text::capacity() + 1, std::string_view also_shown = {});

// The text with markers for its spoilers alone.
tg_message_text tg_with_spoilers(std::string_view text, const tg_message_entities& entities);

// Somebody whom a message mentions by name. When the message is changed, he has to be mentioned again.
struct tg_mention_name {
    std::uint64_t user_id = 0;
    tg_utf8_text<64> name;
};
// From the text as it came, without markers.
std::vector<tg_mention_name> tg_mtproto_mention_capture(std::string_view text, const tg_message_entities& entities);
