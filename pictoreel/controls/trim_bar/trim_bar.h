#pragma once

#include "common/controls/skin_records.h"
#include "marks.h"
#include "pictoreel/controls/timeline/kinds.h"
#include "pictoreel/controls/timeline/press.h"
#include "platform/ui/pack/skin_control.h"

namespace pictoreel {

// What is drawn of a trim bar, for owners who draw it themselves.
enum MTTypeDraw {
    mtdBackground,
    mtdLeftBoundary,
    mtdRightBoundary,
    mtdSelection,
    mtdFadeIn,
    mtdFadeOut,
    mtdMarker,
    mtdThumb,
    mtdZoomLeft,
    mtdZoomRight,
    mtdZoomArea,
    mtdZoomLink
};

// A thumb on a range of times, such as the position of a player. The range may carry selections and markers to drag,
// and a second scale below that shows a part of it larger.
class TKVZMultyTrim : public TspSkinCustomControl {
public:
    explicit TKVZMultyTrim(TComponent* owner);

    int MinValue() const { return min_; }
    void SetMinValue(int value);
    int MaxValue() const { return max_; }
    void SetMaxValue(int value);
    void SetRange(int from, int to); // in either order
    int Value() const { return value_; }
    void SetValue(int value); // held in the range

    // What the second scale shows.
    int StartView() const { return start_view_; }
    void SetStartView(int value) { SetViewRange(value, end_view_); }
    int EndView() const { return end_view_; }
    void SetEndView(int value) { SetViewRange(start_view_, value); }
    void SetViewRange(int from, int to);
    Property<bool> ShowZoom{this, false, &TKVZMultyTrim::LinesChanged};

    TKVZMTSelections Selections;
    TKVZMTMarkers Markers;
    void SetSelectedMarker(int index);

    Property<bool> ShowThumb{this, true};
    Property<TKVZMTThumbType> ThumbType{this, ttCenter};
    Property<int> SizeSelectBar{this, 10}; // how high selections are without a skin
    Property<bool> UseFade{this, false, &TKVZMultyTrim::UseFadeChanged};
    Property<bool> ShowBoundaryThumb{this, false}; // handles outside of each selection
    Property<bool> CanFocused{this, false, &TKVZMultyTrim::CanFocusedChanged};

    // What the mouse does.
    bool MouseSupport = true;
    bool JumpWhenClick = true;
    bool MoveThumbIfMoveSelection = false;
    bool MoveThumbIfMoveMarker = false;
    bool MoveZoomAreaByMouse = true;
    bool MoveMarkerByMouse = true;

    TNotifyEvent OnChange; // of the value, by whomever
    TNotifyEvent OnStartDragButton,
        OnLastChange; // a drag of the thumb begins and ends; each notch of the wheel ends too
    TNotifyEvent OnEndChangingValue; // after a press that changed the value
    // Before each step of a drag, with the positions that it would bring.
    Closure<void(
        TComponent*, int index, TKIVTLSelChanging, int start, int end, int fade_in, int fade_out, bool& accept)>
        OnChangingSelection;
    Closure<void(TComponent*, int index)> OnChangeSelection;
    // For the code that adds and removes Selections to raise; the bar itself does neither.
    Closure<void(TComponent*, int index)> OnInsertSelection, OnDeleteSelection;
    Closure<void(TComponent*, int index)> OnSelectMarker, OnChangeMarker;
    Closure<void(TComponent*, int index, int& value)> OnChangingMarker;
    TNotifyEvent OnChangeLinesCount;
    Closure<void(TComponent*, MTTypeDraw, int index, bool upper_scale, TCanvas&, const TRect&, bool& default_draw)>
        OnCustomDraw;

    // What lies where. With ShowZoom there are two scales.
    enum Scale { kWhole, kZoomed };
    int ValueToX(int value, Scale scale = kWhole) const;
    int XToValue(int x, Scale scale = kWhole) const; // held in what the scale shows
    enum Part {
        kNothing,
        kThumb,
        kStart,
        kEnd,
        kFadeIn,
        kFadeOut,
        kMarker,
        kFixedMarker,
        kZoomStart,
        kZoomEnd,
        kZoomArea
    };
    struct Hit {
        Part part = kNothing;
        int index = -1;
        Scale scale = kWhole;
        bool OnSelection() const;
        bool OnMarker() const;
    };
    Hit HitTest(TPoint place) const;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseLeave() override;
    void MouseCancel() override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    const TKVZMultyTrimSkinData* GetSkinData() const override;
    void CalcSize(int& width, int& height) const override;
    void CreateControlDefaultImage(TCanvas& canvas) override { PaintBar(canvas); }
    void CreateControlSkinImage(TCanvas& canvas) override { PaintBar(canvas); }

private:
    struct Range {
        int from, to;
    };

    void LinesChanged();
    void UseFadeChanged();
    void CanFocusedChanged() { TabStop = CanFocused; }

    // Places. Those of the second scale are as in the first one, moved down.
    Range RangeOf(Scale scale) const;
    bool Shows(int value, Scale scale) const;
    Scale ScaleAt(int y) const { return ShowZoom && y >= Height() / 2 ? kZoomed : kWhole; }
    TRect ScaleRect(Scale scale) const;
    int Shift(Scale scale) const;
    TRect TrackRect(Scale scale) const;
    int ThumbWidth() const;
    TRect ThumbPlace(Scale scale) const;
    TRect BoundaryPlace(const Hit& end) const; // the handle outside of a selection's end
    TRect MarkerPlace(int index, Scale scale) const;
    TRect ZoomPlace() const;
    TRect ZoomHandlePlace(Part handle) const;

    Hit SelectionAt(TPoint place, Scale scale) const;
    int PositionOf(const Hit& hit) const; // of a selection's handle or a marker
    void PointTo(TPoint place);
    void Drag(int x);
    void DragSelection(int value);
    void DragMarker(int value);
    void Jump(TPoint place);
    void EndDrag();
    void TellValue();

    // Draws a part unless the owner has done it.
    template <class Draw>
    void PaintPart(TCanvas& canvas, MTTypeDraw part, int index, Scale scale, const TRect& place, Draw draw);
    void PaintBar(TCanvas& canvas);
    void PaintScale(TCanvas& canvas, Scale scale);
    void PaintSelection(TCanvas& canvas, int index, Scale scale);
    void PaintBoundaries(TCanvas& canvas, int index, Scale scale);
    void PaintHover(TCanvas& canvas, Scale scale);
    void PaintZoom(TCanvas& canvas);
    void PaintMarker(TCanvas& canvas, int index, Scale scale);
    void PaintThumb(TCanvas& canvas, Scale scale);
    void DrawPicture(TCanvas& canvas, const TRect& place, const TRect& part) const;

    int min_ = 0, max_ = 9000;
    int start_view_ = 0, end_view_ = 9000;
    int value_ = 0;
    int selected_marker_ = 0;

    Hit held_;
    int grab_ = 0; // where the thumb was taken, from its middle; in the zoom area, from its start, as a value
    PressPlace pressed_;
    bool moved_ = false;
    int value_at_press_ = 0;
    Hit hot_; // the selection's handle under the pointer
};

}
