#pragma once

#include "tick_control.h"

namespace disctorch {

enum TKVZRadioStyle { sCircle3D, sFlatCircle, sRoundRect, sRect };

// Of those with the same parent one at most is checked.
class TKVZRadioButton : public TickControl {
public:
    explicit TKVZRadioButton(TComponent* owner);

    Property<bool> Checked{this, false, &TKVZRadioButton::CheckedChanged};
    Property<TKVZRadioStyle> Style{this, sCircle3D};

    void Click() override;

protected:
    std::string ElementName() const override { return "TKVZRadioButton"; }
    int PlainSize() const override { return 12; }
    int PictureCount() const override { return 8; }
    int PictureIndex() const override;
    bool Is3D() const override { return Style == sCircle3D; }
    bool IsLit() const override { return Look() == skActive || Look() == skDown; }
    void PaintBox(const TRect& box, const BoxColors& colors) override;

private:
    void CheckedChanged();
    void Paint3DCircle(TPoint place, const BoxColors& colors);
    void PaintFlatCircle(const TRect& box, const BoxColors& colors);
};

}
