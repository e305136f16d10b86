#pragma once

#include "audio_file.h"
#include "audio_mixer.h"

#include <memory>
#include <vector>

namespace NSAudioOverlay {

// All sounds of the overlay, mixed.
class CAudioFileList : public CAudioItem {
public:
    // Takes an "AudioSources" element. Sounds that cannot be played are left out; false when none is left.
    bool ReadAudioSourceXml(IKIVAudioFormat* format, const xml::Node& sources, const xml::Node& transforms);

    void Seek(double ms);
    // How far has been read.
    double Time() const { return time_; }
    double Duration() const;
    int32_t SampleRate() const override { return sample_rate_; }

private:
    ComPtr<IKIVAudioData> ReadPiece() override;

    std::vector<std::unique_ptr<CAudioFile>> items_;
    NSAudioMixer2::CAudioMixer mixer_;
    int32_t sample_rate_ = 0;
    double time_ = 0;
};

}
