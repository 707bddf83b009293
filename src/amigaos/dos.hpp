// dos.library, as far as the program calls it.
#pragma once

#include <cstdint>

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

BPTR Lock(const char* name, std::int32_t mode);
void UnLock(BPTR lock);
// Gives the lock on the drawer that was the current one before.
BPTR SetCurrentDir(BPTR lock);
bool NameFromLock(BPTR lock, char* buffer, std::int32_t size);
bool AddPart(char* path, const char* name, std::uint32_t size);

inline constexpr std::int32_t LOCK_SAME = 0;
inline constexpr std::int32_t LOCK_SAME_VOLUME = 1;
inline constexpr std::int32_t LOCK_DIFFERENT = -1;
std::int32_t SameLock(BPTR one, BPTR other);

struct InfoData {
    std::uint32_t id_NumBlocks;
    std::uint32_t id_NumBlocksUsed;
    std::uint32_t id_BytesPerBlock;
};
bool Info(BPTR lock, InfoData* info);

// --- time and commands ---

// Local time since the first day of 1978.
struct DateStamp_t {
    std::int32_t ds_Days;
    std::int32_t ds_Minute;
    std::int32_t ds_Tick;  // a fiftieth of a second
};
DateStamp_t* DateStamp(DateStamp_t* now);
void Delay(std::uint32_t ticks);

// Runs a command line and waits for its end. Gives its return code, -1 when it didn't start.
std::int32_t SystemTags(const char* command, BPTR input, BPTR output);
