// ahi.device, as far as the program calls it: playing one buffer of 8-bit signed mono samples
// (CMD_WRITE) in the middle between the speakers. The request comes back when it has been
// played, or was aborted.
#pragma once

#include <cstdint>
#include <memory>

#include "exec.hpp"

struct AHIRequest : IORequest {
    explicit AHIRequest(MsgPort* reply_port);
    ~AHIRequest() override;

    const std::int8_t* io_Data = nullptr;
    std::uint32_t io_Length = 0;
    std::uint32_t ahir_Frequency = 0;
    std::uint32_t ahir_Volume = 0x10000;  // that is all of it

    void begin() override;
    void abort() override;

private:
    class voice;
    std::unique_ptr<voice> voice_;

    friend bool OpenDevice(AHIRequest* request);
};

// False without a sound device.
bool OpenDevice(AHIRequest* request);
