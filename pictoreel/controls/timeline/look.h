#pragma once
// How the timeline looks: from its skin, where that has a record for a part, else in the suite's colours.

#include "common/skin/palette/palette.h"
#include "markers.h"
#include "rows.h"

namespace pictoreel::look {

// Lines across the tracks.
struct LineColors {
    TColor cursor = skin::kCursor;
    TColor move_cursor = skin::kPlaying;
    TColor guide = skin::kAccent;
    TColor marker = skin::kAccent;
    TColor active_marker = skin::kActiveMarker;
    TColor fixed_marker = skin::kMutedText;
    TColor frame = skin::kAccent; // around the place of a clip that is moved

    TColor Of(const TKIVMarkers3& markers, int index) const;
};
LineColors LinesOf(const TKIVTimeLine3* timeline);
void PaintFrame(TCanvas& canvas, const TRect& rect, TColor color);

void PaintBackground(TCanvas& canvas, const TKIVTimeLine3& timeline, const TRect& rect);
void PaintText(TCanvas& canvas, const TKIVDrawItem3& item, const TRect& rect, TKVZAlignStyle alignment);

// Rows without their contents.
void PaintTrack(TCanvas& canvas, const TKIVLine3& track, const TRect& rect);
void PaintGroup(TCanvas& canvas, const TKIVLineGroup3& group, const TRect& rect);
// How far its picture reaches up below the row before it, so that their lines meet.
int DrawOffset(const TKIVBaseLine3& row);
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
