// A key exchange with a data centre over a new connection: at its end both sides have an
// authorization key that was never sent. Logging in needs one; the probes for developers make
// the same exchange, or its beginning, and tell more of it.
#pragma once

#include <array>
#include <cstdint>
#include <cstdio>
#include <string_view>

#include "tg_mtproto_context.hpp"
#include "tg_mtproto_dh.hpp"
#include "tg_mtproto_exchange_messages.hpp"
#include "tg_mtproto_report.hpp"
#include "tg_mtproto_service.hpp"

struct tg_mtproto_exchange;

// Who makes the exchange. `pq_probe` ends it with the first answer.
enum class tg_mtproto_exchange_user { login, dh_probe, pq_probe };

// Where the exchange has come to, for those who tell of it.
enum class tg_mtproto_exchange_stage { untold, progress, dh_answered, dh_read, last_answered };

// How the users differ.
struct tg_mtproto_exchange_manner {
    tg_mtproto_exchange_user user;
    bool (*random)(tg_bytes_out buffer);  // false when there are no random bytes
    std::size_t secret_length;            // of our exponent, up to 256 bytes
    std::size_t longest_answer;           // up to 1,200 bytes
    void (*reached)(const tg_mtproto_exchange& exchange, tg_mtproto_exchange_stage stage,
                    const tg_mtproto_report& report);
};

template <std::size_t room>
struct tg_mtproto_exchange_buffer {
    std::array<std::uint8_t, room> buffer{};
    std::uint32_t length = 0;

    tg_bytes_in bytes() const { return tg_bytes_in(buffer).first(length); }
};

struct tg_mtproto_exchange {
    const tg_mtproto_exchange_manner& manner;
    tg_mtproto_auth_context& context;
    std::string_view host;
    std::string_view port;
    std::int32_t dc_id;

    // Drawn at the start.
    tg_mtproto_nonces nonces{};
    tg_secret_bytes<100> rsa_padding{};
    tg_secret_bytes<32> temp_key{};
    tg_bigint secret{};
    tg_secret_bytes<15> dh_padding{};
    tg_mtproto_session_id session_id{};

    // What came of it.
    tg_mtproto_res_pq res_pq{};
    std::array<std::uint8_t, 4> p{};
    std::array<std::uint8_t, 4> q{};
    const tg_mtproto_rsa_public_key* server_key = nullptr;
    tg_secret_bytes<160> inner_data{};
    std::uint32_t inner_data_length = 0;
    tg_bigint encrypted_inner_data{};
    tg_mtproto_server_dh_inner server_dh{};
    tg_mtproto_client_dh client_dh{};
    tg_mtproto_dh_gen_answer last_answer{};

    // What goes out: an object, in a message, in a packet. And what came back last.
    tg_mtproto_exchange_buffer<512> object{};
    tg_mtproto_exchange_buffer<536> message{};
    tg_mtproto_exchange_buffer<600> packet{};
    tg_mtproto_exchange_buffer<1200> answer{};

    // About a failure.
    tg_plain_text<96> detail{};
    bool has_random = true;

    // A word of the last answer; 0 when it isn't that long.
    std::uint32_t answer_word(std::size_t at) const;
    std::uint32_t answer_constructor() const { return answer_word(20); }
};

// False when a step failed, which is told on a line, and the connection is closed then.
[[nodiscard]] bool tg_mtproto_run_exchange(tg_mtproto_exchange& exchange, const tg_mtproto_report& report);

// A dot for somebody who waits.
void tg_mtproto_login_phase(std::FILE* log);
