/*
 * Holds what controls have in common: their place in the tree, bounds, state, picture and events.
 * Handlers may move or delete the very control that calls them, so SetParent and the wheel check
 * its state again after them. Two marks lead to the screen: a counter shared by all controls says
 * that the arrangement changed, and a flag in the control says that its picture is to be painted;
 * the composer reads both. Bounds set by the program become the base for anchors, while those set
 * by the parent do not.
 */
#include "control.h"

#include "application.h"
#include "drag.h"
#include "mouse.h"

namespace ui {

TControl::TControl(TComponent* owner) : TComponent(owner) { }

TControl::~TControl()
{
    // What is left of the object can take no events.
    ForgetReferences();
    TControl::Leave();
}

void TControl::Leave()
{
    DeletionScope const deleting;
    Depart();
    TComponent::Leave();
}

TForm* TControl::Depart()
{
    if (std::exchange(departed_, true))
        return nullptr;
    // Sent while the control still has its parent and form. departed_ is already set, so a second
    // Depart from a handler returns at once.
    Perform(WM_DESTROY);
    ForgetReferences();
    return LeaveForm();
}

// Without a word to the control itself. Returns the form whose focus was in it and is to be settled.
TForm* TControl::LeaveForm()
{
    // Looked up before LeaveParent cuts the link that leads to it.
    TForm* const form = Form();
    Mouse::Main().Forget(*this);
    bool const had_focus = form && form->Forget(*this);
    LeaveParent();
    return had_focus ? form : nullptr;
}

// Tree.

void TControl::SetParent(TWinControl* parent)
{
    // A parent inside the control itself would close the tree to a ring, and the walk up in Form()
    // would not end.
    if (parent == parent_ || Within(parent, this))
        return;
    // Handlers below may delete the wanted parent; the Ref is then empty and the control ends up
    // without one.
    Ref<TWinControl> const wanted = parent;
    bool const was_moving = std::exchange(moving_, true);
    LoseInput();
    Mouse::Main().MoveOutOf(*this);
    if (TForm* const form = LeaveForm())
        form->SettleFocus();
    moving_ = was_moving;
    // Whoever heard of it may have had other plans.
    parent = wanted;
    // If a handler has given it a parent meanwhile, that one stays.
    if (departed_ || parent_ || Within(parent, this))
        return;
    parent_ = parent;
    if (parent) {
        parent->Insert(this);
        KeepAnchors();
        FollowParent();
        parent->ChildAdded(this);
        if (TWinControl* const self = Windowed(); self && Form())
            self->CreateTree();
        if (Align != alNone)
            parent->Realign();
    }
    ParentChanged();
}

void TControl::LeaveParent()
{
    // SetParent comes by here even for a control without a parent, so being put in for the first
    // time counts too.
    arrangement_++;
    TWinControl* const parent = std::exchange(parent_, nullptr);
    if (!parent)
        return;
    std::erase(parent->controls_, this);
    if (parent->departed_)
        return;
    parent->ChildRemoved(this);
    if (Align != alNone)
        parent->Realign();
}

// Gives the form at the top of the tree, not a nested one, and null while the top is something
// else. InnerForm gives the nearest.
TForm* TControl::Form() const
{
    const TControl* top = this;
    while (top->parent_)
        top = top->parent_;
    return const_cast<TForm*>(dynamic_cast<const TForm*>(top));
}

TForm* TControl::InnerForm() const
{
    for (auto* control = const_cast<TControl*>(this); control; control = control->parent_)
        if (TForm* const form = control->AsForm())
            return form;
    return nullptr;
}

void TControl::BringToFront()
{
    if (!parent_)
        return;
    std::erase(parent_->controls_, this);
    parent_->Insert(this);
}

// Place.

void TControl::SetBounds(int left, int top, int width, int height)
{
    TSize size{std::max(width, 0), std::max(height, 0)};
    if (size != bounds_.Size() && !CanResize(size)) {
        // A refusal leaves the control as it was when the program places it; when the parent does,
        // the size stays but the position still changes.
        if (!placed_by_parent_)
            return;
        size = bounds_.Size();
    }
    // Limits come after OnCanResize, and for an unchanged size too: LayoutChanged relies on that
    // to apply new ones.
    size = Limited(size);
    TRect const old = bounds_;
    bounds_ = TRect::At({left, top}, size);
    if (!placed_by_parent_)
        KeepAnchors();
    if (bounds_ == old)
        return;

    arrangement_++;
    // What a handler throws does not keep others from their places.
    Application().Guard([&] { TellBounds(old); });
    // Without the last test the parent's Realign would call itself through the child it places.
    if (Align != alNone && parent_ && !placed_by_parent_)
        parent_->Realign();
}

void TControl::TellBounds(const TRect& old)
{
    bool const resized = bounds_.Size() != old.Size();
    if (bounds_.TopLeft() != old.TopLeft())
        Perform(WM_MOVE);
    if (!resized)
        return;
    // A move alone needs no painting, as the composer draws the kept picture elsewhere.
    Invalidate();
    Perform(WM_SIZE);
    if (TWinControl* const self = Windowed())
        self->Realign();
    Resize();
}

bool TControl::CanResize(TSize& size)
{
    bool accept = true;
    Application().Guard([&] { OnCanResize(this, size, accept); });
    return accept;
}

TControl::Limits TControl::SizeLimits()
{
    Limits limits = Constraints;
    Application().Guard([&] { OnConstrainedResize(this, limits); });
    return limits;
}

TSize TControl::Limited(TSize size)
{
    Limits const limits = SizeLimits();
    // A most of zero sets no limit, and least wins over most: 50 with least 80 and most 60 gives
    // 80.
    auto limited = [](int value, int least, int most) {
        return std::max({most > 0 ? std::min(value, most) : value, least, 0});
    };
    return {limited(size.width, limits.min_width, limits.max_width),
        limited(size.height, limits.min_height, limits.max_height)};
}

void TControl::KeepAnchors()
{
    // AnchoredBounds counts from this pair and not from the last bounds, so halves lost in
    // rounding do not add up while the parent changes its size.
    placed_ = bounds_;
    placed_in_ = parent_ ? parent_->bounds_.Size() : TSize();
}

// One side free of its edge moves with the other; both free, the control stays in the middle.
TRect TControl::AnchoredBounds() const
{
    // For a parent 40 wider: held at the left, nothing moves; held at the right, both sides move
    // by 40; held at both, the right side alone does, so the control grows; held at neither, both
    // move by 20.
    auto anchor = [](int& start, int& end, int growth, bool at_start, bool at_end) {
        int const moved = at_end ? growth : at_start ? 0 : growth / 2;
        start += at_start ? 0 : moved;
        end += moved;
    };
    TRect bounds = placed_;
    anchor(bounds.left, bounds.right, parent_->Width() - placed_in_.width, Anchors->Has(akLeft), Anchors->Has(akRight));
    anchor(
        bounds.top, bounds.bottom, parent_->Height() - placed_in_.height, Anchors->Has(akTop), Anchors->Has(akBottom));
    return bounds;
}

void TControl::PlaceByParent(const TRect& bounds)
{
    placed_by_parent_ = true;
    SetBounds(bounds);
    placed_by_parent_ = false;
}

// Takes its side of the room. The control may settle on another size than it is given.
void TControl::AlignIn(TRect& room)
{
    TRect const all = room;
    switch (*Align) {
    case alTop:
        PlaceByParent({all.left, all.top, all.right, all.top + Height()});
        room.top += Height();
        break;
    case alBottom:
        PlaceByParent({all.left, all.bottom - Height(), all.right, all.bottom});
        room.bottom -= Height();
        // The top was reckoned with the old height. In a room ending at 200, a height of 30 puts
        // it at 170; if it settles on 40, the room ends at 160 and the control moves up by 10.
        PlaceByParent(bounds_.Moved(0, room.bottom - Top()));
        break;
    case alLeft:
        PlaceByParent({all.left, all.top, all.left + Width(), all.bottom});
        room.left += Width();
        break;
    case alRight:
        PlaceByParent({all.right - Width(), all.top, all.right, all.bottom});
        room.right -= Width();
        PlaceByParent(bounds_.Moved(room.right - Left(), 0));
        break;
    default:
        PlaceByParent(all);
    }
}

void TControl::LayoutChanged()
{
    SetBounds(bounds_);
    if (parent_)
        parent_->Realign();
}

TPoint TControl::ClientToScreen(TPoint point) const
{
    for (const TControl* control = this; control; control = control->parent_)
        point = point + control->bounds_.TopLeft();
    return point;
}

TPoint TControl::ScreenToClient(TPoint point) const
{
    return point - ClientToScreen({});
}

// State.

void TControl::SetVisible(bool visible)
{
    if (std::exchange(visible_, visible) == visible)
        return;
    arrangement_++;
    if (!visible) {
        LoseInput();
        Mouse::Main().MoveOutOf(*this);
    }
    Perform(WM_SHOWWINDOW, visible);
    VisibleChanged();
    if (parent_ && Align != alNone)
        parent_->Realign();
}

bool TControl::Showing() const
{
    const TControl* control = this;
    while (control->visible_ && control->parent_)
        control = control->parent_;
    return control->visible_;
}

void TControl::SetEnabled(bool enabled)
{
    if (std::exchange(enabled_, enabled) == enabled)
        return;
    if (!enabled)
        LoseInput();
    EnabledChanged();
}

// A press in it ends and the focus goes elsewhere; the control hears of both.
void TControl::LoseInput()
{
    Mouse::Main().Cancel(*this);
    if (TForm* const form = Form())
        form->MoveFocusOutOf(*this);
}

// Look.

void TControl::OwnFontSet()
{
    canvas_.Font = Font;
    // FollowParent sets the font as well; following_ keeps ParentFont from being turned off by
    // that.
    if (!following_)
        ParentFont = false;
    FontChanged();
    TellChildren();
}

void TControl::OwnColorSet()
{
    if (!following_)
        ParentColor = false;
    ColorChanged();
    TellChildren();
}

void TControl::FollowParent()
{
    if (!parent_)
        return;
    following_ = true;
    if (ParentFont)
        Font = parent_->Font;
    if (ParentColor)
        Color = parent_->Color;
    following_ = false;
}

void TControl::TellChildren()
{
    if (TWinControl* const self = Windowed())
        for (TControl* child : self->controls_)
            child->FollowParent();
}

void TControl::CursorChanged()
{
    Mouse::Main().ShowCursor();
}

// Picture.

void TControl::Invalidate()
{
    // Painting waits for the composer, so many calls before the next picture cost one paint.
    wants_paint_ = true;
}

void TControl::Update()
{
    if (!wants_paint_ || departed_)
        return;
    // Cleared before Paint, so that an Invalidate from within it is kept, and a paint that throws
    // is not tried again each turn.
    wants_paint_ = false;
    TRect const part = IsLarge() ? shown_part_ : TRect{0, 0, Width(), Height()};
    picture_.SetSize(part.Width(), part.Height());
    // Paint goes on using the control's coordinates: with a part that begins at (0, 300), the
    // point (10, 310) lands at (10, 10) in the picture.
    canvas_.SetOrigin(TPoint() - part.TopLeft());
    canvas_.ResetClip();
    canvas_.Font = Font;
    if (ControlStyle.Has(csOpaque))
        canvas_.FillRect(part, Color);
    else
        canvas_.Clear(part);
    Paint();
    canvas_.Font = Font; // places are measured with it between paints
    picture_.NoteChange(picture_.Area());
}

// The picture of a large control holds some more than what is seen, so that scrolling does not paint each time.
void TControl::KeepInPicture(const TRect& seen)
{
    if (!IsLarge()) {
        shown_part_ = {};
    } else if ((shown_part_ & seen) != seen) {
        // Half of what is seen is added on every side, as far as the control reaches: rows 200 to
        // 280 become 160 to 320, so scrolling by up to 40 needs no painting.
        shown_part_ = seen.Inset(-seen.Width() / 2, -seen.Height() / 2) & TRect{0, 0, Width(), Height()};
        Invalidate();
    }
}

void TControl::SetRegion(std::optional<TRegion> region)
{
    if (region == region_)
        return;
    region_ = std::move(region);
    arrangement_++;
    Invalidate();
}

// Pointer.

bool TControl::MouseCapture() const
{
    return Mouse::Main().Capture() == this;
}

void TControl::SetMouseCapture(bool capture)
{
    if (!capture || (Form() && !departed_))
        Mouse::Main().SetCapture(*this, capture);
}

bool TControl::MouseInside() const
{
    return Within(Mouse::Main().Inside(), this);
}

bool TControl::Has(TPoint point) const
{
    return TRect{0, 0, Width(), Height()}.Has(point) && (!region_ || region_->Has(point));
}

void TControl::BeginDrag(bool immediate, int threshold)
{
    if (Form() && !departed_)
        DragDrop::Main().Begin(*this, immediate, threshold);
}

bool TControl::Dragging() const
{
    return DragDrop::Main().Source() == this;
}

// Messages.

intptr_t TControl::Perform(uint32_t number, intptr_t wparam, intptr_t lparam)
{
    TMessage message{number, wparam, lparam};
    // A copy, since a hook may add or remove hooks while it runs. The last one goes first, and one
    // that returns true keeps the message from the rest.
    auto const hooks = hooks_;
    for (auto hook = hooks.rbegin(); hook != hooks.rend(); ++hook)
        if ((*hook)(message))
            return message.Result;
    Dispatch(message);
    return message.Result;
}

// Events.

void TControl::Resize()
{
    OnResize(this);
}

void TControl::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    OnMouseDown(this, button, shift, x, y);
}

void TControl::MouseMove(TShiftState shift, int x, int y)
{
    OnMouseMove(this, shift, x, y);
}

void TControl::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    OnMouseUp(this, button, shift, x, y);
}

// What a handler throws does not keep controls from showing where the pointer is.
void TControl::MouseEnter()
{
    Application().Guard([this] { OnMouseEnter(this); });
}

void TControl::MouseLeave()
{
    Application().Guard([this] { OnMouseLeave(this); });
}

void TControl::Click()
{
    OnClick(this);
}

void TControl::DblClick()
{
    OnDblClick(this);
}

bool TControl::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    bool handled = false;
    OnMouseWheel(this, shift, delta, place, handled);
    if (handled)
        return true;
    auto const& turned = delta > 0 ? OnMouseWheelUp : OnMouseWheelDown;
    // A delta of 240 calls the handler twice, one of 100 not at all, and the remainder is not kept
    // here. A handler may delete the control, which ends the loop.
    for (int notches = std::abs(delta) / kWheelNotch; notches > 0 && !departed_; notches--)
        turned(this, shift, place, handled);
    return handled;
}

bool TControl::ContextMenu(TPoint place)
{
    bool handled = false;
    OnContextPopup(this, place, handled);
    if (handled || !PopupMenu || !PopupMenu->AutoPopup)
        return handled;
    TPoint const screen = ClientToScreen(place == kFromKeyboard ? TPoint() : place);
    PopupMenu->PopupComponent = this;
    PopupMenu->Popup(screen.x, screen.y);
    return true;
}

bool TControl::HintShow(HintRequest& request)
{
    return !request.text.empty();
}

void TControl::DragOver(TComponent* source, int x, int y, TDragState state, bool& accept)
{
    // With a listener that leaves accept alone the control takes the drag; without one it refuses.
    accept = static_cast<bool>(OnDragOver);
    OnDragOver(this, source, x, y, state, accept);
}

void TControl::DragDrop(TComponent* source, int x, int y)
{
    OnDragDrop(this, source, x, y);
}

void TControl::DoEndDrag(TComponent* target, int x, int y)
{
    OnEndDrag(this, target, x, y);
}

}
