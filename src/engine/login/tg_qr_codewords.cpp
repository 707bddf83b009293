#include "tg_qr_codewords.hpp"

#include <algorithm>

namespace {

constexpr std::size_t most_data = tg_qr_divisions.back().data();
constexpr std::size_t most_repair = std::ranges::max(tg_qr_divisions, {}, &tg_qr_division::repair).repair;

constexpr unsigned mode_bits = 4;
constexpr unsigned byte_mode = 4;

constexpr unsigned length_bits(int version)
{
    return version < 10 ? 8 : 16;
}

// Writes numbers of any width one behind the other, the highest bit first.
class bit_string {
public:
    void put(std::uint32_t value, unsigned bits)
    {
        while (bits-- > 0) {
            bytes_[length_ / 8] |= static_cast<std::uint8_t>((value >> bits & 1) << (7 - length_ % 8));
            ++length_;
        }
    }
    std::size_t whole_bytes() const { return (length_ + 7) / 8; }
    tg_bytes_out bytes() { return bytes_; }

private:
    std::array<std::uint8_t, most_data> bytes_{};
    std::size_t length_ = 0;
};

// The zero bits that end the text and fill up its last byte are there already: the text starts
// in the middle of a byte, so that half a byte is always left.
bit_string framed(tg_bytes_in data, int version)
{
    bit_string text;
    text.put(byte_mode, mode_bits);
    text.put(static_cast<std::uint32_t>(data.size()), length_bits(version));
    for (const std::uint8_t byte : data)
        text.put(byte, 8);
    std::uint8_t filler = 0xEC;
    for (std::uint8_t& byte : text.bytes().first(tg_qr_division_of(version).data()).subspan(text.whole_bytes())) {
        byte = filler;
        filler ^= 0xEC ^ 0x11;
    }
    return text;
}

// Bytes are polynomials over two elements here, modulo x^8 + x^4 + x^3 + x^2 + 1.
constexpr std::uint8_t times(std::uint8_t one, std::uint8_t other)
{
    unsigned product = 0;
    for (int bit = 7; bit >= 0; --bit) {
        product = product << 1 ^ (product >> 7) * 0x11D;
        if ((other >> bit & 1) != 0)
            product ^= one;
    }
    return static_cast<std::uint8_t>(product);
}

// The product of (x - 2^i) for each i below the degree, from the second coefficient on: the first
// one is 1.
void make_generator(tg_bytes_out generator)
{
    generator.back() = 1;
    std::uint8_t root = 1;
    for (std::size_t factor = 0; factor < generator.size(); ++factor) {
        for (std::size_t i = 0; i < generator.size(); ++i) {
            generator[i] = times(generator[i], root);
            if (i + 1 < generator.size())
                generator[i] ^= generator[i + 1];
        }
        root = times(root, 2);
    }
}

// What repairs a block is the remainder of its data divided by the generator. It is left behind
// the data, where zeros were.
void divide(tg_bytes_out data_and_zeros, tg_bytes_in generator)
{
    for (; data_and_zeros.size() > generator.size(); data_and_zeros = data_and_zeros.subspan(1))
        for (std::size_t i = 0; i < generator.size(); ++i)
            data_and_zeros[i + 1] ^= times(generator[i], data_and_zeros[0]);
}

}  // namespace

std::optional<int> tg_qr_version_for(std::size_t length)
{
    for (int version = 1; version <= tg_qr_largest_version; ++version)
        if (length <= (8 * tg_qr_division_of(version).data() - mode_bits - length_bits(version)) / 8)
            return version;
    return std::nullopt;
}

// Neighbours in the row belong to different blocks, so that a spot on the code hurts each a little.
tg_qr_codewords tg_qr_codewords_of(tg_bytes_in data, int version)
{
    const tg_qr_division& division = tg_qr_division_of(version);
    std::array<std::uint8_t, most_repair> generator_room{};
    const tg_bytes_out generator = tg_bytes_out(generator_room).first(division.repair);
    make_generator(generator);

    bit_string text = framed(data, version);
    tg_bytes_in rest = text.bytes().first(division.data());
    tg_qr_codewords row{};
    // The last blocks may have one codeword more.
    const std::size_t shortest = division.data() / division.blocks;
    const std::size_t short_blocks = division.blocks - division.data() % division.blocks;
    for (std::size_t block = 0; block < division.blocks; ++block) {
        const std::size_t length = block < short_blocks ? shortest : shortest + 1;
        std::array<std::uint8_t, most_data + most_repair> own{};
        std::ranges::copy(rest.first(length), own.begin());
        rest = rest.subspan(length);
        for (std::size_t i = 0; i < shortest; ++i)
            row[i * division.blocks + block] = own[i];
        if (length > shortest)
            row[shortest * division.blocks + block - short_blocks] = own[shortest];

        divide(tg_bytes_out(own).first(length + division.repair), generator);
        for (std::size_t i = 0; i < division.repair; ++i)
            row[division.data() + i * division.blocks + block] = own[length + i];
    }
    return row;
}
