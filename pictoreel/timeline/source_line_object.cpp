/*
 * Ties a clip's time on its line to the time in its source, where one unit on the line is as many
 * in the source as the speed says. Without a loop, StoreBegin and StoreEnd move the source's range
 * along with the clip's borders, and the limits keep that range within the file. With a loop, the
 * source's range is the pass that repeats, and only the loop begin tells where in it the clip
 * starts. Saving and loading go through the same two lists, Parts and Fields.
 */
#include "source_line_object.h"

#include "pictoreel/timeline/data/fields.h"
#include "render/xml_builder.h"

#include <algorithm>
#include <cmath>

namespace TimeLineEditing {

BaseSourceLineObject::BaseSourceLineObject(std::unique_ptr<Source> source)
{
    // A missing source, or one that does not accept this parent, leaves the object without a
    // source.
    if (!source || !source->SetParent(this))
        return;
    source_ = std::move(source);
    if (TimedSource* const timed = GetTimedSource()) {
        // The base version is named because the own StoreEnd would also move the end of the
        // source.
        BaseLineObject::StoreEnd(std::max(0.0, timed->GetEnd() - timed->GetBegin()));
        loop_begin_ = timed->GetBegin();
    }
}

void BaseSourceLineObject::SetLoop(bool loop)
{
    TimedSource* const source = GetTimedSource();
    if (source && loop_ && !loop)
        StopLooping(*source);
    else if (source)
        Announce(&ITimeLineEventsReceiver::ObjectChange, this, [&] { loop_ = loop; });
}

void BaseSourceLineObject::StopLooping(TimedSource& source)
{
    double const offset = GetPlayOffset();
    // The clip may last no longer than the rest of the current pass. With a pass up to 10000, an
    // offset of 4000 and speed 2, a clip that begins at 1000 ends at 4000 at the latest.
    double const end = std::min(GetEnd(), GetBegin() + (PassOf(source).end - offset) / speed_);
    double possible_end = end;
    if (GetLine())
        GetLine()->ClampObjectEnd(this, possible_end);
    // The line needs the clip longer than one pass can fill, for example for its transitions, so
    // the loop stays on.
    if (possible_end > end)
        return;
    Update([&] {
        // Comes before the source's range is set, which is computed from the new duration.
        if (end < GetEnd())
            SetEnd(end);
        Announce(&ITimeLineEventsReceiver::ObjectChange, this, [&] {
            double const former_begin = GetLoopBegin(false);
            loop_ = false;
            source.SetBegin(offset);
            source.SetEnd(offset + GetDuration() * speed_);
            loop_begin_ = source.GetBegin();
            // The envelope's points count from the loop begin, so they move with it and stay at
            // the same place in the clip.
            audio_envelope_.MoveBy(GetLoopBegin(false) - former_begin);
        });
    });
}

// Folds the loop begin into the pass. For a pass from 2000 to 10000, 13000 becomes 5000, and 1000
// becomes 9000 since the floor of a negative quotient is -1. A pass without length would mean
// dividing by zero.
double BaseSourceLineObject::GetPlayOffset() const
{
    TimedSource* const source = GetTimedSource();
    Pass const pass = source ? PassOf(*source) : Pass{};
    double const length = pass.end - pass.begin;
    return length > 0 ? loop_begin_ - std::floor((loop_begin_ - pass.begin) / length) * length : loop_begin_;
}

double BaseSourceLineObject::GetLoopBegin(bool raw) const
{
    return raw ? loop_begin_ : std::floor(loop_begin_ / speed_);
}

bool BaseSourceLineObject::ExportXml(std::string& text)
{
    return XMLBuilder().BuildSourceXml(this, text);
}

// Both SaveState and LoadState run through this list and the one in Fields, so a member added here
// is saved and loaded under the same name.
template <class Self, class Part>
void BaseSourceLineObject::Parts(Self& self, Part part)
{
    part(tags::ColorCorrection, self.color_correction_);
    part(tags::InitialVideoEffects, self.initial_video_effects_);
    part(tags::VideoEffects, self.video_effects_);
    part(tags::AudioEffects, self.audio_effects_);
    part(tags::AudioEnvelope, self.audio_envelope_);
}

template <class Self, class Field>
void BaseSourceLineObject::Fields(Self& self, Field field)
{
    field(tags::speed, self.speed_);
    field(tags::loop, self.loop_);
    field(tags::loopbegin, self.loop_begin_);
    field(tags::mute, self.mute_);
}

bool BaseSourceLineObject::SaveState(XML::XMLNodeWrapper node) const
{
    if (!BaseLineObject::SaveState(node))
        return false;
    Parts(*this, [&](const char* name, auto& part) { part.SaveState(node.AddChild(name)); });
    Fields(*this, SaveField(node));
    XML::XMLNodeWrapper const source = node.AddChild(tags::Source);
    if (source_)
        source_->Save(source);
    return true;
}

bool BaseSourceLineObject::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    Announce(&ITimeLineEventsReceiver::ObjectChange, this, [&] {
        // Taken away before the times are loaded, as StoreBegin and StoreEnd would shift the range
        // of a source still in place.
        source_.reset();
        BaseLineObject::LoadState(node);
        double const speed = speed_;
        Fields(*this, LoadField(node));
        // The speed is a divisor in several methods, so a loaded value that is zero, negative or
        // not a number gives way to the former one.
        if (!(speed_ > 0))
            speed_ = speed;
        source_ = Source::Load(node.GetChildByName(tags::Source));
        if (source_)
            source_->SetParent(this);
        Parts(*this, [&](const char* name, auto& part) { part.LoadState(node.GetChildByName(name)); });
    });
    // When this gives false, the other settings have already been replaced.
    return source_ != nullptr;
}

void BaseSourceLineObject::LimitBegin(double& time) const
{
    BaseLineObject::LimitBegin(time);
    // A source that begins at 3000 leaves room for 1500 on the line at speed 2.
    if (TimedSource* const source = GetLimitingSource())
        time = std::max(time, GetBegin() - std::max(0.0, source->GetBegin() / speed_));
}

void BaseSourceLineObject::LimitEnd(double& time) const
{
    BaseLineObject::LimitEnd(time);
    TimedSource* const source = GetLimitingSource();
    // A clip that gets shorter need not know how long its file is.
    if (source && time > GetEnd())
        time = std::min(time, GetEnd() + std::max(0.0, (source->GetDuration() - source->GetEnd()) / speed_));
}

void BaseSourceLineObject::NarrowTo(double begin, double end)
{
    // The initial video effects and the envelope are not narrowed.
    for (EffectList* const effects : {&color_correction_, &video_effects_, &audio_effects_}) {
        for (int i = 0; i < effects->GetCount(); i++)
            effects->GetItem(i)->NarrowTo(begin, end);
    }
}

void BaseSourceLineObject::StoreBegin(double time)
{
    // Needs the old begin, so the base stores the new one last. From 1000 to 1500.8 at speed 2,
    // the source moves by 1000.
    double const trimmed = (std::floor(time) - GetBegin()) * speed_;
    TimedSource* const source = GetTimedSource();
    if (source && loop_) {
        loop_begin_ += trimmed;
    } else if (source) {
        source->SetBegin(source->GetBegin() + trimmed);
        loop_begin_ = source->GetBegin();
    }
    BaseLineObject::StoreBegin(time);
}

void BaseSourceLineObject::StoreEnd(double time)
{
    if (TimedSource* const source = GetLimitingSource())
        source->SetEnd(source->GetEnd() + (std::floor(time) - GetEnd()) * speed_);
    BaseLineObject::StoreEnd(time);
}

}
