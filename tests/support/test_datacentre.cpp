#include "test_datacentre.hpp"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <stdexcept>

// The host's program, whatever processor this is built for.
#ifndef SORVANE_DATACENTRE
#define SORVANE_DATACENTRE ""
#endif

namespace {

std::string program()
{
    const char* chosen = std::getenv("SORVANE_DATACENTRE");
    return chosen != nullptr ? chosen : SORVANE_DATACENTRE;
}

std::uint64_t hex_number(const std::string& digits)
{
    return std::stoull(digits, nullptr, 16);
}

// The value behind "name=" in an authorization file.
std::string line_value(const std::string& text, const std::string& name)
{
    const std::size_t begin = text.find('\n' + name + '=') + name.size() + 2;
    return text.substr(begin, text.find('\n', begin) - begin);
}

std::uint64_t halves(const std::string& text, const std::string& name)
{
    return hex_number(line_value(text, name + "_hi")) << 32 | hex_number(line_value(text, name + "_lo"));
}

}  // namespace

test_datacentre::test_datacentre()
{
    const std::string path = program();
    if (access(path.c_str(), X_OK) != 0)
        throw std::runtime_error("SORVANE_DATACENTRE doesn't name the test data centre: \"" + path + '"');
    int line[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, line) != 0)
        throw std::runtime_error("no line to the test data centre");
    child_ = fork();
    if (child_ == 0) {
        // It lives as long as this line, so it can't outlive the test.
        const int owner = dup(line[1]);
        execl(path.c_str(), path.c_str(), "--port", "0", "--owner", std::to_string(owner).c_str(), nullptr);
        _exit(127);
    }
    close(line[1]);
    control_ = line[0];
    port_ = command("port").at(0);
    setenv("SORVANE_DC_PORT", port_.c_str(), 1);
}

test_datacentre::~test_datacentre()
{
    try {
        for (const std::string& violation : take_violations())
            ADD_FAILURE() << "The program sent what isn't allowed: " << violation;
    } catch (const std::runtime_error& reason) {
        ADD_FAILURE() << reason.what();
    }
    close(control_);
    int status = 0;
    waitpid(child_, &status, 0);
    EXPECT_EQ(0, status) << "The data centre didn't end well.";
    unsetenv("SORVANE_DC_PORT");
}

std::vector<std::string> test_datacentre::command(std::string_view line)
{
    const std::string bytes = std::string(line) + '\n';
    for (std::size_t sent = 0; sent < bytes.size();) {
        const ssize_t count = send(control_, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
        if (count <= 0)
            break;
        sent += static_cast<std::size_t>(count);
    }
    std::vector<std::string> answer;
    for (;;) {
        const std::size_t end = received_.find('\n');
        if (end != received_.npos) {
            const std::string next = received_.substr(0, end);
            received_.erase(0, end + 1);
            if (next == "ok")
                return answer;
            if (next.starts_with("error: "))
                throw std::runtime_error(std::string(line) + ": " + next);
            answer.push_back(next);
            continue;
        }
        char piece[4096];
        const ssize_t count = read(control_, piece, sizeof piece);
        if (count <= 0)
            throw std::runtime_error("the test data centre is gone");
        received_.append(piece, static_cast<std::size_t>(count));
    }
}

test_authorization test_datacentre::authorize(std::uint32_t dc_id, std::string_view person)
{
    test_authorization result;
    for (const std::string& line : command("authorize " + std::to_string(dc_id) + ' ' + std::string(person)))
        result.file_text += line + '\n';
    result.auth_key_id = halves(result.file_text, "auth_key_id");
    result.server_salt = halves(result.file_text, "server_salt");
    const std::string key = line_value(result.file_text, "auth_key");
    for (std::size_t i = 0; i < result.auth_key.size(); ++i)
        result.auth_key[i] = static_cast<std::uint8_t>(hex_number(key.substr(2 * i, 2)));
    return result;
}

void test_datacentre::script(std::string_view method, std::string_view steps)
{
    command("script " + std::string(method) + ' ' + std::string(steps));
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
