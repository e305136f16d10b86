/*
 * Samples of skinned panels, a bevel, labels, a gauge and check boxes. The makers pass AddSkinned
 * a place and the name of a section, then set what the control should display. The looks of the
 * check box are laid out as a grid, one row from each AddBoxes call, below a live box that logs
 * its clicks.
 */
#include "platform/ui/pack/controls/skin_check_box.h"
#include "platform/ui/pack/controls/skin_display.h"
#include "skinned.h"

namespace gallery {
namespace {

Sample const panel("ui.TspSkinPanel",
    [](Stage& stage) {
        AddSkinned<TspSkinPanel>(stage, {10, 10, 190, 60}, "panel");
        AddSkinned<TspSkinPanel>(stage, {200, 10, 380, 60}, "pressedpanel");
    },
    {390, 70});

Sample const bevel(
    "ui.TspSkinBevel", [](Stage& stage) { AddSkinned<TspSkinBevel>(stage, {10, 10, 190, 30}, "bevel"); }, {200, 40});

Sample const label("ui.TspSkinLabel",
    [](Stage& stage) {
        auto const add = [&](const TRect& place, const char* section, const char* text) {
            auto* const label = AddSkinned<TspSkinLabel>(stage, place, section);
            label->Caption = text;
            return label;
        };
        add({10, 10, 110, 25}, "captionlabel", "Disc label:")->Alignment = taRightJustify;
        add({120, 10, 250, 25}, "stdlabel", "Summer in the mountains");
        add({260, 10, 380, 25}, "stdlabel", "Disabled")->SetEnabled(false);
        // This label is 60 high against 15 for the others, which leaves room for wrapped lines and
        // makes the vertical centring visible.
        auto* const text = add({120, 35, 250, 95}, "stdlabel", "A longer text goes on in the next line.");
        text->WordWrap = true;
        text->Layout = taVerticalCenter;
    },
    {390, 105});

Sample const gauge("ui.TspSkinGauge",
    [](Stage& stage) {
        int top = 10;
        // The value 1 shows how the least progress looks beside none at all. The rows start at 10,
        // 30, 50 and 70.
        for (int value : {0, 1, 40, 100}) {
            AddSkinned<TspSkinGauge>(stage, {10, top, 372, top + 12}, "gauge")->Value = value;
            top += 20;
        }
    },
    {382, 90});

// Fills one row with the three check states, at left 10, 130 and 250, all in the look given as
// kState. The last box ends at 360.
template <TSkinState kState>
void AddBoxes(Stage& stage, int top, const char* caption)
{
    int left = 10;
    for (TCheckBoxState state : {cbUnchecked, cbChecked, cbGrayed}) {
        auto* const box =
            AddSkinned<Frozen<TspSkinCheckBox, kState>>(stage, {left, top, left + 110, top + 18}, "checkbox");
        box->Caption = caption;
        box->CheckState = state;
        left += 120;
    }
}

Sample const check_box("ui.TspSkinCheckBox",
    [](Stage& stage) {
        auto* const live = AddSkinned<TspSkinCheckBox>(stage, {10, 10, 120, 28}, "checkbox");
        live->Caption = "Verify disc";
        // Done before the click handler is attached, so it prints nothing.
        live->SetChecked(true);
        stage.Log("OnClick", live->OnClick);
        AddBoxes<skNormal>(stage, 35, "Normal");
        AddBoxes<skActive>(stage, 60, "Pointed at");
        AddBoxes<skDown>(stage, 85, "Pressed");
        AddBoxes<skDisabled>(stage, 110, "Disabled");
    },
    {370, 140});

}
}
