/*
 * Plays a desktop in memory, so that windows can be driven and looked at without a screen. Frames
 * enter themselves in the display's frames_, which runs from back to front, and leave it when they
 * are destroyed. Moves, new sizes and changes of the keyboard are queued by happen() and reach the
 * program when it calls next().
 */
#include "scripted_display.hpp"

#include <algorithm>

#include "signals.hpp"

scripted_frame::scripted_frame(scripted_display& display, const host::frame_wish& wish)
    : display_(display),
      kind_(wish.kind),
      title_(wish.title),
      place_{wish.left.value_or(0), wish.top.value_or(0), wish.width, wish.height},
      least_width_(std::max(wish.least_width, 1)),
      least_height_(std::max(wish.least_height, 1)),
      picture_(wish.width, wish.height)
{
    display_.frames_.push_back(this);
    // A backdrop goes behind all others: {a, b, new} becomes {new, a, b}.
    if (kind_ == host::frame_kind::backdrop)
        std::ranges::rotate(display_.frames_, display_.frames_.end() - 1);
}

scripted_frame::~scripted_frame()
{
    std::erase(display_.frames_, this);
    // What is still queued for this frame would otherwise come out of next() with a pointer to a
    // destroyed frame.
    std::erase_if(display_.happened_, [this](const host::happening& one) { return one.where == this; });
    if (display_.with_keyboard_ != this)
        return;
    // As on any desktop, the window behind gets it.
    display_.with_keyboard_ = nullptr;
    // The search runs from the front backwards and takes windows only. This frame is already out
    // of the list, so it can't be found again.
    const auto behind = std::find_if(display_.frames_.rbegin(), display_.frames_.rend(),
                                     [](const scripted_frame* one) { return one->kind() == host::frame_kind::window; });
    if (behind != display_.frames_.rend())
        display_.give_keyboard(*behind);
}

void scripted_frame::show(const host::surface& picture, const host::area& part)
{
    // Cut to the picture's own bounds, or the rows and spans below would reach outside it.
    const host::area both = part.meeting(picture_.whole());
    picture_.note_change(both);
    picture_.note_copy(picture, both, both.x, both.y);
    for (int y = both.y; y < both.y + both.height; ++y) {
        const auto left = static_cast<std::size_t>(both.x);
        std::ranges::copy(picture.row(y).subspan(left, static_cast<std::size_t>(both.width)),
                          picture_.row(y).subspan(left).begin());
    }
}

void scripted_frame::move(int left, int top)
{
    place_.x = left;
    place_.y = top;
    display_.happen(this, host::placed_frame{});
}

void scripted_frame::resize(int width, int height)
{
    // With a least width of 100, a wish for 40 gives 100.
    place_.width = std::max(width, least_width_);
    place_.height = std::max(height, least_height_);
    picture_ = host::surface(place_.width, place_.height);
    display_.happen(this, host::placed_frame{});
    // Nothing is left of what it showed, even when it soon has its old size again.
    display_.happen(this, host::uncovered_frame{});
}

void scripted_frame::to_front()
{
    const auto place = std::ranges::find(display_.frames_, this);
    // The others keep their order: with this frame as b, {a, b, c} becomes {a, c, b}.
    std::rotate(place, place + 1, display_.frames_.end());
}

void scripted_frame::take_keyboard()
{
    to_front();
    display_.give_keyboard(this);
}

bool scripted_frame::has_keyboard() const
{
    return display_.with_keyboard_ == this;
}

scripted_display::scripted_display()
{
    host::surface::keep_texts();
}

std::unique_ptr<host::frame> scripted_display::open(const host::frame_wish& wish)
{
    if (refuses_positions_ && (wish.left || wish.top))
        return nullptr;
    return std::make_unique<scripted_frame>(*this, wish);
}

std::optional<host::happening> scripted_display::next()
{
    if (happened_.empty())
        return {};
    host::happening first = std::move(happened_.front());
    happened_.pop_front();
    return first;
}

bool scripted_display::set_clipboard(const std::string& text)
{
    clipboard_ = text;
    return true;
}

std::vector<std::string> scripted_display::ask_for_file(const host::file_question& question)
{
    // Set before the wait, so that the script can look at it while the question is still open.
    first_drawer_ = question.drawer;
    // Without an answer it stays open, and the script goes on beside it.
    host::wait_until([this] { return !files_.empty() || host::break_pending(); });
    // The wait also ends on a break, and then there may be no answer to take.
    if (files_.empty())
        return {};
    std::vector<std::string> paths = std::move(files_.front());
    files_.pop_front();
    // Whoever only chooses the drawer takes the name that stands there.
    if (question.wish == host::file_wish::new_file && !paths.empty() && paths.front().ends_with('/'))
        paths.front() += question.name;
    return paths;
}

void scripted_display::happen(host::frame* where, decltype(host::happening::what) what)
{
    happened_.push_back({where, std::move(what)});
}

void scripted_display::give_keyboard(scripted_frame* frame)
{
    // Giving the keyboard to its present owner queues nothing. Otherwise the loser hears of it
    // before the winner does.
    if (with_keyboard_ == frame)
        return;
    if (with_keyboard_ != nullptr)
        happen(with_keyboard_, host::changed_focus{false});
    with_keyboard_ = frame;
    if (frame != nullptr)
        happen(frame, host::changed_focus{true});
}
