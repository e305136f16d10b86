#pragma once

#include "platform/ui/control/control.h"

namespace ui {

// A picture on a form.
class TImage : public TGraphicControl {
public:
    using TGraphicControl::TGraphicControl;

    Property<TBitmap> Picture{this, {}};
    Property<bool> Center{this, false};
    Property<bool> Stretch{this, false}; // to the control's size
    Property<bool> Proportional{
        this, false}; // smaller where it is too large, and with Stretch larger, in its own shape

    TRect PictureRect() const;

protected:
    void Paint() override;
    void PaintPicture(const TBitmap& picture); // of the size of Picture
};

}
