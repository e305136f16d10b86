#include "other.h"

#include "container.h"
#include "room.h"

#include "platform/graphics/files/exif.h"
#include "platform/graphics/files/plausible.h"
#include "platform/media/files/ffmpeg/bgra.h"
#include "platform/media/files/ffmpeg/picture_memory.h"
#include "platform/media/frames.h"
#include "platform/media/images/drawing/upright.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <new>
#include <optional>
#include <string>
#include <vector>

extern "C" {
#include <libavutil/intreadwrite.h>
#include <libavutil/pixdesc.h>
}

namespace images {
namespace {

// Kinds that hold one picture and lead to no other file.
constexpr const char* kKinds = "bmp_pipe,dds_pipe,dpx_pipe,exr_pipe,ico,j2k_pipe,jpeg_pipe,jpegls_pipe,"
                               "pam_pipe,pbm_pipe,pcx_pipe,pgm_pipe,pgmyuv_pipe,pictor_pipe,ppm_pipe,psd_pipe,"
                               "qdraw_pipe,sgi_pipe,sunrast_pipe,webp_pipe,xbm_pipe,xpm_pipe,xwd_pipe,"
                               "image2pipe";
// Such a file holds photos and drawings.
constexpr int64_t kMostWebpPixelsPerByte = 500;
constexpr size_t kMostAvifHeader = 1 << 16;

bool IsAvif(std::string_view file)
{
    return file.size() >= 12 && file.substr(4, 8) == "ftypavif";
}

// AVIF pictures lie in the same kind of file as many films. Read as an animation, a GIF file that breaks off shows
// nothing.
const char* KindsFor(std::string_view file)
{
    return IsAvif(file) ? "mov" : file.starts_with("GIF8") ? "gif_pipe" : kKinds;
}

// TGA files have no mark of their own; their header holds few numbers that make sense.
bool IsTga(std::string_view file)
{
    constexpr size_t kHeader = 18;
    if (file.size() <= kHeader)
        return false;
    auto const byte = [&](size_t i) { return uint8_t(file[i]); };
    auto const one_of = [](int value, std::initializer_list<int> known) {
        return std::find(known.begin(), known.end(), value) != known.end();
    };
    int const palette = byte(1), kind = byte(2);
    return one_of(kind, {1, 2, 3, 9, 10, 11}) && palette == (kind % 8 == 1) &&
        one_of(byte(7), palette ? std::initializer_list<int>{15, 16, 24, 32} : std::initializer_list<int>{0}) &&
        one_of(byte(16), {8, 15, 16, 24, 32}) && (byte(12) | byte(13)) && (byte(14) | byte(15)) && byte(17) < 64;
}

// A decoder asks for room as soon as it has read how large the picture is; here it gets none.
int TakeSizeOnly(AVCodecContext* codec, AVFrame*, int)
{
    *static_cast<graphics::Size*>(codec->opaque) = {codec->width, codec->height};
    return AVERROR_EXIT;
}

// What a decoder is asked for: only the size of its picture, or the picture in that memory.
struct Task {
    graphics::Size* size = nullptr;
    media::files::PictureMemory* memory = nullptr;
};

media::files::CodecHandle OpenDecoder(const AVCodec* decoder, const AVCodecParameters* parameters, Task task)
{
    media::files::CodecHandle codec(decoder ? avcodec_alloc_context3(decoder) : nullptr);
    if (!codec || (parameters && avcodec_parameters_to_context(codec.get(), parameters) < 0))
        return nullptr;
    codec->max_pixels = graphics::kMostPixels;
    codec->thread_count = 1;
    if (task.size) {
        codec->opaque = task.size;
        codec->get_buffer2 = &TakeSizeOnly;
    } else
        task.memory->ServeTo(*codec);
    return avcodec_open2(codec.get(), decoder, nullptr) >= 0 ? std::move(codec) : nullptr;
}

media::files::FrameHandle DecodeFirst(AVFormatContext& container, Task task)
{
    const AVCodec* decoder = nullptr;
    int const track = av_find_best_stream(&container, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
    // One of the tiles that make up a picture is not the picture.
    if (track < 0 || container.streams[track]->disposition & AV_DISPOSITION_DEPENDENT)
        return nullptr;
    media::files::CodecHandle const codec = OpenDecoder(decoder, container.streams[track]->codecpar, task);
    media::files::PacketHandle const packet = media::files::NewPacket();
    media::files::FrameHandle frame = media::files::NewFrame();
    if (!codec)
        return nullptr;
    while (av_read_frame(&container, packet.get()) >= 0) {
        bool const sent = packet->stream_index == track && avcodec_send_packet(codec.get(), packet.get()) >= 0;
        av_packet_unref(packet.get());
        if (sent && avcodec_receive_frame(codec.get(), frame.get()) >= 0)
            return frame;
        if (task.size && task.size->width > 0)
            return nullptr;
    }
    avcodec_send_packet(codec.get(), nullptr);
    return avcodec_receive_frame(codec.get(), frame.get()) >= 0 ? std::move(frame) : nullptr;
}

media::files::FrameHandle DecodeTga(std::string_view file, Task task)
{
    media::files::CodecHandle const codec = OpenDecoder(avcodec_find_decoder(AV_CODEC_ID_TARGA), nullptr, task);
    media::files::PacketHandle const packet = media::files::NewPacket();
    media::files::FrameHandle frame = media::files::NewFrame();
    if (av_new_packet(packet.get(), static_cast<int>(file.size())) < 0)
        throw std::bad_alloc();
    std::memcpy(packet->data, file.data(), file.size());
    bool const decoded = codec && avcodec_send_packet(codec.get(), packet.get()) >= 0 &&
        avcodec_receive_frame(codec.get(), frame.get()) >= 0;
    return decoded ? std::move(frame) : nullptr;
}

// An AVIF file lists its pictures in boxes "infe", and their places in the box "iloc". FFmpeg 7 takes both to be in the
// same order, but some programs name the place of a picture's mask first. Gives such a file with its places in the
// order of the pictures, and nothing for others.
std::optional<std::string> WithPlacesInOrder(std::string_view file)
{
    constexpr size_t kCount = 10, kPlaces = 12, kNumber = 8; // behind the names of the boxes
    std::string_view const header = file.substr(0, kMostAvifHeader);
    size_t const box = IsAvif(file) ? header.find("iloc") : header.npos;
    if (box == header.npos || box + kPlaces > header.size())
        return std::nullopt;
    std::string_view const places = header.substr(box + kPlaces, AV_RB32(&header[box - 4]) - kPlaces - 4);
    size_t const count = std::max<size_t>(AV_RB16(&header[box + kCount]), 1), size = places.size() / count;
    std::map<std::string_view, std::string_view> place_of; // each begins with its picture's number, of two bytes
    for (size_t i = 0; i < count; i++)
        place_of[places.substr(i * size, 2)] = places.substr(i * size, size);

    std::string ordered;
    for (size_t item = header.find("infe"); item < header.size() - kNumber && ordered.size() < places.size();
        item = header.find("infe", item + 1))
        ordered += place_of[header.substr(item + kNumber, 2)];
    if (ordered.size() != places.size() || ordered == places)
        return std::nullopt;
    return std::string(file).replace(box + kPlaces, ordered.size(), ordered);
}

media::files::FrameHandle Decode(std::string_view file, Task task)
{
    auto const ordered = WithPlacesInOrder(file);
    Container const container(ordered ? std::string_view(*ordered) : file, KindsFor(file));
    return container.Get() ? DecodeFirst(*container.Get(), task) : IsTga(file) ? DecodeTga(file, task) : nullptr;
}

graphics::Orientation OrientationOf(std::string_view file)
{
    using graphics::Orientation;
    if (file.starts_with("RIFF")) {
        size_t const block = file.find("EXIF");
        return block == file.npos ? Orientation::Normal : graphics::ExifOrientation(file.substr(block + 8));
    }
    if (IsAvif(file)) {
        // A box that counts quarter turns to the left.
        size_t const box = file.substr(0, kMostAvifHeader).find("irot");
        Orientation constexpr turns[] = {
            Orientation::Normal, Orientation::Rotate270, Orientation::Rotate180, Orientation::Rotate90};
        return box == file.npos || box + 4 >= file.size() ? Orientation::Normal : turns[file[box + 4] & 3];
    }
    return Orientation::Normal;
}

std::string_view ProfileOf(std::string_view file, const AVFrame& picture)
{
    // Brought to a common screen, such a picture has that one's colours.
    if (media::files::HdrConverter::IsHdr(picture))
        return {};
    if (IsAvif(file)) {
        // A box of which the size stands before its name. FFmpeg passes it over.
        constexpr std::string_view kName = "colrprof";
        size_t const box = file.substr(0, kMostAvifHeader).find(kName);
        if (box == file.npos || box < 4)
            return {};
        uint32_t const size = AV_RB32(file.data() + box - 4);
        return size > 12 ? file.substr(box + kName.size(), size - 12) : std::string_view();
    }
    const AVFrameSideData* const data = av_frame_get_side_data(&picture, AV_FRAME_DATA_ICC_PROFILE);
    return data ? std::string_view(reinterpret_cast<const char*>(data->data), data->size) : std::string_view();
}

// Files may name it by a number.
graphics::Colors::Space SpaceOf(std::string_view file, const AVFrame& picture)
{
    using Space = graphics::Colors::Space;
    if (!IsAvif(file) || media::files::HdrConverter::IsHdr(picture))
        return Space::Screen;
    // The box with the number counts, but may leave it to the picture.
    constexpr std::string_view kName = "colrnclx";
    size_t const box = file.substr(0, kMostAvifHeader).find(kName);
    int primaries = picture.color_primaries;
    if (box != file.npos && box + kName.size() + 2 <= file.size()) {
        int const named = AV_RB16(file.data() + box + kName.size());
        primaries = named == AVCOL_PRI_UNSPECIFIED ? primaries : named;
    }
    return primaries == AVCOL_PRI_SMPTE432 ? Space::DisplayP3
        : primaries == AVCOL_PRI_SMPTE431  ? Space::CinemaP3
                                           : Space::Screen;
}

// To the target's size.
bool Convert(const AVFrame& picture, const graphics::PixelTarget& target)
{
    media::files::BgraConverter converter(SWS_FULL_CHR_H_INT);
    double const width = picture.width, height = picture.height;
    if (!media::files::HdrConverter::IsHdr(picture))
        return converter.Convert(picture, SWS_CS_ITU601, {0, 0, width, height}, target);

    // While its light is converted, a pixel takes many times its room, so that is done part by part. Each has more rows
    // than it gives, since their colours depend on their neighbours'.
    constexpr int32_t kRows = 64, kNeighbours = 8;
    ptrdiff_t const stride = ptrdiff_t(target.width) * 4;
    std::vector<uint8_t> pixels((kRows + 2 * kNeighbours) * stride);
    for (int32_t y = 0; y < target.height; y += kRows) {
        int32_t const top = std::max(y - kNeighbours, 0);
        int32_t const bottom = std::min(y + kRows + kNeighbours, target.height);
        graphics::PixelTarget const part{pixels.data(), stride, target.width, bottom - top};
        double const scale = height / target.height;
        if (!converter.Convert(picture, SWS_CS_ITU601, {0, top * scale, width, part.height * scale}, part))
            return false;
        int32_t const rows = std::min(kRows, target.height - y);
        graphics::Copy({part.Row(y - top), stride, part.width, rows}, {target.Row(y), target.stride, part.width, rows});
    }
    return true;
}

// `file` may be the beginning of one that is so many bytes long; that is not always enough.
std::optional<graphics::Size> SizeIn(std::string_view file, int64_t bytes)
{
    graphics::Size size;
    // Some decoders bring room of their own, and a picture.
    if (auto const decoded = Decode(file, {.size = &size}))
        size = {decoded->width, decoded->height};
    int64_t const most_per_byte = file.starts_with("RIFF") ? kMostWebpPixelsPerByte : graphics::kMostPixelsPerByte;
    if (!graphics::IsPlausible(size, bytes, kFewPixels, most_per_byte))
        return std::nullopt;
    return graphics::SwapsSides(OrientationOf(file)) ? graphics::Size{size.height, size.width} : size;
}

}

bool IsOther(std::string_view beginning)
{
    return Container(beginning, KindsFor(beginning)).Get() || IsTga(beginning);
}

std::optional<graphics::Size> SizeOfOther(const base::Path& path, std::string_view beginning)
{
    std::error_code error;
    auto const bytes = static_cast<int64_t>(std::filesystem::file_size(path, error));
    if (error)
        return std::nullopt;
    if (auto const size = SizeIn(beginning, bytes))
        return size;
    Room const room(2 * bytes);
    auto const file = base::ReadFile(path);
    return file ? SizeIn(*file, bytes) : std::nullopt;
}

ComPtr<IKIVUncompressedVideoFrame> ReadOther(
    std::string_view file, graphics::Size wanted, bool& damaged, graphics::Colors& colors)
{
    if (!SizeIn(file, static_cast<int64_t>(file.size())))
        return nullptr;
    media::files::PictureMemory memory;
    media::files::FrameHandle const decoded = Decode(file, {.memory = &memory});
    memory.Check();
    if (!decoded)
        return nullptr;
    damaged = memory.TakeConcealed();
    if (auto const profile = ProfileOf(file, *decoded); profile.size() <= graphics::Colors::kLargestProfile)
        colors.profile = profile;
    colors.space = SpaceOf(file, *decoded);
    if (av_pix_fmt_desc_get(static_cast<AVPixelFormat>(decoded->format))->nb_components == 1)
        colors.kind = graphics::Colors::Kind::Gray;
    graphics::Orientation const orientation = OrientationOf(file);
    graphics::Size size{decoded->width, decoded->height};
    if (media::files::HdrConverter::IsHdr(*decoded))
        size = SizeToKeep(size, SwapsSides(orientation) ? graphics::Size{wanted.height, wanted.width} : wanted);
    auto picture = media::MakeFrame(size.width, size.height, decoded->width, decoded->height);
    if (!picture || !Convert(*decoded, media::Target(*picture)))
        return nullptr;
    return TurnUpright(picture, orientation);
}

}
