/*
 * Lets a slow file grow under a numbered name in its drawer, and renames it once it is whole.
 * `open` clears leftovers and claims the first free number, `settle` brings the bytes to the disk
 * and hands over the name, and `drop` closes and removes what didn't get that far. `beside_`,
 * `stream_` and `turn_` describe one file together, so whatever changes the name has to give up
 * the old turn first.
 */
#include "tg_file_arrival.hpp"

#include <cerrno>
#include <utility>

#include "dos.hpp"
#include "newlib.hpp"
#include "tg_file_place.hpp"
#include "tg_format.hpp"

namespace {

// Each program that fetches something has one, and nobody waits for the others.
constexpr int most_at_a_time = 32;

// Where a name begins behind a drawer.
const char* separator_of(std::string_view drawer)
{
    // "downloads" needs a slash, while "RAM:", "downloads/" and the empty current drawer don't.
    return drawer.empty() || drawer.ends_with(':') || drawer.ends_with('/') ? "" : "/";
}

}  // namespace

void tg_file_arrival::tidy(const char* drawer)
{
    drop();
    for (int number = 1; number <= most_at_a_time; ++number) {
        choose_name(drawer, number);
        // A name whose turn is taken belongs to a program that is still running, so its file
        // stays.
        if (tg_file_exists(beside_.c_str()) && has_turn())
            newlib::remove_left_behind(beside_.c_str());
    }
    turn_ = {};
}

bool tg_file_arrival::open(const char* drawer, std::span<char> buffer)
{
    tidy(drawer);
    for (int number = 1; number <= most_at_a_time; ++number) {
        choose_name(drawer, number);
        if (!has_turn())
            continue;
        // Cleared so that an EEXIST seen below comes from this call. Only that one leads to the
        // next number; after any other failure the search ends.
        errno = 0;
        stream_ = newlib::fopen_fresh(beside_.c_str(), 0666);
        if (stream_ != nullptr || errno != EEXIST)
            break;
    }
    if (stream_ == nullptr)
        turn_ = {};
    else if (!buffer.empty())
        std::setvbuf(stream_, buffer.data(), _IOFBF, buffer.size());
    return stream_ != nullptr;
}

tg_file_settled tg_file_arrival::settle(const char* path, tg_file_taken other)
{
    // Nothing is renamed before the bytes are on the disk and the name still leads to this stream.
    // After a failure here the stream stays open, for another `settle` or for `drop`.
    if (stream_ == nullptr || std::ferror(stream_) != 0 || std::fflush(stream_) != 0 || newlib::fsync(stream_) != 0 ||
        newlib::is_device(path) || !newlib::leads_to(beside_.c_str(), stream_) ||
        (tg_file_is_anothers != nullptr && tg_file_is_anothers(path)))
        return tg_file_settled::failed;
    if (take_name(path, other)) {
        turn_ = {};
        return tg_file_settled::yes;
    }
    return other == tg_file_taken::left && tg_file_exists(path) ? tg_file_settled::name_taken : tg_file_settled::failed;
}

void tg_file_arrival::choose_name(const char* drawer, int number)
{
    tg_format(beside_, "%s%sarriving-%d.tg-new", drawer, separator_of(drawer), number);
}

bool tg_file_arrival::has_turn()
{
    // The old turn ends in a step of its own. In a single assignment the new one would be asked
    // for while the old one is still held.
    turn_ = {};
    turn_ = newlib::can_replace() ? tg_file_turn() : tg_file_turn(tg_path_beside(beside_, tg_owner_tail).c_str());
    return !turn_.is_taken();
}

// The stream is closed when it's done.
bool tg_file_arrival::take_name(const char* path, tg_file_taken other)
{
    const bool may_replace = other == tg_file_taken::replaced;
    if (newlib::can_replace()) {
        const bool is_there = may_replace ? tg_file_take_place(beside_.c_str(), path) : Rename(beside_.c_str(), path);
        if (is_there)
            std::fclose(std::exchange(stream_, nullptr));
        return is_there;
    }
    if (std::fclose(std::exchange(stream_, nullptr)) != 0)
        return false;
    if (may_replace ? tg_file_move(beside_.c_str(), path) : Rename(beside_.c_str(), path))
        return true;
    // The name wasn't to be had, so the file is opened again at its end: its content stays, and
    // the caller can try another name or drop it.
    stream_ = newlib::fopen(beside_.c_str(), "ab");
    return false;
}

void tg_file_arrival::drop()
{
    if (stream_ == nullptr)
        return;
    // Asked while the stream is still open, since the name is compared with it. A file that has
    // come under this name since then isn't removed.
    const bool is_ours = newlib::leads_to(beside_.c_str(), stream_);
    std::fclose(std::exchange(stream_, nullptr));
    if (is_ours)
        newlib::remove_in_turn(beside_.c_str());
    turn_ = {};
}
