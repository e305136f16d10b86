/*
 * Keeps focus, selection, sorting and change notices of the tree view in step with its nodes.
 * Nodes report through methods such as NodeSelected and NodeDeletion, while input and callers go
 * through Choose, Select and SetFocusedItem; selected_ and focused_ are what both sides share.
 * Handlers run in the middle of many steps and may select, move or delete nodes, so nodes needed
 * afterwards are held by Ref and looked at again. Additions to a sorted tree are noted in
 * unsorted_ until SortAdded puts their levels in order.
 */
#include "kvztreeview.h"

#include <ranges>
#include <unordered_set>

namespace disctorch {
namespace {

bool IsBelow(const TKVZTreeNode* node, const TKVZTreeNode* above)
{
    // A node counts as below itself. Without a node, or without one above, the answer is false.
    while (node && node != above)
        node = node->Parent();
    return node;
}

}

TKVZTreeView::TKVZTreeView(TComponent* owner) : EditsItems(owner)
{
    ShowHint = true;
    edit_timer_.SetEnabled(false);
    edit_timer_.SetInterval(500);
    edit_timer_.OnTimer = {this, &TKVZTreeView::StartEditing};
    change_timer_.SetEnabled(false);
    change_timer_.OnTimer = {this, &TKVZTreeView::TellChange};
}

void TKVZTreeView::SetBounds(int left, int top, int width, int height)
{
    // Too small a size becomes a little more than the limit: a width of 39 turns into 45, while 40
    // stays.
    ScrolledControl::SetBounds(left, top, width < 40 ? 45 : width, height < 50 ? 55 : height);
}

void TKVZTreeView::IndentChanged()
{
    Indent = std::clamp<int>(Indent, 16, 100);
    Rearrange();
}

void TKVZTreeView::SetChangeDelay(int milliseconds)
{
    // A delay out of range is ignored and the old one stays.
    if (milliseconds >= 0 && milliseconds <= 1000)
        change_delay_ = milliseconds;
}

void TKVZTreeView::AutoExpandChanged()
{
    if (!AutoExpand)
        return;
    // Collapsing moves the focus up to a closed node, so the focused one is remembered and gets
    // the focus back afterwards.
    Ref<TKVZTreeNode> const focused = focused_;
    FullCollapse();
    SetFocusedItem(focused);
    if (focused_)
        focused_->Expand(false);
}

void TKVZTreeView::ExpandAll(bool expand)
{
    Items.BeginUpdate();
    for (int i = 0; i < Items.Count(); i++)
        Items[i]->ExpandItem(expand, true);
    Items.EndUpdate();
}

// What the nodes tell.

void TKVZTreeView::NodeSelected(TKVZTreeNode* node)
{
    if (!node->Selected()) {
        // Many are unselected from the last to the first.
        auto const found = std::find(selected_.rbegin(), selected_.rend(), node);
        if (found != selected_.rend())
            selected_.erase(std::next(found).base());
    } else if (node != right_clicked_) {
        // The node is not in selected_ yet while the others are unselected. One selected as
        // right_clicked_ skips all this and leaves the rest of the selection alone, but
        // OnSelectItem hears of it.
        if (!MultiSelect)
            UnselectAll();
        // Unless a handler has unselected it again.
        if (node->Selected()) {
            selected_.push_back(node);
            if (!MultiSelect)
                MoveFocus(node);
        }
    }
    OnSelectItem(this, node, node->Selected());
}

void TKVZTreeView::NodeFocused(TKVZTreeNode* node)
{
    if (!node->Focused())
        return;
    // Only the latest node is kept and the timer starts over, so a quick run through many nodes
    // tells OnChange just of the last.
    changed_ = node;
    if (change_delay_ == 0) {
        TellChange(nullptr);
        return;
    }
    change_timer_.SetInterval(change_delay_ + 1);
    change_timer_.SetEnabled(true);
    change_timer_.Restart();
}

void TKVZTreeView::TellChange(TComponent*)
{
    change_timer_.SetEnabled(false);
    // changed_ is emptied before the handler runs, so a focus change made in the handler is noted
    // anew and not lost.
    if (Ref<TKVZTreeNode> const node = std::exchange(changed_, nullptr))
        OnChange(this, node);
}

void TKVZTreeView::NodeAdded(TKVZTreeNode* node)
{
    // Many nodes are often added under one parent, so the same parent is not noted twice in a row.
    // Other repeats are dropped in SortAdded.
    if (sort_type_ != sNone && (unsorted_.empty() || unsorted_.back() != node->Parent()))
        unsorted_.push_back(node->Parent());
    // Only a handler needs the right place at once, as it may ask for the index. Otherwise sorting
    // waits for SortAdded.
    if (sort_type_ != sNone && OnAddition)
        PutInPlace(node);
    OnAddition(this, node);
}

// The focus stays in sight.
void TKVZTreeView::NodesHidden(TKVZTreeNode* closed)
{
    if (IsBelow(focused_, closed))
        SetFocusedItem(closed);
}

// Gives back the node that is to have the focus after the deletion: the present one if it stays,
// else the parent when the siblings go too, or the next or previous visible node. It is held by
// Ref because OnDeletion may delete it as well.
TKVZTreeNode* TKVZTreeView::NodeDeletion(TKVZTreeNode* node, bool with_siblings)
{
    if (IsEdited(*node))
        EndEditing(false);
    node->SetSelected(false);
    Ref<TKVZTreeNode> next = focused_;
    if (node == focused_) {
        next = with_siblings ? node->Parent() : node->GetNextVisible();
        if (!next && !with_siblings)
            next = node->GetPrevVisible();
    }
    OnDeletion(this, node);
    return next;
}

// Focus and selection.

void TKVZTreeView::SetFocusedItem(TKVZTreeNode* node)
{
    // A node of another tree is refused; none at all takes the focus away.
    if (node == focused_ || (node && &node->Owner() != &Items))
        return;
    Items.BeginUpdate();
    EndEditing(false);
    MoveFocus(node);
    Items.EndUpdate();
}

void TKVZTreeView::MoveFocus(TKVZTreeNode* node)
{
    // focused_ changes first, so whoever hears of the old node losing the focus finds the new one
    // here. It is read again after each step, as handlers may change it.
    Ref<TKVZTreeNode> const old = std::exchange(focused_, node);
    if (old && old != node)
        old->SetFocused(false);
    // Whoever hears of the focus finds its node selected.
    if (!MultiSelect)
        SetSelected(focused_);
    if (focused_)
        focused_->SetFocused(true);
    if (AutoExpand && focused_)
        OpenOnly(old, focused_);
}

void TKVZTreeView::OpenOnly(TKVZTreeNode* old, TKVZTreeNode* node)
{
    Items.BeginUpdate();
    // Closes from the old node upwards to the first one that also holds the new node. From A/B/C
    // to A/D it closes C and B and leaves A open. The focus has moved before, so NodesHidden does
    // not pull it back.
    for (TKVZTreeNode* above = old; above && !IsBelow(node, above); above = above->Parent())
        above->Collapse(false);
    if (node->GetChildren())
        node->Expand(false);
    Items.EndUpdate();
}

void TKVZTreeView::SetSelected(TKVZTreeNode* node)
{
    if (node)
        node->SetSelected(true);
    else
        UnselectAll();
}

void TKVZTreeView::Select(const std::vector<TKVZTreeNode*>& nodes)
{
    Items.BeginUpdate();
    std::unordered_set<TKVZTreeNode*> const wanted(nodes.begin(), nodes.end());
    // A copy, since each unselected node is taken out of selected_ by NodeSelected. Going
    // backwards, that finds it at the end at once.
    auto const before = selected_;
    for (TKVZTreeNode* node : std::views::reverse(before))
        if (!wanted.contains(node))
            node->SetSelected(false);
    for (TKVZTreeNode* node : nodes)
        node->SetSelected(true);
    if (MultiSelect) {
        // Puts selected_ in the order asked for, not that in which the nodes came to be selected,
        // and leaves out those a handler has unselected again.
        selected_ = nodes;
        std::erase_if(selected_, [](const TKVZTreeNode* node) { return !node->Selected(); });
    }
    Items.EndUpdate();
}

// What a press or a key does: Shift selects all from where it went down, Ctrl one more or one less, both together keep
// the others selected. Several selected ones stay so when one of them is chosen.
void TKVZTreeView::Choose(TKVZTreeNode* node, TShiftState shift)
{
    bool const range = MultiSelect && shift.Has(ssShift);
    bool const more = MultiSelect && shift.Has(ssCtrl);
    Items.BeginUpdate();
    if (range && more)
        for (TKVZTreeNode* between : RangeTo(node))
            between->SetSelected(true);
    else if (range)
        Select(RangeTo(node));
    else if (more)
        node->SetSelected(!node->Selected());
    else if (!node->Selected())
        Select({node});
    // The focus moves in each case, even to a node that Ctrl has just unselected. anchor_ stays as
    // it is, so the next press with Shift counts from the same place.
    MoveFocus(node);
    Items.EndUpdate();
}

// Only the node itself when the range has no beginning that is seen.
std::vector<TKVZTreeNode*> TKVZTreeView::RangeTo(TKVZTreeNode* node) const
{
    // Rows run from top to bottom whichever end was pressed first: from row 7 to row 3 gives 3 to
    // 7. A node that is not seen has a negative row.
    auto const [first, last] = std::minmax({Items.RowOf(anchor_), Items.RowOf(node)});
    if (first < 0)
        return {node};
    std::vector<TKVZTreeNode*> range;
    TKVZTreeNode* const end = Items.Rows()[last];
    for (TKVZTreeNode* next = Items.Rows()[first]; next;
        next = MultiSelectStyle.Has(sVisibleOnly) ? next->GetNextVisible() : next->GetNext()) {
        // With sSiblingOnly the pressed node's parent decides, so even the beginning of the range
        // may be left out.
        if (!MultiSelectStyle.Has(sSiblingOnly) || next->Parent() == node->Parent())
            range.push_back(next);
        if (next == end)
            break;
    }
    return range;
}

// Sorting.

void TKVZTreeView::SetSortType(TKVZSortType type)
{
    if (std::exchange(sort_type_, type) != type && type != sNone)
        SortNodes();
}

void TKVZTreeView::SortNodes()
{
    // Everything is sorted now, so no level needs it later; what is added meanwhile is noted anew.
    unsorted_.clear();
    Items.Sort([this](auto* first, auto* second) { return BelongsAfter(first, second); });
    Rearrange();
}

void TKVZTreeView::SortAdded()
{
    std::unordered_set<TKVZTreeNode*> sorted;
    // The list is emptied before OnCompare runs, and each level is sorted once however often it
    // was noted.
    for (const Ref<TKVZTreeNode>& parent : std::exchange(unsorted_, {}))
        if (sorted.insert(parent).second)
            Items.SortLevel(parent, [this](auto* first, auto* second) { return BelongsAfter(first, second); });
}

// Among siblings that are sorted already. Handlers may delete any of them meanwhile.
void TKVZTreeView::PutInPlace(Ref<TKVZTreeNode> node)
{
    auto const siblings = [&] { return node->Parent() ? node->Parent()->Count() : Items.Count(); };
    int const own = node->Index();
    int first = 0;
    // Counts the siblings without the node itself, so the search runs over the places it could
    // take among them.
    int last = siblings() - 1;
    while (first < last) {
        int const middle = (first + last) / 2;
        // Steps over the node's own place. With A, C, D and a new B at 3, the search looks at C,
        // then at A, and ends with 1, between them.
        int const index = middle < own ? middle : middle + 1;
        TKVZTreeNode* const other = node->Parent() ? (*node->Parent())[index] : Items[index];
        if (!other)
            return;
        // An equal sibling does not belong after the node, so the node goes behind its equals.
        bool const before = BelongsAfter(other, node);
        if (!node)
            return;
        (before ? last : first) = before ? middle : middle + 1;
    }
    node->Move(first);
}

bool TKVZTreeView::BelongsAfter(TKVZTreeNode* first, TKVZTreeNode* second)
{
    // True when first has to stand after second; both full sorting and PutInPlace use this one
    // order, which their results depend on.
    return disctorch::BelongsAfter<TKVZTreeNode>(
        sort_type_, OnCompare, this, first, second, first->Text(), second->Text());
}

// Skin.

void TKVZTreeView::SkinChanged()
{
    TakeSkinFonts(HotFont);
    ScrolledControl::SkinChanged();
}

}
