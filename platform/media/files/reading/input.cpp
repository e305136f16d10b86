#include "input.h"

#include "cut_off.h"
#include "extent.h"
#include "first_frames.h"
#include "sound_blocks.h"

#include "platform/media/video_file.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <numeric>

namespace media::files {
namespace {

constexpr int kBufferSize = 1 << 16;
// A recording that was cut from a longer one loses what comes before its first whole picture. Nobody misses less.
constexpr double kMostLeftOut = 3000; // ms
// The limits of the search for its first key frame.
constexpr int64_t kFarProbeSeconds = 60;
constexpr int64_t kFarProbeBytes = 1 << 28;
// No picture of an AVI file lasts longer, but that of a damaged one.
constexpr double kLongestPicture = 600'000; // ms

// Formats that FFmpeg opens like films although they are pictures, texts or lists of other files.
bool IsNoMedia(std::string_view format)
{
    constexpr std::string_view kOthers[] = {"image2", "tty", "hls", "concat", "dash", "imf", "txt"};
    return format.ends_with("_pipe") || std::ranges::find(kOthers, format) != std::end(kOthers);
}

HRESULT OpeningResult(int error)
{
    switch (error) {
    case AVERROR(ENOENT):
    case AVERROR(ENOTDIR):
        return kFileNotFound;
    case AVERROR_INVALIDDATA:
    case AVERROR_DEMUXER_NOT_FOUND:
    case AVERROR_EOF:
        return kFileTypeUnknown;
    case AVERROR(ENOMEM):
        return E_OUTOFMEMORY;
    default:
        return kFileNotReadable;
    }
}

bool IsPicture(const AVStream& stream)
{
    return stream.disposition & (AV_DISPOSITION_ATTACHED_PIC | AV_DISPOSITION_TIMED_THUMBNAILS);
}

// An MP4 file that was written while it was recorded may have all ones for a length that nobody knew yet.
void ForgetUnknownLengths(AVFormatContext& file)
{
    for (AVStream* stream : std::span(file.streams, file.nb_streams)) {
        if (stream->duration != UINT32_MAX)
            continue;
        stream->duration = file.duration = AV_NOPTS_VALUE;
        stream->codecpar->bit_rate = 0; // came from the length
    }
}

// Whether the key frames lie as close together as those of a whole film do.
bool CoverFilm(std::vector<double> key_frames, double end)
{
    constexpr double kLongestGroup = 30'000; // ms
    key_frames.push_back(end);
    auto const is_gap = [](double time, double next) { return next - time > kLongestGroup; };
    return std::ranges::adjacent_find(key_frames, is_gap) == key_frames.end();
}

}

HRESULT Input::Open(const Medium& medium)
{
    HRESULT const result = Probe(medium, false);
    return Succeeded(result) && LacksPictureSize() ? Probe(medium, true) : result;
}

// A recording that was cut from a longer one tells the size of its pictures only with its first key frame.
bool Input::LacksPictureSize() const
{
    bool has_pictures = false;
    for (const AVStream* stream : std::span(context_->streams, context_->nb_streams)) {
        if (stream->codecpar->codec_type != AVMEDIA_TYPE_VIDEO)
            continue;
        if (stream->codecpar->width > 0)
            return false;
        has_pictures |= stream->start_time != AV_NOPTS_VALUE;
    }
    return has_pictures && IsRecording();
}

// FFmpeg looks at the first seconds of a file, unless it is told to look `far`.
HRESULT Input::Probe(const Medium& medium, bool far)
{
    if (HRESULT const result = OpenContainer(medium); Failed(result))
        return result;
    if (IsNoMedia(context_->iformat->name))
        return kFileTypeUnknown;
    bool const complete = IsMp4() && CompleteFromFirstFrames(*context_);
    if (IsMp4())
        Seek(-1, 0);
    if (far) {
        context_->max_analyze_duration = kFarProbeSeconds * AV_TIME_BASE;
        context_->probesize = kFarProbeBytes;
        context_->flags |= AVFMT_FLAG_NOBUFFER;
    }
    int const error = complete ? 0 : avformat_find_stream_info(context_.get(), nullptr);
    if (error < 0)
        return OpeningResult(error);
    if (IsMp4())
        ForgetUnknownLengths(*context_);
    if (IsFilm())
        Describe(*source_.film, *context_);
    return S_OK;
}

HRESULT Input::OpenContainer(const Medium& medium)
{
    context_.reset();
    position_ = 0;
    source_ = medium;
    bytes_ = OpenBytes(medium);
    if (!bytes_) {
        HRESULT const result = OpeningResult(-errno);
        NoteUnreadable(source_.path, Loss::Unread);
        return result;
    }
    if (!IsFilm() && IsDiscImage(*bytes_))
        return kFileIsDiscImage;
    if (!IsFilm() && IsPhoto(*bytes_))
        return kFileTypeUnknown;
    MakeContext();

    // The name's ending helps where the content leaves doubts.
    AVFormatContext* context = context_.release();
    const AVInputFormat* const format = IsFilm() ? av_find_input_format("mpeg") : nullptr;
    int const error = avformat_open_input(&context, medium.path.filename().c_str(), format, nullptr);
    if (error < 0)
        return OpeningResult(error);
    context_.reset(context);
    return S_OK;
}

// One that reads our bytes and opens nothing else.
void Input::MakeContext()
{
    auto const read = [](void* input, uint8_t* bytes, int count) {
        auto& self = *static_cast<Input*>(input);
        auto const got = static_cast<int>(self.bytes_->Read(self.position_, std::span(bytes, count)));
        self.position_ += std::max(got, 0);
        return got == 0 ? AVERROR_EOF : got;
    };
    auto const seek = [](void* input, int64_t offset, int whence) -> int64_t {
        auto& self = *static_cast<Input*>(input);
        int64_t const size = self.bytes_->Size();
        if (whence & AVSEEK_SIZE)
            return size;
        whence &= ~AVSEEK_FORCE;
        int64_t const place = offset + (whence == SEEK_CUR ? self.position_ : whence == SEEK_END ? size : 0);
        return place < 0 ? AVERROR(EINVAL) : self.position_ = place;
    };
    context_.reset(avformat_alloc_context());
    if (!context_)
        throw std::bad_alloc();
    reading_ = NewBytes(kBufferSize, this, read, nullptr, seek);
    context_->pb = reading_.get();
    context_->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
        return AVERROR(EACCES);
    };
}

HRESULT Input::FindTracks(const Progress& progress)
{
    AddTracks();
    if (tracks_.video.empty() && tracks_.audio.empty())
        return kFileTypeUnknown;
    if (IsAvi() && !tracks_.video.empty() && UsualLength(tracks_.video[0].stream) > kLongestPicture)
        return kFileNotReadable;
    clock_.beginning = FindBeginning(*this);
    is_cut_off_ = !IsFilm() && files::IsCutOff(*bytes_);
    // That of a film goes on.
    if (!IsFilm())
        clock_.recordings.Find(*context_, tracks_.audio.empty() ? -1 : tracks_.audio[0].stream);
    HRESULT const result = FindEnds(*this, tracks_, progress);
    if (!IsFilm() || tracks_.video.empty())
        return result;
    tracks_.video[0].end += StillAtEnd();
    // However rare they are, sub-pictures may come until the film ends.
    std::ranges::for_each(tracks_.data, [&](Track& track) { track.end = tracks_.video[0].end; });
    return result;
}

void Input::AddTracks()
{
    std::vector<int> streams(context_->nb_streams);
    std::iota(streams.begin(), streams.end(), 0);
    for (int const i : IsFilm() ? StreamsOf(*source_.film, *context_) : streams) {
        AVStream const& stream = *context_->streams[i];
        auto const& parameters = *stream.codecpar;
        if (!avcodec_find_decoder(parameters.codec_id))
            continue;
        Track const track{i, 0};
        if (parameters.codec_type == AVMEDIA_TYPE_VIDEO && parameters.width > 0 && !IsPicture(stream))
            tracks_.video.push_back(track);
        else if (parameters.codec_type == AVMEDIA_TYPE_AUDIO && parameters.sample_rate > 0)
            tracks_.audio.push_back(track);
        else if (parameters.codec_type == AVMEDIA_TYPE_SUBTITLE)
            tracks_.data.push_back(track);
    }
    // An animated picture may also be there as a still one. FFmpeg 7 makes a track of that, too.
    auto const is_still = [&](const Track& track) {
        AVStream const& stream = Stream(track.stream);
        return stream.nb_frames == 1 && av_cmp_q(stream.time_base, {1, 1}) == 0;
    };
    if (IsMp4() && !std::ranges::all_of(tracks_.video, is_still))
        std::erase_if(tracks_.video, is_still);
}

bool Input::HasUndecodable(AVMediaType type) const
{
    std::span const streams(context_->streams, context_->nb_streams);
    return std::ranges::any_of(streams, [type](const AVStream* stream) {
        auto const& parameters = *stream->codecpar;
        return parameters.codec_type == type && !IsPicture(*stream) && !avcodec_find_decoder(parameters.codec_id);
    });
}

bool Input::IsRecording() const
{
    return !IsFilm() && IsBroadcast(*context_);
}

bool Input::BeginsAmidPictures()
{
    if (!IsRecording() || tracks_.video.empty())
        return false;
    Select({tracks_.video[0].stream});
    Seek(-1, 0);
    PacketHandle const first = ReadNext(), second = ReadNext();
    if (!second || first->pts == AV_NOPTS_VALUE || !(first->flags & AV_PKT_FLAG_KEY))
        return true;
    return second->pts != AV_NOPTS_VALUE && second->pts < first->pts;
}

void Input::BeginWith(double first_picture)
{
    int64_t const start = Stream(tracks_.video[0].stream).start_time;
    // Sound alone may come first.
    if (first_picture <= 0 || start == AV_NOPTS_VALUE || ToMs(start, tracks_.video[0].stream) > 0)
        return;
    if (first_picture > kMostLeftOut)
        NoteDamage();
    clock_.beginning += first_picture;
    for (auto* kind : {&tracks_.video, &tracks_.audio, &tracks_.data}) {
        for (Track& track : *kind)
            track.end = std::max(track.end - first_picture, 0.0);
    }
}

bool Input::CutsLastPacket() const
{
    return IsMp4() || context_->iformat->name == std::string_view("ogg");
}

double Input::ToMs(int64_t stamp, int stream) const
{
    AVRational const base = Stream(stream).time_base;
    return double(stamp) * base.num * 1000 / base.den - clock_.beginning;
}

double Input::UsualLength(int index) const
{
    AVRational const rate = av_guess_frame_rate(context_.get(), &Stream(index), nullptr);
    return rate.num > 0 && rate.den > 0 ? 1000 / av_q2d(rate) : 40;
}

std::vector<double> Input::KeyFrames(int index)
{
    std::vector<double> times;
    AVStream& stream = Stream(index);
    int const entries = avformat_index_get_entries_count(&stream);
    for (int i = 0; i < entries; i++) {
        const AVIndexEntry* const entry = avformat_index_get_entry(&stream, i);
        if (entry->flags & AVINDEX_KEYFRAME)
            times.push_back(ToMs(entry->timestamp, index));
    }
    if (IsMp4()) {
        // The index counts by the time of decoding.
        double const ahead = KeyFramesAhead(index, times);
        for (double& time : times)
            time += ahead;
        return times;
    }
    // What FFmpeg keeps of files without an index are places it happened to pass.
    bool const may_have_index = std::string_view(context_->iformat->name).starts_with("matroska");
    auto const track = std::ranges::find(tracks_.video, index, &Track::stream);
    return may_have_index && track != tracks_.video.end() && CoverFilm(times, track->end) ? times
                                                                                          : std::vector<double>();
}

// How long before they are shown key frames are decoded. That differs where pictures between two groups belong to the
// second one. A time that is a little late costs nothing, but before a key frame a whole group more has to be decoded.
double Input::KeyFramesAhead(int index, const std::vector<double>& decoding_times)
{
    constexpr size_t kEnough = 8;
    double ahead = 0;
    Select({index});
    PacketHandle const packet = NewPacket();
    for (size_t i = 1; i < std::min(decoding_times.size(), kEnough); i++) {
        Seek(index, std::midpoint(decoding_times[i - 1], decoding_times[i]));
        if (Read(*packet) == S_OK && packet->pts != AV_NOPTS_VALUE && packet->dts != AV_NOPTS_VALUE)
            ahead = std::max(ahead, ToMs(packet->pts, index) - ToMs(packet->dts, index));
    }
    return ahead;
}

void Input::Select(const std::vector<int>& streams)
{
    for (unsigned i = 0; i < context_->nb_streams; i++) {
        bool const selected = std::ranges::find(streams, int(i)) != streams.end();
        context_->streams[i]->discard = selected ? AVDISCARD_DEFAULT : AVDISCARD_ALL;
    }
}

// All but the pictures that a film cannot show.
bool Input::IsShown(AVPacket& packet)
{
    bool const is_picture = IsFilm() && !tracks_.video.empty() && packet.stream_index == tracks_.video[0].stream;
    return !is_picture || broken_links_.Take(packet);
}

HRESULT Input::Read(AVPacket& packet)
{
    if (blocks_.empty()) {
        do {
            if (!ReadPacket(*context_, packet))
                return S_FALSE;
        } while (!IsShown(packet));
        clock_.recordings.Place(packet, Stream(packet.stream_index));
        blocks_ = BlocksIn(packet, Stream(packet.stream_index));
    }
    if (!blocks_.empty()) {
        av_packet_unref(&packet);
        av_packet_move_ref(&packet, blocks_.front().get());
        blocks_.erase(blocks_.begin());
    }
    return S_OK;
}

PacketHandle Input::ReadNext()
{
    PacketHandle packet = NewPacket();
    return Read(*packet) == S_OK ? std::move(packet) : nullptr;
}

void Input::Seek(int stream, double ms, bool any_picture)
{
    broken_links_ = {};
    blocks_.clear();
    if (clock_.recordings.AreSeveral())
        return clock_.recordings.Seek(*context_, stream, ms > 0 ? ms + clock_.beginning : -HUGE_VAL);
    AVRational const base = stream < 0 ? AVRational{1, AV_TIME_BASE} : Stream(stream).time_base;
    auto const stamp = static_cast<int64_t>(std::floor((ms + clock_.beginning) * base.den / (base.num * 1000.0)));
    int const flags = AVSEEK_FLAG_BACKWARD | (any_picture ? AVSEEK_FLAG_ANY : 0);
    if (ms > 0 && av_seek_frame(context_.get(), stream, stamp, flags) >= 0)
        return;
    // To the very beginning, marked as a key frame or not. That may lie before time 0: MP4 files have packets there
    // that prepare the first one that is shown or heard, many of them where a clip was trimmed without being encoded
    // anew.
    constexpr int64_t kBeforeAll = 1'000'000; // s
    bool const begins_before_0 = IsMp4() || clock_.beginning < 0;
    int64_t const first = begins_before_0 ? -kBeforeAll * base.den / base.num : std::min<int64_t>(stamp, 0);
    if (av_seek_frame(context_.get(), stream, first, AVSEEK_FLAG_BACKWARD | AVSEEK_FLAG_ANY) >= 0)
        return;
    if (!std::string_view(context_->iformat->name).starts_with("matroska")) {
        av_seek_frame(context_.get(), -1, 0, AVSEEK_FLAG_BYTE);
        return;
    }
    // Without any mark of a key frame, FFmpeg would leave out the first cluster.
    avio_seek(context_->pb, 0, SEEK_SET);
    avformat_flush(context_.get());
}

}
