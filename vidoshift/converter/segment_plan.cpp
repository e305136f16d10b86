#include "segment_plan.h"

#include "platform/base/threads.h"
#include "platform/com/server.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace vidoshift::UniversalConverter {
namespace {

constexpr double kSegmentMs = 60'000;
// A shorter remainder is added to the last segment.
constexpr double kShortestSegmentMs = 30'000;
constexpr double kShortGroupMs = 600;
// The frames in a group of pictures. Each but the first begins with two that are shown before its key frame.
constexpr int32_t kGroup = 15;
constexpr int32_t kFirstGroup = kGroup - 2;

// Each segment of clips begins with a little work of its own, and looks anew for the best quality.
constexpr double kShortestClipSegmentMs = 2'000;
// What all encoders may take together, and what one takes: the pictures that its decoder keeps, and its own. A
// transition decodes two clips.
constexpr double kEncodersMemory = 560e6;
constexpr double kPicturesKept = 14;
constexpr double kDecodersWithTransitions = 1.5;
constexpr double kEncoderMemory = 20e6;
// A decoder keeps a picture for each thread and about so many besides.
constexpr double kPicturesBesides = 8;
constexpr int32_t kLeastThreads = 2;

double FrameAt(double time, double frame_rate)
{
    return std::ceil(time * frame_rate / 1000 - 0.01) * 1000 / frame_rate;
}

double NearestFrame(double time, double frame_rate)
{
    return std::round(time * frame_rate / 1000) * 1000 / frame_rate;
}

// A disc can't begin a chapter in a group of pictures that is as short as that.
const double* ChapterNear(double time, const std::vector<double>& chapters)
{
    auto const near =
        std::ranges::find_if(chapters, [&](double chapter) { return std::abs(chapter - time) < kShortGroupMs; });
    return near == chapters.end() ? nullptr : &*near;
}

// Where a segment of pictures ends that starts there: after about a minute, so that its groups of pictures are full. A
// chapter close by takes the cut.
double PictureSegmentEnd(double start, double frame_rate, const std::vector<double>& chapters)
{
    int32_t const frames = std::max(static_cast<int32_t>(frame_rate * kSegmentMs / 1000), 1);
    int32_t const whole_groups =
        frames <= kFirstGroup ? frames : (frames - kFirstGroup) / kGroup * kGroup + kFirstGroup;
    double const end = start + whole_groups * 1000 / frame_rate;
    const double* const chapter = ChapterNear(end, chapters);
    return chapter ? NearestFrame(*chapter, frame_rate) : end;
}

// What a clip's reader answers, once it has the clip's track; nothing when the clip cannot be read.
template <class Answer>
Answer Ask(Answer (IVideoFile3::*question)(), const CVideoFileSourceSetting& clip, IKIVVideoFilesCache& cache)
{
    ComPtr<IUnknown> lent;
    if (cache.LockVideoFile(com::Bstr(clip.path).Get(), lent.Out()) != S_OK || !lent)
        return {};
    Answer answer{};
    if (auto const reader = lent.As<IVideoFile3>()) {
        reader->SetVideoTrackNumber(clip.video_track);
        answer = (reader.Get()->*question)();
    }
    cache.UnlockVideoFile(lent.Get());
    return answer;
}

// In bytes, as decoders keep it; 0 without clips.
double LargestPicture(const CVideoSourceSettingArray& items, IKIVVideoFilesCache& cache)
{
    double largest = 0;
    for (int i = 0; i < items.GetCount(); i++) {
        auto const clip = dynamic_cast<const CVideoFileSourceSetting*>(items.GetItem(i));
        if (clip && clip->video_track != -1)
            largest = std::max(largest, double(Ask(&IVideoFile3::DecodedSize, *clip, cache)));
    }
    return largest;
}

bool HasTransitions(const CVideoSourceSettingArray& items)
{
    for (int i = 0; i < items.GetCount(); i++) {
        if (dynamic_cast<const CComposeSourceSetting*>(items.GetItem(i)))
            return true;
    }
    return false;
}

// Where a segment can begin without much decoding in vain, in order.
std::vector<double> FindPlaces(const CVideoSourceSettingArray& items, double length, IKIVVideoFilesCache& cache)
{
    std::vector<double> places;
    for (int i = 0; i < items.GetCount(); i++) {
        const IVideoSourceSetting& item = *items.GetItem(i);
        // A segment that begins with a transition would have to decode two clips.
        if (dynamic_cast<const CComposeSourceSetting*>(&item))
            continue;
        places.push_back(item.start);
        if (item.duration < length)
            continue;
        auto const clip = dynamic_cast<const CVideoFileSourceSetting*>(&item);
        // In the file's own time; none when they lie so close that any time will do.
        auto const key_frames = clip && clip->video_track != -1 && !clip->Loops()
            ? Ask(&IVideoFile3::KeyFrames, *clip, cache)
            : std::vector<double>();
        if (key_frames.empty()) {
            for (double time = length; time < item.duration; time += length)
                places.push_back(item.start + time);
        }
        // What a transition before it plays of a clip is not counted to the item.
        auto const transition = dynamic_cast<const CComposeSourceSetting*>(items.GetItem(i - 1));
        double const begin = item.start - (transition ? transition->duration : 0);
        for (double const time : key_frames) {
            double const place = begin + (time - clip->start_time) / clip->speed;
            if (place > item.start && place < item.start + item.duration)
                places.push_back(place);
        }
    }
    return places;
}

// Segments become shorter towards the end, so that all encoders end at about the same time.
double ClipSegmentLength(double left, int32_t encoders)
{
    return std::clamp(left / (2 * encoders), kShortestClipSegmentMs, kSegmentMs);
}

// The chosen places, one segment apart or a little more.
std::vector<double> ChooseCuts(const std::vector<double>& places, double duration, int32_t encoders, double frame_rate,
    const std::vector<double>& chapters)
{
    std::vector<double> ends;
    double last = 0;
    for (double const place : places) {
        const double* const chapter = ChapterNear(place, chapters);
        double const end = chapter ? NearestFrame(*chapter, frame_rate) : FrameAt(place, frame_rate);
        if (end >= last + ClipSegmentLength(duration - last, encoders) && end < duration - kShortestClipSegmentMs / 2)
            ends.push_back(last = end);
    }
    ends.push_back(duration);
    return ends;
}

}

int32_t ProcessorCount()
{
    return std::max(1, std::popcount(base::ProcessorsOfProcess()));
}

SegmentPlan PlanPictures(const Job& job, double duration, double frame_rate)
{
    SegmentPlan plan{.encoders = ProcessorCount()};
    double end = 0;
    while (end < duration - 0.001) {
        end = PictureSegmentEnd(end, frame_rate, job.settings->destination->chapters);
        if (duration - kShortestSegmentMs < end)
            end = duration;
        plan.ends.push_back(end);
    }
    return plan;
}

std::optional<SegmentPlan> PlanClips(const Job& job, double frame_rate)
{
    if (frame_rate < 0.001)
        frame_rate = 25;
    // Other encoders need long stretches to divide their bits well.
    if (media::CodecOf(*job.settings->destination->video) != media::kMpegVideo)
        return std::nullopt;
    CVideoSourceSettingArray items = job.settings->composition->main->settings;
    auto const cache = job.video_files ? job.video_files : com::Create<CKIVVideoFilesCacheClass>();
    const auto& format = job.settings->composition->main->video_format;
    if (!cache || !format || items.ProbeFiles(*cache, *format, [](int32_t, bool&) { }) != S_OK)
        return std::nullopt;
    double const picture_size = LargestPicture(items, *cache);
    if (picture_size == 0)
        return std::nullopt;

    int32_t const processors = ProcessorCount();
    double const duration = items.UpdateStartTimes();
    double const decoders = HasTransitions(items) ? kDecodersWithTransitions : 1;
    auto const affordable =
        static_cast<int32_t>(kEncodersMemory / (decoders * picture_size * kPicturesKept + kEncoderMemory));
    SegmentPlan plan;
    // Each also has a thread that only encodes.
    plan.encoders = std::clamp(affordable, 1, (3 * processors + 3) / 4);
    plan.ends = ChooseCuts(FindPlaces(items, kShortestClipSegmentMs, *cache), duration, plan.encoders, frame_rate,
        job.settings->destination->chapters);
    plan.encoders = std::min(plan.encoders, static_cast<int32_t>(plan.ends.size()));
    // Threads of one decoder wait for each other, so there are half as many again as processors.
    auto const useful = static_cast<int32_t>(std::ceil(1.5 * processors / (decoders * plan.encoders)));
    double const pictures = kEncodersMemory / (std::ceil(decoders) * plan.encoders * picture_size);
    plan.decoder_threads = std::min(useful, std::max(static_cast<int32_t>(pictures - kPicturesBesides), kLeastThreads));
    plan.saves_memory = plan.decoder_threads < useful;
    return plan;
}

}
