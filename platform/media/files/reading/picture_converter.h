#pragma once

#include "platform/media/data.h"
#include "platform/media/files/ffmpeg/bgra.h"
#include "platform/media/frame_transform.h"

namespace media::files {

// Turns decoded pictures into our frames, the way up in which they are to be seen.
class PictureConverter {
public:
    PictureConverter(AVFormatContext& file, AVStream& stream);

    // The track's pictures are stored turned by a quarter.
    bool SwapsSides() const { return turn_.swaps; }
    bool IsTurned() const { return turn_.swaps || turn_.mirrors_x || turn_.mirrors_y; }

    // Nothing for pictures of a kind or size that cannot be converted.
    ComPtr<IKIVUncompressedVideoFrame> Convert(const AVFrame& picture);
    // The same, fitted into a format. Costs much less than converting first: only the pixels that are shown are made.
    ComPtr<IKIVUncompressedVideoFrame> ConvertInto(IKIVVideoFrameTransform& format, const AVFrame& picture);

private:
    // Swaps rows and columns first, then mirrors.
    struct Turn {
        bool swaps = false;
        bool mirrors_x = false;
        bool mirrors_y = false;
    };

    static Turn ReadTurn(const AVStream& stream);
    AVRational ShapeOf(const AVFrame& picture) const;
    bool Draw(const AVFrame& picture, const graphics::PixelWindow& part, const graphics::PixelTarget& target);
    graphics::PixelWindow Unturned(const graphics::PixelWindow& part, const AVFrame& picture) const;
    void TurnRight(const graphics::PixelView& from, const graphics::PixelTarget& to) const;

    Turn const turn_;
    AVRational const coded_shape_; // of the stream's first pixels, as it says itself
    AVRational const pixel_shape_; // as the file says
    BgraConverter converter_{0};
};

// The shape of the whole picture on a screen.
AVRational PictureShape(int32_t width, int32_t height, AVRational pixel_shape);

}
