#pragma once

#include "effect.h"

#include "platform/com/object.h"
#include "platform/media/sound.h"
#include "platform/xml/document.h"

#include <optional>

namespace media {

// One effect of a text, between its beginning and its end.
class TimedEffect {
public:
    // Nothing for an element that names no effect.
    static std::optional<TimedEffect> Read(const xml::Node& element);

    bool ChangesLength() const { return settings_.changes_length; }
    void Seek(double ms);
    // Whether the effect leaves the next samples unchanged.
    bool IsIdle(const StreamFormat& format, int64_t count);
    void Skip(double ms) { start_ += ms; }
    void Apply(Samples& samples, const StreamFormat& format);
    // Changes the last samples and adds what was held back.
    void Finish(Samples& samples, const StreamFormat& format);

private:
    struct Stretch {
        int64_t from;
        int64_t to;
        // Where `from` lies, counted from the effect's beginning.
        int64_t offset;
        bool ends;
    };

    void Use(const StreamFormat& format);
    int64_t SampleAt(double ms) const { return media::SampleAt(format_.sample_rate, ms); }
    Stretch Within(int64_t count) const;
    bool IsPartial() const;
    double StrengthAt(int64_t sample) const;
    void Mix(Samples& changed);

    EffectSettings settings_;
    double begin_ = 0;
    double end_ = 0;
    // How long the effect takes to come and to go, and on which channels it acts.
    double fade_in_ = 0;
    double fade_out_ = 0;
    int32_t channels_ = -1;

    StreamFormat format_;
    double start_ = 0;
    int64_t passed_ = 0;
    std::unique_ptr<Effect> effect_;
    // The unchanged ("dry") samples, kept until the effect returns the changed ones to mix with.
    Samples dry_;
    int64_t mixed_ = 0;
};

class CAudioTransform : public com::Object<IAudioTransform> {
public:
    bool SetXml(std::string_view xml) override;
    void Seek(double ms) override;
    ComPtr<IKIVAudioData> Transform(IKIVAudioData* block) override;
    ComPtr<IKIVAudioData> Finish() override;
    bool ChangesLength() const override;

private:
    ComPtr<IKIVAudioData> BlockOfSamples() const;

    std::vector<TimedEffect> effects_;
    // Of the last block with samples.
    WaveHeader header_;
    Samples samples_;
};

}
