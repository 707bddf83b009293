// Runs a function as a program of its own on a terminal of its own, with the test in the
// place of the user.
#pragma once

#include <gtest/gtest.h>
#include <poll.h>
#include <pty.h>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <thread>
#include <utility>

class on_terminal {
public:
    template <class function>
    explicit on_terminal(function program)
    {
        // Or the program would print once more what the test has printed.
        std::fflush(stdout);
        process_ = forkpty(&terminal_, nullptr, nullptr, nullptr);
        if (process_ == 0) {
            const int status = program();
            std::exit(testing::Test::HasFailure() ? EXIT_FAILURE : status);
        }
    }
    on_terminal(const on_terminal&) = delete;
    on_terminal& operator=(const on_terminal&) = delete;
    ~on_terminal()
    {
        if (process_ > 0) {
            kill(process_, SIGKILL);
            waitpid(process_, nullptr, 0);
        }
        close(terminal_);
    }

    void type(std::string_view keys) const
    {
        EXPECT_EQ(static_cast<ssize_t>(keys.size()), write(terminal_, keys.data(), keys.size()));
    }
    void resize(unsigned short rows, unsigned short columns) const
    {
        const winsize size{rows, columns, 0, 0};
        EXPECT_EQ(0, ioctl(terminal_, TIOCSWINSZ, &size));
    }
    void send(int signal) const { kill(process_, signal); }

    // What the program prints up to the end of this text. Fails the test when the text
    // doesn't come.
    std::string read_until(std::string_view text)
    {
        std::size_t found;
        while ((found = seen_.find(text)) == std::string::npos) {
            if (!read_some()) {
                ADD_FAILURE() << "waited for \"" << text << "\" and saw \"" << seen_ << '"';
                return std::exchange(seen_, {});
            }
        }
        const std::string read = seen_.substr(0, found + text.size());
        seen_.erase(0, read.size());
        return read;
    }

    // The exit status, or below 0 the signal that ended the program. `last_words` gets what
    // it still printed.
    int wait(std::string* last_words = nullptr)
    {
        while (read_some()) {
        }
        int status = 0;
        EXPECT_EQ(process_, waitpid(process_, &status, 0));
        process_ = -1;
        if (last_words != nullptr)
            *last_words = seen_;
        return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
    }

    bool echoes() const
    {
        termios settings{};
        tcgetattr(terminal_, &settings);
        return (settings.c_lflag & ECHO) != 0 && (settings.c_lflag & ICANON) != 0;
    }

    // Gives the program time to turn that off.
    bool stops_echoing() const
    {
        for (int i = 0; i < 2000; ++i) {
            // A moment later it may ask anew.
            if (!echoes())
                return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return false;
    }

private:
    bool read_some()
    {
        constexpr int patience = 60000;  // many tests run at once
        std::array<char, 512> piece;
        pollfd watched{terminal_, POLLIN, 0};
        if (poll(&watched, 1, patience) <= 0)
            return false;
        const ssize_t count = read(terminal_, piece.data(), piece.size());
        if (count > 0)
            seen_.append(piece.data(), static_cast<std::size_t>(count));
        return count > 0;
    }

    int terminal_ = -1;
    pid_t process_ = -1;
    std::string seen_;
};
