#include <array>
#include <chrono>
#include <cstdio>

#include "entropy.hpp"
#include "exec.hpp"
#include "tg_file.hpp"
#include "tg_platform.hpp"
#include "tg_platform_drbg.hpp"
#include "tg_platform_release.hpp"
#include "timer.hpp"

namespace {

constexpr std::uint32_t golden_ratio = 0x9E3779B1;

struct time_of_day {
    std::uint32_t seconds;
    std::uint32_t microseconds;
};

time_of_day now()
{
    const auto time = std::chrono::system_clock::now().time_since_epoch();
    const auto microseconds = std::chrono::duration_cast<std::chrono::microseconds>(time).count();
    return {static_cast<std::uint32_t>(microseconds / 1'000'000), static_cast<std::uint32_t>(microseconds % 1'000'000)};
}

enum class timer_state { not_tried, failed, open };
timer_state timer = timer_state::not_tried;

// A reading of the fastest clock there is.
std::uint32_t tg_os4_timebase()
{
    if (tg_platform_timer_open()) {
        EClockVal ticks;
        ReadEClock(&ticks);
        return (ticks.ev_hi << 16) ^ ticks.ev_lo;
    }
    const time_of_day time = now();
    return (time.seconds << 20) ^ time.microseconds;
}

// The timing of what the user types and clicks, gathered during the whole run.
std::array<std::uint32_t, 16> tg_os4_key_ring;
std::uint32_t tg_os4_key_ring_pos = 0;  // events noted so far

void note_event(std::uint32_t event)
{
    const std::uint32_t position = tg_os4_key_ring_pos++;
    const std::uint32_t mixed = event ^ (position * golden_ratio) ^ tg_os4_timebase();
    tg_os4_key_ring[position % tg_os4_key_ring.size()] ^= (mixed << (position % 8)) ^ (mixed >> 5);
}

// What goes into the generator: words, and bytes as they are, one behind the other.
template <std::size_t room>
class gathered {
public:
    void add(std::uint32_t word)
    {
        tg_store_big(bytes_.data() + length_, word);
        length_ += sizeof word;
    }
    void add(time_of_day time)
    {
        add(time.seconds);
        add(time.microseconds);
    }
    void add_address(const void* address)
    {
        add(static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(address)));
    }
    // `fill` gets room for `count` bytes and gives the number of those that it had.
    template <class function>
    void add_up_to(std::size_t count, function fill)
    {
        length_ += fill(tg_bytes_out(bytes_).subspan(length_, count));
    }

    tg_bytes_in bytes() const { return tg_bytes_in(bytes_).first(length_); }

private:
    tg_secret_bytes<room> bytes_;
    std::size_t length_ = 0;
};

std::size_t read_seed_file(tg_bytes_out buffer)
{
    std::FILE* const file = tg_file_open_seed();
    if (file == nullptr)
        return 0;
    const std::size_t count = std::fread(buffer.data(), 1, buffer.size(), file);
    std::fclose(file);
    return count;
}

// Without it, the next run mixes in the old seed once more.
void write_seed_file(tg_bytes_in seed)
{
    tg_file_replacement file = tg_file_replace_seed();
    if (!file)
        return;
    std::fwrite(seed.data(), 1, seed.size(), file.stream());
    static_cast<void>(file.commit());
}

// How long this takes shows in the next reading of the clock.
void dawdle(std::uint32_t reading)
{
    volatile std::uint32_t value = reading;
    for (std::uint32_t i = 0; i < reading % 64; ++i)
        value = value * golden_ratio + i;
}

tg_platform_drbg generator;
bool tg_os4_drbg_ready = false;

void seed_generator()
{
    constexpr std::size_t seed_length = 64;
    constexpr int rounds = 96;
    // A time, the rounds, four addresses, the last run's seed and what the host has gathered.
    gathered<4 + rounds * 12 + 4 * 4 + 2 * seed_length> material;
    time_of_day time = now();
    material.add(time.seconds);
    for (int i = 0; i < rounds; ++i) {
        const std::uint32_t reading = tg_os4_timebase();
        material.add(reading);
        dawdle(reading);
        time = now();
        material.add(time);
    }
    material.add_address(&time);
    material.add_address(&material);
    material.add_address(reinterpret_cast<const void*>(&SetSignal));
    material.add_address(FindTask(nullptr));
    material.add_up_to(seed_length, read_seed_file);
    material.add_up_to(seed_length, host::entropy);

    tg_platform_drbg_seed(generator, material.bytes());
    tg_os4_drbg_ready = true;

    // The next run's seed. No caller ever gets these bytes.
    gathered<4> length;
    length.add(static_cast<std::uint32_t>(material.bytes().size()));
    tg_secret_bytes<seed_length> seed;
    tg_platform_drbg_step(generator, length.bytes(), seed);
    write_seed_file(seed);
}

void tg_os4_drbg_generate(tg_bytes_out buffer)
{
    if (!tg_os4_drbg_ready)
        seed_generator();
    gathered<80> input;
    input.add(now());
    input.add(tg_os4_timebase());
    for (const std::uint32_t word : tg_os4_key_ring)
        input.add(word);
    input.add(tg_os4_key_ring_pos);
    tg_platform_drbg_step(generator, input.bytes(), buffer);
}

}  // namespace

bool tg_platform_random_bytes(tg_bytes_out buffer)
{
    if (!buffer.empty())
        tg_os4_drbg_generate(buffer);
    return true;
}

void tg_platform_note_input_event(std::uint32_t event, std::uint32_t pointer)
{
    note_event((pointer << 13) ^ event ^ (pointer >> 7));
}

void tg_os4_note_input_event(std::uint8_t key)
{
    note_event(std::uint32_t{key} << 24);
}

bool tg_platform_timer_open()
{
    if (timer == timer_state::not_tried)
        timer = OpenTimerDevice() ? timer_state::open : timer_state::failed;
    return timer == timer_state::open;
}

void tg_platform_timer_close()
{
    if (timer == timer_state::open)
        CloseTimerDevice();
    timer = timer_state::not_tried;
}
