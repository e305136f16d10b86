/*
 * Paints the list view from the places its layout gives. Paint brings sorting and arrangement up
 * to date, then draws the frame, the items in sight, the rubber band and last the header. In a
 * table each item goes through PaintRow and then cell by cell through PaintCell; in other views
 * PaintCell draws it at once. Handlers can take over the whole, an item or a sub-item by clearing
 * default_draw. The font in canvas_ is shared by these steps, and each sets it again where the one
 * before may have changed it.
 */
#include "kvzlistview.h"

#include "disctorch/kvz/skin/list_images.h"

namespace disctorch {

void TKVZListView::Paint()
{
    // A sort still waiting for its timer is done now, so that the items are not painted in the old
    // order.
    if (sort_timer_.Enabled())
        Sort();
    KeepArranged();
    PaintFrame();
    bool default_draw = true;
    {
        TRect const room = ContentRect();
        TCanvasPart const part(canvas_, room);
        if (OwnerDraw)
            OnCustomDraw(this, default_draw);
        if (default_draw)
            PaintItems(room);
        // The band is kept in cell coordinates and moves along when the list scrolls. It is drawn
        // even when a handler has done the painting.
        if (band_start_)
            canvas_.FocusRect(Band().Moved(FirstCell() - room.TopLeft()));
    }
    // After the items, since the topmost row may be scrolled halfway under the header.
    if (default_draw)
        PaintHeader();
}

// Only those that are seen; the focused one's caption may lie over its neighbours.
void TKVZListView::PaintItems(const TRect& room)
{
    TPoint const first = FirstCell() - room.TopLeft();
    // The room in cell coordinates, without what the header covers. With a header of 20 and
    // scrolled by 40, first.y is -20, so seen begins at 20 and, after the next line, at 40.
    TRect seen = TRect::At(TPoint() - first, room.Size());
    seen.top += header_height_;
    auto indexes = grid_.In(seen);
    // Moves the focused item to the end, so it is painted over the others; they keep their order.
    std::ranges::stable_partition(indexes, [focused = ItemIndex()](int index) { return index != focused; });
    for (int index : indexes)
        if (TKVZListItem* const item = Items[index])
            PaintItem(index, *item, grid_.CellOf(index).Moved(first));
}

void TKVZListView::PaintItem(int index, TKVZListItem& item, TRect cell)
{
    OnDrawItem(this, &item, canvas_, cell);
    // Set for each item, and after OnDrawItem, so that neither the handler nor the item before
    // leaves its font or colour behind.
    canvas_.Font = HotTrack && index == hot_.index ? HotFont : Font;
    bool const selected = LooksSelected(index, item);
    if (ViewStyle == vsReport) {
        PaintRow(index, item, cell, selected);
        return;
    }
    bool default_draw = true;
    if (OwnerDraw)
        OnCustomDrawItem(this, index, cell, canvas_, default_draw);
    if (default_draw)
        PaintCell(item, 0, cell, selected);
}

// While the rubber band lies over an item, it looks as it will when the band ends.
bool TKVZListView::LooksSelected(int index, const TKVZListItem& item) const
{
    // With band_toggles_ a selected item in the band looks unselected and the other way round;
    // without it, all in the band look selected.
    return InBand(index) ? !(band_toggles_ && item.Selected()) : item.Selected();
}

void TKVZListView::PaintRow(int index, TKVZListItem& item, const TRect& row, bool selected)
{
    Parts const first = PartsOf(row, item, 0);
    bool const has_signs = first.check.right + first.image.right > 0;
    TRect const bar{has_signs ? first.text.left : row.left, row.top, row.right, row.bottom};
    // The bar goes under the cells, so it is filled first; PaintCell then fills nothing of its own
    // in this case.
    if (RowSelect && selected && ShowsSelection())
        canvas_.FillRect(bar, GetHighlightColor());

    bool default_draw = true;
    for (int column = 0; column < Columns.Count(); column++) {
        TRect cell = ColumnRect(column).Moved(row.left, 0);
        cell.top = row.top;
        cell.bottom = row.bottom;
        // A column without width, or one for which the item has no text, is left out, and its
        // handler is not called either.
        if (cell.Empty() || item.SubItems.Count() < column)
            continue;
        // Takes back the hot font and the highlight colour, which belong to the caption alone when
        // rows are not selected as a whole.
        if (column > 0 && !RowSelect)
            canvas_.Font = Font;
        default_draw = true;
        if (OwnerDraw && column == 0)
            OnCustomDrawItem(this, index, cell, canvas_, default_draw);
        else if (OwnerDraw)
            OnCustomDrawSubItem(this, index, column, cell, canvas_, default_draw);
        if (default_draw)
            PaintCell(item, column, cell, selected);
    }
    if (GridLines)
        PaintGrid(row);
    // After the loop default_draw holds the answer for the last cell that was painted.
    if (RowSelect && default_draw)
        PaintFocus(item, bar);
}

void TKVZListView::PaintGrid(const TRect& row)
{
    // The line below the row runs over the whole width, past the last column. The lines between
    // columns take the last pixel of each.
    int const width = ContentRect().Width();
    canvas_.FillRect({0, row.bottom - 1, width, row.bottom}, LineColor());
    for (int column = 0; column < Columns.Count(); column++) {
        int const right = row.left + ColumnRect(column).right;
        canvas_.FillRect({right - 1, row.top, right, row.bottom}, LineColor());
    }
}

void TKVZListView::PaintCell(TKVZListItem& item, int column, const TRect& cell, bool selected)
{
    Parts const parts = PartsOf(cell, item, column);
    bool const marked = selected && (column == 0 || RowSelect);
    if (!parts.check.Empty())
        PaintCheckBox(parts.check, item.Checked(), clWindowText, clWindow);
    if (!parts.image.Empty())
        PaintImage(item, parts.image, marked && HasFocus());
    // The editor stands in place of this text; check box and image are painted all the same.
    if (IsEdited(item) && column == EditedColumn(item))
        return;

    TRect const area = parts.text.Inset(-1, 0);
    // PaintRow has then filled the bar and will draw the focus, so neither is done here for the
    // single cell.
    bool const whole_row = RowSelect && ViewStyle == vsReport;
    if (marked && ShowsSelection()) {
        canvas_.Font.color = GetHighlightTextColor();
        if (!whole_row)
            canvas_.FillRect(area, GetHighlightColor());
    }
    // After the highlight, so that grey wins in a disabled control.
    if (!Enabled())
        canvas_.Font.color = clGrayText;
    const std::string& text = column == 0 ? item.Caption() : item.SubItems[column - 1];
    // RowParts has already moved the rectangle for the column's alignment, so text in rows is
    // drawn from the left. For icons the height given by IconParts limits the wrapped lines.
    canvas_.TextRect(parts.text, text,
        {.horizontal = ShowsIcons() ? taCenter : taLeftJustify,
            .vertical = taVerticalCenter,
            .wrap = ShowsIcons(),
            .ellipsis = true});
    if (column == 0 && !whole_row)
        PaintFocus(item, area);
}

void TKVZListView::PaintFocus(const TKVZListItem& item, const TRect& rect)
{
    if (item.Focused() && HasFocus())
        canvas_.FocusRect(rect);
}

// Thumbnails are numbered by StateIndex; without one the large image stands in.
void TKVZListView::PaintImage(const TKVZListItem& item, const TRect& place, bool selected)
{
    TColor const blend = selected ? GetHighlightColor() : clNone;
    // Without small_images_ the place of the image is empty and PaintCell does not call this. An
    // index past the end shows picture 0.
    if (!ShowsIcons()) {
        int const index = item.ImageIndex() < small_images_->Count() ? item.ImageIndex() : 0;
        DrawImage(canvas_, place.TopLeft(), *small_images_, small_masks_, index, blend);
        return;
    }
    // In both icon views an item without an ImageIndex shows no picture, so a StateIndex alone is
    // not enough for a thumbnail.
    if (!large_images_ || item.ImageIndex() < 0)
        return;
    if (ViewStyle == vsIcon) {
        DrawImage(canvas_, place.TopLeft(), *large_images_, large_masks_, item.ImageIndex(), blend);
        return;
    }
    if (item.StateIndex() >= 0 && item.StateIndex() < thumb_images_->Count())
        DrawImage(canvas_, place.TopLeft(), *thumb_images_, nullptr, item.StateIndex(), clNone);
    else
        DrawImage(canvas_, place.TopLeft(), *large_images_, large_masks_, item.ImageIndex(), clNone);
    // Thumbnails are not tinted; a frame two pixels thick, the outer one just around the place,
    // shows the selection.
    canvas_.FrameRect(place, selected ? GetHighlightColor() : clBtnFace);
    if (selected)
        canvas_.FrameRect(place.Inset(-1), GetHighlightColor());
}

// Header.

void TKVZListView::PaintHeader()
{
    // The height is 0 in all views but the table, and when ShowColumnHeaders is off.
    if (header_height_ == 0)
        return;
    TRect const area = HeaderRect();
    TCanvasPart const part(canvas_, area);
    TRect const header{0, 0, area.Width(), area.Height()};
    canvas_.Font = HeaderFont;
    if (Element())
        PaintSkinHeader(header);
    else
        PaintFlatHeader(header);
    // Else the control's border goes around it.
    if (!ShowBorder && BorderStyle != sRect3D)
        canvas_.FrameRect({0, 0, Width(), header.bottom}, LineColor());
}

void TKVZListView::PaintFlatHeader(const TRect& header)
{
    TColor const face = Active() ? ColorHeaderActive : ColorHeader;
    TColor const face_end = Active() ? ColorHeaderActiveEnd : ColorHeaderEnd;
    PaintHeaderFace(header, face, face_end);
    if (BorderStyle == sRect3D) // behind the last column, too
        PaintLightEdges({ColumnsWidth() - h_scroll_->Value, 0, header.right, header.bottom - 1});
    for (int i = 0; i < Columns.Count(); i++) {
        TRect const rect = ColumnRect(i).Moved(-h_scroll_->Value, 0);
        if (rect.Empty())
            continue;
        bool const pressed = i == pressed_column_;
        // A pressed column has its two colours swapped, and its text moves one pixel right and
        // down, as true counts as 1 in Moved.
        if (pressed)
            PaintHeaderFace(rect, face_end, face);
        PaintHeaderFrame(rect, pressed);
        PaintHeaderText(i, rect.Moved(pressed, pressed));
    }
}

void TKVZListView::PaintSkinHeader(const TRect& header)
{
    const SkinPictures& pictures = Element()->GetPictures();
    enum State { kNormal, kHot, kPressed, kPressedEnd };
    State const state = Active() ? kHot : kNormal;
    auto const paint_strip = [&](const TRect& rect, State state) {
        // Each state has three pieces in a row, so kPressed starts 6 after HeaderPicture.
        // kPressedEnd has no strip and serves only to choose a separator.
        DrawSkinBarHorz(canvas_, rect, pictures.Pieces(HeaderPicture() + 3 * state, 3, 9), true);
    };
    auto const separators = pictures.Pieces(pictures.HasMasks() ? 50 : 25, 4, 4);
    auto const paint_separator = [&](int x, State state) {
        canvas_.Draw(x - separators[state].Width() / 2, 0, separators[state]);
    };

    paint_strip(header, state);
    for (int i = 0; i < Columns.Count(); i++) {
        TRect const rect = ColumnRect(i).Moved(-h_scroll_->Value, 0);
        if (rect.Empty())
            continue;
        bool const pressed = i == pressed_column_;
        if (pressed) {
            // Drawing is limited to the column, but the strip is laid out over the whole header,
            // so that its pieces stay in line with the rest.
            TCanvasPart const part(canvas_, rect);
            paint_strip(header.Moved(-rect.left, 0), kPressed);
        }
        // The pressed strip has covered half of the separator that the column before put on this
        // edge. Column 0 has none there.
        if (pressed && i > 0)
            paint_separator(rect.left, kPressed);
        paint_separator(rect.right, pressed ? kPressedEnd : state);
        PaintHeaderText(i, rect);
    }
}

void TKVZListView::PaintHeaderText(int index, TRect rect)
{
    const TKVZListColumn& column = *Columns[index];
    // The first caption starts after the piece at the left end of the skin's header.
    if (Element() && index == 0)
        rect.left += Element()->GetPictures().PartSize(HeaderPicture()).width;
    bool const image = small_images_ && column.ImageIndex() >= 0;
    // As in the rows, where PartsOf keeps column 0 at the left.
    TAlignment const alignment = index == 0 ? taLeftJustify : column.Alignment();
    Parts const parts = RowParts(rect, column.Caption(), false, image, alignment);
    if (image)
        DrawImage(canvas_, parts.image.TopLeft(), *small_images_, small_masks_, column.ImageIndex());
    canvas_.TextRect(parts.text, column.Caption(), {.vertical = taVerticalCenter, .ellipsis = true});
}

void TKVZListView::PaintHeaderFace(const TRect& rect, TColor top, TColor bottom)
{
    FillFace(canvas_, rect, top, bottom, Gradient);
    // Covers the last line of the face, so the gradient must be filled before.
    canvas_.FillRect(
        {rect.left, rect.bottom - 1, rect.right, rect.bottom}, BorderStyle == sRect3D ? clBtnShadow : LineColor());
}

void TKVZListView::PaintHeaderFrame(const TRect& rect, bool pressed)
{
    // A flat frame starts one pixel further left: after a column from 0 to 100 the next one draws
    // its left line at 99, where the first has its right one.
    if (BorderStyle != sRect3D) {
        // Neighbours share a line.
        canvas_.FrameRect({rect.left - 1, rect.top - 1, rect.right, rect.bottom}, LineColor());
        return;
    }
    // A pressed column gets a dark frame and no light edges, so it looks sunk.
    if (pressed)
        return canvas_.FrameRect(rect, clBtnShadow);
    canvas_.FillRect({rect.right - 1, rect.top, rect.right, rect.bottom}, clBtnShadow);
    PaintLightEdges(rect);
}

void TKVZListView::PaintLightEdges(const TRect& rect)
{
    canvas_.FillRect({rect.left, rect.top, rect.right, rect.top + 1}, clBtnHighlight);
    canvas_.FillRect({rect.left, rect.top, rect.left + 1, rect.bottom}, clBtnHighlight);
}

}
