// Pages of Telegram's chat lists, the main one and the archive.
#pragma once

#include <algorithm>

#include "tg_dialog_requests.hpp"
#include "tg_session.hpp"

inline constexpr std::uint32_t tg_dialogs_per_page = 30;

[[nodiscard]] tg_outcome tg_read_dialogs(tg_session& session, std::uint32_t folder, std::uint32_t limit,
                                         tg_chat_cursor& cursor);

// The chats that an answer lists, and the account itself. Their newest messages become the previews. False when it
// can't be read.
[[nodiscard]] bool tg_take_dialogs(tg_session& session, const tg_mtproto_rpc_result& answer, tg_peer_cache& page);

// Those that aren't wanted go; the others keep their order.
template <class predicate>
void tg_leave_out(tg_peer_cache& chats, const predicate& is_unwanted)
{
    const auto gone = std::ranges::remove_if(chats.entries(), is_unwanted);
    chats.count -= static_cast<std::uint32_t>(gone.size());
}
