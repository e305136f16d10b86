#pragma once

#include "group.h"
#include "line_kinds.h"
#include "marker.h"
#include "source_line.h"

namespace TimeLineEditing {

using SourceLinesGroup = LinesGroup<SourceLine, BaseSourceLinesGroup>;
using DeletionLinesGroup = LinesGroup<DeletionLine, BaseGroup>;
using EffectLinesGroup = LinesGroup<EffectLine, BaseGroup>;
using PipLinesGroup = LinesGroup<PipLine, BaseSourceLinesGroup>;
using MixLinesGroup = LinesGroup<MixLine, BaseSourceLinesGroup>;

// An album: its slides and all that plays along with them, its markers and the format it is made for.
//
// Whoever watches it registers with the events dispatcher. Receivers leave before the timeline is destroyed.
class TimeLine final : public TimeLineDataObject, public IXmlExporter {
public:
    TimeLine();
    ~TimeLine() override;
    TimeLineObject* GetParent() override { return nullptr; }
    TimeLine* GetTimeLine() override { return this; }
    TimeLineEventsDispatcher* GetEventsDispatcher() override { return &dispatcher_; }

    // The slideshow itself, and the times that its render leaves out.
    SourceLine* GetSourceLine() const { return source_group_.GetLine(0); }
    DeletionLine* GetDeletionLine() const { return deletion_group_.GetLine(0); }
    EffectLinesGroup* GetVideoEffectGroup() { return &video_effect_group_; }
    EffectLinesGroup* GetTextGroup() { return &text_group_; }
    EffectLinesGroup* GetAudioEffectGroup() { return &audio_effect_group_; }
    PipLinesGroup* GetPipGroup() { return &pip_group_; }
    MixLinesGroup* GetMixGroup() { return &mix_group_; }
    MarkerList* GetMarkers() { return &markers_; }

    // The formats of the finished album; nothing when not set.
    ComPtr<IKIVVideoFormat> GetVideoFormat() const { return video_format_; }
    void SetVideoFormat(ComPtr<IKIVVideoFormat> format) { video_format_ = std::move(format); }
    ComPtr<IKIVAudioFormat> GetAudioFormat() const { return audio_format_; }
    void SetAudioFormat(ComPtr<IKIVAudioFormat> format) { audio_format_ = std::move(format); }
    // Whether the other lines and the markers move with the slides.
    bool GetTimeBinding() const { return time_binding_; }
    void SetTimeBinding(bool binding) { time_binding_ = binding; }
    // How clips are fitted into the picture, a ResizeMode.
    int32_t GetResizeType() const { return resize_type_; }
    void SetResizeType(int32_t type) { resize_type_ = type; }

    // When the last object ends, deletions aside.
    double GetDuration() const;
    // Empties all lines; formats and settings stay.
    void Reset();
    // A copy without receivers.
    std::unique_ptr<TimeLine> Clone() const;

    // All that the album shows and plays.
    bool ExportXml(std::string& text) override;

    // As an album's element in the project. Save adds to SaveState what says how to read it.
    bool Save(XML::XMLNodeWrapper node) const;
    bool Load(const XML::XMLNodeWrapper& node) { return LoadState(node); }
    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    TimeLineEventsDispatcher dispatcher_;
    ComPtr<IKIVVideoFormat> video_format_;
    ComPtr<IKIVAudioFormat> audio_format_;
    SourceLinesGroup source_group_{this, /*has_main_line=*/true};
    DeletionLinesGroup deletion_group_{this, /*has_main_line=*/true};
    EffectLinesGroup video_effect_group_{this};
    EffectLinesGroup text_group_{this};
    EffectLinesGroup audio_effect_group_{this};
    PipLinesGroup pip_group_{this};
    MixLinesGroup mix_group_{this};
    MarkerList markers_{this};
    bool time_binding_ = true;
    int32_t resize_type_ = 1;
};

inline bool SaveObjectState(const IState* object, XML::XMLNodeWrapper node)
{
    return object->SaveState(std::move(node));
}
inline bool LoadObjectState(IState* object, const XML::XMLNodeWrapper& node)
{
    return object->LoadState(node);
}

}
