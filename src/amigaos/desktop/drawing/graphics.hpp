// What the program calls of graphics: drawing with pens into bitmaps, those of its windows and
// those that it makes.
//
// Positions are those of the bitmap; what would fall beside it isn't drawn. Rectangles name their
// last row and column. What is drawn on a window is seen after the next copy to it, the unlocking
// of its layer, or the next wait.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// --- colours ---

struct ColorMap {
    ColorMap() = default;
    ColorMap(const ColorMap&) = delete;
    ColorMap& operator=(const ColorMap&) = delete;
    virtual ~ColorMap() = default;

    std::uint32_t Count = 256;  // of its pens
};

enum pen_precision { PRECISION_EXACT, PRECISION_IMAGE };

struct BestPenTags {
    pen_precision OBP_Precision = PRECISION_IMAGE;
    // Rather no pen than one that is far off.
    bool OBP_FailIfBad = false;
};

// The pen for a colour, whose components have 32 bits: one that is already there and near enough,
// else a new one, else the nearest. -1 for none. Each that is obtained has to be released.
std::int32_t ObtainBestPen(ColorMap* colours, std::uint32_t red, std::uint32_t green, std::uint32_t blue,
                           const BestPenTags& tags = {});

inline constexpr std::int32_t ANY_PEN = -1;
inline constexpr std::uint32_t PEN_EXCLUSIVE = 1;
inline constexpr std::uint32_t PEN_NO_SETCOLOR = 2;
// A certain pen or any free one, for itself or shared. Its colour is set unless the flags say no.
std::int32_t ObtainPen(ColorMap* colours, std::int32_t pen, std::uint32_t red, std::uint32_t green, std::uint32_t blue,
                       std::uint32_t flags);
void ReleasePen(ColorMap* colours, std::int32_t pen);

struct RGB32 {
    std::uint32_t red;
    std::uint32_t green;
    std::uint32_t blue;
};
// The colours of some pens in a row, with 32 bits for each component.
void GetRGB32(const ColorMap* colours, std::uint32_t first, std::uint32_t count, RGB32* table);

// --- bitmaps ---

struct BitMap;

// As deep as asked, and of the same make as the friend: it can be copied there.
BitMap* AllocBitMap(std::int32_t width, std::int32_t height, std::uint32_t depth, std::uint32_t flags,
                    const BitMap* friend_bitmap);
void FreeBitMap(BitMap* bitmap);

enum bitmap_attribute { BMA_DEPTH, BMA_WIDTH, BMA_HEIGHT };
std::uint32_t GetBitMapAttr(const BitMap* bitmap, bitmap_attribute attribute);

// Copying and drawing are done when their calls return.
inline void WaitBlit() {}

// --- fonts ---

inline constexpr std::uint8_t FSF_UNDERLINED = 1;
inline constexpr std::uint8_t FSF_BOLD = 2;
inline constexpr std::uint8_t FSF_ITALIC = 4;
inline constexpr std::uint8_t FPF_DESIGNED = 1;

struct TextAttr {
    std::string ta_Name;
    std::uint16_t ta_YSize = 0;
    std::uint8_t ta_Flags = 0;
};

struct TextFont {
    TextFont() = default;
    TextFont(const TextFont&) = delete;
    TextFont& operator=(const TextFont&) = delete;
    virtual ~TextFont() = default;

    std::string ln_Name;
    std::uint16_t tf_YSize = 0;     // of a line, from the top of the highest letter
    std::uint16_t tf_Baseline = 0;  // rows above the one that letters stand on
};

// What `OpenDiskFont` (diskfont.hpp) opened.
void CloseFont(TextFont* font);

// --- drawing ---

// Makes a bitmap a window's: whoever draws there lets it show the change.
struct Layer {
    virtual void show_changes() = 0;

protected:
    ~Layer() = default;
};

void LockLayerRom(Layer* layer);
// Shows what was drawn since the last time.
void UnlockLayerRom(Layer* layer);

// JAM1: only the letters themselves are drawn, nothing behind them.
enum draw_mode : std::uint8_t { JAM1 };

struct RastPort {
    ::BitMap* BitMap = nullptr;
    ::Layer* Layer = nullptr;  // null for a bitmap that is no window's
    TextFont* Font = nullptr;
    std::int32_t FgPen = 1;
    std::uint8_t AlgoStyle = 0;
    std::int32_t cp_x = 0;
    std::int32_t cp_y = 0;
};

// Puts everything to its beginning, with the screen's font.
void InitRastPort(RastPort* port);
void SetAPen(RastPort* port, std::int32_t pen);
void SetBPen(RastPort* port, std::int32_t pen);
void SetDrMd(RastPort* port, draw_mode mode);
void Move(RastPort* port, std::int32_t x, std::int32_t y);
void RectFill(RastPort* port, std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom);
void WritePixel(RastPort* port, std::int32_t x, std::int32_t y);
// Pen numbers, a byte each, in rows of `bytes_per_row`.
void WriteChunkyPixels(RastPort* port, std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom,
                       const std::uint8_t* pens, std::int32_t bytes_per_row);

// Text is in the display charset. It is as wide as its characters together, and the position
// moves by exactly that. It stands on the position's row.
void SetFont(RastPort* port, TextFont* font);
// Gives the styles that the font can have. The mask says which of them to change.
std::uint32_t SetSoftStyle(RastPort* port, std::uint32_t style, std::uint32_t mask);
std::int32_t TextLength(RastPort* port, std::string_view text);
void Text(RastPort* port, std::string_view text);

// A plain copy.
inline constexpr std::uint8_t MINTERM_COPY = 0xC0;
void BltBitMap(const BitMap* from, std::int32_t from_x, std::int32_t from_y, BitMap* to, std::int32_t to_x,
               std::int32_t to_y, std::int32_t width, std::int32_t height, std::uint8_t minterm);
// Onto a window it is seen at once.
void BltBitMapRastPort(const BitMap* from, std::int32_t from_x, std::int32_t from_y, RastPort* to, std::int32_t to_x,
                       std::int32_t to_y, std::int32_t width, std::int32_t height, std::uint8_t minterm);

// --- display modes ---

struct ViewPort {
    ::ColorMap* ColorMap = nullptr;
    std::int32_t pixel_ratio = 10;  // a pixel's height in tenths of its width
};

inline constexpr std::uint32_t INVALID_ID = 0xFFFFFFFF;
inline constexpr std::uint32_t MONITOR_ID_MASK = 0xFFFF1000;
// Modes of graphics cards have higher numbers.
inline constexpr std::uint32_t DBLPAL_MONITOR_ID = 0x000A1000;

std::uint32_t GetVPModeID(const ViewPort* view);

// DTAG_DISP: how large a pixel is, in ticks to the right and down. False for an unknown mode.
struct DisplayInfo {
    std::int32_t resolution_x = 0;
    std::int32_t resolution_y = 0;
};
bool GetDisplayInfoData(std::uint32_t mode, DisplayInfo* info);
