#include "newlib.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <filesystem>
#include <string>
#include <thread>
#include <tuple>

#include "amiga_files.hpp"
#include "names.hpp"
#include "signals.hpp"
#include "streams.hpp"

namespace newlib {
namespace {

// What stands there and who may do what with it; 0 for nothing.
mode_t mode_of(const std::optional<std::string>& path)
{
    struct stat found {};
    return path && stat(path->c_str(), &found) == 0 ? found.st_mode : 0;
}

// The path of something that may be opened as a file.
std::optional<std::string> file_path(const char* name)
{
    std::optional<std::string> path = host::path_of(name);
    if (S_ISDIR(mode_of(path))) {
        errno = EISDIR;
        return std::nullopt;
    }
    return path;
}

bool is_named(int file, const std::string& path)
{
    struct stat opened {};
    struct stat named {};
    return fstat(file, &opened) == 0 && lstat(path.c_str(), &named) == 0 && opened.st_dev == named.st_dev &&
           opened.st_ino == named.st_ino;
}

// Whoever writes a file in turn has locked it, and when his program ends, however that happens,
// the system unlocks it. Some disks know no locks.
enum class owner { nobody, somebody, unknown };

owner lock(int file)
{
    if (flock(file, LOCK_EX | LOCK_NB) == 0)
        return owner::nobody;
    return errno == EWOULDBLOCK ? owner::somebody : owner::unknown;
}

// False when somebody else has the file, or when it lost its name before it was locked.
bool take(int file, const std::string& path)
{
    return lock(file) != owner::somebody && is_named(file, path);
}

std::FILE* stream_of(int file)
{
    std::FILE* const stream = fdopen(file, "wb");
    if (stream == nullptr)
        close(file);
    return stream;
}

// Waits for a file that somebody else writes, as long as anything happens to it.
class patience {
public:
    bool wait(const std::string& path)
    {
        constexpr std::chrono::seconds limit{10};
        const clock::time_point now = clock::now();
        struct stat found {};
        lstat(path.c_str(), &found);
        const state current{found.st_ino, found.st_mtim.tv_sec, found.st_mtim.tv_nsec};
        if (current != last_)
            since_ = now;
        last_ = current;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return now - since_ < limit;
    }

private:
    using clock = std::chrono::steady_clock;
    using state = std::tuple<ino_t, time_t, long>;

    state last_;
    clock::time_point since_ = clock::now();
};

std::FILE* create(const std::string& path, unsigned mode)
{
    for (;;) {
        const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
        if (file < 0)
            return nullptr;
        if (take(file, path))
            return stream_of(file);
        // Before it was locked, it looked like one that nobody writes.
        close(file);
    }
}

// Asks whether to try again when somebody else has the file.
template <class function>
std::FILE* fopen_new(const char* name, unsigned mode, function waits)
{
    const std::optional<std::string> path = host::path_of(name);
    while (path) {
        errno = 0;
        if (std::FILE* const stream = create(*path, mode))
            return stream;
        if (errno != EEXIST)
            return nullptr;
        // One that can be removed was left behind by a program that was killed.
        if (remove_in_turn(name) != 0 && errno != ENOENT && (errno != EBUSY || !waits(*path)))
            return nullptr;
    }
    return nullptr;
}

}  // namespace

void ignore_break()
{
    host::watch_console_window();
}

std::FILE* fopen(const char* name, const char* mode)
{
    const std::optional<std::string> path = file_path(name);
    std::FILE* const stream = path ? std::fopen(path->c_str(), mode) : nullptr;
    if (stream == nullptr || host::take_file(fileno(stream), *mode != 'r'))
        return stream;
    std::fclose(stream);
    errno = EBUSY;
    return nullptr;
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

int remove(const char* name)
{
    const std::optional<std::string> path = host::path_of(name);
    return path && host::is_file_free(*path) ? std::remove(path->c_str()) : -1;
}

std::FILE* fopen_fresh(const char* name, unsigned mode)
{
    const std::optional<std::string> path = host::path_of(name);
    return path ? create(*path, mode) : nullptr;
}

int remove_left_behind(const char* name)
{
    const std::optional<std::string> path = host::path_of(name);
    const int file = path ? open(path->c_str(), O_WRONLY | O_NOFOLLOW | O_CLOEXEC) : -1;
    if (file < 0)
        return -1;
    const int result = lock(file) == owner::nobody && is_named(file, *path) ? std::remove(path->c_str()) : -1;
    close(file);
    return result;
}

bool leads_to(const char* name, std::FILE* stream)
{
    const std::optional<std::string> path = host::path_of(name);
    return path && is_named(fileno(stream), *path);
}

int remove_in_turn(const char* name)
{
    const std::optional<std::string> path = host::path_of(name);
    if (!path)
        return -1;
    const int file = open(path->c_str(), O_WRONLY | O_NOFOLLOW | O_CLOEXEC);
    if (file < 0) {
        // What can't be opened isn't a file of ours that somebody could be writing.
        const bool is_foreign = errno == EACCES || errno == ELOOP;
        return is_foreign ? std::remove(path->c_str()) : -1;
    }
    const bool is_free = take(file, *path);
    const int result = is_free ? std::remove(path->c_str()) : -1;
    const int reason = is_free ? errno : EBUSY;
    close(file);
    errno = reason;
    return result;
}

std::FILE* fopen_in_turn(const char* name, unsigned mode)
{
    patience others;
    return fopen_new(name, mode, [&](const std::string& path) { return others.wait(path); });
}

std::FILE* fopen_if_free(const char* name, unsigned mode)
{
    return fopen_new(name, mode, [](const std::string&) { return false; });
}

std::string follow_links(const char* name)
{
    namespace fs = std::filesystem;
    constexpr int most = 40;  // as the system allows; they may lead in a circle
    fs::path place = host::path_of(name).value_or("");
    std::error_code failure;
    int links = 0;
    for (; links < most && fs::is_symlink(place, failure); ++links)
        place = place.parent_path() / fs::read_symlink(place, failure);
    return links > 0 ? place.string() : name;
}

bool can_replace()
{
    return !host::has_amiga_files();
}

int replace(const char* from, const char* to)
{
    const std::optional<std::string> old_path = host::path_of(from);
    const std::optional<std::string> new_path = host::path_of(to);
    return can_replace() && old_path && new_path ? std::rename(old_path->c_str(), new_path->c_str()) : -1;
}

int mkdir(const char* name, unsigned mode)
{
    const std::optional<std::string> path = host::path_of(name);
    return path ? ::mkdir(path->c_str(), mode) : -1;
}

int chmod(const char* name, unsigned mode)
{
    const std::optional<std::string> path = host::path_of(name);
    return path ? ::chmod(path->c_str(), mode) : -1;
}

unsigned permissions(const char* name)
{
    return mode_of(host::path_of(name)) & 0777;
}

int fsync(std::FILE* stream)
{
    // A device or a pipe has no disk to wait for, and says so.
    return ::fsync(fileno(stream)) == 0 || errno == EINVAL ? 0 : -1;
}

bool is_device(const char* name)
{
    const mode_t mode = mode_of(host::path_of(name));
    return mode != 0 && !S_ISREG(mode) && !S_ISDIR(mode);
}

}  // namespace newlib
