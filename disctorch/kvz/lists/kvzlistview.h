#pragma once

#include "scrolled_control.h"

#include "disctorch/kvz/lists/model/list_columns.h"
#include "disctorch/kvz/lists/model/list_items.h"
#include "disctorch/kvz/lists/model/sorting.h"
#include "platform/ui/draw/image_list.h"
#include "platform/ui/lists/edits_items.h"
#include "platform/ui/lists/item_grid.h"

namespace disctorch {

enum TViewStyle { vsIcon, vsSmallIcon, vsList, vsReport };
enum TSearchDirection { sdLeft, sdRight, sdAbove, sdBelow, sdAll };
enum TItemState { isNone, isFocused, isSelected };

// Items as large icons, as thumbnails, in columns of small ones or as a table with a header. With OwnerData there may
// be any number of them: only those that are seen are ever made.
class TKVZListView : public EditsItems<TKVZListItem, ScrolledControl>, private ListItemsView {
public:
    explicit TKVZListView(TComponent* owner);

    TKVZListColumns Columns;
    TKVZListItems Items{this};

    // Look. Thumbnails need ThumbImages; without them their view is vsList.
    Property<TViewStyle> ViewStyle{this, vsReport, &TKVZListView::ViewChanged};
    Property<bool> ShowColumnHeaders{this, true, &TKVZListView::Rearrange};
    Property<bool> GridLines{this, false};
    Property<bool> CheckBoxes{this, false, &TKVZListView::Rearrange};
    Property<bool> HideSelection{this, true};
    Property<bool> HotTrack{this, false};
    Property<bool> ForceFullCaption{this, false}; // icons show all of it, not only the focused one
    Property<int> ItemHeight{this, 0, &TKVZListView::Rearrange}; // the least
    Property<int> HeaderHeight{this, 0, &TKVZListView::Rearrange}; // the least
    Property<int> MinListColWidth{this, 200, &TKVZListView::MinListColWidthChanged};
    Property<int> MaxListColWidth{this, 350, &TKVZListView::MaxListColWidthChanged};
    Property<TFont> HeaderFont{this, {}, &TKVZListView::Rearrange};
    Property<TFont> HotFont{this, {}};
    Property<TColor> ColorHeader{this, clBtnFace};
    Property<TColor> ColorHeaderEnd{this, clBtnFace};
    Property<TColor> ColorHeaderActive{this, clBtnFace};
    Property<TColor> ColorHeaderActiveEnd{this, clBtnFace};
    TCursor HotCursor = crDefault; // over items, with HotTrack

    // A mask's blue says how much of the picture shows.
    TImageList* SmallImages() const { return small_images_; }
    void SetSmallImages(TImageList* images) { SetImages(small_images_, images); }
    TImageList* LargeImages() const { return large_images_; }
    void SetLargeImages(TImageList* images) { SetImages(large_images_, images); }
    TImageList* ThumbImages() const { return thumb_images_; }
    void SetThumbImages(TImageList* images);
    TImageList* MaskSmallImages() const { return small_masks_; }
    void SetMaskSmallImages(TImageList* images) { SetImages(small_masks_, images); }
    TImageList* MaskLargeImages() const { return large_masks_; }
    void SetMaskLargeImages(TImageList* images) { SetImages(large_masks_, images); }

    // Behaviour.
    Property<bool> RowSelect{this, false};
    Property<bool> MultiSelect{this, false, &TKVZListView::MultiSelectChanged};
    Property<bool> OwnerDraw{this, false};
    Property<bool> OwnerData{this, false, &TKVZListView::OwnerDataChanged};
    Property<TKVZSortType> SortType{this, sNone, &TKVZListView::Sort};
    bool ReadOnly = false;
    bool ColumnClick = true;
    bool ColumnSizable = true;
    bool ForceInfoTip = false; // also for texts that fit
    bool PrepareToDrag = false; // a press on a selected item keeps the others selected
    TDragMode DragMode = dmManual; // only items are dragged, so the list begins it itself
    void SetColumnEdit(int column) { column_edit_ = Columns.Has(column) ? column : 0; }
    int ColumnEdit() const { return column_edit_; } // whose text is edited

    // Focus and selection. At most one item has the focus; -1 is none.
    int ItemIndex() const override { return focused_ ? Items.IndexOf(focused_) : -1; }
    void SetItemIndex(int index);
    TKVZListItem* GetFocusItem() { return Items[ItemIndex()]; }
    void SetFocusItem(TKVZListItem* item) { SetItemIndex(Items.IndexOf(item)); }
    TKVZListItem* GetSelected() const; // the first
    void SetSelected(TKVZListItem* item);
    int GetSelCount() const;
    void SelectAll(bool existing_only);

    // Places.
    enum HitPart { hpNone = -1, hpCheckBox, hpIcon, hpCaption, hpRow };
    struct Hit {
        int index = -1;
        HitPart part = hpNone;
        int row = -1; // the table's cell, also where no item is hit
        int column = -1;
    };
    Hit GetHit(int x, int y);
    int GetItemIndexAt(int x, int y) { return GetHit(x, y).index; }
    TKVZListItem* GetItemAt(int x, int y) { return Items[GetItemIndexAt(x, y)]; }
    TRect GetItemRect(int index) override;
    bool IsItemVisible(int index) override;
    void MakeVisible(int index) override;
    // The next one in this direction that has all the states; isNone wants neither focused nor selected ones.
    TKVZListItem* GetNextItem(TKVZListItem* start, TSearchDirection direction, Set<TItemState> states);
    void FitColumn(int column); // to the rows that are seen
    int GetHeaderHeight() override;
    // How much room the bars take; 0 for a hidden one.
    int IsVScrollVisible();
    int IsHScrollVisible();

    void Sort();
    void EditCaption(TKVZListItem* item) override;
    void FinishEditing() { EndEditing(true); }
    void ClearShiftFlags(); // ends what a press or a held Shift has begun

    Event<TKVZListItem*, bool> OnSelectItem; // selected or no longer
    Event<int> OnItemClick, OnItemCheck;
    Event<TKVZListColumn*> OnColumnClick;
    Event<TKVZListColumn*, int&> OnColumnSizing; // the new width may be changed; -1 refuses it
    Event<> OnScroll;
    TKVZLVOwnerDataEvent& OnData = Items.GetData;
    TKVZCompareEvent<TKVZListItem> OnCompare;
    Event<TKVZListItem*, std::string&> OnInfoTip; // an empty text shows none

    // Drawing. The canvas counts from the top left of the place where items lie.
    Event<TKVZListItem*, TCanvas&, const TRect&> OnDrawItem; // before the item is drawn
    // With OwnerDraw; they may draw themselves and clear default_draw.
    Event<bool&> OnCustomDraw;
    Event<int, TRect&, TCanvas&, bool&> OnCustomDrawItem;
    Event<int, int, TRect&, TCanvas&, bool&> OnCustomDrawSubItem;

    using TControl::SetBounds;
    void SetBounds(int left, int top, int width, int height) override;
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override;
    void MouseEnter() override;
    void MouseLeave() override;
    bool HintShow(HintRequest& request) override;
    bool WantKey(TKey key, TShiftState shift) override;
    void KeyUp(TKey& key, TShiftState shift) override;
    void DoEnter() override;
    void DoExit() override;

protected:
    ScrollRanges Arrange(const TRect& room) override;
    void Arranged() override { PlaceEditor(); }
    void Scrolled() override;
    void Resize() override;
    TSize WheelStep() const override;
    bool UsesKey(TKey key) const override;
    void UseKey(TKey key, TShiftState shift) override;
    void Paint() override;

    std::string ElementName() const override { return "TKVZListView"; }
    const TKVZSkinElement* CheckElement() const override { return Element() ? Element()->GetLink(0) : nullptr; }

private:
    // Where the parts of an item lie inside its cell.
    struct Parts {
        TRect check;
        TRect image;
        TRect text;
        int width = 0; // that the whole item would like
    };

    // What the items tell.
    void ItemsChanged() override;
    void ItemTextChanged() override;
    void ItemInserted(int) override { }
    void ItemDeletion(TKVZListItem* item) override;
    void ItemDeleted(int index, bool had_focus) override;
    void ItemsCleared() override { EndEditing(false); }
    void ItemsReplaced(int focused) override;
    void ColumnsChanged(TKVZListColumn*) { Rearrange(); }

    void ViewChanged();
    void MinListColWidthChanged();
    void MaxListColWidthChanged();
    void MultiSelectChanged();
    void OwnerDataChanged();
    void FontChanged() override;

    // Layout. Cells count from the first item's, whatever is scrolled.
    bool ShowsIcons() const { return ViewStyle == vsIcon || ViewStyle == vsSmallIcon; }
    TImageList* Pictures() const; // of the icons
    TSize ImageSize(const TImageList* images) const;
    int MeasureHeader();
    int ListColumnWidth();
    int LinesBelow();
    int ColumnsWidth() const;
    int LeastWidth(int column) const;
    TRect HeaderRect() const;
    TRect ColumnRect(int column) const; // in the header
    int EdgeAt(int x, int y) const; // the column whose right edge can be dragged from here
    TPoint FirstCell() const; // where it lies in the control
    TRect CellRect(int index) const { return grid_.CellOf(index).Moved(FirstCell()); }
    bool HasImage(const TKVZListItem& item) const { return small_images_ && item.ImageIndex() >= 0; }
    Parts PartsOf(const TRect& cell, const TKVZListItem& item, int column);
    Parts RowParts(const TRect& cell, const std::string& text, bool check, bool image, TAlignment alignment);
    Parts IconParts(const TRect& cell, const TKVZListItem& item);
    Hit HitIcon(TPoint point);
    Hit HitRow(TPoint point);
    int FittingColumns() const;
    void ScrollTo(int index);

    // Selection.
    void Focus(int index);
    void Select(int index, bool selected);
    void SelectRange(int first, int last, bool keep_others);
    void Choose(int index, TShiftState shift);
    void MoveAnchor(TShiftState shift);
    void BeginAtFirst();
    void ToggleCheck(int index);
    std::optional<int> KeyTarget(TKey key) const;

    // Pointer.
    bool PressHeader(int x, int y);
    void PressItem(int index, TShiftState shift);
    void PressNothing(TMouseButton button, TShiftState shift, int x, int y);
    void DoubleClick(int x, int y);
    void SizeColumn(int x);
    void SetHot(const Hit& hit);
    TRect Band() const;
    bool InBand(int index) const;
    void MoveBand(TShiftState shift, int x, int y);
    void ScrollBand(TComponent*);
    void ApplyBand();

    // Painting.
    void PaintItems(const TRect& room);
    void PaintItem(int index, TKVZListItem& item, TRect cell);
    void PaintRow(int index, TKVZListItem& item, const TRect& row, bool selected);
    void PaintGrid(const TRect& row);
    void PaintCell(TKVZListItem& item, int column, const TRect& cell, bool selected);
    void PaintImage(const TKVZListItem& item, const TRect& place, bool selected);
    void PaintFocus(const TKVZListItem& item, const TRect& rect);
    int HeaderPicture() const { return Element()->GetPictures().HasMasks() ? 32 : 16; } // the first of them
    void PaintHeader();
    void PaintFlatHeader(const TRect& header);
    void PaintSkinHeader(const TRect& header);
    void PaintHeaderText(int column, TRect rect);
    void PaintHeaderFace(const TRect& rect, TColor top, TColor bottom);
    void PaintHeaderFrame(const TRect& rect, bool pressed);
    void PaintLightEdges(const TRect& rect);
    bool LooksSelected(int index, const TKVZListItem& item) const;
    bool ShowsSelection() const { return !HideSelection || HasFocus(); }

    // Editing.
    void StartEditing(TComponent*);
    int EditedColumn(const TKVZListItem& item) const;
    TKVZListItem* EditedItem() override { return Items[Items.IndexOf(EditsItems::EditedItem())]; }
    std::string EditedText(const TKVZListItem& item) const override;
    void SetEditedText(TKVZListItem& item, const std::string& text) override;
    TRect EditorPlace(TKVZListItem& item, const std::string& text) override;
    void SortLater(TComponent*) { Sort(); }

    Ref<TImageList> small_images_, large_images_, thumb_images_, small_masks_, large_masks_;
    ItemGrid grid_;
    int header_height_ = 0;
    int least_height_ = 0;
    int widest_caption_ = -1; // -1: to be measured

    Ref<TKVZListItem> focused_;
    Ref<TKVZListItem> anchor_; // where a range begins while Shift is held
    Ref<TKVZListItem> pending_; // pressed while selected: chosen alone when it is released
    Ref<TKVZListItem> clicked_;
    Hit hot_;
    int pressed_column_ = -1;
    int sizing_column_ = -1;
    std::optional<TPoint> band_start_;
    TPoint band_end_;
    bool band_toggles_ = false;
    bool edit_armed_ = false;
    int column_edit_ = 0;
    TTimer band_timer_{this};
    TTimer edit_timer_{this};
    TTimer sort_timer_{this};
};

}
