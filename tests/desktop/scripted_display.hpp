// A display that nobody sees. Its user is a script (script.hpp).
#pragma once

#include <deque>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "display.hpp"

// Gives the program the host's view of a display and its frames, and gives a script the part of
// the user in front of them. Both work on the same state: show() fills what picture() returns, and
// answer_file() queues what ask_for_file() waits for. Frames keep a reference to their display and
// change its lists even while they are destroyed, so the display has to outlive them.
class scripted_display;

class scripted_frame final : public host::frame {
public:
    scripted_frame(scripted_display& display, const host::frame_wish& wish);
    ~scripted_frame() override;

    void show(const host::surface& picture, const host::area& part) override;
    host::area place() const override { return place_; }
    // There is no border or title bar, so the inside is the whole place.
    host::area inside() const override { return place_; }
    void move(int left, int top) override;
    void set_title(const std::string& title) override { title_ = title; }
    void to_front() override;
    void go_above(const host::frame& /*other*/) override {}
    void belong_to(const host::frame& /*parent*/) override {}
    void take_keyboard() override;
    bool has_keyboard() const override;

    // The user's side.
    void resize(int width, int height);
    const std::string& title() const { return title_; }
    host::frame_kind kind() const { return kind_; }
    // What he sees.
    const host::surface& picture() const { return picture_; }

private:
    scripted_display& display_;
    host::frame_kind kind_;
    std::string title_;
    host::area place_;
    // At least 1, like the height below, so resize() can't make an empty picture.
    int least_width_;
    int least_height_;
    host::surface picture_;
};

class scripted_display final : public host::display {
public:
    scripted_display();

    host::screen_kind screen() const override { return kind_; }
    std::unique_ptr<host::frame> open(const host::frame_wish& wish) override;
    std::optional<host::happening> next() override;
    int descriptor() const override { return -1; }

    std::string clipboard() override { return clipboard_; }
    bool set_clipboard(const std::string& text) override;

    bool can_ask_for_file() const override { return true; }
    std::vector<std::string> ask_for_file(const host::file_question& question) override;

    // The user's side. The front window is the last one.
    void happen(host::frame* where, decltype(host::happening::what) what);
    const std::vector<scripted_frame*>& frames() const { return frames_; }
    void give_keyboard(scripted_frame* frame);
    void set_screen(host::screen_kind kind) { kind_ = std::move(kind); }
    void refuse_positions() { refuses_positions_ = true; }
    void answer_file(std::vector<std::string> paths) { files_.push_back(std::move(paths)); }
    // Where he began to look for the last one.
    const std::string& first_drawer() const { return first_drawer_; }

private:
    // Frames change frames_, happened_ and with_keyboard_ themselves.
    friend scripted_frame;

    host::screen_kind kind_{.width = 1280, .height = 900};
    // From back to front, and not owned: open() hands the frame to its caller, and its destructor
    // takes the pointer out.
    std::vector<scripted_frame*> frames_;
    scripted_frame* with_keyboard_ = nullptr;
    std::deque<host::happening> happened_;
    // One entry answers one question, oldest first. An empty list of paths is an answer too, and
    // ends the wait.
    std::deque<std::vector<std::string>> files_;
    std::string first_drawer_;
    std::string clipboard_;
    bool refuses_positions_ = false;
};
