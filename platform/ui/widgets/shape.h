#pragma once

#include "platform/ui/control/control.h"

namespace ui {

enum TShapeType { stRectangle, stRoundRect, stEllipse };

// A plain shape on a form.
class TShape : public TGraphicControl {
public:
    using TGraphicControl::TGraphicControl;

    Property<TShapeType> Shape{this, stRectangle};
    Property<TColor> PenColor{this, clBlack}; // of its edge, one pixel wide
    Property<TColor> BrushColor{this, clWhite};

protected:
    void Paint() override;
};

}
