/*
 * Checks that a tab list keeps its selection on the same tab while tabs come, go and move, and
 * that data and objects stay with their tab. The tests build small lists, change them and compare
 * the indices and what the listeners heard.
 */
#include "disctorch/kvz/lists/model/tab_list.h"

#include <gtest/gtest.h>

#include <functional>

namespace disctorch {
namespace {

TEST(TabList, KeepsItsSelection)
{
    struct {
        const char* name;
        std::function<void(TKVZTabList&)> change;
        int selected;
        // The index last given to OnShift; -9, which the test starts from, means that it was not
        // called.
        int told;
    } const cases[] = {
        {"insert before", [](auto& tabs) { tabs.Insert(0, "x"); }, 3, 3},
        {"insert behind", [](auto& tabs) { tabs.Insert(3, "x"); }, 2, -9},
        {"delete before", [](auto& tabs) { tabs.Delete(1); }, 1, 1},
        {"delete it", [](auto& tabs) { tabs.Delete(2); }, 1, 1},
        {"move it", [](auto& tabs) { tabs.Move(2, 0); }, 0, -9},
        {"move another over it", [](auto& tabs) { tabs.Move(0, 4); }, 1, -9},
        {"move another back over it", [](auto& tabs) { tabs.Move(4, 1); }, 3, -9},
        {"clear", [](auto& tabs) { tabs.Clear(); }, -1, -9},
    };
    // Tab c at index 2 is selected each time. Moving a from 0 to 4 leaves b c d e a, so c is then
    // found at 1.
    for (auto& c : cases) {
        TKVZTabList tabs;
        for (const char* caption : {"a", "b", "c", "d", "e"})
            tabs.Add(caption);
        tabs.Select(2);
        int told = -9;
        tabs.OnShift = [&](int index) { told = index; };
        c.change(tabs);
        EXPECT_EQ(tabs.Selected(), c.selected) << c.name;
        EXPECT_EQ(told, c.told) << c.name;
    }
}

TEST(TabList, TakesTheTabsOfAnotherButNotItsListeners)
{
    TKVZTabList first, second;
    first.Add("a");
    std::string told;
    first.OnChange = [&] { told += "first "; };
    second.OnChange = [&] { told += "second "; };
    // The assignment itself tells the listener of second, and Add tells it again, hence the word
    // twice.
    second = first;
    second.Add("b");
    EXPECT_EQ(told, "second second ");
    EXPECT_EQ(second[0], "a");
}

TEST(TabList, DataStayWithTheirTab)
{
    TKVZTabList tabs;
    tabs.Add("a", 10);
    tabs.SetData(0, 5);
    tabs.Insert(0, "b");
    EXPECT_EQ(tabs.Data(1), 5);
    EXPECT_EQ(tabs.Object(1), 10);
    EXPECT_EQ(tabs.Data(0), TKVZTabList::kNoImage);
    EXPECT_EQ(tabs.Object(0), TKVZTabList::kNoObject);
}

}
}
