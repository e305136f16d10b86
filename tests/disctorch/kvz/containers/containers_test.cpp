/*
 * Checks the skinned containers: group boxes, scroll boxes, tool panels and status bars, and how a
 * form looks while its skin changes. Controls are put on a form of 400 by 300, then worked by
 * pointer, keys and a clock the tests move themselves. Results are read from bounds, scroll
 * positions, calls of handlers and pixels of the composed picture. Skins are records made on the
 * spot and put on a shared container, or loaded by a container of the test.
 */
#include "../controls/skinned_desk.h"
#include "disctorch/kvz/containers/kvzgroupbox.h"
#include "disctorch/kvz/containers/kvzstatusbar.h"
#include "disctorch/kvz/containers/kvztoolpanel.h"

namespace disctorch {
namespace {

class Containers : public SkinnedDesk {
protected:
    // Takes the place of any OnClick the control had. The count is shared by all controls of a
    // test.
    void CountClicks(TControl* control)
    {
        control->OnClick = [this](TComponent*) { clicks++; };
    }
    int clicks = 0;
};

TEST_F(Containers, AGroupBoxIsClickedByPointerAndEnter)
{
    auto* const group = Add<TKVZGroupBox>(&form, {0, 0, 100, 80});
    CountClicks(group);
    person.Click(group);
    EXPECT_TRUE(group->Focused());
    person.Key(VK_RETURN);
    EXPECT_EQ(clicks, 2);
    // A press that is released outside of the box is no click.
    person.Press();
    person.MoveTo({group, {200, 200}});
    person.Release();
    person.MoveTo(group);
    person.Press();
    // Disabling drops the press under way, and enabling again does not bring it back. The release
    // that follows is therefore not counted.
    group->SetEnabled(false);
    group->SetEnabled(true);
    person.Release();
    EXPECT_EQ(clicks, 2);
}

TEST_F(Containers, AGroupBoxHoldsTheFrameOfItsSkin)
{
    auto* const group = Add<TKVZGroupBox>(&form, {0, 0, 20, 10});
    group->SetSkinContainer(&container);
    KvzSkinRecord record = Record("TKVZGroupBox", {clRed, clBlack, clBlue, clBlack});
    // Pictures of 15 by 12 need twice that for two opposite corners. The box of 20 by 10 thus
    // grows to 30 by 24.
    record.SetPictures(std::vector<TBitmap>(16, TBitmap(15, 12)), false);
    PutOn({record});
    EXPECT_EQ(group->Bounds(), (TRect{0, 0, 30, 24}));
    group->SetBounds(0, 0, 60, 50);
    EXPECT_EQ(PixelOf(group, {30, 25}), clRed);
    EXPECT_EQ(PixelOf(group, {5, 45}), ColorToRGB(form.Color)); // the frame is see-through
    // The third colour of the record is the body under the pointer, the first one the body without
    // it.
    person.MoveTo(group);
    EXPECT_EQ(PixelOf(group, {30, 25}), clBlue);
}

class ScrollBoxes : public Containers {
protected:
    // What is 150 wide and 300 high, in a box of 200 and 100.
    TKVZScrollBox* const box = Add<TKVZScrollBox>(&form, {0, 0, 200, 100});
    // Too high but not too wide, so there is one bar, and the furthest position is 300 - 100 =
    // 200.
    TWinControl* const inside = Add(box, {0, 0, 150, 300});
};

TEST_F(ScrollBoxes, ScrollToTheEndOfTheirContentAndNoFurther)
{
    person.Click({box, {190, 80}}); // the track of the bar
    EXPECT_EQ(box->ScrollPos(), (TPoint{0, 50}));
    box->ScrollTo({1000, 1000});
    EXPECT_EQ(box->ScrollPos(), (TPoint{0, 200}));
    // The position was 200 and is cut to what is left: 120 - 100 = 20.
    inside->SetHeight(120);
    EXPECT_EQ(box->ScrollPos(), (TPoint{0, 20}));
    inside->SetWidth(190); // beside the bar there is no room for that
    box->ScrollTo({1000, 1000});
    // Each bar takes 17 from the other direction: 190 - (200 - 17) = 7 across and 120 - (100 - 17)
    // = 37 down.
    EXPECT_EQ(box->ScrollPos(), (TPoint{7, 37}));
    // With the right bar alone the full height counts again, and nothing scrolls sideways.
    box->ScrollsSet = sbsRight;
    EXPECT_EQ(box->ScrollPos(), (TPoint{0, 20}));
    // Hiding the bars clears ScrollsVisible, and choosing a side afterwards does not set it again.
    box->ScrollsSet = sbsScrollNone;
    box->ScrollsSet = sbsRight;
    EXPECT_FALSE(*box->ScrollsVisible);
}

TEST_F(ScrollBoxes, ScrollToWhatTheTabKeyReaches)
{
    auto* const last = Add(inside, {0, 250, 50, 270});
    auto* const first = Add(inside, {0, 0, 50, 20});
    // It was added second, so without this the tab key would go through the two in the other
    // order.
    first->TabOrder = 0;
    inside->TabStop = false;
    first->SetFocus();
    person.Key(VK_TAB);
    EXPECT_TRUE(last->Focused());
    // No further than needed: the lower edge at 270 just comes into the box of 100.
    EXPECT_EQ(box->ScrollPos().y, 170);
    person.Key(VK_TAB, ssShift);
    EXPECT_EQ(box->ScrollPos().y, 0);
}

TEST_F(ScrollBoxes, TurnWithTheWheelOverContentAndBar)
{
    person.TurnWheel({box, {50, 50}}, -1);
    // The step is measured, not fixed here. What matters is that the wheel over the bar moves just
    // as far.
    int const step = box->ScrollPos().y;
    EXPECT_GT(step, 10);
    person.TurnWheel({box, {190, 50}}, -1);
    EXPECT_EQ(box->ScrollPos().y, 2 * step);
}

TEST_F(ScrollBoxes, LeaveRoomForTheBarsOfAnotherSkin)
{
    box->SetSkinContainer(&container);
    KvzSkinRecord record = Record("TKVZVScrollBar");
    record.SetPictures(std::vector<TBitmap>(18, TBitmap(30, 6)), false);
    PutOn({record});
    // The bar is as wide as its pictures, which leaves 200 - 30 for the content.
    EXPECT_EQ(box->Content().Parent()->Width(), 170);
}

TEST_F(ScrollBoxes, AnchoredControlsFollowTheBox)
{
    auto* const right = Add(box, {100, 0, 180, 20});
    right->Anchors = {akRight, akTop};
    // The right edge keeps its distance, so the left one stays 100 short of the width. At 150 the
    // box is too narrow for that rule and is not checked, but the widths after it show that the
    // distance was not lost.
    for (int width : {260, 150, 300, 200}) {
        box->SetWidth(width);
        if (width >= 200) {
            EXPECT_EQ(right->Left(), width - 100);
        }
    }
}

TEST_F(ScrollBoxes, HeldButtonsMoveFasterAndStopAtTheEnd)
{
    box->Style = sbsButtons;
    // The upper button moves the content up, so the position grows. Holding does nothing before
    // 500 ms.
    Hold(box, {100, 5}, 499);
    EXPECT_EQ(box->ScrollPos().y, 0);
    // The first step comes at 500 ms and the next ones after 74 and 73, as the wait shrinks by 1
    // each time. Three steps of 3 make 9.
    Clock::Main().Advance(1 + 74 + 73);
    EXPECT_EQ(box->ScrollPos().y, 9);
    Clock::Main().Advance(10000);
    // The two buttons take 16 each, so 68 of the content can be seen at once and the end is at
    // 232.
    EXPECT_EQ(box->ScrollPos().y, 300 - (100 - 32));
    // The arrows of both, of which one leads nowhere.
    TPoint const corner = form.ScreenToClient(box->ClientToScreen({}));
    // The canvas wants a bitmap it could change, but here it is just read. The arrows are looked
    // for 8 from the edges, in the middle of the buttons.
    TCanvas const shown(const_cast<TBitmap&>(form.Compose()));
    EXPECT_EQ(shown.Pixel(corner.x + 100, corner.y + 8), ColorToRGB(clGrayText));
    EXPECT_EQ(shown.Pixel(corner.x + 100, corner.y + 100 - 8), ColorToRGB(clBtnText));
    person.Release(); // the button has been disabled at the end
    EXPECT_EQ(box->ScrollPos().y, 300 - (100 - 32));
    person.Click({box, {100, 95}});
    EXPECT_EQ(box->ScrollPos().y, 300 - (100 - 32) - 3);
}

TEST_F(Containers, AToolPanelTellsItsParentWhenItIsTurned)
{
    std::string told;
    form.AddHook([&](TMessage& message) {
        // LParam tells a turn by the person from one by the program.
        if (message.Msg == kToolPanelToggled)
            told += message.LParam ? "click " : "set ";
        if (message.Msg == kToolPanelResized)
            *reinterpret_cast<int32_t*>(message.LParam) = 20;
        return false;
    });
    auto* const panel = Add<TKVZToolPanel>(&form, {0, 0, 150, 200});
    auto* const inside = Add(panel, {0, 40, 100, 500});
    // Goes by way of the screen, so the result holds whatever parent the control really has inside
    // the panel.
    auto const place_of = [panel](TControl* control) { return panel->ScreenToClient(control->ClientToScreen({})); };
    EXPECT_EQ(place_of(inside), (TPoint{0, 40}));
    auto* const below_head = Add(panel, {0, 0, 100, 5});
    below_head->Align = alTop;
    // An aligned control starts below the head, which is 30 high. The one placed by hand counts
    // from the top of the panel.
    EXPECT_EQ(place_of(below_head), (TPoint{0, 30}));
    CountClicks(panel);
    panel->OnMouseEnter = [&](TComponent* sender) { told += sender == panel ? "enter " : "?"; };
    panel->OnMouseDown = [&](TComponent* sender, auto...) { told += sender == panel ? "down " : "?"; };
    person.Click({panel, {50, 10}});
    EXPECT_FALSE(panel->UpPosition());
    person.Key(VK_RETURN); // it is not folded
    panel->SetUpPosition(true);
    // Already in that position, so the parent is not told a second time.
    panel->SetUpPosition(true);
    panel->SetHeight(30);
    person.Key(VK_RETURN);
    person.Click({panel, {50, 100}});
    EXPECT_EQ(told, "enter down click set down click ");
    EXPECT_EQ(clicks, 2);
}

TEST_F(Containers, AToolPanelIsTurnedByPressesOnItsHead)
{
    auto* const panel = Add<TKVZToolPanel>(&form, {0, 0, 150, 200});
    std::string told;
    panel->OnMouseUp = [&](auto...) { told += "up "; };
    // When this runs UpPosition has its new value, and OnMouseUp has been called before.
    panel->OnClick = [&](TComponent*) { told += panel->UpPosition() ? "unfolded " : "folded "; };
    TPoint const head{50, 10}, body{50, 100}, outside{50, 250};
    person.Click({panel, head});
    // The press decides: from head to body turns the panel, while the opposite way on the next
    // line brings no more than the OnMouseUp.
    person.Drag({panel, head}, {panel, body});
    person.Drag({panel, body}, {panel, head});
    person.Drag({panel, head}, {panel, outside});
    person.Click({panel, head}, mbRight);
    EXPECT_EQ(told, "up folded up unfolded up up folded ");
}

TEST_F(Containers, TheFaceOfAToolPanelColoursItsBody)
{
    auto* const panel = Add<TKVZToolPanel>(&form, {0, 0, 150, 200});
    panel->FaceColor = Rgb(10, 230, 100);
    // Dithered, the body is lighter by 30 in each part, up to 255 at most: 10, 230, 100 becomes
    // 40, 255, 130.
    EXPECT_EQ(PixelOf(panel, {50, 100}), Rgb(40, 255, 130));
    panel->DitherBackground = false;
    EXPECT_EQ(PixelOf(panel, {50, 100}), panel->FaceColor);
    EXPECT_EQ(PixelOf(panel, {50, 10}), panel->FaceColor);
}

TEST_F(Containers, AFormFadesToGreyOnlyWhileItsSkinChanges)
{
    TKVZSkinContainer own(&form);
    own.GrayscaleChanging = true;
    form.Color = clRed;
    // Four controls to refresh make four steps of the fading.
    for (int i = 0; i < 4; i++)
        Add<TKVZStatusBar>(&form, {0, 0, 9, 9})->SetSkinContainer(&own);
    Application().ProcessMessages();
    std::vector<uint32_t> seen;
    own.OnRefreshItem = [&](auto...) {
        // Lets the form be painted within the handler, so that the picture read next is the one of
        // this step.
        Application().ProcessMessages();
        seen.push_back(HeadlessHost::WindowOf(form).picture.Pixel(5, 5));
    };
    own.Load("");
    // Red is 76 as a grey, or 4C. Each step goes a quarter of the way: 255 - 179 / 4 gives D2 and
    // 76 / 4 gives 13, until the last one is fully grey.
    EXPECT_THAT(seen, testing::ElementsAre(0xFFD21313, 0xFFA52626, 0xFF783939, 0xFF4C4C4C));
    EXPECT_EQ(HeadlessHost::WindowOf(form).picture, form.Compose());
    EXPECT_EQ(form.Compose().Pixel(5, 5), 0xFFFF0000);
}

TEST_F(Containers, AFormInsideAnotherOneIsShownInItsNewSkin)
{
    form.FormStyle = fsMDIForm;
    auto* const child = new TForm(&form);
    child->FormStyle = fsMDIChild;
    child->SetBounds(0, 0, 100, 100);
    child->Show();
    TKVZSkinContainer own(child);
    own.GrayscaleChanging = true;
    Add<TKVZStatusBar>(child, {0, 0, 9, 9})->SetSkinContainer(&own);
    Application().ProcessMessages();
    // The colour changes at the very end of the refresh. The child is drawn into the picture of
    // the outer form, so that is where the red has to arrive.
    own.OnEndRefreshSkin = [=](TComponent*) { child->Color = clRed; };
    own.Load("");
    Application().ProcessMessages();
    EXPECT_EQ(HeadlessHost::WindowOf(form).picture.Pixel(5, 5), 0xFFFF0000);
}

TEST_F(Containers, AStatusBarResizesItsForm)
{
    auto* const bar = new TKVZStatusBar(&form);
    EXPECT_EQ(bar->Color, clWindow);
    bar->SetParent(&form);
    EXPECT_EQ(bar->Bounds(), (TRect{0, 281, 400, 300}));
    // A point in the lower right corner of the bar, which is the grip for both directions.
    TPoint const corner = bar->ClientToScreen({395, 15});
    person.MoveTo(corner);
    EXPECT_EQ(HeadlessHost::WindowOf(form).cursor, crSizeNWSE);
    person.Press();
    person.MoveTo(corner + TPoint{40, 10});
    EXPECT_EQ(form.Bounds().Size(), (TSize{440, 310}));
    // Ends the resizing although the button is still down, so the way back does not shrink the
    // form.
    bar->SetEnabled(false);
    bar->SetEnabled(true);
    person.MoveTo(corner);
    person.Release();
    EXPECT_EQ(form.Bounds().Size(), (TSize{440, 310}));
    person.Drag(bar->ClientToScreen({435, 15}), TPoint{0, 0});
    // The form stops at a width of 100 and at the 19 that the bar itself needs.
    EXPECT_EQ(form.Bounds().Size(), (TSize{100, 19}));
    // Without the grip the bar shows its own cursor again.
    bar->Sizeable = false;
    bar->Cursor = crHandPoint;
    person.MoveTo(bar);
    EXPECT_EQ(HeadlessHost::WindowOf(form).cursor, crHandPoint);
}

TEST_F(Containers, ADamagedSkinMakesNoStatusBarCoverTheForm)
{
    auto* const bar = Add<TKVZStatusBar>(&form, {0, 0, 9, 9});
    bar->SetSkinContainer(&container);
    // Up to a limit the bar is as high as its pictures: 22 stays 22, while 3000 is cut to 100.
    for (auto [picture, height] : {std::pair(22, 22), {3000, 100}}) {
        KvzSkinRecord record = Record("TKVZStatusBar");
        record.SetPictures(std::vector<TBitmap>(6, Filled({1, picture}, clRed)), false);
        PutOn({record});
        EXPECT_EQ(bar->Height(), height);
    }
}

TEST_F(Containers, AStatusBarShowsTheHintUnderThePointer)
{
    auto* const bar = new TKVZStatusBar(&form);
    bar->SetParent(&form);
    auto* const panel = bar->AddPanel();
    auto* const other = Add(&form, {0, 0, 50, 50});
    // The part behind the bar is the long hint, and that is what the panel shows.
    other->Hint = "Burn|Writes the disc";
    person.MoveTo(other);
    EXPECT_EQ(*panel->Text, "");
    bar->AutoHint = true;
    // The hint is taken when the pointer comes to a control, so it has to leave and return after
    // AutoHint is set.
    person.MoveTo({other, {60, 60}});
    person.MoveTo(other);
    EXPECT_EQ(*panel->Text, "Writes the disc");
    form.Input().PointerLeft();
    EXPECT_EQ(*panel->Text, "");
}

TEST_F(Containers, TheLastStatusPanelTakesTheRest)
{
    auto* const bar = new TKVZStatusBar(&form);
    bar->SetParent(&form);
    std::string drawn;
    bar->OnDrawPanel = [&](TKVZStatusBar*, TKVZStatusPanel* panel, const TRect& rect) {
        // The panel is null when the bar is drawn as a single one.
        drawn += (panel ? *panel->Text : "all") + std::to_string(rect.left) + "-" + std::to_string(rect.right) + " ";
    };
    for (auto [text, width] : {std::pair("a", 50), {"b", 80}, {"c", 40}}) {
        auto* const panel = bar->AddPanel();
        panel->Text = text;
        panel->Width = width;
    }
    form.Compose();
    // The third panel asks for 40 but gets the remaining 270. The exchange also empties the text
    // for the next drawing.
    EXPECT_EQ(std::exchange(drawn, ""), "a0-50 b50-130 c130-400 ");
    bar->FlipChildren();
    form.Compose();
    // Turned round, the order is mirrored and the widths stay, so the wide one is now at the left.
    EXPECT_EQ(std::exchange(drawn, ""), "c0-270 b270-350 a350-400 ");
    bar->SimplePanel = true;
    form.Compose();
    EXPECT_EQ(drawn, "all0-400 ");
}

}
}
