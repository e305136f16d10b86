/*
 * Shows a popup menu and a main menu whose items print their caption when clicked. Both samples
 * build their items with Add, which returns the new item so that it can be altered or take items
 * of its own. The form owns both menus, and the popup menu in turn owns its pictures.
 */
#include "platform/ui/widgets/menu.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace ui;

TMenuItem* Add(TMenuItem& above, const std::string& caption, TShortCut short_cut = {})
{
    // The handler runs long after this call, so it holds its own copy of the caption.
    TMenuItem* const item = above.Add(caption, [=](TComponent*) { Stage::Print("OnClick " + caption); });
    item->ShortCut = short_cut;
    return item;
}

TImageList* Pictures(TComponent* owner)
{
    auto* const pictures = new TImageList(owner);
    for (TColor color : {Hex(0xE69138), Hex(0x6AA84F)}) {
        TBitmap picture(16, 16);
        // The canvas is a temporary that is gone at the end of this line, before the picture is
        // added to the list.
        TCanvas(picture).Ellipse({2, 2, 14, 14}, clBtnShadow, color);
        pictures->Add(picture);
    }
    return pictures;
}

void Fill(TPopupMenu& menu)
{
    menu.Images = Pictures(&menu);
    Add(menu.Items, "&Open", {'O', ssCtrl})->Default = true;
    // Image indexes follow the order of colours in Pictures: 0 is the orange one, 1 the green.
    Add(menu.Items, "&Rotate to the left", {'L', {ssCtrl, ssShift}})->ImageIndex = 0;
    TMenuItem* const green = Add(menu.Items, "&Green");
    green->ImageIndex = 1;
    green->Checked = true;
    // A caption of a single hyphen makes a separating line.
    Add(menu.Items, "-");
    Add(menu.Items, "&Paste", {'V', ssCtrl})->Enabled = false;
    TMenuItem* const view = Add(menu.Items, "&View");
    Add(*view, "Small pictures");
    TMenuItem* const large = Add(*view, "Large pictures");
    large->Checked = true;
    large->RadioItem = true;
    Add(*view, "-");
    // The function keys have consecutive codes, so this is F4, with no other key held.
    Add(*view, "&Names", {VK_F1 + 3, {}})->Checked = true;
}

Sample const popup("ui.TPopupMenu",
    [](Stage& stage) {
        stage.Label({10, 10}, "Click here with the right button");
        auto* const menu = new TPopupMenu(&stage.Form());
        Fill(*menu);
        stage.Log("OnPopup", menu->OnPopup);
        // The menu belongs to the whole form, not just to the label that asks for the click.
        stage.Form().PopupMenu = menu;
    },
    {240, 200});

Sample const bar("ui.TMainMenu",
    [](Stage& stage) {
        auto* const menu = new TMainMenu(&stage.Form());
        TMenuItem* const file = Add(menu->Items, "&File");
        Add(*file, "&Open", {'O', ssCtrl});
        Add(*file, "&Save", {'S', ssCtrl});
        TMenuItem* const edit = Add(menu->Items, "&Edit");
        Add(*edit, "&Undo", {'Z', ssCtrl});
        Add(menu->Items, "&Help")->Enabled = false;
    },
    {240, 200});

}
}
