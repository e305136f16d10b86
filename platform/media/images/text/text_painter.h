#pragma once
// Draws texts of any writing, from left to right or from right to left. Needs no window system; each painter belongs to
// one thread.

#include "platform/media/images/drawing/layer.h"

#include <string>

namespace images {

// 0x00BBGGRR and from 0, not seen, to 255.
struct Ink {
    int32_t color = 0;
    int32_t alpha = 255;
};

enum class Align { Begin, Middle, End };

// Sizes are shares of the picture's height.
struct TextStyle {
    std::string text;
    std::string font = "Arial";
    double size = 0.1;
    double angle = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    Align across = Align::Middle;
    Align down = Align::Middle;
    // Where the text stands and breaks into lines.
    Part area;

    // One colour, or from the first to the second one in a direction.
    enum class Fill { Plain, ToTheRight, Down, DownToTheRight, DownToTheLeft };
    Fill fill = Fill::Plain;
    Ink first;
    Ink second;
    // A picture instead of the colours, with premultiplied alpha; tiled, or as large as the text.
    Frame texture;
    bool tiled = false;

    // The distances are shares of the letters' size.
    bool shadow = false;
    Ink shadow_ink;
    double shadow_right = 0;
    double shadow_down = 0;
    double shadow_blur = 0;
    bool edge = false;
    Ink edge_ink;
    double edge_width = 0;
};

// The text on a transparent picture of that size, with premultiplied alpha. Nothing when there is no room.
Frame PaintText(const TextStyle& style, int32_t width, int32_t height, double shape);

}
