// The arithmetic of free room.
#pragma once

#include <cstdint>
#include <optional>

struct InfoData;

// In KB, at most what 32 bits hold. Nothing for a volume that doesn't tell its block size.
std::optional<std::uint32_t> tg_os4_free_kb(const InfoData& volume);
