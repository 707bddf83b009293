// timer.device, as far as the program calls it.
#pragma once

#include <cstdint>

#include "exec.hpp"

// Makes a request with its reply port and opens the device's unit UNIT_MICROHZ with it. Here
// that can't fail.
bool OpenTimerDevice();
void CloseTimerDevice();

struct EClockVal {
    std::uint32_t ev_hi;
    std::uint32_t ev_lo;
};

// The ticks since the start of the machine, of a fast clock. Gives how many come in a second. Needs the open device.
std::uint32_t ReadEClock(EClockVal* now);

// Comes back when its time has passed (TR_ADDREQUEST in units of UNIT_VBLANK, which are good for
// seconds and their tenths).
struct timerequest : IORequest {
    explicit timerequest(MsgPort* reply_port) : IORequest(reply_port) {}

    std::uint32_t tv_secs = 0;
    std::uint32_t tv_micro = 0;

    void begin() override;
    void abort() override;
};

bool OpenDevice(timerequest* request);
