// What Telegram keeps ready to be sent: stickers, GIFs; and places on the earth.
#pragma once

#include "tg_location.hpp"
#include "tg_session.hpp"

// Up to twelve, into `session.lists.media`.
enum class tg_media_kind { stickers, gifs };
[[nodiscard]] tg_outcome tg_gui_session_media_list(tg_session& session, tg_media_kind kind);
// For a menu, in UTF-8.
tg_utf8_text<168> tg_gui_session_media_label(const tg_session& session, std::size_t place, tg_media_kind kind);

// To the open chat.
[[nodiscard]] tg_outcome tg_gui_session_media_send(tg_session& session, std::size_t place);
[[nodiscard]] tg_outcome tg_gui_session_send_location(tg_session& session, const tg_location& location);
