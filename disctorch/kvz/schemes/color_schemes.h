#pragma once
// One coherent look, without a skin, for all controls of a form in a single call. Only what the form itself owns is
// coloured, and no classes derived from the known ones.

#include "platform/ui/control/control.h"

namespace disctorch {

// Shades of the system's button colour. Controls whose Tag says that they have colours of their own keep them.
void ApplyGradientScheme(ui::TComponent* owner, bool gradient);

// Light grey, the owner itself too.
void ApplyAbsoluteColors(ui::TControl* owner);

}
