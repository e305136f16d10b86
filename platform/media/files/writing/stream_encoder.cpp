/*
 * Feeds one FFmpeg encoder picture by picture and collects the packets it has finished, which need
 * not be those of the picture just sent.
 */
#include "stream_encoder.h"

#include "platform/media/video_file.h"

namespace media::files {

HRESULT StreamEncoder::Open(const VideoCoding& coding, int threads)
{
    coding_ = coding;
    encoder_ = NewVideoEncoder(coding);
    encoder_->thread_count = threads;
    CloseGroups(*encoder_);
    return ToResult(avcodec_open2(encoder_.get(), nullptr, nullptr), kFormatNotSupported);
}

HRESULT StreamEncoder::Encode(const ComPtr<IKIVUncompressedVideoFrame>& frame, EncodedRun& run)
{
    // Stays null without a frame, which FFmpeg takes as the order to drain the encoder.
    FrameHandle picture;
    if (frame) {
        picture = Share(*maker_.Make(frame, coding_).frame.get());
        picture->pts = sent_++;
    }
    if (int const error = avcodec_send_frame(encoder_.get(), picture.get()); error < 0)
        return ToResult(error, kEncodingFailed);
    return TakeEncoded(*encoder_, run);
}

}
