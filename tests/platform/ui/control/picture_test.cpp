/*
 * Checks how a form's picture is put together from its controls, and how little of it is painted
 * again after a change. Controls that fill themselves with one colour and count their paintings
 * make both visible: pixels tell who lies on top, counters tell who was painted. Composing is what
 * triggers due painting, so the counters are read after it.
 */
#include "desk.h"

namespace ui {
namespace {

template <class Base>
class Filled : public Base {
public:
    using Base::Base;
    void Paint() override
    {
        painted++;
        this->canvas_.FillRect(this->ClientRect(), fill);
    }
    void CoverAll() { this->ControlStyle.Put(csOpaque, true); }
    TCanvas& Canvas() { return this->canvas_; }

    TColor fill = clRed;
    int painted = 0;
};
using Box = Filled<TWinControl>;
using Mark = Filled<TGraphicControl>;

class Picture : public Desk {
protected:
    // Composes the form each time, so due painting happens here before the pixel is read.
    TColor At(int x, int y)
    {
        TBitmap picture = form.Compose();
        return TCanvas(picture).Pixel(x, y);
    }
};

TEST_F(Picture, PutsControlsOverEachOther)
{
    auto* front = Add<Box>(&form, {0, 0, 50, 50});
    // The graphic control is added later and overlaps from 25 to 50, yet the windowed one stays on
    // top.
    auto* graphic = Add<Mark>(&form, {25, 0, 100, 50});
    graphic->fill = clBlue;
    EXPECT_EQ(At(30, 10), clRed);
    EXPECT_EQ(At(60, 10), clBlue);
    EXPECT_EQ(At(200, 10), ColorToRGB(clBtnFace));

    // Outside its region the box neither shows nor takes the pointer.
    front->SetRegion(TRegion({0, 0, 50, 5}));
    EXPECT_EQ(At(30, 2), clRed);
    EXPECT_EQ(At(30, 10), clBlue);
    EXPECT_EQ(form.ControlAt({30, 10}), graphic);
    EXPECT_EQ(form.ControlAt({30, 2}), front);
}

TEST_F(Picture, ShowsOnlyWhatChanged)
{
    std::vector<Box*> boxes;
    for (int i = 0; i < 9; i++)
        boxes.push_back(Add<Box>(&form, TRect::At({i % 3 * 60, i / 3 * 60}, {50, 50})));
    form.Compose();
    EXPECT_TRUE(form.ComposeChanges().Empty());

    boxes[4]->Invalidate();
    EXPECT_EQ(form.ComposeChanges(), boxes[4]->Bounds());
    // Box 5 stands at (120, 60), so its pixel (3, 4) is (123, 64) in the form.
    boxes[5]->Canvas().SetPixel(3, 4, clBlue);
    EXPECT_EQ(form.ComposeChanges(), (TRect{123, 64, 124, 65}));
    // Old place 120 to 170 and new place 130 to 180 are reported as one area.
    boxes[8]->SetLeft(130);
    EXPECT_EQ(form.ComposeChanges(), (TRect{120, 120, 180, 170}));
    delete boxes[0];
    EXPECT_EQ(form.ComposeChanges(), (TRect{0, 0, 50, 50}));
    // Changes to its neighbours never made box 1 paint again.
    EXPECT_EQ(boxes[1]->painted, 1);
    EXPECT_EQ(boxes[4]->painted, 2);
}

TEST_F(Picture, TheFocusIsSeenOnlyInTheActiveWindow)
{
    struct Ring : TWinControl {
        using TWinControl::TWinControl;
        void Paint() override { canvas_.FillRect(ClientRect(), Focused() ? clRed : clBlue); }
    };
    Add<Ring>(&form, {0, 0, 50, 50})->SetFocus();
    EXPECT_EQ(At(5, 5), clRed);
    form.Input().Activated(false);
    EXPECT_EQ(At(5, 5), clBlue);
    form.Input().Activated(true);
    EXPECT_EQ(At(5, 5), clRed);
}

TEST_F(Picture, AVeryLargeControlPaintsWhereItIsSeen)
{
    auto* content = Add<Box>(&form, {0, 0, 300, 100'000});
    auto* mark = Add<Mark>(content, {0, 90'000, 300, 90'010});
    mark->fill = clBlue;
    EXPECT_EQ(At(5, 5), clRed);
    EXPECT_EQ(mark->painted, 0);
    // The mark now lies at 90'000 - 89'995 = 5 in the form, between rows 3 and 8.
    content->SetTop(-89'995);
    EXPECT_EQ(At(5, 3), clRed);
    EXPECT_EQ(At(5, 8), clBlue);
    EXPECT_LT(content->Picture().Height(), 1000);

    content->Canvas().FillRect({0, 90'020, 10, 90'030}, clWhite);
    EXPECT_EQ(At(5, 30), clWhite);
    int const painted = content->painted;
    // The white patch moves from row 25 to row 20, and this short scroll needs no new painting.
    content->SetTop(-90'000);
    EXPECT_EQ(At(5, 25), clWhite);
    EXPECT_EQ(content->painted, painted);
}

TEST_F(Picture, TheWindowGetsWhatTheFormShows)
{
    Add<Box>(&form, {10, 10, 20, 20});
    Application().ProcessMessages();
    EXPECT_TRUE(HeadlessHost::WindowOf(form).picture == form.Compose());
}

}
}
