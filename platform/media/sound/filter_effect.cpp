#include "filter_effect.h"

#include "filter_graph.h"

#include <algorithm>
#include <cmath>

namespace media {
namespace {

std::string Describe(const FilteredSound& sound, int32_t sample_rate)
{
    if (sound.tape == 1)
        return sound.filters;
    return "asetrate=" + std::to_string(std::lround(sample_rate * sound.tape)) +
        ",aresample=" + std::to_string(sample_rate) + "," + sound.filters;
}

class FilterEffect : public Effect {
public:
    FilterEffect(const FilteredSound& sound, const StreamFormat& format, int64_t offset)
        : format_(format)
        , changes_length_(sound.changes_length)
        , delay_(sound.delay ? sound.delay(format.sample_rate) * size_t(format.channels) : 0)
        , early_(delay_)
        , graph_(Describe(sound, format.sample_rate), format)
    {
        if (graph_ && sound.swings > 0)
            SwingTo(offset, sound.swings);
    }

    void Process(Samples& samples) override
    {
        // Filters that cannot work with this many channels leave the sound as it is.
        if (!graph_)
            return;
        owed_ += samples.size();
        samples = graph_.Push(samples);
        HandOver(samples);
    }

    Samples Finish() override
    {
        if (!graph_)
            return {};
        Samples rest = graph_.Push(Samples(delay_));
        Samples const last = graph_.Finish();
        rest.insert(rest.end(), last.begin(), last.end());
        HandOver(rest);
        return rest;
    }

private:
    // Brings the swing to where it is after so many samples. At least one whole swing passes, since some filters' delay
    // lines begin with whatever the memory held.
    void SwingTo(int64_t offset, double swings)
    {
        auto const swing = std::max<int64_t>(1, std::llround(format_.sample_rate / swings));
        graph_.Push(Samples((offset % swing + swing) * format_.channels));
    }

    void HandOver(Samples& samples)
    {
        size_t const early = std::min(early_, samples.size());
        samples.erase(samples.begin(), samples.begin() + early);
        early_ -= early;
        if (changes_length_)
            return;
        // Echoes after the end are not part of the effect's time.
        samples.resize(std::min(samples.size(), owed_));
        owed_ -= samples.size();
    }

    StreamFormat const format_;
    bool const changes_length_;
    size_t const delay_;
    size_t early_;
    size_t owed_ = 0;
    FilterGraph graph_;
};

}

EffectSettings Filter(FilteredSound sound)
{
    bool const changes_length = sound.changes_length;
    return {[sound = std::move(sound)](const StreamFormat& format, int64_t offset) {
                return std::make_unique<FilterEffect>(sound, format, offset);
            },
        changes_length};
}

}
