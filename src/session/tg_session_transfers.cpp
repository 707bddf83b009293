#include "tg_session_transfers.hpp"

#include "tg_format.hpp"
#include "tg_scan.hpp"

bool tg_read_entry(std::string_view line, tg_saved_file& file)
{
    std::string_view kind;
    if (tg_take_fields(line, kind, tg_hex_halves(file.chat_id), file.message_id) != 3 || (kind != "U" && kind != "G"))
        return false;
    tg_skip_blanks(line);
    file.is_person = kind == "U";
    file.path = line;
    return file.message_id != 0 && !line.empty() && line.size() <= file.path.capacity();
}

void tg_write_entry(std::FILE* file, const tg_saved_file& saved)
{
    tg_print(file, "%c %lx %lx %lu %s\n", saved.is_person ? 'U' : 'G', tg_upper_half(saved.chat_id),
             tg_lower_half(saved.chat_id), saved.message_id, saved.path);
}
