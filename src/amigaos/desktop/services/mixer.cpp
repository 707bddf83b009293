#include "mixer.hpp"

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
    if (calls.InitSubSystem(SDL_INIT_AUDIO) != 0)
        return nullptr;
    constexpr int samples_at_once = 1024;
    if (calls.OpenAudio(mixer_frequency, AUDIO_S16SYS, mixer_channels, samples_at_once) != 0) {
        calls.QuitSubSystem(SDL_INIT_AUDIO);
        return nullptr;
    }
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
