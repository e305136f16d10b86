/*
 * Encodes video with a single encoder behind a queue. Each frame becomes one task, which encodes
 * it and hands on whatever packets are finished by then, so an encoding error is the task's result
 * and goes to the queue.
 */
#include "stream_encoder.h"
#include "video_track.h"

#include "platform/media/video_file.h"

#include <new>

namespace media::files {
namespace {

class StreamTrack final : public VideoTrack {
public:
    StreamTrack(OutputQueue& queue, Deliver deliver) : queue_(queue), deliver_(std::move(deliver)) { }

    // Must succeed before Parameters() is called, which dereferences what is made here.
    HRESULT Open(const VideoCoding& coding)
    {
        if (HRESULT const result = encoder_.Open(coding, 0); Failed(result))
            return result;
        parameters_.reset(avcodec_parameters_alloc());
        if (!parameters_)
            return E_OUTOFMEMORY;
        return ToResult(avcodec_parameters_from_context(parameters_.get(), &encoder_.Context()), kFormatNotSupported);
    }

    const AVCodecParameters& Parameters() const override { return *parameters_; }
    AVRational TimeBase() const override { return encoder_.Context().time_base; }

    HRESULT Write(const ComPtr<IVODUzuruData>& frame) override
    {
        auto const picture = frame.As<IKIVUncompressedVideoFrame>();
        return picture ? Post(picture) : E_INVALIDARG;
    }
    // Drains the encoder by way of a last task with no frame.
    HRESULT Finish() override { return Post(nullptr); }

private:
    HRESULT Post(const ComPtr<IKIVUncompressedVideoFrame>& frame)
    {
        // The task holds the frame by reference count but the track by bare pointer, so the track
        // must outlive its tasks.
        return queue_.Add(frame ? frame->BufferSize() : 0, [this, frame] {
            EncodedRun run;
            HRESULT result = encoder_.Encode(frame, run);
            for (size_t i = 0; i < run.size() && Succeeded(result); i++) {
                // Time stamps count frames, so a packet lasts one unit.
                run[i].packet->duration = 1;
                result = deliver_(*run[i].packet);
            }
            return result;
        });
    }

    OutputQueue& queue_;
    Deliver const deliver_;
    StreamEncoder encoder_;
    Handle<AVCodecParameters> parameters_;
};

}

std::unique_ptr<VideoTrack> MakeStreamTrack(const VideoCoding& coding, OutputQueue& queue, VideoTrack::Deliver deliver)
{
    auto track = std::make_unique<StreamTrack>(queue, std::move(deliver));
    return Succeeded(track->Open(coding)) ? std::move(track) : nullptr;
}

}
