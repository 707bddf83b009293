#include "script.hpp"

#include <fcntl.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

#include "script_commands.hpp"

namespace {

constexpr std::string_view at_once = "now ";
constexpr std::string_view if_possible = "try ";

std::string without(std::string_view prefix, const std::string& line)
{
    return line.starts_with(prefix) ? line.substr(prefix.size()) : line;
}

// Of the data centre that a test has started, if any.
const char* control_port()
{
    return std::getenv("SORVANE_DC_CONTROL_PORT");
}

[[noreturn]] void give_up(const std::string& complaint)
{
    std::fflush(nullptr);
    std::fprintf(stderr, "script: %s\n", complaint.c_str());
    std::_Exit(70);
}

}  // namespace

script::script(int descriptor) : lines_(descriptor)
{
    lines_.look();
    while (lines_.next() != nullptr && reader_of(*lines_.next()) == line_for::start)
        play();
    host::set_clock(*this);
    host::add_source(*this);
}

script* script::find()
{
    static script* only = nullptr;
    const char* const name = std::getenv("SORVANE_SCRIPT");
    if (only != nullptr || name == nullptr || *name == '\0')
        return only;
    const int descriptor = open(name, O_RDONLY | O_CLOEXEC);
    if (descriptor < 0)
        give_up(std::string("can't read ") + name);
    only = new script(descriptor);
    return only;
}

void script::insert(std::deque<std::string> lines)
{
    if (may_fail_)
        for (std::string& line : lines)
            line.insert(0, if_possible);
    lines_.insert(std::move(lines));
}

void script::let_pass(std::chrono::milliseconds time)
{
    passes_until_ = now_ + time;
    if (time.count() > 0)
        kept_apart_.reset();
}

void script::keep_apart()
{
    constexpr std::chrono::milliseconds pause{600};
    if (kept_apart_)
        now_ = std::max(now_, *kept_apart_ + pause);
    kept_apart_ = now_;
}

void script::choose(std::string_view title)
{
    title_ = title;
    chosen();
}

scripted_frame& script::chosen()
{
    const std::vector<scripted_frame*>& frames = display_.frames();
    const auto is_meant = [this](const scripted_frame* frame) {
        if (title_.empty() || title_ == "pop-up")
            return frame->kind() == (title_.empty() ? host::frame_kind::window : host::frame_kind::notice);
        return frame->title().starts_with(title_);
    };
    const auto found = std::find_if(frames.rbegin(), frames.rend(), is_meant);
    if (found == frames.rend())
        throw std::runtime_error(title_.empty() ? "no window is open" : "no window is called \"" + title_ + '"');
    return **found;
}

std::chrono::system_clock::time_point script::date()
{
    return start_date_ + std::chrono::duration_cast<std::chrono::system_clock::duration>(now_ - start_);
}

void script::serve()
{
    lines_.look();
    while (lines_.next() != nullptr && lines_.next()->starts_with(at_once) && play()) {
    }
}

std::optional<host::moment> script::next() const
{
    constexpr std::chrono::milliseconds moment{50};
    return awaited_since_ ? std::optional(now_ + moment) : std::nullopt;
}

void script::sleep(const host::nap& wanted)
{
    if (wanted.watched.front().fd >= 0)
        return sleep_really(wanted);
    const auto next = std::min(wanted.limit.value_or(host::moment::max()), wanted.next.value_or(host::moment::max()));
    if (now_ < passes_until_) {
        go_on_to(std::min(next, passes_until_));
        return;
    }
    const bool waits_for_user = !wanted.limit;
    lines_.look();
    if (lines_.next() != nullptr &&
        (waits_for_user || reader_of(without(if_possible, *lines_.next())) == line_for::anybody))
        play();
    else if (!waits_for_user)
        go_on_to(next);
    else if (lines_.has_ended())
        end();
    else
        clock::sleep({wanted.watched, {}, {}});
}

void script::go_on_to(host::moment time)
{
    constexpr std::chrono::seconds unnoticed{10};
    now_ = std::max(now_, time);
    const bool is_with_datacentre = datacentre_ || control_port() != nullptr;
    if (!is_with_datacentre || (now_ != passes_until_ && now_ - told_time_ < unnoticed))
        return;
    try {
        connect();
        tell_time();
    } catch (const std::runtime_error&) {
        // It has gone, as the script may want it to.
        datacentre_.reset();
    }
}

void script::connect()
{
    constexpr const char* usual_port = "4431";
    if (!datacentre_)
        datacentre_.emplace(control_client::connect(control_port() != nullptr ? control_port() : usual_port));
}

void script::tell_time()
{
    datacentre_->command("time " + std::to_string(std::chrono::system_clock::to_time_t(date())));
    told_time_ = now_;
}

const std::vector<std::string>& script::tell_datacentre(const std::string& line)
{
    connect();
    tell_time();
    heard_ = datacentre_->command(line);
    return heard_;
}

// For somebody who knows nothing of the script's time.
void script::sleep_really(const host::nap& wanted)
{
    const auto end = std::min(wanted.limit.value_or(host::moment::max()), wanted.next.value_or(host::moment::max()));
    const host::moment start = std::chrono::steady_clock::now();
    clock::sleep(wanted);
    const auto passed = std::chrono::steady_clock::now() - start;
    // Whoever waits for something else than what is overdue would never see his limit.
    if (end <= now_)
        now_ += std::chrono::duration_cast<host::moment::duration>(passed);
    else if (end != host::moment::max() && passed >= end - now_)
        now_ = end;
}

bool script::play()
{
    const std::string taken = lines_.take();
    const std::string line = without(at_once, taken);
    may_fail_ = line.starts_with(if_possible);
    try {
        play_line(*this, without(if_possible, line));
    } catch (const std::exception& reason) {
        if (may_still_appear(taken)) {
            lines_.insert({taken});
            return false;
        }
        if (!may_fail_)
            give_up(line + ": " + reason.what());
    }
    awaited_since_.reset();
    return true;
}

// A program that does something else meanwhile needs a moment, and a busy machine some seconds. It is less than
// the program waits for a silent server.
bool script::may_still_appear(const std::string& line)
{
    constexpr std::chrono::seconds patience{15};
    if (!line.starts_with("now see "))
        return false;
    const host::moment now = std::chrono::steady_clock::now();
    if (!awaited_since_)
        awaited_since_ = now;
    return now - *awaited_since_ < patience;
}

// Whoever is through with a program leaves it. One that then still waits is stuck.
void script::end()
{
    if (has_ended_)
        give_up("it has ended, but the program goes on waiting, also after Ctrl-C");
    has_ended_ = true;
    std::raise(SIGINT);
    std::array<pollfd, 1> nothing{{{-1, 0, 0}}};
    clock::sleep({nothing, now_, {}});
}
