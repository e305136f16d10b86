#pragma once

#include "rows.h"

namespace pictoreel {

// The rows of a timeline from top to bottom: tracks, and groups with their tracks right behind them.
//
// Four counts are in use: all rows, the tracks alone, the groups alone, and the top level, where a group with its
// tracks is one row. A place is an index in a group, or on the top level when the group is none. Rows that are moved
// leave first; the index counts what remains.
class TimelineRows {
public:
    int GetItemCount() const { return static_cast<int>(rows_.size()); }
    int GetLineCount() const { return static_cast<int>(All<TKIVLine3>().size()); }
    int GetGroupCount() const { return static_cast<int>(All<TKIVLineGroup3>().size()); }
    // Nothing for an index out of range.
    TKIVBaseLine3* GetItems(int index) const { return At(All<TKIVBaseLine3>(), index); }
    TKIVLine3* GetLines(int index) const { return At(All<TKIVLine3>(), index); }
    TKIVLineGroup3* GetGroup(int index) const { return At(All<TKIVLineGroup3>(), index); }
    // -1 for a row that does not count there.
    int IndexOf(const TKIVBaseLine3* row) const;
    int LineIndexOf(const TKIVBaseLine3* row) const { return IndexAmong<TKIVLine3>(row); }
    int GroupIndexOf(const TKIVBaseLine3* row) const { return IndexAmong<TKIVLineGroup3>(row); }
    int IndexInGroup(const TKIVLine3& line) const;
    int TopLevelIndex(const TKIVBaseLine3& row) const;

    // A timeline takes rows once it has a ruler.
    TKIVLineGroup3* AddGroup() { return InsertGroup(GetItemCount()); }
    TKIVLineGroup3* InsertGroup(int index);
    TKIVLineGroup3* InsertGroup(int index, std::unique_ptr<TKIVLineGroup3> group);
    TKIVLine3* AddLine(TKIVLineGroup3* group = nullptr) { return InsertLine(group, GetItemCount()); }
    TKIVLine3* InsertLine(TKIVLineGroup3* group, int index);
    TKIVLine3* InsertLine(TKIVLineGroup3* group, int index, std::unique_ptr<TKIVLine3> line);
    void DeleteLine(TKIVLine3* line);
    void DeleteLine(int index) { DeleteLine(GetLines(index)); }
    // Without its tracks they move to the top level.
    void DeleteGroup(TKIVLineGroup3* group, bool with_lines);
    void DeleteGroup(int index, bool with_lines) { DeleteGroup(GetGroup(index), with_lines); }
    void Clear();

    void MoveLine(TKIVLine3* line, TKIVLineGroup3* group, int index);
    void MoveLine(TKIVLine3* line, int group_index, int index) { MoveLine(line, GetGroup(group_index), index); }
    void MoveLine(TKIVLine3* line, int index);
    // To its end; -1 when there is no such track or group, else 0.
    int AddLineToGroup(int line_index, int group_index);
    void MoveGroup(TKIVLineGroup3* group, int index);

    TKIVBaseLine3* GetNextVisibleItem(const TKIVBaseLine3* row) const;
    TKIVBaseLine3* GetPreviousVisibleItem(const TKIVBaseLine3* row) const;

    // The first rows of the top level do not scroll.
    int GetFixedLines() const { return fixed_lines_; }
    void SetFixedLines(int count);

    // Rows that have a place, one below the other, as far as they have come up by scrolling.
    struct Placed {
        TKIVBaseLine3* row;
        TRect rect;
        bool fixed;
    };
    std::vector<Placed> PlaceRows(int width, int scrolled) const;

protected:
    explicit TimelineRows(TKIVTimeLine3& timeline) : timeline_(timeline) { }
    ~TimelineRows() = default;
    virtual bool TakesRows() const = 0;
    virtual void RowsChanged() = 0;

    template <class Row>
    std::vector<Row*> All() const
    {
        std::vector<Row*> found;
        for (auto& row : rows_)
            if (auto* const one = dynamic_cast<Row*>(row.get()))
                found.push_back(one);
        return found;
    }

private:
    template <class Row>
    int IndexAmong(const TKIVBaseLine3* row) const
    {
        auto const rows = All<Row>();
        auto const found = std::ranges::find(rows, row);
        return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
    }
    using Rows = std::vector<std::unique_ptr<TKIVBaseLine3>>;
    template <class Row>
    static Row* At(const std::vector<Row*>& rows, int index)
    {
        return index >= 0 && index < static_cast<int>(rows.size()) ? rows[index] : nullptr;
    }
    // Where a place is among all rows.
    int Position(const TKIVLineGroup3* group, int index) const;
    Rows Take(int first, int count);
    void Put(int position, Rows rows);
    void Put(int position, std::unique_ptr<TKIVBaseLine3> row);

    TKIVTimeLine3& timeline_;
    Rows rows_;
    int fixed_lines_ = 0;
};

}
