// What the session asks Telegram for again: all of it in one table, under one rule for what follows a failure. Whoever
// learns that something may be another by now says so, and the step to which it belongs reads it when it's time to.
//
//   session.read_again(tg_reading::pins);
//
//   if (session.read_when_due(tg_reading::pins, tg_gui_session_fetch_pins) == tg_reading_end::read)
//       tg_gui_session_reload_chats(session);
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "tg_countdown.hpp"
#include "tg_mtproto_session.hpp"

enum class tg_reading {
    // Of the place where the user is.
    newest,  // its newest messages
    shown,   // those that are shown
    read_marks,
    told_read,  // how far the user has read it, which Telegram is told
    reactions,
    pinned,
    // Of the account.
    topics,  // of the open forum
    missed,  // what happened while nobody listened
    own_id,
    pins,
    marks,
    drafts,
    folders,
    archive,
    archive_numbers,  // how much is unread in there
    unread,           // of chats that were read elsewhere
    chats,            // the top of the list
    more_chats,       // the pages behind it
    new_chats,        // that aren't in the list
    count
};

enum class tg_reading_end {
    later,  // it wasn't time to, or has to be tried again
    read,
    given_up  // until there is another reason
};

class tg_planned_reading {
public:
    // There is a reason to. After a failure its pause holds all the same: reasons may come every second.
    void plan() { is_wanted_ = true; }
    void wait(std::int64_t seconds) { pause_.start(seconds); }
    // Telegram tells by itself what changes there, as good as if it were read just now.
    void note_push() { read_.start(0); }
    // `pause` is the time between two of them, in seconds.
    bool is_due(std::int64_t pause = 0) const { return is_wanted_ && !pause_.runs() && !was_read_within(pause); }
    bool was_read() const { return read_.is_set(); }
    bool was_read_within(std::int64_t seconds) const { return read_.began_within(seconds); }
    bool was_read_on(const tg_mtproto_session_id& connection) const { return connection_ == connection; }
    // And nothing has failed since.
    bool is_known_on(const tg_mtproto_session_id& connection) const
    {
        return was_read_on(connection) && failures_ == 0;
    }
    // After a failure.
    bool rests() const { return pause_.runs(); }

    // Before it's asked for: a reason that comes from now on is another one.
    void begin() { is_wanted_ = false; }
    tg_reading_end succeed(const tg_mtproto_session_id& connection);
    // Without an answer, or refused. One that can't be read is no better.
    tg_reading_end fail(bool is_refused, const tg_mtproto_session_id& connection);

private:
    bool is_wanted_ = false;
    int failures_ = 0;  // in a row
    int refusals_ = 0;  // among them
    tg_countdown pause_;
    tg_countdown read_;
    tg_mtproto_session_id connection_{};  // on which it was read, or given up
};

class tg_readings {
public:
    tg_planned_reading& operator[](tg_reading what) { return all_[static_cast<std::size_t>(what)]; }
    std::span<tg_planned_reading> all() { return all_; }
    // The user is in another place, or begins there anew.
    void forget_place()
    {
        std::fill_n(all_.begin(), static_cast<std::size_t>(tg_reading::topics), tg_planned_reading());
    }

private:
    std::array<tg_planned_reading, static_cast<std::size_t>(tg_reading::count)> all_;
};
