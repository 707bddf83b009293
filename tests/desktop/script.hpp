// A user whose every step stands in a script: a line for each, taken when the program waits for
// him. Time stands still meanwhile, unless a line lets it pass or the program waits for the
// network, so that each run is like the last one. A data centre that the script speaks to lives by
// the same time.
//
// docs/rehearsal.md shows a script; the lines are in script_commands.cpp.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "control_client.hpp"
#include "events.hpp"
#include "script_lines.hpp"
#include "scripted_display.hpp"

class script final : public host::clock, public host::event_source {
public:
    explicit script(int descriptor);

    // The one that SORVANE_SCRIPT names. Null without one.
    static script* find();

    scripted_display& display() { return display_; }

    // --- what a line may do ---

    void insert(std::deque<std::string> lines);
    void let_pass(std::chrono::milliseconds time);
    // A Return or a close gadget comes apart from the last one, or both would be one. Only a `wait` says how quick they
    // are.
    void keep_apart();
    void set_date(std::chrono::system_clock::time_point date) { start_date_ = date - (now_ - start_); }
    void set_clock_works(bool works) { clock_works_ = works; }
    // The window that lines are about, by the beginning of its title.
    void choose(std::string_view title);
    scripted_frame& chosen();
    // Throws std::runtime_error when there is no data centre, or it doesn't understand.
    const std::vector<std::string>& tell_datacentre(const std::string& line);
    // What it said last.
    const std::vector<std::string>& heard() const { return heard_; }

    // --- the program's side ---

    host::moment now() override { return now_; }
    std::chrono::system_clock::time_point date() override;
    bool clock_works() const { return clock_works_; }
    void sleep(const host::nap& wanted) override;

    void serve() override;
    int descriptor() const override { return lines_.descriptor(); }
    std::optional<host::moment> next() const override;

private:
    void sleep_really(const host::nap& wanted);
    void go_on_to(host::moment time);
    void connect();
    void tell_time();
    // False when the line has to wait for what it wants to see.
    bool play();
    bool may_still_appear(const std::string& line);
    void end();

    scripted_display display_;
    script_lines lines_;
    std::string title_;
    host::moment start_ = std::chrono::steady_clock::now();
    host::moment now_ = start_;
    host::moment passes_until_ = start_;
    std::optional<host::moment> kept_apart_;  // the last one, as long as no `wait` has come behind it
    std::chrono::system_clock::time_point start_date_ = std::chrono::system_clock::now();
    bool clock_works_ = true;
    bool may_fail_ = false;  // the line that is played
    bool has_ended_ = false;
    std::optional<host::moment> awaited_since_;  // by the host's clock, what the next line wants to see
    std::optional<control_client> datacentre_;
    host::moment told_time_ = start_;
    std::vector<std::string> heard_;
};
