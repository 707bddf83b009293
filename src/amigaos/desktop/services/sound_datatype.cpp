// Sound files: whatever the host's mixer reads.
#include <algorithm>
#include <memory>
#include <span>
#include <string_view>

#include "datatype.hpp"
#include "events.hpp"
#include "mixer.hpp"
#include "names.hpp"

namespace {

// The mixer believes what a WAV or AIFF file says of itself: it divides by the number of channels, and
// stretches a few samples a second until the memory is full.
bool is_believable(std::span<const std::uint8_t> file)
{
    constexpr int exponent_of_1024 = 0x3FFF + 10;
    constexpr std::size_t header = 8;  // the chunk's name and length
    constexpr std::size_t least = 16;
    const auto starts_with = [file](std::string_view name) {
        return file.size() >= name.size() && std::ranges::equal(name, file.first(name.size()));
    };
    const bool is_wav = starts_with("RIFF");
    if (!is_wav && !starts_with("FORM"))
        return true;
    const std::string_view name = is_wav ? "fmt " : "COMM";
    for (auto at = file.begin();; ++at) {
        at = std::search(at, file.end(), name.begin(), name.end());
        if (static_cast<std::size_t>(file.end() - at) < header + least)
            return true;
        const std::uint8_t* const values = &at[header];
        const bool has_channels = is_wav ? (values[2] | values[3]) != 0 : (values[0] | values[1]) != 0;
        // At least 1,024 a second: an integer with its lowest byte first, or a float with its exponent first.
        const bool is_fast =
            is_wav ? values[5] >= 4 || (values[6] | values[7]) != 0 : (values[8] << 8 | values[9]) >= exponent_of_1024;
        if (!has_channels || !is_fast)
            return false;
    }
}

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
    if (!path || mixer == nullptr || !is_believable(content_of(file)))
        return nullptr;
    Mix_Music* const music = mixer->calls().LoadMUS(path->c_str());
    return music != nullptr ? std::make_unique<sound>(std::move(mixer), music, tags) : nullptr;
}
