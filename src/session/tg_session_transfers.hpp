// Files on their way, and where those that came are.
#pragma once

#include <optional>

#include "tg_countdown.hpp"
#include "tg_download.hpp"
#include "tg_kept_list.hpp"
#include "tg_mtproto_context.hpp"
#include "tg_peer.hpp"
#include "tg_service_config.hpp"
#include "tg_upload.hpp"

// Where the file of a message was saved. The list doesn't tell basic groups from channels.
struct tg_saved_file {
    tg_saved_file() = default;
    tg_saved_file(const tg_peer& chat, std::uint32_t message)
        : is_person(chat.kind == tg_peer_kind::user), chat_id(chat.id), message_id(message)
    {
    }
    bool is_about(const tg_saved_file& other) const
    {
        return is_person == other.is_person && chat_id == other.chat_id && message_id == other.message_id;
    }

    bool is_person = false;
    std::uint64_t chat_id = 0;
    std::uint32_t message_id = 0;
    std::uint64_t document_id = 0;  // 0 for what an older version saved
    tg_plain_text<160> path;
};
bool tg_read_entry(std::string_view line, tg_saved_file& file);
void tg_write_entry(std::FILE* file, const tg_saved_file& saved);

struct tg_saved_files : tg_kept_list<tg_saved_file> {
    tg_saved_files() : tg_kept_list("data/telegram-saved.txt") {}
};

// A connection for parts of files alone, with the session's own key.
struct tg_file_connection {
    tg_mtproto_auth_context context;
    tg_mtproto_request_target target;
};

struct tg_session_transfers {
    // Where the account's data centre serves files; empty when it has no such address, and nothing until it
    // was asked.
    std::optional<tg_media_address> address;
    tg_countdown address_pause;  // after it couldn't be reached
    // The service wants both ways apart.
    tg_file_connection uploads;
    tg_file_connection downloads;

    // One of them runs at a time.
    tg_upload upload;
    tg_download download;
    tg_saved_file fetched;  // whose file is on its way
};
