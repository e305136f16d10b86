/*
 * Checks what the recorder says of discs, speeds and errors, and how it finds drives and loads
 * files. The first tests call plain functions with made up discs. The others describe drives in
 * small text files, let the recorder detect them through an environment variable, and then select
 * a drive or load a job.
 */
#include "disctorch/app/recorder.h"

#include "disctorch/app/writer_errors.h"

#include <fstream>
#include <gmock/gmock.h>

namespace disctorch {
namespace {

TEST(Discs, SayWhatCanBeDoneWithThem)
{
    // The same 3240 reads differently by disc: 2.4 x on a DVD, where 1 x is about 1350, and 18 x
    // on a CD, where it is 176.4. No disc and unknown types count like a CD.
    struct {
        Disc disc;
        DiscUse use;
        std::string type, state, speed;
    } const cases[] = {
        {{0, 0}, kNoDiscInside, "No Disc", "Disc Empty", "18 x"},
        {{disc::kDvdRw, disc::kDiscClosed}, kWritableOnceErased, "DVD-RW", "Disc Closed", "2.4 x"},
        {{disc::kDvdPlusRw, disc::kDiscFormattable}, kWritable, "DVD+RW", "DVDBD Formattable", "2.4 x"},
        {{disc::kBdRe, disc::kDiscFormattable}, kNotWritable, "BD-RE", "DVDBD Formattable", "1 x"},
        {{disc::kDvdR, disc::kDiscEmpty}, kWritable, "DVD-R", "Disc Empty", "2.4 x"},
        {{disc::kDvdR, disc::kDiscOpen}, kNotWritable, "DVD-R", "Disc Open", "2.4 x"},
        {{disc::kCdR, disc::kDiscEmpty}, kWritable, "CD-R", "Disc Empty", "18 x"},
        {{disc::kCdRom, disc::kDiscEmpty}, kNotWritable, "CD-ROM", "Disc Empty", "18 x"},
        {{disc::kBdRe, disc::kDiscStateUnknown}, kNotWritable, "BD-RE", "Disc Unknown", "1 x"},
        {{12345, 9}, kNotWritable, "Refresh needed...", "Unrecognized", "18 x"},
    };
    for (auto& [disc, use, type, state, speed] : cases) {
        EXPECT_EQ(UseOf(disc), use) << type;
        EXPECT_EQ(TypeText(disc), type);
        EXPECT_EQ(StateText(disc), state) << type;
        EXPECT_EQ(SpeedText(disc, 3240), speed) << type;
    }
    // A capacity told by the drive is taken; with 0 the type decides.
    EXPECT_EQ(CapacityOf({disc::kBdR, 0, 1000}), 1000);
    EXPECT_GT(CapacityOf({disc::kDvdRDouble, 0, 0}), 4'000'000);
}

TEST(Discs, HaveTheSpeedsThatStandOnTheirBoxes)
{
    // Drives count a DVD's single speed as 1385 or as 1350, and both must give the number on the
    // box: 22160 / 1385 is 16, and so is 21632 / 1350 after rounding.
    struct {
        int32_t type;
        std::vector<int32_t> speeds; // as drives tell them
        std::vector<std::string> texts;
    } const cases[] = {
        {disc::kDvdR, {22160, 16620, 11080, 8310, 5540, 3324, 2770, 1385},
            {"16.0 x", "12.0 x", "8.0 x", "6.0 x", "4.0 x", "2.4 x", "2.0 x", "1.0 x"}},
        {disc::kDvdR, {32400, 21632, 10800, 3240, 2000, 1350},
            {"24.0 x", "16.0 x", "8.0 x", "2.4 x", "1.5 x", "1.0 x"}},
        {disc::kCdR, {8467, 7056, 1764}, {"48 x", "40 x", "10 x"}},
        {disc::kBdR, {26973, 8991}, {"6 x", "2 x"}},
    };
    for (auto& [type, speeds, texts] : cases) {
        for (size_t i = 0; i < speeds.size(); i++)
            EXPECT_EQ(SpeedText({type}, speeds[i]), texts[i]) << speeds[i];
    }
}

TEST(WriterErrors, HaveTheirTexts)
{
    EXPECT_EQ(WriterErrorText(49), "Track following servo failure.");
    EXPECT_EQ(WriterErrorText(59), "Error write buffer sectors.");
    EXPECT_EQ(WriterErrorText(3861), "No data added to tree.");
    for (int32_t told_otherwise : {0, 3845, 3847, 7944, 7948})
        EXPECT_EQ(WriterErrorText(told_otherwise), "");
}

// A folder with drives, whose discs are files in it.
class Recording : public testing::Test {
protected:
    // Writes the settings beside the image's path and adds that path to a list parted by colons.
    // Has to come before DetectDrives for the drive to be found.
    void PutIn(const std::string& image, const std::string& settings)
    {
        std::ofstream(folder_.Location() / (image + ".drive")) << settings;
        images_ += (images_.empty() ? "" : ":") + (folder_.Location() / image).string();
        setenv("DISC_IMAGES", images_.c_str(), 1);
    }
    std::string Make(const std::string& name, size_t size = 1)
    {
        base::Path const file = folder_.Location() / name;
        create_directories(file.parent_path());
        std::ofstream(file).put('x');
        // Stretches the file without writing its content, so big sizes cost little time. The
        // stream above is already closed here.
        resize_file(file, size);
        return file;
    }

    base::TempFolder folder_;
    std::string images_;
    // Declared last, so it goes before the folder it reads from.
    Recorder recorder_;
};

TEST_F(Recording, ReadsTheChosenDrive)
{
    PutIn("one.iso", "Type=256\nVendor=Sample\nModel=writer");
    PutIn("two.iso", "Type=512\nState=2\nSpeeds=1350 2700 5400\nCapacity=1000");
    ASSERT_EQ(recorder_.DetectDrives(), disc::kWriterDone);
    ASSERT_EQ(recorder_.Drives().size(), 2u);
    EXPECT_EQ(recorder_.Drives()[0].letter, "D");
    EXPECT_EQ(recorder_.Drives()[0].name, "Sample writer");

    ASSERT_EQ(recorder_.SelectDrive(1), disc::kWriterDone);
    EXPECT_EQ(recorder_.InDrive().type, disc::kDvdRw);
    EXPECT_EQ(UseOf(recorder_.InDrive()), kWritableOnceErased);
    // The fastest comes first, though the settings list them the other way round.
    EXPECT_THAT(recorder_.Speeds(), testing::ElementsAre(5400, 2700, 1350));

    // The file alone fills all 1000 sectors of 2048 bytes, so nothing is left for the file system
    // around it.
    EXPECT_EQ(recorder_.Load({Make("file", 1000 * 2048), kDataJob}), disc::kWriterDone);
    EXPECT_FALSE(recorder_.Fits());
    // Fits goes by the selected drive; the job need not be loaded again.
    recorder_.SelectDrive(0);
    EXPECT_TRUE(recorder_.Fits());
}

TEST_F(Recording, LoadsWhatBelongsToABlurayDisc)
{
    Make("Movie/BDMV/index.bdmv", 100'000);
    Make("Movie/other", 1'000'000);
    std::string const folder = folder_.Location() / "Movie";
    auto const size_of = [&](const std::string& path) {
        EXPECT_EQ(recorder_.Load({path, kBluRayJob}), disc::kWriterDone);
        return recorder_.Size();
    };
    int32_t const alone = size_of(folder + "/BDMV");
    Make("Movie/CERTIFICATE/id.bdmv", 200'000);
    // CERTIFICATE is taken along even when just BDMV is named: its 200,000 bytes add at least 97
    // sectors.
    EXPECT_GE(size_of(folder + "/BDMV"), alone + 200'000 / 2048);
    // Naming the folder itself also brings in "other", together at least 585 sectors more.
    EXPECT_GE(size_of(folder + "/"), alone + 1'200'000 / 2048);

    EXPECT_EQ(recorder_.Load({folder + "/missing", kDataJob}), disc::kFileLeftOut);
    // A failed load also drops what was loaded before.
    EXPECT_FALSE(recorder_.IsLoaded());
}

}
}
