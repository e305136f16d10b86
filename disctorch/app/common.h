#pragma once
// What the program's windows share.

#include "messages.h"

#include "common/skin/suite_skin.h"
#include "platform/base/kivregistry.h"
#include "platform/ui/pack/controls/skin_display.h"
#include "platform/ui/pack/controls/skin_form.h"

#include <string>

namespace disctorch {

inline KIVRegistry Settings()
{
    return {base::RegistryRoot::CurrentUser, "SOFTWARE\\OVINDO\\Disctorch"};
}

struct Place {
    int left, top, width, height;
};
// Makes a control of a form, dressed by the skin's section and with its caption in English.
template <std::derived_from<ui::TControl> Control>
Control* Put(ui::TWinControl* parent, const std::string& name, Place place, const char* skin = "",
    const std::string& caption = {})
{
    auto* const control = new Control(parent->Form());
    control->Name = name;
    control->SetParent(parent);
    control->SetBounds(place.left, place.top, place.width, place.height);
    if constexpr (requires { control->SetSkinDataName(skin); }) {
        control->SetSkinDataName(skin);
        control->SetSkinData(&common::SuiteSkin());
    }
    if (!caption.empty())
        control->Caption = caption;
    return control;
}

// The end of a path that has room in the label's font, "..." standing for the folders left out.
std::string ShortPath(const std::string& path, const ui::TspSkinLabel& label, int width);

// Gives a form that is complete the program's icon, the frame of the skin, and its captions in the language of the
// program.
void Finish(ui::TForm* form, ui::TBorderIcons icons);

}
