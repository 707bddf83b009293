// A window of the host's desktop.
#pragma once

#include "display.hpp"
#include "sdl_library.hpp"

namespace host {

class sdl_frame final : public frame {
public:
    sdl_frame(const sdl_library& library, const frame_wish& wish);
    sdl_frame(const sdl_frame&) = delete;
    sdl_frame& operator=(const sdl_frame&) = delete;
    ~sdl_frame() override;

    // Nobody answers any more.
    static inline bool desktop_is_gone = false;

    // By SDL's number. Null when there is none any more.
    static sdl_frame* find(const sdl_library& library, std::uint32_t window);

    SDL_Window* window() const { return window_; }

    void show(const surface& picture, const area& part) override;
    area place() const override;
    area inside() const override;
    void move(int left, int top) override;
    void set_title(const std::string& title) override;
    void to_front() override;
    void go_above(const frame& other) override;
    void belong_to(const frame& parent) override;
    void take_keyboard() override;
    bool has_keyboard() const override;

private:
    const sdl_library& sdl_;
    SDL_Window* window_;
    std::uint32_t parent_ = 0;  // by SDL's number
};

}  // namespace host
