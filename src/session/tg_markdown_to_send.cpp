/*
 * Turns typed markdown into plain text and styles for a request; without a window, with the option
 * off or where the parser gives false, the text goes out as typed.
 */
#include "tg_markdown_to_send.hpp"

#include "tg_display.hpp"
#include "tg_entities.hpp"
#include "tg_log.hpp"

std::string_view tg_utf8_of_typed(const tg_session& session, std::string_view typed, std::span<char> room)
{
    return session.state() != nullptr && tg_mtproto_latin1_to_utf8(typed, room) ? room.data() : typed;
}

std::string_view tg_gui_markdown_for_send(const tg_session& session, std::string_view typed, tg_gui_styled_text& styled,
                                          tg_send_entities& entities)
{
    const tg_gui_state* const state = session.state();
    if (state == nullptr || !state->options.markdown || !tg_gui_markdown_parse(typed, styled))
        return typed;
    const std::string_view text = styled.text;
    // Runs count bytes of UTF-8, a request counts UTF-16 units: where "é " stands in front, ASCII
    // text at bytes 3 to 7 gets offset 2 and length 4.
    for (const tg_gui_style_run& run : styled.runs())
        entities.add(tg_send_style{static_cast<tg_send_style::kind>(run.style),
                                   tg_utf16_length(text.substr(0, run.start)),
                                   tg_utf16_length(text.substr(run.start, run.end - run.start)), run.detail});
    tg_gui_log("send: formatting markers became styles");
    return text;
}
