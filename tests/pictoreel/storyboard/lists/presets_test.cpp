/*
 * Saves and loads text presets through a file in a temporary folder, and checks both what comes
 * back and what is left on the disk. The fixture gives each test its own folder, file path and
 * empty list to load into. The later tests first put an old file in place, then save over it under
 * bad conditions and compare the folder's names and the old text.
 */
#include "pictoreel/storyboard/lists/text_presets.h"
#include "platform/base/files.h"

#include <clocale>
#include <csignal>
#include <gmock/gmock.h>
#include <sys/resource.h>

namespace pictoreel {
namespace {

class Presets : public testing::Test {
protected:
    static TextCategories Some()
    {
        TextListView::TextPreset preset{"Größe \"1\" & <more>", {}};
        preset.Settings.font.size = 12.7;
        preset.Settings.font.bold = true;
        preset.Settings.shadow.offset_x = 0.125;
        preset.Settings.animation.fade_in = 0.45;
        return {{"Mine", 1, {preset, preset}}, {"Empty", 0, {}}};
    }
    // The names are sorted because a directory iterator has no fixed order. Tests compare the
    // whole list, so a stray temporary file or copy fails them too.
    std::vector<std::string> Files() const
    {
        std::vector<std::string> names;
        for (auto const& entry : std::filesystem::directory_iterator(base::Path(path).parent_path()))
            names.push_back(entry.path().filename());
        std::ranges::sort(names);
        return names;
    }

    base::TempFolder folder;
    // Built from folder, which therefore has to be declared first. Templates does not exist yet:
    // saving has to create it, and a test that writes the file itself creates it beforehand.
    std::string const path = folder.Location() / "Templates/TextPresets.xml";
    TextCategories loaded;
};

TEST_F(Presets, SurviveTheFileInAnyLocale)
{
    setlocale(LC_ALL, "de_DE.UTF-8"); // where it is installed
    bool const saved = SaveTextPresets(path, viewGeneral, Some());
    bool const read = LoadTextPresets(path, viewGeneral, loaded);
    // Set back before the first assertion, since a failed one leaves the test and later tests
    // would run with the German decimal comma.
    setlocale(LC_ALL, "C");
    ASSERT_TRUE(saved && read);
    ASSERT_EQ(loaded.size(), 2u);
    EXPECT_EQ(loaded[0].Type, 1);
    ASSERT_EQ(loaded[0].Presets.size(), 2u);
    TextListView::TextPreset const& preset = loaded[0].Presets[1];
    EXPECT_EQ(preset.Name, Some()[0].Presets[0].Name);
    // 12.7 was saved and comes back cut to 12, not rounded to 13, while the fractions 0.125 and
    // 0.45 survive.
    EXPECT_EQ(preset.Settings.font.size, 12);
    EXPECT_TRUE(preset.Settings.font.bold);
    EXPECT_EQ(preset.Settings.shadow.offset_x, 0.125);
    EXPECT_EQ(preset.Settings.animation.fade_in, 0.45);
}

TEST_F(Presets, KeepOnlyTheirParts)
{
    SaveTextPresets(path, viewDrawOnly, Some());
    LoadTextPresets(path, viewGeneral, loaded);
    EXPECT_EQ(loaded[0].Presets[0].Settings.animation.fade_in, 0.3);
    LoadTextPresets(path, viewDrawOnly, loaded);
    EXPECT_EQ(loaded[0].Presets[0].Settings.animation.start_effect, 0);
    EXPECT_TRUE(loaded[0].Presets[0].Settings.font.bold);
}

TEST_F(Presets, ReadWhatIsThere)
{
    ASSERT_TRUE(base::CreateFolders(base::Path(path).parent_path()));
    // The category and the font have no name here, yet one category with one preset results: the
    // font becomes Arial, and bold='2' counts as true.
    ASSERT_TRUE(base::ReplaceFile(
        path, "<any><!-- mine --><thing><style name='x'><font size='20' bold='2'/></style></thing></any>"));
    ASSERT_TRUE(LoadTextPresets(path, viewGeneral, loaded));
    ASSERT_EQ(loaded.size(), 1u);
    Text::Settings const& settings = loaded[0].Presets.at(0).Settings;
    EXPECT_EQ(settings.font.name, "Arial");
    EXPECT_EQ(settings.font.size, 20);
    EXPECT_TRUE(settings.font.bold);
}

TEST_F(Presets, DamagedFileIsKept)
{
    std::string const damaged = "<textpresets><category name='Years of work'><item";
    ASSERT_TRUE(base::CreateFolders(base::Path(path).parent_path()));
    ASSERT_TRUE(base::ReplaceFile(path, damaged));
    EXPECT_FALSE(LoadTextPresets(path, viewGeneral, loaded));
    EXPECT_TRUE(SaveTextPresets(path, viewGeneral, Some()));
    // The first save sets the unreadable file aside as 001. The second finds a readable file and
    // must not make a 002.
    EXPECT_TRUE(SaveTextPresets(path, viewGeneral, Some()));
    EXPECT_THAT(Files(), testing::ElementsAre("TextPresets.xml", "TextPresets_damaged_001.xml"));
    EXPECT_EQ(base::ReadFile(folder.Location() / "Templates/TextPresets_damaged_001.xml"), damaged);
}

TEST_F(Presets, WriteProtectedFileIsLeftAlone)
{
    ASSERT_TRUE(base::CreateFolders(base::Path(path).parent_path()));
    for (std::string const old : {"<textpresets/>", "damaged"}) {
        ASSERT_TRUE(base::ReplaceFile(path, old));
        std::filesystem::permissions(path, std::filesystem::perms::owner_read);
        EXPECT_FALSE(SaveTextPresets(path, viewGeneral, Some()));
        EXPECT_EQ(base::ReadFile(path), old);
        EXPECT_THAT(Files(), testing::ElementsAre("TextPresets.xml"));
    }
}

TEST_F(Presets, FullDiskIsAFailureAndLosesNothing)
{
    ASSERT_TRUE(base::CreateFolders(base::Path(path).parent_path()));
    // By default this signal ends the process. Ignored, it lets a write past the limit fail with
    // an error that saving can report.
    signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit const full{100, before.rlim_max};
    for (std::string const old : {"<textpresets/>", "damaged"}) {
        ASSERT_TRUE(base::ReplaceFile(path, old));
        setrlimit(RLIMIT_FSIZE, &full);
        bool const saved = SaveTextPresets(path, viewGeneral, Some());
        // The limit holds for whatever file the process writes, so it is lifted before the checks
        // and before ReplaceFile in the next round.
        setrlimit(RLIMIT_FSIZE, &before);
        EXPECT_FALSE(saved);
        EXPECT_EQ(base::ReadFile(path), old);
        EXPECT_THAT(Files(), testing::ElementsAre("TextPresets.xml"));
    }
    // Here TextPresets.xml is a regular file used as a folder, so the parent folder cannot be
    // created.
    EXPECT_FALSE(SaveTextPresets(path + "/below a file.xml", viewGeneral, Some()));
    EXPECT_FALSE(SaveTextPresets("", viewGeneral, Some()));
}

}
}
