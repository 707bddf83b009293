/*
 * Makes, frees and measures bitmaps, and copies rectangles between them. A copy is first cut to
 * what both bitmaps have, then carried over row by row, and at last noted in the target. A copy
 * through a RastPort goes the same way and then lets the layer, if there is one, show it at once.
 */
#include <cstring>
#include <new>

#include "bitmap.hpp"

namespace {

// The part of a copy that both bitmaps have.
struct copied_part {
    host::area from;
    host::area to;
};

// Cuts at the source's edges, moves what is left to the target, cuts there, and carries that
// result back, so that both areas have the same size. From x -5 to x 0 with a width of 20, the
// copy takes 15 columns from 0 and puts them at 5.
copied_part common_part(const BitMap& from, std::int32_t from_x, std::int32_t from_y, const BitMap& to,
                        std::int32_t to_x, std::int32_t to_y, std::int32_t width, std::int32_t height)
{
    const host::area source = host::area{from_x, from_y, width, height}.meeting(from.whole());
    const host::area moved{source.x - from_x + to_x, source.y - from_y + to_y, source.width, source.height};
    const host::area target = moved.meeting(to.whole());
    return {{target.x - to_x + from_x, target.y - to_y + from_y, target.width, target.height}, target};
}

}  // namespace

BitMap* AllocBitMap(std::int32_t width, std::int32_t height, std::uint32_t depth, std::uint32_t /*flags*/,
                    const BitMap* friend_bitmap)
{
    // As large as a blitter's numbers go.
    constexpr std::int32_t largest = 32767;
    if (width < 1 || height < 1 || width > largest || height > largest)
        return nullptr;
    // The colours are shared with the friend, not copied, so they have to outlive this bitmap.
    // Without a friend there are none, and every pen draws as colour 0.
    const ColorMap* const colours = friend_bitmap != nullptr ? friend_bitmap->colours : nullptr;
    const bool is_cybergraphics = friend_bitmap != nullptr && friend_bitmap->is_cybergraphics;
    try {
        return new BitMap(width, height, depth, colours, is_cybergraphics);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

void FreeBitMap(BitMap* bitmap)
{
    delete bitmap;
}

std::uint32_t GetBitMapAttr(const BitMap* bitmap, bitmap_attribute attribute)
{
    switch (attribute) {
        case BMA_WIDTH:
            return static_cast<std::uint32_t>(bitmap->whole().width);
        case BMA_HEIGHT:
            return static_cast<std::uint32_t>(bitmap->whole().height);
        case BMA_DEPTH:
            break;
    }
    return bitmap->depth;
}

void BltBitMap(const BitMap* from, std::int32_t from_x, std::int32_t from_y, BitMap* to, std::int32_t to_x,
               std::int32_t to_y, std::int32_t width, std::int32_t height, std::uint8_t /*minterm*/)
{
    const copied_part part = common_part(*from, from_x, from_y, *to, to_x, to_y, width, height);
    if (part.to.is_empty())
        return;
    const auto columns = static_cast<std::size_t>(part.to.width);
    // A bitmap can be moved within itself, so nothing may be overwritten before it is copied.
    const bool is_upwards = from != to || part.to.y <= part.from.y;
    for (int i = 0; i < part.to.height; ++i) {
        // Moved down by one row, the last row has to go first: row 0 would otherwise overwrite row
        // 1 before that was read.
        const int row = is_upwards ? i : part.to.height - 1 - i;
        const auto source = from->row(part.from.y + row).subspan(static_cast<std::size_t>(part.from.x), columns);
        std::uint32_t* const target = &to->row(part.to.y + row)[static_cast<std::size_t>(part.to.x)];
        // In a move to the side within one bitmap, source and target overlap in the same row,
        // which memcpy doesn't allow.
        std::memmove(target, source.data(), source.size_bytes());
    }
    to->note_change(part.to);
    to->note_copy(*from, part.from, part.to.x, part.to.y);
}

void BltBitMapRastPort(const BitMap* from, std::int32_t from_x, std::int32_t from_y, RastPort* to, std::int32_t to_x,
                       std::int32_t to_y, std::int32_t width, std::int32_t height, std::uint8_t minterm)
{
    BltBitMap(from, from_x, from_y, to->BitMap, to_x, to_y, width, height, minterm);
    if (to->Layer != nullptr)
        to->Layer->show_changes();
}

void LockLayerRom(Layer* /*layer*/) {}

void UnlockLayerRom(Layer* layer)
{
    // The layer must not be null here, unlike a RastPort's in a copy.
    layer->show_changes();
}
