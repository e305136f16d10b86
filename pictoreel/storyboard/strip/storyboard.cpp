/*
 * Keeps the list of slides and the selection. The board owns its items through unique_ptr, while
 * selected_ and hot_ only refer to them, so DeleteItem must update both. Changes of count end in
 * Arrange; changes of order only repaint. Select changes the selection silently, and SelectAndTell
 * also raises OnSelectItem.
 */
#include "storyboard.h"

#include "platform/com/server.h"

namespace pictoreel {

StoryBoard::StoryBoard(TComponent* owner)
    : TspSkinCustomControl(owner)
    , bar_(new TspSkinScrollBar(this))
    , compose_(com::Create<ImageCompose3>())
{
    TabStop = true;
    end_item_->Transition.Enabled = false;
    bar_->SmallChange = 10;
    bar_->LargeChange = 100;
    // Rectangles are computed from the bar's position when they are needed, so a repaint is enough
    // to scroll.
    bar_->OnChange = [this](TComponent*) { Invalidate(); };
    bar_->SetParent(this);
    SetSkinDataName("StoryBoard");
    Arrange();
}

void StoryBoard::SetSkinData(TspSkinData* skin_data)
{
    bar_->SetSkinData(skin_data);
    TspSkinCustomControl::SetSkinData(skin_data);
}

void StoryBoard::ChangeSkinData()
{
    TspSkinCustomControl::ChangeSkinData();
    // Caption font, margins, frame and bar thickness depend on the skin.
    Arrange();
}

// Items.

SBItem* StoryBoard::GetItems(int index) const
{
    return index >= 0 && index < GetCount() ? items_[index].get() : nullptr;
}

SBItem* StoryBoard::ItemAt(int cell) const
{
    // The cell at GetCount() is the end item; cells further on give null.
    return cell == GetCount() ? EndItem() : GetItems(cell);
}

int StoryBoard::IndexOfI(const SBItem* item) const
{
    auto const found = std::ranges::find(items_, item, &std::unique_ptr<SBItem>::get);
    return found != items_.end() ? static_cast<int>(found - items_.begin()) : -1;
}

SBItem* StoryBoard::Insert(int index, int count)
{
    Ref<SBItem> last;
    for (int i = 0; i < count; i++) {
        // Counting up with i keeps new items together: with three items, Insert(1, 2) puts them at
        // 1 and 2 and returns the one at 2.
        int const place = index < 0 ? GetCount() : std::min(index + i, GetCount());
        last = items_.insert(items_.begin() + place, std::make_unique<SBItem>(this))->get();
    }
    Arrange();
    // Two items put into an empty board at once leave the selection as it was.
    if (GetCount() == 1)
        SelectAndTell({items_[0].get(), sbiFrame});
    return last;
}

void StoryBoard::Delete(int index, int count)
{
    index = std::max(index, 0);
    // Goes backwards so that the indexes still to come stay valid. The count is cut to what is
    // there: with five items, Delete(3, 4) removes 4 and then 3. An index behind the end removes
    // nothing.
    for (int i = index + std::min(count, GetCount() - index) - 1; i >= index; i--)
        DeleteItem(i);
    Arrange();
}

void StoryBoard::DeleteItem(int index)
{
    // A handler may have deleted more.
    if (index >= GetCount())
        return;
    // Holds the item until the function ends, so it is still alive for the comparisons and
    // handlers below, though already out of the list.
    auto const going = std::move(items_[index]);
    items_.erase(items_.begin() + index);
    if (hot_.item == going.get())
        Hover({});
    if (selected_.item != going.get())
        return;
    // The next item has moved to this index; behind the last one its predecessor is taken. On an
    // empty list the index is -1 and gives null.
    SBItem* const neighbour = GetItems(std::min(index, GetCount() - 1));
    SelectAndTell({neighbour, !neighbour ? sbiNone : selected_.type == sbiFrame ? sbiFrame : sbiTransition});
}

void StoryBoard::Exchange(int index1, int index2)
{
    if (!GetItems(index1) || !GetItems(index2))
        return;
    // Only the pointers change places, so the selection stays with its item.
    std::swap(items_[index1], items_[index2]);
    Invalidate();
}

void StoryBoard::MoveItem(int index, int new_index)
{
    if (!GetItems(index))
        return;
    auto item = std::move(items_[index]);
    items_.erase(items_.begin() + index);
    // new_index counts after the removal: MoveItem(0, 2) turns A B C D into B C A D.
    items_.insert(items_.begin() + std::clamp(new_index, 0, GetCount()), std::move(item));
    Invalidate();
}

// Selection.

SBFrame* StoryBoard::SelectedFrame() const
{
    return selected_.item && selected_.type == sbiFrame ? &selected_.item->Frame : nullptr;
}

SBTransition* StoryBoard::SelectedTransition() const
{
    return selected_.item && selected_.type == sbiTransition ? &selected_.item->Transition : nullptr;
}

void StoryBoard::SetSelectedFrame(SBFrame* frame)
{
    Select(frame ? Part{frame->Item, sbiFrame} : Part());
}

void StoryBoard::SetSelectedTransition(SBTransition* transition)
{
    Select(transition ? Part{transition->Item, sbiTransition} : Part());
}

void StoryBoard::Select(const Part& part)
{
    selected_ = part;
    Invalidate();
}

void StoryBoard::SelectAndTell(const Part& part)
{
    // Comes before the event, so that a handler already reads the new selection.
    Select(part);
    OnSelectItem(this, part.item, part.type);
}

}
