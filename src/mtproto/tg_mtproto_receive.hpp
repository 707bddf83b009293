// One encrypted message from the server. Whoever reads a connection reads it here, and so
// keeps the clock, the acknowledgements and the updates right.
#pragma once

#include <cstdint>

#include "tg_mtproto_context.hpp"
#include "tg_mtproto_message.hpp"

// The last message that came, on any connection. Answers point into it.
extern tg_mtproto_decrypted_message tg_mtproto_q_decrypted;

struct tg_mtproto_arrival {
    enum class kind {
        message,
        foreign,      // for another session: as if it hadn't come
        silence,      // the network time-out ran out
        broken,       // the connection can't be used again
        unreadable,   // a transport error, or no message that our key opens: the connection can't be used again
        unknown_key,  // the message says that the server doesn't know our key
    };

    kind what = kind::message;
    tg_net_status status = tg_net_status::ok;  // of a broken connection
    std::uint32_t packet_length = 0;
};

// Waits for a message, and sets the context's clock by it.
[[nodiscard]] tg_mtproto_arrival tg_mtproto_receive_message(tg_mtproto_auth_context& context);

// A message may come packed as a whole. What it holds takes its place then, so that whatever is packed inside can
// still be unpacked.
bool tg_mtproto_unpack_message();

// Acknowledges the last message and hands it to the connection's listener. What came before is
// taken out of it; false when nothing new is left.
[[nodiscard]] bool tg_mtproto_accept_message(tg_mtproto_auth_context& context, const tg_mtproto_report& report);
