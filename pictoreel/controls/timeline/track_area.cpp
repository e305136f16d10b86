/*
 * Shows the rows of a timeline and turns what the mouse does on them into edits. A press looks up
 * the spot under the pointer and may start an edit; moves feed it until the release finishes it or
 * a cancel drops it, and a timer scrolls the rows when a dragged one leaves them. Input is passed
 * on to the timeline's events, with mouse places shifted into its coordinates. RedrawRows asks for
 * a new picture of the rows, while Invalidate alone only renews what is drawn over it.
 */
#include "track_area.h"

#include "cursors.h"
#include "look.h"
#include "platform/ui/control/application.h"
#include "timeline.h"

namespace pictoreel {

TKIVLineContainer3::TKIVLineContainer3(TKIVTimeLine3& timeline) : TWinControl(&timeline), timeline_(timeline)
{
    ControlStyle = {csClickEvents, csDoubleClicks, csCaptureMouse, csOpaque};
    LoadCursors();
}

// The mouse.

bool TKIVLineContainer3::MayHold(const Spot& spot) const
{
    if (!spot.row || !spot.Item()->Enabled())
        return false;
    // Stays true without a handler, and also for a spot without a handle, where nobody is asked.
    bool accept = true;
    if (spot.handle) {
        TComponent* const held = spot.envelope ? static_cast<TComponent*>(spot.envelope) : spot.Item();
        timeline_.OnTryChangeCursor(&timeline_, held, *spot.handle, accept);
    }
    return accept;
}

void TKIVLineContainer3::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    // The second press of a double click is left to DblClick.
    if (!timeline_.TakesInput() || shift.Has(ssDouble))
        return;
    if (timeline_.TabStop)
        SetFocus();
    pressed_.Press({x, y});
    Spot const spot = SpotAt(timeline_, {x, y});
    Ref<TKIVDrawItem3> const item = spot.Item();
    bool const free = MayHold(spot);
    // Also a clip that may not be moved can be selected.
    bool const selects = spot.clip || (free && !spot.on_button && !spot.ChangesHeight());
    if (free && button == mbLeft) {
        edit_ = StartEdit(timeline_, spot, {x, y}, shift);
        scrolling_.SetEnabled(edit_ && edit_->DraggedRow());
        timeline_.RedrawLines(); // there may be guides now
    }
    if (selects && item && !timeline_.MoveOnlySelectedObject)
        item->SetSelected(true);
    if (free && item && spot.on_button)
        static_cast<TKIVLineGroup3*>(spot.row)->ExpandCollapse(!static_cast<TKIVLineGroup3*>(spot.row)->Expanded());
    timeline_.OnMouseDown(&timeline_, button, shift, Left() + x, Top() + y, item);
}

void TKIVLineContainer3::MouseMove(TShiftState shift, int x, int y)
{
    // While the pointer rests where it was pressed, the edit gets no moves, so a slight tremble
    // during a click shifts nothing.
    if (!timeline_.TakesInput() || (edit_ && pressed_.Rests({x, y})))
        return;
    // The copy keeps the edit alive if something called from Move ends it and empties edit_.
    if (auto const edit = edit_) {
        edit->Move({x, y});
        timeline_.RedrawLines();
        return;
    }
    Spot const spot = SpotAt(timeline_, {x, y});
    Ref<TKIVDrawItem3> const item = spot.Item();
    Cursor = MayHold(spot) ? CursorFor(spot) : crDefault;
    timeline_.OnMouseMove(&timeline_, shift, Left() + x, Top() + y, item);
}

void TKIVLineContainer3::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    if (!timeline_.TakesInput()) {
        EndEdit(&Edit::Cancel);
        return;
    }
    // The release of another button leaves the edit running. The copy outlives EndEdit, since
    // Released comes after OnMouseUp.
    auto const edit = button == mbLeft ? edit_ : nullptr;
    if (edit)
        EndEdit(&Edit::Finish);
    timeline_.OnMouseUp(
        &timeline_, button, shift, Left() + x, Top() + y, timeline_.GetObjectByCoordinate(Left() + x, Top() + y));
    if (edit)
        edit->Released();
}

void TKIVLineContainer3::MouseCancel()
{
    EndEdit(&Edit::Cancel);
}

void TKIVLineContainer3::EndEdit(void (Edit::*how)())
{
    scrolling_.SetEnabled(false);
    // Emptied first, so that an EndEdit called from within finds nothing to end, and the redraw no
    // longer shows guides or a frame.
    if (auto const edit = std::exchange(edit_, nullptr)) {
        ((*edit).*how)();
        Cursor = crDefault;
        timeline_.FullRedrawLines();
    }
}

// While something is dragged above or below the rows that scroll. What comes from a row above them may stay there.
void TKIVLineContainer3::ScrollAtEdge(TComponent*)
{
    auto const edit = edit_;
    TKIVBaseLine3 const* const row = edit ? edit->DraggedRow() : nullptr;
    // The timer brings no place with it, and a pointer that is held still sends no moves, so it is
    // asked for.
    TPoint const pointer = ScreenToClient(Screen().CursorPos());
    if (!row || pressed_.Rests(pointer))
        return;
    bool const above = pointer.y < timeline_.FixedBottom() && !timeline_.IsFixed(row);
    int const step = above ? -1 : pointer.y > Height() ? 1 : 0;
    // With tracks 60 high each tick scrolls 6 pixels. When the rows are at their end, the edit is
    // left as it is.
    if (step == 0 || !timeline_.ScrollRows(step * timeline_.LineHeight() / 10))
        return;
    // The pointer may be where it was, but other rows lie under it now.
    edit->Move(pointer);
    timeline_.RedrawLines();
}

void TKIVLineContainer3::DblClick()
{
    if (!timeline_.TakesInput())
        return;
    TPoint const place = ScreenToClient(Screen().CursorPos());
    Spot const spot = SpotAt(timeline_, place);
    // Expanding and collapsing belong to the single press in MouseDown.
    if (spot.on_button)
        return;
    // Adding a point takes the place of both selecting the clip and OnDblClick.
    if (spot.handle == tccEnvelopeLine && MayHold(spot)) {
        spot.envelope->AddPointAt(place, spot.clip->DrawRect());
        return;
    }
    Ref<TKIVDrawItem3> const item = spot.Item();
    if (item && !timeline_.MoveOnlySelectedObject)
        item->SetSelected(true);
    timeline_.OnDblClick(&timeline_, item, spot.on_header);
}

// What the timeline's owner hears of the tracks' own input.

bool TKIVLineContainer3::ContextMenu(TPoint place)
{
    bool handled = false;
    // (-1, -1) stands for a menu called from the keyboard. It is no place in the area and must not
    // be shifted.
    timeline_.OnContextPopup(this, place == TPoint{-1, -1} ? place : place + Bounds().TopLeft(), handled);
    return handled || TWinControl::ContextMenu(place);
}

bool TKIVLineContainer3::HintShow(HintRequest& request)
{
    TKIVDrawItem3* const item = SpotAt(timeline_, ScreenToClient(Screen().CursorPos())).Item();
    if (!item || !item->ShowHint || !item->Enabled() || item->Hint.empty())
        return false;
    request.text = item->Hint;
    request.area = item->DrawRect();
    request.data = reinterpret_cast<intptr_t>(item);
    return true;
}

void TKIVLineContainer3::DragOver(TComponent* source, int x, int y, TDragState state, bool& accept)
{
    timeline_.OnDragOver(&timeline_, source, Left() + x, Top() + y, state, accept);
}

void TKIVLineContainer3::DragDrop(TComponent* source, int x, int y)
{
    timeline_.OnDragDrop(&timeline_, source, Left() + x, Top() + y);
}

void TKIVLineContainer3::DoEndDrag(TComponent* target, int x, int y)
{
    timeline_.OnEndDrag(&timeline_, target, x, y);
}

bool TKIVLineContainer3::WantKey(TKey key, TShiftState shift)
{
    bool handled = false;
    timeline_.OnWMChar(&timeline_, key, shift, handled);
    return handled;
}

void TKIVLineContainer3::KeyDown(TKey& key, TShiftState shift)
{
    timeline_.OnKeyDown(this, key, shift);
}

void TKIVLineContainer3::KeyUp(TKey& key, TShiftState shift)
{
    timeline_.OnKeyUp(this, key, shift);
}

void TKIVLineContainer3::KeyPress(std::string& letter)
{
    timeline_.OnKeyPress(this, letter);
}

void TKIVLineContainer3::DoEnter()
{
    // The focus frame is drawn over the picture of the rows, which can therefore stay as it is.
    Invalidate();
    TWinControl::DoEnter();
}

void TKIVLineContainer3::DoExit()
{
    Invalidate();
    TWinControl::DoExit();
}

void TKIVLineContainer3::ChildRemoved(TControl* child)
{
    // The control may belong to any track, so all of them are told.
    for (int i = 0; i < timeline_.GetLineCount(); i++)
        timeline_.GetLines(i)->ForgetControl(child);
}

// The picture.

void TKIVLineContainer3::RedrawRows()
{
    // Only marks the picture as old, so many changes before the next Paint cost one drawing.
    rows_changed_ = true;
    Invalidate();
}

void TKIVLineContainer3::Resize()
{
    RedrawRows();
    TWinControl::Resize();
}

void TKIVLineContainer3::DrawDropRect(TKIVLine3* line, double start, double end)
{
    drop_line_ = line;
    drop_start_ = start;
    drop_end_ = end;
    Invalidate();
}

void TKIVLineContainer3::Paint()
{
    // During an update the old picture stays and so does the mark, which lets a later Paint catch
    // up. Only the first picture doesn't wait, because there would be nothing to copy.
    if (rows_changed_ && (!timeline_.Updating() || rows_.Empty()))
        PaintRows();
    canvas_.Copy(0, 0, rows_, rows_.Area());
    if (Focused())
        DrawFocusFrame(canvas_, ClientRect(), timeline_.SkinData());
    // While the cursor moves, the frames, guides, markers and the ruler's own cursor are left out.
    if (timeline_.Scale() && timeline_.Scale()->MovingCursor()) {
        PaintMovingCursor();
        return;
    }
    if (auto const edit = edit_)
        edit->Paint(canvas_);
    if (drop_line_ && drop_line_->Shown())
        timeline_.PaintMovedClip(canvas_, *drop_line_, drop_start_, drop_end_, timeline_.OnDropRectDraw);
    PaintLines();
}

void TKIVLineContainer3::PaintRows()
{
    // Cleared before drawing, so that a change reported meanwhile counts for the next Paint.
    rows_changed_ = false;
    rows_.SetSize(Width(), Height());
    TCanvas canvas(rows_);
    look::PaintBackground(canvas, timeline_, rows_.Area());
    DrawAlignText(canvas, *timeline_.Caption, rows_.Area(), timeline_.Font, timeline_.TLTextAlign);
    // Rows that don't scroll come first and lie over the others.
    auto const rows = timeline_.PlacedRows();
    for (auto placed = rows.rbegin(); placed != rows.rend(); ++placed) {
        TRect picture = placed->rect;
        // Only the top goes up; the bottom stays, so the picture becomes higher by the offset.
        picture.top -= look::DrawOffset(*placed->row);
        placed->row->Draw(canvas, picture, rows_.Area());
    }
}

void TKIVLineContainer3::PaintLines()
{
    TKIVScaleSlider3* const scale = timeline_.Scale();
    if (!scale)
        return;
    look::LineColors const colors = look::LinesOf(&timeline_);
    auto const line = [&](int x, TColor color) {
        // Times that are scrolled out to the left would otherwise draw their lines across the
        // headers.
        if (x >= timeline_.HeadWidth)
            DrawDotVertLineRect(canvas_, x, 0, Height(), scale->CursorStyle, color);
    };
    // Guides count from the start of the ruler and need the width of the headers added: with 81, a
    // guide at 100 is drawn at 181. PixelOf already gives places in the area.
    for (int x : timeline_.Guides())
        line(timeline_.HeadWidth + x, colors.guide);
    for (int i = 0; i < scale->Markers.Count(); i++)
        if (TKIVMarker3 const& marker = *scale->Markers[i]; marker.FullDraw() && marker.Visible())
            line(timeline_.PixelOf(marker.Value()), colors.Of(scale->Markers, i));
    // Drawn last, so the cursor lies over guides and markers at the same place.
    if (timeline_.FullCursor)
        line(timeline_.PixelOf(scale->SelectPos()), colors.cursor);
}

void TKIVLineContainer3::PaintMovingCursor()
{
    double const time = timeline_.GetMoveCursorPos();
    if (int const x = timeline_.PixelOf(time); x >= timeline_.HeadWidth)
        DrawDotVertLineRect(
            canvas_, x, 0, Height(), timeline_.Scale()->CursorStyle, look::LinesOf(&timeline_).move_cursor);
}

}
