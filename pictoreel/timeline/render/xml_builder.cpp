/*
 * Builds a document in three steps: CreateSkeleton lays out the empty sections and keeps their
 * nodes in members, the Write methods fill them through those members, and Finish drops what
 * stayed empty and gives the text. The nodes belong to the current document, so the skeleton has
 * to come first in each build. For a whole album, the marked cuts are first joined by CutsOf and
 * then carried out in a copy, and the copy is what gets written.
 */
#include "xml_builder.h"

#include "platform/com/server.h"

#include <algorithm>
#include <ranges>

using namespace TimeLineEditing;
namespace names = vidoshift::names;

namespace {

// The same settings as a format of the plain class.
template <class Coclass, class Format>
ComPtr<Format> Plain(const ComPtr<Format>& format)
{
    auto plain = com::Create<Coclass>();
    // A failed creation is reported and null is returned, so the callers pass a null format on.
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

// What an album shows is what remains when the cuts are made in a copy.
std::unique_ptr<TimeLine> WithoutCuts(const TimeLine& timeline, const auto& cuts)
{
    // The cuts are real edits, so they must not touch the user's timeline. The other lines follow
    // them through SourceLine::ShiftBoundLines, which does nothing while the time binding is off.
    auto copy = timeline.Clone();
    // This has to come before the cuts, because SourceLine::RemoveTime refuses to work on a locked
    // line.
    Unlock(*copy);
    // From the last to the first, so that a cut does not shift those still to come.
    for (auto& cut : std::views::reverse(cuts))
        copy->GetSourceLine()->RemoveTime(cut.begin, cut.end - cut.begin);
    return copy;
}

}

// Relies on the line giving its spans in order of their begin. Spans 1000 to 3000, 2000 to 2500
// and 3000 to 4000 become one cut from 1000 to 4000; the maximum keeps the short second span from
// pulling the end back to 2500.
std::vector<XMLBuilder::Cut> XMLBuilder::CutsOf(const TimeLine& timeline)
{
    const DeletionLine& deletions = *timeline.GetDeletionLine();
    std::vector<Cut> cuts;
    if (!deletions.IsEnabled())
        return cuts;
    for (auto* span = deletions.GetFirstObject(); span; span = deletions.GetNextObject(span)) {
        if (!cuts.empty() && span->GetBegin() <= cuts.back().end)
            cuts.back().end = std::max(cuts.back().end, span->GetEnd());
        else
            cuts.push_back({span->GetBegin(), span->GetEnd()});
    }
    return cuts;
}

bool XMLBuilder::BuildTimeLineXml(TimeLine* timeline, std::string& text)
{
    if (!timeline)
        return false;
    CreateSkeleton();
    std::vector<Cut> const cuts = CutsOf(*timeline);
    // The copy lives only until this statement ends, so nothing that WriteTimeLine stores may
    // refer to it.
    WriteTimeLine(cuts.empty() ? *timeline : *WithoutCuts(*timeline, cuts));
    return Finish(text);
}

bool XMLBuilder::BuildSourceXml(BaseSourceLineObject* object, std::string& text)
{
    if (!object)
        return false;
    CreateSkeleton();
    if (video_sources_.AppendCopy(MakeSourceElement(*object)).IsNull())
        return false;
    // A clip on a timeline is written in the album's formats, one that stands alone in those of
    // its source.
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

// Clearing first lets one builder write several documents in turn. The order in which the sections
// are added here is their order in the text.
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

// Sections without content are removed here, so the member nodes must not be written to
// afterwards.
bool XMLBuilder::Finish(std::string& text)
{
    document_.RemoveEmptyNodes();
    return document_.GetXml(text);
}

void XMLBuilder::WriteTimeLine(TimeLine& timeline)
{
    WriteVideoSources(*timeline.GetSourceLine());
    // The main track's volume goes ahead of the audio effect lines in the same section and spans
    // the whole album.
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
