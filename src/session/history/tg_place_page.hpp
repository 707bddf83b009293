// A page of the open place's messages, the one road by which they reach a front end.
//
//   tg_place_page page;
//   if (page.fetch(session, {.offset_id = oldest, .limit = 30}) == tg_outcome::answered)
//       page.show(session, session.front);
//
// While it lives, nobody else can read messages out of an answer.
#pragma once

#include "tg_history_requests.hpp"
#include "tg_lent_messages.hpp"
#include "tg_session.hpp"

class tg_place_page {
public:
    // All messages there, or only those with a text. `refused` also while somebody else reads messages.
    [[nodiscard]] tg_outcome fetch(tg_session& session, const tg_history_page& wish, std::string_view text = {});

    // The newest first.
    std::span<const tg_message_record> messages() const;
    // In the whole place, or of what a search finds there.
    std::uint32_t total() const { return list_ ? list_->total : 0; }
    // How many were asked for: fewer than wished where the answer would be too large.
    std::uint32_t limit() const { return wish_.limit; }
    // The ids at its ends; 0 for an empty page.
    std::uint32_t newest_id() const;
    std::uint32_t oldest_id() const;

    // Whether all that came could be read.
    bool is_whole() const { return list_ && !list_->truncated && list_->skipped == 0; }
    // Whether there may be more messages than came.
    bool is_full() const { return list_ && list_->vector_count >= wish_.limit; }

    // Hands out the messages above an id, the oldest first. Gives how many.
    std::uint32_t show(tg_session& session, tg_chat_engine_ops& to, std::uint32_t above = 0) const;

private:
    [[nodiscard]] tg_outcome ask(tg_session& session);
    [[nodiscard]] tg_outcome read(tg_session& session, const tg_mtproto_rpc_result& answer);
    void keep_what_it_tells(tg_session& session, const tg_mtproto_rpc_result& answer) const;

    tg_lent_messages list_;
    tg_history_page wish_;
    std::string_view text_;
};

// Shows the newest messages of the open place. Those that are there make way for them.
[[nodiscard]] tg_outcome tg_show_newest(tg_session& session, std::uint32_t& shown);
// Shows what was written in the open place since it was read last. Nothing is left out: where too much came for one
// page, a window's rows begin anew, and a console gets the rest with the next readings.
[[nodiscard]] tg_outcome tg_gui_session_read_newer(tg_session& session, std::uint32_t& shown);

// The front end's messages make way for others.
void tg_gui_session_clear_rows(tg_session& session);
