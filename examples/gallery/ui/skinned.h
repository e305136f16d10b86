#pragma once

#include "common/skin/suite_skin.h"
#include "platform/ui/pack/controls/skin_parts.h"
#include "sample.h"

namespace gallery {

using namespace ui;

// Adds a control in the suite's skin, when that is wanted: as the section of that name says, or its own.
template <class Control>
Control* AddSkinned(Stage& stage, const TRect& place, const std::string& section = "")
{
    auto* const control = stage.Add<Control>(place);
    if (!section.empty())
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
