// Objects that the service sends packed. All are unpacked into one buffer, where an object
// stays until the next one.
#pragma once

#include <cstdint>
#include <optional>

#include "tg_mtproto_answer.hpp"
#include "tg_mtproto_report.hpp"

inline constexpr std::uint32_t tg_mtproto_largest_unpacked = 1048576;

// Whether the last answer was too large to be unpacked, and how much of it there was room
// for: its caller asks again for less.
extern bool tg_mtproto_gzip_overflow;
extern std::uint32_t tg_mtproto_gzip_prefix;

// Nothing for any other object, and for one that can't be unpacked.
std::optional<tg_bytes_in> tg_chat_notify_gunzip(tg_bytes_in object);

// Puts an answer's unpacked result in the packed one's place; any other answer stays as it is.
[[nodiscard]] bool tg_mtproto_unpack_gzip_result(tg_mtproto_rpc_result& answer, const tg_mtproto_report& report);

// Any gzip file: the compressed data between its header and its trailer, empty when it isn't one; and
// whether that unpacks to just the room's size.
tg_bytes_in tg_gzip_content(tg_bytes_in gzip);
[[nodiscard]] bool tg_gzip_inflate(tg_bytes_in content, tg_bytes_out room);

enum class tg_mtproto_gzip_status { ok, bad, overflow };
// `length` is what was unpacked, also of an object that is too large.
[[nodiscard]] tg_mtproto_gzip_status tg_mtproto_gzip_unpack(tg_bytes_in gzip, std::uint32_t& length);
