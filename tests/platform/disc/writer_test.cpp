/*
 * Checks the writer on a drive whose disc is an image file: what ends up on the disc, which errors
 * come back and what stays untouched on failure. A test makes its sources, calls PutIn to detect
 * the drive, adds them and writes; then isoinfo, lsdvd or the image itself tell what was written,
 * apart from the writer's own word. Settings in the .drive file beside the image choose the type
 * of disc, its capacity, speed and faults. Tests that interfere with a running write begin it with
 * WriteStart and collect its result with After(S_OK).
 */
#include "disc_writer.h"

#include "platform/base/text.h"
#include "platform/com/events.h"
#include "platform/dvd/folder.h"
#include "tests/discs/disc.h"

#include <array>
#include <atomic>
#include <csignal>
#include <cstddef>
#include <fstream>
#include <gmock/gmock.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sstream>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>

namespace disc {
namespace {

std::vector<std::string> Lines(const std::string& text, std::string_view with)
{
    std::vector<std::string> lines;
    std::istringstream all(text);
    for (std::string line; std::getline(all, line);) {
        if (line.find(with) != std::string::npos)
            lines.push_back(line);
    }
    return lines;
}

// The names of the files on a disc, as Windows reads them, in Latin-1.
std::vector<std::string> FilesOn(const Path& image)
{
    // Paths begin with a slash, so asking for it drops the other lines that isoinfo prints.
    return Lines(base::RunProgram({"isoinfo", "-J", "-j", "iso8859-1", "-f", "-i", image}).output, "/");
}

// Players go to the sectors that the main table names.
void ExpectTitleSetsWhereTablesSay(const Path& image)
{
    std::string const all = base::ReadFile(image).value();
    size_t const main = all.find("DVDVIDEO-VMG");
    auto const places = dvd::ReadNeeds(std::string_view(all).substr(main)).value().title_sets_begin;
    EXPECT_EQ(places.size(), 2u);
    // Places count sectors from the start of the main table, not of the image, hence the added
    // main. A title set's own table begins with these 12 characters.
    for (auto [title_set, place] : places)
        EXPECT_EQ(all.substr(main + place * size_t(dvd::kSectorSize), 12), "DVDVIDEO-VTS") << title_set;
}

TEST_F(DiscWriter, DvdPlaysAsItsFolder)
{
    ::Disc const show({.title_sets = {{2}, {1, 3}}});
    Path const folder = show.VideoFolder().parent_path();
    // Read before the folder is damaged and renamed below, as the measure for the disc.
    std::string const titles_of_folder = base::RunProgram({"lsdvd", "-c", folder}).output;
    // Programs that copy discs leave the tables' copies out, or break off in them.
    remove(show.VideoFolder() / "VIDEO_TS.BUP");
    resize_file(show.VideoFolder() / "VTS_01_0.BUP", 2048);
    resize_file(show.VideoFolder() / "VTS_02_0.BUP", 0);
    // As other systems may have stored it.
    for (auto& [name, content] : show.Files())
        rename(show.VideoFolder() / name, show.VideoFolder() / base::LowerAscii(name));
    // The folder is renamed after its files, since their paths go through its old name.
    rename(show.VideoFolder(), folder / "video_ts");
    create_directory(folder / "video_ts/BackUp");
    base::ReplaceFile(folder / "video_ts/BackUp/VIDEO_TS.IFO", "from before");
    create_directory(folder / "pictoreel-unfinished-abcdef");
    base::ReplaceFile(folder / "pictoreel-unfinished-abcdef/1.VOB", "of a killed program");

    PutIn();
    writer_->put_volumeFileSystem(kDvdVideo);
    ASSERT_EQ(Add(folder.string() + "/"), kWriterDone);
    // The volume id of ISO 9660 has 32 bytes. "Größe und Länge unserer Reise" has 29 characters,
    // three of which take two bytes in UTF-8, which makes exactly 32; the rest of the label is cut
    // off.
    EXPECT_EQ(Write("Größe und Länge unserer Reise (DVD-Video)"), kWriterDone);

    std::string const on_disc = base::RunProgram({"lsdvd", "-c", image_}).output;
    EXPECT_EQ(Lines(on_disc, "Chapter"), Lines(titles_of_folder, "Chapter"));
    // Three titles, one in the first title set and two in the second.
    EXPECT_EQ(Lines(on_disc, "Title: 0").size(), 3u);
    // Without -J isoinfo prints the short names in capitals, so the unfinished folder would show
    // up as PICTOREE, its first eight letters.
    EXPECT_THAT(base::RunProgram({"isoinfo", "-f", "-i", image_}).output,
        testing::Not(testing::AnyOf(testing::HasSubstr("BACKUP"), testing::HasSubstr("PICTOREE"))));
    ExpectTitleSetsWhereTablesSay(image_);
    for (std::string const name : {"VIDEO_TS", "VTS_01_0", "VTS_02_0"}) {
        auto const read = [&](const std::string& file) {
            return base::RunProgram({"isoinfo", "-x", "/VIDEO_TS/" + file + ";1", "-i", image_}).output;
        };
        // The copies that were missing, cut or empty in the folder must be whole again on the
        // disc. Comparing inside EXPECT_TRUE keeps the binary tables out of the failure message.
        EXPECT_TRUE(read(name + ".BUP") == read(name + ".IFO")) << name;
    }
    EXPECT_EQ(file_size(image_), Get(&IDataWriter3::get_volumeImageSizeSectors) * 2048u);
    EXPECT_THAT(base::RunProgram({"isoinfo", "-d", "-i", image_}).output,
        testing::HasSubstr("Volume id: Größe und Länge unserer Reise\n"));
}

// Players turn to the copy when a table is damaged.
TEST_F(DiscWriter, WholeCopyOfATableIsNeverReplaced)
{
    ::Disc const show({.menu = ""});
    PutIn();
    writer_->put_volumeFileSystem(kDvdVideo);
    ASSERT_EQ(Add(show.VideoFolder().parent_path().string() + "/"), kWriterDone);
    // The tables are damaged one at a time while their copies stay whole. The writer may then
    // refuse or write, but a disc that it writes must carry the whole copy and not one made from
    // the damaged table.
    struct {
        std::string table;
        size_t cut; // from its end; without that its second sector is cleared
    } const cases[] = {{"VTS_01_0", 0}, {"VTS_01_0", 2048}, {"VIDEO_TS", 2048}};
    for (auto& c : cases) {
        Path const table = show.VideoFolder() / (c.table + ".IFO");
        std::string const whole = base::ReadFile(table).value();
        // A cut takes the last bytes away; the other damage zeroes bytes 2048 to 4095 and keeps
        // the length.
        base::ReplaceFile(
            table, c.cut ? whole.substr(0, whole.size() - c.cut) : std::string(whole).replace(2048, 2048, 2048, '\0'));
        PutIn();
        if (Write() == kWriterDone) {
            auto const copy = base::RunProgram({"isoinfo", "-x", "/VIDEO_TS/" + c.table + ".BUP;1", "-i", image_});
            EXPECT_TRUE(copy.output == whole) << c.table << ' ' << c.cut;
        } else {
            // Refusing is accepted for a shortened table only. The one with a cleared sector has
            // its full length and must be written.
            EXPECT_GT(c.cut, 0u) << Reason();
        }
        // The next case needs a whole table to damage and an empty disc to write on.
        base::ReplaceFile(table, whole);
        remove(image_);
    }
}

TEST_F(DiscWriter, DataDiscHoldsWhatTheFolderHolds)
{
    std::string const long_name(200, 'n');
    Path const outside = Make("outside.txt");
    Path const album = Make("album/Grüße = \\ 😀.txt").parent_path();
    // A colon and a question mark become underscores, and names that differ only in case count as
    // the same. So the three names collide, and two of them get a number: "a_b 2.txt" and "a_b
    // 3.txt".
    for (auto name : {"A_B.txt", "a:b.txt", "a?b.txt", "sub/.hidden"})
        Make("album" / Path(name));
    Make("album/" + long_name + "1.jpg");
    Make("album/" + long_name + "2.jpg");
    // Of the four links only this one reaches the disc, as a file with the content of its target.
    // The circle, the link out of the folder and the broken one are left out.
    create_symlink("a:b.txt", album / "inner");
    create_symlink(album, album / "sub" / "circle");
    create_symlink(outside, album / "outer");
    create_symlink("nowhere", album / "broken");

    PutIn();
    // With a slash at the end the contents of the folder go to the root of the disc; without it
    // the folder itself does, as "/Summer" in LinksGiveTheirNames.
    EXPECT_EQ(Add(album.string() + "/"), kFileLeftOut);
    EXPECT_EQ(Add(outside), kWriterDone);
    EXPECT_EQ(Add(folder_.Location() / "missing"), kFileLeftOut);
    EXPECT_EQ(Write(), kWriterDone);
    // Both long names are cut to 103 characters: 99 letters and ".jpg", or 97 letters and "
    // 2.jpg", where the number takes its room from the letters.
    EXPECT_THAT(FilesOn(image_),
        testing::UnorderedElementsAre("/Gr\xFC\xDF"
                                      "e = _ _.txt",
            "/A_B.txt", "/a_b 2.txt", "/a_b 3.txt", "/inner", "/outside.txt", "/sub", "/sub/.hidden",
            "/" + std::string(99, 'n') + ".jpg", "/" + std::string(97, 'n') + " 2.jpg"));
    auto const read = base::RunProgram({"isoinfo", "-J", "-j", "iso8859-1", "-x", "/inner", "-i", image_});
    EXPECT_EQ(read.output, "content");
}

TEST_F(DiscWriter, NoFailureEndsInSuccess)
{
    // The file of 1'000'000 bytes fills 489 sectors, so the faults at sectors 250 and 300 lie
    // inside it. Only a failed verification leaves an image behind, for it comes after the
    // writing.
    struct {
        std::string settings;
        int32_t error;
        bool leaves_image;
    } const cases[] = {
        {"Type=256", kWriterDone, true},
        {"Inserted=0", kWrongDisc, false},
        {"Type=16", kWrongDisc, false},
        {"State=2", kWrongDisc, false},
        {"Capacity=100", kDiscTooSmall, false},
        {"WriteError=59\nWriteErrorSector=300", 59, false},
        {"WriteError=49\nWriteErrorSector=0", 49, false},
        {"SpoiledSector=250", kVerifyFailed, true},
    };
    Path const file = Make("file", std::string(1'000'000, 'x'));
    Path const log = folder_.Location() / "writer.log";
    writer_->put_logFileEnabled(VARIANT_TRUE);
    writer_->put_logFileName(com::Bstr(log.string()).Get());
    for (auto& [settings, error, leaves_image] : cases) {
        PutIn(settings);
        After(writer_->ItemDeleteAll());
        // An empty compilation is reported first, whatever is wrong with the disc.
        EXPECT_EQ(Write(), kNothingToWrite) << settings;
        ASSERT_EQ(Add(file), kWriterDone);
        EXPECT_EQ(Write(), error) << settings;
        EXPECT_EQ(exists(image_), leaves_image) << settings;
        remove(image_);
    }
    EXPECT_EQ(Lines(base::ReadFile(log).value_or(""), "Error 59").size(), 1u);
    EXPECT_EQ(status(log).permissions(), std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
}

TEST_F(DiscWriter, FullDiskIsAFailure)
{
    PutIn();
    ASSERT_EQ(Add(Make("file", std::string(3'000'000, 'x'))), kWriterDone);
    // Going over the limit raises this signal, which would end the process. Ignored, it lets the
    // write fail with an error that the writer can report.
    signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit const full{1'000'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    int32_t const error = Write("Disc", false);
    // The limit holds for the whole process, so it is put back before anything is checked. Only
    // the soft limit was lowered, which is why it may be raised again.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(error, kWritingFailed);
    EXPECT_FALSE(exists(image_));
}

TEST_F(DiscWriter, FileThatChangesMeanwhileIsAFailure)
{
    Path const file = Make("file");
    // The last case keeps the size and changes nothing but the time, so comparing sizes alone
    // would not be enough to pass.
    struct {
        const char* name;
        std::function<void()> change;
    } const cases[] = {
        {"shrinks", [&] { resize_file(file, 1000); }},
        {"grows", [&] { resize_file(file, 40'000'000); }},
        {"is rewritten", [&] { last_write_time(file, std::filesystem::file_time_type::clock::now()); }},
    };
    // The chosen speed slows the drive down, which leaves time to change the file while it is
    // being written.
    PutIn("Speeds=50000");
    for (auto& [name, change] : cases) {
        resize_file(file, 30'000'000);
        After(writer_->ItemDeleteAll());
        ASSERT_EQ(Add(file), kWriterDone);
        ASSERT_EQ(writer_->WriteStart(), S_OK);
        // Waits for the first sector, so that the change falls into the writing. Asking for the
        // operation too ends the loop when the write stops early.
        while (Get(&IDataWriter3::get_operation) == kWriting && Get(&IDataWriter3::get_sectorsWritten) == 0)
            std::this_thread::sleep_for(1ms);
        change();
        EXPECT_EQ(After(S_OK), kImageNotMade) << name;
        EXPECT_FALSE(exists(image_)) << name;
    }
}

TEST_F(DiscWriter, NothingIsErasedOrWrittenWhenAFileHasGone)
{
    Path const file = Make("album/file", "");
    Make("album/other");
    struct {
        const char* name;
        std::function<void()> change;
    } const cases[] = {
        {"removed", [&] { remove(file); }},
        {"a folder now", [&] { remove(file), create_directory(file); }},
        {"all removed", [&] { remove_all(file.parent_path()); }},
    };
    Path const log = folder_.Location() / "writer.log";
    writer_->put_logFileEnabled(VARIANT_TRUE);
    writer_->put_logFileName(com::Bstr(log.string()).Get());
    for (auto& [name, change] : cases) {
        // The case before may have left a folder in the file's place, which must go before Make
        // can put a file there.
        remove_all(file);
        Make("album/file", "");
        Make("album/other");
        PutIn("Type=512");
        After(writer_->ItemDeleteAll());
        ASSERT_EQ(Add(file.parent_path()), kWriterDone);
        // Comes after a successful Add, so the loss has to be noticed by Write and EraseStart
        // themselves.
        change();
        EXPECT_EQ(Write(), kFileLeftOut) << name;
        EXPECT_FALSE(exists(image_)) << name;

        // Stands for a used disc. EraseStart has to look at the compilation before it touches the
        // disc, or the old content would be lost for files that cannot be written.
        Make("Disc.iso", "old");
        EXPECT_EQ(After(writer_->EraseStart(1)), kFileLeftOut) << name;
        EXPECT_EQ(base::ReadFile(image_), "old") << name;
        remove(image_);
    }
    EXPECT_THAT(
        base::ReadFile(log).value(), testing::HasSubstr("Left out " + file.string() + ": No such file or directory"));
}

TEST_F(DiscWriter, NothingIsErasedOrWrittenForADvdWithGaps)
{
    ::Disc const show({.title_sets = {{1}, {1}}});
    Path const vob = show.VideoFolder() / "VTS_01_1.VOB";
    auto const size = file_size(vob);
    PutIn("Type=512");
    writer_->put_volumeFileSystem(kDvdVideo);
    ASSERT_EQ(Add(show.VideoFolder().parent_path().string() + "/"), kWriterDone);
    // The folder is added once and its VOB file resized afterwards, so Write must measure the
    // files anew each time. The sizes are half, 100 bytes short, and 20 sectors of 2048 bytes too
    // long.
    for (auto& [wrong_size, complaint] : std::map<uintmax_t, std::string>{
             {size / 2, "VTS_01_0.IFO: 1 MB of its VOB files are missing"},
             {size - 100, "VTS_01_0.BUP: players would not find it, for the disc's tables expect it in another place"},
             {size + 40'960, "VTS_01_0.IFO: it or its VOB files are longer than it says"},
         }) {
        resize_file(vob, wrong_size);
        EXPECT_EQ(Write(), kImageNotMade);
        EXPECT_EQ(Reason(), complaint);
    }
    // The loop ends with a file that is too long; from here on half of it is missing again.
    resize_file(vob, size / 2);
    EXPECT_FALSE(exists(image_));

    Make("Disc.iso", "old");
    EXPECT_EQ(After(writer_->EraseStart(1)), kImageNotMade);
    EXPECT_EQ(base::ReadFile(image_), "old");

    After(writer_->ItemDeleteAll());
    // A folder that already has gaps is refused when it is added, and nothing of it counts towards
    // the size of the image.
    EXPECT_EQ(Add(show.VideoFolder().parent_path().string() + "/"), kImageNotMade);
    EXPECT_EQ(Get(&IDataWriter3::get_volumeImageSizeSectors), 0);
}

TEST_F(DiscWriter, WritesWhatHasComeSinceItWasAdded)
{
    Path const album = Make("album/one.jpg").parent_path();
    create_symlink("nowhere", album / "broken");
    PutIn();
    ASSERT_EQ(Add(album.string() + "/"), kFileLeftOut);
    EXPECT_EQ(Reason(), (album / "broken").string() + ": No such file or directory");
    Make("album/more/two.jpg");
    // The broken link was reported by Add, so it does not stop Write, and the file that came later
    // is written too. A link that breaks after Add is news and makes the second Write below fail.
    EXPECT_EQ(Write(), kWriterDone);
    EXPECT_THAT(FilesOn(image_), testing::UnorderedElementsAre("/one.jpg", "/more", "/more/two.jpg"));

    After(writer_->Eject());
    create_symlink("nowhere", album / "more" / "broken too");
    EXPECT_EQ(Write(), kFileLeftOut);
    EXPECT_EQ(Reason(), (album / "more" / "broken too").string() + ": No such file or directory");
}

TEST_F(DiscWriter, CancellingOutdoesEveryFailure)
{
    Path const album = Make("album/0").parent_path();
    for (int i = 1; i < 1000; i++)
        std::ofstream(album / std::to_string(i)) << i;
    PutIn();
    ASSERT_EQ(Add(album), kWriterDone);
    // Without cancelling, the write would now end with kFileLeftOut.
    remove(album / "0");
    bool in_time = false;
    while (!in_time) {
        ASSERT_EQ(writer_->WriteStart(), S_OK);
        writer_->WriteCancel();
        // Asked after the cancelling: if the write still runs, the request came before its end and
        // must decide the result. Otherwise the write had already failed by itself, and the loop
        // tries again.
        in_time = Get(&IDataWriter3::get_operation) == kWriting;
        EXPECT_EQ(After(S_OK), in_time ? kCancelled : kFileLeftOut);
    }
}

// As on a memory card: files cannot be renamed without replacing others. Holds for the thread that calls this and those
// that it starts.
void ForbidCarefulRenaming()
{
    // The flags are the fifth argument of renameat2, so four arguments of 8 bytes lie before them.
    constexpr uint32_t kFlags = offsetof(seccomp_data, args) + 4 * sizeof(uint64_t);
    // A jump counts the rules it skips. Another system call skips three and reaches the last rule,
    // which allows it; renameat2 without flags skips one and gets there too. With flags it falls
    // through to EINVAL, as on a file system that does not know them.
    sock_filter rules[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_renameat2, 0, 3),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, kFlags),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, 0, 1, 0),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EINVAL),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    sock_fprog const program{std::size(rules), rules};
    // The kernel demands this before a process without privileges may install a filter.
    ASSERT_EQ(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), 0);
    ASSERT_EQ(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program), 0);
}

TEST_F(DiscWriter, NamesImagesOnSimpleFileSystems)
{
    Path const file = Make("file");
    resize_file(file, 30'000'000);
    // A filter cannot be taken off again, so it goes to a thread that ends with the test. The
    // writer is created in there as well, so that threads it starts inherit the filter.
    std::thread([&] {
        ForbidCarefulRenaming();
        writer_ = com::Create<CDataWriter3>();
        PutIn("Speeds=50000");
        ASSERT_EQ(Add(file), kWriterDone);
        EXPECT_EQ(Write(), kWriterDone);
        EXPECT_THAT(FilesOn(image_), testing::ElementsAre("/file"));

        remove(image_);
        ASSERT_EQ(writer_->WriteStart(), S_OK);
        while (Get(&IDataWriter3::get_operation) == kWriting && Get(&IDataWriter3::get_sectorsWritten) == 0)
            std::this_thread::sleep_for(1ms);
        // The name is free when the writing begins and taken before it ends. The writer must then
        // give up its own image and leave the other file as it is.
        Make("Disc.iso", "somebody's");
        EXPECT_EQ(After(S_OK), kWrongDisc);
        EXPECT_EQ(base::ReadFile(image_), "somebody's");
    }).join();
}

TEST_F(DiscWriter, OfTwoThatWriteTheSameImageOneSucceeds)
{
    std::array const writers{writer_, com::Create<CDataWriter3>()};
    Path const file = Make("file");
    resize_file(file, 30'000'000);
    for (auto& writer : writers) {
        // The helpers of the fixture work on writer_, so it is switched to the writer in question.
        writer_ = writer;
        PutIn("Speeds=50000");
        ASSERT_EQ(Add(file), kWriterDone);
    }
    // Both must be running before either is waited for. Which one gets the name is open, hence the
    // unordered comparison of results.
    for (auto& writer : writers)
        ASSERT_EQ(writer->WriteStart(), S_OK);
    std::vector<int32_t> results;
    for (auto& writer : writers) {
        writer_ = writer;
        results.push_back(After(S_OK));
    }
    EXPECT_THAT(results, testing::UnorderedElementsAre(kWriterDone, kWrongDisc));
}

TEST_F(DiscWriter, LinksGiveTheirNames)
{
    Path const photo = Make("photos/IMG_1.jpg");
    Path const link = folder_.Location() / "Beach.jpg";
    create_symlink(photo, link);
    create_symlink(photo.parent_path(), folder_.Location() / "Summer");
    PutIn();
    ASSERT_EQ(Add(link), kWriterDone);
    ASSERT_EQ(Add(folder_.Location() / "Summer"), kWriterDone);
    EXPECT_EQ(Write(), kWriterDone);
    EXPECT_THAT(FilesOn(image_), testing::UnorderedElementsAre("/Beach.jpg", "/Summer", "/Summer/IMG_1.jpg"));
    After(writer_->ItemMoveToChild());
    EXPECT_EQ(GetText(&IDataWriter3::get_itemSource), link);
}

TEST_F(DiscWriter, CallerNeverWaitsAndMayCancel)
{
    PutIn("Type=4096\nCapacity=12219392");
    Path const file = Make("file");
    // More than 32 bits can count. The file has no content on the disk, so it costs hardly any
    // room.
    resize_file(file, 5'000'000'000);
    ASSERT_EQ(Add(file), kWriterDone);
    EXPECT_GT(Get(&IDataWriter3::get_volumeImageSizeSectors), 5'000'000'000 / 2048);

    ASSERT_EQ(writer_->WriteStart(), S_OK);
    // These would change what is being written, so they are refused at once and not put off until
    // the write ends.
    EXPECT_EQ(writer_->ItemDeleteAll(), kWriterBusy);
    EXPECT_EQ(writer_->EraseStart(1), kWriterBusy);
    std::vector<std::chrono::nanoseconds> waits;
    do {
        auto const start = std::chrono::steady_clock::now();
        ASSERT_EQ(Get(&IDataWriter3::get_operation), kWriting);
        waits.push_back(std::chrono::steady_clock::now() - start);
        std::this_thread::sleep_for(1ms);
    } while (Get(&IDataWriter3::get_sectorsWritten) < 10'000);
    EXPECT_EQ(GetText(&IDataWriter3::get_itemProcessingPath), file);
    // On a busy machine any single call may have to wait for a processor.
    std::ranges::sort(waits);
    // The median, so a few slow calls do no harm: of 101 sorted times it is the one at index 50.
    EXPECT_LT(waits[waits.size() / 2], 10ms);
    EXPECT_EQ(writer_->WriteCancel(), S_OK);
    EXPECT_EQ(After(S_OK), kCancelled);
    EXPECT_FALSE(exists(image_));
    EXPECT_EQ(Get(&IDataWriter3::get_writePhase), kNoPhase);
}

TEST_F(DiscWriter, CancellingTooLateLeavesAGoodDisc)
{
    PutIn();
    ASSERT_EQ(Add(Make("file", std::string(3'000'000, 'x'))), kWriterDone);
    for (bool in_time = false; !in_time;) {
        remove(image_);
        ASSERT_EQ(writer_->WriteStart(), S_OK);
        // Looks for the moment when the session is being closed, which is too late for cancelling.
        // If it is missed, the write has ended, and another round begins with a new image.
        while (!in_time && Get(&IDataWriter3::get_operation) == kWriting)
            in_time = Get(&IDataWriter3::get_writePhase) == kClosingSession;
        writer_->WriteCancel();
        EXPECT_EQ(After(S_OK), kWriterDone);
        EXPECT_TRUE(exists(image_));
    }
}

TEST_F(DiscWriter, ErasesTheChosenDiscOnly)
{
    Path const other = Make("Other.iso", "precious");
    Make("Other.iso.drive", "Type=512");
    Make("Disc.iso", "old");
    Make("Disc.iso.drive", "Type=512\nEraseError=2");
    // The colon separates two drives. Other.iso becomes drive 0 and Disc.iso drive 1, which is
    // chosen below.
    setenv("DISC_IMAGES", (other.string() + ":" + image_.string()).c_str(), 1);
    ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
    EXPECT_EQ(writer_->put_driveNum(1), S_OK);
    EXPECT_EQ(GetText(&IDataWriter3::get_driveLetter), "E");

    // The 2 is the EraseError from the settings, handed through as the result.
    EXPECT_EQ(After(writer_->EraseStart(1)), 2);
    EXPECT_EQ(Get(&IDataWriter3::get_cdState), kDiscClosed);
    EXPECT_EQ(base::ReadFile(image_), "old");

    // The drive follows its changed settings without being detected again.
    Make("Disc.iso.drive", "Type=512");
    EXPECT_EQ(After(writer_->EraseStart(1)), kWriterDone);
    EXPECT_EQ(Get(&IDataWriter3::get_cdState), kDiscEmpty);
    EXPECT_EQ(Add(other), kWriterDone);
    writer_->put_cdWriteClosed(3);
    EXPECT_EQ(Write(), kWriterDone);
    EXPECT_EQ(Get(&IDataWriter3::get_cdState), kDiscOpen);

    Make("Disc.iso.drive", "Type=256");
    // A disc of this type can be written, as NoFailureEndsInSuccess shows, but not erased.
    EXPECT_EQ(After(writer_->EraseStart(1)), kWrongDisc);
    EXPECT_EQ(base::ReadFile(other), "precious");
}

TEST_F(DiscWriter, EjectedImageStaysAndTheNextDiscIsEmpty)
{
    Make("Disc 2.iso", "somebody's");
    PutIn();
    ASSERT_EQ(Add(Make("file")), kWriterDone);
    // Without settings an ejected disc is followed by a new one. "Disc 2.iso" belongs to somebody,
    // so the second round gets the next free name.
    for (auto name : {"Disc.iso", "Disc 3.iso"}) {
        EXPECT_EQ(Get(&IDataWriter3::get_cdState), kDiscEmpty);
        EXPECT_EQ(GetText(&IDataWriter3::get_driveModel), name);
        EXPECT_EQ(Write(), kWriterDone);
        EXPECT_EQ(Get(&IDataWriter3::get_cdState), kDiscClosed);
        EXPECT_EQ(After(writer_->Eject()), kWriterDone);
        EXPECT_THAT(FilesOn(folder_.Location() / name), testing::ElementsAre("/file"));
    }
    EXPECT_EQ(base::ReadFile(folder_.Location() / "Disc 2.iso"), "somebody's");
}

TEST_F(DiscWriter, TellsOfOtherDiscsWhileIdle)
{
    // Atomic, for the sink may be called on another thread than the one that waits.
    std::atomic<int> events = 0;
    auto const sink = com::Make<com::FunctionSink<_IDataWriter3Events>>([&](DISPID event, auto&) {
        EXPECT_EQ(event, _IDataWriter3Events::kOnMediaChange);
        EXPECT_EQ(Get(&IDataWriter3::get_operation), kIdle);
        events++;
        return S_OK;
    });
    com::Connection const connection(writer_.Get(), _IDataWriter3Events::Iid, sink.Get());
    auto expect_event = [&](int32_t type) {
        for (int i = 0; i < 5000 && events == 0; i++)
            std::this_thread::sleep_for(1ms);
        // Waits on after the first event, so that a second one for the same change would be
        // counted. The exchange then sets the count back for the next change.
        std::this_thread::sleep_for(700ms);
        EXPECT_EQ(events.exchange(0), 1);
        EXPECT_EQ(Get(&IDataWriter3::get_discType), type);
    };
    PutIn("Type=512");
    ASSERT_EQ(After(writer_->StartReciveMediaChange()), kWriterDone);
    // The disc that is already in the drive is announced too, without any change.
    expect_event(kDvdRw);
    ASSERT_EQ(After(writer_->Eject()), kWriterDone);
    expect_event(kNoDisc);
    Make("Disc.iso.drive", "Type=4");
    expect_event(kCdR);
}

TEST_F(DiscWriter, WalksThroughTheCompilation)
{
    PutIn();
    Path const folder = Make("album/sub/one").parent_path().parent_path();
    Make("album/two");
    ASSERT_EQ(Add(folder), kWriterDone);

    std::vector<std::string> seen;
    // Goes down to the first child, along its siblings and back to the parent, noting sources on
    // the way. It is a std::function because it calls itself.
    std::function<void()> walk = [&] {
        seen.push_back(GetText(&IDataWriter3::get_itemSource));
        int32_t const here = Get(&IDataWriter3::get_itemID);
        int32_t const down = After(writer_->ItemMoveToChild());
        // The result has to agree with the position: kNoChild exactly when the current item has
        // stayed the same.
        EXPECT_EQ(down, Get(&IDataWriter3::get_itemID) == here ? kNoChild : kWriterDone);
        if (down != kWriterDone)
            return;
        do {
            walk();
        } while (After(writer_->ItemMoveToNext()) == kWriterDone);
        // The loop must end for want of a next item and not through another error, which would cut
        // the walk short unnoticed.
        EXPECT_EQ(Get(&IDataWriter3::get_operationLastError), kNoNextItem);
        After(writer_->ItemMoveToParent());
        EXPECT_EQ(Get(&IDataWriter3::get_itemID), here);
        EXPECT_EQ(Get(&IDataWriter3::get_itemType), 1);
    };
    After(writer_->ItemMoveToRoot());
    walk();
    // The root has no source, hence the empty text first. The contents of "sub" come before its
    // sibling "two", for the walk goes down before it goes on.
    EXPECT_THAT(seen, testing::ElementsAre("", folder, folder / "sub", folder / "sub" / "one", folder / "two"));
}

}
}
