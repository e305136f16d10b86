/*
 * Translates four-character codes into codec numbers and pixel sizes by searching constant tables
 * row by row. FindCodec brings the code to capitals first; BitsPerPixel turns to the colour space
 * when the format has no code of its own or a generic one. Both answer 0 when their search finds
 * nothing.
 */
#include "codecs.h"

#include <algorithm>
#include <span>
#include <string_view>

namespace vidoshift::UniversalConverter {
namespace {

// Codes stand side by side, four characters each, separated by a blank.
struct Codes {
    // The codec's number in kCodecs, the bits per pixel in kPixelSizes.
    int32_t value;
    std::string_view codes;
};

constexpr Codes kCodecs[] = {
    {1, "RMP4 DIV4 DIV5 DIV6 XVID FVFW XVIX DIVX"},
    {kMpegVideo, "MPG1 PIM1 MPG2 MMIF MPEG MPGI AEMI MMES EM2V MP2V"},
    {24, "IYUV"},
    {257, "AVC1 H264 X264"},
    {258, "SVQ1"},
    {259, "SVQ3"},
    {260, "DVC  CDVC PDVC DVHD DVSD DSVD DVSL DVCP DVCS IPDV"},
    {261,
        "AVR  DPS0 DMB1 SWC1 AVI1 MTX1 DMB2 AVI2 MTX2 MTX3 MTX4 MTX5 MTX6 MTX7 MTX8 MTX9 MC24 MJPA FRWA CFCC DPSC FRWD "
        "JFIF GPEG JPEG CJPG DJPG IJPG MJPG WJPG XJPG AVDJ TVMJ GEPJ ADVJ JPGL PIXL VIXL AVRN FLJP TVJP FRWT PGVV"},
    {262, "DX50 3IV0 BLZ0 3IV1 DP02 M4S2 3IV2 MDVD NAVI MP4S MP4V 3IVX"},
    {263, "MP41 DIV1 MPG4"},
    {264, "MP42 DIV2"},
    {265, "COL0 COL1 MP43 DIV3 3IVD"},
    {266, "CVID"},
    {267, "IR21 RT21"},
    {268, "IV30 IV31 IV32 IV33 IV34 IV35 IV36 IV37 IV38 IV39"},
    {269, "VIV1 VIV2 D263 H263 I263 L263 M263 U263 X263 H269 VIVO ILVR VDOW"},
    {270, "S263"},
    {272, "MJPB"},
    {274, "LJPG PIMJ"},
    {277, "WVC1"},
    {298, "VP3  VP30 VP31"},
    {299, "VP5  VP50"},
    {300, "FLV4 VP6A VP6F"},
    {301, "VP6  VP60 VP61 VP62"},
    {309, "RV10"},
    {310, "RV20"},
    {311, "RV30"},
    {312, "RV40"},
};

// Blanks at a row's end belong to its last code. The first row has 19 characters, so "Y8  " at 15
// just passes FindCode's length check; trimmed, it would never be found.
constexpr Codes kPixelSizes[] = {
    {8, "RGB1 Y211 Y800 Y8  "},
    {12, "Y41B Y41P Y41T IMC2 IMC4 YC12 NV12 NV21 Y411 Y420"},
    {15, "RGBO RGBQ"},
    {16, "Y42B B16G RGBP UYVP YVYU YUNV UYNV IUYV UYVY Y42T RGBR YUY2 IMC1 IMC3 V655 V216 Y422 M101"},
    {20, "YUVP V210"},
    {24, "YUV8 YVU9 YUV9 YUYV IRAW YUVU YUVS 8BPS YUV2 YU92 V422 YV12 V308 RGB "},
    {30, "V410"},
    {32, "B32A RGBA YCCK RGBT V408 R408 BGR  RAW "},
    {48, "B48R"},
    {64, "B64A"},
};

int32_t FindCode(std::span<const Codes> table, std::string_view code)
{
    for (auto& row : table) {
        // Steps of five land only on the starts of codes, so a match cannot straddle two of them.
        // Shorter codes must therefore be padded to four characters.
        for (size_t at = 0; at + 4 <= row.codes.size(); at += 5) {
            if (row.codes.substr(at, 4) == code)
                return row.value;
        }
    }
    return 0;
}

// Unpacks the lowest byte first: 0x34363248 becomes "H264". The view it converts to points into
// text, so the object must outlive it.
struct Code {
    explicit Code(uint32_t four_cc)
    {
        for (int i = 0; i < 4; i++)
            text[i] = static_cast<char>(four_cc >> 8 * i);
    }
    operator std::string_view() const { return {text, 4}; }
    char text[4];
};

// The pixel size of frames without a four-character code follows from their colour space.
int32_t BitsOfColorSpace(int32_t color_space, bool also_planar_kinds)
{
    // The mask drops the top bit, so a value with it set is sized like the same value without it.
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
    case 4096:
    case 8192:
        return also_planar_kinds ? 12 : 8;
    default:
        return 8;
    }
}

// Accepts a single set bit up to 262144, except 16384: 32 & 31 is 0 and passes, 24 & 23 is 16 and
// does not. Of the accepted values, only 262144 takes the default size above.
bool IsListedColorSpace(int32_t color_space)
{
    int32_t const code = color_space & 0x7FFFFFFF;
    return code != 0 && (code & (code - 1)) == 0 && code <= 262144 && code != 16384;
}

}

int32_t FindCodec(uint32_t four_cc)
{
    Code code(four_cc);
    // The tables hold capitals and FindCode compares exactly, so "avc1" has to become "AVC1" to
    // give 257.
    std::ranges::transform(code.text, code.text, [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
    return FindCode(kCodecs, code);
}

int32_t BitsPerPixel(const IKIVVideoFormat& format)
{
    if (format.InternalCodecType() != 0)
        return 0;
    Code const code(format.FccHandler());
    if (std::string_view(code) == "DIB ")
        return BitsOfColorSpace(format.ColorSpace(), false);
    // A zero code would match no table row. The colour space decides instead, and an unlisted one
    // gives 0 rather than the default of 8.
    if (format.FccHandler() == 0)
        return IsListedColorSpace(format.ColorSpace()) ? BitsOfColorSpace(format.ColorSpace(), true) : 0;
    return FindCode(kPixelSizes, code);
}

}
