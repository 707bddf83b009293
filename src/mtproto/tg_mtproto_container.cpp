#include "tg_mtproto_container.hpp"

namespace {

// The first result that `look` has for one of the message's objects.
template <class function>
auto first_of(tg_bytes_in body, function look)
{
    auto found = look(body);
    tg_mtproto_container container(body);
    tg_mtproto_inner_message inner;
    while (!found && container.next(inner))
        found = look(inner.body);
    return found;
}

}  // namespace

tg_mtproto_container::tg_mtproto_container(tg_bytes_in object) : in_{object}
{
    if (tg_mtproto_tl_read(in_, tg_tl_is{tg_id::msg_container}, left_) != tg_mtproto_tl_status::ok)
        left_ = 0;
}

bool tg_mtproto_container::next(tg_mtproto_inner_message& message)
{
    if (left_ == 0)
        return false;
    --left_;
    std::uint32_t length = 0;
    if (tg_mtproto_tl_read(in_, message.msg_id, message.seq_no, length) == tg_mtproto_tl_status::ok &&
        tg_mtproto_tl_read_raw(in_, length, message.body) == tg_mtproto_tl_status::ok)
        return true;
    left_ = 0;
    return false;
}

std::optional<tg_mtproto_rpc_result> tg_mtproto_find_rpc_result(tg_bytes_in body, std::uint64_t req_msg_id)
{
    return first_of(body, [req_msg_id](tg_bytes_in object) {
        const std::optional<tg_mtproto_rpc_result> result = tg_mtproto_parse_rpc_result(object);
        return result && result->req_msg_id == req_msg_id ? result : std::nullopt;
    });
}

std::optional<tg_mtproto_bad_msg> tg_mtproto_find_bad_msg(tg_bytes_in body, std::optional<std::uint64_t> bad_msg_id)
{
    return first_of(body, [bad_msg_id](tg_bytes_in object) {
        const std::optional<tg_mtproto_bad_msg> notice = tg_mtproto_parse_bad_msg_notification(object);
        return notice && notice->bad_msg_id == bad_msg_id.value_or(notice->bad_msg_id) ? notice : std::nullopt;
    });
}

bool tg_mtproto_body_is_expected_pong(tg_bytes_in body, std::uint64_t ping_id)
{
    return first_of(body, [ping_id](tg_bytes_in object) {
        tg_mtproto_tl_reader in{object};
        std::uint64_t msg_id = 0;
        std::uint64_t answered = 0;
        return tg_mtproto_tl_read(in, tg_tl_is{tg_id::pong}, msg_id, answered) == tg_mtproto_tl_status::ok &&
               answered == ping_id;
    });
}
