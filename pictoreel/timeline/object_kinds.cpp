/*
 * Saves, loads and cuts what the kinds of line objects hold beyond their range, and sets up new
 * ones. The save and load methods run the base first and then handle their own child elements;
 * loading does so inside an Announce, so that receivers hear of the added parts too. When an
 * object is cut, NarrowTo gets the kept piece as two fractions and passes them on to the parts
 * that are timed in fractions.
 */
#include "object_kinds.h"

#include "pictoreel/timeline/data/fields.h"

#include <algorithm>

namespace TimeLineEditing {
namespace {

// Width to height; 0 when the format does not tell.
double AspectOf(const ComPtr<IKIVVideoFormat>& format)
{
    // A declared ratio wins over the frame size. The cast avoids whole-number division, which
    // would turn 16 to 9 into 1.
    if (format && format->AspectRatioX() > 0 && format->AspectRatioY() > 0)
        return double(format->AspectRatioX()) / format->AspectRatioY();
    if (format && format->Width() > 0 && format->Height() > 0)
        return double(format->Width()) / format->Height();
    return 0;
}

}

bool SourceLineObject::SaveState(XML::XMLNodeWrapper node) const
{
    if (!BaseSourceLineObject::SaveState(node))
        return false;
    video_compose_.SaveState(node.AddChild(tags::VideoCompose));
    audio_compose_.SaveState(node.AddChild(tags::AudioCompose));
    return true;
}

bool SourceLineObject::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    bool loaded = false;
    Announce(&ITimeLineEventsReceiver::ObjectChange, this, [&] {
        loaded = BaseSourceLineObject::LoadState(node);
        // Leaves only the lambda; after a failed base load both composes stay as they were.
        if (!loaded)
            return;
        video_compose_.LoadState(node.GetChildByName(tags::VideoCompose));
        audio_compose_.LoadState(node.GetChildByName(tags::AudioCompose));
    });
    return loaded;
}

bool EffectLineObject::SaveState(XML::XMLNodeWrapper node) const
{
    return BaseLineObject::SaveState(node) && effects_.SaveState(node.AddChild(tags::Effects));
}

bool EffectLineObject::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    Announce(&ITimeLineEventsReceiver::ObjectChange, this, [&] {
        BaseLineObject::LoadState(node);
        effects_.LoadState(node.GetChildByName(tags::Effects));
    });
    return true;
}

void EffectLineObject::NarrowTo(double begin, double end)
{
    for (int i = 0; i < effects_.GetCount(); i++) {
        effects_.GetItem(i)->NarrowTo(begin, end);
        // It acts on the whole composition and would go on outside the object.
        effects_.GetItem(i)->StayWithinClip();
    }
}

MixLineObject::MixLineObject(std::unique_ptr<Source> source) : BaseSourceLineObject(std::move(source))
{
    GetAudioEnvelope()->SetEnabled(true);
    SetLoop(true);
}

// The qualified call bypasses virtual dispatch, so it gets the length that AudioSource itself
// reports, not one from an overriding class. The cast is unchecked and relies on the source being
// an AudioSource, as MixLine::CanAddObject demands. Without a positive length the base decides.
BaseSourceLineObject::Pass MixLineObject::PassOf(const TimedSource& source) const
{
    // Of a video, only the sound counts.
    double const length = static_cast<const AudioSource&>(source).AudioSource::GetDuration();
    return length > 0 ? Pass{0, length} : BaseSourceLineObject::PassOf(source);
}

PipLineObject::PipLineObject(std::unique_ptr<Source> source) : BaseSourceLineObject(std::move(source))
{
    // Asks GetSource because the parameter has been moved from and is null by now. With no source
    // or no known ratio, the trajectory keeps the aspect it has.
    double const aspect = GetSource() ? AspectOf(GetSource()->CreateVideoFormat()) : 0;
    if (aspect > 0)
        trajectory_.SetAspect(aspect);
}

void PipLineObject::NarrowTo(double begin, double end)
{
    BaseSourceLineObject::NarrowTo(begin, end);
    trajectory_.NarrowTo(begin, end);
    // Only the piece with the clip's begin comes, and only the one with its end goes.
    Announce(&ITimeLineEventsReceiver::ObjectChange, this, [&] {
        // The piece must not be empty, since the durations are divided by this.
        double const kept = end - begin;
        // A fraction of the whole grows on a shorter piece: 0.2 becomes 0.4 when the first half is
        // kept, which is the same time as before. With only the first tenth kept it would be 2 and
        // stops at 1. The second half begins at 0.5 and gets 0.
        compose_begin_duration_ = begin > 0 ? 0 : std::min(compose_begin_duration_ / kept, 1.0);
        compose_end_duration_ = end < 1 ? 0 : std::min(compose_end_duration_ / kept, 1.0);
    });
}

bool PipLineObject::SaveState(XML::XMLNodeWrapper node) const
{
    if (!BaseSourceLineObject::SaveState(node))
        return false;
    trajectory_.SaveState(node.AddChild(tags::Trajectory));
    chromokey_.SaveState(node.AddChild(tags::Chromokey));
    auto const save_compose = [&](const VideoCompose& compose, double duration) {
        XML::XMLNodeWrapper element = node.AddChild(tags::VideoCompose);
        compose.SaveState(element);
        element.SetAttribute(tags::duration, duration);
    };
    // Both elements have the same name, so only their order tells begin from end; LoadState reads
    // them back by index 0 and 1.
    save_compose(compose_begin_, compose_begin_duration_);
    save_compose(compose_end_, compose_end_duration_);
    node.AddChild(tags::Transparency).SetAttribute(tags::value, transparency_);
    return true;
}

bool PipLineObject::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    bool loaded = false;
    Announce(&ITimeLineEventsReceiver::ObjectChange, this, [&] {
        loaded = BaseSourceLineObject::LoadState(node);
        if (!loaded)
            return;
        trajectory_.LoadState(node.GetChildByName(tags::Trajectory));
        chromokey_.LoadState(node.GetChildByName(tags::Chromokey));
        auto const composes = node.SelectNodes(tags::VideoCompose);
        auto const load_compose = [&](int index, VideoCompose& compose, double& duration) {
            compose.LoadState(composes.GetItem(index));
            LoadField{composes.GetItem(index)}(tags::duration, duration);
        };
        load_compose(0, compose_begin_, compose_begin_duration_);
        load_compose(1, compose_end_, compose_end_duration_);
        LoadField{node.GetChildByName(tags::Transparency)}(tags::value, transparency_);
    });
    return loaded;
}

}
