/*
 * Shows items as rows or as icons in a scrolled grid, of which at most one is selected and one
 * focused. The items sit in slots that may be empty: an item is made when it is first asked for,
 * so long lists with fetched data stay cheap. Selection and focus are indices in the view, which
 * the items read and which insertion and deletion shift. Arrange derives area_, grid_ and the
 * scroll bar from size, font, pictures and count, and has to run after a change to one of these.
 * Hit testing, scrolling and painting all rely on its results.
 */
#include "skin_list_view.h"

#include "platform/ui/control/application.h"
#include "platform/ui/lists/list_keys.h"

#include <utility>

namespace ui {
namespace {

constexpr int kGap = 4; // between picture, text and edges
// Room for this many lines of text is kept under each picture.
constexpr int kIconLines = 2;
constexpr int kNarrowestIcon = 80;

}

// Items.

TListItem::TListItem(TspSkinCustomListView* list_view)
    : Caption(list_view, "")
    , ImageIndex(list_view, -1)
    , list_view_(list_view)
{
}

bool TListItem::Selected() const
{
    // The item keeps no flag of its own, so selecting another one deselects it.
    return list_view_->selected_ == index_;
}

void TListItem::SetSelected(bool selected)
{
    // Clearing an item that is not selected must not clear the selection of another.
    if (selected != Selected())
        list_view_->Select(selected ? index_ : -1);
}

bool TListItem::Focused() const
{
    return list_view_->focused_ == index_;
}

void TListItem::SetFocused(bool focused)
{
    if (focused != Focused())
        list_view_->SetItemFocused(focused ? this : nullptr);
}

void TListItem::MakeVisible()
{
    list_view_->ShowItem(index_);
}

TRect TListItem::DisplayRect(TDisplayCode code) const
{
    TRect const cell = list_view_->CellRect(index_);
    if (code == drBounds)
        return cell;
    const TImageList* const images = list_view_->Images();
    TSize const picture = images ? TSize{images->Width(), images->Height()} : TSize();
    if (list_view_->ViewStyle == vsIcon) {
        TRect const icon = TRect::At({cell.Centre().x - picture.width / 2, cell.top + kGap}, picture);
        return code == drIcon ? icon : TRect{cell.left + kGap, icon.bottom + kGap, cell.right - kGap, cell.bottom};
    }
    // With a picture of 16 by 16, a cell 200 wide and 24 high has its icon from 4, 4 to 20, 20 and
    // its label from 24 to 196.
    TRect const icon = TRect::At({cell.left + kGap, cell.Centre().y - picture.height / 2}, picture);
    return code == drIcon ? icon : TRect{icon.right + kGap, cell.top, cell.right - kGap, cell.bottom};
}

TListItem* TListItems::operator[](int index)
{
    // Other code leans on this null for -1, such as a box without a choice.
    if (index < 0 || index >= Count())
        return nullptr;
    if (!items_[index]) {
        items_[index] = list_view_.CreateListItem();
        // The index comes before the fetch, which uses it to find the data.
        items_[index]->index_ = index;
        list_view_.OwnerDataFetch(items_[index].get());
    }
    return items_[index].get();
}

TListItem* TListItems::Insert(int index)
{
    index = std::clamp(index, 0, Count());
    TListItem* const item = items_.insert(items_.begin() + index, list_view_.CreateListItem())->get();
    // The marks stay with their items: a selected 3 becomes 4 when something is inserted at 1, and
    // stays when it is inserted at 5. A mark of -1 is below any index here and stays too.
    for (int* chosen : {&list_view_.selected_, &list_view_.focused_})
        *chosen += *chosen >= index;
    Changed(index);
    return item;
}

void TListItems::Delete(int index)
{
    if (index < 0 || index >= Count())
        return;
    // Keeps the item alive until the view has been told, by which time the list is already without
    // it.
    auto const going = std::move(items_[index]);
    items_.erase(items_.begin() + index);
    // With 3 selected, deleting 1 makes it 2, deleting 3 makes it -1 and deleting 5 leaves it.
    // OnSelect is not called for this.
    for (int* chosen : {&list_view_.selected_, &list_view_.focused_})
        *chosen = *chosen == index ? -1 : *chosen - (*chosen > index);
    Changed(index);
    // A slot that was never filled has no item to report.
    if (going)
        list_view_.Delete(going.get());
}

void TListItems::Clear()
{
    SetCount(0);
}

void TListItems::SetCount(int count)
{
    // Existing items go even if the count stays the same, and the new slots are empty until they
    // are asked for. A negative count acts as 0.
    auto const going = std::exchange(items_, {});
    items_.resize(std::max(count, 0));
    list_view_.selected_ = list_view_.focused_ = -1;
    Changed(0);
    for (auto& item : going)
        if (item)
            list_view_.Delete(item.get());
}

void TListItems::Changed(int first)
{
    // Numbers are put right at once even during an update, since selection and focus are compared
    // with them. Only the layout waits.
    for (int i = first; i < Count(); i++)
        if (items_[i])
            items_[i]->index_ = i;
    if (updates_ == 0)
        list_view_.Arrange();
}

void TListItems::EndUpdate()
{
    // Updates can be nested, and the outermost end lays out once for all of them.
    if (--updates_ == 0)
        list_view_.Arrange();
}

// The list.

TspSkinCustomListView::TspSkinCustomListView(TComponent* owner)
    : TspSkinCustomControl(owner)
    , bar_(new TspSkinScrollBar(this))
{
    TabStop = true;
    bar_->Kind = sbVertical;
    bar_->Hide();
    bar_->SetParent(this);
    bar_->OnChange = {this, &TspSkinCustomListView::Scrolled};
    SetBounds(0, 0, 120, 100);
}

TspSkinCustomListView::~TspSkinCustomListView() = default;

void TspSkinCustomListView::SetSkinData(TspSkinData* skin_data)
{
    TspSkinCustomControl::SetSkinData(skin_data);
    bar_->SetSkinData(skin_data);
}

void TspSkinCustomListView::ChangeSkinData()
{
    TspSkinCustomControl::ChangeSkinData();
    if (auto* const record = GetSkinData())
        bar_->SetSkinDataName(record->VScrollBarName);
    // Font and client area come from the record, so the layout depends on it.
    Arrange();
}

void TspSkinCustomListView::ImagesSet()
{
    // Both lists are listened to, whichever ViewStyle is set.
    for (const Property<Ref<TImageList>>* images : {&LargeImages, &SmallImages})
        if (TImageList* const list = **images)
            list->OnChange.Add({this, &TspSkinCustomListView::ImagesChanged});
    ImagesChanged();
}

// Layout.

TFont TspSkinCustomListView::TextFont() const
{
    auto* const record = GetSkinData();
    return record ? TFont(record->Font) : *Font;
}

ItemGrid TspSkinCustomListView::GridIn(TSize area) const
{
    // An empty bitmap is enough to measure the height of a line outside painting.
    TBitmap nothing;
    TCanvas measure(nothing);
    measure.Font = TextFont();
    int const line = measure.TextHeight("");
    const TImageList* const images = Images();
    TSize const picture = images ? TSize{images->Width(), images->Height()} : TSize();
    // One item to a line over the full width. A line of 13 and a picture of 16 make a row of
    // max(16, 16) + 4 = 20.
    if (ViewStyle == vsReport)
        return {.count = Items.Count(), .cell = {area.width, std::max(line + 3, picture.height) + kGap}};
    // A picture of 32 by 32 and lines of 13 give a cell of 80 by 70, so an area 250 wide holds 3
    // to a line. An area narrower than a cell still holds one.
    TSize const cell{std::max(picture.width + 6 * kGap, kNarrowestIcon), picture.height + kIconLines * line + 3 * kGap};
    return {.count = Items.Count(), .per_line = std::max(area.width / cell.width, 1), .cell = cell};
}

void TspSkinCustomListView::Arrange()
{
    auto* const record = GetSkinData();
    area_ = record ? record->Piece().ClientIn(ClientRect()) : ClientRect().Inset(1);
    // Reads grid_ at each call, so the use for Max below sees the grid as it is after the bar has
    // taken its room.
    auto const content = [this] { return grid_.Lines() * grid_.cell.height; };
    grid_ = GridIn(area_.Size());
    bar_->SetVisible(content() > area_.Height());
    if (bar_->Visible()) {
        bar_->SetBounds(area_.right - kScrollBarSize, area_.top, kScrollBarSize, area_.Height());
        area_.right = bar_->Left();
        // The narrower area may hold fewer icons to a line, so the grid is worked out again. That
        // can only add lines, so the bar remains needed.
        grid_ = GridIn(area_.Size());
    }
    bar_->SmallChange = grid_.cell.height;
    // A page keeps one row of the former view: 98 high with rows of 20 moves by 78, and never by
    // less than a row.
    bar_->LargeChange = std::max(area_.Height() - grid_.cell.height, grid_.cell.height);
    bar_->Max = content();
    bar_->PageSize = area_.Height();
    Invalidate();
}

int TspSkinCustomListView::HeightFor(int rows) const
{
    // The edges are what the height has beyond area_. At height 100 with an area of 98 and rows of
    // 20, 5 rows need 102. It uses the last Arrange, so font and skin must be set before.
    return Height() - area_.Height() + rows * grid_.cell.height;
}

TPoint TspSkinCustomListView::FirstCell() const
{
    // Lies above the area once scrolled: with the area's top at 1 and Position 40 it is at -39.
    return area_.TopLeft() - TPoint{0, bar_->Position};
}

TListItem* TspSkinCustomListView::GetItemAt(int x, int y)
{
    // Without the check on the area, a point on the edge or the scroll bar could hit a cell that
    // is scrolled out of view.
    return area_.Has({x, y}) ? Items[grid_.At(TPoint{x, y} - FirstCell())] : nullptr;
}

void TspSkinCustomListView::ShowItem(int index)
{
    TRect const cell = CellRect(index);
    // Scrolls no further than needed: a cell that ends 30 below the area adds 30 to Position, and
    // one in full view moves nothing.
    if (cell.top < area_.top)
        bar_->Position = bar_->Position + cell.top - area_.top;
    else if (cell.bottom > area_.bottom)
        bar_->Position = bar_->Position + cell.bottom - area_.bottom;
}

// Choosing.

void TspSkinCustomListView::SetItemFocused(TListItem* item)
{
    focused_ = item ? item->Index() : -1;
    Invalidate();
}

void TspSkinCustomListView::Select(int index)
{
    // The new index is stored before OnSelect, so a handler reads the new selection. Choosing the
    // same again is not reported.
    if (std::exchange(selected_, index) == index)
        return;
    Invalidate();
    OnSelect(this);
}

void TspSkinCustomListView::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (TabStop)
        SetFocus();
    TListItem* const item = GetItemAt(x, y);
    if (item)
        SetItemFocused(item);
    // A click beside the items clears the selection but leaves the focus where it was.
    SetSelected(item);
    TspSkinCustomControl::MouseDown(button, shift, x, y);
}

void TspSkinCustomListView::MouseMove(TShiftState shift, int x, int y)
{
    // Off the items the last one stays selected, unlike after a click there.
    if (TListItem* const item = HotTrack ? GetItemAt(x, y) : nullptr) {
        SetItemFocused(item);
        SetSelected(item);
    }
    TspSkinCustomControl::MouseMove(shift, x, y);
}

bool TspSkinCustomListView::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    return TspSkinCustomControl::MouseWheel(shift, delta, place) ||
        (bar_->Visible() && bar_->MouseWheel(shift, delta, place));
}

void TspSkinCustomListView::KeyDown(TKey& key, TShiftState shift)
{
    TspSkinCustomControl::KeyDown(key, shift);
    // An area 98 high with rows of 20 has 4 whole rows, which at 3 to a line makes a page of 12
    // items. Even a very low area moves by one line.
    int const page = std::max(area_.Height() / grid_.cell.height, 1) * grid_.per_line;
    if (auto const target = ItemForKey(key, focused_, Items.Count(), {1, grid_.per_line, page})) {
        focused_ = *target;
        ShowItem(focused_);
        Select(focused_);
        // Select returns early for an index already selected, yet the focus may have moved.
        Invalidate();
    }
}

void TspSkinCustomListView::Resize()
{
    Arrange();
    TspSkinCustomControl::Resize();
}

// Painting.

void TspSkinCustomListView::CreateControlDefaultImage(TCanvas& canvas)
{
    canvas.FillRect(ClientRect(), clWindow);
    canvas.FrameRect(ClientRect(), Focused() ? clHighlight : clBtnShadow);
    PaintItems(canvas);
}

void TspSkinCustomListView::CreateControlSkinImage(TCanvas& canvas)
{
    TspSkinCustomControl::CreateControlSkinImage(canvas);
    if (Focused())
        DrawFocusFrame(canvas, ClientRect(), SkinData(), SkinDataName());
    PaintItems(canvas);
}

void TspSkinCustomListView::PaintItems(TCanvas& canvas)
{
    TRect const visible = area_ & canvas.Clip();
    TRect const clip = canvas.Clip();
    canvas.SetClip(visible);
    // The visible part is moved into the grid's own coordinates, and only cells that it touches
    // are fetched and drawn. The clip keeps half-scrolled ones off the edges.
    for (int index : grid_.In(visible.Moved(TPoint() - FirstCell()))) {
        TListItem* const item = Items[index];
        if (!item) // a handler has removed it
            break;
        // Fetched at each painting, so an item made earlier shows the present data.
        OwnerDataFetch(item);
        TItemStates state;
        // Without the keyboard focus a selection still shows if HideSelection is off or the list
        // follows the mouse.
        state.Put(isSelected, item->Selected() && (Focused() || !HideSelection || HotTrack));
        state.Put(isFocused, item->Focused() && Focused());
        // Set anew for each item, because drawing a selected one changes the font's colour.
        canvas.Font = TextFont();
        CustomDrawItem(canvas, item, state);
    }
    canvas.SetClip(clip);
}

void TspSkinCustomListView::PaintSelection(TCanvas& canvas, const TRect& rect) const
{
    if (auto* const record = GetSkinData()) {
        // A copy, so that its place can be changed without touching the skin's record.
        SkinPiece piece = record->Item;
        if (!Focused())
            piece.place = record->UnfocusedItemRect;
        DrawSkinRect(canvas, rect, SkinData()->Picture(*record), piece);
        // The colour stays on the canvas for the text that the caller draws next.
        canvas.Font.color = record->SelectFontColor;
    } else {
        canvas.FillRect(rect, Focused() ? clHighlight : clBtnFace);
        canvas.Font.color = Focused() ? clHighlightText : clWindowText;
    }
}

void TspSkinCustomListView::CustomDrawItem(TCanvas& canvas, TListItem* item, TItemStates state)
{
    bool default_draw = true;
    OnCustomDrawItem(this, item, state, default_draw);
    // The handler has drawn the item itself, so not even the selection is added.
    if (!default_draw)
        return;
    if (state.Has(isSelected))
        PaintSelection(canvas, item->DisplayRect(drBounds));
    // After the selection, so that the disabled colour wins over the selected one.
    if (!Enabled())
        canvas.Font.color = GetSkinData() ? *GetSkinData()->DisabledFontColor : clGrayText;
    if (const TImageList* const images = Images()) {
        TPoint const icon = item->DisplayRect(drIcon).TopLeft();
        images->Draw(canvas, icon.x, icon.y, item->ImageIndex, Enabled());
    }
    bool const icons = ViewStyle == vsIcon;
    // Beneath an icon the text is centred and wraps; in a row it keeps to one line.
    canvas.TextRect(item->DisplayRect(drLabel), *item->Caption,
        {.horizontal = icons ? taCenter : taLeftJustify,
            .vertical = icons ? taAlignTop : taVerticalCenter,
            .wrap = icons,
            .ellipsis = true});
}

}
