#include "disc_writer.h"
#include "tests/burner/burner.h"

#include <fcntl.h>

namespace disc {
namespace {

struct Case {
    const char* name;
    EmulatedBurner::Kind kind;
    bool used = false;
    bool mounted = false;
    int bad_sector = -1;
    int32_t error = kWriterDone;

    friend void PrintTo(const Case& c, std::ostream* out) { *out << c.name; }
};

// A person with a burner puts a disc in, has it erased when it is used, and writes and verifies a file.
class BurnerTest : public DiscWriter {
protected:
    BurnerTest() { unsetenv("DISC_IMAGES"); }

    // With a program that unmounts it, or that fails.
    void Mount(const std::string& unmounting)
    {
        Path const program = Make("bin/udisksctl", "#!/bin/sh\n" + unmounting);
        permissions(program, std::filesystem::perms::owner_all);
        setenv("PATH", (program.parent_path().string() + ":" + getenv("PATH")).c_str(), 1);
        burner_.Mount(Make("mounted"));
    }

    EmulatedBurner burner_;
};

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
    if (c.mounted)
        Mount("[ \"$*\" = 'unmount -b /dev/sr0' ] && rm " + (folder_.Location() / "mounted").string());
    ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
    EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
    EXPECT_EQ(After(writer_->DetectWriteSpeedsSet()), kWriterDone);
    EXPECT_EQ(Get(&IDataWriter3::get_writeSpeedValue), 5540);
    ASSERT_EQ(Add(Make("file", std::string(1'000'000, 'y'))), kWriterDone);
    if (c.used) {
        EXPECT_EQ(exists(folder_.Location() / "mounted"), c.mounted) << "unmounted without need";
        EXPECT_EQ(Write(), kWrongDisc);
        EXPECT_EQ(After(writer_->EraseStart(1)), kWriterDone) << Reason();
    }
    EXPECT_EQ(Write(), c.error) << Reason();
    if (c.error == kWriterDone) {
        EXPECT_EQ(FilesOnDisc(), "/file\n");
        EXPECT_EQ(Get(&IDataWriter3::get_cdState), kDiscClosed);
    }
    EXPECT_EQ(After(writer_->Eject()), kWriterDone);
    EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
    EXPECT_EQ(Get(&IDataWriter3::get_discType), kNoDisc);
    // After reading and after ejecting; once more when this machine is too busy to go on at once.
    EXPECT_LE(burner_.spin_downs, 3);
}

INSTANTIATE_TEST_SUITE_P(Disc, Burning,
    testing::Values(Case{"DvdR", EmulatedBurner::DvdR}, Case{"DvdRw", EmulatedBurner::DvdRw},
        Case{"DvdPlusRw", EmulatedBurner::DvdPlusRw}, Case{"UsedDvdRw", EmulatedBurner::DvdRw, true},
        Case{"UsedDvdPlusRw", EmulatedBurner::DvdPlusRw, true}, Case{"MountedDvdRw", EmulatedBurner::DvdRw, true, true},
        Case{"MountedDvdPlusRw", EmulatedBurner::DvdPlusRw, true, true},
        Case{"DvdRThatFails", EmulatedBurner::DvdR, false, false, 300, kWritingFailed}),
    [](auto& info) { return info.param.name; });

TEST_F(BurnerTest, TellsWhyADriveCannotBeHad)
{
    burner_.PutIn(EmulatedBurner::DvdPlusRw, "precious");
    ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
    std::string const in_use = "Another program uses the disc. Try again when it is done or closed.";
    {
        base::Process const other(
            {"sleep", "60"}, base::Process::Output::Inherited, base::Descriptor(open("/dev/sr0", O_RDWR | O_EXCL)));
        EXPECT_EQ(After(writer_->Refresh()), kDriveBusy);
        EXPECT_EQ(Reason(), in_use);
        EXPECT_EQ(burner_.spin_downs, 0) << "disturbed";
    }
    Mount("echo 'target is busy'; exit 1");
    EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
    EXPECT_EQ(After(writer_->EraseStart(1)), kDriveBusy);
    EXPECT_EQ(Reason(), in_use);
    burner_.forbidden = true;
    EXPECT_EQ(After(writer_->EraseStart(1)), kDriveNotOpened);
    EXPECT_EQ(Reason(), "/dev/sr0 is for members of the group cdrom only.");
    EXPECT_EQ(burner_.Content(), "precious");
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
    EXPECT_EQ(letters(), "EBurner 1 ");
}

}
}
