// With the tokens of earlier logins and log-outs this computer gets in again without a code.
// They are kept in `data/telegram-future-tokens.txt`, the newest first.
#pragma once

#include <array>
#include <span>

#include "tg_login_answers.hpp"

inline constexpr const char* tg_mtproto_future_tokens_path = "data/telegram-future-tokens.txt";

// The stored tokens, as long as somebody needs them.
class tg_future_tokens {
public:
    static constexpr std::size_t limit = 20;

    tg_future_tokens();  // reads the file
    tg_future_tokens(const tg_future_tokens&) = delete;
    tg_future_tokens& operator=(const tg_future_tokens&) = delete;
    ~tg_future_tokens();  // wipes them

    std::span<const tg_future_auth_token> all() const { return std::span(tokens_).first(count_); }
    // As many of the newest as a request has room for.
    std::span<const tg_bytes_in> offer();

private:
    std::array<tg_future_auth_token, limit> tokens_{};
    std::array<tg_bytes_in, limit> offered_{};
    std::size_t count_ = 0;
};

// Puts a token before all others. False when it couldn't be written.
bool tg_mtproto_future_token_keep(tg_bytes_in token);
// Keeps the token of an answer that logged somebody in or out, if it has one.
void tg_mtproto_future_token_note(const tg_mtproto_rpc_result& answer);
