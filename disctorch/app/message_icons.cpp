/*
 * Draws the picture of a message box: a coloured disc with a white sign on it. PictureOf picks a
 * row of its table, fills the disc, and lets the row's function draw a shape or DrawLetter write a
 * character. The shapes are placed relative to kX and kY, so they move with the disc, but the
 * letter's rectangle does not.
 */
#include "message_icons.h"

#include "platform/ui/draw/smooth.h"

namespace disctorch {
namespace {

using namespace ui;

constexpr TColor kRed = Hex(0xDC2626);
constexpr TColor kAmber = Hex(0xE59A17);
constexpr TColor kBlue = Hex(0x2563EB);
constexpr TColor kGreen = Hex(0x16A34A);
constexpr TColor kGrey = Hex(0x6B7280);

// The disc on which the signs are drawn, and its centre.
constexpr double kX = 30;
constexpr double kY = 42;
constexpr double kRadius = 24;

TRectF Around(double x, double y, double radius)
{
    return {x - radius, y - radius, x + radius, y + radius};
}

void DrawLetter(TCanvas& canvas, const char* letter)
{
    canvas.Font = TFont{"Tahoma", -34, fsBold, clWhite};
    // The middle of this rectangle is 30, 42, the centre of the disc; it must change together with
    // kX and kY.
    canvas.TextRect({0, 0, 60, 84}, letter, {.horizontal = taCenter, .vertical = taVerticalCenter});
}

void DrawCross(TSmoothCanvas& drawing)
{
    drawing.MoveTo({kX - 8, kY - 8}).LineTo({kX + 8, kY + 8});
    drawing.MoveTo({kX + 8, kY - 8}).LineTo({kX - 8, kY + 8}).Stroke(clWhite, 5);
}

void DrawTick(TSmoothCanvas& drawing)
{
    drawing.MoveTo({kX - 10, kY + 1}).LineTo({kX - 3, kY + 8}).LineTo({kX + 11, kY - 8}).Stroke(clWhite, 5);
}

void DrawAlarmedFace(TSmoothCanvas& drawing)
{
    drawing.Ellipse(Around(kX - 8, kY - 6, 3.5)).Ellipse(Around(kX + 8, kY - 6, 3.5));
    drawing.Ellipse({kX - 6, kY + 3, kX + 6, kY + 16}).Fill(clWhite);
}

void DrawPadlock(TSmoothCanvas& drawing)
{
    drawing.RoundRect({kX - 6, kY - 13, kX + 6, kY + 8}, 6).Stroke(clWhite, 3.5);
    // Starts afresh so that the fill does not include the shackle's outline. The body is drawn
    // second and hides the shackle's lower part, leaving the arch above kY - 3.
    drawing.NewPath();
    drawing.RoundRect({kX - 11, kY - 3, kX + 11, kY + 12}, 2).Fill(clWhite);
}

}

TBitmap PictureOf(MessageIcon icon)
{
    // Rows follow the order of MessageIcon from kWarningIcon to kDoneIcon. A row has either a
    // function or a letter.
    struct {
        TColor color;
        void (*draw)(TSmoothCanvas&);
        const char* letter;
    } const kSigns[] = {
        {kAmber, nullptr, "!"},
        {kRed, DrawCross, ""},
        {kBlue, nullptr, "?"},
        {kAmber, DrawAlarmedFace, ""},
        {kGrey, DrawPadlock, ""},
        {kGreen, DrawTick, ""},
    };
    bool const known = icon >= kWarningIcon && icon <= kDoneIcon;
    // A value outside the range gets the first row, the warning sign.
    auto const& sign = kSigns[known ? icon - kWarningIcon : 0];
    TBitmap picture(60, 85);
    TCanvas canvas(picture);
    {
        TSmoothCanvas drawing(canvas);
        drawing.Ellipse(Around(kX, kY, kRadius)).Fill(sign.color);
        // Without a new path the sign's stroke or fill would take in the disc as well.
        drawing.NewPath();
        if (sign.draw)
            sign.draw(drawing);
    }
    DrawLetter(canvas, sign.letter);
    return picture;
}

}
