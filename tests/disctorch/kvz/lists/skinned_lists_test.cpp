#include "disctorch/kvz/lists/kvzchecklistbox.h"
#include "disctorch/kvz/lists/kvzlistview.h"
#include "platform/base/files.h"
#include "platform/ui/host/headless/headless.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace disctorch {
namespace {

TBitmap Piece(int width, int height, TColor color)
{
    TBitmap piece(width, height);
    TCanvas(piece).FillRect(piece.Area(), color);
    return piece;
}

// A frame 3 pixels wide, 4 high, in a blue that turns red under the pointer.
std::vector<TBitmap> Frame()
{
    std::vector<TBitmap> pictures;
    for (TColor color : {clBlue, clRed}) {
        pictures.insert(pictures.end(), 4, Piece(3, 4, color));
        pictures.insert(pictures.end(), 2, Piece(1, 4, color));
        pictures.insert(pictures.end(), 2, Piece(3, 1, color));
    }
    return pictures;
}

std::string SkinFile()
{
    auto list_pictures = Frame();
    for (TColor color : {clSilver, clWhite, clGray})
        list_pictures.insert(list_pictures.end(), 3, Piece(2, 21, color));
    list_pictures.insert(list_pictures.end(), 4, Piece(1, 21, clBlack));

    auto const record = [](const char* name, std::vector<TColor> colors, const std::vector<TBitmap>& pictures) {
        KvzSkinRecord record;
        record.name = name;
        record.colors = std::move(colors);
        record.SetPictures(pictures, false);
        return record;
    };
    KvzSkinFile skin;
    skin.records = {
        record("Frame", {Rgb(1, 1, 1), Rgb(2, 2, 2)}, Frame()),
        record("Check", {}, std::vector(6, Piece(9, 9, clBlack))),
        record("TKVZListView", {Rgb(1, 1, 1), Rgb(2, 2, 2), Rgb(3, 3, 3), Rgb(4, 4, 4)}, list_pictures),
        record("TKVZCheckListBox", {Rgb(5, 5, 5), Rgb(6, 6, 6)}, {}),
    };
    skin.records[2].links = {{"Check", ""}};
    skin.records[3].links = {{"Frame", ""}, {"Check", ""}};

    std::string const path = testing::TempDir() + "lists.kvz";
    base::ReplaceFile(path, skin.Write());
    return path;
}

template <class List>
List* Show(TForm& form, TKVZSkinContainer& skin)
{
    form.SetBounds(0, 0, 200, 150);
    auto* const list = new List(&form);
    list->SetParent(&form);
    list->SetBounds(0, 0, 200, 150);
    list->SetSkinContainer(&skin);
    return list;
}

TEST(SkinnedLists, TakeFrameHeaderAndColours)
{
    HeadlessHost::Install();
    TForm form(nullptr);
    auto* const skin = new TKVZSkinContainer(&form);
    skin->SetPath(SkinFile());
    auto* const list = Show<TKVZListView>(form, *skin);
    list->Columns.Add()->SetWidth(100);
    list->Items.Add()->SetCaption("item");
    list->SetItemIndex(0);
    form.Show();
    list->SetFocus();

    const TBitmap& picture = form.Compose();
    auto const color = [&](int x, int y) { return static_cast<TColor>(picture.Pixel(x, y) & 0xFFFFFF); };
    EXPECT_EQ(list->GetItemRect(0).TopLeft(), (TPoint{3, 4 + 21}));
    EXPECT_EQ(color(0, 70), 0xFF0000); // red, as pixels have it
    EXPECT_EQ(color(150, 10), 0xFFFFFF);
    EXPECT_EQ(color(7, 27), 0x030303);
    EXPECT_EQ(color(150, 100), 0x020202);

    delete skin;
    form.Compose();
    EXPECT_EQ(list->GetItemRect(0).left, 2);
}

TEST(SkinnedLists, ACheckListHasThemInLinks)
{
    HeadlessHost::Install();
    TForm form(nullptr);
    auto* const skin = new TKVZSkinContainer(&form);
    skin->SetPath(SkinFile());
    auto* const box = Show<TKVZCheckListBox>(form, *skin);
    box->Items.Add("item");
    box->TabStop = false;
    form.Show();
    Person().MoveTo(TPoint{900, 900});
    const TBitmap& picture = form.Compose();
    EXPECT_EQ(picture.Pixel(0, 70) & 0xFFFFFF, 0x0000FFu);
    EXPECT_EQ(picture.Pixel(100, 6) & 0xFFFFFF, 0x050505u);
    EXPECT_EQ(picture.Pixel(100, 100) & 0xFFFFFF, 0x010101u);
}

}
}
