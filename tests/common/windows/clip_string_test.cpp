/*
 * Checks how ClipString shortens text to a width, in its one line form ending in dots and in the
 * form that breaks text into lines. Widths are measured on the same canvas that clips, so the
 * expectations don't hang on pixel numbers of a font.
 */
#include "common/windows/clip_string.h"

#include <gmock/gmock.h>

namespace KIVUTILS {
namespace {

class ClipStringTest : public testing::Test {
protected:
    std::vector<std::string> Lines(std::string_view text, int width, int most)
    {
        ui::TStringList lines;
        ClipString(lines, text, canvas, width, most);
        std::vector<std::string> result;
        for (int i = 0; i < lines.Count(); i++)
            result.push_back(lines[i]);
        return result;
    }

    ui::TBitmap bitmap;
    // Needs the bitmap, which must stay declared before it.
    ui::TCanvas canvas{bitmap};
};

TEST_F(ClipStringTest, OneLineEndsInDots)
{
    // The first character stays even in a room of width 0, while the dots give way one by one:
    // "S..", "S.", "S".
    struct {
        std::string text;
        std::string room; // as wide as this
        std::string clipped;
    } const cases[] = {
        {"Summer", "Summer", "Summer"},
        {"Summer", "Sum...", "Sum..."},
        {"Лето в горах", "Ле...", "Ле..."},
        {"夏の山々", "夏...", "夏..."},
        {"Summer", "S..", "S.."},
        {"Summer", "S.", "S."},
        {"Summer", "", "S"},
        {"", "", ""},
    };
    for (auto& c : cases)
        EXPECT_EQ(ClipString(c.text, canvas, canvas.TextWidth(c.room)), c.clipped) << c.room;
}

TEST_F(ClipStringTest, LinesEndAtSpacesOrInLongWords)
{
    using testing::ElementsAre;
    int const width = canvas.TextWidth("In the mou");
    EXPECT_THAT(Lines("In the mountains", width, 3), ElementsAre("In the", "mountains"));
    // The last line allowed takes all the remaining text and is clipped with dots.
    EXPECT_THAT(Lines("In the mountains in winter", width, 2), ElementsAre("In the", "mountai..."));
    EXPECT_THAT(Lines("iiiiii", canvas.TextWidth("iiii"), 3), ElementsAre("iiii", "ii"));
    // A limit of 0 means no limit.
    EXPECT_THAT(Lines("WW", 1, 0), ElementsAre("W", "W"));
    EXPECT_THAT(Lines("", width, 3), ElementsAre());

    int const four = canvas.TextWidth("iiii");
    EXPECT_EQ(ClipString("iiii", canvas, four, 3), 1);
    EXPECT_EQ(ClipString("iii iii i", canvas, canvas.TextWidth("W"), 9), 3);
    EXPECT_EQ(ClipString("iii iii i", canvas, canvas.TextWidth("W"), 0), 3);
    EXPECT_EQ(ClipString(std::string(100, 'i'), canvas, canvas.TextWidth("W"), 3), 3);
    EXPECT_EQ(ClipString("WWW", canvas, 1, 9), 1);
}

}
}
