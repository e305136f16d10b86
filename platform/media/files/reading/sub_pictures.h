#pragma once

#include "input.h"

#include "platform/media/images.h"
#include "platform/media/video_file.h"

#include <deque>

namespace media::files {

// Lays a picture with transparency over another of the same size.
void BlendOver(const IKIVUncompressedVideoFrame& upper, IKIVUncompressedVideoFrame& lower);

// One track of texts or small pictures that lie over a film. It reads the file by itself, about as far as the film is
// shown.
class SubPictures {
public:
    // `film` is the video track, which tells how far the reading has come.
    SubPictures(int stream, int film) : stream_(stream), film_(film) { }
    HRESULT Open(const Medium& medium, const FileClock& clock, const SubPictureLook& look);

    // What is shown at that time: a frame of the film's size, transparent where nothing is drawn; or nothing.
    ComPtr<IKIVUncompressedVideoFrame> At(double ms);

private:
    // Many are shown until the next comes; one without a picture only ends that before it.
    struct Shown {
        double begin;
        double end;
        ComPtr<IKIVUncompressedVideoFrame> picture;
    };

    void ReadTo(double ms);
    void Decode(AVPacket& packet);
    ComPtr<IKIVUncompressedVideoFrame> Paint(const AVSubtitle& subtitle) const;
    ComPtr<IKIVUncompressedVideoFrame> PaintText(const std::string& text) const;
    ComPtr<IKIVUncompressedVideoFrame> PaintBitmaps(const AVSubtitle& subtitle) const;

    int const stream_;
    int const film_;
    int32_t width_ = 0;
    int32_t height_ = 0;
    Input input_;
    CodecHandle decoder_;
    ComPtr<ISubPictureRenderer> texts_;
    std::deque<Shown> shown_;
    double from_ = 0; // what begins between these times is known
    double to_ = 0;
    bool ended_ = false;
};

}
