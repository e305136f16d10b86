/*
 * Checks how numbers, texts and times are written for people and read back. Reading is lenient:
 * text without a number gives 0, and what follows a number is ignored. The time tests work in
 * milliseconds and pin down the exact text of every layout they list.
 */
#include "pictoreel/utils/kivstrings.h"
#include "pictoreel/utils/kivtime.h"

#include <gmock/gmock.h>

namespace KIVUTILS {

TEST(Texts, ReadNumbersAsPeopleWriteThem)
{
    struct {
        const char* text;
        double expected;
    } const cases[] = {
        {"12,5", 12.5}, {"12.5", 12.5}, {"7", 7}, {"", 0}, {"-5", -5}, {"3 cm", 3}, {"x", 0}, {",25", 0.25}};
    for (auto& c : cases)
        EXPECT_DOUBLE_EQ(StringToDouble(c.text), c.expected) << c.text;
}

TEST(Texts, WriteNumbersWithZerosInFront)
{
    // With a width of -1 a zero vanishes together with its suffix, while other numbers are written
    // without padding.
    EXPECT_EQ(LongToString(0, -1, ":"), "");
    EXPECT_EQ(LongToString(7, -1, ":"), "7:");
    EXPECT_EQ(LongToString(5, 2, ":"), "05:");
    EXPECT_EQ(LongToString(5, 3, ""), "005");
    EXPECT_EQ(LongToString(42, 3, ""), "042");
    EXPECT_EQ(LongToString(1234, 3, ""), "1234");
    EXPECT_EQ(LongToStr(7, 3), "007");
    EXPECT_EQ(LongToStr(1234, 3), "1234");
}

TEST(Texts, AreChanged)
{
    EXPECT_EQ(FormatString("File %1 of %2", "3", "10", ""), "File 3 of 10");
    // Inserted text is not searched again, so the %2 and %1 that come from the arguments survive.
    // A percent sign without a placeholder's number stays as it is.
    EXPECT_EQ(FormatString("%1 is 100% of %3%", "100%2", "x", "%1"), "100%2 is 100% of %1%");
    EXPECT_EQ(MakeQuotedString("a \"b\""), "\"a \"\"b\"\"\"");
    // Text that is already quoted is not quoted twice.
    EXPECT_EQ(MakeQuotedString("\"a \"\"b\"\"\""), "\"a \"\"b\"\"\"");
    EXPECT_EQ(ConvertToInternetSafe("a b\nc"), "a%20b%0d%0ac");
    // The last line keeps its own line break, and a break at the very end does not count as the
    // start of another line.
    EXPECT_EQ(LastString("one\ntwo\n"), "two\n");
    EXPECT_EQ(LastString("one\ntwo"), "two");
    EXPECT_EQ(LastString("one"), "one");
    EXPECT_EQ(LastString("\n"), "\n");
}

TEST(Times, HaveManyLayouts)
{
    // Layouts differ in padding and in which zero parts they drop. Layout 3 writes 3,600,250 as
    // "1:250", leaving out both minutes and seconds. Layout -1 gives the same texts as 0.
    struct {
        int32_t layout;
        const char* texts[4];
    } const cases[] = {
        {0, {"1:02:03.045", "0:01:05.007", "0:00:05.000", "1:00:00.250"}},
        {1, {"1:02:03.045", "01:05.007", "00:05.000", "1:00:00.250"}},
        {2, {"1:2:03.045", "1:05.007", "05.000", "1:00.250"}},
        {3, {"1:2:3.45", "1:5.7", "5.0", "1:250"}},
        {4, {"1:2:3.45", "0:1:5.7", "0:0:5.0", "1:0:0.250"}},
        {5, {"1:2:3.45", "1:5.7", "0:5.0", "1:0:0.250"}},
        {6, {"1:2:3.45", "1:5.7", "5.0", "1:0.250"}},
        {7, {"1:2:3.45", "1:5.7", "5.0", "1:250"}},
        {8, {"01:02:03", "00:01:05", "00:00:05", "01:00:00"}},
        {-1, {"1:02:03.045", "0:01:05.007", "0:00:05.000", "1:00:00.250"}},
    };
    constexpr int32_t kTimes[] = {3'723'045, 65'007, 5'000, 3'600'250};
    for (auto& c : cases) {
        for (int i = 0; i < 4; i++)
            EXPECT_EQ(FormatTime(kTimes[i], c.layout), c.texts[i]) << c.layout;
    }
    EXPECT_EQ(TimeToStr(3'723'045, 1), "01:02:03.0");
    // Digits are cut off, not rounded: 45 ms gives .0 with one digit and .04 with two.
    EXPECT_EQ(TimeToStr(3'723'045, 2), "01:02:03.04");
    EXPECT_EQ(TimeToStr(-5, 3), "00:00:00.000");
    EXPECT_EQ(TimeToStr(360'000'000, 0), "100:00:00");
}

TEST(Times, AreReadBack)
{
    // The first number is hours, so "2" is 7,200,000. Digits after the point count as whole
    // milliseconds: "1.5" is 1 s and 5 ms, or 1005. Too large a time ends at INT32_MAX.
    struct {
        const char* text;
        int32_t expected;
    } const cases[] = {{"1:02:03.045", 3'723'045}, {"2", 7'200'000}, {"0:0:1.5", 1005}, {"", 0}, {"soon", 0},
        {"0:5 minutes", 300'000}, {"999999999", INT32_MAX}};
    for (auto& c : cases)
        EXPECT_EQ(StrToTime(c.text), c.expected) << c.text;
    EXPECT_THAT(GetDateTime(),
        testing::MatchesRegex("[0-9][0-9][0-9][0-9]-[0-9][0-9]-[0-9][0-9]_[0-9][0-9][.][0-9][0-9][.][0-9][0-9]"));
}

TEST(Times, AStopwatchRunsOn)
{
    KIVStopWatch watch;
    double const first = watch.Stop();
    // Stop only reads the time so far. If it halted the watch, this loop would not end.
    while (watch.Stop() <= first) { }
    EXPECT_LT(first, 1);
}

}
