/*
 * Passes the datatype calls on to the object that a picture or sound reader has made of a file.
 * NewDTObject hands it over to the caller, who gives it back with DisposeDTObject. What a kind of
 * object doesn't override answers null or false.
 */
#include "datatypes.hpp"

#include <array>
#include <cstdio>

#include "datatype.hpp"
#include "newlib.hpp"

std::vector<std::uint8_t> host::content_of(const char* name)
{
    std::vector<std::uint8_t> content;
    std::FILE* const file = newlib::fopen(name, "r");
    if (file == nullptr)
        return content;
    std::array<std::uint8_t, 16384> piece;
    // A failed read ends this like the end of the file does, and what came before it is returned.
    while (const std::size_t count = std::fread(piece.data(), 1, piece.size(), file))
        content.insert(content.end(), piece.begin(), piece.begin() + static_cast<std::ptrdiff_t>(count));
    std::fclose(file);
    return content;
}

DTObject* NewDTObject(const char* file, datatype_group group, const SoundTags& tags)
{
    return (group == GID_PICTURE ? host::read_picture(file) : host::read_sound(file, tags)).release();
}

void DisposeDTObject(DTObject* object)
{
    delete object;
}

const BitMapHeader* GetDTAttrs(const DTObject* object)
{
    return object->header();
}

bool DoDTMethod(DTObject* object, const ReadPixels& request)
{
    return object->read(request);
}

bool DoDTMethod(DTObject* object, sound_trigger trigger)
{
    return object->trigger(trigger);
}
