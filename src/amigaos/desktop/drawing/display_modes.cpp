// A mode's number says how high its pixels are, since nothing else is asked about it.
#include "graphics.hpp"

namespace {

constexpr std::uint32_t graphics_card = 0x50001000;
constexpr std::uint32_t own_chips = 0x00021000;
constexpr std::uint32_t ratio_mask = 0xFFF;
constexpr std::int32_t square = 10;

}  // namespace

std::uint32_t GetVPModeID(const ViewPort* view)
{
    return view->pixel_ratio == square ? graphics_card : own_chips | static_cast<std::uint32_t>(view->pixel_ratio);
}

bool GetDisplayInfoData(std::uint32_t mode, DisplayInfo* info)
{
    if (mode == graphics_card) {
        *info = {square, square};
        return true;
    }
    *info = {square, static_cast<std::int32_t>(mode & ratio_mask)};
    return (mode & ~ratio_mask) == own_chips;
}
