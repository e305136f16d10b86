#pragma once
// Frames and sound: what readers, transforms and writers hand to each other. Times are milliseconds.

#include "platform/com/unknown.h"

#include <cstdint>

// The base of all media objects: bytes with a place in time.
struct IVODUzuruData : IUnknown {
    static constexpr GUID Iid = "{C04D2557-D06D-406C-BA7D-27657B1F788C}"_guid;
    using Base = IUnknown;

    // A new, independent object of the same class and content. Both share their bytes until one is written to, so a
    // copy costs next to nothing.
    virtual ComPtr<IVODUzuruData> Duplicate() const = 0;

    // Makes room for so many bytes; a frame takes -1 for what its size and colour space need. Fails for absurd sizes.
    virtual HRESULT Allocate(int32_t bytes) = 0;
    virtual int32_t BufferSize() const = 0;
    virtual int32_t DataSize() const = 0;
    // For reading; null without bytes.
    virtual const uint8_t* Data() const = 0;
    // For writing: from here on the bytes are this object's own.
    virtual uint8_t* Buffer() = 0;
    // Equal numbers mean equal bytes, so work that was done for one picture need not be done for the next. 0 without
    // bytes.
    virtual uint64_t ContentId() const = 0;

    virtual bool Discontinuity() const = 0;
    virtual void SetDiscontinuity(bool value) = 0;
    // kNoTime when not set.
    virtual double TimeStamp() const = 0;
    virtual void SetTimeStamp(double ms) = 0;
    virtual double Duration() const = 0;
    virtual void SetDuration(double ms) = 0;
};

inline constexpr double kNoTime = -1e300;

// Colour space codes of frames.
inline constexpr int32_t kBgra = 64;
// The same with the bottom row first.
inline constexpr int32_t kBgraBottomUp = static_cast<int32_t>(0x80000040);

// A picture of 32-bit pixels, blue first, alpha last (0 is transparent; not premultiplied).
struct IKIVUncompressedVideoFrame : IVODUzuruData {
    static constexpr GUID Iid = "{B78DE084-9D29-431C-B76B-B996D02F5F02}"_guid;
    using Base = IVODUzuruData;

    virtual int32_t Width() const = 0;
    virtual void SetWidth(int32_t value) = 0;
    virtual int32_t Height() const = 0;
    virtual void SetHeight(int32_t value) = 0;
    // The shape of the whole picture on a screen, for example 4:3; 0:0 and 0:1 mean square pixels.
    virtual int32_t AspectRatioX() const = 0;
    virtual void SetAspectRatioX(int32_t value) = 0;
    virtual int32_t AspectRatioY() const = 0;
    virtual void SetAspectRatioY(int32_t value) = 0;
    virtual int32_t ColorSpace() const = 0;
    virtual void SetColorSpace(int32_t value) = 0;
    // Bytes from one row to the next in the buffer.
    virtual int32_t Stride() const = 0;
};

struct IKIVCompressedVideoFrame : IVODUzuruData {
    static constexpr GUID Iid = "{D1AB8643-9E1E-4037-A4C1-D166CCF47467}"_guid;
    using Base = IVODUzuruData;

    // 1 an I picture, 2 P, 3 B; the key-frame flag follows from it.
    virtual int32_t PictureType() const = 0;
    virtual void SetPictureType(int32_t value) = 0;
    bool KeyFrame() const { return PictureType() == 1; }
    // How long before its presentation the frame is decoded, in 1/90000 s.
    virtual int32_t DecodeLead() const = 0;
    virtual void SetDecodeLead(int32_t value) = 0;
};

// The header in front of PCM samples, 18 bytes, followed by `extra` further bytes.
#pragma pack(push, 1)
struct WaveHeader {
    uint16_t tag = 1;
    uint16_t channels = 0;
    uint32_t sample_rate = 0;
    uint32_t bytes_per_second = 0;
    uint16_t block_align = 0;
    uint16_t bits_per_sample = 0;
    uint16_t extra = 0;
};
#pragma pack(pop)
static_assert(sizeof(WaveHeader) == 18);

// Sound: a buffer of one WaveHeader and interleaved PCM samples (8-bit unsigned; 16, 24 and 32-bit signed). Without a
// buffer but with a duration it is silence of that length in any format.
struct IKIVAudioData : IVODUzuruData {
    static constexpr GUID Iid = "{31858644-1101-4825-A7FE-3AA261BA74AC}"_guid;
    using Base = IVODUzuruData;

    // All 0 for silence without a buffer and for a buffer whose header does not hold together.
    virtual WaveHeader Header() const = 0;
    int32_t SampleRate() const { return static_cast<int32_t>(Header().sample_rate); }
    int32_t Channels() const { return Header().channels; }
    int32_t SampleSize() const { return Header().bits_per_sample; }
    // Samples of each channel.
    virtual int32_t SampleCount() const = 0;
    const uint8_t* Samples() const { return Data() ? Data() + sizeof(WaveHeader) + Header().extra : nullptr; }
    uint8_t* WritableSamples() { return Data() ? Buffer() + sizeof(WaveHeader) + Header().extra : nullptr; }
};

// A first-in first-out store of sound in one format, which the first block with samples sets.
struct IKIVAudioBuffer : IUnknown {
    static constexpr GUID Iid = "{1CB6CE9F-0E75-4B17-8512-668FF3B10745}"_guid;
    using Base = IUnknown;

    // Fails for a block of another format; silence takes on the buffer's format.
    virtual HRESULT Append(IKIVAudioData* block) = 0;
    // Samples of each channel held.
    virtual int32_t SampleCount() const = 0;
    // When the first held sample plays; -1 when nothing is held or no time is known.
    virtual double StartTime() const = 0;
    // Takes exactly so many samples out of the front; nothing when there are not as many.
    virtual ComPtr<IKIVAudioData> Take(int32_t samples) = 0;
    virtual void Clear() = 0;
};

struct CKIVUncompressedVideoFrame {
    static constexpr GUID Clsid = "{AA742621-AE1E-41BA-B577-4A1F3D1B3417}"_guid;
    using Interface = IKIVUncompressedVideoFrame;
};
struct CKIVCompressedVideoFrame {
    static constexpr GUID Clsid = "{B1775B10-FD1E-448D-A5AB-68F1BCDDF4EB}"_guid;
    using Interface = IKIVCompressedVideoFrame;
};
struct CKIVAudioData {
    static constexpr GUID Clsid = "{3AC2E3B2-9B92-4006-AC78-A1A376F1A212}"_guid;
    using Interface = IKIVAudioData;
};
struct CKIVAudioBuffer {
    static constexpr GUID Clsid = "{7F8D7AC7-C05E-4986-9C31-DFEF2B7298CC}"_guid;
    using Interface = IKIVAudioBuffer;
};

namespace media {

template <class T>
ComPtr<T> Copy(const ComPtr<T>& data)
{
    return data ? data->Duplicate().template As<T>() : nullptr;
}

// A new frame with its buffer, colour space kBgra; the pixels are not set. Nothing for sizes that are not positive or
// absurd.
ComPtr<IKIVUncompressedVideoFrame> MakeFrame(int32_t width, int32_t height, int32_t aspect_x, int32_t aspect_y);

// The row y of the picture as one sees it, whichever row lies first.
const uint8_t* Row(const IKIVUncompressedVideoFrame& frame, int32_t y);

// How many whole samples play in that time. A hair less than a whole one counts, since times are sums of fractions.
int32_t WholeSamples(int32_t sample_rate, double ms);
// The sample that plays at that time, or the nearest one.
int64_t SampleAt(int32_t sample_rate, double ms);

// Sound with room for so many samples of each channel, all silent.
ComPtr<IKIVAudioData> MakeAudio(int32_t sample_rate, int32_t channels, int32_t bits, int32_t samples);

}
