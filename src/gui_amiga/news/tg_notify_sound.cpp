/*
 * Plays a sound for news: the user's file through a sound datatype, or else a chime through AHI,
 * or else the screen's beep. Starting doesn't wait for the end, and what plays is kept in sounds,
 * so tg_notify_sound_poll has to be called again and again to let go of it, and
 * tg_notify_sound_shutdown at the end.
 */
#include "tg_notify_sound.hpp"

#include <array>
#include <cstdint>
#include <memory>
#include <utility>

#include "ahi.hpp"
#include "datatypes.hpp"
#include "dos.hpp"
#include "exec.hpp"
#include "tg_countdown.hpp"
#include "tg_file.hpp"
#include "tg_guard.hpp"
#include "tg_gui_device.hpp"
#include "tg_gui_library.hpp"
#include "tg_notify_prefs.hpp"
#include "tg_platform.hpp"

namespace {

constexpr std::uint32_t largest_file = 1024 * 1024;

constexpr std::int64_t longest = 3;  // seconds that something plays

// --- sound files ---

// Each step says what would be wrong before it is tried.
class sound_file {
public:
    // The caller's pointer is set before each step, so that an early return leaves the fitting
    // text; it ends empty once the sound plays.
    sound_file(const char* path, const char*& reason)
    {
        time_.start(longest);
        reason = "datatypes.library V39 did not open";
        signal_ = datatypes_ ? AllocSignal() : no_signal;
        if (signal_ == no_signal)
            return;
        // A signal left over from an earlier use of the bit would make is_over true at once.
        SetSignal(0, mask());
        reason = "no sound datatype reads it";
        object_ = NewDTObject(path, GID_SOUND, {.SDTA_SignalBitMask = mask()});
        if (object_ == nullptr)
            return;
        reason = "the datatype would not play it";
        is_playing_ = DoDTMethod(object_, STM_PLAY);
        if (is_playing_)
            reason = "";
    }
    sound_file(const sound_file&) = delete;
    sound_file& operator=(const sound_file&) = delete;
    ~sound_file()
    {
        // The signal is freed last, since the datatype may set it as long as the object exists.
        if (object_ != nullptr) {
            DoDTMethod(object_, STM_STOP);
            DisposeDTObject(object_);
        }
        FreeSignal(signal_);
    }

    bool is_playing() const { return is_playing_; }
    // SetSignal(0, 0) only reads, so the end is still seen at the next call. It needs a signal,
    // which an object that plays has.
    bool is_over() const { return (SetSignal(0, 0) & mask()) != 0 || !time_.runs(); }

private:
    static constexpr std::int8_t no_signal = -1;

    std::uint32_t mask() const { return 1U << signal_; }

    tg_gui_library datatypes_{"datatypes.library", 39};
    std::int8_t signal_ = no_signal;
    DTObject* object_ = nullptr;
    bool is_playing_ = false;
    tg_countdown time_;
};

bool can_be_played(const char* path)
{
    const tg_quiet_disks quiet;
    const BPTR lock = Lock(path, SHARED_LOCK);
    const tg_at_scope_end unlock([lock] { UnLock(lock); });
    FileInfoBlock file{};
    // A negative type is a file, a positive one a drawer. 1048576 bytes are still played, 1048577
    // are not.
    return lock != nullptr && Examine(lock, &file) && file.fib_DirEntryType < 0 && file.fib_Size > 0 &&
           file.fib_Size <= largest_file;
}

// --- the chime ---

class chime {
public:
    chime() { tg_notify_chime_render(samples_); }
    chime(const chime&) = delete;
    chime& operator=(const chime&) = delete;
    ~chime()
    {
        // The device uses the request and the samples until it replies, so neither may go before.
        // This blocks while the request is still out.
        if (device_.is_open)
            WaitIO(&device_.request);
    }

    bool play()
    {
        if (!device_.is_open)
            return false;
        time_.start(longest);
        AHIRequest& request = device_.request;
        request.io_Data = samples_.data();
        request.io_Length = static_cast<std::uint32_t>(samples_.size());
        request.ahir_Frequency = 22050;
        // A fixed-point number where 0x10000 is full volume: 0xC000 is three quarters.
        request.ahir_Volume = 0xC000;
        SendIO(&request);
        // The error counts only once the request is back; one that is still with the device passes
        // as playing.
        return !CheckIO(&request) || request.io_Error == 0;
    }

    bool is_back() const { return CheckIO(&device_.request); }
    bool is_aborted() const { return is_aborted_; }
    bool is_overdue() const { return !time_.runs(); }
    void abort()
    {
        // AbortIO only asks, and the reply may come later. The flag keeps collect_chime from
        // asking again.
        AbortIO(&device_.request);
        is_aborted_ = true;
    }
    // Nobody will look for the reply any more.
    void forget() { device_.port->mp_Flags = PA_IGNORE; }

private:
    tg_gui_device<AHIRequest> device_;
    std::array<std::int8_t, tg_notify_chime_length> samples_{};
    bool is_aborted_ = false;
    tg_countdown time_;
};

struct player {
    std::unique_ptr<sound_file> file;
    std::unique_ptr<chime> chime_out;
    const char* reason = "";
    const char* news = nullptr;
};
player sounds;

void collect_chime(bool at_the_end)
{
    std::unique_ptr<chime>& out = sounds.chime_out;
    if (out != nullptr && !out->is_back() && !out->is_aborted() && (at_the_end || out->is_overdue())) {
        out->abort();
        sounds.news = "chime still with the sound device after 3 s: aborted, not waited for";
    }
    // Looked at after the abort, which may bring the request back at once. Only then is the chime
    // destroyed, so that its destructor doesn't block.
    if (out != nullptr && out->is_back())
        out.reset();
}

bool play_file(const char* path)
{
    sounds.reason = "missing, a drawer or over 1 MB";
    if (!can_be_played(path))
        return false;
    sounds.file = std::make_unique<sound_file>(path, sounds.reason);
    if (!sounds.file->is_playing())
        sounds.file.reset();
    return sounds.file != nullptr;
}

bool play_chime()
{
    collect_chime(false);
    // A chime that still plays serves for this news too. One that was aborted but isn't back keeps
    // a new one from starting, and the beep follows.
    if (sounds.chime_out != nullptr) {
        if (sounds.chime_out->is_aborted())
            sounds.reason = "the last chime is still with the sound device";
        return !sounds.chime_out->is_aborted();
    }
    auto next = std::make_unique<chime>();
    if (!next->play())
        return false;
    sounds.chime_out = std::move(next);
    return true;
}

}  // namespace

tg_notify_played tg_notify_sound_play(const char* path)
{
    sounds.file.reset();
    sounds.reason = "";
    if (*path != '\0' && play_file(path))
        return tg_notify_played::file;
    if (play_chime())
        return tg_notify_played::chime;
    tg_platform_display_beep();
    return tg_notify_played::beep;
}

void tg_notify_sound_poll()
{
    collect_chime(false);
    if (sounds.file != nullptr && sounds.file->is_over())
        sounds.file.reset();
}

const char* tg_notify_sound_why()
{
    return sounds.reason;
}

const char* tg_notify_sound_news()
{
    return std::exchange(sounds.news, nullptr);
}

void tg_notify_sound_shutdown()
{
    sounds.file.reset();
    collect_chime(true);
    // Ten pauses of 5 ticks are 50 ticks, or 1 second.
    for (int round = 0; round < 10 && sounds.chime_out != nullptr; ++round) {
        Delay(5);
        collect_chime(true);
    }
    if (sounds.chime_out == nullptr)
        return;
    // The device may still read the samples and answer the request, so that both have to stay.
    sounds.chime_out->forget();
    // The destructor would wait in WaitIO until the device gives the request back.
    static_cast<void>(sounds.chime_out.release());
}
