/*
 * Maps a part of a time range onto the width of a control, and turns mouse drags into moves of the
 * cursor, a marker or the view. Changes of the view go through PutView, which keeps it ordered and
 * at least 1 long, so the conversions can divide by its length. A press records in held_ what was
 * hit, moves act on that, and Release ends it and reports the result. The cursor is stored as a
 * whole number, rounded up. When the ruler stands in a timeline, that is told of each change so
 * the tracks follow.
 */
#include "ruler.h"

#include "cursors.h"
#include "platform/ui/control/application.h"
#include "timeline.h"

namespace pictoreel {
namespace {

// Pixels the pointer must go sideways from the press before a click on the empty ruler turns into
// zooming.
constexpr int kZoomThreshold = 5;

// Positions are equal when they round up to the same number: 10.2 and 11 are, 11 and 11.1 are not.
bool Same(double first, double second)
{
    return std::ceil(first) == std::ceil(second);
}

}

TKIVScaleSlider3::TKIVScaleSlider3(TComponent* owner) : TspSkinCustomControl(owner)
{
    ControlStyle = {csCaptureMouse, csDoubleClicks, csOpaque};
    TabStop = true;
    ParentFont = false;
    SetSkinDataName("KIVScaleSlider3");
    LoadCursors();
    Markers.OnChange = [this](TKIVMarker3*) { LinesChanged(); };
}

TComponent* TKIVScaleSlider3::Sender()
{
    return timeline_ ? static_cast<TComponent*>(timeline_) : this;
}

// Times and pixels.

double TKIVScaleSlider3::PixelToPos(double x, bool clamp) const
{
    // With a view of 0 to 9000 on 900 pixels, pixel 90 is 900. Without a width there is no scale,
    // and the number comes back as it is.
    double const position = Width() == 0 ? x : start_ + dPixelTodPos(x);
    // Not std::clamp, which needs ordered bounds: SetMinPos can raise min_ above max_, and then
    // min_ wins.
    return clamp ? std::max(std::min(position, max_), min_) : position;
}

int TKIVScaleSlider3::PosToPixel(double position, bool clamp) const
{
    int const x = dPosTodPixel(position - start_);
    return clamp ? std::clamp(x, 0, Width()) : x;
}

double TKIVScaleSlider3::dPixelTodPos(double pixels) const
{
    return Width() == 0 ? pixels : pixels * (end_ - start_) / Width();
}

int TKIVScaleSlider3::dPosTodPixel(double length) const
{
    // The limits keep the result within an int when a far position meets a narrow view.
    return static_cast<int>(std::clamp(std::round(length * Width() / (end_ - start_)), -1e9, 1e9));
}

// The range and the view.

void TKIVScaleSlider3::SetMinPos(double position)
{
    position = std::ceil(std::max(position, 0.0));
    if (position == min_)
        return;
    min_ = position;
    // A view that lies wholly before the new minimum opens up to the maximum; otherwise PutView
    // just lifts its start. OnViewRangeChange is not fired here.
    PutView(start_, end_ < min_ ? max_ : end_);
}

void TKIVScaleSlider3::SetMaxPos(double position)
{
    position = std::ceil(std::max(position, 0.0));
    if (position == max_)
        return;
    max_ = position;
    // Example: with a view of 6000 to 9000, a new maximum of 5000 shows 0 to 5000 if the minimum
    // is 0.
    PutView(start_ > max_ ? min_ : start_, end_);
}

void TKIVScaleSlider3::SetStartView(double position)
{
    if (std::ceil(position) != start_)
        SetViewRange(std::ceil(position), end_);
}

void TKIVScaleSlider3::SetEndView(double position)
{
    if (std::ceil(position) != end_)
        SetViewRange(start_, std::ceil(position));
}

void TKIVScaleSlider3::SetViewRange(double start, double end)
{
    PutView(start, end);
    OnViewRangeChange(Sender());
}

// Corrects the ends without an event; SetViewRange adds the event.
void TKIVScaleSlider3::PutView(double start, double end)
{
    if (start > end)
        std::swap(start, end);
    start = std::clamp(start, min_, std::max(min_, max_));
    end = std::clamp(end, min_, std::max(min_, max_));
    // Too short a view is widened to 1, backwards where there is room: 9000 to 9000 becomes 8999
    // to 9000, while 0 to 0 becomes 0 to 1.
    if (end - start < 1) {
        start = std::max(end - 1, min_);
        end = start + 1;
    }
    start_ = start;
    end_ = end;
    ViewChanged();
}

void TKIVScaleSlider3::ViewChanged()
{
    Invalidate();
    if (timeline_)
        timeline_->ScaleChanged();
}

void TKIVScaleSlider3::EndUpdate()
{
    // Updates may nest and only the last end shows the changes; an end without a begin does
    // nothing.
    if (updates_ > 0 && --updates_ == 0)
        ViewChanged();
}

void TKIVScaleSlider3::LinesChanged()
{
    Invalidate();
    if (timeline_)
        timeline_->RedrawLines();
}

void TKIVScaleSlider3::Scrolling(double delta)
{
    // The shift is cut, not the view, so its length stays. In a range of 0 to 9000, moving 2000 to
    // 5000 by 6000 shifts it by 4000 only.
    delta = std::trunc(std::max(std::min(delta, max_ - end_), min_ - start_));
    SetViewRange(start_ + delta, end_ + delta);
}

void TKIVScaleSlider3::ZoomIn()
{
    // A quarter on each side of the cursor halves the view: 0 to 8000 with the cursor at 3000
    // becomes 1000 to 5000. Views shorter than 4 go straight to length 1.
    double const quarter = std::trunc((end_ - start_) / 4);
    if (quarter > 0)
        SetViewRange(select_ - quarter, select_ + quarter);
    else
        SetViewRange(select_, select_ + 1);
}

void TKIVScaleSlider3::ZoomOut()
{
    // Half the length on each side doubles the view; at least 1, or the shortest view could never
    // grow.
    double const half = std::max(std::trunc((end_ - start_) / 2), 1.0);
    SetViewRange(start_ - half, end_ + half);
}

void TKIVScaleSlider3::ZoomAbout(double time, double ratio)
{
    if (!std::isfinite(ratio) || ratio <= 0)
        return;
    double const length = std::min((end_ - start_) * ratio, max_ - min_);
    // The distance from start to time shrinks with the length. For 0 to 8000, time 2000 and ratio
    // 0.5 this gives 1000 to 5000, with the time still a quarter of the way in. At the ends of the
    // range the time may shift.
    double const start = std::clamp(time - (time - start_) * ratio, min_, std::max(min_, max_ - length));
    SetViewRange(std::ceil(start), std::ceil(start + length));
}

// Cursors.

void TKIVScaleSlider3::SetSelectPos(double position)
{
    if (position >= min_ && position <= max_)
        StoreCursor(WithinLimits(position));
}

double TKIVScaleSlider3::WithinLimits(double position) const
{
    if (max_cursor_ >= 0)
        position = std::min(position, max_cursor_);
    // Applied last, so the lower limit wins if the two cross.
    if (min_cursor_ >= 0)
        position = std::max(position, min_cursor_);
    return position;
}

void TKIVScaleSlider3::StoreCursor(double position)
{
    if (Same(position, select_))
        return;
    select_ = std::ceil(position);
    // Only noted here; OnPosChange waits for Release.
    cursor_moved_ = true;
    LinesChanged();
}

void TKIVScaleSlider3::SetSmallAreaSize(double size)
{
    if (size != -1 && *CriticalPos != -1 && size > *CriticalPos)
        return;
    small_area_ = size;
    Invalidate();
}

void TKIVScaleSlider3::SetMinCursorPos(double position)
{
    // Stored first, because SetSelectPos holds the cursor to the limit in force.
    min_cursor_ = position;
    if (position > 0 && select_ < position)
        SetSelectPos(position);
    ViewChanged();
}

void TKIVScaleSlider3::SetMaxCursorPos(double position)
{
    max_cursor_ = position;
    if (position > 0 && select_ > position)
        SetSelectPos(position);
    ViewChanged();
}

void TKIVScaleSlider3::BeginMoveCursor()
{
    moving_cursor_ = true;
    Cursor = crDefault;
    LinesChanged();
    // A drag under way ends here and still reports what it changed.
    if (held_.what != hNothing)
        Release();
}

void TKIVScaleSlider3::DrawMoveCursor(double position)
{
    move_cursor_ = position;
    if (position > end_) {
        double const page = end_ - start_;
        // The next page starts where this one ends, except that the last keeps its full length.
        // With 9000 as the maximum, 5000 to 8000 turns to 6000 to 9000.
        double const start = std::min(end_, max_ - page);
        SetViewRange(start, start + page);
    }
    LinesChanged();
}

void TKIVScaleSlider3::EndMoveCursor()
{
    moving_cursor_ = false;
    LinesChanged();
}

// The mouse.

TKIVScaleSlider3::Hit TKIVScaleSlider3::HitTest(TPoint place) const
{
    TRect thumb = ThumbPlace(select_, false);
    if (ThumbType == ttCenter)
        thumb = {thumb.left, 0, thumb.right, Height()};
    // The thumb goes before the markers, so the cursor can be taken even when it stands on one.
    // Among markers the lowest index wins.
    if (ShowThumb && thumb.Has(place))
        return {hThumb};
    for (int i = 0; i < Markers.Count(); i++)
        if (Markers[i]->Visible() && MarkerPlace(i).Has(place))
            return {Markers[i]->Fixed ? hFixedMarker : hMarker, i};
    return {};
}

void TKIVScaleSlider3::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (shift.Has(ssDouble)) {
        OnDblClick(Sender());
        return;
    }
    if (TabStop)
        SetFocus();
    if (button == mbLeft && !moving_cursor_) {
        // Cleared at the press, so moves the program made earlier are not reported as the mouse's.
        cursor_moved_ = marker_moved_ = false;
        pressed_.Press({x, y});
        held_ = HitTest({x, y});
        grab_ = 0;
        if (held_.what == hThumb)
            grab_ = x - PosToPixel(select_);
        else if (held_.what == hMarker)
            grab_ = x - PosToPixel(Markers[held_.marker]->Value());
        else if (held_.what == hNothing)
            held_.what = hRuler;
        if (held_.what == hThumb || held_.what == hMarker)
            Cursor = crClosedHand;
        else
            grab_ = std::max(x, 1);
        Invalidate();
    }
    TspSkinCustomControl::MouseDown(button, shift, x, y);
}

void TKIVScaleSlider3::MouseMove(TShiftState shift, int x, int y)
{
    if (held_.what != hNothing && pressed_.Rests({x, y}))
        return;
    switch (held_.what) {
    case hNothing:
        if (!moving_cursor_) {
            Held const under = HitTest({x, y}).what;
            Cursor = under == hFixedMarker ? crHandPoint : under == hNothing ? crDefault : crOpenHand;
        }
        break;
    case hFixedMarker:
        // Leaving a fixed marker gives it up, so letting go elsewhere doesn't move the cursor.
        if (HitTest({x, y}).marker != held_.marker)
            held_ = {};
        break;
    case hThumb: {
        // Outside the ruler with more range to show, the timer takes over and keeps scrolling
        // while the pointer rests; otherwise the cursor follows directly.
        bool const more = (x < 0 && start_ > min_) || (x > Width() && end_ < max_);
        scrolling_.SetEnabled(more);
        if (!more)
            DragCursor(PixelToPos(x - grab_));
        break;
    }
    case hMarker:
        DragMarker(PixelToPos(x - grab_, true));
        break;
    case hRuler:
    case hZoom:
        // The threshold counts only until zooming has begun. Places at or left of 0 would give no
        // usable ratio.
        if (!ZoomByMouse || x <= 0 || (held_.what == hRuler && std::abs(x - grab_) <= kZoomThreshold))
            break;
        held_.what = hZoom;
        Cursor = crZoom;
        // Dragging from 100 to 200 gives 0.5 and shows half as much. The place is then stored, so
        // the next move counts from there.
        ZoomAbout(select_, static_cast<double>(grab_) / x);
        grab_ = x;
        break;
    }
    TspSkinCustomControl::MouseMove(shift, x, y);
}

void TKIVScaleSlider3::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft) {
        // Still hRuler means the press never became a zoom, so it was a click.
        if (held_.what == hRuler)
            DragCursor(PixelToPos(x));
        else if (held_.what == hFixedMarker && Markers[held_.marker])
            SetSelectPos(Markers[held_.marker]->Value());
        Release();
    }
    TspSkinCustomControl::MouseUp(button, shift, x, y);
}

void TKIVScaleSlider3::MouseCancel()
{
    Release();
}

void TKIVScaleSlider3::Release()
{
    scrolling_.SetEnabled(false);
    Cursor = crDefault;
    // Kept for the event, as held_ is reset before the handlers run. The flags are cleared first
    // too, so a handler that gets here again causes no second report.
    Hit const was = std::exchange(held_, {});
    Invalidate();
    if (std::exchange(marker_moved_, false))
        OnMarkerPosChange(Sender(), was.marker);
    if (std::exchange(cursor_moved_, false))
        OnPosChange(Sender());
}

void TKIVScaleSlider3::DragCursor(double position)
{
    position = WithinLimits(std::clamp(position, min_, max_));
    if (timeline_)
        position = timeline_->SnapCursor(position);
    bool accept = true;
    // The handler is asked only when the rounded position changes, after limits and snapping. It
    // may alter or refuse the position, and SetSelectPos checks the result once more.
    if (!Same(position, select_))
        OnPosChanging(this, position, accept);
    if (accept)
        SetSelectPos(position);
}

void TKIVScaleSlider3::DragMarker(double position)
{
    OnMarkerPosChanging(Sender(), held_.marker, position);
    // Looked up after the handler, which may have changed the markers.
    TKIVMarker3* const marker = Markers[held_.marker];
    if (!marker)
        return;
    marker->SetValue(position);
    marker_moved_ = true;
}

// One step for each 3 pixels that the pointer is outside, so it gets faster further out.
void TKIVScaleSlider3::ScrollAtEdge(TComponent*)
{
    int const x = ScreenToClient(Screen().CursorPos()).x;
    int const outside = x < 0 ? x : std::max(x - Width(), 0);
    // A step is 4% of the view, at least 1. With 10000 in view and the pointer 9 pixels outside,
    // that is 3 steps of 400; 1 or 2 pixels scroll nothing.
    double const step = std::max(std::trunc((end_ - start_) * 0.04), 1.0);
    Scrolling(step * (outside / 3));
    // After scrolling, so the cursor lands on the new edge.
    DragCursor(outside < 0 ? start_ : end_);
}

bool TKIVScaleSlider3::HintShow(HintRequest& request)
{
    Hit const under = HitTest(ScreenToClient(Screen().CursorPos()));
    // The index is -1 when the pointer is on no marker, so the result is tested before its hint is
    // read.
    if (TKIVMarker3 const* marker = Markers[under.marker]; marker && !marker->Hint.empty()) {
        request.text = marker->Hint;
        request.area = MarkerPlace(under.marker);
        request.data = reinterpret_cast<intptr_t>(marker);
        return true;
    }
    return TspSkinCustomControl::HintShow(request);
}

// Look.

void TKIVScaleSlider3::Resize()
{
    ViewChanged();
    // The rounded region is cut from the client area, so a new size needs a new one.
    StyleChanged();
    TspSkinCustomControl::Resize();
}

void TKIVScaleSlider3::FontChanged()
{
    TspSkinCustomControl::FontChanged();
    // CalcMinHeight follows the font, so the timeline may have to give the ruler another height.
    if (timeline_)
        timeline_->Arrange();
}

void TKIVScaleSlider3::StyleChanged()
{
    SetRegion(Style == sFlatRoundRect ? std::optional(TRegion::Rounded(ClientRect(), 5)) : std::nullopt);
    Invalidate();
}

}
