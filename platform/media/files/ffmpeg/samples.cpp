/*
 * Moves sound between PCM blocks and FFmpeg's frames, and converts it from one SoundKind to
 * another. KindOf describes a block and ToFrame copies it into a frame of that kind; AppendPcm
 * goes the other way. Samples of 24 bits travel in the upper three bytes of 32, so both ends
 * handle them apart. A Resampler keeps swresample's state between calls, so frames must reach it
 * in order.
 */
#include "samples.h"

extern "C" {
#include <libavutil/opt.h>
}

#include <algorithm>
#include <bit>
#include <cstring>
#include <new>

namespace media::files {

AVChannelLayout LayoutOf(int32_t channels, uint64_t mask)
{
    AVChannelLayout layout{};
    // A mask counts only if it has one bit for each channel: 0x3F fits 6 channels, 0x3 does not,
    // and the 6 then get the default layout. Where a count has no default, the order stays
    // unspecified, which MatrixFor looks for.
    if (std::popcount(mask) != channels || av_channel_layout_from_mask(&layout, mask) < 0)
        av_channel_layout_default(&layout, channels);
    return layout;
}

FrameHandle NewSound(const SoundKind& kind, int32_t samples)
{
    FrameHandle frame = NewFrame();
    frame->format = kind.format;
    frame->sample_rate = kind.rate;
    frame->nb_samples = samples;
    if (av_channel_layout_copy(&frame->ch_layout, &kind.layout) < 0 || av_frame_get_buffer(frame.get(), 0) < 0)
        throw std::bad_alloc();
    return frame;
}

AVSampleFormat FormatOfBits(int32_t bits)
{
    switch (bits) {
    case 8:
        return AV_SAMPLE_FMT_U8;
    case 16:
        return AV_SAMPLE_FMT_S16;
    case 24:
    case 32:
        return AV_SAMPLE_FMT_S32;
    default:
        return AV_SAMPLE_FMT_NONE;
    }
}

int32_t BitsOf(AVSampleFormat format)
{
    // Only planar float is an exception; packed float has four bytes and gives 32.
    return av_get_bytes_per_sample(format) <= 2 || format == AV_SAMPLE_FMT_FLTP ? 16 : 32;
}

std::optional<SoundKind> KindOf(const IKIVAudioData& block)
{
    WaveHeader const header = block.Header();
    SoundKind const kind{FormatOfBits(header.bits_per_sample), int32_t(header.sample_rate), LayoutOf(header.channels)};
    return kind.format == AV_SAMPLE_FMT_NONE || kind.rate <= 0 ? std::nullopt : std::optional(kind);
}

FrameHandle ToFrame(const IKIVAudioData& block, const SoundKind& kind)
{
    FrameHandle frame = NewSound(kind, block.SampleCount());
    const uint8_t* from = block.Samples();
    uint8_t* to = frame->data[0];
    size_t const values = size_t(frame->nb_samples) * kind.layout.nb_channels;
    if (block.SampleSize() != 24) {
        std::memcpy(to, from, values * av_get_bytes_per_sample(kind.format));
        return frame;
    }
    // The three bytes are the upper ones of four.
    for (size_t i = 0; i < values; i++, from += 3, to += 4) {
        // The bytes 56 34 12 become 00 56 34 12, lowest first: 0x123456 turns into 0x12345600.
        to[0] = 0;
        std::memcpy(to + 1, from, 3);
    }
    return frame;
}

void AppendPcm(const AVFrame& frame, int32_t first, int32_t count, int32_t bits, std::vector<uint8_t>& pcm)
{
    size_t const channels = frame.ch_layout.nb_channels;
    size_t const size = av_get_bytes_per_sample(static_cast<AVSampleFormat>(frame.format));
    // Only the first plane is read, which holds all channels of an interleaved frame. With 2
    // channels of 4 bytes, first = 10 begins at byte 80.
    const uint8_t* const from = frame.data[0] + first * channels * size;
    const uint8_t* const end = from + count * channels * size;
    if (bits != 24) {
        pcm.insert(pcm.end(), from, end);
        return;
    }
    // Drops the lowest byte of each value, which undoes ToFrame. The frame must hold 32-bit
    // samples for this.
    for (const uint8_t* value = from; value < end; value += size)
        pcm.insert(pcm.end(), value + 1, value + size);
}

namespace {

// How loud each channel is in each of those that come out; empty for the usual way.
std::vector<double> MatrixFor(const AVChannelLayout& from, const AVChannelLayout& to)
{
    // There is one row for each output channel: input i goes into output o by matrix[o *
    // from.nb_channels + i].
    std::vector<double> matrix(size_t(from.nb_channels) * to.nb_channels);
    int const left = av_channel_layout_index_from_channel(&to, AV_CHAN_FRONT_LEFT);
    int const right = av_channel_layout_index_from_channel(&to, AV_CHAN_FRONT_RIGHT);
    int const center = av_channel_layout_index_from_channel(&to, AV_CHAN_FRONT_CENTER);
    // One channel stays as loud as it is when two loudspeakers play it.
    if (from.nb_channels == 1 && left >= 0 && right >= 0 && center < 0) {
        matrix[left] = matrix[right] = 1;
        return matrix;
    }
    // Channels that belong to no loudspeaker keep their numbers.
    if (from.order == AV_CHANNEL_ORDER_UNSPEC || to.order == AV_CHANNEL_ORDER_UNSPEC) {
        // From 3 channels to 2 this sets entries 0 and 4, and the third channel is not heard.
        for (int i = 0; i < std::min(from.nb_channels, to.nb_channels); i++)
            matrix[size_t(i) * from.nb_channels + i] = 1;
        return matrix;
    }
    return {};
}

}

Resampler::Resampler(SoundKind from, SoundKind to) : to_(to)
{
    SwrContext* context = nullptr;
    if (swr_alloc_set_opts2(
            &context, &to.layout, to.format, to.rate, &from.layout, from.format, from.rate, 0, nullptr) < 0)
        throw std::bad_alloc();
    context_.reset(context);
    // Left to itself it calculates with 16 bits where both sides have no more.
    bool const is_fine = av_get_bytes_per_sample(to.format) > 2;
    // This option and the matrix must both be set before swr_init(). Float has 24 bits of
    // precision, too few for output of 32 bits, so that is calculated in double.
    av_opt_set_sample_fmt(context, "internal_sample_fmt", is_fine ? AV_SAMPLE_FMT_DBLP : AV_SAMPLE_FMT_FLTP, 0);
    auto const matrix =
        from.layout.nb_channels == to.layout.nb_channels ? std::vector<double>() : MatrixFor(from.layout, to.layout);
    if ((!matrix.empty() && swr_set_matrix(context, matrix.data(), from.layout.nb_channels) < 0) ||
        swr_init(context) < 0)
        throw std::bad_alloc();
}

FrameHandle Resampler::Convert(const AVFrame* frame)
{
    // An upper bound that counts what is held back. The frame is made that large, and nb_samples
    // is cut to the true count below.
    int const most = swr_get_out_samples(context_.get(), frame ? frame->nb_samples : 0);
    if (most <= 0)
        return nullptr;
    FrameHandle converted = NewSound(to_, most);
    int const count = swr_convert(context_.get(), converted->extended_data, most,
        frame ? const_cast<const uint8_t**>(frame->extended_data) : nullptr, frame ? frame->nb_samples : 0);
    if (count < 0)
        throw std::bad_alloc();
    if (count == 0)
        return nullptr;
    converted->nb_samples = count;
    return converted;
}

}
