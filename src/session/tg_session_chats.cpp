#include "tg_session_chats.hpp"

#include "tg_format.hpp"
#include "tg_scan.hpp"

namespace {

constexpr std::uint64_t joined(std::uint32_t high, std::uint32_t low)
{
    return std::uint64_t{high} << 32 | low;
}

constexpr std::uint32_t high_half(std::uint64_t id)
{
    return static_cast<std::uint32_t>(id >> 32);
}

constexpr std::uint32_t low_half(std::uint64_t id)
{
    return static_cast<std::uint32_t>(id);
}

}  // namespace

bool tg_read_entry(std::string_view line, tg_pinned_chat& chat)
{
    std::uint32_t kind = 0;
    std::uint32_t high = 0;
    std::uint32_t low = 0;
    bool is_person = false;
    bool is_self = false;
    if (tg_take_fields(line, tg_hex(kind), is_person, tg_hex(high), tg_hex(low), is_self) != 5)
        return false;
    chat.peer = is_self ? tg_peer{tg_peer_kind::self} : tg_peer{static_cast<tg_peer_kind>(kind), joined(high, low)};
    return is_self || chat.peer.id != 0;
}

void tg_write_entry(std::FILE* file, const tg_pinned_chat& chat)
{
    const bool is_self = chat.peer.kind == tg_peer_kind::self;
    const tg_peer_kind kind = is_self ? tg_peer_kind::user : chat.peer.kind;
    tg_print(file, "%08lx %d %08lx %08lx %d\n", static_cast<std::uint32_t>(kind), kind == tg_peer_kind::user ? 1 : 0,
             high_half(chat.peer.id), low_half(chat.peer.id), is_self ? 1 : 0);
}

bool tg_read_entry(std::string_view line, tg_archived_chat& chat)
{
    std::uint32_t high = 0;
    std::uint32_t low = 0;
    if (tg_take_fields(line, chat.is_person, tg_hex(high), tg_hex(low)) != 3)
        return false;
    chat.id = joined(high, low);
    return chat.id != 0;
}

void tg_write_entry(std::FILE* file, const tg_archived_chat& chat)
{
    tg_print(file, "%d %08lx %08lx\n", chat.is_person ? 1 : 0, high_half(chat.id), low_half(chat.id));
}

bool tg_read_entry(std::string_view line, tg_hidden_chat& chat)
{
    std::uint32_t high = 0;
    std::uint32_t low = 0;
    if (tg_take_fields(line, tg_hex(high), tg_hex(low)) != 2)
        return false;
    chat.id = joined(high, low);
    return chat.id != 0;
}

void tg_write_entry(std::FILE* file, const tg_hidden_chat& chat)
{
    tg_print(file, "%08lx %08lx\n", high_half(chat.id), low_half(chat.id));
}

bool tg_read_entry(std::string_view line, tg_hidden_message& message)
{
    std::uint32_t high = 0;
    std::uint32_t low = 0;
    if (tg_take_fields(line, tg_hex(high), tg_hex(low), message.id) != 3)
        return false;
    message.chat_id = joined(high, low);
    return message.id != 0;
}

void tg_write_entry(std::FILE* file, const tg_hidden_message& message)
{
    tg_print(file, "%08lx %08lx %lu\n", high_half(message.chat_id), low_half(message.chat_id), message.id);
}
