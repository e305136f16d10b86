#pragma once

#include "platform/media/files/ffmpeg/handles.h"
#include "platform/media/files/ffmpeg/samples.h"
#include "platform/media/formats.h"

#include <functional>
#include <optional>

extern "C" {
#include <libavutil/audio_fifo.h>
}

namespace media::files {

// Encodes one track of sound. Blocks follow each other by their number of samples; one with a discontinuity is put
// where its time stamp says.
class AudioTrack {
public:
    using Deliver = std::function<HRESULT(const AVPacket&)>;

    // A container may take only one sample rate; 0 is any.
    HRESULT Open(IKIVAudioFormat& format, AVCodecID codec, int32_t only_rate, bool global_header);
    const AVCodecContext& Encoder() const { return *encoder_; }

    // `start` is the time of the file's beginning, in the block's reckoning.
    HRESULT Write(IKIVAudioData& block, double start, const Deliver& deliver);
    HRESULT Finish(const Deliver& deliver);

private:
    struct FreeFifo {
        void operator()(AVAudioFifo* fifo) const { av_audio_fifo_free(fifo); }
    };

    // Keeps the encoded samples in step with the given time: a gap is filled with silence, an overlap is skipped.
    HRESULT CatchUp(const Deliver& deliver);
    void Add(const AVFrame& frame);
    void Drain();
    HRESULT EncodeFull(const Deliver& deliver);
    HRESULT Encode(int samples, const Deliver& deliver);
    HRESULT TakePackets(const Deliver& deliver);

    CodecHandle encoder_;
    SoundKind kind_;
    std::optional<SoundKind> input_;
    std::optional<Resampler> resampler_;
    std::unique_ptr<AVAudioFifo, FreeFifo> waiting_;
    // All counted in samples of the encoder.
    double given_ = 0; // where what was handed over ends
    int64_t added_ = 0;
    int64_t skipped_ = 0; // of what comes next
    int64_t encoded_ = 0;
};

}
