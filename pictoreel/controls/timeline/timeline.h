#pragma once

#include "common/controls/key_event.h"
#include "events.h"
#include "platform/ui/core/strings.h"
#include "platform/ui/pack/controls/skin_button.h"
#include "platform/ui/pack/controls/skin_scroll_bar.h"
#include "ruler.h"
#include "timeline_rows.h"

namespace pictoreel {

// A clip from outside that is dragged over the timeline. The proposed place is on the track that the caller suggests,
// the found one on the track under the pointer. Without a place there is no track, and the times are -1.
struct TKIVDragDrop3 {
    struct Place {
        TKIVLine3* line = nullptr;
        double start = -1;
        double end = -1;
    };
    TPoint place; // in the timeline
    double length = 0;
    int tag = 0; // as a clip's SnapIndex
    Place proposed;
    Place found;
};

// Tracks of clips under a ruler, which all of them scroll and zoom with.
//
// Groups, tracks and clips are made here and changed by their own functions. What the user changes is told by the
// events: before it is done, with the chance to correct or refuse it, and after.
class TKIVTimeLine3 : public TspSkinCustomControl, public TimelineRows {
public:
    explicit TKIVTimeLine3(TComponent* owner);

    // The ruler belongs to its form, and stands in the timeline while it is set here.
    TKIVScaleSlider3* Scale() const { return scale_; }
    void SetScale(TKIVScaleSlider3* scale);

    // Layout.
    Property<int> HeadWidth{this, 81, &TKIVTimeLine3::HeadWidthChanged};
    Property<TKIVTLLineHeadType> HeadStyle{this, lhtNone};
    // Of new rows, and the least that the mouse leaves to any. Negative ones are ignored.
    int LineHeight() const { return line_height_; }
    void SetLineHeight(int height) { PutSize(line_height_, height); }
    int GroupHeight() const { return group_height_; }
    void SetGroupHeight(int height) { PutSize(group_height_, height); }
    int Paragraph() const { return paragraph_; } // by which a group's tracks are indented
    void SetParagraph(int width) { PutSize(paragraph_, width); }
    Property<TKIVTLScrollVisible> ShowVScrol{this, svAuto, &TKIVTimeLine3::RowsChanged};
    Property<TKIVTLScrollVisible> ShowHScrol{this, svAuto, &TKIVTimeLine3::ScaleChanged};
    bool ScrollByPixel = true; // kept for forms that set it; rows always scroll by pixels
    Property<int> ButtonCount{this, 3, &TKIVTimeLine3::ButtonsChanged}; // in the corner above the headers
    TStringList ButtonHint; // a line for each button
    Property<Ref<TImageList>> ImageList{this, nullptr, &TKIVTimeLine3::ButtonsChanged}; // a picture for each

    // Look.
    Property<TKVZAlignStyle> TLTextAlign{this, alsCenterCenter, &TKIVTimeLine3::FullRedrawLines};
    Property<float> TransparentCrossSelection{this, 0.5f, &TKIVTimeLine3::FullRedrawLines};
    Property<bool> FullCursor{this, true, &TKIVTimeLine3::FullRedrawLines}; // the cursor's line crosses the tracks
    Property<bool> FullSelBound{this, true, &TKIVTimeLine3::FullRedrawLines}; // so do a clip's edges while they move

    // Editing.
    Property<TKIVTLSuperposition> Superposition{this, spNone, &TKIVTimeLine3::FullRedrawLines};
    bool ResizeLine = true; // rows are dragged higher or lower
    bool MoveOnlySelectedObject = true; // the mouse selects nothing
    bool DrawMoveRectIfSelectChange = true; // a clip's edge is applied when it is let go, else all the time
    bool UseLBoundWhenMoveSelection = true; // clips stay behind the ruler's first time
    bool UseRBoundWhenMoveSelection = true; // and before its last
    bool ReindexSelection = false; // clips are kept in the order of their starts
    int AlignInterval = 0; // how near in pixels a time snaps to a clip's edge or a marker; 0 is never
    bool AlignToCursor = false; // also to the ruler's cursor

    // The tracks with their headers, which is what the bars and the ruler leave.
    int ClientWidth() const;
    int ClientHeight() const;
    // By which the vertical bar scrolls; 0 while it is hidden.
    int GetVSmallChange() const { return vertical_->Visible() ? vertical_->SmallChange : 0; }
    int GetVLargeChange() const { return vertical_->Visible() ? vertical_->LargeChange : 0; }

    // Selection.
    TKIVLine3* GetActivedLine() const;
    TKIVLineGroup3* GetActivedGroup() const; // or that of the active track
    TKIVSelection3* GetSelectSelection() const { return selected_; }
    TKIVBaseLine3* ActiveRow() const { return active_row_; }
    void Select(TKIVDrawItem3* item); // none to select nothing

    // Brackets for changes of several things, between which the user neither sees nor changes anything.
    void BeginUpdate() { updates_++; }
    void EndUpdate();
    bool Updating() const { return updates_ > 0 || (scale_ && scale_->updates_ > 0); }
    bool TakesInput() const { return !Updating() && !(scale_ && scale_->MovingCursor()); }

    void ZoomIn();
    void ZoomOut();
    void ZoomFull();
    void MakeVisible(const TKIVBaseLine3* row);

    // The moving cursor, while the album plays. Until it ends, the timeline takes no input.
    void BeginMoveCursor();
    void DrawMoveCursor(double time);
    void EndMoveCursor();
    double GetMoveCursorPos() const;

    // Clips.
    void MoveSelection(TKIVSelection3* clip, TKIVLine3* line, int index);
    TKIVDrawItem3* GetObjectByCoordinate(int x, int y) const;
    // All that lies there: rows, clips and envelopes.
    std::vector<TComponent*> GetOjectsListByCoordinate(int x, int y) const;

    // For a drag from outside: where a clip may be dropped, and the frame that shows it there. No track removes it.
    bool CheckDragSelection(double& start, double& end, TKIVLine3* line, int tag) const;
    bool CheckDragSelection(TKIVDragDrop3& drop) const; // whether there is a place on the proposed track
    void DrawDropRect(TKIVLine3* line, double start, double end);

    void RedrawLines(bool full = false); // what lies over the rows, or all
    void FullRedrawLines() { RedrawLines(true); }

    timeline_events::EnvelopePoint OnAddEnvelopePoint, OnDeleteEnvelopePoint, OnChangeEnvelopePoint;
    timeline_events::SelectionChangeing OnSelectionChangeing;
    timeline_events::SelectionChange OnSelectionChange;
    timeline_events::StartSelDrag OnStartSelDrag;
    timeline_events::MoveSelDrag OnMoveSelDrag;
    timeline_events::EndSelDrag OnEndSelDrag;
    timeline_events::StartLineDrag OnStartLineDrag;
    timeline_events::MoveLineDrag OnMoveLineDrag;
    timeline_events::EndLineDrag OnEndLineDrag;
    timeline_events::StartGroupDrag OnStartGroupDrag;
    timeline_events::MoveGroupDrag OnMoveGroupDrag;
    timeline_events::EndGroupDrag OnEndGroupDrag;
    timeline_events::LineResizeing OnLineResizeing;
    timeline_events::LineResize OnLineResize;
    timeline_events::GroupExpanding OnGroupExpanding;
    timeline_events::GroupExpand OnGroupExpand;
    timeline_events::Mouse OnMouseDown, OnMouseUp;
    timeline_events::MouseMove OnMouseMove;
    timeline_events::DblClick OnDblClick;
    timeline_events::Item OnSelectItem;
    timeline_events::HeadChange OnHeadChange;
    timeline_events::BeginDraw OnBeginDraw;
    timeline_events::EndDraw OnEndDraw;
    timeline_events::RectDraw OnDropRectDraw, OnDragRectDraw;
    timeline_events::TryChangeCursor OnTryChangeCursor;
    WantKeyEvent OnWMChar;
    timeline_events::Button OnButtonClick; // without it they zoom in, zoom out and show all

    void SetFocus() override; // to the tracks
    bool WantKey(TKey key, TShiftState shift) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override; // with Ctrl it zooms
    void SetEnabled(bool enabled) override;
    void SetSkinData(TspSkinData* skin_data) override;
    void ChangeSkinData() override;

    // The rest is for the parts of the timeline.

    // Times on the screen, in pixels of the track area. Without a ruler a pixel is a unit of time.
    int PixelOf(double time) const;
    double TimeAt(int x) const;
    int PixelsOf(double span) const;
    double SpanOf(int pixels) const;
    // The first clip edge, marker or cursor that is near enough, in this order; edges of the clip itself don't count.
    bool Snap(double& time, bool starts_first, int snap_index, const TKIVSelection3* clip, bool to_cursor) const;
    double SnapCursor(double time) const;

    // Rows on the screen, in the track area.
    TKIVLineContainer3& Area() const { return *area_; }
    std::vector<Placed> PlacedRows() const;
    TRect RectOf(const TKIVBaseLine3* row) const; // empty while it has no place
    TKIVLine3* TrackAt(int y) const; // the first or last one when y is outside; nothing on a group
    bool IsFixed(const TKIVBaseLine3* row) const;
    int FixedBottom() const; // of the rows that don't scroll
    bool ScrollRows(int pixels); // false at the end

    void Deselect(const TKIVDrawItem3& item); // and nothing else; nobody is told

    // The edges of what the mouse changes, in pixels of the ruler.
    std::vector<int> Guides() const;
    // The frame that shows where a clip will be.
    void PaintMovedClip(
        TCanvas& canvas, const TKIVLine3& line, double start, double end, const timeline_events::RectDraw& event);

    void RowsChanged() override;
    void ScaleChanged(); // the ruler shows other times
    void Arrange(); // the parts have other sizes

protected:
    void CalcSize(int&, int&) const override { } // a skin never resizes it
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override { CreateControlDefaultImage(canvas); }
    void Resize() override;
    void FontChanged() override;
    void ChildRemoved(TControl* child) override;
    void CaptionChanged() override { FullRedrawLines(); }
    void Leave() override;

private:
    bool TakesRows() const override { return scale_; }
    void PutSize(int& size, int value);
    void HeadWidthChanged();
    void ButtonsChanged();
    void ButtonClicked(TComponent* button);
    int LongestScroll() const;
    void ScrolledDown(TComponent*);
    void ScrolledAcross(TComponent*);
    // Whether the bars are wanted now.
    bool ShowsVertical() const;
    bool ShowsHorizontal() const;

    TKIVLineContainer3* const area_;
    TspSkinScrollBar* const vertical_;
    TspSkinScrollBar* const horizontal_;
    std::vector<TspSkinButton*> buttons_;
    Ref<TKIVScaleSlider3> scale_;
    Ref<TKIVBaseLine3> active_row_;
    Ref<TKIVSelection3> selected_;
    int line_height_ = 60;
    int group_height_ = 20;
    int paragraph_ = 5;
    int scrolled_ = 0; // how far the rows have come up
    int updates_ = 0;
};

}
