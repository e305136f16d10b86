/*
 * Checks how a label's size follows its text and how an image control places its picture. Each
 * test puts one control on the form, sets properties and compares the resulting rectangles. The
 * settings build on each other within a test, so the order of the lines matters.
 */
#include "desk.h"

#include "platform/ui/widgets/image.h"
#include "platform/ui/widgets/label.h"

namespace ui {
namespace {

class Labels : public Desk { };

TEST_F(Labels, ALabelFitsItsText)
{
    auto* const label = Add<TLabel>(&form, {50, 10, 100, 20});
    label->Alignment = taRightJustify;
    label->Caption = "A few words";
    int const line = label->Height();
    EXPECT_EQ(label->Bounds().right, 100);
    EXPECT_GT(label->Width(), 50);

    label->Alignment = taLeftJustify;
    label->WordWrap = true;
    // Too narrow for the single line measured above, so the text breaks into exactly two.
    label->SetWidth(40);
    EXPECT_EQ(label->Bounds().Size(), (TSize{40, 2 * line}));
    TFont large;
    large.height = -30;
    label->Font = large;
    EXPECT_GT(label->Height(), 4 * line);

    label->AutoSize = false;
    label->SetBounds(0, 0, 7, 7);
    label->Caption = "Other";
    EXPECT_EQ(label->Bounds(), (TRect{0, 0, 7, 7}));
}

TEST_F(Labels, APictureTakesItsPlace)
{
    auto* const image = Add<TImage>(&form, {0, 0, 100, 100});
    struct {
        TSize picture;
        bool stretch, proportional, centre;
        TRect place;
    } const cases[] = {
        {{60, 20}, false, false, false, {0, 0, 60, 20}},
        {{60, 20}, false, true, true, {20, 40, 80, 60}},
        {{60, 20}, true, false, true, {0, 0, 100, 100}},
        {{50, 20}, true, true, true, {0, 30, 100, 70}},
        {{200, 400}, false, true, false, {0, 0, 50, 100}},
        {{0, 0}, true, true, true, {50, 50, 50, 50}},
    };
    // The fourth case doubles 50x20 to 100x40, which leaves (100 - 40) / 2 = 30 above it.
    // Proportional without stretch shrinks a large picture but doesn't enlarge a small one.
    for (auto& c : cases) {
        image->Picture = TBitmap(c.picture.width, c.picture.height);
        image->Stretch = c.stretch;
        image->Proportional = c.proportional;
        image->Center = c.centre;
        EXPECT_EQ(image->PictureRect(), c.place) << c.picture.width;
        form.Compose();
    }
}

}
}
