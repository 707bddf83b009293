#include "mixer.hpp"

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

bool open_device(const mixer_library& calls)
{
    constexpr int samples_at_once = 1024;
    silence_alsa();
    if (calls.InitSubSystem(SDL_INIT_AUDIO) != 0)
        return false;
    if (calls.OpenAudio(mixer_frequency, AUDIO_S16SYS, mixer_channels, samples_at_once) == 0)
        return true;
    calls.QuitSubSystem(SDL_INIT_AUDIO);
    return false;
}

// A sound server may never answer, and nobody would want to wait for a ring. What it opens after all is
// there for the next one.
bool open_device_soon(const mixer_library& calls)
{
    static std::future<bool> attempt;
    std::chrono::milliseconds patience{0};
    if (!attempt.valid()) {
        patience = std::chrono::seconds(1);
        std::promise<bool> result;
        attempt = result.get_future();
        std::thread([&calls, result = std::move(result)]() mutable {
            const bool is_open = open_device(calls);
            calls.TLSCleanup();
            result.set_value(is_open);
        }).detach();
    }
    return attempt.wait_for(patience) == std::future_status::ready && attempt.get();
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
    // Ctrl-C is the program's own business.
    calls.SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (!open_device_soon(calls))
        return nullptr;
    calls.HookMusicFinished(on_end_of_file);
    calls.ChannelFinished(on_end_of_channel);
    const std::shared_ptr<open_mixer> held(new open_mixer(calls));
    open = held;
    return held;
}

open_mixer::~open_mixer()
{
    calls_.CloseAudio();
    calls_.QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace host
