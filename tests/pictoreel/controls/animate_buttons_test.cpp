/*
 * Runs a column of picture buttons on a headless host, where the test itself moves the pointer and
 * the clock. Image lists of one plain red shade per state let a single pixel tell which state a
 * button is drawn in: 100 at rest, 200 under the pointer, 150 when down. The steps build on each
 * other, since clicks, hints and the final deletion all use the same form.
 */
#include "pictoreel/controls/animate_buttons.h"
#include "platform/ui/host/headless/headless.h"

#include <gmock/gmock.h>

namespace pictoreel {
namespace {

TEST(AnimateButtons, FadeUnderThePointerAndStayDown)
{
    HeadlessHost::Install();
    TForm form(nullptr);
    form.SetBounds(0, 0, 300, 200);
    form.Color = clBlack;
    auto* const buttons = new TKVZAnimateButtons(&form);
    buttons->SetParent(&form);
    buttons->SetBounds(0, 0, 100, 200);
    auto const list = [&](int count, int red) {
        auto* const list = new TImageList(&form, 32, 32);
        TBitmap pictures(32 * count, 32);
        TCanvas(pictures).FillRect(pictures.Area(), Rgb(red, 0, 0));
        list->Add(pictures);
        return list;
    };
    // The lists hold 4, 5 and 6 pictures; the count stays 0 until all three are set and is then
    // the smallest, 4.
    buttons->SmallImage = list(4, 100);
    buttons->DownImage = list(5, 150);
    EXPECT_EQ(buttons->ButtonsCount(), 0);
    buttons->SelectImage = list(6, 200);
    EXPECT_EQ(buttons->ButtonsCount(), 4);
    std::vector<int> clicks;
    buttons->OnClick = [&](TComponent*, int index) { clicks.push_back(index); };
    buttons->SetButton(2, {.Caption = "", .Hint = "", .Enabled = false});
    form.Show();

    Person person;
    TPoint const first{34, 10}, second{34, 62}, third{34, 114}; // their corners
    auto const red = [&](TPoint place) { return int(form.Compose().Pixel(place.x, place.y) >> 16 & 255); };
    EXPECT_EQ(red(first + TPoint{-1, 0}), 0xD4) << "the space around them is filled";
    EXPECT_EQ(red(first), 100);
    person.MoveTo(first);
    // Halfway through the fade the shade must lie clearly between 100 and 200; 500 ms complete it.
    Clock::Main().Advance(250);
    EXPECT_GT(red(first), 105);
    EXPECT_LT(red(first), 195);
    Clock::Main().Advance(250);
    EXPECT_EQ(red(first), 200);
    person.MoveTo(second);
    Clock::Main().Advance(500);
    EXPECT_EQ(red(first), 100);
    EXPECT_EQ(red(second), 200);
    person.MoveTo(TPoint{200, 50});
    EXPECT_EQ(red(second), 100) << "no fade when the pointer leaves";

    person.Click(first);
    person.Click(first);
    person.Click(third);
    // The second click on the button that is already down reports nothing, while the disabled
    // third one still reports its index.
    EXPECT_THAT(clicks, testing::ElementsAre(0, 2));
    EXPECT_EQ(red(first), 150) << "a disabled one does not go down";
    person.Click(second);
    EXPECT_EQ(red(first), 100);
    EXPECT_EQ(red(second), 150);

    buttons->SetButton(0, {.Caption = "Burn", .Hint = "Writes the disc"});
    buttons->ShowHint = true;
    auto const hint = [] {
        auto const& forms = Screen().Forms();
        auto const tip =
            std::ranges::find_if(forms, [](auto* form) { return form->Kind() == fkTip && form->Visible(); });
        return tip == forms.end() ? "" : *(*tip)->Caption;
    };
    person.MoveTo(first);
    Clock::Main().Advance(999);
    EXPECT_EQ(hint(), "");
    Clock::Main().Advance(1);
    EXPECT_EQ(hint(), "Writes the disc");
    person.MoveTo(TPoint{5, 28});
    EXPECT_EQ(hint(), "Writes the disc") << "the caption belongs to the button";
    person.MoveTo(TPoint{5, 12});
    EXPECT_EQ(hint(), "");

    // The list goes while the control still refers to it, so counting and drawing must both cope
    // without it.
    delete *buttons->DownImage;
    EXPECT_EQ(buttons->ButtonsCount(), 0);
    form.Compose();
}

}
}
