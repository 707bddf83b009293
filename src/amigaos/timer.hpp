// timer.device, as far as the program calls it.
#pragma once

#include <cstdint>

// Makes a request with its reply port and opens the device's unit UNIT_MICROHZ with it. Here
// that can't fail.
bool OpenTimerDevice();
void CloseTimerDevice();

struct EClockVal {
    std::uint32_t ev_hi;
    std::uint32_t ev_lo;
};

// The ticks since the start of the machine, of a fast clock. Needs the open device.
void ReadEClock(EClockVal* now);
