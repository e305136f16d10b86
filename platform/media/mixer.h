#pragma once
// Adds up streams of sound.

#include "data.h"
#include "formats.h"
#include "sound.h"

#include <string_view>
#include <vector>

namespace media {

// What becomes of sums beyond full scale.
enum class Overflow {
    Clip,
    // They approach full scale softly, and everything else loses half its level.
    Compress,
    // They are turned down at once, and up again when the loud place is over. All others stay as they are.
    TurnDown,
};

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
    void SetOverflow(Overflow value) { overflow_ = value; }

    // False when the block cannot be used.
    bool Add(size_t stream, IKIVAudioData* block);
    // Samples that wait.
    int32_t Held(size_t stream) const { return streams_[stream].queue->SampleCount(); }
    // Forgets what waits.
    bool Restart();
    // So many samples of each channel; a stream that holds less is silent from there on.
    ComPtr<IKIVAudioData> Mix(int32_t samples);

private:
    void TurnDown();

    struct Stream {
        double amplification;
        ComPtr<IAudioCompress4> converter;
        ComPtr<IKIVAudioBuffer> queue;
    };

    ComPtr<IKIVAudioFormat> format_;
    std::vector<Stream> streams_;
    double amplification_ = 1;
    Overflow overflow_ = Overflow::TurnDown;
    double level_ = 1; // how far loud sums are turned down now
    std::vector<double> sum_;
    std::vector<double> part_;
};

}
