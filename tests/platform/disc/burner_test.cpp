#include "disc_writer.h"
#include "tests/burner/burner.h"

#include <fcntl.h>

namespace disc {
namespace {

struct Case {
    const char* name;
    EmulatedBurner::Kind kind;
    bool used = false;
    int bad_sector = -1;
    int32_t error = kWriterDone;

    friend void PrintTo(const Case& c, std::ostream* out) { *out << c.name; }
};

// A person with a burner puts a disc in, has it erased when it is used, and writes and verifies a file.
class Burning : public DiscWriter, public testing::WithParamInterface<Case> {
protected:
    Burning() { unsetenv("DISC_IMAGES"); }

    std::string FilesOnDisc()
    {
        base::ReplaceFile(image_, burner_.Content());
        return base::RunProgram({"isoinfo", "-J", "-f", "-i", image_}).output;
    }

    EmulatedBurner burner_;
};

TEST_P(Burning, EndsAsItShould)
{
    const Case& c = GetParam();
    burner_.PutIn(c.kind, c.used ? std::string(1'000'000, 'x') : "");
    burner_.bad_sector = c.bad_sector;
    ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
    EXPECT_EQ(After(writer_->Refresh()), kWriterDone);
    EXPECT_EQ(After(writer_->DetectWriteSpeedsSet()), kWriterDone);
    EXPECT_EQ(Get(&IDataWriter3::get_writeSpeedValue), 5540);
    ASSERT_EQ(Add(Make("file", std::string(1'000'000, 'y'))), kWriterDone);
    if (c.used) {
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
        Case{"UsedDvdPlusRw", EmulatedBurner::DvdPlusRw, true},
        Case{"DvdRThatFails", EmulatedBurner::DvdR, false, 300, kWritingFailed}),
    [](auto& info) { return info.param.name; });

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
