// The file of known chats, `data/telegram-peers.txt`: one a line, and the number on the line is
// what commands call the chat by. Whatever can't be read of it is passed over.
#pragma once

#include <cstdio>
#include <vector>

#include "tg_file.hpp"
#include "tg_mtproto_report.hpp"
#include "tg_peer_cache.hpp"

inline constexpr const char* tg_mtproto_peer_cache_path = "data/telegram-peers.txt";

[[nodiscard]] bool tg_mtproto_save_peer_cache_file(const char* path, const tg_peer_cache& cache, std::FILE* log,
                                                   std::string_view label);
// False when nobody was found in it.
[[nodiscard]] bool tg_mtproto_load_peer_cache_file(const char* path, tg_peer_cache& cache);
// Takes over what is new. What the fresh list doesn't know stays. False when somebody found no
// room.
bool tg_mtproto_merge_peer_cache(tg_peer_cache& stored, const tg_peer_cache& fresh);

// What a command tells of the chats that it has saved, each with the number that other commands take.
void tg_mtproto_print_peers(const tg_peer_cache& cache, const tg_mtproto_report& report, bool with_unread = false);

// --- one chat, without loading the list; the key is its number or "self" ---

// What is wrong goes to the log, after the label.
[[nodiscard]] bool tg_mtproto_load_peer_cache_peer(const char* path, std::string_view key, tg_input_peer& peer,
                                                   std::FILE* log, std::string_view label);
using tg_peer_label = tg_utf8_text<128>;
[[nodiscard]] bool tg_mtproto_load_peer_cache_label(const char* path, std::string_view key, tg_peer_label& label);
[[nodiscard]] bool tg_mtproto_load_self_cache_label(const char* path, tg_peer_label& label);

// A chat's number, from 1, with what to call it.
struct tg_numbered_peer {
    std::uint32_t number = 0;
    tg_peer_label label;
};
[[nodiscard]] bool tg_mtproto_peer_cache_find_by_id(const char* path, const tg_peer& peer, tg_numbered_peer& found);

// --- changes to the file ---

// A change to the stored list, which no other program changes meanwhile: nothing slow belongs in
// between. There is one at a time, and without `save` the file stays as it was. That writes only what has changed.
//
//   tg_peer_cache_change change(path, {log, "chat cache"});
//   if (!change || !tg_mtproto_merge_peer_cache(change.cache, fresh))
//       return false;
//   return change.save();
class tg_peer_cache_change {
public:
    // The list is empty when there was no file. One that is there and can't be read can't be changed.
    tg_peer_cache_change(const char* path, const tg_mtproto_report& report);

    // Whether the file can be written.
    explicit operator bool() const { return static_cast<bool>(file_); }
    [[nodiscard]] bool save();

    tg_peer_cache& cache;

private:
    tg_mtproto_report report_;  // its log may be null
    tg_file_replacement file_;
    std::vector<tg_peer_cache_entry> stored_;
};

// Somebody who was found in a search and is opened now.
[[nodiscard]] bool tg_mtproto_peer_cache_add_selected(const char* path, const tg_peer_cache_entry& entry,
                                                      tg_numbered_peer& added, std::FILE* log);
// `out` may be null.
[[nodiscard]] bool tg_mtproto_peer_cache_reorder_public_index(const char* path, std::uint32_t from, std::uint32_t to,
                                                              std::FILE* out);

// The text of a field as it stands in the file: on one line, with the markers of its formatting
// as plain characters.
void tg_mtproto_write_cache_text(std::FILE* file, std::string_view text);
