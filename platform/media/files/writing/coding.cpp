/*
 * Carries video from a format description to stamped packets. ReadCoding settles all settings in a
 * VideoCoding, from which NewVideoEncoder makes a context that is still to be opened, and
 * PictureMaker converts frames to the size and colours chosen there. TakeEncoded collects what the
 * encoder has finished into a run, and Stamp then places that run in the stream. Time is counted
 * in frames throughout.
 */
#include "coding.h"

#include "platform/com/server.h"
#include "platform/media/files/ffmpeg/codecs.h"
#include "platform/media/files/ffmpeg/picture.h"
#include "platform/media/files/ffmpeg/versions.h"
#include "platform/media/frame_transform.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>

extern "C" {
#include <libavutil/opt.h>
}

namespace media::files {
namespace {

constexpr int32_t kLargestSide = 16384;

// About what a DVD spends on each pixel.
int64_t UsualBitrate(const VideoCoding& coding)
{
    // 720 x 576 at 25 frames a second gives about 6.0 Mbit/s for MPEG-1 and MPEG-2, and about 2.1
    // for the others.
    double const per_pixel = IsMpeg12(coding.codec) ? 0.58 : 0.2;
    return std::llround(coding.width * double(coding.height) * coding.FramesASecond() * per_pixel);
}

// The colours that every player of a codec knows.
AVPixelFormat UsualColors(const VideoCoding& coding)
{
    constexpr int32_t kNtscHeight = 480;
    if (coding.codec == AV_CODEC_ID_MJPEG || coding.codec == AV_CODEC_ID_LJPEG)
        return AV_PIX_FMT_YUVJ420P;
    // DV of 480 lines has its colours in 4:1:1.
    if (coding.codec == AV_CODEC_ID_DVVIDEO && coding.height == kNtscHeight)
        return AV_PIX_FMT_YUV411P;
    // A few codecs know only colours of their own.
    const AVCodec* const encoder = avcodec_find_encoder(coding.codec);
    auto const known = encoder ? ColorsOf(*encoder) : std::span<const AVPixelFormat>();
    return known.empty() || std::ranges::count(known, AV_PIX_FMT_YUV420P) > 0 ? AV_PIX_FMT_YUV420P : known[0];
}

// An I picture at which decoding cannot begin counts as a P picture.
int32_t PictureType(const AVPacket& packet)
{
    if (packet.flags & AV_PKT_FLAG_KEY)
        return 1;
    size_t size = 0;
    // The statistics begin with four bytes of quality, followed by the picture type, where 3 is a
    // B picture. An encoder that gives none has its other pictures counted as P.
    const uint8_t* const statistics = av_packet_get_side_data(&packet, AV_PKT_DATA_QUALITY_STATS, &size);
    return statistics && size > 4 && statistics[4] == 3 ? 3 : 2;
}

}

HRESULT ReadCoding(IKIVVideoFormat* format, AVCodecID codec, bool encoded, VideoCoding& coding)
{
    // Sides must be even because 4:2:0 colours have one sample for two pixels in each direction.
    if (!format || format->Width() <= 0 || format->Height() <= 0 || format->Width() > kLargestSide ||
        format->Height() > kLargestSide || format->Width() % 2 || format->Height() % 2)
        return kFormatNotSupported;
    auto const named = VideoCodecOf(*format);
    if (!named)
        return kFormatNotSupported;

    // A format may leave the codec open, which is not the same as naming an unknown one; that was
    // turned away above.
    coding.codec = *named == AV_CODEC_ID_NONE ? codec : *named;
    coding.width = format->Width();
    coding.height = format->Height();
    if (format->AspectRatioX() > 0 && format->AspectRatioY() > 0) {
        // The format tells the shape of the whole picture, the encoder wants that of a pixel. 16:9
        // at 720 x 576 is 16 * 576 : 9 * 720, or 64:45. Without a shape pixels stay square.
        av_reduce(&coding.pixel_shape.num, &coding.pixel_shape.den, int64_t(format->AspectRatioX()) * coding.height,
            int64_t(format->AspectRatioY()) * coding.width, 255);
    }
    coding.rate = ExactFrameRate(format->FrameRate());
    coding.interlace = format->Interlace();
    coding.bitrate = format->Bitrate() > 0 ? format->Bitrate() : UsualBitrate(coding);
    coding.largest_bitrate = coding.bitrate * 3 / 2;
    coding.longest_group = IsMpeg12(coding.codec) ? 15 : 250;
    bool const has_b_frames =
        IsMpeg12(coding.codec) || coding.codec == AV_CODEC_ID_MPEG4 || coding.codec == AV_CODEC_ID_H264;
    coding.b_frames = has_b_frames ? 2 : 0;
    // Comes after the defaults, which it only narrows: a group of 12 is taken, one of 30 stays at
    // 15, and the largest bitrate never falls below the usual one.
    if (auto const mpeg = com::Query<IKIVMPEG2VideoFormat>(format); mpeg && IsMpeg12(coding.codec)) {
        if (mpeg->Kind() == kMpeg1)
            coding.codec = AV_CODEC_ID_MPEG1VIDEO;
        if (mpeg->MaxBitrate() > 0)
            coding.largest_bitrate = std::max<int64_t>(mpeg->MaxBitrate(), coding.bitrate);
        if (mpeg->GopSize() > 0)
            coding.longest_group = std::min(mpeg->GopSize(), coding.longest_group);
        coding.b_frames = std::clamp(mpeg->BFrames(), 0, 2);
    }
    // The colours depend on the codec, which may have become MPEG-1 just above.
    coding.colors = coding.codec == AV_CODEC_ID_RAWVIDEO ? UncompressedColors(*format) : UsualColors(coding);
    return encoded || avcodec_find_encoder(coding.codec) ? S_OK : kFormatNotSupported;
}

CodecHandle NewVideoEncoder(const VideoCoding& coding)
{
    const AVCodec* const codec = avcodec_find_encoder(coding.codec);
    CodecHandle encoder(avcodec_alloc_context3(codec));
    if (!encoder)
        throw std::bad_alloc();
    encoder->width = coding.width;
    encoder->height = coding.height;
    encoder->sample_aspect_ratio = coding.pixel_shape;
    encoder->framerate = {coding.rate.numerator, coding.rate.denominator};
    // One tick is one frame; TakeEncoded and Stamp count on that.
    encoder->time_base = av_inv_q(encoder->framerate);
    encoder->pix_fmt = coding.colors;
    // Only the JPEG colours use the full range of values.
    encoder->color_range = encoder->pix_fmt == AV_PIX_FMT_YUVJ420P ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
    encoder->chroma_sample_location = AVCHROMA_LOC_LEFT;
    // 576 lines are taken for PAL; every other height gets the NTSC colours.
    bool const pal = coding.height == 576;
    encoder->colorspace = pal ? AVCOL_SPC_BT470BG : AVCOL_SPC_SMPTE170M;
    encoder->color_primaries = pal ? AVCOL_PRI_BT470BG : AVCOL_PRI_SMPTE170M;
    encoder->color_trc = AVCOL_TRC_SMPTE170M;
    encoder->bit_rate = coding.bitrate;
    encoder->rc_max_rate = coding.largest_bitrate;
    // MPEG-1 and MPEG-2 keep to what a DVD player holds. Others get a second at their largest
    // bitrate if that is more: 8 Mbit/s gives 8,000,000 bits, 1 Mbit/s still 1,835,008.
    encoder->rc_buffer_size =
        static_cast<int>(std::max(kDvdBuffer, IsMpeg12(coding.codec) ? 0 : coding.largest_bitrate));
    encoder->gop_size = coding.longest_group;
    encoder->max_b_frames = coding.b_frames;
    if (coding.interlace != kWholeFrames)
        encoder->flags |= AV_CODEC_FLAG_INTERLACED_DCT | AV_CODEC_FLAG_INTERLACED_ME;
    if (coding.global_header)
        encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    return encoder;
}

// Has to be called before the encoder is opened, as it reads these settings then.
void CloseGroups(AVCodecContext& encoder)
{
    encoder.flags |= AV_CODEC_FLAG_CLOSED_GOP;
    // Most encoders would leave a group open that begins with a new scene.
    if (encoder.codec_id != AV_CODEC_ID_H264)
        av_opt_set_int(encoder.priv_data, "sc_threshold", 1'000'000'000, 0);
}

static FrameHandle ToPicture(const ComPtr<IKIVUncompressedVideoFrame>& frame, const VideoCoding& coding)
{
    ComPtr<IKIVUncompressedVideoFrame> fitting = frame;
    // A frame of the right size goes on unchanged, even if its aspect ratio is another.
    if (frame->Width() != coding.width || frame->Height() != coding.height) {
        auto const format = com::Create<CKIVVideoFormat>();
        format->SetWidth(coding.width);
        format->SetHeight(coding.height);
        // The way back from the pixel's shape to the picture's: 720 * 64 : 576 * 45 is 16:9 again.
        format->SetAspectRatioX(coding.width * coding.pixel_shape.num);
        format->SetAspectRatioY(coding.height * coding.pixel_shape.den);
        auto const transform = com::Create<CKIVVideoFrameTransform>();
        transform->SetFormat(format.Get());
        transform->SetResizeMode(static_cast<int32_t>(ResizeMode::Fit));
        fitting = transform->Transform(frame.Get());
        if (!fitting)
            throw std::bad_alloc();
    }
    FrameHandle picture = ToYuv(*fitting, coding.colors);
    picture->sample_aspect_ratio = coding.pixel_shape;
    SetInterlaced(*picture, coding.interlace != kWholeFrames, coding.interlace == kTopFieldFirst);
    return picture;
}

Picture PictureMaker::Make(const ComPtr<IKIVUncompressedVideoFrame>& frame, const VideoCoding& coding)
{
    // Only the content is compared and not the coding, so one maker should serve a single coding.
    if (!last_.frame.valid() || last_.content != frame->ContentId()) {
        // The caller may go on to draw into its frame. The copy's bytes are not kept longer than they are needed.
        auto make = [frame = Copy(frame), &coding]() mutable {
            return ToPicture(std::exchange(frame, nullptr), coding);
        };
        // Deferred work runs in the thread that first asks for the picture, so Make itself does
        // not convert, and a failed conversion throws there. Later askers share the result.
        last_ = {frame->ContentId(), std::async(std::launch::deferred, std::move(make)).share()};
    }
    return last_;
}

int64_t Bits(const EncodedRun& run)
{
    int64_t bits = 0;
    for (auto& picture : run)
        bits += int64_t(picture.packet->size) * 8;
    return bits;
}

void Stamp(EncodedRun& run, int64_t begin, const VideoCoding& coding)
{
    // With B pictures a decoder is one picture ahead of what it shows.
    int64_t decoded = coding.b_frames > 0 ? begin - 1 : begin;
    for (auto& picture : run) {
        // Taken from `shown` and not from the packet's old stamp, so a run can be stamped again
        // for another place.
        picture.packet->pts = begin + picture.shown;
        picture.packet->dts = decoded++;
        picture.packet->duration = 1;
    }
}

HRESULT TakeEncoded(AVCodecContext& encoder, EncodedRun& run)
{
    for (;;) {
        // A new packet each time, because the run keeps it.
        PacketHandle packet = NewPacket();
        int const error = avcodec_receive_packet(&encoder, packet.get());
        // No more for now, or the end; both are success, so this can be called after each frame
        // sent. Pictures are appended to what the run already holds.
        if (error == AVERROR(EAGAIN) || error == AVERROR_EOF)
            return S_OK;
        if (error < 0)
            return ToResult(error, kEncodingFailed);
        int32_t const type = PictureType(*packet);
        // Frames have to be sent with stamps that count from 0 at the start of the run, or Stamp
        // would shift them twice.
        int64_t const shown = packet->pts;
        run.push_back({std::move(packet), type, shown});
    }
}

}
