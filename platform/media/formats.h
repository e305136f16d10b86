#pragma once
// Format settings: what a stream is, or shall become.

#include "platform/com/unknown.h"

#include <optional>
#include <string>
#include <string_view>

namespace media {

// The numbers by which formats name codecs.
enum CodecType : int32_t {
    kNoCodec = 0,
    kDivx = 1,
    kMpegVideo = 21, // MPEG-1 and 2
    kYuv420 = 24, // not compressed
    kH264 = 257,
    kSorenson1 = 258,
    kSorenson3 = 259,
    kDv = 260,
    kMotionJpeg = 261,
    kMpeg4 = 262,
    kMsMpeg4v1 = 263,
    kMsMpeg4v2 = 264,
    kMsMpeg4v3 = 265,
    kCinepak = 266,
    kIndeo2 = 267,
    kIndeo3 = 268,
    kH263 = 269,
    kSorensonH263 = 270,
    kMotionJpegB = 272,
    kLosslessJpeg = 274,
    kVc1 = 277,
    kVp3 = 298,
    kVp5 = 299,
    kVp6Flash = 300,
    kVp6 = 301,
    kRealVideo1 = 309,
    kRealVideo2 = 310,
    kRealVideo3 = 311,
    kRealVideo4 = 312,
};

enum MpegKind : int32_t { kMpeg1 = 1, kMpeg2 = 2 };

enum FieldOrder : int32_t { kWholeFrames = 0, kTopFieldFirst = 1, kBottomFieldFirst = 2 };

// Four characters in memory order, such as "MPG2".
constexpr uint32_t FourCc(std::string_view code)
{
    uint32_t value = 0;
    for (size_t i = 0; i < 4 && i < code.size(); i++)
        value |= uint32_t(uint8_t(code[i])) << 8 * i;
    return value;
}

}

struct IVODUzuruFormat : IUnknown {
    static constexpr GUID Iid = "{097AB95D-451B-45F7-A8DD-9F8CAA861AF6}"_guid;
    using Base = IUnknown;

    // An independent format of the same class with the same settings.
    virtual ComPtr<IVODUzuruFormat> Copy() const = 0;
    // Takes over all settings that the other format has too; none given changes nothing.
    virtual void Assign(IVODUzuruFormat* other) = 0;
};

struct IKIVVideoFormat : IVODUzuruFormat {
    static constexpr GUID Iid = "{AC948866-8408-4F7F-85FE-FF6CFD1F1264}"_guid;
    using Base = IVODUzuruFormat;

    virtual int32_t Width() const = 0;
    virtual void SetWidth(int32_t value) = 0;
    virtual int32_t Height() const = 0;
    virtual void SetHeight(int32_t value) = 0;
    // The shape of the whole picture on a screen, for example 16:9; 0:0 and 0:1 mean square pixels.
    virtual int32_t AspectRatioX() const = 0;
    virtual void SetAspectRatioX(int32_t value) = 0;
    virtual int32_t AspectRatioY() const = 0;
    virtual void SetAspectRatioY(int32_t value) = 0;
    // Frames a second; 0 means that of the source.
    virtual double FrameRate() const = 0;
    virtual void SetFrameRate(double value) = 0;
    // A FieldOrder.
    virtual int32_t Interlace() const = 0;
    virtual void SetInterlace(int32_t value) = 0;
    virtual int32_t ColorSpace() const = 0;
    virtual void SetColorSpace(int32_t value) = 0;
    // Bits a second.
    virtual int32_t Bitrate() const = 0;
    virtual void SetBitrate(int32_t value) = 0;
    // As FourCc makes it; 0 for frames that are not compressed.
    virtual uint32_t FccHandler() const = 0;
    virtual void SetFccHandler(uint32_t value) = 0;
    // A CodecType.
    virtual int32_t InternalCodecType() const = 0;
    virtual void SetInternalCodecType(int32_t value) = 0;
};

// Settings of single codecs, asked of the video format object.
struct IKIVMPEG2VideoFormat : IUnknown {
    static constexpr GUID Iid = "{F6EB57E2-EADD-4D7D-A8C3-3D53023E8DC4}"_guid;
    using Base = IUnknown;

    // An MpegKind.
    virtual int32_t Kind() const = 0;
    virtual void SetKind(int32_t value) = 0;
    virtual int32_t MaxBitrate() const = 0;
    virtual void SetMaxBitrate(int32_t value) = 0;
    // Frames from one key frame to the next at most.
    virtual int32_t GopSize() const = 0;
    virtual void SetGopSize(int32_t value) = 0;
    virtual int32_t BFrames() const = 0;
    virtual void SetBFrames(int32_t value) = 0;
};
struct IKIVH264VideoFormat : IUnknown {
    static constexpr GUID Iid = "{AB130AA7-AACE-4FDD-BC44-97455FB77522}"_guid;
    using Base = IUnknown;
    static constexpr int32_t kTwoPasses = 2;

    virtual int32_t Mode() const = 0;
    virtual void SetMode(int32_t value) = 0;
};
struct IKIVMPEG4VideoFormat : IUnknown {
    static constexpr GUID Iid = "{BD0D4FF6-F690-4184-B37A-48D383D13D9D}"_guid;
    using Base = IUnknown;
    static constexpr int32_t kTwoPasses[] = {21, 22};

    virtual int32_t Kind() const = 0;
    virtual void SetKind(int32_t value) = 0;
};

struct IKIVAudioFormat : IVODUzuruFormat {
    static constexpr GUID Iid = "{67879F80-A4C8-4907-84FB-C79BE09C7D87}"_guid;
    using Base = IVODUzuruFormat;

    virtual int32_t SampleRate() const = 0;
    virtual void SetSampleRate(int32_t value) = 0;
    virtual int32_t Channels() const = 0;
    virtual void SetChannels(int32_t value) = 0;
    // Bits per sample of the PCM sound that goes in or comes out.
    virtual int32_t SampleSize() const = 0;
    virtual void SetSampleSize(int32_t value) = 0;
    // Bits a second.
    virtual int32_t Bitrate() const = 0;
    virtual void SetBitrate(int32_t value) = 0;
    // One bit for each loudspeaker; 0 for the usual ones of the channel count.
    virtual int32_t ChannelMask() const = 0;
    virtual void SetChannelMask(int32_t value) = 0;
    // "pcm", "ac3", "mp2", ...
    virtual std::string Codec() const = 0;
    virtual void SetCodec(std::string_view value) = 0;
};

// Turns formats into XML elements and back. Equal formats give equal texts.
struct IVODUzuruFormatSerialize : IUnknown {
    static constexpr GUID Iid = "{0F55D9B8-CCFD-47D6-99FD-235217C5C5D5}"_guid;
    using Base = IUnknown;

    // The XML text of one element of that name, or the empty text.
    virtual std::string Serialize(IVODUzuruFormat* format, std::string_view element) = 0;
    // A new format, or nothing when the text is none.
    virtual ComPtr<IVODUzuruFormat> Deserialize(std::string_view xml) = 0;
};

struct CKIVVideoFormat {
    static constexpr GUID Clsid = "{6FA90777-E844-4B62-845D-3849168BF8D4}"_guid;
    using Interface = IKIVVideoFormat;
};
struct CKIVMPEG2VideoFormat {
    static constexpr GUID Clsid = "{2C2E5B60-5B4E-4C0B-9C55-0F1B7D1E6A01}"_guid;
    using Interface = IKIVVideoFormat;
};
struct CKIVH264VideoFormat {
    static constexpr GUID Clsid = "{2C2E5B60-5B4E-4C0B-9C55-0F1B7D1E6A02}"_guid;
    using Interface = IKIVVideoFormat;
};
struct CKIVMPEG4VideoFormat {
    static constexpr GUID Clsid = "{2C2E5B60-5B4E-4C0B-9C55-0F1B7D1E6A03}"_guid;
    using Interface = IKIVVideoFormat;
};
struct CKIVAudioFormat {
    static constexpr GUID Clsid = "{573912EE-8BC2-4099-B598-971635E2F602}"_guid;
    using Interface = IKIVAudioFormat;
};
struct CVODUzuruFormatSerialize {
    static constexpr GUID Clsid = "{9B287A8F-0CC2-4E57-A4D7-A30ADD66F431}"_guid;
    using Interface = IVODUzuruFormatSerialize;
};

namespace xml {
class Node;
}

namespace media {

enum class TvSystem { Pal, Ntsc };

template <class T>
ComPtr<T> Copy(const ComPtr<T>& format)
    requires std::derived_from<T, IVODUzuruFormat>
{
    return format ? format->Copy().template As<T>() : nullptr;
}

// What a DVD player takes: MPEG-2 of 720 x 576 or 480, and 48 kHz stereo as AC-3.
ComPtr<IKIVVideoFormat> DvdVideoFormat(TvSystem system, int32_t aspect_x, int32_t aspect_y);
ComPtr<IKIVAudioFormat> DvdAudioFormat();

// The CodecType that four characters stand for; kNoCodec for others.
int32_t CodecOf(uint32_t four_cc);
// What a format names by its four characters, else by its codec type.
int32_t CodecOf(const IKIVVideoFormat& format);
// Bits a second, when the four characters stand for frames that are not compressed.
std::optional<int32_t> UncompressedBitrate(const IKIVVideoFormat& format);

// Whether frames of both formats look alike, however they are coded.
bool SameFormat(const IKIVVideoFormat& a, const IKIVVideoFormat& b);
// Whether frames coded as `coded` may stand in a stream of that format; a stream without a bitrate takes any.
bool FitsInto(const IKIVVideoFormat& coded, const IKIVVideoFormat& stream);

std::string FormatToXml(IVODUzuruFormat* format, std::string_view element);
// Nothing for what is no format, or one of an absurd sample rate.
ComPtr<IVODUzuruFormat> FormatFromXml(std::string_view xml);
ComPtr<IVODUzuruFormat> FormatFromXml(const xml::Node& element);

// The exact rate behind a rounded one: 29.97 stands for 30000/1001.
struct Ratio {
    int32_t numerator;
    int32_t denominator;
};
Ratio ExactFrameRate(double frames_a_second);

}
