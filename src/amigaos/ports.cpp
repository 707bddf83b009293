// Signals, messages and requests of the program's one task.
#include <sys/eventfd.h>

#include <atomic>
#include <vector>

#include "events.hpp"
#include "exec.hpp"
#include "signals.hpp"

namespace {

// AllocSignal hands out numbers 16 to 31 only, so a seventeenth request at the same time fails.
constexpr std::int8_t first_free_signal = 16;
constexpr std::int8_t last_signal = 31;

constexpr std::uint32_t bit(std::int8_t signal)
{
    return 1U << signal;
}

// Other threads may raise a signal, so `raised` is atomic. `taken` and `ports` have no such guard
// and belong to the program's own thread.
struct task_signals {
    std::uint32_t taken = 0;
    std::atomic<std::uint32_t> raised{0};
    std::vector<const MsgPort*> ports;

    std::uint32_t standing() const
    {
        // Ctrl-C is kept in signals.cpp and a port's signal follows from its list. Such a signal
        // stands as long as a message waits there, even after `clear`.
        std::uint32_t all = raised | (host::break_pending() ? SIGBREAKF_CTRL_C : 0);
        for (const MsgPort* const port : ports)
            if (!port->mp_MsgList.empty())
                all |= port->signal();
        return all;
    }
    void clear(std::uint32_t signals)
    {
        raised &= ~signals;
        if ((signals & SIGBREAKF_CTRL_C) != 0)
            host::clear_break();
    }
};

task_signals& own()
{
    // Never destroyed, so that a signal raised while the program exits still finds it.
    static auto& all = *new task_signals;
    return all;
}

// Ends the program's sleep when another thread raises a signal.
class wake_up final : public host::event_source {
public:
    wake_up() { host::add_source(*this); }
    void ring() const { eventfd_write(bell_, 1); }

    void serve() override
    {
        // One read empties the counter, however often the bell rang. Nothing is lost, as the
        // signals themselves stand in `raised`.
        eventfd_t rings = 0;
        eventfd_read(bell_, &rings);
    }
    int descriptor() const override { return bell_; }

private:
    int bell_ = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
};

wake_up& sleeper()
{
    static auto& only = *new wake_up;
    return only;
}

void arrive(MsgPort* port, Message* message, node_type type)
{
    // The type is set even without a port, because CheckIO and WaitIO go by it alone.
    message->ln_Type = type;
    if (port != nullptr && port->mp_Flags == PA_SIGNAL)
        port->mp_MsgList.push_back(message);
}

}  // namespace

void host::signal(std::uint32_t signals)
{
    // The bit comes before the bell: a sleeper that woke first would find nothing and sleep on.
    own().raised |= signals;
    sleeper().ring();
}

std::uint32_t SetSignal(std::uint32_t signals, std::uint32_t mask)
{
    host::serve_sources();
    const std::uint32_t before = own().standing();
    // SetSignal(0, SIGBREAKF_CTRL_C) takes a pending Ctrl-C and reports it; SetSignal(0, 0) only
    // looks.
    own().clear(mask & ~signals);
    own().raised |= mask & signals & ~SIGBREAKF_CTRL_C;
    if ((mask & signals & SIGBREAKF_CTRL_C) != 0)
        host::note_break();
    return before;
}

std::uint32_t Wait(std::uint32_t signals)
{
    host::wait_until([signals] { return (own().standing() & signals) != 0; });
    const std::uint32_t found = own().standing() & signals;
    // Only what was asked for is taken; other signals stay for a later Wait.
    own().clear(found);
    return found;
}

std::int8_t AllocSignal()
{
    // Whoever raises it may be another thread, which can't add a source.
    sleeper();
    for (std::int8_t signal = first_free_signal; signal <= last_signal; ++signal)
        if ((own().taken & bit(signal)) == 0) {
            own().taken |= bit(signal);
            // A late signal meant for the number's former owner must not wake the new one.
            own().raised &= ~bit(signal);
            return signal;
        }
    return -1;
}

void FreeSignal(std::int8_t number)
{
    if (number >= 0)
        own().taken &= ~bit(number);
}

MsgPort* CreateMsgPort()
{
    const std::int8_t signal = AllocSignal();
    if (signal < 0)
        return nullptr;
    auto* const port = new MsgPort;
    port->mp_SigBit = signal;
    own().ports.push_back(port);
    return port;
}

void DeleteMsgPort(MsgPort* port)
{
    if (port == nullptr)
        return;
    // `standing` walks this list, so the port has to leave it before it is deleted.
    std::erase(own().ports, port);
    FreeSignal(port->mp_SigBit);
    delete port;
}

void PutMsg(MsgPort* port, Message* message)
{
    arrive(port, message, NT_MESSAGE);
}

void Message::reply()
{
    arrive(mn_ReplyPort, this, NT_REPLYMSG);
}

void ReplyMsg(Message* message)
{
    message->reply();
}

Message* GetMsg(MsgPort* port)
{
    // Serving the sources may bring a message. This never waits: null means that there is none
    // yet.
    if (port->mp_MsgList.empty())
        host::serve_sources();
    if (port->mp_MsgList.empty())
        return nullptr;
    Message* const oldest = port->mp_MsgList.front();
    port->mp_MsgList.pop_front();
    return oldest;
}

void SendIO(IORequest* request)
{
    // A request used before still bears NT_REPLYMSG, and WaitIO would return at once. So this
    // comes before `begin`, which may already reply.
    request->ln_Type = NT_MESSAGE;
    request->io_Error = 0;
    request->begin();
}

bool CheckIO(const IORequest* request)
{
    if (request->ln_Type != NT_REPLYMSG)
        host::serve_sources();
    return request->ln_Type == NT_REPLYMSG;
}

void AbortIO(IORequest* request)
{
    if (request->ln_Type != NT_REPLYMSG)
        request->abort();
}

std::int8_t WaitIO(IORequest* request)
{
    host::wait_until([request] { return request->ln_Type == NT_REPLYMSG; });
    // The caller has the request in hand now. Left in the list, it would keep the port's signal
    // standing and come out of GetMsg again.
    if (request->mn_ReplyPort != nullptr)
        std::erase(request->mn_ReplyPort->mp_MsgList, request);
    return request->io_Error;
}

std::int8_t DoIO(IORequest* request)
{
    SendIO(request);
    return WaitIO(request);
}

void CloseDevice(IORequest* /*request*/) {}
