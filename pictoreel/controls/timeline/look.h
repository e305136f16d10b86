#pragma once
// How the timeline looks: from its skin, where that has a record for a part, else in the colours below.

#include "markers.h"
#include "rows.h"

namespace pictoreel::look {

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

// Lines across the tracks.
struct LineColors {
    TColor cursor = Hex(0xdc2626);
    TColor move_cursor = Hex(0x16a34a);
    TColor guide = kAccent;
    TColor marker = kAccent;
    TColor active_marker = Hex(0xd97706);
    TColor fixed_marker = kFaintText;
    TColor frame = kAccent; // around the place of a clip that is moved

    TColor Of(const TKIVMarkers3& markers, int index) const;
};
LineColors LinesOf(const TKIVTimeLine3* timeline);
void PaintFrame(TCanvas& canvas, const TRect& rect, TColor color);

void PaintBackground(TCanvas& canvas, const TKIVTimeLine3& timeline, const TRect& rect);
void PaintText(TCanvas& canvas, const TKIVDrawItem3& item, const TRect& rect, TKVZAlignStyle alignment);

// Rows without their contents.
void PaintTrack(TCanvas& canvas, const TKIVLine3& track, const TRect& rect);
void PaintGroup(TCanvas& canvas, const TKIVLineGroup3& group, const TRect& rect);
TSize ExpandButtonSize(const TKIVLineGroup3& group);
// Between a track's edges and its clips.
struct Margins {
    int top = 2;
    int bottom = 3;
};
Margins ClipMargins(const TKIVLine3& track);

void PaintClip(TCanvas& canvas, const TKIVSelection3& clip, const TRect& rect, const TRect& view);
// Where the clip lies over another one, which shows through.
void PaintOverlap(TCanvas& canvas, const TKIVSelection3& clip, const TRect& overlap);
TColor FadeColor(const TKIVSelection3& clip);
struct CurveColors {
    TColor line;
    TColor point;
};
CurveColors ColorsOf(const TKIVEnvelope3& curve, const TKIVSelection3& clip);

}
