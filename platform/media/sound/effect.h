#pragma once
// What a single sound effect does to a stream of samples.

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace media {

// Interleaved; full scale is 1.
using Samples = std::vector<double>;

struct StreamFormat {
    int32_t sample_rate = 0;
    int32_t channels = 0;

    bool operator==(const StreamFormat&) const = default;
};

// An effect at work on one stretch of sound.
class Effect {
public:
    virtual ~Effect() = default;
    // Takes the next samples and leaves the changed ones that are ready, in order: all of them, or fewer at first.
    virtual void Process(Samples& samples) = 0;
    // Gives the rest.
    virtual Samples Finish() { return {}; }
};

// What a document says of an effect. It starts anew for each stretch; the offset tells how far from the effect's own
// beginning that stretch begins, in samples of each channel.
struct EffectSettings {
    std::function<std::unique_ptr<Effect>(const StreamFormat& format, int64_t offset)> start;
    bool changes_length = false;
};

}
