/*
 * Keeps the objects of one line sorted by their begins and carries out the edits on them: placing,
 * trimming, splitting, and inserting or removing time. Insertions end in PutAt and single removals
 * in DetachObject; both renumber, which keeps the objects' indices and the cached reach_ in step
 * with objects_. Inserting at a time goes through FindPlace, then Place, which takes the object
 * from its old line, shifts it and adds it here. Compound edits run inside Update, so watchers see
 * one edit.
 */
#include "line.h"

#include "group.h"
#include "pictoreel/timeline/data/fields.h"
#include "time_span.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace TimeLineEditing {

using Events = ITimeLineEventsReceiver;

static double BeginOf(const BaseLine::ObjectPtr& object)
{
    return object->GetBegin();
}

// Where in an object a time lies: at its begin 0, at its end 1.
static double FractionAt(const BaseLineObject& object, double time)
{
    // The duration must not be 0; the callers rule that out before they ask.
    return (time - object.GetBegin()) / object.GetDuration();
}

TimeLineObject* BaseLine::GetParent()
{
    return group_;
}

int BaseLine::GetIndex() const
{
    return group_ ? group_->IndexOfLine(this) : -1;
}

void BaseLine::SetEnabled(bool enabled)
{
    Announce(&Events::LineChange, this, [&] { enabled_ = enabled; });
}

void BaseLine::SetLocked(bool locked)
{
    Announce(&Events::LineChange, this, [&] { locked_ = locked; });
}

BaseLineObject* BaseLine::GetObject(int index) const
{
    return index >= 0 && index < GetObjectCount() ? objects_[index].get() : nullptr;
}

BaseLineObject* BaseLine::GetNextObject(const BaseLineObject* object) const
{
    int const index = IndexOfObject(object);
    // Null asks for the first object, so a walk can start from it; an object that is not in this
    // line has no next one.
    return !object ? GetFirstObject() : index < 0 ? nullptr : GetObject(index + 1);
}

BaseLineObject* BaseLine::GetPrevObject(const BaseLineObject* object) const
{
    return GetObject(IndexOfObject(object) - 1);
}

void BaseLine::Renumber(int index)
{
    // Objects before the index keep both their numbers and their reach, so a change at the end of
    // the line costs little.
    ForgetReach(index);
    for (; index < GetObjectCount(); index++)
        objects_[index]->index_ = index;
}

void BaseLine::ForgetReach(int index)
{
    // An entry depends on its own object and those before it, so a change at an index spoils only
    // the entries from there on.
    if (index < std::ssize(reach_))
        reach_.resize(index);
}

int BaseLine::FirstEndingAfter(double time) const
{
    // Entry i of reach_ is the latest end among objects 0 to i, filled in on demand. It never
    // falls, so it can be searched by halves even where the ends themselves are out of order. Ends
    // 10, 30, 20 give 10, 30, 30: time 15 finds index 1, and time 30 finds 3, the count, which
    // GetObject answers with null. A changed end makes the entries from its index on stale.
    for (int i = static_cast<int>(reach_.size()); i < GetObjectCount(); i++)
        reach_.push_back(i > 0 ? std::max(reach_.back(), objects_[i]->GetEnd()) : objects_[i]->GetEnd());
    return static_cast<int>(std::ranges::upper_bound(reach_, time) - reach_.begin());
}

BaseLineObject* BaseLine::FindObjectAt(double time, FindMode mode) const
{
    time = std::floor(time);
    auto const last = [&](auto fits) -> BaseLineObject* {
        auto const backwards = std::views::reverse(objects_);
        auto const found = std::ranges::find_if(backwards, fits);
        return found == backwards.end() ? nullptr : found->get();
    };
    switch (mode) {
    case FindMode::At: {
        // An object covers its begin but not its end. If the first one that ends later has not
        // begun yet, the time lies in a gap.
        BaseLineObject* const object = GetObject(FirstEndingAfter(time));
        return object && object->GetBegin() <= time ? object : nullptr;
    }
    case FindMode::LastBegun:
        return last([&](auto& object) { return object->GetBegin() <= time; });
    case FindMode::FirstNotEnded:
        return GetObject(FirstEndingAfter(time));
    case FindMode::BeginsAt:
        return last([&](auto& object) { return object->GetBegin() == time; });
    }
    return nullptr;
}

bool BaseLine::FindPlace(const BaseLineObject* object, double time, double& begin, bool shrink, double& duration) const
{
    if (!CanAddObject(object))
        return false;
    // From here on the answer is yes; only the place and the duration vary. With nothing ending
    // after the wanted time, the object goes exactly there.
    double const wanted = std::max(0.0, std::floor(time));
    begin = wanted;
    duration = object->GetDuration();

    // The other objects from the place on.
    auto const other = [&](BaseLineObject* next) { return next == object ? GetNextObject(next) : next; };
    BaseLineObject* next = other(FindObjectAt(wanted, FindMode::FirstNotEnded));
    if (!next)
        return true;

    // Dropped on the second half of an object it goes behind that one, else before it if there is room.
    BaseLineObject* previous = next;
    if ((next->GetBegin() + next->GetEnd()) * 0.5 > wanted) {
        previous = GetPrevObject(next);
        if (previous == object)
            previous = GetPrevObject(previous);
    } else {
        next = other(GetNextObject(next));
    }

    // The first gap that is large enough, else the end.
    begin = previous ? previous->GetEnd() : 0;
    for (; next; next = other(GetNextObject(next))) {
        double const gap = next->GetBegin() - begin;
        // With neighbours at 0 to 100 and 150 to 250, a length of 40 wanted at 130 fits the gap of
        // 50 and is pulled back to 110, so that it ends at 150. A length of 60 does not fit and
        // the search goes on from 250; with `shrink` it would be cut to 50 and begin at 100.
        if (gap >= duration || (shrink && gap > 0)) {
            duration = std::min(duration, gap);
            begin = std::max(begin, std::min(wanted, next->GetBegin() - duration));
            break;
        }
        begin = next->GetEnd();
    }
    return true;
}

bool BaseLine::AddObject(ObjectPtr&& object)
{
    // On refusal nothing has been moved, so the caller still owns the object.
    if (!CanAddObject(object.get()) || object->GetLine())
        return false;
    int const place = PlaceFor(*object);
    PutAt(std::move(object), place);
    return true;
}

int BaseLine::PlaceFor(const BaseLineObject& object) const
{
    double const begin = object.GetBegin();
    // Among objects of one begin, one that stood at a later place before its removal gets that
    // place back, as far as there are enough of them. Otherwise one with a length goes behind
    // those without and in front of the others.
    auto const same_begin = std::ranges::equal_range(objects_, begin, {}, BeginOf);
    auto place = same_begin.begin();
    if (object.former_place_ > 0)
        place += std::min<ptrdiff_t>(object.former_place_, std::ssize(same_begin));
    else if (object.GetDuration() > 0) // an object without length stays in front of what begins where it lies
        place = std::ranges::find_if(same_begin, [&](auto& other) { return other->GetEnd() > begin; });
    return static_cast<int>(place - objects_.begin());
}

int BaseLine::PlaceAmongEquals(const BaseLineObject& object) const
{
    auto const first = std::ranges::lower_bound(objects_, object.GetBegin(), {}, BeginOf);
    // Relies on index_ being current, so it must be asked before the object is taken out.
    return object.index_ - static_cast<int>(first - objects_.begin());
}

void BaseLine::PutAt(ObjectPtr object, int index)
{
    // Puts the object where it is told without checking, so the index must keep the begins in
    // order: FindPlace, PlaceFor and the other searches depend on it. The plain pointer is kept
    // because `object` is empty after the move.
    BaseLineObject* const taken = object.get();
    Announce(&Events::ObjectInsert, taken, [&] {
        taken->line_ = this;
        objects_.InsertAt(index, std::move(object));
        Renumber(index);
    });
}

BaseLine::ObjectPtr BaseLine::DetachObject(BaseLineObject* object)
{
    if (!Has(object))
        return nullptr;
    // Takes no notice of the lock and does not call OnObjectRemoved; RemoveObject adds both. The
    // local pointer keeps the object alive through the second notice.
    ObjectPtr detached;
    Announce(&Events::ObjectRemove, object, [&] {
        int const index = IndexOfObject(object);
        object->former_place_ = PlaceAmongEquals(*object);
        detached = std::move(objects_[index]);
        objects_.RemoveAt(index);
        object->line_ = nullptr;
        Renumber(index);
    });
    return detached;
}

BaseLine::ObjectPtr BaseLine::RemoveObject(BaseLineObject* object)
{
    if (locked_ || !Has(object))
        return nullptr;
    ObjectPtr removed;
    Update([&] {
        // The index is read first because OnObjectRemoved needs the place the object had, which is
        // gone after the detaching.
        int const index = IndexOfObject(object);
        removed = DetachObject(object);
        OnObjectRemoved(*object, index);
    });
    return removed;
}

bool BaseLine::AppendObject(ObjectPtr&& object)
{
    return Append(object.get(), object);
}

bool BaseLine::AppendObject(BaseLineObject* object)
{
    // An empty holder tells PrepareObjectAt to fetch the object from the line that owns it.
    ObjectPtr held;
    return Append(object, held);
}

bool BaseLine::Append(BaseLineObject* object, ObjectPtr& held)
{
    if (!CanAddObject(object))
        return false;
    // An object already in this line stays where it is, and the call counts as done.
    return Has(object) || Place(object, held, IsEmpty() ? 0 : GetLastObject()->GetEnd());
}

bool BaseLine::InsertObject(ObjectPtr&& object, double time)
{
    return Insert(object.get(), object, time);
}

bool BaseLine::InsertObject(BaseLineObject* object, double time)
{
    ObjectPtr held;
    return Insert(object, held, time);
}

bool BaseLine::Insert(BaseLineObject* object, ObjectPtr& held, double time)
{
    double begin = 0;
    double duration = 0;
    // Without shrinking, the duration found is the object's own and is not needed further.
    return FindPlace(object, time, begin, false, duration) && Place(object, held, begin);
}

bool BaseLine::Place(BaseLineObject* object, ObjectPtr& held, double time)
{
    bool placed = false;
    // The object gets its time before AddObject, which sorts it in by its begin. The bracket makes
    // leaving the old line and entering this one a single edit.
    Update([&] { placed = PrepareObjectAt(object, held, time) && AddObject(std::move(held)); });
    return placed;
}

bool BaseLine::PrepareObjectAt(BaseLineObject* object, ObjectPtr& held, double time)
{
    if (!held)
        held = object->RemoveFromLine();
    if (!held)
        return false; // its line is locked
    object->Shift(time - object->GetBegin());
    return true;
}

void BaseLine::MoveObjectBy(BaseLineObject* object, double delta)
{
    if (Has(object))
        InsertObject(object, object->GetBegin() + delta);
}

void BaseLine::RemoveAllObjects()
{
    Update([&] {
        while (!locked_ && !IsEmpty())
            GetLastObject()->Delete();
        objects_.RemoveAll();
        reach_.clear();
    });
}

void BaseLine::SetObjectBegin(BaseLineObject* object, double time)
{
    if (locked_ || !Has(object))
        return;
    Update([&] {
        // The old time is saved before the change, and the hook gets the begin that was stored
        // after clamping, not the one requested.
        double const old_time = object->GetBegin();
        Announce(&Events::ObjectBeginChange, object, [&] {
            ClampObjectBegin(object, time);
            object->StoreBegin(time);
        });
        OnObjectBeginChanged(object, old_time, object->GetBegin());
    });
}

void BaseLine::SetObjectEnd(BaseLineObject* object, double time)
{
    if (locked_ || !Has(object))
        return;
    Update([&] {
        double const old_time = object->GetEnd();
        Announce(&Events::ObjectEndChange, object, [&] {
            ClampObjectEnd(object, time);
            object->StoreEnd(time);
        });
        OnObjectEndChanged(object, old_time, object->GetEnd());
    });
}

void BaseLine::ClampObjectBegin(const BaseLineObject* object, double& time) const
{
    if (!Has(object))
        return;
    if (locked_) {
        time = object->GetBegin();
        return;
    }
    // The object's own limit comes first and the neighbours' last, so the line's limit has the
    // final word.
    object->LimitBegin(time);
    LimitObjectBegin(object, time);
}

void BaseLine::ClampObjectEnd(const BaseLineObject* object, double& time) const
{
    if (!Has(object))
        return;
    if (locked_) {
        time = object->GetEnd();
        return;
    }
    object->LimitEnd(time);
    LimitObjectEnd(object, time);
}

void BaseLine::LimitObjectBegin(const BaseLineObject* object, double& time) const
{
    if (BaseLineObject* const previous = GetPrevObject(object))
        time = std::max(time, previous->GetEnd());
    time = std::max(time, 0.0);
}

void BaseLine::LimitObjectEnd(const BaseLineObject* object, double& time) const
{
    // Without a next object the line sets no upper limit.
    if (BaseLineObject* const next = GetNextObject(object))
        time = std::min(time, next->GetBegin());
}

void BaseLine::ShiftObjects(BaseLineObject* first, double delta)
{
    if (!Has(first))
        return;
    delta = std::floor(delta);
    // Moving right starts with the last one: for 0 to 100 and 100 to 200 moved by 50, the second
    // goes to 150 before the first ends there. Moving left starts with the first.
    std::vector<BaseLineObject*> objects;
    for (int i = IndexOfObject(first); i < GetObjectCount(); i++)
        objects.push_back(GetObject(i));
    // So no object passes its neighbour on the way.
    if (delta > 0)
        std::ranges::reverse(objects);
    for (BaseLineObject* object : objects)
        Announce(&Events::ObjectMove, object, [&] { object->Shift(delta); });
}

bool BaseLine::SplitAt(double time)
{
    if (locked_)
        return false;
    time = std::floor(time);
    Update([&] {
        std::vector<ObjectPtr> second_halves;
        // FirstEndingAfter promises only that the first object found ends later; where objects
        // overlap, a later one may have ended already, hence the test inside.
        for (int i = FirstEndingAfter(time); i < GetObjectCount() && GetObject(i)->GetBegin() < time; i++) {
            BaseLineObject* const object = GetObject(i);
            if (object->GetEnd() <= time)
                continue;
            // Taken before StoreEnd changes the duration. For 100 to 300 split at 150 it is 0.25:
            // the first part keeps 0 to 0.25 of the content, and the clone, made while the end was
            // still 300, keeps 0.25 to 1.
            double const fraction = FractionAt(*object, time);
            second_halves.push_back(object->Clone());
            Announce(&Events::ObjectEndChange, object, [&] {
                object->StoreEnd(time);
                object->NarrowTo(0, fraction);
            });
            second_halves.back()->StoreBegin(time);
            second_halves.back()->NarrowTo(fraction, 1);
        }
        // Each goes in front of those that begin at the same time, so the last comes first.
        for (ObjectPtr& half : std::views::reverse(second_halves))
            AddObject(std::move(half));
    });
    return true;
}

bool BaseLine::InsertTime(double time, double duration)
{
    time = std::floor(time);
    duration = std::floor(duration);
    // Written as a negation so that a duration that is not a number is refused too.
    if (locked_ || !(duration > 0))
        return false;
    Update([&] {
        BaseLineObject* const object = FindObjectAt(time, FindMode::FirstNotEnded);
        if (!object)
            return;
        if (object->GetBegin() >= time)
            return ShiftObjects(object, duration);
        // Later objects make room first, because SetObjectEnd stops at the next begin. Inserting
        // 50 at 30 into 0 to 100 followed by 100 to 200 moves the second to 150 and then lets the
        // first end at 150.
        ShiftObjects(GetNextObject(object), duration);
        SetObjectEnd(object, object->GetEnd() + duration);
    });
    return true;
}

bool BaseLine::RemoveTime(double time, double duration)
{
    TimeSpan const span(time, duration);
    if (locked_ || span.IsEmpty())
        return false;
    Update([&] {
        BaseLineObject* const first = FindObjectAt(span.begin, FindMode::FirstNotEnded);
        BaseLineObject* const last = FindObjectAt(span.end, FindMode::LastBegun);
        bool const cut_first = first && first->GetBegin() < span.begin;
        bool const cut_last = last && last->GetEnd() > span.end;
        // When one object covers the whole span and more on both sides, its end moves in by the
        // span's length. Otherwise the edges are trimmed: removing 100 to 150 from 0 to 120 and
        // 120 to 200 leaves 0 to 100 and 150 to 200, and CloseUp brings the second to 100.
        if (first == last && cut_first && cut_last) {
            SetObjectEnd(first, first->GetEnd() - span.Duration());
        } else {
            if (cut_first)
                SetObjectEnd(first, span.begin);
            if (cut_last)
                SetObjectBegin(last, span.end);
        }
        CloseUp(span);
    });
    return true;
}

void BaseLine::CloseUp(const TimeSpan& span)
{
    BaseLineObject* object = FindObjectAt(span.begin, FindMode::FirstNotEnded);
    while (object && object->GetBegin() < span.end) {
        // Read before Delete, after which the object can no longer be asked. Objects that begin
        // before the span have been trimmed and stay.
        BaseLineObject* const next = GetNextObject(object);
        if (object->GetBegin() >= span.begin)
            object->Delete();
        object = next;
    }
    ShiftObjects(object, -span.Duration());
}

BaseLine::ObjectPtr BaseLine::ClonePart(const BaseLineObject& object, const Part& part)
{
    ObjectPtr clone = object.Clone();
    // The end first has room to go anywhere.
    clone->SetBegin(0);
    // A part counts from the object's begin. Part 50 to 150 of an object at 100 to 300 becomes a
    // clone at 150 to 250 with the fractions 0.25 and 0.75. They are taken from the clone's actual
    // times, in case its own limits changed them.
    clone->SetEnd(object.GetBegin() + part.end);
    clone->SetBegin(object.GetBegin() + part.begin);
    if (object.GetDuration() > 0 && clone->GetDuration() > 0)
        clone->NarrowTo(FractionAt(object, clone->GetBegin()), FractionAt(object, clone->GetEnd()));
    return clone;
}

void BaseLine::ReplaceWithParts(BaseLineObject* object, const std::vector<Part>& parts)
{
    if (locked_ || !Has(object) || parts.empty())
        return;
    Update([&] {
        // The parts are laid end to end from the old begin, and each is cut to the room left
        // before the next object. With the object at 100, the next at 320 and parts 0 to 50 and
        // 100 to 300, the first lies at 100 to 150 and the second, cut to 170, at 150 to 320.
        BaseLineObject* const next = GetNextObject(object);
        double place = object->GetBegin();
        // Keeps the original alive as the pattern for the clones after it has left the line.
        ObjectPtr const whole = RemoveObject(object);
        for (Part part : parts) {
            if (next)
                part.end = std::min(part.end, part.begin + next->GetBegin() - place);
            if (!(part.end > part.begin))
                continue;
            ObjectPtr clone = ClonePart(*whole, part);
            BaseLineObject* const added = clone.get();
            if (!InsertObject(std::move(clone), place))
                break;
            place = added->GetEnd();
        }
    });
}

void BaseLine::ResetFlags()
{
    if (locked_)
        SetLocked(false);
    if (!enabled_)
        SetEnabled(true);
}

void BaseLine::Reset()
{
    Update([&] {
        // Unlocking comes first, since RemoveAllObjects deletes objects one by one only in an
        // unlocked line.
        ResetFlags();
        RemoveAllObjects();
    });
}

void BaseLine::DropObjects()
{
    // Works on a locked line too and skips OnObjectRemoved; each detached object is destroyed at
    // once.
    while (!IsEmpty())
        DetachObject(BaseLine::GetLastObject());
}

void BaseLine::Delete()
{
    if (!group_ || group_->IsMainLine(GetIndex()))
        return;
    RemoveAllObjects();
    // The returned owner is discarded, which destroys this line, so no member may be used after
    // this call.
    group_->RemoveLine(this);
}

bool BaseLine::SaveState(XML::XMLNodeWrapper node) const
{
    if (!TimeLineDataObject::SaveState(node))
        return false;
    SaveField save(node);
    save(tags::enabled, enabled_);
    save(tags::locked, locked_);
    XML::XMLNodeWrapper objects = node.AddChild(tags::Objects);
    for (auto& object : objects_)
        object->SaveState(objects.AddChild(tags::Object));
    return true;
}

bool BaseLine::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    // False means that some object could not be loaded; the others are kept all the same.
    bool complete = false;
    Announce(&Events::LineChange, this, [&] {
        Update([&] {
            ResetFlags();
            DropObjects();
        });
        TimeLineDataObject::LoadState(node);
        LoadField const load(node);
        load(tags::enabled, enabled_);
        complete = LoadObjects(node.GetChildByName(tags::Objects));
        // Last, since a locked line takes no objects.
        load(tags::locked, locked_);
    });
    return complete;
}

bool BaseLine::LoadObjects(const XML::XMLNodeWrapper& node)
{
    // Only a failed LoadState changes the answer; an object that CanAddObject refuses is just left
    // out.
    bool complete = true;
    std::vector<ObjectPtr> loaded;
    for (auto& child : node.GetChildElements()) {
        ObjectPtr object = CreateObject();
        if (!object->LoadState(child))
            complete = false;
        else if (CanAddObject(object.get()))
            loaded.push_back(std::move(object));
    }
    // Objects of one begin keep the order in which they were saved.
    std::ranges::stable_sort(loaded, {}, [](auto& object) { return object->GetBegin(); });
    // Appending needs the line emptied beforehand and the objects sorted. AddObject would not do
    // here, as it puts a newcomer in front of others with a length and the same begin, and so
    // would turn their order round.
    for (ObjectPtr& object : loaded)
        PutAt(std::move(object), GetObjectCount());
    return complete;
}

}
