#pragma once

#include "common/controls/key_event.h"
#include "common/controls/scrolling.h"
#include "platform/ui/lists/item_grid.h"
#include "platform/ui/pack/controls/skin_button.h"
#include "platform/ui/pack/controls/skin_scroll_bar.h"

namespace pictoreel {

using namespace ui;

using common::TKVZOrientation;
using enum common::TKVZOrientation;
enum eAutoSizeType { astNone, astInterval, astWidth };

class TKVZListViewer;

class TKVZListItem : public Referable {
public:
    virtual ~TKVZListItem() = default;

    bool Selected() const { return selected_; }
    void SetSelected(bool selected);
    bool Hot() const; // the pointer is on it
    int Index() const { return index_; }
    TKVZListViewer* Owner() const { return owner_; }

    bool ShowHint = false;
    std::string Hint;
    void* Data = nullptr; // its user's

private:
    friend TKVZListViewer;

    TKVZListViewer* owner_ = nullptr;
    int index_ = 0;
    bool selected_ = false;
};

// Cells of one size, in rows that scroll up and down, or in one strip that scrolls sideways. They are selected with the
// mouse, also by a frame drawn around them, and with keys; what is in them its user draws.
class TKVZListViewer : public TspSkinCustomControl {
public:
    explicit TKVZListViewer(TComponent* owner);

    int Count() const { return static_cast<int>(items_.size()); }
    TKVZListItem* Items(int index) const; // nothing for an index out of range
    TKVZListItem* Add() { return Insert(Count()); }
    TKVZListItem* Insert(int index);
    void Delete(int index);
    void SetCount(int count); // at the end
    using Order = std::function<bool(const TKVZListItem& first, const TKVZListItem& second)>;
    void Sort(const Order& comes_before);

    // Cells. Rows can be filled by wider gaps or by wider cells; a strip is as high as its control. The sizes are those
    // that the cells have then.
    Property<TKVZOrientation> Orientation{this, Vertical, &TKVZListViewer::Arrange};
    int ItemWidth() const { return grid_.cell.width; }
    int ItemHeight() const { return grid_.cell.height; }
    void SetItemWidth(int width);
    void SetItemHeight(int height);
    // All at once. With SaveAspect one side follows the one that is kept.
    void SetItemMetrics(int width, int height, int x_between, int y_between, bool keep_width);
    Property<int> XBetweenItem{this, 10, &TKVZListViewer::Arrange};
    Property<int> YBetweenItem{this, 10, &TKVZListViewer::Arrange};
    Property<eAutoSizeType> AutoSize{this, astNone, &TKVZListViewer::Arrange};
    Property<bool> SaveAspect{this, false, &TKVZListViewer::Arrange}; // one side follows the other

    // At the ends of a strip.
    Property<bool> BigScrollButton{this, true, &TKVZListViewer::Arrange};
    Property<int> ButtonWidth{this, 20, &TKVZListViewer::Arrange};
    Property<Ref<TImageList>> ButtonImage{this, nullptr, &TKVZListViewer::Arrange}; // back, forward

    TRect CellRect(int index) const;
    TKVZListItem* ItemAt(TPoint place) const;
    TKVZListItem* HotItem() const { return hot_; } // under the pointer
    TKVZListItem* FirstVisible() const { return Items(VisibleCells().first); }
    TKVZListItem* LastVisible() const { return Items(VisibleCells().end - 1); }
    void ScrollIntoView(const TKVZListItem* item = nullptr); // without one: the first that is selected

    // Selection.
    Property<bool> MultySelect{this, true, &TKVZListViewer::MultySelectChanged};
    bool CanExistNoSelectItem = true; // without MultySelect: a click beside the items selects none
    bool HideSelection = false; // kept for forms that set it; the selection always shows
    TKVZListItem* FirstSelected() const;
    void SelectAll() { SelectRange(0, Count() - 1); }
    void SelectRange(int from, int to);
    // OnSelectItem comes only with `notify`.
    void ClearSelection(bool notify = true, const TKVZListItem* except = nullptr);

    // A drag begins on an item only; elsewhere the mouse selects. The mouse events of presses come with dmManual.
    TDragMode DragMode = dmManual;

    TNotifyEvent OnChangeSelection;
    Closure<void(TComponent*, TKVZListItem*, bool selected)> OnSelectItem;
    Closure<void(TComponent*, TCanvas&, TKVZListItem*, const TRect&)> OnDrawItem;
    common::WantKeyEvent OnWMChar;

    void SetSkinData(TspSkinData* skin_data) override;
    void ChangeSkinData() override;
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override { EndPress(); }
    void MouseLeave() override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;
    bool HintShow(HintRequest& request) override;
    bool WantKey(TKey key, TShiftState shift) override;

protected:
    virtual std::unique_ptr<TKVZListItem> CreateItem() { return std::make_unique<TKVZListItem>(); }
    virtual void DrawItem(TCanvas& canvas, TKVZListItem& item, const TRect& rect)
    {
        OnDrawItem(this, canvas, &item, rect);
    }
    // For a view of that size.
    virtual TSize CellSize(TSize view) const;
    virtual void SelectionChanged() { OnChangeSelection(this); }

    using ItemList = std::vector<std::unique_ptr<TKVZListItem>>;
    // Adds, removes and orders items. Those that stay are still selected, and what is seen does not move away.
    void ChangeItems(const std::function<void(ItemList&)>& change);
    // Takes new sizes, gaps and numbers of items into account.
    void Arrange();
    struct Range {
        int first;
        int end;
    };
    Range VisibleCells() const { return CellsFrom(bar_->Position); }

    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;
    void Resize() override;

private:
    friend TKVZListItem;

    // Lines follow one another where the view scrolls; those of a strip hold one cell.
    struct Grid : ItemGrid {
        TRect view;
        TPoint first; // the first cell's place, before scrolling
    };
    Grid MakeGrid(bool scrolls) const;
    void FillRow(Grid& grid) const;
    bool HasBigButtons() const { return Orientation == Horizontal && BigScrollButton; }
    TRect FrameRect() const; // between the big buttons
    void PlaceScrollBar();
    void Scrolled(TComponent*);
    void PlaceBigButtons();
    Range CellsFrom(int scrolled) const; // what is seen when the view is scrolled so far
    int Along(TPoint place) const { return Orientation == Vertical ? place.y : place.x; }
    int Along(TSize size) const { return Along(TPoint{size.width, size.height}); }
    TPoint ScrolledBy() const;

    // Items by which one sees afterwards how far the cells around them have moved.
    struct Mark {
        Ref<TKVZListItem> item;
        int place;
    };
    std::vector<Mark> MarksIn(const Ref<TKVZListItem>& first, Range cells) const;
    int PlaceOf(const TKVZListItem& item) const { return Along(grid_.CellOf(item.Index()).TopLeft()); }

    void Adopt(int from);
    void ItemChange(TKVZListItem& item);
    void MultySelectChanged();
    void Deselect(const TKVZListItem* except, bool notify = true);
    void SelectOnly(int index);
    void Press(TKVZListItem& item, TShiftState shift);
    void DragBand(TPoint pointer);
    TRect BandRect() const;
    void EndPress();
    void ScrollAtEdge(TComponent*);
    void PressBigButton(TComponent*, TMouseButton, TShiftState, int, int);
    void ScrollByButton(TComponent*);
    std::optional<int> IndexForKey(TKey key) const;
    bool Navigate(TKey key, TShiftState shift);

    void DrawItems(TCanvas& canvas);

    ItemList items_;
    TSize item_size_{90, 90};
    Grid grid_;
    TspSkinScrollBar* const bar_ = new TspSkinScrollBar(this);
    TspSkinButton* const back_ = new TspSkinButton(this);
    TspSkinButton* const forward_ = new TspSkinButton(this);
    TTimer edge_scrolling_{100, {this, &TKVZListViewer::ScrollAtEdge}};
    TTimer button_scrolling_{25, {this, &TKVZListViewer::ScrollByButton}};

    Ref<TKVZListItem> top_; // the first in sight since the last scrolling; none at the start
    Ref<TKVZListItem> hot_;
    Ref<TKVZListItem> pressed_; // last, or chosen by a key; the next range begins there
    struct Band {
        TPoint start; // moves with the cells
        TPoint end;
        Ref<TKVZListItem> beside; // where it began; none before items came or went
        bool drawn = false; // the pointer has moved
    };
    std::optional<Band> band_;
};

}
