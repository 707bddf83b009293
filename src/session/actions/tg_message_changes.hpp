// Editing, deleting and forwarding messages of the open chat.
#pragma once

#include "tg_session.hpp"

// Before the user edits a message: `session.edited` is what its author wrote, and whom it mentions by name is kept, so
// that the new text does, too.
[[nodiscard]] tg_outcome tg_gui_session_edit_begin(tg_session& session, std::uint32_t message_id);
// The text is as the front end lets it be typed.
[[nodiscard]] tg_outcome tg_gui_session_edit(tg_session& session, std::uint32_t message_id, std::string_view text);

// Up to 100. In channels, messages are always deleted for everyone.
[[nodiscard]] tg_outcome tg_gui_session_delete_list(tg_session& session, std::span<const std::uint32_t> message_ids,
                                                    bool for_all);
inline tg_outcome tg_gui_session_delete(tg_session& session, std::uint32_t message_id)
{
    return tg_gui_session_delete_list(session, {&message_id, 1}, true);
}

// Up to 100.
[[nodiscard]] tg_outcome tg_gui_session_forward_list(tg_session& session, std::span<const std::uint32_t> message_ids,
                                                     const tg_peer& to);
inline tg_outcome tg_gui_session_forward(tg_session& session, std::uint32_t message_id, const tg_peer& to)
{
    return tg_gui_session_forward_list(session, {&message_id, 1}, to);
}
