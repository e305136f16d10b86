#pragma once
// The two kinds of rows.

#include "clip.h"

namespace pictoreel {

class TKIVBaseLine3 : public TKIVDrawItem3 {
public:
    TKIVBaseLine3(TKIVTimeLine3& timeline, int height) : TKIVDrawItem3(timeline), height_(height) { }
    // Among all rows.
    int ItemIndex() const;
    int Height() const { return height_; }
    void SetHeight(int height);
    void DragHeight(int height); // nobody is told yet
    virtual int LowestHeight() const = 0; // that the mouse leaves to it
    void MakeVisible() const; // by scrolling
    // Whether it has a place in the timeline, in view or not.
    virtual bool Shown() const { return Visible(); }
    TRect DrawRect() const override;
    virtual int BottomOfBlock() const { return DrawRect().bottom; } // with the tracks of an open group

protected:
    void EnabledChanged() override;

private:
    int height_;
};

// A header that opens and closes the tracks below it.
class TKIVLineGroup3 : public TKIVBaseLine3 {
public:
    explicit TKIVLineGroup3(TKIVTimeLine3& timeline);

    int LowestHeight() const override;
    int BottomOfBlock() const override;
    int LineCount() const;
    TKIVLine3* GetLine(int index) const;
    bool Expanded() const { return expanded_; }
    // Asks OnGroupExpanding first.
    void ExpandCollapse(bool expand);
    // Whether its tracks go with it when it is not visible.
    bool HideLineIfHideGroup() const { return hides_lines_; }
    void SetHideLineIfHideGroup(bool hide);

    TRect ExpandButton() const; // in the row; empty without tracks

protected:
    void Paint(TCanvas& canvas, const TRect& rect, const TRect& view) override;

private:
    bool expanded_ = true;
    bool hides_lines_ = true;
};

// A row of clips, with a header at the left that can hold controls.
class TKIVLine3 : public TKIVBaseLine3 {
public:
    explicit TKIVLine3(TKIVTimeLine3& timeline);
    ~TKIVLine3() override;
    TKIVLineGroup3* Group() const { return group_; }
    TKIVDrawItem3* OwnerItem() const override { return group_; }
    int LowestHeight() const override;
    bool Shown() const override;

    // Clips.
    int GetSelectionCount() const { return static_cast<int>(clips_.size()); }
    TKIVSelection3* GetSelection(int index) const;
    std::vector<TKIVSelection3*> Selections() const;
    int IndexOf(const TKIVSelection3* clip) const;
    TKIVSelection3* AddSelection() { return InsertSimpleSelection(GetSelectionCount()); }
    TKIVSelection3* InsertSimpleSelection(int index);
    void InsertSelection(int index, std::unique_ptr<TKIVSelection3> clip);
    std::unique_ptr<TKIVSelection3> TakeSelection(int index);
    void DeleteSelection(int index) { TakeSelection(index); }
    void ClearSelections();
    void MoveSelection(int from, int to);
    // The clip that is selected when the track is.
    TKIVSelection3* SelectedSelection() const { return current_; }
    int GetSelectSelectionIndex() const { return IndexOf(SelectedSelection()); }
    void SetSelectedSelection(TKIVSelection3* clip) { current_ = clip; }
    // By start, if the timeline keeps them so.
    void IndexSelectionList();

    // Where clips may lie: inside the ruler's range, snapped to others, and in a gap unless they may overlap.
    // `clip` is the one that moves, and keeps its length; none for one from outside, which is cut to the range. False
    // when there is no room.
    bool FitClip(double& start, double& end, bool moves_left, const TKIVSelection3* clip, int snap_index) const;
    // One edge of a clip stops at its neighbour, and where the clip would get too short.
    double FitStart(double start, const TKIVSelection3& clip) const;
    double FitEnd(double end, const TKIVSelection3& clip) const;
    // The clip takes the place of another one; those between close up.
    void TakePlaceOf(const TKIVSelection3& other, TKIVSelection3& clip);
    // Puts a clip between two pixels of the track area, or as near as the range of pixels allows. Clips in the way are
    // shoved on, one by the other. False, and all stay, when one finds no room in the range. A test moves nothing.
    bool MoveSelection(int left, int right, bool test, bool to_right, TKIVSelection3& clip, int min_x, int max_x);
    // Where the clips before this one end that reach into it; its start when none does.
    double CoveredUntil(const TKIVSelection3& clip) const;

    // Controls in the header. They keep their place in it and belong to the track area.
    int AddControl(TControl* control);
    TControl* GetControl(int index) const;
    void DeleteControl(int index, bool free);
    void ClearControls(bool free);
    void SetControlPos(int index, int x, int y, int width, int height);
    void PlaceControls();
    void ForgetControl(const TControl* control);

    int HeadOffset() const; // how far the row is indented in its group
    // Where clips lie in a track at this place.
    TRect ClipBand(const TRect& track) const;

protected:
    void Paint(TCanvas& canvas, const TRect& rect, const TRect& view) override;
    void Leave() override;

private:
    friend class TimelineRows;
    bool FindGap(double& start, double& end, const TKIVSelection3* clip) const;

    void PaintClips(TCanvas& canvas, const TRect& track, const TRect& view);

    struct HeadControl {
        Ref<TControl> control; // none when it has gone elsewhere
        TRect place;
        bool hidden = false; // by the track, not by the program
        bool disabled = false;
    };
    static void GiveBack(HeadControl head);
    void WidenHead(const TRect& control);

    Ref<TKIVLineGroup3> group_;
    std::vector<std::unique_ptr<TKIVSelection3>> clips_;
    Ref<TKIVSelection3> current_;
    std::vector<HeadControl> controls_;
};

}
