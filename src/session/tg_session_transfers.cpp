#include "tg_session_transfers.hpp"

#include "tg_format.hpp"
#include "tg_scan.hpp"

bool tg_read_entry(std::string_view line, tg_saved_file& file)
{
    std::string_view kind;
    std::uint32_t high = 0;
    std::uint32_t low = 0;
    if (tg_take_fields(line, kind, tg_hex(high), tg_hex(low), file.message_id) != 4 || (kind != "U" && kind != "G"))
        return false;
    tg_skip_blanks(line);
    file.is_person = kind == "U";
    file.chat_id = std::uint64_t{high} << 32 | low;
    file.path = line;
    return file.message_id != 0 && !line.empty() && line.size() <= file.path.capacity();
}

void tg_write_entry(std::FILE* file, const tg_saved_file& saved)
{
    tg_print(file, "%c %lx %lx %lu %s\n", saved.is_person ? 'U' : 'G', static_cast<std::uint32_t>(saved.chat_id >> 32),
             static_cast<std::uint32_t>(saved.chat_id), saved.message_id, saved.path);
}
