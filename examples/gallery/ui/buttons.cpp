/*
 * Shows the skinned button in two rows, one for each section name, with a live button that logs
 * its clicks, three still ones made by AddStill and a disabled one.
 */
#include "platform/ui/pack/controls/skin_button.h"
#include "skinned.h"

namespace gallery {
namespace {

// The state is a template argument, so each state makes a control type of its own.
template <TSkinState kState>
void AddStill(Stage& stage, const TRect& place, const char* section, const char* caption)
{
    AddSkinned<Frozen<TspSkinButton, kState>>(stage, place, section)->Caption = caption;
}

Sample const button("ui.TspSkinButton",
    [](Stage& stage) {
        int top = 10;
        for (const char* section : {"button", "mainbutton"}) {
            auto* const live = AddSkinned<TspSkinButton>(stage, {10, top, 110, top + 25}, section);
            live->Caption = "Try me";
            stage.Log("OnClick", live->OnClick);
            AddStill<skNormal>(stage, {120, top, 220, top + 25}, section, "Normal");
            AddStill<skActive>(stage, {230, top, 330, top + 25}, section, "Pointed at");
            AddStill<skDown>(stage, {340, top, 440, top + 25}, section, "Pressed");
            auto* const disabled = AddSkinned<TspSkinButton>(stage, {450, top, 550, top + 25}, section);
            disabled->Caption = "Disabled";
            disabled->SetEnabled(false);
            // Buttons are 25 high, so the rows start at 10 and 45 with 10 between them.
            top += 35;
        }
    },
    {560, 80});

}
}
