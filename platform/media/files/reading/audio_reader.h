#pragma once

#include "sound_decoder.h"

#include "platform/media/formats.h"

namespace media::files {

// The sound of a file in the format that is asked for, in blocks of any length. It opens the file a second time, when
// sound is first read.
class AudioReader {
public:
    // The clock as the file's first input found it.
    AudioReader(const Medium& medium, const FileClock& clock) : medium_(medium), clock_(clock) { }

    // What the track has behind its end is not read.
    void SetTrack(int stream, double end);
    // None takes the track's own.
    void SetFormat(IKIVAudioFormat* format);

    void Seek(double ms) { position_ = ms; }
    double Position() const { return position_; }
    // Nothing at the end.
    HRESULT Read(double ms, ComPtr<IKIVAudioData>& block);

private:
    HRESULT OpenTrack();
    HRESULT ChooseKind();
    void StartConverting(int64_t sample);
    // How many samples are ready from that one on; 0 at the end.
    int32_t Ready(int64_t sample);

    Medium const medium_;
    FileClock const clock_;
    int stream_ = -1;
    double end_ = 0;
    ComPtr<IKIVAudioFormat> format_;
    double position_ = 0;

    std::unique_ptr<Input> input_;
    std::unique_ptr<SoundDecoder> decoder_;
    SoundKind kind_; // what comes out
    int32_t bits_ = 16;
    std::optional<Resampler> resampler_;
    FrameHandle ready_; // the last that was converted
    int64_t ready_begin_ = 0; // its first sample
};

}
