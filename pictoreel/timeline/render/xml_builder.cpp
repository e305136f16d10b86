#include "xml_builder.h"

#include "platform/com/server.h"

#include <vector>

using namespace TimeLineEditing;
namespace names = vidoshift::names;

namespace {

// The same settings as a format of the plain class.
template <class Coclass, class Format>
ComPtr<Format> Plain(const ComPtr<Format>& format)
{
    auto plain = com::Create<Coclass>();
    if (!plain)
        KIVUTILS::ReportAssertion("intf != 0");
    else
        plain->Assign(format.Get());
    return plain;
}

// A lock is for the user; what moves along with the slides shall do so.
void Unlock(TimeLine& timeline)
{
    timeline.GetSourceLine()->SetLocked(false);
    for (BaseGroup* group : std::initializer_list<BaseGroup*>{timeline.GetVideoEffectGroup(), timeline.GetTextGroup(),
             timeline.GetAudioEffectGroup(), timeline.GetPipGroup(), timeline.GetMixGroup()}) {
        for (int i = 0; i < group->GetLineCount(); i++)
            group->GetLine(i)->SetLocked(false);
    }
}

// What an album shows is what remains when the marked times are cut out of a copy.
std::unique_ptr<TimeLine> WithoutDeletions(const TimeLine& timeline)
{
    auto copy = timeline.Clone();
    SourceLine& slides = *copy->GetSourceLine();
    Unlock(*copy);
    std::vector<std::pair<double, double>> cuts;
    for (auto* cut = copy->GetDeletionLine()->GetFirstObject(); cut; cut = copy->GetDeletionLine()->GetNextObject(cut))
        cuts.emplace_back(cut->GetBegin(), cut->GetDuration());
    // From the last to the first, so that a cut does not shift those still to come.
    for (auto cut = cuts.rbegin(); cut != cuts.rend(); ++cut)
        slides.RemoveTime(cut->first, cut->second);
    return copy;
}

}

bool XMLBuilder::BuildTimeLineXml(TimeLine* timeline, std::string& text)
{
    if (!timeline)
        return false;
    CreateSkeleton();
    DeletionLine& deletions = *timeline->GetDeletionLine();
    if (deletions.IsEnabled() && !deletions.IsEmpty())
        WriteTimeLine(*WithoutDeletions(*timeline));
    else
        WriteTimeLine(*timeline);
    return Finish(text);
}

bool XMLBuilder::BuildSourceXml(BaseSourceLineObject* object, std::string& text)
{
    if (!object)
        return false;
    CreateSkeleton();
    if (video_sources_.AppendCopy(MakeSourceElement(*object)).IsNull())
        return false;
    if (TimeLine* const timeline = object->GetTimeLine())
        WriteDestinationFormat(timeline->GetVideoFormat(), timeline->GetAudioFormat());
    else
        WriteDestinationFormat(object->GetSource()->CreateVideoFormat(), object->GetSource()->CreateAudioFormat());
    return Finish(text);
}

bool XMLBuilder::BuildSourceLineXml(SourceLine* line, std::string& text)
{
    if (!line)
        return false;
    CreateSkeleton();
    WriteVideoSources(*line);
    TimeLine* const timeline = line->GetTimeLine();
    WriteDestinationFormat(
        timeline ? timeline->GetVideoFormat() : nullptr, timeline ? timeline->GetAudioFormat() : nullptr);
    return Finish(text);
}

void XMLBuilder::CreateSkeleton()
{
    document_.Clear();
    Node root = document_.CreateRoot(names::MultiSource);
    Node single_source = root.AddChild(names::SingleSource);
    video_sources_ = single_source.AddChild(names::VideoSources);
    destination_format_ = single_source.AddChild(names::DestinationFormat);
    video_transforms_ = single_source.AddChild(names::VideoTransforms);
    audio_transforms_ = single_source.AddChild(names::AudioTransforms);
    video_overlays_ = root.AddChild(names::VideoOverlays);
    audio_overlays_ = root.AddChild(names::AudioOverlays);
}

bool XMLBuilder::Finish(std::string& text)
{
    document_.RemoveEmptyNodes();
    return document_.GetXml(text);
}

void XMLBuilder::WriteTimeLine(TimeLine& timeline)
{
    WriteVideoSources(*timeline.GetSourceLine());
    WriteVolume(audio_transforms_, timeline.GetSourceLine()->GetVolume(), timeline.GetDuration());
    WriteEffectGroup(video_transforms_, *timeline.GetVideoEffectGroup());
    WriteEffectGroup(video_transforms_, *timeline.GetTextGroup());
    WriteEffectGroup(audio_transforms_, *timeline.GetAudioEffectGroup());
    WritePipGroup(*timeline.GetPipGroup());
    WriteMixGroup(*timeline.GetMixGroup());
    WriteDestinationFormat(timeline.GetVideoFormat(), timeline.GetAudioFormat());
}

void XMLBuilder::WriteDestinationFormat(const ComPtr<IKIVVideoFormat>& video, const ComPtr<IKIVAudioFormat>& audio)
{
    destination_format_.AppendCopy(MediaFormatToXml(Plain<CKIVVideoFormat>(video).Get(), names::VideoFormat));
    destination_format_.AppendCopy(MediaFormatToXml(Plain<CKIVAudioFormat>(audio).Get(), names::AudioFormat));
}
