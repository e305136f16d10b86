#include "tests/support/media/files.h"
#include "tests/support/media/pictures.h"

#include "vidoshift/folders.h"
#include "vidoshift/silent_audio.h"
#include "vidoshift/xml_reader.h"

#include "platform/com/server.h"

#include <fstream>
#include <gtest/gtest.h>

TEST(XmlReader, StandsWhereItWasSentOrNowhere)
{
    CXMLReader xml;
    ASSERT_TRUE(xml.LoadXml("<a n=\"1\" e=\"\"><b n=\"2\"><c/></b><b n=\"3\"/></a>"));
    EXPECT_EQ(xml.GetAttribute("n", "d"), "1");
    EXPECT_EQ(xml.GetAttribute("e", "d"), "");
    EXPECT_EQ(xml.GetAttribute("N", "d"), "d");
    EXPECT_TRUE(xml.SelectNodes("b"));
    EXPECT_EQ(xml.GetNodeAttribute(1, "n", "d"), "3");
    EXPECT_EQ(xml.GetNodeAttribute(2, "n", "d"), "d");
    EXPECT_EQ(xml.GetNodeXml(0, ""), "<b n=\"2\"><c/></b>");

    EXPECT_FALSE(xml.SelectNode("x"));
    EXPECT_EQ(xml.GetAttribute("n", "d"), "d");
    EXPECT_TRUE(xml.SelectRoot() && xml.SelectNode("b/c"));
    EXPECT_TRUE(xml.SelectNodes("*"));
    EXPECT_EQ(xml.GetNodesCount(), 0);
    EXPECT_FALSE(xml.LoadXml("<a>"));
    EXPECT_EQ(xml.GetXml(), "");
    ASSERT_TRUE(xml.LoadXml("<a/>"));
    EXPECT_FALSE(xml.LoadXml(""));
    EXPECT_FALSE(xml.SelectRoot());
}

TEST(SilentAudio, HoldsWholeSamplesAndSaysSo)
{
    auto const format = com::Create<CKIVAudioFormat>();
    struct {
        double duration;
        int samples;
    } const cases[] = {{40, 1764}, {1000 / 29.97, 1471}, {0.9, 0}};
    for (auto& c : cases) {
        auto const audio = CreateSilentAudio(*format, 100, c.duration, true);
        ASSERT_EQ(audio != nullptr, c.samples > 0);
        if (!audio)
            continue;
        EXPECT_EQ(audio->DataSize(), 18 + c.samples * 2);
        EXPECT_EQ(audio->Duration(), c.samples * 1000.0 / 44100);
        EXPECT_EQ(audio->TimeStamp(), 100);
    }
}

TEST(Folders, MakesWholePaths)
{
    TemporaryFolder const folder;
    EXPECT_TRUE(CreateFolderPath(folder / "a/b/c/"));
    EXPECT_TRUE(std::filesystem::is_directory(folder / "a/b/c"));
    EXPECT_TRUE(CreateFolderPath("/"));
    std::ofstream(folder / "file");
    EXPECT_FALSE(CreateFolderPath(folder / "file/d"));
    EXPECT_FALSE(CreateFolderPath(""));
    EXPECT_FALSE(CreateFolderPath("alone"));
    EXPECT_FALSE(CreateFolderPath(folder / std::string(249, 'x')));
}
