/*
 * Measures the list view's rows, cells and header, and finds what lies at a point. Arrange picks
 * the cell size for the ViewStyle, fills grid_ and gives back the scroll ranges; PartsOf then
 * divides a cell into check box, image and text, and painting, hit tests and column fitting share
 * that division. Cells have coordinates of their own, counted from the first cell, and FirstCell
 * turns them into places in the control by way of the scroll bars. Queries such as GetHit call
 * KeepArranged before they read grid_ and header_height_, which hold what the last arrangement
 * left there.
 */
#include "kvzlistview.h"

#include "letter_widths.h"

namespace disctorch {
namespace {

constexpr int kColumnGap = 10;
constexpr int kNearEdge = 3;

// What shows around a caption's cell in the icon views.
constexpr int kIconMargin = 20;
constexpr int kCaptionMargin = 4;
constexpr int kMostLines = 3;

}

TSize TKVZListView::ImageSize(const TImageList* images) const
{
    return images ? TSize{images->Width(), images->Height()} : TSize();
}

TImageList* TKVZListView::Pictures() const
{
    return ViewStyle == vsSmallIcon ? thumb_images_ : large_images_;
}

ScrolledControl::ScrollRanges TKVZListView::Arrange(const TRect& room)
{
    // Painting leaves other fonts in canvas_, and the texts below are measured with it.
    canvas_.Font = Font;
    int const text = canvas_.TextHeight("Q");
    int const row = std::max({text + 1, ImageSize(small_images_).height + 1, *ItemHeight});
    header_height_ = ViewStyle == vsReport && ShowColumnHeaders ? MeasureHeader() : 0;
    // Room for the horizontal scroll bar, the header and one row. SetBounds refuses less, so a
    // larger font or image can make the control grow right here.
    least_height_ = h_scroll_->Height() + row + header_height_ + 1;
    if (Height() < least_height_)
        SetHeight(least_height_);
    grid_ = {};
    grid_.count = Items.Count();

    switch (*ViewStyle) {
    case vsReport: {
        int const width = ColumnsWidth();
        grid_.cell = {width, row};
        // Whole rows, and at least one. With a height of 205, a header of 20 and rows of 18, a
        // page is 185 / 18 * 18 = 180.
        int const page = std::max(room.Height() - header_height_, row) / row * row;
        return {
            {grid_.count * row + header_height_, room.Height(), row, page}, {width, room.Width(), 1, room.Width() / 2}};
    }
    case vsList: {
        int const width = ListColumnWidth();
        grid_.down = true;
        grid_.per_line = std::max(room.Height() / row, 1);
        grid_.cell = {width, row};
        grid_.gap = {kColumnGap, 0};
        // Divides by the pitch, so cell and gap must be set before. The horizontal bar counts
        // columns here instead of pixels, and FirstCell multiplies its value accordingly.
        int const fitting = FittingColumns();
        return {{}, {grid_.Lines(), fitting, 1, fitting}};
    }
    default: {
        TSize const picture = ImageSize(Pictures());
        // IconParts starts the caption 8 below the height of the picture, which leaves 20 under a
        // single line. A picture of 32 by 32 with text 13 high makes a cell of 72 by 73.
        grid_.cell = Pictures() ? TSize{picture.width + 2 * kIconMargin, text + picture.height + 28}
                                : TSize{canvas_.TextWidth("WWWWW") + 2 * kCaptionMargin, text + 8};
        grid_.per_line = std::max(room.Width() / grid_.cell.width, 1);
        // LinesBelow reads per_line and cell, so it comes after them. Without its lines, long
        // captions of the last row could not be scrolled into sight.
        int const total = grid_.Lines() * grid_.cell.height + LinesBelow() * text;
        return {{total, room.Height(), grid_.cell.height / 3, room.Height()}, {}};
    }
    }
}

void TKVZListView::SetBounds(int left, int top, int width, int height)
{
    constexpr int kLeastWidth = 40;
    ScrolledControl::SetBounds(left, top, std::max(width, kLeastWidth), std::max(height, least_height_));
}

void TKVZListView::Resize()
{
    // A waiting edit is called off and an open one finished before the base class deals with the
    // new size.
    edit_timer_.SetEnabled(false);
    FinishEditing();
    ScrolledControl::Resize();
}

// How far captions of the last row reach below it when they show in full.
int TKVZListView::LinesBelow()
{
    int lines = 0;
    // With 3 lines of 4 cells the last one begins at item 8; without any line the start is
    // negative and the loop does not run. The division gives the extra lines: a caption of 150 in
    // a room of 64 needs 2 more.
    for (int i = (grid_.Lines() - 1) * grid_.per_line; i >= 0 && i < grid_.count; i++)
        if (const TKVZListItem* const item = Items.Existing(i))
            lines = std::max(lines, canvas_.TextWidth(item->Caption()) / (grid_.cell.width - 2 * kCaptionMargin));
    return std::min(lines, kMostLines - 1);
}

int TKVZListView::MeasureHeader()
{
    // A skin's picture alone decides the height; column images and HeaderHeight count only without
    // a skin.
    if (Element())
        return Element()->GetPictures().PartSize(HeaderPicture()).height;
    // HeaderFont goes into a copy, as Arrange goes on measuring items with the font it has set in
    // canvas_.
    TCanvas canvas = canvas_;
    canvas.Font = HeaderFont;
    int height = canvas.TextHeight("AQqyg12") + 4;
    for (const auto& column : Columns)
        if (column->ImageIndex() >= 0 && small_images_)
            height = std::max(height, small_images_->Height() + 4);
    return std::max(height, *HeaderHeight);
}

int TKVZListView::ColumnsWidth() const
{
    int width = 0;
    for (const auto& column : Columns)
        width += column->Width();
    return width;
}

// As wide as the longest caption of the items that exist.
int TKVZListView::ListColumnWidth()
{
    // A negative widest_caption_ means not measured yet. With OwnerData it is measured each time.
    if (widest_caption_ < 0 || OwnerData) {
        widest_caption_ = 0;
        LetterWidths widths(canvas_);
        for (int i = 0; i < Items.Count(); i++)
            if (const TKVZListItem* const item = Items.Existing(i))
                widest_caption_ = std::max(widest_caption_, widths.Of(item->Caption()));
    }
    int const image = small_images_ ? small_images_->Width() + 4 : 0;
    int const check = CheckBoxes ? CheckBoxSize() + 4 : 0;
    // The 8 are the gaps of 4 that RowParts leaves at both ends. A caption of 100 with an image of
    // 16 and no check box makes 100 + 20 + 8 = 128. MinListColWidth must not exceed
    // MaxListColWidth, as std::clamp requires.
    return std::clamp<int>(widest_caption_ + image + check + 8, MinListColWidth, MaxListColWidth);
}

// Places of the parts.

// A skin's goes on above the scroll bar.
TRect TKVZListView::HeaderRect() const
{
    TRect rect = ContentRect();
    rect.bottom = rect.top + header_height_;
    if (Element())
        rect.right = InsideBorder().right;
    return rect;
}

// Of no width when a handler has deleted the column.
TRect TKVZListView::ColumnRect(int column) const
{
    // Counted from the left edge of column 0, not scrolled; callers move the result. Past the last
    // column it is an empty strip at the end of the table.
    int left = 0;
    for (int i = 0; i < std::min(column, Columns.Count()); i++)
        left += Columns[i]->Width();
    int const width = Columns.Has(column) ? Columns[column]->Width() : 0;
    return {left, 0, left + width, header_height_};
}

TPoint TKVZListView::FirstCell() const
{
    // Only the list scrolls by columns: a value of 2 with a pitch of 130 moves the first cell 260
    // to the left. In the other views the value is in pixels.
    int const unit = ViewStyle == vsList ? grid_.Pitch().width : 1;
    return ContentRect().TopLeft() + TPoint{-h_scroll_->Value * unit, header_height_ - v_scroll_->Value};
}

// Column 0 takes the caption, the check box and the image. A later column n has just the text
// SubItems[n - 1], so callers must check that the item has that many.
TKVZListView::Parts TKVZListView::PartsOf(const TRect& cell, const TKVZListItem& item, int column)
{
    if (ShowsIcons())
        return IconParts(cell, item);
    if (column == 0)
        return RowParts(cell, item.Caption(), CheckBoxes, HasImage(item), taLeftJustify);
    TAlignment const alignment = Columns.Has(column) ? Columns[column]->Alignment() : taLeftJustify;
    return RowParts(cell, item.SubItems[column - 1], false, false, alignment);
}

// A check box, an image and a text from the left. Only a text that fits follows the alignment.
TKVZListView::Parts TKVZListView::RowParts(
    const TRect& cell, const std::string& text, bool check, bool image, TAlignment alignment)
{
    constexpr int kGap = 4;
    Parts parts;
    int left = cell.left + kGap;
    // Centres a part vertically and moves left past it, so the order of the calls is the order on
    // the screen.
    auto const place = [&](TSize size) {
        TRect const rect = TRect::At({left, cell.top + (cell.Height() - size.height) / 2}, size);
        left = rect.right + kGap;
        return rect;
    };
    if (check)
        parts.check = place({CheckBoxSize(), CheckBoxSize()});
    if (image)
        parts.image = place(ImageSize(small_images_));

    int const width = canvas_.TextWidth(text);
    // Negative when the text is too long. In a cell from 0 to 100 a text of 30 leaves 62: aligned
    // right it lies from 66 to 96. A text of 120 leaves -28 and is cut to end at 96, too.
    int const free = cell.right - kGap - left - width;
    int const shift = free <= 0 || alignment == taLeftJustify ? 0 : alignment == taCenter ? free / 2 : free;
    parts.image = parts.image.Moved(image ? shift : 0, 0);
    parts.text = {left + shift, cell.top, left + shift + width + std::min(free, 0), cell.bottom};
    // The width the content would need, whatever the cell has. FitColumn relies on this and passes
    // an empty cell.
    parts.width = left + width + kGap - cell.left;
    return parts;
}

TKVZListView::Parts TKVZListView::IconParts(const TRect& cell, const TKVZListItem& item)
{
    Parts parts;
    TSize const picture = ImageSize(Pictures());
    if (Pictures())
        parts.image = TRect::At({cell.left + kIconMargin, cell.top + 4}, picture);

    int const room = cell.Width() - 2 * kCaptionMargin;
    TSize const line = canvas_.TextExtent(item.Caption());
    int const width = std::min(line.width, room);
    int height = line.height;
    // Only the focused item, or each one with ForceFullCaption, wraps a long caption, up to
    // kMostLines. Others keep one line, which painting cuts with an ellipsis.
    if (line.width > room && (item.Focused() || ForceFullCaption)) {
        TSize const all = canvas_.LayoutExtent(item.Caption(), room, {.wrap = true});
        height = std::min(all.height, kMostLines * line.height);
    }
    parts.text = TRect::At({cell.left + (cell.Width() - width) / 2, cell.top + picture.height + 8}, {width, height});
    parts.width = line.width;
    return parts;
}

TRect TKVZListView::GetItemRect(int index)
{
    KeepArranged();
    // An index without an item gets a rectangle of -1 on all sides.
    return Items.Has(index) ? CellRect(index) : TRect{-1, -1, -1, -1};
}

bool TKVZListView::IsItemVisible(int index)
{
    TRect const rect = GetItemRect(index);
    // Read after GetItemRect, which has brought the arrangement up to date. An item half in sight
    // does not count as visible; in a table only the height matters, as a row is as wide as all
    // columns together.
    TRect room = ContentRect();
    room.top += header_height_;
    bool const in_height = rect.top >= room.top && rect.bottom <= room.bottom;
    return Items.Has(index) && in_height &&
        (ViewStyle == vsReport || (rect.left >= room.left && rect.right <= room.right));
}

// What lies at a place.

TKVZListView::Hit TKVZListView::GetHit(int x, int y)
{
    KeepArranged();
    TPoint const first = FirstCell();
    TPoint const point = TPoint{x, y} - first;
    bool const in_header = y < ContentRect().top + header_height_;
    // The header lies over rows scrolled beneath it, so a place in it hits no item.
    if (!ContentRect().Has({x, y}) || in_header)
        return {};
    return ShowsIcons() ? HitIcon(point) : HitRow(point);
}

// The focused item's caption may lie over the row below.
TKVZListView::Hit TKVZListView::HitIcon(TPoint point)
{
    // The focused item comes first, so that its long caption wins over the picture it covers. A
    // place in the margin of a cell, beside picture and caption, hits nothing.
    for (int index : {ItemIndex(), grid_.At(point)}) {
        TKVZListItem* const item = Items[index];
        if (!item)
            continue;
        Parts const parts = IconParts(grid_.CellOf(index), *item);
        if (parts.image.Has(point))
            return {index, hpIcon};
        if (parts.text.Has(point))
            return {index, hpCaption};
    }
    return {};
}

TKVZListView::Hit TKVZListView::HitRow(TPoint point)
{
    Hit hit;
    int const index = grid_.At(point);
    TKVZListItem* const item = Items[index];
    if (!item)
        return hit;
    if (ViewStyle == vsReport) {
        hit.row = index;
        hit.column = 0;
        // Stops at the last column, so a place right of all edges would still count as that one.
        while (hit.column < Columns.Count() - 1 && point.x >= ColumnRect(hit.column).right)
            hit.column++;
    }

    TRect const cell = grid_.CellOf(index);
    Parts const parts = PartsOf(cell, *item, 0);
    // Parts go from left to right, so the first right edge beyond the point decides. A part that
    // is not there has its right edge at 0 and is passed over.
    if (point.x < cell.left + parts.width)
        hit.part = point.x < parts.check.right ? hpCheckBox : point.x < parts.image.right ? hpIcon : hpCaption;
    else if (RowSelect && ViewStyle == vsReport)
        hit.part = hpRow;
    // Without RowSelect only the first column selects. With RowSelect and MultiSelect, the empty
    // rest of the first column does not select either. Row and column are told in any case, index
    // only when the item can be selected.
    bool const selectable = RowSelect ? hit.part != hpRow || !MultiSelect || hit.column > 0 : hit.column <= 0;
    if (hit.part != hpNone && selectable)
        hit.index = index;
    return hit;
}

int TKVZListView::EdgeAt(int x, int y) const
{
    if (!ColumnSizable || !HeaderRect().Has({x, y}))
        return -1;
    // An edge at 100 is caught from 97 to 103. Where two edges are that close, the left one wins.
    for (int i = 0; i < Columns.Count(); i++)
        if (std::abs(ColumnRect(i).right - (x - FirstCell().x)) <= kNearEdge)
            return i;
    return -1;
}

void TKVZListView::FitColumn(int column)
{
    KeepArranged();
    if (!Columns.Has(column))
        return;
    canvas_.Font = Font;
    int width = LeastWidth(column) + 1;
    // The visible part in cell coordinates, so only rows in sight are measured. Longer texts
    // further down may still be cut.
    TRect const seen = ContentRect().Moved(TPoint() - FirstCell());
    for (int index : grid_.In(seen))
        if (const TKVZListItem* const item = Items[index]; item && item->SubItems.Count() >= column)
            width = std::max(width, PartsOf({}, *item, column).width);
    Columns[column]->SetWidth(width);
}

// A column cannot be dragged or fitted narrower.
int TKVZListView::LeastWidth(int column) const
{
    int const check = column == 0 && CheckBoxes ? CheckBoxSize() + 4 : 0;
    // The image counts in each column, whether it shows one or not.
    return 18 + check + (small_images_ ? small_images_->Width() + 4 : 0);
}

int TKVZListView::GetHeaderHeight()
{
    KeepArranged();
    return header_height_;
}

// Scrolling.

int TKVZListView::IsVScrollVisible()
{
    // Despite the name this gives the width the bar takes up, 0 when it is hidden.
    KeepArranged();
    return v_scroll_->Visible() ? v_scroll_->Width() : 0;
}

int TKVZListView::IsHScrollVisible()
{
    KeepArranged();
    return h_scroll_->Visible() ? h_scroll_->Height() : 0;
}

int TKVZListView::FittingColumns() const
{
    // The last column needs no gap after it, so one gap is added to the room. With columns of 120
    // and gaps of 10, a width of 250 gives 260 / 130 = 2.
    return std::max((ContentRect().Width() + kColumnGap) / grid_.Pitch().width, 1);
}

// Just so far that the item is seen.
void TKVZListView::ScrollTo(int index)
{
    KeepArranged();
    TRect const cell = grid_.CellOf(index);
    if (ViewStyle == vsList) {
        int const column = index / grid_.per_line;
        // With 3 columns fitting, column 7 allows values from 5 to 7: from 2 it goes to 5, from 9
        // back to 7.
        h_scroll_->Value = std::clamp<int>(h_scroll_->Value, column - FittingColumns() + 1, column);
    } else {
        // At least the height of the cell, else the lower limit of the clamp would exceed the
        // upper one.
        int const room = std::max(ContentRect().Height() - header_height_, cell.Height());
        v_scroll_->Value = std::clamp<int>(v_scroll_->Value, cell.bottom - room, cell.top);
    }
}

// In a table the item then stands a third of the height from the edge at which it came in, in a list in the first
// column.
void TKVZListView::MakeVisible(int index)
{
    // Any index is brought to the nearest item. In an empty list it becomes 0, which Has then
    // refuses.
    index = std::clamp(index, 0, std::max(Items.Count() - 1, 0));
    if (!Items.Has(index) || IsItemVisible(index))
        return;
    if (ViewStyle == vsList) {
        int const column = index / grid_.per_line;
        if (column < h_scroll_->Value || column >= h_scroll_->Value + FittingColumns())
            h_scroll_->Value = column;
        return;
    }
    int const before = v_scroll_->Value;
    ScrollTo(index);
    if (ViewStyle != vsReport)
        return;
    int const third = Height() / 3;
    // A smaller value means the item came in at the top, so scrolling goes on upwards and the item
    // moves down; otherwise it goes on downwards. With a height of 300 that is 100 more either
    // way.
    v_scroll_->Value = v_scroll_->Value + (v_scroll_->Value < before ? -third : third);
}

}
