/*
 * Draws overlays and subtitles onto plain coloured frames and reads single pixels back to see
 * where, when and how strongly they appear. The overlay tests hand an XML setting to a transform,
 * which composes onto the main frame in place. The subtitle tests write small files to a temporary
 * folder and open them with a renderer that draws onto a frame according to its time stamp. The
 * look is set before Open, and the time stamp before Draw.
 */
#include "tests/support/media/files.h"
#include "tests/support/media/pictures.h"

#include "platform/base/files.h"
#include "platform/com/server.h"

#include <gtest/gtest.h>

namespace {

// The overlay is drawn into main itself, which is then returned. Though the setting runs from 500
// to 2500, ms counts from the overlay's own start, so its end is reached at 2000.
Frame Compose(const std::string& setting, double ms, const Frame& overlay, uint32_t ground = kBlack)
{
    auto const transform = com::Create<OverlayTransform>();
    EXPECT_EQ(
        transform->SetSetting("<OverlaySetting StartTime=\"500\" EndTime=\"2500\">" + setting + "</OverlaySetting>"),
        S_OK);
    Frame const main = MakePicture(200, 100, ground);
    EXPECT_EQ(transform->Compose(ms, overlay.Get(), main.Get()), S_OK);
    return main;
}

}

TEST(Overlays, LieWhereTheSettingSays)
{
    std::string const center = "<AlphaTransparency>255</AlphaTransparency><centerx>60</centerx><centery>50</centery>";
    // Three times go with seven points: point, two handles, point, two handles, point. The centre
    // is at x 20 at time 0, at 60 at 1000 and at 150 at 2000.
    std::string const way = "<CubicBezierCurve Time=\" 0.000000 1000.000000 2000.000000\" Points=\" 20 50 20 50 60 50 "
                            "60 50 60 50 150 50 150 50\"/>";
    // A 40 by 20 overlay centred on (60, 50) covers x 40 to 79 and y 40 to 59. A quarter turn
    // makes it 20 by 40, which brings (60, 32) in and puts (45, 50) out. Doubled around (150, 50)
    // it covers x 110 to 189 and y 30 to 69, so (115, 35) is red only if it grew. With no usable
    // position it sits in the middle of the main frame, at (100, 50).
    struct {
        const char* name;
        std::string setting;
        double ms;
        int32_t x, y;
        // Half way through a fade the red is 0x80: at 500 of the first 1000, or at 1500 when the
        // last 1000 of 2000 fade out. Key colours hold red in the low byte, so 255 removes the
        // overlay and 16711680, a blue, leaves it.
        uint32_t expected;
    } const cases[] = {
        {"first pixel", center, 0, 40, 40, kRed},
        {"before it", center, 0, 39, 50, kBlack},
        {"last pixel", center, 0, 79, 59, kRed},
        {"after it", center, 0, 80, 50, kBlack},
        {"half seen", "<AlphaTransparency>128</AlphaTransparency><centerx>60</centerx><centery>50</centery>", 0, 60, 50,
            0xFF800000},
        {"not seen", "<AlphaTransparency>0</AlphaTransparency>", 0, 100, 50, kBlack},
        {"no place told", "", 0, 100, 50, kRed},
        {"a quarter turn", center + "<Rotate Angle=\"90\"/>", 0, 60, 32, kRed},
        {"a quarter turn, aside", center + "<Rotate Angle=\"90\"/>", 0, 45, 50, kBlack},
        {"way begins", way, 0, 20, 50, kRed},
        {"way's joint", way, 1000, 60, 50, kRed},
        {"way ends", way, 2000, 150, 50, kRed},
        {"after the way", way, 9999, 150, 50, kRed},
        {"grows", way + "<Scale Units=\" 0 0.5 2000 2\"/>", 2000, 115, 35, kRed},
        {"is still small", way + "<Scale Units=\" 0 0.5 2000 2\"/>", 0, 5, 50, kBlack},
        {"turns on the way", way + "<Rotate Units=\" 0 0 1000 90\"/>", 1000, 60, 32, kRed},
        {"comes", center + "<VideoComposeBegin Time=\"1000\" effectid=\"1\"/>", 500, 60, 50, 0xFF800000},
        {"has come", center + "<VideoComposeBegin Time=\"1000\" effectid=\"1\"/>", 1000, 60, 50, kRed},
        {"stays", center + "<VideoComposeEnd Time=\"1000\" effectid=\"1\"/>", 1000, 60, 50, kRed},
        {"goes", center + "<VideoComposeEnd Time=\"1000\" effectid=\"1\"/>", 1500, 60, 50, 0xFF800000},
        {"is gone", center + "<VideoComposeEnd Time=\"1000\" effectid=\"1\"/>", 2000, 60, 50, kBlack},
        {"key", center + "<ChromokeySetting Type=\"1\" color=\"255\" threshold=\"0\"/>", 0, 60, 50, kBlack},
        {"other key", center + "<ChromokeySetting Type=\"1\" color=\"16711680\" threshold=\"50\"/>", 0, 60, 50, kRed},
        {"broken lists", "<CubicBezierCurve Time=\"0 -5 nan\" Points=\"1 2 3\"/><Scale Units=\"1\"/>", 0, 100, 50,
            kRed},
        {"absurd numbers", "<centerx>1e308</centerx><centery>-1e308</centery><Rotate Angle=\"1e308\"/>", 0, 100, 50,
            kBlack},
    };
    Frame const red = MakePicture(40, 20, kRed);
    for (auto const& c : cases)
        EXPECT_LE(Difference(ColorAt(Compose(c.setting, c.ms, red), c.x, c.y), c.expected), 1) << c.name;
}

TEST(Overlays, MoveBetweenPixels)
{
    // A slow ride to the right must not go by whole pixels.
    std::string const way = "<CubicBezierCurve Time=\"0 1000\" Points=\"60 50 61 50 62 50 63 50\"/>";
    Frame const red = MakePicture(40, 20, kRed);
    uint32_t before = 255;
    // Evenly spaced handles give a steady pace, so the centre is at 60.15, 60.45 and 60.75. Column
    // 40 is then covered by about 0.85, 0.55 and 0.25. Placing by whole pixels would leave the
    // first value at 255 and fail.
    for (double ms : {50.0, 150.0, 250.0}) {
        uint32_t const edge = ColorAt(Compose(way, ms, red), 40, 50) >> 16 & 255;
        EXPECT_LT(edge, before) << ms;
        before = edge;
    }
}

TEST(Overlays, RefuseWhatIsNoSetting)
{
    auto const transform = com::Create<OverlayTransform>();
    EXPECT_NE(transform->SetSetting("<OverlaySetting"), S_OK);
    // A null overlay must give an error code. The temporary main picture lives until the statement
    // ends, so its raw pointer stays valid during the call.
    EXPECT_NE(transform->Compose(0, nullptr, MakePicture(2, 2, kRed).Get()), S_OK);
}

TEST(SubPictures, ShowEachTextInItsTime)
{
    TemporaryFolder const folder;
    // The four files hold one cue from 1000 to 2000 in different formats. The last has the bytes
    // 0xE9 and 0xFC, which are not valid UTF-8 there.
    struct {
        const char* name;
        std::string text;
    } const files[] = {
        {"a.srt", "1\r\n00:00:01,000 --> 00:00:02,000\r\nMMMM <i>MMM</i>\r\n\r\n"},
        {"b.ass",
            "[Script Info]\nScriptType: v4.00+\n\n[V4+ Styles]\nFormat: Name, Fontname, Fontsize, PrimaryColour, "
            "Alignment\nStyle: Default,Arial,24,&H00FFFFFF,2\n\n[Events]\nFormat: Layer, Start, End, Style, Name, "
            "MarginL, MarginR, MarginV, Effect, Text\nDialogue: 0,0:00:01.00,0:00:02.00,Default,,0,0,0,,MMMMMM\n"},
        {"c.vtt", "WEBVTT\n\n00:01.000 --> 00:02.000\nMMMMMM\n"},
        {"western.srt", "1\n00:00:01,000 --> 00:00:02,000\nM\xE9M\xFCMM\n\n"},
    };
    for (auto const& file : files) {
        SCOPED_TRACE(file.name);
        ASSERT_TRUE(base::ReplaceFile(folder / file.name, file.text));
        auto const renderer = com::Create<SubPictureRenderer>();
        renderer->SetFrameSize(320, 240);
        ASSERT_EQ(renderer->Open(folder / file.name), S_OK);
        for (auto [ms, shown] :
            {std::pair(0.0, false), {999.0, false}, {1000.0, true}, {1999.0, true}, {2001.0, false}}) {
            // A fresh frame for each time keeps earlier text out of the check. Draw returns S_OK
            // even when no text is due, so the content id has to tell whether anything was drawn.
            Frame const frame = MakePicture(320, 240, kBlue);
            uint64_t const id = frame->ContentId();
            frame->SetTimeStamp(ms);
            EXPECT_EQ(renderer->Draw(frame.Get()), S_OK);
            EXPECT_EQ(frame->ContentId() != id, shown) << ms;
            EXPECT_EQ(renderer->DataAt(ms) != nullptr, shown) << ms;
        }
    }
}

TEST(SubPictures, LookAsTheyAreTold)
{
    TemporaryFolder const folder;
    ASSERT_TRUE(base::ReplaceFile(folder / "a.srt", "1\n00:00:00,000 --> 00:00:02,000\nMMMM\n\n"));
    // The reddest pixel of the upper or the lower half.
    auto const red = [](const Frame& frame, int32_t top) {
        uint32_t most = 0;
        for (int32_t y = top; y < top + 120; y++) {
            for (int32_t x = 0; x < 320; x++)
                most = std::max(most, ColorAt(frame, x, y) >> 16 & 255);
        }
        return most;
    };
    for (bool top : {false, true}) {
        auto const renderer = com::Create<SubPictureRenderer>();
        renderer->SetTop(top);
        renderer->SetFont("Arial", 40, true, false, false, false);
        renderer->SetColor(0x0000FF);
        renderer->SetAlpha(top ? 128 : 255);
        ASSERT_EQ(renderer->Open(folder / "a.srt"), S_OK);
        Frame const frame = MakePicture(320, 240, kBlack);
        frame->SetTimeStamp(100);
        renderer->Draw(frame.Get());
        // Glyph edges are fainter, so the maximum stands for the full colour: alpha 128 over black
        // gives about 128. The other half must stay black, which proves the side.
        EXPECT_NEAR(red(frame, 0), top ? 128 : 0, 2);
        EXPECT_NEAR(red(frame, 120), top ? 0 : 255, 2);
    }
}

TEST(SubPictures, RefuseOtherFiles)
{
    TemporaryFolder const folder;
    // The name keeps its .srt ending, so the content alone must lead to the refusal: nothing,
    // plain words, a PNG signature, or a cue cut off after its arrow.
    for (const char* content : {"", "no subtitles here", "\x89PNG\r\n\x1A\n", "1\n00:00:01,000 --> "}) {
        ASSERT_TRUE(base::ReplaceFile(folder / "a.srt", content));
        EXPECT_NE(com::Create<SubPictureRenderer>()->Open(folder / "a.srt"), S_OK) << content;
    }
    EXPECT_NE(com::Create<SubPictureRenderer>()->Open(folder / "missing.srt"), S_OK);
}
