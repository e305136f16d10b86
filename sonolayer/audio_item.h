#pragma once

#include "platform/media/sound.h"

#include <string_view>

namespace NSAudioOverlay {

// Files are read and mixed in pieces of this many milliseconds, at every usual rate a whole number of samples.
inline constexpr double kPiece = 200;
int32_t PieceOf(int32_t sample_rate);

// A stream of sound without an end that may pass through transforms.
class CAudioItem {
public:
    CAudioItem();
    virtual ~CAudioItem() = default;

    // An empty text means none; false for one that is not understood.
    bool SetTransforms(std::string_view xml);
    // Exactly so many samples; nothing for less than one.
    ComPtr<IKIVAudioData> Read(int32_t samples);
    // Reads on without keeping anything.
    void Skip(int64_t samples);

    virtual const IKIVAudioFormat& Format() const = 0;
    int32_t SampleRate() const { return Format().SampleRate(); }
    ComPtr<IKIVAudioData> Silence(int32_t samples) const;

protected:
    bool HasTransforms() const { return bool(transform_); }
    bool ChangesLength() const { return transform_ && transform_->ChangesLength(); }
    // Forgets what was read ahead.
    void ClearOutput() { output_->Clear(); }
    // The transforms count their time from there on.
    void SeekTransforms(double ms);
    // Lets the transforms give the rest, ahead of a seek that is not to be heard.
    void FinishTransforms();

    // The next piece, of any length.
    virtual ComPtr<IKIVAudioData> ReadPiece() = 0;

private:
    ComPtr<IAudioTransform> transform_;
    ComPtr<IKIVAudioBuffer> output_;
};

}
