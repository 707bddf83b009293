/*
 * Keeps several requests under way on one connection and matches answers to them by message id.
 * `send` appends a request, `receive` reports which one was answered, and the caller then removes
 * it. The two arrays run in parallel, and the count of bytes received shows whether somebody else
 * has read from the connection in between.
 */
#include "tg_transfer_window.hpp"

#include <algorithm>

#include "tg_mtproto_container.hpp"
#include "tg_mtproto_receive.hpp"

bool tg_transfer_window::send(const tg_mtproto_request_target& target, tg_bytes_in request, std::uint32_t part,
                              const tg_mtproto_report& report)
{
    // What was sent before can't be heard any more, once a connection has ended.
    if (empty()) {
        tg_mtproto_close_when_ended(*target.context, report);
        heard_ = target.context->connection.received;
    }
    // The id goes into the first free place, so the window must not be full. It counts only once
    // the request is sent.
    const tg_mtproto_pipe_status sent = tg_mtproto_pipe_send_query(target, request, ids_[count_], report);
    // Half a request would spoil every later one.
    if (sent == tg_mtproto_pipe_status::failed)
        tg_mtproto_close_auth_context(*target.context);
    if (sent != tg_mtproto_pipe_status::done)
        return false;
    parts_[count_++] = part;
    // The wait for an answer starts anew with each request.
    target.context->connection.silence = 0;
    return true;
}

tg_mtproto_pipe_status tg_transfer_window::receive(const tg_mtproto_request_target& target,
                                                   tg_mtproto_window_answer& answer, const tg_mtproto_report& report,
                                                   std::uint32_t longest_silence)
{
    constexpr std::uint32_t longest_wait = 1;
    // Whoever asked for something else on this connection may have passed over our answers.
    if (target.context->connection.received != heard_) {
        tg_mtproto_query_fail = "connection used meanwhile";
        return tg_mtproto_pipe_status::failed;
    }
    const tg_mtproto_pipe_status result =
        tg_mtproto_recv_rpc_result_any(*target.context, std::span(ids_).first(count_), answer, report, longest_wait);
    // Taken before any return, so that our own reading doesn't look like somebody else's next
    // time.
    heard_ = target.context->connection.received;
    if (result != tg_mtproto_pipe_status::silence || target.context->connection.silence < longest_silence)
        return result;
    tg_format(tg_mtproto_query_fail, "no data for %lus", longest_silence);
    return tg_mtproto_pipe_status::failed;
}

std::optional<tg_mtproto_rpc_result> tg_transfer_window::answer_to(std::size_t index) const
{
    // Looks into the shared buffer of the last message, so it has to be asked before anything else
    // is received.
    return tg_mtproto_find_rpc_result(tg_mtproto_q_decrypted.body(), ids_[index]);
}

void tg_transfer_window::remove(std::size_t index)
{
    // Both arrays move together, or an answer would confirm the wrong part. Places above `index`
    // drop by one.
    std::shift_left(ids_.begin() + static_cast<std::ptrdiff_t>(index), ids_.end(), 1);
    std::shift_left(parts_.begin() + static_cast<std::ptrdiff_t>(index), parts_.end(), 1);
    --count_;
}

void tg_transfer_window::give_up(const tg_mtproto_request_target& target)
{
    tg_mtproto_close_auth_context(*target.context);
    count_ = 0;
}
