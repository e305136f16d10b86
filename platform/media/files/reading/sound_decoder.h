#pragma once

#include "feed.h"

#include "platform/media/files/ffmpeg/samples.h"

#include <deque>
#include <optional>

namespace media::files {

// The sound of one track as it lies in the file, without gaps: each sample has its number, counted from the file's
// beginning, and the same number always gives the same sample.
class SoundDecoder {
public:
    // Owns the input's position.
    SoundDecoder(Input& input, int stream) : input_(input), stream_(stream) { }
    HRESULT Open();

    const SoundKind& Kind() const { return kind_; }
    // Goes on with the sample of that number.
    void Seek(int64_t sample);
    // The next piece; nothing at the end.
    FrameHandle Read();

private:
    struct Piece {
        FrameHandle frame;
        int64_t begin;
        int64_t End() const { return begin + frame->nb_samples; }
    };
    // Coders work in blocks of one size, which gives the exact number of a sample where time stamps are too coarse.
    struct Grid {
        int64_t first;
        int64_t size;
    };

    FrameHandle Decode();
    FrameHandle ConvertToTrackFormat(FrameHandle frame);
    int64_t NumberOf(const AVFrame& frame, int64_t otherwise) const;
    bool IsGap(int64_t sample, int64_t stamped) const;
    bool DecodeNext();
    void StartAt(int64_t sample);
    bool IsOggVorbis() const;
    bool HasCoarseStamps() const;

    Input& input_;
    int const stream_;
    SoundKind kind_;
    CodecHandle decoder_;
    std::optional<Resampler> converter_; // for a part of another kind
    SoundKind converted_; // that kind
    FrameHandle after_; // decoded to see whether it agrees with the one before
    std::deque<Piece> ahead_;
    std::optional<Grid> grid_;
    int64_t next_ = 0; // what Read gives next
    int64_t decoded_ = 0; // where that which was decoded ends
    Feed feed_{input_};
};

}
