/*
 * Ties a line to one object class, so that lookups answer that class without a cast by the caller
 * and other classes are refused. LineOf leaves the searching to BaseLine and changes only the
 * return types. ClipLine adds time edits that cut clips, and its two final kinds narrow what may
 * be added by testing the source as well.
 */
#pragma once

#include "line.h"
#include "object_kinds.h"

namespace TimeLineEditing {

// A line that holds objects of one class only.
template <class Object>
class LineOf : public BaseLine {
public:
    using BaseLine::BaseLine;

    Object* GetFirstObject() const override { return Typed(BaseLine::GetFirstObject()); }
    Object* GetLastObject() const override { return Typed(BaseLine::GetLastObject()); }
    Object* GetNextObject(const BaseLineObject* object) const override
    {
        return Typed(BaseLine::GetNextObject(object));
    }
    Object* GetPrevObject(const BaseLineObject* object) const override
    {
        return Typed(BaseLine::GetPrevObject(object));
    }
    Object* FindObjectAt(double time, FindMode mode) const override
    {
        return Typed(BaseLine::FindObjectAt(time, mode));
    }

    bool CanAddObject(const BaseLineObject* object) const override
    {
        // This test is what lets Typed cast unchecked; the base call before it refuses null and
        // locked lines.
        return BaseLine::CanAddObject(object) && dynamic_cast<const Object*>(object);
    }
    ObjectPtr CreateObject() const override { return std::make_unique<Object>(); }

private:
    // Null stays null, so the ends of a line still show. An object of another class on the line
    // would break this cast.
    static Object* Typed(BaseLineObject* object) { return static_cast<Object*>(object); }
};

using EffectLine = LineOf<EffectLineObject>;
using DeletionLine = LineOf<DeletionLineObject>;

// A line of clips that are cut, not stretched, where time is inserted.
template <class Object>
class ClipLine : public LineOf<Object> {
public:
    using LineOf<Object>::LineOf;

    bool InsertTime(double time, double duration) override;
    bool RemoveTime(double time, double duration) override;
};

// Music and other sound.
class MixLine final : public ClipLine<MixLineObject> {
public:
    using ClipLine::ClipLine;
    bool CanAddObject(const BaseLineObject* object) const override;
};

// Pictures and clips over the main video.
class PipLine final : public ClipLine<PipLineObject> {
public:
    using ClipLine::ClipLine;
    bool CanAddObject(const BaseLineObject* object) const override;
};

}
