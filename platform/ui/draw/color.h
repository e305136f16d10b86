#pragma once
// Colours as controls and skin files store them: 0x00BBGGRR, or 0xFF000000 and the number of a system colour.

#include <cstdint>

namespace ui {

using TColor = int32_t;

constexpr TColor SystemColor(int number)
{
    return static_cast<TColor>(0xFF000000u | static_cast<uint32_t>(number));
}
constexpr TColor Rgb(int red, int green, int blue)
{
    return red | green << 8 | blue << 16;
}
// 0xRRGGBB, as designers write it.
constexpr TColor Hex(uint32_t rgb)
{
    return Rgb(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255);
}

inline constexpr TColor clScrollBar = SystemColor(0);
inline constexpr TColor clBackground = SystemColor(1);
inline constexpr TColor clActiveCaption = SystemColor(2);
inline constexpr TColor clInactiveCaption = SystemColor(3);
inline constexpr TColor clMenu = SystemColor(4);
inline constexpr TColor clWindow = SystemColor(5);
inline constexpr TColor clWindowFrame = SystemColor(6);
inline constexpr TColor clMenuText = SystemColor(7);
inline constexpr TColor clWindowText = SystemColor(8);
inline constexpr TColor clCaptionText = SystemColor(9);
inline constexpr TColor clActiveBorder = SystemColor(10);
inline constexpr TColor clInactiveBorder = SystemColor(11);
inline constexpr TColor clAppWorkSpace = SystemColor(12);
inline constexpr TColor clHighlight = SystemColor(13);
inline constexpr TColor clHighlightText = SystemColor(14);
inline constexpr TColor clBtnFace = SystemColor(15);
inline constexpr TColor clBtnShadow = SystemColor(16);
inline constexpr TColor clGrayText = SystemColor(17);
inline constexpr TColor clBtnText = SystemColor(18);
inline constexpr TColor clInactiveCaptionText = SystemColor(19);
inline constexpr TColor clBtnHighlight = SystemColor(20);
inline constexpr TColor cl3DDkShadow = SystemColor(21);
inline constexpr TColor cl3DLight = SystemColor(22);
inline constexpr TColor clInfoText = SystemColor(23);
inline constexpr TColor clInfoBk = SystemColor(24);
inline constexpr TColor clHotLight = SystemColor(26);
inline constexpr TColor clMenuHighlight = SystemColor(29);
inline constexpr TColor clMenuBar = SystemColor(30);

inline constexpr TColor clNone = 0x1FFFFFFF;
inline constexpr TColor clDefault = 0x20000000;
inline constexpr TColor clBlack = 0;
inline constexpr TColor clWhite = 0xFFFFFF;
inline constexpr TColor clRed = 0x0000FF;
inline constexpr TColor clBlue = 0xFF0000;
inline constexpr TColor clGray = 0x808080;
inline constexpr TColor clSilver = 0xC0C0C0;
inline constexpr TColor clFuchsia = 0xFF00FF;

// Of selected text.
struct TSelectionColors {
    TColor text = clHighlightText;
    TColor ground = clHighlight;
    bool operator==(const TSelectionColors&) const = default;
};

// The plain colour of a system colour, also of the form 0x80000000 that older files hold; others come back as they are.
TColor ColorToRGB(TColor color);
// The same as an opaque pixel of a bitmap.
uint32_t ToPixel(TColor color);

// Adds to each of red, green and blue, as far as there is room: a lighter or darker shade.
TColor ColorChannelsChange(TColor color, int delta);

constexpr int RedOf(TColor rgb)
{
    return rgb & 255;
}
constexpr int GreenOf(TColor rgb)
{
    return rgb >> 8 & 255;
}
constexpr int BlueOf(TColor rgb)
{
    return rgb >> 16 & 255;
}

}
