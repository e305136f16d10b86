/*
 * Fills skin files in memory and checks which records come out of them. A listing gives each
 * record as "name:kind"; ReadCtrls() makes the records, Find() gets one by its name and class, and
 * LoadFromFile() fills one from the section of its name.
 */
#include "common/controls/skin_records.h"

#include <gmock/gmock.h>

namespace common {
namespace {

TIniFile Listing(const std::vector<std::string>& entries)
{
    TIniFile skin;
    skin.WriteInteger("SKINCONTROLS", "count", static_cast<int>(entries.size()));
    // An empty entry is counted but not written, which leaves a gap in the numbering.
    for (size_t i = 0; i < entries.size(); i++)
        if (!entries[i].empty())
            skin.Write("SKINCONTROLS", std::to_string(i), entries[i]);
    return skin;
}

TEST(SkinRecords, AreFoundByNameAndKind)
{
    TspSkinData skin(nullptr);
    skin.ReadCtrls(Listing({"KIVTimeline:timeline", "Other:unheard of", "No colon", "", "rb_maskSpin:maskspin"}));
    // Three of the five are passed over: an unknown kind, a missing colon and the gap. Reading
    // goes on behind each.
    EXPECT_EQ(skin.ControlList.size(), 2u);
    EXPECT_EQ(skin.GetControlIndex("KIVTimeline"), 0);
    EXPECT_EQ(skin.GetControlIndex("kivtimeline"), -1);
    EXPECT_TRUE(skin.Find<TKVZMaskSpinSkinData>("rb_maskSpin"));
    // A base class finds the record as well, an unrelated class does not.
    EXPECT_TRUE(skin.Find<TspDataSkinEditControl>("rb_maskSpin"));
    EXPECT_FALSE(skin.Find<TKIVTimelineSkinData>("rb_maskSpin"));
}

TEST(SkinRecords, KeepTheirKindsWhenStoredAgain)
{
    std::vector<std::string> const entries{"Tree:exttreeview", "Extended:kvztreeview", "Audio:audioselection",
        "Track:line", "Group:groupline", "Clip:selection", "Trim:multytrim", "Bar:trackbar", "Scroll:scrollbar"};
    TspSkinData skin(nullptr);
    skin.ReadCtrls(Listing(entries));
    ASSERT_TRUE(skin.Find<TKVZTreeViewSkinData>("Tree"));
    TIniFile stored;
    skin.WriteCtrls(stored);
    for (size_t i = 0; i < entries.size(); i++)
        EXPECT_EQ(stored.Read("SKINCONTROLS", std::to_string(i)), entries[i]);
}

TEST(SkinRecords, ReadWhatIsThereAndResetTheRest)
{
    TIniFile skin;
    skin.Write("Disc", "UsedLRect", "10, 20, -30, 40");
    skin.Write("Disc", "fontstyle", "fsbold,fsitalic");
    // As 32 bits this is 0xFF00000D, the system colour 13, which is clHighlight.
    skin.Write("Disc", "fontcolor", "-16777203");
    TKVZDiskInfoSkinData record("Disc");
    record.FreeLRect = {1, 2, 3, 4};
    record.LoadFromFile(skin);
    EXPECT_EQ(*record.UsedLRect, (TRect{10, 20, 30, 40}));
    EXPECT_EQ(*record.FreeLRect, TRect());
    TFont const expected{"Arial", 14, {fsBold, fsItalic}, clHighlight};
    EXPECT_EQ(TFont(record.Font), expected);

    // An unknown word gives no style, and the two from the first load must not stay.
    skin.Write("Disc", "fontstyle", "bold");
    record.LoadFromFile(skin);
    EXPECT_EQ(*record.Font.Style, TFontStyles());
}

}
}
