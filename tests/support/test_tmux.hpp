// A shell in a terminal of tmux, where a test sees what a person would: the rows as they are on the
// screen, whatever control sequences put them there.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "test_drawer.hpp"
#include "test_program.hpp"

class test_tmux {
public:
    test_tmux(unsigned columns, unsigned rows)
    {
        // Whatever looks for leaks while its terminal goes would go on for ever.
        run({"-f", "/dev/null", "new-session", "-d", "-x", std::to_string(columns), "-y", std::to_string(rows),
             "env PS1='$ ' ASAN_OPTIONS=detect_leaks=0 sh"});
        run({"set", "-g", "status", "off"});
    }
    test_tmux(const test_tmux&) = delete;
    test_tmux& operator=(const test_tmux&) = delete;
    ~test_tmux() { run({"kill-server"}); }

    // Text as it is.
    void type(std::string_view text) { run({"send-keys", "-l", std::string(text)}); }
    // By its name, as in "F2", "S-Up" and "C-z".
    void press(std::string_view key) { run({"send-keys", std::string(key)}); }
    void paste(std::string_view text)
    {
        write_file("pasted", text);
        run({"load-buffer", "pasted"});
        run({"paste-buffer", "-p"});
    }
    void resize(unsigned columns, unsigned rows)
    {
        run({"resize-window", "-x", std::to_string(columns), "-y", std::to_string(rows)});
    }

    std::string screen() { return run({"capture-pane", "-p"}); }
    // Waits until the screen shows a text, and gives the screen.
    std::string wait_for(std::string_view text)
    {
        constexpr int patience = 1200;
        std::string seen;
        for (int time = 0; time < patience; ++time) {
            seen = screen();
            if (seen.find(text) != std::string::npos)
                return seen;
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
        ADD_FAILURE() << "waited for \"" << text << "\" and saw\n" << seen;
        return seen;
    }

private:
    std::string run(std::vector<std::string> words)
    {
        // The server's socket is in the test's own drawer.
        words.insert(words.begin(), {"-u", "-S", (drawer_.path() / "tmux").string()});
        return run_program("tmux", words).output;
    }

    test_drawer drawer_;
};
