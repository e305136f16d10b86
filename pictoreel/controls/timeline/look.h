#pragma once
// How the timeline looks: its colours, and the shapes that its parts share.

#include "clip.h"
#include "markers.h"
#include "platform/ui/draw/canvas.h"

namespace pictoreel {

namespace look {

inline constexpr TColor kBack = Hex(0xffffff);
inline constexpr TColor kHeader = Hex(0xf3f4f6);
inline constexpr TColor kSelectedHeader = Hex(0xdbe7fe);
inline constexpr TColor kFrame = Hex(0xd5dae2);
inline constexpr TColor kTrack = Hex(0xf8f9fb);
inline constexpr TColor kSelectedTrack = Hex(0xeff4fe);
inline constexpr TColor kText = Hex(0x24292f);
inline constexpr TColor kFaintText = Hex(0x6b7280);
inline constexpr TColor kDisabledText = Hex(0xa3aab5);
inline constexpr TColor kTick = Hex(0x9aa3b2);
inline constexpr TColor kAccent = Hex(0x2563eb);
inline constexpr TColor kCursor = Hex(0xdc2626);
inline constexpr TColor kPlaying = Hex(0x16a34a);
inline constexpr TColor kSmallArea = Hex(0xfde9c8);
inline constexpr TColor kBigArea = Hex(0xd3f0df);
inline constexpr TColor kCritical = Hex(0xdc2626);

struct ClipColors {
    TColor inside;
    TColor frame;
    TColor curve;
};
ClipColors ColorsOf(const TKIVSelection3& clip);
TColor MarkerColor(const TKIVMarkers3& markers, int index);

// Dashes and gaps of one length, from the top on; one without a length is solid.
void DashedLine(TCanvas& canvas, int x, int top, int bottom, int dash, TColor color);
// Clips are wider than any picture when the view is small; only what lies near the view is drawn.
void PaintClip(TCanvas& canvas, const TRect& rect, const TRect& view, const ClipColors& colors, bool selected);
// Where one clip lies over another.
void PaintOverlap(TCanvas& canvas, const TRect& overlap, const ClipColors& colors, float opacity);
void PaintFrame(TCanvas& canvas, const TRect& rect); // where a clip will be

}

}
