#pragma once

#include "kvzscrollbox.h"

namespace disctorch {

// Sent to the parent, which may fold and place several panels; WParam is the panel.
inline constexpr uint32_t kToolPanelCreated = 0x806E;
inline constexpr uint32_t kToolPanelToggled = 0x806F; // LParam 1: by a click
inline constexpr uint32_t kToolPanelMoved = 0x8070;
inline constexpr uint32_t kToolPanelResized = 0x8071; // LParam: an int32_t* for the height to keep free below the body

// A head to click, and below it controls that can be scrolled. Their places count from the panel's own corner.
class TKVZToolPanel : public Skinned<TCustomControl> {
    // It may be pressed with any mouse button, and let go anywhere on the panel. Enter opens a folded panel.
    class Head : public TKVZButton {
    public:
        explicit Head(TKVZToolPanel& panel) : TKVZButton(&panel), panel_(panel) { ControlStyle = csCaptureMouse; }

        void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override
        {
            Ref<TControl> const self = this;
            TKVZButton::MouseUp(button, shift, x, y);
            if (self && panel_.ClientRect().Has({x, y}))
                Click();
        }

    protected:
        std::string ElementName() const override { return "TKVZToolPanel"; }
        bool Presses(TMouseButton) const override { return true; }
        TKey HoldKey() const override { return panel_.Height() / 2 < Height() ? VK_RETURN : 0; }
        void ReleasedByKey() override { MouseUp(mbLeft, {}, Width() / 2, Height() / 2); }

    private:
        TKVZToolPanel& panel_;
    };
    Head head_{*this};
    TKVZScrollBox body_{this};

public:
    explicit TKVZToolPanel(TComponent* owner);

    // A click turns it over; what that means is the parent's business.
    bool UpPosition() const { return up_; }
    void SetUpPosition(bool up) { Toggle(up, false); }

    bool& TabStop = head_.TabStop;
    Property<int> HeaderSize{this, 30, &TKVZToolPanel::Arrange};
    Property<TFont>& Font = head_.Font;
    Property<TKVZBorderStyle>& Style = head_.Style;
    Property<Ref<TImageList>>& ImageList = head_.ImageList;
    Property<Ref<TImageList>>& HotImageList = head_.HotImageList;
    Property<int>& ImageIndex = head_.ImageIndex;
    Property<TKVZPositionImage>& PositionImage = head_.PositionImage;
    Property<int> SizeSeparator{this, 0, &TKVZToolPanel::SeparatorChanged}; // less counts as 0
    Property<TColor>& BorderColor = head_.BorderColor;
    Property<TColor>& ActiveBorderColor = head_.ActiveBorderColor;
    Property<TColor>& DownBorderColor = head_.DownBorderColor;
    Property<bool>& Gradient = head_.Gradient;
    Property<TColor> FaceColor{this, clBtnFace, &TKVZToolPanel::FaceChanged}; // of the body, too
    Property<TColor>& ActiveFaceColor = head_.ActiveFaceColor;
    Property<TColor>& DownFaceColor = head_.DownFaceColor;
    Property<TColor>& EndFaceColor = head_.EndFaceColor;
    Property<TColor>& EndActiveFaceColor = head_.EndActiveFaceColor;
    Property<TColor>& EndDownFaceColor = head_.EndDownFaceColor;

    Property<bool> DitherBackground{this, true, &TKVZToolPanel::TakeBackColor}; // the body is lighter than the head
    Property<TKVZScrollBoxStyle>& ScrollBoxStyle = body_.Style;
    Property<TKVZScrollsSet>& ScrollsSet = body_.ScrollsSet;
    Property<int>& ScrollBtnsSize = body_.BtnsHeight;

    // With the width of the body, and the height that is left for it.
    Closure<void(TComponent* sender, int width, int height)> OnResize;

    void MouseEnter() override { }
    void MouseLeave() override { }

protected:
    std::string ElementName() const override { return "TKVZToolPanel"; }
    void DressParts() override { Dress(head_, body_); }
    void SkinChanged() override;
    void CreateWnd() override { Tell(kToolPanelCreated); }
    void Dispatch(TMessage& message) override;
    void ChildAdded(TControl* child) override;
    void CaptionChanged() override { head_.Caption = *Caption; }
    void EnabledChanged() override { head_.SetEnabled(Enabled()); }
    void Resize() override;

private:
    void Tell(uint32_t message, intptr_t parameter = 0);
    void Toggle(bool up, bool by_click);
    void HeadClicked(TComponent*);
    void Arrange();
    void SeparatorChanged() { head_.SizeSeparator = std::max<int>(SizeSeparator, 0); }
    void FaceChanged();
    void TakeBackColor();

    bool up_ = true;
};

}
