#include <algorithm>
#include <limits>

#include "dos.hpp"
#include "exec.hpp"
#include "icon.hpp"
#include "tg_guard.hpp"
#include "tg_platform.hpp"
#include "tg_platform_volume.hpp"

std::optional<std::uint32_t> tg_os4_free_kb(const InfoData& volume)
{
    constexpr std::uint32_t kilobyte = 1024;
    const std::uint32_t size = volume.id_BytesPerBlock;
    if (size == 0)
        return std::nullopt;
    const std::uint32_t blocks =
        volume.id_NumBlocksUsed < volume.id_NumBlocks ? volume.id_NumBlocks - volume.id_NumBlocksUsed : 0;
    if (size < kilobyte)
        return blocks / (kilobyte / size);
    const std::uint64_t free_kb = std::uint64_t{blocks} * (size / kilobyte);
    return static_cast<std::uint32_t>(std::min<std::uint64_t>(free_kb, std::numeric_limits<std::uint32_t>::max()));
}

void tg_platform_set_executable(const char* path)
{
    const BPTR lock = Lock(path, SHARED_LOCK);
    FileInfoBlock object{};
    const bool is_file = lock != nullptr && Examine(lock, &object) && object.fib_DirEntryType < 0;
    UnLock(lock);
    if (is_file)
        SetProtection(path, object.fib_Protection & ~FIBF_EXECUTE);
}

std::string tg_platform_file_name(std::string_view name)
{
    std::string own = FileNameFromUTF8(name);
    // What stands there for a character that the disk doesn't know could lead elsewhere, such as ":)", or end the name
    // in a command.
    std::ranges::replace_if(
        own, [](char letter) { return std::string_view("/:\"*`").find(letter) != std::string_view::npos; }, '-');
    return own;
}

std::size_t tg_platform_longest_file_name()
{
    return MaxFileNameLength();
}

std::optional<std::uint32_t> tg_platform_volume_free_kb(const char* path)
{
    const BPTR lock = Lock(path, SHARED_LOCK);
    if (lock == nullptr)
        return std::nullopt;
    const tg_at_scope_end unlock([lock] { UnLock(lock); });

    // The memory disk has no size of its own: it grows into whatever is free.
    const BPTR memory = Lock("RAM:", SHARED_LOCK);
    const bool is_memory = memory != nullptr && SameLock(lock, memory) != LOCK_DIFFERENT;
    UnLock(memory);
    if (is_memory)
        return AvailMem(MEMF_ANY) >> 10;

    InfoData volume{};
    return Info(lock, &volume) ? tg_os4_free_kb(volume) : std::nullopt;
}

void tg_platform_ensure_drawer_icon(const char* path)
{
    // A volume has an icon of another kind, which is the system's affair.
    const std::string_view name = path != nullptr ? path : "";
    if (name.empty() || name.ends_with(':'))
        return;
    if (DiskObject* const present = GetDiskObject(path); present != nullptr)
        return FreeDiskObject(present);
    DiskObject* const icon = GetDefDiskObject(WBDRAWER);
    if (icon == nullptr)
        return;
    icon->do_CurrentX = NO_ICON_POSITION;
    icon->do_CurrentY = NO_ICON_POSITION;
    PutDiskObject(path, icon);
    FreeDiskObject(icon);
}
