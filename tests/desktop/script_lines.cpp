/*
 * Cuts the bytes that come from a descriptor into lines and queues those that hold a command.
 * look() gathers bytes in begun_, and add() gets what stands before each newline and drops blanks
 * and comments. take() reads the front unchecked, so next() must not be null before it.
 */
#include "script_lines.hpp"

#include <poll.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <utility>

script_lines::~script_lines()
{
    close(descriptor_);
}

void script_lines::look()
{
    pollfd ready{descriptor_, POLLIN, 0};
    while (!has_ended_ && poll(&ready, 1, 0) > 0) {
        std::array<char, 4096> bytes;
        const ssize_t count = read(descriptor_, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR)
            continue;
        has_ended_ = count <= 0;
        begun_.append(bytes.data(), static_cast<std::size_t>(count > 0 ? count : 0));
        // The last line may lack its newline. Adding one here lets the loop below pass it on.
        if (has_ended_)
            begun_ += '\n';
        for (std::size_t end = begun_.find('\n'); end != begun_.npos; end = begun_.find('\n')) {
            add(begun_.substr(0, end));
            begun_.erase(0, end + 1);
        }
    }
}

void script_lines::add(std::string line)
{
    const std::size_t start = line.find_first_not_of(" \t");
    if (start != line.npos && line[start] != '#')
        lines_.push_back(line.substr(start));
}

std::string script_lines::take()
{
    std::string first = std::move(lines_.front());
    lines_.pop_front();
    return first;
}

void script_lines::insert(std::deque<std::string> lines)
{
    lines_.insert(lines_.begin(), std::make_move_iterator(lines.begin()), std::make_move_iterator(lines.end()));
}
