#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "platform/ui/pack/controls/parts.h"

namespace disctorch {

// What is clicked. The key that does so raises the events of the left mouse button, too.
class SkinnedButton : public ButtonControl<SkinnedControl> {
public:
    using ButtonControl::ButtonControl;

protected:
    void PressedByKey() override { OnMouseDown(this, mbLeft, {}, Width() / 2, Height() / 2); }
    void ReleasedByKey() override
    {
        Ref<TControl> const self = this;
        Click();
        if (self)
            OnMouseUp(this, mbLeft, {}, Width() / 2, Height() / 2);
    }
};

}
