#pragma once
// Our blocks of sound and FFmpeg's.

#include "handles.h"

#include "platform/media/data.h"

#include <optional>
#include <vector>

namespace media::files {

struct SoundKind {
    AVSampleFormat format = AV_SAMPLE_FMT_NONE;
    int32_t rate = 0;
    AVChannelLayout layout{};

    bool operator==(const SoundKind& other) const
    {
        return format == other.format && rate == other.rate && av_channel_layout_compare(&layout, &other.layout) == 0;
    }
};

// One bit of the mask for each loudspeaker; 0 means the usual ones.
AVChannelLayout LayoutOf(int32_t channels, uint64_t mask = 0);

// A frame with room for so many samples.
FrameHandle NewSound(const SoundKind& kind, int32_t samples);

// What our PCM of so many bits is to FFmpeg. It knows no 24 bits; those cross as 32.
AVSampleFormat FormatOfBits(int32_t bits);

// The PCM that holds a decoder's samples: 16 bits, or 32 for those that have more. Codecs that calculate in floating
// point did not keep more than 16.
int32_t BitsOf(AVSampleFormat format);

// The sound of a block that has samples; nothing for kinds we do not know.
std::optional<SoundKind> KindOf(const IKIVAudioData& block);
// A frame with the block's samples.
FrameHandle ToFrame(const IKIVAudioData& block, const SoundKind& kind);
// Adds samples of an interleaved frame, from `first` on, as PCM of so many bits.
void AppendPcm(const AVFrame& frame, int32_t first, int32_t count, int32_t bits, std::vector<uint8_t>& pcm);

// Turns sound of one kind into another. Its first sample comes out at the time at which it went in.
class Resampler {
public:
    Resampler(SoundKind from, SoundKind to);

    // Nothing while what went in does not suffice for a sample. No frame drains what is held back.
    FrameHandle Convert(const AVFrame* frame);

private:
    SoundKind const to_;
    Handle<SwrContext> context_;
};

}
