/*
 * Reads, writes, moves and removes files, and replaces them by way of a copy. New contents go into
 * a second file beside the real one, and commit() puts that in its place; an object that goes away
 * uncommitted removes it. Where the system can't replace a file in one step, a further file marks
 * whose turn it is, and a reader that finds nothing looks again after bringing back what was left
 * aside. Moving and removing take the same turn. Several answers rest on the errno of the open
 * just before, so no other call may come between.
 */
#include "tg_file.hpp"

#include <array>
#include <cerrno>
#include <cstring>
#include <utility>

#include "dos.hpp"
#include "newlib.hpp"
#include "tg_file_place.hpp"
#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_path.hpp"
#include "tg_scan.hpp"
#include "tg_secret.hpp"
#include "tg_status_word.hpp"

// While this is null, no file counts as somebody else's. It is asked once the turn at a file was
// sought, in tg_file_fopen_replace and tg_file_remove.
bool (*tg_file_is_anothers)(std::string_view path) = nullptr;

namespace {

// tg_file_status_name picks the word by the status, so the order has to follow that type.
constexpr std::array status_words{"ok", "invalid-argument", "open-failed", "read-failed", "too-large", "write-failed"};

// Each place has two names, one in the program's own drawer and one in the current one, which is
// tried when the first fails.
constexpr const char* seed_file = "PROGDIR:data/telegram-seed.bin";
constexpr const char* seed_file_here = "data/telegram-seed.bin";
constexpr const char* old_seed_file = "PROGDIR:telegram-seed.bin";
constexpr const char* old_seed_file_here = "telegram-seed.bin";

bool is_missing(const char* path)
{
    return path == nullptr || *path == '\0';
}

bool is_anothers(const char* path)
{
    return tg_file_is_anothers != nullptr && tg_file_is_anothers(path);
}

// Without a buffer of the stream's own, no copy of a key stays behind in it. Takes null too.
std::FILE* unbuffered(std::FILE* stream)
{
    // This has to come before the first read or write on the stream, so callers wrap the opening
    // itself.
    if (stream != nullptr)
        std::setvbuf(stream, nullptr, _IONBF, 0);
    return stream;
}

// Looks for a file, and once more when somebody may have been replacing it, or was killed then.
template <class function>
auto look_for(const char* path, function look)
{
    // Where files are replaced in one step, the first look is final. Elsewhere the file may be
    // aside for a moment: opening a replacement settles that, and the object, dropped at once,
    // takes its own empty copy along. The second look also finds a file that came back by itself.
    const auto found = look(path);
    if (found || newlib::can_replace())
        return found;
    // Whoever has a turn at it brings it back.
    if (tg_file_is_aside(newlib::follow_links(path).c_str()))
        (void)tg_file_fopen_replace(path);
    return look(path);
}

std::FILE* fopen_old(const char* path)
{
    return look_for(path, [](const char* name) { return newlib::fopen(name, "rb"); });
}

bool write_all(std::FILE* stream, std::string_view data)
{
    return std::fwrite(data.data(), 1, data.size(), stream) == data.size();
}

// Earlier versions kept the seed outside of "data".
void settle_seed_file()
{
    // A seed in either new place wins, and the old ones are deleted. Only without one is an old
    // seed moved.
    if (tg_file_is_readable(seed_file) || tg_file_is_readable(seed_file_here)) {
        newlib::remove(old_seed_file);
        newlib::remove(old_seed_file_here);
        return;
    }
    // The second move writes into this drawer, so it has to exist by then.
    tg_file_make_data_drawer();
    if (!tg_file_move(old_seed_file, seed_file))
        (void)tg_file_move(old_seed_file_here, seed_file_here);
}

bool copy(const char* from, tg_file_replacement& file)
{
    std::FILE* const source = unbuffered(fopen_old(from));
    if (source == nullptr)
        return false;
    const tg_at_scope_end close([source] { std::fclose(source); });
    tg_secret_bytes<4096> block;
    // The result of fwrite isn't needed here: an error stays on the stream, where commit() finds
    // it.
    while (const std::size_t count = std::fread(block.data(), 1, block.size(), source))
        std::fwrite(block.data(), 1, count, file.stream());
    // After a failed read commit() doesn't run, so half a source never takes the place of a file.
    return std::ferror(source) == 0 && file.commit() == tg_file_status::ok;
}

// As many as there is room for, behind some that are passed over. The drawer isn't in use
// afterwards, so that it can change.
std::size_t find_files(const char* drawer, std::string_view beginning, std::size_t passed_over,
                       std::span<tg_file_path> paths)
{
    const BPTR lock = Lock(drawer, SHARED_LOCK);
    const tg_at_scope_end unlock([lock] { UnLock(lock); });
    FileInfoBlock entry;
    std::size_t count = 0;
    // The type is below zero for a file and above it for a drawer. A name that leads to a file
    // thus yields nothing.
    if (lock == nullptr || !Examine(lock, &entry) || entry.fib_DirEntryType < 0)
        return count;
    while (count < paths.size() && ExNext(lock, &entry)) {
        const std::string_view name = entry.fib_FileName;
        if (entry.fib_DirEntryType > 0 || !name.starts_with(beginning))
            continue;
        // Only names that match are counted here, as the caller counts only such files.
        if (passed_over > 0)
            --passed_over;
        else
            tg_format(paths[count++], "%s/%s", drawer, name);
    }
    return count;
}

}  // namespace

const char* tg_file_status_name(tg_file_status status)
{
    return tg_status_word(status_words, status);
}

bool tg_file_is_readable(const char* path)
{
    std::FILE* const stream = fopen_old(path);
    return stream != nullptr && std::fclose(stream) == 0;
}

bool tg_file_exists(const char* path)
{
    // A lock is asked for instead of an open file, so a drawer exists too, though it isn't
    // readable as a file.
    return !is_missing(path) && look_for(path, [](const char* name) {
        const BPTR lock = Lock(name, SHARED_LOCK);
        UnLock(lock);
        return lock != nullptr;
    });
}

// The errno is that of the failed open within tg_file_is_readable, so the order of the tests
// matters.
bool tg_file_is_unreadable(const char* path)
{
    // A lock on a file that somebody writes fails as one on a missing file does.
    return !is_missing(path) && !tg_file_is_readable(path) && errno != ENOENT;
}

bool tg_file_is_open_to_others(const char* path)
{
    // The mask covers the rights of the group and of all others; a single bit is enough.
    return !is_missing(path) && (newlib::permissions(path) & 077) != 0;
}

void tg_file_close_to_others(const char* path, unsigned mode)
{
    // Rights that are narrow enough already stay as they are, even where they differ from the
    // mode.
    if (tg_file_is_open_to_others(path) && !newlib::is_device(path))
        newlib::chmod(path, mode);
}

// Length and buffer are emptied before anything can fail, so with any status but ok the caller
// finds a length of 0 and, if the buffer has room at all, an empty text.
tg_file_status tg_file_read_text(const char* path, std::span<char> buffer, std::uint32_t& length)
{
    length = 0;
    if (buffer.empty())
        return tg_file_status::invalid_argument;
    buffer.front() = '\0';
    if (is_missing(path))
        return tg_file_status::invalid_argument;
    std::FILE* const stream = unbuffered(fopen_old(path));
    if (stream == nullptr)
        return tg_file_status::open_failed;
    const tg_at_scope_end close([stream] { std::fclose(stream); });
    // The terminating NUL needs the last byte: a file that reaches it is too large.
    const std::size_t count = std::fread(buffer.data(), 1, buffer.size(), stream);
    tg_file_status status = tg_file_status::ok;
    // With a buffer of 8 bytes, a file of 7 fits and one of 8 is too large.
    if (count == buffer.size())
        status = tg_file_status::too_large;
    else if (std::ferror(stream) != 0)
        status = tg_file_status::read_failed;
    else
        length = static_cast<std::uint32_t>(count);
    buffer[length] = '\0';
    return status;
}

tg_file_status tg_file_write_text(const char* path, std::string_view data, tg_file_access access)
{
    if (is_missing(path))
        return tg_file_status::invalid_argument;
    tg_file_replacement file = tg_file_fopen_replace(path, access);
    if (!file)
        return tg_file_status::open_failed;
    // If the write fails, the object removes its copy as it goes, and a file on a disk stays as it
    // was.
    return write_all(file.stream(), data) ? file.commit() : tg_file_status::write_failed;
}

// Writes to the file itself, without a copy or a turn, so a failure can leave part of the data
// there.
tg_file_status tg_file_append_text(const char* path, std::string_view data, tg_file_access access)
{
    if (is_missing(path))
        return tg_file_status::invalid_argument;
    std::FILE* const stream = newlib::fopen(path, "ab");
    if (stream == nullptr)
        return tg_file_status::open_failed;
    // The rights are narrowed before the first new byte is written.
    if (access == tg_file_access::owner)
        tg_file_close_to_others(path);
    const bool written = write_all(stream, data);
    // The close comes first in the test so that it happens even after a failed write. It can fail
    // itself, when the last buffered bytes don't reach the disk.
    return std::fclose(stream) == 0 && written ? tg_file_status::ok : tg_file_status::write_failed;
}

bool tg_file_move(const char* from, const char* to)
{
    if (!tg_file_is_readable(from) || newlib::is_device(to))
        return false;
    // It also keeps others from saving the file meanwhile.
    tg_file_replacement file = tg_file_fopen_replace(to, tg_file_access::owner);
    if (!file)
        return false;
    // From another drawer a link might lead elsewhere.
    const bool is_link = newlib::follow_links(from) != from;
    // If the source itself can take the place, nothing is copied, and the object only removes its
    // own empty copy.
    if (!is_link && tg_file_take_place(from, newlib::follow_links(to).c_str()))
        return true;
    if (!copy(from, file))
        return false;
    // The source goes last, once the copy is committed, so a failure before that doesn't lose it.
    newlib::remove(from);
    return true;
}

bool tg_file_remove(const char* path)
{
    if (is_missing(path) || newlib::is_device(path))
        return false;
    // Nobody else brings the file back meanwhile, and what is beside it goes with this object.
    const tg_file_replacement turn = tg_file_fopen_replace(path);
    // Others are asked about once the turn was sought, as the answer may change before. The name
    // is followed, so what a link leads to is removed and not the link.
    return !is_anothers(path) && newlib::remove(newlib::follow_links(path).c_str()) == 0;
}

// Works in rounds of up to 16 names, each gathered before anything is removed. A round that isn't
// full was the last.
void tg_file_remove_all(const char* drawer, std::string_view beginning)
{
    // Ends the loop even if new files keep coming, after 16000 names at most.
    constexpr int most_rounds = 1000;
    std::array<tg_file_path, 16> paths;
    // Files that can't be removed would turn up in each round, so that many are passed over. With
    // 40 files and 3 stuck among the first 16, the rounds take 16, 16 and 8, provided that the
    // drawer keeps its order.
    std::size_t stuck = 0;
    std::size_t count = paths.size();
    for (int round = 0; round < most_rounds && count == paths.size(); ++round) {
        count = find_files(drawer, beginning, stuck, paths);
        for (const tg_file_path& path : std::span(paths).first(count))
            if (newlib::remove(path.c_str()) != 0)
                ++stuck;
    }
}

std::optional<tg_file_stamp> tg_file_stamp_of(const char* path)
{
    constexpr std::int64_t minutes_in_a_day = 1440;
    constexpr std::int64_t ticks_in_a_minute = 3000;
    const BPTR lock = Lock(path, SHARED_LOCK);
    const tg_at_scope_end unlock([lock] { UnLock(lock); });
    FileInfoBlock file;
    if (lock == nullptr || !Examine(lock, &file))
        return std::nullopt;
    const DateStamp_t& date = file.fib_Date;
    // The date counts days, minutes and ticks, 50 to a second. Day 1, minute 2, tick 5 is 1442 *
    // 3000 + 5 = 4326005. In 32 bits with a sign the ticks would overflow after 497 days, hence
    // the wide constants.
    const std::int64_t minutes = date.ds_Days * minutes_in_a_day + date.ds_Minute;
    return tg_file_stamp{minutes * ticks_in_a_minute + date.ds_Tick, file.fib_Size};
}

// Compares locks and not names, so two paths to one file are the same. A file that can't be locked
// is the same as none, not even itself.
bool tg_file_is_same(const char* one, const char* other)
{
    const BPTR first = Lock(one, SHARED_LOCK);
    const BPTR second = Lock(other, SHARED_LOCK);
    const bool is_same = first != nullptr && second != nullptr && SameLock(first, second) == LOCK_SAME;
    UnLock(first);
    UnLock(second);
    return is_same;
}

// With -1 as its window, a process gets no requesters from AmigaDOS, such as the one for a missing
// volume; the calls just fail. The old value comes back at the end, so nested objects have to end
// in reverse order.
tg_quiet_disks::tg_quiet_disks() : asks_there_(SetProcWindow(-1)) {}

tg_quiet_disks::~tg_quiet_disks()
{
    SetProcWindow(asks_there_);
}

tg_plain_text<512> tg_file_whole_path(const char* path)
{
    const tg_plain_text<512> drawer(tg_drawer_of(path));
    const tg_plain_text<512> name(tg_name_in(path));
    std::array<char, 512> whole;
    const BPTR lock = Lock(drawer.c_str(), SHARED_LOCK);
    const tg_at_scope_end unlock([lock] { UnLock(lock); });
    // Only the drawer is locked, so the file itself needn't exist yet. Without a lock, or when the
    // whole doesn't fit, the path is used as given.
    const bool is_known = lock != nullptr && NameFromLock(lock, whole.data(), std::ssize(whole)) &&
                          AddPart(whole.data(), name.c_str(), whole.size());
    return tg_plain_text<512>(is_known ? whole.data() : path);
}

void tg_file_make_own_drawer(const char* path)
{
    // mkdir also fails for a drawer that is there already; then its rights are narrowed instead.
    if (newlib::mkdir(path, 0700) != 0)
        tg_file_close_to_others(path, 0700);
}

void tg_file_make_data_drawer()
{
    tg_file_make_own_drawer("data");
}

void tg_file_make_drawer(const char* path)
{
    newlib::mkdir(path, 0777);
}

// The null stream is what makes the other object empty. Its paths remain, but its destructor stops
// at the stream and leaves the copy alone.
tg_file_replacement::tg_file_replacement(tg_file_replacement&& other) noexcept
    : stream_(std::exchange(other.stream_, nullptr)),
      path_(other.path_),
      beside_(other.beside_),
      turn_(std::move(other.turn_))
{
}

// What this object held leaves with the parameter, whose destructor removes an uncommitted copy.
tg_file_replacement& tg_file_replacement::operator=(tg_file_replacement other) noexcept
{
    std::swap(stream_, other.stream_);
    std::swap(path_, other.path_);
    std::swap(beside_, other.beside_);
    std::swap(turn_, other.turn_);
    return *this;
}

tg_file_replacement::~tg_file_replacement()
{
    if (stream_ == nullptr)
        return;
    // AmigaDOS deletes no file that is open, so the close comes first. The turn is a member and
    // ends behind this body, when the copy is gone.
    std::fclose(stream_);
    newlib::remove_in_turn(beside_.c_str());
}

tg_file_status tg_file_replacement::commit()
{
    if (stream_ == nullptr)
        return tg_file_status::open_failed;
    // As a local, the turn ends with this call, however long the object lives on.
    const tg_file_turn turn = std::move(turn_);
    // An earlier write error is still on the stream. The data has to be on the disk before the
    // copy takes the name, or a crash could leave a damaged file under it.
    const bool is_written = std::ferror(stream_) == 0 && std::fflush(stream_) == 0 && newlib::fsync(stream_) == 0;
    // Nothing is beside a device, which was written directly.
    const auto take_place = [&] { return beside_.empty() || tg_file_take_place(beside_.c_str(), path_.c_str()); };
    // Somebody else can have the copy as soon as the stream is closed. So that comes last, where the system lets it.
    const bool is_closed_first = !newlib::can_replace();
    const bool can_go = is_written && (is_closed_first || take_place());
    // The stream is cleared and closed on each way through, also after a failed write, so the
    // destructor finds nothing to do.
    if (std::fclose(std::exchange(stream_, nullptr)) == 0 && can_go && (!is_closed_first || take_place()))
        return tg_file_status::ok;
    newlib::remove_in_turn(beside_.c_str());
    return tg_file_status::write_failed;
}

bool tg_file_replacement::remove()
{
    // The turn lasts until this is gone.
    const tg_file_replacement turn = std::move(*this);
    // A file that wasn't there in the first place counts as removed.
    return turn.stream_ != nullptr && (newlib::remove(turn.path_.c_str()) == 0 || !tg_file_exists(turn.path_.c_str()));
}

// An empty object stands for failure, so callers test it before they write.
tg_file_replacement tg_file_fopen_replace(const char* path, tg_file_access access)
{
    tg_file_replacement file;
    if (is_missing(path))
        return file;
    if (newlib::is_device(path)) {
        file.stream_ = newlib::fopen(path, "wb");
        return file;
    }
    // A link stays one.
    if (!file.path_.append(newlib::follow_links(path)))
        return file;
    file.beside_ = tg_path_beside(file.path_, tg_new_tail);
    if (file.beside_.empty())
        return file;
    // The turn comes before the settling, so that two programs don't move the same leftovers. Only
    // a turn that another one holds stops here; other failures go on to the opening.
    if (!newlib::can_replace()) {
        file.turn_ = tg_file_turn::after_others(tg_path_beside(file.path_, tg_owner_tail).c_str());
        if (file.turn_.is_taken())
            return file;
        tg_file_settle_old(file.path_.c_str());
    }
    // The access is the index, so the order has to follow tg_file_access.
    constexpr std::array<unsigned, 3> modes{0666, 0600, 0777};
    file.stream_ = newlib::fopen_in_turn(file.beside_.c_str(), modes[static_cast<std::size_t>(access)]);
    if (access == tg_file_access::owner)
        unbuffered(file.stream_);
    // Now that it's this program's turn: whoever takes the file over comes before it or behind it.
    return is_anothers(path) ? tg_file_replacement() : std::move(file);
}

tg_file_replacement tg_file_fopen_change(const char* path, tg_file_access access)
{
    tg_file_replacement file = tg_file_fopen_replace(path, access);
    // An old file that is there but can't be read must not be replaced, as its contents would be
    // lost. The turn was sought before this, so others that wait for theirs don't change the file
    // in between.
    if (tg_file_is_unreadable(path))
        return {};
    return file;
}

// Needs the errno of the open that gave the file. Only EBUSY means that another one has the turn;
// after other errors there is neither a file nor a holder.
tg_file_turn::tg_file_turn(const char* path, std::FILE* file)
    : file_(file), path_(path), is_taken_(file == nullptr && errno == EBUSY)
{
}

tg_file_turn::tg_file_turn(const char* path) : tg_file_turn(path, newlib::fopen_if_free(path, 0600)) {}

tg_file_turn tg_file_turn::after_others(const char* path)
{
    return {path, newlib::fopen_in_turn(path, 0600)};
}

tg_file_turn::tg_file_turn(tg_file_turn&& other) noexcept
    : file_(std::exchange(other.file_, nullptr)), path_(other.path_), is_taken_(other.is_taken_)
{
}

tg_file_turn& tg_file_turn::operator=(tg_file_turn other) noexcept
{
    std::swap(file_, other.file_);
    std::swap(path_, other.path_);
    std::swap(is_taken_, other.is_taken_);
    return *this;
}

tg_file_turn::~tg_file_turn()
{
    if (file_ == nullptr)
        return;
    // The file itself marks the turn, so its removal is what lets the next one in.
    std::fclose(file_);
    newlib::remove_in_turn(path_.c_str());
}

// The errno of the open is read in the next initializer, so stream_ has to be declared before
// are_unreadable_. The room stays the caller's and has to outlive this object.
tg_file_lines::tg_file_lines(const char* path, std::span<char> room)
    : stream_(is_missing(path) ? nullptr : unbuffered(fopen_old(path))),
      are_unreadable_(stream_ == nullptr && !is_missing(path) && errno != ENOENT),
      room_(room)
{
}

tg_file_lines::~tg_file_lines()
{
    if (stream_ != nullptr)
        std::fclose(stream_);
}

// Reads until there is a line end or no more data, then takes one line. The line looks into the
// room, so the next call may overwrite it.
bool tg_file_lines::next(std::string_view& line)
{
    for (;;) {
        const bool is_whole = unread_.find('\n') != unread_.npos;
        if (!is_whole && read_more())
            continue;
        // Behind the last line end there may be one more line.
        if (!tg_take_line(unread_, line))
            return false;
        // This was only the tail of a line longer than the room, so the whole line is dropped.
        // With a room of 8, "abcdefghijk" loses its first 8 letters in read_more(), "ijk" is
        // dropped here, and the line behind it is returned.
        if (!std::exchange(inside_long_line_, false))
            return true;
    }
}

// Behind what is unread; false at the end of the file.
bool tg_file_lines::read_more()
{
    if (stream_ == nullptr)
        return false;
    if (unread_.size() == room_.size()) {
        inside_long_line_ = true;
        unread_ = {};
    }
    // The unread part moves to the front to make room behind it. Both places may overlap, which
    // memcpy doesn't allow.
    if (!unread_.empty())
        std::memmove(room_.data(), unread_.data(), unread_.size());
    const std::span<char> rest = room_.subspan(unread_.size());
    const std::size_t count = std::fread(rest.data(), 1, rest.size(), stream_);
    unread_ = {room_.data(), unread_.size() + count};
    return count > 0;
}

tg_open_file tg_file_fopen_read(const char* path)
{
    // A device gives null, as reading from a console would wait for somebody to type.
    return tg_open_file(newlib::is_device(path) ? nullptr : fopen_old(path));
}

tg_bytes_in tg_file_read_beginning(const char* path, tg_bytes_out room)
{
    const tg_open_file file = tg_file_fopen_read(path);
    return room.first(file != nullptr ? std::fread(room.data(), 1, room.size(), file.get()) : 0);
}

std::FILE* tg_file_open_seed()
{
    // Comes before the opening, so that a seed in an old place is found in the new one.
    settle_seed_file();
    std::FILE* const stream = fopen_old(seed_file);
    return unbuffered(stream != nullptr ? stream : fopen_old(seed_file_here));
}

tg_file_replacement tg_file_replace_seed()
{
    settle_seed_file();
    tg_file_replacement file = tg_file_fopen_replace(seed_file, tg_file_access::owner);
    // Tries the places in the same order as tg_file_open_seed.
    return file ? std::move(file) : tg_file_fopen_replace(seed_file_here, tg_file_access::owner);
}
