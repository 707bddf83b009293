// The test data centre as a child of the test: five data centres at 127.0.0.1 to 127.0.0.5, on
// a port of the test's own. It ends with this object, and it fails the test for everything
// that the program sent and that the protocol or the schema doesn't allow.
//
// Objects and calls are written as the data centre logs them: bytes as x"00ff", lists in [],
// and what is zero, empty or false only where flags tell of it:
//
//   messages.sendMessage(peer: inputPeerSelf(), message: "hello", random_id: 7)
//
// What it does with a call is a line of steps, for example "ack; wait 200; answer". Between
// `;` stands what leaves as packets of their own, between `+` what shares a container:
//
//   answer                  what it answers anyway
//   answer OBJECT           this instead
//   error 420 FLOOD_WAIT_3  an rpc_error
//   OBJECT                  any other message, such as updatesTooLong()
//   ack                     a msgs_ack for the request
//   bad_salt                bad_server_salt: there is a new salt, and the request isn't carried out
//   bad_msg 16              bad_msg_notification with this code; the request isn't carried out
//   body x"010203"          these bytes as a message
//   hold                    the answer waits, and shares a container with that of the next call
//                           that has no steps
//
//   packed answer           gzip_packed inside of rpc_result
//   whole answer            everything up to the next `;` inside of gzip_packed
//   foreign answer          under the id of another session
//   garbled answer          with a msg_key that doesn't match
//   late answer             with a message id of two minutes ago
//   repeat                  the last packet once more
//
//   wait 200                milliseconds
//   announce 200000         the length of a packet that doesn't come
//   transport -404          these four bytes in the place of a packet
//   close                   the connection
//   silence                 nothing
//
// They are done to the letter. Without steps the data centre is more like the service: it
// packs long answers and puts new_session_created beside the first one of a session.
//
// The methods of a key exchange take "answer OBJECT" too, and the fields that the object
// doesn't have are those of the right answer: resPQ(server_public_key_fingerprints: [7]) for
// req_pq_multi, server_DH_inner_data(g: 8) for req_DH_params, dh_gen_retry() at the end.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "control_client.hpp"

// A key that a data centre knows, as if it had been made in a key exchange.
struct test_authorization {
    std::string file_text;  // of the authorization file
    std::array<std::uint8_t, 256> auth_key{};
    std::uint64_t auth_key_id = 0;
    std::uint64_t server_salt = 0;
};

class test_datacentre {
public:
    // Starts it, and sets SORVANE_DC_PORT and SORVANE_DC_CONTROL_PORT for the test and for the programs
    // that it starts.
    test_datacentre();
    test_datacentre(const test_datacentre&) = delete;
    test_datacentre& operator=(const test_datacentre&) = delete;
    ~test_datacentre();

    const std::string& port() const { return port_; }
    static std::string host(std::uint32_t dc_id) { return "127.0.0." + std::to_string(dc_id); }

    // Logged in as a person of its world (world.cpp), or as nobody with an empty name.
    test_authorization authorize(std::uint32_t dc_id, std::string_view person = "nora");

    // For the next call of this method that has no steps yet; "*" is any method. Later calls
    // are answered as ever.
    void script(std::string_view method, std::string_view steps);
    // Without an answer, a message goes out once more: both tries of the next one end like this.
    void lose_message(std::string_view steps = "foreign answer; close");
    // Sends an object, such as updatesTooLong(), to everybody who is connected with a key, and
    // says how many that were.
    int push(std::string_view object);
    // Its clock, in seconds ahead of the machine's.
    void set_clock(int seconds_ahead);

    // The calls since the last look, without the wrappers around them.
    std::vector<std::string> calls();
    // The same with invokeWithLayer, initConnection and the like.
    std::vector<std::string> wrapped_calls();
    // What the program did wrong since the last look. What a test takes here doesn't fail it.
    std::vector<std::string> take_violations();
    // What the test does on purpose, whenever that is noticed: no such violation fails it.
    std::optional<std::string> meant_violation;

    // The names of objects that the program got and should have acknowledged.
    std::vector<std::string> unacknowledged();

    // Any other line of the data centre's own language; "help" lists them.
    std::vector<std::string> command(std::string_view line) { return control_->command(line); }

private:
    int child_ = -1;
    std::optional<control_client> control_;
    std::string port_;
};
