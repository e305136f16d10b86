#include "disctorch/kvz/lists/model/list_columns.h"
#include "disctorch/kvz/lists/model/list_items.h"
#include "disctorch/kvz/lists/model/sorting.h"

#include <gmock/gmock.h>

#include <functional>
#include <random>

namespace disctorch {
namespace {

using testing::ElementsAre;

// Logs insertions, deletions and clearing, and counts the other changes. The remaining methods
// answer as a view without focus or visible rows would.
class RecordingView : public ListItemsView {
public:
    void ItemsChanged() override { changes++; }
    void ItemTextChanged() override { }
    void ItemInserted(int index) override { log.push_back("+" + std::to_string(index)); }
    void ItemDeletion(TKVZListItem* item) override
    {
        // Called before an item goes, while it can still be used; ItemDeleted follows with the
        // index alone.
        if (on_deletion)
            on_deletion(item);
    }
    void ItemDeleted(int index, bool) override { log.push_back("-" + std::to_string(index)); }
    void ItemsCleared() override { log.push_back("cleared"); }
    void ItemsReplaced(int) override { }
    int ItemIndex() const override { return -1; }
    void MakeVisible(int) override { }
    void EditCaption(TKVZListItem*) override { }
    ui::TRect GetItemRect(int) override { return {}; }
    bool IsItemVisible(int) override { return false; }

    int changes = 0;
    std::vector<std::string> log;
    ui::Closure<void(TKVZListItem*)> on_deletion;
};

class ListItemsTest : public testing::Test {
protected:
    // Deleted items are not freed at once, so that handlers may still hold them; this frees them
    // at the end of each test.
    ~ListItemsTest() override { ui::FreeDeletedComponents(); }

    void Fill(std::initializer_list<const char*> captions)
    {
        for (const char* caption : captions)
            items.Add()->SetCaption(caption);
    }
    std::vector<std::string> Captions()
    {
        std::vector<std::string> captions;
        for (int i = 0; i < items.Count(); i++)
            captions.push_back(items[i]->Caption());
        return captions;
    }

    // Declared before the items, which keep its address, and so destroyed after them.
    RecordingView view;
    TKVZListItems items{&view};
};

TEST_F(ListItemsTest, TellsTheViewWhatComesAndGoes)
{
    Fill({"a", "b", "c"});
    items.Insert(1)->SetCaption("new");
    // A place past the end means the end. Like Add, this leaves no "+" in the log, which is why
    // "+1" stands alone below.
    items.Insert(99)->SetCaption("end");
    items[0]->Delete();
    // Four items are left, so 7 names none and nothing is told.
    items.Delete(7);
    EXPECT_THAT(Captions(), ElementsAre("new", "b", "c", "end"));
    items.Clear();
    EXPECT_THAT(view.log, ElementsAre("+1", "-0", "cleared"));
}

TEST_F(ListItemsTest, OwnersRowsAreMadeWhenAskedFor)
{
    std::vector<int> asked;
    items.GetData = [&](TKVZListItems*, TKVZListItem* item, int index) {
        asked.push_back(index);
        item->SetCaption("row " + std::to_string(index));
    };
    items.SetOwnerMode(true);
    items.SetCount(100000);
    // Clears the changes made by the setup; making a row on demand must not count as one, or
    // painting would lead to more painting.
    view.changes = 0;

    TKVZListItem* const last = items[99999];
    EXPECT_EQ(last->Caption(), "row 99999");
    // The second request gives the same item, and GetData was called a single time.
    EXPECT_EQ(items[99999], last);
    EXPECT_EQ(items.IndexOf(last), 99999);
    EXPECT_THAT(asked, ElementsAre(99999));
    EXPECT_EQ(view.changes, 0);

    // A row that was made keeps its identity when one before it goes: its index moves from 99999
    // to 99998.
    items.Delete(5);
    EXPECT_EQ(last->Index(), 99998);
    // Row 0 was never asked for, and Existing does not make it.
    EXPECT_EQ(items.Existing(0), nullptr);
    // In owner mode the rows belong to the owner, so adding one is refused with null.
    EXPECT_EQ(items.Add(), nullptr);
    EXPECT_EQ(items.AddItem(*last), nullptr);
    EXPECT_EQ(items.Count(), 100000);
}

TEST_F(ListItemsTest, AHandlerMayDeleteWhatIsBeingDeleted)
{
    Fill({"a", "b", "c"});
    TKVZListItem* const other = items[0];
    view.on_deletion = [&](TKVZListItem* item) {
        // Taken off first, so that the two deletions below do not call it again. Deleting the same
        // item twice must count once, leaving "c".
        view.on_deletion = nullptr;
        item->Delete();
        other->Delete();
    };
    items[1]->Delete();
    EXPECT_THAT(Captions(), ElementsAre("c"));
}

bool ByCaption(TKVZListItem* first, TKVZListItem* second)
{
    // True if the first belongs behind the second. No handler is given, so the captions decide.
    return BelongsAfter<TKVZListItem>(sText, {}, nullptr, first, second, first->Caption(), second->Caption());
}

TEST_F(ListItemsTest, SortsByBytesAndKeepsTheItems)
{
    Fill({"b", "A", "a", "b"});
    TKVZListItem* const focused = items[0];
    focused->SetFocused(true);
    items.Sort(ByCaption);
    EXPECT_THAT(Captions(), ElementsAre("A", "a", "b", "b"));
    // By bytes "A" (65) comes before "a" (97). Of the two equal "b", the one that stood first
    // stays first, and it moves from 0 to 2 with its focus.
    EXPECT_EQ(items[2], focused);
    EXPECT_EQ(focused->Index(), 2);
}

TEST_F(ListItemsTest, SortsVeryMany)
{
    int const count = 100000;
    struct {
        // Rising, falling and equal input are the hard cases for many sorts. 7919 shares no factor
        // with 100000, so the mixed order has each number once, and the product stays below 792
        // million, within an int.
        const char* name;
        std::function<int(int)> caption;
    } const orders[] = {
        {"ascending", [](int i) { return i; }},
        {"descending", [=](int i) { return count - i; }},
        {"equal", [](int) { return 7; }},
        {"mixed", [](int i) { return i * 7919 % count; }},
    };
    for (auto& order : orders) {
        items.Clear();
        for (int i = 0; i < count; i++)
            items.Add()->SetCaption(std::to_string(1000000 + order.caption(i)));
        items.Sort(ByCaption);
        // Adding 1000000 gave each caption seven digits, so the order of the texts is that of the
        // numbers.
        auto const captions = Captions();
        EXPECT_TRUE(std::ranges::is_sorted(captions)) << order.name;
    }
}

TEST_F(ListItemsTest, SurvivesAnyComparison)
{
    for (int i = 0; i < 300; i++)
        items.Add(i);
    std::mt19937 random;
    TKVZCompareEvent<TKVZListItem> const compare = [&](ui::TComponent*, TKVZListItem* first, TKVZListItem*, int,
                                                       int& result) {
        // A random answer contradicts earlier ones, so the sort may not rely on a consistent order
        // to stay within its bounds.
        result = static_cast<int>(random() % 3) - 1;
        if (items.Count() > 200)
            first->Delete();
        // Each call deletes one item until 200 are left, and then adds one, which makes 201. A
        // further call goes from 201 to 200 and back, so the count ends at 201.
        if (items.Count() == 200)
            items.Add(1000);
    };
    items.Sort([&](TKVZListItem* first, TKVZListItem* second) {
        return BelongsAfter(sData, compare, nullptr, first, second, first->Caption(), second->Caption());
    });
    EXPECT_EQ(items.Count(), 201);
    // After all deletions and additions each item must still know its own place.
    for (int i = 0; i < items.Count(); i++)
        EXPECT_EQ(items[i]->Index(), i);
}

TEST(ListColumns, HoldTheirLimits)
{
    TKVZListColumns columns;
    struct {
        // A greatest width of 0 means no limit, so 5000 stays; with 30 and 100 as limits, 10
        // becomes 30 and 500 becomes 100. A negative width becomes 0.
        int min, max, width, expected;
    } const cases[] = {{0, 0, 5000, 5000}, {30, 0, 10, 30}, {30, 100, 500, 100}, {0, 0, -5, 0}};
    for (auto c : cases) {
        auto* const column = columns.Add();
        column->SetMinWidth(c.min);
        column->SetMaxWidth(c.max);
        column->SetWidth(c.width);
        EXPECT_EQ(column->Width(), c.expected);
    }
    for (int i : {0, 1})
        columns[i]->SetAlignment(ui::taCenter);
    // The first column stays on the left whatever it is told; the second one takes the new
    // alignment.
    EXPECT_EQ(columns[0]->Alignment(), ui::taLeftJustify);
    EXPECT_EQ(columns[1]->Alignment(), ui::taCenter);
}

}
}
