/*
 * Learns from the first packets of an opened file what its header left open, and writes it
 * straight into the streams' codec parameters. CompleteFromFirstFrames opens the decoders, then
 * reads packets in file order and hands them to Describe until no decoder is left waiting. Sound
 * is really decoded; a picture only gets as far as the request for its memory, where
 * DescribeInsteadOfDecoding notes its properties. A false result may leave some parameters already
 * changed; Input::Probe then runs avformat_find_stream_info.
 */
#include "first_frames.h"

#include <algorithm>
#include <vector>

namespace media::files {
namespace {

// The sound of a second may lie in front of the first picture.
constexpr int kMostPackets = 500;
constexpr int kMeasuredFrames = 100;

// Streams without a decoder and those of cover pictures or thumbnails are not waited for, as they
// could make the whole search fail.
bool NeedsFrame(const AVStream& stream)
{
    AVMediaType const type = stream.codecpar->codec_type;
    return (type == AVMEDIA_TYPE_VIDEO || type == AVMEDIA_TYPE_AUDIO) &&
        !(stream.disposition & (AV_DISPOSITION_ATTACHED_PIC | AV_DISPOSITION_TIMED_THUMBNAILS)) &&
        avcodec_find_decoder(stream.codecpar->codec_id);
}

void DescribeSound(const AVFrame& frame, const AVCodecContext& decoder, AVCodecParameters& parameters)
{
    parameters.format = frame.format;
    parameters.profile = decoder.profile;
    parameters.level = decoder.level;
    parameters.sample_rate = frame.sample_rate;
    av_channel_layout_copy(&parameters.ch_layout, &frame.ch_layout);
    parameters.frame_size = decoder.frame_size;
}

void DescribePicture(const AVFrame& frame, const AVCodecContext& decoder, AVCodecParameters& parameters)
{
    parameters.format = frame.format;
    parameters.profile = decoder.profile;
    parameters.level = decoder.level;
    // From the decoder, because the frame may have the padded size while its memory is being asked
    // for, such as 1088 lines for 1080.
    parameters.width = decoder.width;
    parameters.height = decoder.height;
    if (frame.sample_aspect_ratio.num > 0)
        parameters.sample_aspect_ratio = frame.sample_aspect_ratio;
    parameters.video_delay = std::max(parameters.video_delay, decoder.has_b_frames);
    parameters.color_range = frame.color_range;
    parameters.color_primaries = frame.color_primaries;
    parameters.color_trc = frame.color_trc;
    parameters.color_space = frame.colorspace;
    parameters.chroma_location = frame.chroma_location;
}

// Decoding a large picture takes long. A decoder knows all about it by the time it asks for the picture's memory, and
// gives up when it gets none.
int DescribeInsteadOfDecoding(AVCodecContext* decoder, AVFrame* frame, int)
{
    DescribePicture(*frame, *decoder, *static_cast<AVCodecParameters*>(decoder->opaque));
    return AVERROR_EXIT;
}

AVFieldOrder FieldOrderOf(const AVPacket& packet, AVCodecContext& decoder)
{
    Handle<AVCodecParserContext> const parser(av_parser_init(decoder.codec_id));
    if (!parser)
        return decoder.field_order;
    // A packet holds a whole picture. Without the flag the parser would wait for the next one to
    // find the end of this.
    parser->flags |= PARSER_FLAG_COMPLETE_FRAMES;
    uint8_t* data = nullptr;
    int size = 0;
    av_parser_parse2(
        parser.get(), &decoder, &data, &size, packet.data, packet.size, packet.pts, packet.dts, packet.pos);
    return parser->field_order;
}

// Whether the packet was enough for it.
bool Describe(const AVPacket& packet, AVCodecContext& decoder, AVCodecParameters& parameters)
{
    if (decoder.codec_type == AVMEDIA_TYPE_VIDEO) {
        parameters.field_order = FieldOrderOf(packet, decoder);
        // Serves as the sign of success, as the callback sets it again. The answer of
        // avcodec_send_packet tells nothing: the callback makes it fail on purpose.
        parameters.format = AV_PIX_FMT_NONE;
        avcodec_send_packet(&decoder, &packet);
        return parameters.format != AV_PIX_FMT_NONE;
    }
    FrameHandle const frame = NewFrame();
    if (avcodec_send_packet(&decoder, &packet) < 0 || avcodec_receive_frame(&decoder, frame.get()) < 0)
        return false;
    DescribeSound(*frame, decoder, parameters);
    return true;
}

// Phones keep to their frame rate only roughly; the usual distance of two pictures shows it.
AVRational UsualFrameRate(AVStream& stream)
{
    std::vector<int64_t> distances;
    int const entries = std::min(avformat_index_get_entries_count(&stream), kMeasuredFrames);
    for (int i = 1; i < entries; i++) {
        distances.push_back(
            avformat_index_get_entry(&stream, i)->timestamp - avformat_index_get_entry(&stream, i - 1)->timestamp);
    }
    // The median, so that a few odd distances do not count: 19, 20, 20, 20 and 40 give 20. With a
    // time base of 1/600 that makes 600/20, or 30 pictures a second.
    auto const middle = distances.begin() + std::ssize(distances) / 2;
    std::nth_element(distances.begin(), middle, distances.end());
    if (middle == distances.end() || *middle <= 0)
        return stream.avg_frame_rate;
    AVRational rate;
    av_reduce(&rate.num, &rate.den, stream.time_base.den, stream.time_base.num * *middle, 1 << 20);
    return rate;
}

}

bool CompleteFromFirstFrames(AVFormatContext& context)
{
    // By stream index. An empty place means that nothing is left to find out there.
    std::vector<CodecHandle> decoders(context.nb_streams);
    for (unsigned i = 0; i < context.nb_streams; i++) {
        AVStream& stream = *context.streams[i];
        if (!NeedsFrame(stream))
            continue;
        const AVCodec* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
        decoders[i].reset(avcodec_alloc_context3(codec));
        if (!decoders[i] || avcodec_parameters_to_context(decoders[i].get(), stream.codecpar) < 0)
            return false;
        // With several frame threads the callback might not have run yet when Describe looks at
        // the format.
        decoders[i]->thread_count = 1;
        if (stream.codecpar->codec_type == AVMEDIA_TYPE_VIDEO) {
            decoders[i]->opaque = stream.codecpar;
            decoders[i]->get_buffer2 = DescribeInsteadOfDecoding;
            decoders[i]->thread_type = FF_THREAD_SLICE;
        }
        if (avcodec_open2(decoders[i].get(), codec, nullptr) < 0)
            return false;
        // av_guess_frame_rate starts from this rate, and after a success here Input::Probe does
        // not run the search that would fill it in.
        if (stream.codecpar->codec_type == AVMEDIA_TYPE_VIDEO && stream.r_frame_rate.num == 0)
            stream.r_frame_rate = UsualFrameRate(stream);
    }

    PacketHandle const packet = NewPacket();
    for (int packets = 0; std::ranges::any_of(decoders, [](auto& decoder) { return decoder != nullptr; }); packets++) {
        av_packet_unref(packet.get());
        if (packets == kMostPackets || av_read_frame(&context, packet.get()) < 0 ||
            packet->stream_index >= std::ssize(decoders))
            return false;
        CodecHandle& decoder = decoders[packet->stream_index];
        if (!decoder)
            continue;
        // Sound may need several packets before a frame comes out, but a picture gets a single
        // try.
        if (Describe(*packet, *decoder, *context.streams[packet->stream_index]->codecpar))
            decoder.reset();
        else if (decoder->codec_type == AVMEDIA_TYPE_VIDEO)
            return false;
    }
    return true;
}

}
