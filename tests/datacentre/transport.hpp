// The abridged transport: a marker, then packets that begin with their length in words.
#pragma once

#include <optional>
#include <string>

inline constexpr char transport_marker = '\xef';

std::string frame(const std::string& payload);
// Only the length of a packet.
std::string frame_header(std::size_t length);
// Takes a packet from the beginning of what was received, when it is there as a whole. Throws
// a violation when it can't be one.
std::optional<std::string> next_packet(std::string& received);
