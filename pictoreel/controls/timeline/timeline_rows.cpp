/*
 * Keeps the rows of a timeline in one flat list and translates between it and the places that
 * callers give. A group's tracks stand right behind it and point to it, so a row without a group
 * is one of the top level. Position turns an index in a group or on the top level into one of the
 * list, where Take and Put move rows out and in. Each change ends in RowsChanged, once the list is
 * whole again.
 */
#include "timeline_rows.h"

#include "timeline.h"

namespace pictoreel {
namespace {

// The group that the row stands below, if any.
const TKIVLineGroup3* GroupOf(const TKIVBaseLine3& row)
{
    auto* const line = dynamic_cast<const TKIVLine3*>(&row);
    return line ? line->Group() : nullptr;
}

}

// No row in the list is null, so none gives -1 just as a stranger does, and deleting or moving
// either is ignored.
int TimelineRows::IndexOf(const TKIVBaseLine3* row) const
{
    auto const found = std::ranges::find(rows_, row, &std::unique_ptr<TKIVBaseLine3>::get);
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

int TimelineRows::IndexInGroup(const TKIVLine3& line) const
{
    // With the group at 3 and the track at 5 this is 5 - 3 - 1 = 1, the second track.
    return line.Group() ? IndexOf(&line) - IndexOf(line.Group()) - 1 : TopLevelIndex(line);
}

// Counts the rows before it that have no group, so the row must be in the list. A track in a group
// gets one more than its group.
int TimelineRows::TopLevelIndex(const TKIVBaseLine3& row) const
{
    auto const before = rows_.begin() + IndexOf(&row);
    return static_cast<int>(std::count_if(rows_.begin(), before, [](auto& other) { return !GroupOf(*other); }));
}

int TimelineRows::Position(const TKIVLineGroup3* group, int index) const
{
    index = std::max(index, 0);
    if (group)
        return IndexOf(group) + 1 + std::min(index, group->LineCount());
    // Only rows without a group use up the index. With a group, its two tracks and a single track,
    // index 1 passes over the two and stops at 3. An index past the end gives the end.
    int position = 0;
    for (; position < GetItemCount(); position++)
        if (!GroupOf(*rows_[position]) && index-- == 0)
            break;
    return position;
}

// Tells nobody, as the list may be only half changed here; the caller goes on to Put or
// RowsChanged.
TimelineRows::Rows TimelineRows::Take(int first, int count)
{
    auto const begin = rows_.begin() + first, end = begin + count;
    Rows taken(std::make_move_iterator(begin), std::make_move_iterator(end));
    rows_.erase(begin, end);
    return taken;
}

void TimelineRows::Put(int position, Rows rows)
{
    rows_.insert(rows_.begin() + position, std::make_move_iterator(rows.begin()), std::make_move_iterator(rows.end()));
    RowsChanged();
}

void TimelineRows::Put(int position, std::unique_ptr<TKIVBaseLine3> row)
{
    Rows rows;
    rows.push_back(std::move(row));
    Put(position, std::move(rows));
}

TKIVLineGroup3* TimelineRows::InsertGroup(int index)
{
    return InsertGroup(index, std::make_unique<TKIVLineGroup3>(timeline_));
}

TKIVLineGroup3* TimelineRows::InsertGroup(int index, std::unique_ptr<TKIVLineGroup3> group)
{
    if (!TakesRows() || !group)
        return nullptr;
    auto* const inserted = group.get();
    Put(Position(nullptr, index), std::move(group));
    return inserted;
}

TKIVLine3* TimelineRows::InsertLine(TKIVLineGroup3* group, int index)
{
    return InsertLine(group, index, std::make_unique<TKIVLine3>(timeline_));
}

TKIVLine3* TimelineRows::InsertLine(TKIVLineGroup3* group, int index, std::unique_ptr<TKIVLine3> line)
{
    if (!TakesRows() || !line)
        return nullptr;
    auto* const inserted = line.get();
    // Put calls RowsChanged, which has to find the track in its group already.
    line->group_ = group;
    Put(Position(group, index), std::move(line));
    return inserted;
}

void TimelineRows::DeleteLine(TKIVLine3* line)
{
    int const index = IndexOf(line);
    if (index < 0)
        return;
    auto const deleted = Take(index, 1);
    RowsChanged();
}

void TimelineRows::DeleteGroup(TKIVLineGroup3* group, bool with_lines)
{
    int const index = IndexOf(group);
    if (index < 0)
        return;
    auto deleted = Take(index, with_lines ? 1 + group->LineCount() : 1);
    deleted.clear();
    RowsChanged();
}

void TimelineRows::Clear()
{
    // The rows leave the list before the first is destroyed, so whatever asks for rows meanwhile
    // finds none.
    auto deleted = std::exchange(rows_, {});
    deleted.clear();
    RowsChanged();
}

void TimelineRows::MoveLine(TKIVLine3* line, TKIVLineGroup3* group, int index)
{
    int const from = IndexOf(line);
    if (from < 0)
        return;
    // Position is asked after the track has left: with A, B and C, moving A to 1 gives B, A, C.
    auto taken = Take(from, 1);
    line->group_ = group;
    Put(Position(group, index), std::move(taken));
}

void TimelineRows::MoveLine(TKIVLine3* line, int index)
{
    if (line)
        MoveLine(line, line->Group(), index);
}

int TimelineRows::AddLineToGroup(int line_index, int group_index)
{
    TKIVLine3* const line = GetLines(line_index);
    TKIVLineGroup3* const group = GetGroup(group_index);
    if (!line || !group)
        return -1;
    MoveLine(line, group, group->LineCount());
    return 0;
}

void TimelineRows::MoveGroup(TKIVLineGroup3* group, int index)
{
    int const from = IndexOf(group);
    if (from < 0)
        return;
    auto taken = Take(from, 1 + group->LineCount());
    Put(Position(nullptr, index), std::move(taken));
}

TKIVBaseLine3* TimelineRows::GetNextVisibleItem(const TKIVBaseLine3* row) const
{
    auto const first = rows_.begin() + IndexOf(row) + 1;
    auto const found = std::find_if(first, rows_.end(), [](auto& other) { return other->Shown(); });
    // For no row the search began at the first one, so that case is sorted out here.
    return found == rows_.end() || !row ? nullptr : found->get();
}

TKIVBaseLine3* TimelineRows::GetPreviousVisibleItem(const TKIVBaseLine3* row) const
{
    for (int i = IndexOf(row) - 1; i >= 0; i--)
        if (rows_[i]->Shown())
            return rows_[i].get();
    return nullptr;
}

void TimelineRows::SetFixedLines(int count)
{
    if (count < 0 || count == fixed_lines_)
        return;
    fixed_lines_ = count;
    RowsChanged();
}

std::vector<TimelineRows::Placed> TimelineRows::PlaceRows(int width, int scrolled) const
{
    std::vector<Placed> placed;
    int const first_scrolling = Position(nullptr, fixed_lines_);
    int top = 0;
    for (int i = 0; i < GetItemCount(); i++) {
        // Comes before the test for Shown, so that the rows scroll even if this one is hidden.
        // With a fixed row 60 high and 25 scrolled, the next starts at 35, partly under it.
        if (i == first_scrolling)
            top -= scrolled;
        if (!rows_[i]->Shown())
            continue;
        int const bottom = top + rows_[i]->Height();
        placed.push_back({rows_[i].get(), {0, top, width, bottom}, i < first_scrolling});
        top = bottom;
    }
    return placed;
}

}
