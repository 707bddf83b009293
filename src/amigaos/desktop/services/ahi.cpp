/*
 * Plays a request's samples on a mixer channel and replies when the channel has fallen silent.
 * OpenDevice gives the request its voice, which keeps the mixer open as long as it lives; begin
 * and abort use it unchecked, so they need a successful OpenDevice before. After begin the event
 * loop calls serve, which looks whether the sound has ended.
 */
#include "ahi.hpp"

#include <algorithm>
#include <vector>

#include "events.hpp"
#include "mixer.hpp"

// The request's share of the sound device.
class AHIRequest::voice final : public host::event_source {
public:
    voice(AHIRequest& request, std::shared_ptr<host::open_mixer> mixer) : request_(request), mixer_(std::move(mixer))
    {
        host::add_source(*this);
    }
    voice(const voice&) = delete;
    voice& operator=(const voice&) = delete;
    // It leaves the event loop first, so that serve can't meet a voice that is being taken down.
    ~voice()
    {
        host::remove_source(*this);
        stop();
    }

    bool play()
    {
        samples_ = converted();
        // The chunk points into samples_ without a copy, so they have to stay unchanged until it
        // is freed.
        chunk_ = mixer_->calls().QuickLoad_RAW(samples_.data(), static_cast<Uint32>(samples_.size()));
        if (samples_.empty() || chunk_ == nullptr)
            return false;
        // 0x10000 becomes the mixer's full 128, and 0x8000 becomes 64. In 64 bits a large volume
        // can't overflow the product.
        mixer_->calls().VolumeChunk(chunk_,
                                    static_cast<int>(std::uint64_t{request_.ahir_Volume} * MIX_MAX_VOLUME >> 16));
        // On the first free channel, once, without a time limit; negative when none is free.
        channel_ = mixer_->calls().PlayChannelTimed(-1, chunk_, 0, -1);
        return channel_ >= 0;
    }

    void stop()
    {
        if (channel_ >= 0)
            mixer_->calls().HaltChannel(channel_);
        channel_ = -1;
        if (chunk_ != nullptr)
            mixer_->calls().FreeChunk(chunk_);
        chunk_ = nullptr;
    }

    void serve() override
    {
        if (channel_ < 0 || mixer_->calls().Playing(channel_) != 0)
            return;
        // This sets channel_ to -1, so the next round doesn't reply again.
        stop();
        ReplyMsg(&request_);
    }

private:
    // As the mixer wants them.
    std::vector<std::uint8_t> converted() const
    {
        SDL_AudioCVT work;
        const int rate = static_cast<int>(request_.ahir_Frequency);
        if (mixer_->calls().BuildAudioCVT(&work, AUDIO_S8, 1, rate, AUDIO_S16SYS, host::mixer_channels,
                                          host::mixer_frequency) < 0)
            return {};
        // The conversion works in place and needs room for its largest stage; len_cvt tells
        // afterwards how much of it counts.
        std::vector<std::uint8_t> room(std::size_t{request_.io_Length} * static_cast<std::size_t>(work.len_mult));
        std::copy_n(reinterpret_cast<const std::uint8_t*>(request_.io_Data), request_.io_Length, room.begin());
        work.buf = room.data();
        work.len = static_cast<int>(request_.io_Length);
        if (mixer_->calls().ConvertAudio(&work) != 0)
            return {};
        room.resize(static_cast<std::size_t>(work.len_cvt));
        return room;
    }

    AHIRequest& request_;
    std::shared_ptr<host::open_mixer> mixer_;
    std::vector<std::uint8_t> samples_;
    Mix_Chunk* chunk_ = nullptr;
    int channel_ = -1;
};

AHIRequest::AHIRequest(MsgPort* reply_port) : IORequest(reply_port) {}

AHIRequest::~AHIRequest() = default;

void AHIRequest::begin()
{
    if (voice_->play())
        return;
    io_Error = -1;
    ReplyMsg(this);
}

// It replies in any case, so it is only for a request that hasn't come back yet.
void AHIRequest::abort()
{
    voice_->stop();
    io_Error = -2;  // IOERR_ABORTED
    ReplyMsg(this);
}

bool OpenDevice(AHIRequest* request)
{
    std::shared_ptr<host::open_mixer> mixer = host::open_mixer::hold();
    if (mixer == nullptr)
        return false;
    request->voice_ = std::make_unique<AHIRequest::voice>(*request, std::move(mixer));
    return true;
}
