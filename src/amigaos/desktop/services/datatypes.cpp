#include "datatypes.hpp"

#include "datatype.hpp"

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
