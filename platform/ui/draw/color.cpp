#include "color.h"

#include <algorithm>
#include <cstddef>
#include <iterator>

namespace ui {
namespace {

// By their numbers. Windows look the same on every desktop.
constexpr TColor kSystemColors[] = {
    Hex(0xD4D0C8), // scroll bar
    Hex(0x3A6EA5), // background
    Hex(0x0A246A), // active caption
    Hex(0x808080), // inactive caption
    Hex(0xD4D0C8), // menu
    Hex(0xFFFFFF), // window
    Hex(0x000000), // window frame
    Hex(0x000000), // menu text
    Hex(0x000000), // window text
    Hex(0xFFFFFF), // caption text
    Hex(0xD4D0C8), // active border
    Hex(0xD4D0C8), // inactive border
    Hex(0x808080), // application work space
    Hex(0x0A246A), // highlight
    Hex(0xFFFFFF), // highlight text
    Hex(0xD4D0C8), // button face
    Hex(0x808080), // button shadow
    Hex(0x808080), // grey text
    Hex(0x000000), // button text
    Hex(0xD4D0C8), // inactive caption text
    Hex(0xFFFFFF), // button highlight
    Hex(0x404040), // dark shadow
    Hex(0xD4D0C8), // light
    Hex(0x000000), // hint text
    Hex(0xFFFFE1), // hint background
    Hex(0xB5B5B5), // (unused)
    Hex(0x000080), // hot light
    Hex(0xA6CAF0), // active caption's second colour
    Hex(0xC0C0C0), // inactive caption's second colour
    Hex(0x0A246A), // menu highlight
    Hex(0xD4D0C8), // menu bar
};

}

TColor ColorToRGB(TColor color)
{
    auto const kind = static_cast<uint32_t>(color) >> 24;
    auto const number = static_cast<size_t>(color & 0xFFFFFF);
    bool const system = kind == 0xFF || kind == 0x80;
    return system && number < std::size(kSystemColors) ? kSystemColors[number] : color;
}

uint32_t ToPixel(TColor color)
{
    TColor const rgb = ColorToRGB(color);
    return 0xFF000000u | RedOf(rgb) << 16 | GreenOf(rgb) << 8 | BlueOf(rgb);
}

TColor ColorChannelsChange(TColor color, int delta)
{
    TColor const rgb = ColorToRGB(color);
    auto const change = [&](int channel) { return std::clamp(channel + delta, 0, 255); };
    return Rgb(change(RedOf(rgb)), change(GreenOf(rgb)), change(BlueOf(rgb)));
}

}
