/*
 * Pictures are encoded in four separate segments, the packets go straight into a writer for
 * compressed video, and the numbers read back from the finished file must run on without a gap.
 * Packets are drained while a segment is being filled and once more after its last picture, and
 * their times are moved so that the segments lie one behind the other.
 */
#include "tests/support/media/media_files.h"

namespace media {
namespace {

TEST(VideoEncoder, MakesSegmentsThatJoinWithoutASeam)
{
    auto const h264 = com::Create<CKIVH264VideoFormat>();
    h264->SetWidth(320);
    h264->SetHeight(240);
    h264->SetFrameRate(29.97);
    struct {
        ComPtr<IKIVVideoFormat> format;
        const char* name;
    } const cases[] = {{DvdVideoFormat(TvSystem::Pal, 4, 3), "joined.mpg"},
        {DvdVideoFormat(TvSystem::Ntsc, 16, 9), "joined.ts"}, {h264, "joined.mov"}};
    for (auto& c : cases) {
        base::TempFolder const folder;
        auto const writer = com::Create<CVideoFileWriter3>();
        writer->SetCompressedVideo(true);
        writer->SetVideoFormat(c.format.Get());
        ASSERT_EQ(writer->Open((folder.Location() / c.name).native()), S_OK);

        auto const encoder = com::Create<CVideoEncoder>();
        ASSERT_EQ(encoder->SetFormat(c.format.Get()), S_OK);
        int number = 0;
        // Even the segment of a single picture has to begin with a key frame.
        for (int length : {73, 1, 20, 58}) {
            int const begin = number;
            bool first = true;
            ASSERT_EQ(encoder->BeginSegment(), S_OK);
            auto const pass_on = [&] {
                while (auto const frame = encoder->NextFrame()) {
                    EXPECT_TRUE(frame->KeyFrame() || !first);
                    first = false;
                    // Times start at zero in each segment: at 25 pictures a second the third
                    // begins with picture 74, so 2960 ms are added.
                    frame->SetTimeStamp(frame->TimeStamp() + begin * 1000 / c.format->FrameRate());
                    ASSERT_EQ(writer->WriteVideo(frame.Get()), S_OK);
                }
            };
            for (; number < begin + length; number++) {
                auto const frame = NumberedFrame(number, c.format->Width(), c.format->Height());
                ASSERT_EQ(encoder->Encode(frame.Get()), S_OK);
                pass_on();
            }
            // Null says that no more pictures come, so those still held back can be fetched before
            // the segment is closed.
            ASSERT_EQ(encoder->Encode(nullptr), S_OK);
            pass_on();
            encoder->EndSegment();
        }
        ASSERT_EQ(writer->Finish(), S_OK);

        std::vector<int> expected(number);
        std::iota(expected.begin(), expected.end(), 0);
        EXPECT_EQ(NumbersIn(folder.Location() / c.name), expected) << c.name;
    }
}

}
}
