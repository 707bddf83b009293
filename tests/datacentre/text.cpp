#include "text.hpp"

#include <algorithm>
#include <cctype>

#include "methods.hpp"

namespace {

bool belongs_to_name(unsigned char c)
{
    return std::isalnum(c) || c == '_';
}

// The names behind an @, whether somebody has them or not.
void add_mentions(std::string_view text, tl::list& entities)
{
    for (std::size_t at = text.find('@'); at != text.npos; at = text.find('@', at + 1)) {
        const auto end =
            std::find_if_not(text.begin() + static_cast<std::ptrdiff_t>(at) + 1, text.end(), belongs_to_name);
        const auto length = static_cast<std::size_t>(end - text.begin()) - at;
        if (length > 5 && (at == 0 || !belongs_to_name(static_cast<unsigned char>(text[at - 1]))))
            entities.push_back(
                tl::object("messageEntityMention", {{"offset", utf16_length(text.substr(0, at))}, {"length", length}}));
    }
}

}  // namespace

void check_text(std::string_view text, bool has_file)
{
    constexpr std::size_t longest_text = 4096;
    constexpr std::size_t longest_caption = 1024;
    const std::size_t length = characters_in(text);
    if (length == 0 && !has_file)
        throw refusal{400, "MESSAGE_EMPTY"};
    if (length > (has_file ? longest_caption : longest_text))
        throw refusal{400, has_file ? "MEDIA_CAPTION_TOO_LONG" : "MESSAGE_TOO_LONG"};
}

std::size_t characters_in(std::string_view text)
{
    return static_cast<std::size_t>(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}

std::size_t utf16_length(std::string_view text)
{
    // What takes four bytes in UTF-8 takes two units.
    return characters_in(text) +
           static_cast<std::size_t>(std::ranges::count_if(text, [](char c) { return (c & 0xF8) == 0xF0; }));
}

bool holds(std::string_view text, std::string_view words)
{
    const auto same = [](unsigned char one, unsigned char other) { return std::tolower(one) == std::tolower(other); };
    return words.empty() || std::search(text.begin(), text.end(), words.begin(), words.end(), same) != text.end();
}

tl::value entities_of(const view& writer, std::string_view text, const tl::value& sent)
{
    constexpr std::size_t most_entities = 100;
    const auto end = static_cast<std::int64_t>(utf16_length(text));
    if (sent.items().size() > most_entities)
        throw refusal{400, "ENTITIES_TOO_LONG"};
    tl::list entities;
    for (const tl::value& each : sent.items()) {
        const std::int64_t offset = each["offset"].number();
        const std::int64_t length = each["length"].number();
        if (offset < 0 || length <= 0 || offset > end || length > end - offset)
            throw refusal{400, "ENTITY_BOUNDS_INVALID"};
        entities.push_back(each);
        if (each.name() == "inputMessageEntityMentionName")
            entities.back() =
                tl::object("messageEntityMentionName",
                           {{"offset", offset}, {"length", length}, {"user_id", writer.person_of(each["user_id"]).id}});
    }
    add_mentions(text, entities);
    return entities.empty() ? tl::value() : tl::value(entities);
}
