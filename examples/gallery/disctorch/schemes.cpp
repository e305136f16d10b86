/*
 * Applies color schemes to a window full of ordinary controls. FillWindow puts the same controls
 * on the stage for both samples, so that any difference in look comes from the scheme. No skin is
 * set here; the colors come from the scheme functions, which get the whole form and not single
 * controls.
 */
#include "disctorch/kvz/controls/kvzbutton.h"
#include "disctorch/kvz/controls/kvzcheckbox.h"
#include "disctorch/kvz/controls/kvzradiobutton.h"
#include "disctorch/kvz/controls/kvzslider.h"
#include "disctorch/kvz/fields/kvzcombobox.h"
#include "disctorch/kvz/fields/kvzedit.h"
#include "disctorch/kvz/fields/kvzspin.h"
#include "disctorch/kvz/lists/kvzlistview.h"
#include "disctorch/kvz/lists/kvztreeview.h"
#include "disctorch/kvz/schemes/color_schemes.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace disctorch;

// What a window for writing discs might hold.
void FillWindow(Stage& stage)
{
    auto* const list = stage.Add<TKVZListView>({10, 10, 250, 130});
    for (const char* caption : {"Title", "Length"}) {
        TKVZListColumn* const column = list->Columns.Add();
        column->SetCaption(caption);
        column->SetWidth(110);
    }
    // Eleven rows, from "Title 1" with "3 min" to "Title 11" with "33 min".
    for (int i = 1; i < 12; i++) {
        TKVZListItem* const item = list->Items.Add();
        item->SetCaption("Title " + std::to_string(i));
        item->SubItems = {std::to_string(3 * i) + " min"};
    }
    auto* const tree = stage.Add<TKVZTreeView>({260, 10, 390, 130});
    // The null parent makes this a root; the folders below are then added as its children.
    TKVZTreeNode* const disc = tree->Items.Add(nullptr, "Disc");
    for (const char* folder : {"VIDEO_TS", "AUDIO_TS", "Pictures", "Music", "Texts", "Menus"})
        tree->Items.AddChild(disc, folder);
    disc->SetExpanded(true);
    stage.Add<TKVZCheckBox>({10, 140, 100, 160})->Caption = "Verify";
    stage.Add<TKVZRadioButton>({110, 140, 200, 160})->Caption = "DVD";
    auto* const progress = stage.Add<TKVZSlider>({210, 140, 390, 160});
    progress->Type = tProgress;
    // The range is set before the value, so that 40 is measured against 100.
    progress->SetMaxValue(100);
    progress->SetValue(40);
    stage.Add<TKVZSlider>({210, 170, 390, 190})->Type = tInnerSlider;
    stage.Add<TKVZButton>({10, 170, 100, 195})->Caption = "Write";
    auto* const drive = stage.Add<TKVZComboBox>({10, 205, 200, 227});
    drive->Items = {"DVD-R", "DVD+RW"};
    drive->SetItemIndex(0);
    stage.Add<TKVZSpin>({210, 205, 290, 227})->SetValue(8);
    stage.Add<TKVZEdit>({300, 205, 390, 227})->SetText("Summer");
}

Sample const gradient("disctorch.ApplyGradientScheme",
    [](Stage& stage) {
        FillWindow(stage);
        // Comes after FillWindow, so that the controls are already on the form when the scheme is
        // applied to it. The same order holds in the sample below.
        ApplyGradientScheme(&stage.Form(), true);
    },
    {400, 237});

Sample const absolute("disctorch.ApplyAbsoluteColors",
    [](Stage& stage) {
        FillWindow(stage);
        ApplyAbsoluteColors(&stage.Form());
    },
    {400, 237});

}
}
