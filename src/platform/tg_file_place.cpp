/*
 * Puts a finished file under a name that may be taken. Where the system can replace in one step,
 * that is all; elsewhere the old file is renamed aside, the new one gets the name, and
 * `tg_file_settle_old` clears up. That one judges only by which of the two names exist, so it
 * serves after success, after failure and after a program that was killed in between.
 */
#include "tg_file_place.hpp"

#include <algorithm>
#include <string>
#include <vector>

#include "dos.hpp"
#include "newlib.hpp"
#include "tg_path.hpp"
#include "tg_platform.hpp"

namespace {

tg_file_path old_of(std::string_view path)
{
    return tg_path_beside(path, tg_old_tail);
}

enum class object { none, file, drawer };

object what_is(const char* path)
{
    // Whatever can't be locked or examined counts as `none`, even if it has the name.
    const BPTR lock = Lock(path, SHARED_LOCK);
    FileInfoBlock found;
    const bool is_there = lock != nullptr && Examine(lock, &found);
    UnLock(lock);
    return !is_there ? object::none : found.fib_DirEntryType > 0 ? object::drawer : object::file;
}

// Others may be reading the file, and then it can't be renamed. Whoever waited for them in vain doesn't wait again
// before it was free.
bool put_aside(const char* path)
{
    // Paths whose readers outlasted the full ten seconds. For these the patience is 0, so the next
    // call gives up as soon as the clock has moved on; a rename that works takes the path off the
    // list.
    static std::vector<std::string> held;
    const std::int64_t patience = std::ranges::find(held, path) == held.end() ? 10000 : 0;
    const std::int64_t begin = tg_platform_milliseconds();
    while (!Rename(path, old_of(path).c_str())) {
        if (what_is(path) != object::file)
            return false;
        if (tg_platform_milliseconds() - begin > patience) {
            if (patience != 0)
                held.emplace_back(path);
            return false;
        }
        // A leftover old file would keep its name taken and make each further Rename fail.
        tg_file_settle_old(path);
        Delay(1);
    }
    std::erase(held, path);
    return true;
}

}  // namespace

tg_file_path tg_path_beside(std::string_view path, std::string_view tail)
{
    // The tail has to survive whole, so the name gives way: if 30 characters are allowed,
    // ".tg-new" leaves 23 of them.
    const std::size_t longest = MaxFileNameLength() - tail.size();
    const std::size_t name = tg_name_in(path).size();
    tg_file_path beside(path.substr(0, path.size() - name + std::min(name, longest)));
    if (!beside.append(tail))
        beside.clear();
    return beside;
}

bool tg_file_take_place(const char* from, const char* to)
{
    if (newlib::can_replace())
        return newlib::replace(from, to) == 0;
    if (Rename(from, to))
        return true;
    // Only a file steps aside. A drawer with that name stays, and the call fails.
    if (what_is(to) != object::file || !put_aside(to))
        return false;
    const bool is_there = Rename(from, to);
    // Right in both cases: after a successful rename the name is taken and the old file goes;
    // after a failed one it is free and the old file comes back.
    tg_file_settle_old(to);
    return is_there;
}

void tg_file_settle_old(const char* path)
{
    const tg_file_path old = old_of(path);
    if (what_is(old.c_str()) != object::file)
        return;
    if (what_is(path) == object::none)
        Rename(old.c_str(), path);
    else
        newlib::remove(old.c_str());
}

bool tg_file_is_aside(const char* path)
{
    return !newlib::can_replace() && what_is(old_of(path).c_str()) != object::none;
}
