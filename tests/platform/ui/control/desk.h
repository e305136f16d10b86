/*
 * Gives the tests of controls a visible form on a headless host and a simulated person to use it.
 */
#pragma once

#include "platform/ui/host/headless/headless.h"

#include <gmock/gmock.h>

namespace ui {

// A form on the screen and a person in front of it.
class Desk : public testing::Test {
protected:
    Desk()
    {
        form.SetBounds(100, 100, 400, 300);
        form.Show();
    }

    template <class Control = TWinControl>
    Control* Add(TWinControl* parent, const TRect& place)
    {
        // The form owns the control whatever its parent is.
        auto* control = new Control(&form);
        control->SetParent(parent);
        control->SetBounds(place);
        if (auto* windowed = dynamic_cast<TWinControl*>(control))
            windowed->TabStop = true;
        return control;
    }

    // Declared before the form so that the host is in place when the form is built.
    HeadlessHost& host = HeadlessHost::Install();
    TForm form{nullptr};
    Person person;
};

}
