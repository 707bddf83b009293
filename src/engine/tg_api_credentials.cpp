#include "tg_api_credentials.hpp"

#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_mtproto_service.hpp"
#include "tg_print_text.hpp"
#include "tg_scan.hpp"

namespace {

// The next line with something on it, without blanks at its sides; empty when there is none.
std::string_view take_value(std::string_view& rest)
{
    tg_skip_all(rest, " \t\r\n");
    const std::string_view line = rest.substr(0, rest.find_first_of("\r\n"));
    rest.remove_prefix(line.size());
    return tg_trimmed(line);
}

}  // namespace

bool tg_mtproto_load_api_credentials_file(const char* path, tg_api_pair& pair)
{
    pair.id.clear();
    pair.hash.wipe();
    tg_secret_text<256> text;
    if (tg_file_read_text(path, text) != tg_file_status::ok)
        return false;
    std::string_view rest = text;
    const std::string_view id = take_value(rest);
    const std::string_view hash = take_value(rest);
    const bool is_number = id.find_first_not_of("0123456789") == id.npos;
    if (id.empty() || !is_number || hash.empty())
        return false;
    pair.id = id;
    pair.hash = hash;
    return true;
}

bool tg_mtproto_api_credentials(const char* path, tg_api_pair& pair, std::FILE* out)
{
    if (tg_mtproto_load_api_credentials_file(path, pair))
        return true;
    pair.id = tg_mtproto_builtin_api.id;
    pair.hash = tg_mtproto_builtin_api.hash;
    if (!pair.id.empty())
        return true;
    const char* const file = path != nullptr && *path != '\0' ? path : "data/telegram-api.txt";
    tg_print(out,
             "Telegram has to know this program. Get an api_id and an api_hash at my.telegram.org,\n"
             "and write them, one a line, to\n%s\n",
             tg_console_received(tg_file_whole_path(file), tg_line_breaks::blank));
    return false;
}

bool tg_mtproto_load_api_id_file(const char* path, tg_plain_text<32>& id, std::FILE* out)
{
    tg_api_pair pair;
    const bool has_pair = tg_mtproto_api_credentials(path, pair, out);
    id = pair.id;
    return has_pair;
}

void tg_mtproto_check_secret_file_permissions(std::string_view role, const char* path, std::FILE* out)
{
    if (tg_file_is_open_to_others(path))
        tg_print(out, "mtproto local-files: warning %s permissions are broad\n", role);
}
