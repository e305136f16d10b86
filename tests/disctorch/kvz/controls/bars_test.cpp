/*
 * Drives scroll bars, boundless sliders, panels and masked images as a user would, then reads back
 * their values, bounds and pixels. Repeats and animation depend on Clock::Main(), which the tests
 * advance by hand, so each result can be worked out to the single step. The fixtures build on
 * SkinnedDesk, whose form, person and container the tests use: one adds a scroll bar with a count
 * of its changes, the other a search for the column where a colour begins.
 */
#include "disctorch/kvz/controls/kvzboundlessslider.h"
#include "disctorch/kvz/controls/kvzpanel.h"
#include "disctorch/kvz/controls/kvzscrollbar.h"
#include "disctorch/kvz/skin/kvzmaskedimage.h"
#include "platform/base/files.h"
#include "skinned_desk.h"

#include <random>

namespace disctorch {
namespace {

class KvzScrollBars : public SkinnedDesk {
protected:
    // The track lies from 17 to 117, the thumb is 20 long.
    KvzScrollBars()
    {
        bar->ThumbSize = 20;
        bar->OnChange = [this](TComponent*) { changes++; };
    }

    // Initialised before the constructor's body runs, which already sets its thumb and its
    // handler.
    TKVZHScrollBar* const bar = Add<TKVZHScrollBar>(&form, {0, 0, 134, 17});
    int changes = 0;
};

TEST_F(KvzScrollBars, GoOnWhileTheyAreHeld)
{
    bar->DownFaceColor = clRed;
    Hold(bar, {125, 8}, 499);
    EXPECT_EQ(*bar->Value, 1);
    // The press itself makes the first step, repeats start at 500 ms and follow every 50 ms. At
    // 600 ms those of 500, 550 and 600 have run, so the value is 1 + 3 = 4.
    Clock::Main().Advance(101);
    EXPECT_EQ(*bar->Value, 4);
    person.MoveTo({bar, {60, 200}}); // arrows don't mind
    Clock::Main().Advance(50);
    EXPECT_EQ(*bar->Value, 5);
    EXPECT_EQ(PixelOf(bar, {120, 4}), clRed);
    person.Release();
    Clock::Main().Advance(1000);
    EXPECT_EQ(*bar->Value, 5);
    EXPECT_EQ(changes, 5);

    // A hold on the track goes on by tens until the thumb lies under the pointer. The thumb has 80
    // pixels to go for 100 values: at 45 it covers 53 to 73, at 55 it covers 61 to 81 and so
    // reaches 80.
    Hold(bar, {80, 8}, 5000); // until the thumb is there
    EXPECT_EQ(*bar->Value, 55);
    // The same press takes up its paging again when the pointer moves ahead of the thumb. At 85
    // the thumb ends at 105, at 95 it covers 93 to 113 and stops.
    person.MoveTo({bar, {110, 8}});
    Clock::Main().Advance(5000);
    EXPECT_EQ(*bar->Value, 95);
}

TEST_F(KvzScrollBars, StopWhenThePressIsCancelled)
{
    Hold(bar, {125, 8}, 500);
    bar->SetEnabled(false);
    int const value = bar->Value;
    Clock::Main().Advance(1000);
    // Enabled again while the button is still down, the bar must not resume the old press, neither
    // as time passes nor at the release.
    bar->SetEnabled(true);
    person.Release();
    Clock::Main().Advance(1000);
    EXPECT_EQ(*bar->Value, value);
}

// Who hears of a press may end it.
TEST_F(KvzScrollBars, MoveAfterThePressIsTold)
{
    int heard_at = -1;
    bar->OnMouseDown = [&](auto...) { heard_at = bar->Value; };
    person.Click({bar, {125, 8}});
    EXPECT_EQ(heard_at, 0);
    EXPECT_EQ(*bar->Value, 1);
    // Disabling the bar cancels the press before the bar has moved, and enabling it at once does
    // not bring the press back, so even a hold of 2000 ms leaves the value at 1.
    bar->OnMouseDown = [&](auto...) { bar->SetEnabled(false), bar->SetEnabled(true); };
    Hold(bar, {125, 8}, 2000);
    EXPECT_EQ(*bar->Value, 1);
}

TEST_F(KvzScrollBars, KeepTheirLimitsInOrder)
{
    // A limit set beyond the other one stops at it: Min goes up to Max, which is 100, and Max then
    // cannot go below that Min.
    bar->Min = 200;
    EXPECT_EQ(*bar->Min, 100);
    bar->Max = 50;
    EXPECT_EQ(*bar->Max, 100);
}

TEST_F(KvzScrollBars, HaveOnlyArrowsWhereNoThumbFits)
{
    // Between the arrows 40 - 2 * 17 = 6 pixels are left, too few for a thumb of 20. A click at 20
    // falls between them and does nothing, one at 30 hits the right arrow, which begins at 23.
    bar->SetWidth(40);
    person.Click({bar, {20, 8}});
    EXPECT_EQ(*bar->Value, 0);
    person.Click({bar, {30, 8}});
    EXPECT_EQ(*bar->Value, 1);
}

TEST_F(KvzScrollBars, TellOfTheWheelAlsoAtTheEnd)
{
    bar->Value = 99;
    changes = 0;
    // The first turn takes the value from 99 to 100. The second cannot move it, yet OnChange is
    // called for it as well.
    person.TurnWheel(bar, -1);
    person.TurnWheel(bar, -1);
    EXPECT_EQ(*bar->Value, 100);
    EXPECT_EQ(changes, 2);
}

TEST_F(KvzScrollBars, TakeTheirSizesFromTheSkin)
{
    // Six pictures for each of three states, with the groove last. Only the first state is blue,
    // so a red pixel shows that the pointer has changed the state.
    auto const skin = [](TSize groove) {
        std::vector<TBitmap> pictures;
        for (int state = 0; state < 3; state++)
            for (TSize size : {TSize{10, 9}, {10, 9}, {4, 9}, {4, 9}, {1, 9}, groove})
                pictures.push_back(Filled(size, state == 0 ? clBlue : clRed));
        KvzSkinRecord record = Record("TKVZHScrollBar");
        record.SetPictures(pictures, false);
        return record;
    };
    bar->SetSkinContainer(&container);
    PutOn({skin({1, 9})});
    EXPECT_EQ(bar->Height(), 9);
    EXPECT_EQ(bar->ArrowLength(), 10);
    EXPECT_EQ(PixelOf(bar, {0, 0}), clBlue);
    person.MoveTo({bar, {5, 5}});
    EXPECT_EQ(PixelOf(bar, {0, 0}), clRed);
    // With an empty groove the skin is not used at all, and the bar goes back to its own height of
    // 17.
    PutOn({skin({0, 0})}); // no bar could be drawn with it
    EXPECT_EQ(bar->Height(), 17);
}

class BusyBars : public SkinnedDesk {
protected:
    // Where the first column in the colour begins.
    int Begin(const TControl* bar, TColor color)
    {
        for (int x = 0; x < bar->Width(); x++)
            if (PixelOf(bar, {x, 2}) == color)
                return x;
        return -1;
    }
};

TEST_F(BusyBars, RunAndComeInAgain)
{
    auto* const bar = Add<TspKVZBoundlessSlider>(&form, {0, 0, 60, 12});
    bar->SliderStyle = bsThumbs;
    bar->AutoThumbLength = false;
    bar->ThumbLength = 8;
    bar->ThumbCount = 5;
    bar->Interval = 3;
    bar->ColorThumb = clRed;
    EXPECT_EQ(Begin(bar, clRed), 2);
    bar->SetRun(true);
    // Each tick of 30 ms moves the thumbs by 3 pixels. After 20 ticks the first one has gone from
    // 2 to 62, past the width of 60, and no red is left.
    Clock::Main().Advance(20 * 30);
    EXPECT_EQ(Begin(bar, clRed), -1);
    Clock::Main().Advance(15 * 30); // from -43 on
    EXPECT_EQ(Begin(bar, clRed), 1);
    // Clear both stops the run and puts the thumbs back to 2, so the second that follows changes
    // nothing and the next run starts from there.
    bar->Clear();
    Clock::Main().Advance(1000);
    EXPECT_EQ(Begin(bar, clRed), 2);
    bar->SetRun(true);
    Clock::Main().Advance(30);
    EXPECT_EQ(Begin(bar, clRed), 5);
}

TEST_F(BusyBars, TheBandLeavesAndEntersAtOnce)
{
    auto* const bar = Add<TKVZBoundlessSlider>(&form, {0, 0, 100, 20});
    bar->ColorThumb = clRed;
    bar->SetRun(true);
    struct {
        // The ticks add up from row to row: the checks come after 10, 60, 66, 67 and 68 ticks.
        int ticks, middle;
    } const steps[] = {{10, 5}, {50, 5}, {6, 17}, {1, 17}, {1, 19}};
    for (auto step : steps) {
        Clock::Main().Advance(step.ticks * 30);
        EXPECT_EQ(Begin(bar, clRed), step.middle) << step.ticks;
    }
}

TEST_F(SkinnedDesk, APanelTakesColoursFromItsSkinOrItsParent)
{
    form.Color = clBlue;
    auto* const panel = Add<TKVZPanel>(&form, {0, 0, 40, 30});
    EXPECT_EQ(panel->Color, clBtnFace);
    panel->Color = clWhite;
    panel->SetSkinPostfix("_Top");
    panel->SetSkinContainer(&container);
    struct {
        // With -1 the panel keeps its own Color, 0 takes the first colour of the skin and 1 the
        // colour of the parent. The frame is black in all three cases.
        int source;
        TColor expected;
    } const cases[] = {{-1, clWhite}, {0, clRed}, {1, clBlue}};
    for (auto c : cases) {
        PutOn({Record("TKVZPanel_Top", {clRed, clBlack}, {c.source, -1, sFlatRect})});
        EXPECT_EQ(PixelOf(panel, {5, 5}), c.expected);
        EXPECT_EQ(PixelOf(panel, {0, 0}), clBlack);
    }
}

TEST_F(SkinnedDesk, APanelKeepsItsFrameClearOfWhatItHolds)
{
    auto* const panel = Add<TKVZPanel>(&form, {0, 0, 100, 50});
    auto* const held = Add(panel, {0, 0, 5, 5});
    held->Align = alClient;
    EXPECT_EQ(held->Bounds(), (TRect{1, 1, 99, 49}));
    // The margin grows from 1 to 5: the outer bevel's 1, the border's 3 and the inner bevel's 1.
    panel->BorderWidth = 3;
    panel->BevelInner = bvLowered;
    EXPECT_EQ(held->Bounds(), (TRect{5, 5, 95, 45}));
}

TEST_F(SkinnedDesk, APanelMayFollowWhatItHolds)
{
    auto* const panel = Add<TKVZPanel>(&form, {0, 0, 100, 50});
    auto* const held = Add(panel, {10, 10, 30, 20});
    panel->AutoSize = true;
    // The held control ends at 30 and 20, and the frame adds 1 beyond it. SetBounds below takes a
    // width and a height, so the control then ends at 70 and 40.
    EXPECT_EQ(panel->Bounds().Size(), (TSize{31, 21}));
    held->SetBounds(10, 10, 60, 30);
    EXPECT_EQ(panel->Bounds().Size(), (TSize{71, 41}));
    panel->BorderStyle = bsSingle;
    EXPECT_EQ(panel->Bounds().Size(), (TSize{73, 43}));
}

TEST_F(SkinnedDesk, AMaskedImageHoldsControlsAndFollowsItsPicture)
{
    auto* const image = Add<TKVZMaskedImage>(&form, {10, 10, 20, 20});
    image->Picture = Filled({60, 40}, clRed);
    image->MaskPicture = Filled({60, 40}, clBlack);
    EXPECT_EQ(image->Bounds(), (TRect{10, 10, 70, 50}));
    EXPECT_EQ(PixelOf(image, {30, 30}), ColorToRGB(form.Color));
    image->AutoSiz = false;
    image->Stretch = true;
    image->SetBounds(10, 10, 120, 80);
    // Stretch enlarges the picture but not the mask: the white mask shows only the first 60 by 40
    // pixels, and beyond them the form appears.
    image->MaskPicture = Filled({60, 40}, clWhite);
    EXPECT_EQ(PixelOf(image, {59, 39}), clRed);
    EXPECT_EQ(PixelOf(image, {60, 40}), ColorToRGB(form.Color));
    image->MaskPicture = {};
    EXPECT_EQ(PixelOf(image, {119, 79}), clRed);
    image->Transparent = true;
    EXPECT_EQ(PixelOf(image, {119, 79}), ColorToRGB(form.Color));
    image->AutoSiz = true;
    auto* const panel = Add<TKVZPanel>(image, {5, 5, 15, 15});
    panel->Color = clBlue;
    EXPECT_EQ(PixelOf(image, {10, 10}), clBlue);

    int clicks = 0;
    image->OnClick = [&](TComponent*) { clicks++; };
    person.Click({image, {30, 30}}, mbRight);
    // AutoSiz has brought the width back to 60, so the button is released outside the image and
    // this is no click; the right button's press did count.
    person.Drag({image, {30, 30}}, {image, {90, 30}});
    EXPECT_EQ(clicks, 1);
}

TEST_F(SkinnedDesk, AMaskedImageShowsWhatHasComeOfItsPicture)
{
    TBitmap picture(200, 150);
    std::minstd_rand random;
    // Random pixels hardly compress, which keeps the file large enough to arrive in several
    // portions, and they make it unlikely that a row not yet drawn matches by chance.
    for (int i = 0; i < 200 * 150; i++)
        picture.Row(i / 200)[i % 200] = 0xFF000000 | random();
    auto const png = picture.EncodePng();
    base::TempFolder const folder;
    std::string const file = folder.Location() / "photo.png", text = folder.Location() / "text";
    base::ReplaceFile(file, {reinterpret_cast<const char*>(png.data()), png.size()});
    base::ReplaceFile(text, "no picture");

    auto* const image = Add<TKVZMaskedImage>(&form, {0, 0, 200, 150});
    std::vector<int> rows; // that the window shows at each step
    image->OnProgress = [&](TComponent*, TProgressStage, int, bool, auto&&...) {
        const TBitmap& shown = HeadlessHost::WindowOf(form).picture;
        int count = 0;
        while (count < 150 && shown.Pixel(50, count) == picture.Pixel(50, count))
            count++;
        rows.push_back(count);
    };
    image->IncrementalDisplay = true;
    EXPECT_TRUE(image->LoadFromFile(file));
    ASSERT_EQ(rows.size(), 5u);
    // The three calls between the first and the last must each find more rows in the window, but
    // not yet the whole picture.
    EXPECT_TRUE(0 < rows[1] && rows[1] < rows[2] && rows[2] < rows[3] && rows[3] < 150) << testing::PrintToString(rows);
    EXPECT_EQ(*image->Picture, picture);
    EXPECT_FALSE(image->LoadFromFile(text));
    EXPECT_FALSE(image->LoadFromFile(text + " that is not there"));
    EXPECT_EQ(*image->Picture, picture);
    // The handler may delete the image in the middle of loading; LoadFromFile then has to return
    // false without touching it again.
    image->OnProgress = [&](auto&&...) { delete image; };
    EXPECT_FALSE(image->LoadFromFile(file));
}

}
}
