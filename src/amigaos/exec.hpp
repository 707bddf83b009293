// What the program calls of exec.
#pragma once

#include <cstdint>

struct Task {
    void* tc_SPLower;
    void* tc_SPUpper;
};

Task* FindTask(const char* name);

inline constexpr std::uint32_t SIGBREAKF_CTRL_C = 1U << 12;

// Gives the signals that stood before; with an empty mask it only looks.
std::uint32_t SetSignal(std::uint32_t signals, std::uint32_t mask);

inline constexpr std::uint32_t MEMF_ANY = 0;

// Free memory in bytes.
std::uint32_t AvailMem(std::uint32_t kind);
