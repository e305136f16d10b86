/*
 * Handles pointer, keys and dragging for the storyboard. Pointer events are first resolved to an
 * item and one of its parts, its slide or its transition, and then passed on to the owner's
 * handlers with that result. Hovering over a transition with an effect starts a timer that moves
 * its phase. During a drag, another timer scrolls at the edges and repeats DragOver, using the
 * source that DragOver stored; EndDragging clears this state.
 */
#include "platform/ui/control/application.h"
#include "storyboard.h"

namespace pictoreel {
namespace {

// A transition plays with a pause at either end.
constexpr double kPlayFrom = -0.8, kPlayTo = 1.8, kPlayStep = 0.02;
// Starts inside the transition, so that something is seen to move at once and not only after the
// pause.
constexpr double kPlayStart = 0.4;
constexpr int kWheelStep = 10;

}

// Pointer.

void StoryBoard::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (shift.Has(ssDouble))
        return;
    if (TabStop)
        SetFocus();
    Place const hit = GetObjectByCoordinate(x, y);
    // Selecting calls handlers that may remove the item. The reference is therefore checked again
    // before OnMouseDown, which gets sbiNone if the item is gone.
    Ref<SBItem> const item = hit.item;
    // Nothing comes behind the last item that a transition could lead to.
    bool const selects = hit.type == sbiFrame
        ? item->Frame.Enabled
        : hit.type == sbiTransition && item->Transition.Enabled && IndexOfI(item) < GetCount() - 1;
    if (selects && !selected_.Is(item, hit.type))
        SelectAndTell({item, hit.type});
    if (DragMode == dmManual)
        OnMouseDown(this, button, shift, x, y, item, item ? hit.type : sbiNone);
}

void StoryBoard::MouseMove(TShiftState shift, int x, int y)
{
    Place const hit = GetObjectByCoordinate(x, y);
    Hover({hit.item, hit.type});
    if (DragMode == dmManual)
        OnMouseMove(this, shift, x, y, hit.item, hit.type);
}

void StoryBoard::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    Place const hit = GetObjectByCoordinate(x, y);
    if (DragMode == dmManual)
        OnMouseUp(this, button, shift, x, y, hit.item, hit.type);
}

void StoryBoard::MouseLeave()
{
    Hover({});
    TspSkinCustomControl::MouseLeave();
}

void StoryBoard::Hover(const Part& part)
{
    // Without this, each small move within a transition would start its playing over.
    if (hot_.Is(part.item, part.type))
        return;
    hot_ = part;
    phase_ = kPlayStart;
    // The type is tested first because the part is empty when the pointer leaves, and then has no
    // item to look into.
    playing_.SetEnabled(part.type == sbiTransition && part.item->Transition.HasEffect());
    Invalidate();
}

void StoryBoard::PlayOn(TComponent*)
{
    phase_ += kPlayStep;
    if (phase_ >= kPlayTo)
        phase_ = kPlayFrom;
    Invalidate();
}

void StoryBoard::DblClick()
{
    TPoint const place = ScreenToClient(Screen().CursorPos());
    Place const hit = GetObjectByCoordinate(place.x, place.y);
    OnDblClick(this, hit.item, hit.type);
}

bool StoryBoard::ContextMenu(TPoint place)
{
    Place const hit = GetObjectByCoordinate(place.x, place.y);
    OnContextPopup(this, place, hit.item, hit.type);
    return true;
}

bool StoryBoard::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TspSkinCustomControl::MouseWheel(shift, delta, place))
        return true;
    // The base class goes first. A delta of two notches moves the bar back by 20, and without a
    // visible bar the event stays unhandled.
    if (bar_->Visible())
        bar_->Position = bar_->Position - delta / kWheelNotch * kWheelStep;
    return bar_->Visible();
}

bool StoryBoard::HintShow(HintRequest& request)
{
    Place const hit = GetObjectByCoordinate(request.pointer.x, request.pointer.y);
    // With nothing under the pointer the hint holds for this single pixel. Over an item it holds
    // for the whole part, and for a slide also for its caption, which the end item is not given.
    request.area = TRect::At(request.pointer, {1, 1});
    if (hit.item) {
        const SBPart& part = hit.type == sbiFrame ? static_cast<const SBPart&>(hit.item->Frame) : hit.item->Transition;
        request.text = part.Enabled ? *part.Hint : "";
        request.area = hit.rect;
        if (hit.type == sbiFrame && hit.item != EndItem())
            request.area = hit.rect | CaptionRect(IndexOfI(hit.item));
        request.data = reinterpret_cast<intptr_t>(&part);
    }
    return TspSkinCustomControl::HintShow(request);
}

// Keys.

bool StoryBoard::WantKey(TKey key, TShiftState shift)
{
    // The handler comes second: it sees whether the key was used, and can change the answer.
    bool handled = Navigate(key);
    OnOnWMChar(this, key, shift, handled);
    return handled;
}

// Slides and transitions stand in one row: slide 0, transition 0, slide 1 and so on to the end item's slide. The last
// item's transition is passed over.
bool StoryBoard::Navigate(TKey key)
{
    int const count = GetCount();
    int const index = SelectedItem() == EndItem() ? count : IndexOfI(SelectedItem());
    bool const across = ScrollType == Horizontal;
    auto const [width, height] = grid_.cell;
    // As many whole cells as fit, but at least one, so that paging moves even in a very small
    // window. With lines below each other this counts whole lines.
    int const page =
        across ? std::max(Inside().Width() / width, 1) : std::max(Inside().Height() / height, 1) * grid_.per_line;
    int const line = across ? 0 : grid_.per_line;
    // A move counts in items, which keeps to slides or to transitions, or in places, which steps
    // between the two. When scrolling across, Up and Down do the same as Left and Right.
    struct {
        TKey key;
        int items;
        int places;
    } const moves[] = {{VK_LEFT, 0, -1}, {VK_RIGHT, 0, 1}, {VK_UP, -line, across ? -1 : 0},
        {VK_DOWN, line, across ? 1 : 0}, {VK_PRIOR, -page, 0}, {VK_NEXT, page, 0}, {VK_HOME, -index, 0},
        {VK_END, count - 1 - index, 0}};
    auto const move = std::ranges::find(moves, key, [](auto& m) { return m.key; });
    if (move == std::end(moves))
        return false;
    // With nothing selected there is no place to step from; the key still counts as used. Home and
    // End work, as their distances include the index of -1.
    if (index < 0 && move->places != 0)
        return true;

    int const last = 2 * count;
    // Even places are slides, odd ones transitions. With 3 items the end item is place 6 and place
    // 5 is skipped: Right from slide 2 goes from 4 to 6, Left from the end item goes back to 4.
    int place = 2 * std::clamp(index + move->items, 0, count) + (SelectedTransition() ? 1 : 0) + move->places;
    bool const back = move->items + move->places < 0;
    // With a single slide, Left goes to the end item too.
    if (place == last - 1 || (count == 1 && place < 0))
        place = back && place > 0 ? place - 1 : last;
    // A page down from a transition can end one behind the end item, which has no transition.
    place = std::clamp(place, 0, last);

    int const cell = place / 2;
    Select({ItemAt(cell), place % 2 ? sbiTransition : sbiFrame});
    if (!IsVisible(cell))
        MakeVisible(cell);
    // A visible cell doesn't mean that its transition is in view as well.
    if (place % 2)
        ScrollTo(TransitionRect(cell));
    return true;
}

// Dragging.

void StoryBoard::DragOver(TComponent* source, int x, int y, TDragState state, bool& accept)
{
    Place const hit = GetObjectByCoordinate(x, y);
    OnDragOver(this, source, x, y, state, hit.item, hit.type, accept);
    bool const stays = state != dsDragLeave;
    drag_source_ = stays ? source : nullptr;
    scrolling_.SetEnabled(stays);
    // The mark depends on the handler's answer, so it is set after the call, and is empty where a
    // drop is refused.
    mark_ = stays && accept ? DropAt({x, y}).mark : TRect();
    Invalidate();
}

void StoryBoard::DragDrop(TComponent* source, int x, int y)
{
    // Comes before the handler, so that the mark and the scrolling are gone when it changes the
    // items.
    EndDragging();
    Place const hit = GetObjectByCoordinate(x, y);
    OnDragDrop(this, source, x, y, hit.item, hit.type);
}

void StoryBoard::DoEndDrag(TComponent* target, int x, int y)
{
    EndDragging();
    Place const hit = GetObjectByCoordinate(x, y);
    OnEndDrag(this, target, x, y, hit.item, hit.type);
}

void StoryBoard::EndDragging()
{
    scrolling_.SetEnabled(false);
    drag_source_ = nullptr;
    mark_ = {};
    Invalidate();
}

// A drag that rests near an edge scrolls on.
void StoryBoard::ScrollAtEdge(TComponent*)
{
    TPoint const place = ScreenToClient(Screen().CursorPos());
    // Ends the scrolling when the pointer has left the control or there is no source any more.
    if (!ClientRect().Has(place) || !drag_source_) {
        EndDragging();
        return;
    }
    bool const across = ScrollType == Horizontal;
    int const along = across ? place.x : place.y;
    int const zone = across ? XBetweenItem : YBetweenItem;
    int const length = across ? Width() : Height();
    // The zone is as wide as the gap between items. With a length of 800 and a zone of 20, 15
    // scrolls back, 785 scrolls on and 400 does nothing, while the timer keeps running.
    int const step = along < zone ? -1 : along > length - zone ? 1 : 0;
    if (step == 0)
        return;
    // A hundredth of the range, at least 1: a range of 2500 moves by 25, one of 40 by 1.
    bar_->Position = bar_->Position + step * std::max(MaxScrollValue() / 100, 1);
    bool ignored = false;
    // Other items now lie under a pointer that hasn't moved, so the handler is asked again and the
    // mark is placed anew.
    DragOver(drag_source_, place.x, place.y, dsDragMove, ignored);
}

}
