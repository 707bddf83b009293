// The authorization that a data centre and this program share, and the text file that keeps
// it between runs.
#pragma once

#include <array>
#include <cstdint>

#include "tg_secret.hpp"

using tg_mtproto_auth_key = tg_secret_bytes<256>;
using tg_mtproto_session_id = std::array<std::uint8_t, 8>;

struct tg_mtproto_session {
    std::uint32_t dc_id = 0;  // test data centres are 10,000 + N
    std::uint64_t auth_key_id = 0;
    std::uint64_t server_salt = 0;
    // What the next request will carry: it grows by 2 with each; service messages take 1 less.
    std::uint32_t seq_no = 1;
    std::uint64_t last_msg_id = 0;
    tg_mtproto_session_id session_id{};
};

enum class tg_mtproto_session_status {
    ok,
    invalid_argument,
    file_error,
    parse_error,
    buffer_too_small,
    rng_unavailable
};

const char* tg_mtproto_session_status_name(tg_mtproto_session_status status);

// After a key exchange.
tg_mtproto_session tg_mtproto_session_from_auth_key(std::uint32_t dc_id, const tg_mtproto_auth_key& key,
                                                    const tg_secret_bytes<32>& new_nonce,
                                                    const std::array<std::uint8_t, 16>& server_nonce,
                                                    const tg_mtproto_session_id& session_id);

[[nodiscard]] tg_mtproto_session_status tg_mtproto_session_save_authorization(const char* path,
                                                                              const tg_mtproto_session& session,
                                                                              const tg_mtproto_auth_key& key);
// For an authorization that was loaded from there. Another program may have logged out or in
// again meanwhile: then the file stays as it is.
[[nodiscard]] tg_mtproto_session_status tg_mtproto_session_update_authorization(const char* path,
                                                                                const tg_mtproto_session& session,
                                                                                const tg_mtproto_auth_key& key);
// Changes neither record unless the whole file is good.
[[nodiscard]] tg_mtproto_session_status tg_mtproto_session_load_authorization(const char* path,
                                                                              tg_mtproto_session& session,
                                                                              tg_mtproto_auth_key& key);
// Whether a file is one of these: a damaged one, too, and one that is still empty.
bool tg_mtproto_session_is_authorization(const char* path);

// The same without the key.
[[nodiscard]] tg_mtproto_session_status tg_mtproto_session_save(const char* path, const tg_mtproto_session& session);
[[nodiscard]] tg_mtproto_session_status tg_mtproto_session_load(const char* path, tg_mtproto_session& session);
