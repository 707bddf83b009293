// The newest known message of each chat, which the chat list shows below the title. Wherever one is seen it is
// taken, and it outlasts the program: whoever opens a window sees the previews before there is a connection.
#pragma once

#include <cstdint>
#include <cstdio>
#include <optional>
#include <vector>

#include "tg_peer_cache.hpp"
#include "tg_session_news.hpp"

struct tg_last_message {
    tg_peer chat;  // Saved Messages is the chat with the own id
    std::uint32_t id = 0;
    std::uint32_t date = 0;  // by the service's clock; 0 when it isn't known
    bool own = false;
    bool service = false;
    std::uint32_t topic_id = 0;  // the file doesn't say it
    // Without tabs and line ends.
    tg_utf8_text<32> sender_name = {};  // in groups
    tg_utf8_text<120> text = {};

    bool operator==(const tg_last_message&) const = default;
};
bool tg_read_entry(std::string_view line, tg_last_message& message);
void tg_write_entry(std::FILE* file, const tg_last_message& message);

class tg_last_messages {
public:
    // Null when there is none.
    const tg_last_message* find(const tg_peer& chat);
    // One that is older than the known one changes nothing.
    void take(const tg_last_message& message);
    // The same for a message that is the chat's newest for sure: a later one was deleted.
    void take_top(const tg_last_message& message);
    // Other words of a message, which may be among them.
    void edit(const tg_peer& chat, std::uint32_t id, std::string_view text);
    // Gives the chat whose last one it was.
    std::optional<tg_peer> drop(const tg_message_place& place);

    // Whether the rows may show something else than when this was asked last.
    bool take_changes();

    // Those of known chats: another program may have let one go.
    void save(const tg_peer_cache& known);
    // Nothing of them stays on the disk, until they are saved again.
    void remove_file();

private:
    void load();
    std::vector<tg_last_message>::iterator place_of(const tg_peer& chat);

    std::vector<tg_last_message> messages_;
    bool is_loaded_ = false;
    bool is_unsaved_ = false;
    bool has_changed_ = false;
};
