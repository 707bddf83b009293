// What stands behind a BPTR: an open file of this host. A lock is one, too.
#pragma once

#include <dirent.h>

#include <cstdint>

struct host_handle {
    int descriptor = -1;
    DIR* reading = nullptr;        // a drawer whose entries are gone through
    std::uint32_t next_entry = 1;  // the next one's number; `ExNext` only goes on where `fib_DiskKey` is the same
};
