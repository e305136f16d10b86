/*
 * Checks a list of texts that also keeps an object, a check mark and a selection for each place,
 * and tells two handlers what changes. The handlers write to a log, so both the calls and their
 * order can be compared.
 */
#include "disctorch/kvz/lists/model/check_list_items.h"

#include <gmock/gmock.h>

#include <functional>

namespace disctorch {
namespace {

using testing::ElementsAre;

class CheckListItemsTest : public testing::Test {
protected:
    CheckListItemsTest()
    {
        // The number is the place inserted at or deleted; -1 stands for a text added at the end
        // and -2 for a list that changed as a whole.
        items.OnListChange = [this](int index) { log.push_back("list " + std::to_string(index)); };
        items.OnSelectChange = [this](int index, bool selected) {
            log.push_back((selected ? "select " : "deselect ") + std::to_string(index));
        };
    }

    TCheckListItems items;
    std::vector<std::string> log;
};

TEST_F(CheckListItemsTest, TellsEachChange)
{
    // The steps share one list. After "a", "b" and "c" at 1 there are three texts, so inserting at
    // 3 appends. Deleting 0 leaves three again, which is why 2 can be selected. The first Add
    // selects its text, while AddObject on an empty list does not.
    struct {
        const char* name;
        std::function<void()> change;
        std::vector<std::string> told;
    } const steps[] = {
        {"first", [&] { items.Add("a"); }, {"select 0", "list -1"}},
        {"second", [&] { items.Add("b"); }, {"list -1"}},
        {"insert", [&] { items.Insert(1, "c"); }, {"list 1"}},
        {"insert past the end", [&] { items.Insert(3, "d"); }, {"list -1"}},
        {"delete", [&] { items.Delete(0); }, {"deselect 0", "list 0"}},
        {"delete nothing", [&] { items.Delete(5); }, {}},
        {"select", [&] { items.SetSelected(0, true), items.ToggleSelected(2); }, {"select 0", "select 2"}},
        {"clear", [&] { items.Clear(); }, {"deselect 0", "deselect 2", "list -2"}},
        {"first with an object", [&] { items.AddObject("a", 1); }, {"list -1"}},
    };
    for (auto& step : steps) {
        log.clear();
        step.change();
        EXPECT_EQ(log, step.told) << step.name;
    }
}

TEST_F(CheckListItemsTest, ASortedListLosesNothing)
{
    for (const char* text : {"pear", "Apple", "fig"})
        items.Add(text);
    items.ToggleChecked(2);
    items.SetSorted(true);
    // Equal to "Apple" but for case, so it is dropped as a duplicate.
    items.Add("APPLE");
    items.Add("grape");
    // The order decides the place in a sorted list, so a text cannot be put at a chosen one.
    EXPECT_FALSE(items.Insert(1, "x"));
    EXPECT_FALSE(items.Put(1, "x"));
    EXPECT_THAT(items.Texts().Text(), "Apple\nfig\ngrape\npear\n");
    EXPECT_FALSE(items.Checked(1));
    EXPECT_TRUE(items.Checked(2));
}

TEST_F(CheckListItemsTest, ReplacingBeginsAfresh)
{
    items.AddObject("a", 7);
    items.ToggleChecked(0);
    // Put changes the text and keeps the object 7 and the mark; Assign below starts with empty
    // objects.
    items.Put(0, "b");
    EXPECT_EQ(items[0], "b");
    EXPECT_EQ(items.Object(0), 7);
    EXPECT_TRUE(items.Checked(0));
    items.Assign({"x", "y"});
    EXPECT_EQ(items.Object(0), 0);

    TCheckListItems other;
    other.Add("z");
    log.clear();
    // The handlers are not taken over: other has none, yet items still tells the change through
    // its own, in a single call.
    items = other;
    EXPECT_THAT(log, ElementsAre("list -2"));
    other.ToggleChecked(0);
    EXPECT_EQ(items.Text(), "z\n");
    EXPECT_TRUE(items.Checked(0));
}

TEST_F(CheckListItemsTest, MovedTextsKeepWhatTheyHave)
{
    items.SetText("a\nb\nc\nd\n");
    items.AddStrings({"e"});
    items.ToggleChecked(1);
    // "b" is taken out at 1 and put in at 3, so "c" and "d" move up by one.
    items.Move(1, 3);
    EXPECT_EQ(items.Text(), "a\nc\nd\nb\ne\n");
    EXPECT_FALSE(items.Checked(3));
    items.Exchange(4, 0);
    EXPECT_EQ(items.Text(), "e\nc\nd\nb\na\n");
    EXPECT_TRUE(items.Selected(4));
    // Five texts end at 4, so 5 is refused.
    EXPECT_FALSE(items.Move(0, 5));
}

TEST_F(CheckListItemsTest, AHandlerMayDeleteOthers)
{
    for (const char* text : {"a", "b", "c"})
        items.Add(text);
    items.SetSelected(1, true);
    // Set after the selection above, so it first runs when "b" is deselected by its deletion. It
    // removes "a", which moves "b" from 1 to 0, and still "b" must go and not "c".
    items.OnSelectChange = [&](int, bool) { items.Delete(0); };
    items.Delete(1);
    EXPECT_THAT(items.Texts().Text(), "c\n");
}

}
}
