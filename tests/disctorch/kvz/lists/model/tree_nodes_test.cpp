#include "disctorch/kvz/lists/model/tree_nodes.h"

#include <gmock/gmock.h>

#include <cstring>
#include <functional>
#include <random>

namespace disctorch {
namespace {

using testing::ElementsAre;

// Turns the events of the nodes into words for the handler. Tests that need no events leave the
// handler unset and rely on an empty closure being callable.
class RecordingTree : public TKVZCustomTreeView {
public:
    using Handler = ui::Closure<void(const std::string& what, TKVZTreeNode* node)>;

    void NodesChanged() override { }
    void NodeSelected(TKVZTreeNode* node) override { handler("selected", node); }
    void NodeFocused(TKVZTreeNode* node) override { handler("focused", node); }
    void NodeAdded(TKVZTreeNode* node) override { handler("added", node); }
    // The answer is given before the handler runs, so a handler that changes allowed affects only
    // the next question.
    void NodeCollapsing(TKVZTreeNode* node, bool& allow) override { allow = allowed, handler("collapsing", node); }
    void NodeCollapsed(TKVZTreeNode* node) override { handler("collapsed", node); }
    void NodesHidden(TKVZTreeNode*) override { }
    void NodeExpanding(TKVZTreeNode* node, bool& allow) override { allow = allowed, handler("expanding", node); }
    void NodeExpanded(TKVZTreeNode* node) override { handler("expanded", node); }
    TKVZTreeNode* NodeDeletion(TKVZTreeNode* node, bool with_siblings) override
    {
        handler(with_siblings ? "deletion with siblings" : "deletion", node);
        return nullptr;
    }
    void NodeDeleted(TKVZTreeNode*) override { }
    bool EditText(TKVZTreeNode*) override { return false; }
    void EndEdit(TKVZTreeNode*, bool) override { }
    void SetFocusedItem(TKVZTreeNode* node) override { handler("made the focus", node); }

    bool allowed = true;
    Handler handler;
};

class TreeNodesTest : public testing::Test {
protected:
    // A destructor's body runs before the members are destroyed, so the deleted nodes are released
    // while view and nodes still exist.
    ~TreeNodesTest() override { ui::FreeDeletedComponents(); }

    // Grandparents, parents and children: 3 + 9 + 27 nodes.
    void Grow()
    {
        for (std::string root : {"a", "b", "c"}) {
            auto* const grandparent = nodes.Add(nullptr, root);
            for (std::string middle : {"1", "2", "3"}) {
                auto* const parent = nodes.AddChild(grandparent, root + middle);
                for (std::string leaf : {"x", "y", "z"})
                    nodes.AddChild(parent, root + middle + leaf);
            }
        }
    }
    std::vector<std::string> Shown()
    {
        std::vector<std::string> texts;
        for (TKVZTreeNode* node : nodes.Rows())
            texts.push_back(node->Text());
        return texts;
    }
    // Walks from node to node by GetNext and so also meets the nodes below closed ones,
    // independently of Rows().
    std::vector<TKVZTreeNode*> All()
    {
        std::vector<TKVZTreeNode*> all;
        for (TKVZTreeNode* node = nodes.GetFirstNode(); node; node = node->GetNext())
            all.push_back(node);
        return all;
    }

    // Must stand before nodes, which is built with its address and is destroyed first.
    RecordingTree view;
    TKVZTreeNodes nodes{&view};
};

TEST_F(TreeNodesTest, ShowsWhatIsExpanded)
{
    Grow();
    EXPECT_THAT(Shown(), ElementsAre("a", "b", "c"));
    nodes[1]->SetExpanded(true);
    EXPECT_THAT(Shown(), ElementsAre("a", "b", "b1", "b2", "b3", "c"));
    (*nodes[2])[0]->Expand(false);
    // Expanding c1 has opened c above it too: 3 roots, 3 nodes below b, 3 below c and 3 below c1
    // make 12.
    EXPECT_EQ(nodes.Rows().size(), 12u);
    EXPECT_EQ(nodes[2]->GetVisibleSubnodesCount(), 6);
    view.allowed = false;
    nodes[1]->SetExpanded(false);
    EXPECT_TRUE(nodes[1]->Expanded());
    view.allowed = true;
    nodes[2]->Collapse(true);
    EXPECT_EQ(nodes.RowOf((*nodes[2])[0]), -1);
    // The collapse of b was refused, so a, b, b1, b2 and b3 still take rows 0 to 4. A node that is
    // not shown has row -1.
    EXPECT_EQ(nodes.RowOf(nodes[2]), 5);
}

TEST_F(TreeNodesTest, SiblingsCountAcrossParents)
{
    Grow();
    TKVZTreeNode* const last = nodes[0]->GetLastChild();
    // After the last child of a parent comes the first child of the next parent; null comes only
    // after the last node of that level.
    EXPECT_EQ(last->GetNextSibling()->Text(), "b1");
    EXPECT_EQ(nodes[1]->GetFirstChild()->GetPrevSibling(), last);
    EXPECT_EQ(nodes[2]->GetLastChild()->GetNextSibling(), nullptr);
}

// Rows and steps must agree after any edits.
TEST_F(TreeNodesTest, StepsMeetEveryNodeInBothDirections)
{
    // The default seed makes a run of the same build repeat its edits, so that a failure can be
    // followed.
    std::mt19937 random;
    for (int edit = 0; edit < 3000; edit++) {
        auto const all = All();
        TKVZTreeNode* const node = all.empty() ? nullptr : all[random() % all.size()];
        std::string const text = std::to_string(edit);
        // The first five edits accept a null node and let an empty tree grow again; the other five
        // need a node and are drawn only when there is one.
        switch (random() % (node ? 10 : 5)) {
        case 0:
            nodes.Add(node, text);
            break;
        case 1:
            nodes.AddFirst(node, text);
            break;
        case 2:
            nodes.AddChildFirst(node, text);
            break;
        case 3:
            nodes.AddChild(node, text);
            break;
        case 4:
            nodes.Insert(node, text);
            break;
        case 5:
            node->Move(static_cast<int>(random() % 5));
            break;
        case 6:
            node->SetExpanded(!node->Expanded());
            break;
        case 7:
            node->Expand(true);
            break;
        case 8:
            node->Delete();
            break;
        case 9:
            // Moves a random node to another. The target may be the node itself or lie below it,
            // and the tree must survive that too.
            nodes.AddNode(all[random() % all.size()], node, "", 0, static_cast<TKVZNodeAttachMode>(random() % 5));
            break;
        }

        // The nodes are collected anew, as the edit may have deleted some of those in all. The
        // visible ones, in tree order, must be exactly the rows.
        std::vector<TKVZTreeNode*> expected;
        for (TKVZTreeNode* each : All()) {
            if (TKVZTreeNode* next = each->GetNext()) {
                ASSERT_EQ(next->GetPrev(), each);
            }
            if (each->IsNodeVisible())
                expected.push_back(each);
        }
        ASSERT_EQ(nodes.Rows(), expected);
        for (size_t row = 0; row < expected.size(); row++) {
            ASSERT_EQ(nodes.RowOf(expected[row]), static_cast<int>(row));
            ASSERT_EQ(expected[row]->GetPrevVisible(), row > 0 ? expected[row - 1] : nullptr);
        }
    }
}

TEST_F(TreeNodesTest, ANodeMovesWithAllBelowIt)
{
    struct {
        TKVZNodeAttachMode mode;
        std::vector<std::string> expected;
    } const cases[] = {
        {namLastSibling, {"b", "b1", "b2", "b3", "c", "a"}},
        {namFirstSibling, {"a", "b", "b1", "b2", "b3", "c"}},
        {namLastChild, {"b", "b1", "b2", "b3", "a", "c"}},
        {namFirstChild, {"b", "a", "b1", "b2", "b3", "c"}},
        {namBefore, {"a", "b", "b1", "b2", "b3", "c"}},
    };
    for (auto& c : cases) {
        nodes.Clear();
        Grow();
        TKVZTreeNode* const a = nodes[0];
        TKVZTreeNode* const b = nodes[1];
        b->SetExpanded(true);
        // With an existing node as the first argument AddNode moves it next to or below the second
        // and returns null, since no node is made.
        EXPECT_EQ(nodes.AddNode(a, b, "", 0, c.mode), nullptr);
        EXPECT_EQ(Shown(), c.expected) << c.mode;
        EXPECT_EQ(a->Count(), 3);
        nodes.AddNode(b, b->GetFirstChild(), "", 0, c.mode); // not below itself
        EXPECT_EQ(Shown(), c.expected) << c.mode;
    }
}

TEST_F(TreeNodesTest, ChildrenGoFirst)
{
    auto* const parent = nodes.Add(nullptr, "parent");
    nodes.AddChild(parent, "first");
    nodes.AddChild(parent, "second");
    std::vector<std::string> log;
    // Set only now, so that the log begins with the deletion. Children go from the last to the
    // first, and the parent after them.
    view.handler = [&](const std::string& what, TKVZTreeNode* node) { log.push_back(what + " " + node->Text()); };
    parent->Delete();
    EXPECT_THAT(log, ElementsAre("deletion with siblings second", "deletion with siblings first", "deletion parent"));
}

TEST_F(TreeNodesTest, HandlersMayDeleteAnyNode)
{
    // Ten events with four victims each make 40 rounds. Nothing is compared: a round passes if no
    // step touches a node that is gone.
    for (std::string event : {"selected", "focused", "added", "collapsing", "collapsed", "expanding", "expanded",
             "deletion", "deletion with siblings", "made the focus"})
        for (int victim = 0; victim < 4; victim++) {
            // The handler of the round before would otherwise still delete nodes during Clear and
            // Grow.
            view.handler = nullptr;
            nodes.Clear();
            Grow();
            TKVZTreeNode* const node = (*nodes[1])[1];
            node->SetFocused(true);
            view.handler = [&](const std::string& what, TKVZTreeNode* subject) {
                if (what != event)
                    return;
                // Victim 1 is the parent, but for a root, which has none, the chain falls through
                // to the last branch and clears the whole tree.
                if (victim == 0)
                    subject->Delete();
                else if (victim == 1 && subject->Parent())
                    subject->Parent()->Delete();
                else if (victim == 2)
                    subject->DeleteChildren();
                else
                    nodes.Clear();
            };
            // The reference turns null once its node is deleted, and the steps that are left are
            // then skipped.
            ui::Ref<TKVZTreeNode> const kept = node;
            for (auto step : std::initializer_list<std::function<void()>>{[&] { kept->SetSelected(true); },
                     [&] { kept->Expand(true); }, [&] { kept->Collapse(true); }, [&] { kept->SetFocused(false); },
                     [&] { nodes.AddChild(kept, "new"); }, [&] { kept->Assign(*kept->Parent()); },
                     [&] { kept->Delete(); }})
                if (kept)
                    step();
            // Walks over what remains, which would stumble over links to deleted nodes.
            All();
            Shown();
            ui::FreeDeletedComponents();
        }
}

class NodeStreamTest : public TreeNodesTest {
protected:
    // A stream starts with a 4-byte count of the roots. Each node then has 4 bytes for the size of
    // its record and 280 bytes of record, of which the last four count its children; the children
    // follow their parent.
    static constexpr size_t kNodeSize = 4 + 280;
    // Copies bytes, as place need not be aligned for an int32_t. The caller sees to it that four
    // bytes fit there.
    static void Put(std::vector<uint8_t>& stream, size_t place, int32_t value)
    {
        std::memcpy(stream.data() + place, &value, sizeof value);
    }
    // ReadData replaces the nodes that were there, so the count is that of the stream alone.
    size_t CountRead(std::span<const uint8_t> stream)
    {
        nodes.ReadData(stream);
        return All().size();
    }
};

TEST_F(NodeStreamTest, ComesBackAsItWas)
{
    Grow();
    TKVZTreeNode* const node = (*nodes[1])[0];
    // In UTF-8 this is 256 bytes, more than a record can take. The ü is dropped whole instead of
    // being cut in two, and 254 bytes come back.
    node->SetText(std::string(254, 'x') + "ü");
    node->SetData(-5);
    node->SetImageIndex(3);
    node->SetExpanded(true);
    node->SetFocused(true);
    auto const stream = nodes.WriteData();
    EXPECT_EQ(stream.size(), 4 + 39 * kNodeSize);

    std::vector<std::string> log;
    view.handler = [&](const std::string& what, TKVZTreeNode*) {
        // The old nodes are deleted and the new ones added, which is expected. Beyond that only
        // the focus may be told, not the expanding of nodes that were open.
        if (what != "added" && !what.starts_with("deletion"))
            log.push_back(what);
    };
    nodes.ReadData(stream);
    TKVZTreeNode* const read = (*nodes[1])[0];
    EXPECT_EQ(read->Text(), std::string(254, 'x'));
    EXPECT_EQ(read->Data(), -5);
    EXPECT_EQ(read->ImageIndex(), 3);
    EXPECT_TRUE(read->Expanded());
    EXPECT_THAT(log, ElementsAre("made the focus"));
    EXPECT_EQ(nodes.WriteData(), stream);

    nodes.Clear();
    EXPECT_EQ(nodes.WriteData(), std::vector<uint8_t>(4));
}

TEST_F(NodeStreamTest, GivesTheWholeNodesBeforeTheDamage)
{
    Grow();
    auto const whole = nodes.WriteData();
    // 71 is a quarter of the 284 bytes of a node, so the cuts fall at various places in it. With
    // 355 bytes, (355 - 4) / 284 gives one whole node.
    for (size_t size = 0; size < whole.size(); size += 71)
        EXPECT_EQ(CountRead(std::span(whole).first(size)), size < 4 ? 0 : (size - 4) / kNodeSize) << size;

    // Byte 1140, where the record of a1z begins. Its size stands first and its count of children
    // at 1140 + 4 + 276 = 1420.
    size_t const fifth = 4 + 4 * kNodeSize;
    struct {
        const char* name;
        size_t place;
        int32_t value;
        size_t expected;
    } const cases[] = {
        {"no roots", 0, -1, 0},
        {"roots without end", 0, INT32_MAX, 39},
        {"record of negative size", fifth, -280, 4},
        {"record without end", fifth, INT32_MAX, 4},
        {"children without end", fifth + 4 + 276, INT32_MAX, 39},
    };
    for (auto& c : cases) {
        auto damaged = whole;
        Put(damaged, c.place, c.value);
        EXPECT_EQ(CountRead(damaged), c.expected) << c.name;
    }
}

TEST_F(NodeStreamTest, StopsAtAbsurdDepth)
{
    nodes.Add(nullptr, "deep");
    auto stream = nodes.WriteData();
    // The last four bytes are the count of children, so each copy of this node becomes the only
    // child of the one before: a chain of 20001 nodes, of which 1000 are kept.
    Put(stream, stream.size() - 4, 1);
    std::vector<uint8_t> const node(stream.begin() + 4, stream.end());
    for (int i = 0; i < 20000; i++)
        stream.insert(stream.end(), node.begin(), node.end());
    EXPECT_EQ(CountRead(stream), 1000u);
}

TEST_F(NodeStreamTest, ACopyLosesNothing)
{
    Grow();
    nodes[0]->SetText(std::string(300, 'x'));
    // Neither this value, which needs more than 32 bits, nor the text of 300 bytes would survive a
    // stream, so Assign must copy the nodes directly.
    nodes[0]->SetData(intptr_t{1} << 40);
    RecordingTree other_view;
    TKVZTreeNodes other(&other_view);
    other.Assign(nodes);
    EXPECT_EQ(other[0]->Text().size(), 300u);
    EXPECT_EQ(other[0]->Data(), intptr_t{1} << 40);
    EXPECT_EQ(other.WriteData(), nodes.WriteData());

    // The source lies below the target and goes with the target's old children, yet its text and
    // its own children must arrive.
    nodes[2]->Assign(*(*nodes[2])[1]);
    EXPECT_EQ(nodes[2]->Text(), "c2");
    EXPECT_EQ(nodes[2]->GetLastChild()->Text(), "c2z");
}

}
}
