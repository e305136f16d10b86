/*
 * Builds a popup menu and a main menu from the same disc entries. Add makes an entry that prints
 * its caption when clicked, and returns it so that callers can set more on it or hang further
 * entries below it. Dress then gives the finished menu its images and skin.
 */
#include "disctorch/kvz/lists/menus/kvzmenus.h"
#include "icons.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

// The caption is captured by value, since the click comes long after the string is gone. An image
// of -1 means none.
TMenuItem* Add(TMenuItem& above, const std::string& caption, int image = -1, TShortCut short_cut = {})
{
    TMenuItem* const item = above.Add(caption, [=](TComponent*) { Stage::Print("OnClick " + caption); });
    item->ImageIndex = image;
    item->ShortCut = short_cut;
    return item;
}

void FillDiscMenu(TMenuItem& above)
{
    Add(above, "&Open project...", kFolder, {'O', ssCtrl})->Default = true;
    Add(above, "&Add pictures...", kPicture, {VK_INSERT, {}});
    Add(above, "&Finalize", kFile)->Checked = true;
    Add(above, "-");
    Add(above, "&Verify")->Checked = true;
    Add(above, "&Erase the disc", kFile)->Enabled = false;
    TMenuItem* const speed = Add(above, "&Speed");
    for (const char* caption : {"&2x", "&4x", "&8x"})
        Add(*speed, caption)->RadioItem = true;
    (*speed)[1]->Checked = true;
}

template <class Menu>
void Dress(Menu& menu, Stage& stage)
{
    auto* const images = new TImageList(&menu);
    // Must keep the order of Kind, because the entries use Kind values as image numbers.
    for (Kind kind : {kFolder, kPicture, kFile})
        images->Add(Icon(16, kind));
    menu.Images = images;
    menu.SetSkinContainer(KvzSkin(stage));
}

Sample const popup("disctorch.TKVZPopupMenu",
    [](Stage& stage) {
        stage.Label({10, 10}, "Click here with the right button");
        auto* const menu = new TKVZPopupMenu(&stage.Form());
        FillDiscMenu(menu->Items);
        Dress(*menu, stage);
        stage.Form().PopupMenu = menu;
    },
    {240, 200});

Sample const bar("disctorch.TKVZMainMenu",
    [](Stage& stage) {
        auto* const menu = new TKVZMainMenu(&stage.Form());
        // The entry that Add returns becomes the parent, so the disc entries land one level down.
        FillDiscMenu(*Add(menu->Items, "&Disc"));
        Add(*Add(menu->Items, "&Pictures", kPicture), "&Rotate", -1, {'R', ssCtrl});
        Add(menu->Items, "&Help")->Enabled = false;
        Dress(*menu, stage);
    },
    {240, 200});

}
}
