/*
 * Turns pinned, archived and hidden entries into lines of text and back, and lets a hidden chat
 * return to the list. Each reader takes its fields in the order in which the writer prints them,
 * so both have to change together. A line with too few fields or a zero id is refused, except that
 * Saved Messages need no id.
 */
#include "tg_session_chats.hpp"

#include "tg_format.hpp"
#include "tg_scan.hpp"

bool tg_read_entry(std::string_view line, tg_pinned_chat& chat)
{
    std::uint32_t kind = 0;
    std::uint64_t id = 0;
    bool is_person = false;
    bool is_self = false;
    // The person flag is read only to get past it: the kind already tells.
    if (tg_take_fields(line, tg_hex(kind), is_person, tg_hex_halves(id), is_self) != 4)
        return false;
    chat.peer = is_self ? tg_peer{tg_peer_kind::self} : tg_peer{static_cast<tg_peer_kind>(kind), id};
    return is_self || id != 0;
}

void tg_write_entry(std::FILE* file, const tg_pinned_chat& chat)
{
    // Saved Messages go out as a user, and only the last field tells them apart.
    const bool is_self = chat.peer.kind == tg_peer_kind::self;
    const tg_peer_kind kind = is_self ? tg_peer_kind::user : chat.peer.kind;
    // An id of 0x100000002 becomes "00000001 00000002".
    tg_print(file, "%08lx %d %08lx %08lx %d\n", static_cast<std::uint32_t>(kind), kind == tg_peer_kind::user ? 1 : 0,
             tg_upper_half(chat.peer.id), tg_lower_half(chat.peer.id), is_self ? 1 : 0);
}

bool tg_read_entry(std::string_view line, tg_archived_chat& chat)
{
    return tg_take_fields(line, chat.is_person, tg_hex_halves(chat.id)) == 2 && chat.id != 0;
}

void tg_write_entry(std::FILE* file, const tg_archived_chat& chat)
{
    tg_print(file, "%d %08lx %08lx\n", chat.is_person ? 1 : 0, tg_upper_half(chat.id), tg_lower_half(chat.id));
}

bool tg_read_entry(std::string_view line, tg_hidden_chat& chat)
{
    // Both halves count as one field, so a line without the trailing 1 is whole, too.
    return tg_take_fields(line, tg_hex_halves(chat.id), chat.for_comments) >= 1 && chat.id != 0;
}

void tg_write_entry(std::FILE* file, const tg_hidden_chat& chat)
{
    tg_print(file, "%08lx %08lx%s\n", tg_upper_half(chat.id), tg_lower_half(chat.id), chat.for_comments ? " 1" : "");
}

bool tg_read_entry(std::string_view line, tg_hidden_message& message)
{
    return tg_take_fields(line, tg_hex_halves(message.chat_id), message.id) == 2 && message.id != 0;
}

void tg_write_entry(std::FILE* file, const tg_hidden_message& message)
{
    tg_print(file, "%08lx %08lx %lu\n", tg_upper_half(message.chat_id), tg_lower_half(message.chat_id), message.id);
}

void tg_session_chats::list_again(const tg_peer& chat)
{
    const tg_hidden_chat* const entry = hidden.find(tg_hidden_chat(chat));
    // A group read for its comments stays hidden even when the user goes there.
    if (entry == nullptr || entry->for_comments)
        return;
    hidden.set(*entry, false);
    rows_are_old = true;
}
