/*
 * Holds the child forms of a form, stacked in the order of Controls() with the front one last.
 * Activation, resizing and Ctrl+F6 all lead to ChildrenChanged, which makes the front child the
 * active one, hands over the maximised state and the focus, and then arranges the children.
 * Handlers run in between and may delete or activate children, so forms are held by Ref and
 * active_ is compared again after such steps.
 */
#include "mdi_area.h"

namespace ui {

MdiArea::MdiArea(TForm& form) : TWinControl(nullptr), form_(form)
{
    ControlStyle = {csCaptureMouse, csOpaque};
    Align = alClient;
    form.AddHook({this, &MdiArea::WatchForm});
}

// Children show whether they are active, which they are only together with the form.
bool MdiArea::WatchForm(TMessage& message)
{
    if (message.Msg == WM_ACTIVATE && active_ && active_->Frame())
        active_->Frame()->Invalidate();
    return false;
}

// In the order of the form's components, not of stacking, so DialogKey can step through them
// although each step changes what is in front.
std::vector<Ref<TForm>> MdiArea::Children() const
{
    std::vector<Ref<TForm>> children;
    for (TComponent* component : form_.Components())
        if (auto* const child = dynamic_cast<TForm*>(component); child && child->Parent() == this && child->Visible())
            children.emplace_back(child);
    return children;
}

// Minimised children are passed over, so there may be no front one although children are visible.
TForm* MdiArea::Front() const
{
    auto const open = [](TControl* child) {
        auto* const form = dynamic_cast<TForm*>(child);
        return form && form->Visible() && form->WindowState() != wsMinimized;
    };
    auto const front = std::find_if(Controls().rbegin(), Controls().rend(), open);
    return front == Controls().rend() ? nullptr : static_cast<TForm*>(*front);
}

void MdiArea::Activate(TForm& child)
{
    // The active child can lie behind a minimised one, so being active isn't enough to leave the
    // order alone.
    if (active_ == &child && Controls().back() == &child)
        return;
    child.BringToFront();
    ChildrenChanged();
}

void MdiArea::ChildrenChanged()
{
    if (TForm* const front = Front(); front != active_) {
        // Changed before any handler runs, so that a nested call finds this switch already made.
        Ref<TForm> const before = std::exchange(active_, front);
        PassSizeOn(before);
        if (before) {
            // Remembered before MoveFocusTo takes the focus to the new child.
            if (TWinControl* const focus = before->ActiveControl())
                before->last_focus_ = focus;
            before->TellActive(false);
        }
        if (active_ && active_ == front) {
            MoveFocusTo(front);
            if (active_ == front)
                front->TellActive(true);
        }
    }
    // The answer decides how Arrange places a maximised child, so it has to be fetched first.
    buttons_are_above_ = form_.Perform(WM_MDIACTIVATE);
    Arrange();
}

// When a maximised child gives way to another, the new one is maximised and the old one becomes
// normal. One that was hidden or minimised passes nothing on.
void MdiArea::PassSizeOn(Ref<TForm> before)
{
    if (!active_ || !before || !before->Visible() || before->WindowState() != wsMaximized)
        return;
    active_->SetWindowState(wsMaximized);
    if (before)
        before->SetWindowState(wsNormal);
}

bool MdiArea::DialogKey(TKey key, TShiftState shift)
{
    constexpr TKey kNextKey = VK_F1 + 5;
    if (key != kNextKey || shift != ssCtrl || !active_)
        return false;
    auto children = Children();
    std::erase_if(children, [](const TForm* child) { return child->WindowState() == wsMinimized; });
    // After the last child comes the first: with three children and the third active, next is the
    // end.
    auto const next = std::next(std::ranges::find(children, active_));
    Activate(next == children.end() ? *children.front() : **next);
    return true;
}

// Where it was last, else to the first control that takes it.
void MdiArea::MoveFocusTo(TForm* child)
{
    if (child->ActiveControl())
        return;
    Ref<TForm> const still_there = child;
    form_.SetActiveControl(child->last_focus_);
    if (still_there && !child->ActiveControl())
        child->SelectNext(true);
}

void MdiArea::Arrange()
{
    constexpr int kMinimizedWidth = 160;
    TRect const room = ClientRect();
    TPoint corner{room.left, room.bottom};
    // A nested call raises the counter, say from 5 to 6, and the outer loop, still holding 5,
    // stops.
    int const arrangement = ++arrangements_;
    for (TForm* child : Children()) {
        // What a handler changes arranges them all anew.
        if (arrangement != arrangements_)
            return;
        if (!child)
            continue;
        if (child->WindowState() == wsMaximized) {
            // Its own frame is left outside where the form shows its buttons.
            if (buttons_are_above_)
                child->SetBounds(room);
            else
                child->TakeWindowBounds(room);
        } else if (child->WindowState() == wsMinimized) {
            // The height of the frame alone, which leaves a minimised child no client area.
            int const height = child->WindowBounds().Height() - child->Height();
            // Rows fill from the bottom left upwards. In a room 400 wide the third child would end
            // at 480 and starts a new row; the first of a row stays even where the room is
            // narrower than it.
            if (corner.x > room.left && corner.x + kMinimizedWidth > room.right)
                corner = {room.left, corner.y - height};
            child->TakeWindowBounds(TRect::At({corner.x, corner.y - height}, {kMinimizedWidth, height}));
            corner.x += kMinimizedWidth;
        }
    }
}

// A menu may have come or gone too.
void MdiArea::Resize()
{
    ChildrenChanged();
    TWinControl::Resize();
}

// Searched from front to back, with the point counted from each child's corner; where no child has
// anything under it, the area itself is hit.
TControl* MdiArea::Innermost(TPoint point, bool also_disabled)
{
    for (auto child = Controls().rbegin(); child != Controls().rend(); ++child)
        if (auto* const form = dynamic_cast<TForm*>(*child); form && form->Visible())
            if (TControl* const under = form->ControlUnder(point - form->Bounds().TopLeft(), also_disabled))
                return under;
    return this;
}

void MdiArea::Paint()
{
    constexpr int kDarker = -24;
    canvas_.FillRect(ClientRect(), ColorChannelsChange(Color, kDarker));
}

}
