// Asking Telegram in one call: a request is built in place, sent on the target's connection,
// and its answer comes back ready for its reader. What goes wrong is told on a line that
// begins with the request's label.
//
//   const tg_request<256> request(tg_mtproto_build_messages_delete_messages, for_all, ids);
//   tg_mtproto_rpc_result answer;
//   if (const auto result = tg_ask(target, request, answer, {log, "mtproto deleteMessages"});
//       result != tg_outcome::answered)
//       return result;
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "tg_mtproto_saved_query.hpp"
#include "tg_mtproto_tl.hpp"

// Empty when it couldn't be built or didn't fit.
template <std::size_t room>
class tg_request {
public:
    template <class builder, class... values>
    explicit tg_request(const builder& build, const values&... arguments)
    {
        tg_mtproto_tl_writer out{buffer_};
        if (build(out, arguments...) == tg_mtproto_tl_status::ok)
            length_ = out.length;
    }
    operator tg_bytes_in() const { return tg_bytes_in(buffer_).first(length_); }

private:
    std::array<std::uint8_t, room> buffer_;
    std::uint32_t length_ = 0;
};

// For what nobody else may know; it forgets its bytes.
template <std::size_t room>
class tg_secret_request : public tg_request<room> {
public:
    using tg_request<room>::tg_request;
    tg_secret_request(const tg_secret_request&) = delete;
    tg_secret_request& operator=(const tg_secret_request&) = delete;
    ~tg_secret_request() { tg_wipe(this, sizeof *this); }
};

// Why it was refused is in `tg_mtproto_query_fail`.
[[nodiscard]] tg_outcome tg_ask(const tg_mtproto_request_target& target, tg_bytes_in request,
                                tg_mtproto_rpc_result& answer, const tg_mtproto_report& report,
                                std::uint32_t packet_limit = 600);
// For requests whose answer says no more than that it's done.
[[nodiscard]] tg_outcome tg_ask(const tg_mtproto_request_target& target, tg_bytes_in request,
                                const tg_mtproto_report& report);

// For how many seconds the service doesn't want to hear a request again, where it was refused for that.
std::optional<std::uint32_t> tg_forced_wait(std::string_view refusal);

// How a message ended that went out a second time, since the first one may have arrived: where this one never went out,
// or Telegram only wanted to be left alone, that is still so.
tg_outcome tg_end_of_retry(tg_outcome retry);

// After a request: whether its answer was larger than what can be read.
bool tg_is_answer_too_large(tg_outcome outcome);
// Strangers write long messages. So whoever reads a list of them asks for fewer where so many are too large; `limit` is
// then how many he asked for last.
template <class function>
tg_outcome tg_ask_for_fewer(std::uint32_t& limit, const function& ask)
{
    tg_outcome outcome = ask();
    while (tg_is_answer_too_large(outcome) && limit > 1) {
        limit = limit < 4 ? 1 : limit * 2 / 3;
        outcome = ask();
    }
    return outcome;
}

// The number by which Telegram knows a message that is sent twice.
std::uint64_t tg_random_id();
