// What the user typed, as a request takes it.
#pragma once

#include "tg_gui_markdown.hpp"
#include "tg_send_requests.hpp"
#include "tg_session.hpp"

// In UTF-8. What can't be converted goes as it stands; the room is one for all.
std::string_view tg_utf8_of_typed(const tg_session& session, std::string_view typed, std::span<char> room);
// For the longest text that a front end takes.
using tg_typed_room = std::array<char, 16385>;

// The text that goes out for this one in UTF-8, and the formatting that its markdown stands for. Both may point
// into either text.
std::string_view tg_gui_markdown_for_send(const tg_session& session, std::string_view typed, tg_gui_styled_text& styled,
                                          tg_send_entities& entities);
