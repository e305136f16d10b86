/*
 * Walks through an AMR packet with FFmpeg's parser, which finds where each block ends, and makes
 * for each block a packet that covers just its bytes and is stamped 20 ms after the one before.
 */
#include "sound_blocks.h"

#include <new>

namespace media::files {

std::vector<PacketHandle> BlocksIn(const AVPacket& packet, const AVStream& stream)
{
    constexpr AVRational kBlock = {1, 50}; // s
    AVCodecParameters const& parameters = *stream.codecpar;
    if (parameters.codec_id != AV_CODEC_ID_AMR_NB && parameters.codec_id != AV_CODEC_ID_AMR_WB)
        return {};
    Handle<AVCodecParserContext> const parser(av_parser_init(parameters.codec_id));
    CodecHandle const parsed(avcodec_alloc_context3(nullptr));
    if (!parser || !parsed || avcodec_parameters_to_context(parsed.get(), &parameters) < 0)
        throw std::bad_alloc();

    std::vector<PacketHandle> blocks;
    for (int begin = 0; begin < packet.size;) {
        // It keeps the last block back, but always tells where one ends.
        uint8_t* data = nullptr;
        int size = 0;
        int const length = av_parser_parse2(parser.get(), parsed.get(), &data, &size, packet.data + begin,
            packet.size - begin, AV_NOPTS_VALUE, AV_NOPTS_VALUE, 0);
        // The length can equal the whole packet only in the first round, as later rounds offer
        // fewer bytes: it is a single block then, with nothing to split. Where no length is found,
        // blocks already cut are dropped too.
        if (length <= 0 || length == packet.size)
            return {};
        PacketHandle block = Share(packet);
        block->data += begin;
        block->size = length;
        block->duration = av_rescale_q(1, kBlock, stream.time_base);
        // What is to be cut off is told once.
        if (begin > 0)
            av_packet_free_side_data(block.get());
        // With a time base of 1/8000 a block lasts 160 units, so the third is stamped 320 after
        // the packet.
        for (int64_t* const stamp : {&block->pts, &block->dts}) {
            if (*stamp != AV_NOPTS_VALUE)
                *stamp += av_rescale_q(std::ssize(blocks), kBlock, stream.time_base);
        }
        blocks.push_back(std::move(block));
        begin += length;
    }
    return blocks;
}

}
