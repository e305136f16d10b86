#pragma once

#include "common/controls/key_event.h"
#include "common/controls/scrolling.h"
#include "common/controls/skin_records.h"
#include "items.h"
#include "platform/media/images.h"
#include "platform/ui/lists/item_grid.h"
#include "platform/ui/pack/controls/skin_scroll_bar.h"

#include <map>

namespace pictoreel {

using namespace common;

namespace storyboard_events {

using Sender = TComponent*;
using Item = Closure<void(Sender, SBItem*, SBItemType)>;
using Mouse = Closure<void(Sender, TMouseButton, TShiftState, int x, int y, SBItem*, SBItemType)>;
using MouseMove = Closure<void(Sender, TShiftState, int x, int y, SBItem*, SBItemType)>;
using ContextPopup = Closure<void(Sender, TPoint, SBItem*, SBItemType)>;
using DragOver = Closure<void(Sender, TComponent* source, int x, int y, TDragState, SBItem*, SBItemType, bool& accept)>;
using DragDrop = Closure<void(Sender, TComponent* other, int x, int y, SBItem*, SBItemType)>;
using DrawItem = Closure<void(Sender, SBItem*, SBItemType, TCanvas&, const TRect&)>;

}

// The slides of an album with their transitions, in one row that scrolls sideways or in rows that scroll down. Behind
// the last one stands the end item, where slides are added.
//
// The transition under the pointer plays. While something is dragged over the slides, a mark shows where it will land.
class StoryBoard : public TspSkinCustomControl {
public:
    explicit StoryBoard(TComponent* owner);

    // Items count from 0; the end item has no index.
    int GetCount() const { return static_cast<int>(items_.size()); }
    SBItem* GetItems(int index) const; // nothing out of range
    SBItem* EndItem() const { return end_item_.get(); }
    int IndexOfI(const SBItem* item) const; // -1 when it is not here
    int IndexOfF(const SBFrame* frame) const { return frame ? IndexOfI(frame->Item) : -1; }
    int IndexOfT(const SBTransition* transition) const { return transition ? IndexOfI(transition->Item) : -1; }

    // Answers with the last new item. An index out of range appends; an item that is alone gets selected.
    SBItem* Insert(int index, int count = 1);
    // The selection goes to a neighbour.
    void Delete(int index, int count = 1);
    void Clear() { Delete(0, GetCount()); }
    void Exchange(int index1, int index2);
    void MoveItem(int index, int new_index);

    // At most one slide or transition, or an item as such. Setting them raises no event.
    SBItem* SelectedItem() const { return selected_.item; }
    SBFrame* SelectedFrame() const;
    SBTransition* SelectedTransition() const;
    void SetSelectedItem(SBItem* item) { Select({item, sbiNone}); }
    void SetSelectedFrame(SBFrame* frame);
    void SetSelectedTransition(SBTransition* transition);

    struct Place {
        SBItem* item = nullptr;
        SBItemType type = sbiNone;
        TRect rect; // of the slide without its caption, or of the transition
    };
    Place GetObjectByCoordinate(int x, int y) const;
    // The index that things get which are dropped here: the one before which the mark stands.
    int DropIndex(int x, int y) const { return DropAt({x, y}).index; }
    bool IsVisible(int index) const;
    void MakeVisible(int index);

    // 0 while all is seen.
    int ScrollValue() const { return bar_->Position; }
    void SetScrollValue(int value) { bar_->Position = value; }
    int MaxScrollValue() const { return bar_->Visible() ? *bar_->Max : 0; }

    Property<TKVZOrientation> ScrollType{this, Horizontal, &StoryBoard::Arrange};
    Property<TKIVTLScrollVisible> ShowScroll{this, svAuto, &StoryBoard::Arrange};
    Property<int> FrameWidth{this, 40, &StoryBoard::Arrange};
    Property<int> FrameHeight{this, 40, &StoryBoard::Arrange};
    Property<int> TransWidth{this, 20, &StoryBoard::Arrange};
    Property<int> TransHeight{this, 20, &StoryBoard::Arrange};
    Property<int> XBetweenItem{this, 10, &StoryBoard::Arrange};
    Property<int> YBetweenItem{this, 10, &StoryBoard::Arrange};
    Property<bool> HideSelection{this, true}; // its frame, while the focus is elsewhere; a skin shows it always

    // Kept for forms that set them; the system's colours and the skin's count.
    TColor BackColor = clBtnFace;
    TColor ItemBorderColor = clBlue;
    TColor ItemSelectBorderColor = clBlue;
    TColor ItemDisableBorderColor = Rgb(0, 128, 0);
    TColor ItemBackColor = clWhite;
    TColor ItemActivedBorderColor = clBlack;

    Property<TBitmap> TransImageEmpty{this, {}};
    // Transitions are shown between these two.
    Property<TBitmap> TransImageA{this, {}, &StoryBoard::SamplesChanged};
    Property<TBitmap> TransImageB{this, {}, &StoryBoard::SamplesChanged};
    // Badges.
    Property<TBitmap> EffectImage{this, {}};
    Property<TBitmap> ColorCorrectionImage{this, {}};

    // The mouse events come while DragMode is manual.
    storyboard_events::Mouse OnMouseDown, OnMouseUp;
    storyboard_events::MouseMove OnMouseMove;
    storyboard_events::Item OnDblClick;
    storyboard_events::Item OnSelectItem; // by the mouse, or because items came and went
    storyboard_events::ContextPopup OnContextPopup;
    storyboard_events::DragOver OnDragOver;
    storyboard_events::DragDrop OnDragDrop;
    storyboard_events::DragDrop OnEndDrag; // of a drag that began here
    storyboard_events::DrawItem OnDrawItem;
    WantKeyEvent OnOnWMChar;

    void SetSkinData(TspSkinData* skin_data) override;
    void ChangeSkinData() override;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseLeave() override;
    void DblClick() override;
    bool ContextMenu(TPoint place) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;
    bool HintShow(HintRequest& request) override;
    bool WantKey(TKey key, TShiftState shift) override;
    void DragOver(TComponent* source, int x, int y, TDragState state, bool& accept) override;
    void DragDrop(TComponent* source, int x, int y) override;
    void DoEndDrag(TComponent* target, int x, int y) override;

protected:
    const TKVZStoryBoardSkinData* GetSkinData() const override { return Record<TKVZStoryBoardSkinData>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override { PaintItems(canvas); }
    void CreateControlSkinImage(TCanvas& canvas) override;
    void Resize() override;
    void FontChanged() override { Arrange(); }

private:
    struct Part {
        Ref<SBItem> item;
        SBItemType type = sbiNone;
        bool Is(const SBItem* other, SBItemType other_type) const { return item == other && type == other_type; }
    };
    void Select(const Part& part);
    void SelectAndTell(const Part& part);
    void DeleteItem(int index);

    // Layout. Cells go on behind the end item, for as long as there is room.
    void Arrange();
    SBItem* ItemAt(int cell) const; // the end item behind the last one, then nothing
    TRect Framed() const; // without the frame
    TRect Inside() const; // without the scroll bar too
    int FirstShown() const;
    bool Shows(int index) const;
    TRect FrameRect(int index) const;
    TRect TransitionRect(int index) const;
    TRect CaptionRect(int index) const;
    TRect CellRect(int index) const; // all of them, with the gaps around
    struct Drop {
        int index;
        TRect mark;
    };
    Drop DropAt(TPoint place) const;
    void ScrollTo(const TRect& rect);

    // Painting.
    enum Look { lkNormal, lkHot, lkSelected, lkDisabled };
    Look LookOf(const SBItem* item, SBItemType type) const;
    const TKVZStoryBoardSkinData::Cells& CellsOf(Look look) const;
    TColor LineColor(Look look) const;
    TRect PaintBorder(TCanvas& canvas, const TRect& rect, SBItemType type, Look look) const;
    void PaintItems(TCanvas& canvas);
    void PaintFrame(TCanvas& canvas, int index);
    void PaintCaption(TCanvas& canvas, const SBItem& item, const TRect& rect, Look look) const;
    TFont CaptionFont() const;
    void PaintTransition(TCanvas& canvas, int index);
    void PaintEmptyTransition(TCanvas& canvas, const TRect& room) const;
    void SamplesChanged();
    TBitmap Compose(int type, double completeness) const;
    const TBitmap& PreviewOf(int type);

    // Input.
    bool Navigate(TKey key);
    void Hover(const Part& part);
    void PlayOn(TComponent*);
    void ScrollAtEdge(TComponent*);
    void EndDragging();

    std::vector<std::unique_ptr<SBItem>> items_;
    std::unique_ptr<SBItem> const end_item_ = std::make_unique<SBItem>(this);
    Part selected_;
    Part hot_;
    TspSkinScrollBar* const bar_;
    int caption_height_ = 14;
    ItemGrid grid_;

    ComPtr<IImageCompose3> const compose_;
    ComPtr<IKIVUncompressedVideoFrame> sample_a_, sample_b_;
    std::map<int, TBitmap> previews_; // by type
    double phase_ = 0; // how far the transition under the pointer is
    TTimer playing_{25, {this, &StoryBoard::PlayOn}};

    TRect mark_; // where dragged things will land
    Ref<TComponent> drag_source_;
    TTimer scrolling_{100, {this, &StoryBoard::ScrollAtEdge}};
};

}
