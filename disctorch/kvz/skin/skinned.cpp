/*
 * Settles whether a control keeps a key, and where its colour and font come from when an element
 * has a say in them.
 */
#include "skinned.h"

namespace disctorch {
namespace {

constexpr int kOwn = -1, kElements = 0;

}

bool KeepsKey(TComponent* sender, const TKVZShortCutEvent& event, TKey key, TShiftState shift)
{
    // The listener starts with false, so one that leaves pass_on alone keeps the key from the
    // form.
    bool pass_on = !event || key == VK_TAB;
    if (!pass_on)
        event(sender, key, shift, pass_on);
    return !pass_on;
}

void TakeColor(TControl& control, const TKVZSkinElement& element, int index)
{
    int const source = element.GetData(index);
    if (source == kElements)
        control.Color = element.GetColor(0);
    else if (source != kOwn)
        control.ParentColor = true;
}

void TakeFont(TControl& control, const TKVZSkinElement& element, int index)
{
    // With 0 but no font in the element, the control's font stays.
    int const source = element.GetData(index);
    if (source != kElements && source != kOwn)
        control.ParentFont = true;
    else if (source == kElements && element.GetFont(0))
        control.Font = *element.GetFont(0);
}

}
