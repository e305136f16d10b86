#pragma once

#include "platform/ui/host/headless/headless.h"

#include <gmock/gmock.h>

namespace ui {

// A form and a person in front of it. The form goes before what a test has beside it, so handlers may use all of that.
class WindowTest : public testing::Test {
protected:
    void TearDown() override
    {
        delete form;
        FreeDeletedComponents();
    }

    template <class Control>
    Control* Add(const TRect& place)
    {
        auto* const control = new Control(form);
        control->SetParent(form);
        control->SetBounds(place);
        return control;
    }

    HeadlessHost& host = HeadlessHost::Install();
    TForm* const form = new TForm(nullptr);
    Person person;
};

}
