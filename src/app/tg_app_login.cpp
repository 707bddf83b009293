#include "tg_app_login.hpp"

#include "tg_console_ui.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_terminal.hpp"

bool tg_app_login_key_to_auth(const char* auth_file)
{
    if (tg_file_move(tg_app_login_key_file, auth_file))
        return true;
    const tg_terminal_utf8 words;
    tg_print(stdout, tg_locale_utf8(tg_str(2315, "Signed in, but %s could not be written: rename %s to it.\n")),
             auth_file, tg_app_login_key_file);
    return false;
}
