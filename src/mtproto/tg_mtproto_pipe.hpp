// Several requests on their way at once, for file transfers. The caller keeps the window: the
// message ids of what is unanswered, in the order of sending. Nothing is sent twice here.
#pragma once

#include <cstdint>
#include <span>

#include "tg_mtproto_saved_query.hpp"

// The debug log shows the numbers.
enum class tg_mtproto_pipe_status {
    done = 0,
    silence = 1,  // for so long, and everything is still on its way
    failed = 2,
    refused = 3,  // the server wants a request of the window in another form
    unusable = 4  // the connection isn't open, or the request can't be sent on it
};

// Sends a request without waiting for its answer.
[[nodiscard]] tg_mtproto_pipe_status tg_mtproto_pipe_send_query(const tg_mtproto_request_target& target,
                                                                tg_bytes_in request, std::uint64_t& msg_id,
                                                                const tg_mtproto_report& report);

struct tg_mtproto_window_answer {
    std::size_t index = 0;  // of the request in the window
    tg_mtproto_rpc_result result;
    // The same message answers later requests of the window too: `tg_mtproto_find_rpc_result`
    // finds them in `tg_mtproto_q_decrypted`.
    bool more = false;
};

// Waits until any request of the window is answered, but only so many seconds for an answer to
// begin: a chat window can't stand still for one. After a failure the connection is to be closed.
[[nodiscard]] tg_mtproto_pipe_status tg_mtproto_recv_rpc_result_any(tg_mtproto_auth_context& context,
                                                                    std::span<const std::uint64_t> window,
                                                                    tg_mtproto_window_answer& answer,
                                                                    const tg_mtproto_report& report,
                                                                    std::uint32_t seconds);
