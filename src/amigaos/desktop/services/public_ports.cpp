// Public ports, and the lines that scripts send there.
#include <poll.h>

#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "display_charset.hpp"
#include "events.hpp"
#include "public_port.hpp"
#include "rexxsyslib.hpp"
#include "scripts.hpp"

namespace {

// Where lines go; null when the port isn't public any more.
using target = std::shared_ptr<MsgPort*>;

// A script or a program that is connected with the port. Each of its lines is this message again.
// It goes by itself when the other side or the port does, but never before its reply.
class caller final : public RexxMsg, host::event_source {
public:
    caller(host::open_file&& connection, target port) : connection_(std::move(connection)), port_(std::move(port))
    {
        rm_Action = RXCOMM | RXFF_RESULT;
        host::add_source(*this);
    }
    ~caller() override { host::remove_source(*this); }

    void serve() override
    {
        std::string line;
        // While the message is out, another line would overwrite its argument and put the same
        // message into the port twice.
        if (is_out_)
            return;
        // `public_port` sets the shared pointer to null when it goes, so a caller that outlives it
        // finds out here instead of using a dead port.
        const host::call_state state =
            *port_ != nullptr ? host::take_question(connection_, line) : host::call_state::gone;
        // Nothing may touch a member after this. It also means that a caller has to be made with
        // `new`.
        if (state == host::call_state::gone)
            delete this;
        else if (state == host::call_state::asks)
            ask(line);
    }
    // No descriptor while a line is out: further lines stay in the connection until `reply` has
    // cleared `is_out_`.
    int descriptor() const override { return is_out_ ? -1 : connection_.descriptor(); }

    // Sends the code, and the text if there is one, back over the connection, then frees the
    // strings of this round and makes the message ready for the next line.
    void reply() override
    {
        host::port_answer text{rm_Result1};
        if (rm_ResultText != nullptr)
            text.result = host::to_utf8(rm_ResultText);
        host::answer(connection_, text);
        DeleteArgstring(rm_ResultText);
        DeleteArgstring(rm_Args[0]);
        rm_ResultText = nullptr;
        is_out_ = false;
    }

private:
    void ask(const std::string& line)
    {
        rm_Args[0] = CreateArgstring(host::from_utf8(line));
        // The message is used again for each line, so the results of the last one must go.
        rm_Result1 = 0;
        rm_Result2 = 0;
        // Set before the message is handed over, so that a reply from within PutMsg would still
        // have the last word.
        is_out_ = true;
        PutMsg(*port_, this);
    }

    host::open_file connection_;
    target port_;
    bool is_out_ = false;
};

// Listens under the port's name and makes a `caller` for each connection. The callers share
// `port_`, a pointer to a pointer, and so can outlive this object.
class public_port final : public host::event_source {
public:
    public_port(host::open_file&& socket, MsgPort& port)
        : socket_(std::move(socket)), port_(std::make_shared<MsgPort*>(&port))
    {
        host::add_source(*this);
    }
    public_port(const public_port&) = delete;
    public_port& operator=(const public_port&) = delete;
    ~public_port()
    {
        host::remove_source(*this);
        // The name is read from the port itself, so this comes before the pointer is cleared, and
        // the MsgPort must still exist when RemPort is called.
        host::forget_port((*port_)->ln_Name);
        *port_ = nullptr;
    }

    const MsgPort* port() const { return *port_; }

    void serve() override
    {
        // Takes all connections that wait, until an empty one comes back. Each caller deletes
        // itself later, so nobody keeps the pointer.
        while (host::open_file connection = host::accept_caller(socket_))
            new caller(std::move(connection), port_);
    }
    int descriptor() const override { return socket_.descriptor(); }

private:
    host::open_file socket_;
    target port_;
};

// A line of ours on its way to another program. It goes when the message is replied.
class sent_line final : public host::event_source {
public:
    sent_line(RexxMsg& message, host::open_file&& connection) : message_(message), connection_(std::move(connection))
    {
        host::add_source(*this);
    }
    sent_line(const sent_line&) = delete;
    sent_line& operator=(const sent_line&) = delete;
    ~sent_line() { host::remove_source(*this); }

    void serve() override
    {
        // Asks without waiting whether anything has arrived, since `serve` may come without it. A
        // closed connection counts as well: then there is no answer to take, and the code becomes
        // `no_such_port`.
        pollfd connection{connection_.descriptor(), POLLIN, 0};
        if (poll(&connection, 1, 0) <= 0)
            return;
        message_.rm_Result1 = host::take_answer(connection_).value_or(host::port_answer{host::no_such_port}).code;
        // The message belongs to its sender, who may free it once it is replied, so the result is
        // stored before and the message isn't touched after.
        ReplyMsg(&message_);
        delete this;
    }
    int descriptor() const override { return connection_.descriptor(); }

private:
    RexxMsg& message_;
    host::open_file connection_;
};

// Another program's port, as long as this one runs.
class others_port final : public host::event_source {
public:
    explicit others_port(const char* name)
    {
        port_.ln_Name = name;
        host::add_source(*this);
    }

    MsgPort& port() { return port_; }

    // Each line gets a connection of its own. The result is `no_such_port` from the start, so a
    // message that can't be sent goes back with that code; one that was sent is replied by its
    // `sent_line`.
    void serve() override
    {
        while (auto* const message = GetMsg<RexxMsg>(&port_)) {
            host::open_file connection = host::call_port(port_.ln_Name);
            message->rm_Result1 = host::no_such_port;
            if (connection && host::send_question(connection, host::to_utf8(message->rm_Args[0])))
                new sent_line(*message, std::move(connection));
            else
                ReplyMsg(message);
        }
    }

private:
    MsgPort port_;
};

// Asking twice for one name gives the same port. The vector holds pointers, so the ports stay
// where they are when it grows, and none is ever deleted: the program may keep the address.
MsgPort* port_of_others(const char* name)
{
    static auto& all = *new std::vector<others_port*>;
    const auto known = std::ranges::find(all, std::string_view(name),
                                         [](others_port* one) -> std::string_view { return one->port().ln_Name; });
    return &(known != all.end() ? *known : all.emplace_back(new others_port(name)))->port();
}

// Made with `new` and never destroyed, so no destructor of a port runs at the program's exit.
std::vector<std::unique_ptr<public_port>>& own_ports()
{
    static auto& all = *new std::vector<std::unique_ptr<public_port>>;
    return all;
}

}  // namespace

MsgPort* FindPort(const char* name)
{
    if (std::string_view(name) == "REXX")
        return host::script_port();
    // The connection is just a test whether somebody listens, and is closed at once. Lines open
    // their own later, and by then the owner may be gone.
    return host::call_port(name) ? port_of_others(name) : nullptr;
}

bool AddPort(MsgPort* port)
{
    host::open_file socket = host::listen_as(port->ln_Name);
    if (!socket)
        return false;
    own_ports().push_back(std::make_unique<public_port>(std::move(socket), *port));
    return true;
}

void RemPort(MsgPort* port)
{
    // The destructor of `public_port` does the rest. A port that was never added changes nothing.
    std::erase_if(own_ports(), [port](const auto& one) { return one->port() == port; });
}

// The extension and the host are kept as pointers, not copied, so both texts must live as long as
// the message.
RexxMsg* CreateRexxMsg(MsgPort* reply_port, const char* extension, const char* host)
{
    auto* const message = new RexxMsg;
    message->mn_ReplyPort = reply_port;
    message->rm_FileExt = extension;
    message->rm_CommAddr = host;
    return message;
}

void DeleteRexxMsg(RexxMsg* message)
{
    delete message;
}

void ClearRexxMsg(RexxMsg* message, std::uint32_t count)
{
    // `count` may be 0 to 2, as `rm_Args` has two places. The pointers are cleared so that a
    // second call doesn't free the same text again.
    for (char*& text : std::span(message->rm_Args).first(count)) {
        DeleteArgstring(text);
        text = nullptr;
    }
}
