// What the parts of the data centre share.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>

#include "bot_api.hpp"
#include "crypto.hpp"
#include "journal.hpp"
#include "loop.hpp"
#include "password.hpp"
#include "script.hpp"
#include "world.hpp"

class session;

// A login on its way to another data centre.
struct exported_login {
    int dc_id = 0;
    std::string bytes = {};
    person* user = nullptr;
};

// An authorization key, and who is logged in with it.
struct authorization {
    int dc_id = 0;
    std::string auth_key;
    std::uint64_t id = 0;
    std::uint64_t salt = 0;
    person* user = nullptr;
    std::weak_ptr<connection> line = {};  // where it was heard last, but for media
    // How many updates without pts this login was told: the service's seq.
    int seq = 0;

    bool knows_the_layer = false;  // initConnection has come

    // The login code that was sent, and how many times it was.
    std::string code_hash = {};
    std::string code_phone = {};
    std::size_t code_sends = 0;
    // Shown as a QR code, until then.
    std::string login_token = {};
    std::uint32_t login_token_end = 0;
    person* before_password = nullptr;  // has given the code, but not the password
    password_check password = {};
    std::string recovery_code = {};
    exported_login exported = {};
};

// Between the clients and all data centres.
enum class link_state {
    works,
    lost,  // each connection ends at once
    dead   // each waits for ever
};

struct centre {
    explicit centre(crypto::rsa_key key) : server_key(std::move(key)) {}

    loop events;
    journal log;
    world people;
    script_book scripts;

    const crypto::rsa_key server_key;
    std::uint16_t port = 0;
    std::uint16_t control_port = 0;
    std::map<std::uint64_t, authorization> keys;
    // By key and session id.
    std::map<std::pair<std::uint64_t, std::uint64_t>, std::shared_ptr<session>> sessions;

    std::map<std::int64_t, bot_queue> bots;  // by person

    // By the token that the service gave to a computer: whom it lets in without a code.
    std::map<std::string, std::int64_t> known_computers;
    // The login token that was shown last, and who scanned which one.
    std::string shown_token;
    std::map<std::string, person*> scanned;

    std::uint64_t calls = 0;

    link_state link = link_state::works;
    int link_changes = 0;

    // What the addresses for media do with each call, and whether anybody listens at those that clients are told.
    script media_steps;
    bool media_listens = true;

    // The most events in one answer.
    int longest_slice = 100;

    static std::string address_of(int dc_id, bool is_for_media)
    {
        return "127.0.0." + std::to_string(dc_id + (is_for_media ? 10 : 0));
    }
    authorization& add_key(int dc_id, const std::string& auth_key, std::uint64_t salt);

    // The service's clock: seconds in the high word, their fraction in the low one.
    std::uint64_t time() const;
    std::uint32_t now() const { return static_cast<std::uint32_t>(time() >> 32); }
    void set_clock(int seconds_ahead);
    // In seconds since 1970: what time it is for everybody, also for the clients.
    void set_time(std::int64_t now);
    // By how many seconds that has put the clock back. A script's time stands still while a slow machine works,
    // and clients have learned from answers how late it seemed.
    std::int64_t put_back = 0;
    // Whether a client could know the time from its own clock.
    bool clock_is_true = true;

    // To everybody who is connected with a key.
    int push(const tl::value& object);

    // Writes what happened into the log of a person, and brings it to each of his logins that is
    // connected, but not to the session that it came from.
    void tell(person& whom, telling told, int count = 0, const session* from = nullptr);
    // The same for everybody in a chat. A channel has a log of its own.
    void tell(chat& where, const telling& told, int count = 0, const session* from = nullptr);
    // What passes so quickly that no log keeps it.
    void mention(person& whom, const tl::value& update, const session* from = nullptr);
    // The date up to which the logs are full: a client that knows it has missed nothing.
    std::int32_t log_date();

    bool is_muted(const person& who, const chat& where) const;

    // Something waits for this date; check_due looks whether it has come.
    void expect_due(std::int32_t date);
    void check_due();

    // Writes into a chat and tells its members. Where they have archived it, it comes back unless
    // it's muted.
    const post& publish(chat& where, post what, const session* from = nullptr);

private:
    // A client asks for what it missed by pts. What these don't count is found by its date, and so
    // has one that no state has had before.
    std::int32_t next_log_date(bool is_found_by_it);
    void bring(person& whom, const event& what, const session* from);
    // Where a login's updates go: of the connections that want any, to the one that was used last.
    session* listener_of(const authorization& key) const;

    std::int64_t ahead_ = 0;
    std::int32_t log_date_ = 0;
    std::int32_t next_due_ = 0;
};
