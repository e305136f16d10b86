/*
 * Stacks a clickable head on a scrolling body and tells the parent by messages what happens to the
 * panel. A click only turns up_ over and reports it; folding is left to the parent, which can also
 * say in Arrange how much height to keep free.
 */
#include "kvztoolpanel.h"

namespace disctorch {

TKVZToolPanel::TKVZToolPanel(TComponent* owner) : Skinned(owner)
{
    head_.SetParent(this);
    head_.OnClick = {this, &TKVZToolPanel::HeadClicked};
    // The panel's events are those of its head.
    head_.OnMouseDown = [this](TComponent*, auto... press) { OnMouseDown(this, press...); };
    head_.OnMouseUp = [this](TComponent*, auto... press) { OnMouseUp(this, press...); };
    head_.OnMouseEnter = [this](TComponent*) { OnMouseEnter(this); };
    head_.OnMouseLeave = [this](TComponent*) { OnMouseLeave(this); };
    body_.SetParent(this);
    Arrange();
    TakeBackColor();
}

void TKVZToolPanel::ChildAdded(TControl* child)
{
    // Both belong to the panel itself; without the test the body would be put into itself.
    if (child != &head_ && child != &body_)
        child->SetParent(&body_);
}

void TKVZToolPanel::Tell(uint32_t message, intptr_t parameter)
{
    if (Parent())
        Parent()->Perform(message, reinterpret_cast<intptr_t>(this), parameter);
}

void TKVZToolPanel::Dispatch(TMessage& message)
{
    if (message.Msg == WM_MOVE)
        Tell(kToolPanelMoved);
    // Of a panel inside this one.
    if (message.Msg == kToolPanelCreated && Parent())
        Parent()->Perform(message.Msg, message.WParam, message.LParam);
    Skinned::Dispatch(message);
}

void TKVZToolPanel::Toggle(bool up, bool by_click)
{
    if (std::exchange(up_, up) != up)
        Tell(kToolPanelToggled, by_click);
}

void TKVZToolPanel::HeadClicked(TComponent*)
{
    // The parent may delete the panel when it is told; the Ref is then empty and Click is left
    // out.
    Ref<TControl> const self = this;
    Toggle(!up_, true);
    if (self)
        Click();
}

void TKVZToolPanel::Resize()
{
    Arrange();
    OnResize(this, body_.Width(), body_.Height());
    Skinned::Resize();
}

void TKVZToolPanel::Arrange()
{
    int32_t kept = 0;
    // The parent can write its answer into kept before Perform returns; without a parent it stays
    // 0.
    Tell(kToolPanelResized, reinterpret_cast<intptr_t>(&kept));
    head_.SetBounds(0, 0, Width(), HeaderSize);
    // With a header of 30, a control placed at 50 lies at 50 on the content, which starts 30 above
    // the body's top. The body itself starts at 30, so unscrolled the control is seen at 50 on the
    // panel.
    body_.ContentTop = HeaderSize;
    body_.SetBounds(0, HeaderSize, Width(), Height() - HeaderSize - kept);
}

// Skin.

void TKVZToolPanel::SkinChanged()
{
    TakeBackColor();
    Skinned::SkinChanged();
}

void TKVZToolPanel::FaceChanged()
{
    head_.FaceColor = *FaceColor;
    TakeBackColor();
}

void TKVZToolPanel::TakeBackColor()
{
    constexpr int kBackground = 9, kLighter = 30;
    auto* const element = Element();
    TColor const face = element ? element->GetColor(kBackground) : FaceColor;
    Color = DitherBackground ? ColorChannelsChange(face, kLighter) : ColorToRGB(face);
}

}
