// What a list and a tree of 100,000 entries cost: each step as a person makes it, with the picture that follows.

#include "disctorch/kvz/lists/kvzlistview.h"
#include "disctorch/kvz/lists/model/tree_nodes.h"
#include "platform/ui/host/headless/headless.h"

#include <benchmark/benchmark.h>

namespace disctorch {
namespace {

constexpr int kMany = 100000;

struct Window {
    explicit Window(TViewStyle view, bool owner_data)
    {
        HeadlessHost::Install();
        form.SetBounds(0, 0, 800, 600);
        list->SetParent(&form);
        list->SetBounds(0, 0, 800, 600);
        list->MultiSelect = true;
        for (int i = 0; i < 4; i++)
            list->Columns.Add()->SetWidth(180);
        list->ViewStyle = view;
        list->OwnerData = owner_data;
        list->OnData = [this](TKVZListItems*, TKVZListItem* item, int index) { Fill(*item, index); };
        if (owner_data)
            list->Items.SetCount(kMany);
        else
            for (int i = 0; i < kMany; i++)
                Fill(*list->Items.Add(), i);
        form.Show();
        list->SetFocus();
        person.Key(VK_HOME);
    }

    static void Fill(TKVZListItem& item, int index)
    {
        item.SetCaption("file " + std::to_string(index * 7919 % kMany) + ".jpg");
        item.SubItems = {std::to_string(index) + " KB", "Picture", "Yesterday"};
    }

    TForm form{nullptr};
    TKVZListView* const list = new TKVZListView(&form);
    Person person;
};

void PageDown(benchmark::State& state)
{
    Window window(static_cast<TViewStyle>(state.range(0)), state.range(1));
    for (auto _ : state)
        window.person.Key(VK_NEXT);
}
BENCHMARK(PageDown)->ArgsProduct({{vsIcon, vsReport}, {false, true}})->ArgNames({"view", "owner"});

void SelectOne(benchmark::State& state)
{
    Window window(static_cast<TViewStyle>(state.range(0)), state.range(1));
    for (auto _ : state)
        window.person.Key(VK_DOWN);
}
BENCHMARK(SelectOne)->ArgsProduct({{vsList, vsReport}, {false, true}})->ArgNames({"view", "owner"});

void SortByText(benchmark::State& state)
{
    Window window(vsReport, false);
    for (auto _ : state) {
        state.PauseTiming();
        window.list->SortType = sNone;
        for (int i = 0; i < kMany; i++)
            window.list->Items[i]->SetCaption("file " + std::to_string(i * 7919 % kMany) + ".jpg");
        state.ResumeTiming();
        window.list->SortType = sText;
    }
}
BENCHMARK(SortByText)->Unit(benchmark::kMillisecond);

class SilentTree : public TKVZCustomTreeView {
    void NodesChanged() override { }
    void NodeSelected(TKVZTreeNode*) override { }
    void NodeFocused(TKVZTreeNode*) override { }
    void NodeAdded(TKVZTreeNode*) override { }
    void NodeCollapsing(TKVZTreeNode*, bool&) override { }
    void NodeCollapsed(TKVZTreeNode*) override { }
    void NodeExpanding(TKVZTreeNode*, bool&) override { }
    void NodeExpanded(TKVZTreeNode*) override { }
    TKVZTreeNode* NodeDeletion(TKVZTreeNode*, bool) override { return nullptr; }
    void NodeDeleted(TKVZTreeNode*) override { }
    bool EditText(TKVZTreeNode*) override { return false; }
    void EndEdit(TKVZTreeNode*, bool) override { }
    void SetFocusedItem(TKVZTreeNode*) override { }
};

// Opening a folder in a tree that shows all its nodes, and finding a row afterwards.
void ExpandNode(benchmark::State& state)
{
    SilentTree view;
    TKVZTreeNodes nodes(&view);
    for (int i = 0; i < 1000; i++) {
        TKVZTreeNode* const folder = nodes.Add(nullptr, "folder");
        for (int j = 0; j < kMany / 1000; j++)
            nodes.AddChild(folder, "file");
        folder->SetExpanded(true);
    }
    for (auto _ : state) {
        nodes[500]->SetExpanded(!nodes[500]->Expanded());
        benchmark::DoNotOptimize(nodes.RowOf(nodes[999]));
    }
}
BENCHMARK(ExpandNode)->Unit(benchmark::kMillisecond);

}
}
