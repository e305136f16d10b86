#pragma once

#include "platform/ui/control/form.h"
#include "platform/ui/pack/skin_control.h"

namespace common {

using namespace ui;

// A soft shadow around the form that owns it: a see-through window that stays behind the form and goes where it goes.
// It shows while the form is the active one, the shadow is enabled and there is a picture for it.
class TKVZFormShadow : public Skinned<TForm> {
public:
    explicit TKVZFormShadow(TForm* owner);

    // Pixels that would be solid are left out: they lie behind the form.
    Property<bool> HideOpaquePixels{this, true, &TKVZFormShadow::MakeShadow};
    Property<int> Alpha{this, 255, &TKVZFormShadow::MakeShadow};

    // A picture in place of the skin's, whose opacity is the blue of another one. The columns up to left_bottom and
    // those behind right_top keep their width, and so do the rows; both points count from the lower left corner.
    struct Look {
        TBitmap color;
        TBitmap alpha;
        TPoint left_bottom;
        TPoint right_top;
        TRect spacing; // how far it reaches beyond the form on each side
    };
    void SetShadowParam(const Look& look);
    void ChangeSkinData() override;

protected:
    void EnabledChanged() override { Follow(); }
    void Paint() override;

private:
    TForm& Target() const { return static_cast<TForm&>(*Owner()); }
    void TakeLookOfSkin();
    void MakeShadow();
    bool Watch(TMessage& message);
    void Follow();
    void Settle(TComponent*) { Follow(); }

    Look look_;
    bool own_look_ = false;
    TBitmap shadow_;
    TTimer later_{10, {this, &TKVZFormShadow::Settle}};
};

}
