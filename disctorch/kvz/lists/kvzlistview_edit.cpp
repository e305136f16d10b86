#include "kvzlistview.h"

namespace disctorch {

bool TKVZListView::IsEditing() const
{
    return editor_ != nullptr;
}

// Of the caption, or of the column to be edited where the item has a text in it.
int TKVZListView::EditedColumn(const TKVZListItem& item) const
{
    return ViewStyle == vsReport && item.SubItems.Count() >= column_edit_ ? column_edit_ : 0;
}

std::string TKVZListView::EditedText(const TKVZListItem& item) const
{
    int const column = EditedColumn(item);
    return column == 0 ? item.Caption() : item.SubItems[column - 1];
}

void TKVZListView::EditCaption(TKVZListItem* item)
{
    int const index = Items.IndexOf(item);
    if (index < 0)
        return;
    SetItemIndex(index);
    SelectRange(index, index, false);
    StartEditing(nullptr);
}

void TKVZListView::StartEditing(TComponent*)
{
    edit_timer_.SetEnabled(false);
    TKVZListItem* const item = focused_;
    if (!item || IsEditing())
        return;
    bool allow = true;
    OnEditStart(this, item, allow);
    if (!allow || focused_ != item)
        return;

    ScrollTo(ItemIndex());
    edited_ = item;
    editor_ = new InPlaceEditor(this, EditedText(*item), ShowsIcons());
    editor_->Font = Font;
    editor_->OnEditing = {this, &TKVZListView::AskEditing};
    editor_->OnChange = {this, &TKVZListView::PlaceEditor};
    editor_->OnEnd = {this, &TKVZListView::EndEditing};
    PlaceEditor(nullptr);
    editor_->SelectAll();
    editor_->SetFocus();
    Invalidate();
}

void TKVZListView::AskEditing(const std::string& text, bool& allow)
{
    OnEditing(this, edited_, text, allow);
}

// It lies over the text that it changes, and grows with it as far as there is room.
void TKVZListView::PlaceEditor(TComponent*)
{
    int const index = Items.IndexOf(edited_);
    if (index < 0 || !editor_)
        return;
    canvas_.Font = Font;
    TRect const room = ContentRect();
    TRect cell = CellRect(index);
    if (ShowsIcons()) {
        cell = cell.Inset(4, 0);
        int const height = canvas_.LayoutExtent(editor_->Text() + "W", cell.Width(), {.wrap = true}).height;
        int const top = std::min(IconParts(CellRect(index), *edited_).text.top, room.bottom - height - 4);
        editor_->PlaceOver({cell.left, top, cell.right, top + height});
        return;
    }
    int const column = EditedColumn(*edited_);
    if (ViewStyle == vsReport)
        cell.left += ColumnRect(column).left;
    int const left = PartsOf(cell, *edited_, column).text.left;
    int const right = std::min(left + canvas_.TextWidth(editor_->Text() + "W"), room.right - 4);
    editor_->PlaceOver({left, cell.top, right, cell.bottom});
}

void TKVZListView::EndEditing(bool keep)
{
    Ref<InPlaceEditor> const editor = std::exchange(editor_, nullptr);
    if (!editor)
        return;
    std::string text = editor->Text();
    delete editor;
    Invalidate();
    TKVZListItem* const item = edited_;
    if (!item)
        return;

    int const column = EditedColumn(*item);
    std::string const before = EditedText(*item);
    if (keep && text != before) {
        OnEdited(this, item, text);
        if (column == 0)
            item->SetCaption(text);
        else
            item->SubItems.Put(column - 1, text);
    }
    OnEditEnd(this, item, before);
}

}
