/*
 * Puts a skin's frame around a form and checks its size and colours, how it is moved, and its two
 * buttons. Form bounds mean the client area, while the host's window includes the frame, so the
 * two differ by 3 pixels at the left, right and bottom and by 13 at the top. Pointer places are
 * given on the screen.
 */
#include "../control/desk.h"

#include "platform/ui/pack/controls/skin_form.h"

namespace ui {
namespace {

// A frame of 3 pixels with a caption of 10, red; a close button and a minimise button of 8 by 8 in its corner.
class FramedForms : public Desk {
protected:
    FramedForms()
    {
        TBitmap picture(40, 30);
        TCanvas(picture).FillRect(picture.Area(), clRed);
        skin.Pictures.push_back(picture);
        auto& record = skin.Add<TspDataSkinForm>("form");
        record.PictureIndex = 0;
        // The picture is 40 by 30, so the cut leaves borders of 3 at the left, 13 at the top, 40 -
        // 37 = 3 at the right and 30 - 27 = 3 at the bottom.
        record.SetPiece(SkinPiece::Cut(picture.Area(), {3, 13}, {37, 27}));
        record.ClientArea = {3, 13, 37, 27};
        record.InactiveSkinRect = *record.SkinRect;
        record.CloseRect = record.MinimizeRect = TRect{0, 0, 8, 8};
        record.ButtonPoint = {38, 2};
        form.Color = clBlue;
        frame->SetSkinData(&skin);
    }
    TColor Seen(TPoint place)
    {
        TBitmap picture = form.Compose();
        return TCanvas(picture).Pixel(place.x, place.y);
    }

    TspSkinData skin{nullptr};
    TspDynamicSkinForm* const frame = new TspDynamicSkinForm(&form);
};

TEST_F(FramedForms, HaveTheSkinsFrameAroundTheirClientArea)
{
    EXPECT_EQ(form.Bounds(), (TRect{100, 100, 500, 400}));
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, (TRect{97, 87, 503, 403}));
    EXPECT_EQ(form.Compose().Size(), (TSize{406, 316}));
    EXPECT_EQ(Seen({2, 20}), clRed);
    EXPECT_EQ(Seen({50, 12}), clRed);
    // Inside the frame the client area does not have the form's own blue, which is seen again only
    // when the skin is cleared.
    EXPECT_EQ(Seen({3, 13}), ColorToRGB(clBtnFace));

    skin.Clear();
    EXPECT_EQ(form.Compose().Size(), (TSize{400, 300}));
    EXPECT_EQ(Seen({0, 0}), clBlue);
    EXPECT_EQ(HeadlessHost::WindowOf(form).bounds, form.Bounds());
}

TEST_F(FramedForms, TakeTheirFrameAlong)
{
    auto* const other = new TForm(nullptr);
    (new TspDynamicSkinForm(other))->SetSkinData(&skin);
    other->Show();
    Add(other, {0, 0, 10, 10})->SetFocus();
    delete other;
    // The skin still knows its frames when it is cleared, and the one that died with its form must
    // no longer be among them.
    skin.Clear();
}

TEST_F(FramedForms, AreMovedByTheirCaption)
{
    person.Drag(TPoint{200, 95}, TPoint{230, 80});
    EXPECT_EQ(form.Bounds(), (TRect{130, 85, 530, 385}));
    // A control keeps its place in the client area.
    auto* const child = Add(&form, {10, 10, 20, 20});
    int clicks = 0;
    child->OnClick = [&](TComponent*) { clicks++; };
    // The form now begins at 130, 85, so the child covers 140 to 150 across and 95 to 105 down,
    // with this point in its middle.
    person.Click(TPoint{145, 100});
    EXPECT_EQ(clicks, 1);
}

// Else the second press of a double click would be the desktop's.
TEST_F(FramedForms, LeaveThePointerToTheDesktopOnlyWhenItMoves)
{
    auto& window = HeadlessHost::WindowOf(form);
    window.desktop_moves = true;
    person.MoveTo(TPoint{200, 95});
    person.Press();
    // Two pixels are still too little to count as a move; the ten further on are enough.
    person.MoveTo(TPoint{202, 94});
    EXPECT_FALSE(window.moved_by_desktop);
    person.MoveTo(TPoint{210, 94});
    EXPECT_TRUE(window.moved_by_desktop);
    person.MoveTo(TPoint{230, 94});
    // Once the desktop has the move, the form must not follow the pointer as well.
    EXPECT_EQ(form.Left(), 100);
}

TEST_F(FramedForms, CloseAndMinimizeByTheirButtons)
{
    // The window is 406 wide and begins at 97, 87. ButtonPoint lies 2 from the right edge of the
    // picture, so the buttons end at 97 + 404 = 501. Close covers 493 to 501, minimise 485 to 493,
    // both 89 to 97 down.
    TPoint const close{497, 93}, minimize{489, 93};
    person.Click(minimize);
    EXPECT_EQ(form.WindowState(), wsMinimized);
    form.SetWindowState(wsNormal);
    person.Drag(close, TPoint{300, 300});
    EXPECT_TRUE(form.Visible());
    person.Click(close);
    EXPECT_FALSE(form.Visible());

    form.Show();
    frame->BorderIcons = {};
    // Without border icons there is no close button at this place any more.
    person.Click(close);
    EXPECT_TRUE(form.Visible());
}

TEST_F(FramedForms, LoseTheFrameThatDies)
{
    delete frame;
    EXPECT_EQ(form.Compose().Size(), (TSize{400, 300}));
}

}
}
