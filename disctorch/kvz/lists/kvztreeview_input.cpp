/*
 * Turns presses, pointer moves and keys into changes of focus, selection, open nodes and editing.
 * A press finds its node through GetHit, asks OnChanging and goes on to PressNode; a key finds its
 * target through KeyTarget; both may end in Choose or Toggle. Before that, both take back the mark
 * of a right click and settle the anchor that Shift ranges begin at. Editing by pointer takes a
 * press that arms it and a release that starts edit_timer_.
 */
#include "kvztreeview.h"

#include "platform/ui/control/application.h"
#include "platform/ui/lists/list_keys.h"
#include "platform/ui/widgets/menu.h"

namespace disctorch {
namespace {

constexpr Milliseconds kTipTime = 10000;

}

// Pointer.

void TKVZTreeView::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    // Read before SetFocus, which would make it true for every press. A press that only brings the
    // focus here, or ends an edit, must not arm another edit.
    bool const had_focus = HasFocus() && !IsEditing();
    if (TabStop)
        SetFocus();
    // Stops an edit that the release before had set going. A double click returns before
    // edit_armed_ is set again, so no editor follows it.
    edit_timer_.SetEnabled(false);
    edit_armed_ = false;
    if (button == mbMiddle || Items.Count() == 0)
        return;

    HideRightClicked();
    // Must come before the press moves the focus: the anchor is taken from focused_, and taken
    // later the range would begin at the very node it should end at.
    MoveAnchor(shift);
    Hit const hit = GetHit(x, y);
    if (button == mbLeft && shift.Has(ssDouble)) {
        if (hit.node && hit.node->GetChildren() && hit.part != hpButton)
            Toggle(hit.node);
        OnDblClick(this);
        return;
    }
    if (hit.node) {
        // Arms only on a node that had the focus already, so one click focuses and the next edits.
        // PressNode may move the focus, hence the test up here.
        edit_armed_ = had_focus && hit.node == focused_;
        bool allow = true;
        OnChanging(this, hit.node, allow);
        if (!allow)
            return;
        if (hit.node)
            PressNode(hit, button, shift);
    } else
        BeginAtFirst();
    ScrolledControl::MouseDown(button, shift, x, y);
}

void TKVZTreeView::PressNode(const Hit& hit, TMouseButton button, TShiftState shift)
{
    if (button == mbRight && !RightClickSelect)
        ShowRightClicked(hit.node);
    else if (hit.part == hpButton)
        Toggle(hit.node);
    else {
        Choose(hit.node, shift);
        if (AutoExpand && focused_)
            ScrollTo(focused_, focused_->GetVisibleSubnodesCount());
        if (button == mbLeft && DragMode == dmAutomatic)
            BeginDrag(false, kDragDistance);
    }
}

void TKVZTreeView::ShowRightClicked(TKVZTreeNode* node)
{
    // A node that is selected in earnest must not become right_clicked_, or HideRightClicked would
    // unselect it later.
    if (node == focused_ || node->Selected())
        return;
    Items.BeginUpdate();
    right_clicked_ = node;
    // With MultiSelect the focus can rest on a node that is not selected, as after Ctrl with an
    // arrow key. Remembering this keeps HideRightClicked from selecting it.
    hides_focused_ = focused_ && focused_->Selected();
    if (hides_focused_)
        focused_->SetSelected(false);
    node->SetSelected(true);
    Items.EndUpdate();
}

void TKVZTreeView::HideRightClicked()
{
    Ref<TKVZTreeNode> const node = right_clicked_;
    if (!node)
        return;
    Items.BeginUpdate();
    node->SetSelected(false);
    right_clicked_ = nullptr;
    if (hides_focused_ && focused_)
        focused_->SetSelected(true);
    Items.EndUpdate();
}

void TKVZTreeView::RightClickEnds()
{
    // With PrepareToDrag the mark outlives the release and goes with the next left or right press
    // or key, which call HideRightClicked themselves.
    if (!PrepareToDrag)
        HideRightClicked();
}

void TKVZTreeView::Toggle(TKVZTreeNode* node)
{
    node->SetExpanded(!node->Expanded());
    // Asked anew, because OnExpanding or OnCollapsing can refuse the change.
    if (node->Expanded())
        ScrollTo(node, node->GetVisibleSubnodesCount());
    else if (anchor_ && !MultiSelectStyle.Empty())
        UnselectHidden(node);
}

// A range that is being chosen has nothing in a node that was just closed.
void TKVZTreeView::UnselectHidden(const TKVZTreeNode* node)
{
    Items.BeginUpdate();
    // Everything between the closed node and the next visible one lies inside it. With B and C in
    // A and D after it, closing A unselects B and C and stops at D; when nothing follows, end is
    // null and the walk runs to the last node.
    TKVZTreeNode* const end = node->GetNextVisible();
    for (TKVZTreeNode* hidden = node->GetNext(); hidden && hidden != end; hidden = hidden->GetNext()) {
        hidden->SetSelected(false);
        if (hidden == anchor_)
            anchor_ = const_cast<TKVZTreeNode*>(node);
    }
    Items.EndUpdate();
}

void TKVZTreeView::MouseMove(TShiftState shift, int x, int y)
{
    ScrolledControl::MouseMove(shift, x, y);
    SetHot(GetHit(x, y).node);
    ShowCursor(hot_ ? std::optional(HotCursor) : std::nullopt);
}

void TKVZTreeView::SetHot(TKVZTreeNode* node)
{
    if (node == hot_)
        return;
    hot_ = node;
    if (HotTrack)
        Invalidate();
    if (ToolTips && IsCutOff(node))
        Application().ActivateHint(Screen().CursorPos());
}

void TKVZTreeView::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    Hit const hit = GetHit(x, y);
    if (button == mbLeft && edit_armed_ && !PrepareToDrag && hit.part == hpText && hit.node && hit.node == focused_)
        edit_timer_.SetEnabled(true);
    // EndRightClick may clear right_clicked_, and the node is needed below should a handler open a
    // menu.
    Ref<TKVZTreeNode> const right_clicked = right_clicked_;
    EndRightClick();
    ScrolledControl::MouseUp(button, shift, x, y);
    if (ClientRect().Has({x, y}))
        Click();
    // The handlers may have opened a menu only now.
    if (right_clicked && !right_clicked_ && TPopupMenu::Opened()) {
        // Marks the node again; this time EndRightClick finds the menu open and leaves the mark
        // until it closes.
        ShowRightClicked(right_clicked);
        EndRightClick();
    }
}

// The node stays marked for a menu that is open.
void TKVZTreeView::EndRightClick()
{
    if (TPopupMenu* const menu = TPopupMenu::Opened())
        menu->OnClose.Add({this, &TKVZTreeView::RightClickEnds});
    else
        RightClickEnds();
}

void TKVZTreeView::MouseCancel()
{
    edit_armed_ = false;
    RightClickEnds();
}

void TKVZTreeView::MouseLeave()
{
    ShowCursor();
    hot_ = nullptr;
    ScrolledControl::MouseLeave();
}

void TKVZTreeView::Scrolled()
{
    EndEditing(true);
    hot_ = nullptr;
    // What is seen now may be wider. A thumb that is being dragged stays as long as it is.
    if (v_scroll_->MouseCapture())
        Invalidate();
    else
        Rearrange();
}

bool TKVZTreeView::IsCutOff(TKVZTreeNode* node)
{
    TRect const text = GetTextRect(node);
    TRect const room = ContentRect();
    return !text.Empty() && (text.left < room.left || text.right > room.right);
}

// A text that is cut off shows in full, over itself.
bool TKVZTreeView::HintShow(HintRequest& request)
{
    if (!ToolTips || !IsCutOff(hot_))
        return !Hint.empty() && ScrolledControl::HintShow(request);
    TRect const text = GetTextRect(hot_);
    TRect const room = ContentRect();
    request.text = hot_->Text();
    OnInfoTip(this, hot_, request.text);
    request.place = ClientToScreen({text.left, text.top + (text.Height() - canvas_.TextHeight("")) / 2});
    request.over_text = true;
    request.font = Font;
    request.time = kTipTime;
    request.area = {room.left, text.top, room.right, text.bottom};
    return !request.text.empty();
}

// Keys.

bool TKVZTreeView::UsesKey(TKey key) const
{
    bool const moves = key >= VK_PRIOR && key <= VK_DOWN;
    return Items.Count() > 0 && (moves || key == kEditKey || key == kRefreshKey);
}

void TKVZTreeView::UseKey(TKey key, TShiftState shift)
{
    KeepArranged();
    edit_timer_.SetEnabled(false);
    HideRightClicked();
    MoveAnchor(shift);
    BeginAtFirst();
    if (!focused_)
        return;
    // Left closes an open node and Right opens a closed one that has children. Otherwise KeyTarget
    // takes over: Left goes to the parent, Right to the first child of a node already open.
    bool const opens = focused_->GetChildren() && key == (focused_->Expanded() ? VK_LEFT : VK_RIGHT);
    if (key == kRefreshKey)
        Rearrange();
    else if (key == kEditKey)
        EditText(focused_);
    else if (opens)
        Toggle(focused_);
    else if (Ref<TKVZTreeNode> const target = KeyTarget(key); target && target != focused_) {
        if (MultiSelect && shift.Has(ssCtrl) && !shift.Has(ssShift))
            MoveFocus(target);
        else
            Choose(target, shift);
        ScrollTo(target, AutoExpand && target ? target->GetVisibleSubnodesCount() : 0);
    }
}

// Where a key leads from the focused node; nothing when it leads nowhere.
TKVZTreeNode* TKVZTreeView::KeyTarget(TKey key) const
{
    if (key == VK_LEFT)
        return focused_->Parent();
    if (key == VK_RIGHT)
        return focused_->GetFirstChild();
    auto const& rows = Items.Rows();
    int const page = ContentRect().Height() / row_height_;
    auto const row = ItemForKey(key, Items.RowOf(focused_), static_cast<int>(rows.size()), {.line = 1, .page = page});
    return row ? rows[*row] : nullptr;
}

void TKVZTreeView::KeyUp(TKey& key, TShiftState shift)
{
    if (key == VK_SHIFT)
        anchor_ = nullptr;
    ScrolledControl::KeyUp(key, shift);
}

void TKVZTreeView::ClearShiftFlags()
{
    EndEditing(true);
    anchor_ = nullptr;
}

void TKVZTreeView::MoveAnchor(TShiftState shift)
{
    // While Shift stays down the anchor stays too, so each further range begins at the same node.
    // Without Shift it is dropped here as well as in KeyUp, whose event may go to another control.
    if (!shift.Has(ssShift))
        anchor_ = nullptr;
    else if (!anchor_)
        anchor_ = focused_;
}

// Once somebody comes, the first node is where keys and ranges begin.
void TKVZTreeView::BeginAtFirst()
{
    if (!focused_ && Items.Count() > 0)
        Choose(Items[0], {});
}

// Editing.

bool TKVZTreeView::EditText(TKVZTreeNode* node)
{
    edit_timer_.SetEnabled(false);
    if (!node || ReadOnly || IsEditing())
        return false;
    bool allow = true;
    OnEditStart(this, node, allow);
    if (!allow || Items.RowOf(node) < 0)
        return false;

    // First the scrolling, as Scrolled ends an edit that is already open.
    ScrollTo(node);
    BeginEditing(*node, false);
    return true;
}

// It grows with the text as far as there is room.
TRect TKVZTreeView::EditorPlace(TKVZTreeNode& node, const std::string& text)
{
    TRect place = GetTextRect(&node);
    place.right = std::min(place.left + canvas_.TextWidth(text + "W"), ContentRect().right - 4);
    return place;
}

}
