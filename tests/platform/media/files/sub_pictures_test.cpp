/*
 * Makes films that carry texts on a data track and reads them back, once with ffmpeg as the maker
 * of three kinds of file and once with the writer itself making a DVD folder. Both ways end in
 * ExpectTexts, which seeks to and fro in the result and compares the track's data and the drawn
 * picture with the times in kTexts. The lower half of a picture has to be dark without a text,
 * since anything white there counts as one.
 */
#include "tests/support/media/media_files.h"

#include "platform/media/images.h"

#include <fstream>

namespace media {
namespace {

constexpr char kTexts[] =
    "1\n00:00:01,000 --> 00:00:02,500\nMMMMMM\nMMMMMM\n\n2\n00:00:04,000 --> 00:00:05,000\nMMMMMM\n\n";

// Whether something white lies in the lower half of a black picture.
bool HasText(const ComPtr<IVODUzuruData>& data)
{
    auto const frame = data.As<IKIVUncompressedVideoFrame>();
    int white = 0;
    for (int32_t y = frame->Height() / 2; y < frame->Height(); y++) {
        for (int32_t x = 0; x < frame->Width(); x++)
            white += Row(*frame, y)[x * 4 + 1] > 200;
    }
    return white > 100;
}

// Draws the data track and asks for it by itself, at times when a text is shown and when none is.
void ExpectTexts(const std::string& path)
{
    auto const file = com::Create<CVideoFile3>();
    ASSERT_EQ(file->Open(path), S_OK);
    ASSERT_EQ(file->DataTracksCount(), 1);
    file->SetDataTrackNumber(0);
    for (bool draws : {true, false}) {
        file->SetDrawSubPictures(draws);
        // The texts stand from 1000 to 2500 ms and from 4000 to 5000 ms, so 2400 is still within
        // the first and 3000 lies between the two. The last two times are earlier than the ones
        // before them, which makes the seek run backwards.
        for (auto [ms, shown] : {std::pair{500, false}, {1200, true}, {2400, true}, {3000, false}, {4500, true},
                 {5500, false}, {1500, true}, {100, false}}) {
            SCOPED_TRACE(ms);
            ComPtr<IVODUzuruData> data, frame;
            file->Seek(ms);
            EXPECT_EQ(file->ReadData(ms, data), S_OK);
            EXPECT_EQ(data != nullptr, shown);
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            // Switching the drawing off must not take away the data, just the text in the picture.
            EXPECT_EQ(HasText(frame), shown && draws);
        }
    }
}

TEST(SubPictures, OfATextTrackAreDrawnInTheirTime)
{
    base::TempFolder const folder;
    std::string const texts = folder.Location() / "a.srt";
    std::ofstream(texts) << kTexts;
    for (auto [name, codec] : {std::pair{"a.mkv", "srt"}, {"b.mkv", "ass"}, {"c.mp4", "mov_text"}}) {
        SCOPED_TRACE(name);
        std::string const path = folder.Location() / name;
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=black:s=360x288:r=25:d=6", "-i", texts, "-c:s",
            codec, path});
        ExpectTexts(path);
    }
}

TEST(SubPictures, OfADvdCanBeSwitchedOn)
{
    base::TempFolder const folder;
    auto const writer = com::Create<CVideoFileWriter3>();
    writer->SetFileType(static_cast<int32_t>(FileType::DvdFolder));
    writer->SetVideoFormat(DvdVideoFormat(TvSystem::Pal, 4, 3).Get());
    writer->SetDataFormats({com::Create<CKIVVideoFormat>()});
    ASSERT_EQ(writer->Open((folder.Location() / "").native()), S_OK);

    auto const texts = com::Create<SubPictureRenderer>();
    texts->SetFrameSize(720, 576);
    ASSERT_EQ(texts->OpenText(kTexts), S_OK);
    auto const black = NumberedFrame(0, 720, 576);
    // 150 frames of 40 ms make 6 s, which leaves a second without a text after the last one ends.
    for (int i = 0; i < 150; i++) {
        black->SetTimeStamp(i * 40);
        ASSERT_EQ(writer->WriteVideo(black.Get()), S_OK);
        if (auto const shown = texts->DataAt(i * 40)) {
            ASSERT_EQ(writer->WriteData(0, shown.Get()), S_OK);
        }
    }
    ASSERT_EQ(writer->Finish(), S_OK);
    EXPECT_THAT(OutputOf({"lsdvd", folder.Location()}), testing::HasSubstr("Subpictures: 01"));
    ExpectTexts(folder.Location() / "VIDEO_TS/VTS_01_1.VOB");
}

}
}
