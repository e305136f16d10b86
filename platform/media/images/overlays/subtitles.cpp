/*
 * Turns a subtitle file held in memory into a libass track and draws its texts onto pictures. The
 * constructor does all the reading: FFmpeg takes the file apart and decodes its texts to ASS
 * lines, which libass keeps as events. After that, Show has libass render one moment and keeps the
 * resulting list of images in shown_, and Draw blends that list onto a target. When the
 * constructor gives up before any text is read, there are no events, so Show answers false and
 * Draw does nothing.
 */
#include "subtitles.h"

#include "platform/base/text.h"
#include "platform/graphics/mix.h"
#include "platform/media/images/pictures/container.h"

#include <ass/ass.h>
#include <vector>

namespace images {
namespace {

constexpr const char* kKinds =
    "srt,ass,webvtt,microdvd,mpl2,subviewer,subviewer1,sami,vplayer,jacosub,realtext,stl,pjs";

// The lines that sizes count from: texts without a look of their own are set on a picture of 288.
constexpr double kPointsToSize = 96.0 / 72 * 288 / 576;

bool IsUtf8(std::string_view text)
{
    // Bytes that are no valid UTF-8 do not survive the way to UTF-16 and back, so the result
    // differs from the text.
    return base::ToUtf8(base::ToUtf16(text)) == text;
}

media::files::CodecHandle OpenDecoder(const AVStream& stream, bool utf8)
{
    const AVCodec* const decoder = avcodec_find_decoder(stream.codecpar->codec_id);
    media::files::CodecHandle codec(avcodec_alloc_context3(decoder));
    if (!decoder || !codec || avcodec_parameters_to_context(codec.get(), stream.codecpar) < 0)
        return nullptr;
    // With the time base the decoder can give times in microseconds and fill in how long a text
    // stays; Read depends on both.
    codec->pkt_timebase = stream.time_base;
    AVDictionary* options = nullptr;
    // Old files do not say what their bytes mean; this is what most of them do.
    if (!utf8)
        av_dict_set(&options, "sub_charenc", "CP1252", 0);
    bool const open = avcodec_open2(codec.get(), decoder, &options) >= 0;
    // avcodec_open2 leaves behind the options it did not use, so they are freed whether it
    // succeeds or not.
    av_dict_free(&options);
    return open ? std::move(codec) : nullptr;
}

void Apply(const SubtitleLook& look, ASS_Style& style)
{
    if (!look.font.empty()) {
        // The track frees this name itself with free, so the new one must come from strdup.
        std::free(style.FontName);
        style.FontName = strdup(look.font.c_str());
    }
    // 24 points become 16; 500 is the most, and 0 keeps the size that the style has.
    if (look.size > 0)
        style.FontSize = std::min(look.size, 500.0) * kPointsToSize;
    style.Bold = look.bold;
    style.Italic = look.italic;
    style.Underline = look.underline;
    style.StrikeOut = look.strikeout;
    if (look.top)
        style.Alignment = VALIGN_TOP | HALIGN_CENTER;

    // Red in the highest byte, transparency in the lowest.
    uint32_t const transparent = 255 - std::clamp(look.alpha, 0, 255);
    auto const color = static_cast<uint32_t>(look.color);
    // Turns 0x00BBGGRR around: 0x000080FF at full alpha becomes 0xFF800000.
    style.PrimaryColour = (color & 255) << 24 | (color >> 8 & 255) << 16 | (color >> 16 & 255) << 8 | transparent;
    style.OutlineColour = transparent;
    // A black shadow, never denser than the text: at alpha 200 the least transparency is 55, so 0
    // rises to 55 while 128 stays.
    style.BackColour = std::max(transparent, style.BackColour & 255);
}

}

void Subtitles::Free::operator()(ass_library* library) const
{
    ass_library_done(library);
}
void Subtitles::Free::operator()(ass_renderer* renderer) const
{
    ass_renderer_done(renderer);
}
void Subtitles::Free::operator()(ass_track* track) const
{
    ass_free_track(track);
}

Subtitles::Subtitles(std::string_view file, const SubtitleLook& look) : library_(ass_library_init())
{
    if (!library_)
        return;
    ass_set_message_cb(library_.get(), [](int, const char*, va_list, void*) { }, nullptr);
    renderer_.reset(ass_renderer_init(library_.get()));
    track_.reset(ass_new_track(library_.get()));
    if (!renderer_ || !track_)
        return;
    ass_set_fonts(renderer_.get(), nullptr, "sans-serif", ASS_FONTPROVIDER_AUTODETECT, nullptr, 1);
    Read(file, look);
}

// Members go in reverse order, so the track and the renderer are freed before the library that
// they were made from.
Subtitles::~Subtitles() = default;

void Subtitles::Read(std::string_view file, const SubtitleLook& look)
{
    Container const container(file, kKinds);
    if (!container.Get() || container.Get()->nb_streams == 0)
        return;
    const AVStream& stream = *container.Get()->streams[0];
    // UTF-16 fails the UTF-8 test, yet it must not be read as CP1252, so its byte order marks are
    // looked for first.
    bool const wide = file.starts_with("\xFF\xFE") || file.starts_with("\xFE\xFF");
    media::files::CodecHandle const codec = OpenDecoder(stream, wide || IsUtf8(file));
    media::files::PacketHandle const packet = media::files::NewPacket();
    if (!codec)
        return;

    // The decoder's header brings the styles, so it has to come before the loop that changes them
    // and before the lines that name them.
    ass_process_codec_private(
        track_.get(), reinterpret_cast<char*>(codec->subtitle_header), codec->subtitle_header_size);
    if (stream.codecpar->codec_id != AV_CODEC_ID_ASS) {
        for (int i = 0; i < track_->n_styles; i++)
            Apply(look, track_->styles[i]);
    }
    using media::files::CheckMemory;
    // Unreferencing in the loop's last part also frees the packets that `continue` skips.
    for (; CheckMemory(av_read_frame(container.Get(), packet.get())) >= 0; av_packet_unref(packet.get())) {
        AVSubtitle text{};
        int complete = 0;
        if (CheckMemory(avcodec_decode_subtitle2(codec.get(), &text, &complete, packet.get())) < 0 || !complete)
            continue;
        // Microseconds to milliseconds: a pts of 5000000 with display times 0 and 2000 begins at
        // 5000 and lasts 2000.
        int64_t const begin = text.pts / 1000 + text.start_display_time;
        int64_t const length = int64_t(text.end_display_time) - text.start_display_time;
        for (unsigned i = 0; i < text.num_rects; i++) {
            if (char* const line = text.rects[i]->ass)
                ass_process_chunk(track_.get(), line, static_cast<int>(std::strlen(line)), begin, length);
        }
        avsubtitle_free(&text);
    }
}

bool Subtitles::HasText() const
{
    return track_ && track_->n_events > 0;
}

bool Subtitles::Show(double ms, int32_t width, int32_t height, double shape)
{
    // Cleared first, so that Draw shows no old text after a false answer.
    shown_ = nullptr;
    // Written as a negation so that NaN is turned away too; the upper limit keeps the cast below
    // in range.
    if (!HasText() || !(ms >= 0 && ms < 1e12))
        return false;
    ass_set_frame_size(renderer_.get(), width, height);
    // How wide one pixel is: a 16:9 shape on 720 by 576 gives about 1.42.
    ass_set_pixel_aspect(renderer_.get(), shape * height / width);
    // The images belong to the renderer and last until its next rendering, so Draw must come
    // before another Show.
    shown_ = ass_render_frame(renderer_.get(), track_.get(), static_cast<int64_t>(ms), nullptr);
    return shown_ != nullptr;
}

void Subtitles::Draw(const graphics::PixelTarget& target) const
{
    // Both buffers hold one row of the target, and places are not checked, so the target must be
    // as large as the size given to Show.
    std::vector<uint16_t> weights(target.width);
    std::vector<uint8_t> ink(size_t(target.width) * 4);
    // Later parts lie over earlier ones, so the list's order matters.
    for (const ass_image* part = shown_; part; part = part->next) {
        int const opacity = 255 - static_cast<int>(part->color & 255);
        graphics::Fill({ink.data(), 0, part->w, 1}, 0xFF000000 | part->color >> 8);
        for (int y = 0; y < part->h; y++) {
            const uint8_t* const covered = part->bitmap + y * ptrdiff_t(part->stride);
            std::transform(covered, covered + part->w, weights.begin(), [opacity](int share) {
                // 65025 is 255 * 255, and adding 32512 rounds to the nearest: full cover at full
                // opacity gives exactly kWhole.
                return static_cast<uint16_t>((share * opacity * graphics::kWhole + 32512) / 65025);
            });
            graphics::BlendRow(
                ink.data(), weights.data(), part->w, target.Row(part->dst_y + y) + part->dst_x * ptrdiff_t(4));
        }
    }
}

}
