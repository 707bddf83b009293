// One live encrypted connection to one data centre.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "tg_bytes.hpp"
#include "tg_mtproto_report.hpp"
#include "tg_mtproto_service.hpp"
#include "tg_mtproto_session.hpp"
#include "tg_net.hpp"

// The ids of the messages that came last. Somebody on the line can send again what he recorded,
// and the server sends again what it thinks was lost.
class tg_mtproto_seen_messages {
public:
    // False for a message that isn't new: it is among the last ones, or older than all of them.
    [[nodiscard]] bool take(std::uint64_t msg_id);
    void forget() { ids_ = {}; }

private:
    std::array<std::uint64_t, 256> ids_{};
};

// Takes the updates out of whatever comes on a connection. It runs inside a waiting request, so it
// must not send anything itself.
class tg_mtproto_listener {
public:
    // The body of a message, which may be packed.
    virtual void hear(tg_bytes_in body) = 0;

protected:
    ~tg_mtproto_listener() = default;
};

// What may come in the place of a packet. Anybody on the line can send it.
inline constexpr std::int32_t tg_mtproto_unknown_key = -404;

struct tg_mtproto_auth_context {
    tg_net_connection connection;
    tg_mtproto_session session;
    std::uint64_t msg_id_floor = 0;   // ids of ours stay above it
    std::uint64_t server_msg_id = 0;  // the newest one that came
    tg_mtproto_seen_messages seen;
    tg_mtproto_auth_key auth_key;
    std::int32_t time_offset = 0;  // the server's seconds minus ours
    bool connected = false;
    // What came on this connection in the place of its last packet; 0 for a packet.
    std::int32_t transport_error = 0;
    // An address that serves nothing but files doesn't take the login, and isn't asked again.
    bool is_unwanted = false;
    // Without one, the service is asked to send no updates on this connection.
    tg_mtproto_listener* listener = nullptr;
};

// Where requests go, and as whom. The texts belong to the caller.
struct tg_mtproto_request_target {
    std::string_view host = {};
    std::string_view port = {};
    std::string_view api_id = {};
    const char* auth_file = "";
    std::string_view dc_id = {};
    tg_mtproto_auth_context* context = nullptr;
    // After so many seconds without a byte no answer is expected any more.
    std::uint32_t idle_limit = 20;
    // Of an address that serves nothing else. What it says of the login, it says for itself.
    bool only_files = false;

    // To one of the service's data centres, at its own address. False when there is none of this number.
    [[nodiscard]] bool aim_at(std::uint32_t dc);
    // Its number; 0 for any other than these.
    std::uint32_t dc() const;
};

// These open the target's context, and tell of a failure on a line.
enum class tg_mtproto_open_status { open = 0, failed = 2 };

// With the saved key.
[[nodiscard]] tg_mtproto_open_status tg_mtproto_load_auth_context(const tg_mtproto_request_target& target,
                                                                  const tg_mtproto_report& report);
// The same, unless the context is open already. The key has to be the data centre's.
[[nodiscard]] tg_mtproto_open_status tg_mtproto_ensure_saved_auth_context(const tg_mtproto_request_target& target,
                                                                          const tg_mtproto_report& report);
// With a new key, made in a key exchange. No file is read or written.
[[nodiscard]] tg_mtproto_open_status tg_mtproto_open_auth_context(const tg_mtproto_request_target& target,
                                                                  const tg_mtproto_report& report);
void tg_mtproto_close_auth_context(tg_mtproto_auth_context& context);
// Closed, and without key, session and clock. `listener` and `is_unwanted` stay.
void tg_mtproto_clear_auth_context(tg_mtproto_auth_context& context);

// A number, or "test:" and a number for a test data centre.
std::optional<std::int32_t> tg_mtproto_parse_dc_id(std::string_view text);
// Null for anything but 1 to 5.
const tg_mtproto_dc_option* tg_mtproto_dc_by_id(std::uint32_t id);

// Random bytes that are always there: the platform's or, failing that, weaker ones.
void tg_mtproto_probe_random(tg_bytes_out buffer);

// What the server's clock shows now.
std::uint32_t tg_mtproto_context_time(const tg_mtproto_auth_context& context);
// Every message of the server's tells its time in its id; one that is older than another tells
// nothing.
void tg_mtproto_sync_time_from_server(tg_mtproto_auth_context& context, std::uint64_t server_msg_id);

// What a message is for shows in the low word of its id, as long as the floor allows it.
enum class tg_mtproto_purpose : std::uint32_t { opening = 4, request = 16, acknowledgement = 20 };
// The next id of ours, which becomes the floor of the one after it.
std::uint64_t tg_mtproto_next_message_id(tg_mtproto_auth_context& context, tg_mtproto_purpose purpose);
