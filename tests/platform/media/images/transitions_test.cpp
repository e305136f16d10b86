/*
 * Runs the transitions that the composer lists between two pictures and checks the ends, the
 * smoothness between them, the mixed colours and pictures of unequal size. Compose takes both
 * frames, a completeness and a transition id, and returns the resulting frame, or null when an
 * input cannot be used. Completeness at or below 0 stands for the first picture, and at or above 1
 * for the second.
 */
#include "tests/support/media/pictures.h"

#include "platform/com/server.h"

#include <gtest/gtest.h>
#include <set>

namespace {

// The mean difference of all bytes.
double MeanDifference(const Frame& a, const Frame& b)
{
    // Both frames need the same data size, since a's size bounds the reads from b, and it must not
    // be zero because it is the divisor.
    double sum = 0;
    for (int32_t i = 0; i < a->DataSize(); i++)
        sum += std::abs(a->Data()[i] - b->Data()[i]);
    return sum / a->DataSize();
}

// The shift goes into blue unmasked, so it must stay within 0 to 255. For shifts 20 and 150 at 90
// by 72, blue differs by 130 and red by 130 or 70, a mean of about 58 over four bytes. A sudden
// cut would therefore break the limit of 7.
Frame Hills(int32_t width, int32_t height, int32_t shift)
{
    return MakePicture(width, height, [=](int32_t x, int32_t y) {
        return kBlack | uint32_t((x + shift) % 200 + 50) << 16 | uint32_t(y % 200) << 8 | uint32_t(shift);
    });
}

}

TEST(Transitions, BeginAndEndWithThePurePictures)
{
    auto const compose = com::Create<ImageCompose3>();
    ASSERT_TRUE(compose);
    Frame const from = Hills(90, 72, 20), to = Hills(90, 72, 150);
    from->SetTimeStamp(1000);
    auto const& all = compose->Transitions();
    EXPECT_GE(all.size(), 40u);
    std::set<int32_t> ids;
    for (auto const& transition : all) {
        SCOPED_TRACE(transition.name);
        EXPECT_TRUE(ids.insert(transition.id).second);
        for (double completeness : {-0.8, 0.0})
            EXPECT_EQ(
                compose->Compose(from.Get(), to.Get(), completeness, transition.id)->ContentId(), from->ContentId());
        for (double completeness : {1.0, 1.8}) {
            Frame const end = compose->Compose(from.Get(), to.Get(), completeness, transition.id);
            EXPECT_EQ(end->ContentId(), to->ContentId());
            // The content comes from the second picture, but the time stamp is still that of the
            // first.
            EXPECT_EQ(end->TimeStamp(), 1000);
        }
        // No jump at either end, nor on the way.
        Frame before = from;
        for (int step = 0; step <= 200; step++) {
            // Exactly 0 and 1 would hand back the pure pictures, so the first and last steps stay
            // just inside to test the transition's own drawing there.
            double const completeness = step == 0 ? 0.0005 : step == 200 ? 0.9995 : step / 200.0;
            Frame const frame = compose->Compose(from.Get(), to.Get(), completeness, transition.id);
            ASSERT_TRUE(frame);
            EXPECT_LT(MeanDifference(before, frame), 7) << completeness;
            EXPECT_EQ(ColorAt(frame, 45, 36) >> 24, 255u) << completeness;
            before = frame;
        }
        EXPECT_LT(MeanDifference(before, to), 7);
    }
}

TEST(Transitions, MixColors)
{
    auto const compose = com::Create<ImageCompose3>();
    struct {
        int32_t id;
        double completeness;
        uint32_t from, to, expected;
    } const cases[] = {
        {1, 0.25, kBlack, kWhite, 0xFF404040},
        {1, 0.5, kRed, kBlue, 0xFF800080},
        // A clear pixel has no colour to give.
        {1, 0.5, 0x0000FF00, kRed, 0x80FF0000},
        {2, 0.25, kWhite, kRed, kGray},
        {2, 0.5, kWhite, kRed, kBlack},
        // None, and one that nobody knows.
        {0, 0.4, kRed, kBlue, kRed},
        {-1, 0.6, kRed, kBlue, kBlue},
        {987654, 0.5, kRed, kBlue, 0xFF800080},
    };
    // White over black at 0.25 gives 63.75, rounded to 0x40. Id 2 passes through black: white is
    // half dark at 0.25 and black at 0.5. The unknown id 987654 gives the same even mix as id 1.
    for (auto const& c : cases) {
        Frame const from = MakePicture(33, 7, c.from), to = MakePicture(33, 7, c.to);
        Frame const mixed = compose->Compose(from.Get(), to.Get(), c.completeness, c.id);
        EXPECT_LE(Difference(ColorAt(mixed, 32, 6), c.expected), 1) << c.id << " " << c.completeness;
    }
}

TEST(Transitions, TakePicturesThatDoNotMatch)
{
    auto const compose = com::Create<ImageCompose3>();
    Frame const from = MakePicture(64, 48, kRed);
    Frame const upside_down = MakePicture(30, 90, [](int32_t, int32_t y) { return y < 45 ? kBlue : kGreen; });
    // Bottom-up order turns the stored rows over, so the green ones, stored last, come out on top.
    // That is why (10, 10) must be green at the end.
    upside_down->SetColorSpace(kBgraBottomUp);
    for (auto const& transition : compose->Transitions()) {
        for (double completeness : {0.3, 0.7, 1.0}) {
            Frame const frame = compose->Compose(from.Get(), upside_down.Get(), completeness, transition.id);
            ASSERT_TRUE(frame) << transition.name;
            EXPECT_EQ(frame->Width(), 64);
            if (completeness == 1) {
                EXPECT_EQ(ColorAt(frame, 10, 10), kGreen) << transition.name;
            }
        }
        // Pictures too small for any shape.
        Frame const dot = MakePicture(1, 1, kRed);
        EXPECT_TRUE(compose->Compose(dot.Get(), from.Get(), 0.5, transition.id)) << transition.name;
    }
    EXPECT_FALSE(compose->Compose(from.Get(), nullptr, 0.5, 1));
    // A frame just created, with no picture put into it, is refused with null like a null pointer.
    EXPECT_FALSE(compose->Compose(media::Copy(from).Get(), com::Create<CKIVUncompressedVideoFrame>().Get(), 0.5, 1));
}
