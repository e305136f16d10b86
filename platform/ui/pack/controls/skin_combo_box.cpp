/*
 * Holds one choice among a set of texts and lets it be changed by mouse, wheel, keys or a dropped
 * list. The list is made at the first opening, kept in list_, and fetches its captions from the
 * box's Items. A change of choice goes through ItemIndex, whose hook IndexSet checks the range and
 * then calls OnChange and Click. FollowItem raises quiet_ around the same assignment to move the
 * index without telling anyone. Both looks paint their own frame and arrow and leave the text to
 * DrawItem.
 */
#include "skin_combo_box.h"

#include "platform/base/collation.h"
#include "platform/ui/lists/list_keys.h"
#include "platform/ui/pack/controls/drop_down.h"

namespace ui {

static constexpr int kTextGap = 3;

class TspSkinCustomComboBox::List : public DropDown<TspSkinCustomListView> {
public:
    explicit List(TspSkinCustomComboBox& box) : DropDown(box), box_(box)
    {
        ViewStyle = vsReport;
        HotTrack = OwnerData = true;
    }

    void Open()
    {
        // SetCount drops the rows made for an earlier opening, so their captions are fetched anew.
        Items.SetCount(box_.Items.Count());
        SetBounds(0, 0, box_.Width(), 0);
        // With DropDownCount at 8, no items give 1 row, 3 items give 3 and 20 give 8.
        // DropDownCount must be at least 1 for the clamp.
        DropDown::Open(box_.Width(), HeightFor(std::clamp(Items.Count(), 1, box_.DropDownCount)));
        // Null when ItemIndex is -1, and then no row is marked.
        if (TListItem* const item = Items[box_.ItemIndex]) {
            item->SetFocused(true);
            item->SetSelected(true);
            item->MakeVisible();
        }
    }

    void MouseUp(TMouseButton, TShiftState, int x, int y) override
    {
        if (TListItem* const item = GetItemAt(x, y))
            box_.Choose(item->Index());
    }
    void KeyDown(TKey& key, TShiftState shift) override
    {
        // With no row selected the box's present index is chosen again, which closes the list and
        // counts as a click.
        if (key == VK_RETURN || key == VK_TAB)
            box_.Choose(Selected() ? Selected()->Index() : *box_.ItemIndex);
        else if (key == VK_ESCAPE)
            Close();
        else
            DropDown::KeyDown(key, shift);
    }

protected:
    void Closed() override { box_.OnCloseUp(&box_); }
    void OwnerDataFetch(TListItem* item) override { item->Caption = box_.Items[item->Index()]; }
    void CustomDrawItem(TCanvas& canvas, TListItem* item, TItemStates state) override
    {
        if (!box_.OnListBoxDrawItem)
            return DropDown::CustomDrawItem(canvas, item, state);
        TRect const row = item->DisplayRect(drBounds);
        // The selection goes first: it fills the row and sets the font colour that the handler
        // then finds on the canvas.
        if (state.Has(isSelected))
            PaintSelection(canvas, row);
        box_.OnListBoxDrawItem(canvas, item->Index(), row, state);
    }

private:
    TspSkinCustomComboBox& box_;
};

TspSkinCustomComboBox::TspSkinCustomComboBox(TComponent* owner) : TspSkinPartsControl(owner)
{
    TabStop = true;
    ControlStyle = csCaptureMouse;
    Items.OnChange = {this, &TspSkinCustomComboBox::ItemsChanged};
    SetBounds(0, 0, 120, 23);
}

// Choosing.

// An open list would go on showing the old ones.
void TspSkinCustomComboBox::ItemsChanged()
{
    SetDroppedDown(false);
    // An index that still exists is kept, even if another text now stands there.
    if (!Items.Has(ItemIndex))
        FollowItem(-1);
    Invalidate();
}

void TspSkinCustomComboBox::FollowItem(int index)
{
    // IndexSet runs inside the assignment, so the flag has to span it.
    quiet_ = true;
    ItemIndex = index;
    quiet_ = false;
}

void TspSkinCustomComboBox::IndexSet()
{
    Invalidate();
    // Setting -1 enters IndexSet again, and that inner call does the telling: index 5 among 3
    // items is reported once, as -1.
    if (ItemIndex != -1 && !Items.Has(ItemIndex))
        ItemIndex = -1;
    else if (!quiet_) {
        // The handler may destroy this box. The reference is then empty and Click is left out.
        Ref<TControl> const self = this;
        OnChange(this);
        if (self)
            Click();
    }
}

void TspSkinCustomComboBox::Choose(int index)
{
    // The list closes first, so handlers of the choice find the box closed. Choosing the same
    // index again changes nothing in ItemIndex, hence the direct Click.
    SetDroppedDown(false);
    if (ItemIndex == index)
        Click();
    else
        ItemIndex = index;
}

bool TspSkinCustomComboBox::DroppedDown() const
{
    return list_ && list_->Showing();
}

void TspSkinCustomComboBox::SetDroppedDown(bool open)
{
    if (open == DroppedDown())
        return;
    if (!open)
        return list_->Close();
    OnDropDown(this);
    // The handler may have taken the box off its form or opened the list itself.
    if (!Form() || DroppedDown())
        return;
    Invalidate();
    if (!list_)
        list_ = new List(*this);
    list_->Font = *Font;
    list_->SetSkinData(SkinData());
    if (auto* const record = GetSkinData())
        list_->SetSkinDataName(record->ListBoxName);
    list_->Open();
}

void TspSkinCustomComboBox::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (TabStop)
        SetFocus();
    TspSkinPartsControl::MouseDown(button, shift, x, y);
    if (button == mbLeft)
        SetDroppedDown(true);
}

bool TspSkinCustomComboBox::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TspSkinPartsControl::MouseWheel(shift, delta, place))
        return true;
    if (!Focused())
        return false;
    // A positive delta moves towards the first item. The wheel counts as handled even at either
    // end, where StepTo leaves the choice alone.
    int const way = delta > 0 ? -1 : 1;
    StepTo(ItemIndex + way, way);
    return true;
}

// Or to the next one that way which is no command.
void TspSkinCustomComboBox::StepTo(int index, int way)
{
    // If item 2 is a command, going down from 1 lands on 3. If only commands lie that way, the
    // index runs off the end and the choice stays.
    while (Items.Has(index) && IsCommand(index))
        index += way;
    if (Items.Has(index))
        ItemIndex = index;
}

void TspSkinCustomComboBox::KeyDown(TKey& key, TShiftState shift)
{
    constexpr TKey kF4 = VK_F1 + 3;
    TspSkinPartsControl::KeyDown(key, shift);
    if (key == kF4 || key == VK_SPACE || key == VK_RETURN || ((key == VK_UP || key == VK_DOWN) && shift.Has(ssAlt)))
        return SetDroppedDown(true);
    // The direction matters only when the target is a command: Down and Home look onward from it,
    // other keys look back.
    if (auto const target = ItemForKey(key, ItemIndex, Items.Count(), {.line = 1}))
        StepTo(*target, key == VK_DOWN || key == VK_HOME ? 1 : -1);
}

// The next text that begins with the letter.
void TspSkinCustomComboBox::KeyPress(std::string& letter)
{
    TspSkinPartsControl::KeyPress(letter);
    // The search starts after the present item and comes to it last: at 3 of 5 the order is 4, 0,
    // 1, 2, 3, and at -1 it starts with 0. Without items the loop never runs, so there is no
    // remainder by zero. A letter can take several bytes, hence the comparison over its whole
    // size.
    for (int i = 1; i <= Items.Count() && !letter.empty(); i++) {
        int const index = (ItemIndex + i) % Items.Count();
        if (!IsCommand(index) && base::CompareNames(Items[index].substr(0, letter.size()), letter) == 0) {
            ItemIndex = index;
            return;
        }
    }
}

// Painting.

void TspSkinCustomComboBox::DrawItem(TCanvas& canvas, const TRect& rect)
{
    TItemStates state;
    state.Put(isFocused, Focused());
    TCanvasPart const part(canvas, rect);
    TRect const own{0, 0, rect.Width(), rect.Height()};
    // The origin is now the corner of rect, so handlers draw from 0, 0. They get -1 as the index
    // when nothing is chosen.
    if (OnComboBoxDrawItem)
        OnComboBoxDrawItem(canvas, ItemIndex, own, state);
    else
        canvas.TextRect(own, Items[ItemIndex], {.vertical = taVerticalCenter, .ellipsis = true});
}

void TspSkinCustomComboBox::CreateControlDefaultImage(TCanvas& canvas)
{
    TRect const area = ClientRect();
    // A square at the right end: in a box of 120 by 23 it reaches from 97 to 120.
    TRect const arrow{area.right - area.Height(), area.top, area.right, area.bottom};
    TColor const color = Enabled() ? Font->color : clGrayText;
    canvas.RoundRect(area, 4, Focused() ? clHighlight : clBtnShadow, Enabled() ? clWindow : clBtnFace);
    DrawArrow(canvas, arrow, arDown, color);
    canvas.Font = Font->With(color);
    DrawItem(canvas, {area.left + 4 + kTextGap, area.top + 2, arrow.left, area.bottom - 2});
}

void TspSkinCustomComboBox::CreateControlSkinImage(TCanvas& canvas)
{
    auto* const record = GetSkinData();
    const TBitmap& picture = SkinData()->Picture(*record);
    // An open box looks pressed, whatever its state is otherwise.
    TSkinState const look = DroppedDown() ? skDown : State();
    SkinPiece const face = record->Piece(record->Looks[look]);
    DrawSkinRect(canvas, ClientRect(), picture, face);
    if (Focused())
        DrawSkinRect(canvas, ClientRect(), picture, record->Piece(record->FocusRect));
    TRect text = face.ClientIn(ClientRect());
    const TRect& arrow = record->ArrowLooks[look];
    text.left += kTextGap;
    // The text's new right edge is also the arrow's left one, so this comes before the arrow is
    // drawn.
    text.right -= arrow.Width();
    canvas.Draw(text.right, text.Centre().y - arrow.Height() / 2, picture, arrow);
    canvas.Font = record->FontIn(look);
    DrawItem(canvas, text);
}

}
