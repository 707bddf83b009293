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
    if (to.count < to.item_list.size()) {
        to.item_list[to.count++] = item;
        return;
    }
    const auto last_of_others = std::find_if(to.item_list.rbegin(), to.item_list.rend(),
                                             [](const tg_reaction_item& each) { return !each.chosen; });
    if (item.chosen && last_of_others != to.item_list.rend())
        *last_of_others = item;
}

}  // namespace

char32_t tg_reaction_parse_emoji(std::string_view text)
{
    constexpr std::string_view colour_selector = "\uFE0F";
    if (text.empty())
        return 0;
    std::string_view rest = text;
    const char32_t code_point = tg_mtproto_utf8_read_codepoint(rest);
    // Written back, a character that was badly encoded looks different.
    std::array<char, 5> encoded;
    const std::size_t length = tg_charset_utf8_put(code_point, encoded);
    const bool is_whole = length > 0 && text.substr(0, text.size() - rest.size()) == encoded.data();
    return is_whole && (rest.empty() || rest == colour_selector) ? code_point : 0;
}

tg_mtproto_tl_status tg_tl_take(tg_mtproto_tl_reader& in, tg_reaction& reaction)
{
    reaction = {};
    tg_api_object object;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read(in, object);
    if (status != tg_mtproto_tl_status::ok || !object.is(tg_id::reactionEmoji))
        return status;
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
        const tg_mtproto_tl_status status = tg_mtproto_tl_read(
            at, tg_tl_is{tg_id::reactionCount}, flags, tg_tl_if(flags, 0, tg_tl_skip<std::int32_t>()), reaction, count);
        if (status != tg_mtproto_tl_status::ok || count < 0)
            return status == tg_mtproto_tl_status::ok ? tg_mtproto_tl_status::invalid_data : status;
        if (count > 0)
            add(reactions, {reaction.code_point, static_cast<std::uint32_t>(count), tg_tl_has(flags, 0)});
        return status;
    };
    std::uint32_t flags = 0;
    const tg_mtproto_tl_status status = tg_mtproto_tl_read(
        in, tg_tl_is{tg_id::messageReactions}, flags, tg_tl_each(take_count),
        tg_tl_if(flags, 1, tg_tl_skip<tg_api_object>()), tg_tl_if(flags, 4, tg_tl_skip<tg_api_object>()));
    reactions.is_min = tg_tl_has(flags, 0);
    return status;
}
