/*
 * Plays short compositions through a video source and checks what a transition does to pictures,
 * sound and length. Each test writes its items as text and opens them with Single; pictures are
 * then read as one list of frames of 40 ms, and sound by Level at a single time. A transition
 * overlaps its two neighbours, so items of 3000, 3000 and 2000 ms with two transitions of 1000 ms
 * last 6000 ms.
 */
#include "tests/support/media/compositions.h"
#include "tests/support/media/fake_video_file.h"

#include <gmock/gmock.h>

namespace {

ComPtr<IKIVXMLVideoSource> Single(const std::string& items)
{
    auto const source = com::Create<CKIVXMLSingleVideoSourceClass>();
    source->SetAdditionalParam(com::Bstr("BaseSource").Get(), com::Variant::Bool(true));
    EXPECT_EQ(Open(source, SingleSource(items)), S_OK);
    return source;
}

// The level of the first samples at a time, from 0 to 30000.
int Level(const ComPtr<IKIVXMLVideoSource>& source, double time)
{
    source->SeekAudio(time);
    auto const block = ReadSound(source, 20);
    // -1 means that no sound came, so a level of 0 is silence that was really delivered.
    return block ? reinterpret_cast<const int16_t*>(block->Samples())[0] : -1;
}

}

TEST(Transition, PlaysTheEndOfOneItemAndTheStartOfTheNext)
{
    auto const source = Single(ColorItem(0x0000FF, 3000) + Transition(1000, 1) + ColorItem(0xFF0000, 3000) +
        Transition(1000, 1) + ColorItem(0x00FF00, 2000));
    auto const frames = ReadAllFrames(source);
    ASSERT_EQ(std::ssize(frames), 6000 / 40);
    // Items have red in the low byte, so 0x0000FF is kRed. The first transition covers frames 50
    // to 74: frame 62 is at 2480 ms, 48 percent through, with 0x84 left of the red and 0x79 of
    // blue.
    struct {
        int frame;
        uint32_t color;
    } const cases[] = {
        {49, kRed}, {50, kRed}, {62, 0xFF840079}, {75, kBlue}, {99, kBlue}, {112, 0xFF007A85}, {125, kGreen}};
    for (auto& c : cases)
        EXPECT_LE(Difference(Color(frames[c.frame]), c.color), 8) << c.frame;
}

TEST(Transition, ShowsTheSideThatExists)
{
    std::string const missing = PictureItem("/nowhere.jpg", 2000);
    auto const source = Single(missing + Transition(1000, 1) + missing + Transition(1000, 1) +
        ColorItem(0x00FF00, 2000) + ColorItem(0xFF0000, 1000));
    auto const frames = ReadAllFrames(source);
    ASSERT_EQ(std::ssize(frames), 5000 / 40);
    // At 1200 ms both sides are missing. At 2480 ms, frame 62, green is the only side there is,
    // and it must not be darkened by mixing it with black.
    EXPECT_EQ(Color(frames[30]), kBlack);
    EXPECT_EQ(Color(frames[62]), kGreen);
    EXPECT_EQ(Color(frames[99]), kGreen);
    EXPECT_EQ(Color(frames[100]), kBlue);
    // The sound goes on too.
    EXPECT_EQ(Level(source, 1500), 0);
    EXPECT_EQ(Level(source, 4900), 0);
}

// A slide on its side leaves room beside it, in its transitions as well.
TEST(Transition, KeepsTheShapeOfSlidesThatAnEffectTurned)
{
    std::string const turned =
        ColorItem(0x0000FF, 3000, "<VideoTransforms><ImageTransform-TransformRotate angle=\"90\"/></VideoTransforms>");
    auto const frames = ReadAllFrames(Single(turned + Transition(1000, 1) + turned));
    ASSERT_EQ(std::ssize(frames), 5000 / 40);
    for (int const frame : {0, 62, 124}) {
        EXPECT_EQ(ColorAt(frames[frame], 16, 0), kRed) << frame;
        EXPECT_EQ(ColorAt(frames[frame], 8, 8), kBlack) << frame;
    }
}

// What a transition played of a clip is not shown again.
TEST(Transition, LetsTheNextClipGoOn)
{
    TemporaryFolder const folder;
    std::string const clip = ClipItem(WriteFakeFile(folder / "clip", 25, 4000, 4000));
    auto const source = Single(clip + Transition(1000, 1) + clip + Transition(1000, 1) + clip);
    auto const frames = ReadAllFrames(source);
    ASSERT_EQ(frames.size(), 250u);
    // The second clip starts at frame 75, under the transition, so frame 100, the first one after
    // it, shows the clip's picture 25 and not 0.
    for (int const frame : {74, 100, 149, 175, 249})
        EXPECT_EQ(Color(frames[frame]), FakeColor(frame < 75 ? frame : frame < 150 ? frame - 75 : frame - 150));
    EXPECT_EQ(Level(source, 4100), FakeSample(1100 * 48));
}

TEST(Transition, PlaysTheSoundThatItsEffectSays)
{
    TemporaryFolder const folder;
    std::string const clip = ClipItem(WriteFakeFile(folder / "clip", 25, 4000, 4000));
    struct {
        int effect;
        double time;
    } const cases[] = {{0, 3100}, {1, 3100}, {2, 3000}, {2, 3250}, {2, 3900}};
    for (auto& c : cases) {
        auto const source = Single(clip + Transition(1000, 1, c.effect) + clip);
        int const outgoing = FakeSample(static_cast<int64_t>(c.time * 48));
        int const incoming = FakeSample(static_cast<int64_t>((c.time - 3000) * 48));
        // Effect 0 keeps the outgoing sound, 1 takes the incoming one, and 2 fades evenly: at 3250
        // ms the weight is 0.25.
        double const weight = c.effect == 0 ? 0 : c.effect == 1 ? 1 : (c.time - 3000) / 1000;
        EXPECT_NEAR(Level(source, c.time), outgoing * (1 - weight) + incoming * weight, 1) << c.effect;
    }
}
