/*
 * Changes, walks, copies and stores the nodes of a tree. The roots are children of the hidden
 * top_, the one node without a parent_, so they need no special treatment when nodes are placed,
 * removed or walked. Changes to the structure mark the list of rows as stale, and the view is
 * asked to refresh through Update, which waits until all BeginUpdate calls are matched. The view's
 * handlers may delete nodes in the middle of a change, hence the checks of going_ after they ran.
 * Whole branches are copied as flat lists with levels, which AddCopies builds up again.
 */
#include "tree_nodes.h"

#include <limits>

namespace disctorch {

void TKVZTreeNode::Assign(const TKVZTreeNode& other)
{
    // The other one may lie below this one and go with the children.
    std::vector<NodeCopy> copies;
    // Level -1 for the other node itself gives its children level 0, as AddCopies expects for what
    // goes right below its parent.
    other.CopyTo(copies, -1);
    DeleteChildren();
    // Take leaves text and data alone, because nodes made by AddCopies already have them from
    // AddChild.
    values_.text = copies[0].values.text;
    values_.data = copies[0].values.data;
    Take(copies[0]);
    owner_->AddCopies(this, std::span(copies).subspan(1));
}

void TKVZTreeNode::SetItem(int index, const TKVZTreeNode& value)
{
    if (TKVZTreeNode* const child = children_[index])
        child->Assign(value);
}

void TKVZTreeNode::CopyTo(std::vector<NodeCopy>& copies, int level) const
{
    copies.push_back({level, values_, shows_children_});
    for (int i = 0; i < Count(); i++)
        children_[i]->CopyTo(copies, level + 1);
}

// A node that has the focus keeps it, and stays selected.
void TKVZTreeNode::Take(const NodeCopy& copy)
{
    bool const had_focus = values_.focused;
    values_.focused |= copy.values.focused;
    // Set directly, so the view is not asked and can't refuse.
    values_.expanded = copy.values.expanded;
    values_.image_index = copy.values.image_index;
    values_.selected_index = copy.values.selected_index;
    values_.state_index = copy.values.state_index;
    shows_children_ = copy.shows_children;
    SetSelected(copy.values.selected || (had_focus && Selected()));
    if (values_.focused && !going_)
        View().SetFocusedItem(this);
}

void TKVZTreeNode::SetSelected(bool selected)
{
    // A node that is going can still be deselected, but no longer selected. The value changes
    // before the view hears of it, so a handler that sets the same value again ends here.
    if ((selected && going_) || std::exchange(values_.selected, selected) == selected)
        return;
    View().NodeSelected(this);
    Update();
}

void TKVZTreeNode::SetFocused(bool focused)
{
    if ((focused && going_) || std::exchange(values_.focused, focused) == focused)
        return;
    View().NodeFocused(this);
    Update();
}

void TKVZTreeNode::SetExpanded(bool expanded)
{
    if (values_.expanded == expanded)
        return;
    bool allow = true;
    if (expanded)
        View().NodeExpanding(this, allow);
    else
        View().NodeCollapsing(this, allow);
    // Looks at going_ only now, since the handler may have deleted the node.
    if (!allow || going_)
        return;

    values_.expanded = expanded;
    // Before the handlers, so that they get the new rows when they ask for them.
    owner_->RowsChanged();
    if (expanded) {
        View().NodeExpanded(this);
    } else {
        View().NodesHidden(this);
        View().NodeCollapsed(this);
    }
    Update();
}

void TKVZTreeNode::ExpandItem(bool expand, bool recursive)
{
    owner_->BeginUpdate();
    // Children come first, so those that a handler adds when this node expands are not expanded
    // themselves.
    if (recursive)
        for (int i = 0; i < Count(); i++)
            children_[i]->ExpandItem(expand, true);
    SetExpanded(expand);
    owner_->EndUpdate();
}

void TKVZTreeNode::Expand(bool recursive)
{
    ExpandItem(true, recursive);
    MakeVisible();
}

void TKVZTreeNode::MakeVisible()
{
    for (TKVZTreeNode* above = Parent(); above; above = above->Parent())
        above->SetExpanded(true);
}

TKVZTreeNode* TKVZTreeNode::ClosedAbove() const
{
    // Goes on to the top, so the last closed node found is the highest: with A and B closed in A >
    // B > C, C gets A.
    TKVZTreeNode* closed = nullptr;
    for (TKVZTreeNode* above = parent_; above; above = above->parent_)
        if (!above->Expanded())
            closed = above;
    return closed;
}

int TKVZTreeNode::GetVisibleSubnodesCount() const
{
    // Three children, one of them expanded with two of its own, give 5.
    int count = Count();
    for (int i = 0; i < Count(); i++)
        if (children_[i]->Expanded())
            count += children_[i]->GetVisibleSubnodesCount();
    return count;
}

TKVZTreeNode* TKVZTreeNode::Parent() const
{
    // Only top_ has no parent_, so a root is known by its parent_ being top_. Must not be called
    // for top_ itself.
    return parent_->parent_ ? parent_ : nullptr;
}

int TKVZTreeNode::Level() const
{
    return Parent() ? Parent()->Level() + 1 : 0;
}

int TKVZTreeNode::Index() const
{
    return parent_->IndexOf(this);
}

bool TKVZTreeNode::IsFirstNode() const
{
    return owner_->GetFirstNode() == this;
}

void TKVZTreeNode::Move(int index)
{
    int const old = Index();
    if (old < 0)
        return;
    parent_->children_.Move(old, std::clamp(index, 0, parent_->Count() - 1));
    owner_->RowsChanged();
    Update();
}

TKVZTreeNode* TKVZTreeNode::GetNextChild(const TKVZTreeNode* child) const
{
    int const index = IndexOf(child);
    // Without the check an unknown child would give -1 + 1 = 0, the first child.
    return index < 0 ? nullptr : children_[index + 1];
}

TKVZTreeNode* TKVZTreeNode::GetPrevChild(const TKVZTreeNode* child) const
{
    // The first child leads to -1 and an unknown one to -2; both are out of range and give
    // nothing.
    return children_[IndexOf(child) - 1];
}

void TKVZTreeNode::SetChildren(bool children)
{
    if (!children)
        DeleteChildren();
    shows_children_ = children && Count() == 0;
    Update();
}

TKVZTreeNode* TKVZTreeNode::GetNext() const
{
    return Count() > 0 ? GetFirstChild() : GetNextAfterChildren();
}

TKVZTreeNode* TKVZTreeNode::GetNextVisible() const
{
    return Count() > 0 && Expanded() ? GetFirstChild() : GetNextAfterChildren();
}

TKVZTreeNode* TKVZTreeNode::GetNextAfterChildren() const
{
    // Climbs until some level has a following sibling; top_ ends the climb.
    for (const TKVZTreeNode* node = this; node->parent_; node = node->parent_)
        if (TKVZTreeNode* next = node->parent_->GetNextChild(node))
            return next;
    return nullptr;
}

TKVZTreeNode* TKVZTreeNode::GetPrev() const
{
    TKVZTreeNode* node = parent_->GetPrevChild(this);
    if (!node)
        return Parent();
    // The node just above in the tree is the last one in the branch of the previous sibling, not
    // that sibling itself.
    while (node->Count() > 0)
        node = node->GetLastChild();
    return node;
}

TKVZTreeNode* TKVZTreeNode::GetPrevVisible() const
{
    TKVZTreeNode* node = parent_->GetPrevChild(this);
    if (!node)
        return Parent();
    while (node->Count() > 0 && node->Expanded())
        node = node->GetLastChild();
    return node;
}

TKVZTreeNode* TKVZTreeNode::GetNextSibling() const
{
    TKVZTreeNode* node = GetNext();
    while (node && node->Level() != Level())
        node = node->GetNext();
    return node;
}

TKVZTreeNode* TKVZTreeNode::GetPrevSibling() const
{
    TKVZTreeNode* node = GetPrev();
    while (node && node->Level() != Level())
        node = node->GetPrev();
    return node;
}

void TKVZTreeNode::Delete()
{
    Remove(false);
}

void TKVZTreeNode::DeleteChildren()
{
    // Handlers may take away several children at once, so i can lie past the end by now; the
    // lookup then gives nothing.
    for (int i = Count() - 1; i >= 0; i--)
        if (TKVZTreeNode* child = children_[i])
            child->Remove(true);
}

// Handlers may delete this node too, or any other. Those that run keep its memory.
void TKVZTreeNode::Remove(bool with_siblings)
{
    // Ends a second deletion that a handler starts while the first still runs.
    if (std::exchange(going_, true))
        return;
    // Once the node has left its parent's list, only these locals are used and none of its
    // members.
    TKVZTreeNodes& nodes = *owner_;
    TKVZCustomTreeView& view = View();
    nodes.BeginUpdate();
    DeleteChildren();
    ui::Ref<TKVZTreeNode> const next_focus = view.NodeDeletion(this, with_siblings);
    // Asked after the handlers ran, because they may have moved or removed siblings.
    if (int const index = Index(); index >= 0)
        parent_->children_.Delete(index);
    nodes.RowsChanged();
    view.NodeDeleted(next_focus);
    nodes.EndUpdate();
}

bool TKVZTreeNode::EditText()
{
    return View().EditText(this);
}

void TKVZTreeNode::EndEdit(bool cancel)
{
    View().EndEdit(this, cancel);
}

TKVZCustomTreeView& TKVZTreeNode::View() const
{
    return *owner_->view_;
}

void TKVZTreeNode::Update()
{
    owner_->Update();
}

void TKVZTreeNodes::Assign(const TKVZTreeNodes& other)
{
    std::vector<NodeCopy> copies;
    // Copied before Clear, so assigning a tree to itself keeps its nodes. The first copy is top_
    // and is left out below.
    other.top_.CopyTo(copies, -1);
    Clear();
    AddCopies(&top_, std::span(copies).subspan(1));
}

TKVZTreeNode* TKVZTreeNodes::Add(TKVZTreeNode* sibling, const std::string& text, intptr_t data)
{
    return AddChild(sibling ? sibling->parent_ : &top_, text, data);
}

TKVZTreeNode* TKVZTreeNodes::AddFirst(TKVZTreeNode* sibling, const std::string& text, intptr_t data)
{
    return AddChildFirst(sibling ? sibling->parent_ : &top_, text, data);
}

TKVZTreeNode* TKVZTreeNodes::AddChild(TKVZTreeNode* parent, const std::string& text, intptr_t data)
{
    // Place cuts the index down to the number of children, which means the end.
    return Place(parent ? parent : &top_, std::numeric_limits<int>::max(), text, data);
}

TKVZTreeNode* TKVZTreeNodes::AddChildFirst(TKVZTreeNode* parent, const std::string& text, intptr_t data)
{
    return Place(parent ? parent : &top_, 0, text, data);
}

TKVZTreeNode* TKVZTreeNodes::Insert(TKVZTreeNode* sibling, const std::string& text, intptr_t data)
{
    return sibling ? Place(sibling->parent_, sibling->Index(), text, data) : Add(nullptr, text, data);
}

TKVZTreeNode* TKVZTreeNodes::InsertNode(
    TKVZTreeNode* node, TKVZTreeNode* sibling, const std::string& text, intptr_t data)
{
    if (node) {
        node->SetText(text);
        node->SetData(data);
    }
    return Insert(sibling, text, data);
}

TKVZTreeNode* TKVZTreeNodes::AddNode(
    TKVZTreeNode* node, TKVZTreeNode* relative, const std::string& text, intptr_t data, TKVZNodeAttachMode mode)
{
    if (node) {
        MoveNode(*node, relative, mode);
        return nullptr;
    }
    // In the order of TKVZNodeAttachMode, whose value is the index; both must change together.
    constexpr decltype(&TKVZTreeNodes::Add) kWays[] = {&TKVZTreeNodes::Add, &TKVZTreeNodes::AddFirst,
        &TKVZTreeNodes::AddChild, &TKVZTreeNodes::AddChildFirst, &TKVZTreeNodes::Insert};
    return (this->*kWays[mode])(relative, text, data);
}

// A node can't go below itself.
void TKVZTreeNodes::MoveNode(TKVZTreeNode& node, TKVZTreeNode* relative, TKVZNodeAttachMode mode)
{
    bool const below = mode == namLastChild || mode == namFirstChild;
    TKVZTreeNode* const parent = !relative ? &top_ : below ? relative : relative->parent_;
    // A node can't go before itself, as it has no index once it is taken out.
    bool possible = node.owner_ == this && parent->owner_ == this && (mode != namBefore || relative != &node);
    for (const TKVZTreeNode* above = parent; above; above = above->parent_)
        possible = possible && above != &node && !above->going_;
    if (!possible || node.going_)
        return;
    // Taken out before the new index is found. Moving A before C in A, B, C finds C at 1 and gives
    // B, A, C; the index from before, 2, would put A behind C.
    std::unique_ptr<TKVZTreeNode> moved = node.parent_->children_.Take(node.Index());
    bool const first = mode == namFirstSibling || mode == namFirstChild;
    int const index = first ? 0 : mode == namBefore && relative ? relative->Index() : parent->Count();
    node.parent_ = parent;
    parent->children_.Insert(index, std::move(moved));
    RowsChanged();
    if (TKVZTreeNode* const closed = node.ClosedAbove())
        view_->NodesHidden(closed);
    Update();
}

// Nothing when a handler deletes the node at once.
TKVZTreeNode* TKVZTreeNodes::Place(TKVZTreeNode* parent, int index, const std::string& text, intptr_t data)
{
    BeginUpdate();
    // The constructor is private, so std::make_unique can't call it.
    std::unique_ptr<TKVZTreeNode> made(new TKVZTreeNode(this, parent));
    ui::Ref<TKVZTreeNode> const node = made.get();
    node->values_.text = text;
    node->values_.data = data;
    parent->children_.Insert(std::clamp(index, 0, parent->Count()), std::move(made));
    RowsChanged();
    view_->NodeAdded(node);
    EndUpdate();
    return node;
}

void TKVZTreeNodes::AddCopies(TKVZTreeNode* parent, std::span<const NodeCopy> copies)
{
    BeginUpdate();
    // Levels 0, 1, 1, 0 give {parent, A}, {parent, A, B}, {parent, A, C}, {parent, D}. A level may
    // be at most one deeper than that of the copy before. Where no node was made, the copies below
    // it are left out too.
    std::vector<TKVZTreeNode*> parents{parent}; // on each level; nothing where a handler has deleted it
    for (const NodeCopy& copy : copies) {
        parents.resize(copy.level + 1);
        TKVZTreeNode* const above = parents.back();
        bool const there = above && !above->going_;
        TKVZTreeNode* const node = there ? AddChild(above, copy.values.text, copy.values.data) : nullptr;
        if (node)
            node->Take(copy);
        parents.push_back(node);
    }
    EndUpdate();
}

void TKVZTreeNodes::Clear()
{
    BeginUpdate();
    top_.DeleteChildren();
    EndUpdate();
}

const std::vector<TKVZTreeNode*>& TKVZTreeNodes::Rows() const
{
    // The rows are plain pointers, so whatever adds, removes, moves, expands or collapses nodes
    // has to call RowsChanged.
    if (std::exchange(rows_stale_, false)) {
        rows_.clear();
        for (TKVZTreeNode* node = GetFirstNode(); node; node = node->GetNextVisible()) {
            node->row_ = static_cast<int>(rows_.size());
            rows_.push_back(node);
        }
    }
    return rows_;
}

int TKVZTreeNodes::RowOf(const TKVZTreeNode* node) const
{
    // Rows comes first because it renews row_. A hidden node still has its old row_, so the row
    // must also hold this very node.
    auto const& rows = Rows();
    bool const visible = node && node->row_ < static_cast<int>(rows.size()) && rows[node->row_] == node;
    return visible ? node->row_ : -1;
}

std::vector<uint8_t> TKVZTreeNodes::WriteData() const
{
    std::vector<uint8_t> stream;
    WriteCount(stream, Count());
    // Walks hidden nodes too, each before its children, as the counts written with them require.
    for (TKVZTreeNode* node = GetFirstNode(); node; node = node->GetNext())
        WriteNode(stream, node->values_, node->Count());
    return stream;
}

void TKVZTreeNodes::ReadData(std::span<const uint8_t> data)
{
    // Read in full before the old nodes go. Data too short for the number of roots leaves an empty
    // tree.
    std::vector<NodeCopy> const nodes = ReadNodes(data);
    Clear();
    AddCopies(&top_, nodes);
}

void TKVZTreeNodes::EndUpdate()
{
    EndUpdate_NoRefresh();
    Update();
}

void TKVZTreeNodes::Update()
{
    if (updates_ == 0)
        view_->NodesChanged();
}

}
