#pragma once

#include "line_object.h"
#include "pictoreel/timeline/data/effect_list.h"
#include "pictoreel/timeline/data/envelope.h"
#include "pictoreel/timeline/sources/source.h"

namespace TimeLineEditing {

// A clip that plays a source.
class BaseSourceLineObject : public BaseLineObject, public IXmlExporter {
public:
    explicit BaseSourceLineObject(std::unique_ptr<Source> source = nullptr);

    Source* GetSource() const { return source_.get(); }
    // How many milliseconds of the source play in one of the timeline.
    double GetSpeed() const { return speed_; }
    // A clip that loops repeats a part of its source and may be longer than it.
    bool GetLoop() const { return loop_; }
    // One that stops looping is cut to what it can play at once. Where it can't be that short, for its transitions or
    // on a locked line, it loops on.
    void SetLoop(bool loop);
    bool GetMute() const { return mute_; }
    // Where in the source the clip starts to play: raw in the source's time, else as a length on the timeline. Negative
    // when the begin of a looping clip was moved before the source's.
    double GetLoopBegin(bool raw) const;
    // The same place in the source's time without the passes before it.
    double GetPlayOffset() const;

    EffectList* GetColorCorrection() { return &color_correction_; }
    EffectList* GetInitialVideoEffects() { return &initial_video_effects_; }
    EffectList* GetVideoEffects() { return &video_effects_; }
    EffectList* GetAudioEffects() { return &audio_effects_; }
    Envelope* GetAudioEnvelope() { return &audio_envelope_; }

    // The clip alone, with its effects.
    bool ExportXml(std::string& text) override;
    virtual bool IsSourceLineObject() const { return false; }
    std::unique_ptr<BaseLineObject> Clone() const override { return CloneOf(*this); }

    bool SaveState(XML::XMLNodeWrapper node) const override;
    // False when the node gives no source.
    bool LoadState(const XML::XMLNodeWrapper& node) override;

    void LimitBegin(double& time) const override;
    void LimitEnd(double& time) const override;

protected:
    struct Pass {
        double begin;
        double end;
    };
    // What of a source repeats: the part that is used.
    virtual Pass PassOf(const TimedSource& source) const { return {source.GetBegin(), source.GetEnd()}; }
    void NarrowTo(double begin, double end) override;

private:
    void StopLooping(TimedSource& source);
    // A trimmed clip uses less of its source.
    void StoreBegin(double time) override;
    void StoreEnd(double time) override;
    // The source if it has a used part.
    TimedSource* GetTimedSource() const { return dynamic_cast<TimedSource*>(source_.get()); }
    TimedSource* GetLimitingSource() const { return loop_ ? nullptr : GetTimedSource(); }
    template <class Self, class Part>
    static void Parts(Self& self, Part part);
    template <class Self, class Field>
    static void Fields(Self& self, Field field);

    std::unique_ptr<Source> source_;
    double speed_ = 1;
    double loop_begin_ = 0;
    bool loop_ = false;
    bool mute_ = false;
    EffectList color_correction_{this};
    EffectList initial_video_effects_{this};
    EffectList video_effects_{this};
    EffectList audio_effects_{this};
    Envelope audio_envelope_{this};
};

}
