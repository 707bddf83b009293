/*
 * Runs a script for each message that comes to the port of `script_port`. `script_starter` takes
 * the messages and gives them to `run`, which looks for the file and starts the interpreter with a
 * pipe for its result. A `running_script` then collects what comes through the pipe, without
 * blocking the program, and replies when the stream ends. Whatever happens on the way, a message
 * is replied once, with its codes set before.
 */
#include "scripts.hpp"

#include <fcntl.h>
#include <spawn.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <charconv>
#include <csignal>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "display_charset.hpp"
#include "events.hpp"
#include "names.hpp"
#include "processes.hpp"
#include "public_port.hpp"
#include "rexxsyslib.hpp"

namespace {

// It stands beside the program.
std::string interpreter()
{
    return host::program_drawer() + "/rexx";
}

// Nothing when there is no such script.
std::optional<std::string> script_file(const RexxMsg& message)
{
    const std::string name = host::path_of(message.rm_Args[0]).value_or("");
    // The name as it stands wins over the one with the extension: "Mail" with "rexx" tries "Mail",
    // then "Mail.rexx".
    for (const std::string& path : {name, name + "." + message.rm_FileExt}) {
        std::error_code error;
        if (std::filesystem::is_regular_file(path, error))
            return std::filesystem::absolute(path, error).string();
    }
    return std::nullopt;
}

// The process has nothing of the program's but the stream for its result.
pid_t start(std::vector<std::string> words, int result)
{
    constexpr int result_stream = 3;
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The order matters. The result is copied to stream 3 first, before streams 0 to 2 are
    // replaced and all from 4 on are closed. The copy also lacks the close-on-exec flag that the
    // pipe has, so it survives the start.
    posix_spawn_file_actions_adddup2(&files, result, result_stream);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_addclosefrom_np(&files, result_stream + 1);

    posix_spawnattr_t manner;
    posix_spawnattr_init(&manner);
    sigset_t signals;
    // The set is used twice: full, to give all signals their default action, then empty, so that
    // none is blocked. Otherwise the process would inherit what the program ignores or blocks.
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&manner, &signals);
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&manner, &signals);
    // A session of its own keeps the script away from signals of the program's terminal.
    posix_spawnattr_setflags(&manner, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK);

    const std::vector<char*> arguments = host::pointers_to(words);
    pid_t process = -1;
    if (posix_spawn(&process, arguments[0], &files, &manner, arguments.data(), environ) != 0)
        process = -1;
    posix_spawnattr_destroy(&manner);
    posix_spawn_file_actions_destroy(&files);
    return process;
}

// ARexx's own codes: 5 with error 1 when there is no such script, 10 and more when it failed.
constexpr std::int32_t not_found = 5;
constexpr std::int32_t failed = 10;

// It goes when the script has ended and the message is replied.
class running_script final : public host::event_source {
public:
    running_script(RexxMsg& message, int result, pid_t process) : message_(message), result_(result), process_(process)
    {
        host::add_source(*this);
    }
    running_script(const running_script&) = delete;
    running_script& operator=(const running_script&) = delete;
    ~running_script() { host::remove_source(*this); }

    void serve() override
    {
        std::array<char, 64> piece;
        const ssize_t count = read(result_.descriptor(), piece.data(), piece.size());
        // The pipe doesn't block, so having nothing to read yet is no end. A count of 0 is one,
        // and so is any other error.
        if (count < 0 && (errno == EAGAIN || errno == EINTR))
            return;
        if (count > 0) {
            text_.append(piece.data(), static_cast<std::size_t>(count));
            return;
        }
        host::wait_for_end(process_);
        message_.rm_Result1 = failed;
        const char* const end = text_.data() + text_.size();
        // `from_chars` leaves the number alone when it can't read one, so an interpreter that
        // wrote nothing gives 10. "5 1" gives code 5, then skips the space and reads error 1.
        // Without a second number, `rm_Result2` keeps the 1 from `run`.
        const auto code = std::from_chars(text_.data(), end, message_.rm_Result1);
        if (code.ptr != end)
            std::from_chars(code.ptr + 1, end, message_.rm_Result2);
        ReplyMsg(&message_);
        delete this;
    }
    int descriptor() const override { return result_.descriptor(); }

private:
    RexxMsg& message_;
    host::open_file result_;
    pid_t process_;
    std::string text_;
};

void run(RexxMsg& message)
{
    // These hold for each early reply below, also when there is no pipe or the process can't be
    // started.
    message.rm_Result1 = not_found;
    message.rm_Result2 = 1;
    const std::optional<std::string> script = script_file(message);
    std::array<int, 2> result{};
    if (!script || pipe2(result.data(), O_CLOEXEC | O_NONBLOCK) != 0) {
        ReplyMsg(&message);
        return;
    }
    // Closes our end for writing when `run` returns. If it stayed open, reading would never come
    // to an end, and the message would never be replied.
    const host::open_file written(result[1]);
    const char* const argument = message.rm_Args[1] != nullptr ? message.rm_Args[1] : "";
    const pid_t process = start({interpreter(), *script, message.rm_CommAddr, host::to_utf8(argument)}, result[1]);
    if (process >= 0) {
        // From here on `running_script` owns the reading end and deletes itself. Without a
        // process, the end is closed by hand below.
        new running_script(message, result[0], process);
        return;
    }
    close(result[0]);
    ReplyMsg(&message);
}

class script_starter final : public host::event_source {
public:
    explicit script_starter(MsgPort& port) : port_(port) { host::add_source(*this); }

    void serve() override
    {
        while (auto* const message = GetMsg<RexxMsg>(&port_))
            run(*message);
    }

private:
    MsgPort& port_;
};

}  // namespace

MsgPort* host::script_port()
{
    // Looked at in each call, before the port is made. The port and its starter are made once and
    // never destroyed, so later calls give the same address.
    if (access(interpreter().c_str(), X_OK) != 0)
        return nullptr;
    // `MsgPort` and no more: nobody waits for it.
    static MsgPort& port = *new MsgPort;
    static script_starter& starter = *new script_starter(port);
    static_cast<void>(starter);
    return &port;
}
