/*
 * Writes a saved file's entry as one line of text and reads it back. Both functions must agree on
 * the order of the fields, with the path last, since it takes all that is left.
 */
#include "tg_session_transfers.hpp"

#include "tg_format.hpp"
#include "tg_scan.hpp"

// "U" or "G", with a "D" behind it where the document is named, too.
bool tg_read_entry(std::string_view line, tg_saved_file& file)
{
    std::string_view kind;
    if (tg_take_fields(line, kind, tg_hex_halves(file.chat_id), file.message_id) != 3)
        return false;
    file.is_person = tg_take_piece(kind, "U");
    // The document's id is read only behind a "D"; otherwise it stays as it was.
    if ((!file.is_person && !tg_take_piece(kind, "G")) ||
        (tg_take_piece(kind, "D") && tg_take_fields(line, tg_hex_halves(file.document_id)) != 1))
        return false;
    tg_skip_blanks(line);
    file.path = line;
    return kind.empty() && file.message_id != 0 && !line.empty() && line.size() <= file.path.capacity();
}

void tg_write_entry(std::FILE* file, const tg_saved_file& saved)
{
    // A person's chat 0x100000002 and message 7 without a document begin the line with "U 1 2 7 ".
    tg_print(file, "%c%s %lx %lx %lu ", saved.is_person ? 'U' : 'G', saved.document_id != 0 ? "D" : "",
             tg_upper_half(saved.chat_id), tg_lower_half(saved.chat_id), saved.message_id);
    if (saved.document_id != 0)
        tg_print(file, "%lx %lx ", tg_upper_half(saved.document_id), tg_lower_half(saved.document_id));
    tg_print(file, "%s\n", saved.path);
}
