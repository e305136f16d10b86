/*
 * Drives the writer against EmulatedBurner, so that detecting, erasing, writing and ejecting go to
 * /dev/sr0 and not to an image file. The burner's fields set its faults before an operation; its
 * Content and spin_downs show afterwards what was really done to the disc. Burning goes through a
 * whole session for each entry of kCases. The other tests check refusals, the reasons given for
 * them, and the letters of drives.
 */
#include "disc_writer.h"
#include "tests/burner/burner.h"

#include <fcntl.h>

namespace disc {
namespace {

class BurnerTest : public DiscWriter {
protected:
    // DiscWriter::PutIn sets this variable for the whole process, so it has to go before drives
    // are detected, or images of an earlier test could still count as drives.
    BurnerTest() { unsetenv("DISC_IMAGES"); }

    // With a program that unmounts it, or that fails.
    void Mount(const std::string& unmounting)
    {
        // Its folder goes first in PATH, so this script is found before the system's udisksctl.
        Path const program = Make("bin/udisksctl", "#!/bin/sh\n" + unmounting);
        permissions(program, std::filesystem::perms::owner_all);
        setenv("PATH", (program.parent_path().string() + ":" + getenv("PATH")).c_str(), 1);
        burner_.Mount(Make("mounted"));
    }

    EmulatedBurner burner_;
};

struct Case {
    const char* name;
    EmulatedBurner::Kind kind;
    bool used = false;
    bool mounted = false;
    int bad_sector = -1;
    bool leave_open = false;

    int32_t error = kWriterDone;
    int32_t state = kDiscClosed;

    friend void PrintTo(const Case& c, std::ostream* out) { *out << c.name; }
};

// A person puts a disc in, has it erased when it is used, and writes and verifies a file.
class Burning : public BurnerTest, public testing::WithParamInterface<Case> {
protected:
    std::string FilesOnDisc()
    {
        base::ReplaceFile(image_, burner_.Content());
        return base::RunProgram({"isoinfo", "-J", "-f", "-i", image_}).output;
    }
};

TEST_P(Burning, EndsAsItShould)
{
    const Case& c = GetParam();
    burner_.PutIn(c.kind, c.used ? std::string(1'000'000, 'x') : "");
    burner_.bad_sector = c.bad_sector;
    burner_.promises_too_much = true;
    // The script succeeds just for these arguments and then removes the file, so the file's
    // presence tells whether the disc has been unmounted.
    if (c.mounted)
        Mount("[ \"$*\" = 'unmount -b /dev/sr0' ] && rm " + (folder_.Location() / "mounted").string());
    ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
    EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
    EXPECT_EQ(After(writer_->DetectWriteSpeedsSet()), kWriterDone);
    EXPECT_EQ(Get(&IDataWriter3::get_writeSpeedValue), 5540);
    ASSERT_EQ(Add(Make("file", std::string(1'000'000, 'y'))), kWriterDone);
    if (c.used) {
        // Detecting and refreshing must not unmount. The file is still there in a mounted case and
        // was not made in the others.
        EXPECT_EQ(exists(folder_.Location() / "mounted"), c.mounted) << "unmounted without need";
        EXPECT_EQ(Write(), kWrongDisc);
        EXPECT_EQ(After(writer_->EraseStart(1)), kWriterDone) << Reason();
    }
    // 3 asks for a disc that stays open, 0 for a closed one. UsedDvdRwThatCannotStayOpen asks for
    // 3 after an erasure and still expects kDiscClosed.
    writer_->put_cdWriteClosed(c.leave_open ? 3 : 0);
    EXPECT_EQ(Write(), c.error) << Reason();
    if (c.error == kWriterDone) {
        EXPECT_EQ(FilesOnDisc(), "/file\n");
    }
    EXPECT_EQ(Get(&IDataWriter3::get_cdState), c.state);
    EXPECT_EQ(After(writer_->Eject()), kWriterDone);
    EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
    EXPECT_EQ(Get(&IDataWriter3::get_discType), kNoDisc);
    // After reading and after ejecting; once more when this machine is too busy to go on at once.
    EXPECT_LE(burner_.spin_downs, 3);
}

// Fields left out keep the defaults of Case, a finished write and a closed disc; so DvdRThatFails
// has to name both its error and its open state.
constexpr Case kCases[] = {
    {.name = "DvdR", .kind = EmulatedBurner::DvdR},
    {.name = "DvdRw", .kind = EmulatedBurner::DvdRw},
    {.name = "DvdPlusRw", .kind = EmulatedBurner::DvdPlusRw},
    {.name = "UsedDvdRw", .kind = EmulatedBurner::DvdRw, .used = true},
    {.name = "UsedDvdPlusRw", .kind = EmulatedBurner::DvdPlusRw, .used = true},
    {.name = "MountedDvdRw", .kind = EmulatedBurner::DvdRw, .used = true, .mounted = true},
    {.name = "MountedDvdPlusRw", .kind = EmulatedBurner::DvdPlusRw, .used = true, .mounted = true},
    {.name = "DvdRwThatStaysOpen", .kind = EmulatedBurner::DvdRw, .leave_open = true, .state = kDiscOpen},
    {.name = "UsedDvdRwThatCannotStayOpen", .kind = EmulatedBurner::DvdRw, .used = true, .leave_open = true},
    {.name = "DvdRThatFails",
        .kind = EmulatedBurner::DvdR,
        .bad_sector = 300,
        .error = kWritingFailed,
        .state = kDiscOpen},
};
INSTANTIATE_TEST_SUITE_P(Disc, Burning, testing::ValuesIn(kCases), [](auto& info) { return info.param.name; });

TEST_F(BurnerTest, ErasesNoDiscThatIsTooSmall)
{
    // The compilation comes first, so that EraseStart can hold its 1'000'000 bytes against the 400
    // of the disc and refuse before it touches the content.
    ASSERT_EQ(Add(Make("file", std::string(1'000'000, 'y'))), kWriterDone);
    for (auto const kind : {EmulatedBurner::CdRw, EmulatedBurner::DvdRw, EmulatedBurner::DvdPlusRw}) {
        burner_.PutIn(kind, "precious", 400);
        ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
        EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
        EXPECT_EQ(Get(&IDataWriter3::get_cdATIPVolumeMaxSizeBytes), 400) << kind;
        EXPECT_EQ(After(writer_->EraseStart(1)), kDiscTooSmall) << kind;
        EXPECT_EQ(burner_.Content(), "precious") << kind;
    }
}

TEST_F(BurnerTest, TellsWhyADriveCannotBeHad)
{
    burner_.PutIn(EmulatedBurner::DvdPlusRw, "precious");
    ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
    std::string const in_use = "Another program uses the disc. Try again when it is done or closed.";
    {
        // The sleeping process holds the device for half a second. Refresh must outlast such a
        // short use instead of reporting a busy drive.
        base::Process const short_look(
            {"sleep", "0.5"}, base::Process::Output::Inherited, base::Descriptor(open("/dev/sr0", O_RDWR | O_EXCL)));
        EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
        // Counts anew, so that the 0 below speaks for the refused Refresh alone.
        burner_.spin_downs = 0;
    }
    {
        base::Descriptor const other(open("/dev/sr0", O_RDWR | O_EXCL));
        EXPECT_EQ(After(writer_->Refresh()), kDriveBusy);
        EXPECT_EQ(Reason(), in_use);
        EXPECT_EQ(burner_.spin_downs, 0) << "disturbed";
    }
    // A mounted disc can still be read, but erasing needs the unmounting, which fails here and
    // gives the same reason as a foreign program.
    Mount("echo 'target is busy'; exit 1");
    EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
    EXPECT_EQ(After(writer_->EraseStart(1)), kDriveBusy);
    EXPECT_EQ(Reason(), in_use);
    burner_.forbidden = true;
    EXPECT_EQ(After(writer_->EraseStart(1)), kDriveNotOpened);
    EXPECT_EQ(Reason(), "/dev/sr0 is for members of the group cdrom only.");
    EXPECT_EQ(burner_.Content(), "precious");
}

TEST_F(BurnerTest, ADiscThatCannotBeReadIsNoTroubleWithTheDrive)
{
    burner_.PutIn(EmulatedBurner::DvdR);
    burner_.unreadable = true;
    ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
    ASSERT_EQ(Add(Make("file")), kWriterDone);
    // The drive itself works, so Refresh succeeds and the trouble shows in the type of the disc.
    EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
    EXPECT_EQ(Get(&IDataWriter3::get_discType), kUnknownDisc);
    EXPECT_EQ(Write(), kWrongDisc);
}

// People may have a disc erased without a question by naming its drive.
TEST_F(DiscWriter, LettersStayWithTheirBurners)
{
    unsetenv("DISC_IMAGES");
    auto first = std::make_optional<EmulatedBurner>(0);
    EmulatedBurner const second(1);
    auto const letters = [&] {
        After(writer_->DetectDrives());
        std::string all;
        for (uint16_t drive = 0; drive < Get(&IDataWriter3::get_driveCount); drive++) {
            EXPECT_EQ(writer_->put_driveNum(drive), S_OK);
            all += GetText(&IDataWriter3::get_driveLetter) + GetText(&IDataWriter3::get_driveModel) + " ";
        }
        return all;
    };
    EXPECT_EQ(letters(), "DBurner 0 EBurner 1 ");
    {
        // Another program writes in it.
        base::Descriptor const taken(open("/dev/sr0", O_RDWR | O_NONBLOCK | O_EXCL));
        EXPECT_EQ(letters(), "DBurner 0 EBurner 1 ");
    }
    first.reset();
    // Burner 1 is now the only drive, at index 0, yet it keeps E: a letter belongs to the burner
    // and not to its index.
    EXPECT_EQ(letters(), "EBurner 1 ");
}

}
}
