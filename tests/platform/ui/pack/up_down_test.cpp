/*
 * Clicks and holds the two halves of an up-down control on a simulated desk and follows Position,
 * which moves by one a step and stays between 0 and Max.
 */
#include "../control/desk.h"

#include "platform/ui/pack/controls/skin_up_down.h"

namespace ui {
namespace {

using UpDowns = Desk;

TEST_F(UpDowns, CountWithinTheirBoundsWhileTheyAreHeld)
{
    auto* const arrows = Add<TspSkinUpDown>(&form, {10, 10, 27, 30});
    int changes = 0;
    int clicks = 0;
    arrows->OnChange = [&](TComponent*) { changes++; };
    arrows->OnUpButtonClick = [&](TComponent*) { clicks++; };
    arrows->Max = 3;
    Person::Spot const up(arrows, {8, 3}), down(arrows, {8, 17});
    person.Click(up);
    EXPECT_EQ(*arrows->Position, 1);
    EXPECT_EQ(std::pair(changes, clicks), std::pair(1, 1));
    person.Click(down);
    // The second click finds the position at 0 already, so changes stays at 2: one up, one down.
    person.Click(down);
    EXPECT_EQ(*arrows->Position, 0);
    EXPECT_EQ(changes, 2);
    person.MoveTo(up);
    person.Press();
    Clock::Main().Advance(2000);
    person.Release();
    EXPECT_EQ(*arrows->Position, 3);
    // Lowering Max below the position pulls it along, from 3 to 1.
    arrows->Max = 1;
    EXPECT_EQ(*arrows->Position, 1);
}

}
}
