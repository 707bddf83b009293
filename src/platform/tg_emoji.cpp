/*
 * Converts between an emoji, its index in the sheet, the two-byte code for that index and an
 * emoticon. The index links the first three: a search in the sheet gives it, encoding makes two
 * bytes of it, and reading a pair from display text gives it back. Emoticons are found by code
 * point instead, so a character needs no place in the sheet to have one.
 */
#include "tg_emoji.hpp"

#include "tg_text.hpp"

// Sixteen to a line. Stored files name emoji by their place in here: append, never reorder.
const std::u32string_view tg_emoji_sheet_codepoints =
    U"☺😀🙂😊😌😁😃😄😅😆😂🤣😉😛😜😝"
    U"☹🙁😞😢😭😮😲😗😘😙😚❤♥💙💚💛"
    U"💜🖤🤍🤎🧡💓💕💖💗💘💝💞💟😍🥰💔"
    U"👍👎✅✔❌✖⭐🌟😎😇😠😡😤😔😕🤐"
    U"🤔😬😨😱😯😵👌😴🥱😪😓😩😫🥺😏😋"
    U"🤤🙄😒😳🎉🎊🥳🙌🙋🔥💪👏🤗💯✨🤷"
    U"👀👋🤝✌🤞🙏💩❗❕❓❔🌹💐🤯🤬🤩"
    U"🤮🕊🤡🥴🐳🌚🌭⚡🍌🏆🤨😐🍓🍾💋🖕"
    U"😈🤓👻🎃🙈✍🫡🎅🎄☃💅🤪🗿🆒🙉🦄"
    U"💊🙊👾";

namespace {

// The second byte of a code is printable and no "@", which leaves 93 of them.
constexpr std::uint32_t codes_per_lead = 93;
// Two first bytes with 93 second bytes each make 186 codes, for the indexes 0 to 185.
constexpr std::uint32_t code_count = 2 * codes_per_lead;

// All characters of the second text share the first one. The longest texts have nine characters; a
// longer one also concerns the size of tg_display_character.
struct emoticon {
    std::string_view text;
    std::u32string_view emoji;
};

// clang-format off
constexpr emoticon emoticons[] = {
    {":)", U"☺😀😊😌🙂"},
    {":(", U"☹😓😞😢😩😪😫🙁🥺"},
    {":D", U"😁😃😄😅😆"},
    {":'D", U"😂🤣"},
    {";)", U"😉😏"},
    {":P", U"😋😛😜😝🤤"},
    {":*", U"💋😗😘😙😚"},
    {":O", U"😨😮😯😱😲😳😵"},
    {":/", U"😒😔😕😬🙄🤐🤔"},
    {":|", U"😐"},
    {":'(", U"😭"},
    {">:(", U"😠😡😤"},
    {">:)", U"😈"},
    {"O:)", U"😇"},
    {"8)", U"😎"},
    {"o_O", U"🤨"},
    {"o7", U"🫡"},
    {"<3", U"♥❤💓💕💖💗💘💙💚💛💜💝💞💟🖤😍🤍🤎🥰🧡"},
    {"</3", U"💔"},
    {"\\o/", U"🎉🎊🙋🙌🥳"},
    {"<-", U"←⬅"},
    {"->", U"→➡"},
    {"v", U"✅✌✓✔🤞"},
    {"x", U"✖❌"},
    {"*", U"✨⭐🌟"},
    {"?", U"❓❔"},
    {"!", U"❕❗"},
    {"(zzz)", U"😴🥱"},
    {"(snowman)", U"☃"}, {"(zap)", U"⚡"}, {"(write)", U"✍"}, {"(cool)", U"🆒"},
    {"(moon)", U"🌚"}, {"(hotdog)", U"🌭"}, {"(rose)", U"🌹💐"}, {"(banana)", U"🍌"},
    {"(berry)", U"🍓"}, {"(cheers)", U"🍾"}, {"(pumpkin)", U"🎃"}, {"(xmas)", U"🎄"},
    {"(santa)", U"🎅"}, {"(trophy)", U"🏆"}, {"(whale)", U"🐳"}, {"(eyes)", U"👀"},
    {"(wave)", U"👋"}, {"(ok)", U"👌"}, {"(y)", U"👍"}, {"(n)", U"👎"},
    {"(clap)", U"👏"}, {"(ghost)", U"👻"}, {"(alien)", U"👾"}, {"(nails)", U"💅"},
    {"(pill)", U"💊"}, {"(poo)", U"💩"}, {"(flex)", U"💪"}, {"(100)", U"💯"},
    {"(fire)", U"🔥"}, {"(dove)", U"🕊"}, {"(finger)", U"🖕"}, {"(moai)", U"🗿"},
    {"(nosee)", U"🙈"}, {"(nohear)", U"🙉"}, {"(nospeak)", U"🙊"}, {"(pray)", U"🙏"},
    {"(nerd)", U"🤓"}, {"(hug)", U"🤗"}, {"(shake)", U"🤝"}, {"(clown)", U"🤡"},
    {"(stars)", U"🤩"}, {"(zany)", U"🤪"}, {"(swear)", U"🤬"}, {"(puke)", U"🤮"},
    {"(boom)", U"🤯"}, {"(shrug)", U"🤷"}, {"(woozy)", U"🥴"}, {"(unicorn)", U"🦄"},
};
// clang-format on

}  // namespace

std::optional<std::array<char, 2>> tg_gui_emoji_encode(std::uint32_t index)
{
    if (index >= code_count)
        return std::nullopt;
    const std::uint32_t rest = index % codes_per_lead;
    // From index 31 on, the second byte moves up by one to pass over "@": 30 gives "?", 31 gives
    // "A" and 92 gives "~". Index 100 is 93 + 7, so its code is 0x81 and "(".
    const std::uint32_t second = '!' + rest;
    return std::array{static_cast<char>(0x80 + index / codes_per_lead),
                      static_cast<char>(second < '@' ? second : second + 1)};
}

std::optional<std::uint32_t> tg_gui_emoji_pair_at(std::string_view text, std::size_t position)
{
    // The tests of the size come first, as the last one reads the byte behind the position.
    if (position >= text.size() || text.size() - position < 2 || !tg_is_emoji_code(text[position], text[position + 1]))
        return std::nullopt;
    const std::uint32_t second = static_cast<std::uint8_t>(text[position + 1]);
    // Undoes the step over "@": "A" is 0x41 - 0x21 - 1 = 31, or 31 + 93 = 124 behind 0x81.
    const std::uint32_t index = second - '!' - (second > '@' ? 1 : 0);
    return text[position] == '\x80' ? index : index + codes_per_lead;
}

std::optional<std::uint32_t> tg_gui_emoji_index_of(char32_t code_point)
{
    const std::size_t index = tg_emoji_sheet_codepoints.find(code_point);
    return index != std::u32string_view::npos ? std::optional(static_cast<std::uint32_t>(index)) : std::nullopt;
}

std::string_view tg_mtproto_display_emoticon(char32_t code_point)
{
    // If a character stood in two rows, the first would win.
    for (const emoticon& candidate : emoticons)
        if (candidate.emoji.find(code_point) != std::u32string_view::npos)
            return candidate.text;
    return {};
}

std::string_view tg_gui_session_emoji_text(std::uint32_t index)
{
    // An index read from display text may lie beyond the sheet, so it is tested before it is used.
    if (index >= tg_emoji_sheet_codepoints.size())
        return "?";
    const std::string_view text = tg_mtproto_display_emoticon(tg_emoji_sheet_codepoints[index]);
    return text.empty() ? "?" : text;
}
