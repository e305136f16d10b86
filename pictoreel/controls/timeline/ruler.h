#pragma once

#include "markers.h"
#include "platform/ui/core/clock.h"
#include "platform/ui/pack/skin_control.h"
#include "press.h"

#include <cmath>

namespace common {
struct TKIVScaleSliderSkinData3;
}

namespace pictoreel {

// A part of a time range, drawn as a ruler with a cursor and markers to drag. Positions are whole numbers, rounded up;
// they are milliseconds unless ScaleType says otherwise.
//
// Dragging sideways on the empty ruler zooms, a click puts the cursor. A cursor that is dragged past an edge takes the
// view along.
class TKIVScaleSlider3 : public TspSkinCustomControl {
public:
    explicit TKIVScaleSlider3(TComponent* owner);

    // The whole range, and the part that is seen. Ends that lie outside or in the wrong order are put right.
    double MinPos() const { return min_; }
    void SetMinPos(double position);
    double MaxPos() const { return max_; }
    void SetMaxPos(double position);
    double StartView() const { return start_; }
    void SetStartView(double position);
    double EndView() const { return end_; }
    void SetEndView(double position);
    void SetViewRange(double start, double end);
    void Scrolling(double delta); // not past the ends
    void ZoomIn(); // about the cursor
    void ZoomOut();
    void ZoomFull() { SetViewRange(min_, max_); }
    // A ratio above 1 shows more; the time keeps its place on the screen.
    void ZoomAbout(double time, double ratio);

    // The cursor. A position outside the range is ignored, one outside the limits is held there; -1 is no limit.
    double SelectPos() const { return select_; }
    void SetSelectPos(double position);
    double MinCursorPos() const { return min_cursor_; }
    void SetMinCursorPos(double position);
    double MaxCursorPos() const { return max_cursor_; }
    void SetMaxCursorPos(double position);

    // Where the album plays. Meanwhile the mouse does nothing here.
    void BeginMoveCursor();
    void DrawMoveCursor(double position); // turns the page when it passes the end of the view
    void EndMoveCursor();
    bool MovingCursor() const { return moving_cursor_; }
    double MoveCursorPos() const { return move_cursor_; }

    // Changes in between are not shown until the end, here and on the tracks.
    void BeginUpdate() { updates_++; }
    void EndUpdate();

    TKIVMarkers3 Markers;
    void MarkerChange() { LinesChanged(); } // after one was made Fixed
    // Two coloured areas from the start on, and the position from where on they are too long; -1 is none.
    double SmallAreaSize() const { return small_area_; }
    void SetSmallAreaSize(double size); // does nothing beyond CriticalPos
    Property<double> BigAreaSize{this, -1};
    Property<double> CriticalPos{this, -1};

    Property<bool> ShowThumb{this, true};
    Property<TKVZMTThumbType> ThumbType{this, ttCenter};
    Property<bool> MainScaleTicks{this, true}; // at the top edge
    Property<TKVZBorderStyle> Style{this, sRect3D, &TKIVScaleSlider3::StyleChanged};
    Property<int> CursorStyle{this, 1, &TKIVScaleSlider3::LinesChanged}; // dashes of lines, in pixels; 0 is solid
    Property<int> ScaleType{this, 1}; // 0: plain numbers
    Property<std::string> StringAddition{this, ""}; // behind every label
    bool ZoomByMouse = true;

    // Positions and pixels; a clamped one lies in the whole range or in the ruler.
    double PixelToPos(double x, bool clamp = false) const;
    int PosToPixel(double position, bool clamp = false) const;
    double XToFrame(int x) const { return PixelToPos(x); }
    int FrameToX(double position) const { return PosToPixel(position); }
    double dPixelTodPos(double pixels) const;
    int dPosTodPixel(double length) const;
    int GetThumbWidth() const { return ThumbPlace(select_, false).Width(); }
    int CalcMinHeight() const { return std::max(std::abs(Font->height), 24); }

    // The sender is the timeline while the ruler stands in one.
    Closure<void(TComponent*, double& position, bool& accept)> OnPosChanging; // while it is dragged
    TNotifyEvent OnPosChange; // after the mouse let go
    TNotifyEvent OnViewRangeChange;
    Closure<void(TComponent*, int index, double& position)> OnMarkerPosChanging;
    Closure<void(TComponent*, int index)> OnMarkerPosChange;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override;
    void Click() override { OnClick(Sender()); }
    bool HintShow(HintRequest& request) override;

    // What can be taken hold of there.
    enum Held { hNothing, hRuler, hZoom, hThumb, hMarker, hFixedMarker };
    struct Hit {
        Held what = hNothing;
        int marker = -1;
    };
    Hit HitTest(TPoint place) const;

protected:
    void Paint() override;
    const TspDataSkinControl* GetSkinData() const override;
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;
    void Resize() override;
    void FontChanged() override;

private:
    friend TKIVTimeLine3;
    void DragCursor(double position);
    void DragMarker(double position);
    void ScrollAtEdge(TComponent*);
    void Release();

    void PutView(double start, double end);
    double WithinLimits(double position) const;
    void StoreCursor(double position);
    void ViewChanged();
    void LinesChanged(); // also those that go on over the tracks
    void StyleChanged();
    TComponent* Sender();

    const common::TKIVScaleSliderSkinData3* Skin() const;
    void PaintScale(TCanvas& canvas);
    void PaintAreas(TCanvas& canvas);
    void PaintTicks(TCanvas& canvas);
    void PaintMarkers(TCanvas& canvas);
    void PaintThumb(TCanvas& canvas, double position, bool moving, TColor color);
    // Where the heads are drawn and taken.
    TRect ThumbPlace(double position, bool moving) const;
    TRect MarkerPlace(int index) const;
    const TRect& ThumbPicture(bool moving) const;
    const TRect& MarkerPicture(int index) const;

    Ref<TKIVTimeLine3> timeline_;
    double min_ = 0, max_ = 9000;
    double start_ = 0, end_ = 9000;
    double select_ = 0;
    double min_cursor_ = -1, max_cursor_ = -1;
    double move_cursor_ = -1;
    double small_area_ = -1;
    bool moving_cursor_ = false;
    int updates_ = 0;
    TBitmap shown_; // what stays while updates run

    Hit held_;
    PressPlace pressed_;
    int grab_ = 0; // where the held thing was taken, from its middle; while zooming the last place
    bool cursor_moved_ = false;
    bool marker_moved_ = false;
    TTimer scrolling_{150, {this, &TKIVScaleSlider3::ScrollAtEdge}};
};

}
