/*
 * Runs blocks of sound through a list of timed effects read from XML. Transform unpacks a block
 * into samples, lets the effects change them one after another, each within its own time, and
 * packs the result into a new block. Finish gathers what running effects still hold back. Each
 * effect counts its own position since the last Seek, so blocks must come in order and a jump
 * needs a Seek.
 */
#include "transform.h"

#include "effects.h"
#include "setting.h"

#include "platform/media/pcm.h"

#include <algorithm>
#include <cmath>

namespace media {
namespace {

// Beyond all sound, yet far from the end of the numbers.
constexpr double kForever = 1e12;

void Append(Samples& samples, std::span<const double> more)
{
    samples.insert(samples.end(), more.begin(), more.end());
}

}

std::optional<TimedEffect> TimedEffect::Read(const xml::Node& element)
{
    xml::Node const timeline = element.Child("timeline");
    TimedEffect timed;
    timed.begin_ = media::Read({"begin", 0, -kForever, kForever}, timeline);
    timed.end_ = media::Read({"end", kForever, -kForever, kForever}, timeline);
    timed.fade_in_ = media::Read({"fadein", 0, 0, kForever}, timeline);
    timed.fade_out_ = media::Read({"fadeout", 0, 0, kForever}, timeline);
    timed.channels_ = static_cast<int32_t>(media::Read({"channelmask", -1, -1, INT32_MAX}, timeline));

    auto settings = ReadEffect(element, timed.end_ - timed.begin_);
    if (!settings)
        return {};
    timed.settings_ = std::move(*settings);
    return timed;
}

void TimedEffect::Seek(double ms)
{
    // NaN would pass through the clamp and has no sample position, so it becomes 0. Dropping the
    // effect makes the next Apply start a new one at the right offset.
    start_ = std::isfinite(ms) ? std::clamp(ms, -kForever, kForever) : 0;
    passed_ = 0;
    effect_ = nullptr;
}

// Another format begins where the last one stopped.
void TimedEffect::Use(const StreamFormat& format)
{
    if (format == format_)
        return;
    // The samples counted so far become time at the old rate, so this must precede the change of
    // format_: 24000 samples at 48000 Hz are 500 ms.
    if (passed_ > 0)
        Seek(start_ + passed_ * 1000.0 / format_.sample_rate);
    format_ = format;
}

// Cuts the effect's time out of the next block. For an effect at samples 48000 to 48960, a block
// of 1000 from 47500 gives 500 to 1000 at offset 0; the next gives 0 to 460 at offset 500, and
// ends.
TimedEffect::Stretch TimedEffect::Within(int64_t count) const
{
    int64_t const first = SampleAt(start_) + passed_;
    int64_t const begin = SampleAt(begin_);
    int64_t const end = SampleAt(end_);
    int64_t const from = std::clamp<int64_t>(begin - first, 0, count);
    int64_t const to = std::clamp<int64_t>(end - first, from, count);
    return {from, to, first + from - begin, first + count >= end};
}

bool TimedEffect::IsIdle(const StreamFormat& format, int64_t count)
{
    Use(format);
    Stretch const stretch = Within(count);
    return stretch.from == stretch.to && !effect_;
}

void TimedEffect::Apply(Samples& samples, const StreamFormat& format)
{
    Use(format);
    int64_t const count = samples.size() / format.channels;
    Stretch const stretch = Within(count);
    passed_ += count;
    if (stretch.from == stretch.to && !effect_)
        return;

    auto const sample = [&](int64_t index) { return samples.begin() + index * format.channels; };
    Samples changed(sample(stretch.from), sample(stretch.to));
    if (!effect_) {
        effect_ = settings_.start(format, stretch.offset);
        dry_.clear();
        // After a seek into the middle of the effect, the fades go on from there.
        mixed_ = stretch.offset;
    }
    // Process works in place, so the dry copy has to be taken before it.
    if (IsPartial())
        Append(dry_, changed);
    effect_->Process(changed);
    if (stretch.ends) {
        Append(changed, effect_->Finish());
        effect_ = nullptr;
    }
    if (IsPartial())
        Mix(changed);

    // The effect may have returned fewer or more samples than it got, so the block is put together
    // anew instead of overwritten.
    Samples const after(sample(stretch.to), samples.end());
    samples.resize(stretch.from * format.channels);
    Append(samples, changed);
    Append(samples, after);
}

void TimedEffect::Finish(Samples& samples, const StreamFormat& format)
{
    // Samples that earlier effects gave up at the end pass through this one before its own rest is
    // fetched.
    Apply(samples, format);
    if (!effect_)
        return;
    Samples rest = effect_->Finish();
    effect_ = nullptr;
    if (IsPartial())
        Mix(rest);
    Append(samples, rest);
}

bool TimedEffect::IsPartial() const
{
    // When the length changes, dry and changed samples no longer match one to one, so fades and
    // the channel mask are not applied.
    return !settings_.changes_length && (fade_in_ > 0 || fade_out_ > 0 || channels_ != -1);
}

// The weaker of the two fades counts. With 200 ms in, 400 ms out and a length of 1000 ms, the
// strength is 0.5 at 100 ms and again at 800 ms.
double TimedEffect::StrengthAt(int64_t sample) const
{
    double const ms = sample * 1000.0 / format_.sample_rate;
    double const come = fade_in_ > 0 ? ms / fade_in_ : 1;
    double const go = fade_out_ > 0 ? (end_ - begin_ - ms) / fade_out_ : 1;
    return std::clamp(std::min(come, go), 0.0, 1.0);
}

void TimedEffect::Mix(Samples& changed)
{
    for (size_t i = 0; i < changed.size(); i += format_.channels) {
        double const strength = StrengthAt(mixed_++);
        for (int32_t channel = 0; channel < format_.channels; channel++) {
            // Bit 0 is the first channel, so a mask of 5 picks channels 0 and 2; the others stay
            // dry.
            double const own = channels_ == -1 || (channel < 31 && channels_ >> channel & 1) ? strength : 0;
            changed[i + channel] = std::lerp(dry_[i + channel], changed[i + channel], own);
        }
    }
    // What remains belongs to samples the effect still holds back. It must not have returned more
    // than it was given.
    dry_.erase(dry_.begin(), dry_.begin() + changed.size());
}

bool CAudioTransform::SetXml(std::string_view xml)
{
    // Cleared first, so after a failure there are no effects and blocks pass unchanged.
    effects_.clear();
    xml::Document document;
    if (!document.Load(xml))
        return false;
    xml::Node const root = document.Root();
    bool const several = root.Name() == "AudioTransforms";
    std::vector<TimedEffect> effects;
    for (auto& element : several ? root.Children() : std::vector{root}) {
        auto effect = TimedEffect::Read(element);
        if (!effect)
            return false;
        effects.push_back(std::move(*effect));
    }
    effects_ = std::move(effects);
    return true;
}

void CAudioTransform::Seek(double ms)
{
    for (auto& effect : effects_)
        effect.Seek(ms);
}

bool CAudioTransform::ChangesLength() const
{
    return std::ranges::any_of(effects_, &TimedEffect::ChangesLength);
}

ComPtr<IKIVAudioData> CAudioTransform::Transform(IKIVAudioData* given)
{
    ComPtr<IKIVAudioData> block = given;
    if (!block || effects_.empty())
        return block;
    // A block without channels has only a duration. Once a format is known, it gets samples of
    // that length for the effects to work on.
    if (block->Channels() > 0)
        header_ = block->Header();
    else if (header_.channels > 0)
        block = MakeAudio(header_.sample_rate, header_.channels, header_.bits_per_sample,
            WholeSamples(header_.sample_rate, block->Duration()));
    if (!block)
        return nullptr;

    StreamFormat const format{block->SampleRate(), block->Channels()};
    auto const rests = [&](TimedEffect& effect) { return effect.IsIdle(format, block->SampleCount()); };
    // With no effect at work the block itself is returned, and the effects' positions move by its
    // duration instead of by counted samples.
    if (format.channels == 0 || std::ranges::all_of(effects_, rests)) {
        for (auto& effect : effects_)
            effect.Skip(block->Duration());
        return block;
    }

    ReadSamples(*block, samples_);
    for (auto& effect : effects_)
        effect.Apply(samples_, format);
    // Nothing comes out while the effects hold back all they were given.
    auto changed = BlockOfSamples();
    if (!changed)
        return nullptr;
    changed->SetTimeStamp(given->TimeStamp());
    changed->SetDiscontinuity(given->Discontinuity());
    return changed;
}

ComPtr<IKIVAudioData> CAudioTransform::Finish()
{
    if (header_.channels == 0)
        return nullptr;
    samples_.clear();
    for (auto& effect : effects_)
        effect.Finish(samples_, {int32_t(header_.sample_rate), header_.channels});
    return BlockOfSamples();
}

ComPtr<IKIVAudioData> CAudioTransform::BlockOfSamples() const
{
    if (samples_.empty())
        return nullptr;
    auto block = MakeAudio(header_.sample_rate, header_.channels, header_.bits_per_sample,
        static_cast<int32_t>(samples_.size() / header_.channels));
    if (block)
        WriteSamples(samples_, *block);
    return block;
}

}
