/*
 * Shows skinned list views and combo boxes in several states side by side. In both samples a local
 * function makes a control through AddSkinned, fills it, logs its event and returns it, so that
 * the caller can still disable it. The lists get their pictures from Dots and their rows from
 * Fill, which have to agree on the number of pictures.
 */
#include "platform/ui/draw/smooth.h"
#include "platform/ui/pack/controls/skin_combo_box.h"
#include "skinned.h"

namespace gallery {
namespace {

// The form owns the list of images, so the caller need not delete it. Each dot covers the middle
// half of its square: with a size of 16 it reaches from 4 to 12, with 48 from 12 to 36.
TImageList* Dots(Stage& stage, int size)
{
    auto* const dots = new TImageList(&stage.Form(), size, size);
    for (TColor color : {Hex(0x16A34A), Hex(0x2563EB), Hex(0xDC2626)}) {
        TBitmap dot(size, size);
        TCanvas canvas(dot);
        TSmoothCanvas(canvas).Ellipse({size * 0.25, size * 0.25, size * 0.75, size * 0.75}).Fill(color);
        dots->Add(dot);
    }
    return dots;
}

// Needs a count of at least 2, because the second item is selected and focused at the end. Returns
// the list that it was given, so that calls can be chained.
template <class List>
List* Fill(List* list, int count)
{
    constexpr const char* kSteps[] = {"Opening the session", "Writing VIDEO_TS/VTS_01_1.VOB",
        "Verifying VIDEO_TS/VTS_01_1.VOB", "Closing the session", "Opening the tray"};
    list->Items.BeginUpdate();
    for (int i = 0; i < count; i++) {
        TListItem* const item = list->Items.Add();
        // The 5 is the length of kSteps and the 3 below is the number of colours in Dots; change
        // them together. Item 7 gets the third text and the second dot.
        item->Caption = kSteps[i % 5];
        item->ImageIndex = i % 3;
    }
    list->Items.EndUpdate();
    list->Items[1]->SetSelected(true);
    list->Items[1]->SetFocused(true);
    return list;
}

Sample const list_view("ui.TspSkinListView",
    [](Stage& stage) {
        auto const add = [&](const TRect& place, TViewStyle style, int count) {
            auto* const list = AddSkinned<TspSkinListView>(stage, place, "listview");
            list->ViewStyle = style;
            list->SmallImages = Dots(stage, 16);
            list->LargeImages = Dots(stage, 48);
            // Keeps the selected row visible in lists without the focus, and only one of the four
            // can have that.
            list->HideSelection = false;
            stage.Log("OnSelect", list->OnSelect);
            return Fill(list, count);
        };
        add({10, 10, 250, 130}, vsReport, 12);
        add({260, 10, 500, 130}, vsReport, 3);
        add({10, 140, 250, 260}, vsReport, 4)->SetEnabled(false);
        add({260, 140, 500, 260}, vsIcon, 7);
    },
    {510, 270});

Sample const combo_box("ui.TspSkinComboBox",
    [](Stage& stage) {
        // The type of the box cannot be deduced from the place, so a caller who wants a frozen one
        // has to name it through operator(); the others get the default.
        auto const add = [&]<class Box = TspSkinComboBox>(const TRect& place) {
            auto* const box = AddSkinned<Box>(stage, place, "combobox");
            for (const char* text : {"Maximum", "16x", "8x", "4x", "2x", "1x"})
                box->Items.Add(text);
            box->ItemIndex = 0;
            stage.Log("OnChange", box->OnChange);
            return box;
        };
        add({10, 10, 130, 33});
        add.operator()<Frozen<TspSkinComboBox, skNormal>>({140, 10, 260, 33});
        add.operator()<Frozen<TspSkinComboBox, skActive>>({270, 10, 390, 33});
        add.operator()<Frozen<TspSkinComboBox, skDown>>({400, 10, 520, 33});
        add({530, 10, 650, 33})->SetEnabled(false);
    },
    {660, 200});

}
}
