/*
 * Drives a scroll bar by assignment and by a simulated person, then reads back Position and the
 * number of OnChange calls; each test starts with a new bar at position 0.
 */
#include "../control/desk.h"

#include "platform/ui/pack/controls/skin_scroll_bar.h"

namespace ui {
namespace {

class ScrollBars : public Desk {
protected:
    // The track lies from 17 to 117, the thumb is 50 long.
    ScrollBars()
    {
        bar->PageSize = 50;
        bar->SmallChange = 3;
        bar->OnChange = [this](TComponent*) { changes++; };
    }

    TspSkinScrollBar* const bar = Add<TspSkinScrollBar>(&form, {0, 0, 134, 17});
    int changes = 0;
};

TEST_F(ScrollBars, KeepThePositionInRange)
{
    // Max 100 less PageSize 50 leaves 50 as the highest position, so 80 becomes 50. 90 then ends
    // at the same 50 and changes stays 2.
    struct {
        int position, expected, changes;
    } const steps[] = {{40, 40, 1}, {40, 40, 1}, {80, 50, 2}, {90, 50, 2}, {-5, 0, 3}};
    for (auto step : steps) {
        bar->Position = step.position;
        EXPECT_EQ(*bar->Position, step.expected);
        EXPECT_EQ(changes, step.changes) << step.position;
    }
    bar->Position = 50;
    bar->PageSize = 80;
    EXPECT_EQ(*bar->Position, 20);
    bar->Max = -10;
    EXPECT_EQ(*bar->Max, 0);
    EXPECT_EQ(*bar->Position, 0);
}

TEST_F(ScrollBars, ScrollByArrowsTrackThumbAndWheel)
{
    // Each step starts where the last one ended. A wheel notch is worth three small changes, 10 +
    // 9 = 19, and a pixel of this track is one position, so dragging by 10 gives 29.
    person.Click({bar, {120, 8}});
    EXPECT_EQ(*bar->Position, 3);
    person.Click({bar, {100, 8}});
    EXPECT_EQ(*bar->Position, 13);
    person.Click({bar, {5, 8}});
    EXPECT_EQ(*bar->Position, 10);
    person.TurnWheel(bar, -1);
    EXPECT_EQ(*bar->Position, 19);
    person.Drag({bar, {40, 8}}, {bar, {50, 8}});
    EXPECT_EQ(*bar->Position, 29);
    person.Drag({bar, {50, 8}}, {bar, {500, 80}});
    EXPECT_EQ(*bar->Position, 50);
}

TEST_F(ScrollBars, GoOnWhileHeldUntilTheThumbIsThere)
{
    person.MoveTo({bar, {90, 8}});
    person.Press();
    // At 20 the thumb covers 37 to 87, short of the pointer at 90; at 30 it covers 47 to 97 and
    // the repeating ends.
    Clock::Main().Advance(3000);
    EXPECT_EQ(*bar->Position, 30);
    person.Release();
    Clock::Main().Advance(3000);
    EXPECT_EQ(*bar->Position, 30);
}

}
}
