/*
 * Supplies the bits of the picture and builds the tables by which tg_jpeg_code::read finds its
 * symbols. assign puts codes of up to 10 bits into quick_, along with the number behind them where
 * it fits, and describes each length in end_ and offset_, through which read_long finds the longer
 * codes. Bits that match no code lead to give_up, and is_overrun tells of it from then on.
 */
#include "tg_jpeg_code.hpp"

// A byte 255 is followed by a 0, or else it begins a marker, where the data ends.
void tg_jpeg_bits::fill()
{
    while (count_ <= room - 8 && next_ != end_) {
        const std::uint8_t byte = *next_;
        if (byte == 0xFF) {
            if (end_ - next_ < 2 || next_[1] != 0)
                return;
            ++next_;
        }
        ++next_;
        bits_ |= word{byte} << (room - 8 - count_);
        count_ += 8;
    }
}

// Only bits that filled up the last byte may be left.
bool tg_jpeg_bits::skip_restart(unsigned number)
{
    fill();
    if (is_overrun() || count_ >= 8)
        return false;
    while (end_ - next_ > 2 && next_[1] == 0xFF)
        ++next_;
    // The markers count from 0 to 7 and then start over, so number 9 needs 0xD1.
    if (end_ - next_ < 2 || next_[1] != 0xD0 + number % 8)
        return false;
    *this = tg_jpeg_bits({next_ + 2, end_});
    return true;
}

// `next` ends with the bits that follow the code.
tg_jpeg_code::quick_entry tg_jpeg_code::quick_entry_of(int length, std::uint8_t byte, std::uint32_t next)
{
    const int number_length = byte & 15;
    // A code of 3 bits with a number of 2 bits leaves 5 of the 10 unused. The entry's length is
    // then 5, and a single skip takes both.
    const int rest = quick_bits - length - number_length;
    if (rest < 0)
        return {static_cast<std::uint8_t>(length), byte, no_number};
    const std::uint32_t number = next >> rest & ((1U << number_length) - 1);
    return {static_cast<std::uint8_t>(length + number_length), byte, number_of(number, number_length)};
}

bool tg_jpeg_code::assign(std::span<const std::uint8_t, 16> counts, tg_bytes_in bytes)
{
    *this = {};
    if (bytes.size() > bytes_.size())
        return false;
    std::ranges::copy(bytes, bytes_.begin());
    std::uint32_t code = 0;
    std::size_t index = 0;
    for (int length = 1; length <= longest; ++length) {
        const std::uint32_t count = counts[static_cast<std::size_t>(length - 1)];
        // Codes of the same length follow one another, so one difference serves them all. After
        // two codes of 2 bits, the first one of 3 bits is 4 and its byte stands at 2, which gives
        // -2.
        offset_[static_cast<std::size_t>(length)] = static_cast<int>(index) - static_cast<int>(code);
        if (count > (1U << length) - code || count > bytes.size() - index)
            return false;
        if (length <= quick_bits) {
            const int rest = quick_bits - length;
            for (std::uint32_t i = 0; i < count << rest; ++i)
                quick_[(code << rest) + i] = quick_entry_of(length, bytes[index + (i >> rest)], i);
        }
        code += count;
        index += count;
        end_[static_cast<std::size_t>(length)] = code << (longest - length);
        code <<= 1;
    }
    return true;
}

tg_jpeg_code::symbol tg_jpeg_code::read_long(tg_jpeg_bits& bits, unsigned next) const
{
    for (std::size_t length = quick_bits + 1; length <= longest; ++length) {
        if (next < end_[length]) {
            bits.skip(static_cast<int>(length));
            const int index = static_cast<int>(next >> (longest - length)) + offset_[length];
            const std::uint8_t byte = bytes_[static_cast<std::size_t>(index)];
            return {byte, read_number(bits, byte & 15)};
        }
    }
    // The symbol returned has byte 0, which also ends the loop in tg_jpeg::read_frequencies.
    bits.give_up();
    return {};
}
