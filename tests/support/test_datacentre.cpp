/*
 * Runs the data centre as a child process and talks to it over a socket pair, one command line at
 * a time. The constructor starts the child, asks for its ports and puts them into the environment.
 * Most other methods only word a command and hand back the lines of its answer, while authorize
 * also reads numbers and the key out of them. The destructor collects violations first, then drops
 * the line and waits for the child.
 */
#include "test_datacentre.hpp"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <stdexcept>

namespace {

std::uint64_t hex_number(const std::string& digits)
{
    return std::stoull(digits, nullptr, 16);
}

// The value behind "name=" in an authorization file.
std::string line_value(const std::string& text, const std::string& name)
{
    // The newline in front keeps a name from matching the end of a longer one, so the value can't
    // be in the very first line. The 2 stands for that newline and the "=".
    const std::size_t begin = text.find('\n' + name + '=') + name.size() + 2;
    return text.substr(begin, text.find('\n', begin) - begin);
}

std::uint64_t halves(const std::string& text, const std::string& name)
{
    // The shift binds tighter than the "|": with hi=1 and lo=2 this gives 0x100000002.
    return hex_number(line_value(text, name + "_hi")) << 32 | hex_number(line_value(text, name + "_lo"));
}

}  // namespace

test_datacentre::test_datacentre()
{
    int line[2];
    // Both ends close themselves on exec, here and in programs that the test starts later.
    // Otherwise such a program could hold the line open.
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, line) != 0)
        throw std::runtime_error("no line to the test data centre");
    child_ = fork();
    if (child_ == 0) {
        // It lives as long as this line, so it can't outlive the test.
        const int owner = dup(line[1]);
        execl(SORVANE_DATACENTRE, SORVANE_DATACENTRE, "--port", "0", "--owner", std::to_string(owner).c_str(), nullptr);
        _exit(127);
    }
    // The child has its own copy. If this one stayed open, the end of the child wouldn't show on
    // the line.
    close(line[1]);
    control_.emplace(line[0]);
    const std::vector<std::string> ports = command("port");
    port_ = ports.at(0);
    setenv("SORVANE_DC_PORT", port_.c_str(), 1);
    setenv("SORVANE_DC_CONTROL_PORT", ports.at(1).c_str(), 1);
}

test_datacentre::~test_datacentre()
{
    // An exception that left a destructor would end the whole test program, so it becomes a
    // failure of this test instead.
    try {
        for (const std::string& violation : take_violations())
            if (!meant_violation || !violation.ends_with(*meant_violation))
                ADD_FAILURE() << "The program sent what isn't allowed: " << violation;
    } catch (const std::runtime_error& reason) {
        ADD_FAILURE() << reason.what();
    }
    // This has to come before waitpid: the child lives as long as the line, and waiting with the
    // line still open could last forever.
    control_.reset();
    int status = 0;
    waitpid(child_, &status, 0);
    EXPECT_EQ(0, status) << "The data centre didn't end well.";
    for (const char* const name : {"SORVANE_DC_PORT", "SORVANE_DC_CONTROL_PORT"})
        unsetenv(name);
}

test_authorization test_datacentre::authorize(std::uint32_t dc_id, std::string_view person)
{
    test_authorization result;
    for (const std::string& line : command("authorize " + std::to_string(dc_id) + ' ' + std::string(person)))
        result.file_text += line + '\n';
    result.auth_key_id = halves(result.file_text, "auth_key_id");
    result.server_salt = halves(result.file_text, "server_salt");
    const std::string key = line_value(result.file_text, "auth_key");
    // Two hex digits make a byte: byte 3 comes from digits 6 and 7.
    for (std::size_t i = 0; i < result.auth_key.size(); ++i)
        result.auth_key[i] = static_cast<std::uint8_t>(hex_number(key.substr(2 * i, 2)));
    return result;
}

void test_datacentre::script(std::string_view method, std::string_view steps)
{
    command("script " + std::string(method) + ' ' + std::string(steps));
}

void test_datacentre::lose_message(std::string_view steps)
{
    // A script serves one call only, so two tries need two of them.
    for (int tries = 0; tries < 2; ++tries)
        script("messages.sendMessage", steps);
}

int test_datacentre::push(std::string_view object)
{
    return std::stoi(command("push " + std::string(object)).at(0));
}

void test_datacentre::set_clock(int seconds_ahead)
{
    command("clock " + std::to_string(seconds_ahead));
}

std::vector<std::string> test_datacentre::calls()
{
    return command("calls");
}

std::vector<std::string> test_datacentre::wrapped_calls()
{
    return command("wrapped_calls");
}

std::vector<std::string> test_datacentre::take_violations()
{
    return command("violations");
}

std::vector<std::string> test_datacentre::unacknowledged()
{
    return command("unacknowledged");
}
