// Sound files: whatever the host's mixer reads.
#include <memory>

#include "datatype.hpp"
#include "events.hpp"
#include "mixer.hpp"
#include "names.hpp"

namespace {

class sound final : public DTObject, host::event_source {
public:
    sound(std::shared_ptr<host::open_mixer> mixer, Mix_Music* music, const SoundTags& tags)
        : mixer_(std::move(mixer)), music_(music), tags_(tags)
    {
        host::add_source(*this);
    }
    ~sound() override
    {
        host::remove_source(*this);
        trigger(STM_STOP);
        mixer_->calls().FreeMusic(music_);
    }

    bool trigger(sound_trigger wanted) override
    {
        if (wanted == STM_PLAY) {
            if (mixer_->calls().PlayMusic(music_, static_cast<int>(tags_.SDTA_Cycles)) != 0)
                return false;
            playing = this;
        } else if (playing == this) {
            playing = nullptr;
            mixer_->calls().HaltMusic();
        }
        return true;
    }

    void serve() override
    {
        if (playing != this || mixer_->calls().PlayingMusic() != 0)
            return;
        playing = nullptr;
        host::signal(tags_.SDTA_SignalBitMask);
    }

private:
    static inline const sound* playing = nullptr;

    std::shared_ptr<host::open_mixer> mixer_;
    Mix_Music* music_;
    SoundTags tags_;
};

}  // namespace

std::unique_ptr<DTObject> host::read_sound(const char* file, const SoundTags& tags)
{
    const std::optional<std::string> path = path_of(file);
    std::shared_ptr<open_mixer> mixer = open_mixer::hold();
    if (!path || mixer == nullptr)
        return nullptr;
    Mix_Music* const music = mixer->calls().LoadMUS(path->c_str());
    return music != nullptr ? std::make_unique<sound>(std::move(mixer), music, tags) : nullptr;
}
