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
std::unique_ptr<DTObject> read_sound(const char* file, const SoundTags& tags);

}  // namespace host
