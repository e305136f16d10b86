#include "video_track.h"

#include "platform/media/video_file.h"

#include <cmath>
#include <cstring>
#include <new>

namespace media::files {
namespace {

class StreamTrack final : public VideoTrack {
public:
    StreamTrack(const VideoCoding& coding, JobLine& line, Deliver deliver)
        : coding_(coding)
        , line_(line)
        , deliver_(std::move(deliver))
        , encoder_(NewVideoEncoder(coding))
        , parameters_(avcodec_parameters_alloc())
    {
        encoder_->thread_count = 0;
        ready_ = parameters_ && avcodec_open2(encoder_.get(), nullptr, nullptr) >= 0 &&
            avcodec_parameters_from_context(parameters_.get(), encoder_.get()) >= 0;
    }

    bool Ready() const { return ready_; }
    const AVCodecParameters& Parameters() const override { return *parameters_; }
    AVRational TimeBase() const override { return encoder_->time_base; }

    HRESULT Write(const ComPtr<IVODUzuruData>& frame) override
    {
        auto const picture = frame.As<IKIVUncompressedVideoFrame>();
        if (!picture)
            return E_INVALIDARG;
        return line_.Add(frame->BufferSize(), [this, picture] { return Encode(picture); });
    }
    HRESULT Finish() override
    {
        return line_.Add(0, [this] { return Send(nullptr); });
    }

private:
    HRESULT Encode(const ComPtr<IKIVUncompressedVideoFrame>& frame)
    {
        if (!picture_ || frame->ContentId() != content_) {
            picture_ = ToPicture(frame, coding_);
            content_ = frame->ContentId();
        }
        FrameHandle const picture = Share(*picture_);
        picture->pts = sent_++;
        return Send(picture.get());
    }

    HRESULT Send(const AVFrame* picture)
    {
        if (int const error = avcodec_send_frame(encoder_.get(), picture); error < 0)
            return ToResult(error, kEncodingFailed);
        EncodedRun run;
        HRESULT result = TakeEncoded(*encoder_, run);
        for (size_t i = 0; i < run.size() && Succeeded(result); i++) {
            run[i].packet->duration = 1;
            result = deliver_(*run[i].packet);
        }
        return result;
    }

    VideoCoding const coding_;
    JobLine& line_;
    Deliver const deliver_;
    CodecHandle encoder_;
    Handle<AVCodecParameters> parameters_;
    bool ready_ = false;
    FrameHandle picture_;
    uint64_t content_ = 0;
    int64_t sent_ = 0;
};

}

std::unique_ptr<VideoTrack> MakeStreamTrack(const VideoCoding& coding, JobLine& line, VideoTrack::Deliver deliver)
{
    auto track = std::make_unique<StreamTrack>(coding, line, std::move(deliver));
    return track->Ready() ? std::move(track) : nullptr;
}

}
