/*
 * Builds a mock window for burning a disc, to show the skinned controls together. The form's own
 * skin component comes first, then two panels with the controls that lie on them, and last a row
 * of three buttons. No events are logged here, so the controls only show how they look and react.
 */
#include "platform/ui/pack/controls/skin_button.h"
#include "platform/ui/pack/controls/skin_check_box.h"
#include "platform/ui/pack/controls/skin_combo_box.h"
#include "platform/ui/pack/controls/skin_display.h"
#include "platform/ui/pack/controls/skin_form.h"
#include "skinned.h"

namespace gallery {
namespace {

// A whole window with a little of everything.
Sample const form("ui.TspDynamicSkinForm",
    [](Stage& stage) {
        // The stage's form is given as the owner, so nothing here deletes the frame.
        auto* const frame = new TspDynamicSkinForm(&stage.Form());
        if (stage.Skinned())
            frame->SetSkinData(&common::SuiteSkin());
        stage.Form().Caption = "DVD-R 4.7 GB, empty";
        stage.Form().BorderStyle = bsSingle;

        auto* const name = AddSkinned<TspSkinPanel>(stage, {7, 8, 391, 37}, "pressedpanel");
        auto* const settings = AddSkinned<TspSkinPanel>(stage, {7, 45, 391, 169}, "panel");
        auto* const path = AddSkinned<TspSkinLabel>(stage, {7, 8, 373, 21}, "stdlabel");
        path->Caption = "~/Videos/Summer in the mountains";
        // Now the place counts from the panel: {7, 8} in a panel at {7, 8} is {14, 16} on the
        // form.
        path->SetParent(name);
        // Not moved into the settings panel, though it lies over it, so its place counts from the
        // form.
        auto* const drive = AddSkinned<TspSkinComboBox>(stage, {18, 56, 380, 79}, "combobox");
        drive->Items.Add("D:  Sample writer   DVD-R, empty");
        // The item must be there before it can be chosen by its index.
        drive->ItemIndex = 0;
        auto* const speed = AddSkinned<TspSkinLabel>(stage, {9, 75, 62, 88}, "captionlabel");
        // At 75 in a panel that starts at 45, the label runs from 120 to 133 on the form, centred
        // on the combo box beside it at 115 to 138.
        speed->SetParent(settings);
        speed->Caption = "Speed:";
        speed->Alignment = taRightJustify;
        auto* const speeds = AddSkinned<TspSkinComboBox>(stage, {76, 115, 165, 138}, "combobox");
        for (const char* text : {"Maximum", "16x", "8x", "4x"})
            speeds->Items.Add(text);
        speeds->ItemIndex = 0;
        auto* const verify = AddSkinned<TspSkinCheckBox>(stage, {18, 143, 176, 161}, "checkbox");
        verify->Caption = "Verify disc";
        verify->SetChecked(true);
        auto* const finalize = AddSkinned<TspSkinCheckBox>(stage, {180, 143, 338, 161}, "checkbox");
        finalize->Caption = "Finalize disc";
        finalize->SetEnabled(false);
        // Three buttons 122 wide with gaps of 9 fill the width of the panels, from 7 to 391.
        AddSkinned<TspSkinButton>(stage, {7, 177, 129, 202}, "mainbutton")->Caption = "Start burning !";
        AddSkinned<TspSkinButton>(stage, {138, 177, 260, 202}, "button")->Caption = "Refresh";
        AddSkinned<TspSkinButton>(stage, {269, 177, 391, 202}, "button")->Caption = "Close";
    },
    {398, 210});

}
}
