// How far the account's news were told: those of private chats and basic groups, which Telegram counts. Each push and
// each answer says behind how many events it stands, so that only what was missed has to be asked for.
#pragma once

#include <vector>

#include "tg_message_answers.hpp"
#include "tg_update_walk.hpp"

class tg_told_updates : public tg_updates_state {
public:
    // Where Telegram says that the account is.
    void begin_at(const tg_updates_state& state);

    // The event that was just told, or several, is the one with this number.
    void join(std::uint32_t number, std::uint32_t count);
    void join(tg_update_walk news);
    // Those that a request has made, by its constructor.
    void join_answer(std::uint32_t request, const tg_mtproto_rpc_result& answer);

    // Events came before one that is still missing.
    bool has_gap() const { return !early_.empty(); }

private:
    struct events {
        std::uint32_t last;
        std::uint32_t count;
    };
    std::vector<events> early_;
};
