/*
 * Stores a small skin as a string, loads it again whole or damaged, and looks at how a control
 * draws itself from it. A control finds its record by the skin data it is given and by a name,
 * which may be set in either order. Pixel 0, 0 of the control tells which way it was drawn: red
 * comes from the skin, black from the fallback.
 */
#include "platform/ui/pack/skin_control.h"
#include "platform/ui/pack/skin_file.h"

#include <gmock/gmock.h>

namespace ui {
namespace {

// One picture, red around blue, and a record for "edit" in it.
std::string SmallSkin()
{
    TspSkinData skin(nullptr);
    TBitmap picture(4, 4);
    TCanvas canvas(picture);
    canvas.FillRect({0, 0, 4, 4}, clRed);
    canvas.FillRect({1, 1, 3, 3}, clBlue);
    skin.Pictures = {picture, TBitmap()};
    skin.SkinColors.cWindow = clWhite;
    auto& record = skin.Add<TspDataSkinEditControl>("edit");
    record.PictureIndex = 0;
    record.SetPiece(SkinPiece::Cut({0, 0, 4, 4}, {1, 1}, {3, 3}));
    return skin.Save();
}

struct Field : TspSkinCustomControl {
    using TspSkinCustomControl::TspSkinCustomControl;
    void CreateControlDefaultImage(TCanvas& canvas) override { canvas.FillRect(ClientRect(), clBlack); }
    // Update has to run before the pixel is read, or the picture could still be the one from
    // before the last change.
    TColor Corner() { return Update(), TCanvas(Picture()).Pixel(0, 0); }
};

TEST(SkinData, ComesBackAsItWasStored)
{
    std::string const file = SmallSkin();
    TspSkinData skin(nullptr);
    ASSERT_TRUE(skin.Load(file));
    EXPECT_EQ(skin.Save(), file);
}

TEST(SkinData, RefusesDamagedFiles)
{
    std::string const file = SmallSkin();
    TspSkinData skin(nullptr);
    // Each byte gets one flipped bit and the file is also cut at each length, from 0 to one byte
    // short. A refused file must leave the skin empty.
    for (size_t i = 0; i < file.size(); i++) {
        std::string damaged = file;
        damaged[i] ^= 4;
        EXPECT_FALSE(skin.Load(damaged)) << i;
        EXPECT_FALSE(skin.Load(file.substr(0, i))) << i;
        EXPECT_TRUE(skin.Empty());
    }
}

TEST(SkinData, RefusesPicturesOfAbsurdSize)
{
    EXPECT_FALSE(SkinFile::Read(SkinFile::Write({}, {TBitmap(2048, 2049)})));
}

TEST(SkinData, ControlsFollowTheirSkin)
{
    Field field(nullptr);
    field.SetBounds(0, 0, 10, 10);
    field.SetSkinDataName("edit");
    EXPECT_EQ(field.Corner(), clBlack);
    {
        TspSkinData skin(nullptr);
        // The skin is attached while still empty, so the red corner also shows that a later Load
        // reaches the control.
        field.SetSkinData(&skin);
        skin.Load(SmallSkin());
        EXPECT_EQ(field.Corner(), clRed);
        field.SetSkinDataName("other");
        EXPECT_EQ(field.Corner(), clBlack);
        field.SetSkinDataName("edit");
        EXPECT_EQ(field.Corner(), clRed);

        // A record that leaves its picture is none.
        auto& record = static_cast<TspDataSkinEditControl&>(*skin.ControlList[0]);
        // The first place is 5 wide in a picture of 4, the second has its right edge left of its
        // left one. Records are plain data, so OnChange must be called by hand after each edit.
        for (TRect place : {TRect{0, 0, 5, 4}, TRect{3, 3, 1, 1}}) {
            record.SkinRect = place;
            skin.OnChange();
            EXPECT_EQ(field.Corner(), clBlack);
        }
        record.SkinRect = {0, 0, 4, 4};
        skin.OnChange();
        EXPECT_EQ(field.Corner(), clRed);
    }
    EXPECT_EQ(field.Corner(), clBlack);
}

TEST(SkinData, APieceWithoutRoomBetweenItsCornersFixesTheSize)
{
    TspSkinData skin(nullptr);
    skin.Load(SmallSkin());
    // The lower left corner now begins at the height where the upper left one ends, 1, so nothing
    // is left to stretch downwards. The height becomes the 4 of the picture while the width stays
    // 10.
    static_cast<TspDataSkinEditControl&>(*skin.ControlList[0]).LBPoint = {1, 1};
    Field field(nullptr);
    field.SetSkinDataName("edit");
    field.SetBounds(0, 0, 10, 10);
    field.SetSkinData(&skin);
    EXPECT_EQ(field.Bounds(), (TRect{0, 0, 10, 4}));
}

}
}
