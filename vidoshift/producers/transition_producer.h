#pragma once

#include "producer.h"
#include "source_settings.h"

namespace vidoshift {

// Plays a transition: mixes what the items before and after it deliver. Where one of them has nothing, the other one
// plays alone.
class CComposeVideoFile final : public IVideoFile {
public:
    // Both producers must outlive this one.
    CComposeVideoFile(const CComposeSourceSetting& setting, IVideoFile& outgoing, IVideoFile& incoming);

    void Preload(const OutputSettings& output) override;
    bool Open(const OutputSettings& output) override;
    void Close() override;
    void ReleaseFile() override;
    bool SetVideoPosition(double time) override;
    bool SetAudioPosition(double time) override;
    bool ReadVideo(ComPtr<IVODUzuruData>& frame) override;
    bool ReadAudio(double length, ComPtr<IKIVAudioData>& audio) override;
    bool ReadSubPicture(double time, ComPtr<IVODUzuruData>& data) override;
    double Seek(double time, SeekMode mode) override;
    void ActivateVideo(bool on) override;
    void ActivateAudio(bool on) override;

private:
    CComposeSourceSetting const setting_;
    IVideoFile& outgoing_;
    IVideoFile& incoming_;
    ComPtr<IImageTransforms> mixer_;
    double video_position_ = 0;
    double audio_position_ = 0;
};

// Fades from one block to the other over their common length; the rest of the longer one stays. `position` is where
// the blocks begin in a fade of that duration. Nothing when their formats differ.
ComPtr<IKIVAudioData> Crossfade(
    const ComPtr<IKIVAudioData>& outgoing, const ComPtr<IKIVAudioData>& incoming, double position, double duration);

}
