#include "tg_app_login.hpp"

#include <cerrno>

#include "newlib.hpp"
#include "tg_console_ui.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_terminal.hpp"

namespace {

constexpr const char* turn_file = "data/telegram-login.turn";

}  // namespace

tg_app_login_turn::tg_app_login_turn()
    // On a disk that can't be written the login itself will say so.
    : file_(newlib::fopen_if_free(turn_file, 0600)), is_taken_(file_ == nullptr && errno == EBUSY)
{
}

tg_app_login_turn::~tg_app_login_turn()
{
    if (file_ == nullptr)
        return;
    std::fclose(file_);
    newlib::remove_in_turn(turn_file);
}

bool tg_app_login_key_to_auth(const char* auth_file)
{
    if (tg_file_move(tg_app_login_key_file, auth_file))
        return true;
    const tg_terminal_utf8 words;
    tg_print(stdout, tg_locale_utf8(tg_str(2315, "Signed in, but %s could not be written: rename %s to it.\n")),
             auth_file, tg_app_login_key_file);
    return false;
}
