#include "tg_app_login.hpp"

#include <cstdint>
#include <cstdio>
#include <span>
#include <string_view>

#include "newlib.hpp"
#include "tg_console_ui.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_locale.hpp"
#include "tg_secret.hpp"
#include "tg_terminal.hpp"

namespace {

// For an authorization file on another disk, where the key file can't simply be moved to.
bool copy_login_key(const char* auth_file)
{
    constexpr std::size_t longest_file = 2048;
    tg_secret_bytes<longest_file> bytes;
    const std::span<char> text(reinterpret_cast<char*>(bytes.data()), bytes.size());
    std::uint32_t length = 0;
    if (tg_file_read_text(tg_app_login_key_file, text, length) != tg_file_status::ok ||
        tg_file_write_text(auth_file, {text.data(), length}, tg_file_access::owner) != tg_file_status::ok)
        return false;
    newlib::remove(tg_app_login_key_file);
    return true;
}

}  // namespace

bool tg_app_login_key_to_auth(const char* auth_file)
{
    if (tg_file_move_over(tg_app_login_key_file, auth_file) || copy_login_key(auth_file))
        return true;
    const tg_terminal_utf8 words;
    tg_print(stdout, tg_locale_utf8(tg_str(2315, "Signed in, but %s could not be written: rename %s to it.\n")),
             auth_file, tg_app_login_key_file);
    return false;
}
