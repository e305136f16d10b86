/*
 * Samples of skinned edits, a masked edit, up-down arrows and the hint window. Where several of a
 * kind are shown, a local lambda places them, attaches the log and returns the control for further
 * settings. The hint sample works otherwise: it hands a window over to Hints and gives the form
 * itself a hint.
 */
#include "platform/ui/pack/controls/skin_edit.h"
#include "platform/ui/pack/controls/skin_hint.h"
#include "platform/ui/pack/controls/skin_up_down.h"
#include "skinned.h"

namespace gallery {
namespace {

Sample const edit("ui.TspSkinEdit",
    [](Stage& stage) {
        auto const add = [&](const TRect& place, const char* text) {
            auto* const field = AddSkinned<TspSkinEdit>(stage, place, "edit");
            field->SetText(text);
            stage.Log("OnChange", field->OnChange);
            return field;
        };
        add({10, 10, 245, 31}, "Summer in the mountains (DVD-Video)");
        add({255, 10, 375, 31}, "Not focused");
        add({385, 10, 505, 31}, "Disabled")->SetEnabled(false);
    },
    {515, 41});

Sample const mask_edit("ui.TspSkinMaskEdit",
    [](Stage& stage) {
        auto* const time = AddSkinned<TspSkinMaskEdit>(stage, {10, 10, 130, 31}, "edit");
        time->EditMask = "!99:99:99.999;1;0";
        // Matches the mask place by place, with the colons and the point included.
        time->SetText("00:01:30.500");
    },
    {140, 41});

Sample const up_down("ui.TspSkinUpDown",
    [](Stage& stage) {
        // Arrows cannot be deduced from the argument, so the frozen kinds are named through
        // operator() and the plain one is the default.
        auto const add = [&]<class Arrows = TspSkinUpDown>(int left) {
            auto* const arrows = AddSkinned<Arrows>(stage, {left, 10, left + 17, 29}, "vupdown");
            stage.Log("OnChange", arrows->OnChange);
            return arrows;
        };
        add(10);
        add.operator()<Frozen<TspSkinUpDown, skActive>>(40);
        add.operator()<Frozen<TspSkinUpDown, skDown>>(70);
        add(100)->SetEnabled(false);
    },
    {127, 40});

Sample const hint("ui.TspSkinHintWindow",
    [](Stage& stage) {
        auto tip = std::make_unique<TspSkinHintWindow>(nullptr);
        // Has to come before the move below, which leaves tip empty.
        if (stage.Skinned())
            tip->SetSkinData(&common::SuiteSkin());
        Hints::Main().SetWindow(std::move(tip));
        stage.Label({10, 10}, "Wait here");
        stage.Form().Hint = "Shows the whole film";
        stage.Form().ShowHint = true;
    },
    {200, 100});

}
}
