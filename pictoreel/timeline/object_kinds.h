#pragma once
// What each kind of line holds.

#include "pictoreel/timeline/data/chromokey.h"
#include "pictoreel/timeline/data/compose.h"
#include "pictoreel/timeline/data/trajectory.h"
#include "source_line_object.h"

namespace TimeLineEditing {

// A slide or clip of the slideshow itself, with the transition to the one after it.
class SourceLineObject : public BaseSourceLineObject {
public:
    using BaseSourceLineObject::BaseSourceLineObject;

    VideoCompose* GetVideoCompose() { return &video_compose_; }
    AudioCompose* GetAudioCompose() { return &audio_compose_; }

    bool IsSourceLineObject() const override { return true; }
    std::unique_ptr<BaseLineObject> Clone() const override { return CloneOf(*this); }
    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    VideoCompose video_compose_{this};
    AudioCompose audio_compose_{this};
};

// A time that the render leaves out.
class DeletionLineObject : public BaseLineObject {
public:
    std::unique_ptr<BaseLineObject> Clone() const override { return CloneOf(*this); }
};

// Effects or texts over the whole composition.
class EffectLineObject : public BaseLineObject {
public:
    EffectList* GetEffects() { return &effects_; }

    std::unique_ptr<BaseLineObject> Clone() const override { return CloneOf(*this); }
    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    void NarrowTo(double begin, double end) override;

    EffectList effects_{this};
};

// Music and other sound, which loops unless told otherwise.
class MixLineObject : public BaseSourceLineObject {
public:
    explicit MixLineObject(std::unique_ptr<Source> source = nullptr);

    std::unique_ptr<BaseLineObject> Clone() const override { return CloneOf(*this); }

private:
    // Music repeats its whole file.
    Pass PassOf(const TimedSource& source) const override;
};

// A picture or clip over the main video.
class PipLineObject : public BaseSourceLineObject {
public:
    explicit PipLineObject(std::unique_ptr<Source> source = nullptr);

    Trajectory* GetTrajectory() { return &trajectory_; }
    Chromokey* GetChromokey() { return &chromokey_; }
    // How it comes and goes, and how long that takes as fractions of the clip's duration; 0 is at once.
    VideoCompose* GetComposeBegin() { return &compose_begin_; }
    VideoCompose* GetComposeEnd() { return &compose_end_; }
    double GetComposeBeginDuration() const { return compose_begin_duration_; }
    double GetComposeEndDuration() const { return compose_end_duration_; }
    // From 0, not to be seen, to 255.
    int32_t GetTransparency() const { return transparency_; }

    std::unique_ptr<BaseLineObject> Clone() const override { return CloneOf(*this); }
    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    void NarrowTo(double begin, double end) override;

    Trajectory trajectory_{this};
    Chromokey chromokey_{this};
    VideoCompose compose_begin_{this};
    VideoCompose compose_end_{this};
    double compose_begin_duration_ = 0;
    double compose_end_duration_ = 0;
    int32_t transparency_ = 255;
};

}
