// Whatever fails while a slideshow is made or a disc is written: the old one or the new one is there, whole, and
// somebody who sees no success is told why.

#include "platform/base/files.h"
#include "platform/base/process.h"

#include <cerrno>
#include <fstream>
#include <functional>
#include <gmock/gmock.h>
#include <map>

namespace {

namespace fs = std::filesystem;

// By name.
using Files = std::map<std::string, std::string>;
// Stands for the content of a folder, so that folders fit into the same map as files and can be
// told apart when the map is written back to the disk.
constexpr char kFolder[] = "a folder";

// All but what the next slideshow clears up.
Files FilesIn(const base::Path& folder)
{
    Files files;
    for (auto& entry : fs::recursive_directory_iterator(folder)) {
        std::string const name = entry.path().lexically_relative(folder);
        // A killed or failed run may leave unfinished work behind. It is left out here, so the
        // comparisons see only what counts as the slideshow and the user's files.
        if (!base::IsUnfinished(name))
            files[name] = base::ReadFile(entry.path()).value_or(kFolder);
    }
    return files;
}

// For the messages of failed checks; the contents are video data that nobody could read there.
std::string Names(const Files& files)
{
    std::string names;
    for (auto& [name, content] : files)
        names += name + "\n";
    return names;
}

// Keeps names such as "VIDEO_TS/VTS_01_0.IFO" and drops the user's notes and the folder itself,
// whose name has no slash.
Files Videos(const Files& disc)
{
    Files videos = disc;
    std::erase_if(videos, [](auto& file) { return !file.first.starts_with("VIDEO_TS/V"); });
    return videos;
}

// Each slideshow has a number of its own in its tables.
bool IsSame(Files a, Files b)
{
    // Cuts 32 bytes from the start of the mark: its 19 letters and the 13 bytes that follow, which
    // differ between two runs with the same photos. The rest has to be equal byte for byte. The
    // maps are taken by value, so those of the caller keep their marks.
    constexpr std::string_view kMark = "Pictoreel slideshow";
    constexpr size_t kMarkSize = 32;
    for (Files* files : {&a, &b}) {
        for (auto& [name, content] : *files) {
            if (size_t const mark = content.find(kMark); mark != content.npos)
                content.replace(mark, kMarkSize, "");
        }
    }
    return a == b;
}

// One row of a table of faults. ForEach turns it into as many runs as "calls" says, and into the
// text that the preloaded library reads from FAULT.
struct Fault {
    const char* call;
    const char* path;
    int calls; // of which one fails, each in a run of its own
    int error; // of the system
    const char* always = ""; // another fault, in each run
};

struct Faults : testing::Test {
    // The library for faults says what they mean.
    static constexpr int kKilled = 0;

    // Ends a program that hangs, with code 124.
    base::Finished Run(const std::string& fault, std::vector<std::string> command) const
    {
        // "env" comes after "timeout", so the library is loaded into the command and its children
        // but not into "timeout" itself. AddressSanitizer wants to be the first library in a
        // program and would refuse to start behind a preloaded one, hence its option.
        std::vector<std::string> const before{"timeout", "60", "env", "ASAN_OPTIONS=verify_asan_link_order=0",
            "FAULT=" + fault, "LD_PRELOAD=" + (tests / "libfaults.so").string()};
        command.insert(command.begin(), before.begin(), before.end());
        return base::RunProgram(command);
    }

    // Runs the command with each fault in turn.
    void ForEach(const std::vector<Fault>& faults, const std::vector<std::string>& command,
        const std::function<void()>& prepare, const std::function<void(int exit_code)>& check) const
    {
        // The first run has no fault. Should it fail, the command or the preparation is to blame,
        // and the runs with faults would prove nothing.
        prepare();
        auto const faultless = Run("", command);
        ASSERT_EQ(faultless.exit_code, 0) << faultless.output;
        for (auto& fault : faults) {
            for (int call = 1; call <= fault.calls; call++) {
                // For example, the row "rename", "disc/VIDEO_TS", 3, EIO with "exchange VIDEO_TS 0
                // 22" gives in its second run "rename disc/VIDEO_TS 2 5;exchange VIDEO_TS 0 22".
                // Without another fault the text ends in the semicolon.
                std::string const text = std::string(fault.call) + " " + fault.path + " " + std::to_string(call) + " " +
                    std::to_string(fault.error) + ";" + fault.always;
                SCOPED_TRACE(text);
                // Each run starts from the same state, whatever the one before has left.
                prepare();
                auto const finished = Run(text, command);
                SCOPED_TRACE(finished.output);
                EXPECT_NE(finished.exit_code, 124) << "hangs";
                // A run may get over its fault and succeed, and a killed one cannot speak. In all
                // other cases more than 10 characters of output are expected, so a bare line break
                // does not pass as a reason.
                EXPECT_TRUE(finished.exit_code == 0 || fault.error == kKilled || finished.output.size() > 10)
                    << "tells nothing";
                check(finished.exit_code);
            }
        }
    }

    base::Path const tests = fs::read_symlink("/proc/self/exe").parent_path();
    base::TempFolder const folder;
};

// A slideshow of one red album lies in the folder, with a file that somebody has put beside it. One of two blue albums
// shall take its place.
struct SlideshowFaults : Faults {
    // Both slideshows are made once without faults and kept in memory, to compare with and to
    // restore from. Each Make clears the disc first, so the red one, made last, is what lies there
    // when a test begins.
    SlideshowFaults()
    {
        for (std::string const color : {"red", "blue"})
            base::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=" + color + ":size=72x57",
                "-frames:v", "1", Photo(color)});
        new_files = Make(command);
        old_files = Make({command[0], disc, Photo("red"), "--seconds", "1"});
    }
    std::string Photo(const std::string& color) const { return folder.Location() / (color + ".png"); }
    Files Make(const std::vector<std::string>& arguments) const
    {
        fs::remove_all(disc);
        EXPECT_EQ(base::RunProgram(arguments).exit_code, 0);
        // Written after the slideshow is made and before the files are read, so the note is in
        // both maps, and losing it makes a comparison fail.
        std::ofstream(disc / "VIDEO_TS/notes.txt") << "mine";
        return FilesIn(disc);
    }
    // Writes the kept files back instead of rendering them again: it is quicker, and the mark
    // stays the same, so that the old slideshow can be compared exactly, without IsSame.
    void PutOldInPlace() const
    {
        fs::remove_all(disc);
        for (auto& [name, content] : old_files) {
            fs::create_directories((disc / name).parent_path());
            if (content == kFolder)
                fs::create_directories(disc / name);
            else
                std::ofstream(disc / name) << content;
        }
    }

    base::Path const disc = folder.Location() / "disc";
    // Uses the disc, so it has to be declared after it. Two albums against one in the old
    // slideshow give the new one a second title set, which shows whether files of both got mixed.
    std::vector<std::string> const command{
        tests.parent_path() / "bin/slideshow", disc, Photo("blue"), "--seconds", "1", "--album", Photo("blue")};
    Files old_files, new_files;
};

}

TEST_F(SlideshowFaults, LeaveOneSlideshowWhole)
{
    // The second row also makes every exchange fail with error 22, which is what a file system
    // that cannot exchange two names reports. Only then does the program get to the plain renames
    // that this row tests.
    ForEach(
        {
            {"rename", "exchange-video_ts", 3, EIO},
            {"rename", "disc/VIDEO_TS", 3, EIO, "exchange VIDEO_TS 0 22"},
            {"list", "servers", 1, EMFILE},
            {"list", "VIDEO_TS", 20, EMFILE},
            {"list", "exchange-video_ts", 2, EMFILE},
            {"open", "VTS_01_0.IFO", 6, EIO},
            {"create", "/VIDEO_TS/", 4, EMFILE},
            {"mkdir", "unfinished", 6, ENOSPC},
            {"write", "/VIDEO_TS/", 4, ENOSPC},
            {"sync", "VTS_02_1.VOB", 1, EIO},
            {"remove", "VTS_01_0", 2, EIO},
            {"thread", "new", 12, EAGAIN},
        },
        command, [&] { PutOldInPlace(); },
        [&](int exit_code) {
            Files const files = FilesIn(disc);
            // Success has to mean the new slideshow. After a failure either may be there, but the
            // old one only with every byte and the user's note as before.
            EXPECT_TRUE(IsSame(files, new_files) || (exit_code != 0 && files == old_files)) << Names(files);
        });
}

TEST_F(SlideshowFaults, LeaveOneSlideshowWholeWhenTheyKill)
{
    // Only the video files are compared right after a kill, since the user's note may still be on
    // its way from one folder to the other. The next run has to bring it back, so after that all
    // files are compared.
    Files const old_videos = Videos(old_files), new_videos = Videos(new_files);
    ForEach(
        {
            {"rename", "disc/VIDEO_TS", 4, kKilled},
            {"exchange", "exchange-video_ts", 1, kKilled},
            {"remove", "VTS_01_0", 2, kKilled},
        },
        command, [&] { PutOldInPlace(); },
        [&](int) {
            Files const videos = Videos(FilesIn(disc));
            EXPECT_TRUE(videos == old_videos || IsSame(videos, new_videos)) << Names(videos);
            EXPECT_EQ(base::RunProgram(command).exit_code, 0);
            EXPECT_TRUE(IsSame(FilesIn(disc), new_files)) << Names(FilesIn(disc));
        });
}

// Files on a memory card take two steps.
TEST_F(SlideshowFaults, OnSimpleFileSystemsTheNextSlideshowEndsWhatWasKilled)
{
    // With no exchange there is a moment between two renames when neither slideshow is in its
    // place. So nothing is checked right after the kill, only what the next run makes of it.
    ForEach(
        {{"rename", "disc/VIDEO_TS", 6, kKilled, "exchange VIDEO_TS 0 22"}}, command, [&] { PutOldInPlace(); },
        [&](int) {
            EXPECT_EQ(base::RunProgram(command).exit_code, 0);
            EXPECT_TRUE(IsSame(FilesIn(disc), new_files)) << Names(FilesIn(disc));
        });
}

TEST_F(SlideshowFaults, ALinkToTheOldSlideshowIsFollowedWhereverItWasKilled)
{
    base::Path const linked = folder.Location() / "elsewhere";
    ForEach(
        {{"rename", "linked", 6, kKilled, "exchange linked 0 22"}}, command,
        [&] {
            // The earlier run has left its folder here, and the rename below needs a free name.
            fs::remove_all(linked);
            PutOldInPlace();
            fs::create_directory(linked);
            fs::rename(disc / "VIDEO_TS", linked / "linked");
            // The old slideshow now lies elsewhere under the name "linked", which the fault looks
            // for, and the disc reaches it through a link relative to the disc folder.
            fs::create_directory_symlink("../elsewhere/linked", disc / "VIDEO_TS");
        },
        [&](int) {
            auto const next = base::RunProgram(command);
            EXPECT_EQ(next.exit_code, 0) << next.output;
            // The link has to stay a link, not be replaced by a folder. The old slideshow has no
            // title set 02, so the file checked last proves that the new one arrived behind the
            // link.
            EXPECT_TRUE(fs::is_symlink(disc / "VIDEO_TS"));
            EXPECT_EQ(base::ReadFile(linked / "linked/notes.txt"), "mine");
            EXPECT_TRUE(fs::exists(linked / "linked/VTS_02_1.VOB"));
        });
}

TEST_F(SlideshowFaults, NeverLeaveOutAClipForWantOfThreads)
{
    std::string const clip = folder.Location() / "clip.mp4";
    base::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=72x58:duration=0.2", clip});
    // No call is named "none", so only the second fault acts: with -19 the 19th start of a thread
    // and all later ones fail. The four numbers move the shortage through the run. Either the
    // program reports failure and the old files are untouched, or it succeeds and they are
    // replaced; a slideshow kept back in silence fails the check.
    ForEach(
        {
            {"none", "none", 1, EAGAIN, "thread new -19 11"},
            {"none", "none", 1, EAGAIN, "thread new -22 11"},
            {"none", "none", 1, EAGAIN, "thread new -25 11"},
            {"none", "none", 1, EAGAIN, "thread new -28 11"},
        },
        {command[0], disc, Photo("blue"), clip}, [&] { PutOldInPlace(); },
        [&](int exit_code) { EXPECT_EQ(exit_code != 0, FilesIn(disc) == old_files); });
}

// They belong to another user, and all files have the access rights of the disk.
TEST_F(SlideshowFaults, LeaveANewSlideshowOnDisksWithoutAccessRights)
{
    // "mode / 0 1" makes every change of access rights fail for paths with a slash, and still the
    // program has to succeed.
    ForEach(
        {{"none", "none", 1, EPERM, "mode / 0 1"}}, command, [&] { PutOldInPlace(); },
        [&](int exit_code) {
            EXPECT_EQ(exit_code, 0);
            EXPECT_TRUE(IsSame(FilesIn(disc), new_files)) << Names(FilesIn(disc));
        });
}

TEST_F(SlideshowFaults, TellTheCause)
{
    // The second number in a fault is the system's error that has to come back in words. In the
    // case with a size of 30000 the fault matches nothing; there the limit on file size makes the
    // writing fail.
    struct {
        const char* fault;
        const char* file_size;
        const char* cause;
    } const cases[] = {
        {"start dvdauthor 1 11", "unlimited", "Too many programs are running"},
        {"start dvdauthor 2 11", "unlimited", "Too many programs are running"},
        {"start dvdauthor 1 2", "unlimited", "dvdauthor, the program that puts the DVD together, is missing"},
        {"none none 1 1", "30000", "File too large"},
        {"write titles/VIDEO_TS 1 122;write /.pictoreel -3 122", "unlimited", "Disk quota exceeded"},
        {"create /.pictoreel 1 13", "unlimited", "Permission denied"},
        {"create /.pictoreel -4 30", "unlimited", "Read-only file system"},
    };
    // Once is enough: every case has to leave the old files as they were, which is also the state
    // that the next one needs.
    PutOldInPlace();
    for (auto& c : cases) {
        // The limit is inherited by the slideshow program, which "prlimit" turns into, and by the
        // programs it starts.
        std::vector<std::string> limited{"prlimit", std::string("--fsize=") + c.file_size};
        limited.insert(limited.end(), command.begin(), command.end());
        auto const finished = Run(c.fault, limited);
        EXPECT_EQ(finished.exit_code, 1) << c.fault;
        EXPECT_THAT(finished.output, testing::HasSubstr(c.cause)) << c.fault;
        EXPECT_TRUE(FilesIn(disc) == old_files) << c.fault;
    }
}

// As when a memory card is pulled out.
TEST_F(SlideshowFaults, KeepTheOldOneWhenAPhotoCannotBeOpened)
{
    std::string const photo = folder.Location() / "photo.jpg";
    base::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=720x576", "-frames:v", "1", photo});
    std::vector<std::string> const show{command[0], disc, photo, "--seconds", "1"};
    // This slideshow shows another photo than the blue ones, so it needs a result of its own to
    // compare with.
    Files const right = Make(show);
    ForEach(
        {{"open", "photo.jpg", 8, EIO}}, show, [&] { PutOldInPlace(); },
        [&](int exit_code) {
            Files const files = FilesIn(disc);
            // Stricter than the other tests: a failure may not leave the new slideshow, so one
            // without the photo cannot slip through.
            EXPECT_TRUE(exit_code == 0 ? IsSame(files, right) : files == old_files) << Names(files);
        });
}

TEST_F(Faults, NeverLeaveHalfAnImage)
{
    for (int i = 0; i < 3; i++) {
        fs::path const part = folder.Location() / "album" / std::to_string(i);
        fs::create_directories(part);
        // Each photo is filled with a letter of its own, so one that is cut short or mixed up with
        // another differs when it is read back.
        std::ofstream(part / "photo.jpg") << std::string(100'000, char('a' + i));
    }
    base::Path const image = folder.Location() / "Disc.iso";
    // The program that writes the disc inherits this variable and with it the place of the image.
    setenv("DISC_IMAGES", image.c_str(), 1);
    ForEach(
        {
            {"list", "album", 6, EMFILE},
            {"list", "/disc/", 6, EMFILE},
            {"open", "photo.jpg", 3, EIO},
            {"create", "unfinished", 3, EMFILE},
            {"create", "Disc.iso", 1, EACCES},
            {"mkdir", "unfinished", 5, ENOSPC},
            {"exchange", "Disc.iso", 2, EIO},
            {"write", "unfinished", 4, ENOSPC},
            {"sync", "unfinished", 1, EIO},
            {"thread", "new", 7, EAGAIN},
        },
        {tests / "write_image", folder.Location() / "album"}, [&] { fs::remove(image); },
        [&](int exit_code) {
            // The image is removed before each run, so one that exists now was made by this run,
            // and a failed run may leave none under the final name.
            EXPECT_EQ(fs::exists(image), exit_code == 0);
            if (exit_code != 0)
                return;
            for (int i = 0; i < 3; i++) {
                std::string const name = "/album/" + std::to_string(i) + "/photo.jpg";
                // Reads the photo back out of the image by its Joliet name, to see that success
                // also means complete contents.
                auto const read = base::RunProgram({"isoinfo", "-J", "-x", name, "-i", image});
                EXPECT_EQ(read.output, std::string(100'000, char('a' + i)));
            }
        });
}
