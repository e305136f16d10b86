/*
 * Shows three skinned edit fields: one with the focus that logs its changes, one without and one
 * disabled.
 */
#include "platform/ui/pack/controls/skin_edit.h"
#include "skinned.h"

namespace gallery {
namespace {

Sample const edit("ui.TspSkinEdit",
    [](Stage& stage) {
        // Each field is 21 high; the last ends at 91, which leaves a margin of 10 in the sample's
        // height of 101.
        auto add = [&](int top, std::string_view text) {
            auto* const edit = AddSkinned<TspSkinEdit>(stage, {10, top, 230, top + 21}, "edit");
            edit->SetText(text);
            return edit;
        };
        TspSkinEdit* const first = add(10, "Summer in the mountains");
        stage.Log("OnChange", first->OnChange);
        first->SetFocus();
        add(40, "Next");
        add(70, "Disabled")->SetEnabled(false);
    },
    {240, 101});

}
}
