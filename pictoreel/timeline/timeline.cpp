#include "timeline.h"

#include "media_formats.h"
#include "pictoreel/timeline/data/fields.h"
#include "render/xml_builder.h"

#include <algorithm>

namespace TimeLineEditing {

TimeLine::TimeLine()
{
    source_group_.AddLine();
    deletion_group_.AddLine();
}

TimeLine::~TimeLine()
{
    // Everything goes while receivers can still be told; nothing need move along any more.
    time_binding_ = false;
    // A destructor's body runs before the members are destroyed, so dispatcher_ and the groups
    // still exist here.
    for (BaseGroup* group : std::initializer_list<BaseGroup*>{&source_group_, &deletion_group_, &video_effect_group_,
             &text_group_, &audio_effect_group_, &pip_group_, &mix_group_})
        group->RemoveAllLines();
    markers_.RemoveAllMarkers();
}

double TimeLine::GetDuration() const
{
    double duration = 0;
    // The deletion group is left out: it holds times that the render skips, not content.
    for (const BaseGroup* group : std::initializer_list<const BaseGroup*>{
             &source_group_, &video_effect_group_, &text_group_, &audio_effect_group_, &pip_group_, &mix_group_}) {
        for (int i = 0; i < group->GetLineCount(); i++) {
            // Asking only the last object relies on it ending latest in its line. Lines that end
            // at 4000 and 6500 give 6500; a timeline without objects gives 0.
            if (BaseLineObject* const last = group->GetLine(i)->GetLastObject())
                duration = std::max(duration, last->GetEnd());
        }
    }
    return duration;
}

void TimeLine::Reset()
{
    Update([&] {
        markers_.RemoveAllMarkers();
        for (BaseGroup* group : std::initializer_list<BaseGroup*>{
                 &video_effect_group_, &text_group_, &audio_effect_group_, &pip_group_, &mix_group_})
            group->Reset();
        GetDeletionLine()->Reset();
        GetSourceLine()->Reset();
    });
}

std::unique_ptr<TimeLine> TimeLine::Clone() const
{
    auto clone = std::make_unique<TimeLine>();
    clone->CopyFrom(*this);
    return clone;
}

bool TimeLine::ExportXml(std::string& text)
{
    return XMLBuilder().BuildTimeLineXml(this, text);
}

bool TimeLine::Save(XML::XMLNodeWrapper node) const
{
    node.SetAttribute(tags::version, 1.0);
    return SaveState(node);
}

bool TimeLine::SaveState(XML::XMLNodeWrapper node) const
{
    if (!TimeLineDataObject::SaveState(node))
        return false;
    source_group_.SaveState(node.AddChild(tags::SourceGroup));
    deletion_group_.SaveState(node.AddChild(tags::DeletionGroup));
    video_effect_group_.SaveState(node.AddChild(tags::VideoEffectGroup));
    text_group_.SaveState(node.AddChild(tags::TextGroup));
    audio_effect_group_.SaveState(node.AddChild(tags::AudioEffectGroup));
    pip_group_.SaveState(node.AddChild(tags::PipGroup));
    mix_group_.SaveState(node.AddChild(tags::MixGroup));
    markers_.SaveState(node.AddChild(tags::Markers));
    node.AppendCopy(MediaFormatToXml(video_format_.Get(), tags::VideoFormat));
    node.AppendCopy(MediaFormatToXml(audio_format_.Get(), tags::AudioFormat));
    SaveField save(node);
    save(tags::timebinding, time_binding_);
    save(tags::resizetype, resize_type_);
    return true;
}

bool TimeLine::LoadState(const XML::XMLNodeWrapper& node)
{
    // Comes before Reset, so a null node leaves the present contents alone.
    if (node.IsNull())
        return false;
    Reset();
    TimeLineDataObject::LoadState(node);

    // Only the main lines of these two groups are kept in a project.
    auto const main_line = [](const XML::XMLNodeWrapper& group) {
        return group.GetChildByName(tags::Lines).GetChildByName(tags::Line);
    };
    XML::XMLNodeWrapper const source_group = node.GetChildByName(tags::SourceGroup);
    GetSourceLine()->LoadState(main_line(source_group));
    std::string volume;
    // Only the group's main line is loaded above, so its volume is read separately. A value of 80
    // sets 80, text that begins with no number sets 100, and without the attribute no volume is
    // set.
    if (source_group.GetAttribute(tags::volume, volume))
        source_group_.SetVolume(XML::GetIntAttribute(source_group, tags::volume, 100));
    GetDeletionLine()->LoadState(main_line(node.GetChildByName(tags::DeletionGroup)));

    video_effect_group_.LoadState(node.GetChildByName(tags::VideoEffectGroup));
    text_group_.LoadState(node.GetChildByName(tags::TextGroup));
    audio_effect_group_.LoadState(node.GetChildByName(tags::AudioEffectGroup));
    pip_group_.LoadState(node.GetChildByName(tags::PipGroup));
    mix_group_.LoadState(node.GetChildByName(tags::MixGroup));
    markers_.LoadState(node.GetChildByName(tags::Markers));

    // Reset leaves the formats as they were, so both are assigned anew here.
    video_format_ = MediaFormatFromXml(node.GetChildByName(tags::VideoFormat)).As<IKIVVideoFormat>();
    audio_format_ = MediaFormatFromXml(node.GetChildByName(tags::AudioFormat)).As<IKIVAudioFormat>();
    LoadField const load(node);
    load(tags::timebinding, time_binding_);
    load(tags::resizetype, resize_type_);
    return true;
}

}
