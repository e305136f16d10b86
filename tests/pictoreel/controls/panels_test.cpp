/*
 * Draws gradient, gauge, disk and slider controls on a headless form and reads single pixels back.
 * Each control is 318 pixels wide, so that half of it is 159, the number several checks rest on.
 * The red channel is enough, because the colours are chosen or known to differ in it.
 */
#include "pictoreel/controls/boundless_slider.h"
#include "pictoreel/controls/disk_info.h"
#include "pictoreel/controls/gradient_panel.h"
#include "tests/support/window_test.h"

namespace pictoreel {
namespace {

class Panels : public WindowTest {
protected:
    Panels() { form->SetBounds(0, 0, 320, 100); }

    // Hides the fixture's own Add to give controls one common size, and shows the form only once
    // the control is on it.
    template <class Control>
    Control* Add()
    {
        auto* const control = WindowTest::Add<Control>({0, 0, 318, 100});
        form->Show();
        return control;
    }
    int Red(int x, int y) { return form->Compose().Pixel(x, y) >> 16 & 255; }
};

TEST_F(Panels, AGradientEndsInItsColours)
{
    auto* const panel = Add<TKVZGradientPanel>();
    panel->StartColor = Rgb(149, 149, 149);
    panel->EndColor = clWhite;
    EXPECT_EQ(Red(0, 50), 149);
    EXPECT_GE(Red(317, 50), 254);
    // Upright, the gradient starts at the bottom and ends at the top.
    panel->Vertical = true;
    EXPECT_NEAR(Red(100, 99), 149, 2);
    EXPECT_GE(Red(100, 0), 253);
    form->Color = clBlack;
    // The end colour now gives way to what lies behind, here the black form, so the top turns
    // nearly black while the bottom keeps its 149.
    panel->Transporent = true;
    EXPECT_NEAR(Red(100, 99), 149, 3);
    EXPECT_LE(Red(100, 0), 4);
}

TEST_F(Panels, AGaugeShowsItsShare)
{
    auto* const gauge = Add<TKVZDiskInfoView>();
    // Values above 100 are cut to 100. At 50 the filled half covers x 0 to 158.
    gauge->SetValue(250);
    EXPECT_EQ(gauge->Value(), 100);
    gauge->SetValue(50);
    EXPECT_EQ(Red(158, 50), 0);
    EXPECT_EQ(Red(159, 50), 255);
}

TEST_F(Panels, AGaugeWithASkinFillsASectorFromTheLeft)
{
    // One picture holds both states side by side: the free one black on the left, the used one
    // white on the right.
    TspSkinData skin(nullptr);
    TBitmap halves(80, 40);
    TCanvas(halves).FillRect({0, 0, 40, 40}, clBlack);
    TCanvas(halves).FillRect({40, 0, 80, 40}, clWhite);
    skin.Pictures.push_back(std::move(halves));
    auto& record = skin.Add<TKVZDiskInfoViewSkinData>("KVZDiskInfoView");
    record.PictureIndex = 0;
    record.FreeRect = TRect{0, 0, 40, 40};
    record.UsedRect = TRect{40, 0, 80, 40};
    auto* const gauge = Add<TKVZDiskInfoView>();
    gauge->SetSkinData(&skin);
    // The sector grows clockwise from the left: 25 fills the top left quarter, and 75 leaves just
    // the bottom left free.
    gauge->SetValue(25);
    EXPECT_EQ(Red(10, 10), 255) << "top left";
    EXPECT_EQ(Red(30, 10), 0) << "top right";
    EXPECT_EQ(Red(10, 30), 0) << "bottom left";
    gauge->SetValue(75);
    EXPECT_EQ(Red(30, 30), 255);
    EXPECT_EQ(Red(10, 30), 0);
}

TEST_F(Panels, ADriveThatCannotBeReadLooksFull)
{
    auto* const drive = Add<TKVZDiskInfo>();
    // Counts the pixels from the left that have the red value of the used part, 166; 318 means a
    // full bar.
    auto const filled = [&] {
        int x = 0;
        while (x < 318 && Red(x, 10) == 166)
            x++;
        return x;
    };
    EXPECT_LT(filled(), 318);
    drive->DiskLitter = "/there/is/no/such/folder";
    EXPECT_EQ(filled(), 318);
    drive->DiskLitter = "/";
    EXPECT_LT(filled(), 318);
    // A share set by hand takes the place of the measured one: half of 318 is 159.
    drive->SetDbgUsedSpace(0.5);
    EXPECT_EQ(filled(), 159);
}

TEST_F(Panels, ASliderShowsProgressFromItsMinimum)
{
    auto* const slider = Add<TKVZBoundlessSlider>();
    slider->SliderStyle = bsThumbs;
    slider->AutoThumbLength = false;
    slider->ThumbLength = 0;
    slider->ColorThumb = clBlack;
    slider->ColorThumbEnd = clBlack;
    // Looks from the right for the last black pixel, which is where the progress ends, or 0 when
    // there is none.
    auto const end = [&] {
        int x = 317;
        while (x > 0 && Red(x, 50) != 0)
            x--;
        return x;
    };
    slider->SetProgress(true);
    slider->SetMin(50);
    EXPECT_EQ(slider->Position(), 50);
    EXPECT_EQ(end(), 0);
    slider->SetPosition(75);
    // Neither a position beyond the maximum nor a maximum equal to the minimum takes effect, so 75
    // between 50 and 100 still shows as half.
    slider->SetPosition(101);
    slider->SetMax(50);
    EXPECT_NEAR(end(), 159, 10);
    slider->SliderStyle = bsGradient;
    slider->Clear();
    slider->SetPosition(50);
    slider->SetMax(100);
    slider->SetPosition(100);
    EXPECT_LT(Red(159, 50), 100) << "progress shows after a slider was cleared";
    slider->SetRun(true);
    EXPECT_FALSE(slider->Progress());
    EXPECT_EQ(slider->Position(), 0);
    slider->SetInterval(159);
    EXPECT_EQ(slider->Interval(), 2);
}

TEST(DiskInfo, WritesSizes)
{
    constexpr double kMega = 1024 * 1024;
    // 1024 MB is still written in megabytes and 3072 MB in gigabytes. Gigabytes keep one real
    // decimal, so 931.32 ends in 30.
    struct {
        double bytes;
        const char* text;
    } const sizes[] = {{0, "0.00 MB"}, {500 * kMega, "500.00 MB"}, {1024 * kMega, "1024.00 MB"},
        {3072 * kMega, "3.00 GB"}, {931.32 * 1024 * kMega, "931.30 GB"}, {20'000 * 1024 * kMega, "20000.00 GB"}};
    for (auto& size : sizes)
        EXPECT_EQ(TKVZDiskInfo::SizeText(size.bytes), size.text);
}

}
}
