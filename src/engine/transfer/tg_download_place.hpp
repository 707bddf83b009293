// Where a download goes and what its file is called.
#pragma once

#include <cstdint>

#include "tg_media.hpp"
#include "tg_text.hpp"

using tg_download_path = tg_plain_text<144>;

// The drawer that the user chose, which is read from its file at the first call.
const char* tg_gui_session_download_dir();
enum class tg_drawer_choice {
    stored = 0,
    refused = 1,    // too long; or only blanks, and then it's the usual one again
    not_stored = 2  // it holds until the program ends
};
tg_drawer_choice tg_gui_session_set_download_dir(std::string_view drawer);

// The sender's name for the file without what could lead elsewhere; without one "kind_id.ext".
using tg_download_name = tg_utf8_text<128>;
tg_download_name tg_gui_dl_sanitize_name(std::string_view name);
tg_download_name tg_download_name_of(const tg_document_ref& document);

// In a drawer, whose name has up to 95 characters; the file's comes in UTF-8. From the second number on it stands
// before the extension: "letter-2.txt". What is too long loses the end of its stem.
tg_download_path tg_download_path_in(std::string_view drawer, std::string_view name, std::uint32_t number);

// What the user is told when there isn't room for so many bytes. Empty when there is, or when
// nobody knows.
using tg_room_complaint = tg_plain_text<96>;
tg_room_complaint tg_complain_of_room(const char* drawer, std::uint64_t size);
// The same when a disk is full in the middle.
tg_room_complaint tg_mtproto_download_note_full(std::string_view drawer, std::uint32_t written);
