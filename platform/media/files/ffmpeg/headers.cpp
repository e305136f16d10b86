/*
 * Lets FFmpeg's extract_extradata filter find the headers within one picture's packet. A codec
 * that the filter refuses gives nullopt, a picture without headers an empty vector.
 */
#include "headers.h"

#include <new>

namespace media::files {

std::optional<std::vector<uint8_t>> HeadersIn(const AVPacket& picture, const AVCodecParameters& codec)
{
    AVBSFContext* context = nullptr;
    if (av_bsf_alloc(av_bsf_get_by_name("extract_extradata"), &context) < 0)
        throw std::bad_alloc();
    Handle<AVBSFContext> const filter(context);
    if (CheckMemory(avcodec_parameters_copy(filter->par_in, &codec)) < 0 || CheckMemory(av_bsf_init(context)) < 0)
        return std::nullopt;
    // Sending empties the packet it is given, so a second reference goes in, and the result comes
    // back in it.
    PacketHandle const passed = Share(picture);
    size_t size = 0;
    const uint8_t* headers = nullptr;
    if (CheckMemory(av_bsf_send_packet(context, passed.get())) == 0 &&
        CheckMemory(av_bsf_receive_packet(context, passed.get())) == 0)
        headers = av_packet_get_side_data(passed.get(), AV_PKT_DATA_NEW_EXTRADATA, &size);
    return std::vector<uint8_t>(headers, headers + size);
}

}
