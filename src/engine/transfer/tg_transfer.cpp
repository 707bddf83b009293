#include "tg_transfer.hpp"

#include <array>

#include "tg_file.hpp"
#include "tg_net.hpp"
#include "tg_platform.hpp"
#include "tg_scan.hpp"

bool tg_transfer_pause::begin(std::string_view error)
{
    // The second is for large files of accounts that don't pay, and the third for groups in slow mode.
    if (!tg_take_piece(error, "FLOOD_WAIT_") && !tg_take_piece(error, "FLOOD_PREMIUM_WAIT_") &&
        !tg_take_piece(error, "SLOWMODE_WAIT_"))
        return false;
    const std::uint32_t seconds = tg_parse_decimal_ulong(error).value_or(0);
    if (seconds == 0 || seconds > longest)
        return false;
    moments_ = seconds * moments_in_a_second;
    return true;
}

void tg_transfer_pause::begin_after(std::uint32_t tries)
{
    // A login that has ended doesn't come back.
    if (!tg_mtproto_rpc_error_ends_session(tg_mtproto_query_fail))
        moments_ = moments_in_a_second << (tries - 1);
}

bool tg_transfer_pause::lasts()
{
    if (tg_net_break_requested())
        moments_ = 0;
    if (moments_ == 0)
        return false;
    --moments_;
    tg_platform_sleep_moment();
    return true;
}

bool tg_mtproto_file_is_amiga_executable(const char* path)
{
    constexpr std::array<std::uint8_t, 4> hunks{0x00, 0x00, 0x03, 0xF3};
    constexpr std::array<std::uint8_t, 4> elf{0x7F, 'E', 'L', 'F'};
    std::array<std::uint8_t, 4> start{};
    tg_file_read_beginning(path, start);
    return start == hunks || start == elf;
}
