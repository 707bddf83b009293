// The generator of random bytes, built on SHA-256. What it gives out tells nothing about what
// it gave before.
#pragma once

#include <cstdint>

#include "tg_bytes.hpp"
#include "tg_secret.hpp"

struct tg_platform_drbg {
    tg_secret_bytes<32> state;
    std::uint32_t calls = 0;
};

void tg_platform_drbg_seed(tg_platform_drbg& generator, tg_bytes_in material);
// Fills the output. The input, whatever it is, makes it harder to guess.
void tg_platform_drbg_step(tg_platform_drbg& generator, tg_bytes_in input, tg_bytes_out output);
