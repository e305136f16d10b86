/*
 * Gives tests one way to count, insert and remove the items of very different controls. ItemsOf
 * finds the class of the control and passes its collection to Texts, Rows, Nodes or Pages, which
 * wrap it into a count and two functions. The count is that of the moment of the call and does not
 * follow later changes. The functions refer to the control's own collection, so they may be called
 * only while the control lives.
 */
#include "items.h"

#include "disctorch/kvz/fields/kvzcombobox.h"
#include "disctorch/kvz/lists/kvzchecklistbox.h"
#include "disctorch/kvz/lists/kvzlistview.h"
#include "disctorch/kvz/lists/kvztreeview.h"
#include "disctorch/kvz/lists/tabs/kvztabcontrol.h"
#include "pictoreel/storyboard/browser/list_viewer.h"
#include "pictoreel/storyboard/strip/storyboard.h"
#include "platform/ui/pack/controls/skin_combo_box.h"
#include "platform/ui/pack/controls/skin_list_view.h"
#include "platform/ui/widgets/page_control.h"

namespace ui {
namespace {

constexpr auto kText = "One more";

ItemsOfControl Texts(auto& texts)
{
    // Capturing a reference parameter by reference binds to the list itself, so the functions stay
    // usable after this one returns.
    return {texts.Count(), [&](int index) { texts.Insert(index, kText); }, [&](int index) { texts.Delete(index); }};
}

void SetCaption(TListItem& row)
{
    row.Caption = kText;
}

// Rows calls the same name for both kinds of row, and the type of the row chooses between the
// field and the setter.
void SetCaption(disctorch::TKVZListItem& row)
{
    row.SetCaption(kText);
}

ItemsOfControl Rows(auto& rows)
{
    auto const insert = [&](int index) {
        // Insert may return null, and then there is nothing to name.
        if (auto* const row = rows.Insert(index))
            SetCaption(*row);
    };
    return {rows.Count(), insert, [&](int index) { rows.Delete(index); }};
}

// Nodes count from top to bottom, whatever they are below.
ItemsOfControl Nodes(disctorch::TKVZTreeNodes& nodes)
{
    // Reads the rows anew at each call, since inserting and deleting change them. An index equal
    // to their number gives null, which is how a node is added to an empty tree or at the end.
    auto const at = [&](int index) { return index < std::ssize(nodes.Rows()) ? nodes.Rows()[index] : nullptr; };
    auto const insert = [=, &nodes](int index) {
        // Odd indexes add a child to the node found there, so that the tree also grows in depth.
        if (index % 2)
            nodes.AddChild(at(index), kText);
        else
            nodes.Insert(at(index), kText);
    };
    // Unlike insert, this needs an index below the current number of rows, as the node is used
    // without a check for null.
    return {static_cast<int>(nodes.Rows().size()), insert, [=](int index) { at(index)->Delete(); }};
}

template <class Page>
ItemsOfControl Pages(auto& control)
{
    // The index is ignored: the page joins the control through SetParent. It gets the same owner
    // as the control, so it is found among that owner's components and deleted with it.
    auto const insert = [&](int) {
        auto* const page = new Page(control.Owner());
        page->Caption = kText;
        page->SetParent(&control);
    };
    return {static_cast<int>(control.Pages().size()), insert, [&](int index) { delete control.Pages()[index]; }};
}

}

ItemsOfControl ItemsOf(TControl& control)
{
    if (auto* const box = dynamic_cast<TspSkinCustomComboBox*>(&control))
        return Texts(box->Items);
    if (auto* const box = dynamic_cast<disctorch::TKVZComboBox*>(&control))
        return Texts(box->Items);
    if (auto* const box = dynamic_cast<disctorch::TKVZCheckListBox*>(&control))
        return Texts(box->Items);
    if (auto* const tabs = dynamic_cast<disctorch::TKVZTabSet*>(&control))
        return Texts(tabs->Tabs);
    if (auto* const list = dynamic_cast<disctorch::TKVZListView*>(&control))
        return Rows(list->Items);
    if (auto* const list = dynamic_cast<TspSkinCustomListView*>(&control))
        return Rows(list->Items);
    if (auto* const tree = dynamic_cast<disctorch::TKVZTreeView*>(&control))
        return Nodes(tree->Items);
    if (auto* const pages = dynamic_cast<TPageControl*>(&control))
        return Pages<TTabSheet>(*pages);
    if (auto* const pages = dynamic_cast<disctorch::TKVZTabControl*>(&control))
        return Pages<disctorch::TKVZPage>(*pages);
    // Here the pointer is copied into the functions, because the local variable ends with the
    // return.
    if (auto* const list = dynamic_cast<pictoreel::TKVZListViewer*>(&control))
        return {list->Count(), [=](int index) { list->Insert(index); }, [=](int index) { list->Delete(index); }};
    if (auto* const board = dynamic_cast<pictoreel::StoryBoard*>(&control))
        return {board->GetCount(), [=](int index) { board->Insert(index); }, [=](int index) { board->Delete(index); }};
    // Count 0 and two empty functions; callers have to test insert before they call it.
    return {};
}

}
