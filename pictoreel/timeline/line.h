#pragma once

#include "line_object.h"

#include <vector>

namespace TimeLineEditing {

struct TimeSpan;

// How FindObjectAt chooses.
enum class FindMode {
    // The first object that has begun and not yet ended at the time.
    At = 0,
    // The last one that has begun.
    LastBegun = 1,
    // The first one that has not yet ended; it may begin later.
    FirstNotEnded = 2,
    // The last one that begins exactly then.
    BeginsAt = 3,
};

// One track: objects in the order of their begins, and the rules by which they get, keep and change their places.
//
// The line owns the objects on it. Operations that take an object in move the given unique_ptr only when they answer
// true. Times are floored to whole milliseconds before use. A locked line refuses every edit; edits given null or an
// object of another line do nothing.
class BaseLine : public TimeLineDataObject {
public:
    using ObjectPtr = std::unique_ptr<BaseLineObject>;
    // A piece of an object, in times since the object's begin.
    struct Part {
        double begin;
        double end;
    };

    explicit BaseLine(BaseGroup* group) : group_(group) { }
    TimeLineObject* GetParent() override;
    BaseGroup* GetGroup() const { return group_; }
    // The place in the group, -1 outside of it.
    int GetIndex() const;

    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool IsLocked() const { return locked_; }
    void SetLocked(bool locked);

    int GetObjectCount() const { return objects_.GetSize(); }
    bool IsEmpty() const { return objects_.IsEmpty(); }
    int IndexOfObject(const BaseLineObject* object) const { return Has(object) ? object->index_ : -1; }
    virtual BaseLineObject* GetFirstObject() const { return GetObject(0); }
    virtual BaseLineObject* GetLastObject() const { return GetObject(GetObjectCount() - 1); }
    // The one after null is the first.
    virtual BaseLineObject* GetNextObject(const BaseLineObject* object) const;
    virtual BaseLineObject* GetPrevObject(const BaseLineObject* object) const;
    virtual BaseLineObject* FindObjectAt(double time, FindMode mode) const;

    virtual bool CanAddObject(const BaseLineObject* object) const { return object && !locked_; }
    // Where an object would go that is put at the time. With `shrink` it may get less than its own duration to fit into
    // a gap.
    virtual bool FindPlace(
        const BaseLineObject* object, double time, double& begin, bool shrink, double& duration) const;

    // Puts an object where its begin says, whatever it overlaps: in front of others with the same begin, unless it was
    // taken from between them.
    bool AddObject(ObjectPtr&& object);
    ObjectPtr DetachObject(BaseLineObject* object);

    // Puts a new object, or one from this or another line, at the end or near a time.
    bool AppendObject(ObjectPtr&& object);
    bool AppendObject(BaseLineObject* object);
    bool InsertObject(ObjectPtr&& object, double time);
    bool InsertObject(BaseLineObject* object, double time);
    void MoveObjectBy(BaseLineObject* object, double delta);
    // Nothing when the line is locked.
    ObjectPtr RemoveObject(BaseLineObject* object);
    void RemoveAllObjects();

    void SetObjectBegin(BaseLineObject* object, double time);
    void SetObjectEnd(BaseLineObject* object, double time);
    // Changes a time to the nearest one that the object may begin or end at.
    void ClampObjectBegin(const BaseLineObject* object, double& time) const;
    void ClampObjectEnd(const BaseLineObject* object, double& time) const;

    // Moves an object and all after it, whatever they then overlap.
    virtual void ShiftObjects(BaseLineObject* first, double delta);
    // Cuts every object in two that lies across the time.
    bool SplitAt(double time);
    virtual bool InsertTime(double time, double duration);
    virtual bool RemoveTime(double time, double duration);
    // Keeps only these pieces of an object, laid end to end from its begin.
    virtual void ReplaceWithParts(BaseLineObject* object, const std::vector<Part>& parts);

    // Empties the line, locked or not, for its content to be replaced: nothing outside the line moves.
    void DropObjects();
    // Unlocked, enabled and empty.
    virtual void Reset();
    // Takes the line out of its group and destroys it with all its objects. A main line stays as it is.
    void Delete();
    // An empty object of the line's kind, on no line.
    virtual ObjectPtr CreateObject() const { return std::make_unique<BaseLineObject>(); }

    bool SaveState(XML::XMLNodeWrapper node) const override;
    // False when an object could not be loaded; all others are.
    bool LoadState(const XML::XMLNodeWrapper& node) override;

protected:
    BaseLineObject* GetObject(int index) const;
    // A copy of a piece of an object, on no line.
    static ObjectPtr ClonePart(const BaseLineObject& object, const Part& part);

    // Deletes what begins in the span and moves up what comes after it.
    void CloseUp(const TimeSpan& span);

    // The rules of the line's kind.
    virtual void LimitObjectBegin(const BaseLineObject* object, double& time) const;
    virtual void LimitObjectEnd(const BaseLineObject* object, double& time) const;
    virtual void OnObjectBeginChanged(BaseLineObject*, double /*old_time*/, double /*new_time*/) { }
    virtual void OnObjectEndChanged(BaseLineObject*, double /*old_time*/, double /*new_time*/) { }
    // `index` is where the object stood.
    virtual void OnObjectRemoved(const BaseLineObject&, int /*index*/) { }
    // Moves an object that is about to be added to the time, and makes room. `held` owns it afterwards; one on a line
    // leaves it. False when there is nothing to add.
    virtual bool PrepareObjectAt(BaseLineObject* object, ObjectPtr& held, double time);

private:
    bool Has(const BaseLineObject* object) const { return object && object->GetLine() == this; }
    bool Append(BaseLineObject* object, ObjectPtr& held);
    bool Insert(BaseLineObject* object, ObjectPtr& held, double time);
    bool Place(BaseLineObject* object, ObjectPtr& held, double time);
    int PlaceFor(const BaseLineObject& object) const;
    // How many objects of the same begin stand before this one.
    int PlaceAmongEquals(const BaseLineObject& object) const;
    void PutAt(ObjectPtr object, int index);
    // Tells the objects from an index on where they stand now.
    void Renumber(int index);

    friend class BaseLineObject;
    void ForgetReach(int index);
    // The index of the first object that ends after the time.
    int FirstEndingAfter(double time) const;
    void ResetFlags();
    bool LoadObjects(const XML::XMLNodeWrapper& node);

    Templates::CArray<ObjectPtr> objects_;
    // For each object the latest end of it and all before it, so that searches need not look at every object. It is cut
    // off where an object changes and continued by the next search.
    mutable std::vector<double> reach_;
    bool enabled_ = true;
    bool locked_ = false;
    BaseGroup* group_;
};

// For undo, which restores exactly what was there.
inline bool AddLineObject(BaseLine* line, BaseLine::ObjectPtr&& object)
{
    return line->AddObject(std::move(object));
}
inline BaseLine::ObjectPtr RemoveLineObject(BaseLine* line, BaseLineObject* object)
{
    return line->DetachObject(object);
}

}
