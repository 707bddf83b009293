// What uploads and downloads have in common.
#pragma once

#include <cstdint>

enum class tg_transfer_step { finished = 0, more = 1 };

struct tg_transfer_progress {
    std::uint32_t done = 0;
    std::uint32_t total = 0;
};

// Is told after each step how far it went. A true answer cancels the transfer.
struct tg_transfer_watcher {
    bool (*cancels)(const tg_transfer_progress& progress, void* data) = nullptr;
    void* data = nullptr;

    bool operator()(const tg_transfer_progress& progress) const
    {
        return cancels != nullptr && cancels(progress, data);
    }
};

// Whether a file is a program of this system.
bool tg_mtproto_file_is_amiga_executable(const char* path);
