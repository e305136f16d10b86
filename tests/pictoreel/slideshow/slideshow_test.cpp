// Runs the program as its users do.

#include "platform/dvd/folder.h"
#include "tests/discs/disc.h"
#include "tests/support/media/media_files.h"
#include "tests/support/media/pictures.h"

#include <csignal>
#include <cstring>
#include <fstream>
#include <set>

namespace {

// Runs the slideshow program as a separate process and judges it by its exit code, its messages
// and the files it leaves behind. The fixture supplies one real photo, a text file named like a
// photo and another named as text, while the disc folder is only named, so a test begins without
// one. Run waits for the end and returns output and exit code; tests that must act on a running
// program hand Command to base::Process instead. Many tests run the program repeatedly on one
// folder, since replacing an earlier disc without harming other files is much of what they check.
struct Slideshow : testing::Test {
    Slideshow()
    {
        com::Create<ImageFile3>()->Save(MakePicture(72, 57, kRed).Get(), 0, photo);
        // The extension decides how this text is treated: text.jpg is refused as a broken photo,
        // whereas notes.txt is left out with a message if its album has something else to show,
        // and refused if it is all the album has.
        std::ofstream(folder / "text.jpg") << "no picture";
        std::ofstream(folder / "notes.txt") << "no picture either";
    }

    static std::vector<std::string> Command(std::vector<std::string> arguments)
    {
        // The program is found relative to the test binary, not to the current directory: a binary
        // /b/tests/all gives /b/bin/slideshow.
        base::Path const tests = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        arguments.insert(arguments.begin(), tests.parent_path() / "bin/slideshow");
        return arguments;
    }
    static base::Finished Run(const std::vector<std::string>& arguments)
    {
        return base::RunProgram(Command(arguments));
    }

    // Must stay declared before photo and disc, because members are initialized in order and both
    // paths are built from it.
    TemporaryFolder folder;
    // The quotes, the ampersand, the angle brackets and the accented letter have a meaning in
    // shells or XML or need proper encoding, so every test that shows this photo also checks that
    // such a name survives.
    std::string const photo = folder / "a 'photo' & \"more\" <é>.png";
    // Not created here: the program has to make it, and some tests check that it did not.
    std::string const disc = folder / "disc";
};

}

TEST_F(Slideshow, SaysWhatIsWrong)
{
    // One album comes from the plain photo and the loop adds 63 more, which makes 64, one more
    // than the 63 that the message names.
    std::vector<std::string> many_albums{disc, photo};
    for (int i = 1; i < 64; i++)
        many_albums.insert(many_albums.end(), {"--album", photo});
    // Here exit code 2 goes with mistakes in the options and their values, and 1 with files,
    // folders or amounts that cannot be used. The expected text is only a part of the output.
    struct {
        std::vector<std::string> arguments;
        int exit_code;
        std::string expected;
    } const cases[] = {
        {{}, 2, "Usage:"},
        {{"--help"}, 0, "Usage:"},
        {{disc}, 2, "at least one photo"},
        {{"", disc, photo}, 2, "folder for the slideshow has an empty name"},
        {{disc, photo, "--seconds", "no"}, 2, "--seconds takes a number"},
        {{disc, "--album", photo, "--album", "--album", photo}, 2, "at least one photo for each album"},
        {{disc, "-photo.jpg"}, 2, "There is no option -photo.jpg"},
        {{disc, "--", "-photo.jpg"}, 1, "There is no file '-photo.jpg'"},
        {{disc, photo, folder / "text.jpg"}, 1, "text.jpg' cannot be read as a photo"},
        {{disc, folder / ""}, 1, "/' is a folder; name the files in it"},
        {{disc, photo, "--album", folder / "notes.txt"}, 1, "notes.txt' cannot be read as a photo"},
        {{disc, photo, "--music", folder / "notes.txt"}, 1, "notes.txt' cannot be read as music"},
        {{disc, photo, "--music", photo}, 1, "cannot be read as music"},
        {{disc, photo + "\xFF"}, 1, "not valid text"},
        {{folder / "a|b", photo}, 1, "'|'"},
        {{photo, photo}, 1, "The folder comes first"},
        {{photo + "/disc", photo}, 1, "cannot be made: Not a directory"},
        {{disc + "/VIDEO_TS", photo}, 1, "makes a folder VIDEO_TS itself"},
        {{disc + "/VIDEO_TS/", photo}, 1, "makes a folder VIDEO_TS itself"},
        {{disc, photo, "--music", ""}, 1, "There is no file ''"},
        {{disc, photo, "--transition", "99999"}, 2, "that --transitions lists"},
        {many_albums, 1, "63 albums"},
    };
    for (auto& c : cases) {
        auto const finished = Run(c.arguments);
        EXPECT_EQ(finished.exit_code, c.exit_code) << finished.output;
        EXPECT_THAT(finished.output, testing::HasSubstr(c.expected));
        // Neither a refusal nor the help may create the folder, which also means that the next
        // case starts without one.
        EXPECT_FALSE(std::filesystem::exists(disc));
    }
}

TEST_F(Slideshow, NamesAllBadFilesAtOnce)
{
    // The link points to itself, so opening it fails with the system's error about too many levels
    // of links.
    std::filesystem::create_symlink("circle.jpg", folder / "circle.jpg");
    // Opening a pipe for reading normally waits for a writer, and none ever comes here, so a
    // program that simply opened it would hang this test.
    mkfifo((folder / "pipe.jpg").c_str(), 0600);
    // The zero bytes come from a std::string because a literal would end at the first one. The
    // text after \x18 is written separately because its f would otherwise be read as another
    // hexadecimal digit.
    std::ofstream(folder / "phone.heic") << std::string(3, '\0') << "\x18"
                                         << "ftypheic" << std::string(100, '\0');
    std::ofstream(folder / "new.jxl") << "\xFF\x0A" << std::string(100, '\0');
    std::ofstream(folder / "empty.jpg");
    // Serves twice: as the sound of the clip below, and by itself as a file that has sound but no
    // pictures.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "anoisesrc=duration=1", folder / "song.flac"});
    // Nobody can decode such pictures.
    std::string const clip = folder / "clip.mkv";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x48:duration=1", "-i",
        folder / "song.flac", "-c:v", "mpeg4", clip});
    std::string content = *base::ReadFile(clip);
    // The new name has the same seven characters as the old one, so the lengths and positions
    // stored in the Matroska file stay right and only the format becomes unknown.
    content.replace(content.find("V_MPEG4"), 7, "V_OTHER");
    std::ofstream(clip, std::ios::binary) << content;
    // All the bad files go into a single run, so the program must not stop at the first one. The
    // good photo is bad only as music.
    auto const finished = Run({disc, clip, folder / "missing.jpg", "--album", photo, folder / "text.jpg",
        folder / "song.flac", folder / "circle.jpg", folder / "pipe.jpg", folder / "phone.heic", folder / "new.jxl",
        folder / "empty.jpg", "--music", photo});
    EXPECT_EQ(finished.exit_code, 1);
    for (auto expected : {"There is no file '", "new.jxl' is a JPEG XL image, which cannot be read",
             "empty.jpg' is empty", "text.jpg' cannot be read as a photo or clip", "pipe.jpg' is a pipe",
             "phone.heic' is a photo in HEIC format", "circle.jpg' cannot be read: Too many levels",
             "png' cannot be read as music", "clip.mkv' is a clip whose pictures are in a format that cannot be read",
             "song.flac' has sound only; to play it with the photos, name it after --music"})
        EXPECT_THAT(finished.output, testing::HasSubstr(expected));
}

TEST_F(Slideshow, TakesThePlaceOfItsOwnDiscsOnly)
{
    std::string const videos = disc + "/VIDEO_TS", foreign = videos + "/VTS_05_1.VOB";
    // Puts the usual arguments in front of the given ones and expects a refusal. A percent sign
    // would be progress output, so its absence shows that the user hears of the problem before
    // waiting for the rendering.
    auto const expect_refusal = [&](std::vector<std::string> arguments, const char* expected) {
        arguments.insert(arguments.begin(), {disc, photo, "--seconds", "1"});
        auto const finished = Run(arguments);
        EXPECT_EQ(finished.exit_code, 1);
        EXPECT_THAT(finished.output, testing::HasSubstr(expected));
        EXPECT_THAT(finished.output, testing::Not(testing::HasSubstr("%"))) << "told before rendering";
    };
    create_directory(base::Path(disc));
    // A plain file now has the name that the program needs for its folder.
    std::ofstream(videos) << "no folder";
    expect_refusal({}, "VIDEO_TS' cannot be made");
    std::filesystem::remove(videos);

    // The user's own folder, to which the disc only has a link.
    std::filesystem::create_directory(folder / "linked");
    // A relative target counts from the folder that holds the link, so ../linked seen from the
    // disc folder is the folder made just above.
    std::filesystem::create_directory_symlink("../linked", videos);
    std::ofstream(foreign) << "another disc";
    expect_refusal({}, "VTS_05_1.VOB' belongs to another DVD");
    EXPECT_EQ(base::ReadFile(foreign), "another disc");
    std::filesystem::remove(foreign);
    // This name has no place on a DVD, so unlike the VOB before it the file must not prevent the
    // slideshow, and must still be there afterwards.
    std::ofstream(videos + "/notes.txt") << "mine";
    ASSERT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
    EXPECT_EQ(base::ReadFile(folder / "linked/notes.txt"), "mine");

    // The run above left this VOB in the folder. As music it would be read from the very place
    // that the new disc takes over.
    expect_refusal({"--music", videos + "/VTS_01_1.VOB"}, "lies where the new slideshow will be");
    // A slideshow of the program's own is in place now, yet each of these stray files must still
    // cause a refusal: one of another title set, one that would continue the slideshow's own set,
    // and one of the disc's menu.
    for (std::string const name : {"VTS_05_1.VOB", "VTS_01_2.VOB", "VIDEO_TS.VOB"}) {
        base::Path const file = base::Path(videos) / name;
        std::ofstream(file) << "another disc";
        expect_refusal({}, (name + "' belongs to another DVD").c_str());
        std::filesystem::remove(file);
    }
    // With the strays gone the rest counts as the program's own disc again, so the refusals have
    // not altered it.
    EXPECT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
    // Without the main table and its backup, the remaining files no longer pass for the program's
    // own slideshow, although it did write them.
    for (auto main : {"/VIDEO_TS.IFO", "/VIDEO_TS.BUP"})
        std::filesystem::remove(videos + main);
    expect_refusal({}, "VTS_01_0.BUP' belongs to another DVD");
}

// Somebody copied a DVD over a part of a slideshow, or beside it.
TEST_F(Slideshow, KeepsCopiedPartsOfOtherDiscs)
{
    base::Path const other = folder / "other/VIDEO_TS", videos = disc + "/VIDEO_TS";
    // Two albums give two title sets, so that both VTS_01 and VTS_02 exist to be overwritten in
    // turn.
    std::vector<std::string> const again{disc, photo, "--seconds", "1", "--album", photo};
    // The other disc is a slideshow from the same program, so it is not enough to recognize who
    // made a file; the program must notice that the parts do not belong together.
    ASSERT_EQ(Run({folder / "other", photo, "--seconds", "1"}).exit_code, 0);
    for (std::string const title_set : {"VTS_01_", "VTS_02_"}) {
        ASSERT_EQ(Run(again).exit_code, 0);
        for (std::string const rest : {"0.IFO", "0.BUP", "1.VOB"})
            copy_file(other / ("VTS_01_" + rest), videos / (title_set + rest),
                std::filesystem::copy_options::overwrite_existing);
        auto const finished = Run(again);
        EXPECT_EQ(finished.exit_code, 1);
        EXPECT_THAT(finished.output, testing::HasSubstr(title_set + "0.BUP' belongs to another DVD"));
        // Clears the mixed disc away, or the run at the start of the next round would be refused.
        remove_all(base::Path(disc));
    }

    create_directory(base::Path(disc));
    copy(other, disc + "/video_ts", std::filesystem::copy_options::recursive);
    EXPECT_EQ(Run(again).exit_code, 0) << "a slideshow whose folder has small letters";
    // The old folder keeps its spelling. A second one in capitals would clash with it on a disc.
    EXPECT_FALSE(exists(videos));
    // The main table turns into the table of a third title set, which the slideshow never had. The
    // small letters check that DVD names are recognized in either case.
    rename(base::Path(disc + "/video_ts/VIDEO_TS.IFO"), base::Path(disc + "/video_ts/vts_03_0.ifo"));
    EXPECT_THAT(Run(again).output, testing::HasSubstr("vts_03_0.ifo' belongs to another DVD"));
    // Both spellings now exist side by side, which a file system that tells capitals from small
    // letters allows but a disc does not.
    create_directory(videos);
    EXPECT_THAT(Run(again).output, testing::HasSubstr("which are the same on a disc"));
}

// Somebody has put a link where a killed slideshow leaves its work.
TEST_F(Slideshow, TakesNobodysFilesThroughALink)
{
    std::string const letter = folder / "documents/letter.txt", link = disc + "/pictoreel-unfinished-exchange-video_ts";
    create_directory(base::Path(disc));
    create_directory(base::Path(letter).parent_path());
    std::ofstream(letter) << "mine";
    // The link leads from inside the disc folder to the documents beside it. Clearing up leftovers
    // through it would delete the letter.
    std::filesystem::create_directory_symlink("../documents", link);
    auto const finished = Run({disc, photo, "--seconds", "1"});
    EXPECT_EQ(finished.exit_code, 1);
    EXPECT_THAT(finished.output, testing::HasSubstr(link + "' is in the way"));
    EXPECT_EQ(base::ReadFile(letter), "mine");
}

// A killed slideshow was about to take the old one's place, with what others had put there. Since then a file browser
// has looked at the folder.
TEST_F(Slideshow, KeepsBothOfTwoFilesWithOneName)
{
    base::Path const left = disc + "/pictoreel-unfinished-exchange-video_ts", videos = disc + "/VIDEO_TS";
    for (auto& place : {left, videos}) {
        create_directories(place);
        // Writing a path to a stream puts it in quotation marks, which is why the checks below
        // expect them. The content thus tells from which folder each file came.
        std::ofstream(place / "Thumbs.db") << place;
        std::ofstream(place / ".pictoreel-unfinished-123-4") << "could not be removed";
    }
    // The first run brings both folders together. The second finds no leftovers but must still
    // carry both files over under the names they have got.
    for (int i = 0; i < 2; i++) {
        auto const finished = Run({disc, photo, "--seconds", "1"});
        ASSERT_EQ(finished.exit_code, 0) << finished.output;
    }
    // The file that was already in VIDEO_TS keeps its name, and the one from the unfinished
    // exchange gets a number before its extension. The file with the program's own prefix counts
    // as leftover work and goes.
    EXPECT_EQ(base::ReadFile(videos / "Thumbs.db"), '"' + videos.string() + '"');
    EXPECT_EQ(base::ReadFile(videos / "Thumbs (2).db"), '"' + left.string() + '"');
    EXPECT_FALSE(exists(videos / ".pictoreel-unfinished-123-4"));
}

// Such slideshows have no number in their mark.
TEST_F(Slideshow, TakesThePlaceOfOlderSlideshows)
{
    ASSERT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
    base::Path const videos = disc + "/VIDEO_TS", table = videos / "VTS_01_0.IFO";
    auto manager = dvd::LoadManager(videos).value();
    // Keeps the 19 characters of the text and clears whatever follows them, which takes the number
    // out of the mark.
    std::fill(manager.provider.begin() + std::strlen("Pictoreel slideshow"), manager.provider.end(), '\0');
    std::string content = base::ReadFile(table).value();
    // Clears bytes 2016 to 2047, the end of the table's first sector of 2048 bytes, so that the
    // title set looks old as well and not just the manager.
    std::fill_n(content.begin() + 2048 - 32, 32, '\0');
    ASSERT_TRUE(base::ReplaceFile(table, content) && dvd::SaveManager(videos, manager, 1));
    EXPECT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
}

TEST_F(Slideshow, IsMadeOnlyOnceAtATimeInAFolder)
{
    // Two photos of an hour each with a transition keep the first program busy for as long as the
    // test needs it.
    base::Process first(Command({disc, photo, photo, "--seconds", "3600", "--transition", "100"}));
    // The appearance of AUDIO_TS shows that the first program has begun to work in the folder. If
    // it ends before that, the assertion stops the loop, which would otherwise go on forever.
    while (!std::filesystem::exists(disc + "/AUDIO_TS"))
        ASSERT_TRUE(first.Running());
    auto const second = Run({disc, photo, "--seconds", "1"});
    EXPECT_EQ(second.exit_code, 1);
    EXPECT_THAT(second.output, testing::HasSubstr("disc' is in use"));
    EXPECT_TRUE(first.Running());
}

// Root may do everything, so somebody else makes the second one.
TEST_F(Slideshow, SaysBeforeItBeginsWhatCannotMakeWay)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can share a folder with another user";
    ASSERT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
    base::Path const videos = disc + "/VIDEO_TS";
    // Belongs to root, so the other user can neither write to it nor move it elsewhere.
    std::filesystem::create_directory(videos / "mine");
    // The other user must be able to pass through the temporary folder to reach the photo and the
    // disc.
    chmod(folder.Location().c_str(), 0755);
    auto const expect_refusal = [&](mode_t shared, const std::string& kept) {
        chmod(disc.c_str(), shared);
        chmod(videos.c_str(), 0777);
        // Drops root's user, group and additional groups for this one command, while the test
        // itself keeps them to set up the next case.
        std::vector<std::string> command{"setpriv", "--reuid=65534", "--regid=65534", "--clear-groups"};
        std::ranges::copy(Command({disc, photo, "--seconds", "1"}), std::back_inserter(command));
        auto const finished = base::RunProgram(command);
        EXPECT_EQ(finished.exit_code, 1);
        EXPECT_THAT(finished.output, testing::HasSubstr(kept + "' cannot make way"));
        EXPECT_THAT(finished.output, testing::Not(testing::HasSubstr("%"))) << "told before rendering";
    };
    // Everybody may write to both folders, so only the subfolder is in the way: moving a folder to
    // another parent needs write permission on the folder itself.
    expect_refusal(0777, "VIDEO_TS/mine");
    // The sticky bit lets only the owner rename what lies in the disc folder, so now VIDEO_TS as a
    // whole cannot be moved, whatever its own permissions are.
    expect_refusal(01777, "VIDEO_TS");
}

// With a little more room each time it fails while the pictures are written, then while the disc is finished.
TEST_F(Slideshow, KeepsTheOldOneWhenTheDiskIsFull)
{
    std::string const old = folder / "old", small = folder / "small";
    std::vector<std::string> arguments{disc, photo, photo, "--seconds", "2", "--album", photo};
    ASSERT_EQ(Run({old, photo, "--seconds", "1"}).exit_code, 0);
    // This disc is made with plenty of room only to measure how much space the new slideshow
    // takes.
    ASSERT_EQ(Run(arguments).exit_code, 0);
    std::filesystem::create_directory(small);
    arguments.front() = small;
    int whole = 0;
    // Kilobytes beyond the size of both discs together: if they take 5000, the first disk holds
    // 5020 and the last 5180.
    for (int const room : {20, 60, 100, 180}) {
        // A mount namespace of its own lets the script mount a small disk in memory, as a rule
        // without real root rights, and the disk vanishes with it. The script copies the old
        // slideshow there and runs the program over it. Exit code 77 means that no disk could be
        // mounted, and 78 that the program failed and the old slideshow was no longer as before.
        std::vector<std::string> command{"unshare", "--map-root-user", "--mount", "sh", "-c",
            R"(old=$1 new=$2 small=$3 room=$4; shift 4
            size=$(du -sck "$old" "$new" | tail -n 1 | cut -f 1)
            mount -t tmpfs -o size=$((size + room))k none "$small" || exit 77
            cp -r "$old/." "$small"
            "$@"; code=$?
            [ $code = 0 ] || diff -r "$old" "$small" || exit 78
            exit $code)",
            "sh", old, disc, small, std::to_string(room)};
        // These words follow the script's own four, which shift 4 removes, so that "$@" is exactly
        // the program and its arguments.
        for (auto& word : Command(arguments))
            command.push_back(word);
        auto const finished = base::RunProgram(command);
        if (finished.exit_code == 77 || finished.output.starts_with("unshare"))
            GTEST_SKIP() << "no small disk to be had here: " << finished.output;
        whole += finished.exit_code == 0;
        if (finished.exit_code != 0) {
            // Also catches the script's code 78, so a failed run that changed the old slideshow
            // fails the test.
            EXPECT_EQ(finished.exit_code, 1);
            EXPECT_THAT(finished.output, testing::HasSubstr("The disk is full"));
        }
    }
    // At least one size must suffice, or the test would never show that the new slideshow fits
    // once there is enough room.
    EXPECT_GT(whole, 0);
}

TEST_F(Slideshow, TellsInTimeWhichDiscLongFilmsNeed)
{
    std::string const clip = folder / "fifty minutes.mp4";
    // Lasts 3000 seconds, but with tiny pictures, one a second, so that it is made quickly.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=size=16x16:rate=1:duration=3000", clip});
    struct {
        size_t clips;
        const char* expected;
    } const cases[] = {
        {1, "%"},
        {3, "lasts 150 minutes. To fit a DVD, its pictures get 3.9 instead of 6.0 Mbit/s"},
        {5, "lasts 250 minutes; it needs a double-layer DVD"},
        {10, "lasts 500 minutes, longer than any DVD holds"},
    };
    for (auto& c : cases) {
        std::vector<std::string> arguments{disc, "--transition", "0"};
        // The same clip is named several times: three times 50 minutes are the 150 of the message.
        // Transitions are off, so the lengths simply add up.
        arguments.insert(arguments.end(), c.clips, clip);
        // Looks at what one Read returns instead of waiting for the end, since encoding hours of
        // film would take far too long. For a single clip, progress is all that is expected.
        base::Process slideshow(Command(arguments), base::Process::Output::ReadWithErrors);
        EXPECT_THAT(slideshow.Read(), testing::HasSubstr(c.expected));
    }
}

TEST_F(Slideshow, ShowsPhotosAndClipsAndKeepsOtherFiles)
{
    std::string const clip = folder / "clip.mp4";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x48:rate=25:duration=2", clip});
    // The second run replaces the first one's disc. The file written after each run begins like
    // the name of a title set without being one, so it must be kept.
    for (int i = 0; i < 2; i++) {
        auto const finished = Run({disc, "--album", photo, clip, "--seconds", "1", "--album", photo});
        ASSERT_EQ(finished.exit_code, 0) << finished.output;
        std::ofstream(disc + "/VIDEO_TS/VTS_notes.txt") << "mine";
    }
    EXPECT_THAT(PlayDisc(disc), testing::ElementsAre("1.1", "1.2", "2.1"));
    // One album instead of two, so the files of the second title set have to disappear with the
    // old disc.
    ASSERT_EQ(Run({disc, clip, "--transition", "0"}).exit_code, 0);
    EXPECT_EQ(base::ReadFile(disc + "/VIDEO_TS/VTS_notes.txt"), "mine");
    EXPECT_FALSE(std::filesystem::exists(disc + "/VIDEO_TS/VTS_02_0.IFO")) << "of the old disc";

    // Shrinks each picture to 8 by 8 grey pixels of one byte, so that every 64 bytes of output are
    // one picture.
    std::string const pixels = OutputOf({"ffmpeg", "-v", "quiet", "-i", disc + "/VIDEO_TS/VTS_01_1.VOB", "-vf",
        "scale=8:8", "-pix_fmt", "gray", "-f", "rawvideo", "-"});
    std::set<std::string> pictures;
    for (size_t at = 0; at + 64 <= pixels.size(); at += 64)
        pictures.insert(pixels.substr(at, 64));
    // Two seconds at 25 pictures a second make 50. More than half of them must differ, which a
    // clip frozen on one picture could not achieve.
    EXPECT_EQ(pixels.size() / 64, 50u);
    EXPECT_GT(pictures.size(), 25u) << "the clip moves";
}

// As they lie beside photos, where a person names all that a folder holds.
TEST_F(Slideshow, LeavesOutWhatIsNeitherPhotoNorClip)
{
    using namespace std::string_literals;
    std::string const jpeg = folder / "photo.jpg";
    com::Create<ImageFile3>()->Save(MakePicture(720, 576, kRed).Get(), 0, jpeg);
    // The whole photo is put inside Thumbs.db and photos.zip, so a program that searches a file
    // for picture data would wrongly take them for photos.
    std::string const pixels = *base::ReadFile(jpeg);
    // Contents are std::string because some hold zero bytes. The s after the literal of
    // desktop.ini keeps it from ending at the first of them.
    struct {
        const char* name;
        std::string content;
    } const others[] = {
        {"IMG_1.AAE", "<?xml version=\"1.0\"?><plist/>"},
        {"Thumbs.db", "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1" + std::string(504, '\0') + pixels},
        {"desktop.ini", "\xFF\xFE[\0.\0S\0h\0e\0l\0l\0]\0\r\0\n\0"s},
        {"photos.zip", "PK\3\4" + std::string(26, '\0') + pixels + pixels + pixels},
        {".nomedia", ""},
    };
    std::vector<std::string> arguments{disc, photo, "--seconds", "1", folder / "trip", folder / "notes.txt"};
    std::filesystem::create_directory(folder / "trip");
    for (auto& other : others) {
        std::ofstream(folder / other.name, std::ios::binary) << other.content;
        arguments.push_back(folder / other.name);
    }
    // A real photo comes last, to show that the files left out do not end the album early: the
    // disc has two chapters, one for each photo.
    arguments.push_back(jpeg);
    auto const finished = Run(arguments);
    EXPECT_EQ(finished.exit_code, 0) << finished.output;
    for (auto& other : others)
        EXPECT_THAT(finished.output, testing::HasSubstr(other.name + "' is left out: it is neither photo nor clip"s));
    EXPECT_THAT(finished.output, testing::HasSubstr("trip' is left out: it is a folder"));
    EXPECT_THAT(PlayDisc(disc), testing::ElementsAre("1.1", "1.2"));

    // Without the system's list of file types.
    std::vector<std::string> command = Command({disc, photo, jpeg, jpeg, folder / "notes.txt"});
    // Points the search for the shared list of file types at an empty folder, so the program must
    // recognize the text file by itself.
    command.insert(command.begin(), {"env", "XDG_DATA_DIRS=" + folder / "trip"});
    EXPECT_THAT(OutputOf(command), testing::HasSubstr("notes.txt' is left out: it is neither photo nor clip"));
    EXPECT_THAT(PlayDisc(disc), testing::ElementsAre("1.1", "1.2", "1.3"));
}

TEST_F(Slideshow, PlaysSongsOneAfterAnotherAndAllAgainUntilTheEnd)
{
    std::string const low = folder / "low.flac", high = folder / "high.flac";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "sine=frequency=400:duration=1", low});
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "sine=frequency=1000:duration=2", high});
    ASSERT_EQ(Run({disc, photo, "--seconds", "5", "--music", low, "--music", high}).exit_code, 0);
    auto const sound = media::SamplesIn(disc + "/VIDEO_TS/VTS_01_1.VOB");
    struct {
        double second;
        int frequency;
        double loudness;
    } const cases[] = {
        {0.4, 400, 1}, {1.2, 1000, 1}, {2.8, 1000, 1}, {3.5, 400, 0.75}, {4.2, 1000, 0.4}, {4.8, 1000, 0.1}};
    // A tenth of a second at 48000 samples a second.
    constexpr int kTenth = 4800;
    auto const loudest = [&](double second) {
        return *std::max_element(&sound[second * 48000], &sound[second * 48000 + kTenth]);
    };
    for (auto& c : cases) {
        int crossings = 0;
        for (int i = 0; i < kTenth; i++)
            crossings += (sound[c.second * 48000 + i] < 0) != (sound[c.second * 48000 + i + 1] < 0);
        // A sine wave changes its sign twice in each period: 400 Hz gives 80 changes in a tenth of
        // a second, and 80 times 5 is 400 again.
        EXPECT_NEAR(crossings * 5, c.frequency, 20) << c.second;
        // Compared with the loudness at 0.4 seconds, so the level at which the sound was encoded
        // does not matter.
        EXPECT_NEAR(double(loudest(c.second)) / loudest(0.4), c.loudness, 0.06) << c.second;
    }
}

TEST_F(Slideshow, TakesTheFilmOfAnOldDvd)
{
    Disc const old({.title_sets = {{1}, {4, 3, 2}}});
    std::string const whole = old.VideoFolder().parent_path(), first = old.VideoFolder() / "VTS_01_0.IFO";
    // Names the same DVD in three ways: as a whole, which takes its longest film, by the number of
    // a title, and by the table of one title set.
    auto const finished = Run({disc, whole, whole + "#4", "--album", first, "--transition", "0"});
    ASSERT_EQ(finished.exit_code, 0) << finished.output;
    // Title 4 is not among the others, because the command line takes it too.
    EXPECT_THAT(finished.output,
        testing::HasSubstr("'" + whole + "' the longest film was taken; the others are '" + whole + "#1' (0:01), '" +
            whole + "#3' (0:02)\n"));
    // The first album has the four chapters of the longest film and the two of title 4, and the
    // second album has the single chapter of the first title set.
    EXPECT_THAT(PlayDisc(disc), testing::ElementsAre("1.1", "1.2", "1.3", "1.4", "1.5", "1.6", "2.1"));
    EXPECT_THAT(Run({disc, whole + "#5"}).output, testing::HasSubstr("The DVD '" + whole + "' has no title 5\n"));
    // Another program reads the disc here, so the lengths do not depend on the project's own
    // reader.
    EXPECT_THAT(OutputOf({"lsdvd", disc}),
        testing::AllOf(
            testing::HasSubstr("Title: 01, Length: 00:00:03"), testing::HasSubstr("Title: 02, Length: 00:00:00")));

    // The new disc cannot be made from the one whose place it takes.
    for (std::string const source : {"", "/VIDEO_TS", "/VIDEO_TS/VIDEO_TS.IFO", "/VIDEO_TS/VTS_02_0.IFO"}) {
        auto const refused = Run({disc, disc + source});
        EXPECT_EQ(refused.exit_code, 1);
        EXPECT_THAT(refused.output, testing::HasSubstr("lies where the new slideshow will be")) << source;
    }
    std::string const image = folder / "old.iso";
    OutputOf({"genisoimage", "-quiet", "-dvd-video", "-o", image, whole});
    EXPECT_THAT(Run({disc, image}).output, testing::HasSubstr("old.iso' is the image of a disc; mount or unpack it"));
    std::filesystem::remove(old.VideoFolder() / "VTS_02_1.VOB");
    EXPECT_THAT(Run({disc, first, whole}).output, testing::HasSubstr("is a DVD of which a part is missing"));
    // The backup goes too, so that no copy of the table is left.
    for (auto* table : {"VTS_02_0.IFO", "VTS_02_0.BUP"})
        std::filesystem::remove(old.VideoFolder() / table);
    EXPECT_THAT(Run({disc, whole}).output, testing::HasSubstr("is a DVD of which 'VTS_02_0.IFO' is missing"));
}

TEST_F(Slideshow, LeavesOutNoMainFilmOfADvdWithoutAWord)
{
    Disc const old({.title_sets = {{3, 1, 6}}});
    std::string const path = old.VideoFolder().parent_path();
    // Kept as a template: the lambda changes a copy of it for each disc, while the changes further
    // down are made to the template itself and so reach the last run.
    auto whole = dvd::LoadTitleSet(old.VideoFolder(), 1).value();
    auto const run = [&](std::vector<std::vector<dvd::Chapter>> titles) {
        std::vector sets{whole};
        sets[0].titles = std::move(titles);
        // Takes away what the first chain does at its end and lets it lead to the second. The
        // third chain, which is the longest, is then reached only if a title names it.
        sets[0].pgcs[0].after.clear();
        sets[0].pgcs[0].next = 2;
        EXPECT_TRUE(dvd::SaveDisc(old.VideoFolder(), dvd::Manager(), sets));
        return Run({disc, path});
    };
    // The only title plays the first chain and goes on to the second, so the long recording of the
    // third would be lost. The program refuses instead of choosing silently.
    auto const unnamed = run({{{1, 1}}});
    EXPECT_EQ(unnamed.exit_code, 1);
    EXPECT_THAT(unnamed.output, testing::HasSubstr(path + "' has a recording (0:03) that none of its titles"));
    // Whoever names a title by its number has made the choice, so the same disc is accepted.
    auto const chosen = Run({disc, path + "#1"});
    EXPECT_EQ(chosen.exit_code, 0) << chosen.output;
    // The first title leads to the second, but not through all of its chapters.
    auto const named = run({{{1, 1}}, {{2, 1}, {3, 1}}});
    EXPECT_EQ(named.exit_code, 0);
    EXPECT_THAT(named.output, testing::HasSubstr("the others are '" + path + "#1'"));
    // A title plays only the beginning of the longest chain's one cell.
    dvd::Pgc& longest = whole.pgcs[2];
    // The second chain gets a copy of the first cell while that is still short. Only then is the
    // original stretched to the end of the recording, so both begin at the same place but only the
    // third chain plays it whole.
    whole.pgcs[1].cells = {longest.cells[0]};
    longest.cells[0].last_sector = longest.cells.back().last_sector;
    longest.cells[0].time = longest.time;
    // The last sector was taken from the last cell above, so the cells may go only now. With one
    // cell left, one program that starts at it is all that the chain may have.
    longest.cells.resize(1);
    longest.programs = {1};
    EXPECT_THAT(run({{{1, 1}}}).output, testing::HasSubstr("has a recording (0:03)"));
}

// Encoded anew, it would need fewer bits. It plays one minute again and again.
TEST_F(Slideshow, KeepsLongFilmsThatFitAsTheyAre)
{
    std::string const clip = folder / "minute.mpg", old = folder / "old";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=size=720x576:rate=25:duration=60", "-target",
        "pal-dvd", "-aspect", "4:3", clip});
    ASSERT_EQ(Run({old, clip}).exit_code, 0);
    base::Path const videos = old + "/VIDEO_TS";
    auto set = dvd::LoadTitleSet(videos, 1).value();
    dvd::Pgc& film = set.pgcs[0];
    // All 150 cells play the same minute of the file, which makes a film of 150 minutes without
    // encoding one.
    film.cells.assign(150, film.cells[0]);
    film.time = dvd::PlayTime::FromFrames(150 * 60 * 25, 25);
    // The maps were made for one minute and do not fit the longer film.
    set.time_maps.clear();
    ASSERT_TRUE(base::ReplaceFile(videos / "VTS_01_0.IFO", dvd::WriteTitleSet(set, 0, 10'000).value()));

    base::Process slideshow(Command({disc, old}), base::Process::Output::ReadWithErrors);
    // Clips of 150 minutes get fewer bits and a message about it, as another test shows. This film
    // must go straight to the progress output, because it is taken over as it is.
    EXPECT_THAT(slideshow.Read(), testing::AllOf(testing::HasSubstr("%"), testing::Not(testing::HasSubstr("Mbit/s"))));
}

// However the DVD is named.
TEST_F(Slideshow, DoesNotEncodeFittingFilmsOfDvdsAnew)
{
    // Takes a checksum of the video stream as it is stored, without decoding it. Pictures encoded
    // anew would give another sum, even if they looked the same.
    auto const pictures = [](const std::string& file) {
        return OutputOf({"ffmpeg", "-v", "error", "-i", file, "-map", "0:v", "-c", "copy", "-f", "md5", "-"});
    };
    std::string const clip = folder / "clip.mpg", old = folder / "old";
    // The second is what a recorder makes at its best: in fields, and with more bits than a slideshow gets.
    for (std::string const coding : {"-b:v 6M", "-b:v 8500k -maxrate 9800k -flags +ildct+ilme -top 1"}) {
        // The noise is hard to compress, so that the pictures really use the bits they are
        // granted.
        OutputOf({"sh", "-c",
            "ffmpeg -y -v error -f lavfi -i testsrc2=size=720x576:rate=25:duration=4,noise=alls=30:allf=t "
            "-target pal-dvd -aspect 4:3 " +
                coding + " \"$1\"",
            "sh", clip});
        ASSERT_EQ(Run({old, clip}).exit_code, 0);
        for (std::string const source : {"", "/VIDEO_TS/VTS_01_0.IFO"}) {
            ASSERT_EQ(Run({disc, old + source}).exit_code, 0);
            // Compares with the clip itself, not with the first disc, so neither the step from
            // clip to disc nor the one from disc to disc may have encoded the pictures.
            EXPECT_EQ(pictures(disc + "/VIDEO_TS/VTS_01_1.VOB"), pictures(clip)) << coding << source;
        }
    }
}

TEST_F(Slideshow, NamesFilesThatAreNotShownWhole)
{
    std::string const damaged = folder / "damaged.png";
    std::string content = *base::ReadFile(photo);
    // Spares the header and the name of the first data chunk and overwrites all that follows. The
    // file is still recognized as a photo of known size, but has no picture data.
    std::fill(content.begin() + content.find("IDAT") + 4, content.end(), 'x');
    std::ofstream(damaged, std::ios::binary) << content;
    std::string const cut = folder / "cut.jpg";
    com::Create<ImageFile3>()->Save(MakePicture(72, 57, kRed).Get(), 0, cut);
    // Loses only the end of its data, so most of the picture can still be shown, unlike that of
    // the PNG.
    std::filesystem::resize_file(cut, std::filesystem::file_size(cut) - 50);
    std::string const clip = folder / "clip.mp4", music = folder / "music.flac";
    // The option moves the index of the MP4 to the front. At the end, it would be lost when the
    // file is halved, and the clip could not be opened at all.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x48:rate=25:duration=4", "-movflags",
        "faststart", clip});
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "anoisesrc=duration=4", music});
    std::string const film = folder / "film.mkv", whole = folder / "whole.h264";
    // Both copies must be made before the clip is halved. Only the film is halved later; the other
    // is bare H.264 without a container and must not be reported as broken off.
    for (auto& copy : {film, whole})
        OutputOf({"ffmpeg", "-v", "error", "-i", clip, "-c", "copy", copy});
    // Nothing can decode the first sound of these; the second clip has another.
    std::string const mute = folder / "mute.mkv", half = folder / "half mute.mkv";
    OutputOf({"ffmpeg", "-v", "error", "-i", clip, "-i", music, "-c", "copy", mute});
    // Maps the sound a second time, so this file has two sound tracks. Only the first is made
    // unreadable below, since find stops at the first match.
    OutputOf({"ffmpeg", "-v", "error", "-i", mute, "-map", "0", "-map", "0:a", "-c", "copy", half});
    for (auto& file : {mute, half}) {
        std::string bytes = *base::ReadFile(file);
        // Again the new name has the length of the old one, so the structure of the file stays
        // intact.
        bytes.replace(bytes.find("A_FLAC"), 6, "A_NONE");
        std::ofstream(file, std::ios::binary) << bytes;
    }
    for (auto& file : {clip, film, music})
        std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
    auto const finished =
        Run({disc, photo, damaged, cut, clip, film, whole, mute, half, "--seconds", "1", "--music", music});
    // The exit code reports the damage although the disc is made, as the last check shows.
    EXPECT_EQ(finished.exit_code, 1);
    EXPECT_THAT(finished.output, testing::HasSubstr("damaged.png' is damaged; its slide is black"));
    EXPECT_THAT(finished.output, testing::HasSubstr("clip.mp4' breaks off"));
    EXPECT_THAT(finished.output, testing::HasSubstr("film.mkv' breaks off"));
    EXPECT_THAT(finished.output, testing::HasSubstr("music.flac' breaks off"));
    EXPECT_THAT(finished.output, testing::HasSubstr("cut.jpg' is damaged; a part of its picture is missing"));
    // The slash belongs to the check: without it, the name of the half mute clip would match as
    // well.
    EXPECT_THAT(finished.output, testing::HasSubstr("/mute.mkv' has sound in a format that cannot be read"));
    for (auto healthy : {"whole.h264'", "half mute.mkv'"})
        EXPECT_THAT(finished.output, testing::Not(testing::HasSubstr(healthy)));
    EXPECT_TRUE(std::filesystem::exists(disc + "/VIDEO_TS/VTS_01_1.VOB"));
}

// A disc has room for 99 chapters, so here every second photo gets one.
TEST_F(Slideshow, LetsViewersJumpThroughTheWholeAlbum)
{
    std::vector<std::string> arguments{disc, "--seconds", "1", "--transition", "0"};
    // With 110 photos one chapter each would be too many, but two to a chapter give 55, each
    // lasting 2 seconds.
    arguments.insert(arguments.end(), 110, photo);
    ASSERT_EQ(Run(arguments).exit_code, 0);
    std::string const chapters = OutputOf({"lsdvd", "-c", disc});
    EXPECT_THAT(chapters, testing::HasSubstr("Chapters: 55"));
    EXPECT_THAT(chapters, testing::HasSubstr("Chapter: 55, Length: 00:00:02.000"));
}

// The terminal is closed, or the program killed; what a killed one leaves goes with the next start.
TEST_F(Slideshow, LeavesNothingWhenItIsEnded)
{
    // Lists the names of everything below the disc folder. It runs while the program adds and
    // removes files there, so errors go into a variable instead of being thrown, and a failed step
    // just ends the list.
    auto const names = [&] {
        std::set<std::string> names;
        std::error_code none; // folders come and go
        for (std::filesystem::recursive_directory_iterator entry(disc, none), end; entry != end; entry.increment(none))
            names.insert(entry->path().filename());
        return names;
    };
#ifdef __SANITIZE_THREAD__
    // That sanitizer runs the handler of SIGPIPE at once, also in a thread that is just starting, and crashes there.
    constexpr int kSignals[] = {SIGHUP, SIGKILL};
#else
    constexpr int kSignals[] = {SIGHUP, SIGPIPE, SIGKILL};
#endif
    // SIGKILL has to come last, because the run after the loop needs what it leaves behind.
    for (int const signal : kSignals) {
        base::Process slideshow(Command({disc, photo, photo, "--seconds", "3600", "--transition", "100"}));
        // Waits for a file from the middle of the work, so that there is something to clean up
        // when the signal arrives.
        while (!names().contains("titles.xml"))
            ASSERT_TRUE(slideshow.Running());
        kill(slideshow.Id(), signal);
        // SIGKILL cannot be handled, so it shows as 128 + 9 = 137 and the folder stays. After the
        // other signals the program removes the folder and ends with 130.
        EXPECT_EQ(slideshow.Wait(), signal == SIGKILL ? 128 + SIGKILL : 130);
        EXPECT_EQ(std::filesystem::exists(disc), signal == SIGKILL);
    }
    // The next run has to succeed in spite of the leftovers, and none of the program's working
    // files may remain, neither old nor new.
    ASSERT_EQ(Run({disc, photo, "--seconds", "1"}).exit_code, 0);
    EXPECT_THAT(names(), testing::Not(testing::Contains(testing::StartsWith("pictoreel"))));
}
