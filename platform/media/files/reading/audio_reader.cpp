/*
 * Delivers a track's sound as PCM blocks that join without gaps. Read() opens the input and
 * decoder if they are missing, settles the output format, turns the position into a sample number
 * and gathers converted frames through Ready() until the block is full or the track ends. The
 * setters only drop the decoder or resampler, and the next Read() builds them again.
 */
#include "audio_reader.h"

#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>
#include <numeric>

namespace media::files {
namespace {

// Within this distance reading on is quicker than seeking.
constexpr int64_t kNearAhead = 2; // s
// What a resampler looks at on both sides of a sample.
constexpr int64_t kReach = 128; // samples

}

void AudioReader::SetTrack(int stream, double end)
{
    if (stream == stream_)
        return;
    stream_ = stream;
    end_ = end;
    decoder_.reset();
    resampler_.reset();
}

void AudioReader::SetFormat(IKIVAudioFormat* format)
{
    format_ = Copy(ComPtr<IKIVAudioFormat>(format));
    // Read() chooses the output kind only while there is no resampler, so this lets the new format
    // take effect.
    resampler_.reset();
}

// What is opened is kept only once it is open: when memory is wanting, the next read begins anew.
HRESULT AudioReader::OpenTrack()
{
    if (!input_) {
        auto input = std::make_unique<Input>();
        if (HRESULT const result = input->Open(medium_); Failed(result))
            return result;
        input->SetClock(clock_);
        input_ = std::move(input);
    }
    auto decoder = std::make_unique<SoundDecoder>(*input_, stream_);
    HRESULT const result = decoder->Open();
    if (Succeeded(result))
        decoder_ = std::move(decoder);
    return result;
}

HRESULT AudioReader::ChooseKind()
{
    SoundKind const& own = decoder_->Kind();
    auto const chosen = [](int32_t asked, int32_t own) { return asked > 0 ? asked : own; };
    // Each property is settled by itself: with a rate of 48000 and a sample size of 0, only the
    // rate changes.
    bits_ = chosen(format_ ? format_->SampleSize() : 0, BitsOf(own.format));
    kind_ = {FormatOfBits(bits_), chosen(format_ ? format_->SampleRate() : 0, own.rate), own.layout};
    if (format_ && format_->Channels() > 0)
        kind_.layout = LayoutOf(format_->Channels(), static_cast<uint32_t>(format_->ChannelMask()));
    return kind_.format == AV_SAMPLE_FMT_NONE ? kFormatNotSupported : S_OK;
}

// Input and output samples coincide at regular intervals. Conversion starts at such a place, a little early, so that a
// seek gives the same samples as reading from the beginning.
void AudioReader::StartConverting(int64_t sample)
{
    // From 44100 to 48000 the steps are 147 and 160, and early is 1. For sample 48000 the place is
    // 299: decoding starts at 43953, output at 47840, and Read() passes over the first 160
    // samples.
    int64_t const common = std::gcd(decoder_->Kind().rate, kind_.rate);
    int64_t const own_step = decoder_->Kind().rate / common, step = kind_.rate / common;
    int64_t const early = own_step == step ? 0 : (kReach + own_step - 1) / own_step;
    int64_t const place = std::max<int64_t>(sample / step - early, 0);
    decoder_->Seek(place * own_step);
    resampler_.emplace(decoder_->Kind(), kind_);
    ready_.reset();
    ready_begin_ = place * step;
}

int32_t AudioReader::Ready(int64_t sample)
{
    for (;;) {
        int64_t const end = ready_begin_ + (ready_ ? ready_->nb_samples : 0);
        if (sample < end)
            return static_cast<int32_t>(end - sample);
        ready_begin_ = end;
        FrameHandle const sound = decoder_->Read();
        // Behind the last sound the resampler gets null and may still give what it holds, so the
        // end is reached only when both are empty.
        ready_ = resampler_->Convert(sound.get());
        if (!sound && !ready_)
            return 0;
    }
}

HRESULT AudioReader::Read(double ms, ComPtr<IKIVAudioData>& block)
{
    block.Reset();
    if (!decoder_) {
        if (HRESULT const result = OpenTrack(); Failed(result))
            return result;
    }
    if (!resampler_) {
        if (HRESULT const result = ChooseKind(); Failed(result))
            return result;
    }
    int64_t const begin = std::llround(position_ * kind_.rate / 1000);
    // Frames already passed are gone, so going back starts anew too.
    if (!resampler_ || begin < ready_begin_ || begin > ready_begin_ + kNearAhead * kind_.rate)
        StartConverting(begin);

    // The cap keeps a huge or infinite end within the integer's range.
    auto const end = static_cast<int64_t>(std::min(std::round(end_ * kind_.rate / 1000), 9e15));
    int64_t const wanted = std::min(begin + std::max(WholeSamples(kind_.rate, ms), 1), end);
    int64_t next = begin;
    std::vector<uint8_t> pcm;
    while (int32_t const ready = next < wanted ? Ready(next) : 0) {
        auto const count = static_cast<int32_t>(std::min<int64_t>(ready, wanted - next));
        AppendPcm(*ready_, static_cast<int32_t>(next - ready_begin_), count, bits_, pcm);
        next += count;
    }
    if (next <= begin)
        return S_OK;

    block = MakeAudio(kind_.rate, kind_.layout.nb_channels, bits_, static_cast<int32_t>(next - begin));
    if (!block)
        return E_OUTOFMEMORY;
    std::memcpy(block->WritableSamples(), pcm.data(), pcm.size());
    block->SetTimeStamp(begin * 1000.0 / kind_.rate);
    // Moves only once the block exists, so a read that failed can be repeated from the same place.
    position_ = next * 1000.0 / kind_.rate;
    return S_OK;
}

}
