/*
 * Turns mouse, wheel and key input into selection and scrolling. A press on an item selects at
 * once, while a press beside the items starts a band if MultySelect is on. Pointer moves and the
 * edge timer then both lead to DragBand, which selects anew by what the band touches, until
 * EndPress drops it. Whatever scrolls step by step here does so through the Position of bar_.
 */
#include "list_viewer.h"
#include "platform/ui/control/application.h"
#include "platform/ui/lists/list_keys.h"

namespace pictoreel {
namespace {

constexpr int kWheelStep = 10;
constexpr int kDragWay = 4;

}

// Mouse.

void TKVZListViewer::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (shift.Has(ssDouble))
        return;
    if (TabStop)
        SetFocus();
    if (TKVZListItem* const item = ItemAt({x, y})) {
        Press(*item, shift);
        if (button == mbLeft && DragMode == dmAutomatic)
            BeginDrag(false, kDragWay);
    } else {
        pressed_ = nullptr;
        if (MultySelect) {
            // The start is kept in the coordinates of the cells, the end in those of the control.
            // Pressed at 50 when scrolled by 200, the band starts at 250; scrolled on to 260,
            // BandRect puts that start at -10, still beside the same cells.
            band_ = {TPoint{x, y} + ScrolledBy(), {x, y}, nullptr};
            edge_scrolling_.SetEnabled(true);
            Invalidate();
        }
    }
    if (DragMode == dmManual)
        TspSkinCustomControl::MouseDown(button, shift, x, y);
}

void TKVZListViewer::Press(TKVZListItem& item, TShiftState shift)
{
    int const index = item.Index();
    // Read before pressed_ is replaced. Without an earlier press a range begins at item 0; after a
    // press on 3, one with Shift on 7 selects 3 to 7.
    int const previous = pressed_ ? pressed_->Index() : 0;
    pressed_ = &item;
    if (MultySelect && shift.Has(ssShift)) {
        SelectRange(previous, index);
    } else if (!shift.Has(ssCtrl) && !item.Selected()) {
        // A plain press on an item that is already selected does not come here, so a group stays
        // selected when a drag begins on one of its items.
        SelectOnly(index);
    } else {
        if (shift.Has(ssCtrl))
            item.SetSelected(!item.Selected());
        // Also when it was selected: a watcher may follow the item that was pressed last.
        SelectionChanged();
    }
}

void TKVZListViewer::MouseMove(TShiftState shift, int x, int y)
{
    if (band_)
        DragBand({x, y});
    else if (!MouseCapture() && hot_ != ItemAt({x, y})) {
        hot_ = ItemAt({x, y});
        Invalidate();
    }
    if (DragMode == dmManual || !MouseCapture())
        TspSkinCustomControl::MouseMove(shift, x, y);
}

void TKVZListViewer::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    // Asked before EndPress, which resets band_.
    bool const selects = band_ && band_->drawn;
    EndPress();
    pressed_ = ItemAt({x, y});
    bool const adds = MultySelect && (shift.Has(ssShift) || shift.Has(ssCtrl));
    if (!pressed_ && !selects && !adds && (MultySelect || CanExistNoSelectItem))
        ClearSelection();
    if (DragMode == dmManual)
        TspSkinCustomControl::MouseUp(button, shift, x, y);
}

void TKVZListViewer::EndPress()
{
    edge_scrolling_.SetEnabled(false);
    band_.reset();
    Invalidate();
}

void TKVZListViewer::MouseLeave()
{
    hot_ = nullptr;
    Invalidate();
    TspSkinCustomControl::MouseLeave();
}

TRect TKVZListViewer::BandRect() const
{
    TPoint const start = band_->start - ScrolledBy(), end = band_->end;
    return {std::min(start.x, end.x), std::min(start.y, end.y), std::max(start.x, end.x), std::max(start.y, end.y)};
}

void TKVZListViewer::DragBand(TPoint pointer)
{
    band_->drawn = true;
    band_->end = {std::clamp(pointer.x, 0, Width()), std::clamp(pointer.y, 0, Height())};
    TRect const band = BandRect();
    bool changed = false;
    for (int i = 0; i < Count(); i++) {
        // Touching is enough. Items outside the band are deselected, also those that were selected
        // before it began.
        bool const selected = !(CellRect(i) & band).Empty();
        if (selected == items_[i]->Selected())
            continue;
        items_[i]->SetSelected(selected);
        changed = true;
    }
    if (changed)
        SelectionChanged();
    Invalidate();
}

// The further the pointer is outside, the faster.
void TKVZListViewer::ScrollAtEdge(TComponent*)
{
    TPoint const pointer = ScreenToClient(Screen().CursorPos());
    int const place = Along(pointer), length = Along(ClientRect().Size());
    // Negative before the start, positive past the end, 0 inside. With a length of 300, a place of
    // 320 gives 20 and one of -15 gives -15.
    int const outside = std::min(place, 0) + std::max(place - length, 0);
    if (!outside)
        return;
    int const step = std::max({std::abs(outside), 2, bar_->Max / 1000});
    bar_->Position = bar_->Position + (outside < 0 ? -step : step);
    // Cells that scroll under a resting pointer are selected too. This needs band_, so MouseDown
    // sets it before it starts the timer, and EndPress stops the timer before the reset.
    DragBand(pointer);
}

void TKVZListViewer::PressBigButton(TComponent*, TMouseButton, TShiftState, int, int)
{
    // The first step comes at once, the others with the timer, which ScrollByButton stops when
    // neither button holds the mouse.
    button_scrolling_.SetEnabled(true);
    ScrollByButton(nullptr);
}

void TKVZListViewer::ScrollByButton(TComponent*)
{
    int const step = std::max(bar_->SmallChange, bar_->Max / 1000);
    if (back_->MouseCapture())
        bar_->Position = bar_->Position - step;
    else if (forward_->MouseCapture())
        bar_->Position = bar_->Position + step;
    else
        button_scrolling_.SetEnabled(false);
}

bool TKVZListViewer::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TspSkinCustomControl::MouseWheel(shift, delta, place))
        return true;
    bar_->Position = bar_->Position - delta / kWheelNotch * kWheelStep;
    return bar_->Visible();
}

bool TKVZListViewer::HintShow(HintRequest& request)
{
    if (!hot_)
        return TspSkinCustomControl::HintShow(request);
    request.text = hot_->ShowHint ? hot_->Hint : "";
    request.area = CellRect(hot_->Index());
    return true;
}

// Keys.

std::optional<int> TKVZListViewer::IndexForKey(TKey key) const
{
    TKVZListItem const* const current = FirstSelected() ? FirstSelected() : FirstVisible();
    if (!current)
        return std::nullopt;
    int const row = grid_.per_line;
    // Whole rows in sight times cells in a row, but one row at least: a view 500 high with a pitch
    // of 100 and 4 cells in a row gives 20.
    int const page = std::max(grid_.view.Height() / grid_.Pitch().height, 1) * row;
    KeySteps const steps = Orientation == Vertical ? KeySteps{1, row, page} : KeySteps{.sideways = 1};
    return ItemForKey(key, current->Index(), Count(), steps);
}

bool TKVZListViewer::WantKey(TKey key, TShiftState shift)
{
    bool handled = Navigate(key, shift);
    OnWMChar(this, key, shift, handled);
    return handled;
}

bool TKVZListViewer::Navigate(TKey key, TShiftState shift)
{
    if (auto const index = IndexForKey(key)) {
        // If the target is already the first selected item, the selection stays as it is, with any
        // others in it.
        if (FirstSelected() != Items(*index))
            SelectOnly(*index);
        ScrollIntoView(Items(*index));
        return true;
    }
    if (key != 'A' || !shift.Has(ssCtrl) || !MultySelect)
        return false;
    SelectAll();
    return true;
}

}
