#pragma once
// How video is to be encoded, and what comes out.

#include "platform/media/data.h"
#include "platform/media/files/ffmpeg/handles.h"
#include "platform/media/formats.h"

#include <future>
#include <vector>

namespace media::files {

// What a DVD player keeps of a stream, in bits.
inline constexpr int64_t kDvdBuffer = 1835008;

struct VideoCoding {
    AVCodecID codec = AV_CODEC_ID_NONE;
    AVPixelFormat colors = AV_PIX_FMT_YUV420P;
    int32_t width = 0;
    int32_t height = 0;
    AVRational pixel_shape{1, 1};
    Ratio rate{25, 1};
    int32_t interlace = kWholeFrames;
    int64_t bitrate = 0;
    int64_t largest_bitrate = 0;
    int32_t longest_group = 0;
    int32_t b_frames = 0;
    // Frames at which a group begins in any case, in order: chapters.
    std::vector<int64_t> begins;
    // Parameter sets stand in the file's header and not in the stream.
    bool global_header = false;

    double FramesASecond() const { return double(rate.numerator) / rate.denominator; }
};

// Fills in what the format leaves open; `codec` is taken when it names none. kFormatNotSupported for what cannot be
// encoded; when the frames are encoded already that does not matter.
HRESULT ReadCoding(IKIVVideoFormat* format, AVCodecID codec, bool encoded, VideoCoding& coding);

// A context with everything set but what belongs to one way of encoding.
CodecHandle NewVideoEncoder(const VideoCoding& coding);
// No picture will need one from before the last key frame, so that the stream can be cut there.
void CloseGroups(AVCodecContext& encoder);

// A frame as an encoder takes it, which is much smaller. Equal contents are equal pictures.
struct Picture {
    uint64_t content = 0;
    std::shared_future<FrameHandle> frame; // made by the first thread that waits for it
};

// Turns the frames of a stream into pictures, fitted when their size is another. Frames of one content, one after the
// other, share theirs.
class PictureMaker {
public:
    // `coding` must outlive the picture.
    Picture Make(const ComPtr<IKIVUncompressedVideoFrame>& frame, const VideoCoding& coding);

private:
    Picture last_;
};

struct EncodedPicture {
    PacketHandle packet;
    int32_t type; // 1 I, 2 P, 3 B
    int64_t shown; // which frame of its run it shows

    EncodedPicture Copy() const { return {Share(*packet), type, shown}; }
};
// In the order in which a decoder takes them.
using EncodedRun = std::vector<EncodedPicture>;

int64_t Bits(const EncodedRun& run);

// Stamps the pictures of a closed group in frames; the first it shows is the stream's frame `begin`.
void Stamp(EncodedRun& run, int64_t begin, const VideoCoding& coding);

// Takes the finished pictures out of an encoder whose frames are counted by their time stamps.
HRESULT TakeEncoded(AVCodecContext& encoder, EncodedRun& run);

}
