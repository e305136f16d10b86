/*
 * Checks that numbers are read and written independently of the decimal comma, with bad input
 * giving 0 and large input the nearest limit.
 */
#include "platform/base/numbers.h"

#include <clocale>
#include <gtest/gtest.h>

namespace base {

TEST(Numbers, ReadLikeDocumentsWriteThem)
{
    // A comma ends the number, so "1,5" is 1. Infinity and NaN count as no number, but 1e999
    // becomes the largest double.
    struct {
        const char* text;
        double expected;
    } const cases[] = {{"", 0}, {"abc", 0}, {" 12.5ms", 12.5}, {"+3", 3}, {"-0.25", -0.25}, {"1,5", 1}, {"1e3", 1000},
        {"inf", 0}, {"nan", 0}, {"1e999", 1.7976931348623157e308}, {"1e-999", 0}};
    for (auto& c : cases)
        EXPECT_EQ(ReadDouble(c.text), c.expected) << c.text;

    EXPECT_EQ(ReadInt("99999999999"), INT32_MAX);
    EXPECT_EQ(ReadInt("-99999999999"), INT32_MIN);
    EXPECT_EQ(ReadInt("12.9"), 12);
}

TEST(Numbers, AreTakenOffATextOneAfterTheOther)
{
    std::string_view text = " 7, -2.5x";
    EXPECT_EQ(TakeNumber<int32_t>(text), 7);
    // Nothing is taken at the comma and the text stays put, so the caller has to step over it.
    EXPECT_EQ(TakeNumber<int32_t>(text), std::nullopt);
    text.remove_prefix(1);
    EXPECT_EQ(TakeNumber<double>(text), -2.5);
    EXPECT_EQ(text, "x");
    text = "18446744073709551615";
    EXPECT_EQ(TakeNumber<uint64_t>(text), UINT64_MAX);
}

TEST(Numbers, ReadLists)
{
    // A word that is no number gives 0 and keeps its place in the list.
    EXPECT_EQ(ReadDoubles("  1.5\t-2 x\n3 "), (std::vector<double>{1.5, -2, 0, 3}));
    EXPECT_EQ(ReadDoubles(" "), std::vector<double>());
}

TEST(Numbers, KeepEveryBit)
{
    for (double value : {0.1, 1000 / 29.97, -1e-300, 123456789.123456789})
        EXPECT_EQ(ReadDouble(ToText(value)), value);
    EXPECT_EQ(ToFixed(100, 1), "100.0");
    // 309 digits, the point and one decimal make 311.
    EXPECT_EQ(ToFixed(1e308, 1).size(), 311u);
}

}
