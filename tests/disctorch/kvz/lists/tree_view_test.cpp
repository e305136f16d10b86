/*
 * Works a tree view on a form as a person would, with clicks, keys and the wheel, mixed with
 * changes made by the program. The fixture fills the tree before each test and finds nodes by
 * their text; the tests then compare the texts of the focused and selected nodes. Delays are
 * passed by advancing the clock instead of waiting. The last two tests run long mixed series of
 * actions, one checking the marks of all nodes after each step, the other letting handlers delete
 * nodes or the tree.
 */
#include "../../../platform/ui/control/desk.h"
#include "disctorch/kvz/lists/kvztreeview.h"
#include "platform/ui/widgets/menu.h"

#include <functional>
#include <random>

namespace disctorch {
namespace {

using namespace ui;
using testing::ElementsAre;
using testing::IsEmpty;

// a to e with three nodes each, of which those of b are shown: a b b1 b2 b3 c d e.
class TreeViewTest : public Desk {
protected:
    TreeViewTest()
    {
        Fill();
        Application().ProcessMessages();
    }

    void Fill()
    {
        for (char letter = 'a'; letter <= 'e'; letter++) {
            TKVZTreeNode* const root = tree->Items.Add(nullptr, std::string(1, letter));
            for (const char* number : {"1", "2", "3"})
                tree->Items.AddChild(root, root->Text() + number);
        }
        At("b")->Expand(false);
    }

    // Gives the first node in tree order with this text, or null if there is none. It finds nodes
    // below closed ones too.
    TKVZTreeNode* At(const std::string& text)
    {
        TKVZTreeNode* node = tree->Items.GetFirstNode();
        while (node && node->Text() != text)
            node = node->GetNext();
        return node;
    }
    Person::Spot Text(const std::string& text) { return {tree, tree->GetTextRect(At(text)).Centre()}; }
    Person::Spot Button(const std::string& text)
    {
        // The button lies to the left of the text, at a fixed distance from its upper left corner.
        return {tree, tree->GetTextRect(At(text)).TopLeft() + TPoint{-13, 8}};
    }
    void Click(const std::string& text, TShiftState holding = {})
    {
        // The modifiers hold for this one click and are cleared after it, so that later clicks are
        // plain again.
        person.holding = holding;
        person.Click(Text(text));
        person.holding = {};
    }
    // Keeps the order of GetSelectedNodes, which need not be that of the tree. Each text is
    // followed by a space, also the last.
    std::string Selected()
    {
        std::string texts;
        for (const TKVZTreeNode* node : tree->GetSelectedNodes())
            texts += node->Text() + " ";
        return texts;
    }
    std::string Focused() { return tree->FocusedItem() ? tree->FocusedItem()->Text() : ""; }

    TKVZTreeView* const tree = Add<TKVZTreeView>(&form, {0, 0, 200, 200});
};

TEST_F(TreeViewTest, TheFocusStaysInSightWhenItsNodeMoves)
{
    // A focused node that lands below a closed one hands the focus to the nearest node shown above
    // it: b2 goes below d, which is closed, so d gets it. Below b, which is open, a keeps the
    // focus.
    struct {
        const char* focused;
        const char* moved;
        TKVZNodeAttachMode mode;
        const char* to;
        const char* expected;
    } const cases[] = {
        {"b2", "b2", namLastChild, "d", "d"},
        {"b3", "b", namFirstChild, "c", "c"},
        {"a", "a", namBefore, "d2", "d"},
        {"a", "a", namFirstChild, "b", "a"},
        {"a", "c", namFirstChild, "d", "a"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.moved);
        tree->Items.Clear();
        Fill();
        tree->SetFocus();
        tree->SetFocusedItem(At(c.focused));
        tree->Items.AddNode(At(c.moved), At(c.to), "", 0, c.mode);
        EXPECT_EQ(Focused(), c.expected);
        EXPECT_EQ(Selected(), c.expected + std::string(" "));
        std::string const before = Focused();
        // The focus must also be a row from which the keys can go on.
        person.Key(VK_DOWN);
        EXPECT_NE(Focused(), before);
    }
}

TEST_F(TreeViewTest, AFocusedNodeKeepsItsMarksWhenItBecomesACopy)
{
    Click("c");
    // The node at 2 takes the content of a but remains the same node with its own marks, so the
    // selection now reads a.
    tree->Items.SetNodeFromIndex(2, *At("a"));
    EXPECT_EQ(tree->FocusedItem(), tree->Items[2]);
    EXPECT_TRUE(tree->Items[2]->Focused());
    EXPECT_TRUE(tree->Items[2]->Selected());
    EXPECT_EQ(Selected(), "a ");
    // Here the source has the focus itself. Its marks go over to the copy, and as only one node
    // can have the focus, the source loses them.
    tree->Items.SetNodeFromIndex(4, *tree->Items[2]);
    EXPECT_EQ(tree->FocusedItem(), tree->Items[4]);
    EXPECT_FALSE(tree->Items[2]->Focused());
    EXPECT_FALSE(tree->Items[2]->Selected());
}

TEST_F(TreeViewTest, KeysWalkThroughWhatIsShown)
{
    // Right opens a closed node first and enters it only when pressed again; Left goes to the
    // parent, then closes it, then does nothing on a closed root. All rows fit into the window, so
    // Page Down goes from b to the last one, e.
    struct {
        TKey key;
        std::string focused;
    } const steps[] = {{VK_DOWN, "b"}, {VK_RIGHT, "b1"}, {VK_UP, "b"}, {VK_NEXT, "e"}, {VK_RIGHT, "e"},
        {VK_RIGHT, "e1"}, {VK_END, "e3"}, {VK_DOWN, "e3"}, {VK_LEFT, "e"}, {VK_LEFT, "e"}, {VK_LEFT, "e"},
        {VK_PRIOR, "a"}, {VK_UP, "a"}, {VK_END, "e"}, {VK_HOME, "a"}};
    tree->SetFocus();
    for (auto& step : steps) {
        person.Key(step.key);
        EXPECT_EQ(Focused(), step.focused) << step.key;
        EXPECT_EQ(Selected(), step.focused + " ");
    }
}

TEST_F(TreeViewTest, ClicksSelectAsTheModifiersSay)
{
    tree->MultiSelect = true;
    // Each step starts from the selection of the one before. A range runs from the node focused
    // last: in the third step from e back to b3. Without sVisibleOnly it includes nodes below
    // closed ones, such as c1. A plain click on a selected node keeps the others selected, one on
    // another node drops them.
    struct {
        std::string node;
        TShiftState holding;
        Set<TKVZMultiSelectStyles> style;
        std::string selected;
    } const steps[] = {
        {"c", {}, {}, "c "},
        {"e", {ssShift}, {}, "c c1 c2 c3 d d1 d2 d3 e "},
        {"b3", {ssShift}, {sVisibleOnly}, "b3 c d e "},
        {"a", {ssCtrl}, {}, "b3 c d e a "},
        {"d", {}, {}, "b3 c d e a "},
        {"b1", {}, {}, "b1 "},
        {"c", {ssShift}, {sVisibleOnly}, "b1 b2 b3 c "},
        {"b2", {ssCtrl}, {}, "b1 b3 c "},
    };
    for (auto& step : steps) {
        tree->MultiSelectStyle = step.style;
        Click(step.node, step.holding);
        EXPECT_EQ(Selected(), step.selected) << step.node;
        // The clicked node gets the focus even when Ctrl takes it out of the selection.
        EXPECT_EQ(Focused(), step.node);
        person.Key(VK_SHIFT);
    }
    Click("e");
    // Of the range from e up to b1 only the siblings of b1 are kept.
    tree->MultiSelectStyle = {sSiblingOnly};
    Click("b1", {ssShift});
    EXPECT_EQ(Selected(), "b1 b2 b3 ");
    // Ctrl with an arrow moves the focus alone and leaves the selection as it is.
    person.Key(VK_DOWN, {ssCtrl});
    EXPECT_EQ(Focused(), "b2");
    EXPECT_EQ(Selected(), "b1 b2 b3 ");
}

TEST_F(TreeViewTest, ButtonsAndDoubleClicksOpenNodes)
{
    person.Click(Button("b"));
    EXPECT_FALSE(At("b")->Expanded());
    // A press on the button opens or closes a node without giving it the focus.
    EXPECT_EQ(Focused(), "");
    person.DoubleClick(Text("d"));
    EXPECT_TRUE(At("d")->Expanded());
    tree->SetFocusedItem(At("d2"));
    person.Click(Button("d"));
    // d2 had the focus and is hidden now, so d takes it.
    EXPECT_EQ(Focused(), "d");

    tree->OnExpanding = [](auto, auto, bool& allow) { allow = false; };
    person.Click(Button("d"));
    EXPECT_FALSE(At("d")->Expanded());
}

TEST_F(TreeViewTest, AutoExpandKeepsOnlyOneWayOpen)
{
    tree->AutoExpand = true;
    Click("c");
    EXPECT_TRUE(At("c")->Expanded());
    Click("c2");
    // Closing c hides c2, which has the focus until then; that must not draw the focus to c
    // instead of d.
    Click("d");
    EXPECT_FALSE(At("c")->Expanded());
    EXPECT_TRUE(At("d")->Expanded());
    EXPECT_EQ(Focused(), "d");
}

TEST_F(TreeViewTest, WhatOpensIsScrolledIntoViewButNeverPastItsNode)
{
    tree->SetHeight(100);
    tree->SetFocus();
    person.Key(VK_END);
    person.Key(VK_RIGHT);
    // Opening e at the lower edge scrolls its children into view, above the border of a window 100
    // high.
    EXPECT_LE(tree->GetTextRect(At("e3")).bottom, 98);
    for (int i = 0; i < 20; i++)
        tree->Items.AddChild(At("c"), "more");
    tree->SetFocusedItem(At("c"));
    person.Key(VK_RIGHT);
    // The 23 children of c do not fit, so scrolling stops when c itself has reached the top.
    EXPECT_GE(tree->GetTextRect(At("c")).top, 0);
    EXPECT_LE(tree->GetTextRect(At("c")).top, 4);

    int const before = tree->GetTextRect(At("c")).top;
    person.TurnWheel(tree, -1);
    // One notch of the wheel moves the rows by the height of one.
    EXPECT_EQ(tree->GetTextRect(At("c")).top, before - tree->GetTextRect(At("c")).Height());
}

TEST_F(TreeViewTest, ARightClickShowsItsNodeSelectedUntilTheRelease)
{
    Click("c");
    person.MoveTo(Text("e"));
    person.Press(mbRight);
    // The node under a pressed right button is only marked for a while: the focus stays at c, and
    // the old selection returns.
    EXPECT_TRUE(At("e")->Selected());
    EXPECT_EQ(Focused(), "c");
    person.Release(mbRight);
    EXPECT_FALSE(At("e")->Selected());
    EXPECT_EQ(Selected(), "c ");

    TPopupMenu menu(nullptr);
    menu.Items.Add("Rename");
    tree->PopupMenu = &menu;
    person.Click(Text("e"), mbRight);
    // With a menu the mark outlasts the release and goes when the menu closes.
    EXPECT_TRUE(At("e")->Selected()) << "while the menu is open";
    person.Key(VK_ESCAPE);
    EXPECT_FALSE(At("e")->Selected());
    EXPECT_EQ(Selected(), "c ");
    // From here on only the handlers may open the menu, or two would come up for one click.
    tree->PopupMenu = nullptr;

    // Handlers open menus of their own.
    auto const open = [&](auto...) { menu.Popup(300, 300); };
    // The menu is opened once from OnContextPopup and once from OnMouseUp; in both cases the mark
    // must last until Escape.
    for (bool by_release : {false, true}) {
        if (by_release)
            tree->OnMouseUp = open;
        else
            tree->OnContextPopup = open;
        person.Click(Text("e"), mbRight);
        EXPECT_TRUE(At("e")->Selected()) << by_release;
        person.Key(VK_ESCAPE);
        EXPECT_FALSE(At("e")->Selected()) << by_release;
        EXPECT_EQ(Selected(), "c ") << by_release;
        tree->OnContextPopup = {};
        tree->OnMouseUp = {};
    }

    // With this set a right click selects for good.
    tree->RightClickSelect = true;
    person.Click(Text("e"), mbRight);
    EXPECT_EQ(Selected(), "e ");
}

TEST_F(TreeViewTest, TextsAreEditedInPlace)
{
    std::string log;
    // Asked while a text is being typed: the exclamation mark is refused and new remains. OnEdited
    // then adds the dot, which gives new. as the final text.
    tree->OnEditing = [](auto, auto, const std::string& text, bool& allow) { allow = text.find('!') == text.npos; };
    tree->OnEdited = [&](auto, auto, std::string& text) { log += "edited ", text += "."; };
    tree->OnEditEnd = [&](auto, auto, const std::string& before) { log += "end " + before + " "; };
    Click("c");
    // The second click on the focused node starts editing, but only after a delay.
    Click("c");
    EXPECT_FALSE(tree->IsEditing());
    Clock::Main().Advance(500);
    ASSERT_TRUE(tree->IsEditing());
    person.Type("new!");
    person.Key(VK_RETURN);
    EXPECT_NE(At("new."), nullptr);
    // The key F2, which opens the editor without a delay.
    person.Key(VK_F1 + 1);
    person.Type("other");
    person.Key(VK_ESCAPE);
    // Escape gives no edited, but OnEditEnd comes in both cases with the text from before the
    // editing.
    EXPECT_EQ(log, "edited end c end new. ");
    EXPECT_TRUE(tree->Focused());

    // The editor goes with its node.
    EXPECT_TRUE(At("d")->EditText());
    At("d")->Delete();
    EXPECT_FALSE(tree->IsEditing());
    tree->ReadOnly = true;
    EXPECT_FALSE(At("e")->EditText());
}

TEST_F(TreeViewTest, ChangesAreToldOnceTheFocusRests)
{
    std::vector<std::string> changes;
    tree->OnChange = [&](auto, TKVZTreeNode* node) { changes.push_back(node->Text()); };
    tree->SetChangeDelay(300);
    for (const char* text : {"b", "c", "d"})
        tree->SetFocusedItem(At(text));
    // The delay must be exceeded: nothing is told after exactly 300, and one more brings only the
    // last of the three nodes.
    Clock::Main().Advance(300);
    EXPECT_THAT(changes, IsEmpty());
    Clock::Main().Advance(1);
    EXPECT_THAT(changes, ElementsAre("d"));
    tree->SetFocusedItem(At("e"));
    tree->SetFocusedItem(At("c"));
    // The focus passes to d while c still waits to be told, so c, which is gone, must not be
    // reported.
    At("c")->Delete();
    Clock::Main().Advance(301);
    EXPECT_THAT(changes, ElementsAre("d", "d"));
    tree->SetChangeDelay(1001);
    // A delay of 1001 is refused and the old one stays.
    EXPECT_EQ(tree->ChangeDelay(), 300);
}

TEST_F(TreeViewTest, ANodeIsSelectedWhenItsFocusIsTold)
{
    std::string told;
    // Notes the node and the selection at the moment of the event; the second word of each pair
    // shows that the selection was already up to date.
    tree->OnChange = [&](auto, TKVZTreeNode* node) { told += node->Text() + " " + Selected(); };
    Click("c");
    person.Key(VK_DOWN);
    tree->SetFocusedItem(At("a"));
    At("e")->SetSelected(true);
    EXPECT_EQ(told, "c c d d a a e e ");
}

TEST_F(TreeViewTest, TheFocusGoesToANeighbourOfADeletedNode)
{
    // The cases share one tree and build on each other. The next sibling gets the focus, or the
    // previous one if there is none, as for e. Deleting b passes it from the child b3 to c.
    struct {
        std::string focused, deleted, next;
    } const cases[] = {{"b2", "b2", "b3"}, {"b3", "b", "c"}, {"e", "e", "d"}, {"a", "c", "a"}};
    for (auto& c : cases) {
        tree->SetFocusedItem(At(c.focused));
        At(c.deleted)->Delete();
        EXPECT_EQ(Focused(), c.next);
        EXPECT_EQ(Selected(), c.next + " ");
    }
    tree->Items.Clear();
    EXPECT_EQ(tree->FocusedItem(), nullptr);
    EXPECT_EQ(Selected(), "");
}

TEST_F(TreeViewTest, NewNodesAreSortedTogether)
{
    int compared = 0;
    tree->OnCompare = [&](auto, TKVZTreeNode* first, TKVZTreeNode* second, int, int& compare) {
        // Sorts backwards by text, so that sorted nodes cannot be mistaken for nodes in the order
        // of their addition.
        compared++;
        compare = first->Text() > second->Text() ? 1 : -1;
    };
    tree->SetSortType(sData);
    EXPECT_EQ(tree->Items[0]->Text(), "e");
    compared = 0;
    for (int i = 0; i < 100; i++)
        tree->Items.Add(nullptr, "x" + std::to_string(i));
    person.MoveTo(tree);
    EXPECT_EQ(tree->Items[0]->Text(), "x99");
    // Sorting some 105 nodes once takes about 105 times 7 comparisons; sorting them again after
    // each addition would take far more.
    EXPECT_LT(compared, 1000);

    int told_at = -1;
    tree->OnAddition = [&](TComponent*, TKVZTreeNode* node) { told_at = node->Index(); };
    compared = 0;
    tree->Items.Add(nullptr, "x985");
    // The new node has its final place before the handler hears of it: x985 comes after x99 and
    // before x98.
    EXPECT_EQ(told_at, 1);
    EXPECT_EQ(tree->Items[1]->Text(), "x985");
    // Halving the range finds a place among 105 nodes in about 7 comparisons, so the others are
    // not sorted anew.
    EXPECT_LT(compared, 10);
}

TEST_F(TreeViewTest, ATextThatIsCutOffShowsInAHint)
{
    TKVZTreeNode* const node = At("c");
    node->SetText("a text that is longer than the tree is wide, so that it is cut off");
    auto const shown = [&] {
        // The hint is a form of its own that lies in front of all others.
        const TForm* const front = Screen().Forms().back();
        return front->Kind() == fkTip && front->Visible() && *front->Caption == node->Text();
    };
    // The middle of the text may lie outside the tree, so a spot near its beginning is used.
    person.MoveTo({tree, {60, tree->GetTextRect(node).top + 5}});
    EXPECT_TRUE(shown());
    Clock::Main().Advance(9000);
    EXPECT_TRUE(shown());
    // Ten seconds in all, after which the hint goes by itself.
    Clock::Main().Advance(1000);
    EXPECT_FALSE(shown());
    person.MoveTo({tree, {60, tree->GetTextRect(node).top + 5}});
    person.MoveTo(Text("d"));
    EXPECT_FALSE(shown());
}

// Whatever a person and the program do, in any order.
TEST_F(TreeViewTest, FocusAndSelectionStayInStep)
{
    // The fixed seed lets a failure be repeated; the messages give the round and the step.
    std::mt19937 random(1);
    auto const below = [&](int limit) { return static_cast<int>(random() % limit); };
    auto const any_node = [&] {
        TKVZTreeNode* node = tree->Items.GetFirstNode();
        // At most 29 steps from the first node, or null if the tree is empty.
        for (int steps = below(30); steps > 0 && node && node->GetNext(); steps--)
            node = node->GetNext();
        return node;
    };
    constexpr TShiftKey kHeld[] = {ssShift, ssCtrl};
    // The keys from VK_PRIOR to VK_DOWN are eight codes in a row. Steps that need a node ask for
    // the count first; AddChild does not, so that an emptied tree can grow again.
    std::function<void()> const steps[] = {
        [&] { person.Key(static_cast<TKey>(VK_PRIOR + below(8)), below(3) ? TShiftState() : kHeld[below(2)]); },
        [&] { person.Click({tree, {below(200), below(200)}}, below(4) ? mbLeft : mbRight); },
        [&] { person.DoubleClick({tree, {below(100), below(200)}}); },
        [&] { tree->Items.AddChild(any_node(), "new"); },
        [&] { tree->Items.Count() ? any_node()->Delete() : void(); },
        [&] { tree->Items.Count() ? any_node()->ExpandItem(below(2), below(2)) : void(); },
        [&] { tree->SetFocusedItem(any_node()); },
        [&] { tree->AutoExpand = below(4) == 0; },
        [&] { tree->MultiSelectStyle = {below(2) ? sVisibleOnly : sSiblingOnly}; },
    };
    for (int i = 0; i < 3000; i++) {
        // The first half runs with single selection, where the selected node must always be the
        // focused one.
        if (i == 1500)
            tree->MultiSelect = true;
        int const step = below(std::size(steps));
        steps[step]();
        TKVZTreeNode* const focused = tree->FocusedItem();
        int selected = 0;
        for (TKVZTreeNode* node = tree->Items.GetFirstNode(); node; node = node->GetNext()) {
            selected += node->Selected();
            ASSERT_EQ(node->Focused(), node == focused) << i << " " << step;
            // A selected node must stand in the list exactly once, any other not at all. The equal
            // sizes below then prove that the list holds no node that has left the tree.
            ASSERT_EQ(std::ranges::count(tree->GetSelectedNodes(), node), node->Selected()) << i << " " << step;
        }
        ASSERT_EQ(tree->GetSelectedNodes().size(), selected) << i << " " << step;
        ASSERT_TRUE(tree->MultiSelect || tree->GetSelected() == focused) << i << " " << step;
    }
}

// Each event deletes its node, all nodes or the tree, while a person goes on working with it.
TEST_F(TreeViewTest, HandlersMayDeleteAnything)
{
    // The null entry stands for deleting the tree itself, which the handler below does.
    std::function<void(TKVZTreeNode*)> const deletions[] = {
        [](TKVZTreeNode* node) { node->Delete(); },
        [](TKVZTreeNode* node) { node->Owner().Clear(); },
        nullptr,
    };
    using Bind = std::function<void(TKVZTreeView&, std::function<void(TKVZTreeNode*)>)>;
    Bind const events[] = {
        [](auto& tree, auto act) { tree.OnChange = [act](auto, auto* node) { act(node); }; },
        [](auto& tree, auto act) { tree.OnChanging = [act](auto, auto* node, auto&) { act(node); }; },
        [](auto& tree, auto act) { tree.OnSelectItem = [act](auto, auto* node, auto) { act(node); }; },
        [](auto& tree, auto act) { tree.OnExpanding = [act](auto, auto* node, auto&) { act(node); }; },
        [](auto& tree, auto act) { tree.OnExpanded = [act](auto, auto* node) { act(node); }; },
        [](auto& tree, auto act) { tree.OnCollapsed = [act](auto, auto* node) { act(node); }; },
        [](auto& tree, auto act) { tree.OnDeletion = [act](auto, auto* node) { act(node); }; },
        [](auto& tree, auto act) { tree.OnEditStart = [act](auto, auto* node, auto&) { act(node); }; },
        [](auto& tree, auto act) { tree.OnEdited = [act](auto, auto* node, auto&) { act(node); }; },
        [](auto& tree, auto act) { tree.OnGetImageIndex = [act](auto, auto* node) { act(node); }; },
        [](auto& tree, auto act) {
            tree.OnCustomDrawItem = [act](auto, auto&, auto* node, auto&, auto&) { act(node); };
        },
        [](auto& tree, auto act) { tree.OnCompare = [act](auto, auto* node, auto, auto, auto&) { act(node); }; },
    };
    // Twelve events with three deletions each make 36 rounds, each with a tree of its own. Nothing
    // is compared: every action just has to come back.
    for (auto& bind : events)
        for (auto& deletion : deletions) {
            Ref<TKVZTreeView> const other = Add<TKVZTreeView>(&form, {200, 0, 400, 200});
            // True only in the rounds that clear all nodes; the entry is recognised by its address
            // in the table.
            other->MultiSelect = &deletion == &deletions[1];
            for (int i = 0; i < 30; i++)
                other->Items.AddChild(other->Items.Add(nullptr, "node"), "child")->Parent()->SetExpanded(i % 2);
            bind(*other, [&](TKVZTreeNode* node) {
                if (deletion)
                    deletion(node);
                else
                    delete static_cast<TKVZTreeView*>(other);
            });
            // The reference turns null when a handler deletes the tree, and the remaining actions
            // are then left out.
            auto const step = [&](auto action) {
                if (other)
                    action();
            };
            step([&] { person.Click({other, {40, 30}}); });
            step([&] { person.DoubleClick({other, {40, 50}}); });
            step([&] { person.Click({other, {40, 70}}, mbRight); });
            // After the arrows, F2, a letter and Return are to lead through the events of editing.
            for (TKey key : {VK_DOWN, VK_RIGHT, VK_LEFT, VK_END, TKey{VK_F1 + 1}, TKey{'X'}, VK_RETURN, VK_UP})
                step([&] { person.Key(key, ssShift); });
            step([&] { other->GetSelected() ? other->GetSelected()->Delete() : void(); });
            // Sorting is what raises OnCompare.
            step([&] { other->SetSortType(sData); });
            step([&] { person.TurnWheel(static_cast<TKVZTreeView*>(other), -1); });
            // Deletes a tree that has survived; for one already gone the pointer is null and
            // nothing happens.
            delete static_cast<TKVZTreeView*>(other);
        }
}

}
}
