#pragma once

#include "scrolled_control.h"

#include "disctorch/kvz/lists/model/sorting.h"
#include "disctorch/kvz/lists/model/tree_nodes.h"
#include "platform/ui/lists/edits_items.h"

namespace disctorch {

// What a range chosen with Shift leaves out: what is hidden in collapsed nodes, and what has another parent.
enum TKVZMultiSelectStyles { sVisibleOnly, sSiblingOnly };

// Nodes below one another that show or hide their own. Painting and moving through them cost what is seen, however many
// there are. Without MultiSelect the focused node is the selected one.
class TKVZTreeView : public EditsItems<TKVZTreeNode, ScrolledControl>, private TKVZCustomTreeView {
public:
    explicit TKVZTreeView(TComponent* owner);

    TKVZTreeNodes Items{this};

    // Look.
    Property<bool> ShowButtons{this, true};
    Property<bool> ShowLines{this, true};
    Property<bool> ShowRoot{this, true, &TKVZTreeView::Rearrange}; // lines and room for buttons before the roots
    Property<int> Indent{this, 16, &TKVZTreeView::IndentChanged}; // 16 to 100
    Property<bool> HideSelection{this, true};
    Property<bool> RowSelect{this, false}; // while no lines are shown
    Property<bool> HotTrack{this, false};
    Property<TFont> HotFont{this, {}};
    TCursor HotCursor = crDefault; // over nodes
    void SetImages(TImageList* images) { ScrolledControl::SetImages(images_, images); }
    // A mask's blue says how much of the picture shows.
    void SetMaskImages(TImageList* images) { ScrolledControl::SetImages(masks_, images); }

    // Behaviour.
    Property<bool> AutoExpand{
        this, false, &TKVZTreeView::AutoExpandChanged}; // only the way to the focused node is open
    bool MultiSelect = false;
    Set<TKVZMultiSelectStyles> MultiSelectStyle;
    // Else the node only shows selected until the release, or while the menu is open, and the selection stays.
    bool RightClickSelect = false;
    bool ReadOnly = false;
    bool ToolTips = true; // show texts that are cut off
    bool PrepareToDrag = false; // releases begin no editing, and a node clicked with the right button stays selected
    TDragMode DragMode = dmManual; // only nodes are dragged, so the tree begins it itself
    int ChangeDelay() const { return change_delay_; }
    void SetChangeDelay(int milliseconds); // before OnChange; at most 1000

    // New nodes are put in their place before anything is shown, all at once.
    TKVZSortType SortType() const { return sort_type_; }
    void SetSortType(TKVZSortType type);
    void SetSortTypeWithoutSort(TKVZSortType type) { sort_type_ = type; }
    void SortNodes();

    // Focus and selection.
    TKVZTreeNode* FocusedItem() const { return focused_; }
    void SetFocusedItem(TKVZTreeNode* node) override;
    TKVZTreeNode* GetSelected() const { return selected_.empty() ? nullptr : selected_.front(); }
    const std::vector<TKVZTreeNode*>& GetSelectedNodes() const { return selected_; } // the first selected comes first
    void SetSelected(TKVZTreeNode* node); // none: nothing is selected any longer
    void Select(const std::vector<TKVZTreeNode*>& nodes); // and no others
    void UnselectAll() { Select({}); }
    void ClearShiftFlags(); // ends what a press or a held Shift has begun, and an edit
    void FullExpand() { ExpandAll(true); }
    void FullCollapse() { ExpandAll(false); }

    // Places.
    enum HitPart { hpButton, hpImage, hpText };
    struct Hit {
        Ref<TKVZTreeNode> node;
        HitPart part = hpImage;
    };
    Hit GetHit(int x, int y);
    TKVZTreeNode* GetNodeAt(int x, int y) { return GetHit(x, y).node; }
    TRect GetTextRect(TKVZTreeNode* node); // empty for a hidden node
    void ScrollTo(TKVZTreeNode* node);

    using NodeEvent = Event<TKVZTreeNode*>;
    NodeEvent OnAddition, OnDeletion;
    NodeEvent OnChange; // another node has the focus
    Event<TKVZTreeNode*, bool&> OnChanging; // a press on a node; refused, it does nothing
    Event<TKVZTreeNode*, bool> OnSelectItem; // selected or no longer
    NodeEvent OnCollapsed, OnExpanded;
    Event<TKVZTreeNode*, bool&> OnCollapsing, OnExpanding;
    TKVZCompareEvent<TKVZTreeNode> OnCompare;
    Event<TKVZTreeNode*, std::string&> OnInfoTip; // an empty text shows none

    // Drawing. The canvas counts from the top left of the place where nodes lie.
    NodeEvent OnGetImageIndex, OnGetSelectedIndex; // the last moment to set it
    // They may draw themselves and clear default_draw.
    Event<TCanvas&, const TRect&, bool&> OnCustomDraw;
    Event<TCanvas&, TKVZTreeNode*, const TRect&, bool&> OnCustomDrawItem;

    using TControl::SetBounds;
    void SetBounds(int left, int top, int width, int height) override;
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override;
    void MouseLeave() override;
    bool HintShow(HintRequest& request) override;
    void KeyUp(TKey& key, TShiftState shift) override;

protected:
    ScrollRanges Arrange(const TRect& room) override;
    void Arranged() override { PlaceEditor(); }
    void Scrolled() override;
    TSize WheelStep() const override { return {5, row_height_}; }
    bool UsesKey(TKey key) const override;
    void UseKey(TKey key, TShiftState shift) override;
    void Paint() override;
    void Resize() override;
    void FontChanged() override { Rearrange(); }

    std::string ElementName() const override { return "TKVZTreeView"; }
    int FirstFramePicture() const override { return Element()->GetPictures().HasMasks() ? 4 : 2; }
    void SkinChanged() override;

private:
    // Where the parts of a node lie in its row.
    struct Parts {
        TRect button;
        TRect image;
        TRect text;
    };

    // What the nodes tell.
    void NodesChanged() override { Rearrange(); }
    void NodeSelected(TKVZTreeNode* node) override;
    void NodeFocused(TKVZTreeNode* node) override;
    void NodeAdded(TKVZTreeNode* node) override;
    void NodeCollapsing(TKVZTreeNode* node, bool& allow) override { OnCollapsing(this, node, allow); }
    void NodeCollapsed(TKVZTreeNode* node) override { OnCollapsed(this, node); }
    void NodesHidden(TKVZTreeNode* closed) override;
    void NodeExpanding(TKVZTreeNode* node, bool& allow) override { OnExpanding(this, node, allow); }
    void NodeExpanded(TKVZTreeNode* node) override { OnExpanded(this, node); }
    TKVZTreeNode* NodeDeletion(TKVZTreeNode* node, bool with_siblings) override;
    void NodeDeleted(TKVZTreeNode* next_focus) override { SetFocusedItem(next_focus); }
    bool EditText(TKVZTreeNode* node) override;
    void EndEdit(TKVZTreeNode*, bool cancel) override { EndEditing(!cancel); }

    void IndentChanged();
    void AutoExpandChanged();
    void TellChange(TComponent*);
    void SortAdded();
    void PutInPlace(Ref<TKVZTreeNode> node);
    bool BelongsAfter(TKVZTreeNode* first, TKVZTreeNode* second);

    // Focus and selection.
    void MoveFocus(TKVZTreeNode* node);
    void OpenOnly(TKVZTreeNode* old, TKVZTreeNode* node);
    void ExpandAll(bool expand);
    void Choose(TKVZTreeNode* node, TShiftState shift);
    std::vector<TKVZTreeNode*> RangeTo(TKVZTreeNode* node) const;
    void MoveAnchor(TShiftState shift);
    void BeginAtFirst();
    void Toggle(TKVZTreeNode* node);
    void UnselectHidden(const TKVZTreeNode* node);
    TKVZTreeNode* KeyTarget(TKey key) const;
    void ScrollTo(TKVZTreeNode* node, int rows_below);

    // Pointer.
    void PressNode(const Hit& hit, TMouseButton button, TShiftState shift);
    void ShowRightClicked(TKVZTreeNode* node);
    void HideRightClicked();
    void EndRightClick();
    void RightClickEnds();
    void SetHot(TKVZTreeNode* node);
    bool IsCutOff(TKVZTreeNode* node);

    // Layout.
    TPoint FirstRow() const; // where it lies in the control
    int ImageOf(const TKVZTreeNode& node) const;
    int LevelLeft(int level) const; // from the left of the row
    Parts PartsOf(const TKVZTreeNode& node, TPoint row) const;
    bool SelectsRows() const { return RowSelect && !ShowLines; }

    // Painting.
    void PaintNodes(const TRect& room);
    void PaintLines(TPoint first_row, int begin, int end);
    void PaintNode(TKVZTreeNode& node, TPoint row);
    void PaintButton(const TRect& place, bool expanded);
    TColor DotColor() const;

    // Editing.
    void StartEditing(TComponent*) { EditText(focused_); }
    std::string EditedText(const TKVZTreeNode& node) const override { return node.Text(); }
    void SetEditedText(TKVZTreeNode& node, const std::string& text) override { node.SetText(text); }
    TRect EditorPlace(TKVZTreeNode& node, const std::string& text) override;

    Ref<TImageList> images_, masks_;
    int row_height_ = 16;
    TKVZSortType sort_type_ = sNone;
    std::vector<Ref<TKVZTreeNode>> unsorted_; // parents of new nodes

    Ref<TKVZTreeNode> focused_;
    std::vector<TKVZTreeNode*> selected_;
    Ref<TKVZTreeNode> anchor_; // where a range begins while Shift is held
    Ref<TKVZTreeNode> hot_;
    Ref<TKVZTreeNode> right_clicked_; // shows selected
    bool hides_focused_ = false; // which would be selected meanwhile

    int change_delay_ = 0;
    Ref<TKVZTreeNode> changed_;
    TTimer change_timer_{this};

    bool edit_armed_ = false;
    TTimer edit_timer_{this};
};

}
