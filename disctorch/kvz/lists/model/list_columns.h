/*
 * Describes the columns of a list: caption, alignment, picture and width with its limits. Setters
 * go through Change, which stores a value and tells the collection only when it differs. The
 * collection owns the columns, and they point back to it.
 */
#pragma once

#include "platform/ui/core/collection.h"
#include "platform/ui/draw/canvas.h"

#include <string>

namespace disctorch {

class TKVZListColumns;

class TKVZListColumn {
public:
    explicit TKVZListColumn(TKVZListColumns* columns) : columns_(columns) { }
    void Assign(const TKVZListColumn& other);

    int Index() const;
    void SetIndex(int index);

    // The first column's texts always begin at the left.
    ui::TAlignment Alignment() const { return alignment_; }
    void SetAlignment(ui::TAlignment alignment);
    bool AutoSize() const { return auto_size_; }
    void SetAutoSize(bool auto_size) { Change(auto_size_, auto_size); }
    const std::string& Caption() const { return caption_; }
    void SetCaption(const std::string& caption) { Change(caption_, caption); }
    int ImageIndex() const { return image_index_; }
    void SetImageIndex(int index) { Change(image_index_, index); }

    // Limits hold for widths that are set after them; a MaxWidth of 0 is none.
    int MinWidth() const { return min_width_; }
    // A negative limit becomes 0. The present width is left alone: a width of 50 stays 50 under a
    // new minimum of 80 until SetWidth is called.
    void SetMinWidth(int width) { Change(min_width_, std::max(width, 0)); }
    int MaxWidth() const { return max_width_; }
    void SetMaxWidth(int width) { Change(max_width_, std::max(width, 0)); }
    int Width() const { return width_; }
    void SetWidth(int width);

    int Tag = 0;

private:
    template <class Value>
    void Change(Value& value, const Value& other)
    {
        if (value == other)
            return;
        value = other;
        Update();
    }
    // Defined in the .cpp, because the collection is only declared at this point.
    void Update();

    // Not owned; the collection must outlive its columns.
    TKVZListColumns* const columns_;
    ui::TAlignment alignment_ = ui::taLeftJustify;
    bool auto_size_ = false;
    std::string caption_;
    int image_index_ = -1;
    int min_width_ = 0;
    int max_width_ = 0;
    int width_ = 50;
};

class TKVZListColumns : public ui::TCollection<TKVZListColumn> {
public:
    // Hides the base's Add to give the column its way back to this collection, which keeps
    // ownership; the pointer returned is only for use.
    TKVZListColumn* Add() { return TCollection::Add(std::make_unique<TKVZListColumn>(this)); }
    void Assign(const TKVZListColumns& other);
};

}
