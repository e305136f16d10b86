/*
 * Changes the selections and markers of a trim bar and raises OnChange when a setter really alters
 * one. Accepted positions of a selection go through Set, which drops those equal to the present
 * ones. The list gives one fade setting to all its selections and can cut one of them in two.
 */
#include "marks.h"

namespace pictoreel {

void TKVZMTSelection::Set(const Positions& positions)
{
    if (positions == at_)
        return;
    at_ = positions;
    OnChange();
}

void TKVZMTSelection::SetSPos(int position)
{
    // Without fades the fade-in position moves along with the start, so the two stay equal.
    if (position <= (use_fade_ ? at_.fade_in : at_.end))
        Set({position, use_fade_ ? at_.fade_in : position, at_.fade_out, at_.end});
}

void TKVZMTSelection::SetEPos(int position)
{
    if (position >= (use_fade_ ? at_.fade_out : at_.start))
        Set({at_.start, at_.fade_in, use_fade_ ? at_.fade_out : position, position});
}

void TKVZMTSelection::SetFIN(int position)
{
    if (use_fade_ && position <= at_.fade_out)
        Set({at_.start, position, at_.fade_out, at_.end});
}

void TKVZMTSelection::SetFOUT(int position)
{
    if (use_fade_ && position >= at_.fade_in)
        Set({at_.start, at_.fade_in, position, at_.end});
}

void TKVZMTSelection::SetPositions(int start, int end, int fade_out, int fade_in)
{
    if (start <= fade_in && fade_in <= fade_out && fade_out <= end)
        Set({start, fade_in, fade_out, end});
}

void TKVZMTMarker::SetValue(int value)
{
    if (std::exchange(value_, value) != value)
        OnChange();
}

void TKVZMTMarker::SetFixed(bool fixed)
{
    if (std::exchange(fixed_, fixed) != fixed)
        OnChange();
}

void TKVZMTSelections::SetUseFade(bool use)
{
    use_fade_ = use;
    for (auto& selection : *this) {
        selection->use_fade_ = use;
        // This writes past Set, so no OnChange is raised and the caller has to repaint. The
        // lengths of the fades are lost.
        if (!use)
            selection->at_ = {selection->SPos(), selection->SPos(), selection->EPos(), selection->EPos()};
    }
}

TKVZMTSelection* TKVZMTSelections::Insert(int index)
{
    auto selection = std::make_unique<TKVZMTSelection>();
    selection->use_fade_ = use_fade_;
    return TrimMarks::Insert(index, std::move(selection));
}

bool TKVZMTSelections::Split(int index, int position)
{
    TKVZMTSelection* const right = (*this)[index];
    if (!right || position <= right->SPos() || position >= right->EPos())
        return false;
    BeginUpdate();
    auto const [start, fade_in, fade_out, end] = right->at_;
    // The cut edges get no fade: 0 to 100 with fades up to 20 and from 80, split at 50, gives 0,
    // 20, 50, 50 and 50, 50, 80, 100.
    Insert(index)->SetPositions(start, position, std::min(fade_out, position), std::min(fade_in, position));
    right->SetPositions(position, end, std::max(fade_out, position), std::max(fade_in, position));
    EndUpdate();
    return true;
}

}
