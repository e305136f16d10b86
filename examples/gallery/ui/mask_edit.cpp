/*
 * Shows an edit field that accepts a time by a mask, and logs its changes.
 */
#include "platform/ui/widgets/mask_edit.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace ui;

Sample const mask_edit("ui.TMaskEdit",
    [](Stage& stage) {
        auto* const time = stage.Add<TMaskEdit>({10, 10, 110, 32});
        // After the mask, 1 keeps the colons and the dot in the text, and 0 is the character for
        // blanks.
        time->EditMask = "!99:99:99.999;1;0";
        time->SetText("01:02:03.004");
        stage.Log("OnChange", time->OnChange);
    },
    {120, 42});

}
}
