/*
 * Gives a decoder its picture buffers from a pool of mapped memory, and notes when FFmpeg reports
 * that it patched up a picture. ServeTo installs Serve, which lays out the planes with Arrange and
 * gets one buffer for them all from Take. The decoder's opaque pointer names the PictureMemory and
 * whether the current packet may be unfinished; Serve copies it to the picture, and Listen reads
 * it to choose the flag to set. ServeTo must therefore come before Expect, and the object must
 * live as long as those pointers are followed.
 */
#include "picture_memory.h"

#include "versions.h"

#include "platform/media/memory.h"

#include <algorithm>
#include <numeric>
#include <string_view>

extern "C" {
#include <libavutil/imgutils.h>
}

namespace media::files {
namespace {

constexpr size_t kAlignment = 64;
// Decoders may read and write a little past a plane's end.
constexpr size_t kBehindPlane = 128;

struct Layout {
    int strides[AV_NUM_DATA_POINTERS] = {};
    size_t sizes[4] = {};

    size_t Total() const { return std::accumulate(std::begin(sizes), std::end(sizes), size_t(0)); }
};

// False for pictures without planes of their own.
bool Arrange(AVCodecContext& decoder, const AVFrame& picture, Layout& layout)
{
    auto const format = static_cast<AVPixelFormat>(picture.format);
    int width = picture.width, height = picture.height;
    int alignments[AV_NUM_DATA_POINTERS];
    avcodec_align_dimensions2(&decoder, &width, &height, alignments);
    // Rows of all planes begin where the decoder needs it, without changing how wide the planes are to each other.
    auto const aligned = [&] {
        return std::ranges::all_of(std::initializer_list<int>{0, 1, 2, 3},
            [&](int plane) { return layout.strides[plane] % std::max<int>(alignments[plane], kAlignment) == 0; });
    };
    do {
        if (av_image_fill_linesizes(layout.strides, format, width) < 0)
            return false;
        // Adding the lowest set bit makes the width divisible by at least twice as much each time,
        // so strides become aligned in the end: 1008 is 16 * 63, and 1008 + 16 = 1024 gives 4:2:0
        // strides of 1024 and 512.
        width += width & -width;
    } while (!aligned());

    ptrdiff_t strides[4];
    std::copy_n(layout.strides, 4, strides);
    if (av_image_fill_plane_sizes(layout.sizes, format, height, strides) < 0)
        return false;
    for (size_t& size : layout.sizes) {
        // 1000 bytes become 1152: 1128 with the spare ones, rounded up to a multiple of 64 so that
        // the next plane begins aligned too.
        if (size > 0)
            size = (size + kBehindPlane + kAlignment - 1) / kAlignment * kAlignment;
    }
    return layout.sizes[0] > 0;
}

// FFmpeg 7 no longer fails where it cannot decode a piece of an HEVC picture, but only says so. It says the same of
// units that hold no piece of a picture.
bool TellsOfLostPiece(std::string_view message, va_list values)
{
    constexpr int kFirstWithoutPicture = 32;
    if (!message.starts_with("Skipping invalid undecodable NALU: "))
        return false;
    va_list copy;
    // Listen passes the values on to FFmpeg's own callback afterwards, so only a copy may be used
    // up here.
    va_copy(copy, values);
    int const unit = va_arg(copy, int);
    va_end(copy);
    return unit < kFirstWithoutPicture;
}

AVBufferRef* Map(void*, size_t size)
{
    uint8_t* memory;
    try {
        memory = MapMemory(size);
    } catch (const std::bad_alloc&) {
        // An exception must not run through FFmpeg's C code, which calls this; null tells it of
        // the failure.
        return nullptr;
    }
    auto const unmap = [](void* size, uint8_t* memory) { UnmapMemory(memory, reinterpret_cast<uintptr_t>(size)); };
    AVBufferRef* const buffer = av_buffer_create(memory, size, unmap, reinterpret_cast<void*>(size), 0);
    if (!buffer)
        UnmapMemory(memory, size);
    return buffer;
}

}

AVBufferRef* PictureMemory::Take(size_t size)
{
    std::lock_guard lock(mutex_);
    if (size != size_) {
        // Pieces that pictures still hold keep the old pool alive until they come back.
        av_buffer_pool_uninit(&pool_);
        pool_ = av_buffer_pool_init2(size, nullptr, Map, nullptr);
        // After a failure, 0 makes the next call try again, as the layouts that Arrange accepts
        // are never empty.
        size_ = pool_ ? size : 0;
    }
    return pool_ ? av_buffer_pool_get(pool_) : nullptr;
}

int PictureMemory::Serve(AVCodecContext* decoder, AVFrame* picture, int flags)
{
    // Comes first so that pictures in FFmpeg's default memory carry the mark too.
    picture->opaque = decoder->opaque;
    Layout layout;
    if (!(decoder->codec->capabilities & AV_CODEC_CAP_DR1) || !Arrange(*decoder, *picture, layout))
        return avcodec_default_get_buffer2(decoder, picture, flags);
    PictureMemory& self = ExpectedBy(*decoder).memory;
    picture->buf[0] = self.Take(layout.Total());
    if (!picture->buf[0]) {
        self.ran_out_ = true;
        return AVERROR(ENOMEM);
    }
    uint8_t* memory = picture->buf[0]->data;
    for (int plane = 0; plane < 4; memory += layout.sizes[plane++]) {
        picture->linesize[plane] = layout.strides[plane];
        picture->data[plane] = layout.sizes[plane] > 0 ? memory : nullptr;
    }
    picture->extended_data = picture->data;
    return 0;
}

void PictureMemory::Listen(void* sender, int level, const char* message, va_list values)
{
    // Of films, GIF pictures and JPEG 2000 pictures.
    constexpr std::string_view kConcealed[] = {"concealing ", "LZW decode failed", "End mismatch "};
    if (sender && *static_cast<AVClass**>(sender) == avcodec_get_class()) {
        auto const& decoder = *static_cast<AVCodecContext*>(sender);
        auto const tells = [&](std::string_view start) { return std::string_view(message).starts_with(start); };
        // Only where Serve is installed is opaque known to point to an Expected.
        if (decoder.get_buffer2 == Serve &&
            (std::ranges::any_of(kConcealed, tells) || TellsOfLostPiece(message, values))) {
            auto const& [self, may_be_unfinished] = ExpectedBy(decoder);
            (may_be_unfinished ? self.has_unfinished_ : self.has_concealed_) = true;
        }
    }
    av_log_default_callback(sender, level, message, values);
}

void PictureMemory::ServeTo(AVCodecContext& decoder)
{
    decoder.opaque = const_cast<Expected*>(&whole_);
    decoder.get_buffer2 = Serve;
    ShareCallbacks(decoder);
}

const PictureMemory::Expected& PictureMemory::ExpectedBy(const AVCodecContext& decoder)
{
    return *static_cast<const Expected*>(decoder.opaque);
}

void PictureMemory::Expect(AVCodecContext& decoder, bool may_be_unfinished)
{
    PictureMemory const& self = ExpectedBy(decoder).memory;
    decoder.opaque = const_cast<Expected*>(may_be_unfinished ? &self.unfinished_ : &self.whole_);
}

bool PictureMemory::MayBeUnfinished(const AVFrame& picture)
{
    // It is null for pictures whose decoder has no such pointer. Otherwise the PictureMemory must
    // still live, as the mark lies within it.
    return picture.opaque && static_cast<const Expected*>(picture.opaque)->may_be_unfinished;
}

}
