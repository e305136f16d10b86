#pragma once
// Adds up streams of sound.

#include "data.h"
#include "formats.h"
#include "sound.h"

#include <string_view>
#include <vector>

namespace media {

// Each stream comes in blocks of any format, is brought to the mixer's, and waits there until it is mixed.
class StreamMixer {
public:
    // "AudioMixer" with "pcAmplifyArray", a percentage for each stream, as an attribute or a child. Another text leaves
    // no stream and is answered with false.
    bool SetXml(std::string_view xml);
    // A factor for each stream.
    bool SetStreams(const std::vector<double>& amplifications);
    size_t StreamCount() const { return streams_.size(); }
    // PCM of 8 to 32 bits and up to 18 channels; after another one, or none, nothing can be mixed.
    bool SetFormat(IKIVAudioFormat* format);
    IKIVAudioFormat* Format() const { return format_.Get(); }
    // A factor for the sum.
    void SetAmplification(double factor) { amplification_ = factor; }
    // Lets loud sums approach full scale softly instead of clipping them, at the price of half the level.
    void SetSoftLimit(bool value) { soft_limit_ = value; }

    // False when the block cannot be used.
    bool Add(size_t stream, IKIVAudioData* block);
    // Samples that wait.
    int32_t Held(size_t stream) const { return streams_[stream].queue->SampleCount(); }
    // Forgets what waits.
    bool Restart();
    // So many samples of each channel; a stream that holds less is silent from there on.
    ComPtr<IKIVAudioData> Mix(int32_t samples);

private:
    struct Stream {
        double amplification;
        ComPtr<IAudioCompress4> converter;
        ComPtr<IKIVAudioBuffer> queue;
    };

    ComPtr<IKIVAudioFormat> format_;
    std::vector<Stream> streams_;
    double amplification_ = 1;
    bool soft_limit_ = false;
    std::vector<double> sum_;
    std::vector<double> part_;
};

}
