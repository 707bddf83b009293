// Bytes that must not outlive their use: keys, passwords, nonces, exponents.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "tg_text.hpp"

// Overwrites with zeros in a way that the compiler can't leave out.
inline void tg_wipe(void* data, std::size_t size)
{
    explicit_bzero(data, size);
}

// Works as the array that it is, and forgets its content when it goes.
template <std::size_t length>
struct tg_secret_bytes : std::array<std::uint8_t, length> {
    tg_secret_bytes() : std::array<std::uint8_t, length>{} {}
    tg_secret_bytes(const tg_secret_bytes&) = default;
    tg_secret_bytes& operator=(const tg_secret_bytes&) = default;
    ~tg_secret_bytes() { wipe(); }

    void wipe() { tg_wipe(this->data(), length); }
};

// The same for a text: a password, a code, the program's own hash.
template <std::size_t room>
struct tg_secret_text : tg_plain_text<room> {
    using tg_plain_text<room>::tg_plain_text;
    using tg_plain_text<room>::operator=;
    tg_secret_text() = default;
    tg_secret_text(const tg_secret_text&) = default;
    tg_secret_text& operator=(const tg_secret_text&) = default;
    ~tg_secret_text() { wipe(); }

    void wipe() { tg_wipe(static_cast<void*>(this), sizeof *this); }
};
