/*
 * Converts blocks of several streams to one format, queues them, and adds them up on demand.
 * SetStreams and SetFormat may come in either order, as both end in Restart, which makes the
 * converters for the current format. Add fills a stream's queue; Mix takes from all queues, sums
 * in double precision, treats what is too loud, and writes the result. The level that TurnDown
 * reaches carries over to the next Mix.
 */
#include "mixer.h"

#include "pcm.h"
#include "platform/base/numbers.h"
#include "platform/base/vectorize.h"
#include "platform/com/server.h"
#include "platform/xml/document.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace media {
namespace {

constexpr int32_t kMostChannels = 18;
// Keeps sums finite, whatever factors a document asks for.
constexpr double kLargestFactor = 1e6;
// How long it takes after a loud place until most of the level is back.
constexpr double kRecovery = 0.3; // s

VECTORIZED void AddAmplified(const double* __restrict part, double factor, double* __restrict sum, size_t count)
{
    for (size_t i = 0; i < count; i++)
        sum[i] += part[i] * factor;
}

// Near 0 the curve has a slope of one half, and it nears 1 without passing it: 1 becomes about
// 0.39 and 4 about 0.86.
VECTORIZED void Compress(double* samples, size_t count)
{
    for (size_t i = 0; i < count; i++)
        samples[i] = std::copysign(1 - std::exp(-std::abs(samples[i]) / 2), samples[i]);
}

bool IsSupported(const IKIVAudioFormat& format)
{
    int32_t const bits = format.SampleSize();
    return (bits == 8 || bits == 16 || bits == 24 || bits == 32) && format.Channels() >= 1 &&
        format.Channels() <= kMostChannels && format.SampleRate() > 0;
}

}

bool StreamMixer::SetXml(std::string_view xml)
{
    // The old streams go first, so a text that is refused leaves none.
    streams_.clear();
    xml::Document document;
    xml::Node const mixer = document.Load(xml) ? document.Top().FirstChild() : xml::Node();
    if (mixer.Name() != "AudioMixer")
        return false;
    auto const amplifications = mixer.Attribute("pcAmplifyArray");
    auto factors = base::ReadDoubles(amplifications ? *amplifications : mixer.Child("pcAmplifyArray").Text());
    for (double& factor : factors)
        factor /= 100;
    SetStreams(factors);
    return true;
}

bool StreamMixer::SetStreams(const std::vector<double>& amplifications)
{
    streams_.clear();
    for (double factor : amplifications) {
        factor = std::clamp(factor, -kLargestFactor, kLargestFactor);
        streams_.push_back({factor, nullptr, com::Create<CKIVAudioBuffer>()});
    }
    return Restart();
}

bool StreamMixer::SetFormat(IKIVAudioFormat* format)
{
    bool const supported = format && IsSupported(*format);
    // The mixer keeps its own copy. An unsupported format clears the old one, and Mix then returns
    // nothing.
    format_ = supported ? format->Copy().As<IKIVAudioFormat>() : nullptr;
    return Restart() && supported;
}

bool StreamMixer::Restart()
{
    bool ready = true;
    level_ = 1;
    for (auto& stream : streams_) {
        stream.queue->Clear();
        stream.converter = format_ ? com::Create<AudioCompress4>() : nullptr;
        if (format_ &&
            (!stream.converter ||
                stream.converter->SetOutputFormat(format_->SampleRate(), format_->Channels(), format_->SampleSize(),
                    format_->ChannelMask()) != S_OK)) {
            // The stream keeps its place without a converter, so the indexes of the others still
            // hold; Add answers false for it.
            stream.converter = nullptr;
            ready = false;
        }
    }
    return ready;
}

bool StreamMixer::Add(size_t stream, IKIVAudioData* block)
{
    // The index is not checked and must be below StreamCount().
    auto& [amplification, converter, queue] = streams_[stream];
    auto const converted = converter && block ? converter->Convert(block) : nullptr;
    return converted && Succeeded(queue->Append(converted.Get()));
}

ComPtr<IKIVAudioData> StreamMixer::Mix(int32_t samples)
{
    if (!format_)
        return nullptr;
    auto mixed = MakeAudio(format_->SampleRate(), format_->Channels(), format_->SampleSize(), samples);
    if (!mixed)
        return nullptr;

    sum_.assign(size_t(samples) * format_->Channels(), 0);
    for (auto& stream : streams_) {
        // A short block is added to the front of the zeroed sum, which leaves silence after it.
        // Nothing is held back to wait for a slower stream.
        auto const block = stream.queue->Take(std::min(samples, stream.queue->SampleCount()));
        if (!block)
            continue;
        ReadSamples(*block, part_);
        AddAmplified(part_.data(), stream.amplification * amplification_, sum_.data(), part_.size());
    }
    if (overflow_ == Overflow::Compress)
        Compress(sum_.data(), sum_.size());
    else if (overflow_ == Overflow::TurnDown)
        TurnDown();
    WriteSamples(sum_, *mixed);
    return mixed;
}

void StreamMixer::TurnDown()
{
    auto const too_loud = [](double sample) { return std::abs(sample) > 1; };
    // Quiet sound passes untouched once the level is fully back.
    if (level_ == 1 && std::ranges::none_of(sum_, too_loud))
        return;
    double const recovery = 1 / (kRecovery * format_->SampleRate());
    size_t const channels = format_->Channels();
    for (size_t frame = 0; frame < sum_.size(); frame += channels) {
        std::span const samples(&sum_[frame], channels);
        double peak = 0;
        for (double const sample : samples)
            peak = std::max(peak, std::abs(sample));
        // The level drops at once but returns slowly, by a fixed share of what is missing. A peak
        // of 2 sets it to 0.5; at 48000 Hz each quiet frame then adds 1/14400 of the gap, which
        // leaves about 0.82 after 0.3 s. All channels of a frame share one level, so their balance
        // stays.
        level_ = std::min(level_ + (1 - level_) * recovery, 1 / std::max(peak, 1.0));
        for (double& sample : samples)
            sample *= level_;
    }
    // The steps shrink as the level nears 1, so it is set to 1 here to let the early return above
    // work again.
    if (level_ > 1 - 1e-5)
        level_ = 1;
}

}
