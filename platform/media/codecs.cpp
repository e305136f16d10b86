/*
 * Translates four-character codes into codec numbers and estimates the data rate of uncompressed
 * video. Both lookups go through Find, which searches a table of strings and returns 0 when
 * nothing matches. CodecOf ignores the case of letters and falls back on the format's own codec
 * type if there is no code. UncompressedBitrate gives no value for codes it does not know, which
 * sets them apart from a real rate.
 */
#include "formats.h"

#include <algorithm>
#include <span>

namespace media {
namespace {

// The characters of several codes, each followed by a blank. A code may end with a blank of its own.
struct Codes {
    // The codec or the bits per pixel, depending on the table. It must not be 0, which Find
    // returns for no match.
    int32_t value;
    std::string_view codes;
};

// Each code takes exactly five places; one blank too few would shift the codes after it and they
// would no longer be found.
constexpr Codes kCodecs[] = {
    {kDivx, "RMP4 DIV4 DIV5 DIV6 XVID FVFW XVIX DIVX "},
    {kMpegVideo, "MPG1 PIM1 MPG2 MMIF MPEG MPGI AEMI MMES EM2V MP2V "},
    {kYuv420, "IYUV "},
    {kH264, "AVC1 H264 X264 "},
    {kSorenson1, "SVQ1 "},
    {kSorenson3, "SVQ3 "},
    {kDv, "DVC  CDVC PDVC DVHD DVSD DSVD DVSL DVCP DVCS IPDV "},
    {kMotionJpeg,
        "AVR  DPS0 DMB1 SWC1 AVI1 MTX1 DMB2 AVI2 MTX2 MTX3 MTX4 MTX5 MTX6 MTX7 MTX8 MTX9 MC24 MJPA FRWA CFCC DPSC "
        "FRWD JFIF GPEG JPEG CJPG DJPG IJPG MJPG WJPG XJPG AVDJ TVMJ GEPJ ADVJ JPGL PIXL VIXL AVRN FLJP TVJP FRWT "
        "PGVV "},
    {kMpeg4, "DX50 3IV0 BLZ0 3IV1 DP02 M4S2 3IV2 MDVD NAVI MP4S MP4V 3IVX "},
    {kMsMpeg4v1, "MP41 DIV1 MPG4 "},
    {kMsMpeg4v2, "MP42 DIV2 "},
    {kMsMpeg4v3, "COL0 COL1 MP43 DIV3 3IVD "},
    {kCinepak, "CVID "},
    {kIndeo2, "IR21 RT21 "},
    {kIndeo3, "IV30 IV31 IV32 IV33 IV34 IV35 IV36 IV37 IV38 IV39 "},
    {kH263, "VIV1 VIV2 D263 H263 I263 L263 M263 U263 X263 H269 VIVO ILVR VDOW "},
    {kSorensonH263, "S263 "},
    {kMotionJpegB, "MJPB "},
    {kLosslessJpeg, "LJPG PIMJ "},
    {kVc1, "WVC1 "},
    {kVp3, "VP3  VP30 VP31 "},
    {kVp5, "VP5  VP50 "},
    {kVp6Flash, "FLV4 VP6A VP6F "},
    {kVp6, "VP6  VP60 VP61 VP62 "},
    {kRealVideo1, "RV10 "},
    {kRealVideo2, "RV20 "},
    {kRealVideo3, "RV30 "},
    {kRealVideo4, "RV40 "},
};

// Bits for each pixel of frames that are not compressed.
constexpr Codes kPixelSizes[] = {
    {8, "RGB1 Y211 Y800 Y8   "},
    {12, "Y41B Y41P Y41T IMC2 IMC4 YC12 NV12 NV21 Y411 Y420 "},
    {15, "RGBO RGBQ "},
    {16, "Y42B B16G RGBP UYVP YVYU YUNV UYNV IUYV UYVY Y42T RGBR YUY2 IMC1 IMC3 V655 V216 Y422 M101 "},
    {20, "YUVP V210 "},
    {24, "YUV8 YVU9 YUV9 YUYV IRAW YUVU YUVS 8BPS YUV2 YU92 V422 YV12 V308 RGB  "},
    {30, "V410 "},
    {32, "B32A RGBA YCCK RGBT V408 R408 BGR  RAW  "},
    {48, "B48R "},
    {64, "B64A "},
};

// 0 for an unknown code.
int32_t Find(uint32_t four_cc, std::span<const Codes> table)
{
    // Four characters and the separating blank. In "VP3  VP30 " the codes start at 0 and 5, and
    // the first is "VP3 " with its own blank.
    constexpr size_t kPlaces = 5;
    for (auto& [value, codes] : table) {
        for (size_t at = 0; at < codes.size(); at += kPlaces) {
            if (FourCc(codes.substr(at, kPlaces - 1)) == four_cc)
                return value;
        }
    }
    return 0;
}

// Works on each byte in place, so the order of the characters does not matter. Subtracting cannot
// borrow from the next byte, since the letter is at least 'a'.
uint32_t UpperCase(uint32_t four_cc)
{
    for (int i = 0; i < 4; i++) {
        uint32_t const letter = four_cc >> 8 * i & 0xFF;
        if (letter >= 'a' && letter <= 'z')
            four_cc -= uint32_t('a' - 'A') << 8 * i;
    }
    return four_cc;
}

// "DIB " says no more than that a frame is not compressed.
int32_t PixelSizeOf(int32_t color_space)
{
    // The top bit is masked out, so two values that differ only there have the same size.
    switch (color_space & 0x7FFFFFFF) {
    case 1:
    case 2:
    case 4:
        return 12;
    case 8:
    case 16:
    case 32:
    case 1024:
    case 2048:
    case 65536:
        return 16;
    case 64:
    case 128:
    case 256:
    case 32768:
        return 32;
    case 512:
    case 131072:
        return 24;
    default:
        return 8;
    }
}

}

int32_t CodecOf(uint32_t four_cc)
{
    return Find(UpperCase(four_cc), kCodecs);
}

int32_t CodecOf(const IKIVVideoFormat& format)
{
    // A code that is present but unknown gives 0; the internal type is not consulted then.
    return format.FccHandler() != 0 ? CodecOf(format.FccHandler()) : format.InternalCodecType();
}

std::optional<int32_t> UncompressedBitrate(const IKIVVideoFormat& format)
{
    uint32_t const code = format.FccHandler();
    int32_t const bits = code == FourCc("DIB ") ? PixelSizeOf(format.ColorSpace()) : Find(code, kPixelSizes);
    if (bits == 0)
        return std::nullopt;
    // Without a frame rate the result is the size of one frame in bits.
    double const rate = format.FrameRate() > 0 ? format.FrameRate() : 1;
    // Computed in double, as the product can exceed int32_t. 640 by 480 at 12 bits and 25 frames
    // gives 92160000; 1920 by 1080 at 32 bits and 60 frames would be 3981312000 and is cut to
    // INT32_MAX.
    return static_cast<int32_t>(std::min<double>(double(format.Width()) * format.Height() * bits * rate, INT32_MAX));
}

}
