#pragma once

#include "audio_speed.h"

namespace NSAudioOverlay {

// One sound of the overlay: a file that plays from a time on for a while and is silent before and after. Transforms
// and fades count from where it begins.
class CAudioFile : public CAudioItem {
public:
    // Takes an "AudioSource" element; false when it cannot be played.
    bool ReadOverlaySourceXml(const xml::Node& source);

    // To a time of the overlay.
    void Seek(double ms) { position_ = ms; }
    // The next so many milliseconds of the overlay; a block without samples where all is silent.
    ComPtr<IKIVAudioData> ReadOverlay(double ms);

    // In percent.
    double Amplify() const { return amplify_; }
    double EndTime() const { return start_time_ + duration_; }
    int32_t SampleRate() const override { return speed_.SampleRate(); }

private:
    std::string TransformsOf(const xml::Node& source) const;
    ComPtr<IKIVAudioData> ReadPiece() override { return speed_.Read(PieceOf(SampleRate())); }
    ComPtr<IKIVAudioData> ReadBody(int64_t sample, int32_t count);
    void StartAt(int64_t sample);

    CAudioSpeed speed_;
    double start_time_ = 0;
    double duration_ = 0;
    double amplify_ = 100;

    double position_ = 0;
    // The sample of the body that comes next; -1 while nothing was read.
    int64_t next_ = -1;
};

}
