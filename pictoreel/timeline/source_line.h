#pragma once

#include "line_kinds.h"

namespace TimeLineEditing {

// The slideshow itself: slides and clips one after the other. Where one ends after the next has begun, the two overlap
// by their transition.
//
// Every edit ripples: what lies behind a change moves with it, transitions keep their lengths, and no gaps are left.
// With the timeline's time binding on, the other lines and the markers move too.
class SourceLine final : public LineOf<SourceLineObject> {
public:
    using LineOf::LineOf;

    // Of the line's group, in percent.
    int32_t GetVolume() const;
    void SetVolume(int32_t volume);

    // Always at the border of two objects, or inside the object before when a transition is dragged longer or shorter.
    bool FindPlace(
        const BaseLineObject* object, double time, double& begin, bool shrink, double& duration) const override;
    void ShiftObjects(BaseLineObject* first, double delta) override;
    // Refused: time is inserted by inserting objects.
    bool InsertTime(double time, double duration) override;
    bool RemoveTime(double time, double duration) override;
    void ReplaceWithParts(BaseLineObject* object, const std::vector<Part>& parts) override;
    void Reset() override;

private:
    void LimitObjectBegin(const BaseLineObject* object, double& time) const override;
    void LimitObjectEnd(const BaseLineObject* object, double& time) const override;
    void OnObjectBeginChanged(BaseLineObject* object, double old_time, double new_time) override;
    void OnObjectEndChanged(BaseLineObject* object, double old_time, double new_time) override;
    void OnObjectRemoved(const BaseLineObject& object, int index) override;
    bool PrepareObjectAt(BaseLineObject* object, ObjectPtr& held, double time) override;

    // How long an object and the one before it play together.
    double TransitionInto(const BaseLineObject* object) const;
    // The two transitions of an object; it cannot be shorter.
    double Transitions(const BaseLineObject* object) const;
    // Cuts an object in two and gives the second half; nothing when the time does not lie inside it.
    BaseLineObject* SplitOff(BaseLineObject* object, double time);
    // Moves what the timeline binds to this line.
    void ShiftBoundLines(double time, double delta);
};

}
