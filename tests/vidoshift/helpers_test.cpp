/*
 * Checks three small helpers at their edges: reading XML, making silence and creating folders.
 * Each is asked for something ordinary first and then for what is missing, too short or
 * impossible, where it has to answer with a default, null or false.
 */
#include "tests/support/media/files.h"
#include "tests/support/media/pictures.h"

#include "vidoshift/folders.h"
#include "vidoshift/silent_audio.h"
#include "vidoshift/xml_reader.h"

#include "platform/com/server.h"

#include <fstream>
#include <gtest/gtest.h>

namespace vidoshift {

TEST(XmlReader, AnswersForWhatIsThereAndForWhatIsNot)
{
    CXMLReader xml;
    ASSERT_TRUE(xml.LoadXml("<a n=\"1\" e=\"\"><b n=\"2.5 ms\"><c/></b><b n=\"3\"/></a>"));
    EXPECT_EQ(xml.GetAttribute("n", "d"), "1");
    // An attribute that is there but empty wins over the default, and as a number it is 0.
    EXPECT_EQ(xml.GetAttribute("e", "d"), "");
    EXPECT_EQ(xml.GetAttribute("N", "d"), "d");
    EXPECT_EQ(xml.GetInt("e", "-1"), 0);
    EXPECT_EQ(xml.GetInt("N", "-1"), -1);
    // GetNode takes the first of several, and text after the number is ignored.
    EXPECT_EQ(xml.GetNode("b").GetDouble("n"), 2.5);
    EXPECT_EQ(xml.GetNodes("b").size(), 2u);
    EXPECT_EQ(xml.GetNodes("b")[0].GetXml(), "<b n=\"2.5 ms\"><c/></b>");

    // A missing node can be asked further without a check at each step.
    CXMLReader const missing = xml.GetNode("x");
    EXPECT_FALSE(missing);
    EXPECT_EQ(missing.GetNode("c").GetAttribute("n", "d"), "d");
    EXPECT_TRUE(missing.GetNodes().empty());
    for (auto* text : {"<a>", ""}) {
        // A failed load also drops the document read before.
        EXPECT_FALSE(xml.LoadXml(text));
        EXPECT_EQ(xml.GetXml(), "");
    }
}

TEST(SilentAudio, HoldsWholeSamplesAndSaysSo)
{
    auto const format = com::Create<CKIVAudioFormat>();
    // 29.97 frames a second give 1471.47 samples, cut to 1471. For 0.9 ms there is no audio at
    // all.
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
        // Follows from the samples held, 33.356 ms, not from the 33.367 asked for.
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
    // The name alone is short enough for common file systems, yet the whole path is refused.
    EXPECT_FALSE(CreateFolderPath(folder / std::string(249, 'x')));
}

}
