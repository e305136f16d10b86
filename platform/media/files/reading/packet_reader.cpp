#include "packet_reader.h"

#include "platform/com/server.h"
#include "platform/media/files/ffmpeg/headers.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>

namespace media::files {
namespace {

constexpr int32_t kKeyPicture = 1;
constexpr int32_t kPredictedPicture = 2;
constexpr int32_t kBPicture = 3;

// Joined streams need their headers within themselves, not once in front of a file.
const char* FilterFor(AVCodecID codec)
{
    switch (codec) {
    case AV_CODEC_ID_H264:
        return "h264_mp4toannexb";
    case AV_CODEC_ID_HEVC:
        return "hevc_mp4toannexb";
    default:
        return "null";
    }
}

void PutInFront(const std::vector<uint8_t>& headers, PacketHandle& packet)
{
    PacketHandle whole = NewPacket();
    if (av_new_packet(whole.get(), static_cast<int>(headers.size()) + packet->size) < 0 ||
        av_packet_copy_props(whole.get(), packet.get()) < 0)
        throw std::bad_alloc();
    std::ranges::copy(headers, whole->data);
    std::copy_n(packet->data, packet->size, whole->data + headers.size());
    packet = std::move(whole);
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
    headers_.assign(filter->par_out->extradata, filter->par_out->extradata + filter->par_out->extradata_size);

    parser_.reset(av_parser_init(stream.codecpar->codec_id));
    parsed_.reset(avcodec_alloc_context3(nullptr));
    if (!parsed_ || avcodec_parameters_to_context(parsed_.get(), stream.codecpar) < 0)
        return E_OUTOFMEMORY;
    if (parser_)
        parser_->flags |= PARSER_FLAG_COMPLETE_FRAMES;
    if (HRESULT const result = key_frames_.Open(); Failed(result))
        return result;
    input_.Select({stream_});
    Seek(0);
    return S_OK;
}

void PacketReader::Seek(double ms)
{
    key_frames_.StartBefore(ms, [this](double place) {
        StartAt(place);
        return ahead_.empty() ? HUGE_VAL : Position();
    });
}

void PacketReader::StartAt(double ms)
{
    key_frames_.Seek(ms);
    av_bsf_flush(filter_.get());
    ahead_.clear();
    shown_ = {};
    end_ = 0;
    // A seek may end between key frames, and decoding can only start at one.
    do
        Advance();
    while (!ahead_.empty() && ahead_.front().type != kKeyPicture);
}

// False at the end.
bool PacketReader::ReadPacket()
{
    PacketHandle packet = NewPacket();
    while (CheckMemory(av_bsf_receive_packet(filter_.get(), packet.get())) < 0) {
        if (key_frames_.Read(*packet) != S_OK || CheckMemory(av_bsf_send_packet(filter_.get(), packet.get())) < 0)
            return false;
    }
    int32_t const type = TypeOf(*packet);
    if (type == kKeyPicture)
        AddHeaders(packet);
    ahead_.push_back({std::move(packet), type});
    return true;
}

// Whoever takes the pictures may begin a new file with any key frame, so that each needs the headers. Many streams
// bring them only once.
void PacketReader::AddHeaders(PacketHandle& packet)
{
    auto found = HeadersIn(*packet, *filter_->par_out);
    if (found && !found->empty())
        headers_ = std::move(*found);
    else if (found && !headers_.empty())
        PutInFront(headers_, packet);
}

// Streams may leave out time stamps. A B picture is shown when it is decoded, any other when the next picture that is
// no B picture is decoded.
void PacketReader::Advance()
{
    if (!ahead_.empty())
        ahead_.pop_front();
    if (ahead_.empty() && !ReadPacket())
        return;
    AVPacket& next = *ahead_.front().packet;
    if (next.pts != AV_NOPTS_VALUE)
        return;
    next.pts = next.dts;
    if (ahead_.front().type == kBPicture || input_.Stream(stream_).codecpar->video_delay == 0)
        return;
    size_t after = 1;
    while ((after < ahead_.size() || ReadPacket()) && ahead_[after].type == kBPicture)
        after++;
    AVPacket const& last = *ahead_.back().packet;
    next.pts = after < ahead_.size() ? ahead_[after].packet->dts : last.dts + last.duration;
}

int32_t PacketReader::TypeOf(const AVPacket& packet)
{
    if (parser_) {
        uint8_t* data = nullptr;
        int size = 0;
        av_parser_parse2(
            parser_.get(), parsed_.get(), &data, &size, packet.data, packet.size, packet.pts, packet.dts, 0);
    }
    if (packet.flags & AV_PKT_FLAG_KEY)
        return kKeyPicture;
    return parser_ && parser_->pict_type == AV_PICTURE_TYPE_B ? kBPicture : kPredictedPicture;
}

// Many files don't say when a picture is decoded. It is when the one is shown that comes as many places earlier as the
// decoder runs ahead.
double PacketReader::DecodingTime(double shown)
{
    auto const ahead = static_cast<size_t>(std::max(input_.Stream(stream_).codecpar->video_delay, 0));
    if (shown_.empty()) {
        for (size_t i = ahead; i > 0; i--)
            shown_.push(shown - i * input_.UsualLength(stream_));
    }
    shown_.push(shown);
    double const decoded = shown_.top();
    shown_.pop();
    return decoded;
}

HRESULT PacketReader::Read(ComPtr<IKIVCompressedVideoFrame>& frame)
{
    frame.Reset();
    if (ahead_.empty())
        return S_OK;
    auto const& [packet, type] = ahead_.front();
    if (packet->pts == AV_NOPTS_VALUE)
        return kFormatNotSupported;
    auto made = com::Create<CKIVCompressedVideoFrame>();
    if (HRESULT const result = made->Allocate(packet->size); Failed(result))
        return result;
    std::memcpy(made->Buffer(), packet->data, packet->size);

    double const tick = av_q2d(input_.Stream(stream_).time_base) * 1000;
    made->SetTimeStamp(input_.ToMs(packet->pts, stream_));
    made->SetDuration(packet->duration * tick);
    made->SetPictureType(type);
    made->SetDecodeLead(static_cast<int32_t>(std::lround((made->TimeStamp() - DecodingTime(made->TimeStamp())) * 90)));
    Advance();
    if (ahead_.empty())
        made->SetDuration(made->Duration() + input_.StillAtEnd());
    end_ = made->TimeStamp() + made->Duration();
    frame = std::move(made);
    return S_OK;
}

}
