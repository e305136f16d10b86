/*
 * Builds small frames and silent audio by hand and checks what comes back, then checks the disc
 * estimates. Frames hand out their pixels with the lowest row first, four bytes to a pixel. Each
 * size estimate for a whole disc is fed to its counterpart, which has to return the video bitrate
 * that went in.
 */
#include "pictoreel/utils/mediautils.h"

#include <gmock/gmock.h>

namespace FR3 {

TEST(MediaUtils, TurnPicturesIntoBytesAndBack)
{
    // Two rows of three pixels, the upper one first.
    std::vector<uint8_t> const rows = {
        1, 2, 3, 255, 4, 5, 6, 255, 7, 8, 9, 255, 10, 11, 12, 0, 13, 14, 15, 255, 16, 17, 18, 255};
    // A row is 3 pixels of 4 bytes, so the lower row starts at byte 12; here it comes first.
    std::vector<uint8_t> flipped(rows.begin() + 12, rows.end());
    flipped.insert(flipped.end(), rows.begin(), rows.begin() + 12);

    auto const frame = ByteArrayToVideoData(rows.data(), 3, 2, false);
    ASSERT_TRUE(frame);
    ComPtr<Frame> holder;
    const uint8_t* bytes = nullptr;
    int32_t width = 0, height = 0;
    ASSERT_TRUE(VideoDataToByteArray(frame.Get(), holder, bytes, width, height));
    EXPECT_EQ(width, 3);
    EXPECT_EQ(height, 2);
    EXPECT_EQ(std::vector(bytes, bytes + 24), flipped);

    // With true the bytes count as lying lowest row first already, so they come back unchanged.
    auto const again = ByteArrayToVideoData(flipped.data(), 3, 2, true);
    ASSERT_TRUE(VideoDataToByteArray(again.Get(), holder, bytes, width, height));
    EXPECT_EQ(std::vector(bytes, bytes + 24), flipped);

    EXPECT_FALSE(ByteArrayToVideoData(nullptr, 0, 5, true));
    EXPECT_FALSE(VideoDataToByteArray(nullptr, holder, bytes, width, height));
}

TEST(MediaUtils, MakeFramesAndSilence)
{
    auto const frame = CreateVideoData(4, 2, 16, 9);
    EXPECT_TRUE(SetTimeData(frame.Get(), 40, 20));
    // A duration of -1 leaves the old one in place: the time moves to 80 and the 20 stays.
    EXPECT_TRUE(SetTimeData(frame.Get(), 80, -1));
    auto const red = FillMediaDataByColor(0x0000FF, frame.Get());
    EXPECT_THAT(std::vector(red->Data(), red->Data() + 4), testing::ElementsAre(0, 0, 255, 0));
    EXPECT_EQ(red->TimeStamp(), 80);
    EXPECT_EQ(red->Duration(), 20);
    EXPECT_FALSE(SetTimeData(nullptr, 0, 0));

    auto const small = TransformVideoData(2, 2, frame.Get());
    EXPECT_EQ(small->Width(), 2);

    auto const audio = CreateAudioData(48000, 16, 2, 20.5);
    // 48000 samples a second over 20.5 ms make 984.
    EXPECT_EQ(audio->SampleCount(), 984);
    EXPECT_EQ(audio->Duration(), 20.5);
    EXPECT_FALSE(CreateAudioData(48000, 16, 2, -1));
}

TEST(MediaUtils, EstimateDiscs)
{
    double const dvd = EstimateDVDSize(6'000'000, 192'000, 25, 60'000);
    // The streams alone take (6,000,000 + 192,000) * 60 / 8 = 46,440,000 bytes; the estimate lies
    // about 2.2% above that.
    EXPECT_NEAR(dvd, 47'475'734.4, 0.1);
    EXPECT_NEAR(EstimateDVDVideoBitrate(dvd, 25, 60'000, 192'000), 6'000'000, 1);

    double const blu_ray = EstimateBluRaySize(20'000'000, 24, 20, 2, 48000, 60'000);
    // Samples of 20 bits take as much room as samples of 24.
    EXPECT_EQ(blu_ray, EstimateBluRaySize(20'000'000, 24, 24, 2, 48000, 60'000));
    EXPECT_NEAR(EstimateBluRayVideoBitrate(blu_ray, 60'000, 24, 20, 2, 48000), 20'000'000, 1);
    // Sound alone, at a frame rate and bitrate that weigh next to nothing.
    EXPECT_NEAR(EstimateBluRaySize(0, 1e-9, 16, 2, 48000, 1000), 242'921.74 * 1.002, 0.01);
}

}
