#include "packet_reader.h"

#include "platform/com/server.h"
#include "platform/media/video_file.h"

#include <cmath>
#include <cstring>

namespace media::files {
namespace {

// Joined streams need their headers within themselves, not once in front of a file.
const char* FilterFor(AVCodecID codec)
{
    switch (codec) {
    case AV_CODEC_ID_H264:
        return "h264_mp4toannexb";
    case AV_CODEC_ID_HEVC:
        return "hevc_mp4toannexb";
    case AV_CODEC_ID_MPEG4:
        return "dump_extra";
    default:
        return "null";
    }
}

}

HRESULT PacketReader::Open()
{
    AVStream const& stream = input_.Stream(stream_);
    AVBSFContext* filter = nullptr;
    if (av_bsf_alloc(av_bsf_get_by_name(FilterFor(stream.codecpar->codec_id)), &filter) < 0)
        return E_OUTOFMEMORY;
    filter_.reset(filter);
    filter->time_base_in = stream.time_base;
    if (avcodec_parameters_copy(filter->par_in, stream.codecpar) < 0 || av_bsf_init(filter) < 0)
        return kFormatNotSupported;

    parser_.reset(av_parser_init(stream.codecpar->codec_id));
    parsed_.reset(avcodec_alloc_context3(nullptr));
    if (!parsed_ || avcodec_parameters_to_context(parsed_.get(), stream.codecpar) < 0)
        return E_OUTOFMEMORY;
    if (parser_)
        parser_->flags |= PARSER_FLAG_COMPLETE_FRAMES;
    input_.Select(stream_);
    Seek(0);
    return S_OK;
}

void PacketReader::Seek(double ms)
{
    input_.Seek(stream_, ms);
    av_bsf_flush(filter_.get());
    end_ = 0;
    // Whatever place the file led to: nothing can be decoded before a key frame.
    do
        Advance();
    while (next_ && !(next_->flags & AV_PKT_FLAG_KEY));
}

void PacketReader::Advance()
{
    next_.reset();
    PacketHandle packet = NewPacket();
    while (av_bsf_receive_packet(filter_.get(), packet.get()) < 0) {
        if (input_.Read(*packet) != S_OK || av_bsf_send_packet(filter_.get(), packet.get()) < 0)
            return;
    }
    if (packet->pts == AV_NOPTS_VALUE)
        packet->pts = packet->dts;
    next_ = std::move(packet);
}

int32_t PacketReader::TypeOf(const AVPacket& packet)
{
    if (packet.flags & AV_PKT_FLAG_KEY)
        return 1;
    if (parser_) {
        uint8_t* data = nullptr;
        int size = 0;
        av_parser_parse2(
            parser_.get(), parsed_.get(), &data, &size, packet.data, packet.size, packet.pts, packet.dts, 0);
        if (parser_->pict_type == AV_PICTURE_TYPE_B)
            return 3;
    }
    return 2;
}

HRESULT PacketReader::Read(ComPtr<IKIVCompressedVideoFrame>& frame)
{
    frame.Reset();
    if (!next_)
        return S_OK;
    auto made = com::Create<CKIVCompressedVideoFrame>();
    if (HRESULT const result = made->Allocate(next_->size); Failed(result))
        return result;
    std::memcpy(made->Buffer(), next_->data, next_->size);

    double const tick = av_q2d(input_.Stream(stream_).time_base) * 1000;
    made->SetTimeStamp(input_.ToMs(next_->pts, stream_));
    made->SetDuration(next_->duration * tick);
    made->SetPictureType(TypeOf(*next_));
    if (next_->dts != AV_NOPTS_VALUE)
        made->SetDecodeLead(static_cast<int32_t>(std::lround((next_->pts - next_->dts) * tick * 90)));
    end_ = made->TimeStamp() + made->Duration();
    frame = std::move(made);
    Advance();
    return S_OK;
}

}
