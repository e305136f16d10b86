/*
 * Turns blocks of sound into packets of one encoder. Write converts each block to the encoder's
 * rate, layout and sample format and queues the result, and whenever the queue holds a full frame
 * it is encoded and its packets are delivered. Three counters keep the order: where the input
 * ends, how much was queued and how much was encoded. Open comes first, and Finish comes last
 * because it empties the resampler, the queue and the encoder.
 */
#include "audio_track.h"

#include "platform/media/files/ffmpeg/versions.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>
#include <new>

namespace media::files {
namespace {

constexpr int32_t kUsualBitrate = 192'000;
// Also the frame length for encoders that do not ask for one.
constexpr int kUsualFrame = 1024;
// Stamps may be rounded by so much; moving for less would only click.
constexpr double kTolerance = 1; // ms

// The encoder's own sample format that loses the least of what comes in.
AVSampleFormat BestFormat(const AVCodec& codec, int32_t bits)
{
    AVSampleFormat const wanted = FormatOfBits(bits) == AV_SAMPLE_FMT_NONE ? AV_SAMPLE_FMT_S16 : FormatOfBits(bits);
    auto const known = SampleFormatsOf(codec);
    // Planar formats are compared by their packed kin, so a wanted S16 also finds S16P. Without a
    // match the encoder's first format is taken, and the wanted one if it lists none.
    auto const best = std::ranges::find(known, wanted, av_get_packed_sample_fmt);
    return best != known.end() ? *best : known.empty() ? wanted : known[0];
}

}

HRESULT AudioTrack::Open(IKIVAudioFormat& format, AVCodecID id, int32_t only_rate, bool global_header)
{
    const AVCodec* const codec = avcodec_find_encoder(id);
    if (!codec || format.SampleRate() <= 0 || format.Channels() <= 0)
        return kFormatNotSupported;
    encoder_.reset(avcodec_alloc_context3(codec));
    if (!encoder_)
        return E_OUTOFMEMORY;
    kind_ = {BestFormat(*codec, format.SampleSize()), only_rate ? only_rate : format.SampleRate(),
        LayoutOf(format.Channels(), static_cast<uint32_t>(format.ChannelMask()))};
    encoder_->sample_fmt = kind_.format;
    encoder_->sample_rate = kind_.rate;
    encoder_->ch_layout = kind_.layout;
    // One tick is one sample, so that Encode can use its sample count as time stamp.
    encoder_->time_base = {1, kind_.rate};
    encoder_->bit_rate = format.Bitrate() > 0 ? format.Bitrate() : kUsualBitrate;
    if (global_header)
        encoder_->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    if (int const error = avcodec_open2(encoder_.get(), codec, nullptr); error < 0)
        return ToResult(error, kFormatNotSupported);
    waiting_.reset(av_audio_fifo_alloc(kind_.format, kind_.layout.nb_channels, kUsualFrame));
    return waiting_ ? S_OK : E_OUTOFMEMORY;
}

HRESULT AudioTrack::Write(IKIVAudioData& block, double start, const Deliver& deliver)
{
    if (block.Discontinuity() && block.TimeStamp() != kNoTime) {
        // At 48000 Hz a stamp 500 ms after the start is sample 24000. Stamps before the start
        // count as 0.
        double const sample = std::max((block.TimeStamp() - start) * kind_.rate / 1000, 0.0);
        if (std::abs(sample - given_) > kTolerance * kind_.rate / 1000) {
            // What the resampler still holds belongs before the jump, so it has to be queued
            // before the position changes.
            Drain();
            given_ = sample;
            if (HRESULT const result = CatchUp(deliver); Failed(result))
                return result;
        }
    }

    // A block without samples stands for silence as long as its duration.
    if (block.SampleCount() == 0) {
        Drain();
        given_ += std::max(block.Duration(), 0.0) * kind_.rate / 1000;
        return CatchUp(deliver);
    }

    auto const kind = KindOf(block);
    if (!kind)
        return kFormatNotSupported;
    // A resampler knows one input kind only. The old one gives out its rest before it is replaced;
    // after a Drain this branch is taken too, as input_ is empty then.
    if (input_ != kind) {
        Drain();
        input_ = kind;
        resampler_.emplace(*kind, kind_);
    }
    // Counted from the input, since the resampler may hold samples back. Fractions are kept: 1024
    // samples at 44100 Hz are about 1114.56 at 48000, and rounding each block would let the sound
    // drift.
    given_ += double(block.SampleCount()) * kind_.rate / kind->rate;
    if (FrameHandle const converted = resampler_->Convert(ToFrame(block, *kind).get()))
        Add(*converted);
    return EncodeFull(deliver);
}

HRESULT AudioTrack::Finish(const Deliver& deliver)
{
    Drain();
    if (HRESULT const result = EncodeFull(deliver); Failed(result))
        return result;
    // Less than a full frame is left here. Only the last frame may be short, so this has to wait
    // until nothing more can come.
    if (int const rest = av_audio_fifo_size(waiting_.get())) {
        if (HRESULT const result = Encode(rest, deliver); Failed(result))
            return result;
    }
    // No frame means the end: the encoder now gives out the packets it has held back.
    if (int const error = avcodec_send_frame(encoder_.get(), nullptr); error < 0)
        return ToResult(error, kEncodingFailed);
    return TakePackets(deliver);
}

HRESULT AudioTrack::CatchUp(const Deliver& deliver)
{
    int64_t const place = std::llround(given_);
    // An earlier skip must not swallow the silence that is added here.
    skipped_ = 0;
    while (added_ < place) {
        // At most a second at a time, encoded at once, so that a long gap does not need its whole
        // length in memory.
        int const count = static_cast<int>(std::min<int64_t>(place - added_, kind_.rate));
        FrameHandle silence = NewSound(kind_, count);
        av_samples_set_silence(silence->extended_data, 0, count, kind_.layout.nb_channels, kind_.format);
        Add(*silence);
        if (HRESULT const result = EncodeFull(deliver); Failed(result))
            return result;
    }
    // With 48500 samples queued and the place at 48000, the next 500 are dropped. After a gap was
    // filled this is 0.
    skipped_ = added_ - place;
    return S_OK;
}

void AudioTrack::Add(const AVFrame& frame)
{
    int const skipped = static_cast<int>(std::min<int64_t>(skipped_, frame.nb_samples));
    skipped_ -= skipped;
    int const count = frame.nb_samples - skipped;
    if (count == 0)
        return;

    bool const planar = av_sample_fmt_is_planar(kind_.format);
    int const planes = planar ? kind_.layout.nb_channels : 1;
    // Bytes from one sample to the next within a plane: for 16 bit stereo 2 when planar, 4 when
    // interleaved.
    int const step = av_get_bytes_per_sample(kind_.format) * (planar ? 1 : kind_.layout.nb_channels);
    std::vector<void*> samples(planes);
    for (int plane = 0; plane < planes; plane++)
        samples[plane] = frame.extended_data[plane] + ptrdiff_t(skipped) * step;
    // The queue grows by itself, so writing less means that memory ran out.
    if (av_audio_fifo_write(waiting_.get(), samples.data(), count) < count)
        throw std::bad_alloc();
    added_ += count;
}

void AudioTrack::Drain()
{
    if (!resampler_)
        return;
    // Without input the resampler gives out what it holds, until nothing is left. It cannot go on
    // after that and is dropped.
    while (FrameHandle const rest = resampler_->Convert(nullptr))
        Add(*rest);
    resampler_.reset();
    input_.reset();
}

HRESULT AudioTrack::EncodeFull(const Deliver& deliver)
{
    int const size = encoder_->frame_size > 0 ? encoder_->frame_size : kUsualFrame;
    while (av_audio_fifo_size(waiting_.get()) >= size) {
        if (HRESULT const result = Encode(size, deliver); Failed(result))
            return result;
    }
    return S_OK;
}

HRESULT AudioTrack::Encode(int samples, const Deliver& deliver)
{
    FrameHandle frame = NewSound(kind_, samples);
    av_audio_fifo_read(waiting_.get(), reinterpret_cast<void**>(frame->extended_data), samples);
    frame->pts = encoded_;
    encoded_ += samples;
    if (int const error = avcodec_send_frame(encoder_.get(), frame.get()); error < 0)
        return ToResult(error, kEncodingFailed);
    return TakePackets(deliver);
}

HRESULT AudioTrack::TakePackets(const Deliver& deliver)
{
    PacketHandle const packet = NewPacket();
    for (;;) {
        int const error = avcodec_receive_packet(encoder_.get(), packet.get());
        // Either the encoder wants more frames or, after the end was sent, everything is out.
        if (error == AVERROR(EAGAIN) || error == AVERROR_EOF)
            return S_OK;
        if (error < 0)
            return ToResult(error, kEncodingFailed);
        // The same packet is filled again in the next round, so the receiver needs a reference of
        // its own to whatever it keeps.
        if (HRESULT const result = deliver(*packet); Failed(result))
            return result;
    }
}

}
