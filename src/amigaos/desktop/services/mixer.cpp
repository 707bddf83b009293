#include "mixer.hpp"

#include <atomic>
#include <chrono>
#include <future>
#include <thread>
#include <utility>

#include "events.hpp"

namespace host {
namespace {

// The mixer's thread calls these.
void on_end_of_file()
{
    signal(0);
}

void on_end_of_channel(int /*channel*/)
{
    signal(0);
}

// Where there is no sound card, ALSA would tell the console so for every ring.
void ignore_complaint(const char* /*file*/, int /*line*/, const char* /*function*/, int /*error*/, const char*, ...) {}

void silence_alsa()
{
    host_library alsa("libasound.so.2");
    const auto set_handler = alsa.find<int (*)(decltype(&ignore_complaint))>("snd_lib_error_set_handler");
    if (alsa.is_whole())
        set_handler(ignore_complaint);
}

enum class device_state { closed, open, asked_for };
std::atomic<device_state> device{device_state::closed};

device_state open_device(const mixer_library& calls)
{
    constexpr int samples_at_once = 1024;
    silence_alsa();
    // Ctrl-C is the program's own business.
    calls.SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (calls.InitSubSystem(SDL_INIT_AUDIO) != 0)
        return device_state::closed;
    if (calls.OpenAudio(mixer_frequency, AUDIO_S16SYS, mixer_channels, samples_at_once) == 0)
        return device_state::open;
    calls.QuitSubSystem(SDL_INIT_AUDIO);
    return device_state::closed;
}

// Waits until the last samples are played, which a suspended sound card never does.
device_state close_device(const mixer_library& calls)
{
    calls.CloseAudio();
    calls.QuitSubSystem(SDL_INIT_AUDIO);
    return device_state::closed;
}

// A sound server may never answer, and nobody would want to wait for a ring. What it does after all
// is there for the next one.
void change_device_soon(const mixer_library& calls, device_state (*change)(const mixer_library&))
{
    device = device_state::asked_for;
    std::packaged_task<void()> work([&calls, change] {
        const device_state changed = change(calls);
        calls.TLSCleanup();
        device = changed;
    });
    const std::future<void> end = work.get_future();
    std::thread(std::move(work)).detach();
    end.wait_for(std::chrono::seconds(1));
}

}  // namespace

std::shared_ptr<open_mixer> open_mixer::hold()
{
    static const mixer_library calls;
    static std::weak_ptr<open_mixer> open;
    if (std::shared_ptr<open_mixer> held = open.lock())
        return held;
    if (!calls.is_whole())
        return nullptr;
    if (device == device_state::closed)
        change_device_soon(calls, open_device);
    if (device != device_state::open)
        return nullptr;
    calls.HookMusicFinished(on_end_of_file);
    calls.ChannelFinished(on_end_of_channel);
    const std::shared_ptr<open_mixer> held(new open_mixer(calls));
    open = held;
    return held;
}

open_mixer::~open_mixer()
{
    change_device_soon(calls_, close_device);
}

}  // namespace host
