// What the program calls of exec: tasks, signals, messages between ports, requests to devices,
// libraries, memory.
//
// There is one task. Whatever the host has to tell (events.hpp) is put into the ports while the
// program waits, and also whenever it looks at a signal or takes a message.
#pragma once

#include <cstdint>
#include <deque>
#include <string>

struct Task {
    void* tc_SPLower;
    void* tc_SPUpper;
};

// Null asks for the program's own task. No other has a name here, unless a desktop plays one (tasks.hpp).
Task* FindTask(const char* name);

// Keep other tasks away from what they share with the program. Here none shares anything.
inline void Forbid() {}
inline void Permit() {}

// --- signals ---

inline constexpr std::uint32_t SIGBREAKF_CTRL_C = 1U << 12;

// Gives the signals that stood before; with an empty mask it only looks. A port's signal stands
// as long as a message is in the port, whatever was cleared.
std::uint32_t SetSignal(std::uint32_t signals, std::uint32_t mask);
// Waits until one of them stands, gives those that do, and clears them.
std::uint32_t Wait(std::uint32_t signals);

// The number of a free signal, 16 to 31; -1 when all are taken.
std::int8_t AllocSignal();
void FreeSignal(std::int8_t number);

// --- messages ---

struct MsgPort;

enum node_type : std::uint8_t { NT_MESSAGE, NT_REPLYMSG };

struct Message {
    Message() = default;
    Message(const Message&) = delete;
    Message& operator=(const Message&) = delete;
    virtual ~Message() = default;

    // What `ReplyMsg` does. A message of the program's own goes back to its reply port; one
    // from the system returns to its sender, and the program must not look at it again.
    virtual void reply();

    node_type ln_Type = NT_MESSAGE;
    std::uint16_t mn_Length = 0;
    MsgPort* mn_ReplyPort = nullptr;
};

enum port_action : std::uint8_t { PA_SIGNAL, PA_IGNORE };

struct MsgPort {
    std::string ln_Name;  // only of a public port (rexxsyslib.hpp)
    // With PA_IGNORE whatever arrives is forgotten: nobody looks into the port any more.
    port_action mp_Flags = PA_SIGNAL;
    std::int8_t mp_SigBit = -1;
    std::deque<Message*> mp_MsgList;
    Task* mp_SigTask = nullptr;  // only of another task's port

    std::uint32_t signal() const { return 1U << mp_SigBit; }
};

// Null when no signal is free.
MsgPort* CreateMsgPort();
void DeleteMsgPort(MsgPort* port);
void PutMsg(MsgPort* port, Message* message);
void ReplyMsg(Message* message);
// The oldest message, null when there is none.
Message* GetMsg(MsgPort* port);
// For a port that gets only one kind: `GetMsg<IntuiMessage>(window->UserPort)`.
template <typename kind>
kind* GetMsg(MsgPort* port)
{
    return static_cast<kind*>(GetMsg(port));
}

// --- requests to devices ---

// Each device has its own kind of request and an `OpenDevice` for it: timer.hpp, and in
// desktop/services/ ahi.hpp and clipboard.hpp. A request must outlive its work.
struct IORequest : Message {
    explicit IORequest(MsgPort* reply_port) { mn_ReplyPort = reply_port; }

    std::int8_t io_Error = 0;

    // The device's side. `begin` may answer at once.
    virtual void begin() = 0;
    virtual void abort() = 0;
};

void SendIO(IORequest* request);
// Whether the request has come back. It then still is in its reply port.
bool CheckIO(const IORequest* request);
// Asks for its return. `WaitIO` is needed all the same.
void AbortIO(IORequest* request);
// Waits for the request, takes it out of its reply port, and gives its error, 0 for none.
std::int8_t WaitIO(IORequest* request);
// Sends and waits.
std::int8_t DoIO(IORequest* request);
void CloseDevice(IORequest* request);

// --- libraries ---

struct Library {
    std::uint16_t lib_Version;
};

// Null when there is no such library, or only an older one. Which there are: libraries.hpp.
// An open library can be called; here it needs no interface beside it.
Library* OpenLibrary(const char* name, std::uint32_t version);
void CloseLibrary(Library* library);

// --- memory ---

inline constexpr std::uint32_t MEMF_ANY = 0;
inline constexpr std::uint32_t MEMF_CHIP = 1;
inline constexpr std::uint32_t MEMF_LARGEST = 2;

// Free memory in bytes. All kinds are one here.
std::uint32_t AvailMem(std::uint32_t kind);
