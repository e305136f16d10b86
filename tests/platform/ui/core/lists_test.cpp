/*
 * Checks the sorting, change notices and line splitting of string lists, and that ini files are
 * read with tolerance and survive being written and read again.
 */
#include "platform/ui/core/ini_file.h"
#include "platform/ui/core/strings.h"

#include <gmock/gmock.h>

namespace ui {
namespace {

using testing::ElementsAre;

TEST(StringList, ASortedListKeepsItsOrderAndTheObjectsWithTheirTexts)
{
    TStringList list;
    int changes = 0;
    list.OnChange = [&] { changes++; };
    list.Add("pear", 1);
    list.Add("Apple", 2);
    list.SetSorted(true);
    EXPECT_EQ(list.Add("banana", 3), 1);
    EXPECT_FALSE(list.Insert(0, "zebra"));
    // Two adds, the sorting and the third add make four notices; the refused insert gives none.
    EXPECT_EQ(changes, 4);
    EXPECT_EQ(list.Text(), "Apple\nbanana\npear\n");
    EXPECT_EQ(list.Object(list.IndexOf("PEAR")), 1);

    // Between BeginUpdate and EndUpdate notices are held back, and the two changes then count as
    // one.
    list.BeginUpdate();
    list.Put(0, "Quince");
    list.Delete(0);
    EXPECT_EQ(changes, 4);
    list.EndUpdate();
    EXPECT_EQ(changes, 5);
    EXPECT_EQ(list, (TStringList{"pear", "Quince"}) = list);
}

TEST(StringList, TakesTextsWithAnyLineEnds)
{
    TStringList list;
    list.SetText("one\r\n\ntwo");
    EXPECT_EQ(list, (TStringList{"one", "", "two"}));
}

TEST(IniFile, ReadsWhatPeopleAndOtherProgramsWrite)
{
    // The text begins with a UTF-8 byte order mark. Names ignore case and the blanks around them,
    // and only the first equals sign divides a line, so name keeps "a=b".
    auto const file = TIniFile::Parse(
        "\xEF\xBB\xBF; skin\r\nlost=1\r\n[ Button ]\r\n color = 255 \nname=a=b\nbad=12x\n[unclosed\nx=1");
    EXPECT_EQ(file.ReadInteger("BUTTON", "Color", 0), 255);
    EXPECT_EQ(file.Read("button", "name"), "a=b");
    EXPECT_EQ(file.ReadInteger("button", "bad", -1), -1);
    EXPECT_EQ(file.Find("button", "none"), std::nullopt);
    EXPECT_EQ(file.Read("unclosed", "x"), "1");
}

TEST(IniFile, WhatIsWrittenReadsBackTheSame)
{
    TIniFile file;
    file.Write("One", "key", "first\nsecond=3");
    file.WriteInteger("Two", "number", -5);
    // Replaces the first value, since names ignore case, but the first spelling stays. The line
    // break turns into a space, as a value has to fit on one line.
    file.Write("one", "KEY", "line\nbreak");
    auto const again = TIniFile::Parse(file.ToText());
    EXPECT_EQ(again.ToText(), "[One]\nkey=line break\n\n[Two]\nnumber=-5\n");
}

}
}
