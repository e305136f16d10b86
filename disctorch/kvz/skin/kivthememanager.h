#pragma once

#include "platform/ui/core/component.h"
#include "platform/ui/draw/canvas.h"

namespace disctorch {

using namespace ui;

// The desktop's own look of standard controls, for controls without a skin. Desktops here have none, so nothing is ever
// drawn, and controls draw themselves.
class ZERIVozezAdaruri : public TComponent {
public:
    using TComponent::TComponent;

    // Draws a part of a kind of control, such as "BUTTON", in one of its states. False when there is no such look.
    virtual bool DrawThemeRect(TCanvas&, const TRect&, std::string_view /*kind*/, int /*part*/, int /*state*/)
    {
        return false;
    }
};

}
