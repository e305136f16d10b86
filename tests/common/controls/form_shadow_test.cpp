/*
 * Checks where the shadow window of a form lies, when it is shown and how opaque its pixels are.
 * The fixture gives it a picture with a different opacity at each pixel, so a composed value tells
 * which source pixel it came from. Tests report activation and window states to the form
 * themselves, and advance the clock where the shadow may follow later.
 */
#include "common/controls/form_shadow.h"

#include "common/controls/skin_records.h"
#include "platform/ui/host/headless/headless.h"

#include <gtest/gtest.h>

namespace common {
namespace {

// A form with a shadow of 5 by 5 pixels, which reaches 2 pixels out on each side and one more below.
class FormShadow : public testing::Test {
protected:
    FormShadow()
    {
        TCanvas(look_.color).FillRect({0, 0, 5, 5}, clWhite);
        // Row 1, column 3 gets 23, for example; only the middle is solid.
        for (int y = 0; y < 5; y++)
            for (int x = 0; x < 5; x++)
                look_.alpha.Row(y)[x] = 0xFF000000 | (x == 2 && y == 2 ? 255 : 10 * (y + 1) + x);
        shadow_.SetShadowParam(look_);
        form_.SetBounds(100, 100, 20, 10);
        form_.Show();
        Clock::Main().Advance(10);
    }
    uint32_t OpacityAt(int x, int y) { return shadow_.Compose().Pixel(x, y) >> 24; }

    HeadlessHost& host_ = HeadlessHost::Install();
    TKVZFormShadow::Look look_{TBitmap(5, 5), TBitmap(5, 5), {1, 1}, {3, 3}, {2, 2, 2, 3}};
    TForm form_{nullptr};
    TKVZFormShadow& shadow_ = *new TKVZFormShadow(&form_);
};

TEST_F(FormShadow, StaysBehindItsForm)
{
    EXPECT_TRUE(shadow_.Visible());
    // The form covers 100 to 120 by 100 to 110, and the margins of 2, 2, 2 and 3 are added
    // outside.
    EXPECT_EQ(shadow_.Bounds(), (TRect{98, 98, 122, 113}));
    EXPECT_EQ(HeadlessHost::WindowOf(shadow_).above, form_.Window());
    EXPECT_TRUE(form_.Active());

    form_.SetBounds(0, 0, 40, 10);
    EXPECT_EQ(shadow_.Bounds(), (TRect{-2, -2, 42, 13}));

    form_.SetWindowState(wsMinimized);
    // The test plays the system here and reports the new state.
    form_.Input().StateChanged(wsMinimized);
    EXPECT_FALSE(shadow_.Visible());
    form_.Input().StateChanged(wsNormal);
    EXPECT_TRUE(shadow_.Visible());

    shadow_.SetEnabled(false);
    EXPECT_FALSE(shadow_.Visible());
    shadow_.SetEnabled(true);
    // The shadow is enabled again by now, so it is the hidden form that has to take it away.
    form_.Hide();
    Clock::Main().Advance(10);
    EXPECT_FALSE(shadow_.Visible());
}

// Many desktops draw it in front of all windows.
TEST_F(FormShadow, IsThereOnlyWhileItsFormIsActive)
{
    auto const shown_once = [&](bool active) {
        form_.Input().Activated(active);
        Clock::Main().Advance(10);
        return shadow_.Visible();
    };
    EXPECT_FALSE(shown_once(false));
    EXPECT_TRUE(shown_once(true));
    TForm message(nullptr, fkDialog);
    message.Show();
    Clock::Main().Advance(10);
    EXPECT_FALSE(shadow_.Visible());
    message.Hide();
    Clock::Main().Advance(10);
    EXPECT_TRUE(shadow_.Visible());

    host_.allows_shadows = false;
    // The activation is lost first, so that the next one makes the shadow decide anew under the
    // changed setting.
    shown_once(false);
    EXPECT_FALSE(shown_once(true));
}

TEST_F(FormShadow, AFormInsideAnotherOneHasNone)
{
    form_.FormStyle = fsMDIForm;
    auto* const child = new TForm(&form_);
    child->FormStyle = fsMDIChild;
    auto* const shadow = new TKVZFormShadow(child);
    shadow->SetShadowParam(look_);
    child->Show();
    Clock::Main().Advance(10);
    EXPECT_FALSE(shadow->Visible());
}

TEST_F(FormShadow, StaysWhenTheSkinGoes)
{
    TspSkinData skin(nullptr);
    skin.Pictures = {look_.color, look_.alpha};
    auto& record = skin.Add<TKVZFormShadowSkinData>("FormShadow");
    record.SetPiece(SkinPiece::Cut({0, 0, 5, 5}, {1, 1}, {3, 3}));
    record.PictureIndex = 1;
    record.FormImageIndex = 0;
    record.TopSpacing = 7;
    shadow_.SetSkinData(&skin);
    // The fixture's own look is emptied, so place and pixels must come from the skin: 100 less a
    // spacing of 7 is 93.
    shadow_.SetShadowParam({});
    TRect const place = shadow_.Bounds();
    EXPECT_EQ(place.top, 93);
    skin.Clear();
    EXPECT_TRUE(shadow_.Visible());
    EXPECT_EQ(shadow_.Bounds(), place);
    EXPECT_EQ(OpacityAt(0, 0), 10u);
}

TEST_F(FormShadow, KeepsItsCornersAndStretchesBetween)
{
    EXPECT_EQ(OpacityAt(0, 0), 10u);
    // The shadow is 24 by 15 pixels, so 23 is its last column and 14 its last row, and both show
    // number 4 of the source. Column 10 and row 7 lie between the corners and show number 2.
    EXPECT_EQ(OpacityAt(23, 0), 14u);
    EXPECT_EQ(OpacityAt(10, 0), 12u);
    EXPECT_EQ(OpacityAt(0, 7), 30u);
    EXPECT_EQ(OpacityAt(1, 14), 51u);
    EXPECT_EQ(OpacityAt(10, 7), 0u); // solid, so left out
    shadow_.HideOpaquePixels = false;
    EXPECT_EQ(OpacityAt(10, 7), 255u);
    shadow_.Alpha = 128;
    // Both values are what value * 128 / 256 gives in whole numbers: 127 for 255, and 15 for 30.
    EXPECT_EQ(OpacityAt(10, 7), 127u);
    EXPECT_EQ(OpacityAt(0, 7), 15u);
}

}
}
