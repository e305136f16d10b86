/*
 * Runs picture effects and transitions, described in XML, on small made-up pictures and checks
 * single pixels, sums of brightness or whole frames. Many tests go through Apply, which loads the
 * XML into the fixture's transforms object and then asks for the frame at a time in milliseconds;
 * loading has to come first. The first source is the picture to work on, and transitions take
 * further ones. Where threads are at work, each makes a transforms object of its own and shares
 * just the source pictures.
 */
#include "tests/support/media/pictures.h"

#include "pictoreel/timeline/sources/effect_catalog.h"
#include "platform/com/server.h"
#include "platform/media/images/effects/effect.h"

#include <algorithm>
#include <future>
#include <gtest/gtest.h>
#include <map>
#include <random>
#include <set>
#include <thread>

namespace {

class EffectsTest : public testing::Test {
protected:
    // The XML is loaded anew with each call, but into the same object. Whatever that object keeps
    // from an earlier call is therefore still there, which the test on still pictures relies on.
    Frame Apply(const std::string& effects, const Frame& picture, double ms = 0)
    {
        EXPECT_TRUE(transforms->SetXml("<VideoTransforms>" + effects + "</VideoTransforms>")) << effects;
        return Transform(ms, {picture});
    }
    Frame Transform(double ms, const std::vector<Frame>& sources) { return transforms->Transform(ms, sources); }

    // GoogleTest makes a new fixture for each test, so effects do not pass from one test to the
    // next, though they do from one case to the next within a test.
    ComPtr<IImageTransforms> const transforms = com::Create<ImageTransforms>();
};

std::string Timed(const std::string& effect, const std::string& timeline)
{
    // The closing tag needs the name without its attributes, so the text is cut at the first
    // space. If there is none, find returns npos and substr takes the whole text.
    return "<" + effect + "><timeline " + timeline + "/></" + effect.substr(0, effect.find(' ')) + ">";
}

// Elements of the picture effects that an album may have.
std::vector<std::string> EffectsOfAlbums()
{
    std::vector<std::string> elements;
    // The ids are tried one by one from 0 to 999, and names that do not begin with Image are left
    // out. An effect with a higher id would not be tested.
    for (int32_t id = 0; id < 1000; id++) {
        std::string const element = TimeLineEditing::EffectCatalog::GetElementName(id);
        if (element.starts_with("Image"))
            elements.push_back(element);
    }
    return elements;
}

}

// An element that is not known is passed over in silence.
TEST_F(EffectsTest, KnowsTheEffectsOfAlbums)
{
    // Without this check an empty catalogue would let the loop below pass with nothing tested.
    EXPECT_GT(EffectsOfAlbums().size(), 60u);
    for (const std::string& element : EffectsOfAlbums())
        EXPECT_TRUE(images::FindEffect(element)) << element;
}

TEST_F(EffectsTest, UnderstandsTheTextsOfAlbumsAndPreviews)
{
    // Elements that are unknown do not make the text invalid; they merely do not count. Copying
    // and clearing do not count either, so the fourth case has one effect. A refused text leaves
    // no effects behind, not even those of the case before it, and a text that declares entities
    // is refused.
    struct {
        const char* xml;
        bool accepted;
        int32_t count;
    } const cases[] = {
        {"<VideoTransforms/>", true, 0},
        {"<transforms><ImageTransform-AdjustInvert/><ImageTransform-AdjustSepia/></transforms>", true, 2},
        {"<InitialVideoTransforms><ImageTransform-Unheard/><ImagePaint-DrawPuzzle/></InitialVideoTransforms>", true, 0},
        {"<VideoTransforms><ImageCopy/><ImageTransform-AdjustInvert/><ImageClear/></VideoTransforms>", true, 1},
        {"<VideoCompose Time='1000' effectid='1'/>", true, 1},
        {"<transforms><ImageCompose-Render effectid='1'/></transforms>", true, 1},
        {"<AudioTransforms/>", false, 0},
        {"<VideoTransforms>", false, 0},
        {"", false, 0},
        {"<!DOCTYPE a [<!ENTITY b 'c'>]><VideoTransforms>&b;</VideoTransforms>", false, 0},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(transforms->SetXml(c.xml), c.accepted) << c.xml;
        EXPECT_EQ(transforms->EffectsCount(), c.count) << c.xml;
    }
}

TEST_F(EffectsTest, ChangesColors)
{
    // Values are mostly per cent: -25 takes 64 from the 128 of gray and leaves 0x40. Contrast 50
    // doubles the distance from the middle, so 160 becomes 128 + 2 * 32 = 192, or 0xC0. Gamma 2
    // takes the square root of 64/255, which is about a half. Green turns into 0xB6 because it has
    // about 71.5 per cent of the brightness. Filters that look for differences find none in a
    // plain picture and give black or gray.
    struct {
        const char* effect;
        uint32_t from, to;
    } const cases[] = {
        {"AdjustBrightness value='100'", kBlack, kWhite},
        {"AdjustBrightness value='-25'", kGray, 0xFF404040},
        {"AdjustContrast value='-100'", kWhite, kGray},
        {"AdjustContrast value='50'", 0xFFA0A0A0, 0xFFC0C0C0},
        {"AdjustGamma value='2'", 0xFF404040, kGray},
        {"AdjustHue value='120'", kGray, kGray},
        {"AdjustSaturation value='-100'", kGreen, 0xFFB6B6B6},
        {"AdjustGrayscale", kGreen, 0xFFB6B6B6},
        {"AdjustSepia", kWhite, 0xFFFFFFEF},
        {"AdjustInvert", kRed, 0xFF00FFFF},
        {"AdjustInvert", 0x40FF0000, 0x4000FFFF},
        {"AdjustBrightnessEx value='100'", kWhite, kWhite},
        {"AdjustTemperature value='100'", kWhite, 0xFFFFFFB3},
        {"AdjustColorize color='65280'", 0xFFBFBFBF, kGreen},
        {"AdjustPosterize value='2'", 0xFF7F7F7F, kBlack},
        {"AdjustThreshold value='40'", kGray, kWhite},
        {"AdjustEqualize", kBlack, kGray},
        {"AdjustAutocontrast", 0xFF405060, 0xFF405060},
        {"AdjustAutolevels", kRed, kRed},
        {"EffectGrayOut value='100'", kRed, 0xFFBFBFBF},
        {"FilterSobel", kRed, kBlack},
        {"FilterCanny", kRed, kBlack},
        {"FilterHipass", kRed, kGray},
        {"EffectEmboss", kRed, kGray},
        {"EffectMedian", kRed, kRed},
        {"EffectMosaic", kRed, kRed},
        {"EffectDiffuse", kRed, kRed},
        {"EffectMotionBlur angle='30'", kRed, kRed},
        {"EffectDeinterlace", kRed, kRed},
        {"TransformTwirl", kRed, kRed},
        {"EffectBlur value='100'", kRed, kRed},
        {"EffectSharpen value='100'", kRed, kRed},
        {"TransformZoom rect-left='0.4'", kRed, kRed},
    };
    for (auto const& c : cases) {
        Frame const changed = Apply("<ImageTransform-" + std::string(c.effect) + "/>", MakePicture(37, 20, c.from));
        // This is the last pixel of the picture, where a filter looks for neighbours beyond the
        // right and lower edges. A filter that took those for black would darken it.
        EXPECT_LE(Difference(ColorAt(changed, 36, 19), c.to), 1) << c.effect;
    }
}

TEST_F(EffectsTest, MovesPictures)
{
    Frame const quarters = MakePicture(
        80, 40, [](int32_t x, int32_t y) { return y < 20 ? (x < 40 ? kRed : kGreen) : (x < 40 ? kBlue : kWhite); });
    // A turn by 90 degrees goes clockwise: the blue quarter at the bottom left comes to the top
    // left, and the picture is 40 wide. 540 degrees are one whole turn and a half, so white and
    // red change places. At 60 degrees the size stays, and the corners that the picture no longer
    // covers are black. A resize width of -1 keeps the width, and an image that cannot be found
    // leaves the picture as it was.
    struct {
        const char* effect;
        int32_t width;
        uint32_t top_left, bottom_right;
    } const cases[] = {
        {"ImageTransform-TransformFlip", 80, kBlue, kGreen},
        {"ImageTransform-TransformMirror", 80, kGreen, kBlue},
        {"ImageTransform-TransformRotate angle='90'", 40, kBlue, kGreen},
        {"ImageTransform-TransformRotate angle='-90'", 40, kGreen, kBlue},
        {"ImageTransform-TransformRotate angle='540'", 80, kWhite, kRed},
        {"ImageTransform-TransformRotate angle='60'", 80, kBlack, kBlack},
        {"ImageTransform-TransformZoom rect-left='0.5' rect-bottom='0.5'", 80, kGreen, kGreen},
        {"ImageTransform-TransformShift x='0.5'", 80, kBlack, kBlue},
        {"ImageTransform-TransformSkew value='100'", 80, kBlack, kBlack},
        {"ImageTransform-TransformRotateSpecial angle='90'", 80, kBlue, kGreen},
        {"ImageTransform-TransformSphere value='100'", 80, kRed, kWhite},
        {"ImageTransform-EffectMaximal", 80, kRed, kWhite},
        {"ImageTransform-TransformResize width='20' height='10' type='1'", 20, kRed, kWhite},
        {"ImageTransform-TransformResize width='-1' height='10' type='1'", 80, kRed, kWhite},
        {"ImagePaint-DrawBorder width='0.1' color='65280'", 80, kGreen, kGreen},
        {"ImagePaint-DrawImageFromFile image-path='/none.png'", 80, kRed, kWhite},
    };
    for (auto const& c : cases) {
        Frame const moved = Apply("<" + std::string(c.effect) + "/>", quarters);
        ASSERT_EQ(moved->Width(), c.width) << c.effect;
        // Both points lie one pixel in from the corner, and a difference of 2 is allowed for
        // rounding.
        EXPECT_LE(Difference(ColorAt(moved, 1, 1), c.top_left), 2) << c.effect;
        EXPECT_LE(Difference(ColorAt(moved, moved->Width() - 2, moved->Height() - 2), c.bottom_right), 2) << c.effect;
    }
}

TEST_F(EffectsTest, ActsWithinItsTimeAndGrowsAndFades)
{
    std::string const effect =
        Timed("ImageTransform-AdjustBrightness value='100'", "begin='1000' end='3000' fadein='1000' fadeout='500'");
    Frame const black = MakePicture(8, 8, kBlack);
    // The effect grows from 1000 to 2000 ms and fades from 2500 to 3000 ms, so it has half its
    // strength, 128, at 1500 and at 2750. At its end it is already gone.
    struct {
        double ms;
        int brightness;
    } const cases[] = {{0, 0}, {999, 0}, {1000, 0}, {1500, 128}, {2000, 255}, {2500, 255}, {2750, 128}, {3000, 0}};
    for (auto c : cases) {
        Frame const frame = Apply(effect, black, c.ms);
        EXPECT_NEAR(ColorAt(frame, 4, 4) & 255, c.brightness, 1) << c.ms;
        // Where the effect does nothing, the very frame that was handed in has to come back, not a
        // copy of it.
        EXPECT_EQ(frame == black, c.brightness == 0) << c.ms;
    }
    // Half of a turn upside down shows the picture from its side.
    Frame const wide = MakePicture(80, 40, kRed);
    // Half of 180 degrees is 90. The picture of 80x40 then stands 40 wide in the middle, from
    // column 20 to 60, so column 5 is bare and column 40 is covered up to the top.
    Frame const half = Apply(Timed("ImageTransform-TransformRotate angle='180'", "end='9' completeness='0.5'"), wide);
    EXPECT_EQ(ColorAt(half, 5, 20), kBlack);
    EXPECT_EQ(ColorAt(half, 40, 2), kRed);
    // What is done to a loaded picture knows no time.
    transforms->SetXml("<InitialVideoTransforms>" + effect + "</InitialVideoTransforms>");
    EXPECT_EQ(ColorAt(Transform(0, {black}), 4, 4), kWhite);
}

TEST_F(EffectsTest, StaysWithinItsMask)
{
    // Points are fractions of the picture, here of 100 pixels. Type 3 is a rectangle from 10, 20
    // to 50, 90. Type 5 is an ellipse with radius 40 around 50, 50: the point 14, 14 is about 51
    // away from the middle and so outside, though within the ellipse's frame. Type 7 is a polygon,
    // here the upper left triangle. An inside of -1 means that there is no such point to check.
    struct {
        const char* mask;
        int32_t inside[2];
        int32_t outside[2];
    } const cases[] = {
        {"mask-type='3' mask-points='0.100000 0.200000 0.500000 0.900000'", {11, 21}, {9, 50}},
        {"mask-type='5' mask-points='0.1 0.1 0.9 0.9'", {50, 12}, {14, 14}},
        {"mask-type='7' mask-points='0.000000 0.000000 1.000000 0.000000 0.000000 1.000000 '", {30, 30}, {70, 70}},
        {"mask-type='7' mask-points=''", {-1, 0}, {50, 50}},
    };
    Frame const red = MakePicture(100, 100, kRed);
    for (auto const& c : cases) {
        // The original is set aside under index 10, the picture at index 0 is inverted, and the
        // masked copy then brings the original back to 0. That copy works outside the mask, so the
        // effect remains visible inside it.
        Frame const frame = Apply("<ImageCopy index-from='0' index-to='10'/><ImageTransform-AdjustInvert/>"
                                  "<ImageCopy index-from='10' index-to='0' metric='3' " +
                std::string(c.mask) + "/><ImageClear index='10'/>",
            red);
        if (c.inside[0] >= 0) {
            EXPECT_EQ(ColorAt(frame, c.inside[0], c.inside[1]), 0xFF00FFFF) << c.mask;
        }
        EXPECT_EQ(ColorAt(frame, c.outside[0], c.outside[1]), kRed) << c.mask;
    }
}

TEST_F(EffectsTest, ShowsATurnedPictureWithinAMask)
{
    Frame const halves = MakePicture(100, 50, [](int32_t x, int32_t) { return x < 50 ? kRed : kGreen; });
    Frame const frame = Apply("<ImageCopy index-from='0' index-to='10'/><ImageTransform-TransformRotate angle='90'/>"
                              "<ImageCopy index-from='10' index-to='0' mask-type='3' mask-points='0.2 0 0.8 1'/>",
        halves);
    ASSERT_EQ(frame->Width(), 100);
    // The mask covers columns 20 to 80; at 10 and 90 the original shows. Inside, the turned
    // picture has red above and green below. It was 50x100 and has to fit into 50 rows, which
    // makes it 25 wide around column 50, so column 30 lies beside it and is black.
    struct {
        int32_t x, y;
        uint32_t color;
    } const cases[] = {{10, 25, kRed}, {30, 25, kBlack}, {50, 5, kRed}, {50, 45, kGreen}, {90, 25, kGreen}};
    for (auto& c : cases)
        EXPECT_LE(Difference(ColorAt(frame, c.x, c.y), c.color), 2) << c.x << ' ' << c.y;
}

// Seen through glass, each part of a picture stays recognisable: nothing is mirrored, and no pixel becomes a smear.
TEST_F(EffectsTest, BendsPicturesWithoutSmears)
{
    // Red rises by one with each column, from 20 to 219, so the colour of a pixel tells which
    // column it came from.
    Frame const ramp = MakePicture(200, 200, [](int32_t x, int32_t) { return 0xFF000000 | uint32_t(x + 20) << 16; });
    for (const char* glass : {"Sphere", "Cylinder", "Wave", "Ripple"}) {
        for (int const value : {-100, -50, 50, 100}) {
            std::string const effect =
                "<ImageTransform-Transform" + std::string(glass) + " value='" + std::to_string(value) + "'/>";
            Frame const bent = Apply(effect, ramp);
            // Tells how many columns of the original lie between two pixels that are 10 apart. An
            // unbent picture gives 10; a negative number would mean that it is mirrored, and 0
            // that one column is smeared over all ten. The limits of 3 and 25 leave room for
            // bending.
            auto const step = [&](int32_t x, int32_t y) {
                return int(ColorAt(bent, x + 10, y) >> 16 & 255) - int(ColorAt(bent, x, y) >> 16 & 255);
            };
            for (int32_t const y : {30, 100, 185}) {
                for (int32_t x = 0; x < 190; x += 10)
                    EXPECT_TRUE(step(x, y) >= 3 && step(x, y) <= 25) << effect << x << ' ' << y << ": " << step(x, y);
            }
            // The middle of a lens comes nearer, or goes farther away.
            if (glass == std::string("Sphere") || glass == std::string("Cylinder")) {
                // Where the picture is enlarged, ten pixels show fewer than ten columns of the
                // original. Positive values have to enlarge the middle and negative ones must not.
                EXPECT_EQ(step(95, 100) < 10, value > 0) << effect;
            }
        }
    }
}

TEST_F(EffectsTest, ChoosesAmongNeighbours)
{
    // The generator keeps its default seed, so the picture is the same in each run.
    std::minstd_rand random;
    std::vector<int> gray(9 * 7);
    std::ranges::generate(gray, [&] { return int(random() % 256); });
    Frame const picture =
        MakePicture(9, 7, [&](int32_t x, int32_t y) { return 0x40000000u | uint32_t(gray[y * 9 + x] * 0x010101); });
    // The rank is the place among the nine sorted values: 0 is the smallest, 4 the middle one and
    // 8 the largest.
    for (auto [name, rank] : {std::pair("Minimal", 0), {"Median", 4}, {"Maximal", 8}}) {
        Frame const changed = Apply("<ImageTransform-Effect" + std::string(name) + "/>", picture);
        for (int32_t y = 0; y < 7; y++) {
            for (int32_t x = 0; x < 9; x++) {
                std::vector<int> around;
                // i / 3 - 1 and i % 3 - 1 run through the rows and columns from -1 to 1. Clamping
                // repeats the border pixels, so for the corner at 0, 0 that pixel itself counts
                // four times, and the effects have to do the same.
                for (int i = 0; i < 9; i++)
                    around.push_back(gray[std::clamp(y + i / 3 - 1, 0, 6) * 9 + std::clamp(x + i % 3 - 1, 0, 8)]);
                std::ranges::sort(around);
                EXPECT_EQ(ColorAt(changed, x, y), 0x40000000u | uint32_t(around[rank] * 0x010101)) << name << x << y;
            }
        }
    }
}

TEST_F(EffectsTest, StainedGlassLetsTheLightThrough)
{
    Frame const gray = MakePicture(360, 288, kGray);
    for (int const value : {0, 20, 50, 100}) {
        Frame const glass = Apply("<ImageTransform-EffectGlassMosaic value='" + std::to_string(value) + "'/>", gray);
        double sum = 0;
        // One channel is enough for the mean of a gray picture. It has to lie between 108 and 120
        // for each strength, so bigger or smaller pieces of glass must not make the picture
        // darker.
        for (int32_t i = 0; i < glass->DataSize(); i += 4)
            sum += glass->Data()[i];
        EXPECT_NEAR(sum / (glass->DataSize() / 4), 114, 6) << value;
    }
}

TEST_F(EffectsTest, PlaysTransitions)
{
    Frame const black = MakePicture(16, 16, kBlack), white = MakePicture(16, 16, kWhite);
    // The transition leads from the second source, black, to the third, white.
    std::vector<Frame> const sources{black, black, white};
    // The transition lasts 1000 ms, so at 250 a quarter of 255, about 64, is reached. Beyond its
    // end it stays on the new picture.
    transforms->SetXml("<VideoCompose Time=\"1000\" effectid=\"1\" AudioEffectID=\"2\"/>");
    for (auto [ms, expected] : {std::pair(0.0, 0), {250.0, 64}, {500.0, 128}, {1000.0, 255}, {1200.0, 255}})
        EXPECT_NEAR(ColorAt(Transform(ms, sources), 3, 3) & 255, expected, 1) << ms;

    // With a timeline the fade-in drives the transition: it is half done at 30 of 60 ms and
    // complete from 60 on. At 80 the element ends, and the old picture is back.
    transforms->SetXml("<transforms><ImageCompose-Render effectid=\"1\" tileswidth=\"1\" tilesheight=\"1\"> <timeline "
                       "type=\"1\" begin=\"0\" end=\"80\" fadein=\"60\" fadeout=\"0\" completeness=\"1.0\" />"
                       "</ImageCompose-Render></transforms>");
    for (auto [ms, expected] : {std::pair(-10.0, 0), {0.0, 0}, {30.0, 128}, {60.0, 255}, {79.0, 255}, {80.0, 0}})
        EXPECT_NEAR(ColorAt(Transform(ms, sources), 3, 3) & 255, expected, 1) << ms;
    // With one source there is nothing to lead over to, and that source itself comes back.
    EXPECT_EQ(Transform(30, {black}), black);
}

TEST_F(EffectsTest, WorksOnceForAStillPictureAndNeverWritesToIt)
{
    Frame const picture = MakePicture(32, 32, kRed);
    uint64_t const id = picture->ContentId();
    std::string const effects = "<ImageTransform-AdjustSepia/>" +
        Timed("ImagePaint-DrawAnimatedText text='A' animation-fadein='1'", "begin='0' end='900' fadein='100'");
    // At 200 and at 240 ms the text has finished fading in, so both times give the same picture.
    // The content id shows whether the work was done again: a new result would have a new id.
    Frame const first = Apply(effects, picture, 200);
    Frame const later = media::Copy(picture);
    later->SetTimeStamp(240);
    Frame const second = Apply(effects, later, 240);
    EXPECT_NE(first->ContentId(), id);
    EXPECT_EQ(second->ContentId(), first->ContentId());
    // The result is used again, but its time must be that of the frame just handed in.
    EXPECT_EQ(second->TimeStamp(), 240);
    EXPECT_EQ(picture->ContentId(), id);
    // The caller may draw on what it got.
    media::Target(*second).Row(0)[0] ^= 1;
    // The same contents as at first have to come back, not those that the caller has just changed.
    // The result that is kept must therefore be out of reach of somebody who draws on a delivered
    // frame.
    EXPECT_EQ(Apply(effects, later, 240)->ContentId(), first->ContentId());
}

// Several threads render parts of one film, and a viewer jumps to and fro in it.
TEST_F(EffectsTest, ShowsTheSameAtTheSameTimeAndMovesOnlyWhatMust)
{
    Frame const picture = MakePicture(90, 60, [](int32_t x, int32_t y) {
        return 0xFF000000 | uint32_t(x * 2) << 16 | uint32_t(y * 4) << 8 | ((x / 15 + y / 15) % 2 ? 200 : 40);
    });
    auto const bytes = [](const Frame& frame) { return std::string(frame->Data(), frame->Data() + frame->DataSize()); };
    struct {
        const char* name;
        bool moves;
    } const cases[] = {{"Glass", false}, {"GlassMosaic", false}, {"WaterColor", false}, {"PencilSketch", false},
        {"Newsprint", false}, {"Wind", false}, {"Cinema", false}, {"Snow", true}, {"TVSimulation", true}};
    for (auto const& c : cases) {
        std::string const xml = "<transforms><ImageTransform-Effect" + std::string(c.name) + "/></transforms>";
        // Each call has a transforms object of its own and collects the frames by time. The map
        // sorts them, so two runs can be compared whatever order they went in.
        auto const play = [&](std::vector<double> times) {
            auto const own = com::Create<ImageTransforms>();
            own->SetXml(xml);
            std::map<double, std::string> frames;
            for (double const ms : times)
                frames[ms] = bytes(own->Transform(ms, std::span(&picture, 1)));
            return frames;
        };
        // The backward run goes on in another thread while this one runs forward. Equal frames
        // then show that a frame depends neither on those shown before it nor on anything that
        // both threads share.
        auto backward = std::async(std::launch::async, play, std::vector<double>{8040, 8000, 400, 0});
        auto forward = play({0, 400, 8000, 8040});
        EXPECT_EQ(backward.get(), forward) << c.name;
        // 40 ms are one frame at 25 frames a second. Effects that move have to change from one
        // such frame to the next also late in a film, not just near its start.
        EXPECT_EQ(forward[0] != forward[400] && forward[8000] != forward[8040], c.moves) << c.name;
        EXPECT_NE(forward[0], bytes(picture)) << c.name;
    }
}

TEST_F(EffectsTest, TakesPicturesOfAnyShape)
{
    // One pixel, single rows and columns, extreme aspects and times far beyond any film are where
    // a size can be rounded to nothing or a number can overflow. Each effect still has to give a
    // picture.
    for (auto [width, height] : {std::pair(1, 1), {1, 200}, {200, 1}, {5, 3}}) {
        for (auto [aspect_x, aspect_y] : {std::pair(0, 0), {INT32_MAX, 1}, {1, INT32_MAX}}) {
            Frame const picture = MakePicture(width, height, 0x80C08040);
            picture->SetAspectRatioX(aspect_x);
            picture->SetAspectRatioY(aspect_y);
            for (const std::string& element : EffectsOfAlbums()) {
                for (double const ms : {0.0, -1e300, 1e300}) {
                    Frame const changed = Apply("<" + element + "/>", picture, ms);
                    ASSERT_TRUE(changed) << element;
                    // Others may lay bare a corner, or paint on it.
                    if (element.starts_with("ImageTransform-Effect")) {
                        EXPECT_EQ(ColorAt(changed, width - 1, height - 1) >> 24, 0x80u) << element;
                    }
                }
            }
        }
    }
}

TEST_F(EffectsTest, WritesTexts)
{
    std::string const preview = "ImagePaint-DrawAnimatedText metric='3' rect-left='0.01' rect-top='0.01' "
                                "rect-right='0.99' rect-bottom='0.99' animation-fadein='1' animation-state='3' "
                                "animation-fadeout='1' font-name='Arial' font-size='0.5' font-bold='1' "
                                "brush-type='1000' brush-color1='16777215' brush-alpha1='255' text=";
    std::string const timeline = "type='1' begin='0' end='100' fadein='30' fadeout='30' completeness='1.0'";
    Frame const black = MakePicture(160, 120, kBlack);
    // The sum of one channel divided by 255 says how many fully white pixels would give as much
    // light. On a black picture that measures both the size of a text and its strength.
    auto const light = [](const Frame& frame) {
        int64_t sum = 0;
        for (int32_t i = 0; i < frame->DataSize(); i += 4)
            sum += frame->Data()[i];
        return double(sum) / 255;
    };
    double const whole = light(Apply(Timed(preview + "'HHH'", timeline), black, 50));
    EXPECT_GT(whole, 500);
    // The text fades in over 30 ms and out over the last 30 of 100, so at 15 and at 85 ms it has
    // half its light. A twentieth of the whole is allowed either way.
    EXPECT_NEAR(light(Apply(Timed(preview + "'HHH'", timeline), black, 15)), whole / 2, whole / 20);
    EXPECT_NEAR(light(Apply(Timed(preview + "'HHH'", timeline), black, 85)), whole / 2, whole / 20);
    // From right to left, and broken into lines.
    EXPECT_GT(light(Apply(Timed(preview + "'שלום'", timeline), black, 50)), 500);
    EXPECT_GT(light(Apply(Timed(preview + "'a&#10;b'", timeline), black, 50)), 300);
    EXPECT_EQ(light(Apply(Timed(preview + "''", timeline), black, 50)), 0);
}

TEST_F(EffectsTest, SurvivesAnyNumbers)
{
    std::vector<std::string> elements = EffectsOfAlbums();
    elements.insert(
        elements.end(), {"ImageTransform-TransformResize", "ImageCopy", "ImageClear", "ImageCompose-Render"});
    const char* const attributes[] = {"value", "angle", "rect-left", "rect-top", "rect-right", "rect-bottom", "width",
        "height", "type", "color", "alpha", "image-alpha", "font-size", "font-angle", "font-stringalignmentvertical",
        "brush-type", "shadow-visible", "shadow-distancex", "shadow-distancey", "shadow-blursize", "edge-visible",
        "edge-dist", "animation-fadein", "animation-fadeout", "index", "index-from", "index-to", "effectid",
        "mask-type"};
    Frame const picture = MakePicture(24, 18, kRed);
    // The values are too large for an int, too large even for 64 bits, not a number, negative, or
    // no number at all. One value goes into all attributes at once, so that sizes, indexes and
    // types are wrong together.
    for (const char* value : {"1e308", "-1e308", "nan", "-1", "7", "99999999999999999999", "x", ""}) {
        for (const std::string& element : elements) {
            std::string text = "<" + element + " text='abc' mask-points='1e308 -1e308 nan 7'";
            for (const char* attribute : attributes)
                text += " " + std::string(attribute) + "='" + value + "'";
            for (const char* span : {"0", "1e308", "-1e308"}) {
                // The text begins by closing the opening tag that was left open above. The element
                // thus comes twice in the XML, first without a timeline and then with one whose
                // end, fades and completeness are out of range as well.
                std::string const timeline = std::string("><timeline begin='-5' end='") + value + "' fadein='" + span +
                    "' fadeout='" + span + "' completeness='" + span + "'/></" + element + ">";
                // What the picture looks like is left open here; there just has to be one.
                EXPECT_TRUE(Apply(text + "/>" + text + timeline, picture, 1)) << text;
            }
        }
    }
    // Without a source, or with an empty pointer as the source, no frame is the right answer.
    EXPECT_FALSE(Transform(0, {}));
    EXPECT_FALSE(Transform(0, {nullptr}));
}

TEST_F(EffectsTest, ServesManyThreads)
{
    Frame const picture = MakePicture(64, 48, kRed), other = MakePicture(64, 48, kBlue);
    std::string const xml = "<transforms><ImageCompose-Render effectid='46'/><ImageTransform-EffectBlur value='9'/>"
                            "<ImagePaint-DrawTextSimple text='Text' font-size='0.4' shadow-visible='1'/></transforms>";
    std::vector<std::thread> threads;
    // The vector has its full size before the first thread starts and does not grow, so the
    // reference that each thread holds to its own element stays valid. No two threads write to the
    // same element.
    std::vector<uint32_t> colors(6);
    for (uint32_t& color : colors) {
        threads.emplace_back([&] {
            auto const own = com::Create<ImageTransforms>();
            own->SetXml(xml);
            std::vector<Frame> const sources{picture, picture, other};
            color = ColorAt(own->Transform(0, sources), 32, 24);
        });
    }
    // The colours may be read after the threads are joined, not before.
    for (std::thread& thread : threads)
        thread.join();
    // A set keeps equal values once, so a size of 1 means that the threads all got the same
    // colour. Which colour it is does not matter here.
    EXPECT_EQ(std::set<uint32_t>(colors.begin(), colors.end()).size(), 1u);
}
