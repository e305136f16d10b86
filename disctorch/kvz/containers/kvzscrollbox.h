#pragma once

#include "disctorch/kvz/controls/kvzbutton.h"
#include "disctorch/kvz/controls/kvzscrollbar.h"

namespace disctorch {

enum TKVZScrollBoxStyle { sbsScrolls, sbsButtons };
// Where the bars are. Only the first two allow one at the bottom.
enum TKVZScrollsSet { sbsBottomRight, sbsBottomLeft, sbsRight, sbsLeft, sbsScrollNone };

// Moves what is larger than itself by scroll bars, or by a button above and one below. Controls that are put on it come
// to lie on its content.
class TKVZScrollBox : public Skinned<TCustomControl> {
public:
    explicit TKVZScrollBox(TComponent* owner);

    Property<TKVZScrollBoxStyle> Style{this, sbsScrolls, &TKVZScrollBox::Arrange};
    Property<TKVZScrollsSet> ScrollsSet{this, sbsBottomRight, &TKVZScrollBox::Arrange};
    Property<bool> ScrollsVisible{this, true, &TKVZScrollBox::Arrange}; // where they are needed
    Property<int> BtnsHeight{this, 16, &TKVZScrollBox::Arrange};

    // Where the box begins on its content: what lies above is never seen.
    Property<int> ContentTop{this, 0, &TKVZScrollBox::Arrange};

    TPoint ScrollPos() const { return scrolled_; }
    TPoint MaxScrollPos() const;
    void ScrollTo(TPoint place); // as far as that
    TNotifyEvent OnScroll;

    const TWinControl& Content() const { return content_; }

    void ScrollIntoView(const TRect& area) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    std::string ElementName() const override { return "TKVZScrollBox"; }
    void DressParts() override { Dress(across_, down_, above_, below_); }
    void SkinChanged() override;
    void ChildAdded(TControl* child) override;
    void Resize() override;
    void Paint() override { canvas_.FillRect(ClientRect(), Color); }

private:
    // Moves the content while it is held, the faster the longer.
    class MoveButton : public TKVZButton {
    public:
        MoveButton(TKVZScrollBox& box, int direction);
        void Click() override;

    protected:
        void Paint() override;
        bool Repeats(int) const override { return true; }
        void PartPressed(int part) override;
        Milliseconds RepeatTime() const override;

    private:
        TKVZScrollBox& box_;
        int const direction_;
    };

    class Sheet : public TWinControl {
    public:
        Sheet(TKVZScrollBox& box, TWinControl* parent);

    protected:
        void ChildAdded(TControl* child) override;
        void ChildRemoved(TControl*) override { box_.Arrange(); }
        TRect AlignRect() const override { return {0, box_.ContentTop, Width(), Height()}; }

    private:
        bool ChildChanged(TMessage& message);
        TKVZScrollBox& box_;
    };

    template <class Function>
    void ForParts(const Function& call);
    void Arrange();
    void FitContent();
    void PlaceBars();
    void PlaceButtons();
    void BarMoved(TComponent*) { ScrollTo({across_.Value, down_.Value}); }
    void WheelOverBar(TComponent*, TShiftState, int delta, TPoint, bool& handled) { handled = ScrollBy(delta); }
    bool ScrollBy(int delta); // of the wheel; false where all is seen

    bool arranging_ = false;
    TSize needed_; // by the controls on the content, which is at least as large as the box
    TSize beyond_; // so much of it more than the box has
    TPoint scrolled_;
    TWinControl view_{this};
    Sheet content_{*this, &view_};
    TKVZHScrollBar across_{this};
    TKVZVScrollBar down_{this};
    MoveButton above_{*this, -1};
    MoveButton below_{*this, 1};
};

}
