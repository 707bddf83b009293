/*
 * Turns a path into something that another program can open, and starts that program. For the
 * Workbench, a lock on the file gives the full name of the file or of its drawer, which
 * workbench.library then opens; for a drawer, the file's icon is selected afterwards. A media
 * player gets a command line that runs on its own, with NIL: for input and output. What goes wrong
 * is logged, and gives false unless only the selection failed.
 */
#include "tg_gui_opening.hpp"

#include <algorithm>
#include <array>

#include "dos.hpp"
#include "tg_charset.hpp"
#include "tg_gui_library.hpp"
#include "tg_gui_preferences.hpp"
#include "tg_log.hpp"
#include "tg_path.hpp"
#include "workbench_icons.hpp"

namespace {

// A file without an icon is seen only where all files are shown.
bool has_icon(const char* path)
{
    tg_plain_text<256> icon(path);
    // Without room for the ending there is no name to look up, and true leaves the drawer's view
    // as it is.
    if (!icon.append(".info"))
        return true;
    const BPTR lock = Lock(icon.c_str(), SHARED_LOCK);
    UnLock(lock);
    return lock != nullptr;
}

using full_name = std::array<char, 256>;

// What the Workbench is to open; nullptr, or why it can't be named.
const char* name_object(const char* path, tg_gui_wb_view view, full_name& name)
{
    BPTR lock = Lock(path, SHARED_LOCK);
    if (lock == nullptr)
        return "wb open: no lock on the file";
    // ParentDir gives a new lock and keeps the old one, so the file's has to be released here. At
    // the root of a volume there is no parent, and the lock is null.
    if (view == tg_gui_wb_view::drawer) {
        const BPTR drawer = ParentDir(lock);
        UnLock(lock);
        lock = drawer;
    }
    if (lock == nullptr)
        return "wb open: the file has no drawer";
    const bool is_named = NameFromLock(lock, name.data(), std::tuple_size_v<full_name>);
    UnLock(lock);
    return is_named ? nullptr : "wb open: path too long";
}

// The drawer may still be opening.
bool select_icon(const char* drawer, std::string_view file)
{
    constexpr int most_tries = 5;
    constexpr std::uint32_t ticks_between = 10;
    // Besides selecting the file's icon this unselects the others, so that an earlier selection in
    // the drawer doesn't stay beside it.
    const icon_hook pick = [file](const char* icon) {
        if (icon == nullptr)
            return icon_pick::leave;
        return tg_ascii_same(file, icon) ? icon_pick::select : icon_pick::unselect;
    };
    // Five tries with four pauses between them: 4 * 10 ticks of 1/50 second, so it gives up after
    // about 0.8 seconds.
    for (int tries = 1; !ChangeWorkbenchSelection(drawer, pick); ++tries) {
        if (tries == most_tries)
            return false;
        Delay(ticks_between);
    }
    return true;
}

}  // namespace

bool tg_gui_amiga_wb_open(const char* path, tg_gui_wb_view view)
{
    full_name name;
    if (const char* const complaint = name_object(path, view, name)) {
        tg_gui_log(complaint);
        return false;
    }
    const tg_gui_library workbench("workbench.library", 44);
    if (!workbench) {
        tg_gui_log("wb open: workbench.library older than 44");
        return false;
    }
    const bool shows_drawer = view == tg_gui_wb_view::drawer;
    if (!OpenWorkbenchObject(name.data(), {shows_drawer && !has_icon(path) ? show_all : show_as_it_is})) {
        tg_gui_log("wb open: the Workbench refused");
        return false;
    }
    // The drawer is open by now, so a failed selection changes the log but not the result.
    if (shows_drawer)
        tg_gui_log(select_icon(name.data(), FilePart(path)) ? "wb open: the file's icon selected"
                                                            : "wb open: no selection in the drawer");
    tg_gui_log("wb open: the Workbench took it");
    return true;
}

// Goes by the name alone and doesn't open the file: "mod.intro" counts for its first four letters,
// "intro.mod" for its ending.
bool tg_gui_is_medium(std::string_view path)
{
    constexpr std::array<std::string_view, 39> endings{
        ".3gp",  ".8svx", ".aac", ".aif", ".aiff", ".amr",  ".asf", ".avi", ".flac", ".flv",  ".gif", ".iff", ".m2v",
        ".m4a",  ".m4v",  ".med", ".mid", ".midi", ".mka",  ".mkv", ".mod", ".mov",  ".mp2",  ".mp3", ".mp4", ".mpe",
        ".mpeg", ".mpg",  ".oga", ".ogg", ".ogv",  ".opus", ".s3m", ".ts",  ".wav",  ".webm", ".wma", ".wmv", ".xm"};
    // On the Amiga a module's kind also stands in front.
    return tg_ascii_same(tg_name_in(path).substr(0, 4), "mod.") ||
           std::ranges::any_of(endings, [path](std::string_view ending) { return tg_ascii_ends_with(path, ending); });
}

bool tg_gui_window_run_player(const char* player, const char* file)
{
    const auto command = tg_gui_player_command(player, file);
    if (!command) {
        tg_gui_log("play: no command line for that player and file");
        return false;
    }
    const BPTR input = Open("NIL:", MODE_OLDFILE);
    const BPTR output = Open("NIL:", MODE_NEWFILE);
    const bool has_started =
        input != nullptr && output != nullptr &&
        SystemTags(command->c_str(), input, output, {.SYS_Asynch = true, .NP_StackSize = 262144}) != -1;
    tg_gui_log(has_started ? "play: handed to the player" : "play: the player did not start");
    // An asynchronous SystemTags that has started closes both handles itself, and closing them
    // here as well would free them twice. After -1, or when one of them didn't open, they are
    // still this function's.
    if (has_started)
        return true;
    Close(input);
    Close(output);
    return false;
}
