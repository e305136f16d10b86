/*
 * Keeps the main track closed up by turning each edit into a shift of what lies behind it.
 * ShiftObjects is the central path: it moves the objects of this line and hands the same shift to
 * ShiftBoundLines, which inserts or removes time in the other lines. A transition is not stored
 * but computed from the end of one object and the begin of the next, so it survives as long as
 * both move together. FindPlace picks the time for an object and PrepareObjectAt makes the room
 * there, while RemoveTime and ReplaceWithParts are put together from splits, deletions and border
 * changes.
 */
#include "source_line.h"

#include "time_span.h"
#include "timeline.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace TimeLineEditing {
namespace {

// Parts that touch are in order, and so is an empty list. 0 to 1000 followed by 1000 to 2000
// passes; a second part from 999 does not.
bool AreInOrder(const std::vector<BaseLine::Part>& parts)
{
    auto const overlap = [](auto& earlier, auto& later) { return earlier.end > later.begin; };
    return std::ranges::adjacent_find(parts, overlap) == parts.end();
}

// In whole milliseconds, as all times of a line, and without those of which nothing is left then.
std::vector<BaseLine::Part> Floored(const std::vector<BaseLine::Part>& parts)
{
    std::vector<BaseLine::Part> floored;
    for (auto [begin, end] : parts) {
        // A part from 10.2 to 10.9 is dropped, as both become 10, while one from 10.9 to 11.1
        // stays as 10 to 11.
        if (std::floor(end) > std::floor(begin))
            floored.push_back({std::floor(begin), std::floor(end)});
    }
    return floored;
}

}

// Without a group that has a volume, the sound counts as unchanged at 100, and SetVolume does
// nothing.
int32_t SourceLine::GetVolume() const
{
    auto const group = dynamic_cast<BaseSourceLinesGroup*>(GetGroup());
    return group ? group->GetVolume() : 100;
}

void SourceLine::SetVolume(int32_t volume)
{
    if (auto const group = dynamic_cast<BaseSourceLinesGroup*>(GetGroup()))
        group->SetVolume(volume);
}

// Null and the first object give 0, which lets Transitions pass on the next object unchecked. A
// gap would come out negative and counts as 0 too.
double SourceLine::TransitionInto(const BaseLineObject* object) const
{
    BaseLineObject* const previous = object ? GetPrevObject(object) : nullptr;
    return previous ? std::max(0.0, previous->GetEnd() - object->GetBegin()) : 0;
}

double SourceLine::Transitions(const BaseLineObject* object) const
{
    return TransitionInto(object) + TransitionInto(GetNextObject(object));
}

// Keeps the object long enough for both transitions, so that they cannot run into each other. An
// object from 4000 to 9000 with transitions of 1000 and 500 can begin at 7500 at the latest, and
// LimitObjectEnd lets it end at 5500 at the earliest.
void SourceLine::LimitObjectBegin(const BaseLineObject* object, double& time) const
{
    time = std::min(time, object->GetEnd() - Transitions(object));
}

void SourceLine::LimitObjectEnd(const BaseLineObject* object, double& time) const
{
    time = std::max(time, object->GetBegin() + Transitions(object));
}

void SourceLine::OnObjectBeginChanged(BaseLineObject* object, double old_time, double new_time)
{
    // The object stays where it began; its end and all behind it move.
    double const delta = old_time - new_time;
    // The base version is called because the bound lines need another time than the object's
    // begin. If the begin goes from 2000 to 3000, the objects move back by 1000 and the other
    // lines lose 2000 to 3000, just what was trimmed. If it goes from 3000 to 2000, they get 1000
    // inserted at 3000.
    BaseLine::ShiftObjects(object, delta);
    ShiftBoundLines(std::max(old_time, new_time), delta);
}

// Moving the next object by the same amount as the end keeps their transition. Behind the last
// object there is nothing to move on this line, but the other lines still have to follow.
void SourceLine::OnObjectEndChanged(BaseLineObject* object, double old_time, double new_time)
{
    if (BaseLineObject* const next = GetNextObject(object))
        ShiftObjects(next, new_time - old_time);
    else
        ShiftBoundLines(old_time, new_time - old_time);
}

// The object is already out of the line, so its index now belongs to the one that followed. That
// one is put right at the end of the one before, without a transition: if the previous ends at
// 5000 and the next began at 8000, all behind moves back by 3000.
void SourceLine::OnObjectRemoved(const BaseLineObject& object, int index)
{
    BaseLineObject* const previous = GetObject(index - 1);
    BaseLineObject* const next = GetObject(index);
    double const gap_begin = previous ? previous->GetEnd() : object.GetBegin();
    if (next)
        ShiftObjects(next, gap_begin - next->GetBegin());
    else
        ShiftBoundLines(object.GetEnd(), gap_begin - object.GetEnd());
}

void SourceLine::ShiftObjects(BaseLineObject* first, double delta)
{
    if (!first || first->GetLine() != this)
        return;
    // Has to be read before the move, since the bound lines are still at the old times.
    double const begin = first->GetBegin();
    BaseLine::ShiftObjects(first, delta);
    ShiftBoundLines(begin, delta);
}

void SourceLine::ShiftBoundLines(double time, double delta)
{
    time = std::floor(time);
    delta = std::floor(delta);
    TimeLine* const timeline = GetTimeLine();
    if (delta == 0 || !timeline || !timeline->GetTimeBinding())
        return;

    // A negative shift takes away the stretch that ends at the time: 5000 with a shift of -2000
    // removes 3000 to 5000.
    auto const shift = [&](auto* target) {
        if (delta > 0)
            target->InsertTime(time, delta);
        else
            target->RemoveTime(time + delta, -delta);
    };
    shift(timeline->GetDeletionLine());
    shift(timeline->GetVideoEffectGroup());
    shift(timeline->GetTextGroup());
    shift(timeline->GetAudioEffectGroup());
    shift(timeline->GetPipGroup());
    shift(timeline->GetMixGroup());
    shift(timeline->GetMarkers());
}

bool SourceLine::FindPlace(const BaseLineObject* object, double time, double& begin, bool, double& duration) const
{
    if (!CanAddObject(object))
        return false;
    begin = std::max(0.0, std::floor(time));
    duration = object->GetDuration();

    auto const end_before = [&](const BaseLineObject* other, double without) {
        BaseLineObject* const previous = GetPrevObject(other);
        return previous ? previous->GetEnd() : without;
    };
    BaseLineObject* const there = FindObjectAt(begin, FindMode::At);
    // Nothing plays at this time, so the object goes to the end of the line. If it is the last one
    // itself, the end of the one before it counts.
    if (!there) {
        BaseLineObject* const last = GetLastObject();
        begin = !last ? 0 : last == object ? end_before(last, 0) : last->GetEnd();
        return true;
    }
    if (there == object) {
        begin = end_before(object, 0);
        return true;
    }

    BaseLineObject* const after = GetNextObject(there);
    bool const first_half = (there->GetBegin() + there->GetEnd()) * 0.5 > begin;
    if (after == object) {
        // Dragged back into the one before it: their transition gets as long as the object allows.
        double const longest = duration - TransitionInto(GetNextObject(object));
        // An object of 5000 with a transition of 1000 into the next one can overlap by at most
        // 4000. Beyond that, a drop on the first half puts it ahead of the other object, and one
        // on the second half gives it the longest transition.
        if (there->GetEnd() - begin <= longest)
            return true;
        begin = first_half ? end_before(there, there->GetBegin()) : there->GetEnd() - longest;
        return true;
    }
    // An object that comes directly before this one is already at its front border, so it goes
    // behind it even from the first half.
    bool const from_before = GetPrevObject(there) == object;
    begin = first_half && !from_before ? end_before(there, there->GetBegin()) : there->GetEnd();
    return true;
}

// True means that the object is out of the line and there is room for it at the time. False also
// covers an object that is already there or was merely shifted.
bool SourceLine::PrepareObjectAt(BaseLineObject* object, ObjectPtr& held, double time)
{
    if (object->GetLine() == this) {
        if (object->GetBegin() == time)
            return false;
        BaseLineObject* const previous = GetPrevObject(object);
        BaseLineObject* const before = GetPrevObject(previous);
        // The time must also lie behind the end of the object two places before, or three of them
        // would overlap at once.
        if (previous && previous->GetBegin() < time && time <= previous->GetEnd() &&
            (!before || time > before->GetEnd())) {
            // Only the transition changes.
            ShiftObjects(object, time - object->GetBegin());
            return false;
        }
        // The gap that the object leaves is closed, and a place behind it moves.
        BaseLineObject* const next = time > object->GetBegin() ? GetNextObject(object) : nullptr;
        // Taking the object out pulls the next one forward, and the target time must go with it.
        // For an object from 2000 to 5000 with the next right behind it, a target of 9000 becomes
        // 6000.
        double const next_begin = next ? next->GetBegin() : 0;
        held = object->RemoveFromLine();
        if (next)
            time -= next_begin - next->GetBegin();
    }
    if (!LineOf::PrepareObjectAt(object, held, time))
        return false;

    // The first that ends later; one without length at the time moves too.
    BaseLineObject* next = FindObjectAt(time, FindMode::FirstNotEnded);
    for (auto* before = next ? GetPrevObject(next) : GetLastObject(); before && before->GetBegin() >= time;
        before = GetPrevObject(before))
        next = before;
    if (!next) {
        ShiftBoundLines(time, object->GetDuration());
        return true;
    }
    // The next one comes right behind the object, whether it overlapped the one before or left a gap.
    BaseLineObject* const previous = GetPrevObject(next);
    // With the previous ending at 5000, the next beginning at 4000 and a new object of 3000, the
    // next moves by 4000 to 8000. A gap makes this negative and shortens the move.
    double const overlap = previous ? previous->GetEnd() - next->GetBegin() : 0;
    ShiftObjects(next, object->GetDuration() + overlap);
    return true;
}

bool SourceLine::InsertTime(double, double)
{
    return false;
}

bool SourceLine::RemoveTime(double time, double duration)
{
    TimeSpan const span(time, duration);
    if (IsLocked() || span.IsEmpty())
        return false;
    Update([&] {
        BaseLineObject* const going = FindObjectAt(span.begin, FindMode::At);
        BaseLineObject* const coming = going ? GetNextObject(going) : nullptr;
        // This must be found out before the splits change the ends. It holds when the span lies
        // wholly within the time that both objects play together.
        bool const inside_transition = coming && coming->GetBegin() < span.begin && going->GetEnd() > span.end;
        SplitAt(span.begin);
        SplitAt(span.end);
        BaseLineObject* const end = FindObjectAt(span.end, FindMode::FirstNotEnded);
        // Collected before any is deleted, because a deleted object can no longer lead to the
        // next, and each deletion moves those behind it.
        std::vector<BaseLineObject*> removed;
        for (auto* object = FindObjectAt(span.begin, FindMode::FirstNotEnded); object && object != end;
            object = GetNextObject(object))
            removed.push_back(object);
        for (BaseLineObject* object : removed)
            object->Delete();
        if (inside_transition) {
            // The longer half of the transition stays. With both of them, the old slide would come back in between.
            BaseLineObject* const going_on = GetNextObject(coming);
            (coming->GetDuration() < going_on->GetDuration() ? coming : going_on)->Delete();
        }
    });
    return true;
}

BaseLineObject* SourceLine::SplitOff(BaseLineObject* object, double time)
{
    // Tested with the floored time, so 1000.7 is not inside an object that begins at 1000.
    bool const is_inside = object->GetBegin() < std::floor(time) && std::floor(time) < object->GetEnd();
    return is_inside && SplitAt(time) ? GetNextObject(object) : nullptr;
}

void SourceLine::ReplaceWithParts(BaseLineObject* object, const std::vector<Part>& parts)
{
    // The parts count from the object's begin and may lie before or behind it. Both lists are
    // checked, as rounding can hide a small overlap. If every part is dropped by rounding, the
    // object is deleted.
    std::vector<Part> const floored = Floored(parts);
    if (IsLocked() || !object || object->GetLine() != this || parts.empty() || !AreInOrder(parts) ||
        !AreInOrder(floored))
        return;

    Update([&] {
        // Without its transitions the object can be cut freely.
        for (BaseLineObject* later : {static_cast<BaseLineObject*>(GetNextObject(object)), object}) {
            if (double const transition = TransitionInto(later); transition > 0)
                ShiftObjects(later, transition);
        }

        // Taken after the transitions are gone, so that its times fit the line, and before any
        // cut, so that parts outside the object can still be made from the whole of it.
        ObjectPtr const whole = object->Clone();
        double const begin = whole->GetBegin();
        double const end = whole->GetEnd();
        auto const end_at = [&](BaseLineObject* piece, double time) {
            if (BaseLineObject* const rest = SplitOff(piece, time))
                rest->Delete();
            else
                SetObjectEnd(piece, time);
        };
        bool keep = false;
        // From the last part to the first, so that what comes before a part is still in its place.
        for (const Part& part : std::views::reverse(floored)) {
            if (bool const is_behind = begin + part.begin >= end; is_behind || part.end <= 0) {
                if (!InsertObject(ClonePart(*whole, part), is_behind ? end : begin))
                    break;
            } else if (part.begin > 0) {
                // For an object from 1000 to 5000 and the parts 0 to 1000 and 3000 to 4000, the
                // second part is split off at 4000. Then the object is cut at 2000, the rest is
                // deleted and the piece closes up to 2000.
                BaseLineObject* const piece = SplitOff(object, begin + part.begin);
                if (!piece)
                    break;
                end_at(piece, begin + part.end);
            } else {
                // The end is set first, because a changed begin moves the object back to where it
                // began and the end's time would no longer fit.
                end_at(object, begin + part.end);
                SetObjectBegin(object, begin + part.begin);
                keep = true;
            }
        }
        // No part reached the object's begin, so what is left of it belongs to none.
        if (!keep)
            object->Delete();
    });
}

void SourceLine::Reset()
{
    Update([&] {
        if (GetVolume() != 100)
            SetVolume(100);
        LineOf::Reset();
    });
}

}
