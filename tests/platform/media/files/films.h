/*
 * Writes films whose pictures carry their numbers and whose sound changes every second, and opens
 * films for reading, so that tests can compare what comes out with what went in.
 */
#pragma once

#include "tests/support/media/media_files.h"

namespace media {

inline ComPtr<IVideoFile3> Open(const std::filesystem::path& path)
{
    auto file = com::Create<CVideoFile3>();
    EXPECT_EQ(file->Open(path.native()), S_OK) << path;
    return file;
}

// A film of numbered frames and, beside them, a tone of one second in every two.
inline void WriteFilm(const std::filesystem::path& path, int frames, double rate, int32_t type = 0)
{
    auto const writer = com::Create<CVideoFileWriter3>();
    // Any type but 0 makes a DVD, PAL at 25 pictures a second and NTSC at any other rate.
    bool const dvd = type != 0;
    auto const format =
        dvd ? DvdVideoFormat(rate == 25 ? TvSystem::Pal : TvSystem::Ntsc, 16, 9) : com::Create<CKIVVideoFormat>();
    if (!dvd) {
        format->SetWidth(320);
        format->SetHeight(240);
        format->SetFrameRate(rate);
    }
    auto const sound = DvdAudioFormat();
    sound->SetCodec(dvd ? "ac3" : "");
    writer->SetFileType(type);
    writer->SetVideoFormat(format.Get());
    writer->SetAudioFormats({sound});
    ASSERT_EQ(writer->Open(path.native()), S_OK);
    for (int i = 0; i < frames; i++) {
        ASSERT_EQ(writer->WriteVideo(NumberedFrame(i, format->Width(), format->Height()).Get()), S_OK);
        // Every 50 pictures bring a second of tone and a second of silence. At 25 a second sound
        // and pictures keep step; at higher rates the sound gets longer.
        if (i % 50 == 0) {
            ASSERT_EQ(writer->WriteAudio(0, Tone(1000, 48000, 48000).Get()), S_OK);
            ASSERT_EQ(writer->WriteAudio(0, MakeAudio(48000, 2, 16, 48000).Get()), S_OK);
        }
    }
    ASSERT_EQ(writer->Finish(), S_OK);
}

}
