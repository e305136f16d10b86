// Where the parts of a trim bar lie, and how they are drawn: from a skin or without one.

#include "trim_bar.h"

#include "platform/ui/draw/picture_effects.h"
#include "platform/ui/draw/smooth.h"

namespace pictoreel {
namespace {

// These colours are used only when there is no skin: for the body between two fades, and for the
// outline and fill of a thumb that is dragged or has the focus.
constexpr TColor kFadedBody = Rgb(0, 128, 0);
constexpr TColor kThumbLine = Rgb(0, 0, 128);
constexpr TColor kDraggedThumb = Rgb(133, 147, 181);
constexpr TColor kFocusedThumb = Rgb(182, 189, 210);

}

// A null result means that there is no skin; the places below are then worked out from the
// control's own size.
const TKVZMultyTrimSkinData* TKVZMultyTrim::GetSkinData() const
{
    return Record<TKVZMultyTrimSkinData>();
}

void TKVZMultyTrim::CalcSize(int& width, int& height) const
{
    auto* const skin = GetSkinData();
    // Both scales share one skin picture, so the height is that of the picture, plus a second
    // track, plus the gap between them. A picture 40 high with a track from 10 to 30 and a gap of
    // 15 gives 75. The width stays as the caller passed it.
    if (skin && ShowZoom)
        height = skin->SkinRect->Height() + skin->TrackArea->Height() + skin->YBetweenScale;
    else
        TspSkinCustomControl::CalcSize(width, height);
}

// Places.

TRect TKVZMultyTrim::ScaleRect(Scale scale) const
{
    if (!ShowZoom)
        return ClientRect();
    auto* const skin = GetSkinData();
    if (scale == kWhole)
        return {0, 0, Width(), skin ? skin->TrackArea->bottom : Height() / 3};
    // The second scale shows the picture from the track's top downwards. In a control 75 high,
    // with a picture of 40 and a track from 10 to 30, it begins at 75 - 30 = 45, which leaves the
    // 15 pixels of YBetweenScale below the first scale's end at 30. Without a skin each scale has
    // a third of the height, and the middle third is left for the zoom area and its link.
    return {
        0, skin ? Height() - (skin->SkinRect->Height() - skin->TrackArea->top) : Height() * 2 / 3, Width(), Height()};
}

// The second scale of a skin begins with its track.
int TKVZMultyTrim::Shift(Scale scale) const
{
    auto* const skin = GetSkinData();
    // Added to a y of the first scale, this gives the same place in the second one: with a scale
    // that begins at 45 and a skin's track at 10 it is 35.
    return scale == kWhole ? 0 : ScaleRect(kZoomed).top - (skin ? skin->TrackArea->top : 0);
}

int TKVZMultyTrim::ThumbWidth() const
{
    if (auto* const skin = GetSkinData())
        return ThumbType == ttTop ? skin->SmallButtonRect->Width() : skin->ButtonRect->Width();
    // Half of a scale's height; with two scales each has a third of the control, hence the sixth.
    return Height() / (ShowZoom ? 6 : 2);
}

TRect TKVZMultyTrim::TrackRect(Scale scale) const
{
    TRect track;
    if (auto* const skin = GetSkinData()) {
        track = skin->TrackArea;
        // The margins beside the track are taken as equal. A picture 100 wide with a track of 80
        // leaves 10 on each side, so in a control 300 wide the track ends at 290.
        track.right = Width() - (skin->SkinRect->Width() - track.Width()) / 2;
        if (!ShowZoom)
            track.bottom += Height() - skin->SkinRect->Height(); // as the picture stretches
    } else {
        // Half a thumb and two pixels more keep the thumb inside the control at both ends of the
        // range. In a control 40 high with one scale the thumb is 20 wide and the margin 12, so at
        // the least value it covers 2 to 22.
        int const margin = ThumbWidth() / 2 + 2;
        int const top = (ScaleRect(kWhole).Height() - SizeSelectBar) / 2;
        track = {margin, top, Width() - margin, top + SizeSelectBar};
    }
    return track.Moved(0, Shift(scale));
}

TRect TKVZMultyTrim::ThumbPlace(Scale scale) const
{
    int const x = ValueToX(value_, scale), width = ThumbWidth();
    if (auto* const skin = GetSkinData())
        return ThumbType == ttTop ? TRect::Around({x, skin->YForThumb + Shift(scale)}, skin->SmallButtonRect->Size())
                                  : TRect::Around({x, TrackRect(scale).Centre().y}, skin->ButtonRect->Size());
    int const height = ScaleRect(kWhole).Height();
    // Adding the full width to the left side keeps odd widths whole: 15 around x = 50 gives 43 to
    // 58. The first scale's height serves for both, as Shift moves the result down.
    return TRect{x - width / 2, 2, x - width / 2 + width, ThumbType == ttTop ? height / 2 : height - 2}.Moved(
        0, Shift(scale));
}

TRect TKVZMultyTrim::BoundaryPlace(const Hit& end) const
{
    TRect const track = TrackRect(end.scale);
    TSize size{ThumbWidth() / 2, track.Height()};
    if (auto* const skin = GetSkinData())
        size = (end.part == kStart ? skin->LeftBoundaryRect : skin->RightBoundaryRect)->Size();
    int const x = ValueToX(PositionOf(end), end.scale);
    // The inner side of the handle touches the position: a start handle ends at x, an end handle
    // begins there.
    return TRect::At({end.part == kStart ? x - size.width : x, track.Centre().y - size.height / 2}, size);
}

TRect TKVZMultyTrim::MarkerPlace(int index, Scale scale) const
{
    int const x = ValueToX(Markers[index]->Value(), scale);
    // MarkerRect gives the size whatever state the marker is in, and HitTest takes its height from
    // here. PaintMarker puts the picture that it picks around the same centre.
    if (auto* const skin = GetSkinData())
        return TRect::Around({x, skin->YForMarker + Shift(scale)}, skin->MarkerRect->Size());
    return TRect::Around({x, TrackRect(scale).Centre().y}, {SizeSelectBar, SizeSelectBar});
}

TRect TKVZMultyTrim::ZoomPlace() const
{
    TRect const upper = ScaleRect(kWhole);
    auto* const skin = GetSkinData();
    int const height = skin ? skin->ZoomMove.Place->Height() : upper.Height() / 3;
    return {ValueToX(start_view_, kWhole), upper.bottom, ValueToX(end_view_, kWhole), upper.bottom + height};
}

// Outside of the zoom area's edge.
TRect TKVZMultyTrim::ZoomHandlePlace(Part handle) const
{
    bool const left = handle == kZoomStart;
    int const x = ValueToX(left ? start_view_ : end_view_, kWhole);
    TSize size{ThumbWidth() / 2, ScaleRect(kWhole).Height()};
    int top = 0;
    if (auto* const skin = GetSkinData()) {
        size = left ? skin->ZoomRectLeft->Size() : skin->ZoomRectRight->Size();
        top = skin->YForChangeZoomArea - size.height / 2;
    }
    // HitTest reads the edge back from the inner side of this rectangle, the right side of the
    // left handle and the left side of the right one, so both must change together.
    return TRect::At({left ? x - size.width : x, top}, size);
}

// Painting.

template <class Draw>
void TKVZMultyTrim::PaintPart(TCanvas& canvas, MTTypeDraw part, int index, Scale scale, const TRect& place, Draw draw)
{
    bool draw_it = true;
    // A handler that clears draw_it replaces only this one part; the parts that are painted later
    // still follow.
    OnCustomDraw(this, part, index, scale == kWhole, canvas, place, draw_it);
    if (draw_it)
        draw();
}

void TKVZMultyTrim::DrawPicture(TCanvas& canvas, const TRect& place, const TRect& part) const
{
    // The skin is used without a test for null, so callers must have found one first.
    auto& skin = *GetSkinData();
    DrawCutOut(canvas, place, SkinData()->Picture(skin), part, skin.TransparentColor);
}

void TKVZMultyTrim::PaintBar(TCanvas& canvas)
{
    PaintScale(canvas, kWhole);
    if (ShowZoom) {
        PaintZoom(canvas);
        PaintScale(canvas, kZoomed);
    }
    // Markers and thumbs wait until both scales are painted, or the zoom area and the second
    // background could cover one that reaches out of its scale. The thumb comes last in each scale
    // and so lies over the markers.
    for (Scale scale : {kWhole, kZoomed}) {
        if (scale == kZoomed && !ShowZoom)
            break;
        for (int i = 0; i < Markers.Count(); i++)
            if (Shows(Markers[i]->Value(), scale))
                PaintMarker(canvas, i, scale);
        if (ShowThumb && Shows(value_, scale))
            PaintThumb(canvas, scale);
    }
    if (!Enabled()) {
        // The grey copy must be made before the canvas is cleared, since it is taken from what has
        // just been painted.
        TBitmap const bar = Greyed(canvas.Bitmap());
        canvas.Clear(ClientRect());
        canvas.Draw(canvas.Clip().left, canvas.Clip().top, bar, bar.Area(), 128);
    }
}

void TKVZMultyTrim::PaintScale(TCanvas& canvas, Scale scale)
{
    TRect const place = ScaleRect(scale);
    PaintPart(canvas, mtdBackground, 0, scale, place, [&] {
        if (auto* const skin = GetSkinData()) {
            TCanvasPart const part(canvas, place);
            // Only a single scale stretches the picture to the control's height. TrackRect reckons
            // with the same rule, so the two must agree.
            TRect const whole{0, 0, Width(), ShowZoom ? skin->SkinRect->Height() : Height()};
            // Inside the canvas part, coordinates count from its corner. For a second scale that
            // begins at 45 with a shift of 35, the picture starts at -10 and loses its 10 rows
            // above the track; the first of two scales starts at 0 and loses what lies below the
            // track.
            DrawSkinRect(canvas, whole.Moved(0, Shift(scale) - place.top), SkinData()->Picture(*skin), skin->Piece());
            return;
        }
        int const middle = place.Centre().y;
        canvas.FillRect(place, clBtnFace);
        canvas.FrameRect(place, clBtnShadow);
        canvas.FrameRect({4, middle - 1, Width() - 4, middle + 1}, clBtnShadow, clBtnHighlight);
    });
    for (int i = 0; i < Selections.Count(); i++) {
        PaintSelection(canvas, i, scale);
        if (ShowBoundaryThumb)
            PaintBoundaries(canvas, i, scale);
    }
    // The selection may have been removed since the pointer last moved, so its index is checked
    // before PositionOf uses it. The line appears in each scale that shows the position, not just
    // in the one under the pointer.
    if (hot_.OnSelection() && Selections.Has(hot_.index) && Shows(PositionOf(hot_), scale))
        PaintHover(canvas, scale);
}

void TKVZMultyTrim::PaintSelection(TCanvas& canvas, int index, Scale scale)
{
    TKVZMTSelection const& selection = *Selections[index];
    auto* const skin = GetSkinData();
    TRect const track = TrackRect(scale);
    auto const paint = [&](MTTypeDraw part, int from, int to) {
        bool const body = part == mtdSelection;
        bool const between_fades = body && selection.UseFade();
        int height = SizeSelectBar;
        // Skins cross the two: the body has the fades' picture and they have its, but each has its own height.
        if (skin)
            height = (body ? skin->Selection : skin->Fade).Place->Height();
        int const top = track.Centre().y - height / 2;
        TRect const whole{ValueToX(from, scale), top, ValueToX(to, scale), top + height};
        // In the second scale a selection can reach far beyond the track, as ValueToX doesn't hold
        // its result there. Only what lies on the track is painted and offered to the owner; for a
        // fade without length nobody is asked.
        TRect const seen{std::max(whole.left, track.left), top, std::min(whole.right, track.right), whole.bottom};
        if (seen.Empty())
            return;
        PaintPart(canvas, part, index, scale, seen, [&] {
            TCanvasPart const clip(canvas, seen);
            // The full length is kept and only moved to the clip's corner, so a selection that is
            // cut off by the track shows no false end there.
            TRect const place = whole.Moved(-seen.left, -seen.top);
            if (skin) {
                SkinPiece const piece = body ? skin->Fade : skin->Selection;
                // A body between fades shows no ends of its own: it is drawn longer by the piece's
                // width on both sides, and the clip cuts that off. With a piece 12 wide, a body
                // from 100 to 200 is drawn from 88 to 212.
                int const hidden_ends = between_fades ? piece.place.Width() : 0;
                DrawSkinRect(canvas, place.Inset(-hidden_ends, 0), SkinData()->Picture(*skin), piece);
            } else
                canvas.RoundRect(place, 0, clBlack, between_fades ? kFadedBody : clRed);
        });
    };
    if (!selection.UseFade())
        return paint(mtdSelection, selection.SPos(), selection.EPos());
    paint(mtdFadeIn, selection.SPos(), selection.FIN());
    paint(mtdFadeOut, selection.FOUT(), selection.EPos());
    paint(mtdSelection, selection.FIN(), selection.FOUT());
}

// A pennant that points down to the edge.
static void DrawPennant(TCanvas& canvas, const TRect& place, bool left, TColor color)
{
    int const edge = left ? place.right : place.left, far = left ? place.left : place.right;
    // For a start handle 10 wide and 20 high the corners are (10, 0), (0, 0), (0, 10) and (10,
    // 20), so the tip is at the bottom of the side that touches the position.
    TPoint const corners[] = {{edge, place.top}, {far, place.top}, {far, place.Centre().y}, {edge, place.bottom}};
    canvas.Polygon(corners, clBtnShadow, color);
}

void TKVZMultyTrim::PaintBoundaries(TCanvas& canvas, int index, Scale scale)
{
    for (Part end : {kStart, kEnd}) {
        Hit const handle{end, index, scale};
        // An end outside of the view gets no handle, even while the body of its selection is still
        // partly seen.
        if (!Shows(PositionOf(handle), scale))
            continue;
        TRect const place = BoundaryPlace(handle);
        PaintPart(canvas, end == kStart ? mtdLeftBoundary : mtdRightBoundary, index, scale, place, [&] {
            if (auto* const skin = GetSkinData())
                DrawPicture(canvas, place, end == kStart ? skin->LeftBoundaryRect : skin->RightBoundaryRect);
            else
                DrawPennant(canvas, place, end == kStart, clBtnFace);
        });
    }
}

void TKVZMultyTrim::PaintHover(TCanvas& canvas, Scale scale)
{
    TRect line = TrackRect(scale);
    // One pixel on each side of the position. This line doesn't go through PaintPart, so the owner
    // is not asked about it.
    line.left = ValueToX(PositionOf(hot_), scale) - 1;
    line.right = line.left + 2;
    if (auto* const skin = GetSkinData())
        DrawPicture(canvas, line, skin->ResizeBorderRect);
    else
        canvas.FillRect(line, clRed);
}

void TKVZMultyTrim::PaintZoom(TCanvas& canvas)
{
    auto* const skin = GetSkinData();
    TRect const zoom = ZoomPlace(), track = TrackRect(kWhole);
    TRect const link{track.left, zoom.top, track.right, ScaleRect(kZoomed).top};
    PaintPart(canvas, mtdZoomLink, 0, kWhole, link, [&] {
        double const left = zoom.left, right = zoom.right, top = link.top, bottom = link.bottom;
        TSmoothCanvas shape(canvas);
        shape.MoveTo({left, top}).LineTo({double(link.left), bottom}).LineTo({double(link.right), bottom});
        shape.LineTo({right, top}).Fill(skin ? *skin->TriangleColor : clBtnFace);
        // A new path with just the two slanting sides keeps the stroke away from the edges along
        // the zoom area and the second scale.
        shape.NewPath();
        shape.MoveTo({left, top}).LineTo({double(link.left), bottom});
        shape.MoveTo({right, top}).LineTo({double(link.right), bottom});
        shape.Stroke(skin ? *skin->TriangleBorderColor : clBtnShadow, 1);
    });
    for (Part handle : {kZoomStart, kZoomEnd}) {
        TRect const place = ZoomHandlePlace(handle);
        bool const left = handle == kZoomStart;
        PaintPart(canvas, left ? mtdZoomLeft : mtdZoomRight, 0, kWhole, place, [&] {
            if (skin)
                DrawPicture(canvas, place, left ? skin->ZoomRectLeft : skin->ZoomRectRight);
            else
                DrawPennant(canvas, place, left, clBtnFace);
        });
    }
    // The area has the same top as the link and must come after it, or the link would cover it.
    PaintPart(canvas, mtdZoomArea, 0, kWhole, zoom, [&] {
        if (skin)
            DrawSkinRect(canvas, zoom, SkinData()->Picture(*skin), skin->ZoomMove);
        else
            canvas.RoundRect(zoom, 0, clBtnShadow, clBtnFace);
    });
}

void TKVZMultyTrim::PaintMarker(TCanvas& canvas, int index, Scale scale)
{
    TRect place = MarkerPlace(index, scale), picture;
    if (auto* const skin = GetSkinData()) {
        // Being fixed counts before being selected, so a fixed marker never shows the active
        // picture.
        picture = Markers[index]->Fixed() ? skin->FixedMarkerRect
            : index == selected_marker_   ? skin->ActiveMarkerRect
                                          : skin->MarkerRect;
        place = TRect::Around(place.Centre(), picture.Size());
    }
    PaintPart(canvas, mtdMarker, index, scale, place, [&] {
        if (GetSkinData()) {
            DrawPicture(canvas, place, picture);
            return;
        }
        TPoint const middle = place.Centre();
        TPoint const corners[] = {
            {middle.x, place.top}, {place.right, middle.y}, {middle.x, place.bottom}, {place.left, middle.y}};
        canvas.Polygon(corners, clBtnShadow, clBtnFace);
    });
}

void TKVZMultyTrim::PaintThumb(TCanvas& canvas, Scale scale)
{
    TRect const place = ThumbPlace(scale);
    PaintPart(canvas, mtdThumb, 0, scale, place, [&] {
        // A skin has one active picture for both states; without a skin the two have different
        // fills, and dragging wins over focus.
        bool const dragged = held_.part == kThumb, focused = CanFocused && Focused();
        if (auto* const skin = GetSkinData()) {
            const TRect& active = ThumbType == ttTop ? skin->ActiveSmallButtonRect : skin->ActiveButtonRect;
            const TRect& normal = ThumbType == ttTop ? skin->SmallButtonRect : skin->ButtonRect;
            DrawPicture(canvas, place, dragged || focused ? active : normal);
        } else
            canvas.RoundRect(place, 0, dragged || focused ? kThumbLine : clBtnShadow,
                dragged       ? kDraggedThumb
                    : focused ? kFocusedThumb
                              : clBtnFace);
    });
}

}
