/*
 * Checks which files a composition reads and whether an output would destroy one of them. The
 * first test hands ListSourceFiles a composition with files in many places and looks at the
 * duration and at the two lists of names. The second builds real folders, links and files, and
 * asks WouldOverwriteSource about pairs of source and output. It needs the disk because one file
 * may be reached by several paths.
 */
#include "vidoshift/converter/job.h"
#include "vidoshift/converter/source_files.h"

#include "platform/base/files.h"

#include <fstream>
#include <gmock/gmock.h>

namespace vidoshift::UniversalConverter {

TEST(SourceFiles, AreFoundWhereverACompositionNamesThem)
{
    auto const settings = ReadJobSettings(R"(<VideoConverter><MultiSource>
        <SingleSource><VideoSources>
            <VideoSource FilePath="clip" StartTime="1000" EndTime="5000" Speed="2"/>
            <VideoCompose Time="500"/>
            <ImageSource FilePath="photo" Duration="3000"/>
            <VideoSource FilePath="endless" EndTime="-1"/>
        </VideoSources></SingleSource>
        <VideoOverlays><VideoOverlay><SingleSource><VideoSources>
            <VideoSource FilePath="inset" EndTime="9000"/></VideoSources></SingleSource></VideoOverlay></VideoOverlays>
        <AudioOverlays><AudioSources><AudioSource><Source FilePath="music"/></AudioSource></AudioSources></AudioOverlays>
        <AddtionalAudioTracks><SingleSource><VideoSources><VideoSource FilePath="speech" EndTime="1"/></VideoSources>
        </SingleSource></AddtionalAudioTracks>
        <Subpictures><Subpicture FilePath="words"/></Subpictures>
    </MultiSource></VideoConverter>)");
    SourceFiles const files = ListSourceFiles(*settings->composition);
    // The first clip takes 4000 ms at double speed, so 2000, and the photo 3000. A clip with no
    // known end counts as a whole day. The transition takes nothing off, and overlays, music and
    // further tracks add nothing.
    EXPECT_EQ(files.duration, 2000 + 3000 + 86'400'000);
    // Films and sounds are listed apart from pictures and subtitles, and ElementsAre holds the
    // order as well.
    EXPECT_THAT(files.media, testing::ElementsAre("clip", "endless", "inset", "music", "speech"));
    EXPECT_THAT(files.others, testing::ElementsAre("photo", "words"));
}

TEST(SourceFiles, AreNeverOverwritten)
{
    base::TempFolder const temp;
    auto const folder = temp.Location();
    std::filesystem::create_directories(folder / "photos");
    std::filesystem::create_directories(folder / "disc/VIDEO_TS");
    std::filesystem::create_directories(folder / "disc/AUDIO_TS");
    std::filesystem::create_directories(folder / "photos2");
    std::filesystem::create_directories(folder / "old");
    // Holds a disc with its VIDEO_TS folder, one whose files lie directly in the folder under
    // small letters, and pictures with similar names.
    for (auto* name : {"photos/a.jpg", "photos2/c.jpg", "photos2/c_12.jpg", "disc/photo.jpg", "disc/VTS_01_1.VOB",
             "disc/VIDEO_TS/VTS_01_1.VOB", "disc/VIDEO_TS/VTS_01_0.IFO", "disc/AUDIO_TS/song.ac3", "old/vts_01_0.ifo",
             "old/vts_01_1.vob"})
        std::ofstream(folder / name) << "picture";
    // Through the links, photos/a.jpg and link/a.jpg are one file, so comparing the text of paths
    // is not enough.
    std::filesystem::create_symlink(folder / "photos", folder / "link");
    std::filesystem::create_symlink(folder / "disc", folder / "disc_link");
    // A hard link has no target to follow: same.mpg and photos2/c.jpg are two names for the same
    // data.
    std::filesystem::create_hard_link(folder / "photos2/c.jpg", folder / "same.mpg");

    struct {
        // May also be a folder, which stands for the disc inside it, or an IFO file, which stands
        // for the VOB files beside it.
        const char* source;
        // An output that is split goes on under numbered names: c.jpg may reach c_12.jpg, but
        // c_1.jpg would go on as c_1_0.jpg and leaves c_12.jpg alone.
        const char* output;
        // True if a disc is written. That endangers VIDEO_TS, AUDIO_TS and disc files lying
        // directly in the folder, but not a photo beside them.
        bool folder;
        bool expected;
    } const cases[] = {
        {"disc/photo.jpg", "disc/", true, false},
        {"disc/VIDEO_TS/VTS_01_1.VOB", "disc", true, true},
        {"disc/VIDEO_TS/VTS_01_1.VOB", "disc/VIDEO_TS/", true, true},
        {"disc/VIDEO_TS/VTS_01_1.VOB", "disc_link/", true, true},
        {"disc/AUDIO_TS/song.ac3", "disc", true, true},
        {"disc/VIDEO_TS/VTS_01_0.IFO", "disc", true, true},
        {"disc", "disc_link/", true, true},
        {"disc/VIDEO_TS", "disc", true, true},
        {"disc", "photos", true, false},
        {"disc", "disc/VIDEO_TS/VTS_01_1.VOB", false, true},
        {"disc", "disc/VIDEO_TS/new.mpg", false, false},
        {"old", "old/", true, true},
        {"old/vts_01_0.ifo", "old/vts_01_1.vob", false, true},
        {"disc/VTS_01_1.VOB", "disc", true, true},
        {"disc/VIDEO_TS/VTS_01_1.VOB", "photos", true, false},
        {"photos/a.jpg", "new/", true, false},
        {"photos/a.jpg", "photos/a.jpg", false, true},
        {"photos/a.jpg", "photos/../link/a.jpg", false, true},
        {"photos2/c.jpg", "same.mpg", false, true},
        {"photos/a.jpg", "photos/new.mpg", false, false},
        {"photos2/c_12.jpg", "photos2/c.jpg", false, true},
        {"photos2/c_12.jpg", "photos2/c_1.jpg", false, false},
        {"photos2/c_12.jpg", "photos/c.jpg", false, false},
        {"missing.jpg", "missing.jpg", false, false},
    };
    for (auto& c : cases) {
        // Starts empty for each case, so that a source of an earlier one cannot cause the answer.
        SourceFiles files;
        files.others.push_back(folder / c.source);
        EXPECT_EQ(WouldOverwriteSource(files, {{folder / c.output}, c.folder, !c.folder}), c.expected)
            << c.source << " " << c.output;
    }
}

}
