/*
 * Turns the reactions that the service sends into small records keyed by code point, and holds the
 * two tables of emoji that the program offers. The `tg_tl_take` overloads build on each other
 * through `tg_mtproto_tl_read`: an update reads a message's reactions, these read single ones, and
 * the chat scan reads single ones too, so an emoji is judged in one place,
 * `tg_reaction_parse_emoji`. What has no single code point becomes 0 rather than an error, and the
 * caller decides whether a 0 is kept. Both overloads and the chat scan clear their result before
 * they read.
 */
#include "tg_reactions.hpp"

#include <algorithm>

#include "tg_api_ids.hpp"
#include "tg_api_objects.hpp"
#include "tg_charset.hpp"
#include "tg_display.hpp"

namespace {

// Keeps the user's own choice also when there is room for others only.
void add(tg_message_reactions& to, const tg_reaction_item& item)
{
    // While there is room, items keep the order in which they were read.
    if (to.count < to.item_list.size()) {
        to.item_list[to.count++] = item;
        return;
    }
    // Searched from the back, so the latest of the others gives way: with four kept and only the
    // last one chosen, the third is overwritten. When all four are chosen there is nothing to
    // replace, and the new one is dropped.
    const auto last_of_others = std::find_if(to.item_list.rbegin(), to.item_list.rend(),
                                             [](const tg_reaction_item& each) { return !each.chosen; });
    if (item.chosen && last_of_others != to.item_list.rend())
        *last_of_others = item;
}

}  // namespace

const std::array<tg_quick_reaction, 10> tg_quick_reactions{{
    {0x1F44D, "Thumbs up"},
    {0x2764, "Heart"},
    {0x1F525, "Fire"},
    {0x1F923, "Laughing"},
    {0x1F631, "Shocked"},
    {0x1F622, "Sad"},
    {0x1F389, "Party"},
    {0x1F64F, "Pray"},
    {0x1F44F, "Clap"},
    {0x1F44C, "OK"},
}};

// Code points stand without the colour selector, just as `tg_reaction_parse_emoji` returns them,
// so that 0x2764 here equals a heart that was sent with it. Keywords have to differ, since the
// search stops at the first match. The size is also part of the declaration in the header and has
// to change along with the rows.
const std::array<tg_standard_reaction, 69> tg_reaction_standard_table{{
    {0x2764, "heart"},        {0x1F44D, "up"},         {0x1F44E, "down"},       {0x1F525, "fire"},
    {0x1F970, "love"},        {0x1F44F, "clap"},       {0x1F601, "grin"},       {0x1F914, "think"},
    {0x1F92F, "mindblown"},   {0x1F631, "surprise"},   {0x1F92C, "swear"},      {0x1F622, "sad"},
    {0x1F389, "party"},       {0x1F929, "starstruck"}, {0x1F92E, "vomit"},      {0x1F4A9, "poo"},
    {0x1F64F, "pray"},        {0x1F44C, "ok"},         {0x1F54A, "dove"},       {0x1F921, "clown"},
    {0x1F971, "yawn"},        {0x1F974, "woozy"},      {0x1F60D, "hearteyes"},  {0x1F433, "whale"},
    {0x1F31A, "moon"},        {0x1F32D, "hotdog"},     {0x1F4AF, "hundred"},    {0x1F923, "laugh"},
    {0x26A1, "zap"},          {0x1F34C, "banana"},     {0x1F3C6, "trophy"},     {0x1F494, "broken"},
    {0x1F928, "eyebrow"},     {0x1F610, "neutral"},    {0x1F353, "strawberry"}, {0x1F37E, "champagne"},
    {0x1F48B, "kiss"},        {0x1F595, "finger"},     {0x1F608, "devil"},      {0x1F634, "sleep"},
    {0x1F62D, "cry"},         {0x1F913, "nerd"},       {0x1F47B, "ghost"},      {0x1F440, "eyes"},
    {0x1F383, "pumpkin"},     {0x1F648, "seenoevil"},  {0x1F607, "angel"},      {0x1F628, "fear"},
    {0x1F91D, "handshake"},   {0x270D, "write"},       {0x1F917, "hug"},        {0x1FAE1, "salute"},
    {0x1F385, "santa"},       {0x1F384, "tree"},       {0x2603, "snowman"},     {0x1F485, "nails"},
    {0x1F92A, "zany"},        {0x1F5FF, "moai"},       {0x1F192, "cool"},       {0x1F498, "cupid"},
    {0x1F649, "hearnoevil"},  {0x1F984, "unicorn"},    {0x1F618, "blowkiss"},   {0x1F48A, "pill"},
    {0x1F64A, "speaknoevil"}, {0x1F60E, "sunglasses"}, {0x1F47E, "alien"},      {0x1F937, "shrug"},
    {0x1F621, "angry"},
}};

char32_t tg_reaction_parse_emoji(std::string_view text)
{
    constexpr std::string_view colour_selector = "\uFE0F";
    if (text.empty())
        return 0;
    std::string_view rest = text;
    // Moves `rest` behind the character, so the difference of the two sizes is the number of bytes
    // it took.
    const char32_t code_point = tg_mtproto_utf8_read_codepoint(rest);
    // Written back, a character that was badly encoded looks different.
    std::array<char, 5> encoded;
    const std::size_t length = tg_charset_utf8_put(code_point, encoded);
    // `encoded` starts out uninitialised, so it may only be compared once `length` says that
    // something was written.
    const bool is_whole = length > 0 && text.substr(0, text.size() - rest.size()) == encoded.data();
    // A second emoji, a skin tone or a joiner leaves more in `rest` than the selector, and the
    // whole text then counts as 0. For a heart, E2 9D A4 EF B8 8F leaves just the selector and
    // gives 0x2764.
    return is_whole && (rest.empty() || rest == colour_selector) ? code_point : 0;
}

tg_plain_text<5> tg_reaction_encode(char32_t code_point)
{
    // Below this, UTF-8 is plain ASCII. Such values, 0 among them, leave the zeroed array as it
    // is, and the text comes out empty.
    constexpr char32_t first_emoji = 0x80;
    std::array<char, 5> emoji{};
    if (code_point >= first_emoji)
        tg_charset_utf8_put(code_point, emoji);
    return tg_plain_text<5>(emoji.data());
}

char32_t tg_reaction_standard_find(std::string_view keyword)
{
    const auto* const found = std::ranges::find(tg_reaction_standard_table, keyword, &tg_standard_reaction::keyword);
    // 0 can stand for "not found" because no row has it as its code point.
    return found != tg_reaction_standard_table.end() ? found->code_point : 0;
}

char32_t tg_reaction_choice_cp(const tg_message_reactions& reactions, char32_t code_point)
{
    // Both have to hold: a reaction that only others chose is sent as usual. If the user chose the
    // heart, picking the heart gives 0 and picking fire gives 0x1F525.
    const bool is_chosen = std::ranges::any_of(reactions.items(), [code_point](const tg_reaction_item& item) {
        return item.chosen && item.code_point == code_point;
    });
    return is_chosen ? 0 : code_point;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_reaction& reaction)
{
    reaction = {};
    tg_api_object object;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read(in, object);
    // A custom or paid reaction is read whole and returns ok with code point 0, so a list that
    // contains one can still be read to its end.
    if (status != tg_mtproto_tl_status::ok || !object.is(tg_id::reactionEmoji))
        return status;
    // The emoji is read from the object's own bytes; `in` already stands behind the object.
    tg_mtproto_tl_reader body{object.body};
    std::string_view emoji;
    const tg_mtproto_tl_status read = tg_mtproto_tl_read(body, emoji);
    reaction.code_point = tg_reaction_parse_emoji(emoji);
    return read;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_message_reactions& reactions)
{
    reactions = {};
    const auto take_count = [&](tg_mtproto_tl_reader& at) {
        std::uint32_t flags = 0;
        tg_reaction reaction;
        std::int32_t count = 0;
        // `flags` is filled by the same call that tests it, so it has to come before the parts
        // that depend on it. Bit 0 announces a number that isn't kept, but its presence marks the
        // reaction as the user's own.
        const tg_mtproto_tl_status status = tg_mtproto_tl_read(
            at, tg_tl_is{tg_id::reactionCount}, flags, tg_tl_if(flags, 0, tg_tl_skip<std::int32_t>()), reaction, count);
        // A negative count would turn into a huge one in the cast below, so it makes the whole
        // list invalid.
        if (status != tg_mtproto_tl_status::ok || count < 0)
            return status == tg_mtproto_tl_status::ok ? tg_mtproto_tl_status::invalid_data : status;
        // Reactions without a code point are kept here with their count; only those that nobody
        // has are left out.
        if (count > 0)
            add(reactions, {reaction.code_point, static_cast<std::uint32_t>(count), tg_tl_has(flags, 0)});
        return status;
    };
    std::uint32_t flags = 0;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read(
        in, tg_tl_is{tg_id::messageReactions}, flags, tg_tl_each(take_count),
        tg_tl_if(flags, 1, tg_tl_skip<tg_api_object>()), tg_tl_if(flags, 4, tg_tl_skip<tg_api_object>()));
    // Has to come before the reset below, which clears this mark too when the reading failed.
    reactions.is_min = tg_tl_has(flags, 0);
    // Some of them would look like all.
    if (status != tg_mtproto_tl_status::ok)
        reactions = {};
    return status;
}

tg_mtproto_tl_status tg_mtproto_read_update_message_reactions(tg_mtproto_tl_reader& in, tg_reactions_update& update)
{
    std::uint32_t flags = 0;
    const tg_mtproto_tl_status status =
        tg_mtproto_tl_read(in, flags, update.peer, update.message_id, tg_tl_if(flags, 0, tg_tl_skip<std::uint32_t>()),
                           tg_tl_if(flags, 1, tg_tl_skip<tg_peer>()), update.reactions);
    // The peer is read even when it is dropped, because the reactions come behind it. Without a
    // peer the update can't be mistaken for one about the whole chat.
    if (tg_tl_has(flags, 1))
        update.peer = {};
    return status;
}

bool tg_mtproto_scan_chat_reactions(const tg_mtproto_rpc_result& chat, tg_allowed_reactions& allowed)
{
    using kind = tg_allowed_reactions::kind;
    allowed = {};
    const auto take_one = [&allowed](tg_mtproto_tl_reader& in) {
        tg_reaction reaction;
        const tg_mtproto_tl_status status = tg_mtproto_tl_read(in, reaction);
        // Looked up anew for each reaction, since the span covers only what is listed so far.
        // Repeated ones, those with code point 0 and whatever exceeds the 72 places are passed
        // over without an error.
        const std::span<const char32_t> listed = allowed.listed();
        const bool is_new = std::ranges::find(listed, reaction.code_point) == listed.end();
        if (reaction.code_point != 0 && is_new && allowed.count < allowed.list.size())
            allowed.list[allowed.count++] = reaction.code_point;
        return status;
    };
    tg_api_visitor objects(chat, {tg_id::chatReactionsNone, tg_id::chatReactionsAll, tg_id::chatReactionsSome});
    for (tg_api_found found; objects.next(found);) {
        std::uint32_t flags = 0;
        const tg_tl_is constructor{found.constructor};
        // Has nothing behind its constructor to check, so the find itself is the answer.
        if (found.constructor == tg_id::chatReactionsNone) {
            allowed.mode = kind::none;
            return true;
        }
        if (found.constructor == tg_id::chatReactionsAll) {
            // Only bit 0 may be set; with any other the search goes on. The mode needs no change,
            // as `all` is what the reset left.
            if (tg_mtproto_tl_read(found.in, constructor, flags) == tg_mtproto_tl_status::ok && flags <= 1)
                return true;
        } else if (tg_mtproto_tl_read(found.in, constructor, tg_tl_each(take_one)) == tg_mtproto_tl_status::ok) {
            // Holds also when nothing could be listed: a chat with custom emoji only ends up as
            // `listed` with a count of 0, which isn't the same as `all`.
            allowed.mode = kind::listed;
            return true;
        }
        // A list that broke off may have left some entries, which must not mix with those of the
        // next find.
        allowed = {};
    }
    // `allowed` is back at its defaults here, so its mode reads `all`; only the result tells that
    // nothing was found.
    return false;
}
