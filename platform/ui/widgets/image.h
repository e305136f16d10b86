#pragma once

#include "platform/ui/control/win_control.h"

namespace ui {

// A control that shows a picture.
template <std::derived_from<TControl> Base>
class PictureControl : public Base {
public:
    using Base::Base;

    Property<TBitmap> Picture{this, {}, &PictureControl::PictureChanged};
    Property<bool> Center{this, false};
    Property<bool> Stretch{this, false}; // to the control's size
    Property<bool> Proportional{
        this, false}; // smaller where it is too large, and with Stretch larger, in its own shape

    Property<bool> Transparent{this, false}; // where it has the colour of its lower left corner

    TRect PictureRect() const;

protected:
    virtual void PictureChanged() { this->Invalidate(); }
    void Paint() override;
};

// A picture on a form.
class TImage : public PictureControl<TGraphicControl> {
public:
    using PictureControl::PictureControl;
};

}
