// Runs the program as its users do.

#include "tests/discs/disc.h"
#include "tests/support/media/media_files.h"
#include "tests/support/media/pictures.h"

#include <csignal>
#include <fstream>
#include <set>

namespace {

// Each test gets a fresh folder with one good photo and one text file that only has the name of a
// picture. The disc folder is just a path at first; tests rely on its absence to see whether the
// program made it.
struct Slideshow : testing::Test {
    Slideshow()
    {
        com::Create<ImageFile3>()->Save(MakePicture(72, 57, kRed).Get(), 0, photo);
        std::ofstream(folder / "text.jpg") << "no picture";
    }

    // Apart from Run, so that a test can also start the program without waiting for it and send it
    // a signal.
    static std::vector<std::string> Command(std::vector<std::string> arguments)
    {
        base::Path const tests = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        arguments.insert(arguments.begin(), tests.parent_path() / "bin/slideshow");
        return arguments;
    }
    static base::Finished Run(const std::vector<std::string>& arguments)
    {
        return base::RunProgram(Command(arguments));
    }

    TemporaryFolder folder;
    // Quotes, an ampersand, angle brackets and a letter beyond ASCII: a step that puts this path
    // into a command line or XML without escaping it would break on it. Initialised from the
    // folder, so it has to be declared after it.
    std::string const photo = folder / "a 'photo' & \"more\" <é>.png";
    std::string const disc = folder / "disc";
};

}

TEST_F(Slideshow, SaysWhatIsWrong)
{
    // The first photo is one album and the loop adds 63, which makes 64, one more than the 63 that
    // the expected message names.
    std::vector<std::string> many_albums{disc, photo};
    for (int i = 1; i < 64; i++)
        many_albums.insert(many_albums.end(), {"--album", photo});
    // The same word can end in either code: "-photo.jpg" alone is an unknown option and gives 2,
    // but after "--" it is a file name, and the missing file gives 1.
    struct {
        std::vector<std::string> arguments;
        int exit_code;
        std::string expected;
    } const cases[] = {
        {{}, 2, "Usage:"},
        {{"--help"}, 0, "Usage:"},
        {{disc}, 2, "at least one photo"},
        {{disc, photo, "--seconds", "no"}, 2, "--seconds takes a number"},
        {{disc, "-photo.jpg"}, 2, "There is no option -photo.jpg"},
        {{disc, "--", "-photo.jpg"}, 1, "There is no file '-photo.jpg'"},
        {{disc, photo, folder / "text.jpg"}, 1, "text.jpg' cannot be read as a photo"},
        {{disc, photo, "--music", photo}, 1, "cannot be read as music"},
        {{disc, photo + "\xFF"}, 1, "not valid text"},
        {{folder / "a|b", photo}, 1, "'|'"},
        {{photo, photo}, 1, "The folder comes first"},
        {{disc + "/VIDEO_TS", photo}, 1, "makes a folder VIDEO_TS itself"},
        {{disc + "/VIDEO_TS/", photo}, 1, "makes a folder VIDEO_TS itself"},
        {{disc, photo, "--music", "a.ogg", "--music", "b.ogg"}, 2, "--music can be given only once"},
        {{disc, photo, "--music", ""}, 1, "There is no file ''"},
        {{disc, photo, "--transition", "99999"}, 2, "that --transitions lists"},
        {many_albums, 1, "63 albums"},
    };
    for (auto& c : cases) {
        auto const finished = Run(c.arguments);
        EXPECT_EQ(finished.exit_code, c.exit_code) << finished.output;
        EXPECT_THAT(finished.output, testing::HasSubstr(c.expected));
        // The cases share one folder, so a disc left by one of them would fail this check in those
        // after it, too.
        EXPECT_FALSE(std::filesystem::exists(disc));
    }
}

TEST_F(Slideshow, NamesAllBadFilesAtOnce)
{
    // The link points to itself, so following it ends with the system's error for too many levels
    // of links.
    std::filesystem::create_symlink("circle.jpg", folder / "circle.jpg");
    // Joining an empty name to the folder gives its path with a slash at the end, hence the "/' is
    // a folder" below.
    auto const finished = Run({disc, folder / "missing.jpg", folder / "", "--album", photo, folder / "text.jpg",
        folder / "circle.jpg", "--music", photo});
    EXPECT_EQ(finished.exit_code, 1);
    // All five have to be in the output of the one run, so the program may not stop at the first
    // bad file.
    for (auto expected : {"There is no file '", "/' is a folder", "text.jpg' cannot be read as a photo or clip",
             "circle.jpg' cannot be read: Too many levels", "png' cannot be read as music"})
        EXPECT_THAT(finished.output, testing::HasSubstr(expected));
}

TEST_F(Slideshow, TakesThePlaceOfItsOwnDiscsOnly)
{
    std::string const videos = disc + "/VIDEO_TS", foreign = videos + "/VTS_05_1.VOB";
    // Puts the disc and a good photo before the given arguments, so that only these or the state
    // of the disc can be the reason for the refusal. Progress is shown with a percent sign; none
    // in the output means that no time was spent on rendering.
    auto const expect_refusal = [&](std::vector<std::string> arguments, const char* expected) {
        arguments.insert(arguments.begin(), {disc, photo, "--seconds", "1"});
        auto const finished = Run(arguments);
        EXPECT_EQ(finished.exit_code, 1);
        EXPECT_THAT(finished.output, testing::HasSubstr(expected));
        EXPECT_THAT(finished.output, testing::Not(testing::HasSubstr("%"))) << "told before rendering";
    };
    create_directory(base::Path(disc));
    // A plain file now has the name that the folder needs.
    std::ofstream(videos) << "no folder";
    expect_refusal({}, "VIDEO_TS' cannot be made");
    std::filesystem::remove(videos);

    // The user's own folder, to which the disc only has a link.
    std::filesystem::create_directory(folder / "linked");
    // A relative target counts from the folder that holds the link, here the disc, so "../linked"
    // is the folder made above.
    std::filesystem::create_directory_symlink("../linked", videos);
    std::ofstream(foreign) << "another disc";
    expect_refusal({}, "VTS_05_1.VOB' belongs to another DVD");
    EXPECT_EQ(base::ReadFile(foreign), "another disc");
    std::filesystem::remove(foreign);
    // Unlike the VOB file, a note does not look like a part of a DVD: the slideshow is made
    // through the link and leaves the note alone.
    std::ofstream(videos + "/notes.txt") << "mine";
    ASSERT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
    EXPECT_EQ(base::ReadFile(folder / "linked/notes.txt"), "mine");

    // The run above made this very file, and the next one would replace it while reading its music
    // from it.
    expect_refusal({"--music", videos + "/VTS_01_1.VOB"}, "lies where the new slideshow will be");
    // The disc now holds a slideshow of the program's own, and one foreign file beside it is
    // enough for a refusal, even VTS_01_2.VOB, whose title set the slideshow uses itself. Each
    // file is removed again so that the next refusal is due to one name alone.
    for (std::string const name : {"VTS_05_1.VOB", "VTS_01_2.VOB", "VIDEO_TS.VOB"}) {
        base::Path const file = base::Path(videos) / name;
        std::ofstream(file) << "another disc";
        expect_refusal({}, (name + "' belongs to another DVD").c_str());
        std::filesystem::remove(file);
    }
    EXPECT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
}

TEST_F(Slideshow, ShowsPhotosAndClipsAndKeepsOtherFiles)
{
    std::string const clip = folder / "clip.mp4";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x48:rate=25:duration=2", clip});
    // The second round replaces the disc of the first, with the user's note already in it. The
    // name of the note starts like that of a video file, so clearing up by "VTS_" alone would
    // delete it.
    for (int i = 0; i < 2; i++) {
        auto const finished = Run({disc, "--album", photo, clip, "--seconds", "1", "--album", photo});
        ASSERT_EQ(finished.exit_code, 0) << finished.output;
        std::ofstream(disc + "/VIDEO_TS/VTS_notes.txt") << "mine";
    }
    // Album and slide: the first album has the photo and the clip, the second one photo.
    EXPECT_THAT(PlayDisc(disc), testing::ElementsAre("1.1", "1.2", "2.1"));
    // Now there is one album instead of two, so the files of title set 02 have to go while the
    // note stays.
    ASSERT_EQ(Run({disc, clip, "--transition", "0"}).exit_code, 0);
    EXPECT_EQ(base::ReadFile(disc + "/VIDEO_TS/VTS_notes.txt"), "mine");
    EXPECT_FALSE(std::filesystem::exists(disc + "/VIDEO_TS/VTS_02_0.IFO")) << "of the old disc";

    // Each frame is scaled to 8 by 8 grey pixels of one byte, so every 64 bytes of the output are
    // one frame.
    std::string const pixels = OutputOf({"ffmpeg", "-v", "quiet", "-i", disc + "/VIDEO_TS/VTS_01_1.VOB", "-vf",
        "scale=8:8", "-pix_fmt", "gray", "-f", "rawvideo", "-"});
    std::set<std::string> pictures;
    for (size_t at = 0; at + 64 <= pixels.size(); at += 64)
        pictures.insert(pixels.substr(at, 64));
    // Two seconds at 25 frames each make 50. The set keeps different frames only; a clip shown as
    // a still would leave about one of them, not more than 25.
    EXPECT_EQ(pixels.size() / 64, 50u);
    EXPECT_GT(pictures.size(), 25u) << "the clip moves";
}

TEST_F(Slideshow, TakesTheFilmOfAnOldDvd)
{
    Disc const old({.title_sets = {{1}, {4}}});
    // The same DVD is given in two ways: as the folder that holds its video folder, and as the IFO
    // file of its first title set.
    std::string const whole = old.VideoFolder().parent_path(), first = old.VideoFolder() / "VTS_01_0.IFO";
    auto const finished = Run({disc, whole, "--album", first});
    ASSERT_EQ(finished.exit_code, 0) << finished.output;
    EXPECT_THAT(OutputOf({"lsdvd", disc}),
        testing::AllOf(
            testing::HasSubstr("Title: 01, Length: 00:00:02"), testing::HasSubstr("Title: 02, Length: 00:00:00")));

    // The new disc cannot be made from the one whose place it takes.
    for (std::string const source : {"", "/VIDEO_TS", "/VIDEO_TS/VIDEO_TS.IFO", "/VIDEO_TS/VTS_02_0.IFO"}) {
        // Four ways to name the disc that is to be replaced, from its folder down to a single file
        // in it; each has to be recognised as the target.
        auto const refused = Run({disc, disc + source});
        EXPECT_EQ(refused.exit_code, 1);
        EXPECT_THAT(refused.output, testing::HasSubstr("lies where the new slideshow will be")) << source;
    }
    // The first title set is still complete, but the DVD as a whole lacks the video of its second.
    std::filesystem::remove(old.VideoFolder() / "VTS_02_1.VOB");
    EXPECT_THAT(Run({disc, first, whole}).output, testing::HasSubstr("is a DVD of which a part is missing"));
}

TEST_F(Slideshow, NamesFilesThatAreNotShownWhole)
{
    std::string const damaged = folder / "damaged.png";
    std::string content = *base::ReadFile(photo);
    // Writes over everything after the four letters of the first IDAT chunk. The header before it
    // stays intact, so the file still looks like a PNG of a known size, and the damage shows only
    // when its pixels are decoded.
    std::fill(content.begin() + content.find("IDAT") + 4, content.end(), 'x');
    std::ofstream(damaged, std::ios::binary) << content;
    std::string const cut = folder / "cut.jpg";
    com::Create<ImageFile3>()->Save(MakePicture(72, 57, kRed).Get(), 0, cut);
    // Only the end of the JPEG data is lost, so a part of the picture can still be decoded, unlike
    // that of the PNG above.
    std::filesystem::resize_file(cut, std::filesystem::file_size(cut) - 50);
    std::string const clip = folder / "clip.mp4", music = folder / "music.flac";
    // "faststart" puts the index of the MP4 file before its data. Without it the index would be
    // lost with the second half, and the clip could not be opened at all instead of breaking off.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x48:rate=25:duration=4", "-movflags",
        "faststart", clip});
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "anoisesrc=duration=4", music});
    for (auto& file : {clip, music})
        std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
    auto const finished = Run({disc, photo, damaged, cut, clip, "--seconds", "1", "--music", music});
    // The code tells of the damage although the slideshow is made, as the last check shows.
    EXPECT_EQ(finished.exit_code, 1);
    EXPECT_THAT(finished.output, testing::HasSubstr("damaged.png' is damaged; its slide is black"));
    EXPECT_THAT(finished.output, testing::HasSubstr("clip.mp4' breaks off"));
    EXPECT_THAT(finished.output, testing::HasSubstr("music.flac' breaks off"));
    EXPECT_THAT(finished.output, testing::HasSubstr("cut.jpg' is damaged; a part of its picture is missing"));
    EXPECT_TRUE(std::filesystem::exists(disc + "/VIDEO_TS/VTS_01_1.VOB"));
}

// A disc has room for 99 chapters, so here every second photo gets one.
TEST_F(Slideshow, LetsViewersJumpThroughTheWholeAlbum)
{
    std::vector<std::string> arguments{disc, "--seconds", "1", "--transition", "0"};
    // One chapter for each of 110 photos would be more than 99; one for every two gives 55, each 2
    // seconds long.
    arguments.insert(arguments.end(), 110, photo);
    ASSERT_EQ(Run(arguments).exit_code, 0);
    std::string const chapters = OutputOf({"lsdvd", "-c", disc});
    EXPECT_THAT(chapters, testing::HasSubstr("Chapters: 55"));
    EXPECT_THAT(chapters, testing::HasSubstr("Chapter: 55, Length: 00:00:02.000"));
}

// The terminal is closed, or the program killed; what a killed one leaves goes with the next start.
TEST_F(Slideshow, LeavesNothingWhenItIsEnded)
{
    // While the program works, folders can vanish under the iterator. With an error code it ends
    // the walk instead of throwing, and a disc that does not exist gives an empty set.
    auto const names = [&] {
        std::set<std::string> names;
        std::error_code none; // folders come and go
        for (std::filesystem::recursive_directory_iterator entry(disc, none), end; entry != end; entry.increment(none))
            names.insert(entry->path().filename());
        return names;
    };
    // SIGHUP comes first because it leaves no disc folder; after SIGKILL the folder stays, and the
    // last run needs what is in it.
    for (int const signal : {SIGHUP, SIGKILL}) {
        // Photos of an hour each keep the program busy long enough for the signal to reach it.
        base::Process slideshow(Command({disc, photo, photo, "--seconds", "3600", "--transition", "100"}));
        // Once this file exists the work is under way, with something to clear up. Should the
        // program end before that, the assertion stops a loop that would otherwise never end.
        while (!names().contains("titles.xml"))
            ASSERT_TRUE(slideshow.Running());
        kill(slideshow.Id(), signal);
        // A hangup can be caught, so the program cleans up and exits with 130. SIGKILL cannot,
        // which gives 128 + 9 = 137 and leaves the folder behind.
        EXPECT_EQ(slideshow.Wait(), signal == SIGHUP ? 130 : 128 + SIGKILL);
        EXPECT_EQ(std::filesystem::exists(disc), signal == SIGKILL);
    }
    ASSERT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
    EXPECT_THAT(names(), testing::Not(testing::Contains(testing::StartsWith("pictoreel"))));
}
