// Parts of a file on their way: up to eight requests for which nobody waits one by one, the
// oldest first. Only on a connection of the transfer's own, since whatever goes wrong here ends
// with closing it: no late answer may reach the next window.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "tg_mtproto_pipe.hpp"

class tg_transfer_window {
public:
    static constexpr std::size_t room = 8;

    std::size_t count() const { return count_; }
    bool empty() const { return count_ == 0; }
    bool is_full() const { return count_ == room; }
    // Which part of the file each request is about.
    std::span<const std::uint32_t> parts() const { return std::span(parts_).first(count_); }

    [[nodiscard]] bool send(const tg_mtproto_request_target& target, tg_bytes_in request, std::uint32_t part,
                            const tg_mtproto_report& report);
    // Waits a second at most for an answer to begin. `silence` becomes a failure after so many seconds.
    [[nodiscard]] tg_mtproto_pipe_status receive(const tg_mtproto_request_target& target,
                                                 tg_mtproto_window_answer& answer, const tg_mtproto_report& report,
                                                 std::uint32_t longest_silence);
    // Whether another request is answered in the message that came last.
    std::optional<tg_mtproto_rpc_result> answer_to(std::size_t index) const;

    void remove(std::size_t index);
    // Closes the connection too.
    void give_up(const tg_mtproto_request_target& target);

private:
    std::array<std::uint64_t, room> ids_{};
    std::array<std::uint32_t, room> parts_{};
    std::size_t count_ = 0;
    std::uint32_t heard_ = 0;  // bytes that came on the connection until the last look
};
