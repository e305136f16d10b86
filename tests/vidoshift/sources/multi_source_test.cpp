#include "../composition.h"
#include "../fake_video_file.h"

#include <gmock/gmock.h>

namespace {

ComPtr<IKIVXMLVideoSource> Multi(const std::string& xml, HRESULT expected = S_OK)
{
    UseFakeVideoFiles();
    auto const source = com::Create<CKIVXMLMultiVideoSourceClass>();
    EXPECT_EQ(Open(source, xml), expected);
    return source;
}

std::string Overlay(const std::string& single_source, const std::string& setting)
{
    return "<VideoOverlays><VideoOverlay>" + single_source +
        "<OverlaySetting AlphaTransparency=\"255\" centerx=\"16\" centery=\"8\" " + setting +
        "/></VideoOverlay></VideoOverlays>";
}

}

TEST(MultiSource, LaysOverlaysOverTheirSpanOfTheMainPicture)
{
    TemporaryFolder const folder;
    std::string const clip = WriteFakeFile(folder / "clip", 25, 1000, 1000);
    std::string const main = SingleSource(ColorItem(0x0000FF, 4000));
    std::string const over = SingleSource(ClipItem(clip), {25, 16, 8});
    struct {
        const char* setting;
        std::vector<int> shown; // the overlay's picture at every half second, -1 for none
    } const cases[] = {
        {"StartTime=\"1000\" EndTime=\"0\"", {-1, -1, 0, 13, 24, -1, -1, -1}},
        {"StartTime=\"1000\" EndTime=\"0\" Loop=\"1\"", {-1, -1, 0, 13, 24, 13, 24, 13}},
    };
    for (auto& c : cases) {
        auto const frames = ReadAllFrames(Multi(MultiSource(main, Overlay(over, c.setting))));
        ASSERT_EQ(frames.size(), 100u);
        for (size_t i = 0; i < c.shown.size(); i++) {
            auto const& frame = frames[i * 25 / 2 + i % 2];
            EXPECT_EQ(Color(frame), c.shown[i] < 0 ? kRed : FakeColor(c.shown[i])) << c.setting << i;
            EXPECT_EQ(ColorAt(frame, 0, 0), kRed);
        }
    }
}
