/*
 * Builds small pictures with known colours, sends them through a frame transform and counts
 * coloured pixels in the result to learn where the picture and its bars came to lie. Fit makes new
 * settings and a new transform for each call, so no case inherits a mode or crop from another. The
 * other tests look at what travels with the pixels: time, row order, content id and transparency.
 */
#include "tests/support/media/pictures.h"

#include "platform/com/server.h"
#include "platform/media/frame_transform.h"

#include <gtest/gtest.h>

namespace {

struct Format {
    int32_t width;
    int32_t height;
    int32_t aspect_x = 0;
    int32_t aspect_y = 0;
    int32_t color_space = kBgra;
};

Frame Fit(const Frame& frame, const Format& format, int32_t mode, int32_t crop = 0)
{
    auto const settings = com::Create<CKIVVideoFormat>();
    settings->SetWidth(format.width);
    settings->SetHeight(format.height);
    settings->SetAspectRatioX(format.aspect_x);
    settings->SetAspectRatioY(format.aspect_y);
    settings->SetColorSpace(format.color_space);
    auto const transform = com::Create<CKIVVideoFrameTransform>();
    transform->SetFormat(settings.Get());
    transform->SetResizeMode(mode);
    transform->SetCrop(crop);
    transform->SetBackColor(0x0000FF); // red
    return transform->Transform(frame.Get());
}

// Green, with the outermost quarter on each side blue.
Frame WithBlueSides(int32_t width, int32_t height)
{
    // A picture 200 wide has 50 blue, 100 green and 50 blue columns. The green that remains in a
    // row thus tells both the scale and how much was cut off at the sides.
    return MakePicture(
        width, height, [=](int32_t x, int32_t) { return x < width / 4 || x >= width - width / 4 ? kBlue : kGreen; });
}

int32_t CountInRow(const Frame& frame, int32_t y, uint32_t color)
{
    int32_t count = 0;
    for (int32_t x = 0; x < frame->Width(); x++)
        count += Difference(ColorAt(frame, x, y), color) < 100;
    return count;
}

int32_t CountInColumn(const Frame& frame, int32_t x, uint32_t color)
{
    int32_t count = 0;
    for (int32_t y = 0; y < frame->Height(); y++)
        count += Difference(ColorAt(frame, x, y), color) < 100;
    return count;
}

}

TEST(FrameTransform, FitsPicturesAsTheModeSays)
{
    // To fit 200x100 into 100x100 gives a picture of 100x50: 50 rows of bars and 50 green pixels.
    // To fill it takes 200x100 with 50 columns cut off on each side, so that just green is left.
    // On a 16:9 screen the same format has wide pixels, the picture becomes about 89 rows high,
    // and some 11 rows remain for the bars.
    struct {
        const char* name;
        int32_t width, height;
        Format format;
        int32_t mode, crop;
        int32_t bars; // rows of the back colour
        int32_t middle; // green pixels in the middle row
    } const cases[] = {
        {"stretch", 200, 100, {100, 100}, 0, 0, 0, 50},
        {"fit", 200, 100, {100, 100}, 1, 0, 50, 50},
        {"a picture in the picture is filled", 200, 100, {100, 100, 0, 1}, 1, 0, 0, 50},
        {"fill", 200, 100, {100, 100}, 2, 0, 0, 100},
        {"crop like fit", 200, 100, {100, 100}, 3, 0, 50, 50},
        {"crop between", 200, 100, {100, 100}, 3, 50, 24, 76},
        {"crop like fill", 200, 100, {100, 100}, 3, 100, 0, 100},
        {"best filter", 200, 100, {100, 100}, 0x101, 0, 50, 50},
        {"wide pixels", 768, 576, {720, 576, 4, 3}, 1, 0, 0, 360},
        {"a rounded shape gets no bars", 359, 200, {358, 200}, 1, 0, 0, 179},
        {"a wider screen", 200, 100, {100, 100, 16, 9}, 1, 0, 12, 50},
        {"larger", 20, 10, {100, 100}, 1, 0, 50, 50},
    };
    for (auto const& c : cases) {
        Frame const fitted = Fit(WithBlueSides(c.width, c.height), c.format, c.mode, c.crop);
        ASSERT_TRUE(fitted) << c.name;
        EXPECT_EQ(fitted->Width(), c.format.width) << c.name;
        EXPECT_NEAR(CountInColumn(fitted, c.format.width / 2, kRed), c.bars, 1) << c.name;
        EXPECT_NEAR(CountInRow(fitted, c.format.height / 2, kGreen), c.middle, 2) << c.name;
    }
}

TEST(FrameTransform, KeepsTimeAndTurnsRowsAround)
{
    Frame const picture = MakePicture(40, 40, [](int32_t, int32_t y) { return y < 20 ? kBlue : kGreen; });
    picture->SetTimeStamp(40);
    picture->SetDuration(20);
    picture->SetDiscontinuity(true);
    // Size 40 needs no scaling and size 30 does, and both have to turn the rows and keep the
    // times.
    for (int32_t size : {40, 30}) {
        Frame const turned = Fit(picture, {size, size, 0, 0, kBgraBottomUp}, 1);
        EXPECT_EQ(turned->TimeStamp(), 40);
        EXPECT_EQ(turned->Duration(), 20);
        EXPECT_TRUE(turned->Discontinuity());
        EXPECT_EQ(ColorAt(turned, 0, 0), kBlue);
        // The first byte belongs to the lowest row, whose pixels have no blue.
        EXPECT_EQ(turned->Data()[0], 0);
    }
    EXPECT_EQ(Fit(picture, {40, 40}, 1)->ContentId(), picture->ContentId());
    // Such a picture would need 2^62 bytes, and the answer has to be an empty pointer.
    EXPECT_FALSE(Fit(picture, {1 << 30, 1 << 30}, 1));
}

TEST(FrameTransform, SeeThroughPixelsKeepTheirColorsToThemselves)
{
    // Half of the pixels are opaque blue and half are fully transparent green. Their average has
    // half the alpha and pure blue; if colours were averaged without regard to alpha, green would
    // seep in.
    Frame const picture = MakePicture(64, 64, [](int32_t x, int32_t y) { return (x + y) % 2 ? kBlue : 0x0000FF00; });
    Frame const smaller = Fit(picture, {20, 20}, 0);
    EXPECT_LE(Difference(ColorAt(smaller, 10, 10), 0x800000FF), 8);
}
