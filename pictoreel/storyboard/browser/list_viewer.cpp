/*
 * Shows items in a grid of cells that scrolls along one axis, and keeps track of which are
 * selected. The list owns its items; after a change Adopt renumbers them and Arrange computes
 * grid_, the scroll bar's range and the big buttons. Painting, hit tests and scrolling all read
 * their places from grid_, so it must be up to date before they run. Selection goes through the
 * items, which report back to ItemChange. Handlers called from there may change the list, so loops
 * and references here are built to bear that.
 */
#include "list_viewer.h"

#include "common/controls/skin_records.h"
#include "platform/ui/control/application.h"

namespace pictoreel {
namespace {

constexpr int kBandWidth = 2;

}

void TKVZListItem::SetSelected(bool selected)
{
    // Only a real change is reported, so setting the same value again calls no handler.
    if (std::exchange(selected_, selected) != selected)
        owner_->ItemChange(*this);
}

bool TKVZListItem::Hot() const
{
    return owner_->HotItem() == this;
}

TKVZListViewer::TKVZListViewer(TComponent* owner) : TspSkinCustomControl(owner)
{
    TabStop = true;
    bar_->SetParent(this);
    bar_->SmallChange = 10;
    bar_->LargeChange = 100;
    bar_->OnChange = {this, &TKVZListViewer::Scrolled};
    for (TspSkinButton* button : {back_, forward_}) {
        button->SetParent(this);
        button->TabStop = button->CanFocused = false;
        button->UseSkinSize = false;
        // The comparison gives image 0 for the back button and 1 for the forward button.
        button->ImageIndex = button == forward_;
        button->OnMouseDown = {this, &TKVZListViewer::PressBigButton};
    }
}

// Items.

TKVZListItem* TKVZListViewer::Items(int index) const
{
    // Gives null outside the list, which Delete, Deselect and SelectRange use as their bounds
    // check.
    return index >= 0 && index < Count() ? items_[index].get() : nullptr;
}

// Numbers the items from there on.
void TKVZListViewer::Adopt(int from)
{
    for (int i = from; i < Count(); i++) {
        items_[i]->owner_ = this;
        items_[i]->index_ = i;
    }
}

TKVZListItem* TKVZListViewer::Insert(int index)
{
    // An index beyond the end appends, a negative one puts the item in front.
    index = std::clamp(index, 0, Count());
    items_.insert(items_.begin() + index, CreateItem());
    Adopt(index);
    Arrange();
    return items_[index].get();
}

void TKVZListViewer::Delete(int index)
{
    if (!Items(index))
        return;
    items_.erase(items_.begin() + index);
    Adopt(index);
    Arrange();
}

// Notes places before a change. The item given leads the list and so is preferred as the anchor if
// it stays.
std::vector<TKVZListViewer::Mark> TKVZListViewer::MarksIn(const Ref<TKVZListItem>& first, Range cells) const
{
    std::vector<Mark> marks;
    if (first)
        marks.push_back({first, PlaceOf(*first)});
    for (int i = cells.first; i < cells.end; i++)
        marks.push_back({Items(i), PlaceOf(*Items(i))});
    return marks;
}

void TKVZListViewer::ChangeItems(const std::function<void(ItemList&)>& change)
{
    // The first mark in sight that stays will stay where it is seen; the first one beside the frame's start takes that
    // along.
    int const position = bar_->Position;
    // At the very start no cells are noted, so the list stays at its start when items are put in
    // front.
    auto const in_sight = MarksIn(top_, position > 0 ? VisibleCells() : Range());
    auto const beside_band = band_ ? MarksIn(band_->beside, CellsFrom(Along(band_->start))) : std::vector<Mark>();
    auto const first_left = [](const std::vector<Mark>& marks) {
        auto const mark = std::ranges::find_if(marks, [](const Mark& mark) { return mark.item != nullptr; });
        return mark == marks.end() ? nullptr : &*mark;
    };
    auto const selected = [this] { return std::ranges::count_if(items_, &TKVZListItem::Selected); };
    auto const selected_before = selected();

    // References to items that go away here become null, which is how first_left knows what has
    // stayed.
    change(items_);
    Adopt(0);
    Arrange();
    if (const Mark* const mark = first_left(in_sight)) {
        // The view moves as far as the mark did: from position 300, a mark that went from 280 to
        // 480 leads to 500. Arrange has to come first, since it gives the new places and the bar's
        // new range.
        bar_->Position = position + PlaceOf(*mark->item) - mark->place;
        // Set after the position, because Scrolled picks a top_ of its own.
        top_ = mark->item;
    }
    if (band_) {
        const Mark* const mark = first_left(beside_band);
        int& start = Orientation == Vertical ? band_->start.y : band_->start.x;
        // The start counts from the beginning of the content, not of the view. With no mark left
        // it moves with the scrolling and so stays at its place on the screen.
        start += mark ? PlaceOf(*mark->item) - mark->place : bar_->Position - position;
        band_->beside = mark ? mark->item : nullptr;
    }
    // The cells may have moved under a pointer that stands still.
    if (hot_)
        hot_ = ItemAt(ScreenToClient(Screen().CursorPos()));
    if (selected() != selected_before)
        SelectionChanged();
}

void TKVZListViewer::SetCount(int count)
{
    // Without the lower bound a negative count would loop forever, as an empty list has nothing
    // more to delete.
    while (Count() > std::max(count, 0))
        Delete(Count() - 1);
    while (Count() < count)
        Add();
}

void TKVZListViewer::Sort(const Order& comes_before)
{
    // Items that compare equal keep their order. The count and sizes stay, so new numbers and a
    // repaint are enough and the grid still holds.
    std::ranges::stable_sort(items_, [&](auto& first, auto& second) { return comes_before(*first, *second); });
    Adopt(0);
    Invalidate();
}

// Layout.

void TKVZListViewer::SetItemWidth(int width)
{
    SetItemMetrics(width, item_size_.height, XBetweenItem, YBetweenItem, true);
}

void TKVZListViewer::SetItemHeight(int height)
{
    // In a horizontal list the height comes from the view, in CellSize, so there is nothing to
    // set.
    if (Orientation == Vertical)
        SetItemMetrics(item_size_.width, height, XBetweenItem, YBetweenItem, false);
}

void TKVZListViewer::SetItemMetrics(int width, int height, int x_between, int y_between, bool keep_width)
{
    // Refusing sizes below 1 also keeps the old size fit to divide by in the next change.
    if (width < 1 || height < 1)
        return;
    auto const [old_width, old_height] = item_size_;
    // The side that was set leads and the other follows the old proportions: 100 by 80 set to a
    // width of 150 becomes 150 by 120.
    if (SaveAspect && keep_width)
        height = std::max(MulDiv(width, old_height, old_width), 1);
    else if (SaveAspect)
        width = std::max(MulDiv(height, old_width, old_height), 1);
    item_size_ = {width, height};
    XBetweenItem = x_between;
    YBetweenItem = y_between;
    Arrange();
}

TSize TKVZListViewer::CellSize(TSize view) const
{
    if (Orientation == Vertical)
        return item_size_;
    // One row fills the view, less a gap above and below. A view 220 high with gaps of 10 makes
    // cells 200 high, and an item size of 100 by 80 then gives a width of 250.
    int const height = view.height - 2 * YBetweenItem;
    return {SaveAspect ? MulDiv(height, item_size_.width, item_size_.height) : item_size_.width, height};
}

TRect TKVZListViewer::FrameRect() const
{
    return HasBigButtons() ? ClientRect().Inset(ButtonWidth, 0) : ClientRect();
}

TKVZListViewer::Grid TKVZListViewer::MakeGrid(bool scrolls) const
{
    Grid grid;
    grid.count = Count();
    grid.down = Orientation == Horizontal;
    auto* const record = Record<TspDataSkinCustomControl>();
    grid.view = record ? record->Piece().BetweenCorners(FrameRect()) : FrameRect();
    // The bar must have been placed already, as its edge limits the view.
    if (scrolls && Orientation == Vertical)
        grid.view.right = std::min(grid.view.right, bar_->Left());
    if (scrolls && Orientation == Horizontal)
        grid.view.bottom = std::min(grid.view.bottom, bar_->Top());
    grid.gap = {std::max<int>(XBetweenItem, 0), std::max<int>(YBetweenItem, 0)};
    TSize const cell = CellSize(grid.view.Size());
    // A tiny view can give sizes of zero or less; at least 1 keeps the divisions by cell and pitch
    // valid.
    grid.cell = {std::max(cell.width, 1), std::max(cell.height, 1)};
    if (Orientation == Vertical)
        FillRow(grid);
    // Without a skin the strip begins below the big button.
    grid.first = (record ? grid.view.TopLeft() : TPoint()) + TPoint{grid.gap.width, grid.gap.height};
    return grid;
}

void TKVZListViewer::FillRow(Grid& grid) const
{
    int const width = grid.view.Width();
    // A row of n cells has n + 1 gaps. With a width of 530, cells of 100 and gaps of 10, that is
    // 520 / 110 = 4 cells.
    grid.per_line = std::max((width - grid.gap.width) / (grid.cell.width + grid.gap.width), 1);
    if (AutoSize == astInterval) {
        // Fits as many cells as go in without gaps and spreads the rest: 530 holds 5, and the 30
        // left over make six gaps of 5.
        grid.per_line = std::max(width / grid.cell.width, 1);
        grid.gap.width = std::max(width - grid.per_line * grid.cell.width, 0) / (grid.per_line + 1);
    } else if (AutoSize == astWidth) {
        int const narrow = grid.cell.width;
        // Keeps the gaps and widens the cells: (530 - 5 * 10) / 4 = 120. Under SaveAspect a height
        // of 80 then grows to 96, for which the width before is needed.
        grid.cell.width = std::max((width - grid.gap.width * (grid.per_line + 1)) / grid.per_line, 1);
        if (SaveAspect)
            grid.cell.height = std::max(MulDiv(grid.cell.width, grid.cell.height, narrow), 1);
    }
}

void TKVZListViewer::Arrange()
{
    PlaceBigButtons();
    PlaceScrollBar();
    // Reads grid_ at each call, so it gives the length for whichever grid was made last.
    auto const length = [this] { return Along(grid_.gap) + grid_.Lines() * Along(grid_.Pitch()); };
    // The bar takes room from the cells, which may then need more of it.
    grid_ = MakeGrid(false);
    // Decided on the grid without the bar and not asked again after the second one.
    bool const scrolls = Count() > 0 && length() >= Along(grid_.view.Size());
    if (scrolls)
        grid_ = MakeGrid(true);
    bar_->SetVisible(scrolls);
    bar_->Max = length();
    bar_->PageSize = Along(grid_.view.Size());
    back_->SetEnabled(scrolls);
    forward_->SetEnabled(scrolls);
    Invalidate();
}

void TKVZListViewer::PlaceScrollBar()
{
    bar_->Kind = Orientation == Vertical ? sbVertical : sbHorizontal;
    bar_->SetSkinDataName(Orientation == Vertical ? "vscrollbar" : "hscrollbar");
    if (Orientation == Vertical) {
        bar_->SetBounds(Width() - kScrollBarSize, 0, kScrollBarSize, Height());
        return;
    }
    // Its own arrows lie below the big buttons.
    TRect place = FrameRect();
    place.top = place.bottom - kScrollBarSize;
    bar_->SetBounds(place);
    if (HasBigButtons())
        bar_->SetBounds(place.Inset(-bar_->ArrowLength(), 0));
}

void TKVZListViewer::PlaceBigButtons()
{
    int const width = std::max<int>(ButtonWidth, 1);
    auto* const record = Record<common::TKVZThumbnailBrowserData>();
    for (TspSkinButton* button : {back_, forward_}) {
        button->SetVisible(HasBigButtons());
        button->SetSkinDataName(record ? *record->ButtonSkinDataName : "button");
        button->ImageList = ButtonImage;
        button->SetBounds(button == back_ ? 0 : Width() - width, 0, width, Height());
    }
}

void TKVZListViewer::SetSkinData(TspSkinData* skin_data)
{
    for (auto* part : std::initializer_list<TspSkinCustomControl*>{bar_, back_, forward_})
        part->SetSkinData(skin_data);
    TspSkinCustomControl::SetSkinData(skin_data);
}

void TKVZListViewer::ChangeSkinData()
{
    TspSkinCustomControl::ChangeSkinData();
    // The skin's corners limit the view, so another skin needs another layout.
    Arrange();
}

void TKVZListViewer::Resize()
{
    Arrange();
    TspSkinCustomControl::Resize();
}

void TKVZListViewer::Scrolled(TComponent*)
{
    // No item is held at the start, which lets ChangeItems leave the list there.
    top_ = bar_->Position > 0 ? FirstVisible() : nullptr;
    Invalidate();
}

TPoint TKVZListViewer::ScrolledBy() const
{
    return Orientation == Vertical ? TPoint{0, bar_->Position} : TPoint{bar_->Position, 0};
}

TRect TKVZListViewer::CellRect(int index) const
{
    return grid_.CellOf(index).Moved(grid_.first - ScrolledBy());
}

TKVZListViewer::Range TKVZListViewer::CellsFrom(int scrolled) const
{
    int const line = Along(grid_.Pitch());
    int const first = scrolled / line;
    int const end = (scrolled + Along(ClientRect().Size()) + line - 1) / line;
    return {std::min(first * grid_.per_line, Count()), std::min(end * grid_.per_line, Count())};
}

TKVZListItem* TKVZListViewer::ItemAt(TPoint place) const
{
    // Looks only at cells in sight; a point in a gap between them finds nothing.
    for (auto [i, end] = VisibleCells(); i < end; i++)
        if (CellRect(i).Has(place))
            return Items(i);
    return nullptr;
}

void TKVZListViewer::ScrollIntoView(const TKVZListItem* item)
{
    // Null asks for the first selected item.
    if (!item)
        item = FirstSelected();
    if (!item)
        return;
    int const line = Along(grid_.Pitch());
    int const begin = item->Index() / grid_.per_line * line;
    int const end = begin + line + Along(grid_.gap);
    if (begin < bar_->Position)
        bar_->Position = begin;
    else if (end > bar_->Position + bar_->PageSize)
        bar_->Position = std::min(end - bar_->PageSize, begin);
}

// Selection.

void TKVZListViewer::ItemChange(TKVZListItem& item)
{
    Invalidate();
    // Deselecting the others runs their handlers, which may delete this item; the reference then
    // becomes null and the call below is left out.
    Ref<TKVZListItem> const changed = &item;
    // The others come back here as no longer selected, so this does not go deeper, and their
    // handlers run before that of this item.
    if (item.Selected() && !MultySelect)
        Deselect(&item);
    if (changed)
        OnSelectItem(this, changed, changed->Selected());
}

// Handlers may add and delete items meanwhile.
void TKVZListViewer::Deselect(const TKVZListItem* except, bool notify)
{
    // Goes backwards and checks each index again, so items deleted by a handler lead to a null
    // that is skipped.
    for (int i = Count() - 1; i >= 0; i--) {
        TKVZListItem* const item = Items(i);
        if (!item || item == except)
            continue;
        // Setting the field directly goes past ItemChange, so no handler hears of it.
        if (notify)
            item->SetSelected(false);
        else
            item->selected_ = false;
    }
    Invalidate();
}

void TKVZListViewer::ClearSelection(bool notify, const TKVZListItem* except)
{
    Deselect(except, notify);
    // Comes even when the single items were deselected silently.
    SelectionChanged();
}

void TKVZListViewer::MultySelectChanged()
{
    if (!MultySelect)
        ClearSelection();
}

void TKVZListViewer::SelectRange(int from, int to)
{
    // Takes the ends in either order and stops at the end of the list. Without MultySelect each
    // item deselects the one before, so the last stays.
    for (int i = std::max(std::min(from, to), 0); i <= std::max(from, to) && Items(i); i++)
        Items(i)->SetSelected(true);
    SelectionChanged();
}

void TKVZListViewer::SelectOnly(int index)
{
    // An index outside the list gives null, so everything is deselected and SelectRange then finds
    // nothing to select.
    pressed_ = Items(index);
    Deselect(pressed_);
    SelectRange(index, index);
}

TKVZListItem* TKVZListViewer::FirstSelected() const
{
    // First by place in the list, not by when it was selected.
    auto const first = std::ranges::find_if(items_, &TKVZListItem::Selected);
    return first == items_.end() ? nullptr : first->get();
}

// Painting.

void TKVZListViewer::CreateControlDefaultImage(TCanvas& canvas)
{
    canvas.FillRect(ClientRect(), clWindow);
    DrawItems(canvas);
}

void TKVZListViewer::CreateControlSkinImage(TCanvas& canvas)
{
    auto* const record = Record<TspDataSkinCustomControl>();
    DrawSkinRect(canvas, FrameRect(), SkinData()->Picture(*record), record->Piece());
    if (Focused())
        DrawFocusFrame(canvas, FrameRect(), SkinData());
    DrawItems(canvas);
}

void TKVZListViewer::DrawItems(TCanvas& canvas)
{
    TRect const clip = canvas.Clip();
    // Cells at the edge are often seen only in part and would otherwise paint over the frame and
    // the scroll bar.
    canvas.SetClip(grid_.view);
    for (auto [i, end] = VisibleCells(); i < end; i++)
        DrawItem(canvas, *items_[i], CellRect(i));
    // Comes after the cells so that it lies on top of them.
    if (band_) {
        TColor const color = GetSkinData() ? SkinData()->SkinColors.cHighLightText : clHighlight;
        // Frames one inside the other make up the thickness.
        for (int line = 0; line < kBandWidth; line++)
            canvas.FrameRect(BandRect().Inset(line), color);
    }
    canvas.SetClip(clip);
}

}
