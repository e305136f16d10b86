/*
 * Reads the subtitles of a film file and gives the picture to lay over the film at a given time.
 * At first has ReadTo read the file up to that time; Decode paints what the subtitle stream brings
 * and lists it with its begin and end, and At then searches that list. from_ and to_ bound the
 * stretch already read, and a time too far outside it makes ReadTo jump and start the list anew.
 * Open has to succeed before, as it sets up the decoder, the text renderer and the size to paint
 * in.
 */
#include "sub_pictures.h"

#include "picture_converter.h"

#include "platform/com/server.h"
#include "platform/media/frames.h"

#include <algorithm>
#include <cmath>

namespace media::files {
namespace {

// How long before a time something may have begun that is still shown.
constexpr double kLongest = 15'000; // ms
// How far pictures may lie before the sub-pictures of their time in a file.
constexpr double kFilmAhead = 1000; // ms
// In milliseconds, more than 30 years: such a picture stays until the next one cuts its end short.
constexpr double kWithoutEnd = 1e12;
// What was read last is kept, in case the film goes back a little.
constexpr size_t kMostKept = 12;

// The words of an event in the notation that decoders give, without its settings: eight fields come before them.
std::string TextOfEvent(std::string_view event)
{
    // Of "0,0,Default,,0,0,0,,Yes, now" this leaves "Yes, now": only eight commas are consumed, so
    // those in the words themselves survive.
    for (int field = 0; field < 8; field++) {
        size_t const comma = event.find(',');
        if (comma == std::string_view::npos)
            return {};
        event.remove_prefix(comma + 1);
    }
    std::string words;
    for (size_t i = 0; i < event.size(); i++) {
        if (event[i] == '{') {
            // Skips settings up to the closing brace. Without one, find gives npos, which min
            // turns into the size, and the rest of the event is dropped.
            i = std::min(event.find('}', i), event.size());
        } else if (event[i] == '\\' && i + 1 < event.size() && (event[i + 1] == 'N' || event[i + 1] == 'n')) {
            words += '\n';
            i++;
        } else {
            words += event[i];
        }
    }
    return words;
}

}

void BlendOver(const IKIVUncompressedVideoFrame& upper, IKIVUncompressedVideoFrame& lower)
{
    graphics::PixelView const from = View(upper);
    graphics::PixelTarget const to = Target(lower);
    for (int32_t y = 0; y < std::min(from.height, to.height); y++) {
        const uint8_t* source = from.Row(y);
        uint8_t* target = to.Row(y);
        for (int32_t x = 0; x < std::min(from.width, to.width); x++, source += 4, target += 4) {
            int const alpha = source[3];
            // Colours are not yet multiplied by alpha, and 127 is added to round to the nearest:
            // 200 at alpha 128 over 100 gives 38427 / 255 = 150. The fourth byte of the target
            // stays as it was.
            for (int channel = 0; alpha > 0 && channel < 3; channel++)
                target[channel] = uint8_t((source[channel] * alpha + target[channel] * (255 - alpha) + 127) / 255);
        }
    }
}

HRESULT SubPictures::Open(const Medium& medium, const FileClock& clock, const SubPictureLook& look)
{
    if (HRESULT const result = input_.Open(medium); Failed(result))
        return result;
    input_.SetClock(clock);
    PictureConverter const film(input_.Context(), input_.Stream(film_));
    auto const& size = *input_.Stream(film_).codecpar;
    // Pictures are painted for the film as it is shown: one stored as 1920 x 1080 but turned on
    // its side gets 1080 x 1920.
    width_ = film.SwapsSides() ? size.height : size.width;
    height_ = film.SwapsSides() ? size.width : size.height;

    AVStream const& stream = input_.Stream(stream_);
    const AVCodec* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
    decoder_.reset(avcodec_alloc_context3(codec));
    if (!decoder_ || avcodec_parameters_to_context(decoder_.get(), stream.codecpar) < 0)
        return E_OUTOFMEMORY;
    decoder_->pkt_timebase = stream.time_base;
    if (int const error = avcodec_open2(decoder_.get(), codec, nullptr); error < 0)
        return ToResult(error, kFileNotReadable);
    // The film is read along with the subtitles because its packets move to_ forward where nobody
    // speaks. Otherwise ReadTo would run on to the next subtitle, however far away.
    input_.Select({stream_, film_});

    texts_ = com::Create<SubPictureRenderer>();
    if (!texts_)
        return E_NOINTERFACE;
    texts_->SetFrameSize(width_, height_);
    texts_->SetTop(look.top);
    texts_->SetColor(look.color);
    texts_->SetAlpha(look.alpha);
    texts_->SetFont(look.font, look.font_size, look.bold, look.italic, look.underline, look.strikeout);
    return S_OK;
}

// Makes everything known that begins up to that time, as far as it may still be shown.
void SubPictures::ReadTo(double ms)
{
    // A short way ahead it is cheaper to read on than to jump. With to_ at 20,000, a request for
    // 30,000 reads on, while one for 100,000 starts again at 85,000, early enough to catch what
    // began before and is still shown.
    if (ms < from_ || ms > to_ + kLongest) {
        from_ = to_ = std::max(ms - kLongest, 0.0);
        input_.Seek(film_, from_);
        avcodec_flush_buffers(decoder_.get());
        shown_.clear();
        ended_ = false;
    }
    PacketHandle const packet = NewPacket();
    while (!ended_ && to_ <= ms + kFilmAhead) {
        ended_ = input_.Read(*packet) != S_OK;
        if (ended_)
            return;
        // Packets come in decoding order, so their times may step back; the maximum keeps to_ from
        // following them.
        if (packet->pts != AV_NOPTS_VALUE)
            to_ = std::max(to_, input_.ToMs(packet->pts, packet->stream_index));
        if (packet->stream_index == stream_)
            Decode(*packet);
    }
}

void SubPictures::Decode(AVPacket& packet)
{
    AVSubtitle subtitle{};
    int complete = 0;
    // One without a picture still ends what is shown.
    if (CheckMemory(avcodec_decode_subtitle2(decoder_.get(), &subtitle, &complete, &packet)) < 0)
        return;
    double const stamp = input_.ToMs(packet.pts, stream_);
    double const length = packet.duration * av_q2d(input_.Stream(stream_).time_base) * 1000;
    // Both 0 and UINT32_MAX count as no end; then the packet's duration is used, if it has one.
    // Stamped 10,000 with display times 500 and 3000, a subtitle is shown from 10,500 to 13,000.
    bool const has_end = subtitle.end_display_time > 0 && subtitle.end_display_time < UINT32_MAX;
    Shown shown{stamp + subtitle.start_display_time, kWithoutEnd, Paint(subtitle)};
    if (has_end)
        shown.end = stamp + subtitle.end_display_time;
    else if (length > 0)
        shown.end = stamp + length;
    avsubtitle_free(&subtitle);

    // One picture is shown at a time, so a new one ends the one before, even if it has no picture
    // itself. This must come before push_back, while back() is still the earlier one.
    if (!shown_.empty())
        shown_.back().end = std::min(shown_.back().end, shown.begin);
    shown_.push_back(std::move(shown));
    if (shown_.size() > kMostKept) {
        shown_.pop_front();
        // What was dropped can no longer be found, so the known stretch now begins later; going
        // back before it makes ReadTo seek again.
        from_ = shown_.front().begin;
    }
}

ComPtr<IKIVUncompressedVideoFrame> SubPictures::Paint(const AVSubtitle& subtitle) const
{
    std::string text;
    for (unsigned i = 0; i < subtitle.num_rects; i++) {
        AVSubtitleRect const& rect = *subtitle.rects[i];
        if (rect.type == SUBTITLE_ASS && rect.ass)
            text += TextOfEvent(rect.ass) + '\n';
        else if (rect.type == SUBTITLE_TEXT && rect.text)
            text += std::string(rect.text) + '\n';
    }
    return text.empty() ? PaintBitmaps(subtitle) : PaintText(text);
}

ComPtr<IKIVUncompressedVideoFrame> SubPictures::PaintText(const std::string& text) const
{
    // The renderer takes a whole subtitle file, so the words are wrapped as a single entry that
    // begins at 0. Its hour has nothing to do with when the picture is shown, which Shown holds.
    if (texts_->OpenText("1\n00:00:00,000 --> 01:00:00,000\n" + text + "\n") != S_OK)
        return nullptr;
    return texts_->DataAt(0).As<IKIVUncompressedVideoFrame>();
}

ComPtr<IKIVUncompressedVideoFrame> SubPictures::PaintBitmaps(const AVSubtitle& subtitle) const
{
    // Bitmaps are placed on the canvas that the decoder names, which may differ in size from the
    // film; the transform at the end brings it to the film's size.
    int32_t const width = decoder_->width > 0 ? decoder_->width : width_;
    int32_t const height = decoder_->height > 0 ? decoder_->height : height_;
    auto const canvas = subtitle.num_rects > 0 ? MakeFrame(width, height, 0, 0) : nullptr;
    if (!canvas)
        return nullptr;
    graphics::PixelTarget const target = Target(*canvas);
    std::fill_n(target.pixels, canvas->DataSize(), uint8_t(0));
    uint32_t visible = 0;
    for (unsigned i = 0; i < subtitle.num_rects; i++) {
        AVSubtitleRect const& rect = *subtitle.rects[i];
        if (rect.type != SUBTITLE_BITMAP || !rect.data[0] || !rect.data[1])
            continue;
        auto const* const colors = reinterpret_cast<const uint32_t*>(rect.data[1]);
        // Only the part of the rectangle that lies on the canvas is copied: with rect.x at -10, x
        // begins at 10 and fills column 0.
        for (int y = std::max(0, -rect.y); y < std::min(rect.h, height - rect.y); y++) {
            auto* const row = reinterpret_cast<uint32_t*>(target.Row(rect.y + y));
            for (int x = std::max(0, -rect.x); x < std::min(rect.w, width - rect.x); x++)
                visible |= row[rect.x + x] = colors[rect.data[0][y * rect.linesize[0] + x]];
        }
    }
    // The top byte of the combined colours is alpha. If it is zero no pixel can be seen, and
    // scaling and blending are spared.
    if (visible >> 24 == 0)
        return nullptr;

    auto const size = com::Create<CKIVVideoFormat>();
    size->SetWidth(width_);
    size->SetHeight(height_);
    auto const transform = com::Create<CKIVVideoFrameTransform>();
    transform->SetFormat(size.Get());
    return transform->Transform(canvas.Get());
}

ComPtr<IKIVUncompressedVideoFrame> SubPictures::At(double ms)
{
    ReadTo(ms);
    // The end is exclusive, so where one picture follows another directly, the later one is found
    // at the moment of change. Entries without a picture are passed over.
    auto const shown = std::ranges::find_if(
        shown_, [&](const Shown& shown) { return shown.picture && shown.begin <= ms && ms < shown.end; });
    return shown == shown_.end() ? nullptr : shown->picture;
}

}
