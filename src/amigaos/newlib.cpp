#include "newlib.hpp"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <string>

#include "names.hpp"
#include "streams.hpp"

namespace newlib {
namespace {

bool is_directory(const std::string& path)
{
    struct stat found {};
    return stat(path.c_str(), &found) == 0 && S_ISDIR(found.st_mode);
}

// The path of something that may be opened as a file.
std::optional<std::string> file_path(const char* name)
{
    std::optional<std::string> path = host::path_of(name);
    if (path && is_directory(*path)) {
        errno = EISDIR;
        return std::nullopt;
    }
    return path;
}

}  // namespace

std::FILE* fopen(const char* name, const char* mode)
{
    const std::optional<std::string> path = file_path(name);
    return path ? std::fopen(path->c_str(), mode) : nullptr;
}

std::FILE* freopen(const char* name, const char* mode, std::FILE* stream)
{
    const std::optional<std::string> path = file_path(name);
    if (!path)
        return nullptr;
    if (host::stream* const printing = host::behind(stream)) {
        std::fflush(stream);
        const int end = *mode == 'a' ? O_APPEND : O_TRUNC;
        return printing->reopen(path->c_str(), O_WRONLY | O_CREAT | end) ? stream : nullptr;
    }
    std::FILE* const reopened = std::freopen(path->c_str(), mode, stream);
    if (stream == stdin)
        host::standard_input().look_again();
    return reopened;
}

std::FILE* fopen_private(const char* name)
{
    const std::optional<std::string> path = host::path_of(name);
    const int file = path ? open(path->c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600) : -1;
    if (file < 0)
        return nullptr;
    std::FILE* const stream = fdopen(file, "wb");
    if (stream == nullptr)
        close(file);
    return stream;
}

int remove(const char* name)
{
    const std::optional<std::string> path = host::path_of(name);
    return path ? std::remove(path->c_str()) : -1;
}

int rename(const char* from, const char* to)
{
    const std::optional<std::string> old_path = host::path_of(from);
    const std::optional<std::string> new_path = host::path_of(to);
    return old_path && new_path ? std::rename(old_path->c_str(), new_path->c_str()) : -1;
}

int mkdir(const char* name, unsigned mode)
{
    const std::optional<std::string> path = host::path_of(name);
    return path ? ::mkdir(path->c_str(), mode) : -1;
}

int fsync(std::FILE* stream)
{
    // A device or a pipe has no disk to wait for, and says so.
    return ::fsync(fileno(stream)) == 0 || errno == EINVAL ? 0 : -1;
}

bool is_device(const char* name)
{
    const std::optional<std::string> path = host::path_of(name);
    struct stat found {};
    return path && stat(path->c_str(), &found) == 0 && !S_ISREG(found.st_mode) && !S_ISDIR(found.st_mode);
}

}  // namespace newlib
