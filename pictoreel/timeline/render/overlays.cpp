// Pictures in the picture, and music.

#include "xml_builder.h"

#include "platform/base/numbers.h"

#include <algorithm>
#include <cmath>
#include <functional>

using namespace TimeLineEditing;
namespace names = vidoshift::names;

namespace {

// The kind of object that a line holds, taken from what its GetFirstObject points to.
template <class Line>
using ObjectOf = std::remove_pointer_t<decltype(std::declval<Line>().GetFirstObject())>;

// Every object of the lines that are enabled.
template <class Line>
void ForEachObject(const LinesGroup<Line, BaseSourceLinesGroup>& group, std::function<void(ObjectOf<Line>&)> write)
{
    // Looks at the lines' own switches; whether the group as a whole is enabled is for the caller
    // to check.
    for (int i = 0; i < group.GetLineCount(); i++) {
        Line& line = *group.GetLine(i);
        if (!line.IsEnabled())
            continue;
        for (auto* object = line.GetFirstObject(); object; object = line.GetNextObject(object))
            write(*object);
    }
}

// An overlay is still drawn at its end time. Where the next one of its line begins then, as behind a cut, the moment
// belongs to that one alone.
double LastMomentOf(const PipLineObject& object)
{
    const BaseLineObject* const next = object.GetLine()->GetNextObject(&object);
    bool const is_followed = next && next->GetBegin() == object.GetEnd();
    // The step is to the nearest smaller double: if one overlay ends at 2000 and the next begins
    // at 2000, the first gets the last value below 2000, and no moment shows both.
    return is_followed ? std::nextafter(object.GetEnd(), -HUGE_VAL) : object.GetEnd();
}

// Half the chroma lines need an even size, and nothing smaller than a block can be shown.
int32_t EvenSize(double size)
{
    // Cuts off the fraction, then rounds down to even: 213.3 becomes 212, and 1.5 becomes 2
    // through the lower bound.
    return std::max(2, static_cast<int32_t>(size) / 2 * 2);
}

// Each number of a list comes behind a blank.
std::string WithoutFirstBlank(const std::string& list)
{
    // The list must not be empty, or substr throws. The callers have added at least one number by
    // then.
    return list.substr(1);
}

// A path through the picture: its knots in time, and the points of the curves between them. That some lists begin with
// a blank belongs to their format.
class PathText {
public:
    PathText(double duration, double width, double height) : duration_(duration), width_(width), height_(height) { }

    // Times come in as shares of the overlay, from 0 to 1: 0.25 of 4000 ms is written as 1000.
    void AddTime(double share) { times += ' ' + base::ToFixed(share * duration_, 6); }
    void AddPoint(const Structures::POINTD& place)
    {
        // Places are shares of the picture, too: x = 0.5 in a width of 720 gives pixel 360.
        // Fractions of a pixel are cut off.
        for (double const pixel : {width_ * place.x, height_ * place.y})
            points += ' ' + std::to_string(static_cast<int32_t>(pixel));
    }
    // One more curve that stays where it is.
    void Hold(const Structures::POINTD& place)
    {
        // A further cubic curve takes three points, two for control and its end; its start is the
        // end of the curve before.
        for (int i = 0; i < 3; i++)
            AddPoint(place);
    }

    std::string times;
    std::string points;

private:
    double duration_, width_, height_;
};

// Keeps the two lists in step: n times go with 3 * (n - 1) + 1 points. Knots at 0.25 and 1 give
// the times 0, 0.25 and 1. Their points are three to hold the first place, that place itself, its
// control2, the control1 of the second knot and its position, so 7 in all.
void WritePath(XML::XMLNodeWrapper setting, const Trajectory& trajectory, PathText path)
{
    int const count = trajectory.GetCount();
    // Without knots, the path is one curve from 0 to 1 that rests at the static position.
    if (count == 0) {
        TrajectoryPoint const still = trajectory.GetStatic();
        path.AddTime(0);
        path.AddTime(1);
        path.AddPoint(still.position);
        path.Hold(still.position);
    }
    for (int i = 0; i < count; i++) {
        auto const& [time, point] = trajectory.GetPoint(i);
        // A path that begins late waits at its first place, so that the times still start at 0.
        if (i == 0 && time > 0) {
            path.AddTime(0);
            path.Hold(point.position);
        }
        path.AddTime(time);
        // control1 leads into a knot and control2 out of it, so the first knot has no use for the
        // one and the last none for the other.
        if (i > 0)
            path.AddPoint(point.control1);
        path.AddPoint(point.position);
        if (i < count - 1) {
            path.AddPoint(point.control2);
        } else if (time < 1) {
            path.AddTime(1);
            path.Hold(point.position);
        }
    }
    // The lists differ in their blank: without knots, the times lose it and the points keep it;
    // when the path waits at its first place, both lose it; otherwise both keep it.
    bool const held_at_first = count > 0 && trajectory.GetPoint(0).time > 0;
    XML::XMLNodeWrapper curve = setting.AddChild(names::CubicBezierCurve);
    curve.SetAttribute(names::Time, count == 0 || held_at_first ? WithoutFirstBlank(path.times) : path.times);
    curve.SetAttribute(names::Points, held_at_first ? WithoutFirstBlank(path.points) : path.points);
}

// Pairs of time and value over the whole overlay.
std::string Units(
    const Trajectory& trajectory, double duration, double value_without_points, double TrajectoryPoint::* value)
{
    // Follows one member of the points, angle or scale, and extends its first and last values to
    // the ends of the overlay. Over 4000 ms, the values 10 at 0.25 and 20 at 0.75 give the pairs 0
    // 10, 1000 10, 3000 20 and 4000 20.
    std::string units;
    auto const add = [&](double share, double number) {
        units += ' ' + base::ToFixed(share * duration, 6) + ' ' + base::ToFixed(number, 6);
    };
    int const count = trajectory.GetCount();
    if (count == 0) {
        add(0, value_without_points);
        add(1, value_without_points);
        return WithoutFirstBlank(units);
    }
    auto const& first = trajectory.GetPoint(0);
    auto const& last = trajectory.GetPoint(count - 1);
    if (first.time > 0)
        add(0, first.value.*value);
    for (int i = 0; i < count; i++)
        add(trajectory.GetPoint(i).time, trajectory.GetPoint(i).value.*value);
    if (last.time < 1)
        add(1, last.value.*value);
    return first.time > 0 ? WithoutFirstBlank(units) : units;
}

void WriteTransition(XML::XMLNodeWrapper setting, const char* name, const VideoCompose& transition, double time)
{
    // An overlay that comes or goes at once has no transition element.
    if (time <= 0)
        return;
    XML::XMLNodeWrapper element = setting.AddChild(name);
    element.SetAttribute(names::Time, time);
    element.SetAttribute(names::effectid, transition.GetId());
}

constexpr int32_t kColorDistance = 1;
// Used when a trajectory is not of the still type but has no points; the angle then comes from the
// static point instead.
constexpr double kScaleWithoutPoints = 0.5;

}

void XMLBuilder::WritePipGroup(PipLinesGroup& group)
{
    // The group has one volume, which goes to each overlay as its audio weight.
    if (group.IsEnabled())
        ForEachObject(group, [&](PipLineObject& object) { WritePipObject(object, group.GetVolume()); });
}

void XMLBuilder::WritePipObject(PipLineObject& object, int32_t volume)
{
    Node overlay = video_overlays_.AddChild(names::VideoOverlay);
    Node setting = overlay.AddChild(names::OverlaySetting);
    setting.SetAttribute(names::StartTime, object.GetBegin());
    setting.SetAttribute(names::EndTime, LastMomentOf(object));
    if (object.GetLoop())
        setting.SetAttribute(names::Loop, 1);
    setting.SetAttribute(names::AudioWeight, volume);
    WriteOverlaySettings(setting, object);

    Node single_source = overlay.AddChild(names::SingleSource);
    single_source.AddChild(names::VideoSources).AppendCopy(MakeSourceElement(object));
    if (object.GetSource())
        WriteOverlayFormat(single_source.AddChild(names::DestinationFormat), object);
}

// A picture that does not move is made in the size in which it is shown.
void XMLBuilder::WriteOverlayFormat(Node format, PipLineObject& object)
{
    TimeLine& timeline = *object.GetTimeLine();
    // Works on a copy, because the sizes set below must not change the timeline's own format.
    if (auto const video = media::Copy(timeline.GetVideoFormat())) {
        const Trajectory& trajectory = *object.GetTrajectory();
        // A moving overlay keeps the full width, as WriteOverlaySettings writes its scale over
        // time. Using the scale here as well would apply it twice.
        double const width =
            video->Width() * (trajectory.GetType() == Trajectory::kStill ? trajectory.GetStatic().scale : 1);
        // The aspect is that of the picture as seen; the factor below turns it into pixels of the
        // frame. For a still at scale 0.5 in a 4:3 frame of 720 by 480, the width is 360. An
        // aspect of 1.5 gives a height of 240, the factor 4 * 480 / (3 * 720) makes that 213.3,
        // and EvenSize 212.
        double height = width / trajectory.GetAspect();
        if (video->AspectRatioX() > 0 && video->AspectRatioY() > 0 && video->Width() > 0)
            height *=
                double(video->AspectRatioX()) * video->Height() / (double(video->AspectRatioY()) * video->Width());
        video->SetWidth(EvenSize(width));
        video->SetHeight(EvenSize(height));
        video->SetAspectRatioX(0);
        video->SetAspectRatioY(1);
        format.AppendCopy(MediaFormatToXml(video.Get(), names::VideoFormat));
    }
    format.AppendCopy(MediaFormatToXml(timeline.GetAudioFormat().Get(), names::AudioFormat));
}

void XMLBuilder::WriteOverlaySettings(Node setting, PipLineObject& object)
{
    double const duration = object.GetDuration();
    setting.AddChild(names::AlphaTransparency).SetText(std::to_string(object.GetTransparency()));
    // The durations are fractions of the clip: 0.1 of 5000 ms is a transition of 500 ms.
    WriteTransition(
        setting, names::VideoComposeBegin, *object.GetComposeBegin(), object.GetComposeBeginDuration() * duration);
    WriteTransition(
        setting, names::VideoComposeEnd, *object.GetComposeEnd(), object.GetComposeEndDuration() * duration);
    if (const Chromokey& key = *object.GetChromokey(); key.IsEnabled()) {
        Node element = setting.AddChild(names::ChromokeySetting);
        element.SetAttribute(names::Type, kColorDistance);
        element.SetAttribute(names::color, key.GetColor());
        element.SetAttribute(names::threshold, key.GetThreshold());
    }

    auto const video = object.GetTimeLine()->GetVideoFormat();
    // Places are shares of the timeline's picture, so they need its format, and a source without a
    // picture needs no place. Transparency, transitions and chroma key are written before this
    // return.
    if (!video || !object.GetSource() || !object.GetSource()->CreateVideoFormat())
        return;
    const Trajectory& trajectory = *object.GetTrajectory();
    TrajectoryPoint const still = trajectory.GetStatic();
    // A still gets a fixed centre and angle but no scale, which is already part of the size from
    // WriteOverlayFormat.
    if (trajectory.GetType() == Trajectory::kStill) {
        auto const pixel = [](double place) { return std::to_string(static_cast<int32_t>(place)); };
        setting.AddChild(names::centerx).SetText(pixel(video->Width() * still.position.x));
        setting.AddChild(names::centery).SetText(pixel(video->Height() * still.position.y));
        setting.AddChild(names::Rotate).SetAttribute(names::Angle, still.angle);
        return;
    }
    WritePath(setting, trajectory, PathText(duration, video->Width(), video->Height()));
    setting.AddChild(names::Rotate)
        .SetAttribute(names::Units, Units(trajectory, duration, still.angle, &TrajectoryPoint::angle));
    setting.AddChild(names::Scale)
        .SetAttribute(names::Units, Units(trajectory, duration, kScaleWithoutPoints, &TrajectoryPoint::scale));
}

void XMLBuilder::WriteMixGroup(MixLinesGroup& group)
{
    TimeLine& timeline = *group.GetTimeLine();
    if (group.IsEnabled()) {
        Node sources = audio_overlays_.AddChild(names::AudioSources);
        ForEachObject(group, [&](MixLineObject& object) { WriteMixObject(sources, object); });
        // A format is written when at least one object was; the element for the sources is there
        // even if the group's lines are empty.
        if (sources.GetChildCount() > 0)
            audio_overlays_.AddChild(names::DestinationFormat)
                .AppendCopy(MediaFormatToXml(timeline.GetAudioFormat().Get(), names::AudioFormat));
    }
    // Outside the condition: the group's volume is written over the whole timeline even when the
    // group is disabled.
    WriteVolume(audio_overlays_.AddChild(names::AudioTransforms), group.GetVolume(), timeline.GetDuration());
}

void XMLBuilder::WriteMixObject(Node sources, BaseSourceLineObject& object)
{
    Node element = sources.AddChild(names::AudioSource);
    element.SetAttribute(names::StartTime, object.GetBegin());
    element.SetAttribute(names::Duration, object.GetDuration());
    // Muted music stays in the document with an amplification of 0.
    if (object.GetMute())
        element.SetAttribute(names::Amplify, 0);

    // An object whose source is not a file keeps its time and transforms, but has no element that
    // names a source.
    if (auto* const source = dynamic_cast<AudioSource*>(object.GetSource())) {
        Node file = element.AddChild(names::Source);
        file.SetAttribute(names::FilePath, source->GetFileName());
        file.SetAttribute(names::PlayOffset, object.GetPlayOffset());
        file.SetAttribute(names::Speed, object.GetSpeed());
    }
    WriteAudioTransforms(element, object);
}
