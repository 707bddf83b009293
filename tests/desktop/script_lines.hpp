// The lines of a script, from a file, or from a pipe as somebody writes them.
#pragma once

#include <deque>
#include <string>

class script_lines {
public:
    explicit script_lines(int descriptor) : descriptor_(descriptor) {}
    script_lines(const script_lines&) = delete;
    script_lines& operator=(const script_lines&) = delete;
    ~script_lines();

    // -1 when nothing more can come: the end of a file could be read for ever.
    int descriptor() const { return has_ended_ ? -1 : descriptor_; }
    // Takes what has come by now. It doesn't wait.
    void look();
    // Without comments and empty lines. Null when none has come yet.
    const std::string* next() const { return lines_.empty() ? nullptr : &lines_.front(); }
    std::string take();
    // These come before all others.
    void insert(std::deque<std::string> lines);
    bool has_ended() const { return has_ended_ && lines_.empty(); }

private:
    void add(std::string line);

    int descriptor_;
    std::string begun_;
    std::deque<std::string> lines_;
    bool has_ended_ = false;
};
