#pragma once
// Frames and sound made and converted in one step, and how large a disc title will be.

#include "platform/media/frame_transform.h"

#include <cstdint>

namespace FR3 {

using Frame = IKIVUncompressedVideoFrame;

// The makers and converters answer nothing when they cannot do it.

// A frame with its bottom row first; its pixels are not set.
ComPtr<Frame> CreateVideoData(int32_t width, int32_t height, int32_t aspect_x, int32_t aspect_y);
// Silence.
ComPtr<IKIVAudioData> CreateAudioData(int32_t sample_rate, int32_t bits, int32_t channels, double duration);
// A negative duration leaves the one that the data has.
bool SetTimeData(IUnknown* data, double time, double duration);

ComPtr<Frame> TransformVideoData(int32_t width, int32_t height, int32_t aspect_x, int32_t aspect_y, int32_t color_space,
    IKIVVideoFrameTransform* transform, IUnknown* source);
// The whole picture, as good as can be, in a frame of that size.
ComPtr<Frame> TransformVideoData(int32_t width, int32_t height, IUnknown* source);
// The picture as a bitmap has it: the bottom row first, and no bytes between rows.
ComPtr<Frame> VideoDataToBGRAVideoData(IUnknown* source);
// The same as bytes, which live as long as their holder.
bool VideoDataToByteArray(
    IUnknown* source, ComPtr<Frame>& holder, const uint8_t*& bytes, int32_t& width, int32_t& height);
// Without bytes the pixels are not set. `flipped` bytes have the bottom row first.
ComPtr<Frame> ByteArrayToVideoData(const uint8_t* bytes, int32_t width, int32_t height, bool flipped);
// A frame like the source, all of one colour 0x00BBGGRR and transparent.
ComPtr<Frame> FillMediaDataByColor(int32_t color, IUnknown* source);

// Sizes in bytes, bitrates in bits a second, durations in milliseconds. Each estimate of a bitrate is the one that
// fills the size.
double EstimateDVDSize(int32_t video_bitrate, int32_t audio_bitrate, double frame_rate, double duration);
int32_t EstimateDVDVideoBitrate(double size, double frame_rate, double duration, int32_t audio_bitrate);
double EstimateBluRaySize(
    int32_t video_bitrate, double frame_rate, int32_t bits, int32_t channels, int32_t sample_rate, double duration);
int32_t EstimateBluRayVideoBitrate(
    double size, double duration, double frame_rate, int32_t bits, int32_t channels, int32_t sample_rate);

}
