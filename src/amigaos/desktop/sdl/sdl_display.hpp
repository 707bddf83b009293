// The desktop of this host, through SDL.
#pragma once

#include "display.hpp"
#include "sdl_frame.hpp"
#include "sdl_library.hpp"

namespace host {

class sdl_display final : public display {
public:
    // False without a desktop, or without SDL.
    bool start();

    screen_kind screen() const override;
    std::unique_ptr<frame> open(const frame_wish& wish) override;
    std::optional<happening> next() override;
    int descriptor() const override { return connection_; }
    std::optional<std::chrono::milliseconds> patience() const override;

    std::string clipboard() override;
    bool set_clipboard(const std::string& text) override;

    bool can_ask_for_file() const override;
    std::vector<std::string> ask_for_file(const file_question& question) override;

private:
    frame_wish fitting(frame_wish wish) const;
    std::optional<happening> meaning_of(const SDL_Event& event);
    std::optional<happening> find_icon();
    SDL_Point place_in(std::uint32_t window, const SDL_Point& on_desktop) const;
    dropped_files end_drop(std::uint32_t window);
    closed_frame close(std::uint32_t window) const;

    sdl_library sdl_;
    int connection_ = -1;
    std::optional<double> dots_per_inch_;
    std::vector<std::string> dropped_;
    SDL_Point drag_{};  // where it was last, on the desktop
    // At the event that is read. SDL's own state is already that after all waiting ones.
    held_key held_ = held_key::none;
    // A window that the desktop has hidden, by SDL's number: perhaps its user made it an icon.
    std::uint32_t hidden_ = 0;
};

}  // namespace host
