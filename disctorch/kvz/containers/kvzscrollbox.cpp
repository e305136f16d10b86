/*
 * Shows a part of a content sheet that may be larger than the box. The sheet lies on view_, the
 * window beside the bars or between the buttons, and controls added to the box are moved onto it.
 * Changes of the layout end in Arrange, which measures the content, places the parts and then
 * calls ScrollTo; bars, buttons and wheel go to ScrollTo as well. Both share the flag arranging_,
 * which turns away the calls that their own changes set off.
 */
#include "kvzscrollbox.h"

#include "platform/ui/control/application.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace disctorch {

TKVZScrollBox::TKVZScrollBox(TComponent* owner) : Skinned(owner)
{
    // Keeps ChildAdded from handing the box's own parts over to the content.
    arranging_ = true;
    view_.SetParent(this);
    ForParts([&](auto& part) {
        part.SetParent(this);
        part.Hide();
    });
    arranging_ = false;
    for (TKVZScrollBar* bar : {static_cast<TKVZScrollBar*>(&across_), static_cast<TKVZScrollBar*>(&down_)}) {
        bar->OnChange = {this, &TKVZScrollBox::BarMoved};
        bar->OnMouseWheel = {this, &TKVZScrollBox::WheelOverBar};
        bar->SmallChange = 3;
        // The thickness counts: PlaceBars reads it to see how much room a bar takes from the view.
        bar->SetBounds(0, 0, kScrollBarSize, kScrollBarSize);
    }
}

template <class Function>
void TKVZScrollBox::ForParts(const Function& call)
{
    call(across_);
    call(down_);
    call(above_);
    call(below_);
}

// The bars may be wider or narrower now.
void TKVZScrollBox::SkinChanged()
{
    Arrange();
    Skinned::SkinChanged();
}

// The content.

void TKVZScrollBox::ChildAdded(TControl* child)
{
    if (!arranging_)
        child->SetParent(&content_);
}

TKVZScrollBox::Sheet::Sheet(TKVZScrollBox& box, TWinControl* parent) : TWinControl(parent), box_(box)
{
    SetParent(parent);
}

void TKVZScrollBox::Sheet::ChildAdded(TControl* child)
{
    child->AddHook({this, &Sheet::ChildChanged});
    box_.Arrange();
}

bool TKVZScrollBox::Sheet::ChildChanged(TMessage& message)
{
    if (message.Msg == WM_SIZE || message.Msg == WM_MOVE)
        box_.Arrange();
    return false;
}

void TKVZScrollBox::Resize()
{
    Arrange();
    Skinned::Resize();
}

void TKVZScrollBox::Arrange()
{
    if (std::exchange(arranging_, true))
        return;
    if (Style == sbsScrolls && ScrollsSet == sbsScrollNone)
        ScrollsVisible = false;
    FitContent();
    ForParts([](auto& part) { part.Hide(); });
    view_.SetBounds(ClientRect());
    if (ScrollsVisible && Style == sbsButtons)
        PlaceButtons();
    else if (ScrollsVisible)
        PlaceBars();
    // Cleared first, as ScrollTo takes the same flag and would return at once. It then brings the
    // old position into the new range.
    arranging_ = false;
    ScrollTo(ScrollPos());
}

// Around all that lies on it. Controls that are anchored to the right or the bottom go with the size of the box, but
// not with what that makes of the content.
void TKVZScrollBox::FitContent()
{
    auto const resize = [&](TSize beyond) {
        content_.SetBounds(
            content_.Left(), content_.Top(), Width() + beyond.width, ContentTop + Height() + beyond.height);
    };
    // First with the old excess, so that anchored controls move only by the box's own change. When
    // a box with an excess of 60 grows from 200 to 230, the sheet goes from 260 to 290, a control
    // at the bottom moves down by 30, and the excess stays 60.
    resize(beyond_);
    auto const children = content_.Controls();
    std::vector<TAnchors> anchors;
    needed_ = {};
    for (TControl* child : children) {
        anchors.push_back(child->Anchors);
        // Otherwise the second resize could move the right and bottom ones again, and the content
        // would grow from call to call.
        child->Anchors = {akLeft, akTop};
        needed_.width = std::max(needed_.width, child->Bounds().right);
        needed_.height = std::max(needed_.height, child->Bounds().bottom - ContentTop);
    }
    beyond_ = {std::max(needed_.width - Width(), 0), std::max(needed_.height - Height(), 0)};
    resize(beyond_);
    for (size_t i = 0; i < children.size(); i++)
        children[i]->Anchors = anchors[i];
}

void TKVZScrollBox::PlaceBars()
{
    bool const may_go_across = ScrollsSet == sbsBottomRight || ScrollsSet == sbsBottomLeft;
    bool const at_left = ScrollsSet == sbsBottomLeft || ScrollsSet == sbsLeft;
    // Either bar may be what makes the other necessary.
    TRect view = ClientRect();
    bool down = false, across = false;
    // In a box of 100 by 100 with bars 16 thick, content of 110 by 90 needs only the lower bar in
    // the first round. That leaves 84 in height, so the second round finds the other one needed
    // too.
    for (int round = 0; round < 2; round++) {
        down = needed_.height > view.Height();
        view.right = Width() - (down ? down_.Width() : 0);
        across = may_go_across && needed_.width > view.Width();
        view.bottom = Height() - (across ? across_.Height() : 0);
    }
    if (down && at_left)
        view = view.Moved(down_.Width(), 0);
    view_.SetBounds(view);

    auto const show = [](TKVZScrollBar& bar, const TRect& place, int seen, int all) {
        bar.SetBounds(place);
        // With 150 seen of 600 the bar runs to 450, the thumb size is 25 and a large step is 75.
        bar.Max = all - seen;
        bar.ThumbSize = MulDiv(100, seen, all);
        bar.LargeChange = seen / 2;
        bar.Show();
    };
    if (down)
        show(down_, {at_left ? 0 : view.right, 0, at_left ? view.left : Width(), view.bottom}, view.Height(),
            needed_.height);
    if (across)
        show(across_, {view.left, view.bottom, view.right, Height()}, view.Width(), needed_.width);
}

void TKVZScrollBox::PlaceButtons()
{
    above_.SetBounds(0, 0, Width(), BtnsHeight);
    below_.SetBounds(0, Height() - BtnsHeight, Width(), BtnsHeight);
    above_.Show();
    below_.Show();
    view_.SetBounds(0, BtnsHeight, Width(), Height() - 2 * BtnsHeight);
}

// Scrolling.

TPoint TKVZScrollBox::MaxScrollPos() const
{
    // Relies on PlaceBars, which shows across_ only when the content is wider than the view. Both
    // values are then at least 0, as std::clamp in ScrollTo needs.
    return {across_.Visible() ? needed_.width - view_.Width() : 0,
        ScrollsVisible ? std::max(needed_.height - view_.Height(), 0) : 0};
}

void TKVZScrollBox::ScrollTo(TPoint place)
{
    if (std::exchange(arranging_, true))
        return;
    auto const [right, bottom] = MaxScrollPos();
    place = {std::clamp(place.x, 0, right), std::clamp(place.y, 0, bottom)};
    content_.SetBounds(-place.x, -place.y - ContentTop, content_.Width(), content_.Height());
    across_.Value = place.x;
    down_.Value = place.y;
    above_.SetEnabled(place.y < needed_.height - view_.Height());
    below_.SetEnabled(place.y > 0);
    arranging_ = false;
    // The flag is down by now, so a handler may scroll again; asking for the same place brings no
    // second event.
    if (std::exchange(scrolled_, place) != place)
        OnScroll(this);
}

// Of an area that is too large, the beginning.
void TKVZScrollBox::ScrollIntoView(const TRect& area)
{
    TRect const& view = view_.Bounds();
    auto const way = [](int from, int to, int view_from, int view_to) {
        bool const fits = to - from <= view_to - view_from;
        // In a view from 0 to 100, an area from 90 to 120 moves by 20 and one from -10 to 20 by
        // -10. One from 30 to 230 does not fit and moves by 30, to its start.
        return fits && from >= view_from ? std::max(to - view_to, 0) : from - view_from;
    };
    ScrollTo(ScrollPos() +
        TPoint{way(area.left, area.right, view.left, view.right), way(area.top, area.bottom, view.top, view.bottom)});
}

bool TKVZScrollBox::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    return Skinned::MouseWheel(shift, delta, place) || ScrollBy(delta);
}

bool TKVZScrollBox::ScrollBy(int delta)
{
    constexpr int kStep = 48;
    int const way = -delta / kWheelNotch * kStep;
    TPoint const most = MaxScrollPos();
    ScrollTo(ScrollPos() + (most.y > 0 ? TPoint{0, way} : TPoint{way, 0}));
    // True at either end of the range, too: the wheel counts as handled as long as there is
    // something to scroll.
    return most != TPoint();
}

TKVZScrollBox::MoveButton::MoveButton(TKVZScrollBox& box, int direction)
    : TKVZButton(&box)
    , box_(box)
    , direction_(direction)
{
    TabStop = false;
}

// The button above moves the content up.
void TKVZScrollBox::MoveButton::Click()
{
    constexpr int kSlow = 3, kFast = 6, kSlowSteps = 56;
    int const step = RepeatCount() > kSlowSteps ? kFast : kSlow;
    box_.ScrollTo(box_.ScrollPos() - TPoint{0, direction_ * step});
    TKVZButton::Click();
}

// The arrow points to what comes into view.
void TKVZScrollBox::MoveButton::Paint()
{
    TKVZButton::Paint();
    int const shift = State() == skDown && !Element();
    TColor const color = Enabled() || Element() ? TextColor() : clGrayText;
    DrawArrow(canvas_, ClientRect().Moved(shift, shift), direction_ < 0 ? arDown : arUp, color);
}

void TKVZScrollBox::MoveButton::PartPressed(int)
{
    // The press itself, with a count of 0, moves nothing here; the repeats do.
    if (RepeatCount() > 0)
        Click();
}

// After half a second every 74 ms, then faster down to 20, and so again from 50 with larger steps.
Milliseconds TKVZScrollBox::MoveButton::RepeatTime() const
{
    int const count = RepeatCount();
    return count == 0 ? 500 : count <= 55 ? 75 - count : std::max(106 - count, 20);
}

}
