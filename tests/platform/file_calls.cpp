/*
 * Stands in for five file calls of the C library and passes them on to the kernel. Tests steer it
 * with two variables: one makes the disk refuse locks, links and renameat2, the other kills the
 * process at a chosen call.
 */
#include "file_calls.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

bool disk_is_plain = false;
int calls_to_live = -1;

namespace {

template <class... values>
int call(long number, values... arguments)
{
    // With 2, two calls pass and the third kills before it does anything. A negative count isn't
    // touched.
    if (calls_to_live >= 0 && calls_to_live-- == 0)
        raise(SIGKILL);
    return static_cast<int>(syscall(number, arguments...));
}

int refuse(int reason)
{
    errno = reason;
    return -1;
}

}  // namespace

// In the place of the C library's.
extern "C" {

int flock(int file, int how) noexcept
{
    return disk_is_plain ? refuse(ENOLCK) : call(SYS_flock, file, how);
}
int link(const char* from, const char* to) noexcept
{
    return disk_is_plain ? refuse(EPERM) : call(SYS_linkat, AT_FDCWD, from, AT_FDCWD, to, 0);
}
int renameat2(int from_drawer, const char* from, int to_drawer, const char* to, unsigned how) noexcept
{
    // Refused calls don't reach call(), so they use up none of calls_to_live.
    return disk_is_plain ? refuse(EINVAL) : call(SYS_renameat2, from_drawer, from, to_drawer, to, how);
}
int rename(const char* from, const char* to) noexcept
{
    // Goes to the kernel directly, since a plain disk can still rename when it may replace the
    // target.
    return call(SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, 0);
}
int fsync(int file)
{
    return call(SYS_fsync, file);
}
}
