/*
 * Brings blocks of sound to one output format and keeps the stream continuous across them. Convert
 * hands matching blocks through while no resampler is at work; other blocks go to ConvertSound,
 * which collects the output in pcm_. The resampler lives on between calls and may keep some sound
 * back, so held_ tracks that time and shifts the time stamps.
 */
#include "converter.h"

#include <cstring>

namespace media {

HRESULT CAudioConverter::SetOutputFormat(int32_t sample_rate, int32_t channels, int32_t bits, int32_t channel_mask)
{
    resampler_.reset();
    held_ = 0;
    bits_ = 0;
    // Making an audio block of no samples tests whether the format is possible at all. On failure
    // bits_ stays 0, and Convert gives nothing.
    if (files::FormatOfBits(bits) == AV_SAMPLE_FMT_NONE || !MakeAudio(sample_rate, channels, bits, 0))
        return E_INVALIDARG;
    bits_ = bits;
    output_ = {files::FormatOfBits(bits), sample_rate, files::LayoutOf(channels, static_cast<uint32_t>(channel_mask))};
    return S_OK;
}

ComPtr<IKIVAudioData> CAudioConverter::Convert(IKIVAudioData* block)
{
    if (!block || bits_ == 0)
        return nullptr;
    // Silence needs no resampling.
    ComPtr<IKIVAudioData> sound = block;
    if (sound->Channels() == 0) {
        sound =
            MakeAudio(output_.rate, output_.layout.nb_channels, bits_, WholeSamples(output_.rate, block->Duration()));
        if (!sound)
            return nullptr;
        sound->SetTimeStamp(block->TimeStamp());
    }
    // While a resampler exists, even a matching block must go on to ConvertSound, or the sound
    // still held would be lost.
    if (!resampler_ && IsOutput(*sound))
        return sound;
    return ConvertSound(*sound);
}

bool CAudioConverter::IsOutput(const IKIVAudioData& block) const
{
    return block.SampleRate() == output_.rate && block.Channels() == output_.layout.nb_channels &&
        block.SampleSize() == bits_;
}

ComPtr<IKIVAudioData> CAudioConverter::ConvertSound(const IKIVAudioData& block)
{
    auto const kind = files::KindOf(block);
    if (!kind)
        return nullptr;
    // The output begins with what was held back: with 3 ms held, a block at 1000 ms gives one at
    // 997. This must be read before held_ changes below.
    double const begin = block.TimeStamp() - held_;
    pcm_.clear();
    // When the input format changes, the old resampler first gives up its rest, which goes ahead
    // of the new block.
    if (resampler_ && *kind != input_) {
        Append(resampler_->Convert(nullptr));
        resampler_.reset();
    }
    files::FrameHandle frame = files::ToFrame(block, *kind);
    if (IsOutput(block)) {
        Append(std::move(frame));
    } else {
        if (!resampler_)
            resampler_.emplace(*kind, output_);
        input_ = *kind;
        Append(resampler_->Convert(frame.get()));
    }

    // Bytes to samples of each channel: 4800 bytes of 16-bit stereo are 1200.
    auto const size = static_cast<int32_t>(pcm_.size() / (output_.layout.nb_channels * (bits_ / 8)));
    auto converted = MakeAudio(output_.rate, output_.layout.nb_channels, bits_, size);
    if (!converted)
        return nullptr;
    std::memcpy(converted->WritableSamples(), pcm_.data(), pcm_.size());
    held_ = resampler_ ? held_ + block.Duration() - converted->Duration() : 0;
    if (block.TimeStamp() != kNoTime)
        converted->SetTimeStamp(begin);
    return converted;
}

void CAudioConverter::Append(files::FrameHandle frame)
{
    if (frame)
        files::AppendPcm(*frame, 0, frame->nb_samples, bits_, pcm_);
}

}
