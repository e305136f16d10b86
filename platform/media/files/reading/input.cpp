#include "input.h"

#include "platform/media/video_file.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <fcntl.h>
#include <string_view>
#include <sys/stat.h>

extern "C" {
#include <libavutil/intreadwrite.h>
}

namespace media::files {
namespace {

constexpr int kBufferSize = 1 << 16;
// Sound may begin so much before the first picture without being worth a beginning of its own.
constexpr double kEarlySound = 100; // ms
constexpr double kTail = 3000; // ms

// What FFmpeg makes a film of although it is a picture, a text or a list of other files.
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

// How long a packet plays. The last one of a track may be filled up, which its stamps leave out or not.
double LengthOf(const AVPacket& packet, const AVStream& stream)
{
    double const length = packet.duration * av_q2d(stream.time_base) * 1000;
    size_t size = 0;
    const uint8_t* const skipped = av_packet_get_side_data(&packet, AV_PKT_DATA_SKIP_SAMPLES, &size);
    if (!skipped || size < 10 || stream.codecpar->sample_rate <= 0)
        return length;
    double const filled = stream.codecpar->frame_size - double(AV_RL32(skipped + 4));
    return filled > 0 ? std::min(length, filled * 1000 / stream.codecpar->sample_rate) : length;
}

bool IsPicture(const AVStream& stream)
{
    return stream.disposition & (AV_DISPOSITION_ATTACHED_PIC | AV_DISPOSITION_TIMED_THUMBNAILS);
}

}

void Input::Close::operator()(AVFormatContext* context) const
{
    AVIOContext* io = context->pb;
    avformat_close_input(&context);
    if (io)
        av_freep(&io->buffer);
    avio_context_free(&io);
}

HRESULT Input::Open(const base::Path& path)
{
    // A pipe without a writer would keep us waiting.
    file_ = base::Descriptor(open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    if (!file_)
        return OpeningResult(-errno);
    struct stat about;
    if (fstat(file_.Number(), &about) != 0 || !S_ISREG(about.st_mode))
        return kFileNotReadable;
    size_ = about.st_size;

    auto const read = [](void* input, uint8_t* bytes, int count) {
        ssize_t got;
        do
            got = ::read(static_cast<Input*>(input)->file_.Number(), bytes, count);
        while (got < 0 && errno == EINTR);
        return got > 0 ? static_cast<int>(got) : got == 0 ? AVERROR_EOF : -errno;
    };
    auto const seek = [](void* input, int64_t offset, int whence) -> int64_t {
        auto& self = *static_cast<Input*>(input);
        if (whence & AVSEEK_SIZE)
            return self.size_;
        int64_t const place = lseek(self.file_.Number(), offset, whence & ~AVSEEK_FORCE);
        return place < 0 ? -errno : place;
    };
    context_.reset(avformat_alloc_context());
    if (!context_)
        return E_OUTOFMEMORY;
    auto* const buffer = static_cast<uint8_t*>(av_malloc(kBufferSize));
    context_->pb = avio_alloc_context(buffer, kBufferSize, 0, this, read, nullptr, seek);
    if (!context_->pb) {
        av_free(buffer);
        return E_OUTOFMEMORY;
    }
    context_->io_open = [](AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
        return AVERROR(EACCES);
    };

    // The name's ending helps where the content leaves doubts.
    AVIOContext* io = context_->pb;
    AVFormatContext* context = context_.release();
    int error = avformat_open_input(&context, path.filename().c_str(), nullptr, nullptr);
    if (error < 0) {
        av_freep(&io->buffer);
        avio_context_free(&io);
        return OpeningResult(error);
    }
    context_.reset(context);
    if (IsNoMedia(context_->iformat->name))
        return kFileTypeUnknown;
    error = avformat_find_stream_info(context, nullptr);
    return error < 0 ? OpeningResult(error) : S_OK;
}

HRESULT Input::FindTracks(const Progress& progress)
{
    AddTracks();
    if (video_.empty() && audio_.empty())
        return kFileTypeUnknown;
    FindBeginning();
    return FindEnds(progress);
}

void Input::AddTracks()
{
    for (unsigned i = 0; i < context_->nb_streams; i++) {
        AVStream const& stream = *context_->streams[i];
        auto const& parameters = *stream.codecpar;
        if (!avcodec_find_decoder(parameters.codec_id))
            continue;
        Track const track{int(i), 0};
        if (parameters.codec_type == AVMEDIA_TYPE_VIDEO && parameters.width > 0 && !IsPicture(stream))
            video_.push_back(track);
        else if (parameters.codec_type == AVMEDIA_TYPE_AUDIO && parameters.sample_rate > 0)
            audio_.push_back(track);
        else if (parameters.codec_type == AVMEDIA_TYPE_SUBTITLE)
            data_.push_back(track);
    }
}

void Input::FindBeginning()
{
    auto const first = [this](const std::vector<Track>& tracks) {
        double first = HUGE_VAL;
        for (auto& track : tracks) {
            if (int64_t const start = Stream(track.stream).start_time; start != AV_NOPTS_VALUE)
                first = std::min(first, ToMs(start, track.stream));
        }
        return first;
    };
    // Encoders put a little sound before the first picture; that is no beginning. Times below 0 are never played.
    double const picture = first(video_), sound = first(audio_);
    double const beginning = sound < picture - kEarlySound ? sound : std::isfinite(picture) ? picture : sound;
    beginning_ = std::isfinite(beginning) ? std::max(beginning, 0.0) : 0;
}

HRESULT Input::FindEnds(const Progress& progress)
{
    std::string_view const format = context_->iformat->name;
    // These count what fills up the last packet, too.
    bool const rounded = format == "mp3" || format == "ogg";
    bool known = !rounded && context_->duration_estimation_method == AVFMT_DURATION_FROM_STREAM;
    for (auto* tracks : {&video_, &audio_, &data_}) {
        for (auto& track : *tracks) {
            AVStream const& stream = Stream(track.stream);
            int64_t const start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
            if (stream.duration > 0)
                track.end = ToMs(start + stream.duration, track.stream);
            known = known && (track.end > 0 || tracks == &data_);
        }
    }
    if (known)
        return S_OK;

    // A file's last packets show how long it is. Where even their place is only guessed, it is read from the beginning.
    bool const guessed = context_->duration <= 0 || context_->duration_estimation_method == AVFMT_DURATION_FROM_BITRATE;
    double const about = guessed ? 0 : context_->duration / 1000.0;
    for (double tail = kTail;; tail *= 8) {
        for (auto* tracks : {&video_, &audio_}) {
            for (auto& track : *tracks)
                track.end = 0;
        }
        double const from = std::max(about - tail, 0.0);
        if (HRESULT const result = ReadEnds(from, progress); Failed(result))
            return result;
        auto const found = [](const Track& track) { return track.end > 0; };
        // A track may end long before the others.
        if (from == 0 || (std::ranges::all_of(video_, found) && std::ranges::all_of(audio_, found)))
            return S_OK;
    }
}

HRESULT Input::ReadEnds(double from, const Progress& progress)
{
    if (from > 0)
        Seek(-1, from);
    int last_percent = -1;
    PacketHandle const packet = NewPacket();
    while (Read(*packet) == S_OK) {
        int const percent = size_ > 0 ? static_cast<int>(avio_tell(context_->pb) * 100 / size_) : 0;
        if (from == 0 && percent > last_percent && !progress(last_percent = percent))
            return kOpeningCancelled;
        if (packet->pts == AV_NOPTS_VALUE)
            continue;
        double const end = ToMs(packet->pts, packet->stream_index) + LengthOf(*packet, Stream(packet->stream_index));
        for (auto* tracks : {&video_, &audio_, &data_}) {
            for (auto& track : *tracks) {
                if (track.stream == packet->stream_index)
                    track.end = std::max(track.end, end);
            }
        }
    }
    Seek(-1, 0);
    return S_OK;
}

bool Input::CutsLastPacket() const
{
    return std::string_view(context_->iformat->name).starts_with("mov");
}

double Input::ToMs(int64_t stamp, int stream) const
{
    AVRational const base = Stream(stream).time_base;
    return double(stamp) * base.num * 1000 / base.den - beginning_;
}

void Input::Select(int stream)
{
    for (unsigned i = 0; i < context_->nb_streams; i++)
        context_->streams[i]->discard = int(i) == stream ? AVDISCARD_DEFAULT : AVDISCARD_ALL;
}

HRESULT Input::Read(AVPacket& packet)
{
    for (;;) {
        av_packet_unref(&packet);
        int const error = av_read_frame(context_.get(), &packet);
        if (error == AVERROR(EAGAIN))
            continue;
        // What is damaged ends where it cannot be read further.
        if (error < 0)
            return S_FALSE;
        if (Stream(packet.stream_index).discard != AVDISCARD_ALL)
            return S_OK;
    }
}

void Input::Seek(int stream, double ms)
{
    AVRational const base = stream < 0 ? AVRational{1, AV_TIME_BASE} : Stream(stream).time_base;
    auto const stamp = static_cast<int64_t>(std::floor((ms + beginning_) * base.den / (base.num * 1000.0)));
    if (ms > 0 && av_seek_frame(context_.get(), stream, stamp, AVSEEK_FLAG_BACKWARD) >= 0)
        return;
    // To the very beginning.
    if (av_seek_frame(context_.get(), stream, std::min<int64_t>(stamp, 0), AVSEEK_FLAG_BACKWARD) < 0)
        av_seek_frame(context_.get(), -1, 0, AVSEEK_FLAG_BYTE);
}

}
