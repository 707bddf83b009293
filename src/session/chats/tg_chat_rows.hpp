// The rows of the chat list while it is put together.
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <span>

#include "tg_chat_engine_ops.hpp"

class tg_chat_rows {
public:
    std::span<tg_session_chat_row> all() { return std::span(rows_).first(count_); }
    std::span<const tg_session_chat_row> all() const { return std::span(rows_).first(count_); }

    void clear() { count_ = 0; }
    // Nothing happens when there is no room.
    void add(const tg_session_chat_row& row)
    {
        if (count_ < rows_.size())
            rows_[count_++] = row;
    }
    // At the end, if need be in the last row's place.
    void add_last(const tg_session_chat_row& row)
    {
        count_ = std::min(count_, rows_.size() - 1);
        add(row);
    }

    template <class predicate>
    void keep_if(predicate is_wanted)
    {
        const auto rest = std::ranges::remove_if(all(), std::not_fn(is_wanted));
        count_ -= rest.size();
    }

    // In their order, and marked as pinned. All other rows keep theirs, behind them.
    template <class list, class projection = std::identity>
    void put_first(const list& pins, projection peer_of = {})
    {
        const std::span rows = all();
        for (tg_session_chat_row& row : rows)
            row.pinned = false;
        auto place = rows.begin();
        for (const auto& pin : pins) {
            const auto found = std::find_if(place, rows.end(), [&](const tg_session_chat_row& row) {
                return row.peer == std::invoke(peer_of, pin);
            });
            if (found == rows.end())
                continue;
            found->pinned = true;
            std::rotate(place, found, found + 1);
            ++place;
        }
    }

private:
    std::array<tg_session_chat_row, 128> rows_;
    std::size_t count_ = 0;
};

// Puts a chat where another one is; that one, and those between them, move up or down. False when nothing moves.
template <class list, class projection>
bool tg_take_place(list&& chats, const tg_peer& chat, const tg_peer& other, projection peer_of)
{
    const auto from = std::ranges::find(chats, chat, peer_of);
    const auto to = std::ranges::find(chats, other, peer_of);
    if (from == chats.end() || to == chats.end() || from == to)
        return false;
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    return true;
}
