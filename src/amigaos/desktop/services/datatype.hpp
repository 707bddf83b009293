// What a datatype makes of a file.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "datatypes.hpp"

struct DTObject {
    DTObject() = default;
    DTObject(const DTObject&) = delete;
    DTObject& operator=(const DTObject&) = delete;
    virtual ~DTObject() = default;

    virtual const BitMapHeader* header() const { return nullptr; }
    virtual bool read(const ReadPixels&) { return false; }
    virtual bool trigger(sound_trigger) { return false; }
};

namespace host {

// Nothing when it can't be read.
std::vector<std::uint8_t> content_of(const char* file);

// Null when the file is something else.
std::unique_ptr<DTObject> read_picture(const char* file);
// Where a system has lost its "webp.datatype" (libraries.hpp), it reads pictures again once the datatype's two files
// are in their places, and this was called. Gives a command's return code.
std::int32_t refresh_datatypes();
std::unique_ptr<DTObject> read_sound(const char* file, const SoundTags& tags);

}  // namespace host
