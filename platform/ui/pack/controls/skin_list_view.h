#pragma once

#include "platform/ui/draw/image_list.h"
#include "platform/ui/lists/item_grid.h"
#include "platform/ui/pack/controls/skin_scroll_bar.h"

namespace ui {

class TspSkinCustomListView;

enum TViewStyle { vsIcon, vsReport }; // pictures in a grid with their text below, or one row for each item
enum TDisplayCode { drBounds, drIcon, drLabel };

class TListItem : public Referable {
public:
    explicit TListItem(TspSkinCustomListView* list_view);
    virtual ~TListItem() = default;

    TspSkinCustomListView* ListView() const { return list_view_; }
    int Index() const { return index_; }
    Property<std::string> Caption;
    Property<int> ImageIndex;
    void* Data = nullptr;

    bool Selected() const;
    void SetSelected(bool selected);
    bool Focused() const;
    void SetFocused(bool focused);
    // On the list view, where the item is shown now.
    TRect DisplayRect(TDisplayCode code) const;
    void MakeVisible();

private:
    friend class TListItems;
    TspSkinCustomListView* const list_view_;
    int index_ = -1;
};

// In a list with owner data an item is made when it is first asked for.
class TListItems {
public:
    explicit TListItems(TspSkinCustomListView& list_view) : list_view_(list_view) { }

    int Count() const { return static_cast<int>(items_.size()); }
    void SetCount(int count); // with owner data
    TListItem* operator[](int index);
    TListItem* Add() { return Insert(Count()); }
    TListItem* Insert(int index);
    void Delete(int index);
    void Clear();
    // What changes in between shows afterwards.
    void BeginUpdate() { updates_++; }
    void EndUpdate();

private:
    void Changed(int first);

    TspSkinCustomListView& list_view_;
    std::vector<std::unique_ptr<TListItem>> items_;
    int updates_ = 0;
};

enum TItemState { isSelected, isFocused };
using TItemStates = Set<TItemState>;
using TCustomDrawItemEvent = Closure<void(TComponent* sender, TListItem* item, TItemStates state, bool& default_draw)>;

// A list of items with pictures, one of which may be selected. Those who derive from it may make items of their own and
// draw them.
class TspSkinCustomListView : public TspSkinCustomControl {
public:
    explicit TspSkinCustomListView(TComponent* owner);
    ~TspSkinCustomListView() override;

    TListItems Items{*this};
    Property<TViewStyle> ViewStyle{this, vsIcon, &TspSkinCustomListView::Arrange};
    Property<Ref<TImageList>> LargeImages{this, nullptr, &TspSkinCustomListView::ImagesSet}; // of the icon view
    Property<Ref<TImageList>> SmallImages{this, nullptr, &TspSkinCustomListView::ImagesSet};
    Property<bool> HideSelection{this, true}; // while the focus is elsewhere
    bool OwnerData = false; // items have a number only; OwnerDataFetch fills them when they are shown
    bool HotTrack = false; // the selection follows the pointer

    TListItem* Selected() { return Items[selected_]; }
    void SetSelected(TListItem* item) { Select(item ? item->Index() : -1); }
    TListItem* ItemFocused() { return Items[focused_]; }
    void SetItemFocused(TListItem* item);
    TListItem* GetItemAt(int x, int y);
    void UpdateItems(int, int) { Invalidate(); }

    TNotifyEvent OnSelect; // another item is selected, or none
    TCustomDrawItemEvent OnCustomDrawItem;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    void SetSkinData(TspSkinData* skin_data) override;
    void ChangeSkinData() override;

protected:
    virtual std::unique_ptr<TListItem> CreateListItem() { return std::make_unique<TListItem>(this); }
    // An item has left the list, for whatever reason, and is about to go.
    virtual void Delete(TListItem*) { }
    virtual void OwnerDataFetch(TListItem*) { }
    // Other image lists are set, or their pictures change.
    virtual void ImagesChanged() { Arrange(); }
    // Draws the item's picture and text on the selection's colour. The inherited one asks OnCustomDrawItem first.
    virtual void CustomDrawItem(TCanvas& canvas, TListItem* item, TItemStates state);

    // Also sets the colour for text on it.
    void PaintSelection(TCanvas& canvas, const TRect& rect) const;
    // How high the list is that shows so many rows of items.
    int HeightFor(int rows) const;

    const TspDataSkinListControl* GetSkinData() const override { return Record<TspDataSkinListControl>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;
    void Resize() override;
    void FontChanged() override { Arrange(); }

private:
    friend TListItem;
    friend TListItems;

    ItemGrid GridIn(TSize area) const;
    TPoint FirstCell() const;
    TRect CellRect(int index) const { return grid_.CellOf(index).Moved(FirstCell()); }
    const TImageList* Images() const { return ViewStyle == vsIcon ? *LargeImages : *SmallImages; }
    TFont TextFont() const;

    void Arrange();
    void ImagesSet();
    void Select(int index);
    void ShowItem(int index);
    void Scrolled(TComponent*) { Invalidate(); }
    void PaintItems(TCanvas& canvas);

    TspSkinScrollBar* const bar_;
    TRect area_; // where the items are seen
    ItemGrid grid_;
    int selected_ = -1;
    int focused_ = -1;
};

class TspSkinListView : public TspSkinCustomListView {
public:
    using TspSkinCustomListView::TspSkinCustomListView;
};

}
