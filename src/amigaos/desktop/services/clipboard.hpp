// clipboard.device, unit 0. The program's side of it is an IFF FTXT clip with the text in the
// display charset; the host's side is its own text.
#pragma once

#include <cstdint>
#include <string>

#include "exec.hpp"

enum clip_command { CMD_READ, CMD_WRITE, CMD_UPDATE };

// Each reading and writing goes on where the last one ended. A reading beyond the end takes the
// clip back: `io_Actual` is 0. What was written counts from CMD_UPDATE on.
struct IOClipReq : IORequest {
    explicit IOClipReq(MsgPort* reply_port) : IORequest(reply_port) {}

    clip_command io_Command = CMD_READ;
    void* io_Data = nullptr;  // null skips what would be read
    std::uint32_t io_Length = 0;
    std::uint32_t io_Offset = 0;
    std::uint32_t io_Actual = 0;

    void begin() override;
    void abort() override {}  // everything is done at once

private:
    void read();
    void write();
    bool update();

    std::string read_;
    std::string written_;
};

// False without a desktop.
bool OpenDevice(IOClipReq* request);
