// What the program calls of datatypes: reading a picture, playing a sound file. Pictures are
// WebP; the program reads its other ones by itself.
#pragma once

#include <cstdint>

enum datatype_group { GID_PICTURE, GID_SOUND };

struct SoundTags {
    std::uint32_t SDTA_SignalBitMask = 0;  // raised when the sound has ended by itself
    std::uint32_t SDTA_Cycles = 1;
};

struct DTObject;
// Null when no datatype of the group reads the file.
DTObject* NewDTObject(const char* file, datatype_group group, const SoundTags& tags = {});
void DisposeDTObject(DTObject* object);

enum picture_masking { mskNone, mskHasAlpha };

struct BitMapHeader {
    std::uint32_t bmh_Width = 0;
    std::uint32_t bmh_Height = 0;
    picture_masking bmh_Masking = mskNone;
};
// PDTA_BitMapHeader. Nothing is decoded for it: a small file can claim a size of gigabytes. Null
// for a sound.
const BitMapHeader* GetDTAttrs(const DTObject* object);

// PDTM_READPIXELARRAY of the whole picture with PBPAFMT_ARGB: four bytes for a pixel, alpha
// first. False when the picture can't be decoded.
struct ReadPixels {
    std::uint8_t* pixels = nullptr;
    std::uint32_t bytes_per_row = 0;
};
bool DoDTMethod(DTObject* object, const ReadPixels& request);

// DTM_TRIGGER. False when the sound can't be played. One plays at a time: the next one ends it.
enum sound_trigger { STM_PLAY, STM_STOP };
bool DoDTMethod(DTObject* object, sound_trigger trigger);
