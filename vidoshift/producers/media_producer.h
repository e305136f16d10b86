#pragma once

#include "producer.h"
#include "source_settings.h"

#include <cmath>

namespace vidoshift {

// Plays a clip of a media file.
class CVideoFile final : public IVideoFile {
public:
    // Without a cache the file is opened directly.
    CVideoFile(const CVideoFileSourceSetting& setting, ComPtr<IKIVVideoFilesCache> cache);
    ~CVideoFile() override { CloseReader(); }

    void Preload(const OutputSettings& output) override;
    bool Open(const OutputSettings& output) override;
    void Close() override;
    void ReleaseFile() override;
    void SetVideoTransforms(std::string_view xml) override;

    bool SetVideoPosition(double time) override;
    bool SetAudioPosition(double time) override;
    bool ReadVideo(ComPtr<IVODUzuruData>& frame) override;
    bool ReadAudio(double length, ComPtr<IKIVAudioData>& audio) override;
    bool ReadSubPicture(double time, ComPtr<IVODUzuruData>& data) override;
    double Seek(double time, SeekMode mode) override;

private:
    bool LockReader();
    bool SelectFilm();
    void SetUpReader();
    void CloseReader();
    bool HasVideo() const { return setting_.video_track != -1; }
    bool HasAudio() const { return setting_.audio_track != -1; }
    double FileTime(double time) const;

    // How far the file moves on from one delivered frame to the next.
    double FrameDurationInFile() const { return output_.FrameDuration() * setting_.speed; }
    double MinRemaining(double length) const;
    bool HasEnded(double begin, double end, double file_time) const;
    bool HasEnded(const IVODUzuruData& frame, double file_time) const;
    void MoveVideo(double file_time);
    void MoveReader(double pictures, double sound);
    bool FindFrame();

    int32_t SampleRate() const;
    void ResetAudio(double time);
    void MoveAudio(double file_time);
    void FillAudioBuffer(int32_t samples, double length);
    ComPtr<IKIVAudioData> ReadFromFile(double length);

    CVideoFileSourceSetting const setting_;
    ComPtr<IKIVVideoFilesCache> const cache_;
    std::string transforms_xml_;

    OutputSettings output_;
    ComPtr<IVideoFile3> reader_;
    // A file that did not open is not tried again until the producer was closed.
    bool failed_ = false;

    ComPtr<IImageTransforms> transforms_;
    // The last frame read; it stays while the position is within it.
    ComPtr<IVODUzuruData> current_;
    double video_position_ = 0;
    // Where the file turned out to have no more pictures.
    double pictures_end_ = HUGE_VAL;

    ComPtr<IAudioTransform> stretch_;
    ComPtr<IAudioTransform> audio_transforms_;
    ComPtr<IKIVAudioBuffer> buffer_;
    // Of the first sample not yet delivered, in the item's time; kNoTime when the reader was moved away from it.
    double audio_position_ = 0;
    // What a clip that loops still plays of its file's sound before it begins again.
    int64_t samples_in_pass_ = 0;
};

}
