// A connection to another data centre than the account's own, for the files that lie there. It
// stays open for the next file.
#pragma once

#include <cstdint>
#include <cstdio>

#include "tg_mtproto_context.hpp"

// Making a new key takes seconds. The service forgets old ones that nobody uses for long.
enum class tg_foreign_key { as_needed, only_old };

// Connects, and logs the account in there by way of its own data centre. The key is kept in
// "data/telegram-auth-dcN.bin". What `channel` then points to belongs to this module, and to
// `home`.
[[nodiscard]] bool tg_gui_session_setup_foreign_channel(const tg_mtproto_request_target& home, std::uint32_t dc,
                                                        tg_mtproto_request_target& channel, std::FILE* log,
                                                        tg_foreign_key key = tg_foreign_key::as_needed);
void tg_gui_session_close_foreign_channel();
// The data centre to which it is open; 0 when it isn't.
std::uint32_t tg_gui_session_foreign_dc();
