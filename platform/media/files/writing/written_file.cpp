/*
 * Carries one output file from its options to the committed result. Open picks the container,
 * checks the formats against it and sets up output, multiplexer and tracks. Afterwards the writing
 * calls put tasks into one queue, and the packets that come out of them reach the multiplexer
 * through the functions made by ToMuxer, which also count them. The first video frame sets the
 * time from which sound and overlays are measured. Finish ends the tracks, waits for the queue,
 * closes the multiplexer and only then commits the output.
 */
#include "written_file.h"

#include "platform/media/files/ffmpeg/codecs.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>

namespace media::files {
namespace {

constexpr int64_t kDvdMostBitrate = 9'000'000;
constexpr int32_t kDvdSampleRate = 48000;
constexpr int kVideoStream = 0;

bool IsDvd(const FileKind& kind)
{
    return kind.container == std::string_view("dvd");
}

// A player takes only the sizes and rates of its television system, and the two shapes of screens.
HRESULT FitToDvd(VideoCoding& coding, DvdSettings& dvd)
{
    // The rates are compared as exact fractions: 2997/100 is not taken for 30000/1001.
    bool const pal = coding.rate.numerator == 25 && coding.rate.denominator == 1;
    bool const ntsc = coding.rate.numerator == 30000 && coding.rate.denominator == 1001;
    int32_t const full = pal ? 576 : 480;
    // For PAL this allows 720 or 704 by 576, and 352 by 576 or 288.
    bool const size_fits = (coding.height == full && (coding.width == 720 || coding.width == 704)) ||
        (coding.width == 352 && (coding.height == full || coding.height == full / 2));
    if ((!pal && !ntsc) || !size_fits || !IsMpeg12(coding.codec))
        return kFormatNotSupported;

    dvd.pal = pal;
    // 1.55 lies between 4:3 (1.33) and 16:9 (1.78). A picture of 720 by 576 with pixels of 64:45
    // gives 1.422 * 1.25 = 1.78 and is wide.
    dvd.wide = av_q2d(coding.pixel_shape) * coding.width / coding.height > 1.55;
    // The pixels are then reshaped so that the picture fills the chosen screen exactly: 16 * 576
    // to 9 * 720 reduces to 64:45.
    av_reduce(&coding.pixel_shape.num, &coding.pixel_shape.den, (dvd.wide ? 16 : 4) * coding.height,
        (dvd.wide ? 9 : 3) * coding.width, 255);
    // Too high a bitrate is lowered, whereas a wrong size or rate is refused.
    coding.bitrate = std::min(coding.bitrate, kDvdMostBitrate);
    coding.largest_bitrate = std::min(coding.largest_bitrate, kDvdMostBitrate);
    return S_OK;
}

// No name means the kind's own codec, and "pcm" whichever sample layout the kind takes. Other
// names are looked up among FFmpeg's codec names; an unknown one gives AV_CODEC_ID_NONE.
AVCodecID AudioCodecOf(IKIVAudioFormat& format, const FileKind& kind)
{
    std::string const name = format.Codec();
    if (name.empty())
        return kind.audio;
    if (name == "pcm")
        return kind.pcm;
    const AVCodecDescriptor* const known = avcodec_descriptor_get_by_name(name.c_str());
    return known ? known->id : AV_CODEC_ID_NONE;
}

bool IsForDvd(AVCodecID codec)
{
    return codec == AV_CODEC_ID_AC3 || codec == AV_CODEC_ID_MP2 || codec == AV_CODEC_ID_PCM_DVD;
}

}

// The order of the steps matters: the multiplexer has to exist before codecs can be checked
// against it, and the sounds before the overlays, whose stream numbers count on from theirs.
HRESULT WrittenFile::Open(const FileOptions& options, const base::Path& path)
{
    const FileKind* const kind = FindFileKind(options.type, path.native());
    if (!kind)
        return kFileTypeNotSupported;
    WriterSettings settings;
    if (!ReadSettings(options.settings, settings))
        return E_INVALIDARG;
    if (HRESULT const result = ReadCoding(options.video.Get(), kind->video, options.compressed, coding_);
        Failed(result))
        return result;
    if (IsDvd(*kind)) {
        settings.dvd.sub_pictures = options.sub_pictures;
        if (HRESULT const result = FitToDvd(coding_, settings.dvd); Failed(result))
            return result;
    } else if (options.sub_pictures > 0) {
        return kFormatNotSupported;
    }
    // Chapter times become frame numbers, so 10,000 ms at 25 frames a second is frame 250. They
    // must be in coding_ before the video track is made from it.
    for (double const chapter : settings.chapters)
        coding_.begins.push_back(std::llround(chapter * coding_.FramesASecond() / 1000));
    if (HRESULT const result = OpenOutput(*kind, path, settings); Failed(result))
        return result;
    if (!muxer_->CanHold(coding_.codec, coding_.colors))
        return kFormatNotSupported;
    // Has to be known before any encoder opens, because it decides whether the codec header goes
    // beside the packets or into them.
    coding_.global_header = muxer_->WantsGlobalHeader();
    if (HRESULT const result = OpenSounds(*kind, options.audio); Failed(result))
        return result;
    if (HRESULT const result = OpenOverlays(options.sub_pictures); Failed(result))
        return result;
    // Compressed frames bring their header in the first packet.
    if (options.compressed)
        return S_OK;

    video_ = IsMpeg12(coding_.codec) ? MakeParallelTrack(coding_, queue_, ToMuxer(kVideoStream), aborted_)
                                     : MakeStreamTrack(coding_, queue_, ToMuxer(kVideoStream));
    return video_ ? StartMuxer() : kFormatNotSupported;
}

HRESULT WrittenFile::OpenOutput(const FileKind& kind, const base::Path& path, WriterSettings settings)
{
    HRESULT result;
    if (IsDvd(kind)) {
        // The title set gets the chapters of a DVD. The exchange empties the list, so the
        // multiplexer is given none below.
        settings.dvd.chapters = std::exchange(settings.chapters, {});
        auto title_set = std::make_unique<DvdTitleSet>(path, settings.dvd);
        result = title_set->Open();
        output_ = std::move(title_set);
    } else {
        auto file = std::make_unique<FileOutput>(path);
        result = file->Open();
        output_ = std::move(file);
    }
    if (Failed(result))
        return result;
    muxer_.emplace(kind.container, *output_);
    muxer_->AddChapters(settings.chapters);
    return S_OK;
}

HRESULT WrittenFile::OpenSounds(const FileKind& kind, const std::vector<ComPtr<IKIVAudioFormat>>& formats)
{
    for (auto& format : formats) {
        if (!format)
            return E_POINTER;
        AVCodecID const codec = AudioCodecOf(*format, kind);
        if (!muxer_->CanHold(codec) || (IsDvd(kind) && !IsForDvd(codec)))
            return kFormatNotSupported;
        // Queued tasks refer to elements of this vector, so it may grow only while the file is
        // being opened.
        Sound& sound = sounds_.emplace_back();
        sound.deliver = ToMuxer(static_cast<int>(sounds_.size()));
        HRESULT const result =
            sound.track.Open(*format, codec, IsDvd(kind) ? kDvdSampleRate : 0, muxer_->WantsGlobalHeader());
        if (Failed(result))
            return result;
    }
    return S_OK;
}

HRESULT WrittenFile::OpenOverlays(size_t count)
{
    for (size_t i = 0; i < count; i++) {
        Overlay& overlay = overlays_.emplace_back();
        // Overlays are numbered behind the sounds: with two sounds the first overlay is stream 3.
        overlay.deliver = ToMuxer(static_cast<int>(sounds_.size() + overlays_.size()));
        if (HRESULT const result = overlay.track.Open(coding_.width, coding_.height); Failed(result))
            return result;
    }
    return S_OK;
}

// The counter is chosen when the function is made, by the stream. The function holds `this`, so it
// must not be called once the file is gone.
VideoTrack::Deliver WrittenFile::ToMuxer(int stream)
{
    return [this, stream, &encoded = stream == kVideoStream ? pictures_ : others_](const AVPacket& packet) {
        encoded.packets++;
        encoded.bytes += packet.size;
        return muxer_->Write(stream, packet);
    };
}

// Streams have to be added in the order of the numbers given to ToMuxer: video, sounds, overlays.
// Needs video_.
HRESULT WrittenFile::StartMuxer()
{
    muxer_->AddStream(video_->Parameters(), video_->TimeBase());
    for (auto& sound : sounds_) {
        if (HRESULT const result = AddStream(sound.track.Encoder(), sound.track.Encoder().time_base); Failed(result))
            return result;
    }
    for (auto& overlay : overlays_) {
        if (HRESULT const result = AddStream(overlay.track.Encoder(), SubPictureTrack::kTimeBase); Failed(result))
            return result;
    }
    return muxer_->Start();
}

HRESULT WrittenFile::AddStream(const AVCodecContext& encoder, AVRational time_base)
{
    Handle<AVCodecParameters> const parameters(avcodec_parameters_alloc());
    if (!parameters || avcodec_parameters_from_context(parameters.get(), &encoder) < 0)
        return E_OUTOFMEMORY;
    muxer_->AddStream(*parameters, time_base);
    return S_OK;
}

HRESULT WrittenFile::Begin(const ComPtr<IVODUzuruData>& first)
{
    // Only compressed input comes here without a track. The multiplexer had to wait for it too,
    // since it needs the track's parameters.
    if (!video_) {
        auto const packet = first.As<IKIVCompressedVideoFrame>();
        if (!packet)
            return E_INVALIDARG;
        video_ = MakePassedTrack(coding_, *packet, queue_, ToMuxer(kVideoStream));
        if (!video_)
            return kFormatNotSupported;
        if (HRESULT const result = StartMuxer(); Failed(result))
            return result;
    }
    // Must be set before the early sound is sent on, or WriteAudio would put the blocks back into
    // early_. A first frame without a time stamp begins the file at 0.
    begin_ = first->TimeStamp() != kNoTime ? first->TimeStamp() : 0;
    for (auto& early : std::exchange(early_, {})) {
        if (HRESULT const result = WriteAudio(early.track, early.block); Failed(result))
            return result;
    }
    return S_OK;
}

HRESULT WrittenFile::WriteVideo(const ComPtr<IVODUzuruData>& frame)
{
    if (!begin_) {
        if (HRESULT const result = Begin(frame); Failed(result))
            return result;
    }
    // Nothing announces the end of an overlay: it is over when it is not written again.
    double const now = frame->TimeStamp() - *begin_;
    for (auto& overlay : overlays_) {
        // Queued and not called directly, because Show changes the same overlay from within the
        // queue.
        HRESULT const result = queue_.Add(0, [&overlay, now] { return overlay.track.Advance(now, overlay.deliver); });
        if (Failed(result))
            return result;
    }
    // Counts frames taken in, which FindEncodedSize compares with the packets that came out.
    frames_++;
    return video_->Write(frame);
}

HRESULT WrittenFile::WriteSubPicture(size_t track, const ComPtr<IKIVUncompressedVideoFrame>& frame)
{
    // Without a first video frame there is no time to count from. Sound is kept for later in that
    // case; a sub-picture is refused.
    if (track >= overlays_.size() || !begin_)
        return E_INVALIDARG;
    double const ms = std::max(frame->TimeStamp() - *begin_, 0.0);
    return queue_.Add(frame->BufferSize(),
        [&overlay = overlays_[track], frame, ms] { return overlay.track.Show(frame, ms, overlay.deliver); });
}

HRESULT WrittenFile::WriteAudio(size_t track, const ComPtr<IKIVAudioData>& block)
{
    if (track >= sounds_.size())
        return E_INVALIDARG;
    if (!begin_) {
        early_.push_back({track, block});
        return S_OK;
    }
    // The task reads begin_, which is set before the first such task is queued and does not change
    // afterwards.
    return queue_.Add(block->BufferSize(),
        [this, &sound = sounds_[track], block] { return sound.track.Write(*block, *begin_, sound.deliver); });
}

// Gives an estimate and leaves `bytes` alone before the first frame. It flushes the track and
// waits for the queue, so that the tasks no longer change the counters while they are read.
HRESULT WrittenFile::FindEncodedSize(int64_t& bytes)
{
    if (!begin_)
        return S_OK;
    if (HRESULT const result = video_->Flush(); Failed(result))
        return result;
    if (HRESULT const result = queue_.Finish(); Failed(result))
        return result;
    // Some encoders keep the last frames back until they have seen more; these count as much as the others.
    double const pending = pictures_.packets > 0 ? double(frames_) / pictures_.packets : 1;
    // With 100 frames written and 80 packets of 400,000 bytes in all, the pictures count as
    // 400,000 * 1.25 = 500,000 bytes.
    bytes = std::llround(pictures_.bytes * pending) + others_.bytes;
    return S_OK;
}

HRESULT WrittenFile::Finish()
{
    // A file without any video frame fails, even if sound was written.
    if (!begin_)
        return kEncodingFailed;
    if (HRESULT const result = video_->Finish(); Failed(result))
        return result;
    for (auto& sound : sounds_) {
        HRESULT const result = queue_.Add(0, [&sound] { return sound.track.Finish(sound.deliver); });
        if (Failed(result))
            return result;
    }
    // The last packets must have reached the multiplexer before it writes the end of the file.
    if (HRESULT const result = queue_.Finish(); Failed(result))
        return result;
    if (HRESULT const result = muxer_->Finish(); Failed(result))
        return result;
    return aborted_ ? E_ABORT : output_->Commit();
}

void WrittenFile::Abort()
{
    // The flag is set first, so that running work and Finish can see it before the queue and the
    // output are stopped.
    aborted_ = true;
    queue_.Abort();
    output_->Abort();
}

}
