// Bytes: handed in, kept in a record, and numbers in them with the byte order written out, since
// the program runs on a big-endian processor and talks to a little-endian service.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

using tg_bytes_in = std::span<const std::uint8_t>;
using tg_bytes_out = std::span<std::uint8_t>;

template <class number>
constexpr number tg_load_big(const std::uint8_t* from)
{
    number value = 0;
    for (std::size_t i = 0; i < sizeof(number); ++i)
        value = static_cast<number>((static_cast<std::uint64_t>(value) << 8) | from[i]);
    return value;
}

template <class number>
constexpr number tg_load_little(const std::uint8_t* from)
{
    number value = 0;
    for (std::size_t i = sizeof(number); i-- > 0;)
        value = static_cast<number>((static_cast<std::uint64_t>(value) << 8) | from[i]);
    return value;
}

template <class number>
constexpr void tg_store_big(std::uint8_t* to, number value)
{
    for (std::size_t i = 0; i < sizeof(number); ++i)
        to[i] = static_cast<std::uint8_t>(static_cast<std::uint64_t>(value) >> (8 * (sizeof(number) - 1 - i)));
}

template <class number>
constexpr void tg_store_little(std::uint8_t* to, number value)
{
    for (std::size_t i = 0; i < sizeof(number); ++i)
        to[i] = static_cast<std::uint8_t>(static_cast<std::uint64_t>(value) >> (8 * i));
}

inline tg_bytes_in tg_bytes_of(std::string_view text)
{
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

inline std::string_view tg_text_of(tg_bytes_in bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Bytes kept in a record: a fixed room, and how much of it is in use. What doesn't fit whole
// isn't kept at all.
template <std::size_t room>
class tg_bounded_bytes {
public:
    static constexpr std::size_t capacity() { return room; }

    // False, with nothing kept, for more bytes than there is room for.
    [[nodiscard]] bool assign(tg_bytes_in bytes)
    {
        size_ = 0;
        if (bytes.size() > room)
            return false;
        std::copy(bytes.begin(), bytes.end(), bytes_.begin());
        size_ = bytes.size();
        return true;
    }
    void clear() { size_ = 0; }

    bool empty() const { return size_ == 0; }
    std::size_t size() const { return size_; }
    operator tg_bytes_in() const { return tg_bytes_in(bytes_).first(size_); }
    friend bool operator==(const tg_bounded_bytes& one, tg_bytes_in other)
    {
        return std::ranges::equal(tg_bytes_in(one), other);
    }

private:
    std::size_t size_ = 0;
    std::array<std::uint8_t, room> bytes_{};
};
