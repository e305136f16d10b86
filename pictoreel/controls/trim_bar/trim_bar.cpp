/*
 * Keeps a value, a view, selections and markers on a range of whole numbers, and turns mouse input
 * into changes of them. ValueToX and XToValue convert between values and pixels of either scale,
 * and hit testing, dragging and painting rest on them. A press stores what HitTest found in held_,
 * moves hand it to Drag, and MouseUp or MouseCancel ends the drag; with nothing held, PointTo
 * keeps hot_ and the cursor current. The value changes through SetValue, which holds it in the
 * range and raises OnChange.
 */
#include "trim_bar.h"

#include "pictoreel/controls/timeline/cursors.h"

#include <cmath>

namespace pictoreel {
namespace {

constexpr int kReach = 10; // pixels around something in which it is caught

// To the nearest, halves toward zero.
int Scaled(double value, double numerator, double denominator)
{
    // 2.5 becomes 2, 2.6 becomes 3 and -2.5 becomes -2. The clamp comes before the cast, as a
    // double that doesn't fit into an int has no defined result. The denominator must not be zero.
    double const result = value * numerator / denominator;
    return static_cast<int>(std::clamp(std::copysign(std::ceil(std::abs(result) - 0.5), result), -1e9, 1e9));
}

// As far as both limits allow; the lower one counts more.
int Held(int value, int least, int most)
{
    // Crossed limits are allowed here, unlike in std::clamp: Held(5, 8, 3) gives 8.
    return std::max(std::min(value, most), least);
}

}

TKVZMultyTrim::TKVZMultyTrim(TComponent* owner) : TspSkinCustomControl(owner)
{
    SetSkinDataName("KVZMultyTrim");
    LoadCursors();
    Selections.OnChange = [this](TKVZMTSelection*) { Invalidate(); };
    Markers.OnChange = [this](TKVZMTMarker*) { Invalidate(); };
}

// Values.

void TKVZMultyTrim::SetValue(int value)
{
    value = Held(value, min_, max_);
    // Without a real change there is no event. The new value is stored before OnChange, so a
    // handler reads it and may set it again without an endless loop.
    if (value == value_)
        return;
    value_ = value;
    Invalidate();
    OnChange(this);
}

void TKVZMultyTrim::SetMinValue(int value)
{
    min_ = value;
    Invalidate();
    SetValue(std::max(value_, min_));
}

void TKVZMultyTrim::SetMaxValue(int value)
{
    max_ = value;
    Invalidate();
    SetValue(std::min(value_, max_));
}

void TKVZMultyTrim::SetRange(int from, int to)
{
    std::tie(min_, max_) = std::minmax(from, to);
    SetValue(value_);
    // The view is set again because its old ends may lie outside of the new range.
    SetViewRange(start_view_, end_view_);
}

void TKVZMultyTrim::SetViewRange(int from, int to)
{
    // Ends that cross are swapped: with a view of 100 to 200, SetStartView(300) gives 200 to 300.
    // The pair from std::minmax refers to temporaries that last only for this statement, so it
    // must not be kept in a variable.
    std::tie(start_view_, end_view_) = std::minmax(Held(from, min_, max_), Held(to, min_, max_));
    Invalidate();
}

void TKVZMultyTrim::SetSelectedMarker(int index)
{
    if (std::exchange(selected_marker_, index) == index)
        return;
    Invalidate();
    OnSelectMarker(this, index);
}

void TKVZMultyTrim::LinesChanged()
{
    ChangeSkinData();
    OnChangeLinesCount(this);
}

void TKVZMultyTrim::UseFadeChanged()
{
    // The list changes its selections without raising their OnChange, hence the repaint here.
    Selections.SetUseFade(UseFade);
    Invalidate();
}

// Times and pixels.

TKVZMultyTrim::Range TKVZMultyTrim::RangeOf(Scale scale) const
{
    // An empty view can't be scaled, so the second scale then shows the whole range.
    return scale == kWhole || start_view_ == end_view_ ? Range{min_, max_} : Range{start_view_, end_view_};
}

bool TKVZMultyTrim::Shows(int value, Scale scale) const
{
    auto const [from, to] = RangeOf(scale);
    return value >= from && value <= to;
}

int TKVZMultyTrim::ValueToX(int value, Scale scale) const
{
    auto const [from, to] = RangeOf(scale);
    if (max_ == 0 || from == to)
        return 0;
    TRect const track = TrackRect(scale);
    // With a track from 12 that is 276 wide and a range of 0 to 9000, 4500 lies at 12 + 138 = 150.
    // Values outside of the range give an x outside of the track. The subtraction is done in
    // doubles, as it could overflow an int.
    return track.left + Scaled(double(value) - from, track.Width(), double(to) - from);
}

int TKVZMultyTrim::XToValue(int x, Scale scale) const
{
    auto const [from, to] = RangeOf(scale);
    TRect const track = TrackRect(scale);
    if (track.Width() <= 0)
        return from;
    return Held(from + Scaled(x - track.left, double(to) - from, track.Width()), from, to);
}

// What lies where.

TKVZMultyTrim::Hit TKVZMultyTrim::HitTest(TPoint place) const
{
    // The order of the tests decides what is caught where things overlap: the thumb, handles of
    // selections, markers, and last the zoom area with its edges before its inside.
    Scale const scale = ScaleAt(place.y);
    TRect const thumb = ThumbPlace(scale);
    if (ShowThumb && Shows(value_, scale) && place.y >= thumb.top && place.y < thumb.bottom && place.x >= thumb.left &&
        place.x <= thumb.right)
        return {kThumb, -1, scale};
    if (Hit const hit = SelectionAt(place, scale); hit.part != kNothing)
        return hit;
    for (int i = 0; i < Markers.Count(); i++) {
        TRect const marker = MarkerPlace(i, scale);
        if (place.y >= marker.top && place.y < marker.bottom && std::abs(place.x - marker.Centre().x) <= kReach)
            return {Markers[i]->Fixed() ? kFixedMarker : kMarker, i, scale};
    }
    if (!ShowZoom || !MoveZoomAreaByMouse || scale == kZoomed)
        return {kNothing, -1, scale};
    for (Part handle : {kZoomStart, kZoomEnd}) {
        TRect const drawn = ZoomHandlePlace(handle);
        int const edge = handle == kZoomStart ? drawn.right : drawn.left;
        if (place.y >= drawn.top && place.y < drawn.bottom && std::abs(place.x - edge) <= kReach)
            return {handle};
    }
    return {ZoomPlace().Has(place) ? kZoomArea : kNothing};
}

// Edges are caught from inside their selection, one pixel out of it, and by the handles that stand there.
TKVZMultyTrim::Hit TKVZMultyTrim::SelectionAt(TPoint place, Scale scale) const
{
    TRect const track = TrackRect(scale);
    bool const on_track = place.y >= track.top && place.y < track.bottom;
    for (int i = 0; i < Selections.Count(); i++) {
        TKVZMTSelection const& selection = *Selections[i];
        bool const fades = selection.UseFade() && !selection.LockFade;
        // Fades come before the ends, so a fade without length can still be pulled out of the edge
        // on which it lies.
        std::pair<Part, bool> const handles[] = {
            {kFadeIn, fades}, {kFadeOut, fades}, {kStart, !selection.LockStart}, {kEnd, !selection.LockEnd}};
        for (auto [part, free] : handles) {
            Hit const hit{part, i, scale};
            bool const begins = part == kFadeIn || part == kStart, ends = part == kStart || part == kEnd;
            // Positive means into the selection, whichever side the handle is on. For an end at
            // 200, x = 195 gives 5 and x = 201 gives -1, which are both caught; 202 gives -2 and
            // is not.
            int const inward = (begins ? 1 : -1) * (place.x - ValueToX(PositionOf(hit), scale));
            bool const near_edge = on_track && inward >= -1 && inward <= kReach;
            bool const outside = ends && ShowBoundaryThumb && BoundaryPlace(hit).Has(place);
            if (free && (near_edge || outside))
                return hit;
        }
    }
    return {};
}

bool TKVZMultyTrim::Hit::OnSelection() const
{
    // This, the table in PositionOf and the cast in DragSelection rely on kStart, kEnd, kFadeIn
    // and kFadeOut standing together in this order.
    return part >= kStart && part <= kFadeOut;
}

bool TKVZMultyTrim::Hit::OnMarker() const
{
    return part == kMarker || part == kFixedMarker;
}

int TKVZMultyTrim::PositionOf(const Hit& hit) const
{
    using Selection = TKVZMTSelection;
    constexpr int (Selection::* kPositions[])()
        const = {&Selection::SPos, &Selection::EPos, &Selection::FIN, &Selection::FOUT};
    return hit.OnMarker() ? Markers[hit.index]->Value() : (Selections[hit.index]->*kPositions[hit.part - kStart])();
}

// The mouse.

void TKVZMultyTrim::PointTo(TPoint place)
{
    // Indexed by Part, so it needs one cursor for each value of that enum, in the same order.
    constexpr TCursor kCursors[] = {crDefault, crOpenHand, crLeftEdge, crRightEdge, crFadeIn, crFadeOut, crOpenHand,
        crHandPoint, crLeftEdge, crRightEdge, crOpenHand};
    hot_ = MouseSupport ? HitTest(place) : Hit{};
    Cursor = hot_.part == kMarker && !MoveMarkerByMouse ? crHandPoint : kCursors[hot_.part];
    Invalidate();
}

void TKVZMultyTrim::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (MouseSupport) {
        if (CanFocused)
            SetFocus();
        pressed_.Press({x, y});
        held_ = HitTest({x, y});
        moved_ = false;
        if (held_.part == kMarker)
            SetSelectedMarker(held_.index);
        // Dragging subtracts this distance again, so the thumb doesn't jump to put its middle
        // under the pointer.
        if (held_.part == kThumb)
            grab_ = x - ValueToX(value_, held_.scale);
        if (held_.part == kZoomArea)
            grab_ = XToValue(x, kWhole) - start_view_;
        if (*Cursor == crOpenHand)
            Cursor = crClosedHand;
        Invalidate();
        if (held_.part == kThumb)
            OnStartDragButton(this);
    }
    TspSkinCustomControl::MouseDown(button, shift, x, y);
    // Taken after the handlers of the press have run, so a value that they set doesn't count as a
    // change for TellValue.
    value_at_press_ = value_;
}

void TKVZMultyTrim::MouseMove(TShiftState shift, int x, int y)
{
    // While the pointer still rests at the place of the press nothing is dragged, so a click can
    // stay a click.
    if (held_.part != kNothing && pressed_.Rests({x, y}))
        return;
    if (held_.part == kNothing || held_.part == kFixedMarker)
        PointTo({x, y});
    else
        Drag(x);
    TspSkinCustomControl::MouseMove(shift, x, y);
}

void TKVZMultyTrim::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    // Jump reads held_, so it must come before EndDrag, which clears it. The thumb and the zoom
    // area are ruled out by part because dragging them doesn't set moved_.
    if (MouseSupport && JumpWhenClick && !moved_ && held_.part != kThumb && held_.part != kZoomArea)
        Jump({x, y});
    EndDrag();
    PointTo({x, y});
    TspSkinCustomControl::MouseUp(button, shift, x, y);
    TellValue();
}

void TKVZMultyTrim::MouseCancel()
{
    // Nothing is taken back: values reached by the drag stay and are reported.
    EndDrag();
    TellValue();
}

void TKVZMultyTrim::MouseLeave()
{
    hot_ = {};
    Cursor = crDefault;
    Invalidate();
    TspSkinCustomControl::MouseLeave();
}

bool TKVZMultyTrim::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TspSkinCustomControl::MouseWheel(shift, delta, place))
        return true;
    if (!CanFocused || !Focused())
        return false;
    SetValue(value_ + (delta < 0 ? 1 : -1));
    OnLastChange(this);
    return true;
}

// To what was clicked: a handle, a marker, or the place itself.
void TKVZMultyTrim::Jump(TPoint place)
{
    Hit const under = HitTest(place);
    if (held_.OnSelection() && Selections.Has(held_.index))
        SetValue(PositionOf(held_));
    else if (held_.OnMarker() && under.OnMarker())
        SetValue(PositionOf(under));
    else
        SetValue(XToValue(place.x, ScaleAt(place.y)));
}

void TKVZMultyTrim::EndDrag()
{
    // The state is cleared before the events, so their handlers find no drag under way.
    Hit const was = std::exchange(held_, {});
    bool const moved = std::exchange(moved_, false);
    Invalidate();
    if (was.part == kThumb)
        OnLastChange(this);
    if (was.OnSelection())
        OnChangeSelection(this, was.index);
    if (was.part == kMarker && moved)
        OnChangeMarker(this, was.index);
}

void TKVZMultyTrim::TellValue()
{
    // The stored value is brought up to date at once, so a second call for the same change stays
    // silent.
    if (std::exchange(value_at_press_, value_) != value_)
        OnEndChangingValue(this);
}

void TKVZMultyTrim::Drag(int x)
{
    int const value = XToValue(x, held_.scale);
    switch (held_.part) {
    case kThumb:
        SetValue(XToValue(x - grab_, held_.scale));
        break;
    case kMarker:
        if (MoveMarkerByMouse)
            DragMarker(value);
        break;
    // An edge of the zoom area stops one short of the other edge.
    case kZoomStart:
        // Without this limit SetViewRange would swap the ends as soon as one passed the other.
        SetStartView(std::min(value, end_view_ - 1));
        moved_ = true;
        break;
    case kZoomEnd:
        SetEndView(std::max(value, start_view_ + 1));
        moved_ = true;
        break;
    case kZoomArea: {
        int const length = end_view_ - start_view_;
        // Both limits keep the length of the view. In a range of 0 to 9000, a view of 1000 to 4000
        // taken at 1500 has a grab of 500; the pointer at 8000 asks for 7500 and gets 6000 to
        // 9000.
        int const start = Held(value - grab_, min_, max_ - length);
        SetViewRange(start, start + length);
        break;
    }
    default:
        DragSelection(value);
    }
}

void TKVZMultyTrim::DragMarker(int value)
{
    OnChangingMarker(this, held_.index, value);
    moved_ = true;
    // The handler above may have altered the value, which it gets by reference, or removed the
    // marker, so the marker is looked up only now.
    if (TKVZMTMarker* const marker = Markers[held_.index])
        marker->SetValue(value);
    if (MoveThumbIfMoveMarker)
        SetValue(value);
}

// A selection stays between its neighbours, and its fades keep their lengths while an end moves.
void TKVZMultyTrim::DragSelection(int value)
{
    int const index = held_.index;
    if (!Selections.Has(index))
        return;
    TKVZMTSelection const& selection = *Selections[index];
    int start = selection.SPos(), end = selection.EPos(), fade_in = selection.FIN(), fade_out = selection.FOUT();
    int const least = index > 0 ? Selections[index - 1]->EPos() : min_;
    int const most = Selections.Has(index + 1) ? Selections[index + 1]->SPos() : max_;
    int const shortest = selection.UseFade() ? 0 : 1;
    switch (held_.part) {
    case kStart: {
        int const fade = fade_in - start;
        // With a start of 100 and fades up to 130 and from 180, the start stops at 150 and the
        // fade-in then ends at 180. Without fades at least one step of length remains.
        value = start = Held(value, least, fade_out - std::max(fade, shortest));
        fade_in = start + fade;
        break;
    }
    case kEnd: {
        int const fade = end - fade_out;
        // Here the upper limit is applied last, so the neighbour counts more than the shortest
        // length, just as it does for the start.
        value = end = std::min(std::max(value, fade_in + std::max(fade, shortest)), most);
        fade_out = end - fade;
        break;
    }
    case kFadeIn:
        value = fade_in = Held(value, start, fade_out);
        break;
    default:
        value = fade_out = Held(value, fade_in, end);
    }
    // Moves that bring no new position end here, so the owner is asked only about real steps.
    if (value == PositionOf(held_))
        return;
    moved_ = true;
    bool accept = true;
    auto const change = static_cast<TKIVTLSelChanging>(held_.part - kStart + int(scStart));
    OnChangingSelection(this, index, change, start, end, fade_in, fade_out, accept);
    // The handler may have removed the selection, so the index is checked again and the earlier
    // reference is no longer used.
    if (!accept || !Selections.Has(index))
        return;
    Selections[index]->SetPositions(start, end, fade_out, fade_in);
    if (MoveThumbIfMoveSelection)
        SetValue(value);
}

}
