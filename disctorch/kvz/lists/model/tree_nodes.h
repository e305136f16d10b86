#pragma once
// The nodes of a tree view. A node is visible when it is a root or all nodes above it are expanded.

#include "node_stream.h"
#include "ordered_items.h"

namespace disctorch {

class TKVZTreeNode;
class TKVZTreeNodes;

// What the nodes tell their tree view and ask it.
class TKVZCustomTreeView {
public:
    virtual void NodesChanged() = 0; // something looks different
    virtual void NodeSelected(TKVZTreeNode* node) = 0; // or no longer
    virtual void NodeFocused(TKVZTreeNode* node) = 0; // or no longer
    virtual void NodeAdded(TKVZTreeNode* node) = 0;
    virtual void NodeCollapsing(TKVZTreeNode* node, bool& allow) = 0;
    virtual void NodeCollapsed(TKVZTreeNode* node) = 0;
    virtual void NodesHidden(TKVZTreeNode* closed) = 0; // some of those below it were seen until now
    virtual void NodeExpanding(TKVZTreeNode* node, bool& allow) = 0;
    virtual void NodeExpanded(TKVZTreeNode* node) = 0;
    // The node is about to go, alone or with all children of its parent. Answers which one is to be focused then.
    virtual TKVZTreeNode* NodeDeletion(TKVZTreeNode* node, bool with_siblings) = 0;
    virtual void NodeDeleted(TKVZTreeNode* next_focus) = 0;

    virtual bool EditText(TKVZTreeNode* node) = 0;
    virtual void EndEdit(TKVZTreeNode* node, bool cancel) = 0;
    virtual void SetFocusedItem(TKVZTreeNode* node) = 0;

protected:
    ~TKVZCustomTreeView() = default;
};

// Where a node goes, seen from another one.
enum TKVZNodeAttachMode { namLastSibling, namFirstSibling, namLastChild, namFirstChild, namBefore };

class TKVZTreeNode : public OrderedItem {
public:
    // Copies the other's values and all that is below it.
    void Assign(const TKVZTreeNode& other);

    const std::string& Text() const { return values_.text; }
    void SetText(const std::string& text) { Change(values_.text, text); }
    intptr_t Data() const { return values_.data; }
    void SetData(intptr_t data) { Change(values_.data, data); }
    int ImageIndex() const { return values_.image_index; }
    void SetImageIndex(int index) { Change(values_.image_index, index); }
    int SelectedIndex() const { return values_.selected_index; }
    void SetSelectedIndex(int index) { Change(values_.selected_index, index); }
    int StateIndex() const { return values_.state_index; }
    void SetStateIndex(int index) { Change(values_.state_index, index); }
    bool Selected() const { return values_.selected; }
    void SetSelected(bool selected);
    bool Focused() const { return values_.focused; }
    void SetFocused(bool focused);

    // Expanding. The view may refuse.
    bool Expanded() const { return values_.expanded; }
    void SetExpanded(bool expanded);
    void Expand(bool recursive); // also all nodes above
    void Collapse(bool recursive) { ExpandItem(false, recursive); }
    void ExpandItem(bool expand, bool recursive);
    void MakeVisible();
    bool IsNodeVisible() const { return !ClosedAbove(); }
    int GetVisibleSubnodesCount() const; // as if it were expanded and visible itself

    // Family.
    TKVZTreeNodes& Owner() const { return *owner_; }
    TKVZTreeNode* Parent() const; // nothing for a root
    bool HasAsParent(const TKVZTreeNode* node) const { return node && Parent() == node; }
    int Level() const; // 0 for a root
    int Index() const; // among its siblings
    bool IsFirstNode() const; // of the whole tree
    void Move(int index);
    bool IsEqual(const TKVZTreeNode* node) const { return node == this; }
    int Count() const { return children_.Count(); }
    TKVZTreeNode* operator[](int index) const { return children_[index]; } // nothing for an index out of range
    void SetItem(int index, const TKVZTreeNode& value); // the child becomes a copy of it; nothing out of range
    int IndexOf(const TKVZTreeNode* child) const { return children_.IndexOf(child); }
    TKVZTreeNode* GetFirstChild() const { return children_[0]; }
    TKVZTreeNode* GetLastChild() const { return children_[Count() - 1]; }
    TKVZTreeNode* GetNextChild(const TKVZTreeNode* child) const;
    TKVZTreeNode* GetPrevChild(const TKVZTreeNode* child) const;
    // True also for a node that only shows as having children, because they are to be added when it expands.
    bool GetChildren() const { return Count() > 0 || shows_children_; }
    void SetChildren(bool children);

    // From top to bottom through the whole tree; nothing at its ends.
    TKVZTreeNode* GetNext() const;
    TKVZTreeNode* GetPrev() const;
    TKVZTreeNode* GetNextVisible() const;
    TKVZTreeNode* GetPrevVisible() const;
    // The next one of the same level, also under another parent.
    TKVZTreeNode* GetNextSibling() const;
    TKVZTreeNode* GetPrevSibling() const;

    void Delete();
    void DeleteChildren();

    bool EditText();
    void EndEdit(bool cancel);

private:
    friend TKVZTreeNodes;
    TKVZTreeNode(TKVZTreeNodes* owner, TKVZTreeNode* parent) : owner_(owner), parent_(parent) { }
    TKVZCustomTreeView& View() const;
    TKVZTreeNode* ClosedAbove() const; // the highest one; nothing for a visible node
    TKVZTreeNode* GetNextAfterChildren() const;
    void CopyTo(std::vector<NodeCopy>& copies, int level) const;
    void Take(const NodeCopy& copy);
    void Remove(bool with_siblings);
    void Update();
    template <class Value>
    void Change(Value& value, const Value& other)
    {
        value = other;
        Update();
    }

    TKVZTreeNodes* const owner_;
    TKVZTreeNode* parent_; // the roots lie in a node that is never shown
    OrderedItems<TKVZTreeNode> children_;
    NodeValues values_;
    bool shows_children_ = false;
    bool going_ = false;
    int row_ = 0;
};

class TKVZTreeNodes {
public:
    explicit TKVZTreeNodes(TKVZCustomTreeView* view) : view_(view), top_(this, nullptr)
    {
        top_.values_.expanded = true;
    }
    TKVZTreeNodes(const TKVZTreeNodes&) = delete;
    void operator=(const TKVZTreeNodes&) = delete;
    void Assign(const TKVZTreeNodes& other);

    // The roots.
    int Count() const { return top_.Count(); }
    TKVZTreeNode* operator[](int index) const { return top_[index]; }
    TKVZTreeNode* GetFirstNode() const { return top_[0]; }
    void SetNodeFromIndex(int index, const TKVZTreeNode& value) { top_.SetItem(index, value); }

    // Each returns the new node. Beside no sibling and below no parent means among the roots.
    TKVZTreeNode* Add(TKVZTreeNode* sibling, const std::string& text, intptr_t data = 0);
    TKVZTreeNode* AddFirst(TKVZTreeNode* sibling, const std::string& text, intptr_t data = 0);
    TKVZTreeNode* AddChild(TKVZTreeNode* parent, const std::string& text, intptr_t data = 0);
    TKVZTreeNode* AddChildFirst(TKVZTreeNode* parent, const std::string& text, intptr_t data = 0);
    TKVZTreeNode* Insert(TKVZTreeNode* sibling, const std::string& text, intptr_t data = 0); // before it
    // The same, and gives a node that exists the text and the data too.
    TKVZTreeNode* InsertNode(TKVZTreeNode* node, TKVZTreeNode* sibling, const std::string& text, intptr_t data);
    // Without a node it makes one there. One that exists moves there with all that is below it, and keeps its text and
    // its data; then nothing is returned.
    TKVZTreeNode* AddNode(
        TKVZTreeNode* node, TKVZTreeNode* relative, const std::string& text, intptr_t data, TKVZNodeAttachMode mode);
    void Clear();

    // The visible nodes from top to bottom.
    const std::vector<TKVZTreeNode*>& Rows() const;
    int RowOf(const TKVZTreeNode* node) const; // -1 for a hidden one

    // Sorts the children of one node, or the roots, or every level.
    template <class Function>
    void SortLevel(TKVZTreeNode* parent, Function belongs_after)
    {
        (parent ? parent : &top_)->children_.Sort(belongs_after);
        RowsChanged();
    }
    template <class Function>
    void Sort(Function belongs_after)
    {
        SortLevel(nullptr, belongs_after);
        for (TKVZTreeNode* node = GetFirstNode(); node; node = node->GetNext())
            SortLevel(node, belongs_after);
    }

    // The form in which trees are stored. From a damaged one the nodes before the damage are read.
    std::vector<uint8_t> WriteData() const;
    void ReadData(std::span<const uint8_t> data);

    void BeginUpdate() { updates_++; }
    void EndUpdate();
    void EndUpdate_NoRefresh() { updates_ = std::max(updates_ - 1, 0); }
    void Update();

private:
    friend TKVZTreeNode;
    void MoveNode(TKVZTreeNode& node, TKVZTreeNode* relative, TKVZNodeAttachMode mode);
    TKVZTreeNode* Place(TKVZTreeNode* parent, int index, const std::string& text, intptr_t data);
    void AddCopies(TKVZTreeNode* parent, std::span<const NodeCopy> copies);
    void RowsChanged() { rows_stale_ = true; }

    TKVZCustomTreeView* const view_;
    TKVZTreeNode top_;
    int updates_ = 0;
    mutable std::vector<TKVZTreeNode*> rows_;
    mutable bool rows_stale_ = false;
};

}
