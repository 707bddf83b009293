// What the program calls of dos.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// An open stream, or a lock on a file or drawer.
struct host_handle;
using BPTR = host_handle*;

inline constexpr std::int32_t MODE_OLDFILE = 1005;
inline constexpr std::int32_t MODE_NEWFILE = 1006;

// --- streams ---

BPTR Open(const char* name, std::int32_t mode);
bool Close(BPTR stream);
std::int32_t Read(BPTR stream, void* buffer, std::int32_t length);
std::int32_t Write(BPTR stream, const void* buffer, std::int32_t length);
BPTR Input();
BPTR Output();
BPTR SelectInput(BPTR stream);
BPTR SelectOutput(BPTR stream);
bool IsInteractive(BPTR stream);
// 1 is raw: single keys without echo. 0 is cooked.
bool SetMode(BPTR stream, std::int32_t mode);
// Waits up to the given microseconds for a character.
bool WaitForChar(BPTR stream, std::int32_t microseconds);

// The port of the handler that serves a stream (fh_MsgPort of its file handle). "NIL:" has
// none.
struct MsgPort;
MsgPort* HandlerPort(BPTR stream);
// Says which console "*" is. Gives the one before.
MsgPort* SetConsoleTask(MsgPort* handler);

// --- files and drawers ---

inline constexpr std::int32_t SHARED_LOCK = -2;

// Files and drawers only: null for a device.
BPTR Lock(const char* name, std::int32_t mode);
void UnLock(BPTR lock);
// Gives the lock on the drawer that was the current one before. Whoever puts that one back
// doesn't unlock it.
BPTR SetCurrentDir(BPTR lock);
bool NameFromLock(BPTR lock, char* buffer, std::int32_t size);
// A lock on the drawer that a file or a drawer is in; null for a disk itself.
BPTR ParentDir(BPTR lock);
// Where the last name of a path begins.
const char* FilePart(const char* path);
// False, and the path as it was, when the longer one doesn't fit.
bool AddPart(char* path, const char* name, std::uint32_t size);

inline constexpr std::int32_t LOCK_SAME = 0;
inline constexpr std::int32_t LOCK_SAME_VOLUME = 1;
inline constexpr std::int32_t LOCK_DIFFERENT = -1;
std::int32_t SameLock(BPTR one, BPTR other);
// Never onto a name that something else has: then it fails. On AmigaOS it also fails for a file that is open.
bool Rename(const char* from, const char* to);

// How many bytes a file's name has at most, as FileSystemAttr tells on AmigaOS.
std::size_t MaxFileNameLength();
// How this system writes a file's name that came in UTF-8. On AmigaOS that is in the display charset.
std::string FileNameFromUTF8(std::string_view name);

struct InfoData {
    std::uint32_t id_NumBlocks;
    std::uint32_t id_NumBlocksUsed;
    std::uint32_t id_BytesPerBlock;
};
bool Info(BPTR lock, InfoData* info);

// Where the system asks for a disk that it misses; -1 for nowhere: then a call simply fails. Gives
// the setting before. This host never asks.
inline std::intptr_t SetProcWindow(std::intptr_t /*window*/)
{
    return 0;
}

// Local time since the first day of 1978.
struct DateStamp_t {
    std::int32_t ds_Days;
    std::int32_t ds_Minute;
    std::int32_t ds_Tick;  // a fiftieth of a second
};

struct FileInfoBlock {
    std::uint32_t fib_DiskKey = 0;  // the system's place in a drawer that is gone through
    std::int32_t fib_DirEntryType;  // below 0 for a file, above 0 for a drawer
    std::uint32_t fib_Protection;
    std::uint64_t fib_Size;
    DateStamp_t fib_Date;    // of its last change
    char fib_FileName[256];  // of an entry alone
};
bool Examine(BPTR lock, FileInfoBlock* object);
// Gives the entries of a drawer that was examined, one after the other, always in the same record: it knows
// how far that is. Nobody may change the drawer meanwhile.
bool ExNext(BPTR lock, FileInfoBlock* object);

// A protection bit forbids when it is set. Of all of them only this one has a counterpart
// here; the others read as 0 and are not written.
inline constexpr std::uint32_t FIBF_EXECUTE = 1U << 1;
bool SetProtection(const char* name, std::uint32_t protection);

// --- time and commands ---

DateStamp_t* DateStamp(DateStamp_t* now);
// Ctrl-C ends it early.
void Delay(std::uint32_t ticks);

struct CommandTags {
    bool SYS_Asynch = false;            // it goes on beside the program, and its streams end with it
    std::uint32_t NP_StackSize = 4096;  // here it has all that it wants
};
// Runs a command line and waits for its end. Gives its return code, -1 when it didn't start.
// Here no shell reads the line: blanks outside double quotes part its words, the first of
// which names the program. A program that takes longer than some seconds counts as done and
// runs on by itself. Its streams lead nowhere, like the only ones that anybody gives.
std::int32_t SystemTags(const char* command, BPTR input, BPTR output, const CommandTags& tags = {});
