/*
 * Turns the notifications of a timeline into text that a test can compare, and checks that they
 * nest. The receiver methods are generated by a macro and hand only their own name and the before
 * flag to Hear; the objects concerned are ignored. Hear feeds two separate records: the text,
 * which Take hands out and empties, and a stack of changes still open, from which IsBalanced
 * answers.
 */
#pragma once

#include "pictoreel/timeline/data/timeline_events.h"

#include <string>
#include <vector>

// Writes down what a timeline tells: "+Name" before a change and "-Name" after it, one blank between them.
class Recorder : public TimeLineEditing::ITimeLineEventsReceiver {
public:
    // Clears the text but neither open_ nor balanced_, so it may be called in the middle of a
    // change: the later "-Name" still finds its "+Name" on the stack.
    std::string Take() { return std::exchange(heard_, {}); }
    // Whether every "+" had its "-" in the right order.
    bool IsBalanced() const { return balanced_ && open_.empty(); }

private:
    void Hear(const char* name, bool before)
    {
        heard_ += std::string(heard_.empty() ? "" : " ") + (before ? "+" : "-") + name;
        // An end must match the change opened last: "+A +B -B -A" empties the stack, while "+A +B
        // -A" finds B on top and fails. The && keeps balanced_ false from then on, and nothing
        // more is popped.
        if (before) {
            open_.push_back(name);
        } else if (balanced_ = balanced_ && !open_.empty() && open_.back() == name; balanced_) {
            open_.pop_back();
        }
    }

// #name makes the text the method's own name, and __VA_ARGS__ takes the arguments ahead of the
// flag. Because of override, a signature that differs from the interface does not compile.
#define HEAR(name, ...)                                                                                                \
    void name(__VA_ARGS__, bool before) override { Hear(#name, before); }
    HEAR(DataChange, TimeLineEditing::TimeLineObject*)
    HEAR(MaskChange, TimeLineEditing::TimeLineObject*)
    HEAR(EffectInsert, TimeLineEditing::TimeLineObject*)
    HEAR(EffectRemove, TimeLineEditing::TimeLineObject*)
    HEAR(EffectMove, TimeLineEditing::TimeLineObject*)
    HEAR(EffectExchange, TimeLineEditing::TimeLineObject*, TimeLineEditing::TimeLineObject*)
    HEAR(EffectChange, TimeLineEditing::TimeLineObject*)
    HEAR(ComposeChange, TimeLineEditing::TimeLineObject*)
    HEAR(EnvelopePointAdd, TimeLineEditing::TimeLineObject*, int)
    HEAR(EnvelopePointDelete, TimeLineEditing::TimeLineObject*, int)
    HEAR(EnvelopePointChange, TimeLineEditing::TimeLineObject*, int)
    HEAR(EnvelopeChange, TimeLineEditing::TimeLineObject*)
    HEAR(TrajectoryPointAdd, TimeLineEditing::TimeLineObject*, int)
    HEAR(TrajectoryPointDelete, TimeLineEditing::TimeLineObject*, int)
    HEAR(TrajectoryPointChange, TimeLineEditing::TimeLineObject*, int)
    HEAR(TrajectoryChange, TimeLineEditing::TimeLineObject*)
    HEAR(ChromokeyChange, TimeLineEditing::TimeLineObject*)
    HEAR(SourceChange, TimeLineEditing::Source*)
    HEAR(ObjectInsert, TimeLineEditing::BaseLineObject*)
    HEAR(ObjectRemove, TimeLineEditing::BaseLineObject*)
    HEAR(ObjectMove, TimeLineEditing::BaseLineObject*)
    HEAR(ObjectBeginChange, TimeLineEditing::BaseLineObject*)
    HEAR(ObjectEndChange, TimeLineEditing::BaseLineObject*)
    HEAR(ObjectChange, TimeLineEditing::BaseLineObject*)
    HEAR(LineInsert, TimeLineEditing::BaseLine*)
    HEAR(LineRemove, TimeLineEditing::BaseLine*)
    HEAR(LineMove, TimeLineEditing::BaseLine*)
    HEAR(LineExchange, TimeLineEditing::BaseLine*, TimeLineEditing::BaseLine*)
    HEAR(LineChange, TimeLineEditing::BaseLine*)
    HEAR(GroupChange, TimeLineEditing::BaseGroup*)
    HEAR(MarkerInsert, TimeLineEditing::Marker*)
    HEAR(MarkerRemove, TimeLineEditing::Marker*)
    HEAR(MarkerChange, TimeLineEditing::Marker*)
    HEAR(Update, TimeLineEditing::TimeLine*)
#undef HEAR

    std::string heard_;
    std::vector<std::string> open_;
    bool balanced_ = true;
};
