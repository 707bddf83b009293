// Files out of a public channel, where releases are published: they are found by their names,
// fetched, checked, and copied to where they belong.
#pragma once

#include <cstdint>
#include <cstdio>
#include <string_view>

#include "tg_file.hpp"
#include "tg_op_context.hpp"
#include "tg_text.hpp"

// How fetching and installing end. The numbers are the console's and the window's.
enum class tg_update_result {
    done = 0,
    refused = 1,      // Telegram doesn't tell which channel has that name
    failed = 2,       // in the network, or something else is fetched or searched just now
    not_there = 3,    // the channel hasn't got it
    wrong_file = 4,   // what came isn't what was announced
    no_update = 5,    // or none that its author has signed
    not_written = 6,  // to the disk
    no_language = 7   // the user reads English
};

// Where files are fetched from, and what there is to say about it.
struct tg_update_source {
    const tg_mtproto_request_target& home;  // answers questions about the channel
    const tg_mtproto_op_context& files;     // brings the files
    std::FILE* log;
    // For the user, when something fails. May be empty.
    tg_display_text<96> reason = {};
};

struct tg_channel_file {
    std::string_view name;
    std::uint32_t size = 0;        // 0 for a small file of any size
    std::string_view sha256 = {};  // in small hexadecimal digits; empty for a file that nobody vouches for
};

// The newest file of that name in the first of these channels.
[[nodiscard]] tg_update_result tg_mtproto_fetch_channel_file_on(tg_update_source& source, std::string_view channels,
                                                                const tg_channel_file& file, const char* destination);

// Empty when the file can't be read.
tg_plain_text<65> tg_gui_file_sha256_hex(const char* path);

enum class tg_install_status { done = 0, taken = 5, failed = 6 };
// Copies a file to where there is none yet, and makes a program one that can be started. Nothing
// stays of a copy that hasn't got the digest.
[[nodiscard]] tg_install_status tg_gui_install_copy(const char* from, const char* to, std::string_view sha256);
// The same, in the place of whatever file is there.
[[nodiscard]] bool tg_install_over(const char* from, const char* to, std::string_view sha256, tg_file_access access);
