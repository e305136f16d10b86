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
    const IKIVAudioFormat& Format() const override { return *mixer_.Format(); }

private:
    ComPtr<IKIVAudioData> ReadPiece() override;

    std::vector<std::unique_ptr<CAudioFile>> items_;
    NSAudioMixer2::CAudioMixer mixer_;
    double time_ = 0;
};

}
