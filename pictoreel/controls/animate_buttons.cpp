/*
 * Lays out, animates and paints a column of picture buttons. The pointer sets hot_ and a click
 * sets down_; a timer then moves each fading button's lit value towards 1 if it is hot and towards
 * 0 if not. Painting and finding the button under the pointer share the same rectangles, so a
 * change to the layout affects both. A second timer holds the hint back until the pointer has
 * rested.
 */
#include "animate_buttons.h"

#include "platform/ui/control/application.h"

namespace pictoreel {

TKVZAnimateButtons::TKVZAnimateButtons(TComponent* owner) : TspSkinCustomControl(owner)
{
    // Paint fills the whole client area, so nothing behind the control needs drawing.
    ControlStyle.Put(csOpaque, true);
}

// The buttons.

void TKVZAnimateButtons::ListSet()
{
    for (TImageList* list : {*SmallImage, *DownImage, *SelectImage})
        if (list)
            list->OnChange.Add({this, &TKVZAnimateButtons::Rebuild});
    Rebuild();
}

void TKVZAnimateButtons::Rebuild()
{
    // A missing list counts as 0: lists of 5, 4 and 5 pictures make 4 buttons, and an unset list
    // makes none. So wherever a button exists, all three lists can be dereferenced.
    int count = INT32_MAX;
    for (const TImageList* list : {*SmallImage, *DownImage, *SelectImage})
        count = std::min(count, list ? list->Count() : 0);
    buttons_.resize(count);
    // An index beyond the new end is forgotten; Pictures and the painting compare against these
    // two.
    hot_ = Has(hot_) ? hot_ : kNone;
    down_ = Has(down_) ? down_ : kNone;
    Invalidate();
}

void TKVZAnimateButtons::SetButton(int index, TKVZAnimateButton button)
{
    if (!Has(index))
        return;
    buttons_[index].button = std::move(button);
    Invalidate();
}

// Places.

int TKVZAnimateButtons::Middle(int index) const
{
    // Pictures 40 high with an interval of 20 make slots of 60, with middles at 30, 90 and 150.
    int const slot = (*SmallImage)->Height() + BtnInterval;
    return slot / 2 + index * slot;
}

const TImageList& TKVZAnimateButtons::Pictures(int index) const
{
    // Being down goes before being under the pointer.
    return index == down_ ? **DownImage : index == hot_ ? **SelectImage : **SmallImage;
}

TRect TKVZAnimateButtons::PictureRect(int index) const
{
    const Item& item = buttons_[index];
    const TImageList &list = Pictures(index), &small = **SmallImage, &large = **SelectImage;
    TSize size{list.Width(), list.Height()};
    if (item.fading) {
        // Halfway through a stretch from 40 to 60 wide the picture is 50 wide. Without stretching,
        // a fading button keeps the small size.
        double const grown = AnimationType == abStretch ? item.lit : 0;
        size.width = static_cast<int>(small.Width() + grown * (large.Width() - small.Width()));
        size.height = static_cast<int>(small.Height() + grown * (large.Height() - small.Height()));
    }
    return TRect::At({(Width() - size.width) / 2, Middle(index) - size.height / 2}, size);
}

TRect TKVZAnimateButtons::CaptionRect(int index) const
{
    int const top = Middle(index) + TextOffset;
    // The caption's place is as wide as the control, so a click beside the text counts as well.
    return {0, top, Width(), top + canvas_.TextHeight("")};
}

int TKVZAnimateButtons::ButtonAt(TPoint place) const
{
    for (int i = 0; i < ButtonsCount(); i++)
        if (PictureRect(i).Has(place) || CaptionRect(i).Has(place))
            return i;
    return kNone;
}

// The pointer.

void TKVZAnimateButtons::PointTo(int index)
{
    // A disabled button is treated like empty space.
    if (Has(index) && !buttons_[index].button.Enabled)
        index = kNone;
    if (index == hot_)
        return;
    // The list is evaluated from left to right: exchange gives the old index and stores the new
    // one, so both buttons start to fade. The one that is down keeps its picture.
    for (int changed : {std::exchange(hot_, index), index})
        if (Has(changed) && changed != down_)
            buttons_[changed].fading = true;
    // 500 ms in 20 steps is a tick each 25 ms. The inner limit prevents a division by zero, the
    // outer one an interval of 0.
    fading_.SetInterval(std::max(AnimationTime / std::max(AnimationStep, 1), 1));
    fading_.SetEnabled(true);
    Application().CancelHint();
    before_hint_.SetEnabled(Has(hot_));
    before_hint_.Restart();
    Invalidate();
}

void TKVZAnimateButtons::Rested(TComponent*)
{
    // Switched off before the hint is asked for, because HintShow refuses while this timer runs.
    before_hint_.SetEnabled(false);
    Application().ActivateHint(Screen().CursorPos());
}

void TKVZAnimateButtons::Fade(TComponent*)
{
    double const step = 1.0 / std::max(AnimationStep, 1);
    bool fading = false;
    for (int i = 0; i < ButtonsCount(); i++) {
        Item& item = buttons_[i];
        if (!item.fading)
            continue;
        // Within half a step of either end the fade counts as finished: with steps of 0.05, 0.98
        // is there.
        item.lit = std::clamp(item.lit + (i == hot_ ? step : -step), 0.0, 1.0);
        // Steps add up to nearly one.
        item.fading = item.lit > step / 2 && item.lit < 1 - step / 2;
        fading |= item.fading;
    }
    fading_.SetEnabled(fading);
    Invalidate();
}

void TKVZAnimateButtons::MouseMove(TShiftState shift, int x, int y)
{
    PointTo(ButtonAt({x, y}));
    TspSkinCustomControl::MouseMove(shift, x, y);
}

// The picture is at rest at once.
void TKVZAnimateButtons::MouseLeave()
{
    if (Has(hot_))
        buttons_[hot_].fading = false;
    hot_ = kNone;
    before_hint_.SetEnabled(false);
    Invalidate();
    TspSkinCustomControl::MouseLeave();
}

void TKVZAnimateButtons::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    int const index = ButtonAt({x, y});
    // A click on the button that is down already does nothing, not even OnClick. A disabled one is
    // reported but does not go down.
    if (index != kNone && index != down_) {
        if (buttons_[index].button.Enabled) {
            for (int changed : {std::exchange(down_, index), index})
                if (Has(changed)) {
                    buttons_[changed].lit = 0;
                    buttons_[changed].fading = false;
                }
            Invalidate();
        }
        OnClick(this, index);
    }
    TspSkinCustomControl::MouseDown(button, shift, x, y);
}

bool TKVZAnimateButtons::HintShow(HintRequest& request)
{
    if (Has(hot_)) {
        request.text = buttons_[hot_].button.Hint;
        request.area = PictureRect(hot_) | CaptionRect(hot_);
    }
    return !before_hint_.Enabled() && TspSkinCustomControl::HintShow(request);
}

// Painting.

void TKVZAnimateButtons::Paint()
{
    TspSkinColors const plain;
    const TspSkinColors& colors = SkinData() ? SkinData()->SkinColors : plain;
    canvas_.FillRect(ClientRect(), colors.cBtnFace);
    // Fading and hot buttons are painted in the second pass, because their pictures may be larger
    // and reach over their neighbours.
    auto const on_top = [&](int index) { return buttons_[index].fading || index == hot_; };
    for (bool top : {false, true})
        for (int i = 0; i < ButtonsCount(); i++)
            if (on_top(i) == top)
                PaintPicture(i);
    canvas_.Font = Font;
    for (int i = 0; i < ButtonsCount(); i++) {
        const TKVZAnimateButton& button = buttons_[i].button;
        canvas_.Font.color = button.Enabled ? colors.cBtnText : colors.cGrayText;
        canvas_.TextRect(CaptionRect(i), button.Caption, {.horizontal = taCenter, .vertical = taVerticalCenter});
    }
}

void TKVZAnimateButtons::PaintPicture(int index)
{
    const Item& item = buttons_[index];
    TRect const place = PictureRect(index);
    if (!item.fading)
        return Pictures(index).Draw(canvas_, place.left, place.top, index, item.button.Enabled);
    const TBitmap& lit = (**SelectImage)[index];
    if (AnimationType == abStretch)
        return canvas_.SmoothDraw(place, lit, lit.Area());
    const TBitmap& small = (**SmallImage)[index];
    auto const draw = [&](const TBitmap& picture, double opacity) {
        canvas_.Draw((Width() - picture.Width()) / 2, Middle(index) - picture.Height() / 2, picture, picture.Area(),
            static_cast<uint8_t>(opacity * 255));
    };
    // The lit picture goes from half to fully opaque while the small one above it vanishes: at 0.5
    // their opacities are 191 and 127 of 255.
    draw(lit, 0.5 + item.lit / 2);
    draw(small, 1 - item.lit);
}

}
