#pragma once

#include "edits.h"
#include "platform/ui/control/win_control.h"
#include "platform/ui/core/clock.h"
#include "press.h"

namespace pictoreel {

// The part of the timeline below the ruler. It shows the rows and passes on what the mouse does to them.
//
// The rows have a picture of their own. What moves over them, such as the cursor and the frames of a drag, is drawn on
// a copy, so that moving it costs the same however many clips there are.
class TKIVLineContainer3 : public TWinControl {
public:
    explicit TKIVLineContainer3(TKIVTimeLine3& timeline);

    void RedrawRows();
    std::vector<int> Guides() const { return edit_ ? edit_->Guides() : std::vector<int>(); }
    TKIVLineGroup3* DropGroup() const { return edit_ ? edit_->DropGroup() : nullptr; }
    void DrawDropRect(TKIVLine3* line, double start, double end);

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override;
    void DblClick() override;
    bool ContextMenu(TPoint place) override;
    bool HintShow(HintRequest& request) override;
    void DragOver(TComponent* source, int x, int y, TDragState state, bool& accept) override;
    void DragDrop(TComponent* source, int x, int y) override;
    void DoEndDrag(TComponent* target, int x, int y) override;
    bool WantKey(TKey key, TShiftState shift) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    void KeyUp(TKey& key, TShiftState shift) override;
    void KeyPress(std::string& letter) override;
    void DoEnter() override;
    void DoExit() override;

protected:
    void ChildRemoved(TControl* child) override;
    void Paint() override;
    void Resize() override;

private:
    // Whether what lies there may be changed; asks for each handle.
    bool MayHold(const Spot& spot) const;
    void EndEdit(void (Edit::*how)());
    void ScrollAtEdge(TComponent*);

    void PaintRows();
    void PaintLines();
    void PaintMovingCursor();

    TKIVTimeLine3& timeline_;
    TBitmap rows_;
    bool rows_changed_ = true;
    std::shared_ptr<Edit> edit_;
    PressPlace pressed_;
    TTimer scrolling_{50, {this, &TKIVLineContainer3::ScrollAtEdge}};

    Ref<TKIVLine3> drop_line_;
    double drop_start_ = 0;
    double drop_end_ = 0;
};

}
