/*
 * Shows the plain edit field in six variants, made by one lambda that places a field and sets its
 * text; only the first logs its changes, takes the focus and has a selection.
 */
#include "platform/ui/widgets/edit.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace ui;

Sample const edit("ui.TEdit",
    [](Stage& stage) {
        auto add = [&](int top, std::string_view text) {
            auto* const edit = stage.Add<TEdit>({10, top, 230, top + 22});
            edit->SetText(text);
            return edit;
        };
        TEdit* const first = add(10, "Summer in the mountains, 夏の山");
        stage.Log("OnChange", first->OnChange);
        first->SetFocus();
        // Character 7, counted from zero, begins "in the", which is 6 characters long.
        first->Select(7, 6);
        add(40, "Лето в горах");
        add(70, "Read only")->ReadOnly = true;
        add(100, "Password")->PasswordChar = '*';
        add(130, "Disabled")->SetEnabled(false);
        TEdit* const bare = add(160, "Without border and background");
        bare->BorderStyle = bsNone;
        bare->Color = clNone;
    },
    {240, 190});

}
}
