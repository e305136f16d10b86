/*
 * Works out where nodes lie and paints those that are seen. Arrange sets row_height_ and the
 * scroll ranges; PartsOf splits a row into button, picture and text, and both GetHit and PaintNode
 * use it, so that a press meets what was drawn. GetHit, GetTextRect, ScrollTo and Paint call
 * KeepArranged before they use rows. FirstRow counts from the control's corner, while painting
 * counts from the corner of the content, so PaintNodes converts between them.
 */
#include "kvztreeview.h"

#include "disctorch/kvz/skin/list_images.h"

namespace disctorch {
namespace {

// PartsOf puts the button 3 pixels in, so its middle column is 3 + 9 / 2 = 7, which is kLineLeft.
// Change one alone and the lines miss the buttons.
constexpr int kButtonSize = 9;
constexpr int kLineLeft = 7; // of the line that joins the nodes of a level, and the middle of their buttons
constexpr int kHiddenRoot = 12;

}

// Layout.

ScrolledControl::ScrollRanges TKVZTreeView::Arrange(const TRect& room)
{
    SortAdded();
    canvas_.Font = Font;
    row_height_ = std::max(canvas_.TextHeight("Q"), images_ ? images_->Height() : 0) + 1;

    // Only what is seen, and a little more, says how far there is to scroll sideways.
    auto const& rows = Items.Rows();
    int const count = static_cast<int>(rows.size());
    int const first = std::min(v_scroll_->Value / row_height_, count);
    // Two rows more than fit, for those cut off at either edge: rows of 17, a scroll value of 40
    // and a height of 100 touch rows 2 to 8, and 2 + 100 / 17 + 2 = 9 is the end.
    int const last = std::min(first + Height() / row_height_ + 2, count);
    int width = 0;
    for (int row = first; row < last; row++)
        width = std::max(width, PartsOf(*rows[row], {}).text.right + 2);

    int const page = std::max(room.Height() / row_height_, 1) * row_height_;
    int const height = count * row_height_;
    return {{height > room.Height() ? height + 2 : height, room.Height(), row_height_, page},
        {width, room.Width(), 5, room.Width() / 2}};
}

void TKVZTreeView::Resize()
{
    EndEditing(true);
    ScrolledControl::Resize();
}

TPoint TKVZTreeView::FirstRow() const
{
    return ContentRect().TopLeft() + TPoint{-h_scroll_->Value, 1 - v_scroll_->Value};
}

int TKVZTreeView::ImageOf(const TKVZTreeNode& node) const
{
    return node.Selected() && node.SelectedIndex() >= 0 ? node.SelectedIndex() : node.ImageIndex();
}

int TKVZTreeView::LevelLeft(int level) const
{
    // Without ShowRoot everything moves 12 to the left, the 3 + 9 pixels that a root's button
    // takes, which puts that button just outside. With an Indent of 16, level 2 begins at 20
    // instead of 32.
    return level * Indent - (ShowRoot ? 0 : kHiddenRoot);
}

// Counts in whatever coordinates row is given in: Arrange passes zero, GetHit the control's,
// PaintNode the canvas's. Text is measured in the font canvas_ has now, so callers set it first.
TKVZTreeView::Parts TKVZTreeView::PartsOf(const TKVZTreeNode& node, TPoint row) const
{
    auto const middle = [&](int height) { return row.y + (row_height_ - height) / 2; };
    int const left = row.x + LevelLeft(node.Level());
    Parts parts;
    parts.button = TRect::At({left + 3, middle(kButtonSize)}, {kButtonSize, kButtonSize});
    int text = left + Indent + 4;
    if (images_) {
        int const half = images_->Width() / 2;
        // Centres the picture over the line of the node's children when the indent allows: Indent
        // 20 and a picture 16 wide give 7 + 12 = 19, with the middle at 27, and the children's
        // line is at 20 + 7. The least of 9 keeps the picture clear of the button, which ends at
        // 12.
        text = left + kLineLeft + std::max<int>(Indent - half, 9);
        if (ImageOf(node) >= 0) {
            parts.image = TRect::At({text, middle(images_->Height())}, {images_->Width(), images_->Height()});
            text = parts.image.right + 3;
        }
    }
    parts.text = TRect::At({text, row.y}, {canvas_.TextWidth(node.Text()), row_height_});
    return parts;
}

TRect TKVZTreeView::GetTextRect(TKVZTreeNode* node)
{
    KeepArranged();
    canvas_.Font = Font;
    int const row = Items.RowOf(node);
    return row < 0 ? TRect() : PartsOf(*node, FirstRow() + TPoint{0, row * row_height_}).text;
}

TKVZTreeView::Hit TKVZTreeView::GetHit(int x, int y)
{
    KeepArranged();
    // The first line of a row counts to the one above.
    TPoint const first = FirstRow() + TPoint{0, 1};
    auto const& rows = Items.Rows();
    size_t const row = std::max(y - first.y, 0) / row_height_;
    if (!ContentRect().Has({x, y}) || row >= rows.size())
        return {};

    TKVZTreeNode* const node = rows[row];
    canvas_.Font = Font;
    Parts const parts = PartsOf(*node, first + TPoint{0, static_cast<int>(row) * row_height_});
    if (ShowButtons && node->GetChildren() && parts.button.Has({x, y}))
        return {node, hpButton};
    if (x >= parts.text.left - 1 && x <= parts.text.right + 1)
        return {node, hpText};
    bool const on_image = x >= parts.image.left && x < parts.text.left && !parts.image.Empty();
    return on_image || SelectsRows() ? Hit{node, hpImage} : Hit();
}

// Just so far that the node is seen.
void TKVZTreeView::ScrollTo(TKVZTreeNode* node)
{
    ScrollTo(node, 0);
}

// The rows below it too, as far as there is room.
void TKVZTreeView::ScrollTo(TKVZTreeNode* node, int rows_below)
{
    KeepArranged();
    int const row = Items.RowOf(node);
    if (row < 0)
        return;
    int const bottom = (row + rows_below + 1) * row_height_ + 1;
    // Scrolls down no further than the last row wanted needs, and the min below keeps the node's
    // own top in view. With rows of 17 and a room of 100, row 10 alone needs 188 - 100 = 88; with
    // 20 rows below it needs 428, but stops at 10 * 17 = 170.
    int const least = std::max<int>(v_scroll_->Value, bottom - ContentRect().Height());
    v_scroll_->Value = std::min(least, row * row_height_);
}

// Painting.

void TKVZTreeView::Paint()
{
    KeepArranged();
    PlaceEditor(); // rows may have moved
    PaintFrame();
    TRect const room = ContentRect();
    TCanvasPart const part(canvas_, room);
    bool default_draw = true;
    OnCustomDraw(this, canvas_, {0, 0, room.Width(), room.Height()}, default_draw);
    if (default_draw)
        PaintNodes(room);
}

void TKVZTreeView::PaintNodes(const TRect& room)
{
    TPoint const first = FirstRow() - room.TopLeft();
    auto const& rows = Items.Rows();
    int const count = static_cast<int>(rows.size());
    int const begin = std::min(v_scroll_->Value / row_height_, count);
    int const end = std::min(begin + room.Height() / row_height_ + 2, count);
    // Lines go first, so buttons and pictures cover them.
    if (ShowLines && begin < end)
        PaintLines(first, begin, end);

    // Handlers may delete some.
    std::vector<Ref<TKVZTreeNode>> const seen(rows.begin() + begin, rows.begin() + end);
    for (int i = 0; i < end - begin; i++)
        if (seen[i])
            PaintNode(*seen[i], first + TPoint{0, (begin + i) * row_height_});
}

// From each node down to its last child, also where one of the two is not seen.
void TKVZTreeView::PaintLines(TPoint first_row, int begin, int end)
{
    int const seen_end = canvas_.Clip().bottom;
    auto const paint = [&](int level, int from, const TKVZTreeNode* last_child) {
        int const x = first_row.x + LevelLeft(level) + kLineLeft;
        int const y = first_row.y + from;
        // An even number of pixels less, so the dots stay when the line is scrolled.
        int const hidden = std::max(-y, 0) / 2 * 2;
        int const bottom = first_row.y + Items.RowOf(last_child) * row_height_ + row_height_ / 2;
        canvas_.DottedLine({x, y + hidden}, {x, std::min(bottom, seen_end) + 1}, DotColor());
    };
    auto const paint_below = [&](const TKVZTreeNode* node) {
        if (node->Expanded() && node->Count() > 0)
            paint(node->Level() + 1, (Items.RowOf(node) + 1) * row_height_, node->GetLastChild());
    };

    if (ShowRoot)
        paint(0, row_height_ / 2, Items[Items.Count() - 1]);
    auto const& rows = Items.Rows();
    // Of the nodes above the first seen row, only its ancestors can have a last child further
    // down, and so a line that runs into view.
    for (const TKVZTreeNode* above = rows[begin]->Parent(); above; above = above->Parent())
        paint_below(above);
    for (int row = begin; row < end; row++)
        paint_below(rows[row]);
}

// What is behind them, inverted as one number: nearly black on white, red on black.
TColor TKVZTreeView::DotColor() const
{
    return (255 - ColorToRGB(BackColor())) & 0xFFFFFF;
}

void TKVZTreeView::PaintNode(TKVZTreeNode& node, TPoint row)
{
    (node.Selected() ? OnGetSelectedIndex : OnGetImageIndex)(this, &node);
    canvas_.Font = HotTrack && hot_ == &node ? HotFont : Font;
    // After the event and the font: the event may set the picture, which moves the text, and the
    // text must be measured in the font it is drawn in.
    Parts const parts = PartsOf(node, row);
    TRect const bar{0, row.y, canvas_.Clip().right, row.y + row_height_};
    bool const marked = node.Selected() && (!HideSelection || HasFocus());
    if (marked && SelectsRows())
        canvas_.FillRect(bar, GetHighlightColor());

    bool const has_button = ShowButtons && node.GetChildren();
    if (has_button)
        PaintButton(parts.button, node.Expanded());
    bool default_draw = true;
    // The row's highlight and the button are painted by now. A handler that clears default_draw
    // takes over the rest: line, picture, text and focus frame.
    OnCustomDrawItem(this, canvas_, &node, {parts.button.left - 3, bar.top, bar.right, bar.bottom}, default_draw);
    if (!default_draw)
        return;

    if (ShowLines && (ShowRoot || node.Parent())) {
        int const y = row.y + row_height_ / 2;
        int const end = parts.image.Empty() ? parts.text.left : parts.image.left;
        canvas_.DottedLine({parts.button.left + (has_button ? 10 : 6), y}, {end - 1, y}, DotColor());
    }
    if (!parts.image.Empty())
        DrawImage(canvas_, parts.image.TopLeft(), *images_, masks_, ImageOf(node));
    if (IsEdited(node))
        return;
    TRect const area = parts.text.Inset(-1, 0);
    if (marked) {
        canvas_.Font.color = GetHighlightTextColor();
        if (!SelectsRows())
            canvas_.FillRect(area, GetHighlightColor());
    }
    // After the highlight colour, so a disabled tree shows grey text even on a marked node.
    if (!Enabled())
        canvas_.Font.color = clGrayText;
    canvas_.TextRect(parts.text, node.Text(), {.vertical = taVerticalCenter});
    if (node.Focused() && HasFocus() && !SelectsRows())
        canvas_.FocusRect(area);
}

void TKVZTreeView::PaintButton(const TRect& place, bool expanded)
{
    if (Element()) {
        TBitmap const picture = Element()->GetPictures().Pieces(expanded, 1, 2)[0];
        canvas_.Draw(place.left, place.top + (kButtonSize - picture.Height()) / 2, picture);
        return;
    }
    if (DrawThemeRect(canvas_, place, "TREEVIEW", 2, expanded ? 2 : 1))
        return;
    canvas_.RoundRect(place, BorderStyle == sFlatRoundRect ? 3 : 0, cl3DDkShadow, BackColor());
    // In a box of 9 this bar is 9 - 2 * 2 = 5 wide and 9 - 2 * 4 = 1 high, a minus; the same
    // turned upright makes it a plus.
    canvas_.FillRect(place.Inset(2, 4), Font->color);
    if (!expanded)
        canvas_.FillRect(place.Inset(4, 2), Font->color);
}

}
