/*
 * Sends small bitmaps through byte arrays, SAFEARRAYs, video frames, JPEG and PNG and compares
 * what comes back. The two pixels differ in colour and alpha, so swapped rows or lost transparency
 * show up.
 */
#include "common/windows/kivgraphics.h"

#include <gmock/gmock.h>
#include <memory>

namespace KIVUTILS {
namespace {

using testing::ElementsAre;
using Image = std::unique_ptr<SAFEARRAY, decltype(&SafeArrayDestroy)>;

// Two pixels above one another; the lower one is half transparent.
TBitmap TwoPixels()
{
    // Bitmap colours are multiplied by alpha: red 0x80 at alpha 0x80 is full red, which leaves as
    // 255 in the byte array.
    TBitmap bitmap(1, 2);
    bitmap.Row(0)[0] = 0xFF030201;
    bitmap.Row(1)[0] = 0x80800000;
    return bitmap;
}

TEST(WindowPictures, ColoursAreMixed)
{
    // Sums are held within 0 to 255: 250 + 10 gives 255, 10 - 20 gives 0.
    EXPECT_EQ(ColorChannelsChange(ui::Rgb(250, 10, 0), 10, -20, 5), ui::Rgb(255, 0, 5));
    // The mean is rounded down: (255 + 0) / 2 is 127.
    EXPECT_EQ(ColorChannelsCombine(ui::Rgb(255, 0, 1), ui::Rgb(0, 0, 2)), ui::Rgb(127, 0, 1));
    EXPECT_EQ(ColorChannelsCombine(ui::clWindow, ui::clBlack), ui::Rgb(127, 127, 127));
}

TEST(WindowPictures, GoIntoBytesAndArraysAndBack)
{
    // The lower row comes first, each pixel as blue, green, red, alpha.
    EXPECT_THAT(BitmapToByteArray(TwoPixels()), ElementsAre(0, 0, 255, 128, 1, 2, 3, 255));
    Image const image(BitmapToSafeArray(TwoPixels()), SafeArrayDestroy);
    EXPECT_EQ(SafeArrayToBitmap(image.get()), TwoPixels());

    int32_t width = 7;
    int32_t height = 7;
    EXPECT_TRUE(GetImageSize(image.get(), width, height));
    EXPECT_EQ(width, 7);
    EXPECT_EQ(height, 2);
    Image const other(SafeArrayCreate(VT_UI1, {3, 1, 2}), SafeArrayDestroy);
    EXPECT_TRUE(SafeArrayToBitmap(other.get()).Empty());
    EXPECT_TRUE(SafeArrayToBitmap(nullptr).Empty());
    EXPECT_TRUE(BitmapToByteArray(TBitmap()).empty());
}

TEST(WindowPictures, GoIntoFramesAndBack)
{
    for (bool flipped : {false, true}) {
        auto const frame = FR3::BitmapToVideoData(TwoPixels(), flipped, true);
        // Blue is 0 in the lower pixel and 1 in the upper, so this byte tells which row comes
        // first.
        EXPECT_EQ(frame->Data()[flipped ? 0 : 4], 0);
        EXPECT_EQ(FR3::VideoDataToBitmap(frame.Get()), TwoPixels());
        auto const opaque = FR3::VideoDataToBitmap(FR3::BitmapToVideoData(TwoPixels(), flipped, false).Get());
        EXPECT_EQ(opaque.Pixel(0, 1), 0xFFFF0000);
    }
    EXPECT_FALSE(FR3::BitmapToVideoData(TBitmap(), true, false));
    EXPECT_TRUE(FR3::VideoDataToBitmap(nullptr).Empty());
}

TEST(WindowPictures, GoIntoPhotos)
{
    TBitmap grey(20, 10);
    // Fills all 20 * 10 pixels at once, which relies on rows lying one after another.
    std::fill_n(grey.Row(0), 200, 0xFF808080);
    TBitmap const photo = JpegToBitmap(BitmapToJpeg(grey));
    ASSERT_EQ(photo.Size(), grey.Size());
    EXPECT_EQ(photo.Pixel(5, 5), 0xFF808080);
    EXPECT_EQ(PNGToBitmap(BitmapToPNG(TwoPixels())), TwoPixels());
    for (auto const& nothing : {BitmapToJpeg({}), BitmapToPNG({})})
        EXPECT_TRUE(JpegToBitmap(nothing).Empty());
}

}
}
