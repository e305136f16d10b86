/*
 * Copies columns and keeps their widths within limits, passing each change on to the collection
 * that holds them. Copying is wrapped in BeginUpdate and EndUpdate.
 */
#include "list_columns.h"

namespace disctorch {

void TKVZListColumn::Assign(const TKVZListColumn& other)
{
    columns_->BeginUpdate();
    SetAlignment(other.alignment_);
    SetAutoSize(other.auto_size_);
    SetCaption(other.caption_);
    SetImageIndex(other.image_index_);
    SetMaxWidth(other.max_width_);
    SetMinWidth(other.min_width_);
    // Comes after both limits, since SetWidth would otherwise fit the width to the old ones.
    SetWidth(other.width_);
    columns_->EndUpdate();
}

int TKVZListColumn::Index() const
{
    return columns_->IndexOf(this);
}

void TKVZListColumn::SetIndex(int index)
{
    columns_->Move(Index(), index);
}

void TKVZListColumn::SetAlignment(ui::TAlignment alignment)
{
    // The first column silently keeps the alignment it has.
    if (Index() != 0)
        Change(alignment_, alignment);
}

void TKVZListColumn::SetWidth(int width)
{
    // Limits of 20 and 100 turn 10 into 20 and 150 into 100.
    if (width < min_width_)
        width = min_width_;
    else if (max_width_ > 0 && width > max_width_)
        width = max_width_;
    Change(width_, width);
}

void TKVZListColumn::Update()
{
    columns_->Changed(this);
}

void TKVZListColumns::Assign(const TKVZListColumns& other)
{
    // Clearing would otherwise destroy the columns about to be copied.
    if (this == &other)
        return;
    BeginUpdate();
    Clear();
    for (const auto& column : other)
        Add()->Assign(*column);
    EndUpdate();
}

}
