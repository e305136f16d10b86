#pragma once

#include "platform/ui/pack/skin_control.h"

namespace pictoreel {

using namespace ui;

// An area whose colour changes from the left to the right, or from the bottom to the top. A skin has its own colours
// for it.
class TKVZGradientPanel : public TspGraphicSkinControl {
public:
    using TspGraphicSkinControl::TspGraphicSkinControl;

    Property<bool> Vertical{this, false};
    Property<bool> Transporent{this, false}; // ends see-through
    Property<TColor> StartColor{this, clWindow};
    Property<TColor> EndColor{this, clRed};

protected:
    void Paint() override;
};

}
