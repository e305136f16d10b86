#pragma once

#include "common/skin/suite_skin.h"
#include "platform/ui/pack/controls/skin_parts.h"
#include "sample.h"

namespace gallery {

using namespace ui;

// Adds a control that has its look from the section of that name, when the skin is wanted.
template <class Control>
Control* AddSkinned(Stage& stage, const TRect& place, const std::string& section)
{
    auto* const control = stage.Add<Control>(place);
    control->SetSkinDataName(section);
    if (stage.Skinned())
        control->SetSkinData(&common::SuiteSkin());
    return control;
}

// Shows one state for good, so that a picture has them all.
template <class Control, TSkinState kState>
class Frozen : public Control {
public:
    using Control::Control;

private:
    TSkinState State(int) const override { return kState; }
};

}
