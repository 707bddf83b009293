// A desktop that nobody sees: an X server of the test's own, without a window manager. It ends with this
// object.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class test_desktop {
public:
    static constexpr int width = 1000;
    static constexpr int height = 700;

    // Sets DISPLAY for the test and for the programs that it starts.
    explicit test_desktop(int depth = 24);
    test_desktop(const test_desktop&) = delete;
    test_desktop& operator=(const test_desktop&) = delete;
    ~test_desktop();

    // What its user does, in the words of xdotool.
    static void use(const std::vector<std::string>& words);

    // What is to be seen in a part of it, the pointer too: three bytes for a pixel.
    std::vector<std::uint8_t> rgb(int left, int top, int columns, int rows) const;

private:
    std::string drawer_;
    int server_ = -1;
};
