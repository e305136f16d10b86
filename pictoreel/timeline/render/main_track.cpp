// The main track: slides, clips and colours laid end to end, with transitions where two of them overlap.

#include "xml_builder.h"

using namespace TimeLineEditing;
namespace names = vidoshift::names;

namespace {

// Times closer than this are one.
constexpr double kToleranceMs = 0.001;
// An overlap below this gets no transition element.
constexpr double kShortestTransitionMs = 1;

void WriteFileSource(XML::XMLNodeWrapper element, const AudioSource& source, const BaseSourceLineObject& object)
{
    bool const silent = object.GetMute();
    element.SetAttribute(names::FilePath, source.GetFileName());
    // A track of -1 stands for none, so a muted clip keeps its file but names no audio track.
    element.SetAttribute(names::AudioTrack, silent ? -1 : source.GetAudioTrack());
    element.SetAttribute(names::StartTime, source.GetBegin());
    element.SetAttribute(names::EndTime, source.GetEnd());
    element.SetAttribute(names::Speed, object.GetSpeed());

    // A file without pictures gets -1 for its video and subpicture tracks, and neither crop scale
    // nor resize type.
    auto* const video = dynamic_cast<const VideoSource*>(&source);
    // Begin and end name the passage of the file, which cannot tell how long a loop goes on. That
    // takes the duration, and the offset says where in the passage it starts.
    if (object.GetLoop()) {
        element.SetAttribute(names::Loop, 1);
        element.SetAttribute(names::PlayOffset, object.GetLoopBegin(true));
        element.SetAttribute(names::Duration, object.GetDuration());
    }

    element.SetAttribute(names::VideoTrack, video ? video->GetVideoTrack() : -1);
    element.SetAttribute(names::SPTrack, video ? video->GetSubpictureTrack() : -1);
    if (!video)
        return;
    element.SetAttribute(names::CropScale, video->GetCropScale());
    // An object that is in no line has no timeline to ask, and gets resize type 1.
    TimeLine* const timeline = object.GetLine() ? object.GetLine()->GetTimeLine() : nullptr;
    element.SetAttribute(names::ResizeType, timeline ? timeline->GetResizeType() : 1);
}

void WriteImageSource(XML::XMLNodeWrapper element, const ImageSource& source, double duration)
{
    element.SetAttribute(names::FilePath, source.GetFileName());
    element.SetAttribute(names::Duration, duration);
    element.SetAttribute(names::BackColor, source.GetBackColor());
    element.SetAttribute(names::ResizeType, 1);
    Structures::RECTD const crop = source.GetRect();
    // An empty or reversed rectangle means no crop, so the four attributes are left out together.
    if (crop.right - crop.left <= 0 || crop.bottom - crop.top <= 0)
        return;
    element.SetAttribute(names::CropLeft, static_cast<int32_t>(crop.left));
    element.SetAttribute(names::CropTop, static_cast<int32_t>(crop.top));
    element.SetAttribute(names::CropWidth, static_cast<int32_t>(crop.right - crop.left));
    element.SetAttribute(names::CropHeight, static_cast<int32_t>(crop.bottom - crop.top));
}

XML::XMLNodeWrapper MakeColorElement(int32_t color, double duration)
{
    auto element = XML::XMLDocumentWrapper::CreateNode(names::ColorSource);
    element.SetAttribute(names::Color, color);
    element.SetAttribute(names::Duration, duration);
    return element;
}

// At a low speed, a clip of a few milliseconds may use none of its file.
bool PlaysNothing(const BaseSourceLineObject& clip, const AudioSource& file)
{
    return clip.GetDuration() <= 0 || file.GetEnd() <= file.GetBegin();
}

}

// Walks the line in time order and compares each begin with the end of the last object written.
// After a clip from 0 to 5000, one that begins at 6000 gives a gap of 1000, which a filler covers;
// one that begins at 4000 gives -1000, a transition of 1000 ms with the effects of the earlier
// clip.
void XMLBuilder::WriteVideoSources(SourceLine& line)
{
    double end = 0;
    SourceLineObject* previous = nullptr;
    for (auto* object = line.GetFirstObject(); object; object = line.GetNextObject(object)) {
        Node const element = MakeSourceElement(*object);
        // An object without an element changes neither end nor previous, so the time it would have
        // taken counts as a gap before the next one and is filled.
        if (element.IsNull())
            continue;
        double const gap = object->GetBegin() - end;
        if (gap > kToleranceMs)
            WriteFiller(gap);
        else if (previous)
            video_sources_.AppendCopy(MakeComposeElement(*previous, -gap));
        video_sources_.AppendCopy(element);
        // Set to this object's own end, from which the next gap and the filler after the last
        // object are measured.
        end = object->GetEnd();
        previous = object;
    }
    // Music or overlays may last longer than the pictures.
    if (TimeLine* const timeline = line.GetTimeLine(); timeline && timeline->GetDuration() - end > kToleranceMs)
        WriteFiller(timeline->GetDuration() - end);
}

void XMLBuilder::WriteFiller(double duration)
{
    video_sources_.AppendCopy(MakeColorElement(0, duration));
}

XML::XMLNodeWrapper XMLBuilder::MakeComposeElement(SourceLineObject& object, double time)
{
    // Clips that just touch come here too, with a time near 0, and get an empty node.
    if (time < kShortestTransitionMs)
        return {};
    Node element = XML::XMLDocumentWrapper::CreateNode(names::VideoCompose);
    element.SetAttribute(names::Time, time);
    element.SetAttribute(names::effectid, object.GetVideoCompose()->GetId());
    element.SetAttribute(names::AudioEffectID, object.GetAudioCompose()->GetId());
    return element;
}

// Serves the main track and the overlays alike. The node is empty when the object has no source,
// one of an unknown kind, or a file of which nothing would play.
XML::XMLNodeWrapper XMLBuilder::MakeSourceElement(BaseSourceLineObject& object)
{
    Node element;
    Source* const source = object.GetSource();
    // Clips with pictures take this branch as well; WriteFileSource finds out whether the file is
    // a VideoSource.
    if (auto* const file = dynamic_cast<AudioSource*>(source)) {
        // The conversion server refuses a whole album for one empty clip.
        if (PlaysNothing(object, *file))
            return {};
        element = XML::XMLDocumentWrapper::CreateNode(names::VideoSource);
        WriteFileSource(element, *file, object);
    } else if (auto* const color = dynamic_cast<ColorSource*>(source)) {
        element = MakeColorElement(color->GetColor(), object.GetDuration());
    } else if (auto* const image = dynamic_cast<ImageSource*>(source)) {
        element = XML::XMLDocumentWrapper::CreateNode(names::ImageSource);
        WriteImageSource(element, *image, object.GetDuration());
    } else {
        return {};
    }
    // Comes after the choice of source, so that files, colours and images all get their
    // transforms.
    WriteObjectTransforms(element, object);
    return element;
}
