#include "look.h"

#include "platform/ui/draw/smooth.h"

namespace pictoreel::look {

ClipColors ColorsOf(const TKIVSelection3& clip)
{
    constexpr ClipColors kDisabled{Hex(0xeceff3), Hex(0xc9ced6), Hex(0xa3aab5)};
    constexpr ClipColors kColors[] = {
        {Hex(0xdbe7fe), Hex(0x93b4f5), Hex(0x2563eb)},
        {Hex(0xfde9c8), Hex(0xe7b65c), Hex(0xb45309)},
        {Hex(0xd3f0df), Hex(0x79c79a), Hex(0x2f8f5b)},
    };
    return clip.Enabled() ? kColors[clip.Look()] : kDisabled;
}

TColor MarkerColor(const TKIVMarkers3& markers, int index)
{
    if (index == markers.ActivedMarker())
        return Hex(0xd97706);
    return markers[index]->Fixed ? kFaintText : kAccent;
}

void DashedLine(TCanvas& canvas, int x, int top, int bottom, int dash, TColor color)
{
    if (dash < 1)
        canvas.FillRect({x, top, x + 1, bottom}, color);
    else
        for (int y = top; y < bottom; y += 2 * dash)
            canvas.FillRect({x, y, x + 1, y + dash}, color);
}

void PaintClip(TCanvas& canvas, const TRect& rect, const TRect& view, const ClipColors& colors, bool selected)
{
    constexpr double kRadius = 4;
    double const width = selected ? 2 : 1, inset = width / 2;
    double const left = std::max(rect.left, view.left - 10) + inset;
    double const right = std::min(rect.right, view.right + 10) - inset;
    TSmoothCanvas(canvas)
        .RoundRect({left, view.top + inset, right, view.bottom - inset}, std::min(kRadius, (right - left) / 2))
        .Fill(colors.inside)
        .Stroke(selected ? kAccent : colors.frame, width);
}

void PaintOverlap(TCanvas& canvas, const TRect& overlap, const ClipColors& colors, float opacity)
{
    if (overlap.Empty() || opacity >= 1)
        return;
    TRectF const area{static_cast<double>(overlap.left), static_cast<double>(overlap.top),
        static_cast<double>(overlap.right), static_cast<double>(overlap.bottom)};
    TSmoothCanvas smooth(canvas);
    smooth.RoundRect(area, 0).Fill(colors.frame, static_cast<int>(128 * (1 - std::abs(opacity))));
    smooth.NewPath();
    smooth.MoveTo({area.left, area.bottom}).LineTo({area.right, area.top}).Stroke(colors.curve, 1);
}

void PaintFrame(TCanvas& canvas, const TRect& rect)
{
    if (rect.Empty())
        return;
    canvas.FrameRect(rect, kAccent);
    canvas.FrameRect(rect.Inset(1), kAccent);
}

}
