// Sounds that nobody hears.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>

// A device that takes as long as a real one.
class quiet_sound_device {
public:
    quiet_sound_device() { setenv("SDL_AUDIODRIVER", "dummy", 1); }
    quiet_sound_device(const quiet_sound_device&) = delete;
    quiet_sound_device& operator=(const quiet_sound_device&) = delete;
    ~quiet_sound_device() { unsetenv("SDL_AUDIODRIVER"); }
};

// A WAV file of silence: 8,000 samples a second of one byte each.
inline std::string test_sound(double seconds)
{
    const auto number = [](std::uint32_t value) {
        std::string bytes;
        for (int shift = 0; shift < 32; shift += 8)
            bytes += static_cast<char>(value >> shift);
        return bytes;
    };
    constexpr std::uint32_t rate = 8000;
    const auto length = static_cast<std::uint32_t>(seconds * rate);
    const std::string format = std::string("\1\0\1\0", 4) + number(rate) + number(rate) + std::string("\1\0\x8\0", 4);
    const std::string samples(length, '\x80');
    return "RIFF" + number(36 + length) + "WAVEfmt " + number(16) + format + "data" + number(length) + samples;
}
