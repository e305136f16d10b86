#pragma once

#include "audio_speed.h"

namespace NSAudioOverlay {

// One sound of the overlay: a file that plays from a time on for a while, with its fades, and is silent before and
// after. Transforms come last and count from where it begins; their echoes are heard in the silence behind it. Where
// they change the length, the fades come after them, so as to keep their times.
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
    const IKIVAudioFormat& Format() const override { return speed_.Format(); }

private:
    std::string WithFades(xml::Node transforms, const xml::Node& source) const;
    ComPtr<IKIVAudioData> ReadPiece() override;
    ComPtr<IKIVAudioData> ReadBody(int64_t sample, int32_t count);
    void StartAt(int64_t sample);

    CAudioSpeed speed_;
    double start_time_ = 0;
    double duration_ = 0;
    double amplify_ = 100;

    double position_ = 0;
    // The next sample that is read, counted from where the sound begins; -1 while none was. The transforms may have
    // taken more.
    int64_t next_ = -1;
    int64_t taken_ = 0;
};

}
