/*
 * Opens and closes time on clip lines by cutting the clips at the edges, and decides which sources
 * the sound line and the picture line accept.
 */
#include "line_kinds.h"

#include "time_span.h"

#include <cmath>

namespace TimeLineEditing {

template <class Object>
bool ClipLine<Object>::InsertTime(double time, double duration)
{
    if (this->IsLocked() || !(std::floor(duration) > 0))
        return false;
    this->Update([&] {
        // A clip from 0 to 1000 with 500 inserted at 400 becomes 0 to 400 and 900 to 1500; without
        // the cut it would move as a whole.
        this->SplitAt(time);
        this->ShiftObjects(this->FindObjectAt(time, FindMode::FirstNotEnded), duration);
    });
    return true;
}

template <class Object>
bool ClipLine<Object>::RemoveTime(double time, double duration)
{
    TimeSpan const span(time, duration);
    if (this->IsLocked() || span.IsEmpty())
        return false;
    this->Update([&] {
        this->SplitAt(span.begin);
        this->SplitAt(span.end);
        this->CloseUp(span);
    });
    return true;
}

// The member bodies are defined here and not in the header, so a further clip class needs its own
// instantiation to link.
template class ClipLine<MixLineObject>;
template class ClipLine<PipLineObject>;

bool MixLine::CanAddObject(const BaseLineObject* object) const
{
    if (!ClipLine::CanAddObject(object))
        return false;
    // The base check has established the class, so the static cast holds.
    Source* const source = static_cast<const MixLineObject*>(object)->GetSource();
    return !source || dynamic_cast<AudioSource*>(source);
}

bool PipLine::CanAddObject(const BaseLineObject* object) const
{
    if (!ClipLine::CanAddObject(object))
        return false;
    Source* const source = static_cast<const PipLineObject*>(object)->GetSource();
    return !source || dynamic_cast<VideoSource*>(source) || dynamic_cast<ImageSource*>(source) ||
        dynamic_cast<ColorSource*>(source);
}

}
