/*
 * Serves made-up media whose content can be computed, in place of the real file reader. Open takes
 * three numbers from a text file, and pictures and sound are then generated from two counters,
 * next_picture_ and next_sample_, which seeking, skipping and reading move independently. The
 * static counters and flags are shared by all readers in the program and are not reset here, so a
 * test that relies on them has to set them first.
 */
#pragma once
// Media files that tests write as one line of text, "pictures RATE MS sound MS", read by a stand-in for the file
// reader.
//
// Every picture is of one colour that tells its number, every sample of sound tells its place at 48000 a second, so a
// test sees exactly which moment of the file it got.

#include "platform/com/server.h"
#include "stub_video_file.h"

#include <atomic>
#include <cmath>
#include <cstring>
#include <fstream>
#include <string>

inline constexpr int32_t kFakeSampleRate = 48000;

// 16 bits do not reach far: places repeat after 30000 samples, 625 ms.
inline int16_t FakeSample(int64_t place)
{
    // The values run from 1 to 30000 and are never 0, so silence cannot be mistaken for sound of
    // the file.
    return static_cast<int16_t>(place % 30000 + 1);
}

inline uint32_t FakeColor(int number)
{
    // Red steps by 8 with each picture and green by 8 after every 32, so colours repeat after 1024
    // pictures. Picture 33 has red 8 and green 8, which is 0xFF080840.
    return 0xFF000000 | uint32_t(number * 8 % 256) << 16 | uint32_t(number / 32 * 8 % 256) << 8 | 0x40;
}

inline std::string WriteFakeFile(const std::string& path, double rate, double pictures, double sound)
{
    // The temporary stream closes at the end of this statement, so the file is complete when the
    // path is returned. Numbers are written with six digits: 30000 / 1001 arrives as 29.97.
    std::ofstream(path) << rate << ' ' << pictures << ' ' << sound;
    return path;
}

class FakeVideoFile : public StubVideoFile {
public:
    inline static std::atomic<int> opened = 0;
    inline static std::atomic<int> sought = 0;
    inline static std::atomic<bool> shared_by_threads = false;
    // Such files tell no progress.
    inline static std::atomic<bool> open_at_once = false;

    HRESULT Open(std::string_view path) override
    {
        User const user(*this);
        opened++;
        VARIANT_BOOL cancel = VARIANT_FALSE;
        // Listeners can set cancel through the reference. It is looked at only after the file was
        // read, so a missing or unreadable file is reported even if opening was cancelled.
        if (!open_at_once)
            Fire(1, {com::Variant::Int(7), com::Variant::Int(50), com::Variant::BoolByRef(&cancel)});
        std::ifstream file{std::string(path)};
        if (!file)
            return kFileNotFound;
        if (!(file >> rate_ >> video_duration_ >> audio_duration_))
            return kFileNotReadable;
        // Without pictures there is no track to select, which -1 stands for.
        video_track_ = video_duration_ > 0 ? 0 : -1;
        return cancel ? kOpeningCancelled : S_OK;
    }

    int32_t VideoTracksCount() const override { return video_duration_ > 0; }
    int32_t VideoTrackNumber() const override { return video_track_; }
    void SetVideoTrackNumber(int32_t track) override { video_track_ = track; }
    int32_t AudioTracksCount() const override { return audio_duration_ > 0; }
    double VideoDuration() const override { return video_duration_; }
    double AudioDuration() const override { return audio_duration_; }

    // Tells the size and rate of the file itself; the output format set by a caller changes only
    // the frames read.
    ComPtr<IKIVVideoFormat> VideoFormat() const override
    {
        auto const format = com::Create<CKIVVideoFormat>();
        format->SetWidth(32);
        format->SetHeight(16);
        format->SetFrameRate(rate_);
        return format;
    }
    ComPtr<IKIVAudioFormat> AudioFormat() const override { return media::DvdAudioFormat(); }
    uint16_t AudioLanguage(int32_t) const override { return 0x6465; }

    void SetOutputVideoFormat(IKIVVideoFormat* format) override { output_ = ComPtr(format); }
    void SetSeekMode(SeekMode mode) override { seek_mode_ = mode; }

    HRESULT Seek(double ms) override
    {
        User const user(*this);
        sought++;
        next_picture_ = PictureAt(ms);
        // Modes other than exact go back to a multiple of 12: at 25 pictures a second, 1000 ms is
        // picture 25 and becomes 24. The sound still starts at exactly 1000 ms.
        if (seek_mode_ != SeekMode::Exact)
            next_picture_ -= next_picture_ % 12;
        next_sample_ = std::llround(ms * kFakeSampleRate / 1000);
        return S_OK;
    }
    HRESULT SkipVideo(double ms) override
    {
        // Counts from the next picture and ignores the seek mode; going back beyond the start ends
        // at picture 0.
        next_picture_ = PictureAt(VideoPosition() + ms);
        return S_OK;
    }
    HRESULT SkipAudio(double ms) override
    {
        next_sample_ += std::llround(ms * kFakeSampleRate / 1000);
        return S_OK;
    }
    double VideoPosition() const override { return next_picture_ * 1000 / rate_; }
    double AudioPosition() const override { return next_sample_ * 1000.0 / kFakeSampleRate; }

    HRESULT ReadVideo(ComPtr<IVODUzuruData>& frame) override
    {
        User const user(*this);
        frame.Reset();
        // The end is S_OK with no frame. The margin of 0.01 ms keeps rounding from adding a
        // picture: 100 ms at 25 a second hold those at 0, 40 and 80.
        if (VideoPosition() >= video_duration_ - 0.01)
            return S_OK;
        auto const made = media::MakeFrame(output_ ? output_->Width() : 32, output_ ? output_->Height() : 16, 0, 0);
        uint32_t const color = FakeColor(static_cast<int>(next_picture_));
        for (uint8_t *pixel = made->Buffer(), *end = pixel + made->DataSize(); pixel < end; pixel += 4)
            std::memcpy(pixel, &color, 4);
        // The time comes from next_picture_, so it must be set before the counter moves on.
        made->SetTimeStamp(VideoPosition());
        made->SetDuration(1000 / rate_);
        next_picture_++;
        frame = made;
        return S_OK;
    }
    HRESULT ReadAudio(double ms, ComPtr<IKIVAudioData>& block) override
    {
        User const user(*this);
        block.Reset();
        auto const end = static_cast<int64_t>(audio_duration_ * kFakeSampleRate / 1000);
        // The last block is shortened to what is left, and after it comes S_OK with no block.
        auto const samples = std::min(static_cast<int64_t>(ms * kFakeSampleRate / 1000), end - next_sample_);
        if (samples <= 0)
            return S_OK;
        block = media::MakeAudio(kFakeSampleRate, 2, 16, static_cast<int32_t>(samples));
        auto* const written = reinterpret_cast<int16_t*>(block->WritableSamples());
        // Both channels carry the same value, so either one tells the place.
        for (int64_t i = 0; i < samples; i++)
            written[i * 2] = written[i * 2 + 1] = FakeSample(next_sample_ + i);
        next_sample_ += samples;
        return S_OK;
    }

private:
    // Notices when two threads use one reader at a time.
    struct User {
        explicit User(FakeVideoFile& file) : file(file)
        {
            if (file.users_++ > 0)
                shared_by_threads = true;
        }
        ~User() { file.users_--; }
        FakeVideoFile& file;
    };

    int64_t PictureAt(double ms) const
    {
        // The small addition finds a picture again from its own time, where rounding may give
        // 0.9999999 instead of 1. Times before the start give picture 0.
        return std::max<int64_t>(static_cast<int64_t>(std::floor(ms * rate_ / 1000 + 1e-6)), 0);
    }

    std::atomic<int> users_ = 0;
    double rate_ = 25;
    double video_duration_ = 0;
    double audio_duration_ = 0;
    int32_t video_track_ = -1;
    SeekMode seek_mode_ = SeekMode::Exact;
    ComPtr<IKIVVideoFormat> output_;
    int64_t next_picture_ = 0;
    int64_t next_sample_ = 0;
};

// A test program with this header reads such files only.
inline com::ServerModule fake_files("Fakes", GUID(), {com::Serve<FakeVideoFile>(CVideoFile3::Clsid, "CVideoFile3")});
// Registers the module while the program starts, before any test runs. It has to stay below
// fake_files, which must be built first.
inline bool const fake_files_are_used = (com::AddBuiltinClasses(fake_files), true);
