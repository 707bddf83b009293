/*
 * Keeps a list of the photo files in the drawer and the sum of their sizes, and removes files when
 * the sum is above the limit or all are to go. `step` does one small piece at a time: first the
 * scan that the constructor began, then a clearing, then pruning. Between the steps `note` brings
 * single files up to date. Two lists share one index, so entries are added and erased in both
 * together.
 */
#include "tg_gui_photo_disk_cache.hpp"

#include <algorithm>

#include "tg_bytes.hpp"
#include "tg_file.hpp"
#include "tg_format.hpp"
#include "tg_guard.hpp"
#include "tg_hex.hpp"
#include "tg_log.hpp"
#include "tg_path.hpp"

namespace {

constexpr std::string_view beginning = "tgph";
constexpr std::uint64_t megabyte = 1048576;
// A file is given up when its failures exceed this, so after the third.
constexpr int most_failures = 2;
constexpr std::uint32_t most_removed = 8;  // in a step

// Whatever else is in the drawer belongs to somebody else.
bool is_photo_file(std::string_view name)
{
    // A name has room for 108 characters with the zero at its end.
    constexpr std::size_t longest = 107;
    return name.starts_with(beginning) && name.size() <= longest;
}

// 0 for a name that tells none.
std::uint64_t photo_of(std::string_view name)
{
    // The 16 hex digits after the beginning, highest first: "tgph00000000000001a4" gives 420. The
    // name must have passed `is_photo_file`, since `substr` throws when the name is shorter than
    // the beginning.
    std::array<std::uint8_t, 8> id;
    return tg_read_hex(name.substr(beginning.size(), 2 * id.size()), id) ? tg_load_big<std::uint64_t>(id.data()) : 0;
}

}  // namespace

tg_gui_photo_disk_cache::tg_gui_photo_disk_cache(std::uint32_t limit)
    : drawer_(Lock("photos", SHARED_LOCK)), limit_(limit * megabyte)
{
    // Without a drawer there are no files, and the empty list is complete. When it can't be
    // examined, or is a file, the list counts as incomplete and nothing is pruned.
    if (drawer_ == nullptr)
        end_scan(false);
    else if (!Examine(drawer_, &file_) || file_.fib_DirEntryType < 0)
        end_scan(true);
}

tg_gui_photo_disk_cache::~tg_gui_photo_disk_cache()
{
    UnLock(drawer_);
}

// --- which files there are ---

std::size_t tg_gui_photo_disk_cache::index_of(std::string_view name) const
{
    return static_cast<std::size_t>(
        std::ranges::find(names_, name, [](const file_name& each) { return each.name.view(); }) - names_.begin());
}

void tg_gui_photo_disk_cache::take(std::string_view name, const FileInfoBlock& file)
{
    const std::size_t index = index_of(name);
    // A new file starts with a size of 0, so the sum below works for both cases: a file that grows
    // from 30000 to 50000 bytes adds 20000. One that `note` has told of during the scan isn't
    // counted twice.
    if (index == names_.size()) {
        names_.emplace_back().name = name;
        names_.back().photo_id = photo_of(name);
        entries_.emplace_back();
    }
    tg_gui_photo_cache_entry& entry = entries_[index];
    total_ -= entry.size;
    entry = {
        .size = static_cast<std::uint32_t>(file.fib_Size),
        .date = {static_cast<std::uint32_t>(file.fib_Date.ds_Days), static_cast<std::uint32_t>(file.fib_Date.ds_Minute),
                 static_cast<std::uint32_t>(file.fib_Date.ds_Tick)}};
    total_ += entry.size;
    // A file that has changed gets its tries again.
    names_[index].failures = 0;
}

void tg_gui_photo_disk_cache::forget(std::size_t index)
{
    // The files behind it move down by one, which loops over the index have to allow for.
    total_ -= entries_[index].size;
    entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(index));
    names_.erase(names_.begin() + static_cast<std::ptrdiff_t>(index));
}

void tg_gui_photo_disk_cache::note(const char* path)
{
    const std::string_view name = tg_name_in(path);
    if (!is_photo_file(name))
        return;
    const BPTR lock = Lock(path, SHARED_LOCK);
    const tg_at_scope_end unlock([lock] { UnLock(lock); });
    FileInfoBlock file;
    if (lock != nullptr && Examine(lock, &file)) {
        if (file.fib_DirEntryType < 0)
            take(name, file);
    } else if (const std::size_t index = index_of(name); index < names_.size()) {
        forget(index);
    }
    look_at_limit();
}

void tg_gui_photo_disk_cache::scan()
{
    constexpr int most_entries = 16;
    for (int i = 0; i < most_entries; ++i) {
        if (!ExNext(drawer_, &file_)) {
            end_scan(false);
            return;
        }
        const std::string_view name = file_.fib_FileName;
        if (file_.fib_DirEntryType < 0 && is_photo_file(name))
            take(name, file_);
    }
}

void tg_gui_photo_disk_cache::end_scan(bool has_failed)
{
    // The drawer must be null before `look_at_limit`, which finds nothing over the limit during a
    // scan.
    UnLock(std::exchange(drawer_, nullptr));
    is_incomplete_ = has_failed;
    tg_gui_log("photo cache: scan done files=%d MB=%lu%s", entries_.size(), total_ / megabyte,
               has_failed ? " incomplete" : "");
    look_at_limit();
}

// --- which of them go ---

void tg_gui_photo_disk_cache::look_at_limit()
{
    is_over_limit_ = !is_scanning() && !is_incomplete_ && !is_clearing() && limit_ > 0 && total_ > limit_;
}

void tg_gui_photo_disk_cache::set_limit(std::uint32_t megabytes)
{
    // Multiplied in 64 bits, so 4096 megabytes don't wrap to 0.
    limit_ = megabytes * megabyte;
    look_at_limit();
}

// False when it is still there.
bool tg_gui_photo_disk_cache::remove(std::size_t index)
{
    tg_plain_text<128> path;
    tg_format(path, "photos/%s", names_[index].name);
    tg_file_remove(path.c_str());
    // Whether the file is still there decides, and not what the removal says.
    if (tg_file_is_readable(path.c_str())) {
        ++names_[index].failures;
        return false;
    }
    forget(index);
    return true;
}

void tg_gui_photo_disk_cache::prune(const std::function<bool(std::uint64_t photo_id)>& is_shown)
{
    // Files that were given up count as kept, or the plan might choose them again and again.
    for (std::size_t i = 0; i < entries_.size(); ++i)
        entries_[i].keep =
            names_[i].failures > most_failures || (names_[i].photo_id != 0 && is_shown(names_[i].photo_id));
    if (tg_gui_photo_cache_prune_plan(entries_, limit_, most_removed).removed == 0) {
        is_over_limit_ = false;
        return;
    }
    // From the end, because a removal shifts the files behind it. If more than eight have to go,
    // the limit is still exceeded afterwards and the next step goes on.
    for (std::size_t i = entries_.size(); i-- > 0;)
        if (entries_[i].remove)
            remove(i);
    look_at_limit();
}

void tg_gui_photo_disk_cache::clear()
{
    if (is_clearing())
        return;
    // Files that pruning has given up are tried anew.
    for (file_name& each : names_)
        each.failures = 0;
    clearing_.emplace();
    next_cleared_ = 0;
    is_over_limit_ = false;
}

std::optional<tg_gui_photo_disk_cache::cleared> tg_gui_photo_disk_cache::clear_more()
{
    for (std::uint32_t i = 0; i < most_removed && next_cleared_ < entries_.size(); ++i) {
        const std::uint32_t size = entries_[next_cleared_].size;
        // After a removal the next file has moved to this index, so the index advances just past
        // files that stay.
        if (remove(next_cleared_)) {
            ++clearing_->files;
            clearing_->bytes += size;
        } else {
            ++next_cleared_;
        }
    }
    if (next_cleared_ < entries_.size())
        return std::nullopt;
    // Another round for the files that stayed. It ends when all of them have failed three times,
    // or at once when none is left.
    next_cleared_ = 0;
    if (!std::ranges::all_of(names_, [](const file_name& each) { return each.failures > most_failures; }))
        return std::nullopt;
    clearing_->busy = names_.size();
    clearing_->is_incomplete = is_incomplete_;
    // Emptied before `look_at_limit`, which would otherwise still see a clearing.
    const cleared end = *std::exchange(clearing_, std::nullopt);
    look_at_limit();
    return end;
}

std::optional<tg_gui_photo_disk_cache::cleared> tg_gui_photo_disk_cache::step(
    const std::function<bool(std::uint64_t photo_id)>& is_shown)
{
    // The scan comes first even if a clearing was asked for meanwhile; that waits until the drawer
    // is read.
    if (is_scanning())
        scan();
    else if (is_clearing())
        return clear_more();
    else if (is_over_limit_)
        prune(is_shown);
    return std::nullopt;
}
