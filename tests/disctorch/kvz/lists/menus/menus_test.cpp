/*
 * Measures, paints and operates the popup menu and the menu bar, and compares sizes, pixels and
 * the handlers called. A skin is built in memory, written and loaded through a container, so the
 * path from record to painted colour is covered as a whole. Open popups are windows of their own
 * and are read from the end of the screen's list of forms.
 */
#include "../../../../platform/ui/control/desk.h"
#include "disctorch/kvz/lists/menus/kvzmenus.h"
#include "disctorch/kvz/skin/skin_file.h"

namespace disctorch {
namespace {

using namespace ui;
using testing::ElementsAre;

class KvzMenus : public Desk {
protected:
    // Gives the form of the test itself when no menu is open.
    static TForm* Popup() { return Screen().Forms().back(); }
    static uint32_t PixelOf(TForm* window, TPoint place) { return window->Compose().Pixel(place.x, place.y); }

    // One picture of 16 by 16 in a single colour, so one pixel tells whether it was painted. The
    // form owns the list.
    TImageList* Images(TColor color)
    {
        TBitmap picture(16, 16);
        TCanvas(picture).FillRect(picture.Area(), color);
        auto* const images = new TImageList(&form);
        images->Add(picture);
        return images;
    }
};

TEST_F(KvzMenus, RowsAreAsHighAsTheirContent)
{
    TKVZPopupMenu menu(&form);
    TMenuItem* const item = menu.Items.Add("a&b");
    TMenuItem* const line = menu.Items.Add("-");
    TBitmap picture;
    TCanvas canvas(picture);
    int width = 0;
    int height = 0;
    menu.MeasureItem(*item, canvas, width, height);
    // The "&" marks the access key and takes no room, so the text measured is "ab".
    EXPECT_EQ(width, 32 + canvas.TextWidth("ab"));
    EXPECT_EQ(height, 17);
    menu.Images = Images(clRed);
    menu.MeasureItem(*item, canvas, width, height);
    // Pictures widen the row by 6, and their height of 16 raises it from 17 to 18. A separator
    // stays at 9.
    EXPECT_EQ(width, 38 + canvas.TextWidth("ab"));
    EXPECT_EQ(height, 18);
    menu.MeasureItem(*line, canvas, width, height);
    EXPECT_EQ(height, 9);
}

TEST_F(KvzMenus, ASkinGivesTheColours)
{
    KvzSkinRecord record;
    // The record is named after the class that it gives its colours to.
    record.name = "TKVZPopupMenu";
    record.colors = {Hex(0x0000AA), Hex(0x00BB00), Hex(0xCCCCCC)};
    KvzSkinFile skin;
    skin.records = {record};
    TKVZSkinContainer container(nullptr);
    container.Load(skin.Write());

    TKVZPopupMenu menu(&form);
    menu.Items.Add("item");
    menu.Items.Add("other");
    menu.Images = Images(clRed);
    menu.Items.OnChange = nullptr;
    menu.Items[0]->ImageIndex = 0;
    // Black masks hide the picture.
    menu.MaskImages = Images(clBlack);
    menu.SetSkinContainer(&container);
    EXPECT_EQ(*menu.BorderStyle, sFlatRect);
    form.PopupMenu = &menu;
    person.Click({&form, {50, 50}}, mbRight);
    person.Key(VK_DOWN);
    // Row one is highlighted: its edge has the second colour, and the place of its picture the
    // first, as the mask hides the red. Row two shows the third.
    EXPECT_EQ(PixelOf(Popup(), {3, 3}), 0xFF00BB00);
    EXPECT_EQ(PixelOf(Popup(), {10, 10}), 0xFF0000AA);
    EXPECT_EQ(PixelOf(Popup(), {10, 30}), 0xFFCCCCCC);
    menu.MaskImages = nullptr;
    person.Key(VK_DOWN);
    // The highlight has moved on and the mask is gone, so the red picture appears at the same
    // place.
    EXPECT_EQ(PixelOf(Popup(), {10, 10}), 0xFFFF0000);
}

// The colours of a skin stay when it is taken off: all of those that belong together.
TEST_F(KvzMenus, AHighlightedTextCanBeReadAlsoWithoutTheSkinThatLitIt)
{
    KvzSkinRecord record;
    record.name = "TKVZMainMenu";
    record.colors = {Hex(0x000080), Hex(0x808080), clWhite, Hex(0xEEEEEE), clWhite};
    record.fonts = {TFont().With(clBlack)};
    KvzSkinFile skin;
    skin.records = {record};
    TKVZSkinContainer container(nullptr);
    container.Load(skin.Write());

    auto* const menu = new TKVZMainMenu(&form);
    TMenuItem* const item = menu->Items.Add("File");
    // Paints the selected item on a fresh bitmap each time, so the two results can be compared
    // pixel by pixel. A font or colour that went back alone would make them differ.
    auto const lit = [&] {
        TBitmap picture(60, 20);
        TCanvas canvas(picture);
        menu->DrawItem(*item, canvas, picture.Area(), odSelected);
        return picture;
    };
    menu->SetSkinContainer(&container);
    TBitmap const skinned = lit();
    menu->SetSkinContainer(nullptr);
    EXPECT_TRUE(lit() == skinned);
}

TEST_F(KvzMenus, TheBarOpensAndChoosesAndMayBeDeletedByThat)
{
    auto* const menu = new TKVZMainMenu(&form);
    menu->MenuBarColor = Hex(0xFFFF00);
    std::vector<std::string> chosen;
    TMenuItem* const file = menu->Items.Add("&File");
    // Choosing the item deletes the menu that is still handling the key. The deletion comes last,
    // since the handler belongs to what it deletes.
    file->Add("&Close", [&](TComponent*) {
        chosen.push_back("close");
        delete menu;
    });
    Application().ProcessMessages();
    EXPECT_EQ(PixelOf(&form, {300, 5}), ToPixel(Hex(0xFFFF00)));
    person.Click({&form, {15, 8}});
    // Stops here if no popup has opened, as the keys would then go to the form.
    ASSERT_NE(Popup(), &form);
    person.Key(VK_DOWN);
    person.Key(VK_RETURN);
    EXPECT_THAT(chosen, ElementsAre("close"));
    // The bar is a control on the form and has to go with its menu.
    EXPECT_TRUE(form.Controls().empty());
}

}
}
