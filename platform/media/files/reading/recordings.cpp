#include "recordings.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <span>
#include <string_view>

namespace media::files {
namespace {

// So many bytes are read through rather than sought in.
constexpr int64_t kStretch = 1 << 18;
// A stream that is missing for so many bytes has ended.
constexpr int64_t kFarthest = 1 << 24;
// Streams lie in a file up to this much apart.
constexpr double kApart = 1500; // ms
// The pictures of one stream come as evenly as this.
constexpr double kUneven = 200; // ms
// A clock that leaps further ahead with nothing in the file for it is another one.
constexpr double kLongestLeap = 10'000; // ms
// Rates differ by less within a recording, seen over some time.
constexpr double kUnsteady = 3;
// So many packets must agree on a new clock.
constexpr int kWitnesses = 4;
constexpr size_t kMostRecordings = 1000;

struct Stamp {
    int64_t position;
    double time; // of decoding, ms
};

struct Joint {
    int64_t position;
    double end; // of what lies before it, by its own clock
    double begin; // of what lies behind it, by its own
};

bool IsTimed(const AVStream& stream)
{
    AVMediaType const type = stream.codecpar->codec_type;
    return type == AVMEDIA_TYPE_VIDEO || type == AVMEDIA_TYPE_AUDIO;
}

double ToMs(int64_t stamp, const AVStream& stream)
{
    return double(stamp) * stream.time_base.num * 1000 / stream.time_base.den;
}

void GoTo(AVFormatContext& file, int64_t position)
{
    av_seek_frame(&file, -1, position, AVSEEK_FLAG_BYTE);
}

// The next packet that tells its place and time; nothing at the end.
std::optional<Stamp> ReadStamp(AVFormatContext& file, int stream, AVPacket& packet, int64_t end)
{
    while (ReadPacket(file, packet) && packet.pos < end) {
        AVStream const& source = *file.streams[packet.stream_index];
        bool const wanted = stream == -1 ? IsTimed(source) : stream == packet.stream_index;
        if (wanted && packet.pos >= 0 && packet.dts != AV_NOPTS_VALUE)
            return Stamp{packet.pos, ToMs(packet.dts, source)};
    }
    return std::nullopt;
}

// Nothing when the stream has no packet there or soon behind.
std::optional<Stamp> StampAt(AVFormatContext& file, int stream, int64_t position)
{
    GoTo(file, position);
    PacketHandle const packet = NewPacket();
    return ReadStamp(file, stream, *packet, position + kFarthest);
}

// Looks for the places where recordings were joined.
class JointFinder {
public:
    explicit JointFinder(AVFormatContext& file)
        : file_(file)
        , size_(avio_size(file.pb))
        , leading_(av_find_best_stream(&file, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0))
        , sound_(av_find_best_stream(&file, AVMEDIA_TYPE_AUDIO, -1, leading_, nullptr, 0))
    {
        if (leading_ < 0)
            leading_ = sound_;
    }

    // The end of the recording that begins there; nothing when it is the last.
    std::optional<Joint> Next(int64_t begin)
    {
        begin_ = begin;
        if (leading_ < 0)
            return std::nullopt;
        auto const first = StampAt(file_, leading_, begin);
        auto before = StampAt(file_, leading_, begin + kStretch);
        if (auto const joint = Scan(begin, before ? before->position : begin + kStretch))
            return joint;
        int64_t last = size_ - kStretch;
        // Each step is as long as what lies before it: a clock that begins anew cannot have caught up by then.
        while (first && before && before->position < last) {
            ms_per_byte_ = (before->time - first->time) / double(before->position - first->position);
            int64_t const place = std::min(2 * before->position - first->position, last);
            auto const next = StampAt(file_, leading_, place);
            if (!next || next->position <= before->position) {
                // The stream ends before the others do.
                last = before->position + (place - before->position) / 2;
                continue;
            }
            if (!GoesOn(*before, *next)) {
                if (auto const joint = Narrow(*before, *next))
                    return joint;
            }
            before = next;
        }
        return before ? Scan(before->position, before->position + kStretch) : std::nullopt;
    }

    // Whether the file ends with pictures of another stream, as when recordings of different kinds were joined.
    bool EndsWithAnother() const
    {
        int64_t const near_end = size_ - std::min(size_ / 16, kStretch);
        auto const is_there = [&](int stream) { return StampAt(file_, stream, near_end).has_value(); };
        for (int i = 0; i < static_cast<int>(file_.nb_streams); i++) {
            bool const is_other = i != leading_ && file_.streams[i]->codecpar->codec_type == AVMEDIA_TYPE_VIDEO;
            if (is_other && is_there(i))
                return !is_there(leading_);
        }
        return false;
    }

    // Whether the recording there has sound, but none that the track can play.
    bool LosesSound(int track, int64_t begin, int64_t end)
    {
        return !PlaysSound(track, begin, end) && HasSound(begin, end);
    }

private:
    struct Packet {
        int64_t position;
        double time; // of decoding
        double shown;
        double end;
        bool leads;
    };

    CodecHandle OpenDecoder(int stream) const
    {
        auto const& parameters = *file_.streams[stream]->codecpar;
        const AVCodec* const codec = avcodec_find_decoder(parameters.codec_id);
        CodecHandle decoder(codec ? avcodec_alloc_context3(codec) : nullptr);
        bool const is_open = decoder && avcodec_parameters_to_context(decoder.get(), &parameters) >= 0 &&
            avcodec_open2(decoder.get(), codec, nullptr) >= 0;
        return is_open ? std::move(decoder) : nullptr;
    }

    // Gives some seconds of a recording to `take` as long as it says so. What may still belong to the one before is
    // left out. Answers how long that was.
    double ReadInside(int64_t begin, int64_t end, const std::function<bool(const AVPacket&)>& take)
    {
        constexpr double kEnough = 3000; // ms
        PacketHandle const packet = NewPacket();
        double first = HUGE_VAL, inside = 0;
        GoTo(file_, begin);
        while (inside < kEnough && ReadPacket(file_, *packet) && packet->pos < end) {
            if (packet->stream_index == leading_ && packet->dts != AV_NOPTS_VALUE) {
                double const time = ToMs(packet->dts, *file_.streams[leading_]);
                first = std::min(first, time);
                inside = std::max(time - first - kApart, 0.0);
            }
            if (inside > 0 && !take(*packet))
                break;
        }
        return inside;
    }

    bool PlaysSound(int track, int64_t begin, int64_t end)
    {
        CodecHandle const decoder = track < 0 ? nullptr : OpenDecoder(track);
        if (!decoder)
            return false;
        FrameHandle const frame = NewFrame();
        double heard = 0;
        double const length = ReadInside(begin, end, [&](const AVPacket& packet) {
            if (packet.stream_index != track)
                return true;
            avcodec_send_packet(decoder.get(), &packet);
            while (avcodec_receive_frame(decoder.get(), frame.get()) == 0)
                heard += frame->nb_samples * 1000.0 / std::max(frame->sample_rate, 1);
            return true;
        });
        // What is of another kind may look like a frame here and there.
        return heard >= length / 4;
    }

    // Of any kind: a parser would keep back what it does not know.
    bool HasSound(int64_t begin, int64_t end)
    {
        bool found = false;
        file_.flags |= AVFMT_FLAG_NOPARSE;
        ReadInside(begin, end, [&](const AVPacket& packet) {
            found = file_.streams[packet.stream_index]->codecpar->codec_type == AVMEDIA_TYPE_AUDIO;
            return !found;
        });
        file_.flags &= ~AVFMT_FLAG_NOPARSE;
        return found;
    }

    // Whether the clock moved about as far as the file.
    bool GoesOn(const Stamp& from, const Stamp& to) const
    {
        double const moved = to.time - from.time, expected = ms_per_byte_ * double(to.position - from.position);
        return moved > expected / kUnsteady - kUneven && moved < expected * kUnsteady + kLongestLeap;
    }

    std::optional<Joint> Narrow(Stamp from, Stamp to)
    {
        for (int64_t end = to.position; end - from.position > kStretch;) {
            int64_t const middle = from.position + (end - from.position) / 2;
            auto const stamp = StampAt(file_, leading_, middle);
            if (!stamp || stamp->position >= to.position) {
                end = middle;
            } else if (!GoesOn(from, *stamp)) {
                to = *stamp;
                end = to.position;
            } else if (!GoesOn(*stamp, to)) {
                from = *stamp;
            } else {
                return std::nullopt;
            }
        }
        return Scan(from.position, to.position);
    }

    // Reads all packets there.
    std::optional<Joint> Scan(int64_t from, int64_t to)
    {
        auto const packets = ReadPackets(from, to + kStretch);
        double latest = -HUGE_VAL;
        for (size_t i = 0; i < packets.size() && packets[i].position <= to; i++) {
            if (i > 0) {
                auto const &first = packets.front(), &before = packets[i - 1];
                // A place that was damaged still takes its room.
                double const ms_per_byte = (latest - first.time) / double(before.position - first.position + 1);
                double const missed = ms_per_byte * kUnsteady * double(packets[i].position - before.position);
                auto const leaps = [&](const Packet& next) {
                    return next.time < latest - kApart || next.time > latest + kLongestLeap + missed;
                };
                if (leaps(packets[i]) && AllLeap(std::span(packets).subspan(i), leaps))
                    return JointAt(packets[i].position);
                if (leaps(packets[i]))
                    continue;
            }
            latest = std::max(latest, packets[i].time);
        }
        return std::nullopt;
    }

    // Whether the leading stream does, too. Single packets may be wrong, and those of a stream that paused late.
    static bool AllLeap(std::span<const Packet> packets, const auto& leaps)
    {
        int witnesses = 0;
        for (const Packet& packet : packets) {
            if (packet.leads && !leaps(packet))
                return false;
            if (packet.leads && ++witnesses == kWitnesses)
                return true;
        }
        return false;
    }

    // In the order of the file. A demuxer gives them in another, each when it is complete.
    std::vector<Packet> ReadPackets(int64_t from, int64_t to)
    {
        std::vector<Packet> packets;
        std::vector<int64_t> positions(file_.nb_streams, -1);
        GoTo(file_, from);
        PacketHandle const packet = NewPacket();
        while (ReadPacket(file_, *packet) && packet->pos <= to) {
            int const index = packet->stream_index;
            AVStream const& stream = *file_.streams[index];
            positions.resize(file_.nb_streams, -1);
            // A packet without a position begins within the one before it.
            int64_t& position = positions[index];
            position = packet->pos >= 0 ? packet->pos : position;
            if ((index != leading_ && index != sound_) || position < 0 || packet->dts == AV_NOPTS_VALUE)
                continue;
            double const time = ToMs(packet->dts, stream), length = ToMs(packet->duration, stream);
            // Without a time stamp the pictures of a stream still come evenly.
            double const shown = packet->pts != AV_NOPTS_VALUE ? ToMs(packet->pts, stream)
                                                               : time + length * stream.codecpar->video_delay;
            packets.push_back({position, time, shown, shown + length, index == leading_});
        }
        std::ranges::stable_sort(packets, {}, &Packet::position);
        return packets;
    }

    // Pictures come in another order than they are shown.
    Joint JointAt(int64_t position)
    {
        constexpr int64_t kReordered = 2 << 20; // bytes
        constexpr int kMostReordered = 8; // pictures
        Joint joint{position, -HUGE_VAL, HUGE_VAL};
        int behind = 0;
        for (const Packet& packet : ReadPackets(std::max(position - kReordered, begin_), position + kReordered)) {
            if (packet.leads && packet.position < position)
                joint.end = std::max(joint.end, packet.end);
            else if (packet.leads && behind++ < kMostReordered)
                joint.begin = std::min(joint.begin, packet.shown);
        }
        return joint;
    }

    AVFormatContext& file_;
    int64_t const size_;
    int leading_; // the stream by which the others go
    int const sound_; // of the same program: others may have a clock of their own
    int64_t begin_ = 0;
    double ms_per_byte_ = 0;
};

}

bool IsBroadcast(const AVFormatContext& file)
{
    std::string_view const format = file.iformat->name;
    return format == "mpeg" || format == "mpegts";
}

void Recordings::Find(AVFormatContext& file, int sound)
{
    parts_ = {{0, -HUGE_VAL, 0}};
    positions_.assign(file.nb_streams, 0);
    if (!IsBroadcast(file))
        return;
    JointFinder finder(file);
    while (parts_.size() < kMostRecordings) {
        auto const joint = finder.Next(parts_.back().position);
        if (!joint || !std::isfinite(joint->end) || !std::isfinite(joint->begin))
            break;
        double const begin = joint->end + parts_.back().shift;
        parts_.push_back({joint->position, begin, begin - joint->begin});
    }
    has_more_ = finder.EndsWithAnother();
    for (size_t i = 1; i < parts_.size() && !has_more_; i++) {
        int64_t const end = i + 1 < parts_.size() ? parts_[i + 1].position : avio_size(file.pb);
        has_more_ = finder.LosesSound(sound, parts_[i].position, end);
    }
    if (AreSeveral()) {
        auto const last = StampAt(file, -1, std::max(avio_size(file.pb) - kStretch, parts_.back().position));
        near_end_ = last ? last->time + parts_.back().shift : parts_.back().begin;
    }
    GoTo(file, 0);
}

const Recordings::Part& Recordings::PartAt(int64_t position) const
{
    return *(std::ranges::upper_bound(parts_, position, {}, &Part::position) - 1);
}

void Recordings::Place(AVPacket& packet, const AVStream& stream)
{
    if (!AreSeveral())
        return;
    // A packet without a position begins within the one before it.
    positions_.resize(std::max<size_t>(positions_.size(), packet.stream_index + 1));
    int64_t& position = positions_[packet.stream_index];
    if (packet.pos >= 0)
        position = packet.pos;
    auto const shift = std::llround(PartAt(position).shift * stream.time_base.den / (1000.0 * stream.time_base.num));
    for (int64_t* const stamp : {&packet.pts, &packet.dts}) {
        if (*stamp != AV_NOPTS_VALUE)
            *stamp += shift;
    }
}

void Recordings::Seek(AVFormatContext& file, int stream, double time) const
{
    auto const after = std::ranges::upper_bound(parts_, time, {}, &Part::begin);
    const Part& part = *(after - 1);
    int64_t const end = after == parts_.end() ? avio_size(file.pb) : after->position;
    int64_t place = part.position;
    for (int64_t behind = end; behind - place > kStretch;) {
        int64_t const middle = place + (behind - place) / 2;
        auto const stamp = StampAt(file, stream, middle);
        if (stamp && stamp->position < end && stamp->time + part.shift <= time)
            place = stamp->position;
        else
            behind = middle;
    }
    GoTo(file, place);
    PacketHandle const packet = NewPacket();
    for (auto stamp = ReadStamp(file, stream, *packet, end); stamp && stamp->time + part.shift <= time;
        stamp = ReadStamp(file, stream, *packet, end))
        place = stamp->position;
    GoTo(file, place);
}

}
