/*
 * Edits one text of the focused item in place. StartEditing asks OnEditStart, brings the item into
 * view and begins the edit; EditedText, SetEditedText and EditorPlace then serve the editor, and
 * all of them take the column from EditedColumn so that they agree on which text is meant.
 */
#include "kvzlistview.h"

namespace disctorch {

// Of the caption, or of the column to be edited where the item has a text in it.
int TKVZListView::EditedColumn(const TKVZListItem& item) const
{
    // Column 0 is the caption, so column 2 needs two sub-items; an item with just one has its
    // caption edited instead.
    return ViewStyle == vsReport && item.SubItems.Count() >= column_edit_ ? column_edit_ : 0;
}

std::string TKVZListView::EditedText(const TKVZListItem& item) const
{
    int const column = EditedColumn(item);
    return column == 0 ? item.Caption() : item.SubItems[column - 1];
}

void TKVZListView::SetEditedText(TKVZListItem& item, const std::string& text)
{
    int const column = EditedColumn(item);
    if (column == 0)
        item.SetCaption(text);
    else
        item.SubItems.Put(column - 1, text);
}

void TKVZListView::EditCaption(TKVZListItem* item)
{
    int const index = Items.IndexOf(item);
    if (index < 0)
        return;
    // StartEditing works on the focused item and gives up while an edit is running; SetItemIndex
    // moves the focus and ends such an edit.
    SetItemIndex(index);
    SelectRange(index, index, false);
    StartEditing(nullptr);
}

void TKVZListView::StartEditing(TComponent*)
{
    edit_timer_.SetEnabled(false);
    TKVZListItem* const item = GetFocusItem();
    if (!item || IsEditing())
        return;
    bool allow = true;
    OnEditStart(this, item, allow);
    if (!allow || focused_ != item)
        return;

    // This comes before the editor opens, because Scrolled finishes any edit.
    ScrollTo(ItemIndex());
    BeginEditing(*item, ShowsIcons());
}

// It grows with the text as far as there is room.
TRect TKVZListView::EditorPlace(TKVZListItem& item, const std::string& text)
{
    canvas_.Font = Font;
    TRect const room = ContentRect();
    TRect cell = CellRect(Items.IndexOf(&item));
    if (ShowsIcons()) {
        int const text_top = IconParts(cell, item).text.top;
        cell = cell.Inset(4, 0);
        int const height = canvas_.LayoutExtent(text + "W", cell.Width(), {.wrap = true}).height;
        // The editor moves up rather than reach below the room: with a bottom at 300, a height of
        // 40 and the text at 270, it starts at 256.
        int const top = std::min(text_top, room.bottom - height - 4);
        return {cell.left, top, cell.right, top + height};
    }
    int const column = EditedColumn(item);
    if (ViewStyle == vsReport)
        cell.left += ColumnRect(column).left;
    int const left = PartsOf(cell, item, column).text.left;
    int const right = std::min(left + canvas_.TextWidth(text + "W"), room.right - 4);
    return {left, cell.top, right, cell.bottom};
}

}
