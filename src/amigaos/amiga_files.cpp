#include "amiga_files.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <thread>

namespace host {
namespace {

// Some disks know no locks.
bool lock(int file, bool is_writer)
{
    return flock(file, (is_writer ? LOCK_EX : LOCK_SH) | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

}  // namespace

bool has_amiga_files()
{
    return std::getenv("SORVANE_AMIGA_FILES") != nullptr;
}

bool take_file(int file, bool is_writer)
{
    if (!has_amiga_files())
        return true;
    // Whoever only asks whether the file is free has it for a moment, which isn't so on AmigaOS.
    constexpr int most_tries = 20;
    for (int i = 0; i < most_tries; ++i) {
        if (lock(file, is_writer))
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    errno = EBUSY;
    return false;
}

int open_to_lock(const std::string& path)
{
    const int file = has_amiga_files() ? open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC) : -1;
    // Nobody needs the right to read it.
    if (file < 0)
        return open(path.c_str(), O_PATH | O_CLOEXEC);
    if (take_file(file, false))
        return file;
    close(file);
    return -1;
}

bool is_file_free(const std::string& path)
{
    const int file = has_amiga_files() ? open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC) : -1;
    // What isn't there or can't be opened fails by itself.
    if (file < 0)
        return true;
    const bool is_free = lock(file, true);
    close(file);
    if (!is_free)
        errno = EBUSY;
    return is_free;
}

}  // namespace host
