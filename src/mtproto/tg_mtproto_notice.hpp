// Messages that come while a request waits and aren't its answer.
#pragma once

#include <cstdint>

#include "tg_mtproto_answer.hpp"
#include "tg_mtproto_context.hpp"

enum class tg_mtproto_message_kind {
    result,   // an rpc_result, so for another request
    packed,   // any object, in gzip_packed
    news,     // updates, notices about other requests, containers of either
    note,     // the service's bookkeeping
    unknown,  // nothing that it may send
};

// The first four bytes of an object; 0 when there are fewer.
std::uint32_t tg_mtproto_constructor_of(tg_bytes_in object);
tg_mtproto_message_kind tg_mtproto_kind_of(std::uint32_t constructor);

// Puts right what the server found wrong with a request that still waits, so that it can be sent
// again. False when there is nothing to put right.
[[nodiscard]] bool tg_mtproto_heed_bad_msg(tg_mtproto_auth_context& context, const tg_mtproto_bad_msg& notice);
// The same for a notice about an acknowledgement, when a new message holds one. The next acknowledgement is
// that of the notice: with the same salt or clock it would be refused as well, and so on for ever.
void tg_mtproto_heed_refused_ack(tg_mtproto_auth_context& context, tg_bytes_in body);
