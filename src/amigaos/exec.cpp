/*
 * Answers what the program asks about tasks and free memory with what the host knows: its table of
 * other tasks, the stack's resource limit and the file system behind "RAM:".
 */
#include "exec.hpp"

#include <sys/resource.h>
#include <sys/statvfs.h>

#include <algorithm>
#include <cstdint>
#include <limits>

#include "names.hpp"
#include "tasks.hpp"

std::map<std::string, Task*>& host::other_tasks()
{
    static auto& only = *new std::map<std::string, Task*>;
    return only;
}

// Bounds of 0 say that the stack has no limit.
Task* FindTask(const char* name)
{
    if (name != nullptr) {
        const auto found = host::other_tasks().find(name);
        return found != host::other_tasks().end() ? found->second : nullptr;
    }
    // One object for all calls: the next call with null overwrites what an earlier one gave.
    static Task self;
    self = {};
    rlimit limit{};
    if (getrlimit(RLIMIT_STACK, &limit) != 0 || limit.rlim_cur == RLIM_INFINITY)
        return &self;
    const auto upper = reinterpret_cast<std::uintptr_t>(__builtin_frame_address(0));
    // Counts down from this call's own frame, not from the stack's true top. A limit that reaches
    // below address 0 gives 1, since 0 would say that there is no limit.
    const std::uintptr_t lower = limit.rlim_cur < upper ? upper - static_cast<std::uintptr_t>(limit.rlim_cur) : 1;
    self.tc_SPLower = reinterpret_cast<void*>(lower);
    self.tc_SPUpper = reinterpret_cast<void*>(upper);
    return &self;
}

std::uint32_t AvailMem(std::uint32_t /*kind*/)
{
    // As much as "RAM:" can still grow, which is what the program wants to know.
    struct statvfs memory {};
    if (statvfs(host::path_of("RAM:")->c_str(), &memory) != 0)
        return 0;
    const std::uint64_t free_bytes = std::uint64_t{memory.f_bavail} * memory.f_frsize;
    // Without the cap, 5 GiB free would wrap round to 1 GiB.
    return static_cast<std::uint32_t>(std::min<std::uint64_t>(free_bytes, std::numeric_limits<std::uint32_t>::max()));
}
