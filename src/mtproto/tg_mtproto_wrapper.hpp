// What stands around every request: who is calling, in which layer of the interface, and
// whether updates are welcome on the connection.
#pragma once

#include "tg_mtproto_tl.hpp"

// Set by the chat session when it opens: from then on Telegram may push updates.
extern bool tg_mtproto_session_updates_wanted;

[[nodiscard]] tg_mtproto_tl_status tg_mtproto_build_initialized_query(tg_mtproto_tl_writer& out, std::uint32_t api_id,
                                                                      tg_bytes_in request);
