#pragma once

#include "platform/ui/core/clock.h"
#include "platform/ui/draw/image_list.h"
#include "platform/ui/pack/skin_control.h"

namespace pictoreel {

using namespace ui;

// How the picture under the pointer comes and goes.
enum TKVZTypeAnimation { abTransparent, abStretch };

struct TKVZAnimateButton {
    std::string Caption;
    std::string Hint;
    bool Enabled = true;
};

// A column of pictures to click, of which the last one clicked stays down. There are as many buttons as all three lists
// have pictures.
class TKVZAnimateButtons : public TspSkinCustomControl {
public:
    explicit TKVZAnimateButtons(TComponent* owner);

    Property<Ref<TImageList>> SmallImage{this, nullptr, &TKVZAnimateButtons::ListSet};
    Property<Ref<TImageList>> DownImage{this, nullptr, &TKVZAnimateButtons::ListSet};
    Property<Ref<TImageList>> SelectImage{this, nullptr, &TKVZAnimateButtons::ListSet}; // under the pointer
    int ButtonsCount() const { return static_cast<int>(buttons_.size()); }
    // Nothing for an index out of range.
    const TKVZAnimateButton* Button(int index) const { return Has(index) ? &buttons_[index].button : nullptr; }
    void SetButton(int index, TKVZAnimateButton button);

    Property<TKVZTypeAnimation> AnimationType{this, abTransparent};
    int AnimationTime = 500; // in milliseconds, in so many steps
    int AnimationStep = 20;
    Property<int> BtnInterval{this, 20}; // between pictures
    Property<int> TextOffset{this, 0}; // from the middle of a picture down to its caption

    Closure<void(TComponent*, int index)> OnClick; // disabled ones too

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseLeave() override;
    bool HintShow(HintRequest& request) override;

protected:
    void Paint() override;

private:
    static constexpr int kNone = -1;
    struct Item {
        TKVZAnimateButton button;
        double lit = 0; // from 0, at rest, to 1, under the pointer
        bool fading = false;
    };

    bool Has(int index) const { return index >= 0 && index < ButtonsCount(); }
    void ListSet();
    void Rebuild();
    void PointTo(int index);
    void Fade(TComponent*);
    void Rested(TComponent*);

    int Middle(int index) const;
    const TImageList& Pictures(int index) const;
    TRect PictureRect(int index) const;
    TRect CaptionRect(int index) const;
    int ButtonAt(TPoint place) const;
    void PaintPicture(int index);

    std::vector<Item> buttons_;
    int hot_ = kNone;
    int down_ = kNone;
    TTimer fading_{0, {this, &TKVZAnimateButtons::Fade}};
    TTimer before_hint_{1000, {this, &TKVZAnimateButtons::Rested}};
};

}
