#include "converter.h"

#include "platform/com/server.h"
#include "platform/media/pcm.h"

extern "C" {
#include <libavutil/channel_layout.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <bit>

namespace media {
namespace {

bool SameSamples(const WaveHeader& a, const WaveHeader& b)
{
    return a.sample_rate == b.sample_rate && a.channels == b.channels && a.bits_per_sample == b.bits_per_sample;
}

AVChannelLayout LayoutOf(int32_t channels, uint32_t mask)
{
    AVChannelLayout layout{};
    if (std::popcount(mask) != channels || av_channel_layout_from_mask(&layout, mask) < 0)
        av_channel_layout_default(&layout, channels);
    return layout;
}

// How loud each input channel is in each output channel; empty for the usual way.
std::vector<double> MatrixFor(const AVChannelLayout& in, const AVChannelLayout& out)
{
    std::vector<double> matrix(size_t(in.nb_channels) * out.nb_channels);
    int const left = av_channel_layout_index_from_channel(&out, AV_CHAN_FRONT_LEFT);
    int const right = av_channel_layout_index_from_channel(&out, AV_CHAN_FRONT_RIGHT);
    int const center = av_channel_layout_index_from_channel(&out, AV_CHAN_FRONT_CENTER);
    // One channel stays as loud as it is when two loudspeakers play it.
    if (in.nb_channels == 1 && left >= 0 && right >= 0 && center < 0) {
        matrix[left] = matrix[right] = 1;
        return matrix;
    }
    // Channels that belong to no loudspeaker keep their numbers.
    if (in.order == AV_CHANNEL_ORDER_UNSPEC || out.order == AV_CHANNEL_ORDER_UNSPEC) {
        for (int i = 0; i < std::min(in.nb_channels, out.nb_channels); i++)
            matrix[size_t(i) * in.nb_channels + i] = 1;
        return matrix;
    }
    return {};
}

ComPtr<IKIVAudioData> Join(const ComPtr<IKIVAudioData>& a, const ComPtr<IKIVAudioData>& b)
{
    auto const buffer = com::Create<CKIVAudioBuffer>();
    for (auto& block : {a, b}) {
        if (!buffer || !block || Failed(buffer->Append(block.Get())))
            return nullptr;
    }
    return buffer->SampleCount() > 0 ? buffer->Take(buffer->SampleCount()) : b;
}

}

void CAudioConverter::FreeResampler::operator()(SwrContext* resampler) const
{
    swr_free(&resampler);
}

HRESULT CAudioConverter::SetOutputFormat(int32_t sample_rate, int32_t channels, int32_t bits, int32_t channel_mask)
{
    output_ = {};
    resampler_ = nullptr;
    input_ = {};
    auto const sample = MakeAudio(sample_rate, channels, bits, 0);
    if (!sample || channels > 64 || (bits != 8 && bits != 16 && bits != 24 && bits != 32))
        return E_INVALIDARG;
    output_ = sample->Header();
    channel_mask_ = channel_mask;
    return S_OK;
}

ComPtr<IKIVAudioData> CAudioConverter::Convert(IKIVAudioData* block)
{
    if (!block || output_.channels == 0)
        return nullptr;
    ComPtr<IKIVAudioData> sound = block;
    // Silence needs no resampling.
    if (sound->Channels() == 0) {
        sound = MakeAudio(output_.sample_rate, output_.channels, output_.bits_per_sample,
            WholeSamples(output_.sample_rate, block->Duration()));
        if (!sound)
            return nullptr;
        sound->SetTimeStamp(block->TimeStamp());
    }

    WaveHeader const header = sound->Header();
    ComPtr<IKIVAudioData> rest;
    if (resampler_ && !SameSamples(header, input_)) {
        rest = Resample(nullptr);
        resampler_ = nullptr;
    }
    if (!SameSamples(header, output_)) {
        if (!resampler_ && !MakeResampler(header))
            return nullptr;
        sound = Resample(sound.Get());
    }
    return rest ? Join(rest, sound) : sound;
}

bool CAudioConverter::MakeResampler(const WaveHeader& input)
{
    AVChannelLayout in = LayoutOf(input.channels, 0);
    AVChannelLayout out = LayoutOf(output_.channels, channel_mask_);
    SwrContext* made = nullptr;
    swr_alloc_set_opts2(
        &made, &out, AV_SAMPLE_FMT_DBL, output_.sample_rate, &in, AV_SAMPLE_FMT_DBL, input.sample_rate, 0, nullptr);
    Resampler resampler(made);
    if (!resampler)
        return false;
    av_opt_set_sample_fmt(made, "internal_sample_fmt", AV_SAMPLE_FMT_FLTP, 0);
    // Many channels that become few must not clip.
    av_opt_set_double(made, "rematrix_maxval", 1, 0);
    auto const matrix = MatrixFor(in, out);
    if (!matrix.empty() && swr_set_matrix(made, matrix.data(), in.nb_channels) < 0)
        return false;
    if (swr_init(made) < 0)
        return false;
    resampler_ = std::move(resampler);
    input_ = input;
    return true;
}

ComPtr<IKIVAudioData> CAudioConverter::Resample(IKIVAudioData* block)
{
    double const delay = swr_get_delay(resampler_.get(), input_.sample_rate) * 1000.0 / input_.sample_rate;
    int const count = block ? block->SampleCount() : 0;
    samples_.clear();
    if (block)
        ReadSamples(*block, samples_);
    converted_.resize(size_t(std::max(swr_get_out_samples(resampler_.get(), count), 1)) * output_.channels);

    auto in = reinterpret_cast<const uint8_t*>(samples_.data());
    auto out = reinterpret_cast<uint8_t*>(converted_.data());
    int const room = static_cast<int>(converted_.size() / output_.channels);
    int const made = swr_convert(resampler_.get(), &out, room, block ? &in : nullptr, count);
    auto converted = MakeAudio(output_.sample_rate, output_.channels, output_.bits_per_sample, std::max(made, 0));
    if (made < 0 || !converted)
        return nullptr;
    WriteSamples({converted_.data(), size_t(made) * output_.channels}, *converted);
    if (block && block->TimeStamp() != kNoTime)
        converted->SetTimeStamp(block->TimeStamp() - delay);
    return converted;
}

}
