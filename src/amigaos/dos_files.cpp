/*
 * Maps dos locks, drawers and file attributes onto Linux files. A lock is a host_handle around an
 * open descriptor, and nearly everything here asks that descriptor rather than a name, so a lock
 * stays with its file when the file is renamed. Null becomes descriptor -1, on which the system
 * calls fail. Going through a drawer needs Examine first and then ExNext with the same lock and
 * record; the open directory stream lives in the lock until Examine or UnLock ends it.
 */
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <limits>
#include <string>
#include <string_view>
#include <utility>

#include "amiga_files.hpp"
#include "date_stamp.hpp"
#include "display_charset.hpp"
#include "handle.hpp"
#include "names.hpp"

namespace {

int descriptor_of(BPTR lock)
{
    return lock != nullptr ? lock->descriptor : -1;
}

bool is_file_or_drawer(int descriptor)
{
    struct stat found {};
    return fstat(descriptor, &found) == 0 && (S_ISREG(found.st_mode) || S_ISDIR(found.st_mode));
}

void end_reading(host_handle& lock)
{
    // closedir also closes the descriptor that ExNext opened for the stream, but not the lock's
    // own.
    if (lock.reading != nullptr)
        closedir(std::exchange(lock.reading, nullptr));
}

void describe(const struct stat& found, FileInfoBlock& object)
{
    constexpr std::int32_t drawer = 2;
    constexpr std::int32_t file = -3;
    object.fib_DirEntryType = S_ISDIR(found.st_mode) ? drawer : file;
    // The bit forbids, so it is set when the owner may not run the file.
    object.fib_Protection = (found.st_mode & S_IXUSR) != 0 ? 0 : FIBF_EXECUTE;
    object.fib_Size = static_cast<std::uint64_t>(found.st_size);
    const auto since_1970 =
        std::chrono::seconds(found.st_mtim.tv_sec) + std::chrono::nanoseconds(found.st_mtim.tv_nsec);
    object.fib_Date = host::stamp_of(std::chrono::system_clock::time_point(
        std::chrono::duration_cast<std::chrono::system_clock::duration>(since_1970)));
}

// For disks without hard links: an empty file takes the name first, which fails when there is another one.
bool rename_over_placeholder(const std::string& from, const std::string& to)
{
    const int placeholder = open(to.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    if (placeholder < 0)
        return false;
    close(placeholder);
    // rename replaces the empty file made above. If it fails, that file has to go again, or the
    // name would stay taken.
    if (rename(from.c_str(), to.c_str()) == 0)
        return true;
    unlink(to.c_str());
    return false;
}

}  // namespace

BPTR Lock(const char* name, std::int32_t /*mode*/)
{
    const std::optional<std::string> path = host::path_of(name);
    const int descriptor = path ? host::open_to_lock(*path) : -1;
    if (descriptor < 0)
        return nullptr;
    // Devices, pipes and sockets can be opened too, but must not become locks.
    if (!is_file_or_drawer(descriptor)) {
        close(descriptor);
        return nullptr;
    }
    return new host_handle{descriptor};
}

void UnLock(BPTR lock)
{
    if (lock == nullptr)
        return;
    end_reading(*lock);
    close(lock->descriptor);
    delete lock;
}

BPTR SetCurrentDir(BPTR lock)
{
    // The program begins with a lock of the system's.
    static host_handle first;
    static BPTR current = &first;
    const BPTR here = Lock(".", SHARED_LOCK);
    // The directory may have been changed by other means, and on the first call current stands for
    // nothing yet. Then first takes over the descriptor of the real directory, and UnLock below
    // closes the one it had before.
    if (here != nullptr && SameLock(current, here) != LOCK_SAME) {
        std::swap(first.descriptor, here->descriptor);
        current = &first;
    }
    UnLock(here);

    const BPTR previous = current;
    // When the change fails, as for a null lock, current stays what it was, and the caller still
    // gets it.
    if (fchdir(descriptor_of(lock)) == 0)
        current = lock;
    return previous;
}

bool NameFromLock(BPTR lock, char* buffer, std::int32_t size)
{
    const std::string link = "/proc/self/fd/" + std::to_string(descriptor_of(lock));
    const ssize_t length = size > 0 ? readlink(link.c_str(), buffer, static_cast<std::size_t>(size)) : -1;
    // readlink cuts off silently and writes no final zero. A length equal to size therefore means
    // there is no room: "/home" needs a size of 6.
    if (length < 0 || length == size)
        return false;
    buffer[length] = '\0';
    return true;
}

BPTR ParentDir(BPTR lock)
{
    const int descriptor = descriptor_of(lock);
    struct stat found {};
    if (fstat(descriptor, &found) != 0)
        return nullptr;
    if (!S_ISDIR(found.st_mode)) {
        std::string name(PATH_MAX, '\0');
        if (!NameFromLock(lock, name.data(), PATH_MAX))
            return nullptr;
        // A file has no ".." to open, so its name is cut off the path, and what remains is locked:
        // "/tmp/a" leaves "/tmp/".
        name.resize(static_cast<std::size_t>(FilePart(name.c_str()) - name.c_str()));
        return Lock(name.c_str(), SHARED_LOCK);
    }
    const int above = openat(descriptor, "..", O_PATH | O_CLOEXEC);
    if (above < 0)
        return nullptr;
    const BPTR parent = new host_handle{above};
    // The root's ".." is the root itself, which is how the top is recognised.
    if (SameLock(parent, lock) != LOCK_SAME)
        return parent;
    UnLock(parent);
    return nullptr;
}

const char* FilePart(const char* path)
{
    const std::string_view whole = path;
    // A path without "/" or ":" is a name as a whole. One that ends in either gives the empty text
    // at its end.
    return path + whole.find_last_of("/:") + 1;
}

bool AddPart(char* path, const char* name, std::uint32_t size)
{
    std::string longer = path;
    if (!longer.empty() && longer.back() != '/' && longer.back() != ':')
        longer += '/';
    longer += name;
    // The size includes the final zero: "Work:" and "a" make 6 characters and need 7 bytes.
    // Nothing is written to path before this test.
    if (longer.size() >= size)
        return false;
    std::copy_n(longer.c_str(), longer.size() + 1, path);
    return true;
}

std::int32_t SameLock(BPTR one, BPTR other)
{
    struct stat first {};
    struct stat second {};
    if (fstat(descriptor_of(one), &first) != 0 || fstat(descriptor_of(other), &second) != 0 ||
        first.st_dev != second.st_dev)
        return LOCK_DIFFERENT;
    // Inode numbers are unique only within one device, so they count only after the devices have
    // matched.
    return first.st_ino == second.st_ino ? LOCK_SAME : LOCK_SAME_VOLUME;
}

bool Rename(const char* from, const char* to)
{
    const std::optional<std::string> old_path = host::path_of(from);
    const std::optional<std::string> new_path = host::path_of(to);
    if (!old_path || !new_path || !host::is_file_free(*old_path))
        return false;
    // The flag makes the system itself refuse a name that is taken, with no gap between a test and
    // the renaming.
    if (renameat2(AT_FDCWD, old_path->c_str(), AT_FDCWD, new_path->c_str(), RENAME_NOREPLACE) == 0)
        return true;
    // Some disks can't do that in one step, and some kernels.
    if (errno != EINVAL && errno != ENOSYS)
        return false;
    // link also fails when the new name exists, so the rule holds here too. Any failure but that
    // one leads on to the placeholder.
    if (link(old_path->c_str(), new_path->c_str()) == 0)
        return unlink(old_path->c_str()) == 0;
    return errno != EEXIST && rename_over_placeholder(*old_path, *new_path);
}

std::size_t MaxFileNameLength()
{
    return host::has_amiga_files() ? host::longest_amiga_name : NAME_MAX;
}

std::string FileNameFromUTF8(std::string_view name)
{
    return host::has_amiga_files() ? host::from_utf8(name) : std::string(name);
}

bool Info(BPTR lock, InfoData* info)
{
    struct statvfs volume {};
    if (fstatvfs(descriptor_of(lock), &volume) != 0)
        return false;
    std::uint64_t blocks = volume.f_blocks;
    // What is kept for the administrator counts as used.
    std::uint64_t used = blocks - std::min<std::uint64_t>(blocks, volume.f_bavail);
    std::uint64_t block_size = volume.f_frsize;
    // A disk with more blocks than 32 bits can count is told in larger ones.
    while (blocks > std::numeric_limits<std::uint32_t>::max()) {
        blocks /= 2;
        // Rounded up, so that a used block doesn't vanish in the halving. 6,000,000,000 blocks of
        // 4096 bytes are told as 3,000,000,000 of 8192.
        used = (used + 1) / 2;
        block_size *= 2;
    }
    *info = {static_cast<std::uint32_t>(blocks), static_cast<std::uint32_t>(used),
             static_cast<std::uint32_t>(block_size)};
    return true;
}

bool Examine(BPTR lock, FileInfoBlock* object)
{
    struct stat found {};
    if (fstat(descriptor_of(lock), &found) != 0)
        return false;
    end_reading(*lock);
    *object = {};
    describe(found, *object);
    // Both counters start at 1 and rise together in ExNext, which is how a record from another
    // place in the drawer is noticed.
    object->fib_DiskKey = lock->next_entry = 1;
    return true;
}

bool ExNext(BPTR lock, FileInfoBlock* object)
{
    if (object->fib_DiskKey != lock->next_entry)
        return false;
    if (lock->reading == nullptr) {
        // Opened anew because a lock from ParentDir is O_PATH and can't be read from. For a file
        // this fails, and there are no entries.
        const int drawer = openat(lock->descriptor, ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        lock->reading = drawer >= 0 ? fdopendir(drawer) : nullptr;
    }
    while (const dirent* const entry = lock->reading != nullptr ? readdir(lock->reading) : nullptr) {
        const std::string_view name = entry->d_name;
        struct stat found {};
        // Links are followed, so one that leads nowhere is passed over.
        if (name == "." || name == ".." || fstatat(lock->descriptor, entry->d_name, &found, 0) != 0)
            continue;
        describe(found, *object);
        // copy writes no final zero but returns the length, which is where the zero goes. Names
        // beyond 255 bytes are cut.
        object->fib_FileName[name.copy(object->fib_FileName, sizeof object->fib_FileName - 1)] = '\0';
        object->fib_DiskKey = ++lock->next_entry;
        return true;
    }
    return false;
}

bool SetProtection(const char* name, std::uint32_t protection)
{
    const std::optional<std::string> path = host::path_of(name);
    struct stat found {};
    if (!path || stat(path->c_str(), &found) != 0)
        return false;
    // Whoever may read a program may run it.
    const mode_t readers = (found.st_mode & 0444) >> 2;
    // Everything but the three execute bits. A mode of 0640 has readers 0110 and becomes 0750 when
    // running is allowed, and 0640 again when it is forbidden.
    const mode_t others = found.st_mode & 07666;
    return chmod(path->c_str(), (protection & FIBF_EXECUTE) != 0 ? others : others | readers) == 0;
}
