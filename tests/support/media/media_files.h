#pragma once
// Frames and sounds that can be recognised after a journey through a file, and the programs that look into it.

#include "files.h"

#include "platform/com/server.h"
#include "platform/media/video_file.h"

#include <cmath>
#include <cstring>
#include <gmock/gmock.h>
#include <numbers>
#include <numeric>

namespace media {

// The number stands in the picture as bars, black for 0 and white for 1, the lowest bit first.
inline constexpr int kNumberBits = 12;

inline ComPtr<IKIVUncompressedVideoFrame> NumberedFrame(int number, int32_t width, int32_t height)
{
    auto frame = MakeFrame(width, height, 4, 3);
    auto* const pixels = reinterpret_cast<uint32_t*>(frame->Buffer());
    for (int32_t x = 0; x < width; x++)
        pixels[x] = number >> (x * kNumberBits / width) & 1 ? 0xFFFFFFFF : 0xFF000000;
    for (int32_t y = 1; y < height; y++)
        std::memcpy(pixels + y * width, pixels, width * 4);
    return frame;
}

// -1 for no frame.
inline int NumberOf(const ComPtr<IVODUzuruData>& data)
{
    auto const frame = data.As<IKIVUncompressedVideoFrame>();
    if (!frame)
        return -1;
    int number = 0;
    for (int bit = 0; bit < kNumberBits; bit++) {
        int32_t const x = (2 * bit + 1) * frame->Width() / (2 * kNumberBits);
        number |= (Row(*frame, frame->Height() / 2)[x * 4] > 127) << bit;
    }
    return number;
}

// The numbers in all frames that a file holds.
inline std::vector<int> NumbersIn(const std::string& path)
{
    std::string const rows = OutputOf({"ffmpeg", "-v", "error", "-threads", "1", "-filter_threads", "1", "-i", path,
        "-map", "0:v:0", "-fps_mode", "passthrough", "-vf",
        "settb=AVTB,setpts=N/FR/TB,scale=" + std::to_string(kNumberBits) + ":1:flags=area,format=gray", "-f",
        "rawvideo", "-"});
    std::vector<int> numbers;
    for (size_t at = 0; at + kNumberBits <= rows.size(); at += kNumberBits) {
        int number = 0;
        for (int bit = 0; bit < kNumberBits; bit++)
            number |= (uint8_t(rows[at + bit]) > 127) << bit;
        numbers.push_back(number);
    }
    return numbers;
}

// The samples of a track's first channel, decoded at 48 kHz.
inline std::vector<int16_t> SamplesIn(const std::string& path, int track = 0)
{
    std::string const bytes = OutputOf({"ffmpeg", "-v", "quiet", "-i", path, "-map", "0:a:" + std::to_string(track),
        "-af", "pan=mono|c0=c0", "-ar", "48000", "-f", "s16le", "-"});
    std::vector<int16_t> samples(bytes.size() / 2);
    std::memcpy(samples.data(), bytes.data(), samples.size() * 2);
    return samples;
}

// What a reader gives from its position on: the first channel, in 16 bits.
inline std::vector<int16_t> ReadSound(IVideoFile3& file, double ms, size_t most = SIZE_MAX)
{
    std::vector<int16_t> samples;
    ComPtr<IKIVAudioData> block;
    while (samples.size() < most && file.ReadAudio(ms, block) == S_OK && block) {
        auto const* const values = reinterpret_cast<const int16_t*>(block->Samples());
        for (int32_t i = 0; i < block->SampleCount(); i++)
            samples.push_back(values[size_t(i) * block->Channels()]);
    }
    samples.resize(std::min(samples.size(), most));
    return samples;
}

inline ComPtr<IKIVAudioData> Tone(double hertz, int32_t rate, int32_t samples, int32_t channels = 2)
{
    auto block = MakeAudio(rate, channels, 16, samples);
    auto* const values = reinterpret_cast<int16_t*>(block->WritableSamples());
    for (int32_t i = 0; i < samples * channels; i++)
        values[i] = int16_t(12000 * std::sin(2 * std::numbers::pi * hertz * (i / channels) / rate));
    return block;
}

}
