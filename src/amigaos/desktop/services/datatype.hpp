// What a datatype makes of a file.
#pragma once

#include <memory>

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

// Null when the file is something else.
std::unique_ptr<DTObject> read_picture(const char* file);
std::unique_ptr<DTObject> read_sound(const char* file, const SoundTags& tags);

}  // namespace host
