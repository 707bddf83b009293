// People and chats that the service finds. Each fills a cache with what it has found, and with
// what the answer tells of them.
#pragma once

#include "tg_peer_cache.hpp"

// Whose username it is: one entry.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_resolved_peer_cache(const tg_mtproto_rpc_result& answer,
                                                                        tg_peer_cache& cache);
// What a search for people and public chats has found, the user's own first.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_contacts_search_peer_cache(const tg_mtproto_rpc_result& answer,
                                                                               tg_peer_cache& cache);
// The user's contacts by name; `total_dialogs` says how many there are.
[[nodiscard]] tg_mtproto_tl_status tg_mtproto_parse_contacts_peer_cache(const tg_mtproto_rpc_result& answer,
                                                                        tg_peer_cache& cache);
