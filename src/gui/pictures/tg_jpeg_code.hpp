// The bits of a JPEG picture behind its headers, and the Huffman codes in them.
#pragma once

#include <array>

#include "tg_bytes.hpp"

// What is read behind the end of the data, or behind a marker in it, is 0, and is noticed.
class tg_jpeg_bits {
public:
    tg_jpeg_bits() = default;
    explicit tg_jpeg_bits(tg_bytes_in data) : next_(data.data()), end_(next_ + data.size()) {}

    // The next 1 to 16 bits, which stay there.
    unsigned look_at(int count)
    {
        if (count_ < count)
            fill();
        return static_cast<unsigned>(bits_ >> (room - count));
    }
    void skip(int count)
    {
        bits_ <<= count;
        count_ -= count;
    }

    // The data makes no sense.
    void give_up()
    {
        *this = {};
        count_ = -1;
    }
    // Whether more was read than there is.
    bool is_overrun() const { return count_ < 0; }

    // Steps over the marker that stands between two parts of the picture, the first being 0.
    // False when something else follows.
    bool skip_restart(unsigned number);

private:
    using word = std::size_t;  // what fits a register
    static constexpr int room = 8 * sizeof(word);

    void fill();

    word bits_ = 0;  // the next one is the highest
    int count_ = 0;
    const std::uint8_t* next_ = nullptr;
    const std::uint8_t* end_ = nullptr;
};

// A Huffman code: the more often a byte comes, the fewer bits it takes. Behind each code stands a
// number, whose length in bits is the lower half of the byte.
class tg_jpeg_code {
public:
    // How many bytes have a code of 1, 2 ... 16 bits, and these bytes from the shortest code to
    // the longest. False when there are no such codes.
    [[nodiscard]] bool assign(std::span<const std::uint8_t, 16> counts, tg_bytes_in bytes);

    struct symbol {
        std::uint8_t byte;
        std::int16_t number;
    };
    symbol read(tg_jpeg_bits& bits) const
    {
        const unsigned next = bits.look_at(longest);
        const quick_entry& entry = quick_[next >> (longest - quick_bits)];
        if (entry.length == 0)
            return read_long(bits, next);
        bits.skip(entry.length);
        if (entry.number != no_number)
            return {entry.byte, entry.number};
        return {entry.byte, read_number(bits, entry.byte & 15)};
    }

private:
    static constexpr int longest = 16;
    static constexpr int quick_bits = 10;

    static std::int16_t read_number(tg_jpeg_bits& bits, int length)
    {
        if (length == 0)
            return 0;
        const unsigned number = bits.look_at(length);
        bits.skip(length);
        return number_of(number, length);
    }
    // Those that begin with a 0 are negative, from the lowest one on.
    static std::int16_t number_of(unsigned bits, int length)
    {
        if (length == 0)
            return 0;
        const int number = static_cast<int>(bits);
        return static_cast<std::int16_t>(number < 1 << (length - 1) ? number + 1 - (1 << length) : number);
    }
    symbol read_long(tg_jpeg_bits& bits, unsigned next) const;

    static constexpr std::int16_t no_number = -32768;
    // What the next bits begin with: a short code and, when it is short too, its number.
    struct quick_entry {
        std::uint8_t length = 0;
        std::uint8_t byte = 0;
        std::int16_t number = 0;
    };
    static quick_entry quick_entry_of(int length, std::uint8_t byte, std::uint32_t next);

    std::array<quick_entry, 1 << quick_bits> quick_{};
    // For each length: the first number, as 16 bits, that is too large for it, and what leads
    // from a code to its byte.
    std::array<std::uint32_t, longest + 1> end_{};
    std::array<int, longest + 1> offset_{};
    std::array<std::uint8_t, 256> bytes_{};
};
