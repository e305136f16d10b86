/*
 * Checks the skinned frame that surrounds a form, with a person who clicks and drags on a headless
 * desktop. The form lies at 100, 100 and is 400 by 300, and the numbers in the tests follow from
 * that. The frame adds to the window of the form, moves and resizes it, and carries its buttons.
 * For forms inside another one it also works with the menu of the outer form, which takes over the
 * buttons of a maximized child.
 */
#include "../controls/skinned_desk.h"
#include "disctorch/kvz/containers/kvzappperfect.h"
#include "platform/ui/widgets/menu.h"

#include <functional>

namespace disctorch {
namespace {

class AppFrames : public SkinnedDesk {
protected:
    // The middle of a button, counted from the right.
    TPoint Button(int place) const { return {form.WindowBounds().right - 5 - 15 * place - 6, form.Top() - 11}; }

    // The form owns it, yet tests may delete it early. After that the pointer must not be used any
    // more.
    TKVZAppPerfect* const frame = new TKVZAppPerfect(&form);
};

TEST_F(AppFrames, LieAroundTheClientArea)
{
    // The frame takes 4 on the left, right and bottom and 23 on top, which makes 96, 77, 504, 404
    // out of 100, 100, 500, 400.
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, (TRect{96, 77, 504, 404}));
    person.Drag(TPoint{200, 90}, TPoint{230, 80});
    EXPECT_EQ(form.Bounds(), (TRect{130, 90, 530, 390}));
    delete frame;
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, form.Bounds());
}

TEST_F(AppFrames, AreNoneAnyLongerWhenPutElsewhere)
{
    auto* const panel = new TCustomControl(&form);
    panel->SetParent(&form);
    frame->SetParent(panel);
    EXPECT_EQ(form.Frame(), nullptr);
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, form.Bounds());
    // The frame no longer belongs to the form, so a change of its style must not bring the borders
    // back.
    frame->Style = asRect3D;
    delete panel;
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, form.Bounds());
}

TEST_F(AppFrames, TakeNoFocusAlongWhenTheyGo)
{
    form.SetActiveControl(frame);
    ASSERT_EQ(form.ActiveControl(), frame);
    delete frame;
    EXPECT_EQ(form.ActiveControl(), nullptr);
}

TEST_F(AppFrames, MayBeDeletedByTheirHandlers)
{
    // The handler is a member of the frame it deletes, so nothing captured may be used after the
    // delete. The release of the button then comes to a form without a frame.
    frame->OnMouseDown = [&](auto...) { delete frame; };
    person.Click(TPoint{200, 90});
    EXPECT_EQ(form.Frame(), nullptr);
}

TEST_F(AppFrames, ResizeTheFormByTheirBorders)
{
    struct {
        // Only the part of the way that suits the border counts. The right border is dragged by
        // 20, 9 and the width grows by 20, while the height stays.
        TPoint from, way;
        // In the last case the left border is pushed 1000 to the right and stops at 400, because
        // the form keeps a width of 100.
        TRect bounds;
        TCursor cursor;
    } const cases[] = {
        {{502, 250}, {20, 9}, {100, 100, 520, 400}, crSizeWE},
        {{98, 402}, {-10, 5}, {90, 100, 500, 405}, crSizeNESW},
        {{300, 78}, {9, -7}, {100, 93, 500, 400}, crSizeNS},
        {{98, 250}, {1000, 0}, {400, 100, 500, 400}, crSizeWE},
    };
    for (auto c : cases) {
        form.SetBounds(100, 100, 400, 300);
        person.MoveTo(c.from);
        EXPECT_EQ(HeadlessHost::WindowOf(form).cursor, c.cursor);
        person.Drag(c.from, c.from + c.way);
        EXPECT_EQ(form.Bounds(), c.bounds);
    }
}

TEST_F(AppFrames, MaximizeMinimizeAndClose)
{
    frame->SetShowMaximizeButton(true);
    person.Click(Button(2)); // grey
    EXPECT_EQ(form.WindowState(), wsNormal);
    // Pressed on the button but released elsewhere, which is no click.
    person.Drag(Button(1), TPoint{300, 300});
    EXPECT_EQ(form.WindowState(), wsNormal);
    person.Click(Button(1));
    EXPECT_EQ(form.WindowState(), wsMaximized);
    // The screen is 1280 by 960. The caption keeps its 23 on top, while the side borders get no
    // room.
    EXPECT_EQ(form.Bounds(), (TRect{0, 23, 1280, 960}));
    person.Drag(TPoint{300, 10}, TPoint{300, 300});
    EXPECT_EQ(form.Bounds(), (TRect{0, 23, 1280, 960}));
    // Lets the press of the drag grow too old to count as the first half of the double click.
    Clock::Main().Advance(kDoubleClickTime + 1);
    person.DoubleClick(TPoint{300, 10});
    EXPECT_EQ(form.WindowState(), wsNormal);
    EXPECT_EQ(form.Bounds(), (TRect{100, 100, 500, 400}));
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, (TRect{96, 77, 504, 404}));
    frame->ShowMinimizeButton = true;
    person.Click(Button(2));
    EXPECT_EQ(form.WindowState(), wsMinimized);
    frame->ShowCloseButton = false; // not without the others
    person.Click(Button(0));
    EXPECT_FALSE(form.Visible());
}

TEST_F(AppFrames, ShowTheButtonsOfAMaximizedChildOnTheMenu)
{
    delete frame;
    form.FormStyle = fsMDIForm;
    (new TKVZAppPerfect(&form))->FontInactive = TFont().With(clRed);
    auto* const child = new TForm(&form);
    child->FormStyle = fsMDIChild;
    child->SetBounds(50, 50, 200, 100);
    auto* const own = new TKVZAppPerfect(child);
    own->SetShowMaximizeButton(true);
    own->ShowMinimizeButton = true;
    child->Show();
    // In the coordinates of the child. Its frame reaches 4 beyond its width, so 5 for the margin
    // and 6 for half a button leave 7.
    auto const on_child = [&](int place) { return child->ClientToScreen({child->Width() - 7 - 15 * place, -11}); };
    // On the screen, with the right edge of the form at 500 and its top at 100. The menu bar is 19
    // high, and 9 is its middle.
    auto const on_menu = [&](int place) { return TPoint{500 - 5 - 15 * place - 6, 100 + 9}; };

    // Without a menu it keeps its frame.
    person.Click(on_child(1));
    // The child fills the 400 by 300 of its parent, except for the 23 of its own caption.
    EXPECT_EQ(child->Bounds(), (TRect{0, 23, 400, 300}));
    person.Click(TPoint{500 - 5 - 15 - 6, 100 + 11});
    EXPECT_EQ(child->Bounds(), (TRect{50, 50, 250, 150}));

    auto menu = std::make_unique<TMainMenu>(&form);
    menu->Items.Add("&File");
    person.Click(on_child(1));
    // With a menu the caption is gone and the bar takes its 19 instead: 300 - 19 = 281.
    EXPECT_EQ(child->Bounds(), (TRect{0, 0, 400, 281}));
    for (bool active : {true, false, true}) {
        form.Input().Activated(active);
        // The dash of the button to minimize lies 4 below its middle. The picture starts at the
        // corner of the window, so the place on the screen is reduced by that. An inactive form
        // draws the dash in FontInactive, which is red.
        TPoint const dash = on_menu(2) + TPoint{0, 4} - form.WindowBounds().TopLeft();
        EXPECT_EQ(form.Compose().Pixel(dash.x, dash.y), active ? 0xFF000000 : 0xFFFF0000);
    }
    person.Drag(on_menu(1), TPoint{300, 300});
    EXPECT_EQ(child->WindowState(), wsMaximized);
    person.Click(on_menu(1));
    EXPECT_EQ(child->Bounds(), (TRect{50, 50, 250, 150}));
    person.Click(on_menu(1)); // is not there any longer
    EXPECT_EQ(child->WindowState(), wsNormal);
    child->SetWindowState(wsMaximized);
    person.Click(on_menu(2));
    EXPECT_EQ(child->WindowState(), wsMinimized);
    person.Click(on_child(2));
    EXPECT_EQ(child->Bounds(), (TRect{50, 50, 250, 150}));
    child->SetWindowState(wsMaximized);
    // Hiding the bar, and below deleting the menu, takes away the place of the buttons. The child
    // then gets its own caption back without leaving the maximized state.
    menu->Bar()->Hide();
    EXPECT_EQ(child->Bounds(), (TRect{0, 23, 400, 300}));
    menu->Bar()->Show();
    EXPECT_EQ(child->Bounds(), (TRect{0, 0, 400, 281}));
    menu.reset();
    EXPECT_EQ(child->Bounds(), (TRect{0, 23, 400, 300}));
    menu = std::make_unique<TMainMenu>(&form);
    menu->Items.Add("&File");
    EXPECT_EQ(child->Bounds(), (TRect{0, 0, 400, 281}));
    person.Click(on_menu(0));
    EXPECT_FALSE(child->Visible());
}

TEST_F(AppFrames, FollowAMenuThatGoesWhileTheyAreResized)
{
    form.FormStyle = fsMDIForm;
    TForm* pages[2];
    for (TForm*& page : pages) {
        page = new TForm(&form);
        page->FormStyle = fsMDIChild;
        page->SetBounds(50, 50, 200, 100);
        new TKVZAppPerfect(page);
        page->Show();
    }
    auto const [large, small] = pages;
    small->SetWindowState(wsMinimized);
    std::unique_ptr<TMainMenu> menu;
    // Two ways to resize the maximized child: by maximizing it, and by widening the form around
    // it.
    std::function<void()> const resizings[] = {
        [&] { large->SetWindowState(wsMaximized); },
        [&] { form.SetBounds(100, 100, form.Width() + 10, 300); },
    };
    for (auto const& resize : resizings) {
        menu = std::make_unique<TMainMenu>(&form);
        menu->Items.Add("&File");
        // The menu goes in the middle of the layout. What was worked out with the bar is then out
        // of date, and both children have to end up in the larger area.
        large->OnResize = [&](TComponent*) { menu.reset(); };
        resize();
        // Otherwise the next menu would be deleted as soon as its appearance resizes the maximized
        // child.
        large->OnResize = nullptr;
        EXPECT_FALSE(menu);
        EXPECT_EQ(large->WindowBounds(), form.ClientRect());
        EXPECT_EQ(small->WindowBounds().bottom, form.Height());
    }
}

TEST_F(AppFrames, StayWhereTheirParentShowsThem)
{
    form.FormStyle = fsMDIForm;
    auto* const child = new TForm(&form);
    child->FormStyle = fsMDIChild;
    child->SetBounds(50, 50, 200, 100);
    new TKVZAppPerfect(child);
    child->Show();
    // The pointer goes from x 200 to 5, but the child follows for 100, which is the way to the
    // left edge of the parent. Its top stops at 23, so the caption stays in sight.
    person.Drag(child->ClientToScreen({50, -11}), TPoint{5, 5});
    EXPECT_EQ(child->Bounds(), (TRect{-50, 23, 150, 123}));

    // One grip on the caption and one on the right border, for moving and for resizing.
    for (TPoint grip : {TPoint{100, -11}, {202, 50}}) {
        child->SetBounds(50, 50, 200, 100);
        person.MoveTo(child->ClientToScreen(grip));
        person.Press();
        // Maximizing ends the drag although the button is still held, so the next movement must
        // change nothing.
        child->SetWindowState(wsMaximized);
        person.MoveTo(TPoint{300, 300});
        EXPECT_EQ(child->WindowBounds(), form.ClientRect());
        person.Release();
        child->SetWindowState(wsNormal);
    }
}

TEST_F(AppFrames, GetNoButtonsWithoutTheOneToClose)
{
    frame->ShowChangeSkinButton = true;
    // Accepted here, as the button to change the skin does not hold this one in place. Without it
    // the three buttons asked for next are refused.
    frame->ShowCloseButton = false;
    frame->ShowMinimizeButton = true;
    frame->ShowMinToTrayButton = true;
    frame->SetShowMaximizeButton(true);
    EXPECT_FALSE(*frame->ShowCloseButton);
    EXPECT_FALSE(*frame->ShowMinimizeButton);
    EXPECT_FALSE(*frame->ShowMinToTrayButton);
    EXPECT_FALSE(frame->ShowMaximizeButton());
    EXPECT_TRUE(*frame->ShowChangeSkinButton);
    // What was switched on earlier stayed, but once switched off it cannot come back while the
    // button to close is missing.
    frame->ShowChangeSkinButton = false;
    frame->ShowChangeSkinButton = true;
    EXPECT_FALSE(*frame->ShowChangeSkinButton);
}

TEST_F(AppFrames, FollowTheBorderStyle)
{
    form.BorderStyle = bsNone;
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, form.Bounds());
    form.BorderStyle = bsDialog;
    // A dialog has a border that is thinner by 1: 3 at the sides and the bottom, 22 on top.
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, (TRect{97, 78, 503, 403}));
}

TEST_F(AppFrames, HideTheFormOnlyWhereATrayBringsItBack)
{
    frame->SetShowMaximizeButton(true);
    // The buttons to maximize and to go to the tray exclude each other, and place 1 now holds the
    // latter.
    frame->ShowMinToTrayButton = true;
    EXPECT_FALSE(frame->ShowMaximizeButton());
    person.Click(Button(1));
    EXPECT_FALSE(form.Visible());
    frame->IconToolTip = "Burning: 45 %";
    EXPECT_EQ(host.tray_hint, "Burning: 45 %");
    host.click_tray_icon(mbLeft, {});
    EXPECT_TRUE(form.Visible());
    // The icon goes away once the form is back, and its handler with it.
    EXPECT_FALSE(host.click_tray_icon);
    // Without a tray a hidden form could not be reached any more, so the same button minimizes it.
    host.has_tray = false;
    person.Click(Button(1));
    EXPECT_TRUE(form.Visible());
    EXPECT_EQ(form.WindowState(), wsMinimized);
    frame->RestoreWindow();
    EXPECT_EQ(form.WindowState(), wsNormal);
    // Switches off the button for the tray as well, even though the one to maximize was off
    // already.
    frame->SetShowMaximizeButton(false);
    EXPECT_FALSE(*frame->ShowMinToTrayButton);
}

}
}
