// What uploads and downloads have in common.
#pragma once

#include <cstdint>
#include <string_view>

#include "tg_mtproto_query.hpp"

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

// Whether a refusal tells of the service's own troubles, such as "-503 Timeout", which pass.
constexpr bool tg_transfer_is_own_trouble(const tg_mtproto_rpc_error& error)
{
    return error.code >= 500 || error.code < 0;
}

// The time before a request is tried again.
class tg_transfer_pause {
public:
    // In seconds: as long as for a server that says nothing.
    static constexpr std::uint32_t longest = 600;

    // As long as the service wants to be left alone, when it refuses a request for that reason. Whoever asks
    // again earlier is refused again. False for any other refusal, and for a longer pause than anybody would
    // wait.
    [[nodiscard]] bool begin(std::string_view error);
    // After a try that found no connection: a second, and twice as long after each further one. Otherwise a
    // network that is gone for a moment would see all tries at once.
    void begin_after(std::uint32_t tries);
    // Waits for a moment of it, so that a window can live in between. False when none is left, or the user
    // doesn't want to wait.
    [[nodiscard]] bool lasts();

private:
    static constexpr std::uint32_t moments_in_a_second = 25;

    std::uint32_t moments_ = 0;
};

// Whether a file is a program of this system.
bool tg_mtproto_file_is_amiga_executable(const char* path);
