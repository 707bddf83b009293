#include <sys/statvfs.h>

#include <algorithm>
#include <limits>

#include "exec.hpp"
#include "names.hpp"

std::uint32_t AvailMem(std::uint32_t /*kind*/)
{
    // As much as "RAM:" can still grow, which is what the program wants to know.
    struct statvfs memory {};
    if (statvfs(host::path_of("RAM:")->c_str(), &memory) != 0)
        return 0;
    const std::uint64_t free_bytes = std::uint64_t{memory.f_bavail} * memory.f_frsize;
    return static_cast<std::uint32_t>(std::min<std::uint64_t>(free_bytes, std::numeric_limits<std::uint32_t>::max()));
}
