// The host's sound device, which sound files and ahi.device share.
#pragma once

#include <memory>

#include "mixer_library.hpp"

namespace host {

// Open as long as somebody holds it. When a sound ends, the program's waiting is interrupted, so
// that the sources are served.
class open_mixer {
public:
    // Null without a sound device.
    static std::shared_ptr<open_mixer> hold();

    open_mixer(const open_mixer&) = delete;
    open_mixer& operator=(const open_mixer&) = delete;
    ~open_mixer();

    const mixer_library& calls() const { return calls_; }

private:
    explicit open_mixer(const mixer_library& calls) : calls_(calls) {}

    const mixer_library& calls_;
};

// What the mixer is fed with.
inline constexpr int mixer_frequency = 44100;
inline constexpr int mixer_channels = 2;

}  // namespace host
