// The connection that one step of a login has for itself. It opens with the first request, and
// again with the first one after a `save`. What goes wrong is told on a line.
//
//   tg_login_connection connection(target, report);
//   if (!connection.ask(request, answer) || !connection.save() || !tg_mtproto_open_answer(answer, report))
//       return tg_login_result::failed;
#pragma once

#include "tg_ask.hpp"

// Who logs in begins with a new key; the steps behind it go on with that one.
enum class tg_login_key { saved, made_new };

// Which stages show a dot to the user who waits: the connection, the request, the answer.
enum class tg_login_dots { none, asking, all };

struct tg_login_manner {
    tg_login_key key = tg_login_key::saved;
    tg_login_dots dots = tg_login_dots::none;
    std::uint32_t packet_limit = 96;
    std::uint32_t idle_limit = 45;
};

// `tg_mtproto_query_fail` when the service did its part, but a file could not be written.
inline constexpr std::string_view tg_login_not_saved = "login not saved";
// The same when the service answers as if it had sent a code, and none comes before the user has done something.
inline constexpr std::string_view tg_login_needs_email = "LOGIN_EMAIL_NEEDED";
inline constexpr std::string_view tg_login_needs_payment = "LOGIN_PAYMENT_NEEDED";

class tg_login_connection {
public:
    // The target's own context isn't used.
    tg_login_connection(const tg_mtproto_request_target& target, const tg_mtproto_report& report,
                        const tg_login_manner& manner = {});
    tg_login_connection(const tg_login_connection&) = delete;
    tg_login_connection& operator=(const tg_login_connection&) = delete;

    // An error is an answer too. Without one the connection is closed, and
    // `tg_mtproto_query_fail` may know why.
    [[nodiscard]] bool ask(tg_bytes_in request, tg_mtproto_rpc_result& answer);
    // Closes the connection and writes the authorization file. With a new key, that is what
    // puts it in the place of the old one. False only when such a key isn't saved.
    [[nodiscard]] bool save();

private:
    bool open();
    bool send(tg_bytes_in request, std::uint32_t api_id, tg_mtproto_rpc_result& answer);
    void show_dot(tg_login_dots least) const;

    tg_mtproto_auth_context context_;
    tg_mtproto_request_target target_;
    const tg_mtproto_report report_;
    tg_login_manner manner_;
};
