// All windows of the program together: who gets what the user does, which one is active, when
// the next tick comes.
#pragma once

#include <optional>
#include <vector>

#include "events.hpp"
#include "open_window.hpp"

namespace host {

class desktop final : public event_source {
public:
    // Null without a display.
    static desktop* find();

    host::display& display() { return display_; }

    void add(open_window& window);
    void remove(open_window& window);
    const std::vector<open_window*>& windows() const { return windows_; }
    // One that isn't the program's own: a click somewhere or a Return has closed it.
    void note_closed_dialogue();

    void activate(open_window& window);
    // Null while the user is with another program.
    const open_window* active() const;

    void serve() override;
    int descriptor() const override { return display_.descriptor(); }
    std::optional<moment> next() const override;

private:
    explicit desktop(host::display& shown);

    void note_change(const open_window& window);
    void show_changes();
    void route(const happening& one);
    bool is_second_of_two(const open_window& window, const decltype(happening::what)& what);
    void raise_later_ones(const open_window& clicked);
    void pass_keyboard_on(const open_window& clicked);
    void note_focus(open_window& window, bool has_keyboard);
    void take_late_dialogues(open_window& parent);
    void ask_for_focus();
    void tick();

    host::display& display_;
    std::vector<open_window*> windows_;
    moment next_tick_{};
    // The last click or Return, unless another key came behind it.
    struct stroke {
        moment time{};
        area click{};  // and a little around it, on the screen
        bool is_return = false;
        bool has_changed_windows = false;  // one has opened or closed since
    } last_;
    // When the host's focus decides which window is active, after the program has said so itself.
    std::optional<moment> focus_counts_;
};

// To those who want to hear of it: 8, it is about to close; 4, it is open again. With 0, nobody is told: the system
// asks its user to close other windows, for two seconds.
void tell_of_workbench(std::uint32_t which);

}  // namespace host
