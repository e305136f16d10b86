#include "extent.h"

#include "platform/media/files/ffmpeg/codecs.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>
#include <optional>

extern "C" {
#include <libavutil/intreadwrite.h>
}

namespace media::files {
namespace {

// Sound that starts less than this before the first picture does not move the file's beginning.
constexpr double kEarlySound = 100; // ms
// In a recording that was cut from a longer one, some of it belongs to the pictures before.
constexpr double kEarlyRecordedSound = 1000; // ms
constexpr double kTail = 3000; // ms

// Where packets only say when they are decoded, FFmpeg takes another stream's beginning for this one's.
void FindStart(Input& input, AVStream& stream)
{
    constexpr int kMostPackets = 500;
    PacketHandle const packet = NewPacket();
    int packets = 0;
    while (packets++ < kMostPackets && input.Read(*packet) == S_OK) {
        if (packet->stream_index != stream.index)
            continue;
        if (packet->pts == AV_NOPTS_VALUE && packet->dts != AV_NOPTS_VALUE)
            stream.start_time = packet->dts;
        break;
    }
    input.Seek(-1, 0);
}

// When the last packet that the file's index knows of is decoded.
std::optional<double> LastInIndex(const Input& input, const Track& track)
{
    AVStream& stream = input.Stream(track.stream);
    int const entries = avformat_index_get_entries_count(&stream);
    if (entries == 0)
        return std::nullopt;
    return input.ToMs(avformat_index_get_entry(&stream, entries - 1)->timestamp, track.stream);
}

// The header of a damaged AVI file may claim hours more than its index knows of.
bool HasFalseLength(const Input& input, const Track& track)
{
    auto const last = input.IsAvi() ? LastInIndex(input, track) : std::nullopt;
    return last && *last + kTail < track.end;
}

// An MP4 file's length counts by when its pictures are decoded. The last ones may be shown long after that. One that
// begins before is cut off there: so a clip was trimmed.
double EndOfLastPicture(Input& input, const Track& track)
{
    AVStream& stream = input.Stream(track.stream);
    int const decoded_after = stream.codecpar->video_delay;
    int const entries = avformat_index_get_entries_count(&stream);
    if (decoded_after == 0 || entries == 0)
        return track.end;
    auto const decoded = [&](int entry) { return avformat_index_get_entry(&stream, entry)->timestamp; };
    input.Seek(track.stream, input.ToMs(decoded(std::max(entries - 1 - decoded_after, 0)), track.stream), true);
    int64_t const last = decoded(entries - 1);
    double end = track.end;
    PacketHandle const packet = NewPacket();
    for (bool has_read_last = false; !has_read_last && input.Read(*packet) == S_OK;) {
        if (packet->stream_index != track.stream)
            continue;
        has_read_last = packet->dts >= last;
        if (!(packet->flags & AV_PKT_FLAG_DISCARD) && input.ToMs(packet->pts, track.stream) >= track.end)
            end = std::max(end, input.ToMs(packet->pts + packet->duration, track.stream));
    }
    input.Seek(-1, 0);
    return end;
}

// What only fills up the last packet of a track, ms.
double PaddingOf(const AVPacket& packet, const AVStream& stream)
{
    size_t size = 0;
    const uint8_t* const skipped = av_packet_get_side_data(&packet, AV_PKT_DATA_SKIP_SAMPLES, &size);
    int32_t const rate = stream.codecpar->sample_rate;
    return skipped && size >= 10 && rate > 0 ? AV_RL32(skipped + 4) * 1000.0 / rate : 0;
}

// The last picture of a broadcast in MPEG-2 may lack its time stamp. Pictures come evenly, so the time follows from the
// decoding time.
double LastEndAfter(const Input& input, const AVPacket& packet, double length)
{
    auto const& parameters = *input.Stream(packet.stream_index).codecpar;
    bool const even = IsMpeg12(parameters.codec_id) && IsBroadcast(input.Context()) && packet.dts != AV_NOPTS_VALUE;
    return even ? input.ToMs(packet.dts, packet.stream_index) + length * (1 + parameters.video_delay) : 0;
}

// Reads from there on. The tracks' ends are 0 before.
HRESULT ReadEnds(Input& input, Tracks& tracks, double from, const Progress& progress)
{
    if (from > 0)
        input.Seek(-1, from);
    AVIOContext* const bytes = input.Context().pb;
    bool const counts_padding = input.Context().iformat->name != std::string_view("ogg");
    int last_percent = -1;
    PacketHandle const packet = NewPacket();
    while (input.Read(*packet) == S_OK) {
        int const percent = static_cast<int>(avio_tell(bytes) * 100 / std::max<int64_t>(avio_size(bytes), 1));
        if (from == 0 && percent > last_percent && !progress(last_percent = percent))
            return kOpeningCancelled;
        AVStream const& stream = input.Stream(packet->stream_index);
        double const padding = counts_padding ? PaddingOf(*packet, stream) : 0;
        bool const lasts_as_usual = packet->duration == 0 && stream.codecpar->codec_type == AVMEDIA_TYPE_VIDEO;
        double const length = lasts_as_usual ? input.UsualLength(packet->stream_index)
                                             : packet->duration * av_q2d(stream.time_base) * 1000 - padding;
        for (auto* kind : {&tracks.video, &tracks.audio, &tracks.data}) {
            for (auto& track : *kind) {
                if (track.stream == packet->stream_index) {
                    int64_t const stamp = packet->pts == AV_NOPTS_VALUE ? packet->dts : packet->pts;
                    // Without a time stamp a packet follows the last one.
                    double const begin = stamp == AV_NOPTS_VALUE ? track.end : input.ToMs(stamp, track.stream);
                    track.end = std::max({track.end, begin + length, LastEndAfter(input, *packet, length)});
                }
            }
        }
    }
    input.Seek(-1, 0);
    return S_OK;
}

}

double FindBeginning(Input& input)
{
    if (!input.IsMp4() && !IsBroadcast(input.Context()) && !input.Video().empty())
        FindStart(input, input.Stream(input.Video()[0].stream));
    auto const first = [&](const std::vector<Track>& tracks) {
        double first = HUGE_VAL;
        for (auto& track : tracks) {
            if (int64_t const start = input.Stream(track.stream).start_time; start != AV_NOPTS_VALUE)
                first = std::min(first, input.ToMs(start, track.stream));
        }
        return first;
    };
    // Encoders put a little sound before the first picture; that is no beginning. Times below 0 are never played.
    double const picture = first(input.Video()), sound = first(input.Audio());
    if (input.IsFilm()) {
        // Where a film begins amid a VOB file, the sound of the pictures before lies among its own. Of a single picture
        // FFmpeg does not find out when it begins.
        double const told = dvd::Film::kBeginning * 1000.0 / dvd::kTicksPerSecond;
        return std::isfinite(picture) ? std::max(picture, told) : told;
    }
    double const early = input.IsRecording() ? kEarlyRecordedSound : kEarlySound;
    double const beginning = sound < picture - early ? sound : std::isfinite(picture) ? picture : sound;
    // Where a broadcast's clock begins anew, FFmpeg counts back from there.
    double const earliest = IsBroadcast(input.Context()) ? -HUGE_VAL : 0;
    return std::isfinite(beginning) ? std::max(beginning, earliest) : 0;
}

HRESULT FindEnds(Input& input, Tracks& tracks, const Progress& progress)
{
    AVFormatContext const& file = input.Context();
    std::string_view const format = file.iformat->name;
    // The lengths in these containers include the padding of the last packet, or are one for all tracks.
    bool const rounded = format == "mp3" || format == "ogg" || format == "asf" || format.starts_with("matroska");
    bool known = !rounded && !input.IsCutOff() &&
        (input.IsMp4() || file.duration_estimation_method == AVFMT_DURATION_FROM_STREAM);
    for (auto* kind : {&tracks.video, &tracks.audio, &tracks.data}) {
        for (auto& track : *kind) {
            AVStream const& stream = input.Stream(track.stream);
            int64_t const start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
            if (stream.duration > 0)
                track.end = input.ToMs(start + stream.duration, track.stream);
            known = known && (track.end > 0 || kind == &tracks.data) && !HasFalseLength(input, track);
        }
    }
    if (known && input.IsMp4()) {
        for (Track& track : tracks.video)
            track.end = EndOfLastPicture(input, track);
    }
    if (known)
        return S_OK;

    // A file's last packets show how long it is. Where even their place is only guessed, it is read from the beginning.
    bool const guessed = file.duration <= 0 || file.duration_estimation_method == AVFMT_DURATION_FROM_BITRATE;
    double about = guessed ? 0 : file.duration / 1000.0;
    // The index of an MP4 file knows their place.
    if (guessed && input.IsMp4()) {
        for (auto* kind : {&tracks.video, &tracks.audio}) {
            for (auto& track : *kind)
                about = std::max(about, LastInIndex(input, track).value_or(0));
        }
    }
    if (input.Clock().recordings.AreSeveral())
        about = input.Clock().recordings.NearEnd() - input.Clock().beginning;
    for (double tail = kTail;; tail *= 8) {
        for (auto* kind : {&tracks.video, &tracks.audio}) {
            for (auto& track : *kind)
                track.end = 0;
        }
        double const from = std::max(about - tail, 0.0);
        if (HRESULT const result = ReadEnds(input, tracks, from, progress); Failed(result))
            return result;
        auto const found = [](const Track& track) { return track.end > 0; };
        // A track may end long before the others.
        if (std::ranges::all_of(tracks.video, found) && std::ranges::all_of(tracks.audio, found))
            return S_OK;
        if (from == 0) {
            bool const any = std::ranges::any_of(tracks.video, found) || std::ranges::any_of(tracks.audio, found);
            return any ? S_OK : kFileNotReadable;
        }
    }
}

}
