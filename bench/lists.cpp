// What a list and a tree of 100,000 entries cost: each step as a person makes it, with the picture that follows.

#include "disctorch/kvz/lists/kvzlistview.h"
#include "disctorch/kvz/lists/kvztreeview.h"
#include "platform/ui/host/headless/headless.h"

#include <benchmark/benchmark.h>

namespace disctorch {
namespace {

constexpr int kMany = 100000;

// A form with a list of kMany entries, either filled beforehand or, with owner_data, only told
// their number and asked to fetch texts through OnData. Focus and the Home key come last, so that
// each benchmark starts at the first entry.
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
        // The handler keeps the address of this window, which therefore must not be moved or
        // copied while the list is in use.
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
        // 7919 has no factor in common with 100,000, so each number from 0 to 99,999 comes up
        // exactly once, but scattered: index 1 gives 7919 and index 13 gives 102947 % 100000 =
        // 2947. The largest product, about 792 million, still fits an int.
        item.SetCaption("file " + std::to_string(index * 7919 % kMany) + ".jpg");
        item.SubItems = {std::to_string(index) + " KB", "Picture", "Yesterday"};
    }

    // The form has to stay above the list, as members are initialised in this order and the list
    // is given the form as its owner.
    TForm form{nullptr};
    TKVZListView* const list = new TKVZListView(&form);
    Person person;
};

void PageDown(benchmark::State& state)
{
    // The arguments are the view and whether the owner has the data. The window is built before
    // the loop, so its 100,000 entries are not in the time.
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
        // Sorting is switched off first, so that the new captions do not set it off while the
        // clock stands still.
        window.list->SortType = sNone;
        // The captions are scattered again by position. Otherwise each round after the first would
        // sort a list that is already in order.
        for (int i = 0; i < kMany; i++)
            window.list->Items[i]->SetCaption("file " + std::to_string(i * 7919 % kMany) + ".jpg");
        state.ResumeTiming();
        // Setting the sort type is what sorts the list, and it is all that is timed.
        window.list->SortType = sText;
    }
}
BENCHMARK(SortByText)->Unit(benchmark::kMillisecond);

// 1000 open folders.
struct TreeWindow {
    TreeWindow()
    {
        HeadlessHost::Install();
        form.SetBounds(0, 0, 800, 600);
        tree->SetParent(&form);
        tree->SetBounds(0, 0, 800, 600);
        tree->Items.BeginUpdate();
        for (int i = 0; i < 1000; i++) {
            TKVZTreeNode* const folder = tree->Items.Add(nullptr, "folder " + std::to_string(i));
            // 100 files in each of 1000 folders make kMany files. With the folders, the tree has
            // 101,000 nodes.
            for (int j = 0; j < kMany / 1000; j++)
                tree->Items.AddChild(folder, "file " + std::to_string(j) + ".jpg");
            folder->SetExpanded(true);
        }
        tree->Items.EndUpdate();
        form.Show();
        tree->SetFocus();
        person.Key(VK_HOME);
    }

    TForm form{nullptr};
    TKVZTreeView* const tree = new TKVZTreeView(&form);
    Person person;
};

void TreePageDown(benchmark::State& state)
{
    TreeWindow window;
    for (auto _ : state)
        window.person.Key(VK_NEXT);
}
BENCHMARK(TreePageDown);

void TreeExpandNode(benchmark::State& state)
{
    TreeWindow window;
    // The focus stays on the first folder, which is closed and opened in turn. The result is thus
    // the mean of both.
    for (auto _ : state)
        window.person.Key(window.tree->FocusedItem()->Expanded() ? VK_LEFT : VK_RIGHT);
}
BENCHMARK(TreeExpandNode)->Unit(benchmark::kMillisecond);

void TreeSelectAll(benchmark::State& state)
{
    TreeWindow window;
    window.tree->MultiSelect = true;
    for (auto _ : state) {
        // Shift and End select from the first entry to the last. Home then drops the selection and
        // takes the focus back for the next round, and its time counts too.
        window.person.Key(VK_END, ssShift);
        window.person.Key(VK_HOME);
    }
}
BENCHMARK(TreeSelectAll)->Unit(benchmark::kMillisecond);

void TreeGrow(benchmark::State& state)
{
    for (auto _ : state) {
        // A tree without a form, so no painting is in the time. The order is set before the nodes
        // come, and they come scattered.
        TKVZTreeView tree(nullptr);
        tree.SetSortType(sText);
        for (int i = 0; i < kMany; i++)
            tree.Items.Add(nullptr, "file " + std::to_string(i * 7919 % kMany));
        // Finding the node at a point needs the rows in their places, so sorting that was put off
        // until then is counted as well.
        benchmark::DoNotOptimize(tree.GetNodeAt(10, 10));
    }
}
BENCHMARK(TreeGrow)->Unit(benchmark::kMillisecond);

}
}
