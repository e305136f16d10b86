/*
 * Draws list items with a picture and a caption, and plays the picture of the item under the
 * pointer. CustomDrawItem asks the event handler first and otherwise goes to DrawIconItem or
 * DrawRow, which leave the picture to the item's DrawIcon. Play finds the item under the pointer
 * and moves its progress on; the item then drops its picture and asks to be redrawn, and DrawIcon
 * renders the next one.
 */
#include "list_views.h"

#include "platform/ui/control/application.h"

namespace pictoreel {
namespace {

constexpr double kPlayStep = 0.01;
constexpr int kAroundIcon = 2;
constexpr int kBesideText = 2;

}

// Items at rest.

void TStaticListItem::DrawIcon(TCanvas& canvas, const TRect& rect)
{
    if (const TImageList* const images = InIconView() ? *ListView()->LargeImages : *ListView()->SmallImages)
        images->Draw(canvas, rect.left, rect.top, PictureIndex());
}

TStaticListView::TStaticListView(TComponent* owner) : TspSkinCustomListView(owner)
{
    SetSkinDataName("listview");
}

void TStaticListView::CustomDrawItem(TCanvas& canvas, TListItem* item, TItemStates state)
{
    // The handler may delete the item, so it is looked at again before anything is drawn from it.
    Ref<TListItem> const still_there = item;
    bool default_draw = true;
    OnCustomDrawItem(this, item, state, default_draw);
    if (!default_draw || !still_there)
        return;
    auto& drawn = static_cast<TStaticListItem&>(*item);
    if (ViewStyle == vsIcon)
        DrawIconItem(canvas, drawn, state);
    else
        DrawRow(canvas, drawn, state);
}

void TStaticListView::DrawIconItem(TCanvas& canvas, TStaticListItem& item, TItemStates state)
{
    TRect const icon = item.DisplayRect(drIcon);
    TRect const label = item.DisplayRect(drLabel);
    if (state.Has(isSelected)) {
        PaintSelection(canvas, icon.Inset(-kAroundIcon));
        // Seen beside any picture.
        DrawFocusFrame(canvas, icon.Inset(-kAroundIcon), SkinData(), SkinDataName());
        // Clears the middle of the selection, so that only a rim of kAroundIcon shows and
        // transparent parts of the picture have the window's colour behind them.
        canvas.FillRect(icon, SkinData() ? *SkinData()->SkinColors.cWindow : clWindow);
    } else if (IconBorder) {
        canvas.FrameRect(icon.Inset(-1), SkinData() ? *SkinData()->SkinColors.cHighLight : clHighlight);
    }
    item.DrawIcon(canvas, icon);
    if (!ShowCaption)
        return;
    TTextLayout const layout{.horizontal = taCenter, .wrap = true, .ellipsis = true};
    auto const [width, height] = canvas.LayoutExtent(*item.Caption, label.Width(), layout);
    // The selection hugs the text: in a label 100 wide, a text of 60 leaves 100 - 60 - 4 = 36
    // free, 18 on each side, and the marked part is 64 wide.
    int const free = std::max(label.Width() - width - 2 * kBesideText, 0);
    TRect const text{
        label.left + free / 2, label.top, label.right - free / 2, std::min(label.top + height, label.bottom)};
    if (state.Has(isSelected))
        PaintSelection(canvas, text);
    // Drawn in the whole label, whose width was used for measuring, so that the lines break at the
    // same places.
    canvas.TextRect(label, *item.Caption, layout);
    if (state.Has(isFocused) && !GetSkinData())
        canvas.FocusRect(text);
}

void TStaticListView::DrawRow(TCanvas& canvas, TStaticListItem& item, TItemStates state)
{
    item.DrawIcon(canvas, item.DisplayRect(drIcon));
    if (!ShowCaption)
        return;
    TRect const label = item.DisplayRect(drLabel);
    if (state.Has(isSelected))
        PaintSelection(canvas, label);
    canvas.TextRect(label.Inset(kBesideText, 0), *item.Caption, {.vertical = taVerticalCenter, .ellipsis = true});
    if (state.Has(isFocused) && !GetSkinData())
        canvas.FocusRect(label);
}

// Items that play.

void TDynamicListItem::SetDefaultProgress(double progress)
{
    default_progress_ = progress;
    ResetProgress();
}

void TDynamicListItem::UpdateProgress()
{
    auto const [from, to] = Played();
    double const next = progress_ + kPlayStep;
    // Starts over at the beginning of the played range once the next step would pass its end.
    ShowAt(next > to ? from : next);
}

void TDynamicListItem::ShowAt(double progress)
{
    progress_ = progress;
    // DrawIcon renders only when there is no picture, so other repaints at the same progress use
    // the one it has.
    picture_ = {};
    ListView()->UpdateItems(Index(), Index());
}

void TDynamicListItem::DrawIcon(TCanvas& canvas, const TRect& rect)
{
    if (!InIconView()) {
        TStaticListItem::DrawIcon(canvas, rect);
        return;
    }
    if (picture_.Empty())
        picture_ = Render(progress_);
    canvas.Draw(
        (rect.left + rect.right - picture_.Width()) / 2, (rect.top + rect.bottom - picture_.Height()) / 2, picture_);
}

void TDynamicListView::MouseEnter()
{
    playing_.SetEnabled(true);
    TStaticListView::MouseEnter();
}

void TDynamicListView::MouseLeave()
{
    playing_.SetEnabled(false);
    // Without this the last item would stay where its playing stopped.
    SetHotItem(nullptr);
    TStaticListView::MouseLeave();
}

void TDynamicListView::Play(TComponent*)
{
    // Asks for the pointer at each step, so the item is found even if the list moved under a
    // resting pointer.
    TPoint const pointer = ScreenToClient(Screen().CursorPos());
    SetHotItem(static_cast<TDynamicListItem*>(GetItemAt(pointer.x, pointer.y)));
    if (hot_item_)
        hot_item_->UpdateProgress();
}

void TDynamicListView::SetHotItem(TDynamicListItem* item)
{
    // The item that is already hot plays on; going further would start it again at each step.
    if (item == hot_item_)
        return;
    if (hot_item_)
        hot_item_->ResetProgress();
    hot_item_ = item;
    if (item)
        item->BeginProgress();
}

}
