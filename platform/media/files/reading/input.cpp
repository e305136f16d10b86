#include "input.h"

#include "cut_off.h"
#include "first_frames.h"
#include "sound_blocks.h"

#include "platform/media/video_file.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <numeric>

extern "C" {
#include <libavutil/intreadwrite.h>
}

namespace media::files {
namespace {

constexpr int kBufferSize = 1 << 16;
// Sound that starts less than this before the first picture does not move the file's beginning.
constexpr double kEarlySound = 100; // ms
// In a recording that was cut from a longer one, some of it belongs to the pictures before.
constexpr double kEarlyRecordedSound = 1000; // ms
// A recording that was cut from a longer one loses what comes before its first whole picture. Nobody misses less.
constexpr double kMostLeftOut = 3000; // ms
// The limits of the search for its first key frame.
constexpr int64_t kFarProbeSeconds = 60;
constexpr int64_t kFarProbeBytes = 1 << 28;
constexpr double kTail = 3000; // ms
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

// What only fills up the last packet of a track, ms.
double PaddingOf(const AVPacket& packet, const AVStream& stream)
{
    size_t size = 0;
    const uint8_t* const skipped = av_packet_get_side_data(&packet, AV_PKT_DATA_SKIP_SAMPLES, &size);
    int32_t const rate = stream.codecpar->sample_rate;
    return skipped && size >= 10 && rate > 0 ? AV_RL32(skipped + 4) * 1000.0 / rate : 0;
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
    if (film_)
        Describe(*film_, *context_);
    return S_OK;
}

HRESULT Input::OpenContainer(const Medium& medium)
{
    context_.reset();
    position_ = 0;
    path_ = medium.path;
    film_ = medium.film;
    bytes_ = OpenBytes(medium);
    if (!bytes_) {
        HRESULT const result = OpeningResult(-errno);
        NoteUnreadable(path_, Loss::Unread);
        return result;
    }
    if (!film_ && IsDiscImage(*bytes_))
        return kFileIsDiscImage;
    if (!film_ && IsPhoto(*bytes_))
        return kFileTypeUnknown;
    MakeContext();

    // The name's ending helps where the content leaves doubts.
    AVFormatContext* context = context_.release();
    const AVInputFormat* const format = film_ ? av_find_input_format("mpeg") : nullptr;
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
    if (video_.empty() && audio_.empty())
        return kFileTypeUnknown;
    if (IsAvi() && !video_.empty() && UsualLength(video_[0].stream) > kLongestPicture)
        return kFileNotReadable;
    FindBeginning();
    is_cut_off_ = !film_ && files::IsCutOff(*bytes_);
    // That of a film goes on.
    if (!film_)
        clock_.recordings.Find(*context_, audio_.empty() ? -1 : audio_[0].stream);
    HRESULT const result = FindEnds(progress);
    if (!film_ || video_.empty())
        return result;
    video_[0].end += StillAtEnd();
    // However rare they are, sub-pictures may come until the film ends.
    std::ranges::for_each(data_, [&](Track& track) { track.end = video_[0].end; });
    return result;
}

void Input::AddTracks()
{
    std::vector<int> streams(context_->nb_streams);
    std::iota(streams.begin(), streams.end(), 0);
    for (int const i : film_ ? StreamsOf(*film_, *context_) : streams) {
        AVStream const& stream = *context_->streams[i];
        auto const& parameters = *stream.codecpar;
        if (!avcodec_find_decoder(parameters.codec_id))
            continue;
        Track const track{i, 0};
        if (parameters.codec_type == AVMEDIA_TYPE_VIDEO && parameters.width > 0 && !IsPicture(stream))
            video_.push_back(track);
        else if (parameters.codec_type == AVMEDIA_TYPE_AUDIO && parameters.sample_rate > 0)
            audio_.push_back(track);
        else if (parameters.codec_type == AVMEDIA_TYPE_SUBTITLE)
            data_.push_back(track);
    }
}

bool Input::HasUndecodable(AVMediaType type) const
{
    std::span const streams(context_->streams, context_->nb_streams);
    return std::ranges::any_of(streams, [type](const AVStream* stream) {
        auto const& parameters = *stream->codecpar;
        return parameters.codec_type == type && !IsPicture(*stream) && !avcodec_find_decoder(parameters.codec_id);
    });
}

// Where packets only say when they are decoded, FFmpeg takes another stream's beginning for this one's.
void Input::FindStart(AVStream& stream)
{
    constexpr int kMostPackets = 500;
    PacketHandle const packet = NewPacket();
    int packets = 0;
    while (packets++ < kMostPackets && Read(*packet) == S_OK) {
        if (packet->stream_index != stream.index)
            continue;
        if (packet->pts == AV_NOPTS_VALUE && packet->dts != AV_NOPTS_VALUE)
            stream.start_time = packet->dts;
        break;
    }
    Seek(-1, 0);
}

void Input::FindBeginning()
{
    if (!IsMp4() && !IsBroadcast(*context_) && !video_.empty())
        FindStart(Stream(video_[0].stream));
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
    if (film_) {
        // Where a film begins amid a VOB file, the sound of the pictures before lies among its own. Of a single picture
        // FFmpeg does not find out when it begins.
        double const told = dvd::Film::kBeginning * 1000.0 / dvd::kTicksPerSecond;
        clock_.beginning = std::isfinite(picture) ? std::max(picture, told) : told;
        return;
    }
    double const early = IsRecording() ? kEarlyRecordedSound : kEarlySound;
    double const beginning = sound < picture - early ? sound : std::isfinite(picture) ? picture : sound;
    // Where a broadcast's clock begins anew, FFmpeg counts back from there.
    double const earliest = IsBroadcast(*context_) ? -HUGE_VAL : 0;
    clock_.beginning = std::isfinite(beginning) ? std::max(beginning, earliest) : 0;
}

bool Input::IsRecording() const
{
    return !film_ && IsBroadcast(*context_);
}

bool Input::BeginsAmidPictures()
{
    if (!IsRecording() || video_.empty())
        return false;
    Select({video_[0].stream});
    Seek(-1, 0);
    PacketHandle const first = ReadNext(), second = ReadNext();
    if (!second || first->pts == AV_NOPTS_VALUE || !(first->flags & AV_PKT_FLAG_KEY))
        return true;
    return second->pts != AV_NOPTS_VALUE && second->pts < first->pts;
}

void Input::BeginWith(double first_picture)
{
    int64_t const start = Stream(video_[0].stream).start_time;
    // Sound alone may come first.
    if (first_picture <= 0 || start == AV_NOPTS_VALUE || ToMs(start, video_[0].stream) > 0)
        return;
    if (first_picture > kMostLeftOut)
        NoteDamage();
    clock_.beginning += first_picture;
    for (auto* tracks : {&video_, &audio_, &data_}) {
        for (Track& track : *tracks)
            track.end = std::max(track.end - first_picture, 0.0);
    }
}

// When the last packet that the file's index knows of is decoded.
std::optional<double> Input::LastInIndex(const Track& track) const
{
    AVStream& stream = Stream(track.stream);
    int const entries = avformat_index_get_entries_count(&stream);
    if (entries == 0)
        return std::nullopt;
    return ToMs(avformat_index_get_entry(&stream, entries - 1)->timestamp, track.stream);
}

// The header of a damaged AVI file may claim hours more than its index knows of.
bool Input::HasFalseLength(const Track& track) const
{
    auto const last = IsAvi() ? LastInIndex(track) : std::nullopt;
    return last && *last + kTail < track.end;
}

HRESULT Input::FindEnds(const Progress& progress)
{
    std::string_view const format = context_->iformat->name;
    // The lengths in these containers include the padding of the last packet, or are one for all tracks.
    bool const rounded = format == "mp3" || format == "ogg" || format == "asf" || format.starts_with("matroska");
    bool known =
        !rounded && !is_cut_off_ && (IsMp4() || context_->duration_estimation_method == AVFMT_DURATION_FROM_STREAM);
    for (auto* tracks : {&video_, &audio_, &data_}) {
        for (auto& track : *tracks) {
            AVStream const& stream = Stream(track.stream);
            int64_t const start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
            if (stream.duration > 0)
                track.end = ToMs(start + stream.duration, track.stream);
            known = known && (track.end > 0 || tracks == &data_) && !HasFalseLength(track);
        }
    }
    if (known)
        return S_OK;

    // A file's last packets show how long it is. Where even their place is only guessed, it is read from the beginning.
    bool const guessed = context_->duration <= 0 || context_->duration_estimation_method == AVFMT_DURATION_FROM_BITRATE;
    double about = guessed ? 0 : context_->duration / 1000.0;
    // The index of an MP4 file knows their place.
    if (guessed && IsMp4()) {
        for (auto* tracks : {&video_, &audio_}) {
            for (auto& track : *tracks)
                about = std::max(about, LastInIndex(track).value_or(0));
        }
    }
    if (clock_.recordings.AreSeveral())
        about = clock_.recordings.NearEnd() - clock_.beginning;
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
        if (std::ranges::all_of(video_, found) && std::ranges::all_of(audio_, found))
            return S_OK;
        if (from == 0)
            return std::ranges::any_of(video_, found) || std::ranges::any_of(audio_, found) ? S_OK : kFileNotReadable;
    }
}

// The last picture of a broadcast in MPEG-2 may lack its time stamp. Pictures come evenly, so the time follows from the
// decoding time.
double Input::LastEndAfter(const AVPacket& packet, double length) const
{
    auto const& parameters = *Stream(packet.stream_index).codecpar;
    bool const is_mpeg2 =
        parameters.codec_id == AV_CODEC_ID_MPEG2VIDEO || parameters.codec_id == AV_CODEC_ID_MPEG1VIDEO;
    bool const even = is_mpeg2 && IsBroadcast(*context_) && packet.dts != AV_NOPTS_VALUE;
    return even ? ToMs(packet.dts, packet.stream_index) + length * (1 + parameters.video_delay) : 0;
}

HRESULT Input::ReadEnds(double from, const Progress& progress)
{
    if (from > 0)
        Seek(-1, from);
    bool const counts_padding = context_->iformat->name != std::string_view("ogg");
    int last_percent = -1;
    PacketHandle const packet = NewPacket();
    while (Read(*packet) == S_OK) {
        int const percent = static_cast<int>(avio_tell(context_->pb) * 100 / std::max<int64_t>(bytes_->Size(), 1));
        if (from == 0 && percent > last_percent && !progress(last_percent = percent))
            return kOpeningCancelled;
        AVStream const& stream = Stream(packet->stream_index);
        double const padding = counts_padding ? PaddingOf(*packet, stream) : 0;
        bool const lasts_as_usual = packet->duration == 0 && stream.codecpar->codec_type == AVMEDIA_TYPE_VIDEO;
        double const length = lasts_as_usual ? UsualLength(packet->stream_index)
                                             : packet->duration * av_q2d(stream.time_base) * 1000 - padding;
        for (auto* tracks : {&video_, &audio_, &data_}) {
            for (auto& track : *tracks) {
                if (track.stream == packet->stream_index) {
                    int64_t const stamp = packet->pts == AV_NOPTS_VALUE ? packet->dts : packet->pts;
                    // Without a time stamp a packet follows the last one.
                    double const begin = stamp == AV_NOPTS_VALUE ? track.end : ToMs(stamp, track.stream);
                    track.end = std::max({track.end, begin + length, LastEndAfter(*packet, length)});
                }
            }
        }
    }
    Seek(-1, 0);
    return S_OK;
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
    auto const track = std::ranges::find(video_, index, &Track::stream);
    return may_have_index && track != video_.end() && CoverFilm(times, track->end) ? times : std::vector<double>();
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
    bool const is_picture = film_ && !video_.empty() && packet.stream_index == video_[0].stream;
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
