// Whole text files, read and written in one call. A file is replaced whole or not at all.
#pragma once

#include <array>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "tg_bytes.hpp"
#include "tg_guard.hpp"
#include "tg_secret.hpp"

enum class tg_file_status { ok, invalid_argument, open_failed, read_failed, too_large, write_failed };

const char* tg_file_status_name(tg_file_status status);

// Files with keys, tokens, code hashes or seeds in them are readable by their owner alone. A program
// is readable by everyone, and can be started.
enum class tg_file_access { everyone, owner, program };

bool tg_file_is_readable(const char* path);
// Whether anything has the name, a drawer too.
bool tg_file_exists(const char* path);
// Whether it is there and can't be read: on AmigaOS also one that another program is writing.
bool tg_file_is_unreadable(const char* path);
// Whether anybody but its owner may do something with an existing file.
bool tg_file_is_open_to_others(const char* path);
// From then on nobody can, wherever it was copied from.
void tg_file_close_to_others(const char* path, unsigned mode = 0600);

// The buffer gets the file and a NUL; `length` counts the file's bytes. After a failure the
// buffer is an empty text.
[[nodiscard]] tg_file_status tg_file_read_text(const char* path, std::span<char> buffer, std::uint32_t& length);
// The text may be a secret one: no copy of it stays elsewhere.
template <std::size_t room, class cut>
[[nodiscard]] tg_file_status tg_file_read_text(const char* path, tg_bounded_text<room, cut>& text)
{
    std::array<char, room> content;
    const tg_at_scope_end wipe([&] { tg_wipe(content.data(), room); });
    std::uint32_t length = 0;
    const tg_file_status status = tg_file_read_text(path, content, length);
    text = std::string_view(content.data(), length);
    return status;
}
[[nodiscard]] tg_file_status tg_file_write_text(const char* path, std::string_view data,
                                                tg_file_access access = tg_file_access::everyone);
[[nodiscard]] tg_file_status tg_file_append_text(const char* path, std::string_view data,
                                                 tg_file_access access = tg_file_access::everyone);

// Moves a file onto another name, whether or not that name is taken or on another disk.
[[nodiscard]] bool tg_file_move(const char* from, const char* to);

// Removes a file, and with it what a program that was killed may have written of a new content
// for it. Whatever holds a secret goes this way.
bool tg_file_remove(const char* path);
// Removes the files in a drawer whose names begin so.
void tg_file_remove_all(const char* drawer, std::string_view beginning);

// Whether a file belongs to somebody else by now. Then this program saves nothing in it, and doesn't remove it. Whoever
// knows of such files sets this; null when there are none.
extern bool (*tg_file_is_anothers)(std::string_view path);

// When a file was changed last, and how long it is: as long as that stays, so does its content. Nothing where there is
// no file.
struct tg_file_stamp {
    std::int64_t time = 0;  // in fiftieths of a second
    std::uint64_t size = 0;

    bool operator==(const tg_file_stamp&) const = default;
};
std::optional<tg_file_stamp> tg_file_stamp_of(const char* path);

// Whether two paths lead to one file or drawer.
bool tg_file_is_same(const char* one, const char* other);

// As long as it lives, the system asks the user for no disk and no room on one: what needs them fails at once.
class [[nodiscard]] tg_quiet_disks {
public:
    tg_quiet_disks();
    tg_quiet_disks(const tg_quiet_disks&) = delete;
    tg_quiet_disks& operator=(const tg_quiet_disks&) = delete;
    ~tg_quiet_disks();

private:
    std::intptr_t asks_there_;
};

// With all its drawers, for a user who is to find the file or to make it. As it was where its drawer is missing.
tg_plain_text<512> tg_file_whole_path(const char* path);

// Makes the drawer "data", whose files are nobody else's business.
void tg_file_make_data_drawer();
// Another one that nobody else may look into, also when it is there already.
void tg_file_make_own_drawer(const char* path);
// Any other drawer, unless it is there.
void tg_file_make_drawer(const char* path);

// For what only one program can do at a time in a drawer: the first one has its turn as long as this lives, or until
// it is killed. The file is for nothing else.
class [[nodiscard]] tg_file_turn {
public:
    tg_file_turn() = default;  // at nothing
    explicit tg_file_turn(const char* path);
    // Waits until the others are done, unless that takes too long.
    static tg_file_turn after_others(const char* path);
    tg_file_turn(tg_file_turn&& other) noexcept;
    tg_file_turn& operator=(tg_file_turn other) noexcept;
    ~tg_file_turn();

    // Whether it is another program's. A disk that can't be written has no turns, and will soon say so.
    bool is_taken() const { return is_taken_; }

private:
    tg_file_turn(const char* path, std::FILE* file);

    std::FILE* file_ = nullptr;
    tg_plain_text<512> path_;
    bool is_taken_ = false;
};

// A new content for a file, written beside it. The old file stays as it is until `commit`
// has seen every byte arrive on the disk; without a commit the new one vanishes.
//
// Any number of programs may do so at the same moment: each waits for its turn, which lasts
// from the opening to the commit. So nothing slow belongs in between, and no second
// replacement of the same file.
//
//     tg_file_replacement file = tg_file_fopen_replace(path);
//     if (!file)
//         return false;
//     tg_print(file.stream(), "%s\n", line);
//     return file.commit() == tg_file_status::ok;
class tg_file_replacement {
public:
    tg_file_replacement() = default;
    tg_file_replacement(tg_file_replacement&& other) noexcept;
    tg_file_replacement& operator=(tg_file_replacement other) noexcept;
    ~tg_file_replacement();

    explicit operator bool() const { return stream_ != nullptr; }
    std::FILE* stream() const { return stream_; }
    // `write_failed` when anything since the opening went wrong.
    [[nodiscard]] tg_file_status commit();
    // The file goes, and nothing takes its place. False when it stays.
    [[nodiscard]] bool remove();

private:
    friend tg_file_replacement tg_file_fopen_replace(const char* path, tg_file_access access);

    std::FILE* stream_ = nullptr;
    tg_plain_text<512> path_;
    tg_plain_text<512> beside_;  // empty for a device, which is written to directly
    // The stream is it already, unless it has to be closed before the end.
    tg_file_turn turn_;
};

// An empty replacement when the file can't be made.
[[nodiscard]] tg_file_replacement tg_file_fopen_replace(const char* path,
                                                        tg_file_access access = tg_file_access::everyone);
// The same where the new content is made from the old one. It's also empty when there is an old one that can't be
// read: that would be lost.
[[nodiscard]] tg_file_replacement tg_file_fopen_change(const char* path,
                                                       tg_file_access access = tg_file_access::everyone);

// An existing file, line by line, whatever its length:
//
//     std::array<char, 512> room;
//     tg_file_lines lines(path, room);
//     for (std::string_view line; lines.next(line);)
//
// The text is nowhere else than in that room, which may be a secret one. A line that doesn't fit
// into it with its end was never written by this program, and is passed over.
class tg_file_lines {
public:
    tg_file_lines(const char* path, std::span<char> room);
    tg_file_lines(const tg_file_lines&) = delete;
    tg_file_lines& operator=(const tg_file_lines&) = delete;
    ~tg_file_lines();

    // As `tg_file_is_unreadable` has it.
    bool are_unreadable() const { return are_unreadable_; }
    // The next line without its end, which is LF or CR LF. It stays until the next call.
    [[nodiscard]] bool next(std::string_view& line);

private:
    bool read_more();

    std::FILE* stream_;
    bool are_unreadable_;
    std::span<char> room_;
    std::string_view unread_;
    bool inside_long_line_ = false;
};

// An ordinary file, to read its bytes: opening a pipe would wait for whoever writes to it. Null when there is no such
// file.
struct tg_file_close {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using tg_open_file = std::unique_ptr<std::FILE, tg_file_close>;
tg_open_file tg_file_fopen_read(const char* path);
// As many of its first bytes as there is room for; none of a file that can't be read.
tg_bytes_in tg_file_read_beginning(const char* path, tg_bytes_out room);

// The random generator's seed file, in the program's drawer or, failing that, in the
// current one. The stream is the caller's to close, null when there is no such file.
std::FILE* tg_file_open_seed();
// A new seed, which takes the old one's place with `commit`.
[[nodiscard]] tg_file_replacement tg_file_replace_seed();
