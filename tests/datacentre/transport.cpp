/*
 * Puts a length before each payload and cuts the received bytes into payloads again by that
 * length.
 */
#include "transport.hpp"

#include "message.hpp"
#include "tl_codec.hpp"

std::string frame_header(std::size_t length)
{
    // Lengths have to be multiples of 4, since a remainder is lost here. 504 bytes are 126 words
    // and fit one byte; 508 are 127, the mark of the long header, and need four.
    const auto words = static_cast<std::uint32_t>(length / 4);
    return words < 127 ? std::string(1, static_cast<char>(words)) : tl::encode_int(words << 8 | 127);
}

std::string frame(const std::string& payload)
{
    return frame_header(payload.size()) + payload;
}

std::optional<std::string> next_packet(std::string& received)
{
    if (received.empty())
        return std::nullopt;
    if (static_cast<unsigned char>(received.front()) > 127)
        throw violation("a packet that begins with " + tl::to_hex(received.substr(0, 1)));
    const bool is_long = received.front() == 127;
    const std::size_t header = is_long ? 4 : 1;
    if (received.size() < header)
        return std::nullopt;
    const std::size_t words = is_long ? tl::decode_int(received) >> 8 : static_cast<unsigned char>(received.front());
    if (is_long && words < 127)
        throw violation("a short packet with a long header");
    // Nothing has been taken away yet, so the caller can append more bytes and ask again.
    if (received.size() - header < 4 * words)
        return std::nullopt;
    std::string payload = received.substr(header, 4 * words);
    received.erase(0, header + 4 * words);
    return payload;
}
