/*
 * Sorts names in several scripts, where accents and case must not tear related letters apart.
 */
#include "platform/base/collation.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace base {

// Also where the system has no language.
TEST(Collation, OrdersNamesAsPeopleDo)
{
    std::vector<std::string> names = {"Zebra", "émile", "Über", "apple", "Émile", "uhr", "Яблоко", "арбуз", "Bear"};
    // Names that differ only in case compare as equal, so only a stable sort keeps "émile" before
    // "Émile".
    std::ranges::stable_sort(names, ComesBefore);
    EXPECT_EQ(names,
        (std::vector<std::string>{"apple", "Bear", "émile", "Émile", "Über", "uhr", "Zebra", "арбуз", "Яблоко"}));
    EXPECT_EQ(CompareNames("ÄPFEL", "äpfel"), 0);
    EXPECT_NE(CompareNames("apfel", "äpfel"), 0);
}

}
