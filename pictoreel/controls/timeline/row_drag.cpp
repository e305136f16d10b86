/*
 * Lets the mouse carry a track or a group to another place among the rows. The first Move asks the
 * listener whether the drag may start; later ones find the row under the pointer and work out a
 * Drop, which Paint shows as a line and Finish carries out. The rows keep their order until
 * Finish, so Cancel has nothing to undo.
 */
#include "row_drag.h"

#include "cursors.h"
#include "look.h"
#include "timeline.h"
#include "track_area.h"

namespace pictoreel {
namespace {

// Measured from the left edge of the area; only there does pointing at a group's own row mean
// joining it.
constexpr int kGripWidth = 25;

// Where a row would go among its new neighbours, and the line that shows it.
struct Drop {
    // Counted within the group that is joined, else at the top level. With -1 no line is shown and
    // Finish does nothing.
    int index = -1;
    int line = 0;
};

template <class Row>
Row* As(TKIVBaseLine3* row)
{
    return dynamic_cast<Row*>(row);
}

class RowDrag : public Edit {
public:
    explicit RowDrag(TKIVBaseLine3& row) : row_(&row), timeline_(row.TimeLine()) { }

    void Move(TPoint place) override
    {
        // Asked on the first move, so a mere click starts no drag, and asked just once: a refusal
        // holds for the rest of this edit.
        if (state_ == Waiting && row_) {
            state_ = Start() ? Running : Refused;
            timeline_.Area().Cursor = state_ == Running ? crClosedHand : crDefault;
        }
        if (state_ != Running || !row_)
            return;
        auto const rows = timeline_.PlacedRows();
        if (rows.empty())
            return;
        // The first row that ends below the pointer, which relies on the rows coming from top to
        // bottom. Below them all, the last row is the target.
        auto const under = std::ranges::find_if(rows, [&](auto& placed) { return place.y < placed.rect.bottom; });
        bool const past_end = under == rows.end();
        auto const& target = past_end ? rows.back() : *under;
        // Keeps the listener from being asked on each move of the mouse. The group is compared
        // too, since on one and the same row it changes at the edge of the grip.
        if (target.row == target_ && past_end == past_end_ && DropGroup() == GroupUnder(target, place))
            return;
        target_ = target.row;
        past_end_ = past_end;
        // FindDrop reads the target and `past_end_`, so both are set before.
        drop_ = FindDrop(GroupUnder(target, place));
    }

    void Finish() override
    {
        if (!row_ || drop_.index < 0)
            return;
        // The old places are read before the move, which changes them.
        int const old_global = row_->ItemIndex();
        if (auto* const line = Line()) {
            Ref<TKIVLineGroup3> const old_group = line->Group();
            int const old_index = timeline_.IndexInGroup(*line);
            timeline_.MoveLine(line, drop_group_, drop_.index);
            // The group has to be compared as well: the last track of a group can leave it and
            // still keep its place among all rows.
            if (row_->ItemIndex() != old_global || line->Group() != old_group)
                timeline_.OnEndLineDrag(&timeline_, line, old_group, old_index);
        } else {
            int const old_index = timeline_.GroupIndexOf(Group());
            timeline_.MoveGroup(Group(), drop_.index);
            if (row_->ItemIndex() != old_global)
                timeline_.OnEndGroupDrag(&timeline_, Group(), old_index, old_global);
        }
    }

    void Cancel() override { } // the row stays where it was
    const TKIVBaseLine3* DraggedRow() const override { return row_; }
    TKIVLineGroup3* DropGroup() const override { return drop_group_; }

    void Paint(TCanvas& canvas) override
    {
        if (drop_.index >= 0)
            canvas.FillRect(
                {0, drop_.line - 1, timeline_.Area().Width(), drop_.line + 1}, look::LinesOf(&timeline_).frame);
    }

private:
    // The row is either of them.
    TKIVLine3* Line() const { return As<TKIVLine3>(row_); }
    TKIVLineGroup3* Group() const { return As<TKIVLineGroup3>(row_); }

    bool Start()
    {
        bool accept = true;
        if (Line())
            timeline_.OnStartLineDrag(&timeline_, Line(), accept);
        else
            timeline_.OnStartGroupDrag(&timeline_, Group(), accept);
        return accept;
    }

    // The group that a track would join: that of the track below the pointer, or one that is pointed at by its grip.
    TKIVLineGroup3* GroupUnder(const TimelineRows::Placed& target, TPoint place) const
    {
        // Groups do not go into groups.
        if (!Line())
            return nullptr;
        if (auto* const line = dynamic_cast<TKIVLine3*>(target.row))
            return line->Group();
        return place.x < kGripWidth ? static_cast<TKIVLineGroup3*>(target.row) : nullptr;
    }

    Drop FindDrop(TKIVLineGroup3* group)
    {
        // The group that would be joined is painted as selected, so the old and the new one must
        // both be drawn again.
        if (group != drop_group_)
            timeline_.FullRedrawLines();
        drop_group_ = group;
        Drop const drop = Line() ? DropLine(group) : DropOfGroup();
        int const global = target_->ItemIndex();
        bool accept = true;
        // With the group at 4 and the target at 6, the place in the group is 6 - 4 - 1 = 1.
        // Pointing at the group's own row gives 0, and no group gives -1.
        if (auto* const line = Line())
            timeline_.OnMoveLineDrag(&timeline_, line, group, timeline_.LineIndexOf(target_),
                group ? std::max(global - group->ItemIndex() - 1, 0) : -1, global, accept);
        else
            timeline_.OnMoveGroupDrag(&timeline_, Group(), timeline_.GroupIndexOf(target_), global, accept);
        return accept ? drop : Drop();
    }

    // A track takes the place of the row it is dropped on. Among its own neighbours a later one moves up.
    Drop DropLine(TKIVLineGroup3* group) const
    {
        // On the group's own row: first among its tracks when they show, else behind the last.
        if (target_ == group)
            return {group->Expanded() ? 0 : group->LineCount(), target_->DrawRect().bottom};
        auto* const line = As<TKIVLine3>(target_);
        int const index = line ? timeline_.IndexInGroup(*line) : timeline_.TopLevelIndex(*target_);
        // With A, B and C in one group, A dropped on C gets index 2: once A is taken out the
        // others move up, and it lands behind C. C dropped on A gets 0.
        bool const moves_up = Line()->Group() == group && row_->ItemIndex() < target_->ItemIndex();
        if (past_end_ || moves_up)
            return {moves_up ? index : index + 1, target_->BottomOfBlock()};
        return {index, target_->DrawRect().top};
    }

    // A group goes in front of the group or track it is dropped on, or to the end.
    Drop DropOfGroup() const
    {
        auto* const line = As<TKIVLine3>(target_);
        TKIVBaseLine3* const top = line && line->Group() ? line->Group() : static_cast<TKIVBaseLine3*>(target_);
        // A group cannot be dropped on itself or on its own tracks.
        if (top == row_)
            return {};
        if (past_end_)
            return {timeline_.GetItemCount(), top->BottomOfBlock()};
        // A group that goes down leaves a gap above its new place, which is counted off: from 0 to
        // in front of 3 gives 2.
        bool const down = row_->ItemIndex() < top->ItemIndex();
        return {timeline_.TopLevelIndex(*top) - down, top->DrawRect().top};
    }

    enum { Waiting, Running, Refused } state_ = Waiting;
    Ref<TKIVBaseLine3> row_;
    TKIVTimeLine3& timeline_;
    Ref<TKIVBaseLine3> target_;
    bool past_end_ = false;
    Ref<TKIVLineGroup3> drop_group_;
    Drop drop_;
};

}

std::shared_ptr<Edit> StartRowDrag(TKIVBaseLine3& row)
{
    return std::make_shared<RowDrag>(row);
}

}
