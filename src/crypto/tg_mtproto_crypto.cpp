/*
 * Computes SHA-1, SHA-256 and SHA-512 digests and, on top of SHA-512, HMAC and PBKDF2. A message
 * takes one path whatever the hash: update gathers bytes into whole blocks, transform turns a
 * block into words and mixes them into the state, pad closes the message and finish gives the
 * digest and wipes the context. One templated transform serves both SHA-2 sizes, with their
 * differences held in sha2. HMAC starts from states that have already taken in the padded key,
 * which spares PBKDF2 two of four block transforms in each iteration after the first. Apart from
 * contexts the caller holds, only the progress hook outlives a call.
 */
#include "tg_mtproto_crypto.hpp"

#include <algorithm>
#include <bit>

#include "tg_secret.hpp"

namespace {

// Null, as at the start, makes a tick do nothing. There is one hook for all computations.
tg_progress_hook progress_hook = nullptr;

// --- one block ---

// The fractions of the cube roots of the first 80 primes. SHA-256 takes the upper halves of
// the first 64.
constexpr std::array<std::uint64_t, 80> sha512_constants{
    0x428a2f98d728ae22, 0x7137449123ef65cd, 0xb5c0fbcfec4d3b2f, 0xe9b5dba58189dbbc, 0x3956c25bf348b538,
    0x59f111f1b605d019, 0x923f82a4af194f9b, 0xab1c5ed5da6d8118, 0xd807aa98a3030242, 0x12835b0145706fbe,
    0x243185be4ee4b28c, 0x550c7dc3d5ffb4e2, 0x72be5d74f27b896f, 0x80deb1fe3b1696b1, 0x9bdc06a725c71235,
    0xc19bf174cf692694, 0xe49b69c19ef14ad2, 0xefbe4786384f25e3, 0x0fc19dc68b8cd5b5, 0x240ca1cc77ac9c65,
    0x2de92c6f592b0275, 0x4a7484aa6ea6e483, 0x5cb0a9dcbd41fbd4, 0x76f988da831153b5, 0x983e5152ee66dfab,
    0xa831c66d2db43210, 0xb00327c898fb213f, 0xbf597fc7beef0ee4, 0xc6e00bf33da88fc2, 0xd5a79147930aa725,
    0x06ca6351e003826f, 0x142929670a0e6e70, 0x27b70a8546d22ffc, 0x2e1b21385c26c926, 0x4d2c6dfc5ac42aed,
    0x53380d139d95b3df, 0x650a73548baf63de, 0x766a0abb3c77b2a8, 0x81c2c92e47edaee6, 0x92722c851482353b,
    0xa2bfe8a14cf10364, 0xa81a664bbc423001, 0xc24b8b70d0f89791, 0xc76c51a30654be30, 0xd192e819d6ef5218,
    0xd69906245565a910, 0xf40e35855771202a, 0x106aa07032bbd1b8, 0x19a4c116b8d2d0c8, 0x1e376c085141ab53,
    0x2748774cdf8eeb99, 0x34b0bcb5e19b48a8, 0x391c0cb3c5c95a63, 0x4ed8aa4ae3418acb, 0x5b9cca4f7763e373,
    0x682e6ff3d6b2b8a3, 0x748f82ee5defb2fc, 0x78a5636f43172f60, 0x84c87814a1f0ab72, 0x8cc702081a6439ec,
    0x90befffa23631e28, 0xa4506cebde82bde9, 0xbef9a3f7b2c67915, 0xc67178f2e372532b, 0xca273eceea26619c,
    0xd186b8c721c0c207, 0xeada7dd6cde0eb1e, 0xf57d4f7fee6ed178, 0x06f067aa72176fba, 0x0a637dc5a2c898a6,
    0x113f9804bef90dae, 0x1b710b35131c471b, 0x28db77f523047d84, 0x32caab7b40c72493, 0x3c9ebe0a15c9bebc,
    0x431d67c49c100d4c, 0x4cc5d4becb3e42b6, 0x597f299cfc657e2a, 0x5fcb6fab3ad6faec, 0x6c44198c4a475817,
};

// The fractions of the square roots of the first 8 primes, halved for SHA-256 as above.
constexpr std::array<std::uint64_t, 8> sha512_start{
    0x6a09e667f3bcc908, 0xbb67ae8584caa73b, 0x3c6ef372fe94f82b, 0xa54ff53a5f1d36f1,
    0x510e527fade682d1, 0x9b05688c2b3e6c1f, 0x1f83d9abfb41bd6b, 0x5be0cd19137e2179,
};

// Derives the SHA-256 table at compile time, so that the constants are written down once:
// 0x428a2f98d728ae22 gives 0x428a2f98. The count must not exceed the 80 entries of the source.
template <std::size_t count>
constexpr std::array<std::uint32_t, count> upper_halves(const std::array<std::uint64_t, 80>& of)
{
    std::array<std::uint32_t, count> halves{};
    for (std::size_t i = 0; i < count; ++i)
        halves[i] = static_cast<std::uint32_t>(of[i] >> 32);
    return halves;
}

// SHA-256 and SHA-512 differ in their word, their constants and these distances: two or three
// rotations and, in the schedule, a shift.
template <class word>
struct sha2;

template <>
struct sha2<std::uint32_t> {
    static constexpr auto constants = upper_halves<64>(sha512_constants);
    static constexpr std::uint32_t upper_sigma0(std::uint32_t x)
    {
        return std::rotr(x, 2) ^ std::rotr(x, 13) ^ std::rotr(x, 22);
    }
    static constexpr std::uint32_t upper_sigma1(std::uint32_t x)
    {
        return std::rotr(x, 6) ^ std::rotr(x, 11) ^ std::rotr(x, 25);
    }
    // A shift binds tighter than ^, so only the last term is shifted. Its upper bits become zero,
    // whereas the rotations lose nothing.
    static constexpr std::uint32_t sigma0(std::uint32_t x) { return std::rotr(x, 7) ^ std::rotr(x, 18) ^ x >> 3; }
    static constexpr std::uint32_t sigma1(std::uint32_t x) { return std::rotr(x, 17) ^ std::rotr(x, 19) ^ x >> 10; }
};

template <>
struct sha2<std::uint64_t> {
    static constexpr auto constants = sha512_constants;
    static constexpr std::uint64_t upper_sigma0(std::uint64_t x)
    {
        return std::rotr(x, 28) ^ std::rotr(x, 34) ^ std::rotr(x, 39);
    }
    static constexpr std::uint64_t upper_sigma1(std::uint64_t x)
    {
        return std::rotr(x, 14) ^ std::rotr(x, 18) ^ std::rotr(x, 41);
    }
    static constexpr std::uint64_t sigma0(std::uint64_t x) { return std::rotr(x, 1) ^ std::rotr(x, 8) ^ x >> 7; }
    static constexpr std::uint64_t sigma1(std::uint64_t x) { return std::rotr(x, 19) ^ std::rotr(x, 61) ^ x >> 6; }
};

// One round without moving the eight variables: only d and h change, and the caller passes the
// names one place further on next time. After it, h holds what the standard calls the new a, and d
// the new e.
template <class word>
inline void sha2_round(word a, word b, word c, word& d, word e, word f, word g, word& h, word input)
{
    // The bits of e choose between f and g: where e has a 1, g ^ (f ^ g) leaves f, and where it
    // has a 0, g stays.
    h += sha2<word>::upper_sigma1(e) + (g ^ (e & (f ^ g))) + input;
    // This has to stand between the two additions to h, since d takes the first sum without the
    // part that comes from a, b and c.
    d += h;
    // The last term is the majority of a, b and c, bit by bit.
    h += sha2<word>::upper_sigma0(a) + ((a & b) | (c & (a | b)));
}

// A transform's schedule comes in as the block's sixteen words. It goes out all zero, since
// they may be secret and could be calculated back from what is left of it.
template <class word>
void tg_sha2_transform(std::array<word, 8>& state, std::array<word, 16>& schedule)
{
    using kind = sha2<word>;
    word a = state[0], b = state[1], c = state[2], d = state[3];
    word e = state[4], f = state[5], g = state[6], h = state[7];
    // Both lambdas below hold k by reference, so moving it on by 16 after a pass gives them the
    // next constants.
    const word* k = kind::constants.data();
    // The schedule's next word, which replaces the one of sixteen rounds ago.
    const auto next = [&schedule, &k](std::size_t i) {
        // Sixteen slots are enough because a word depends on nothing older than sixteen rounds.
        // For round 18, i is 2: slot 2 still holds word 2, slots 3 and 11 hold words 3 and 11, and
        // slot 0 already holds word 16. The rounds must therefore ask for the words strictly in
        // order.
        schedule[i] +=
            kind::sigma0(schedule[(i + 1) % 16]) + schedule[(i + 9) % 16] + kind::sigma1(schedule[(i + 14) % 16]);
        return schedule[i] + k[i];
    };
    const auto first = [&schedule, &k](std::size_t i) { return schedule[i] + k[i]; };
    const auto sixteen_rounds = [&](auto input) {
#pragma GCC unroll 2
        // Eight rounds bring each variable back to its own name, so the body can repeat as it
        // stands.
        for (std::size_t i = 0; i < 16; i += 8) {
            sha2_round<word>(a, b, c, d, e, f, g, h, input(i));
            sha2_round<word>(h, a, b, c, d, e, f, g, input(i + 1));
            sha2_round<word>(g, h, a, b, c, d, e, f, input(i + 2));
            sha2_round<word>(f, g, h, a, b, c, d, e, input(i + 3));
            sha2_round<word>(e, f, g, h, a, b, c, d, input(i + 4));
            sha2_round<word>(d, e, f, g, h, a, b, c, input(i + 5));
            sha2_round<word>(c, d, e, f, g, h, a, b, input(i + 6));
            sha2_round<word>(b, c, d, e, f, g, h, a, input(i + 7));
        }
        k += 16;
    };
    // The first pass takes the block's words as they came; calling next here would replace them
    // before they were used.
    sixteen_rounds(first);
    // Makes three more passes for SHA-256 and four for SHA-512. The comparison for equality ends
    // the loop because both tables have a multiple of 16 entries.
    while (k != kind::constants.data() + kind::constants.size())
        sixteen_rounds(next);
    // The rounds alone could be run backwards; adding the result to the old state is what prevents
    // that.
    const std::array<word, 8> mixed{a, b, c, d, e, f, g, h};
    for (std::size_t i = 0; i < state.size(); ++i)
        state[i] += mixed[i];
    tg_wipe(&schedule, sizeof schedule);
}

// Has the same contract as the SHA-2 transform: the schedule holds the block's sixteen words on
// entry and is all zero on return.
void tg_sha1_transform(std::array<std::uint32_t, 5>& state, std::array<std::uint32_t, 16>& schedule)
{
    std::uint32_t a = state[0], b = state[1], c = state[2], d = state[3], e = state[4];
    const auto rounds = [&](std::size_t first, std::uint32_t constant, auto choose) {
        for (std::size_t i = first; i < first + 20; ++i) {
            // A reference, so that the extended word replaces the one of sixteen rounds ago in its
            // slot. In round 16 slot 0 takes in slots 2, 8 and 13, which are the words 14, 8 and 3
            // rounds back.
            std::uint32_t& input = schedule[i % 16];
            if (i >= 16)
                input = std::rotl(input ^ schedule[(i + 2) % 16] ^ schedule[(i + 8) % 16] ^ schedule[(i + 13) % 16], 1);
            const std::uint32_t next = std::rotl(a, 5) + choose(b, c, d) + e + constant + input;
            e = d;
            d = c;
            c = std::rotl(b, 30);
            b = a;
            a = next;
        }
    };
    const auto parity = [](std::uint32_t x, std::uint32_t y, std::uint32_t z) { return x ^ y ^ z; };
    // The four calls must stay in this order, since each goes on with the variables and the
    // schedule the one before it left. The extension of the schedule begins inside this first
    // group, at round 16.
    rounds(0, 0x5a827999, [](std::uint32_t x, std::uint32_t y, std::uint32_t z) { return z ^ (x & (y ^ z)); });
    rounds(20, 0x6ed9eba1, parity);
    rounds(40, 0x8f1bbcdc, [](std::uint32_t x, std::uint32_t y, std::uint32_t z) { return (x & y) | (z & (x | y)); });
    rounds(60, 0xca62c1d6, parity);
    const std::array<std::uint32_t, 5> mixed{a, b, c, d, e};
    for (std::size_t i = 0; i < state.size(); ++i)
        state[i] += mixed[i];
    tg_wipe(&schedule, sizeof schedule);
}

// --- messages of any length ---

struct sha1_context {
    std::array<std::uint32_t, 5> state{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};
    std::array<std::uint8_t, 64> block;
    // Bytes waiting in block, fewer than a whole block between calls. What stands behind them in
    // block has no meaning, which is why block needs no start value.
    std::uint32_t buffered = 0;
    std::uint64_t bits = 0;
};

struct sha512_context {
    std::array<std::uint64_t, 8> state = sha512_start;
    std::array<std::uint8_t, 128> block;
    std::uint32_t buffered = 0;
    // The message's length so far. SHA-512 has room for 128 bits of it, of which this counts the
    // lower 64.
    std::uint64_t bits = 0;
};

// Reads 16 * sizeof(word) bytes, 64 or 128, which the caller must have at that place.
template <class word>
std::array<word, 16> words_of(const std::uint8_t* block)
{
    std::array<word, 16> words;
    for (std::size_t i = 0; i < words.size(); ++i)
        words[i] = tg_load_big<word>(block + i * sizeof(word));
    return words;
}

// update and pad choose among these overloads by the type of the context. The words are a copy of
// the block, and the transform wipes that copy.
void transform(sha1_context& context, const std::uint8_t* block)
{
    std::array words = words_of<std::uint32_t>(block);
    tg_sha1_transform(context.state, words);
}

void transform(tg_sha256_context& context, const std::uint8_t* block)
{
    std::array words = words_of<std::uint32_t>(block);
    tg_sha2_transform(context.state, words);
}

void transform(sha512_context& context, const std::uint8_t* block)
{
    std::array words = words_of<std::uint64_t>(block);
    tg_sha2_transform(context.state, words);
}

// Takes data in any portions, with the same digest however they are cut. With 64-byte blocks, 100
// bytes into an empty context hash 64 directly and leave 36 waiting; 30 more fill the block with
// 28, hash it and leave 2. Empty data changes nothing.
template <class context>
void update(context& to, tg_bytes_in data)
{
    to.bits += std::uint64_t{data.size()} * 8;
    while (!data.empty()) {
        // Whole blocks are hashed where they lie, without a copy, but only when nothing waits, as
        // older bytes must go first.
        if (to.buffered == 0 && data.size() >= to.block.size()) {
            transform(to, data.data());
            data = data.subspan(to.block.size());
            continue;
        }
        const std::size_t count = std::min<std::size_t>(data.size(), to.block.size() - to.buffered);
        std::copy_n(data.begin(), count, to.block.begin() + to.buffered);
        data = data.subspan(count);
        // The count is at least 1 here, so a remainder of 0 can only mean that the block has just
        // become full.
        to.buffered = static_cast<std::uint32_t>((to.buffered + count) % to.block.size());
        if (to.buffered == 0)
            transform(to, to.block.data());
    }
}

// Behind the message come a 1 bit, zeros and the length, which ends a block.
template <class context>
void pad(context& to)
{
    // 8 bytes for the blocks of 64 and 16 for those of 128.
    const std::size_t length_room = to.block.size() / 8;
    // There is a free byte for this, since update never leaves a full block waiting.
    to.block[to.buffered++] = 0x80;
    // The length no longer fits behind the 1 bit and goes into a block of its own. With 64-byte
    // blocks a message of 55 bytes still ends in one block (56 is not above 56), while one of 56
    // needs two.
    if (to.buffered > to.block.size() - length_room) {
        std::fill(to.block.begin() + to.buffered, to.block.end(), std::uint8_t{0});
        transform(to, to.block.data());
        to.buffered = 0;
    }
    std::fill(to.block.begin() + to.buffered, to.block.end(), std::uint8_t{0});
    // Fills the last 8 bytes. For SHA-512 the upper half of the length field stays zero from the
    // fill above.
    tg_store_big(to.block.data() + to.block.size() - sizeof to.bits, to.bits);
    transform(to, to.block.data());
}

template <class word, std::size_t count>
std::array<std::uint8_t, count * sizeof(word)> bytes_of(const std::array<word, count>& state)
{
    std::array<std::uint8_t, count * sizeof(word)> bytes;
    for (std::size_t i = 0; i < count; ++i)
        tg_store_big(bytes.data() + i * sizeof(word), state[i]);
    return bytes;
}

// Gives the digest and forgets all else.
template <class context>
auto finish(context& of)
{
    pad(of);
    // The digest must be copied out before the wipe, which clears the state as well.
    const auto digest = bytes_of(of.state);
    tg_wipe(&of, sizeof of);
    return digest;
}

// --- HMAC-SHA512 ---

using sha512_state = std::array<std::uint64_t, 8>;

// What a key makes of the hash function's start: each pad fills one block, which is hashed
// here once for all messages.
class hmac_key {
public:
    explicit hmac_key(tg_bytes_in key)
    {
        tg_secret_bytes<128> block;
        // A key of exactly 128 bytes is used as it is; one of 129 is replaced by its 64-byte
        // digest. HMAC wants zeros behind a shorter key, and as only the key's own bytes are
        // copied, they have to come from the block's initial value.
        if (key.size() > block.size()) {
            tg_sha512_digest digest = tg_mtproto_sha512(key);
            std::copy(digest.begin(), digest.end(), block.begin());
            tg_wipe(digest.data(), digest.size());
        } else {
            std::copy(key.begin(), key.end(), block.begin());
        }
        inner_ = padded_with(block, 0x36);
        outer_ = padded_with(block, 0x5c);
    }
    hmac_key(const hmac_key&) = delete;
    hmac_key& operator=(const hmac_key&) = delete;
    // The two states are enough to sign any message, so they are as secret as the key.
    ~hmac_key() { tg_wipe(this, sizeof *this); }

    // Over up to two pieces.
    sha512_state sign(tg_bytes_in data, tg_bytes_in more = {}) const
    {
        sha512_context context;
        context.state = inner_;
        // The inner pad's block is already in the state and must count in the length: 10 bytes of
        // data end with 1024 + 80 = 1104 bits.
        context.bits = 8 * context.block.size();
        update(context, data);
        update(context, more);
        pad(context);
        const sha512_state result = behind_pad(outer_, context.state);
        tg_wipe(&context, sizeof context);
        return result;
    }

    // Over a digest: one block behind each pad.
    sha512_state sign(const sha512_state& digest) const { return behind_pad(outer_, behind_pad(inner_, digest)); }

private:
    // Takes the block by value, so that the second pad is applied to the key itself and not to the
    // result of the first.
    static sha512_state padded_with(tg_secret_bytes<128> block, std::uint8_t pad_byte)
    {
        for (std::uint8_t& byte : block)
            byte ^= pad_byte;
        sha512_state state = sha512_start;
        std::array words = words_of<std::uint64_t>(block.data());
        tg_sha2_transform(state, words);
        return state;
    }

    // Builds the final block directly as words, without update and pad: eight words of digest, the
    // 1 bit at the top of the ninth, zeros, and the length of 8 * 192 = 1536 bits. The state comes
    // in by value, so the key's own states stay as they are for the next message.
    static sha512_state behind_pad(sha512_state pad_state, const sha512_state& digest)
    {
        constexpr std::uint64_t bits_behind_pad = std::uint64_t{8} * (128 + 64);
        std::array<std::uint64_t, 16> block{};
        std::copy(digest.begin(), digest.end(), block.begin());
        block[8] = std::uint64_t{1} << 63;
        block[15] = bits_behind_pad;
        tg_sha2_transform(pad_state, block);
        return pad_state;
    }

    sha512_state inner_;
    sha512_state outer_;
};

// One output block of PBKDF2.
sha512_state pbkdf2_block(const hmac_key& key, tg_bytes_in salt, std::uint32_t index, std::uint32_t iterations)
{
    constexpr std::uint32_t rounds_per_tick = 2048;
    std::array<std::uint8_t, 4> index_bytes;
    tg_store_big(index_bytes.data(), index);

    // The first link covers the salt and the block's index, most significant byte first; each
    // later one signs only the link before it.
    sha512_state last = key.sign(salt, index_bytes);
    sha512_state sum = last;
    // Starts at 1 because the first link is already in the sum, so a single iteration skips the
    // loop. The count must not be 0, which would give the same result as 1; the caller refuses it.
    for (std::uint32_t round = 1; round < iterations; ++round) {
        last = key.sign(last);
        for (std::size_t i = 0; i < sum.size(); ++i)
            sum[i] ^= last[i];
        // With 100000 iterations the last round is 99999, which makes 48 ticks per output block;
        // up to 2048 iterations make none.
        if (round % rounds_per_tick == 0)
            tg_mtproto_progress_tick();
    }
    tg_wipe(&last, sizeof last);
    return sum;
}

}  // namespace

tg_sha1_digest tg_mtproto_sha1(tg_bytes_in data)
{
    // Naming the list's type selects the overload for pieces; passing data alone would call this
    // function again.
    return tg_mtproto_sha1(std::initializer_list<tg_bytes_in>{data});
}

tg_sha1_digest tg_mtproto_sha1(std::initializer_list<tg_bytes_in> pieces)
{
    sha1_context context;
    for (const tg_bytes_in piece : pieces)
        update(context, piece);
    return finish(context);
}

void tg_mtproto_sha256_init(tg_sha256_context& context)
{
    // Leaves block unset, as no byte of it counts while buffered is 0.
    for (std::size_t i = 0; i < context.state.size(); ++i)
        context.state[i] = static_cast<std::uint32_t>(sha512_start[i] >> 32);
    context.buffered = 0;
    context.bits = 0;
}

void tg_mtproto_sha256_update(tg_sha256_context& context, tg_bytes_in data)
{
    update(context, data);
}

// Padding and wiping use the context up, so it needs tg_mtproto_sha256_init before another
// message.
tg_sha256_digest tg_mtproto_sha256_final(tg_sha256_context& context)
{
    return finish(context);
}

tg_sha512_digest tg_mtproto_sha512(tg_bytes_in data)
{
    sha512_context context;
    update(context, data);
    return finish(context);
}

tg_sha512_digest tg_mtproto_hmac_sha512(tg_bytes_in key, tg_bytes_in data)
{
    return bytes_of(hmac_key(key).sign(data));
}

bool tg_mtproto_pbkdf2_hmac_sha512(tg_bytes_in password, tg_bytes_in salt, std::uint32_t iterations,
                                   tg_bytes_out output)
{
    // With the four bytes of the index, the first link signs at most 512 bytes.
    constexpr std::size_t longest_salt = 508;
    if (iterations == 0 || salt.size() > longest_salt)
        return false;
    // Made once for all output blocks, so a long password is hashed down only once.
    const hmac_key key(password);
    // Block numbers start at 1, as PBKDF2 demands. An output of 100 bytes takes 64 from block 1
    // and 36 from block 2, and each block costs the full number of iterations. An empty output
    // succeeds with nothing written.
    for (std::uint32_t index = 1; !output.empty(); ++index) {
        sha512_state block = pbkdf2_block(key, salt, index, iterations);
        tg_sha512_digest bytes = bytes_of(block);
        const std::size_t count = std::min(output.size(), bytes.size());
        std::copy_n(bytes.begin(), count, output.begin());
        output = output.subspan(count);
        tg_wipe(&block, sizeof block);
        tg_wipe(&bytes, sizeof bytes);
    }
    return true;
}

// Replaces the earlier hook; null turns the calls off.
void tg_mtproto_set_progress_hook(tg_progress_hook hook)
{
    progress_hook = hook;
}

// Runs the hook in the midst of the computation and on its thread, so the time the hook takes adds
// to it.
void tg_mtproto_progress_tick()
{
    if (progress_hook != nullptr)
        progress_hook();
}
